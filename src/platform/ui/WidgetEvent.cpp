/*
 * Splits a template's call into handler name and argument and passes them up from the widget.
 */
#include "platform/ui/WidgetEvent.h"

#include "platform/log/Log.h"
#include "platform/object/SceneObject.h"
#include "platform/template/Description.h"

namespace platform {

void CallTemplateHandler(SceneObject* widget, const std::string& call, const EventValue& value) {
    if (call.empty()) return;
    const size_t colon = call.find(':');
    const std::string name = call.substr(0, colon);
    // The first colon splits: "OnTab:3" calls OnTab with the text "3".
    const EventValue argument = colon == std::string::npos ? value : EventValue(call.substr(colon + 1));
    if (CallNearestHandler(widget, name, argument)) return;
    // Warned of once for each name, however often the event comes.
    if (Log::IsFirst("handler " + name)) Log::Warning("Nobody has the handler " + name, widget);
}

}  // namespace platform
