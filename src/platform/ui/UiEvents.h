#pragma once

#include <string>

#include "platform/rx/Signal.h"

namespace platform {

class SceneObject;

// Named events that templates let widgets send, for whoever isn't above them.
class UiEvents {
public:
    static Signal<const std::string&, SceneObject*>& Sent();
    static void Send(const std::string& name, SceneObject* sender) { Sent().Raise(name, sender); }
};

}  // namespace platform
