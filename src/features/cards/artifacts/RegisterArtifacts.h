#pragma once

namespace VelmorGames {

class GameContainer;

// What heroes carry for luck.
void RegisterArtifacts(GameContainer& container);

}  // namespace VelmorGames
