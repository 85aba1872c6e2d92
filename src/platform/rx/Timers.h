#pragma once

#include <functional>

#include "platform/object/Ref.h"
#include "platform/rx/Subscription.h"

// Work for later, dropped when its owner is gone. Nothing here runs inside the call.
namespace platform {

enum class TimerClock { Unscaled, Scaled };

// n frames later, with the timers; 0 is the next time that timers run.
Subscription AfterFrames(const Owner& owner, int frames, std::function<void()> work);
// With the n-th fixed step from now.
Subscription AfterFixedSteps(const Owner& owner, int steps, std::function<void()> work);
Subscription After(const Owner& owner, float seconds, std::function<void()> work,
                   TimerClock clock = TimerClock::Unscaled);
// At most once a frame; the first time after `seconds`.
Subscription Every(const Owner& owner, float seconds, std::function<void()> work,
                   TimerClock clock = TimerClock::Unscaled);
// In the next phase for posted work, in order. From any thread, with an owner made on the main thread.
void Post(const Owner& owner, std::function<void()> work);

}  // namespace platform
