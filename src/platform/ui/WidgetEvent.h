#pragma once

#include <string>

#include "platform/template/EventValue.h"

namespace platform {

class SceneObject;

// What a template wrote to a widget's event: "OnFightClick", or "OnTab:3" for a fixed argument in place of
// the event's own value. Calls the nearest described handler of that name at or above `widget`; a name that
// nobody has is logged.
void CallTemplateHandler(SceneObject* widget, const std::string& call, const EventValue& value = {});

}  // namespace platform
