/*
 * Takes one player at a time through a chain of states and passes updates on to the services.
 * Requests for another player only note it with its settings and move the state. OnUpdate() does
 * the work, one state a call: Start, Loading, Playing, Unload, Unloading, Stop, then Start again
 * or Pengding when nobody is next. The list of services is static and doesn't own them, while the
 * instance keeps its registered players alive. Initialize() adds to both, so Forget() has to come
 * before another Initialize().
 */
#include "framework/kernel/GameManager.h"

#include <stdexcept>

#include "framework/kernel/GameKernel.h"
#include "framework/kernel/SceneManager.h"
#include "framework/services/InputManager.h"
#include "platform/log/Log.h"

namespace VelmorGames {
namespace {

// One step of a player on its way in or out. A step that fails is logged and not repeated: it would fail
// again, and nobody else would ever get to play.
template <class... Args>
void TakeStep(IGamePlayer& player, void (IGamePlayer::*step)(Args...), Args... args) {
    try {
        (player.*step)(args...);
    } catch (...) {
        Log::Caught("game player of " + player.Name());
    }
}

}  // namespace

std::unique_ptr<GameManager> GameManager::s_instance;
std::vector<ISystemServiceComponent*> GameManager::s_assistants;

bool GameManager::Initialize() {
    if (!s_instance) s_instance = std::make_unique<GameManager>();
    if (SceneManager* const scenes = SceneManager::Instance()) {
        for (const ISceneLoader* loader : scenes->SceneLoaders()) {
            if (loader == scenes->DefaultLoader()) continue;
            std::shared_ptr<IGamePlayer> player = loader->CreatePlayer();
            if (!player) throw std::logic_error("a scene loader's player can't be made");
            player->Initialize();
            s_instance->RegistePlayer(std::move(player));
        }
    }
    if (const GameKernel* const kernel = GameKernel::Instance()) {
        s_assistants.insert(s_assistants.end(), kernel->Services().begin(), kernel->Services().end());
    }
    return true;
}

// Goes from the back, so that A, B, C end as C, B, A and a service can still use those that were
// set up before it.
void GameManager::Shutdown() {
    // A service that looks at the list while it ends doesn't find itself any more.
    while (!s_assistants.empty()) {
        ISystemServiceComponent* const service = s_assistants.back();
        s_assistants.pop_back();
        service->Shutdown();
    }
}

void GameManager::Forget() {
    s_assistants.clear();
    s_instance.reset();
}

void GameManager::UpdateServices(int scaledTime, int scaledDelta, int unscaledTime, int unscaledDelta) {
    if (InputManager* const input = InputManager::Instance()) input->OnUpdate(unscaledTime, unscaledDelta);
    // An index, with the size read anew each time, holds up when a service adds to the list or
    // empties it during its update; iterators wouldn't.
    for (size_t i = 0; i < s_assistants.size(); ++i) {
        ISystemServiceComponent& service = *s_assistants[i];
        if (service.IgnoreUpdate()) continue;
        if (service.IgnoreTimeScale()) {
            service.OnUpdate(unscaledTime, unscaledDelta);
        } else {
            service.OnUpdate(scaledTime, scaledDelta);
        }
    }
    if (s_instance) s_instance->OnUpdate(scaledTime, scaledDelta);
}

void GameManager::UpdateUnscaledServices(int unscaledTime, int unscaledDelta) {
    for (size_t i = 0; i < s_assistants.size(); ++i) {
        ISystemServiceComponent& service = *s_assistants[i];
        if (service.IgnoreTimeScale() && !service.IgnoreUpdate())
            service.OnUpdate(unscaledTime, unscaledDelta);
    }
    // Only play stands still: whoever holds it may go with what is left.
    if (s_instance && s_instance->m_gameState != GameState::Playing) {
        // Loading and leaving go on during a hold. Time stands still there while the delta runs: a
        // player may get time 5000 with delta 22 frame after frame.
        s_instance->OnUpdate(GameKernel::GetGameTime(), unscaledDelta);
    }
}

void GameManager::FixedUpdateServices(int fixedTime, int fixedDelta) {
    for (size_t i = 0; i < s_assistants.size(); ++i) {
        if (!s_assistants[i]->IgnoreUpdate()) s_assistants[i]->OnFixedUpdate(fixedTime, fixedDelta);
    }
    if (s_instance) s_instance->OnFixedUpdate(fixedTime, fixedDelta);
}

IGamePlayer* GameManager::FindPlayer(std::type_index type, std::string_view name) const {
    // Matches the exact class under which the player was registered, so asking for a base class
    // doesn't find a derived player. The pointer is good for as long as m_playerMaps keeps the
    // player.
    if (const std::shared_ptr<IGamePlayer>* const player = m_playerMaps.Find(type)) return player->get();
    Log::Error(Format("Can't find player by type [{0}]", name));
    return nullptr;
}

void GameManager::OpenPlayer(IGamePlayer* player, std::shared_ptr<IGamePlayerSettings> settings) {
    m_nextPlayer = player;
    // Null, as FindPlayer() gives for an unknown type, cancels a waiting player and leaves the
    // active one as it is.
    if (!player) return;
    m_playerSettings = std::move(settings);
    // From Pengding too this goes by way of Unload, Unloading and Stop, so the next player is
    // activated in the fourth update from then.
    LeaveActivePlayer();
}

void GameManager::LeaveActivePlayer() {
    // One that is on its way out isn't told twice: its scene goes only once.
    if (m_gameState != GameState::Unloading && m_gameState != GameState::Stop)
        m_gameState = GameState::Unload;
}

void GameManager::SetActivePlayer(std::shared_ptr<IGamePlayer> nextPlayer,
                                  std::shared_ptr<IGamePlayerSettings> settings) {
    bool isKnown = false;
    for (const auto& [type, player] : m_playerMaps)
        isKnown = isKnown || player == nextPlayer;
    // Known means the same object: another object of a class that is registered already makes
    // RegistePlayer() throw. The player must not be null, since its class is read there.
    if (!isKnown) RegistePlayer(nextPlayer);
    m_nextPlayer = nextPlayer.get();
    m_playerSettings = std::move(settings);
    if (m_activePlayer) {
        LeaveActivePlayer();
    } else {
        m_gameState = GameState::Start;
    }
}

void GameManager::RegistePlayer(std::shared_ptr<IGamePlayer> gamePlayer) {
    const IGamePlayer& player = *gamePlayer;
    // typeid of the reference gives the object's own class, not IGamePlayer. It refers to the
    // object and not to the pointer, so it doesn't matter which of the two arguments is evaluated
    // first.
    RegistePlayer(typeid(player), std::move(gamePlayer));
}

void GameManager::RegistePlayer(std::type_index type, std::shared_ptr<IGamePlayer> gamePlayer) {
    if (!m_playerMaps.Add(type, std::move(gamePlayer))) {
        throw std::logic_error("a player of this type is registered already");
    }
}

bool GameManager::OnUpdate(int time, int delta) {
    IGamePlayer* const player = m_activePlayer;
    // A handler that opens another player decides about the next state itself.
    const auto goOn = [this, before = m_gameState](GameState next) {
        if (m_gameState == before) m_gameState = next;
    };
    switch (m_gameState) {
        case GameState::Pengding:
        case GameState::Next:
            return true;

        case GameState::Start: {
            // Taken out, so that Stop finds a next player only if somebody has asked for one
            // since.
            m_activePlayer = std::exchange(m_nextPlayer, nullptr);
            if (!m_activePlayer) {
                m_gameState = GameState::Pengding;
                return false;
            }
            m_activePlayer->SetSettings(std::exchange(m_playerSettings, nullptr));
            TakeStep(*m_activePlayer, &IGamePlayer::OnActivate);
            goOn(GameState::Loading);
            return true;
        }
        case GameState::Loading:
            if (player && !player->OnGameLoading(time, delta)) return true;
            // OnGameLoading() may have opened another player; then this one leaves without
            // OnGameStart().
            if (m_gameState != GameState::Loading) return true;
            if (player) TakeStep(*player, &IGamePlayer::OnGameStart, time, delta);
            goOn(GameState::Playing);
            return true;

        case GameState::Playing:
            if (!player || player->OnGamePlaying(time, delta)) goOn(GameState::Unload);
            return true;

        case GameState::Unload:
            if (player) TakeStep(*player, &IGamePlayer::OnGameUnload, time, delta);
            // Set without goOn: a player opened during OnGameUnload() is noted already, and going
            // back to Unload would run that step twice.
            m_gameState = GameState::Unloading;
            return true;

        case GameState::Unloading:
            if (!player || player->OnGameUnloading(time, delta)) m_gameState = GameState::Stop;
            return true;

        case GameState::Stop:
            if (player) {
                TakeStep(*player, &IGamePlayer::OnGameStop, time, delta);
                TakeStep(*player, &IGamePlayer::OnDeactivate);
                // Cleared after both steps, so that a SetActivePlayer() called in them finds a
                // player and leaves the change of state to the line below.
                m_activePlayer = nullptr;
            }
            m_gameState = m_nextPlayer ? GameState::Start : GameState::Pengding;
            return m_nextPlayer != nullptr;
    }
    return true;
}

void GameManager::OnFixedUpdate(int time, int delta) {
    // Fixed steps reach a player only while it plays; loading and leaving get none.
    if (m_gameState == GameState::Playing && m_activePlayer) m_activePlayer->OnFixedUpdate(time, delta);
}

}  // namespace VelmorGames
