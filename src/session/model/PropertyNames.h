/*
 * Pairs property types with the text that stands for them, as a table fixed at compile time. Each
 * row holds its own type, so a search can match on either column and need not rely on rows
 * following the enum's numeric order.
 */
#pragma once

#include <string_view>

#include "session/model/CardProperty.h"

namespace VelmorGames {

// What properties are called in files, and behind "ATTR_" in texts.
struct PropertyName {
    PropertyType m_type;
    // A view that owns no characters. The rows below point at string literals, which live as long
    // as the program; a row made from a temporary string would dangle.
    std::string_view m_name;
};
// Being inline, the table is one object shared by the sources that include it.
inline constexpr PropertyName PROPERTY_NAMES[] = {
    {PropertyType::Unknown, "Unknown"},
    {PropertyType::MaxHp, "MaxHp"},
    {PropertyType::Hp, "Hp"},
    {PropertyType::Attack, "Attack"},
    {PropertyType::Defence, "Defence"},
    {PropertyType::HitRate, "HitRate"},
    {PropertyType::CriticalRate, "CriticalRate"},
    {PropertyType::CriticalAnti, "CriticalAnti"},
    {PropertyType::CriticalMultiplier, "CriticalMultiplier"},
    {PropertyType::Dodge, "Dodge"},
    {PropertyType::Hit, "Hit"},
    {PropertyType::ReviveTime, "ReviveTime"},
    {PropertyType::Speed, "Speed"},
    {PropertyType::MagicDefence, "MagicDefence"},
    {PropertyType::DrainRate, "DrainRate"},
    {PropertyType::AttackSpeed, "AttackSpeed"},
    {PropertyType::MagicDodge, "MagicDodge"},
    {PropertyType::EP, "EP"},
    {PropertyType::AttackInterval, "AttackInterval"},
    {PropertyType::Block, "Block"},
    {PropertyType::Costs, "Costs"},
};

}  // namespace VelmorGames
