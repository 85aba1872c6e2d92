#pragma once

#include <cstdint>

namespace VelmorGames::LocalServer {

class Game;

// How many rewards of these tasks wait, with their boxes. The type is the table's.
int32_t CountFinishedTasks(const Game& game, int32_t type);

}  // namespace VelmorGames::LocalServer
