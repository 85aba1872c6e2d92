/*
 * Finds the components that hear a pointer event and calls them. A table ties each kind to a hook
 * name and to one function that both tests a component and calls it, so searching and sending use
 * the same test. NearestHandler climbs through the parents to pick an object; SendPointer serves
 * just the object it is given, so a caller that wants the climb uses the first to choose the
 * target of the second.
 */
#include "platform/input/Pointer.h"

#include <algorithm>
#include <type_traits>
#include <vector>

#include "platform/object/Runtime.h"

namespace platform {

namespace {

struct HandlerType {
    PointerKind m_kind;
    const char* m_name;
    bool (*m_call)(Component& component, const PointerEvent* event);  // without an event it only looks
};

template <class T, auto METHOD>
bool Call(Component& component, const PointerEvent* event) {
    T* const handler = dynamic_cast<T*>(&component);
    if (!handler || !event) return handler != nullptr;
    // Settled while compiling: OnSubmit takes no event, the others do.
    if constexpr (std::is_invocable_v<decltype(METHOD), T&, const PointerEvent&>) {
        (handler->*METHOD)(*event);
    } else {
        (handler->*METHOD)();
    }
    return true;
}

// Each PointerKind needs a row, since TypeOf dereferences what it finds without testing for the
// end.
constexpr HandlerType TYPES[] = {
    {PointerKind::Down, "OnPointerDown", Call<IPointerDown, &IPointerDown::OnPointerDown>},
    {PointerKind::Up, "OnPointerUp", Call<IPointerUp, &IPointerUp::OnPointerUp>},
    {PointerKind::Click, "OnPointerClick", Call<IPointerClick, &IPointerClick::OnPointerClick>},
    {PointerKind::Enter, "OnPointerEnter", Call<IPointerEnter, &IPointerEnter::OnPointerEnter>},
    {PointerKind::Exit, "OnPointerExit", Call<IPointerExit, &IPointerExit::OnPointerExit>},
    {PointerKind::BeginDrag, "OnBeginDrag", Call<IBeginDrag, &IBeginDrag::OnBeginDrag>},
    {PointerKind::Drag, "OnDrag", Call<IDrag, &IDrag::OnDrag>},
    {PointerKind::EndDrag, "OnEndDrag", Call<IEndDrag, &IEndDrag::OnEndDrag>},
    {PointerKind::Scroll, "OnScroll", Call<IScroll, &IScroll::OnScroll>},
    {PointerKind::Submit, "OnSubmit", Call<ISubmit, &ISubmit::OnSubmit>},
};

const HandlerType& TypeOf(PointerKind kind) {
    return *std::find_if(std::begin(TYPES), std::end(TYPES),
                         [&](const HandlerType& type) { return type.m_kind == kind; });
}

}  // namespace

SceneObject* NearestHandler(SceneObject* object, PointerKind kind) {
    const HandlerType& type = TypeOf(kind);
    for (; object; object = object->Parent()) {
        for (Component* component : object->Components()) {
            // Components that are switched off are passed over, so a parent may hear instead.
            if (component->IsActiveAndEnabled() && type.m_call(*component, nullptr)) return object;
        }
    }
    return nullptr;
}

bool SendPointer(SceneObject* object, PointerKind kind, const PointerEvent& event) {
    if (!object || object->IsDestroyed()) return false;
    const HandlerType& type = TypeOf(kind);
    // A copy, as handlers may add or remove components during the loop.
    const std::vector<Component*> components = object->Components();
    bool hasHandler = false;
    for (Component* component : components) {
        // The end of a drag arrives at what was switched off meanwhile, too.
        const bool canHear = kind == PointerKind::EndDrag || component->IsActiveAndEnabled();
        // Asked anew for each component, because an earlier handler may have destroyed it or
        // switched it off.
        if (component->IsDestroyed() || !canHear || !type.m_call(*component, nullptr)) continue;
        hasHandler = true;
        detail::Runtime::Get().CallHook(component, type.m_name, [&] { type.m_call(*component, &event); });
    }
    return hasHandler;
}

}  // namespace platform
