#pragma once

#include <concepts>
#include <functional>
#include <list>
#include <utility>

#include "platform/rx/Signal.h"

namespace platform {

// A value that tells its subscribers when it changes, beginning with the present one.
// A Set from inside a delivery waits until everybody has heard the present value, so
// all see every value, in order, the newest last; Value is the one being delivered.
template <class T>
class Property {
public:
    Property() = default;
    explicit Property(T value) : m_value(std::move(value)) {}

    const T& Value() const { return m_value; }

    // Silent for an equal value; pointers are compared by identity.
    void Set(T value) {
        if constexpr (std::equality_comparable<T>) {
            const T& newest = m_waiting.empty() ? m_value : m_waiting.back();
            if (newest == value) return;
        }
        SetAndNotify(std::move(value));
    }

    void SetAndNotify(T value) {
        if (m_isDelivering) {
            m_waiting.push_back(std::move(value));
            return;
        }
        m_value = std::move(value);
        if (!m_changed.HasListeners()) return;

        const typename Signal<const T&>::Watch watch(m_changed);
        m_isDelivering = true;
        while (true) {
            m_changed.Raise(m_value);
            if (watch.IsGone()) return;  // a subscriber destroyed the owner, and this with it
            if (m_waiting.empty()) break;
            m_value = std::move(m_waiting.front());
            m_waiting.pop_front();
        }
        m_isDelivering = false;
    }

    // Delivers the present value inside the call.
    [[nodiscard]] Subscription Subscribe(std::function<void(const T&)> listener) const {
        const Subscription subscription = m_changed.Subscribe(listener);
        try {
            listener(m_value);
        } catch (...) {
            detail::LogCallbackException("property");
        }
        return subscription;
    }
    // Only later changes.
    [[nodiscard]] Subscription SubscribeChanges(std::function<void(const T&)> listener) const {
        return m_changed.Subscribe(std::move(listener));
    }
    bool HasListeners() const { return m_changed.HasListeners(); }

private:
    T m_value{};
    Signal<const T&> m_changed;
    std::list<T> m_waiting;
    bool m_isDelivering = false;
};

// An action that views trigger and view models handle, inside the call.
template <class... Args>
class Command {
public:
    void Execute(Args... args) const { m_executed.Raise(args...); }
    [[nodiscard]] Subscription Subscribe(std::function<void(Args...)> listener) const {
        return m_executed.Subscribe(std::move(listener));
    }
    bool HasListeners() const { return m_executed.HasListeners(); }

private:
    Signal<Args...> m_executed;
};

}  // namespace platform
