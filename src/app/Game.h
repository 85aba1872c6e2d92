#pragma once

namespace VelmorGames {

// Makes the game's classes known and opens the first scene, whose kernel does the rest. The platform runs
// already.
void StartGame();
// After the platform has stopped: nothing of the game is left, and another one may start.
void EndGame();

}  // namespace VelmorGames
