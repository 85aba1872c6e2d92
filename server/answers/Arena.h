#pragma once

#include <cstdint>
#include <string>

#include "protocol/arena.h"

namespace VelmorGames::LocalServer {

class Game;

// The arena's season lasts some weeks.
int64_t SeasonEnd(const Game& game);
// What everybody begins a season with.
int32_t FirstArenaScore(const Game& game);
// Each day somebody of about the same score fights the lineup that the player has left for the defence, if the player
// fights, too.
void AttackDefenders(Game& game);
// Once a day, and at the end of each season, whoever fights in the arena gets a letter with their reward.
void RewardArenaRank(Game& game);

// Battles can be watched again, the last of them.
void KeepReport(Game& game, const std::string& token, Protocol::S2CBattleReportAck report);

}  // namespace VelmorGames::LocalServer
