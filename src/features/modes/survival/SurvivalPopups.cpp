#include "features/modes/survival/SurvivalPopups.h"

#include "framework/services/LanguageManager.h"
#include "platform/ui/Button.h"
#include "platform/ui/Label.h"
#include "session/model/Artifact.h"
#include "session/requests/BattleRequests.h"
#include "ui/core/Ask.h"
#include "ui/core/UIScreenController.h"
#include "ui/widgets/RewardRow.h"
#include "ui/widgets/UIItemIconComponent.h"

namespace VelmorGames {
namespace {

constexpr ReplyTip PICK_REFUSED[] = {{2, "UI_MSG_NOT_ENOUGH"}, {3, "UI_MSG_ALREADY_PICKED"}};

}  // namespace

// --- Before the fight

void UIPopupSurvivalLevelDetailsView::Describe(Description& d) {
    d.Link("textName", textName)
        .Link("textBattleRecord", textBattleRecord)
        .Link("textNextRecord", textNextRecord)
        .Link("rewards", rewards)
        .Handler("OnFightClick", &UIPopupSurvivalLevelDetailsView::OnFightClick);
}
// A record that equals a step still shows that step, whose rewards may wait to be collected.
void UIPopupSurvivalLevelDetailsView::Bind() {
    UIPopupViewBase::Bind();
    const UISurvivalLevelItemViewModel& level = *Model()->Level;
    textName->SetText(level.Name());
    textBattleRecord->SetText(std::to_string(level.RecordWipe()));
    const auto* const last = level.LastTemplate();
    const auto* const next = level.NextTemplate();
    std::string hint;
    if (next) hint = LanguageManager::GetText("UI_SURVIVAL_TEXT_NEXT_RECORD", next->Wipe);
    if (last && level.RecordWipe() >= last->Wipe) hint = LanguageManager::GetText("UI_SURVIVAL_TEXT_ALL_REWARDS_COLLECTED");
    textNextRecord->SetText(hint);
    rewards->Show(next ? RewardRow::GoodsOf(next->Rewardss) : std::vector<Goods>());
}

// --- Rewards

void UISurvivalRecordItemView::Describe(Description& d) {
    d.Link("textWipeNumber", textWipeNumber)
        .Link("objCollected", objCollected)
        .Link("btnCollected", btnCollected)
        .Link("rewards", rewards)
        .Handler("OnCollectClick", &UISurvivalRecordItemView::OnCollectClick);
}
void UISurvivalRecordItemView::SetData(const Level& level, const Level::Task& task) {
    m_task = &task;
    textWipeNumber->SetText(std::to_string(task.Wipe));
    btnCollected->SetText(LanguageManager::GetText("BUTTON_GET"));
    rewards->Show(RewardRow::GoodsOf(task.Rewardss));
    Show(level);
}
void UISurvivalRecordItemView::Show(const Level& level) {
    const bool isPicked = level.IsPicked(*m_task);
    objCollected->SetActive(isPicked);
    btnCollected->Object()->SetActive(!isPicked);
    btnCollected->SetInteractable(level.IsCanPick(*m_task));
}

void UIPopupSurvivalRewardsView::Describe(Description& d) {
    d.Template("objItemTask", objItemTask)
        .Link("objTaskRoot", objTaskRoot)
        .Link("objArtifact", objArtifact)
        .Link("textWipeMonsterNumber", textWipeMonsterNumber)
        .Link("textArtifact", textArtifact)
        .Link("componentArtifacts", componentArtifacts)
        .Handler("OnConfirmClick", &UIPopupSurvivalRewardsView::OnConfirmClick);
}
void UIPopupSurvivalRewardsView::Bind() {
    UIPopupViewBase::Bind();
    const UISurvivalLevelItemViewModel& level = *Model()->Level;
    textWipeMonsterNumber->SetText(std::to_string(level.RecordWipe()));
    list.Fill(objItemTask.Get(), objTaskRoot.Get(), level.Tasks, [&](UISurvivalRecordItemView& row, const auto* task) {
        row.OnCollect = [this](int taskId) { Collect(taskId); };
        row.SetData(level, *task);
    });

    std::shared_ptr<Artifact> prize;
    int wipe = 0;
    for (const auto* const task : level.Tasks) {
        for (const Goods& reward : RewardRow::GoodsOf(task->Rewardss)) {
            if (reward.Type != Protocol::ItemChangeProto::ItemType::Artifact) continue;
            prize = Artifact::Create(reward.Id);
            wipe = task->Wipe;
        }
    }
    objArtifact->SetActive(prize != nullptr);
    if (prize) componentArtifacts->SetData(prize);
    textArtifact->SetText(LanguageManager::GetText("UI_SURVIVAL_TEXT_CLEAR_ARTIFACTS", wipe));
    RefreshOn(level.OnChanged);
}
void UIPopupSurvivalRewardsView::Refresh() {
    for (UISurvivalRecordItemView* const row : list.Views()) row->Show(*Model()->Level);
}
// The level knows it at once, however the popup is closed.
void UIPopupSurvivalRewardsView::Collect(int taskId) const {
    using Code = Network::SurvivalDulicateTaskPick::Reply::ResultCode;
    VelmorGames::Ask(
        Network::SurvivalDulicateTaskPick().SetId(taskId), PICK_REFUSED,
        [level = Model()->Level, taskId](const auto& reply) {
            level->Take(taskId);
            UIScreenController::ShowPopupBonus(Item::CreateAll(reply.Changes));
        },
        // Collected before, and the answer was lost.
        [level = Model()->Level, taskId](const auto& reply) {
            if (reply.Code == Code::IsAlreadyPick) level->Take(taskId);
        });
}

// --- Two times of one stage

void UIPopupCombatTimeRecordView::Describe(Description& d) {
    d.Link("textDuplicate", textDuplicate)
        .Link("textTakeTime", textTakeTime)
        .Link("textTookTime", textTookTime)
        .Handler("OnCancelClick", &UIPopupCombatTimeRecordView::OnCancelClick)
        .Handler("OnConfirmClick", &UIPopupCombatTimeRecordView::OnConfirmClick);
}
void UIPopupCombatTimeRecordView::Bind() {
    UIPopupViewBase::Bind();
    const auto clock = [](int64_t ms) { return Format("{0:D2}:{1:D2}", ms / 60'000 % 60, ms / 1000 % 60); };
    textDuplicate->SetText(Model()->DuplicateName);
    textTakeTime->SetText(clock(Model()->CurrentBattleTimes));
    textTookTime->SetText(clock(Model()->RecentlyBattleTimes));
}

}  // namespace VelmorGames
