#pragma once

namespace VelmorGames {

class GameContainer;

// Who fights: seats, rules, and the way into the battle.
void RegisterLineup(GameContainer& container);

}  // namespace VelmorGames
