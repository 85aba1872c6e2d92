/*
 * Ties the lobby's panels to the screens they open and the functions that unlock them. The table
 * can be had whole or by a single type, and a second list gives the enum's values their names.
 * That list is the longer one: None, BD_HonorWall and BD_Lobby have a name but no row in the
 * table.
 */
#include "ui/widgets/LobbyPanelType.h"

#include <algorithm>

namespace VelmorGames {
namespace {

using P = LobbyPanelType;
using Function = Template::UnlockFunctionType;

// Rows without a third entry keep the zero value of Function. The screen can't be worked out from
// the type's name: BD_HeroPack opens "UIPack".
constexpr LobbyPanel PANELS[] = {
    {P::BD_DrawCard, "UIDrawCard", Function::Lottery},
    {P::BD_CardAdvanced, "UICardAdvanced", Function::HeroAdvance},
    {P::BD_SpiritualLink, "UISpiritualLink", Function::MindLink},
    {P::BD_Robotized, "UIRobotized"},
    {P::BD_VarietyStore, "UIVarietyStore", Function::ExchangeStone},
    {P::BD_MateGroup, "UIMateGroup", Function::MateGroup},
    {P::BD_Bounty, "UIBounty", Function::BountyTask},
    {P::BD_HeroRetreat, "UIHeroRetreat", Function::Carriage},
    {P::BD_Challenge, "UIChallenge"},
    {P::BD_Map, "UIMap"},
    {P::BD_HeroPack, "UIPack"},
    {P::BD_Shop, "UIShop", Function::Shop},
    {P::BD_Maze, "UIMaze", Function::Maze},
    {P::BD_Survival, "UISurvivalChallenge", Function::Survival},
    {P::BD_PVP, "UIPVP", Function::Pvp},
    {P::BD_Tower, "UITower", Function::Tower},
};

}  // namespace

std::span<const LobbyPanel> LobbyPanels() {
    return PANELS;
}

// A type without a row, such as BD_HonorWall, gets an entry with an empty Screen. Both that entry
// and the table are static, so the reference stays valid.
const LobbyPanel& LobbyPanelOf(LobbyPanelType type) {
    static constexpr LobbyPanel NOTHING{};
    const auto* const panel = std::ranges::find(PANELS, type, &LobbyPanel::Type);
    return panel == std::end(PANELS) ? NOTHING : *panel;
}

// The argument only picks the overload; its value isn't read. A new enum value needs its own line
// here, besides its row in PANELS.
std::span<const platform::EnumName<LobbyPanelType>> EnumNames(LobbyPanelType) {
    static constexpr platform::EnumName<P> NAMES[] = {
        {P::None, "None"},
        {P::BD_DrawCard, "BD_DrawCard"},
        {P::BD_CardAdvanced, "BD_CardAdvanced"},
        {P::BD_SpiritualLink, "BD_SpiritualLink"},
        {P::BD_Robotized, "BD_Robotized"},
        {P::BD_VarietyStore, "BD_VarietyStore"},
        {P::BD_HonorWall, "BD_HonorWall"},
        {P::BD_MateGroup, "BD_MateGroup"},
        {P::BD_Bounty, "BD_Bounty"},
        {P::BD_HeroRetreat, "BD_HeroRetreat"},
        {P::BD_Lobby, "BD_Lobby"},
        {P::BD_Challenge, "BD_Challenge"},
        {P::BD_Map, "BD_Map"},
        {P::BD_HeroPack, "BD_HeroPack"},
        {P::BD_Shop, "BD_Shop"},
        {P::BD_Maze, "BD_Maze"},
        {P::BD_Survival, "BD_Survival"},
        {P::BD_PVP, "BD_PVP"},
        {P::BD_Tower, "BD_Tower"},
    };
    return NAMES;
}

}  // namespace VelmorGames
