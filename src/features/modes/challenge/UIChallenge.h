#pragma once

#include <string_view>

#include "platform/template/Description.h"
#include "ui/core/UIScreenController.h"
#include "ui/core/UIScreenView.h"

namespace platform {
class Button;
class Graphic;
class Label;
class ScrollView;
}  // namespace platform

namespace VelmorGames {

class UIUpdateTimerUTC;

// The ways to fight beside the campaign.
class UIChallengeViewModel : public UIScreenViewModel, public ISlide {
    VELMOR_CLASS(UIChallengeViewModel);
    using UIScreenViewModel::UIScreenViewModel;
};

class UIChallengeController : public UIScreenControllerOf<UIChallengeViewModel> {
    VELMOR_CLASS(UIChallengeController);
    UIChallengeController() { m_isSlidePanel = true; }

    // For guides.
    void DoRollScroll(bool bottom);
    Vec3 GetChapterWorldPostion(int id) const;  // of an entry's type; zero while it isn't there

    void OnGetToForeground(UIScreenViewModel* viewModel) override;
};

enum class ChallengeItemTypeEnum {
    Resources = 0,
    PVPNormal = 1,
    Maze = 2,
    SurvivalChallenge = 3,
    InfiniteTower = 4
};
std::span<const platform::EnumName<ChallengeItemTypeEnum>> EnumNames(ChallengeItemTypeEnum);

// One of them: open, or with what opens it. Arena and maze tell how long they last.
class UIChallengeItemView : public Component {
    VELMOR_CLASS(UIChallengeItemView);

    ChallengeItemTypeEnum Type{};

    void Show();
    void Describe(Description& d) override;

private:
    void SetCountDown();

    Link<platform::Button> btnItem;
    Link<SceneObject> objMask, objLock;
    Link<platform::Graphic> scene;  // stands out above the mask
    Link<platform::Label> textLock;
    // Only where something ends.
    Link<SceneObject> objCountdown, objClock;
    Link<UIUpdateTimerUTC> timerCountdown;
    Link<platform::Label> lblTimer;
};

class UIChallengeView : public UIScreenView<UIChallengeViewModel> {
    VELMOR_CLASS(UIChallengeView);
    UIChallengeView() { m_sortingLayerName = "Background"; }

    Vec3 GetItemPosition(int id) const;
    void OnResourceChapterClick();
    void OnGloryArenaClick();
    void OnMazeClick();
    void OnSurvivalChallengeClick();
    void OnInfiniteTowerClick();
    void Refresh() override;
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    std::vector<UIChallengeItemView*> Items() const;

    Link<platform::ScrollView> scrollRect;
};

}  // namespace VelmorGames
