#pragma once

#include <string>

#include "framework/kernel/SceneLoader.h"

namespace VelmorGames {

class EnterScene;

// The way into the game, from the version check to the login. It lasts until another mode is opened.
class EnterPlayer : public GamePlayer {
    VELMOR_CLASS(EnterPlayer);
    bool OnGamePlaying(int time, int delta) override;
};

// What the entry does once all is loaded.
class EnterSettings : public SceneSettings<EnterPlayer> {
public:
    bool IsOpenSelectServer = false;  // the server's row opens the list of all
    bool AutoLogin = true;
    bool LogoutSDK = false;       // instead: log out of the platform SDK
    bool SwitchNewGuest = false;  // instead: a new account
    bool AutoEnterLobby = false;  // whoever has a role goes straight on
};

class EnterLoader : public SceneLoader<EnterScene, EnterPlayer> {
    VELMOR_CLASS(EnterLoader);

protected:
    Routine LoadScene(EnterScene* scene, EnterPlayer* player, ProgressDelegate progress) override;
    Routine UnloadScene(EnterScene* scene, EnterPlayer* player, ProgressDelegate progress) override;
};

}  // namespace VelmorGames
