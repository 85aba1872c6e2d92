#pragma once

#include "framework/kernel/GameContainer.h"

namespace VelmorGames {

// Where the player is between battles.
void RegisterLobby();
void RegisterLobbyControllers(GameContainer& container);

}  // namespace VelmorGames
