/*
 * Opens the entry and lobby scenes on behalf of code that knows only the SceneFlow interface.
 * OnCreated registers the object there, and the game's ready event then opens the entry.
 */
#include "app/lobby/GameFlow.h"

#include "app/lobby/Entry.h"
#include "app/lobby/Lobby.h"
#include "framework/kernel/GameKernel.h"
#include "framework/kernel/GameManager.h"
#include "ui/core/UIViewManager.h"

namespace VelmorGames {
namespace {

template <class Player, class Settings>
void Open(const char* scene, const std::shared_ptr<Settings>& settings = std::make_shared<Settings>()) {
    // The name is written into the object passed in, so each opening brings settings of its own.
    settings->Name = scene;
    settings->SetNeedLoadSceneObject(true);
    GameManager::Instance()->OpenPlayer<Player>(settings);
}

}  // namespace

void GameFlow::OnCreated() {
    SceneFlow::Provide(this);
    OnEvent<GameReadyEvent>().Subscribe([](const auto&) { SceneFlow::Current().OpenEntry(); }).EndWith(Disposer());
}

bool GameFlow::IsLobbyActive() const {
    return GameManager::GetActiveScene<LobbyScene>() != nullptr;
}

bool GameFlow::IsEntryActive() const {
    return GameManager::GetActiveScene<EnterScene>() != nullptr;
}

void GameFlow::OpenLobby(const std::string& screen) {
    // The scene is opened from the loading screen's callback. The name is captured by value, since
    // the caller's string may be gone by then.
    UIViewManager::Instance()->ShowLoading([screen] {
        const auto settings = std::make_shared<LobbyPlayerSettings>();
        settings->ScreenType = screen;
        Open<LobbyPlayer>("SC_Lobby", settings);
    });
}

void GameFlow::OpenEntry() {
    Open<EnterPlayer, EnterSettings>("SC_Enter");
}

void GameFlow::OnGameServerLoginTimeout() {
    // Outside the entry there is no scene to show the message, and the timeout is ignored.
    if (EnterScene* const entry = GameManager::GetActiveScene<EnterScene>())
        entry->ShowTrouble("NETWORK_GAME_SERVER_LOGIN_TIMEOUT");
}

}  // namespace VelmorGames
