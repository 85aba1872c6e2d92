#pragma once

namespace VelmorGames {

class GameContainer;

// Calling heroes, what the player has gained, and the mind link.
void RegisterDraws(GameContainer& container);

}  // namespace VelmorGames
