#pragma once

namespace VelmorGames {

class GameContainer;

// Classes that templates name, and the stand-ins of what only battles show.
void RegisterBattleHud();
void RegisterBattleControllers(GameContainer& container);

}  // namespace VelmorGames
