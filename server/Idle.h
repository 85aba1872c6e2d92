#pragma once

#include "server/Game.h"

namespace VelmorGames::LocalServer {

// What comes in while the player is away, by the last stage won.

// So much of one item comes in within this time; 0 for an item that doesn't.
int64_t IdleAmount(const Game& game, int32_t item, int64_t ms);
// Everything that comes in within this time after `start`; the same each time it is asked.
std::vector<Protocol::ThingProto> IdleRewards(const Game& game, int64_t start, int64_t ms);

}  // namespace VelmorGames::LocalServer
