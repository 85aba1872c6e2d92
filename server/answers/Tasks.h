#pragma once

#include <cstdint>
#include <vector>

#include "protocol/draws_tasks.h"

namespace VelmorGames::LocalServer {

class Game;

// How many rewards of these tasks wait, with their boxes. The type is the table's.
int32_t CountFinishedTasks(const Game& game, int32_t type);
// What tasks had earned and nobody collected in time comes by letter.
void EndTasks(Game& game, bool isDayOver, bool isWeekOver);
void EndFirstWeek(Game& game);
// How far the player is with those whose reward hasn't been fetched.
std::vector<Protocol::TaskItemProto> TasksUnderWay(const Game& game, int32_t type);

}  // namespace VelmorGames::LocalServer
