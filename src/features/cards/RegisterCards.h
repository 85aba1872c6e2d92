#pragma once

namespace VelmorGames {

class GameContainer;

// The player's heroes: their bag, their pages, and how they grow.
void RegisterCards(GameContainer& container);

}  // namespace VelmorGames
