/*
 * Works out the total of a card's number and the text of a bonus.
 */
#include "session/model/CardProperty.h"

#include "framework/services/LanguageManager.h"
#include "framework/util/Format.h"

namespace VelmorGames {

int32_t PropertyItemModel::Value() const {
    // The cast cuts toward zero: base 333, addition 10 and multiplier 1250 give a share of 41.625,
    // so 384.
    const float share = static_cast<float>(BaseValue) * static_cast<float>(Multiplier) / 10000.0f;
    return BaseValue + AdditionValue + static_cast<int32_t>(share);
}

std::string CardPropertyAttribute::GetPropertyTypeName() const {
    return LanguageManager::GetPropertyName(static_cast<int>(PropertyType));
}

std::string CardPropertyAttribute::ToString() const {
    if (AddType == AdditionType::Percent) return Format("{0:N1}%", static_cast<float>(Value) / 100.0f);
    return std::to_string(Value);
}

}  // namespace VelmorGames
