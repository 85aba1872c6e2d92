#pragma once

#include "framework/kernel/GameContainer.h"

namespace VelmorGames {

// The ways in and out of the game and its first screen.
void RegisterLobby();
void RegisterLobbyControllers(GameContainer& container);

}  // namespace VelmorGames
