#pragma once

#include "framework/PlatformNames.h"

// Numbers that several parts of a battle share.
namespace VelmorGames {

constexpr float SHARE = 0.0001f;  // tables hold shares, chances and strengths in 1/10000

constexpr Int2 ONE_CELL{1, 1};
constexpr Vec3 OFF_THE_FIELD{-1000, 0, 0};          // where heroes stand until they are put on
constexpr Vec3 UNDER_THE_FIELD{-100, -2000, -100};  // where traps and barriers do

constexpr int CAST_BY_HAND = 1;   // a skill's use mode
constexpr int EFFECT_LAYER = 20;  // of scene objects

}  // namespace VelmorGames
