#pragma once

namespace VelmorGames {

enum class ServerType { Login, Game };
enum class ServerState {
    Blocked,  // refused, or closed while it was being set up
    Timeout,
    Lost,
    Error,  // the game server no longer takes the session: a new login is under way
};

// The session has trouble. Published for whoever has to tell the player or to leave the present scene.
struct NetStateChangedEvent {
    VelmorGames::ServerType ServerType = VelmorGames::ServerType::Login;
    VelmorGames::ServerState ServerState = VelmorGames::ServerState::Blocked;
    int ErrCode = 0;
};

}  // namespace VelmorGames
