/*
 * Draws the rows of tasks, the boxes on the way of points and the panel that lists a box's
 * rewards. TaskRowView holds what both kinds of rows share; they call its Refresh first and then
 * add their own parts. Rows and boxes redraw when the properties of their view models change, and
 * pass clicks on to OnItemClicked or to a command instead of changing the model themselves.
 * BoxRewardPanel isn't a view: its owner passes it a Description for its links.
 */
#include "features/tasks/TaskItemViews.h"

#include <algorithm>
#include <set>

#include "features/cards/ButtonFaces.h"
#include "platform/ui/Label.h"
#include "ui/core/Links.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"

namespace VelmorGames {
namespace {

constexpr float LEAST_PROGRESS = 0.04f;  // of which something can be seen
constexpr Vec3 ABOVE_BOX{0, 170, 0}, ABOVE_LAST_BOX{-110, 170, 0};

// Large numbers are shortened, but not those of chapters, stages and the like.
std::string ProgressText(const UITaskItemViewModel& task) {
    static const std::set<int> PLAIN{11, 13, 21, 26, 49};
    // Progress beyond the goal is cut to it, so 12 of 10 reads 10/10, and fractions are dropped.
    const auto value = static_cast<int64_t>(
        std::min(task.CurrentValueProperty.Value(), static_cast<float>(task.FinishValue)));
    if (PLAIN.contains(task.Template.Condition)) return Format("{0}/{1}", value, task.FinishValue);
    return LabelTextX::Format(value) + "/" + LabelTextX::Format(task.FinishValue);
}

void ShowProgress(ProgressBar& bar, const UITaskItemViewModel& task) {
    const float share = task.Progress();
    // 0.03 shows an empty bar, while 0.04 is drawn as it is.
    bar.SetValue(share < LEAST_PROGRESS ? 0 : share);
}

}  // namespace

// --- Rows

void TaskRowView::Bind() {
    SampleView::Bind();
    // The collected flag needs no entry of its own: SetProgress changes the status to or from
    // Finish together with it.
    RefreshOn(Model()->CurrentValueProperty, Model()->TaskStatusProperty);
}
void TaskRowView::Refresh() {
    SampleView::Refresh();
    LabelTextX::SetTextValue(txtTaskDescription, Model()->Description());
    LabelTextX::SetTextValue(txtProgressPercent, ProgressText(*Model()));
    ShowRewards();
}
void TaskRowView::ShowRewards() {
    // Both links are optional, so a row without a place for rewards is left alone.
    if (!objRewardsRoot || !objRewardItem) return;
    m_rewards.Fill(objRewardItem.Get(), objRewardsRoot.Get(), Model()->Rewards,
                   [](UIListGoodsView& cell, const Goods& reward) { cell.Bind(reward); });
}
// Three states of the button: a done task says collect, one with a jump says go, and one with
// neither says unfinished and is disabled with a reason. Once collected, the button is hidden.
void TaskRowView::ChangeViewState(Label* caption) const {
    const UITaskItemViewModel& task = *Model();
    const bool isCollected = task.IsCompleteOrLockedProperty.Value();
    SetShown(btnOp.Get(), !isCollected);
    const bool leadsOn = task.IsDone() || !task.Template.Jump.empty();
    btnOp->SetInteractable(leadsOn, "UI_WHY_NOT_YET");
    caption->SetColour(leadsOn ? OWN_COLOUR : InkOfButton(false));
    objBtnCompleted->SetActive(task.IsDone());
    LabelTextX::SetLanguageText(caption, task.IsDone()                ? LanguageManager::BUTTON_COLLECT
                                         : task.Template.Jump.empty() ? LanguageManager::BUTTON_UNFINISH
                                                                      : LanguageManager::BUTTON_GO);
}
// Mirrors the caption: a done task is handed to OnItemClicked to be collected, another follows its
// jump if it has one. A done task no longer jumps.
void TaskRowView::Press() {
    if (!Model()->IsDone()) {
        if (!Model()->Template.Jump.empty()) Model()->DoJumpCmd.Execute(Model());
    } else if (OnItemClicked) {
        OnItemClicked(*Model());
    }
}

void UITaskItemView::Describe(Description& d) {
    TaskRowView::Describe(d);
    VELMOR_LINKS(d, btnOp, objBtnCompleted, txtTaskDescription, txtProgressPercent, txtNumber, txtTaskName,
                 txtButton, progressTask, objDisableMask);
    d.Link("objRewardsRoot", objRewardsRoot, Optional).Template("objRewardItem", objRewardItem, Optional);
    VELMOR_HANDLERS(d, OnButtonGo);
}
void UITaskItemView::Refresh() {
    TaskRowView::Refresh();
    LabelTextX::SetNumber(txtNumber, Model()->Template.Point);
    LabelTextX::SetTextValue(txtTaskName, Model()->Name());
    ShowProgress(*progressTask, *Model());
    ChangeViewState(txtButton);
    objDisableMask->SetActive(Model()->IsCompleteOrLockedProperty.Value());
}

void UITaskActivityItemView::Describe(Description& d) {
    TaskRowView::Describe(d);
    VELMOR_LINKS(d, btnOp, objBtnCompleted, txtTaskDescription, txtProgressPercent, txtButtonText,
                 progressSlider, objComplete);
    d.Link("objRewardsRoot", objRewardsRoot, Optional).Template("objRewardItem", objRewardItem, Optional);
    d.Link("reward", reward, Optional);
    VELMOR_HANDLERS(d, OnItemClick);
}
void UITaskActivityItemView::Refresh() {
    TaskRowView::Refresh();
    const bool isCollected = Model()->IsCompleteOrLockedProperty.Value();
    ShowProgress(*progressSlider, *Model());
    ChangeViewState(txtButtonText);
    objComplete->SetActive(isCollected);
    // Replaces the progress text that the base Refresh has just written, so it must come after it.
    if (isCollected) LabelTextX::SetLanguageText(txtProgressPercent, LanguageManager::BUTTON_FINISH);
    // Has room for a single reward, the first; the list in objRewardsRoot shows them all.
    if (reward && !Model()->Rewards.empty()) reward->Bind(Model()->Rewards.front());
}

// --- The panel of a box

void BoxRewardPanel::Describe(Description& d) {
    // Everything is optional because a layout may come without the panel; Toggle then returns
    // false.
    d.Link("objRewardsPanel", objRewardsPanel, Optional)
        .Link("objRewardsRoot", objRewardsRoot, Optional)
        .Link("objRewardsShowRoot", objRewardsShowRoot, Optional)
        .Link("objRewardsBgL", objRewardsBgL, Optional)
        .Link("objRewardsBgR", objRewardsBgR, Optional)
        .Link("objRewardsBg", objRewardsBg, Optional)
        .Template("objRewardItem", objRewardItem, Optional)
        .Link("txtPopTitle", txtPopTitle, Optional);
}
void BoxRewardPanel::Hide() {
    SetShown(objRewardsPanel, false);
}
// Returns true when the panel was shown or hidden, and false when the layout lacks a part it
// needs, so a caller can tell that nothing happened.
bool BoxRewardPanel::Toggle(const UITaskPointItemViewModel& box) {
    if (!objRewardsPanel || !objRewardsRoot || !objRewardItem) return false;
    // A second tap on the same box closes the panel; a tap on another box refills and moves it.
    // The id alone isn't enough, since it is kept after Hide.
    if (objRewardsPanel->IsActive() && m_boxId == box.Id) {
        Hide();
        return true;
    }
    m_boxId = box.Id;
    const std::vector<Goods> rewards = box.AllRewards();
    LabelTextX::SetLanguageText(txtPopTitle, REACH_POINTS, box.Point);
    m_rewards.Fill(objRewardItem.Get(), objRewardsRoot.Get(), rewards,
                   [](UIListGoodsView& cell, const Goods& reward) { cell.Bind(reward); });
    if (box.Transform) {
        // Goes under the box first, so that the offset counts from there, and then under the
        // common root with its place on the screen kept. Without such a root it stays under the
        // box.
        objRewardsPanel->SetParent(box.Transform.Get(), Keep::Local);
        objRewardsPanel->ResetLocal();
        // The last box stands at the right end, so its panel is shifted 110 to the left.
        objRewardsPanel->SetLocalPosition(box.IsEnd ? ABOVE_LAST_BOX : ABOVE_BOX);
        // In front of the boxes beside it.
        if (objRewardsShowRoot) objRewardsPanel->SetParent(objRewardsShowRoot, Keep::World);
    }
    // Exactly one of the two is shown, to suit the shifted panel of the last box.
    SetShown(objRewardsBgL, !box.IsEnd);
    SetShown(objRewardsBgR, box.IsEnd);
    if (objRewardsBg) objRewardsBg->SetWidth(static_cast<int>(rewards.size()), box.IsEnd ? 1 : 0);
    objRewardsPanel->SetActive(true);
    return true;
}

// --- Boxes

void UITaskPointItemView::Describe(Description& d) {
    SampleView::Describe(d);
    VELMOR_LINKS(d, iconNormal, iconNormalReach, iconGet, iconBig, iconBigReach, iconGetBig, particleaCtrl,
                 txtNumber);
    d.Field("colorLight", colorLight);
    m_panel.Describe(d);
}
void UITaskPointItemView::Bind() {
    SampleView::Bind();
    // Gives the panel the object to stand above; until a box is bound, Toggle can't place it.
    Model()->Transform = Object();
    // Remembered once, because Refresh may paint the label in colorLight and a later Bind would
    // then take that for the original.
    if (!m_colour) m_colour = txtNumber->GetColour();
    m_panel.Hide();
    RefreshOn(Model()->IsOpenedProperty, Model()->IsReachedProperty);
}
void UITaskPointItemView::Refresh() {
    SampleView::Refresh();
    const UITaskPointItemViewModel& box = *Model();
    const bool isOpened = box.IsOpenedProperty.Value(),
               isReached = !isOpened && box.IsReachedProperty.Value();
    const bool isClosed = !isOpened && !isReached;
    iconNormal->SetActive(!box.IsEnd && isClosed);
    iconNormalReach->SetActive(!box.IsEnd && isReached);
    iconGet->SetActive(!box.IsEnd && isOpened);
    iconBig->SetActive(box.IsEnd && isClosed);
    iconBigReach->SetActive(box.IsEnd && isReached);
    iconGetBig->SetActive(box.IsEnd && isOpened);
    particleaCtrl->SetActive(isReached);
    LabelTextX::SetNumber(txtNumber, box.Point);
    txtNumber->SetColour(isClosed ? *m_colour : colorLight);
}

// A box that is reached and unopened goes to OnItemClicked; otherwise the click asks to see its
// rewards.
void UITaskPointItemView::OnPointerClick(const PointerEvent&) {
    const bool canBeOpened = Model()->IsReachedProperty.Value() && !Model()->IsOpenedProperty.Value();
    if (!canBeOpened) return ShowPopupRewards(false);
    if (OnItemClicked) OnItemClicked(*Model());
}
void UITaskPointItemView::ShowPopupRewards(bool isLocal) {
    // Either the box's own panel or whoever handles the command shows the rewards. Clicks pass
    // false and so take the command.
    isLocal ? void(m_panel.Toggle(*Model())) : Model()->ShowPopupRewardsProperty.Execute(Model());
}

}  // namespace VelmorGames
