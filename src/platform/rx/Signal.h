#pragma once

#include <functional>
#include <utility>

#include "platform/rx/Subscription.h"

namespace platform {

namespace detail {

// Logs the exception being handled, with the callback's surroundings. Call it in a catch block.
void LogCallbackException(const char* what);

// The listeners of a signal. Compiled once for all signals, whatever they tell.
struct SignalCore : Counted {
    struct Entry : Subscription::Node {
        void End() override;
        bool IsEnded() const override { return m_isEnded; }
        virtual void DropListener() = 0;

        SignalCore* m_core = nullptr;
        CountedPtr<Entry> m_next;
        bool m_isEnded = false;
    };

    // Makes the core with its first listener.
    static Subscription Add(CountedPtr<SignalCore>& core, const CountedPtr<Entry>& entry);
    bool HasListeners() const;
    void EndAll();
    void EndRaise() {
        if (--m_raising == 0 && m_hasEnded) Sweep();
    }

    CountedPtr<SignalCore>* m_signal;  // where the signal keeps this; null once it is gone
    CountedPtr<Entry> m_first;
    Entry* m_last = nullptr;
    int m_raising = 0;
    bool m_hasEnded = false;
    bool m_isGone = false;

private:
    explicit SignalCore(CountedPtr<SignalCore>& signal) : m_signal(&signal) {}
    void Sweep();
};

}  // namespace detail

// Callbacks in order of connection. Raising walks a snapshot: who subscribes meanwhile
// is called next time, who left is skipped, and the signal itself may go. An exception
// of one listener is logged; the others still hear.
template <class... Args>
class Signal {
public:
    using Listener = std::function<void(Args...)>;

    Signal() = default;
    Signal(const Signal&) = delete;
    Signal& operator=(const Signal&) = delete;
    ~Signal() {
        if (m_core) m_core->EndAll();
    }

    [[nodiscard]] Subscription Subscribe(Listener listener) const {
        return detail::SignalCore::Add(m_core, new Entry(std::move(listener)));
    }

    void Raise(Args... args) const {
        if (!m_core || !m_core->m_first) return;
        const CountedPtr<detail::SignalCore> core = m_core;
        ++core->m_raising;
        const auto* const last = core->m_last;
        for (auto* entry = core->m_first.Get(); entry; entry = entry->m_next.Get()) {
            if (!entry->m_isEnded) {
                try {
                    static_cast<Entry*>(entry)->m_listener(args...);
                } catch (...) {
                    detail::LogCallbackException("signal");
                }
            }
            if (entry == last) break;
        }
        core->EndRaise();
    }

    bool HasListeners() const { return m_core && m_core->HasListeners(); }

    // Ends every subscription.
    void Clear() {
        if (m_core) m_core->EndAll();
        m_core = {};
    }

    // Tells, from inside a delivery, whether the signal has gone meanwhile.
    class Watch {
    public:
        explicit Watch(const Signal& signal) : m_core(signal.m_core) {}
        bool IsGone() const { return m_core && m_core->m_isGone; }

    private:
        CountedPtr<detail::SignalCore> m_core;
    };

private:
    struct Entry : detail::SignalCore::Entry {
        explicit Entry(Listener listener) : m_listener(std::move(listener)) {}
        void DropListener() override { m_listener = nullptr; }

        Listener m_listener;
    };

    mutable CountedPtr<detail::SignalCore> m_core;
};

}  // namespace platform
