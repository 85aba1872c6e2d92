/*
 * Carries a login from the SDK's answer to the open lobby. OnLoadingCompleted picks a panel or an
 * SDK call, and a successful answer goes through DoLogin or DoLoginWithSelectedServer to LoginAt,
 * which starts the session. The server's first packet then either asks for a new role or fills Me,
 * after which OnButtonEnterClicked leaves the scene. _loginState, _loginJson and m_login hold the
 * SDK's answer, and AccountLogout clears them together. m_patience is shared by the waits for the
 * SDK, the server and the news, so it stands for just the latest of them.
 */
#include <charconv>

#include "app/start/EnterScene.h"
#include "app/start/LocalServices.h"
#include "app/start/PlayerPrefsX.h"
#include "app/start/StartConfig.h"
#include "app/start/UIServerItemView.h"
#include "app/start/UIServerListView.h"
#include "config/ConfigManager.h"
#include "framework/services/GameSettings.h"
#include "framework/services/InterfaceSDK.h"
#include "framework/services/LanguageManager.h"
#include "framework/services/TimerUtil.h"
#include "framework/util/Device.h"
#include "net/NetPacket.h"
#include "platform/data/Records.h"
#include "platform/store/Store.h"
#include "platform/ui/TextInput.h"
#include "protocol/account.h"
#include "session/interfaces/PlayTimeRules.h"
#include "session/interfaces/SceneFlow.h"
#include "session/interfaces/ShopPayments.h"
#include "session/interfaces/Tutorial.h"
#include "session/model/Me.h"
#include "session/net/NetManager.h"
#include "session/net/NewNoticeManager.h"
#include "ui/core/Screens.h"
#include "ui/core/Tips.h"
#include "ui/popups/UIPopupConfirm.h"

// From the platform SDK's login to the lobby.
namespace VelmorGames {
namespace {

constexpr float SDK_PATIENCE = 3;      // seconds until the start panel is there again, whatever the SDK shows
constexpr float SERVER_PATIENCE = 30;  // longer than each of the session's own waits
constexpr float NEWS_PATIENCE = 2;
constexpr int TEXT_LOGIN_FAILED = 101000133;
constexpr int TEXT_SERVER_FULL = 101000134;
constexpr int GAME_DOWN = -1;
constexpr int TEST_REALM = 10001;
constexpr const char* TEST_VERSION = "0.1.1.0";
constexpr const char* TEST_ACCOUNT_NAME = "TEST_ACCOUNT_NAME";

constexpr const char* THIRD_CHANNEL_NAMES[] = {"facebook", "google", "gamecenter", "apple"};

// A full server stays open to those who have a role there: with realm 12 full, a newcomer is
// turned away while a returning player gets in.
bool IsClosed(const ServerInfo& server) {
    return server.IsFull() && !PlayerPrefsX::HasRoleAt(server.realmId);
}
bool IsOpen(const ServerInfo& server) {
    return !server.IsOffline() && !IsClosed(server);
}

// The token is the SDK's whole JSON text when it comes from LoginAt, but a bare account name when
// it comes from LoginWithoutSDK.
Network::LoginAccount AccountOf(std::string token) {
    return {.AuthToken = std::move(token),
            .DeviceId = Utility::GetDeviceId(),
            .ChannelId = Utility::GetChannelId(),
            .SdkDeviceId = Utility::GetSdkDeviceId(),
            .PlatformId = Utility::GetSdkPlatformId(),
            .Language = Utility::GetSdkLanguage(),
            .Country = Utility::GetSdkCountry(),
            .Network = Utility::GetNetwork(),
            .DeviceModelName = Utility::GetDeviceModelName()};
}

// Fields have a fixed width, hour 7 being written as 07, so comparing two such texts also compares
// their times.
std::string ServerTimeText() {
    const DateTime now = TimerUtil::ToLocalServerDateTime(TimerUtil::CurDateTime());
    return Format("{0:D4}-{1:D2}-{2:D2} {3:D2}:{4:D2}:{5:D2}", now.m_year, now.m_month, now.m_day, now.m_hour,
                  now.m_minute, now.m_second);
}

bool IsLinked(const Me& me) {
    return !me.PlayerInfo->FacebookName.empty() || !me.PlayerInfo->GoogleName.empty();
}

}  // namespace

// --- Platform SDK

void EnterScene::OnLoadingCompleted() {
    m_logger.Log("EnterScene::OnLoadingCompleted");
    // The SDK answered while loading was still under way. OnLoginSuccess has just stored the
    // answer then, so the news and the login are caught up on here.
    if (_loginState) {
        AskForAccountNews();
        return TryLogin();
    }
    EnterSettings& settings = Settings();
    if (StartConfig::Read().EnableTestLogin) return SetFlag(Only(FLAG_PANEL_NOSDK_LOGIN));
    // The request is used up as it is read, else the next completed loading would create yet
    // another guest.
    if (std::exchange(settings.SwitchNewGuest, false)) {
        m_logger.Log("[LoginInfo]Settings.createNewGameAccount");
        return StartSdk(InterfaceSDK::createNewGameAccount);
    }
    // The flag stays set here on purpose of the answer: OnLogout reads it to tell this logout from
    // one that has to clear the account, and resets it.
    if (settings.LogoutSDK) {
        m_logger.Log("[LoginInfo]Settings.LogoutSDK");
        return StartSdk(InterfaceSDK::logout);
    }
    if (!settings.AutoLogin) return SetFlag(Only(FLAG_PANEL_SDK_LOGIN));
    m_logger.Log("[LoginInfo]Settings.AutoLogin");
    TryLogin();
}

// With an SDK answer at hand the server login follows at once; otherwise OnLoginSuccess has to
// bring one first.
void EnterScene::TryLogin() {
    if (_loginState) return DoLogin();
    m_logger.Log("[LoginInfo]TryLogin.SDKLogin");
    StartSdk(InterfaceSDK::login);
}

void EnterScene::StartSdk(const std::function<void()>& call) {
    // The wait begins before the call. An SDK that answers within the call would otherwise have
    // its panel wiped by SetFlag(0) and its timer replaced.
    AwaitSdk();
    if (!SDKManager::Call(call)) Refuse(LanguageManager::GetText("ENTER_REFUSED"));
}

// The SDK shows what it needs by itself, and may be left without an answer.
void EnterScene::AwaitSdk() {
    SetFlag(0);
    m_patience = After(this, SDK_PATIENCE, [this] { SetFlag(Only(FLAG_PANEL_SDK_LOGIN)); });
}

void EnterScene::OnLoginSuccess(const std::string& account) {
    // The raw text is kept beside the parsed one because LoginAt sends it to the server as the
    // token.
    _loginJson = account;
    _loginState = true;
    m_login = LoginInfo::Parse(account);
    if (!m_login.data.empty()) {
        PlayerPrefsX::AddServerRecords(m_login.data);
        // WantedRealm reads the first record, so it may be called only inside this check for an
        // empty list.
        const int realm = WantedRealm();
        const ServerInfo* const server =
            realm > 0 ? ConfigManager::Instance().GetServerByRealmId(realm) : nullptr;
        if (server) ShowServer(server);
    }
    if (!m_loginReady) return;  // OnLoadingCompleted goes on from here
    AskForAccountNews();
    m_logger.Log("OnLoginSuccess finish");
    DoLoginWithSelectedServer();
}

void EnterScene::AskForAccountNews() {
    // Set before the call, so that an answer arriving within it can clear the flag. Set
    // afterwards, it would stay true with no answer left to come.
    m_areNewsAwaited = true;
    SDKManager::Instance()->actOnGetBulletin = [self = Ref<EnterScene>(this)] {
        if (self) self->OnNewsAnswered();
    };
    // A call that fails brings no answer, so nobody should wait for one.
    if (!SDKManager::Call(InterfaceSDK::getBulletinList)) m_areNewsAwaited = false;
    for (const char* const channel : THIRD_CHANNEL_NAMES)
        SDKManager::Call([channel] { InterfaceSDK::getThirdBindInfo(channel); });
}

// They are read before the village, where nobody would see them any more.
void EnterScene::OnNewsAnswered() {
    m_areNewsAwaited = false;
    const bool isStillWaiting = !m_patience.IsEnded();  // else the login has gone wrong meanwhile
    // The timer in OnFullState takes the same flag by exchange, so whichever comes first enters
    // and the other finds it false. The exchange stands on the left of the condition so that the
    // flag is cleared even when the wait is over.
    if (std::exchange(m_entersAfterNews, false) && isStillWaiting) EnterByItself();
}
// An open bulletin holds back the automatic entry; the player then gets the enter panel and
// decides when to go on.
void EnterScene::EnterByItself() {
    if (Settings().AutoEnterLobby && !CheckFlag(FLAG_PANEL_BULLETIN)) {
        OnButtonEnterClicked();
    } else {
        SetFlag(Only(FLAG_PANEL_ENTER_GAME));
    }
}

void EnterScene::OnLoginFailed(SDKManager::LoginState state) {
    m_logger.Log("---------------------------->EnterScene::Login Failed.");
    if (!m_loginReady) return;  // OnLoadingCompleted asks again
    SetFlag(Only(FLAG_PANEL_SDK_LOGIN));
    // Without a reason of the publisher's, the player may just have thought better of it.
    state == SDKManager::LoginState::ServiceError ? ShowPrompt(TEXT_LOGIN_FAILED)
                                                  : ShowPrompt("ENTER_REFUSED");
}

void EnterScene::OnLogout() {
    m_logger.Log("---------------------------->EnterScene::Login Out.1");
    // A set flag means that OnLoadingCompleted asked for this logout, and the account data are
    // left as they are. Any other logout clears them. The flag is reset either way, so the
    // following logout counts as an ordinary one.
    if (!std::exchange(Settings().LogoutSDK, false)) AccountLogout();
    if (m_loginReady) AwaitSdk();
}

// Drops what belongs to the account, in memory and in the stored server records. Logout(true) goes
// together with an emptied _loginJson, here as in OnNetStateChangedEvent; where the token is kept
// for another try, false is passed.
void EnterScene::AccountLogout() {
    _loginState = _isNewUser = false;
    _loginJson.clear();
    m_login = {};
    Me::Destroy();
    PlayTimeRules::Current().Reset();
    LocalCountdownManager::Instance()->Reset();
    NetManager::Instance()->Logout(true);
    PlayerPrefsX::DeleteServerRecords();
    m_logger.Log("---------------------------->EnterScene::AccountLogout.");
}

// --- Servers

const ServerInfo* EnterScene::SelectedServer() const {
    const UIServerItemViewModel* const row = defaultServerView->Model();
    return row ? row->Data : nullptr;
}

// What the player has chosen, else where this account was last.
int EnterScene::WantedRealm() const {
    // Needs at least one record in m_login.data, which both callers check. A chosen realm that has
    // left the server list is passed over: with 12 chosen but gone and 7 in the first record, the
    // result is 7. LoginInfo::Parse puts the latest login first.
    const int chosen = PlayerPrefsX::GetChosenRealmId();
    const bool isThere = chosen > 0 && ConfigManager::Instance().GetServerByRealmId(chosen);
    return isThere ? chosen : m_login.data.front().serverid;
}

void EnterScene::DoLogin() {
    m_logger.Log("[LoginInfo]TryLogin.DoLogin");
    // LoginAt stores this realm. If it is positive and the SDK sent records, WantedRealm overrides
    // it: default 5 with latest record 7 and no choice gives 7. Without a default, or with a realm
    // missing from the list, the server on view decides.
    int realm = PlayerPrefsX::GetDefaultRealmId();
    if (realm > 0 && !m_login.data.empty()) realm = WantedRealm();
    const ServerInfo* const server = ConfigManager::Instance().GetServerByRealmId(realm);
    if (realm <= 0 || !server) return DoLoginWithSelectedServer();
    // IsGameOpen has already shown the refusal when it returns false, so there is nothing more to
    // tell the player.
    if (!IsGameOpen()) return;
    if (server->IsOffline()) {
        return Refuse(
            server->message.empty() ? LanguageManager::GetText("NETWORK_SERVER_DOWN") : server->message,
            true);
    }
    if (IsClosed(*server)) return Refuse(LanguageManager::GetText(TEXT_SERVER_FULL), true);
    LoginAt(*server);
}

void EnterScene::DoLoginWithSelectedServer() {
    const ServerInfo* const server = SelectedServer();
    // Asked before the server is looked at, so that a closed game gives its own message even when
    // no server is selected.
    if (!IsGameOpen()) return;
    if (!server) return Refuse(LanguageManager::GetText("NETWORK_UNREACHABLE"));
    if (server->IsOffline()) {
        return Refuse(server->message.empty() ? LanguageManager::GetText("UI_SERVER_LIST_TEXT_SERVER_OFFLINE")
                                              : server->message,
                      true);
    }
    if (IsClosed(*server)) return Refuse(LanguageManager::GetText(TEXT_SERVER_FULL), true);
    // The session's token stands in for a missing SDK answer.
    if (_loginJson.empty()) _loginJson = NetManager::Instance()->AuthToken();
    if (_loginJson.empty()) {
        // Must be false before TryLogin. Were it still true, TryLogin would go to DoLogin, which
        // can lead straight back here with the token still empty, without end.
        _loginState = false;
        return TryLogin();
    }
    LoginAt(*server);
}

bool EnterScene::IsGameOpen() {
    const GameSettings& settings = *GameSettings::Instance();
    if (settings.GameStatus != GAME_DOWN) return true;
    Refuse(settings.GameMessage.empty() ? LanguageManager::GetText("NETWORK_SERVER_DOWN")
                                        : settings.GameMessage);
    return false;
}

void EnterScene::LoginAt(const ServerInfo& server) {
    // The address has to be in the settings before StartLogin, since the account data don't
    // contain it. OnLoginWithServer later reads GameID back as the realm. The default realm is
    // stored before the server has answered, so it is remembered even if this login fails.
    GameSettings& settings = *GameSettings::Instance();
    settings.LoginAddress = server.ip;
    settings.LoginPort = server.port;
    settings.GameID = server.realmId;
    PlayerPrefsX::SetDefaultRealmId(server.realmId);
    m_logger.LogFormat("Login: user {0}, channel {1}, {2}:{3}", m_login.gss_uid, Utility::GetChannelId(),
                       server.ip, server.port);
    SDKManager::ReportStep("60_game_login_begin");
    LoginWithResult(NetManager::Instance()->StartLogin(AccountOf(_loginJson)));
}

void EnterScene::LoginWithResult(bool ok) {
    // False means that the login couldn't even be started. The mark makes the login button begin
    // again at Initialize instead of trying the same server.
    m_isServerLost = !ok;
    if (ok) return AwaitServer();
    SetFlag(Only(FLAG_PANEL_SWITCH_ACCOUNT));
    ShowNotice(TEXT_LOGIN_FAILED);
}

void EnterScene::AwaitServer() {
    SetFlag(Only(FLAG_PANEL_MASK));
    // This limit ends in the same handler that the session's own time-out reaches through
    // GameFlow, so the player sees one message for both.
    m_patience = After(this, SERVER_PATIENCE, [this] {
        NetManager::Instance()->Logout(false);
        OnGameServerLoginTimeout();
    });
}

// The start panel is set first, so it is there once the popup closes. Callers pass true for
// canChooseOther when a single server is offline or full, since another may still do.
void EnterScene::Refuse(const std::string& reason, bool canChooseOther) {
    SetFlag(Only(FLAG_PANEL_SDK_LOGIN));
    const auto ask = [&reason](UIPopupConfirmViewModel& popup) {
        popup.Content = reason;
        popup.HideCancelButton = true;
    };
    AskPopup<UIPopupConfirmViewModel>(ask, [this, canChooseOther](DialogResult) {
        // The result doesn't matter, as the popup has just one button. With fewer than two servers
        // there is nothing to choose from.
        if (!canChooseOther || ConfigManager::Instance().GetServerList().size() < 2) return;
        // PopupServerList returns at once unless this is set.
        Settings().IsOpenSelectServer = true;
        PopupServerList();
    }).EndWith(m_playing);
}

void EnterScene::PopupServerList() {
    if (!Settings().IsOpenSelectServer) return;
    const auto fill = [this](UIServerListViewModel& list) {
        list.SelectedServerProperty
            .Subscribe([this](const std::shared_ptr<UIServerItemViewModel>& chosen) {
                // The property can hold no row, or a row without a server; neither replaces what
                // is on view.
                if (!chosen || !chosen->Data) return;
                m_logger.LogFormat("EnterScene::PopupServerList>selectedServer[{0}]", chosen->RealmId);
                ShowServer(chosen->Data);
            })
            .EndWith(m_playing);
    };
    AskPopup<UIServerListViewModel>(fill).EndWith(m_playing);
}

void EnterScene::OnNetStateChangedEvent(const NetStateChangedEvent& event) {
    // After an error the session logs in again by itself, and time-outs come to OnGameServerLoginTimeout.
    if (event.ServerState != ServerState::Lost && event.ServerState != ServerState::Blocked) return;
    // A refusal by the login server empties the token and logs out with true. A lost login server
    // keeps the token but sets m_isServerLost, so the login button starts over at Initialize. If
    // another type of server is lost, the token stays and the button may try again directly.
    const bool isAccountRefused =
        event.ServerType == ServerType::Login && event.ServerState == ServerState::Blocked;
    _loginState = _isNewUser = false;
    m_isServerLost = event.ServerType == ServerType::Login && event.ServerState == ServerState::Lost;
    if (isAccountRefused) _loginJson.clear();  // else the same one would be refused for ever
    SetFlag(Only(FLAG_PANEL_SDK_LOGIN));
    ShowPrompt(isAccountRefused ? "ENTER_REFUSED" : "NETWORK_UNREACHABLE");
    Me::Destroy();
    NetManager::Instance()->Logout(isAccountRefused);
}

void EnterScene::OnGameServerLoginTimeout() {
    // _loginState and _loginJson stay as they are, so the next press of the login button can use
    // the same SDK answer.
    ShowPrompt(HintSign::Offline, "NETWORK_GAME_SERVER_LOGIN_TIMEOUT");
    SetFlag(Only(FLAG_PANEL_SDK_LOGIN));
}

// --- The game server's first words

void EnterScene::OnRecvPacket(const Network::NetPacket& packet) {
    m_logger.LogFormat("EnterScene::OnRecvPacket>On Message start. {0}", packet.GetLogicMsgId());
    SDKManager::ReportStep("61_game_login_end");
    // Whatever isn't the notice of a new user is read as the full state, so no third kind of
    // message may be let in here. The mark set for a new user is used up in OnFullState.
    if (packet.GetLogicMsgId() == Protocol::MessageIds::MsgId_S2CRegNewUserNtf) {
        _isNewUser = true;
        SetFlag(Only(FLAG_PANEL_CREATE_ROLE));
    } else {
        OnFullState(packet.GetLogicContext<Protocol::S2CEnterGameAllInfoNtf>());
    }
}

void EnterScene::OnFullState(const Protocol::S2CEnterGameAllInfoNtf& message) {
    const Protocol::PlayerAllInfoProto& player = *message.PlayerAllInfo;  // without it nothing changes
    // A player left from an earlier login has to go before the new state is read in.
    Me::Destroy();
    Me& me = *Me::Instance();
    if (!me.Initialize()) {
        m_logger.Error("初始化用户信息出错");
        Me::Destroy();
        NetManager::Instance()->Logout(false);
        return Refuse(LanguageManager::GetText(TEXT_LOGIN_FAILED));
    }
    me.FromProto(message);
    SDKManager::Instance()->ShowLinkedAccounts();
    m_logger.Log("EnterScene::OnRecvPacket>Me." + me.ID);

    PlayTimeRules& playTime = PlayTimeRules::Current();
    // The data come before the check, so that EnterCheck judges by this message. If it says no,
    // the steps below, such as updating the server records, don't happen.
    if (message.AntiAddictionInfo) playTime.UpdateAuthData(*message.AntiAddictionInfo);
    if (!playTime.EnterCheck()) return SetFlag(Only(FLAG_PANEL_SDK_LOGIN));
    OnLoginWithServer(me);
    Guides::Current().Init(player.GuideInfo ? *player.GuideInfo
                                            : Protocol::PlayerAllInfoProto::GuideInfoProto());
    NewNoticeManager::Instance()->Init();

    // A new user gets the enter panel even with AutoEnterLobby set, and is reported to the SDK as
    // created rather than as returning.
    if (std::exchange(_isNewUser, false)) {
        SetFlag(Only(FLAG_PANEL_ENTER_GAME));
        SDKManager::Call([&me] { InterfaceSDK::createRole(me.RoleName, me.ID); });
    } else {
        // Waits only while the bulletin is outstanding, and for 2 seconds at the longest. If it
        // has already been answered, the entry follows at once.
        if (Settings().AutoEnterLobby && m_areNewsAwaited) {
            m_entersAfterNews = true;
            m_patience = After(this, NEWS_PATIENCE, [this] {
                if (std::exchange(m_entersAfterNews, false)) EnterByItself();
            });
        } else {
            EnterByItself();
        }
        SDKManager::Call([&me] { InterfaceSDK::rolePush(me.RoleName, me.ID); });
    }
    // Reached by new and returning players alike, even if EnterByItself has already opened the
    // lobby.
    ShopPayments::Current().RequestData();
}

void EnterScene::OnLoginWithServer(const Me& me) {
    const int realmId = GameSettings::Instance()->GameID;
    // The choice has served its purpose; at later logins WantedRealm goes by the latest record
    // again.
    PlayerPrefsX::ForgetChoice();
    PlayerPrefsX::AddOrUpdate({.ReamlId = realmId,
                               .RoleName = me.RoleName,
                               .LastLoginTime = ServerTimeText(),
                               .IconHeroid = me.HeadIconId,
                               .Level = me.Level()});
    const LoginRoleInfo role{
        .role_name = me.RoleName, .role_level = me.Level(), .icon_heroid = me.HeadIconId};
    SDKManager::Call([&] {
        const std::string realm = std::to_string(realmId);
        InterfaceSDK::onLoginWithServer(realm, realm, me.ID, me.RoleName, me.Level(), false, "",
                                        platform::ToJson(role));
    });
    PlayTimeRules::Current().OnbindRealName();
}

// --- Buttons

void EnterScene::OnButtonEnterClicked() {
    if (HasLeft()) return;  // a second tap
    m_logger.Log("EnterScene::OnButtonEnterClicked");
    SDKManager::ReportLine("ast_enterGame");
    SDKManager::ReportStep("62_open_lobby_begin");
    LocalCountdownManager::Instance()->Create();
    // Ends the subscriptions and popups tied to m_playing, so that none of them acts on a scene
    // being left. The timer is ended for the same reason: it could bring back the start panel.
    m_playing.Dispose();  // from now on the session is on its own
    m_patience.End();
    // On true the lobby isn't opened from here.
    if (Story::Current().CheckNewPlayer(true)) return;
    m_logger.Log("EnterScene::OnButtonEnterClicked>EnterLobby");
    SceneFlow::Current().OpenLobby();
}

void EnterScene::OnButtonSdkLoginClicked() {
    m_logger.Log("Sdk login");
    const ServerInfo* const server = SelectedServer();
    // Goes straight to the server only if loading is done and nothing known speaks against it. A
    // full server without a role of the player's, for instance, leads back to Initialize, where
    // the state is read anew.
    const bool isWorthATry = m_loginReady && !m_isServerLost && server && IsOpen(*server) &&
                             GameSettings::Instance()->GameStatus != GAME_DOWN;
    if (isWorthATry) return DoLoginWithSelectedServer();
    m_initState = GameInitializeState::Initialize;  // by now it may have changed
}

void EnterScene::OnButtonSwitchAccountClicked() {
    SDKManager::ReportStep("51_change_account");
    // Without a linked Facebook or Google name, the player has to confirm the switch first.
    if (Me::Exists() && IsLinked(*Me::Instance())) return SwtichAccount();
    const auto answer = [this](DialogResult result) {
        if (result == DialogResult::OK) SwtichAccount();
    };
    OpenPopup("UIPopupAccountSwitch", answer).EndWith(m_playing);
}

void EnterScene::SwtichAccount() {
    // Cleared before the SDK is called, else an answer of the new account arriving within the call
    // would be wiped out.
    AccountLogout();
    StartSdk([] {
        InterfaceSDK::createNewGameAccount();
        InterfaceSDK::pullUpSwitchLoginView();
    });
}

void EnterScene::OnButtonBindAccountClicked() {
    OpenPopup("UIPopupAccountLink");
}

void EnterScene::OnRepair2Clicked() {
    const auto ask = [](UIPopupConfirmViewModel& popup) {
        popup.Title = LanguageManager::GetText("UI_TEXT_ACCOUNT_REPAIR");
        popup.ContentTextKey = "UI_TEXT_MSG_ACCOUNT_REPAIR";
    };
    // The answer captures nothing of the scene, so unlike the popup in Refuse it needn't end with
    // m_playing.
    AskPopup<UIPopupConfirmViewModel>(ask, [](DialogResult result) {
        if (result == DialogResult::OK) InterfaceSDK::RepairAccount();
    });
}

// An account's bare name, and a server by its address.
void EnterScene::LoginWithoutSDK() {
    int port = 0;
    const std::string& digits = inputPort->Text();
    const auto read = std::from_chars(digits.data(), digits.data() + digits.size(), port);
    // The whole text must be a number from 1 to 65535. "80a" stops before its end, an empty text
    // or one too long for an int sets an error, and "70000" is read but lies out of range.
    const bool isPort =
        read.ec == std::errc() && read.ptr == digits.data() + digits.size() && port >= 1 && port <= 65535;
    if (!isPort) return ShowPrompt("ENTER_TEST_PORT");

    const std::string account = inputAccount->Text().empty() ? "test" : inputAccount->Text();
    platform::Store::SetText(TEST_ACCOUNT_NAME, account);
    platform::Store::Save();
    GameSettings& settings = *GameSettings::Instance();
    // The settings are filled here instead of in LoginAt, so the stored default realm isn't
    // replaced by the test realm.
    settings.LoginAddress = inputAddress->Text().empty() ? inputAddress->Placeholder() : inputAddress->Text();
    settings.LoginPort = port;
    settings.GameID = TEST_REALM;
    settings.UpdateVer = TEST_VERSION;
    LoginWithResult(NetManager::Instance()->StartLogin(AccountOf(account)));
}

}  // namespace VelmorGames
