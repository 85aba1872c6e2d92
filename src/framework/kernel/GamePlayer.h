#pragma once

#include <memory>
#include <string>

#include "framework/PlatformNames.h"
#include "framework/kernel/DisposableContainer.h"
#include "framework/kernel/Scene.h"
#include "framework/util/TypeName.h"

namespace VelmorGames {

// What a mode is started with.
class IGamePlayerSettings {
public:
    virtual ~IGamePlayerSettings() = default;
    virtual bool NeedLoadSceneObject() const = 0;

    std::string Name;  // of the scene
};

// Base of the settings records: struct LobbyPlayerSettings : SceneSettings<LobbyPlayer>.
template <class TPlayer>
class SceneSettings : public IGamePlayerSettings {
public:
    bool NeedLoadSceneObject() const override { return m_needLoadSceneObject; }
    void SetNeedLoadSceneObject(bool isNeeded) { m_needLoadSceneObject = isNeeded; }

private:
    bool m_needLoadSceneObject = false;
};

// One mode of the game: entry, lobby, battle, replay. Made once at start, then activated, loaded,
// played, unloaded and deactivated any number of times by the game manager. Times are whole
// milliseconds of game time.
class IGamePlayer {
public:
    virtual ~IGamePlayer() = default;

    virtual const std::string& Name() const = 0;
    virtual const std::shared_ptr<IGamePlayerSettings>& Settings() const = 0;
    virtual void SetSettings(std::shared_ptr<IGamePlayerSettings> settings) = 0;
    virtual IScene* SceneObject() const = 0;  // null while none is bound

    virtual bool Initialize() = 0;
    virtual void OnActivate() = 0;
    virtual void OnDeactivate() = 0;
    virtual void OnGameStart(int time, int delta) = 0;
    virtual void OnGameStop(int time, int delta) = 0;
    virtual bool OnGameLoading(int time, int delta) = 0;  // true: done
    virtual void OnGameUnload(int time, int delta) = 0;
    virtual bool OnGameUnloading(int time, int delta) = 0;  // true: done
    virtual bool OnGamePlaying(int time, int delta) = 0;    // true: the mode is over
    virtual bool OnUpdate(int time, int delta) = 0;
    virtual void OnFixedUpdate(int time, int delta) = 0;
    virtual void Preload() = 0;
    virtual void PostLoad() = 0;
    virtual void BindScene(IScene* sceneRoot) = 0;
    virtual bool BindMainCamera(platform::SceneObject* gameObj) = 0;
};

// Base of every player: asks for its scene, passes the game manager's calls on to it, and asks for
// its unloading.
class GamePlayer : public IGamePlayer, public IDisposableContainer {
    VELMOR_CLASS(GamePlayer);

    platform::Disposer& Disposer() override { return m_disposer; }

    const std::string& Name() const override { return m_sceneName; }
    void SetName(std::string name) { m_sceneName = std::move(name); }
    const std::shared_ptr<IGamePlayerSettings>& Settings() const override { return m_settings; }
    void SetSettings(std::shared_ptr<IGamePlayerSettings> settings) override;
    IScene* SceneObject() const override { return m_bindScene.Get(); }

    bool Initialize() override;
    void OnActivate() override {}
    void OnDeactivate() override;
    void OnGameStart(int time, int delta) override;
    void OnGameStop(int time, int delta) override;
    // The first call asks for the scene, when the settings want one. A player that brings its own
    // loading overrides this.
    bool OnGameLoading(int time, int delta) override;
    void OnGameUnload(int time, int delta) override;
    bool OnGameUnloading(int time, int delta) override;
    // The base is over at once: players override it and return false while they run.
    bool OnGamePlaying(int time, int delta) override;
    bool OnUpdate(int /*time*/, int /*delta*/) override { return true; }
    // Each fixed step while playing. Overrides call this one.
    void OnFixedUpdate(int time, int delta) override;
    virtual void Shutdown() {}
    void Preload() override {}
    void PostLoad() override {}
    void BindScene(IScene* scene) override;
    bool BindMainCamera(platform::SceneObject* /*gameObj*/) override { return true; }

protected:
    MessageBroker& EventAggregator() const;
    template <class T>
    void Publish(const T& eventMessage) const {
        EventAggregator().Publish(eventMessage);
    }
    template <class T>
    Observable<T> OnEvent() const {
        return EventAggregator().Receive<T>();
    }

    Ref<IScene> m_bindScene;
    std::shared_ptr<IGamePlayerSettings> m_settings;
    std::string m_sceneName;
    bool m_loading = false;     // the scene was asked for
    bool m_loaded = false;      // it is ready
    bool m_unloaded = false;    // it is gone
    uint32_t m_frameCount = 0;  // fixed steps since the last start

private:
    platform::Disposer m_disposer;
    uint32_t m_activation = 0;  // a late "loaded" of an earlier one counts for nothing
};

}  // namespace VelmorGames
