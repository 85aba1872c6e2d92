#pragma once

#include <string_view>

#include "framework/PlatformNames.h"

namespace platform {
class ScrollView;
}

namespace VelmorGames {

// Showing, hiding and arranging objects. What isn't there is passed over.
struct GameObjectX {
    static void SetVisibility(SceneObject* object, bool isVisible) {
        if (object) object->SetActive(isVisible);
    }
    static void SetVisibility(const Component* component, bool isVisible) {
        if (component) component->Object()->SetActive(isVisible);
    }
    static void SetParentVisibility(const SceneObject* object, bool isVisible) {
        if (object) SetVisibility(object->Parent(), isVisible);
    }
    static void SetParentVisibility(const Component* component, bool isVisible) {
        if (component) SetParentVisibility(component->Object(), isVisible);
    }
    static void SetActiveVirtual(SceneObject* object, bool isShow) { object->SetActive(isShow); }

    // With all below it, but without children whose name begins with `ignoreChild` and what is below those.
    static void SetLayer(SceneObject* object, int layer, std::string_view ignoreChild = {});
    // An empty object; `layer` is 0 to 31, or -1 for the parent's.
    static SceneObject* AddChild(SceneObject* parent, int layer = -1);
    // Keeps its local place under the new parent.
    static void SetParentSafe(SceneObject* object, SceneObject* parent) {
        object->SetParent(parent, Keep::Local);
    }

    // The scroll position, 0 to 1, that brings the child of this index to the start of the view.
    static float GetScrollViewNormalizedPosition(const ScrollView& scrollRect, int currentChildIndex,
                                                 bool inverse, float pixelOffset = 0);
    // Stretches a background over what a tall screen has beyond the canvas's safe height.
    static void FillRect2Screen(UiRect* rect);
};

}  // namespace VelmorGames
