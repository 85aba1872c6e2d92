#pragma once

namespace VelmorGames {

// From the first picture to the lobby's loading.
void RegisterStart();

}  // namespace VelmorGames
