#pragma once

#include <memory>
#include <string>
#include <vector>

#include "app/lobby/LobbyScene.h"
#include "framework/kernel/SceneLoader.h"
#include "platform/content/Content.h"

namespace VelmorGames {

class Actor;
class ActorManager;
class Card;
class Model;
struct ActorCommand;

// Where the player is between battles. It never ends by itself.
class LobbyPlayer : public GamePlayer {
    VELMOR_CLASS(LobbyPlayer);
    LobbyPlayer();
    ~LobbyPlayer() override;

    // Heroes who only stand there, from one visit's beginning to its end; null outside. The village draws its own.
    Model* SpawnModel(const std::shared_ptr<Card>& card);
    void RecycleActor(Actor* actor);
    // Nobody fights here: both throw std::logic_error.
    [[noreturn]] platform::SceneObject* GetAttachRoot() const;
    [[noreturn]] void OnRecvCmd(const std::shared_ptr<ActorCommand>& command);

    void OnActivate() override;
    bool OnGamePlaying(int time, int delta) override;
    void OnGameStop(int time, int delta) override;

private:
    std::unique_ptr<ActorManager> m_actorMgr;
};

class LobbyPlayerSettings : public SceneSettings<LobbyPlayer> {
public:
    std::string ScreenType;  // to be opened there: "UIChapter"; empty for the screens that were open before
};

// Brings back the screens that were open when the lobby was left, and keeps them when it is left again.
class LobbyPlayerLoader : public SceneLoader<LobbyScene, LobbyPlayer> {
    VELMOR_CLASS(LobbyPlayerLoader);

protected:
    Routine LoadScene(LobbyScene* scene, LobbyPlayer* player, ProgressDelegate progress) override;
    Routine UnloadScene(LobbyScene* scene, LobbyPlayer* player, ProgressDelegate progress) override;

private:
    void PreloadHeroes();

    std::vector<std::string> m_heldModels;  // so that screens show the strongest heroes at once
    std::vector<LoadHandle<SceneObject>> m_heldViews;
};

}  // namespace VelmorGames
