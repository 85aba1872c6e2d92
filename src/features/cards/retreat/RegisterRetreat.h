#pragma once

namespace VelmorGames {

class GameContainer;

// The gate, where heroes go back or leave.
void RegisterRetreat(GameContainer& container);

}  // namespace VelmorGames
