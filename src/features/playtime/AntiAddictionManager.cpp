/*
 * Decides whether a player may enter, go on playing or buy, from the identity, play time and
 * charges held in AuthInfo. The UpdateAuthData overloads fill that record, EnterCheck opens a
 * session, and the two CheckGameTime overloads judge it later, one by the server's count and one
 * by the local count. Refusals go through ShowAuthMessage, or through ShowUnAuthBox when the
 * player still has to register; both stay silent while CheckAuthOpen is false. m_tipsShown keeps
 * the server check from telling the same thing twice, and EnterCheck must run first because it
 * clears that flag and sets the start of the local count.
 */
#include "features/playtime/AntiAddictionManager.h"

#include <algorithm>
#include <cassert>
#include <charconv>
#include <cmath>

#include "features/playtime/UIPopupRealNameAuth.h"
#include "framework/kernel/GameKernel.h"
#include "framework/services/InterfaceSDK.h"
#include "framework/services/TimerUtil.h"
#include "platform/rx/Timers.h"
#include "session/requests/SocialRequests.h"
#include "ui/popups/UIPopupConfirm.h"

namespace VelmorGames {
namespace {

using Auth = AntiAddictionManager::AuthEnum;
using Range = AuthAgeRangeEnum;

// 60 minutes. It bounds both trials: the one by the server's DaliyTime and the one by the local
// UnVerificationEnterGameTime.
constexpr int TRIAL_MS = 3'600'000;
constexpr float MINUTES_PER_MS = 0.001f / 60;

// m_endsGame marks the messages after which play stops: ShowAuthMessage ends the timer for them,
// and OK in their box quits the game.
constexpr struct {
    Auth m_kind;
    const char* m_text;
    bool m_endsGame;
} MESSAGES[] = {
    {Auth::UnAuth, "UI_REALNAME_AUTH_MSG_UNAUTH", false},
    {Auth::UnderAge, "UI_REALNAME_AUTH_MSG_UNDER_AGE", false},
    {Auth::OverRechargePer, "UI_REALNAME_AUTH_MSG_OVER_RECHARGE_PER", false},
    {Auth::OverRechargeMonth, "UI_REALNAME_AUTH_MSG_OVER_RECHARGE_MONTH", false},
    {Auth::OverRechargePer1, "UI_REALNAME_AUTH_MSG_OVER_RECHARGE_PER1", false},
    {Auth::OverRechargeMonth1, "UI_REALNAME_AUTH_MSG_OVER_RECHARGE_MONTH1", false},
    {Auth::UnAuthDemo, "UI_ANTI_ADDICTION_MSG_UNAUTH_OVER_DEMO_TIME", false},
    {Auth::Night, "UI_ANTI_ADDICTION_MSG_UNDER_AGE_ATNIGHT_CONTROL_TIME", true},
    {Auth::OverTime, "UI_ANTI_ADDICTION_MSG_UNDER_AGE_IN_CONTROL_TIME", true},
};
// The result of the search is dereferenced unchecked, so a new AuthEnum value needs its row in
// MESSAGES before it can be shown.
const auto& MessageOf(Auth kind) {
    return *std::ranges::find(MESSAGES, kind, [](const auto& message) { return message.m_kind; });
}

// Festivals on working days.
constexpr std::string_view HOLIDAYS[] = {"2020-04-04", "2020-04-05", "2020-04-06", "2020-05-01", "2020-05-02",
                                         "2020-05-03", "2020-05-04", "2020-05-05", "2020-06-25", "2020-06-26",
                                         "2020-06-27", "2020-10-01", "2020-10-02", "2020-10-03", "2020-10-04",
                                         "2020-10-05", "2020-10-06", "2020-10-07", "2020-10-08"};

bool IsSameDay(const platform::DateTime& a, const platform::DateTime& b) {
    return a.m_year == b.m_year && a.m_month == b.m_month && a.m_day == b.m_day;
}

}  // namespace

void AntiAddictionManager::OnCreated() {
    SystemServiceComponent::OnCreated();
    PlayTimeRules::Provide(this);
}
void AntiAddictionManager::Setup() {
    SystemServiceComponent::Setup();
    AuthType = AuthTypeEnum::InGame;
}
// Reset comes before the base class is torn down, because the timer's callback holds this object.
void AntiAddictionManager::OnDestroyed() {
    Reset();
    SystemServiceComponent::OnDestroyed();
}
// AuthType and EnterGameTime stay as they are. With m_isEnableAntiAddiction false, server notices
// are ignored until an identity arrives again.
void AntiAddictionManager::Reset() {
    ClearTimer();
    AuthInfo.reset();
    m_tipsShown = m_isGuest = m_isCacheGuest = m_isEnableAntiAddiction = false;
    m_loadGameTime = 0;
}

int64_t AntiAddictionManager::CurrentDateTimeUnix() {
    return TimerUtil::CurDateTimeUnix();
}
// The offset is added before the split into fields, so hour, weekday and date read as local time.
// 14:00 UTC at an offset of eight hours gives m_hour 22, which already counts as night.
platform::DateTime AntiAddictionManager::CurrentDateTime() {
    return platform::DateTime::FromUnixMs(CurrentDateTimeUnix() + platform::Application::UtcOffsetMs());
}
// One record per player ID, so accounts on the same device don't overwrite each other. Me has to
// exist when this is called.
std::string AntiAddictionManager::UniqueKey() {
    return PREFS_AUTH_INFO + Me::Instance()->ID;
}

// One RealNameAuth event that has not yet run out is enough. The logged count also includes those
// that have. Without a player the rules are not in force.
bool AntiAddictionManager::CheckAuthOpen() const {
    if (!Me::Exists()) return false;
    const auto isRealName = [](const EventInfo::OpenInfo& open) {
        return open.Type == Protocol::OperateTypeEnum::RealNameAuth;
    };
    const auto& open = Me::Instance()->Events.OpenInfos;
    m_logger.LogFormat("AntiAddiction::CheckAuthOpen.{0}", std::ranges::count_if(open, isRealName));
    return std::ranges::any_of(open, [&](const EventInfo::OpenInfo& info) {
        return isRealName(info) && info.OverTime > CurrentDateTimeUnix();
    });
}

// === Who it is

void AntiAddictionManager::UpdateAuthData(const std::string& id, const std::string& name, bool isGuest) {
    // Kept apart from AuthInfo because the server's notice writes IsGuestAccount from it each
    // time, even into a record it has just created.
    m_isCacheGuest = isGuest;
    m_isEnableAntiAddiction = true;
    // The whole record is replaced, so earlier times and charges are gone and AgeRange is None
    // until the server's age or the overload without a guest flag sets it.
    AuthInfo = RealAuthInfo{.IsGuestAccount = isGuest, .Name = name, .IdCard = id};
}

void AntiAddictionManager::UpdateAuthData(const std::string& id, const std::string& name) {
    // An existing record is kept, so the server's time and charges survive the registration.
    if (!AuthInfo) AuthInfo.emplace();
    AuthInfo->IdCard = id;
    AuthInfo->Name = name;
    AuthInfo->AgeRange = SetAgeRange(id);
    m_isEnableAntiAddiction = true;
    // At the end of a trial that was asked for: now the limits of that age count.
    if (AuthInfo->AgeRange != Range::None) m_tipsShown = false;
}

void AntiAddictionManager::UpdateAuthData(const Protocol::S2CPlayerRealNameAuthNtf& data) {
    m_logger.Log(
        Format("AntiAddiction::UpdateAuthData>enable:{0},age:{1}", m_isEnableAntiAddiction, data.Age) +
        Format(",dailyCharge:{0},monthCharge:{1},dailyTime:{2}", data.DaliyCharge, data.MonthCharge,
               data.DaliyTime) +
        Format(",isHoliday:{0}", data.IsHoliday));
    // Until an identity has been given, the numbers have no owner here and are dropped.
    if (!m_isEnableAntiAddiction) return;
    if (!AuthInfo) AuthInfo.emplace();
    AuthInfo->Age = data.Age;
    AuthInfo->DaliyCharge = data.DaliyCharge;
    AuthInfo->MonthCharge = data.MonthCharge;
    AuthInfo->DaliyTime = data.DaliyTime;
    AuthInfo->IsHoliday = data.IsHoliday;
    AuthInfo->IsGuestAccount = m_isCacheGuest;
    // A server that doesn't know the age yet takes nothing away from what the number has told.
    if (const Range range = SetAgeRange(data.Age); range != Range::None) AuthInfo->AgeRange = range;
}

// Can change state: in InGameWithoutRealName mode a stored record is loaded into AuthInfo on the
// way. A true answer means AuthInfo holds a value, which EnterCheck relies on afterwards.
bool AntiAddictionManager::IsAuthAccount() {
    if (AuthInfo && !AuthInfo->IdCard.empty()) return true;
    if (AuthType != AuthTypeEnum::InGameWithoutRealName) return false;
    const std::string stored = LoadLocalData(UniqueKey());
    if (stored.empty()) return false;
    GetAuthInfo(stored);
    return !AuthInfo->IdCard.empty();
}

// The name is checked before the number, so when both are wrong the answer is -98. Nothing is
// replaced or saved until both have passed.
int AntiAddictionManager::SetAuthInfo(const std::string& name, const std::string& idNum) {
    constexpr int NOT_HERE = 1, NO_NAME = -98, NO_NUMBER = -99;
    if (AuthType != AuthTypeEnum::InGame) return NOT_HERE;
    if (!IdentityRules::IsChinese(name)) return NO_NAME;
    if (!CheckId(idNum)) return NO_NUMBER;
    AuthInfo = RealAuthInfo{
        .Name = name, .IdCard = idNum, .LastEnterGameTime = EnterGameTime, .AgeRange = SetAgeRange(idNum)};
    SaveAuthInfo();
    return 0;
}

void AntiAddictionManager::GetAuthInfo(const std::string& stored) {
    AuthInfo = RealAuthInfo::FromString(stored, CurrentDateTime());
    // FromString doesn't read the stored guest flag, so it is set from this session's own.
    AuthInfo->IsGuestAccount = m_isGuest;
}
// Dereferences AuthInfo, so callers must have made sure that it holds a value.
void AntiAddictionManager::SaveAuthInfo() const {
    SaveLocalData(UniqueKey(), AuthInfo->ToString());
}
void AntiAddictionManager::UpdateLastLoginGameTime() {
    AuthInfo->LastEnterGameTime = CurrentDateTimeUnix();
    SaveAuthInfo();
}

void AntiAddictionManager::OnbindRealName() {
    if (AuthInfo) OnbindRealName(nullptr, AuthInfo->IdCard, AuthInfo->Name, false);
}

// subResp decides whether the reply matters: without it the request is only sent, with it the
// outcome is written to the log. The text "null" counts as no identity and is dropped without a
// log line.
void AntiAddictionManager::OnbindRealName(ViewModel* viewModel, const std::string& id,
                                          const std::string& name, bool subResp) const {
    constexpr const char* NOTHING = "null";  // of the SDK
    if (id == NOTHING || name == NOTHING) return;
    if (id.empty() || name.empty()) return m_logger.Log("AntiAddiction::OnbindRealName id||name is Empty");
    if (!subResp) {
        Network::NetBindRealName(name, id).Send();
        return;
    }
    // The logger is copied into the callback, which therefore doesn't need this object when the
    // reply comes.
    const auto tell = [log = m_logger](const Protocol::S2CRealNameEventBindAck& reply) {
        using Code = Protocol::S2CRealNameEventBindAck::ResultCode;
        const char* const text = reply.Code == Code::Error         ? "UI_EVENT_MSG_BIND_ERROR"
                                 : reply.Code == Code::HasBind     ? "UI_EVENT_MSG_BINDED"
                                 : reply.Code == Code::FormatError ? "UI_EVENT_MSG_BIND_FORMAT_ERROR"
                                                                   : nullptr;
        log.Log(text ? LanguageManager::GetText(text) : "AntiAddiction::OnbindRealName.Success");
    };
    const platform::Subscription reply =
        Network::NetBindRealName(name, id).SendAsObservable().Subscribe(tell, [](const auto&) {});
    // With a view model the subscription ends along with its bindings; without one, nothing here
    // ends it.
    viewModel ? reply.EndWith(viewModel->Bindings()) : reply.ForGood();
}

// === How long they may play

bool AntiAddictionManager::EnterCheck(ViewModel* viewModel, bool isLocalTimer) {
    constexpr float MINUTE = 60;
    m_loadGameTime = 0;
    m_tipsShown = false;  // nobody comes in because he has been told once
    // Set even when the rules are closed, since SetAuthInfo and the local count read it later.
    EnterGameTime = CurrentDateTimeUnix();
    if (!CheckAuthOpen()) return true;
    if (isLocalTimer) {
        // The argument false picks the bool overload, the local count; nullptr further down picks
        // the one that uses the server's count. The timer starts before the identity check, but
        // its ticks do nothing while AuthInfo is empty.
        m_timer = platform::Every(this, MINUTE, [this] { CheckGameTime(false); });
        if (viewModel) m_timer.EndWith(viewModel->Bindings());
    }
    if (!IsAuthAccount()) {
        m_logger.Log("AntiAddiction::EnterCheck.UnAuth");
        ShowAuthRealName(nullptr);
        return false;
    }
    if (AuthType == AuthTypeEnum::InGame) return CheckGameTime(nullptr);

    // Worked out before the next line may write the present time into LastEnterGameTime. The other
    // way round, a first entry would look like a return on the same day.
    const bool isSameDay = IsSameDay(TimerUtil::GetDateTime(AuthInfo->LastEnterGameTime), CurrentDateTime());
    if (AuthInfo->LastEnterGameTime < 1) UpdateLastLoginGameTime();
    if (DetectGameTimeBucket()) return false;
    // -1 goes on from the minutes saved earlier today, 0 starts a new day at nothing.
    DetectGameDurationTime(isSameDay ? -1 : 0);
    return true;
}

bool AntiAddictionManager::CheckGameTime(ViewModel* /*viewModel*/) {
    // Once told, the player isn't told again by this check until EnterCheck, a newly known age or
    // an unread closing message clears the flag.
    if (m_tipsShown) {
        m_logger.Log("AntiAddiction::CheckGameTime.Tips is shown.");
        return true;
    }
    if (!CheckAuthOpen() || !AuthInfo) return true;
    m_logger.Log("AntiAddiction::CheckGameTime." + AuthInfo->FormatOutput());
    // Applies to guests of unknown age only: at 3,600,000 ms of server time the trial is over and
    // they are asked to register.
    if (AuthInfo->IsGuestAccount && AuthInfo->AgeRange == Range::None && AuthInfo->DaliyTime >= TRIAL_MS) {
        m_tipsShown = true;
        ShowUnAuthBox(nullptr, AuthEnum::UnAuthDemo, true);
        return false;
    }
    // Night is tested first and short-circuits the rest, so only one box appears. Otherwise the
    // server's milliseconds become minutes: 6,000,000 ms are 100, too many for a working day's 90
    // but within a holiday's 180. An unknown age falls under the daily limit too.
    m_tipsShown = DetectGameTimeBucket() ||
                  (AuthInfo->AgeRange != Range::Adult &&
                   !DetectGameDurationTimeLogic(static_cast<float>(AuthInfo->DaliyTime) * MINUTES_PER_MS));
    return !m_tipsShown;
}

// From ten in the evening to eight in the morning.
bool AntiAddictionManager::DetectGameTimeBucket() {
    // An unknown age isn't stopped at night; only Infant, Junior and Nonage are.
    if (!AuthInfo || AuthInfo->AgeRange == Range::None || AuthInfo->AgeRange == Range::Adult) return false;
    const int hour = CurrentDateTime().m_hour;
    if (hour < NIGHT_BEGIN && hour >= DAY_BEGIN) return false;
    m_logger.Log("AntiAddiction::DetectGameTimeBucket.Night.");
    ShowAuthMessage(AuthEnum::Night);
    return true;
}

bool AntiAddictionManager::DetectGameDurationTimeLogic(float dailyTime) {
    // The limit in minutes: 90 on a working day, 180 when the server says it is a holiday.
    // Reaching it exactly already ends play.
    const float limit = std::floor(RealAuthInfo::GetUnderAgeOnlineBaseHours(IsHoliday(false), false) * 60);
    if (dailyTime < limit) return true;
    ShowAuthMessage(AuthEnum::OverTime);
    return false;
}

bool AntiAddictionManager::IsHoliday(bool isLocal) const {
    // The server's flag is taken as it stands, and a missing record counts as a working day.
    if (!isLocal) return AuthInfo && AuthInfo->IsHoliday;
    constexpr int SUNDAY = 0, SATURDAY = 6;
    const platform::DateTime today = CurrentDateTime();
    if (today.m_weekday == SUNDAY || today.m_weekday == SATURDAY) return true;
    // Padded with zeros to match the form in HOLIDAYS, as in 2020-05-01. The table counts in
    // InGame mode only, weekends in all modes.
    const std::string day = Format("{0:D4}-{1:D2}-{2:D2}", today.m_year, today.m_month, today.m_day);
    return AuthType == AuthTypeEnum::InGame && std::ranges::count(HOLIDAYS, day) > 0;
}

// --- The local count, where the server has none

void AntiAddictionManager::CheckGameTime(bool isAnotherDay) {
    if (DetectGameTimeBucket()) return;
    const float minutes = static_cast<float>(CurrentDateTimeUnix() - EnterGameTime) / 1000 / 60;
    // Below one minute nothing is passed on. From there on rounding up gives at least 1, so a tick
    // is never mistaken for the 0 or -1 that mean something else to DetectGameDurationTime.
    if (minutes < 1) return;
    DetectGameDurationTime(isAnotherDay ? 0 : static_cast<int>(std::ceil(minutes)));
}

// gameTime has three meanings. Negative takes up the saved minutes as a base, zero begins a new
// day, and positive is the time since entry, not an increment. With 40 minutes saved, ticks of 5
// and 6 store 45 and 46.
void AntiAddictionManager::DetectGameDurationTime(int gameTime) {
    if (!AuthInfo) return;
    const int64_t now = CurrentDateTimeUnix(), tried = AuthInfo->UnVerificationEnterGameTime;
    // A start time of 0 means that no trial has been noted, so it can't have run out.
    if (AuthInfo->IsGuestAccount && AuthInfo->IdCard.empty() && tried >= 1 && now - tried >= TRIAL_MS)
        return ShowUnAuthBox(nullptr, AuthEnum::UnAuthDemo, true);
    // For adults nothing is counted or saved.
    if (AuthInfo->AgeRange == Range::Adult) return;
    if (gameTime < 0) {
        m_loadGameTime = AuthInfo->GameTime;
    } else {
        AuthInfo->GameTime = gameTime + m_loadGameTime;
        if (gameTime == 0) {
            AuthInfo->GameTime = 0;
            // Marks the new day in the record, so that entering again today resumes the count
            // instead of clearing it.
            AuthInfo->LastEnterGameTime = now;
        }
        SaveAuthInfo();
    }
    // The result isn't needed: over the limit, ShowAuthMessage tells the player and ends the timer
    // itself.
    DetectGameDurationTimeLogic(static_cast<float>(AuthInfo->GameTime));
}

// === How much they may spend

bool AntiAddictionManager::Refuse(AuthEnum type) {
    // Returning false lets the callers write a condition followed by || Refuse(...), which tells
    // the player and refuses in one expression.
    ShowAuthMessage(type);
    return false;
}

bool AntiAddictionManager::DetectGameCharge(const std::string& goodsPrice) {
    if (!Me::Exists() || !AuthInfo) return true;
    double price = 0;
    // Reads the number at the start of the text, with a point for decimals whatever the locale.
    // Text that doesn't start with one leaves the price at 0.
    std::from_chars(goodsPrice.data(), goodsPrice.data() + goodsPrice.size(), price);
    // This purchase is included. A Junior with 180 already charged may buy for 20, which makes
    // exactly 200, but not for 30, although 30 is below the single limit of 50.
    const double month = price + AuthInfo->MonthCharge;
    switch (AuthInfo->AgeRange) {
        case Range::None:
            ShowUnAuthBox(nullptr, AuthEnum::UnAuth, true);
            return false;
        case Range::Infant:
            return Refuse(AuthEnum::UnderAge);
        case Range::Junior:
            // The single price is tested before the month, so a purchase that breaks both limits
            // gives one message.
            if (price > JUNIOR_SINGLE_PRICE) return Refuse(AuthEnum::OverRechargePer);
            return month <= JUNIOR_MONTH_PRICE || Refuse(AuthEnum::OverRechargeMonth);
        case Range::Nonage:
            if (price > NONAGE_SINGLE_PRICE) return Refuse(AuthEnum::OverRechargePer1);
            return month <= NONAGE_MONTH_PRICE || Refuse(AuthEnum::OverRechargeMonth1);
        case Range::Adult:
            break;
    }
    return true;
}

// === What the player is told

void AntiAddictionManager::ShowMsgBox(int contentTextId, const std::string& contentTextKey, bool beAction) {
    AskPopup<UIPopupConfirmViewModel>(
        [&](UIPopupConfirmViewModel& message) {
            message.TitleTextID = LanguageManager::TITLE_REMINDER;
            message.ContentTextID = contentTextId;
            message.ContentTextKey = contentTextKey;
            message.HideCancelButton = true;
            message.ComesUnasked = beAction;
        },
        [beAction](DialogResult result) {
            if (!beAction) return;
            // Only OK quits. The callback looks the manager up instead of holding it, as the box
            // may outlast it.
            if (result == DialogResult::OK) return GameKernel::Quit();
            // Nobody has read it: the next minute says it again.
            if (AntiAddictionManager* const rules = Instance()) rules->m_tipsShown = false;
        })
        .ForGood();
}

void AntiAddictionManager::ShowConfirm(const std::string& msg, bool canCancel) {
    AskPopup<UIPopupConfirmViewModel>(
        [&](UIPopupConfirmViewModel& message) {
            message.TitleTextID = LanguageManager::TITLE_REMINDER;
            message.StrContentText = msg;
            message.HideCancelButton = !canCancel;
            message.ConfirmTextKey = "UI_REALNAME_AUTH_BUTTON_TEXT_GO_AUTH";
        },
        [this](DialogResult result) {
            // Uses this object, which is why the subscription is tied to Disposer() and not kept
            // for good.
            if (result == DialogResult::OK) ShowAuthRealName(nullptr);
        })
        .EndWith(Disposer());
}

void AntiAddictionManager::ShowAuthMessage(AuthEnum type) {
    assert(type != AuthEnum::UnAuth && type != AuthEnum::UnAuthDemo && "these ask the player to register");
    if (!CheckAuthOpen()) return;
    const auto& message = MessageOf(type);
    // Ends the local count, so that the next minute doesn't put a second box over this one.
    if (message.m_endsGame) ClearTimer();
    ShowMsgBox(0, message.m_text, message.m_endsGame);
}

void AntiAddictionManager::ShowUnAuthBox(ViewModel* /*viewModel*/, AuthEnum type, bool useSystemConfirm) {
    if (!CheckAuthOpen()) return;
    if (AuthType != AuthTypeEnum::InGame && AuthType != AuthTypeEnum::AntiAddictionOnly) return;
    if (!useSystemConfirm) return OpenPopup("UIPopupGoAuth").ForGood();
    // Any type but UnAuthDemo is shown as UnAuth. After the trial the cancel button is missing,
    // leaving registration as the only button.
    const bool isTrialOver = type == AuthEnum::UnAuthDemo;
    ShowConfirm(LanguageManager::GetText(MessageOf(isTrialOver ? type : AuthEnum::UnAuth).m_text),
                !isTrialOver);
}

void AntiAddictionManager::ShowAuthRealName(ViewModel* /*viewModel*/) {
    if (!CheckAuthOpen()) return;
    switch (AuthType) {
        case AuthTypeEnum::InGame:
            // The answer isn't read here, because the popup itself passes the identity to
            // UpdateAuthData.
            AskPopup<UIPopupRealNameAuthViewModel>();
            break;
        case AuthTypeEnum::SDK:
        case AuthTypeEnum::AntiAddictionOnly:
            InterfaceSDK::showRealNameAuth();
            break;
        case AuthTypeEnum::InGameWithoutRealName:
            break;
    }
}

}  // namespace VelmorGames
