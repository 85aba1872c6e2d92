#pragma once

#include <deque>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "framework/kernel/SceneEvents.h"
#include "framework/kernel/SceneLoader.h"
#include "framework/kernel/SystemService.h"
#include "framework/services/DebugLogger.h"

namespace VelmorGames {

// A player's scene is missing or could not be prepared. The mode waits until somebody opens another.
struct GameLoadFailedEvent {
    IGamePlayer* GamePlayer = nullptr;
};

// A scene that was asked for and has not announced itself yet.
struct SceneQueueItem {
    std::string Name;
    IGamePlayer* GamePlayer = nullptr;
    std::shared_ptr<IGamePlayerSettings> Settings;
    SceneCallback Callback;
    bool RestrictToSingleScene = false;

    bool m_hasStarted = false;      // its load runs once, however often the queue does
    bool m_isUnloadWanted = false;  // as soon as it is ready
};

// Loads and unloads the modes' scenes beside the open ones, on LoadSceneCommand and UnloadSceneCommand.
// Scenes announce themselves through their Scene component and take the queued names and players in
// that order; then the player's scene loader prepares them. SceneLoaderEvents tell how far they are.
class SceneManager : public SystemServiceComponent<SceneManager> {
    VELMOR_CLASS(SceneManager);

    void Setup() override;

    void LoadScene(const std::string& name, IGamePlayer* gamePlayer, bool restrictToSingleScene,
                   SceneCallback callback);
    void LoadScenes(const std::vector<SceneQueueItem>& items);
    // The Queue… operations leave the loading to ExecuteLoad.
    void QueueSceneLoad(const std::string& sceneName, IGamePlayer* gamePlayer, SceneCallback callback);
    void QueueScenesLoad(const std::vector<SceneQueueItem>& items);
    void QueueSceneLoadIfNotAlready(const std::string& sceneName,
                                    std::shared_ptr<IGamePlayerSettings> settings);
    void ExecuteLoad();

    // A scene that is still on its way is unloaded as soon as it is ready; an unknown name does nothing.
    void UnloadScene(std::string_view name);
    void UnloadScenes(const std::vector<std::string>& names);
    void UnloadScene(IScene* sceneRoot);
    void UnloadScenes(const std::vector<IScene*>& sceneRoots);

    const std::deque<std::shared_ptr<SceneQueueItem>>& ScenesQueue() const { return m_scenesQueue; }
    std::vector<IScene*> LoadedScenes() const;
    const std::vector<ISceneLoader*>& SceneLoaders() const { return m_sceneLoaders; }
    const ISceneLoader* DefaultLoader() const { return m_defaultSceneLoader; }
    // Queued, being prepared, loaded or being unloaded.
    bool IsKnown(std::string_view name) const;

private:
    // An announced scene whose loader is at work, or has failed.
    struct Preparation {
        Ref<IScene> m_scene;
        bool m_isUnloadWanted = false;
        bool m_hasFailed = false;
    };

    Routine ExecuteLoadAsync();
    Routine LoadQueued(std::shared_ptr<SceneQueueItem> item);
    Routine SetupScene(IScene* scene);
    Routine UnloadSceneAsync(Ref<IScene> scene, std::string name);
    Routine TakeApart(Ref<IScene> scene);
    // A loader's work ends where it is once its scene is gone: it holds pointers to it. Throws what that
    // throws.
    Routine WorkOn(Ref<IScene> scene, Routine work);

    bool IsLoadedQueuedOrActive(std::string_view name) const;
    // Says so on behalf of its player, unless that has left already: then it waits for the scene's end.
    void GiveUp(const std::string& name, IGamePlayer* player, bool isUnloadWanted) const;
    void PublishDestructed(const std::string& name) const;
    ISceneLoader& ChooseLoader(const IScene& scene, bool byScene) const;

    DebugLogger m_logger{"SceneManager"};
    DefaultSceneLoader* m_defaultSceneLoader = nullptr;
    std::vector<ISceneLoader*> m_sceneLoaders;
    std::deque<std::shared_ptr<SceneQueueItem>> m_scenesQueue;
    std::vector<std::shared_ptr<Preparation>> m_preparing;
    // Somebody else may have destroyed them.
    std::vector<Ref<IScene>> m_loadedScenes;
    std::vector<Ref<IScene>> m_unloadingScenes;
};

}  // namespace VelmorGames
