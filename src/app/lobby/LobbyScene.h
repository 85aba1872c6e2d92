#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "framework/kernel/Scene.h"
#include "framework/services/DebugLogger.h"
#include "platform/motion/Tween.h"
#include "platform/template/Description.h"
#include "ui/core/ScreenEvents.h"
#include "ui/core/UIScreenViewModel.h"
#include "ui/widgets/LobbyPanelType.h"

namespace platform {
class Canvas;
class Image;
class Label;
class TweenPlayer;
}  // namespace platform

namespace VelmorGames {

class GainCounter;
class SideBox;
class UIFunction;
class UIPlayerAvatarComponent;
class UIScreenController;
class UIScrollRect;
class UISlidingButton;
class VillageView;

// The lobby between the screens: the village with its houses, the player's numbers above, and below the bar that
// switches between the village and the large panels. All other screens open from here.
class LobbyScene : public Scene, public ILobbyPanels {
    VELMOR_CLASS(LobbyScene);

    // --- ILobbyPanels
    void OpenScreen(LobbyPanelType panel) override;
    void OpenScreen(std::string_view screen, const std::shared_ptr<UIScreenViewModel>& viewModel,
                    bool hidePreviousScreen) override;
    SceneObject* FindButton(LobbyPanelType panel) const override;
    Vec3 GetChapterWorldPostion(int chapterId) const override;
    void DoRollMap(bool top) override;

    // For whoever comes back to the lobby: down to the screen of this stem, or to a new one. A panel of the bar
    // that is open makes way for the village. `callback` always runs.
    void OpenScreen(const std::string& screen, std::function<void()> callback);
    // The bar shows where the player is.
    void SwitchBottomBar();
    void ShowToolbar(bool show);
    static bool IsFuncOpened(LobbyPanelType panel);
    // From where the panel comes that the player has just chosen.
    VelmorGames::SlideType GetSlideType() const;

    void KernelLoaded() override;
    void OnGamePostLoad() override;
    void OnGamePlayerStart() override;
    void OnGamePlayerPlaying(int time, int delta) override;
    void OnGamePlayerStop() override;
    void Describe(Description& d) override;

private:
    // --- The bar
    void OnSlidingButtonToggle(UISlidingButton& button, bool isOn);
    void ShowPanel(LobbyPanelType panel, bool isOn);
    void OnSlidingButtonClicked(UISlidingButton& button);
    void OpenPanel(const LobbyPanel& panel);
    void SelectToggle();
    void ResizeToggles();
    UISlidingButton* FindToggle(LobbyPanelType panel) const;
    UISlidingButton* FindToggle(std::string_view screen) const;

    // --- Buttons of the template
    void OnClickProfile();
    void OnClick_Shop();
    void OnClick_VarietyStore();
    void OnAddCrystalClick();
    void OnClick_Activity();
    void OnClick_Quest();
    void OnClick_Mail();
    void OnClick_Pack();
    void OnClick_Friend();
    void OnClick_HangingUpChest();
    void OnClick_FastReward();
    void OnClick_Lineup();
    void OnClick_Play();
    // For toggles that stand elsewhere than in the bar.
    void OnManorToggleValueChanged();
    void OnMailBoxToggleValueChanged(bool isOn);
    void OnLobbyToggleValueChanged(bool isOn) { ShowPanel(LobbyPanelType::BD_Lobby, isOn); }
    void OnCardToggleValueChanged(bool isOn) { ShowPanel(LobbyPanelType::BD_HeroPack, isOn); }
    void OnChallengeToggleValueChanged(bool isOn);
    void OnFightToggleValueChanged(bool isOn) { ShowPanel(LobbyPanelType::BD_Map, isOn); }

    void OnScreenViewSwitch(const ScreenSwitchEvent& event);
    // What the open screens leave to be seen.
    void FollowScreens();
    struct Night {
        bool m_isFallen = false;
        platform::Tween m_motion;
    };
    void Cover(platform::Image* image, Night& night, bool isCovered);
    static void Slide(platform::TweenPlayer& bar, bool& isShown, bool show);
    void ShowUnlocked();
    void ShowPlayer();
    void ShowStage();
    static bool IsCrystalShopOpen();

    DebugLogger m_logger{"LobbyScene"};
    Link<UiRect> horizontalLayout;
    Link<SceneObject> backgrounRoot;  // of the bar's panels
    Link<UIPlayerAvatarComponent> avatarComponent;
    Link<GainCounter> gold, crystal;
    Link<platform::Label> textName, textLevel, textPower, textStage;
    Link<platform::Image> imgPlayerExp;
    Link<platform::Canvas> grButtom;
    Link<platform::TweenPlayer> animBottom, animTop;
    Link<SceneObject> power;  // where panels have a counter of their own
    std::vector<Link<UIFunction>> functionList;
    std::vector<Link<UISlidingButton>> slidingButtons;  // the lobby's own first
    std::vector<Link<SideBox>> sideBoxes;
    Link<UIScrollRect> scrollRect;  // optional, as the next
    Link<SceneObject> scrollCenter;
    Link<SceneObject> objCrystalAdd;
    Link<SceneObject> debugView;  // for developers
    Link<SceneObject> lineupLock;
    Link<VillageView> village;
    Link<platform::Image> nightBehindPanels, nightBehindScreens;

    Ref<UISlidingButton> m_prev, m_current;
    Night m_panelsNight, m_screensNight;
    bool m_isTopShown = true, m_isBottomShown = true;
    bool m_areScreensStale = false, m_isPlayerStale = false;
    platform::Disposer m_visit;  // from start to stop
};

}  // namespace VelmorGames
