#pragma once

#include <memory>
#include <string_view>
#include <typeindex>
#include <vector>

#include "framework/kernel/GamePlayer.h"
#include "framework/kernel/SystemService.h"
#include "framework/util/OrderedMap.h"

namespace VelmorGames {

enum class GameState {
    Pengding,   // no player active, none pending
    Start,      // the next player is activated in this step
    Loading,    // polled until it is ready
    Playing,    // polled until it is over
    Unload,     // told to unload
    Stop,       // stopped and deactivated
    Unloading,  // polled until its scene is gone
    Next,       // not used
};

// Runs one mode of the game at a time, one step a frame. Opening another sends the active one down
// its unloading before the next is activated.
//     GameManager::Instance()->OpenPlayer<LobbyPlayer>(settings);
class GameManager {
public:
    // Null before the kernel has set up its services.
    static GameManager* Instance() { return s_instance.get(); }
    // Makes the instance with one player for each scene loader, and takes the kernel's services over.
    static bool Initialize();

    // Input first, always with unscaled time; then the services; then the active player.
    static void UpdateServices(int scaledTime, int scaledDelta, int unscaledTime, int unscaledDelta);
    // The services that don't go by game time, while that stands still.
    static void UpdateUnscaledServices(int unscaledTime, int unscaledDelta);
    static void FixedUpdateServices(int fixedTime, int fixedDelta);
    // Tells the services in reverse order that the game ends, and empties the list.
    static void Shutdown();
    static void Forget();

    // The last of several calls wins. An unknown type is logged and opens nothing.
    template <class T>
    void OpenPlayer(std::shared_ptr<IGamePlayerSettings> settings) {
        OpenPlayer(FindPlayer(typeid(T), T::CLASS_NAME), std::move(settings));
    }
    // Registers a player that isn't known yet.
    void SetActivePlayer(std::shared_ptr<IGamePlayer> nextPlayer,
                         std::shared_ptr<IGamePlayerSettings> settings);

    // Null, with an error in the log, when there is none of this type.
    template <class T>
    T* GetPlayer() const {
        return static_cast<T*>(FindPlayer(typeid(T), T::CLASS_NAME));
    }
    // Null while nobody plays, and when it is of another type. `T` may be an interface.
    template <class T>
    static T* GetActivePlayer() {
        return s_instance ? dynamic_cast<T*>(s_instance->m_activePlayer) : nullptr;
    }
    template <class T>
    static T* GetActiveScene() {
        const IGamePlayer* const player = GetActivePlayer<IGamePlayer>();
        return player ? dynamic_cast<T*>(player->SceneObject()) : nullptr;
    }
    GameState State() const { return m_gameState; }

    // Under its own type, or under `T`. Throws for a type that is there already.
    void RegistePlayer(std::shared_ptr<IGamePlayer> gamePlayer);
    template <class T>
    void RegistePlayer(std::shared_ptr<T> gamePlayer) {
        RegistePlayer(typeid(T), std::move(gamePlayer));
    }

    // One step, with game time. False when nobody is left to run.
    bool OnUpdate(int time, int delta);
    void OnFixedUpdate(int time, int delta);

private:
    IGamePlayer* FindPlayer(std::type_index type, std::string_view name) const;
    void OpenPlayer(IGamePlayer* player, std::shared_ptr<IGamePlayerSettings> settings);
    void LeaveActivePlayer();
    void RegistePlayer(std::type_index type, std::shared_ptr<IGamePlayer> gamePlayer);

    static std::unique_ptr<GameManager> s_instance;
    static std::vector<ISystemServiceComponent*> s_assistants;

    OrderedMap<std::type_index, std::shared_ptr<IGamePlayer>> m_playerMaps;
    IGamePlayer* m_activePlayer = nullptr;
    IGamePlayer* m_nextPlayer = nullptr;
    std::shared_ptr<IGamePlayerSettings> m_playerSettings;
    GameState m_gameState = GameState::Pengding;
};

}  // namespace VelmorGames
