#pragma once

namespace VelmorGames {

class GameContainer;

// What heroes wear, and the forge.
void RegisterGear(GameContainer& container);

}  // namespace VelmorGames
