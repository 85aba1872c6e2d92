#pragma once

namespace VelmorGames {

class GameContainer;

// All screens, popups and components of the features. A new feature adds its call in the source.
void RegisterFeatures(GameContainer& container);

}  // namespace VelmorGames
