#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "app/start/EnterPlayer.h"
#include "app/start/LoginInfo.h"
#include "app/start/SDKManager.h"
#include "framework/services/DebugLogger.h"
#include "platform/input/Pointer.h"
#include "session/net/NetStateChangedEvent.h"
#include "ui/lists/RowList.h"

namespace platform {
class Image;
class Label;
class TextInput;
}  // namespace platform

namespace VelmorGames {

namespace Network {
class NetPacket;
}
namespace Protocol {
struct S2CEnterGameAllInfoNtf;
}
class Me;
struct BulletinEntry;
class UIBulletinItemView;
class UIServerItemView;
class UIServerItemViewModel;
struct ConfigLoadedEvent;
struct ServerInfo;
struct VersionCheckEvent;
struct VersionUpdateEvent;

// From the version check through tables and login to the lobby.
//
//   Initialize -> version check -> tables -> platform SDK -> login server -> game server -> role -> lobby
//
// Whatever goes wrong is told and ends at the start panel, whose button tries again. The steps up to the tables
// are in EnterScene.cpp, the login in EnterSceneLogin.cpp.
class EnterScene : public Scene, public platform::IPointerClick {
    VELMOR_CLASS(EnterScene);

    enum class GameInitializeState {
        Pending,
        Initialize,
        VersionChecking,
        VersionDownloading,
        VersionUpdated,
        ConfigLoading,
        ConfigLoaded,
        ConfigLoadFailed,
        Initialized,
    };

    // Bits of the panels that are shown.
    enum PanelFlag {
        FLAG_PANEL_MASK = 0,  // a login is under way
        FLAG_PANEL_CREATE_ROLE = 1,
        FLAG_PANEL_ENTER_GAME = 2,
        FLAG_PANEL_SWITCH_ACCOUNT = 3,  // after a login that couldn't even begin
        FLAG_PANEL_BULLETIN = 4,
        FLAG_PANEL_NOSDK_LOGIN = 5,  // for tests of servers
        FLAG_PANEL_LOADING = 7,
        FLAG_PANEL_SDK_LOGIN = 8,  // the start panel
    };
    static constexpr int Only(PanelFlag panel) { return 1 << panel; }

    // Shows exactly these panels, below news that haven't been closed yet.
    void SetFlag(int flags);
    bool CheckFlag(PanelFlag panel) const { return (_flag & Only(panel)) != 0; }

    // --- Bulletins, as the SDK brings them
    void SetBulletinItems(const std::vector<BulletinEntry>& entries);
    // Once for each entry scene.
    void ShowBulletin(bool visible);

    // Neither login nor game server has answered in time.
    void OnGameServerLoginTimeout();

    // The player is on the way to the lobby or into a battle.
    bool HasLeft() const { return m_playing.IsDisposed(); }

    void OnGamePlayerStart() override;
    void OnGamePlayerStop() override;
    void OnUpdate() override;
    void OnCreated() override;
    void OnPointerClick(const platform::PointerEvent& event) override;
    void Describe(Description& d) override;

private:
    EnterSettings& Settings() const;

    // --- Panels
    struct PanelPlace {
        PanelFlag m_flag;
        Link<SceneObject> EnterScene::* m_panel;
    };
    static const PanelPlace PANELS[8];
    void ShowPanel(PanelFlag panel, bool visible);
    void SetProgress(std::string_view text, float value);

    // --- Up to the tables
    static void SetRandom();
    void CheckVersion();
    void OnVersionChecking(const VersionCheckEvent& event);
    void OnVersionUpdating(const VersionUpdateEvent& event);
    void AskForNewApplication();
    Routine LoadConfig();
    void ChooseServer();
    void ShowServer(const ServerInfo* server);
    void OnConfigLoaded(const ConfigLoadedEvent& event);
    void OnConfigFailed();

    // --- Login
    void OnLoadingCompleted();
    void OnNewsAnswered();
    void EnterByItself();
    void TryLogin();
    void StartSdk(const std::function<void()>& call);
    void AwaitSdk();
    void OnLoginSuccess(const std::string& account);
    void OnLoginFailed(SDKManager::LoginState state);
    void OnLogout();
    void AccountLogout();
    void AskForAccountNews();
    const ServerInfo* SelectedServer() const;  // null before there is one
    int WantedRealm() const;                   // of an account with roles
    void DoLogin();
    void DoLoginWithSelectedServer();
    bool IsGameOpen();
    void LoginAt(const ServerInfo& server);
    void LoginWithResult(bool ok);
    // Says why, and is back at the start panel.
    void Refuse(const std::string& reason, bool canChooseOther = false);
    void AwaitServer();
    void OnNetStateChangedEvent(const NetStateChangedEvent& event);

    void OnRecvPacket(const Network::NetPacket& packet);
    void OnFullState(const Protocol::S2CEnterGameAllInfoNtf& message);
    void OnLoginWithServer(const Me& me);

    // --- Buttons
    void OnButtonEnterClicked();
    void OnButtonSdkLoginClicked();
    void OnButtonSwitchAccountClicked();
    void SwtichAccount();
    void OnButtonBindAccountClicked();
    void OnRepair2Clicked();
    void OnButtonBulletinClose();
    void PopupServerList();
    void LoginWithoutSDK();

    DebugLogger m_logger{"EnterScene"};

    Link<SceneObject> pnlMask, pnlSdkLogin, pnlNoSdkLogin, pnlEnter, pnlCreateRole, pnlBulletin,
        pnlSwitchAccount, pnlLoading;
    Link<platform::TextInput> inputAccount, inputAddress, inputPort;
    Link<UIBulletinItemView> objBulletinItem;
    Link<SceneObject> objBulletinContentRoot;
    Link<UIServerItemView> defaultServerView;
    Link<platform::Label> textServer;  // the name of the server there
    Link<platform::Image> loadingProgress;
    Link<platform::Label> loadingMessage, textAppVersion;

    int _flag = 0;
    GameInitializeState m_initState = GameInitializeState::Pending;
    int m_configFailures = 0;
    bool m_loginReady = false;    // the tables are there
    bool m_isServerLost = false;  // it may have moved
    bool _loginState = false;     // logged in to the platform SDK
    std::string _loginJson;       // the account, a secret
    LoginInfo m_login;            // what it says
    bool _isNewUser = false;      // has no role on this server yet
    bool _bulletinShowed = false;
    bool m_areNewsAwaited = false, m_entersAfterNews = false;
    Subscription m_patience;       // runs while a server's answer is awaited
    platform::Disposer m_playing;  // from the mode's start to its stop
    RowList<UIBulletinItemView> m_bulletins;

    float m_debugTimer = 0;
    int m_debugClickCount = 0;
    bool m_debugMode = false;
};

}  // namespace VelmorGames
