#pragma once

namespace VelmorGames {

class GameContainer;

// The maze and its popups.
void RegisterMaze(GameContainer& container);

}  // namespace VelmorGames
