#pragma once

#include "platform/ui/Graphic.h"

namespace platform {

// Draws nothing and takes touches.
class TouchArea : public Graphic {};

}  // namespace platform
