#pragma once

namespace VelmorGames {

// The marble chain's classes, for its scenes and templates.
void RegisterMinigame();

}  // namespace VelmorGames
