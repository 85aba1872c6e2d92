#pragma once

#include "platform/object/Component.h"

namespace platform {

// Nothing below its object is drawn or touched outside of its rectangle.
class Mask : public Component {
public:
    void OnEnabled() override;
    void OnDisabled() override;
};

}  // namespace platform
