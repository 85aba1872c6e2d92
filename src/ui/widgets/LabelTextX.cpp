#include "ui/widgets/LabelTextX.h"

#include "framework/services/LanguageManager.h"

namespace VelmorGames {

std::string LabelTextX::Format(int64_t source) {
    if (source >= 10'000'000) {
        return std::to_string(source / 1'000'000) + LanguageManager::GetText("COMMON_COST_UNIT_M");
    }
    if (source >= 10'000)
        return std::to_string(source / 1000) + LanguageManager::GetText("COMMON_COST_UNIT_K");
    return std::to_string(source);
}

}  // namespace VelmorGames
