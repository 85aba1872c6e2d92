#pragma once

#include <string_view>

namespace VelmorGames {

// Whether a task's table row may name this place. Most are screens.
bool IsTaskJump(std::string_view name);

}  // namespace VelmorGames
