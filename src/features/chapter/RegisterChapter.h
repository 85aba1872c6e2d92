#pragma once

namespace VelmorGames {

class GameContainer;

// The map, its stages and star chests.
void RegisterChapter(GameContainer& container);

}  // namespace VelmorGames
