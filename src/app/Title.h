#pragma once

namespace platform {
class Renderer;
}

namespace VelmorGames {

// What a player sees on the way into the game: its name among its heroes' signs.
void PaintTitle(platform::Renderer& renderer);

}  // namespace VelmorGames
