#pragma once

namespace VelmorGames {

// Makes known by name what the tables name: actors, abilities, statuses, effects. Once, at start-up.
void RegisterBattle();

}  // namespace VelmorGames
