/*
 * Leads the entry from the first frame to the loaded tables and manages the panels shown on the
 * way. Events, answers and the loading routine mostly just set m_initState, and OnUpdate takes the
 * next step from it: version check, server choice and tables, then OnLoadingCompleted, where the
 * login begins. A failure of the tables leads back to the version check. _flag mirrors the open
 * panels and is changed through SetFlag and ShowPanel. What is subscribed at the start of the mode
 * hangs on m_playing and ends with it.
 */
#include "app/start/EnterScene.h"

#include <algorithm>

#include "app/start/Bulletins.h"
#include "app/start/HotFix.h"
#include "app/start/PlayerPrefsX.h"
#include "app/start/ServerListRules.h"
#include "app/start/UIServerItemView.h"
#include "app/start/VersionManager.h"
#include "config/service/ConfigService.h"
#include "framework/kernel/GameKernel.h"
#include "framework/kernel/SystemContext.h"
#include "framework/services/GameSettings.h"
#include "framework/services/InterfaceSDK.h"
#include "framework/services/LanguageManager.h"
#include "framework/util/Chance.h"
#include "framework/util/URandom.h"
#include "framework/util/Utils.h"
#include "platform/content/Content.h"
#include "platform/template/Description.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"
#include "platform/ui/TextInput.h"
#include "session/model/Me.h"
#include "session/net/NetManager.h"
#include "ui/core/Links.h"
#include "ui/core/Screens.h"
#include "ui/core/UIViewManager.h"
#include "ui/popups/UIPopupConfirm.h"
#include "ui/widgets/LabelTextX.h"

// The steps up to the tables, and the panels.
namespace VelmorGames {
namespace {

// The first failure is retried silently, the second one is told.
constexpr int TRIES_BEFORE_TELLING = 2;
constexpr float LONGEST_TAP_PAUSE = 0.2f;  // seconds
constexpr int TAPS_FOR_LOG = 10;

}  // namespace

void EnterScene::Describe(Description& d) {
    Scene::Describe(d);
    VELMOR_LINKS(d, pnlMask, pnlSdkLogin, pnlNoSdkLogin);
    VELMOR_LINKS(d, pnlEnter, pnlCreateRole, pnlBulletin);
    VELMOR_LINKS(d, pnlSwitchAccount, pnlLoading);
    VELMOR_LINKS(d, inputAccount, inputAddress, inputPort);
    d.Template("objBulletinItem", objBulletinItem).Link("objBulletinContentRoot", objBulletinContentRoot);
    VELMOR_LINKS(d, defaultServerView, textServer);
    VELMOR_LINKS(d, loadingProgress, loadingMessage);
    d.Link("textAppVersion", textAppVersion);
    VELMOR_HANDLERS(d, OnButtonEnterClicked, OnButtonSdkLoginClicked, OnButtonSwitchAccountClicked,
                    OnButtonBindAccountClicked, OnRepair2Clicked, OnButtonBulletinClose, LoginWithoutSDK);
}

EnterSettings& EnterScene::Settings() const {
    // The cast is to a reference, so settings of another type throw std::bad_cast instead of
    // giving null.
    return dynamic_cast<EnterSettings&>(*GamePlayerObject()->Settings());
}

// --- The mode's life

void EnterScene::OnCreated() {
    // Closes the panels directly, not through ShowPanel: _flag is still 0, so ShowPanel would take
    // them for closed and leave them as the scene has them.
    Scene::OnCreated();
    for (const PanelPlace& place : PANELS)
        (this->*place.m_panel)->SetActive(false);
}

void EnterScene::OnGamePlayerStart() {
    Scene::OnGamePlayerStart();
    // Nothing may arrive while tables are replaced.
    NetManager& net = *NetManager::Instance();
    net.Logout(false);
    Me::Destroy();

    const auto onPacket = [this](const Network::NetPacket& packet) { OnRecvPacket(packet); };
    net.OnRecvNewUserMessage.Subscribe(onPacket).EndWith(m_playing);
    net.OnRecvAllInfoMessage.Subscribe(onPacket).EndWith(m_playing);
    SDKManager& sdk = *SDKManager::Instance();
    sdk.actOnLoginSuccess.Subscribe([this](const std::string& account) { OnLoginSuccess(account); })
        .EndWith(m_playing);
    sdk.actOnLoginFailed.Subscribe([this](SDKManager::LoginState state) { OnLoginFailed(state); })
        .EndWith(m_playing);
    sdk.actOnLogout.Subscribe([this] { OnLogout(); }).EndWith(m_playing);
    // The event's type is deduced from the handler's parameter, so a new handler needs just one
    // more line below.
    const auto listen = [this]<class Event>(void (EnterScene::*handler)(const Event&)) {
        OnEvent<Event>()
            .Subscribe([this, handler](const Event& event) { (this->*handler)(event); })
            .EndWith(m_playing);
    };
    listen(&EnterScene::OnNetStateChangedEvent);
    listen(&EnterScene::OnVersionChecking);
    listen(&EnterScene::OnVersionUpdating);
    listen(&EnterScene::OnConfigLoaded);
    OnEvent<LoadingProgressEvent>()
        .Subscribe([this](const LoadingProgressEvent& event) {
            SetProgress(LanguageManager::GetText("ENTER_TABLES"), event.Progress);
        })
        .EndWith(m_playing);
    defaultServerView->OnItemClicked = [this](const auto&) { PopupServerList(); };

    // Only marks the beginning; the version check starts in the next OnUpdate, when the rest of
    // this method is done.
    m_initState = GameInitializeState::Initialize;
    UIViewManager::Instance()->Clear();
    SetRandom();
    textAppVersion->SetText("Ver: " + GameSettings::Instance()->ExternalVer);
    m_logger.WarningFormat("RealtimeSinceStartup: {0}", Time::Real().Seconds());
}

void EnterScene::OnGamePlayerStop() {
    Scene::OnGamePlayerStop();
    // From here on HasLeft() is true, and subscriptions and popups tied to the mode are ended.
    m_playing.Dispose();
}

void EnterScene::OnUpdate() {
    using State = GameInitializeState;
    // Each step sets the following state before it calls anything. OnUpdate runs again and again,
    // so the step would otherwise repeat, and an answer that arrives during the call would be
    // overwritten. Steps that return skip the session check below for that frame.
    switch (m_initState) {
        case State::Initialize:
            SDKManager::ReportStep("40_game_initialize");
            m_initState = State::VersionChecking;
            return CheckVersion();
        case State::VersionUpdated:
            m_initState = State::ConfigLoading;
            Start(LoadConfig());
            return DoFix();
        case State::ConfigLoaded:
            m_initState = State::Initialized;
            ConfigManager::Instance().TryGetGoodsLocalInfo();
            return OnLoadingCompleted();
        case State::ConfigLoadFailed:
            return OnConfigFailed();
        case State::Initialized:
            // Breaks instead of returning, so the checks below already run in this frame. Pending
            // has no step of its own and leaves just those checks.
            m_initState = State::Pending;
            break;
        default:
            break;
    }
    // A session may end without a word: whoever is still busy here would wait for ever.
    const bool isBusy = (_flag & (Only(FLAG_PANEL_CREATE_ROLE) | Only(FLAG_PANEL_ENTER_GAME))) != 0;
    if (isBusy && NetManager::Instance()->State() == NetManager::NetState::Pending) {
        // Forgets the login and the player's data before the start panel appears, so that the next
        // try begins from nothing.
        _loginState = _isNewUser = false;
        Me::Destroy();
        SetFlag(Only(FLAG_PANEL_SDK_LOGIN));
        return ShowPrompt("NETWORK_UNREACHABLE");
    }
    // The new role has a name now; what follows is the server's.
    if (CheckFlag(FLAG_PANEL_CREATE_ROLE) && !pnlCreateRole->IsActiveSelf()) AwaitServer();
}

// --- Panels

const EnterScene::PanelPlace EnterScene::PANELS[] = {
    {FLAG_PANEL_MASK, &EnterScene::pnlMask},
    {FLAG_PANEL_CREATE_ROLE, &EnterScene::pnlCreateRole},
    {FLAG_PANEL_ENTER_GAME, &EnterScene::pnlEnter},
    {FLAG_PANEL_SWITCH_ACCOUNT, &EnterScene::pnlSwitchAccount},
    {FLAG_PANEL_BULLETIN, &EnterScene::pnlBulletin},
    {FLAG_PANEL_SDK_LOGIN, &EnterScene::pnlSdkLogin},
    {FLAG_PANEL_NOSDK_LOGIN, &EnterScene::pnlNoSdkLogin},
    {FLAG_PANEL_LOADING, &EnterScene::pnlLoading},
};

void EnterScene::SetFlag(int flags) {
    // Any change of panels made here ends the wait for a server, so a new wait has to be started
    // after this call.
    m_patience.End();
    // With news open, asking for the start panel alone gives 256 | 16 = 272, so both are shown.
    // Passing 0 closes the news as well.
    if (flags != 0) flags |= _flag & Only(FLAG_PANEL_BULLETIN);  // news stay until they are read
    for (const PanelPlace& place : PANELS)
        ShowPanel(place.m_flag, (flags & Only(place.m_flag)) != 0);
}

void EnterScene::ShowPanel(PanelFlag panel, bool visible) {
    // The early return is what makes the toggle of the bit below right. The bit tells what was
    // asked for: a panel that closes itself keeps it, and OnUpdate notices the finished role panel
    // by that difference.
    if (CheckFlag(panel) == visible) return;
    // Each PanelFlag needs its entry in PANELS, as the result of the search is used unchecked.
    SceneObject& object = *(this->*std::ranges::find(PANELS, panel, &PanelPlace::m_flag)->m_panel);
    object.SetActive(visible);
    _flag ^= Only(panel);
    m_logger.LogFormat("EnterScene::ShowPanel>{0} Is Active Status[{1}]", object.Name(), visible);
}

void EnterScene::SetBulletinItems(const std::vector<BulletinEntry>& entries) {
    m_bulletins.Fill(objBulletinItem.Get(), objBulletinContentRoot.Get(), entries,
                     [](UIBulletinItemView& item, const BulletinEntry& entry) {
                         item.SetTitle(entry.Title);
                         item.SetContent(entry.Content);
                     });
}

void EnterScene::ShowBulletin(bool visible) {
    if (visible) {
        // The exchange lets the first call through and stops later ones, even after the news were
        // closed.
        if (std::exchange(_bulletinShowed, true)) return;
        ShowPanel(FLAG_PANEL_MASK, false);
    }
    ShowPanel(FLAG_PANEL_BULLETIN, visible);
}

void EnterScene::OnButtonBulletinClose() {
    ShowBulletin(false);
    // The mask was taken away for the news. It returns only while a server's answer is still
    // awaited.
    if (!m_patience.IsEnded()) ShowPanel(FLAG_PANEL_MASK, true);  // the login goes on behind it
}

void EnterScene::SetProgress(std::string_view text, float value) {
    // An empty text keeps the message that is there and moves just the bar.
    if (!text.empty()) loadingMessage->SetText(std::string(text));
    loadingProgress->SetFill(value);
}

// Ten quick taps on the background switch the log on and off.
void EnterScene::OnPointerClick(const platform::PointerEvent&) {
    const float now = Time::SinceSceneLoad().Seconds();
    // Zero means that no series is running, so this tap starts one.
    if (m_debugTimer == 0) m_debugTimer = now;
    // The tap that comes too late ends the series and isn't counted itself; the one after it is
    // the first of a new series. Ten counted taps thus take at most 9 * 0.2 = 1.8 seconds.
    if (now - m_debugTimer > LONGEST_TAP_PAUSE) {
        m_debugTimer = 0;
        m_debugClickCount = 0;
        return;
    }
    m_debugTimer = now;
    if (++m_debugClickCount < TAPS_FOR_LOG) return;
    m_debugMode = !m_debugMode;
    GameSettings::Instance()->SetEnableLog(m_debugMode);
    m_debugTimer = 0;
    m_debugClickCount = 0;
}

// --- Version

// Shared random numbers that are the same for nobody else.
void EnterScene::SetRandom() {
    const auto random = std::make_shared<URandom>();
    random->Value(NewGuid());
    // The context is replaced as a whole, so the random numbers must be set after this, or they
    // would go into the old one.
    Utility::GlobalContext() = std::make_shared<SystemContext>();
    Utility::GlobalContext()->Set(random);
}

void EnterScene::CheckVersion() {
    m_loginReady = m_isServerLost = false;
    SetFlag(Only(FLAG_PANEL_LOADING));
    SetProgress(LanguageManager::GetText("TEXT_VERSION_CHECKING"), 1);
    // Comes last, when the loading panel is open for the progress that the version events write
    // into it.
    Publish(VersionCheckCommand());
}

void EnterScene::OnVersionChecking(const VersionCheckEvent& event) {
    switch (event.Status) {
        case VersionState::Checking:
            // These steps have no measure of their own, so the bar is shown full and the text
            // alone changes.
            return SetProgress(LanguageManager::GetText("TEXT_VERSION_CHECKING"), 1);
        case VersionState::DownloadList:
            return SetProgress(LanguageManager::GetText("TEXT_VERSION_DOWNLOAD_LIST"), 1);
        case VersionState::UpdateInitialize:
            return SetProgress(LanguageManager::GetText("TEXT_VERSION_UPDATE_INITIALIZE"), 1);
        case VersionState::CheckSize:
            return SetProgress(LanguageManager::GetText("TEXT_VERSION_CALCULATE_SIZE"), 1);
        case VersionState::MajorConversion:
            // m_initState isn't moved on here, so the entry stands still until the player has
            // answered.
            return AskForNewApplication();
        case VersionState::Latest:
        case VersionState::Complete:
        case VersionState::Error:  // on with the content that is there
            m_initState = GameInitializeState::VersionUpdated;
            return SDKManager::ReportLine("ast_updateOver");
        default:
            return;
    }
}

void EnterScene::OnVersionUpdating(const VersionUpdateEvent& event) {
    SetProgress(
        LanguageManager::GetText("TEXT_VERSION_DOWNLOAD_RESOURCE", Utils::Int2kString(event.DownloadedSize),
                                 Utils::Int2kString(event.TotalLength)),
        event.Progress);
}

// Leaves no way on with the old application: a refusal quits, and consent opens the store and asks
// again a second later.
void EnterScene::AskForNewApplication() {
    const auto ask = [](UIPopupConfirmViewModel& popup) {
        popup.Title = LanguageManager::GetText("TEXT_VERSION_CHECK_TITLE");
        popup.ContentTextKey = "TEXT_VERSION_DOWNLOAD_TIPS_ANDROID";
    };
    const auto answer = [this](DialogResult result) {
        if (result != DialogResult::OK) {
            SDKManager::ReportStep("22_version_quit");
            return GameKernel::Quit();
        }
        m_initState = GameInitializeState::Pending;
        SDKManager::ReportStep("21_version_redirect");
        platform::Application::OpenUrl(GameSettings::Instance()->AppStoreURL);
        After(this, 1, [this] { AskForNewApplication(); });  // for whoever comes back without it
    };
    AskPopup<UIPopupConfirmViewModel>(ask, answer).EndWith(m_playing);
}

// --- Tables

Routine EnterScene::LoadConfig() {
    ChooseServer();
    ShowPanel(FLAG_PANEL_LOADING, true);
    // OnConfigLoaded may change the state during this wait, so the state is checked again
    // afterwards.
    co_await ConfigService::Instance()->LoadAllConfigs();
    if (m_initState != GameInitializeState::ConfigLoading) co_return;  // it has failed
    ShowPanel(FLAG_PANEL_LOADING, false);
    m_configFailures = 0;
    // Set before the state moves on, as the step that OnUpdate takes for ConfigLoaded leads into
    // the login.
    m_loginReady = true;
    m_initState = GameInitializeState::ConfigLoaded;
}

// Looks the server up by the realm stored on the device and puts its address into the shared
// settings. Without a server the row is hidden and the settings keep their former values.
void EnterScene::ChooseServer() {
    const ServerInfo* const server =
        ConfigService::Instance()->GetCommandServer(PlayerPrefsX::GetDefaultRealmId());
    ShowServer(server);
    if (!server) return m_logger.Warning("No default server.");
    GameSettings& settings = *GameSettings::Instance();
    settings.GameID = server->realmId;
    settings.LoginAddress = server->ip;
    settings.LoginPort = server->port;
    SDKManager::Call([&] { InterfaceSDK::onSetServerId(std::to_string(server->realmId)); });
    m_logger.LogFormat("Default server[{0}:{1}]", server->ip, server->port);
}

// A server without a name is treated like none: the row is hidden and the text emptied.
void EnterScene::ShowServer(const ServerInfo* server) {
    const std::string name = server ? NameOf(*server) : "";
    defaultServerView->Object()->SetActive(!name.empty());
    defaultServerView->SetViewModelObject(server ? UIServerItemViewModel::GetFromTemplate(*server) : nullptr);
    LabelTextX::SetPlayerText(textServer, name);
}

void EnterScene::OnConfigLoaded(const ConfigLoadedEvent& event) {
    // Success needs nothing here, since LoadConfig goes on by itself once its wait is over.
    if (!event.HasError) return;
    m_initState = GameInitializeState::ConfigLoadFailed;
    platform::Content::ClearCache();  // a damaged download may be the reason
}

void EnterScene::OnConfigFailed() {
    // Counts failures in a row; LoadConfig resets the count on success. The first gives 1 < 2 and
    // starts over with the version check, the second gives 2 and asks. The answer doesn't reset
    // the count, so a third failure asks at once.
    if (++m_configFailures < TRIES_BEFORE_TELLING) {
        m_initState = GameInitializeState::Initialize;
        return;
    }
    // Without this OnUpdate would find the failure again in the next frame and open another popup.
    m_initState = GameInitializeState::Pending;
    const auto ask = [](UIPopupConfirmViewModel& popup) {
        popup.ContentTextKey = "ENTER_TABLES_MISSING";
        popup.ConfirmTextKey = "BUTTON_TRY_AGAIN";
        popup.HideCancelButton = true;
    };
    // The result is ignored: however the popup is answered, the entry starts over.
    AskPopup<UIPopupConfirmViewModel>(ask, [this](DialogResult) {
        m_initState = GameInitializeState::Initialize;
    }).EndWith(m_playing);
}

}  // namespace VelmorGames
