#pragma once

namespace VelmorGames {

class GameContainer;

// What is for sale, for money and for nothing.
void RegisterShop(GameContainer& container);

}  // namespace VelmorGames
