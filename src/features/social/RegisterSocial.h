#pragma once

#include "framework/kernel/GameContainer.h"

namespace VelmorGames {

// Friends, chat, borrowed heroes, and what players see of one another.
void RegisterSocial(GameContainer& container);

}  // namespace VelmorGames
