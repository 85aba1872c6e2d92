/*
 * Loads scenes from a queue, has a loader prepare each one, and takes them apart and removes them
 * on request. LoadQueued has the platform load a queued item; when the scene's root component
 * announces itself, SetupScene takes the front item, names and binds the scene and runs its
 * loader. Meanwhile the scene sits in m_preparing, afterwards in m_loadedScenes. An unload asked
 * for too early is noted as m_isUnloadWanted and carried along until it can be met. The outcome is
 * told by events: Loaded, Destructed or GameLoadFailedEvent.
 */
#include "framework/kernel/SceneManager.h"

#include <algorithm>

#include "framework/kernel/GameKernel.h"
#include "framework/util/DelegateX.h"
#include "platform/object/Scenes.h"

namespace VelmorGames {
namespace {

bool HasSceneComponent(std::string_view sceneName) {
    const platform::Scene* const scene = Scenes::Find(sceneName);
    return scene && std::any_of(scene->Roots().begin(), scene->Roots().end(), [](const SceneObject* root) {
               return root->FirstInChildren<Scene>(true) != nullptr;
           });
}

// Runs the work and keeps its exception for WorkOn, which polls this routine instead of awaiting
// it and so would not receive the exception otherwise.
Routine Catch(Routine work, std::shared_ptr<std::exception_ptr> problem) {
    try {
        co_await std::move(work);
    } catch (...) {
        *problem = std::current_exception();
    }
}

}  // namespace

void SceneManager::Setup() {
    DisposeWith(OnEvent<LoadSceneCommand>().Subscribe([this](const LoadSceneCommand& command) {
        LoadScene(command.SceneName, command.GamePlayer, command.RestrictToSingleScene, command.Callback);
    }),
                *this);
    DisposeWith(OnEvent<UnloadSceneCommand>().Subscribe(
                    [this](const UnloadSceneCommand& command) { UnloadScene(command.SceneName); }),
                *this);

    SceneObject* const kernel = GameKernel::Instance() ? GameKernel::Instance()->Object() : Object();
    // Collected once: a loader added under the kernel after this call is not considered by
    // ChooseLoader.
    m_sceneLoaders = kernel->InChildren<ISceneLoader>();
    m_defaultSceneLoader = Object()->GetOrAdd<DefaultSceneLoader>();

    DisposeWith(OnEvent<SceneAwakeEvent>().Subscribe(
                    [this](const SceneAwakeEvent& event) { Start(SetupScene(event.Scene)); }),
                *this);
}

// --- Asking for scenes

bool SceneManager::IsLoadedQueuedOrActive(std::string_view name) const {
    // A scene being unloaded still counts, as it stays in m_loadedScenes until it is about to be
    // destroyed. One being prepared counts only if it is the current scene.
    const platform::Scene* const active = Scenes::Current();
    return (active && active->Name() == name) ||
           std::any_of(m_loadedScenes.begin(), m_loadedScenes.end(),
                       [&](const Ref<IScene>& scene) { return scene && scene->Name() == name; }) ||
           std::any_of(m_scenesQueue.begin(), m_scenesQueue.end(),
                       [&](const auto& item) { return item->Name == name; });
}

// Covers the stages from the queue to the unloading. GamePlayer::OnGameUnload relies on it to
// decide whether there is a Destructed event to wait for.
bool SceneManager::IsKnown(std::string_view name) const {
    const auto isNamed = [&](const Ref<IScene>& scene) { return scene && scene->Name() == name; };
    return std::any_of(m_loadedScenes.begin(), m_loadedScenes.end(), isNamed) ||
           std::any_of(m_unloadingScenes.begin(), m_unloadingScenes.end(), isNamed) ||
           std::any_of(m_preparing.begin(), m_preparing.end(),
                       [&](const auto& preparation) { return isNamed(preparation->m_scene); }) ||
           std::any_of(m_scenesQueue.begin(), m_scenesQueue.end(),
                       [&](const auto& item) { return item->Name == name; });
}

std::vector<IScene*> SceneManager::LoadedScenes() const {
    std::vector<IScene*> scenes;
    for (const Ref<IScene>& scene : m_loadedScenes) {
        if (scene) scenes.push_back(scene.Get());
    }
    return scenes;
}

void SceneManager::LoadScene(const std::string& name, IGamePlayer* gamePlayer, bool restrictToSingleScene,
                             SceneCallback callback) {
    // The callback is dropped here without being called.
    if (restrictToSingleScene && IsLoadedQueuedOrActive(name)) return;
    QueueSceneLoad(name, gamePlayer, std::move(callback));
    ExecuteLoad();
}

void SceneManager::QueueSceneLoad(const std::string& sceneName, IGamePlayer* gamePlayer,
                                  SceneCallback callback) {
    SceneQueueItem item;
    item.Name = sceneName;
    item.GamePlayer = gamePlayer;
    if (gamePlayer) item.Settings = gamePlayer->Settings();
    item.Callback = std::move(callback);
    m_scenesQueue.push_back(std::make_shared<SceneQueueItem>(std::move(item)));
}

void SceneManager::QueueScenesLoad(const std::vector<SceneQueueItem>& items) {
    for (const SceneQueueItem& item : items) {
        // Checked item by item against the growing queue: of two restricted items with the same
        // name in one list, the second finds the first queued and is skipped.
        if (item.RestrictToSingleScene && IsLoadedQueuedOrActive(item.Name)) continue;
        m_scenesQueue.push_back(std::make_shared<SceneQueueItem>(item));
    }
}

void SceneManager::LoadScenes(const std::vector<SceneQueueItem>& items) {
    QueueScenesLoad(items);
    ExecuteLoad();
}

void SceneManager::QueueSceneLoadIfNotAlready(const std::string& sceneName,
                                              std::shared_ptr<IGamePlayerSettings> settings) {
    if (IsLoadedQueuedOrActive(sceneName)) return;
    SceneQueueItem item;
    item.Name = sceneName;
    // The item has no player, so if the load fails it is logged but no GameLoadFailedEvent is
    // published.
    item.Settings = std::move(settings);
    m_scenesQueue.push_back(std::make_shared<SceneQueueItem>(std::move(item)));
}

void SceneManager::ExecuteLoad() {
    Start(ExecuteLoadAsync());
}

Routine SceneManager::ExecuteLoadAsync() {
    // A copy, because SetupScene and LoadQueued take items out of the queue while this routine is
    // suspended, which would invalidate the iteration.
    const std::deque<std::shared_ptr<SceneQueueItem>> items = m_scenesQueue;
    for (const std::shared_ptr<SceneQueueItem>& item : items)
        co_await LoadQueued(item);
}

Routine SceneManager::LoadQueued(std::shared_ptr<SceneQueueItem> item) {
    // Each run copies the whole queue, so an item can turn up in several. With A still loading, a
    // request for B gives a run over A and B: A returns here at once and only B is loaded.
    if (std::exchange(item->m_hasStarted, true)) co_return;

    SceneLoaderEvent begin;
    begin.State = SceneState::BeginLoad;
    begin.Name = item->Name;
    Publish(begin);

    const SceneOperation load = Scenes::Load(item->Name);
    co_await load;
    // An item that has left the queue was taken by SetupScene. One still queued is fine too if the
    // scene has a Scene component, which may be waiting for the kernel and will announce itself
    // later.
    const bool hasAnnouncedItself =
        std::find(m_scenesQueue.begin(), m_scenesQueue.end(), item) == m_scenesQueue.end();
    if (hasAnnouncedItself || (load.Succeeded() && HasSceneComponent(item->Name))) co_return;

    // Whoever never will must not leave name and player to the next scene.
    std::erase(m_scenesQueue, item);
    m_logger.ErrorFormat("Scene {0} can't be used: {1}", item->Name,
                         load.Succeeded() ? "it has no Scene component" : load.Error());
    // Awaited before GiveUp, so that the player hears of the outcome only after the scene has been
    // unloaded.
    if (load.Succeeded() && item->GamePlayer) co_await Scenes::Unload(item->Name);
    GiveUp(item->Name, item->GamePlayer, item->m_isUnloadWanted);
}

// Answers what the player is waiting for now: Destructed if it has asked for the unload meanwhile,
// otherwise the failure of its load. With neither an unload wish nor a player, nothing is
// published.
void SceneManager::GiveUp(const std::string& name, IGamePlayer* player, bool isUnloadWanted) const {
    if (isUnloadWanted) {
        PublishDestructed(name);
    } else if (player) {
        Publish(GameLoadFailedEvent{player});
    }
}

void SceneManager::PublishDestructed(const std::string& name) const {
    SceneLoaderEvent event;
    event.State = SceneState::Destructed;
    event.Name = name;
    Publish(event);
}

// --- A scene has announced itself

ISceneLoader& SceneManager::ChooseLoader(const IScene& scene, bool byScene) const {
    if (const IGamePlayer* const player = scene.GamePlayerObject()) {
        for (ISceneLoader* loader : m_sceneLoaders) {
            if (loader->PlayerType() == typeid(*player)) return *loader;
        }
    }
    if (byScene) {
        for (ISceneLoader* loader : m_sceneLoaders) {
            if (loader->SceneType() == typeid(scene)) return *loader;
        }
    }
    return *m_defaultSceneLoader;
}

// Nothing is awaited before the scene is named and bound, because Scene::Announce looks itself up
// by that name as soon as its Publish returns.
Routine SceneManager::SetupScene(IScene* scene) {
    SceneLoaderEvent event;
    event.SceneRoot = scene;
    event.State = SceneState::Instantiating;
    Publish(event);

    SceneCallback callback;
    const auto preparation = std::make_shared<Preparation>();
    preparation->m_scene = scene;
    // With nothing queued, the scene was not asked for through this manager. It takes the current
    // scene's name and gets no player here.
    if (m_scenesQueue.empty()) {
        if (const platform::Scene* const active = Scenes::Current()) scene->SetName(active->Name());
    } else {
        // Scenes are matched to items by order, not by name: whichever announces itself first gets
        // the front item.
        const std::shared_ptr<SceneQueueItem> item = m_scenesQueue.front();
        m_scenesQueue.pop_front();
        scene->SetName(item->Name);
        if (item->GamePlayer) item->GamePlayer->BindScene(scene);
        callback = std::move(item->Callback);
        preparation->m_isUnloadWanted = item->m_isUnloadWanted;
    }
    // Listed before the event goes out, so that a subscriber who asks for the unload by name finds
    // the scene here.
    m_preparing.push_back(preparation);
    event.State = SceneState::Instantiated;
    Publish(event);

    // Copied now, since the scene may be destroyed while its loader works and both are needed for
    // GiveUp.
    const std::string name = scene->Name();
    IGamePlayer* const player = scene->GamePlayerObject();
    try {
        const ProgressDelegate tell = [this, root = Ref<IScene>(scene)](float progress,
                                                                        const std::string& message) {
            if (!root) return;
            Publish(SceneLoaderEvent{SceneState::Update, root.Get(), progress, message, root->Name()});
        };
        Routine work = WorkOn(preparation->m_scene, ChooseLoader(*scene, true).Load(scene, player, tell));
        co_await std::move(work);
    } catch (...) {
        // The failed preparation stays in m_preparing, as the exception skips the erase below. A
        // later unload by name still finds it there, sees this flag and starts at once instead of
        // waiting for a load that has ended.
        preparation->m_hasFailed = true;
        if (preparation->m_isUnloadWanted && preparation->m_scene) {
            UnloadScene(scene);
        } else {
            GiveUp(name, player, preparation->m_isUnloadWanted);
        }
        throw;
    }
    std::erase(m_preparing, preparation);
    // WorkOn also returns normally when the scene was destroyed during the work, so this has to be
    // checked before the scene is used again.
    if (!preparation->m_scene) {
        GiveUp(name, player, preparation->m_isUnloadWanted);
        co_return;
    }

    // Added before the callback and the event, so that either may already ask for the unload by
    // name.
    m_loadedScenes.push_back(scene);
    DelegateX::InvokeSafely(callback, scene, player);
    event.State = SceneState::Loaded;
    event.Name = name;
    Publish(event);
    // An unload requested during preparation waits for the loader to finish. If the callback has
    // asked for it as well, the second request is dropped as already under way.
    if (preparation->m_isUnloadWanted) UnloadScene(scene);
}

// --- Unloading

void SceneManager::UnloadScene(std::string_view name) {
    const auto isNamed = [&](const Ref<IScene>& scene) { return scene && scene->Name() == name; };
    const auto loaded = std::find_if(m_loadedScenes.begin(), m_loadedScenes.end(), isNamed);
    if (loaded != m_loadedScenes.end()) return UnloadScene(loaded->Get());

    for (const std::shared_ptr<Preparation>& preparation : m_preparing) {
        if (!isNamed(preparation->m_scene)) continue;
        if (preparation->m_hasFailed) return UnloadScene(preparation->m_scene.Get());
        preparation->m_isUnloadWanted = true;
        return;
    }
    for (const std::shared_ptr<SceneQueueItem>& item : m_scenesQueue) {
        if (item->Name != name) continue;
        item->m_isUnloadWanted = true;
        return;
    }
}

void SceneManager::UnloadScenes(const std::vector<std::string>& names) {
    for (const std::string& name : names)
        UnloadScene(name);
}

void SceneManager::UnloadScene(IScene* sceneRoot) {
    // A repeated request is dropped, so the scene is taken apart once and one Destructed event is
    // published for it.
    const auto isUnderWay = std::find(m_unloadingScenes.begin(), m_unloadingScenes.end(), sceneRoot);
    if (isUnderWay != m_unloadingScenes.end()) return;
    m_unloadingScenes.push_back(sceneRoot);
    Start(UnloadSceneAsync(sceneRoot, sceneRoot->Name()));
}

void SceneManager::UnloadScenes(const std::vector<IScene*>& sceneRoots) {
    for (IScene* scene : sceneRoots)
        UnloadScene(scene);
}

Routine SceneManager::TakeApart(Ref<IScene> scene) {
    const ProgressDelegate tell = [this](float progress, const std::string& message) {
        Publish(SceneLoaderEvent{SceneState::Unloading, nullptr, progress, message, {}});
    };
    Routine work =
        WorkOn(scene, ChooseLoader(*scene, false).Unload(scene.Get(), scene->GamePlayerObject(), tell));
    co_await std::move(work);
}

// Runs a loader's routine beside the caller's and polls until it is done or the scene is gone.
// Stopping it afterwards keeps a loader from working on for a destroyed scene. An exception from
// the loader is thrown again here, as if the caller had awaited it directly.
Routine SceneManager::WorkOn(Ref<IScene> scene, Routine work) {
    const auto problem = std::make_shared<std::exception_ptr>();
    const RoutineHandle run = Start(Catch(std::move(work), problem));
    const Until isOver{[scene, run] { return !scene || run.IsDone(); }};
    co_await isOver;
    run.Stop();
    if (*problem) std::rethrow_exception(*problem);
}

Routine SceneManager::UnloadSceneAsync(Ref<IScene> scene, std::string name) {
    // The scene thus outlives the call that asked for its unloading, and SetupScene can finish
    // after its own request.
    co_await NextFrame();
    // Whatever fails, the scene goes all the same: its player waits for that, and the next mode for its
    // player.
    try {
        if (scene) co_await TakeApart(scene);
    } catch (const std::exception& error) {
        m_logger.ErrorFormat("Scene {0} was not taken apart: {1}", name, error.what());
    }
    try {
        // The player itself is told to stop once the scene is gone.
        if (scene && scene->GamePlayerObject()) scene->OnGamePlayerStop();
    } catch (const std::exception& error) {
        m_logger.ErrorFormat("Scene {0} was not stopped: {1}", name, error.what());
    }

    if (scene) {
        SceneLoaderEvent event;
        event.State = SceneState::Unloaded;
        // The root object still exists during this event; it is destroyed further down.
        event.SceneRoot = scene.Get();
        Publish(event);
    }
    // One that was destroyed meanwhile equals all others that are gone.
    std::erase(m_loadedScenes, scene);
    std::erase(m_unloadingScenes, scene);
    std::erase_if(m_preparing, [&](const auto& preparation) { return preparation->m_scene == scene; });
    if (scene) scene->RootObject()->Destroy();
    // Uses the copied name, as the scene object may no longer exist. Destructed comes last because
    // it lets the player's OnGameUnloading return true.
    co_await Scenes::Unload(name);
    PublishDestructed(name);
}

}  // namespace VelmorGames
