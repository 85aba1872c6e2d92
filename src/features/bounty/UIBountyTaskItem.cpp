/*
 * Turns a server record of a bounty task into a view model and draws it as a notice on the board.
 * The state is not stored: State() works it out from the start time and the clock whenever it is
 * asked. Refresh() therefore redraws everything from that answer and then restarts or stops the
 * two countdowns. When the task's countdown runs out, the view is marked stale, so that the next
 * redraw finds the new state.
 */
#include "features/bounty/UIBountyTaskItem.h"

#include "config/ConfigManager.h"
#include "config/Kinds.h"
#include "framework/services/GameSettings.h"
#include "framework/services/LanguageManager.h"
#include "framework/services/TimerUtil.h"
#include "framework/util/Split.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"
#include "platform/ui/Slider.h"
#include "session/model/Me.h"
#include "ui/core/Links.h"
#include "ui/widgets/CardKinds.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"

namespace VelmorGames {

// --- View model

std::shared_ptr<UIBountyTaskItemViewModel> UIBountyTaskItemViewModel::Create(
    const Protocol::BountyTaskInfoProto& record) {
    const BountyQuest* const quest = FindBountyQuest(record.TaskId);
    // Past this check Template is never null, which is why the other methods follow it without
    // asking.
    if (!quest) return nullptr;
    const auto task = std::make_shared<UIBountyTaskItemViewModel>();
    task->TaskIndex = record.TaskIndex;
    task->TaskId = record.TaskId;
    task->GoldNumber = record.GoldNumber;
    task->HeroIndexs = record.HeroIndexs;
    task->Template = quest;
    task->StartTime = record.StartTime;
    task->RefreshTime = record.RefreshTime;
    task->Rewards = BountyRewardOf(*quest);
    if (record.GoldNumber > 0) {
        using Type = Protocol::ItemChangeProto::ItemType;
        // Replaces what BountyRewardOf gave rather than adding to it, as the optional holds one
        // reward.
        task->Rewards.emplace(Protocol::ThingProto{
            .Type = Type::Resource, .Id = GameDefines::GOOD_ITEM_ID, .Count = record.GoldNumber});
    }
    return task;
}

int64_t UIBountyTaskItemViewModel::TaskTime() const {
    // Widened before the multiplication, since 597 hours already exceed what a 32-bit int can hold
    // in ms.
    return int64_t{Template->Time} * TimerUtil::H2MS;
}
int64_t UIBountyTaskItemViewModel::CompleteTime() const {
    return StartTime < 1 ? 0 : StartTime + TaskTime();
}
UIBountyTaskItemViewModel::StateEnum UIBountyTaskItemViewModel::State() const {
    if (StartTime < 1) return StateEnum::Not2Dispatch;
    // The comparison is strict. A one-hour task begun at 1000 completes at 3601000; at that very
    // ms it is still HasDispatch, and EndDispatch from 3601001 on.
    return CompleteTime() < TimerUtil::CurDateTimeUnix() ? StateEnum::EndDispatch : StateEnum::HasDispatch;
}
// Counts days from the refresh that put the task up, then adds the daily refresh offset. Without a
// BountyTeam entry it counts 0 days.
int64_t UIBountyTaskItemViewModel::ExpiryTime() const {
    const auto& team = ConfigManager::Global()->BountyTeam;
    return TimerUtil::GetZeroTime(team ? team->SafeDay : 0, RefreshTime) +
           GameSettings::GetDaliyRefreshTimeSpan().MsDown();
}

// --- View

void UIBountyTaskItemView::Describe(Description& d) {
    VELMOR_LINKS(d, textTaskName, textTaskDuration, imgSheet, objFaceFree, objFaceAway, objFaceDone, objStamp,
                 objProgress, objButtons, btnDispatch, btnReceive, timerTaskComplete, timerSafeTime,
                 sldTaskTime, objHeroRoot, objRewardsRoot);
    VELMOR_HANDLERS(d, OnDispatchClick, OnReceiveClick);
    d.Field("objStars", objStars)
        .Template("objHeroHead", objHeroHead)
        .Template("objRewardItem", objRewardItem);
}

void UIBountyTaskItemView::Bind() {
    SampleView::Bind();
    timerTaskComplete->OnGetDateString = [this](TimeSpan left) {
        const UIBountyTaskItemViewModel& task = *Model();
        // The text callback also moves the slider, so both advance together. With 2 of 8 hours
        // left it stands at 1 - 0.25 = 0.75. The division must stay in floating point, or it would
        // give 0 for nearly the whole task.
        sldTaskTime->SetValue(1 - static_cast<float>(static_cast<double>(left.MsDown()) /
                                                     static_cast<double>(task.TaskTime())));
        return TimerUtil::FormatHMS(static_cast<int>(left.MsDown() / 1000));
    };
    timerTaskComplete->OnTimerEnd = [this](UIUpdateTimerUTC&) { MarkStale(); };
    timerSafeTime->OnGetDateString = [](TimeSpan left) {
        return LanguageManager::GetText("UI_BOUNTY_LABEL_DISAPPEAR_TIME", LabelTextX::Countdown(left, 2));
    };
    timerSafeTime->OnTimerEnd = [](UIUpdateTimerUTC& timer) {
        timer.SetText(LanguageManager::GetText("UI_MSG_ACTIVITY_END"));
    };
    MarkStale();
}

void UIBountyTaskItemView::Refresh() {
    using State = UIBountyTaskItemViewModel::StateEnum;
    const UIBountyTaskItemViewModel& task = *Model();
    // Read once, so that faces, stamp and buttons agree even if the task completes during the
    // redraw.
    const State state = task.State();
    textTaskName->SetText(task.Name());
    // With 3 stars, objects 0 to 2 are lit and the rest are switched off explicitly, as the view
    // may have shown a higher task before.
    for (size_t i = 0; i < objStars.size(); ++i)
        objStars[i]->SetActive(static_cast<int>(i) < task.Stars());
    ShowSprite(imgSheet, ATLAS_ITEM_FARME, LookOf(HeroQualityOf(task.Stars())).m_frame);

    objFaceFree->SetActive(state == State::Not2Dispatch);
    objFaceAway->SetActive(state == State::HasDispatch);
    objFaceDone->SetActive(state == State::EndDispatch);
    objStamp->SetActive(state == State::EndDispatch);
    objProgress->SetActive(state == State::HasDispatch);
    objButtons->SetActive(state != State::HasDispatch);
    btnDispatch->SetActive(state == State::Not2Dispatch);
    btnReceive->SetActive(state == State::EndDispatch);

    SetShown(textTaskDuration.Get(), state == State::Not2Dispatch);
    const std::vector<std::string> units = Split(LanguageManager::GetText("COMMON_TIME_UNIT"), '|');
    constexpr size_t HOURS = 2;
    // The hour is the third part of the translated unit list; if a translation has fewer parts,
    // the number stands without a unit.
    LabelTextX::SetTextKey(textTaskDuration, "UI_BOUNTY_LABEL_TASK_DURATION",
                           Format("{0} {1}", task.Template->Time, HOURS < units.size() ? units[HOURS] : ""));
    // A task without a reward passes an empty list, which clears the row; TakeReward() relies on
    // this.
    m_rewards.Fill(objRewardItem.Get(), objRewardsRoot.Get(),
                   task.Rewards ? std::vector{*task.Rewards} : std::vector<Goods>(),
                   [](UIListGoodsView& cell, const Goods& goods) { cell.Bind(goods); });
    ShowHeroes();
    SetTaskCompleteTime();
    SetTaskEndTime();
}

void UIBountyTaskItemView::ShowHeroes() {
    Cards heroes;
    for (const int32_t index : Model()->HeroIndexs) {
        // A hero that is no longer among the player's cards is skipped, so there can be fewer
        // heads than indexes.
        if (const std::shared_ptr<Card> card = Me::Instance()->GetCardByLocalId(index))
            heroes.push_back(card);
    }
    m_heroes.Fill(objHeroHead.Get(), objHeroRoot.Get(), heroes,
                  [](UiRect& head, const std::shared_ptr<Card>& card) {
                      ShowTexture(head.Object()->FindPath("imgHero")->Get<Image>(), card->Template()->Icon);
                  });
}

void UIBountyTaskItemView::SetTaskCompleteTime() {
    // Stopped before the state is checked, so that a countdown from an earlier state or task
    // cannot run on after the early return.
    timerTaskComplete->EndUpdate();
    if (Model()->State() != UIBountyTaskItemViewModel::StateEnum::HasDispatch) return;
    // Heroes are still away in the very moment of their return.
    timerTaskComplete->SetEndTimeFromUTC(Model()->CompleteTime() + 1);
    timerTaskComplete->BeginUpdate();
}

void UIBountyTaskItemView::SetTaskEndTime() {
    timerSafeTime->EndUpdate();
    // Only team tasks that still wait for heroes show this countdown; once begun, a task has only
    // its completion timer.
    const bool canExpire =
        Model()->IsTeamTask() && Model()->State() == UIBountyTaskItemViewModel::StateEnum::Not2Dispatch;
    SetShown(timerSafeTime.Get(), canExpire);
    if (!canExpire) return;
    timerSafeTime->SetEndTimeFromUTC(Model()->ExpiryTime());
    timerSafeTime->BeginUpdate();
}

SceneObject* UIBountyTaskItemView::TakeReward(SceneObject* parent) {
    // A shown reward means that the last Refresh() found Rewards set, which is what permits the
    // dereference below.
    const std::vector<UIListGoodsView*> shown = m_rewards.Views();
    if (shown.empty()) return nullptr;
    UIListGoodsView* const reward = Clone(objRewardItem.Get(), parent);
    reward->Object()->SetActive(true);
    reward->Bind(*Model()->Rewards);
    // Placed by the shown item's position after cloning, because the copy hangs below another
    // parent.
    reward->Object()->SetPosition(shown.front()->Object()->Position());
    return reward->Object();
}

}  // namespace VelmorGames
