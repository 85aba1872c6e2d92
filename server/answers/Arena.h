#pragma once

#include <cstdint>

namespace VelmorGames::LocalServer {

class Game;

// What everybody begins a season with.
int32_t FirstArenaScore(const Game& game);
// Once a day, and at the end of each season, whoever fights in the arena gets a letter with their reward.
void RewardArenaRank(Game& game);

}  // namespace VelmorGames::LocalServer
