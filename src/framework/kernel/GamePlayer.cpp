/*
 * Carries a player through loading, playing and unloading its scene, and lets a scene make itself
 * known once it has started. The player asks AssetManager for the scene and then works by flags
 * that the polled methods return: the load callback sets m_loaded, and a Destructed event with the
 * scene's name sets m_unloaded. A scene waits for the kernel, publishes SceneAwakeEvent and has
 * its name when that call returns.
 */
#include "framework/kernel/GamePlayer.h"

#include "framework/kernel/GameKernel.h"
#include "framework/kernel/SceneEvents.h"
#include "framework/kernel/SceneManager.h"
#include "framework/services/AssetManager.h"
#include "platform/object/Scenes.h"

namespace VelmorGames {

MessageBroker& GamePlayer::EventAggregator() const {
    return GameKernel::EventAggregator();
}

void GamePlayer::SetSettings(std::shared_ptr<IGamePlayerSettings> settings) {
    m_settings = std::move(settings);
    if (m_settings) m_sceneName = m_settings->Name;
}

bool GamePlayer::Initialize() {
    DisposeWith(OnEvent<SceneLoaderEvent>().Subscribe([this](const SceneLoaderEvent& event) {
        // Without the check for an empty name, a player that has no scene name would take a
        // nameless event for its own.
        if (event.State == SceneState::Destructed && !event.Name.empty() && event.Name == m_sceneName) {
            m_unloaded = true;
        }
    }),
                *this);
    return true;
}

bool GamePlayer::OnGameLoading(int, int) {
    if (!m_loading && m_settings && m_settings->NeedLoadSceneObject()) {
        m_loading = true;
        AssetManager::Instance()->AsyncLoadScene(this,
                                                 [this, activation = m_activation](IScene*, IGamePlayer*) {
                                                     // OnGameUnload raises the counter: a load asked for
                                                     // at 0 that finishes after an unload finds 1, and
                                                     // doesn't mark the next activation as loaded.
                                                     if (activation == m_activation) m_loaded = true;
                                                 });
    }
    return m_loaded;
}

void GamePlayer::OnGameStart(int, int) {
    m_loading = m_loaded = false;
    if (m_bindScene) m_bindScene->OnGamePlayerStart();
    m_frameCount = 0;
}

bool GamePlayer::OnGamePlaying(int time, int delta) {
    if (m_bindScene) m_bindScene->OnGamePlayerPlaying(time, delta);
    return true;
}

void GamePlayer::OnFixedUpdate(int, int) {
    ++m_frameCount;
}

void GamePlayer::OnGameUnload(int, int) {
    ++m_activation;
    m_loaded = m_unloaded = false;
    if (m_bindScene) {
        m_bindScene->OnGamePlayerUnload();
        return;
    }
    // The scene may still be on its way. Without one there is nothing to wait for.
    const SceneManager* const scenes = SceneManager::Instance();
    // The scene manager ignores an unload for a name it can't find, so no Destructed event would
    // follow and OnGameUnloading would keep returning false.
    if (scenes && scenes->IsKnown(m_sceneName)) {
        Publish(UnloadSceneCommand{m_sceneName});
    } else {
        m_unloaded = true;
    }
}

bool GamePlayer::OnGameUnloading(int, int) {
    return m_unloaded;
}

void GamePlayer::OnGameStop(int, int) {
    m_unloaded = false;  // its scene was told before it went
}

void GamePlayer::OnDeactivate() {
    m_loading = m_loaded = m_unloaded = false;
    m_bindScene = nullptr;
    m_settings = nullptr;
}

void GamePlayer::BindScene(IScene* scene) {
    m_bindScene = scene;
    if (scene) scene->SetGamePlayerObject(this);
}

// --- Scene

void Scene::OnStarted() {
    Start(Announce());
}

Routine Scene::Announce() {
    KernelLoading();
    co_await Until{GameKernel::IsKernelLoaded};
    KernelLoaded();
    // The scene manager names it inside the call.
    Publish(SceneAwakeEvent{this});
    if (platform::Scene* const scene = Scenes::Find(m_name)) Scenes::SetCurrent(scene);
}

void Scene::OnGamePlayerUnload() {
    Publish(UnloadSceneCommand{m_name});
}

}  // namespace VelmorGames
