#pragma once

namespace VelmorGames {

class GameContainer;

// Tasks, events and the first week.
void RegisterTasks(GameContainer& container);

}  // namespace VelmorGames
