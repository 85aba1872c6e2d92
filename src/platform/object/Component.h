#pragma once

#include <cstdint>
#include <memory>
#include <type_traits>

#include "platform/object/Ref.h"
#include "platform/rx/Subscription.h"

namespace platform {

class Component;
class Description;
class Routine;
class RoutineHandle;
class SceneObject;
struct KeyEvent;

namespace detail {
class Runtime;

enum Hook : uint16_t {
    HOOK_STARTED = 1,
    HOOK_UPDATE = 2,
    HOOK_LATE_UPDATE = 4,
    HOOK_FIXED_STEP = 8,
    HOOK_APPLICATION_PAUSE = 16,
    HOOK_APPLICATION_QUIT = 32,
    HOOK_KEY = 64,
};

// What the layer knows about a class of components, once for each class.
struct ComponentType {
    Component* (*m_create)();  // null for a class that can't be made by itself
    uint16_t m_hooks;
    const char* m_name;             // as registered with Classes::Add, else empty
    mutable uint8_t m_uiKinds = 0;  // what canvases found the class to be; 0 before they met one
};

template <class T>
ComponentType& TypeOf();
// As registered, "" otherwise.
const char* ClassName(const Component& component);
}  // namespace detail

// Behaviour of a scene object. Made with SceneObject::Add or by a template, owned by
// its object. Override only the hooks you need, and keep them public: the others cost
// nothing in a frame.
class Component : public Trackable {
public:
    Component() = default;
    ~Component() override;

    SceneObject* Object() const { return m_object; }

    // The component's own flag; it works only while its object is active too.
    bool Enabled() const { return m_isEnabled; }
    void SetEnabled(bool isEnabled);
    bool IsActiveAndEnabled() const { return m_isOn && !IsDestroyed(); }

    // Ends with the component, after OnDestroyed.
    platform::Disposer& Disposer();

    // Runs the routine's first step at once. Refused, with an error line, on an inactive object.
    RoutineHandle Start(Routine routine);
    void StopRoutines();

    // Goes by itself; its object stays.
    void Destroy();

    const detail::ComponentType& Type() const { return *m_type; }

    // Parts, fields and handlers, for templates and copies.
    virtual void Describe(Description&) {}

    // Inside the creating call, active or not, once the whole copy stands under its
    // parent with fields and links filled; parents first.
    virtual void OnCreated() {}
    // Inside the call that changes the state.
    virtual void OnEnabled() {}
    virtual void OnDisabled() {}
    // Once, in the first frame that finds it active. No update or fixed step before it.
    virtual void OnStarted() {}
    virtual void OnUpdate() {}
    virtual void OnLateUpdate() {}
    virtual void OnFixedStep() {}
    virtual void OnDestroyed() {}
    virtual void OnApplicationPause(bool /*isPaused*/) {}
    virtual void OnApplicationQuit() {}
    virtual void OnKey(const KeyEvent&) {}

private:
    friend class SceneObject;
    friend class Classes;
    friend class Cloner;
    friend class detail::Runtime;

    SceneObject* m_object = nullptr;
    const detail::ComponentType* m_type = nullptr;
    std::unique_ptr<platform::Disposer> m_disposer;
    bool m_isEnabled = true;
    bool m_isOn = false;       // OnEnabled was called last
    bool m_isCreated = false;  // OnCreated was called
    bool m_isStarted = false;
    bool m_awaitsStart = false;
    bool m_hasRoutines = false;
    bool m_hasEnded = false;  // OnDestroyed was called
};

namespace detail {

// A class that overrides a hook has it as a member of its own (or of a base between). One that
// merely uses the name for something with other parameters doesn't.
template <class Own, class Inherited>
inline constexpr bool IS_OVERRIDE = false;
template <class C, class D, class R, class... A>
inline constexpr bool IS_OVERRIDE<R (C::*)(A...), R (D::*)(A...)> = !std::is_same_v<C, D>;

template <class T>
constexpr uint16_t HooksOf() {
    const auto isOwn = [](auto own, auto inherited) {
        return IS_OVERRIDE<decltype(own), decltype(inherited)>;
    };
    return static_cast<uint16_t>(
        (isOwn(&T::OnStarted, &Component::OnStarted) ? HOOK_STARTED : 0) |
        (isOwn(&T::OnUpdate, &Component::OnUpdate) ? HOOK_UPDATE : 0) |
        (isOwn(&T::OnLateUpdate, &Component::OnLateUpdate) ? HOOK_LATE_UPDATE : 0) |
        (isOwn(&T::OnFixedStep, &Component::OnFixedStep) ? HOOK_FIXED_STEP : 0) |
        (isOwn(&T::OnApplicationPause, &Component::OnApplicationPause) ? HOOK_APPLICATION_PAUSE : 0) |
        (isOwn(&T::OnApplicationQuit, &Component::OnApplicationQuit) ? HOOK_APPLICATION_QUIT : 0) |
        (isOwn(&T::OnKey, &Component::OnKey) ? HOOK_KEY : 0));
}

template <class T>
ComponentType& TypeOf() {
    static ComponentType type = [] {
        Component* (*create)() = nullptr;
        if constexpr (std::is_default_constructible_v<T>)
            create = [] { return static_cast<Component*>(new T); };
        return ComponentType{create, HooksOf<T>(), ""};
    }();
    return type;
}

}  // namespace detail
}  // namespace platform
