#pragma once

#include <functional>
#include <memory>
#include <string>

#include "platform/object/Ref.h"

namespace VelmorGames {

class IGamePlayer;
class IGamePlayerSettings;
class IScene;

enum class SceneState {
    BeginLoad,      // Name
    Loading,        // never published
    Update,         // SceneRoot, Name, Progress, ProgressMessage: the scene's loader is at work
    Loaded,         // SceneRoot, Name
    Unloading,      // Progress, ProgressMessage
    Unloaded,       // SceneRoot: about to be destroyed
    Instantiating,  // SceneRoot, still without name; or Name and Progress of an additive load
    Instantiated,   // SceneRoot: named and bound to its player
    Destructed,     // Name: gone
};

// What happens to a scene. Fields not named beside the state are empty.
struct SceneLoaderEvent {
    SceneState State = SceneState::BeginLoad;
    IScene* SceneRoot = nullptr;
    float Progress = 0;  // 0 to 1
    std::string ProgressMessage{};
    std::string Name{};
};

using SceneCallback = std::function<void(IScene*, IGamePlayer*)>;

// Asks the scene manager for a scene.
struct LoadSceneCommand {
    std::string SceneName{};
    IGamePlayer* GamePlayer = nullptr;
    std::shared_ptr<IGamePlayerSettings> Settings{};
    bool RestrictToSingleScene = false;  // do nothing when the scene is there or on its way
    bool PackagedScene = false;          // not read
    SceneCallback Callback{};            // when the scene is ready
};

struct UnloadSceneCommand {
    std::string SceneName{};
};

// A scene's root component has come to life.
struct SceneAwakeEvent {
    IScene* Scene = nullptr;
};

}  // namespace VelmorGames
