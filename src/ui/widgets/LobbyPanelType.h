#pragma once

#include <memory>
#include <span>
#include <string_view>

#include "config/Templates.h"
#include "platform/math/Vec.h"
#include "platform/template/FieldType.h"

namespace platform {
class SceneObject;
}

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

// What stands behind a panel, as the table in the source has it.
struct LobbyPanel {
    LobbyPanelType Type;
    std::string_view Screen;                  // its stem, "UIShop"; "" for none
    Template::UnlockFunctionType Function{};  // None: open from the start
};
std::span<const LobbyPanel> LobbyPanels();
const LobbyPanel& LobbyPanelOf(LobbyPanelType type);

class UIScreenViewModel;

// The lobby's scene, for widgets that open something there, and for guides that point at it.
class ILobbyPanels {
public:
    virtual ~ILobbyPanels() = default;
    virtual void OpenScreen(LobbyPanelType panel) = 0;
    // By its stem, with a view model that is ready. Those of the bar open as by their own button.
    virtual void OpenScreen(std::string_view screen, const std::shared_ptr<UIScreenViewModel>& viewModel,
                            bool hidePreviousScreen) = 0;
    // Of the village, or of the bar; null when there is none.
    virtual platform::SceneObject* FindButton(LobbyPanelType panel) const = 0;
    // Of a chapter on the open map; zero while it isn't there.
    virtual platform::Vec3 GetChapterWorldPostion(int chapterId) const = 0;
    // Shows the upper or the lower end of the lobby's view.
    virtual void DoRollMap(bool top) = 0;
};

}  // namespace VelmorGames
