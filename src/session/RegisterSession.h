#pragma once

namespace VelmorGames {

// The session's services: login and connection, pushes, red dots.
void RegisterSession();

}  // namespace VelmorGames
