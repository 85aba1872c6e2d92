#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "battle/BattleTypes.h"

namespace pugi {
class xml_node;
}

namespace VelmorGames {

// One change of one number, as level documents, lineup buffs, bonds and statuses describe it.
struct PropertyModifier {
    // How Value is meant.
    static constexpr int ADD = 1;    // to the extra
    static constexpr int SCALE = 2;  // in 1/10000, to the factor
    static constexpr int FIX = 3;    // the base itself: levels don't change it any more

    VelmorGames::PropertyType PropertyType = VelmorGames::PropertyType::Unknown;
    int ModifyType = 0;
    int Value = 0;

    // An element with "propertyType" (name or number), "modifyType" and "value".
    pugi::xml_node Serialize(pugi::xml_node parent, const char* name) const;
    void Serialize(pugi::xml_node element) const;
    // Throws std::invalid_argument when one is missing or makes no sense.
    void Deserialize(pugi::xml_node element);

    // "Attack,2,1500". Nothing with fewer than three parts; throws std::invalid_argument for bad ones.
    static std::optional<PropertyModifier> Deserialize(std::string_view text);
};

// By member name or number; throws std::invalid_argument for anything else.
PropertyType ParsePropertyType(std::string_view text);
std::string_view NameOf(PropertyType type);

}  // namespace VelmorGames
