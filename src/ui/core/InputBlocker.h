#pragma once

#include "framework/util/Holds.h"

namespace VelmorGames {

// Keeps the player's touches from the game for as long as it lives.
using InputBlock = Hold;

class InputBlocker : public Holds {
public:
    using Holds::Holds;
    InputBlock Block() { return Take(); }
};

}  // namespace VelmorGames
