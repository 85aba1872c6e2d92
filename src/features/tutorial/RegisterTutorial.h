#pragma once

namespace VelmorGames {

class GameContainer;

// The services that stand below the kernel: stories, guides, and the rules for minors.
void RegisterTutorialServices();
void RegisterTutorial(GameContainer& container);

}  // namespace VelmorGames
