#pragma once

#include "session/interfaces/Provided.h"

namespace VelmorGames {

// Where the player is, and the ways to lobby and entry. The start-up code implements it.
class SceneFlow : public Provided<SceneFlow> {
public:
    virtual ~SceneFlow() = default;

    virtual bool IsLobbyActive() const { return false; }
    virtual bool IsEntryActive() const { return false; }

    virtual void OpenLobby() {}  // through the loading view
    virtual void OpenEntry() {}

    // The game server didn't answer a login from the entry scene.
    virtual void OnGameServerLoginTimeout() {}
};

}  // namespace VelmorGames
