#pragma once

namespace VelmorGames {

class GameContainer;

// Everybody who can join.
void RegisterAlbum(GameContainer& container);

}  // namespace VelmorGames
