#pragma once

#include <cstdint>
#include <string>

namespace VelmorGames {

// The numbers of a unit, in battle and on its card. Tables and battle records hold these values.
enum class PropertyType : int32_t {
    Unknown = -1,
    MaxHp = 0,
    Hp = 1,
    Attack = 2,
    Defence = 3,
    HitRate = 5,
    CriticalRate = 6,
    CriticalAnti = 7,
    CriticalMultiplier = 8,
    Dodge = 9,
    Hit = 10,
    ReviveTime = 11,
    Speed = 12,
    MagicDefence = 14,
    DrainRate = 15,
    AttackSpeed = 16,
    MagicDodge = 17,
    EP = 20,
    AttackInterval = 21,
    Block = 22,
    Costs = 23,
};

// Even ones are the advanced grades: same colour, with an extra mark.
enum class CardQuality : int32_t {
    White = 0,
    Green = 1,
    GreenPlus = 2,
    Blue = 3,
    BluePlus = 4,
    Purple = 5,
    PurplePlus = 6,
    Golden = 7,
    GoldenPlus = 8,
    Red = 9,
    RedPlus = 10,
    Iris = 11,
};

// One number of a card: what it is by itself, and what equipment adds.
struct PropertyItemModel {
    int32_t BaseValue = 0;
    int32_t AdditionValue = 0;
    int32_t Multiplier = 0;  // of the base value, in hundredths of a percent

    int32_t Value() const;
};

// One bonus.
struct CardPropertyAttribute {
    enum class AdditionType : int32_t { Absolute = 1, Percent = 2 };

    CardPropertyAttribute() = default;
    CardPropertyAttribute(VelmorGames::PropertyType propertyType, AdditionType addType, int32_t value)
        : PropertyType(propertyType), AddType(addType), Value(value) {}
    // As the tables have them.
    CardPropertyAttribute(int32_t propertyType, int32_t addType, int32_t value)
        : CardPropertyAttribute(static_cast<VelmorGames::PropertyType>(propertyType),
                                static_cast<AdditionType>(addType), value) {}

    std::string GetPropertyTypeName() const;
    // "1250", or "12.5%".
    std::string ToString() const;

    VelmorGames::PropertyType PropertyType = VelmorGames::PropertyType::MaxHp;
    AdditionType AddType{};
    int32_t Value = 0;  // hundredths of a percent for Percent
};

}  // namespace VelmorGames
