/*
 * Runs two popups and a chest for idle rewards. The bonus popup draws the list that its opener put
 * in the model and only answers Yes or Close; it sends no request itself. The quick-collection
 * popup asks the server for a bonus, then draws itself again from the player model, whose refresh
 * time tells it when the countdown has to start anew. The chest shows the effect that fits the
 * time since the last collection. Counts, prices and times come from the idle rules, so neither
 * popup works them out on its own.
 */
#include "features/idle/IdlePopups.h"

#include "config/ConfigManager.h"
#include "framework/kernel/GameDefines.h"
#include "framework/services/TimerUtil.h"
#include "platform/rx/Timers.h"
#include "platform/ui/Label.h"
#include "session/model/DailyRefresh.h"
#include "session/model/Me.h"
#include "session/requests/BattleRequests.h"
#include "ui/core/Links.h"
#include "ui/core/Screens.h"
#include "ui/widgets/LabelTextX.h"

namespace VelmorGames {
namespace {

constexpr ReplyTip NO_QUICK_COLLECTION[] = {{2, "UI_MSG_NOT_ENOUGH"}, {ReplyTip::ANY, "TEXT_ERROR_DATA"}};
constexpr float TILE_SCALE = 0.75f;
// The popup's clock stops at 12 hours whatever the player's rank allows; the limit by rank isn't
// asked here.
constexpr int64_t LONGEST_SHOWN = 12 * TimerUtil::H2MS;

// Parts of a second are cut off. Dividing comes before the cast, so 43,200,000 ms reach the int as
// 43,200.
std::string TimeText(int64_t milliseconds) {
    return TimerUtil::FormatHMS(static_cast<int>(milliseconds / 1000));
}

}  // namespace

// --- What has come in

void UIPopupHangingUpBonusView::Describe(Description& d) {
    m_summary.Describe(d);
    VELMOR_HANDLERS(d, Receive, Close);
}

// The opener may have filled the list before the view was bound, so one drawing follows at once;
// the command covers later changes.
void UIPopupHangingUpBonusView::Bind() {
    UIPopupViewBase::Bind();
    Model()->SetDataCommand.Subscribe([this] { SetData(); }).EndWith(Bindings());
    SetData();
}

void UIPopupHangingUpBonusView::SetData() {
    const auto& items = Model()->packItemList;
    m_summary.ShowItems({items.begin(), items.end()}, TILE_SCALE);
    m_summary.List().SetHorizontalPosition(0);
    m_summary.ShowTexts();

    const Me& me = *Me::Instance();
    const auto& config = ConfigManager::Instance();
    // With all of the chapter's stages open there is no furthest one: then the last one won tells.
    const auto* stage = me.Progress.GetMaxUnlockDuplicateProgress(me.GetCurrentChapterId());
    if (!stage) stage = config.FindDuplicateTemplateXById(me.PVE.CurrentMainChapterPassDuplicateId);
    // Without a stage the rates come back empty, and the labels keep the text they had.
    m_summary.ShowRates(IdleRatesOf(stage, config.FindVIPLevelTemplate(me.PlayerInfo->VIPLevel)), "{0}");
}

void UIPopupHangingUpBonusView::OnUpdate() {
    UIPopupViewBase::OnUpdate();
    if (Model()) m_summary.ShowTime(TimeText(IdleTime(LONGEST_SHOWN)));
}

// An empty list answers like Close, so that the opener doesn't go on to collect nothing.
void UIPopupHangingUpBonusView::Receive() {
    SetResult(Model()->packItemList.empty() ? DialogResult::Close : DialogResult::Yes);
}

// --- Two hours at once

void UIPopupFastRewardView::Describe(Description& d) {
    VELMOR_LINKS(d, objNeedGems, textNeedCount, textGemsCount, textConstTitle, textConstDesc,
                 textConstResetTime, textConstNumDesc, textConstConfirmFree, textConstConfirm, btnFree,
                 btnConfirm, btnCancel, btnClose, imgConfirmActive, imgConfirmInActive);
    VELMOR_HANDLERS(d, FastGetBonus, Close);
    d.Link("timer", timer, platform::Optional);
}

void UIPopupFastRewardView::Bind() {
    UIPopupViewBase::Bind();
    // Noted before the first SetData, which then finds no change and doesn't start the timer a
    // second time.
    lastRefreshTime = Me::Instance()->HangUpQuickLastRefreshTime;
    if (timer) {
        timer->OnGetDateString = [](TimeSpan left) { return TimeText(left.MsDown()); };
        // The count falls to 0 by the clock once the refresh time is past, so drawing anew shows
        // the free button without waiting for the server.
        timer->OnTimerEnd = [this](UIUpdateTimerUTC&) {
            StartTimer();
            SetData();  // the first one is free again
        };
        StartTimer();
    }
    // The free one may be gone with an answer that was lost.
    WhenReconnected(*Model(), [this] { SetData(); });
    SetData();
}

// Needs the optional timer: whoever calls this has to check it first.
void UIPopupFastRewardView::StartTimer() {
    timer->SetEndTimeFromUTC(NextDailyRefresh());
    timer->BeginUpdate();
}

void UIPopupFastRewardView::SetData() {
    const Me& me = *Me::Instance();
    // Takes over the new refresh time and keeps the old one for comparison: a change means that
    // the server has counted anew, and the countdown needs a new end.
    const auto known = std::exchange(lastRefreshTime, me.HangUpQuickLastRefreshTime);
    if (known != lastRefreshTime && timer) StartTimer();

    const int done = QuickIdleCount(), limit = QuickIdleLimit();
    const bool isFree = done == 0;
    btnFree->SetActive(isFree);
    btnClose->SetActive(isFree);
    objNeedGems->SetActive(!isFree);
    btnConfirm->Object()->SetActive(!isFree);
    btnCancel->SetActive(!isFree);
    if (!isFree) {
        // With 3 done of 3, 0 are left: the number takes the colour of a missing cost and the
        // inactive picture shows. With 2 done, 1 is left and the number stays white.
        LabelTextX::SetNumber(textNeedCount, limit - done);
        textNeedCount->SetColour(limit - done < 1 ? GameDefines::COST_LESS_COLOR : Colour::Hex(0xFFFFFF));
        LabelTextX::SetCost(textGemsCount, ResourceKind::Crystal, QuickIdlePrice(), {.m_format = true});
        imgConfirmActive->SetActive(done < limit);
        imgConfirmInActive->SetActive(done >= limit);
    }
    LabelTextX::SetLocalText(textConstTitle, 101000071);
    LabelTextX::SetLocalText(textConstDesc, 101000072);
    LabelTextX::SetLocalText(textConstResetTime, 101000073);
    LabelTextX::SetLocalText(textConstNumDesc, 101000125);
    LabelTextX::SetLocalText(textConstConfirm, 101000075);
    LabelTextX::SetTextKey(textConstConfirmFree, "BUTTON_FREE");
}

void UIPopupFastRewardView::FastGetBonus() {
    // Stops before any request goes out. The price is that of the next collection by today's
    // count, and holding exactly that much is enough.
    if (Me::Instance()->PlayerInfo->Crystal() < QuickIdlePrice()) return ShowPrompt("TEXT_CRYSTAL_LESS");
    Ask(Network::PlayerHangUpFastGet(), NO_QUICK_COLLECTION, [this](const auto& reply) {
        UIScreenController::ShowPopupBonus(Item::CreateAll(reply.Items));
        SetData();
    });
}

// --- The chest

void UIHnagingUpRewardEffect::Describe(Description& d) {
    d.Field("objEffects", objEffects);
}

// All effects go off first, because the change of stage below starts from -1, which fits none of
// them. Without a player model they stay off.
void UIHnagingUpRewardEffect::OnStarted() {
    for (const Link<SceneObject>& effect : objEffects)
        effect->SetActive(false);
    Me* const me = Me::Instance();
    if (!me) return;
    me->OnHangUpStartTimeChanged.Subscribe([this](int64_t start) { OnHangUpStartTimeChanged(start); })
        .EndWith(Disposer());
    // The stage also moves on by time alone, when no change of the start is reported, so it is
    // looked at again at intervals.
    Every(this, 60, [this] { OnHangUpStartTimeChanged(Me::Instance()->HangUpStartTime()); });
    OnHangUpStartTimeChanged(me->HangUpStartTime());
}

void UIHnagingUpRewardEffect::OnHangUpStartTimeChanged(int64_t start) {
    const int stage = IdleChestStage(start, TimerUtil::CurDateTimeUnix());
    // While the stage stays the same the effects aren't touched.
    if (std::exchange(status, stage) == stage) return;
    for (size_t i = 0; i < objEffects.size(); ++i)
        objEffects[i]->SetActive(i == static_cast<size_t>(stage));
}

}  // namespace VelmorGames
