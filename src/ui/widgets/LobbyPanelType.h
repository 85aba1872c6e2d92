#pragma once

#include <span>

#include "platform/template/FieldType.h"

namespace VelmorGames {

// What the lobby's buttons open: buildings first, then the panels of its bottom bar.
enum class LobbyPanelType {
    None = 0,
    BD_DrawCard = 1,
    BD_CardAdvanced = 2,
    BD_SpiritualLink = 3,
    BD_Robotized = 4,
    BD_VarietyStore = 5,
    BD_HonorWall = 6,
    BD_MateGroup = 7,
    BD_Bounty = 8,
    BD_HeroRetreat = 9,
    BD_Lobby = 21,
    BD_Challenge = 22,
    BD_Map = 23,
    BD_HeroPack = 24,
    BD_Shop = 25,
    BD_Maze = 26,
    BD_Survival = 27,
    BD_PVP = 28,
    BD_Tower = 29,
};
std::span<const platform::EnumName<LobbyPanelType>> EnumNames(LobbyPanelType);

// The lobby's scene, for widgets that open something there.
class ILobbyPanels {
public:
    virtual ~ILobbyPanels() = default;
    virtual void OpenScreen(LobbyPanelType panel) = 0;
};

}  // namespace VelmorGames
