/*
 * Turns what the player model holds about open events into view models, and shows one of them as a
 * row with name, picture, red dot and time left. The EventOf overloads drop what shouldn't be
 * listed, and OpenEvents gathers the rest and appends the first week. Binding a row starts two
 * timers: one tells the end, the other masks the row and calls End on the view model. A click goes
 * to Open, whose popup can also lead to End. End marks the event as over, then tells the player
 * model and the listeners of ActivityEndCmd.
 */
#include "features/tasks/EventRow.h"

#include <algorithm>

#include "config/ConfigManager.h"
#include "features/tasks/UIActivityRecruitTraining.h"
#include "features/tasks/UIPopupActivityBoard.h"
#include "framework/services/TimerUtil.h"
#include "platform/template/FieldType.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"
#include "session/model/Me.h"
#include "ui/core/Links.h"
#include "ui/core/Screens.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"
#include "ui/widgets/UINewNotice.h"

namespace VelmorGames {
namespace {

constexpr int FIRST_EVENT = 1000;                      // below stand other things that open and close
// Compared with the time left, not with a date. Exactly 365 days (31,536,000,000 ms) still count
// down; one millisecond more is unlimited.
constexpr int64_t UNLIMITED = 365 * 86'400'000LL + 1;  // ms: nobody counts that far
constexpr const char* FIRST_WEEK_ICON = "UI/Thumbs/Activity/icon_xinshourenwu.png";

std::string NameOf(UIActivityTypeEnum type) {
    return platform::FieldTypeOf<UIActivityTypeEnum>().m_print(&type);
}

}  // namespace

// The argument serves to pick the overload by type; its value isn't read. The span points into a
// static array, so it stays valid after the return.
std::span<const platform::EnumName<UIActivityTypeEnum>> EnumNames(UIActivityTypeEnum) {
    using T = UIActivityTypeEnum;
    static constexpr platform::EnumName<T> NAMES[] = {
        {T::FirstCharge, "FirstCharge"},
        {T::LoginCheckIn, "LoginCheckIn"},
        {T::ValuePackage, "ValuePackage"},
        {T::CumulativeRecharge, "CumulativeRecharge"},
        {T::ShareHero, "ShareHero"},
        {T::RecruitTraining, "RecruitTraining"},
        {T::ShareHeroCapture, "ShareHeroCapture"},
    };
    return NAMES;
}

// --- What is open

EventItem EventOf(const EventInfo::OpenInfo& info) {
    const int type = static_cast<int>(info.Type);
    const auto* const chapter = ConfigManager::Instance().GetActivityChapter(type);
    // A close time of 0 or less means closed, and an event is still open in the very millisecond
    // of its close time.
    const bool isOpen = info.CloseTime > 0 && info.CloseTime >= TimerUtil::CurDateTimeUnix();
    if (!isOpen || type < FIRST_EVENT || !chapter || chapter->ShopId > 0) return nullptr;
    const EventItem event = std::make_shared<UIActivityListItemViewModel>(type);
    event->OverTime = info.OverTime;
    event->CloseTime = info.CloseTime;
    return event;
}

EventItem EventOf(const EventInfo::TimeLimitPackageInfo& offer) {
    // Stricter than for events: an offer whose end equals the present time is already gone.
    const bool isOpen = offer.Item.EndTime > TimerUtil::CurDateTimeUnix();
    // Such a view model has no row of the events table, so its name and icon come from the goods.
    // Without goods there would be nothing to show.
    if (!isOpen || !ConfigManager::Instance().FindShopTemplate(offer.Item.ShopId)) return nullptr;
    const EventItem event = std::make_shared<UIActivityListItemViewModel>(UIActivityTypeEnum::ValuePackage);
    event->ShopId = offer.Item.ShopId;
    // One end for both, so the row's two timers run towards the same moment.
    event->OverTime = event->CloseTime = offer.Item.EndTime;
    return event;
}

std::vector<EventItem> OpenEvents() {
    std::vector<EventItem> events;
    for (const EventInfo::OpenInfo& info : Me::Instance()->Events.OpenInfos)
        if (EventItem event = EventOf(info)) events.push_back(std::move(event));
    // The first week isn't among OpenInfos; it is made here from the clock, up to and including
    // its last millisecond.
    if (TimerUtil::CurDateTimeUnix() <= FirstWeek::End()) {
        const EventItem week =
            std::make_shared<UIActivityListItemViewModel>(UIActivityTypeEnum::RecruitTraining);
        week->OverTime = week->CloseTime = FirstWeek::End();
        events.push_back(week);
    }
    return events;
}

// --- One of them

UIActivityListItemViewModel::UIActivityListItemViewModel(int activityChapterId)
    : Id(activityChapterId), Template(ConfigManager::Instance().GetActivityChapter(activityChapterId)) {}

// Tries the table row first, with the id as text if the translation is empty, then the goods of an
// offer, and last a text key made from the type. RecruitTraining asks for "TITLE_RECRUITTRAINING"
// and falls back to "RecruitTraining".
std::string UIActivityListItemViewModel::Name() const {
    if (Template) {
        const std::string name = LanguageManager::GetText(Template->Name);
        return name.empty() ? std::to_string(Id) : name;
    }
    if (const auto* const goods = ConfigManager::Instance().FindShopTemplate(ShopId))
        return LanguageManager::GetText(goods->Name);
    const std::string type = NameOf(ActivityType());
    std::string key = "TITLE_" + type;
    std::ranges::transform(key, key.begin(), [](char c) { return static_cast<char>(std::toupper(c)); });
    const std::string name = LanguageManager::GetText(key);
    return name.empty() ? type : name;
}

std::string UIActivityListItemViewModel::Icon() const {
    if (Template) return Template->Icon;
    // Must come before the search for goods: the first week has neither a table row nor a ShopId
    // of its own.
    if (ActivityType() == UIActivityTypeEnum::RecruitTraining) return FIRST_WEEK_ICON;
    const auto* const goods = ConfigManager::Instance().FindShopTemplate(ShopId);
    return goods ? std::string(goods->Icon) : "";
}

void UIActivityListItemViewModel::Open() {
    if (IsActivityEnd) return;
    if (!IsPopupMode()) return void(OpenScreen<UIActivityRecruitTrainingViewModel>());
    AskPopup<UIPopupActivityBoardViewModel>(
        [this](UIPopupActivityBoardViewModel& board) {
            board.ActionTypeProperty.SetAndNotify(ActivityType());
            board.EndTime = CloseTime;
        },
        [self = weak_from_this()](DialogResult result, UIPopupActivityBoardViewModel& board) {
            // The popup may outlive the row's list, so it holds a weak pointer. If the event is
            // gone by then, the lock gives null and nothing is ended.
            const auto event = std::dynamic_pointer_cast<UIActivityListItemViewModel>(self.lock());
            // Closing with OK ends the event; once the login rewards are all picked, closing it in
            // another way does so too.
            if (event && (board.AllLoginRewardsPicked || result == DialogResult::OK)) event->End();
        })
        .ForGood();
}

void UIActivityListItemViewModel::End() {
    // Set before others are told, so that an Open called from their handlers returns at once.
    IsActivityEnd = true;
    // Removing the event or running the command may drop the last owner's pointer. This one keeps
    // the object alive to the end of the method, which requires that it was created as a
    // shared_ptr.
    const std::shared_ptr<ViewModel> self = shared_from_this();
    if (ActivityType() == UIActivityTypeEnum::ShareHero)
        RedDots::Current().SetNewNotice(NewNoticeType::Activity_1030, 0);
    // Events made from a type alone have no row and no entry to remove; for them the command below
    // is what tells the lists.
    if (Template) Me::Instance()->RemoveEventsOpenInfo(Protocol::OperateTypeEnum(Id));
    ActivityEndCmd.Execute(this);
}

// --- View

void UIActivityListItemView::Describe(Description& d) {
    SampleView::Describe(d);
    VELMOR_LINKS(d, timerEnd, timerClose, textName, objMask, objEffectBg, rectText);
    d.Link("icon", icon, Optional)
        .Link("newNotice", newNotice, Optional)
        .Field("hideUnLimitTime", hideUnLimitTime);
}

void UIActivityListItemView::Bind() {
    SampleView::Bind();
    const UIActivityTypeEnum type = Model()->ActivityType();
    objEffectBg->SetActive(type != UIActivityTypeEnum::RecruitTraining);
    LabelTextX::SetTextValue(textName, Model()->Name());
    if (icon) ShowTexture(icon, Model()->Icon());
    // Clears the mask that an event which ended earlier in this row would have left.
    objMask->SetActive(false);

    // Writes to the label of timerEnd even when timerClose calls it, since the latter's own object
    // is hidden.
    const auto tellEnd = [label = timerEnd.Get()](UIUpdateTimerUTC&) {
        label->SetText(LanguageManager::GetText("UI_MSG_ACTIVITY_END"));
    };
    timerEnd->OnGetDateString = [](TimeSpan left) { return LabelTextX::Countdown(left, 2); };
    timerEnd->OnTimerEnd = tellEnd;
    SetTime(*timerEnd, Model()->OverTime, true);
    // Set before SetTime starts the timer, so that an end which comes at once isn't missed.
    timerClose->OnTimerEnd = [this, tellEnd](UIUpdateTimerUTC& timer) {
        tellEnd(timer);
        objMask->SetActive(true);
        Model()->End();
    };
    SetTime(*timerClose, Model()->CloseTime, false);
    BindNewNotice();
}

void UIActivityListItemView::BindNewNotice() {
    if (!newNotice) return;
    switch (Model()->ActivityType()) {
        case UIActivityTypeEnum::RecruitTraining:
            return newNotice->AddNoticeType(NewNoticeType::TaskGuide);
        case UIActivityTypeEnum::FirstCharge:
            return newNotice->AddNoticeType(NewNoticeType::FristChargeEvent);
        case UIActivityTypeEnum::LoginCheckIn:
            return newNotice->AddNoticeType(NewNoticeType::Activity_1003);
        case UIActivityTypeEnum::ShareHero:
            return newNotice->AddNoticeType(NewNoticeType::Activity_1030);
        default:
            // Types without a red dot of their own, such as ValuePackage, hide the widget.
            newNotice->Object()->SetActive(false);
    }
}

void UIActivityListItemView::SetTime(UIUpdateTimerUTC& timer, int64_t time, bool isShown) {
    // Stops the run for the former time before a new one is set, also when the new one turns out
    // to be unlimited.
    timer.EndUpdate();
    const bool isUnlimited = time - TimerUtil::CurDateTimeUnix() >= UNLIMITED;
    // The timer that is told is hidden together with its frame, the closing one by its own object.
    // With isShown false the place is inactive whatever the time.
    SceneObject* const place = isShown ? rectText.Get() : timer.Object();
    place->SetActive(isShown && !(isUnlimited && hideUnLimitTime));
    // No countdown starts here, so an unlimited close time doesn't lead to End. With 400 days
    // left, the visible timer shows this text unless hideUnLimitTime hides its frame.
    if (isUnlimited) return timer.SetText(LanguageManager::GetText("TEXT_NO_EVENT_LIMIT"));
    timer.SetEndTimeFromUTC(time);
    timer.BeginUpdate();
}

void UIActivityListItemView::OnPointerClick(const PointerEvent&) {
    Model()->Open();
}

}  // namespace VelmorGames
