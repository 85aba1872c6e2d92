#pragma once

namespace VelmorGames {

class GameContainer;

// Levels without an end, and what their records bring.
void RegisterSurvival(GameContainer& container);

}  // namespace VelmorGames
