#pragma once

#include <functional>

#include "platform/app/Platform.h"
#include "platform/object/Ref.h"

// For the layer's own modules that talk to the outside world.
namespace platform::detail {

// Runs `work` with the posted work of a later frame than the present one: never in the frame
// that asked for it, in order. From any thread, with an owner made on the main thread.
void PostToLaterFrame(const Owner& owner, std::function<void()> work);

// Called by Platform::Start and Stop. Makes the outside world's modules begin afresh with these devices.
void StartOutside(const Services& services);
void StopOutside();

}  // namespace platform::detail
