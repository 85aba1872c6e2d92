#pragma once

namespace VelmorGames {

void RegisterAbilities();

}  // namespace VelmorGames
