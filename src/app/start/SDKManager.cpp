/*
 * Receives the platform SDK's answers as texts, takes them apart and passes the results to
 * signals, player model, shop and play-time rules. A login is the central path: it is parsed, its
 * account is compared with the previous one, stale data is dropped, and only then do listeners
 * hear of it. Malformed answers end in a log line, a failure signal or silence rather than an
 * exception. Calls in the other direction go through Call, which turns an SDK refusal into a
 * warning.
 */
#include "app/start/SDKManager.h"

#include <charconv>
#include <optional>

#include "app/start/Bulletins.h"
#include "app/start/EnterScene.h"
#include "app/start/PlayerPrefsX.h"
#include "config/ConfigManager.h"
#include "framework/kernel/GameManager.h"
#include "framework/services/GameSettings.h"
#include "framework/services/InterfaceSDK.h"
#include "platform/data/JsonValue.h"
#include "platform/sdk/SdkBridge.h"
#include "platform/template/Description.h"
#include "session/interfaces/PlayTimeRules.h"
#include "session/interfaces/SceneFlow.h"
#include "session/interfaces/ShopPayments.h"
#include "session/interfaces/WaitingOverlay.h"
#include "session/model/Me.h"
#include "session/net/NetManager.h"
#include "session/requests/ShopRequests.h"
#include "ui/core/Links.h"

namespace VelmorGames {
namespace {

// The text up to the separator and the rest; nothing without one.
std::optional<std::pair<std::string, std::string>> Cut(const std::string& text, char separator) {
    // Only the first separator counts: "a,b,c" cut at ',' gives "a" and "b,c", so callers can cut
    // the rest again.
    const size_t at = text.find(separator);
    if (at == std::string::npos) return std::nullopt;
    return std::pair(text.substr(0, at), text.substr(at + 1));
}

std::string Trim(const std::string& text) {
    constexpr const char* BLANKS = " \t\r\n";
    const size_t first = text.find_first_not_of(BLANKS);
    // For "  ab " the first non-blank is at 2 and the last at 3, which makes a length of 2. Text
    // of blanks alone has no first one and gives an empty result.
    return first == std::string::npos ? "" : text.substr(first, text.find_last_not_of(BLANKS) - first + 1);
}

// The whole text must be the number: "12" gives 12, while "12a", " 12", an empty text and an
// overflow all give the fallback.
template <class Number>
Number ToNumber(const std::string& text, Number fallback) {
    Number number{};
    const auto read = std::from_chars(text.data(), text.data() + text.size(), number);
    return read.ec == std::errc() && read.ptr == text.data() + text.size() ? number : fallback;
}

bool IsTrue(std::string text) {
    text = Trim(text);
    // The character is taken as unsigned because tolower is undefined for negative values, which
    // bytes above 127 may be as plain char.
    std::ranges::transform(text, text.begin(), [](unsigned char c) { return std::tolower(c); });
    return text == "true";
}

// Ties the SDK's channel names to the fields of the player model, so a further channel needs only
// a further row for ShowLinkedAccounts.
constexpr struct {
    const char* m_channel;
    std::string PlayerInfo::* m_name;
} CHANNELS[] = {
    {"facebook", &PlayerInfo::FacebookName},
    {"google", &PlayerInfo::GoogleName},
    {"gamecenter", &PlayerInfo::GameCenterName},
    {"apple", &PlayerInfo::AppleAccountName},
};

}  // namespace

void SDKManager::OnCreated() {
    s_instance = this;
    platform::SdkBridge::SetReceiver(Object());
}

void SDKManager::OnDestroyed() {
    // Another manager may have registered itself in the meantime; its pointer must survive the end
    // of this one.
    if (s_instance == this) s_instance = nullptr;
}

void SDKManager::Describe(Description& d) {
    VELMOR_HANDLERS(d, didLoginCallback, didLogoutCallback, didLoginFailed, didPaymentSuccess, didPaymentFail,
                    onGetBulletinSuccessWithResult, onGetBulletinFailed, onEventBind, OnAccountBindCallback,
                    OnAccountUnbindCallback, OnAccountSwitchCallback, ThirdBindResult,
                    OnGetGoodsLocalInfoCallback, OnAuthRealNameCallback, OnRealNameAuthCallback,
                    onWxShareByUrlResult, OnCustomLogUploaded, showBlock, hideBlock, onAndroidBack);
}

// Only SdkError is caught. Whatever else the call throws goes on to the caller.
bool SDKManager::Call(const std::function<void()>& call) {
    try {
        call();
        return true;
    } catch (const platform::SdkError& error) {
        DebugLogger("SDKManager").Warning(error.what());
        return false;
    }
}

void SDKManager::ReportStep(const std::string& step) {
    Call([&] { InterfaceSDK::uploadLog(step); });
}

void SDKManager::ReportLine(const std::string& line) {
    Call([&] { InterfaceSDK::uploadCustomLog(line); });
}

// --- Account

void SDKManager::didLoginCallback(std::string account) {
    LoginInfo login;
    try {
        login = LoginInfo::Parse(account);
    } catch (const platform::FormatError&) {
        m_logger.Warning("The login's answer can't be read.");
        // An unreadable answer counts as a ServiceError, so both those waiting for a login and
        // those waiting for an account switch are released.
        return didLoginFailed();
    }
    const auto state = static_cast<LoginState>(login.status);
    m_logger.LogFormat("didLoginCallback: {0}", static_cast<int>(state));
    if (state != LoginState::Success) {
        // A status without a name in LoginState is passed on with its number unchanged. The
        // remembered account stays as it was, since nobody new has logged in.
        actOnLoginFailed.Raise(state);
        return actOnAccountSwitchCallback.Raise("0");
    }
    m_linkedAccounts.clear();
    // Somebody else begins without the last one's name and number, and without his roles.
    const int64_t last = std::exchange(m_account, login.gss_uid);
    // The remembered account starts at 0, so the first login of a run keeps the stored roles.
    // Going from 5 to 5 keeps them too; going from 5 to 7 clears them, before any listener can
    // read them.
    if (last != 0 && last != m_account) {
        PlayTimeRules::Current().Reset();
        PlayerPrefsX::DeleteServerRecords();
    }
    // Asked before the signals are raised, because a listener may unsubscribe while it is being
    // called and would then seem never to have waited.
    const bool isAwaited = actOnLoginSuccess.HasListeners() || actOnAccountSwitchCallback.HasListeners();
    actOnLoginSuccess.Raise(account);
    actOnAccountSwitchCallback.Raise("1");
    // Somebody else is logged in now, and the popup that asked for it has closed.
    if (!isAwaited && SceneFlow::Current().IsLobbyActive()) SceneFlow::Current().OpenEntry();
}

void SDKManager::didLogoutCallback() {
    m_linkedAccounts.clear();
    actOnLogout.Raise();
}

void SDKManager::didLoginFailed() {
    actOnLoginFailed.Raise(LoginState::ServiceError);
    actOnAccountSwitchCallback.Raise("0");
}

void SDKManager::onEventBind(std::string codeAndText) {
    const auto parts = Cut(codeAndText, ',');
    // An unreadable code becomes 0, and the text is still delivered. Without a comma nothing is
    // raised.
    if (parts) OnBindCallback.Raise(ToNumber(parts->first, 0), parts->second);
}

void SDKManager::ThirdBindResult(std::string channelAndName) {
    const auto parts = Cut(channelAndName, ',');
    if (!parts) return;
    // What follows a second comma is dropped: "facebook,Ada,x" stores "Ada" under "facebook". The
    // name is kept here even while there is no player model to show it in.
    m_linkedAccounts[parts->first] = Trim(parts->second.substr(0, parts->second.find(',')));
    if (Me::Exists()) ShowLinkedAccounts();
}

// Needs an existing player model. Channels that have reported no name are skipped, so their fields
// keep what they had.
void SDKManager::ShowLinkedAccounts() const {
    for (const auto& [channel, name] : CHANNELS) {
        const auto linked = m_linkedAccounts.find(channel);
        if (linked != m_linkedAccounts.end()) (*Me::Instance()->PlayerInfo).*name = linked->second;
    }
}

void SDKManager::OnAuthRealNameCallback(std::string result) {
    PlayTimeRules::Current().AuthRealNameResult.Raise(result);
}

void SDKManager::OnRealNameAuthCallback(std::string identity) {
    const auto numberAndRest = Cut(identity, '|');
    if (!numberAndRest) return;
    const auto nameAndGuest = Cut(numberAndRest->second, '|');
    // "123|Ada|true" gives number "123", name "Ada" and guest true. "123|Ada" has no second
    // separator, so the remainder is the name and guest is false.
    PlayTimeRules::Current().UpdateAuthData(numberAndRest->first,
                                            nameAndGuest ? nameAndGuest->first : numberAndRest->second,
                                            nameAndGuest && IsTrue(nameAndGuest->second));
}

// --- Bulletins

void SDKManager::onGetBulletinSuccessWithResult(std::string bulletins) {
    try {
        // Bulletins have a place only in the entry scene. If the player has already left it, the
        // answer is passed over and just the waiting callback runs.
        EnterScene* const entry = GameManager::GetActiveScene<EnterScene>();
        if (entry && !bulletins.empty()) {
            for (const std::vector<BulletinEntry>& bulletin : ReadBulletins(bulletins)) {
                if (bulletin.empty()) continue;
                entry->SetBulletinItems(bulletin);
                entry->ShowBulletin(true);
            }
        }
    } catch (const platform::FormatError& error) {
        m_logger.Error(error.what());
    }
    // Runs after success as well: the callback only tells that the request is over, whatever came
    // of it.
    onGetBulletinFailed();
}

void SDKManager::onGetBulletinFailed() {
    if (actOnGetBulletin) actOnGetBulletin();
}

// --- Shop

void SDKManager::didPaymentSuccess(std::string payId) {
    ShopPayments::Current().OnPaymentSuccess(payId);
    // A payment may be reported that nobody is waiting for at the moment; the waiting overlay is
    // touched only for one that is.
    if (InterfaceSDK::IsAwaited(payId)) WaitingOverlay::Current().OpenPurchaseOverTimer = true;
}

void SDKManager::didPaymentFail(std::string payId) {
    // The game server is told of the cancelled purchase, and its reply is ignored either way.
    // Without an id there is nothing to cancel, but the shop still hears of the failure.
    if (!payId.empty()) {
        Network::ShopBuyCancel(ConfigManager::Instance().FindShopId(payId))
            .SendAsObservable()
            .Subscribe([](const auto&) {}, [](const std::exception_ptr&) {})
            .ForGood();
    }
    ShopPayments::Current().OnPaymentFailed(payId);
    if (InterfaceSDK::IsAwaited(payId)) NetManager::Instance()->ShowNetWaiting(false);
}

void SDKManager::OnGetGoodsLocalInfoCallback(std::string prices) {
    GameSettings& settings = *GameSettings::Instance();
    settings.CurrencyState = 0;  // the next ones may be asked for
    if (prices.empty()) return m_logger.Error("result is null.");
    try {
        const platform::JsonValue list = platform::JsonValue::Parse(prices);
        for (const auto& [key, value] : list.Members()) {
            if (key == "currency") {
                settings.LocalCurrencyCode = value.AsText();
            } else if (key == "symbol") {
                settings.LocalCurrencySymbol = value.AsText();
            } else if (const auto* const goods = ConfigManager::Instance().FindShopTemplate(key)) {
                // A price comes as a number or as text. "4.99" is read as 4.99; "$4.99" isn't
                // wholly a number and gives -1, which leaves the goods' display price untouched.
                // Zero is accepted.
                const float price =
                    value.IsText() ? ToNumber(value.AsText(), -1.0f) : static_cast<float>(value.AsFloat(-1));
                if (price >= 0) goods->SetDisplayCash(price);
            }
        }
    } catch (const platform::FormatError& error) {
        m_logger.Error(error.what());
    }
}

}  // namespace VelmorGames
