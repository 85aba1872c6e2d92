#pragma once

#include <cstdint>
#include <vector>

#include "server/PlayerState.h"

namespace VelmorGames::LocalServer {

class Game;

// What heroes of that level wear, and with it everybody who isn't the player's.
std::vector<int32_t> UsualGear(const Game& game, const Hero& hero);

int32_t PowerOf(const Game& game, const Hero& hero);
// Of the six strongest heroes.
int32_t PowerOf(const Game& game);

}  // namespace VelmorGames::LocalServer
