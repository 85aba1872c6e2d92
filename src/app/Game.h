#pragma once

#include <span>
#include <string>
#include <string_view>

namespace VelmorGames {

// Makes the game's classes known and opens the first scene, whose kernel does the rest. The platform runs
// already.
// With a level's number that is played at once, without login and server, again and again. With one of ExtraScenes()
// that scene is all there is.
void StartGame(const std::string& level = {}, const std::string& scene = {});
// Small games that no button leads to.
std::span<const std::string_view> ExtraScenes();
// After the platform has stopped: nothing of the game is left, and another one may start.
void EndGame();

}  // namespace VelmorGames
