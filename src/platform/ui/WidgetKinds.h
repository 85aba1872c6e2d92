#pragma once

#include <cstdint>

#include "platform/object/SceneObject.h"

// What canvases and layouts look for on every object: found out once for each class.
namespace platform::detail {

enum WidgetKind : uint8_t {
    WIDGET_MET = 1,
    WIDGET_GRAPHIC = 2,
    WIDGET_MASK = 4,
    WIDGET_GROUP = 8,
    WIDGET_CANVAS = 16,
    WIDGET_SPARKS = 32,
    WIDGET_LAYOUT = 64,
    WIDGET_TOUCHED = 128,
};

uint8_t LearnWidgetKinds(const Component& component);

inline uint8_t WidgetKindsOf(const Component& component) {
    const uint8_t known = component.Type().m_uiKinds;
    return known ? known : LearnWidgetKinds(component);
}

// The first component of that kind on the object, or null. T is the kind's class.
template <class T>
T* FindWidget(const SceneObject* object, WidgetKind kind) {
    for (Component* component : object->Components()) {
        if (WidgetKindsOf(*component) & kind) return static_cast<T*>(component);
    }
    return nullptr;
}

}  // namespace platform::detail
