#pragma once

#include <string>

#include "app/lobby/LobbyScene.h"
#include "framework/kernel/SceneLoader.h"

namespace VelmorGames {

// Where the player is between battles. It never ends by itself.
class LobbyPlayer : public GamePlayer {
    VELMOR_CLASS(LobbyPlayer);
    bool OnGamePlaying(int time, int delta) override;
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
};

}  // namespace VelmorGames
