#pragma once

#include <functional>
#include <string_view>

#include "ui/core/UIScreenViewModel.h"

namespace VelmorGames {

// Whether a task's table row may name this place. Most are screens.
bool IsTaskJump(std::string_view name);

// What is set on the screen of such a place before it opens, for screens of the folders above this one.
void PrepareTaskJump(std::string_view name, std::function<void(UIScreenViewModel&)> prepare);

}  // namespace VelmorGames
