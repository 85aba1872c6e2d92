#pragma once

#include <memory>
#include <string>

#include "framework/kernel/SystemContext.h"
#include "framework/util/URandom.h"

// Chance outside battles.
namespace VelmorGames::Utility {

std::shared_ptr<SystemContext>& GlobalContext();
URandom& GetRandom();
// A certain thing draws no number; `randNum` is 0 then.
bool CheckProbability(float probability, float& randNum);
// Letters and digits that nobody can guess.
std::string GenerateKey(int length);

}  // namespace VelmorGames::Utility
