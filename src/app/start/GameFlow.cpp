/*
 * Switches between entry, lobby and the way back from a failed load by opening players on the
 * GameManager. OnCreated provides this object as the SceneFlow, through which other code asks for
 * a change of scene. Each request fills a settings object and hands it to Open; what the entry
 * does on its own depends on the flags set there.
 */
#include "app/start/GameFlow.h"

#include "app/lobby/Lobby.h"
#include "app/start/EnterScene.h"
#include "battle/flow/BattleSettings.h"
#include "battle/hud/UIGameFinished.h"
#include "framework/kernel/GameDefines.h"
#include "framework/kernel/GameManager.h"
#include "framework/kernel/SceneManager.h"
#include "ui/core/Tips.h"
#include "ui/core/UIViewManager.h"

namespace VelmorGames {
namespace {

template <class Player, class Settings>
void Open(const char* scene, const std::shared_ptr<Settings>& settings) {
    // Name and loading flag must be set before OpenPlayer, which receives the settings as they
    // are.
    settings->Name = scene;
    settings->SetNeedLoadSceneObject(true);
    GameManager::Instance()->OpenPlayer<Player>(settings);
}

// Those who come from elsewhere wait behind the loading view, which the entry takes away.
void OpenEnterPlayer(const std::shared_ptr<EnterSettings>& settings) {
    // At the very start no player is active, so the entry opens directly without the loading view.
    if (!GameManager::GetActivePlayer<IGamePlayer>())
        return Open<EnterPlayer>(GameDefines::SCENE_ENTER, settings);
    UIViewManager::Instance()->ShowLoading(
        [&settings] { Open<EnterPlayer>(GameDefines::SCENE_ENTER, settings); });
}

}  // namespace

void GameFlow::OnCreated() {
    SceneFlow::Provide(this);
    OnEvent<GameLoadFailedEvent>()
        .Subscribe([this](const GameLoadFailedEvent& event) { OnGameLoadFailed(event); })
        .EndWith(Disposer());
}

// A step back, where the player can choose again: from a battle to the lobby, from there to the entry.
void GameFlow::OnGameLoadFailed(const GameLoadFailedEvent& event) {
    // There is no step back from the entry, and opening it again could fail in the same way over
    // and over.
    if (dynamic_cast<EnterPlayer*>(event.GamePlayer)) return;
    ShowPrompt("UI_BATTLE_LOAD_FAILED");
    if (dynamic_cast<LobbyPlayer*>(event.GamePlayer)) return Current().OpenEntry();
    // An event without a player passes both casts as null and ends here with null settings.
    const auto settings = event.GamePlayer ? event.GamePlayer->Settings() : nullptr;
    Current().OpenLobby(GameFinishedRules::WayBack(dynamic_cast<const BattleSettings*>(settings.get())));
}

bool GameFlow::IsLobbyActive() const {
    return GameManager::GetActiveScene<LobbyScene>() != nullptr;
}

EnterScene* GameFlow::Entry() {
    // A scene that the player is already leaving counts as absent, so a late time-out from the
    // session is dropped.
    EnterScene* const entry = GameManager::GetActiveScene<EnterScene>();
    return entry && !entry->HasLeft() ? entry : nullptr;
}

void GameFlow::OpenLobby(const std::string& screen) {
    UIViewManager::Instance()->ShowLoading([&screen] {
        const auto settings = std::make_shared<LobbyPlayerSettings>();
        settings->ScreenType = screen;
        Open<LobbyPlayer>(GameDefines::SCENE_LOBBY, settings);
    });
}

void GameFlow::OpenEntry() {
    OpenEnterPlayer(std::make_shared<EnterSettings>());
}

void GameFlow::Begin() {
    const auto settings = std::make_shared<EnterSettings>();
    // Lets EnterScene go on to the lobby by itself; OpenEntry doesn't set this.
    settings->AutoEnterLobby = true;
    OpenEnterPlayer(settings);
}

void GameFlow::OpenEntryAsNewGuest() {
    const auto settings = std::make_shared<EnterSettings>();
    settings->SwitchNewGuest = true;
    OpenEnterPlayer(settings);
}

void GameFlow::OnGameServerLoginTimeout() {
    if (EnterScene* const entry = Entry()) entry->OnGameServerLoginTimeout();
}

}  // namespace VelmorGames
