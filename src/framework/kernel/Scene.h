#pragma once

#include <string>

#include "framework/kernel/GameComponent.h"

namespace VelmorGames {

class IGamePlayer;
class IGamePlayerSettings;

// The root component of a mode's scene, as its player sees it.
class IScene {
public:
    virtual ~IScene() = default;
    virtual const std::string& Name() const = 0;
    virtual void SetName(std::string name) = 0;
    virtual IGamePlayer* GamePlayerObject() const = 0;  // null for a scene that no player asked for
    virtual void SetGamePlayerObject(IGamePlayer* player) = 0;
    virtual platform::SceneObject* RootObject() const = 0;

    virtual void OnGamePostLoad() = 0;  // called by loaders, never by the framework
    virtual void OnGamePlayerStart() = 0;
    virtual void OnGamePlayerPlaying(int time, int delta) = 0;
    virtual void OnGamePlayerStop() = 0;
    virtual void OnGamePlayerUnload() = 0;
};

// Announces itself when it comes to life; the scene manager then gives it its name and its player.
class Scene : public GameComponent, public IScene {
    VELMOR_CLASS(Scene);

    const std::string& Name() const override { return m_name; }
    void SetName(std::string name) override { m_name = std::move(name); }
    IGamePlayer* GamePlayerObject() const override { return m_player; }
    void SetGamePlayerObject(IGamePlayer* player) override { m_player = player; }
    platform::SceneObject* RootObject() const override { return Object(); }

    // True from the player's start to its stop.
    bool IsActivate() const { return m_isActivate; }
    void SetIsActivate(bool isActivate) { m_isActivate = isActivate; }

    void OnGamePostLoad() override {}
    void OnGamePlayerStart() override { m_isActivate = true; }
    void OnGamePlayerPlaying(int /*time*/, int /*delta*/) override {}
    void OnGamePlayerStop() override { m_isActivate = false; }
    // Asks the scene manager to unload this scene. Overrides call this one.
    void OnGamePlayerUnload() override;

    void OnStarted() override;

    // For whoever prepares the scene; the framework doesn't look at it.
    std::shared_ptr<IGamePlayerSettings> SettingsObject;

private:
    Routine Announce();

    std::string m_name;
    IGamePlayer* m_player = nullptr;
    bool m_isActivate = false;
};

}  // namespace VelmorGames
