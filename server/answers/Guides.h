#pragma once

#include <cstdint>
#include <vector>

namespace VelmorGames::LocalServer {

class Game;

// The guide groups that the player may go through.
std::vector<int32_t> OpenGuides(const Game& game);

}  // namespace VelmorGames::LocalServer
