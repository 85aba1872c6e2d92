#pragma once

namespace VelmorGames {

class GameContainer;

// The bag, and popups about things.
void RegisterItems(GameContainer& container);

}  // namespace VelmorGames
