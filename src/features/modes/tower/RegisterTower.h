#pragma once

namespace VelmorGames {

class GameContainer;

// A climb, floor by floor.
void RegisterTower(GameContainer& container);

}  // namespace VelmorGames
