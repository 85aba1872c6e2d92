#pragma once

namespace VelmorGames {

class GameContainer;

// The services that stand below the kernel: stories and guides.
void RegisterTutorialServices();
void RegisterTutorial(GameContainer& container);

}  // namespace VelmorGames
