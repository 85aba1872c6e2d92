#pragma once

namespace VelmorGames {

// The rules for minors, a service that stands below the kernel, and the popup that asks who is playing.
void RegisterPlayTime();

}  // namespace VelmorGames
