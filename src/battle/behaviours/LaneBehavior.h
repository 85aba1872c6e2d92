#pragma once

#include <deque>

#include "battle/behaviours/ActorBehavior.h"

namespace VelmorGames {

// Of those that a wave sends along a lane. The level's commands for them wait until they are due on their own clock,
// which begins with the behaviour, and until what is going on has ended.
class LaneBehavior : public ActorBehavior {
public:
    using ActorBehavior::ActorBehavior;

    void Reset() override;
    // `time` in ms. Commands for the same time keep their order.
    void AddCommand(int time, ActorCommandPtr command);

protected:
    // On each tick, after the behaviour's own step. At most one command becomes due.
    void StepCommands(int delta);

    int m_standLeft = 0;  // ms for which it doesn't walk

private:
    int m_delayTimer = 0;
    std::deque<DelayCommand> m_delayCommands;  // by time
};

}  // namespace VelmorGames
