#pragma once

#include <concepts>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <type_traits>

namespace platform {

class Trackable;

namespace detail {
// One number for each place in the table of living objects: even while the object
// lives, odd once it is destroyed, the next even number when its memory is gone.
extern const uint32_t* g_generations;

struct Place {
    uint32_t m_index = 0;  // 0 is nobody's
    uint32_t m_generation = 0;

    bool IsAlive() const { return g_generations[m_index] == m_generation; }
    bool IsInMemory() const { return g_generations[m_index] - m_generation <= 1; }
};

// Whatever runs the callback logs it, and the game goes on.
[[noreturn]] void ThrowEmpty(const char* mistake);
}  // namespace detail

// What references can point to: scene objects and components. Main thread only.
class Trackable {
public:
    Trackable(const Trackable&) = delete;
    Trackable& operator=(const Trackable&) = delete;
    virtual ~Trackable();

    // True from the call of Destroy on, while the memory still waits for the end of the frame.
    bool IsDestroyed() const { return (detail::g_generations[m_place] & 1) != 0; }
    detail::Place Place() const { return {m_place, detail::g_generations[m_place] & ~1u}; }

protected:
    Trackable();
    void MarkDestroyed();

private:
    uint32_t m_place;
};

// Weak reference for everybody who doesn't own the target: reads as empty from the
// moment the target is destroyed. `T` may be an interface that a component has.
template <class T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    template <class U>
        requires std::convertible_to<U*, T*>
    Ref(U* target) : m_target(target) {
        if (!target) return;
        if constexpr (std::is_base_of_v<Trackable, U>) {
            m_place = target->Place();
        } else {
            m_place = dynamic_cast<const Trackable*>(target)->Place();
        }
    }
    template <class U>
        requires std::convertible_to<U*, T*>
    Ref(const Ref<U>& other) : m_target(other.m_target), m_place(other.m_place) {}

    explicit operator bool() const { return m_target && m_place.IsAlive(); }
    T* Get() const { return *this ? m_target : nullptr; }
    T* operator->() const {
        if (!*this) detail::ThrowEmpty("look whether a reference's target is still there before using it");
        return m_target;
    }
    T& operator*() const { return *operator->(); }
    bool operator==(const Ref& other) const { return Get() == other.Get(); }
    bool operator==(const T* other) const { return Get() == other; }

private:
    template <class>
    friend class Ref;

    T* m_target = nullptr;
    detail::Place m_place;
};

// A component's own reference to an object or component of its template. Stays
// usable until the target's memory is freed, so also in OnDestroyed.
template <class T>
class Link {
public:
    Link() = default;
    Link(T* target) { Set(target); }
    void Set(T* target) {
        m_target = target;
        m_place = target ? target->Place() : detail::Place{};
    }

    explicit operator bool() const { return m_target && m_place.IsInMemory(); }
    T* Get() const { return *this ? m_target : nullptr; }
    T* operator->() const {
        if (!*this) detail::ThrowEmpty("a link that may be empty must be tested before it is used");
        return m_target;
    }
    T& operator*() const { return *operator->(); }
    operator T*() const { return Get(); }

private:
    T* m_target = nullptr;
    detail::Place m_place;
};

// Whose work it is: late work is dropped once its owner is gone. Make it on the main
// thread; copies may travel to others, where only the main thread asks IsGone.
class Owner {
public:
    Owner(const Trackable* owner) : m_kind(Kind::Tracked), m_place(owner->Place()) {}
    template <class T>
    Owner(const std::weak_ptr<T>& owner) : m_kind(Kind::Shared), m_shared(owner) {}
    template <class T>
    Owner(const std::shared_ptr<T>& owner) : m_kind(Kind::Shared), m_shared(owner) {}
    // For what lives as long as the program.
    static Owner Program() { return Owner(); }

    bool IsGone() const {
        return m_kind == Kind::Tracked ? !m_place.IsAlive() : m_kind == Kind::Shared && m_shared.expired();
    }

private:
    enum class Kind { Program, Tracked, Shared };
    Owner() = default;

    Kind m_kind = Kind::Program;
    detail::Place m_place;
    std::weak_ptr<const void> m_shared;
};

}  // namespace platform
