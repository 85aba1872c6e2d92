#pragma once

#include <cstdint>

namespace VelmorGames::LocalServer {

class Game;

// Whether the village has opened them by now.
bool AreBountiesOpen(const Game& game);
// New tasks on the board, in place of those that nobody has begun.
void BeginBountyDay(Game& game);
int32_t CountFinishedBounties(const Game& game, bool isTeam);

// Where the last one is over. What was reached and not collected comes by letter.
void BeginClubSeasons(Game& game);
// The gifts that wait on a club's way. 0 for events that are no clubs, and while the player is too young for them.
int32_t CountClubRewards(const Game& game, int32_t event);
// For the present season, which may begin with this.
void GiveClubPass(Game& game, int32_t event);
// Spending and gaining items scores for the clubs.
enum class ClubRule : int32_t { Spent = 1, Gained = 2 };
void ScoreForClubs(Game& game, ClubRule rule, int32_t item, int64_t count);

}  // namespace VelmorGames::LocalServer
