#include "platform/input/Pointer.h"

#include <vector>

#include "platform/object/Runtime.h"

namespace platform {

namespace {

enum class Reach { ActiveOnes, All };  // the end of a drag arrives at what was switched off meanwhile

template <class T, class F>
bool Tell(SceneObject* object, const char* name, F&& call, Reach reach = Reach::ActiveOnes) {
    const std::vector<Component*> components = object->Components();
    bool hasHandler = false;
    for (Component* component : components) {
        if (component->IsDestroyed() || (reach == Reach::ActiveOnes && !component->IsActiveAndEnabled()))
            continue;
        if (T* const handler = dynamic_cast<T*>(component)) {
            hasHandler = true;
            detail::Runtime::Get().CallHook(component, name, [&] { call(*handler); });
        }
    }
    return hasHandler;
}

bool IsHandler(Component* component, PointerKind kind) {
    switch (kind) {
        case PointerKind::Down:
            return dynamic_cast<IPointerDown*>(component);
        case PointerKind::Up:
            return dynamic_cast<IPointerUp*>(component);
        case PointerKind::Click:
            return dynamic_cast<IPointerClick*>(component);
        case PointerKind::Enter:
            return dynamic_cast<IPointerEnter*>(component);
        case PointerKind::Exit:
            return dynamic_cast<IPointerExit*>(component);
        case PointerKind::BeginDrag:
            return dynamic_cast<IBeginDrag*>(component);
        case PointerKind::Drag:
            return dynamic_cast<IDrag*>(component);
        case PointerKind::EndDrag:
            return dynamic_cast<IEndDrag*>(component);
        case PointerKind::Scroll:
            return dynamic_cast<IScroll*>(component);
        case PointerKind::Submit:
            return dynamic_cast<ISubmit*>(component);
    }
    return false;
}

}  // namespace

SceneObject* NearestHandler(SceneObject* object, PointerKind kind) {
    for (; object; object = object->Parent()) {
        for (Component* component : object->Components()) {
            if (component->IsActiveAndEnabled() && IsHandler(component, kind)) return object;
        }
    }
    return nullptr;
}

bool SendPointer(SceneObject* object, PointerKind kind, const PointerEvent& event) {
    if (!object || object->IsDestroyed()) return false;
    switch (kind) {
        case PointerKind::Down:
            return Tell<IPointerDown>(object, "OnPointerDown", [&](auto& h) { h.OnPointerDown(event); });
        case PointerKind::Up:
            return Tell<IPointerUp>(object, "OnPointerUp", [&](auto& h) { h.OnPointerUp(event); });
        case PointerKind::Click:
            return Tell<IPointerClick>(object, "OnPointerClick", [&](auto& h) { h.OnPointerClick(event); });
        case PointerKind::Enter:
            return Tell<IPointerEnter>(object, "OnPointerEnter", [&](auto& h) { h.OnPointerEnter(event); });
        case PointerKind::Exit:
            return Tell<IPointerExit>(object, "OnPointerExit", [&](auto& h) { h.OnPointerExit(event); });
        case PointerKind::BeginDrag:
            return Tell<IBeginDrag>(object, "OnBeginDrag", [&](auto& h) { h.OnBeginDrag(event); });
        case PointerKind::Drag:
            return Tell<IDrag>(object, "OnDrag", [&](auto& h) { h.OnDrag(event); });
        case PointerKind::EndDrag:
            return Tell<IEndDrag>(
                object, "OnEndDrag", [&](auto& h) { h.OnEndDrag(event); }, Reach::All);
        case PointerKind::Scroll:
            return Tell<IScroll>(object, "OnScroll", [&](auto& h) { h.OnScroll(event); });
        case PointerKind::Submit:
            return Tell<ISubmit>(object, "OnSubmit", [](auto& h) { h.OnSubmit(); });
    }
    return false;
}

}  // namespace platform
