/*
 * Watches the network state while the player is in the lobby. A loss starts a timer in m_patience,
 * and a reconnect that comes in time ends it. If the timer runs out, the login server drops, or a
 * check each second finds the state Pending, GiveUp logs out and asks the player to try again.
 * Once m_hasGivenUp is set, further state changes are ignored.
 */
#include "app/lobby/ConnectionWatch.h"

#include "framework/services/LanguageManager.h"
#include "session/interfaces/SceneFlow.h"
#include "session/net/NetManager.h"
#include "ui/core/Screens.h"
#include "ui/popups/UIPopupConfirm.h"

namespace VelmorGames {
namespace {

constexpr float PATIENCE = 10, GLANCE = 1;  // seconds

}  // namespace

void ConnectionWatch::Begin() {
    OnEvent<NetStateChangedEvent>()
        .Subscribe([this](const NetStateChangedEvent& event) { OnNetStateChanged(event); })
        .EndWith(Disposer());
    NetManager& net = *NetManager::Instance();
    net.OnRecvReconnectMessage.Subscribe([this] { OnReconnected(); }).EndWith(Disposer());
    // It may have been lost on the way here. Once it is pending nobody mends it any more, which no event may tell.
    const NetManager::NetState state = net.State();
    if (state != NetManager::NetState::GameServerEstablished && state != NetManager::NetState::Pending)
        BePatient();
    Every(this, GLANCE, [this, &net] {
        // The question waits here until no other popup is open.
        if (!m_hasGivenUp && net.State() == NetManager::NetState::Pending && !HasPopup()) GiveUp();
    }).EndWith(Disposer());
}

void ConnectionWatch::OnNetStateChanged(const NetStateChangedEvent& event) {
    if (m_hasGivenUp || event.ServerState == ServerState::Error) return;
    // Nobody knocks at the login server again but the player.
    if (event.ServerType == ServerType::Login) return GiveUp();
    BePatient();
}

void ConnectionWatch::BePatient() {
    // A running timer is left alone. With losses at seconds 0 and 6 the player is still asked at
    // second 10, and the hint shows once.
    if (!m_patience.IsEnded()) return;
    ShowPrompt(HintSign::Offline, "NETWORK_LOST");
    m_patience = After(this, PATIENCE, [this] { GiveUp(); });
}

void ConnectionWatch::OnReconnected() {
    // Without a running timer no loss was announced, so there is nothing to take back.
    if (m_patience.IsEnded()) return;
    m_patience.End();
    ShowPrompt("NETWORK_BACK");
}

void ConnectionWatch::GiveUp() {
    m_patience.End();
    // Set before the logout, so that a state change it causes cannot lead here again.
    m_hasGivenUp = true;
    NetManager::Instance()->Logout(false);
    AskPopup<UIPopupConfirmViewModel>(
        [](UIPopupConfirmViewModel& popup) {
            popup.TitleTextID = LanguageManager::TITLE_REMINDER;
            popup.ContentTextKey = "NETWORK_UNREACHABLE";
            popup.ConfirmTextKey = "BUTTON_TRY_AGAIN";
            popup.HideCancelButton = true;
        },
        [](DialogResult) { SceneFlow::Current().Begin(); });
}

}  // namespace VelmorGames
