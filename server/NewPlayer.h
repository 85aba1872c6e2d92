#pragma once

#include "server/Game.h"
#include "server/Server.h"

namespace VelmorGames::LocalServer {

// What the player has before the first login.
void BeginPlayer(Game& game, ServerOptions::Start start);

}  // namespace VelmorGames::LocalServer
