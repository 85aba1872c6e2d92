#pragma once

#include <functional>
#include <optional>
#include <string>

#include "features/tasks/TaskItem.h"
#include "framework/mvvm/ViewBase.h"
#include "platform/input/Pointer.h"
#include "platform/template/Description.h"
#include "platform/ui/Button.h"
#include "platform/ui/Label.h"
#include "platform/ui/Slider.h"
#include "ui/core/Ask.h"
#include "ui/lists/RowList.h"
#include "ui/popups/RewardTips.h"
#include "ui/widgets/UIListGoodsView.h"

namespace VelmorGames {

inline constexpr int REACH_POINTS = 101000116;  // above what a box brings

// Why the server keeps a task's or a box' reward.
inline constexpr int TASK_ALREADY_PICKED = 2;
inline constexpr ReplyTip NO_TASK_REWARD[] = {{TASK_ALREADY_PICKED, "UI_MSG_ALREADY_PICKED"},
                                              {3, "UI_MSG_NO_COMPLETE"}};

// What all rows of tasks share: the way there, or the reward.
class TaskRowView : public SampleView<UITaskItemViewModel> {
public:
    std::function<void(UITaskItemViewModel&)> OnItemClicked;  // the player wants the reward

    void Refresh() override;

protected:
    void Bind() override;
    // Collects what is done, and else leads to where it can be done.
    void Press();
    void ChangeViewState(Label* caption) const;
    void ShowRewards();

    Link<platform::Button> btnOp;
    Link<SceneObject> objBtnCompleted;  // while the task is done
    Link<platform::Label> txtTaskDescription, txtProgressPercent;
    Link<SceneObject> objRewardsRoot;  // optional, as the next
    Link<UIListGoodsView> objRewardItem;

private:
    RowList<UIListGoodsView> m_rewards;
};

// A row of the task screen.
class UITaskItemView : public TaskRowView {
    VELMOR_CLASS(UITaskItemView);

    void OnButtonGo() { Press(); }
    SceneObject* PointsPlace() const { return txtNumber->Object(); }
    void Refresh() override;
    void Describe(Description& d) override;

private:
    Link<platform::Label> txtNumber, txtTaskName, txtButton;
    Link<platform::ProgressBar> progressTask;
    Link<SceneObject> objDisableMask;  // once it has been collected
};

// A row of the first week.
class UITaskActivityItemView : public TaskRowView {
    VELMOR_CLASS(UITaskActivityItemView);

    void OnItemClick() { Press(); }
    void Refresh() override;
    void Describe(Description& d) override;

private:
    Link<platform::Label> txtButtonText;
    Link<platform::ProgressBar> progressSlider;
    Link<SceneObject> objComplete;  // once it has been collected
    Link<UIListGoodsView> reward;   // optional: the first one by itself
};

// What a box brings, in a panel above it: for templates without a UIRewardTips. All its links are optional.
class BoxRewardPanel {
public:
    void Describe(Description& d);
    // Hides it when it shows this box already. False when the template has none.
    bool Toggle(const UITaskPointItemViewModel& box);
    void Hide();

private:
    Link<SceneObject> objRewardsPanel, objRewardsRoot, objRewardsShowRoot, objRewardsBgL, objRewardsBgR;
    Link<UIRewardBackgroundComponent> objRewardsBg;
    Link<UIListGoodsView> objRewardItem;
    Link<platform::Label> txtPopTitle;
    RowList<UIListGoodsView> m_rewards;
    int m_boxId = 0;
};

// A box on the way of points. A tap opens it once it is reached, and else tells what it brings.
class UITaskPointItemView : public SampleView<UITaskPointItemViewModel>, public IPointerClick {
    VELMOR_CLASS(UITaskPointItemView);
    std::function<void(UITaskPointItemViewModel&)> OnItemClicked;  // the player opens it

    void OnPointerClick(const PointerEvent& event) override;
    // In its own panel, or in that of the screen.
    void ShowPopupRewards(bool isLocal);
    void Refresh() override;
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    Link<SceneObject> iconNormal, iconNormalReach, iconGet, iconBig, iconBigReach, iconGetBig;
    Link<SceneObject> particleaCtrl;  // the light around one that can be opened
    Link<platform::Label> txtNumber;
    Colour colorLight = Colour::Hex(0xFFE39A);
    std::optional<Colour> m_colour;  // of the number, before it is reached
    BoxRewardPanel m_panel;
};

}  // namespace VelmorGames
