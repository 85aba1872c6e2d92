#pragma once

namespace VelmorGames {

class GameContainer;

// The teams that the player saves, and the small lineup for places in the arena.
void RegisterFormation(GameContainer& container);

}  // namespace VelmorGames
