#pragma once

#include <cstdint>

namespace VelmorGames::LocalServer {

class Game;

// How many of an event's rewards wait.
int32_t CountEventRewards(const Game& game, int32_t event);

}  // namespace VelmorGames::LocalServer
