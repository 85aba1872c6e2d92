#pragma once

namespace VelmorGames {

class GameContainer;

// What comes in while the player is away.
void RegisterIdle(GameContainer& container);

}  // namespace VelmorGames
