#pragma once

#include "server/Game.h"

namespace VelmorGames::LocalServer {

// At its end. Chests that were won and not opened by then come by letter.
void CloseMaze(Game& game);
// The room that is fought on this stage, if the player may enter it now; else null.
Protocol::MazeDuplicateProto* FindMazeRoom(Game& game, int32_t stage);
void WinMazeRoom(Game& game, int32_t stage, int32_t stars, Changes& changes);

}  // namespace VelmorGames::LocalServer
