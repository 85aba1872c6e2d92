#pragma once

namespace VelmorGames {

class GameContainer;

// The bounty board, heroes who help friends, bonds between heroes, and what the clubs' passes bring.
void RegisterBounty(GameContainer& container);

}  // namespace VelmorGames
