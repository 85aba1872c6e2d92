#pragma once

#include "session/interfaces/Provided.h"

namespace VelmorGames {

// Where the player is, and the ways to lobby and entry. The start-up code implements it.
class SceneFlow : public Provided<SceneFlow> {
public:
    virtual ~SceneFlow() = default;

    virtual bool IsLobbyActive() const { return false; }
    virtual bool IsEntryActive() const { return false; }

    // Through the loading view, to this screen ("UIChapter"); empty for the usual one.
    virtual void OpenLobby(const std::string& /*screen*/ = {}) {}
    virtual void OpenEntry() {}
    // From the first picture on: whoever has played before goes straight on to the lobby.
    virtual void Begin() { OpenEntry(); }
    // To begin anew, with an account of its own.
    virtual void OpenEntryAsNewGuest() {}

    // The game server didn't answer a login from the entry scene.
    virtual void OnGameServerLoginTimeout() {}
};

}  // namespace VelmorGames
