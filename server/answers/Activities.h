#pragma once

#include <cstdint>
#include <vector>

#include "protocol/account.h"

namespace VelmorGames::LocalServer {

class Game;

// Those that the player can take part in by now.
std::vector<Protocol::EventProto::OpenInfoProto> OpenEvents(const Game& game);
// Rewards of events that have ended, for those who had earned and not collected them, come by letter.
void EndEvents(Game& game);
// How many of an event's rewards wait.
int32_t CountEventRewards(const Game& game, int32_t event);

}  // namespace VelmorGames::LocalServer
