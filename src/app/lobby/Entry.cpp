/*
 * Leads from the start of the entry scene to a login at the server. Begin loads the tables unless
 * they are there already, FindServer fetches the server's address if the settings name a source,
 * and LogIn calls the SDK, whose answer arrives in didLoginCallback or didLoginFailed. The steps
 * are chained by events and callbacks, so the receiver and the subscriptions have to be in place
 * before Begin runs. Failures end in ShowTrouble, whose button runs Begin again.
 */
#include "app/lobby/Entry.h"

#include "config/service/ConfigService.h"
#include "framework/services/GameSettings.h"
#include "framework/services/InterfaceSDK.h"
#include "framework/services/LanguageManager.h"
#include "framework/util/Device.h"
#include "platform/data/JsonValue.h"
#include "platform/http/Http.h"
#include "platform/sdk/SdkBridge.h"
#include "platform/ui/Button.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"
#include "session/model/Me.h"
#include "session/net/NetManager.h"
#include "ui/core/UIViewManager.h"

namespace VelmorGames {
namespace {

constexpr float TABLES_SHARE = 0.7f;  // of the bar; the login has the rest
constexpr float ANSWER_SECONDS = 10;

// Where to log in stands in the document of the address that the settings name. False when it names nobody.
bool TakeServers(const std::string& document) {
    // A malformed document is not an error in itself. Servers added before the bad part stay, and
    // the lookup below decides whether there is one to use.
    try {
        const platform::JsonValue answer = platform::JsonValue::Parse(document);
        for (const platform::JsonValue& server : answer["data"]["servers"].Items()) {
            ConfigManager::Instance().AddServer({.timeZone = static_cast<int32_t>(server["timeZone"].AsInt()),
                                                 .id = static_cast<int32_t>(server["id"].AsInt()),
                                                 .realmId = static_cast<int32_t>(server["realmId"].AsInt()),
                                                 .ip = server["ip"].AsText(),
                                                 .port = static_cast<int32_t>(server["port"].AsInt()),
                                                 .status = static_cast<int32_t>(server["status"].AsInt())});
        }
    } catch (const platform::FormatError&) {
    }
    GameSettings& settings = *GameSettings::Instance();
    // The lookup needs GameID as it was, so it comes before the lines that replace it with the
    // server's realmId.
    const ServerInfo* const server = ConfigService::Instance()->GetCommandServer(settings.GameID);
    if (!server) return false;
    settings.GameID = server->realmId;
    settings.LoginAddress = server->ip;
    settings.LoginPort = server->port;
    return true;
}

// The SDK's text is the account itself, but says whether it is one.
bool IsAccount(const std::string& text) {
    try {
        const platform::JsonValue account = platform::JsonValue::Parse(text);
        // {"status":0} passes and {"status":1} does not; a text that parses but is no object is
        // refused as well.
        return account.IsObject() && account["status"].AsInt() == 0;
    } catch (const platform::FormatError&) {
        return false;
    }
}

}  // namespace

// The base's answer is dropped and false returned, so the scene goes on until another one is
// opened.
bool EnterPlayer::OnGamePlaying(int time, int delta) {
    GamePlayer::OnGamePlaying(time, delta);
    return false;
}

void EnterScene::Describe(Description& d) {
    Scene::Describe(d);
    d.Link("message", m_message).Link("progress", m_progress).Link("bar", m_bar).Link("retry", m_retry);
    // The SDK's answers come in under these two names, so renaming the methods must leave the
    // strings as they are.
    d.Handler("didLoginCallback", &EnterScene::didLoginCallback)
        .Handler("didLoginFailed", &EnterScene::didLoginFailed);
}

void EnterScene::OnGamePlayerStart() {
    Scene::OnGamePlayerStart();
    platform::SdkBridge::SetReceiver(Object());
    OnEvent<LoadingProgressEvent>()
        .Subscribe([this](const LoadingProgressEvent& event) {
            // Loading fills only the first part of the bar: a Progress of 0.5 shows as 0.35, and 1
            // ends at 0.7, where FindServer goes on.
            ShowStep("ENTER_TABLES", event.Progress * TABLES_SHARE);
        })
        .EndWith(Disposer());
    OnEvent<ConfigLoadedEvent>()
        .Subscribe([this](const ConfigLoadedEvent& event) {
            event.HasError ? ShowTrouble("ENTER_TABLES_MISSING") : FindServer();
        })
        .EndWith(Disposer());
    OnEvent<NetStateChangedEvent>()
        .Subscribe([this](const NetStateChangedEvent& event) { OnNetStateChanged(event); })
        .EndWith(Disposer());
    m_retry->Clicked.Subscribe([this] { Begin(); }).EndWith(Disposer());
    Begin();
}

void EnterScene::Begin() {
    Me::Destroy();  // of an earlier visit
    // The tables outlast a visit, so a second attempt or a return from the lobby goes straight to
    // the server.
    if (ConfigManager::Global()) return FindServer();
    ShowStep("ENTER_TABLES", 0);
    Start(ConfigService::Instance()->LoadAllConfigs());
}

void EnterScene::FindServer() {
    ShowStep("ENTER_LOGIN", TABLES_SHARE);
    const GameSettings& settings = *GameSettings::Instance();
    // Without an address to ask, the login server already in the settings is used.
    if (settings.ReviewURL.empty()) return LogIn();
    const auto take = [this](const platform::HttpReply& reply) {
        TakeServers(reply.m_body) ? LogIn() : ShowTrouble("NETWORK_UNREACHABLE");
    };
    const auto fail = [this](const std::exception_ptr&) { ShowTrouble("NETWORK_UNREACHABLE"); };
    // No answer within ten seconds counts as a failure, so the player gets the button instead of
    // waiting on. The request ends with the scene, since both callbacks use it.
    platform::Http::Get(settings.ReviewURL + "?version=" + settings.UpdateVer)
        .Timeout(ANSWER_SECONDS)
        .Subscribe(take, fail)
        .EndWith(Disposer());
}

void EnterScene::LogIn() {
    try {
        // This only starts the login. The result comes later through the two handlers; an SdkError
        // means that it could not even start.
        InterfaceSDK::login();
    } catch (const platform::SdkError& error) {
        m_logger.Warning(error.what());
        ShowTrouble("ENTER_REFUSED");
    }
}

void EnterScene::didLoginCallback(std::string account) {
    // The SDK may call back with a text that reports a refusal, so it is checked before it is
    // moved into the token.
    if (!IsAccount(account)) return didLoginFailed();
    const bool hasBegun = NetManager::Instance()->StartLogin({.AuthToken = std::move(account),
                                                              .DeviceId = Utility::GetDeviceId(),
                                                              .ChannelId = Utility::GetChannelId(),
                                                              .SdkDeviceId = Utility::GetSdkDeviceId(),
                                                              .PlatformId = Utility::GetSdkPlatformId(),
                                                              .Language = Utility::GetSdkLanguage(),
                                                              .Country = Utility::GetSdkCountry(),
                                                              .Network = Utility::GetNetwork()});
    // False means that no login is under way, so no later event could be relied on to tell the
    // player.
    if (!hasBegun) ShowTrouble("NETWORK_UNREACHABLE");
}

void EnterScene::didLoginFailed() {
    ShowTrouble("ENTER_REFUSED");
}

void EnterScene::OnNetStateChanged(const NetStateChangedEvent& event) {
    // After an error the session logs in again by itself.
    if (event.ServerState != ServerState::Error) ShowTrouble("NETWORK_UNREACHABLE");
}

// Bar and button exclude each other: a step shows the bar and hides the button, ShowTrouble does
// the reverse. Thus the player cannot start a second attempt while one is running.
void EnterScene::ShowStep(std::string_view textKey, float progress) {
    m_message->SetText(LanguageManager::GetText(textKey));
    m_progress->SetFill(progress);
    m_bar->SetActive(true);
    m_retry->Object()->SetActive(false);
}

void EnterScene::ShowTrouble(std::string_view textKey) {
    // Logging out first keeps a login that is still under way from going on behind the button.
    // This matters when GameFlow reports a timeout.
    NetManager::Instance()->Logout(false);
    m_message->SetText(LanguageManager::GetText(textKey));
    m_bar->SetActive(false);
    m_retry->SetText(LanguageManager::GetText("BUTTON_TRY_AGAIN"));
    m_retry->Object()->SetActive(true);
}

Routine EnterLoader::LoadScene(EnterScene*, EnterPlayer*, ProgressDelegate) {
    // The scene gets one frame before the loading screen is taken away.
    co_await NextFrame();
    UIViewManager::Instance()->HideLoading();
}

}  // namespace VelmorGames
