#pragma once

namespace VelmorGames {

class GameContainer;

// The arena's menus: ranking, rivals, records, rewards, and its ladder of places.
void RegisterPvp(GameContainer& container);

}  // namespace VelmorGames
