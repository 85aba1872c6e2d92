#pragma once

#include "framework/kernel/SceneLoader.h"
#include "session/net/NetStateChangedEvent.h"

namespace VelmorGames {

// Where the player is between battles. Its scene holds the canvas of the screens.
class LobbyPlayer : public GamePlayer {
    VELMOR_CLASS(LobbyPlayer);
    bool OnGamePlaying(int time, int delta) override;
};

class LobbyPlayerSettings : public SceneSettings<LobbyPlayer> {
public:
    std::string ScreenType;  // to be opened there: "UIChapter"; empty for the usual one
};

// Tells the player when the connection is lost. The session mends it by itself; when that takes too long, it
// is the player's turn.
class LobbyScene : public Scene {
    VELMOR_CLASS(LobbyScene);

    void OnGamePlayerStart() override;

private:
    void OnNetStateChanged(const NetStateChangedEvent& event);
    void OnReconnected();
    void GiveUp();

    Subscription m_patience;  // runs while the connection is away
    bool m_hasGivenUp = false;
};

class LobbyPlayerLoader : public SceneLoader<LobbyScene, LobbyPlayer> {
    VELMOR_CLASS(LobbyPlayerLoader);

protected:
    Routine LoadScene(LobbyScene* scene, LobbyPlayer* player, ProgressDelegate progress) override;
    Routine UnloadScene(LobbyScene* scene, LobbyPlayer* player, ProgressDelegate progress) override;
};

}  // namespace VelmorGames
