#pragma once

#include <string>

namespace VelmorGames {

// Makes the game's classes known and opens the first scene, whose kernel does the rest. The platform runs
// already.
// With a level's number that is played at once, without login and server, again and again.
void StartGame(const std::string& level = {});
// After the platform has stopped: nothing of the game is left, and another one may start.
void EndGame();

}  // namespace VelmorGames
