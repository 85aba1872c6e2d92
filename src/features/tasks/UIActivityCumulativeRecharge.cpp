/*
 * Shows the gifts for a growing total as a list of steps next to a bar made of segments. Bind lays
 * out the bar from the steps known already, then asks the server, and the reply updates the steps,
 * the bar and the rows in that order. The board's TaskItemId ties a click to its answer: the row
 * stores it before PickCmd, and the handler of NetRespCmd finds the step by it. RechargeWay does
 * the sums for the bar and knows nothing of the scene.
 */
#include "features/tasks/UIActivityCumulativeRecharge.h"

#include <algorithm>

#include "features/tasks/EventRow.h"
#include "framework/services/TimerUtil.h"
#include "session/model/Me.h"
#include "session/requests/ShopRequests.h"
#include "ui/core/Ask.h"
#include "ui/core/Links.h"
#include "ui/core/Tips.h"
#include "ui/widgets/LabelTextX.h"

namespace VelmorGames {
namespace {

constexpr int RULES = 101000175;
constexpr auto TOTAL_CHARGE = Protocol::OperateTypeEnum::TotalChargeEvent;

// Some time after its end, until when gifts can be collected.
bool IsClosed() {
    // Also true when the list is empty. An entry of the right type counts only if EventOf gives
    // something for it.
    return std::ranges::none_of(Me::Instance()->Events.OpenInfos,
                                [](const auto& info) { return info.Type == TOTAL_CHARGE && EventOf(info); });
}

}  // namespace

// Four steps give first, middle, middle, last. A single step counts as the first, not as the last.
float RechargeWay::SegmentOf(size_t step, size_t count) const {
    return step == 0 ? FIRST_SEGMENT : step + 1 == count ? m_lastSegment : m_middleSegment;
}
// Adds whole segments up to the first step that is not ready, and of that one only the share
// covered. With amounts 100, 300 and 600, a current value of 150, the first step ready and a
// middle segment of 80, the share is 50 / 200 and the length 104 + 20 = 124.
float RechargeWay::LengthAt(const std::vector<ActivityStep>& steps) const {
    float length = 0;
    double before = 0;
    for (size_t i = 0; i < steps.size(); ++i) {
        const UIActivityTaskItemViewModel& step = *steps[i];
        const float segment = SegmentOf(i, steps.size());
        if (!step.IsReady()) {
            // Amounts that do not rise would divide by zero or less, so they count as no progress.
            // The clamp below catches a current value outside the two amounts.
            const double share =
                step.FinishValue > before ? (step.CurrentValue - before) / (step.FinishValue - before) : 0;
            return length + segment * static_cast<float>(std::clamp(share, 0.0, 1.0));
        }
        length += segment;
        before = step.FinishValue;
    }
    return length;
}

void UIActivityCumulativeRechargeComponent::Describe(Description& d) {
    ActivityPage::Describe(d);
    VELMOR_LINKS(d, timerEnd, taskRoot, taskProgressRoot, objRules, itemTaskProgress0, itemTaskProgress1,
                 itemTaskProgress2, rectProgress, pgTask, textRules, textCurrent);
    d.Template("itemTask", itemTask);
    VELMOR_HANDLERS(d, OnRulesEnter, OnRulesExit);
}

void UIActivityCumulativeRechargeComponent::Bind() {
    ActivityPage::Bind();
    if (!Board()) return;
    OnRulesExit();
    LabelTextX::SetLanguageText(textRules, RULES);
    Board()
        ->NetRespCmd
        .Subscribe([this] {
            // Still the id that the click has stored. An unknown one changes nothing.
            const auto step = std::ranges::find(ActivityTaskCollection, Board()->TaskItemId,
                                                &UIActivityTaskItemViewModel::Id);
            if (step != ActivityTaskCollection.end()) (*step)->SetPicked();
        })
        .EndWith(Bindings());
    SetCountDown();
    GetActivityData();
}

// Meant to run once for each Bind: the segments are cloned without clearing earlier ones, so
// another call would add a second set.
void UIActivityCumulativeRechargeComponent::GetActivityData() {
    ActivityTaskCollection = StepsOf(Board()->ActionTypeProperty.Value());
    m_way = {itemTaskProgress1->Size().y, itemTaskProgress2->Size().y};
    const size_t count = ActivityTaskCollection.size();
    float width = 0;
    for (size_t i = 0; i < count; ++i) {
        // The same choice as in SegmentOf. If the two differ, the filled part no longer ends at
        // the right segment.
        UiRect* const segment = i == 0           ? itemTaskProgress0.Get()
                                : i + 1 == count ? itemTaskProgress2.Get()
                                                 : itemTaskProgress1.Get();
        Clone(segment->Object(), taskProgressRoot.Get())->SetActive(true);
        width += m_way.SegmentOf(i, count);
    }
    // The heights of the segments add up to the bar's x size, which ShowWay reads back as the full
    // length. Segments of 104, 80 and 60 make 244.
    rectProgress->SetSize({width, rectProgress->Size().y});
    ShowWay();
    Look(*Board(), Network::NetActivityInfo(TOTAL_CHARGE),
         [self = Ref<UIActivityCumulativeRechargeComponent>(this)](const auto& reply) {
             if (!self) return;
             // Comes first, since both the bar and the rows read the steps that it updates.
             ShowProgress(self->ActivityTaskCollection, reply);
             self->ShowWay();
             self->m_rows.Fill(self->itemTask.Get(), self->taskRoot.Get(), self->ActivityTaskCollection,
                               [self](UIActivityTaskItemView& row, const ActivityStep& step) {
                                   row.ShowRewardNum = 3;
                                   row.OnItemClicked = [self](UIActivityTaskItemViewModel& clicked) {
                                       // Checked at the click, as the event can end while the page
                                       // is open.
                                       if (IsClosed()) return ShowPrompt("UI_MSG_ACTIVITY_END");
                                       self->Board()->TaskItemId = clicked.Id;
                                       self->Board()->PickCmd.Execute(TOTAL_CHARGE);
                                   };
                                   // Comes last, so that the row has its number of rewards and its
                                   // handler before it gets the step.
                                   row.SetViewModelObject(step);
                               });
         });
}

// The sign with the total hangs at the end of the filled part.
void UIActivityCumulativeRechargeComponent::ShowWay() {
    const float length = m_way.LengthAt(ActivityTaskCollection), width = rectProgress->Size().x;
    // The largest value of all steps is shown as the total, 0 without steps.
    double current = 0;
    for (const ActivityStep& step : ActivityTaskCollection)
        current = std::max(current, step->CurrentValue);
    pgTask->SetValue(width > 0 ? std::min(length / width, 1.0f) : 0);
    LabelTextX::SetTextValue(textCurrent, "{0}", current);
    UiRect* const marker = textCurrent->Object()->Parent()->Rect();
    const float top = -marker->Size().y / 2;  // of the list, which cuts off what lies above it
    // Up is positive, so the smaller value is the lower place. A marker 40 high has its top limit
    // at -20: with the bar at 0, a length of 10 still gives -20, and a length of 124 gives -124.
    marker->SetAnchoredPosition(
        {marker->AnchoredPosition().x, std::min(rectProgress->AnchoredPosition().y - length, top)});
    marker->Object()->MoveLast();
}

void UIActivityCumulativeRechargeComponent::SetCountDown() {
    int64_t end = 0;
    // Entries that are over are skipped. Of several still running the last in the list counts, and
    // with none the end stays 0.
    for (const EventInfo::OpenInfo& info : Me::Instance()->Events.OpenInfos)
        if (info.Type == TOTAL_CHARGE && info.OverTime > TimerUtil::CurDateTimeUnix()) end = info.OverTime;
    // Both handlers are set before the timer starts, so its first update can use them already.
    timerEnd->OnGetDateString = [](TimeSpan left) { return LabelTextX::Countdown(left, 2); };
    timerEnd->OnTimerEnd = [](UIUpdateTimerUTC& timer) {
        timer.SetText(LanguageManager::GetText("UI_MSG_ACTIVITY_END"));
    };
    timerEnd->SetEndTimeFromUTC(end);
    timerEnd->BeginUpdate();
}

}  // namespace VelmorGames
