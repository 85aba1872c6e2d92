#pragma once

#include <functional>

namespace platform {

// The phases of a frame, in order.
enum class Phase {
    Input,
    FixedSteps,
    FirstRun,
    Updates,
    Routines,
    Timers,
    Posted,
    Motion,
    LateUpdates,
    Layout,
    Render,
    EndOfFrame,
    Destruction,
};

// For the layer's own modules: work that belongs to a phase and runs after the
// components' hooks of that phase, in order of addition, until the platform stops.
class Frame {
public:
    static void AddStep(Phase phase, std::function<void()> step);
    static Phase Current();
    static bool IsInside();  // false between frames
};

}  // namespace platform
