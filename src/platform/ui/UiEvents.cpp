/*
 * Holds the single signal that carries named widget events, built at its first use.
 */
#include "platform/ui/UiEvents.h"

namespace platform {

Signal<const std::string&, SceneObject*>& UiEvents::Sent() {
    static Signal<const std::string&, SceneObject*> sent;
    return sent;
}

}  // namespace platform
