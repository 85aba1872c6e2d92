#pragma once

#include <functional>

#include "platform/object/Ref.h"

// For the layer's own modules that talk to the outside world.
namespace platform::detail {

// Runs `work` with the posted work of a later frame than the present one: never in the frame
// that asked for it, in order. From any thread, with an owner made on the main thread.
void PostToLaterFrame(const Owner& owner, std::function<void()> work);

// With the platform's start and stop: the modules that talk to the outside world begin afresh
// with the devices of Platform::Outside(), and let go of them.
void StartOutside();
void StopOutside();

}  // namespace platform::detail
