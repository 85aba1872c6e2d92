/*
 * Fills three survival popups: a level before its fight, its list of rewards, and a pair of battle
 * times. Only the rewards popup talks to the server. A click on a row goes through OnCollect to
 * Collect, the reply makes the level take the task, and the level's OnChanged leads to a Refresh
 * that updates the rows.
 */
#include "features/modes/survival/SurvivalPopups.h"

#include "framework/services/LanguageManager.h"
#include "platform/ui/Button.h"
#include "platform/ui/Label.h"
#include "session/model/Artifact.h"
#include "session/requests/BattleRequests.h"
#include "ui/core/Ask.h"
#include "ui/core/Links.h"
#include "ui/core/UIScreenController.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/RewardRow.h"
#include "ui/widgets/UIItemIconComponent.h"

namespace VelmorGames {
namespace {

constexpr ReplyTip PICK_REFUSED[] = {{2, "UI_MSG_NOT_ENOUGH"}, {3, "UI_MSG_ALREADY_PICKED"}};

}  // namespace

// --- Before the fight

void UIPopupSurvivalLevelDetailsView::Describe(Description& d) {
    VELMOR_LINKS(d, textName, textBattleRecord, textNextRecord, rewards);
    VELMOR_HANDLERS(d, OnFightClick);
}
// A record that equals a step still shows that step, whose rewards may wait to be collected.
void UIPopupSurvivalLevelDetailsView::Bind() {
    UIPopupViewBase::Bind();
    const UISurvivalLevelItemViewModel& level = *Model()->Level;
    textName->SetText(level.Name());
    LabelTextX::SetNumber(textBattleRecord, level.RecordWipe());
    const auto* const last = level.LastTemplate();
    const auto* const next = level.NextTemplate();
    std::string hint;
    if (next) hint = LanguageManager::GetText("UI_SURVIVAL_TEXT_NEXT_RECORD", next->Wipe);
    // Replaces the hint for the next step. With a last step of 30, a record of 30 changes the text
    // while next still supplies that step's rewards; at 31 next is null and the row is given an
    // empty list.
    if (last && level.RecordWipe() >= last->Wipe)
        hint = LanguageManager::GetText("UI_SURVIVAL_TEXT_ALL_REWARDS_COLLECTED");
    textNextRecord->SetText(hint);
    rewards->Show(next ? RewardRow::GoodsOf(next->Rewardss) : std::vector<Goods>());
}

// --- Rewards

void UISurvivalRecordItemView::Describe(Description& d) {
    VELMOR_LINKS(d, textWipeNumber, objCollected, btnCollected, rewards);
    VELMOR_HANDLERS(d, OnCollectClick);
}
// Show reads m_task, so the pointer has to be set before it is called.
void UISurvivalRecordItemView::SetData(const Level& level, const Level::Task& task) {
    m_task = &task;
    LabelTextX::SetNumber(textWipeNumber, task.Wipe);
    btnCollected->SetText(LanguageManager::GetText("BUTTON_GET"));
    rewards->Show(RewardRow::GoodsOf(task.Rewardss));
    Show(level);
}
// Covers only what collecting can change, so it can be repeated without SetData. A picked task
// hides the button; one not reached yet keeps it visible but disabled, with a reason.
void UISurvivalRecordItemView::Show(const Level& level) {
    const bool isPicked = level.IsPicked(*m_task);
    objCollected->SetActive(isPicked);
    btnCollected->Object()->SetActive(!isPicked);
    btnCollected->SetInteractable(level.IsCanPick(*m_task), "UI_WHY_NOT_YET");
}

void UIPopupSurvivalRewardsView::Describe(Description& d) {
    VELMOR_LINKS(d, objTaskRoot, objArtifact, textWipeMonsterNumber, textArtifact, componentArtifacts);
    VELMOR_HANDLERS(d, OnConfirmClick);
    d.Template("objItemTask", objItemTask);
}
void UIPopupSurvivalRewardsView::Bind() {
    UIPopupViewBase::Bind();
    const UISurvivalLevelItemViewModel& level = *Model()->Level;
    LabelTextX::SetNumber(textWipeMonsterNumber, level.RecordWipe());
    list.Fill(objItemTask.Get(), objTaskRoot.Get(), level.Tasks,
              [&](UISurvivalRecordItemView& row, const auto* task) {
                  // The row calls OnCollect without testing it, so each row gets its handler while
                  // the list is filled.
                  row.OnCollect = [this](int taskId) { Collect(taskId); };
                  row.SetData(level, *task);
              });

    std::shared_ptr<Artifact> prize;
    int wipe = 0;
    // The loop doesn't stop at a find, so the last artifact wins: with artifacts at steps 10 and
    // 50, the one from 50 is shown with the number 50. Without any, the panel is hidden.
    for (const auto* const task : level.Tasks) {
        for (const Goods& reward : RewardRow::GoodsOf(task->Rewardss)) {
            if (reward.Type != Protocol::ItemChangeProto::ItemType::Artifact) continue;
            prize = Artifact::Create(reward.Id);
            wipe = task->Wipe;
        }
    }
    objArtifact->SetActive(prize != nullptr);
    if (prize) componentArtifacts->SetData(prize);
    LabelTextX::SetTextKey(textArtifact, "UI_SURVIVAL_TEXT_CLEAR_ARTIFACTS", wipe);
    RefreshOn(level.OnChanged);
}
// Updates the existing rows instead of filling the list again; the tasks themselves stay the same.
void UIPopupSurvivalRewardsView::Refresh() {
    for (UISurvivalRecordItemView* const row : list.Views())
        row->Show(*Model()->Level);
}
// The level knows it at once, however the popup is closed.
void UIPopupSurvivalRewardsView::Collect(int taskId) const {
    using Code = Network::SurvivalDulicateTaskPick::Reply::ResultCode;
    // Both callbacks hold the level through their own shared pointer and don't capture this, since
    // the reply may come after the popup is gone.
    VelmorGames::Ask(
        Network::SurvivalDulicateTaskPick().SetId(taskId), PICK_REFUSED,
        [level = Model()->Level, taskId](const auto& reply) {
            level->Take(taskId);
            UIScreenController::ShowPopupBonus(Item::CreateAll(reply.Changes));
        },
        // Collected before, and the answer was lost.
        [level = Model()->Level, taskId](const auto& reply) {
            // Here the task is already collected on the server, so the level catches up. After
            // another refusal it stays as it was, and the reward can be asked for again.
            if (reply.Code == Code::IsAlreadyPick) level->Take(taskId);
        });
}

// --- Two times of one stage

void UIPopupCombatTimeRecordView::Describe(Description& d) {
    VELMOR_LINKS(d, textDuplicate, textTakeTime, textTookTime);
    VELMOR_HANDLERS(d, OnCancelClick, OnConfirmClick);
}
void UIPopupCombatTimeRecordView::Bind() {
    UIPopupViewBase::Bind();
    // Minutes and seconds only: 125,000 ms gives 125 s and so 02:05. Whole hours drop out, so
    // 3,725,000 ms gives 02:05 too.
    const auto clock = [](int64_t ms) { return Format("{0:D2}:{1:D2}", ms / 60'000 % 60, ms / 1000 % 60); };
    textDuplicate->SetText(Model()->DuplicateName);
    // The label names are easy to mix up: textTakeTime gets the current battle, textTookTime the
    // recent one.
    textTakeTime->SetText(clock(Model()->CurrentBattleTimes));
    textTookTime->SetText(clock(Model()->RecentlyBattleTimes));
}

}  // namespace VelmorGames
