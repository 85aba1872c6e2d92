#pragma once

#include <cstdint>

#include "platform/math/Vec.h"
#include "platform/object/Ref.h"

namespace platform {

class Camera;
class SceneObject;

// What a finger or the mouse does, as handlers get it.
struct PointerEvent {
    Vec2 position;  // screen pixels from the bottom left
    Vec2 movement;  // since the last event of this pointer
    Vec2 pressedAt;
    int button = 0;  // 0 left, 1 right, 2 middle
    int finger = 0;
    float wheel = 0;                     // of IScroll
    platform::Camera* camera = nullptr;  // of the canvas that was hit, null for overlays
    SceneObject* pressed = nullptr;      // topmost object when it went down, null once it is gone
    SceneObject* target = nullptr;       // topmost object now
};

// A component that has one of these hears of pointers at its object and everything below, unless somebody
// nearer has it too. Order: down, up, click.
class IPointerDown {
public:
    virtual ~IPointerDown() = default;
    virtual void OnPointerDown(const PointerEvent& event) = 0;
};
class IPointerUp {
public:
    virtual ~IPointerUp() = default;
    virtual void OnPointerUp(const PointerEvent& event) = 0;
};
// Pressed and let go over the same handler, with no drag by another object between.
class IPointerClick {
public:
    virtual ~IPointerClick() = default;
    virtual void OnPointerClick(const PointerEvent& event) = 0;
};
// The pointer came to the object or something below it.
class IPointerEnter {
public:
    virtual ~IPointerEnter() = default;
    virtual void OnPointerEnter(const PointerEvent& event) = 0;
};
class IPointerExit {
public:
    virtual ~IPointerExit() = default;
    virtual void OnPointerExit(const PointerEvent& event) = 0;
};
// After 10 pixels. Always gets its end, also when input is lost or the object is deactivated.
class IBeginDrag {
public:
    virtual ~IBeginDrag() = default;
    virtual void OnBeginDrag(const PointerEvent& event) = 0;
};
class IDrag {
public:
    virtual ~IDrag() = default;
    virtual void OnDrag(const PointerEvent& event) = 0;
};
class IEndDrag {
public:
    virtual ~IEndDrag() = default;
    virtual void OnEndDrag(const PointerEvent& event) = 0;
};
// The mouse wheel.
class IScroll {
public:
    virtual ~IScroll() = default;
    virtual void OnScroll(const PointerEvent& event) = 0;
};
// Chosen by key, or by hand with SendPointer.
class ISubmit {
public:
    virtual ~ISubmit() = default;
    virtual void OnSubmit() = 0;
};

enum class PointerKind : uint8_t { Down, Up, Click, Enter, Exit, BeginDrag, Drag, EndDrag, Scroll, Submit };

// The nearest object at or above `object` with an active handler of that kind, or null.
SceneObject* NearestHandler(SceneObject* object, PointerKind kind);
// Hands the event to all handlers of that kind on the object itself. False when there is none.
bool SendPointer(SceneObject* object, PointerKind kind, const PointerEvent& event);

}  // namespace platform
