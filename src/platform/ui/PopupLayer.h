#pragma once

#include <memory>
#include <string>

#include "platform/object/SceneObject.h"

namespace platform {

// Popups above everything else, on the canvas "PopupCanvas", which is made when first needed and stays when
// scenes go.
class PopupLayer {
public:
    // A copy of the popup frame under that name, on top of the others, with a ViewMotion that it gets when
    // the template has none. Still hidden: call Show on it. It is destroyed after its HideFinished.
    static SceneObject* Create(std::string name, SceneObject* frame);
    static SceneObject* Create(std::string name, const std::shared_ptr<SceneObject>& frame) {
        return Create(std::move(name), frame.get());
    }

    // Deactivates and reactivates the canvas; the popups stay open and get OnDisabled and OnEnabled.
    static void SetVisible(bool isVisible);
    static bool IsVisible();

    static SceneObject* Canvas();
};

}  // namespace platform
