#pragma once

namespace VelmorGames {

class GameContainer;

// The ways to fight beside the campaign, and the chapters that bring supplies.
void RegisterChallenge(GameContainer& container);

}  // namespace VelmorGames
