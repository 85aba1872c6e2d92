#pragma once

#include <cstdint>

namespace VelmorGames::LocalServer {

class Game;

// New tasks on the board, in place of those that nobody has begun.
void BeginBountyDay(Game& game);
int32_t CountFinishedBounties(const Game& game, bool isTeam);

// Spending and gaining items scores for the clubs.
enum class ClubRule : int32_t { Spent = 1, Gained = 2 };
void ScoreForClubs(Game& game, ClubRule rule, int32_t item, int64_t count);

}  // namespace VelmorGames::LocalServer
