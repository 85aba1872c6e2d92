#pragma once

namespace VelmorGames {

// The shared lists and widgets, for templates. With each start of the platform.
void RegisterWidgets();

}  // namespace VelmorGames
