#pragma once

#include "framework/kernel/GameContainer.h"

namespace VelmorGames {

// The services and views that all screens share, for templates. With each start of the platform.
void RegisterScreenFramework();
// The controllers of screens and popups as such, before those of the features.
void RegisterScreenControllers(GameContainer& container);

}  // namespace VelmorGames
