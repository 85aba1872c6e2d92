#pragma once

namespace platform {
class Renderer;
}

namespace VelmorGames {

// What a player sees until the first mode runs: the game's name among its heroes' signs.
void PaintTitle(platform::Renderer& renderer);

}  // namespace VelmorGames
