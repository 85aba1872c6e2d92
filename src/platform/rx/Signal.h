#pragma once

#include <functional>
#include <utility>

#include "platform/rx/Subscription.h"

namespace platform {

namespace detail {
// Logs the exception being handled, with the callback's surroundings. Call it in a catch block.
void LogCallbackException(const char* what);
}  // namespace detail

// Callbacks in order of connection. Raising walks a snapshot: who subscribes meanwhile
// is called next time, who left is skipped, and the signal itself may go. An exception
// of one listener is logged; the others still hear.
template <class... Args>
class Signal {
    struct Core;

public:
    using Listener = std::function<void(Args...)>;

    Signal() = default;
    Signal(const Signal&) = delete;
    Signal& operator=(const Signal&) = delete;
    ~Signal() {
        if (m_core) m_core->EndAll();
    }

    [[nodiscard]] Subscription Subscribe(Listener listener) const {
        if (!m_core) m_core = CountedPtr<Core>(new Core(this));
        const CountedPtr<Entry> entry(new Entry(m_core.Get(), std::move(listener)));
        if (m_core->m_last) {
            m_core->m_last->m_next = entry;
        } else {
            m_core->m_first = entry;
        }
        m_core->m_last = entry.Get();
        return Subscription(entry);
    }

    void Raise(Args... args) const {
        if (!m_core || !m_core->m_first) return;
        const CountedPtr<Core> core = m_core;
        ++core->m_raising;
        const Entry* const last = core->m_last;
        for (Entry* entry = core->m_first.Get(); entry; entry = entry->m_next.Get()) {
            if (!entry->m_isEnded) {
                try {
                    entry->m_listener(args...);
                } catch (...) {
                    detail::LogCallbackException("signal");
                }
            }
            if (entry == last) break;
        }
        if (--core->m_raising == 0 && core->m_hasEnded) core->Sweep();
    }

    bool HasListeners() const {
        for (const Entry* entry = m_core ? m_core->m_first.Get() : nullptr; entry;
             entry = entry->m_next.Get()) {
            if (!entry->m_isEnded) return true;
        }
        return false;
    }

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
        CountedPtr<typename Signal::Core> m_core;
    };

private:
    struct Entry : Subscription::Node {
        Entry(Core* core, Listener listener) : m_core(core), m_listener(std::move(listener)) {}
        void End() override {
            if (m_isEnded) return;
            m_isEnded = true;
            if (!m_core) return;
            m_core->m_hasEnded = true;
            if (m_core->m_raising == 0) m_core->Sweep();
        }
        bool IsEnded() const override { return m_isEnded; }

        Core* m_core;
        Listener m_listener;
        CountedPtr<Entry> m_next;
        bool m_isEnded = false;
    };

    struct Core : Counted {
        explicit Core(const Signal* signal) : m_signal(signal) {}

        void Sweep() {
            m_hasEnded = false;
            CountedPtr<Entry> all = std::move(m_first), gone;
            m_last = nullptr;
            while (all) {
                const CountedPtr<Entry> entry = std::move(all);
                all = std::move(entry->m_next);
                if (entry->m_isEnded) {
                    entry->m_core = nullptr;
                    entry->m_next = std::move(gone);
                    gone = entry;
                } else {
                    (m_last ? m_last->m_next : m_first) = entry;
                    m_last = entry.Get();
                }
            }
            // A signal that nobody hears takes no room.
            const CountedPtr<Core> self = m_signal && !m_first && m_signal->m_core.IsOnly()
                                              ? std::exchange(m_signal->m_core, {})
                                              : nullptr;
            // What the listeners hold may end other subscriptions when it goes: first out, then freed.
            while (gone) {
                const CountedPtr<Entry> entry = std::move(gone);
                gone = std::move(entry->m_next);
                entry->m_listener = nullptr;
            }
        }
        void EndAll() {
            m_isGone = true;
            m_signal = nullptr;
            const CountedPtr<Core> self(this);
            for (Entry* entry = m_first.Get(); entry; entry = entry->m_next.Get())
                entry->m_isEnded = true;
            m_hasEnded = true;
            if (m_raising == 0) Sweep();
        }

        const Signal* m_signal;  // null once it is gone
        CountedPtr<Entry> m_first;
        Entry* m_last = nullptr;
        int m_raising = 0;
        bool m_hasEnded = false;
        bool m_isGone = false;
    };

    mutable CountedPtr<Core> m_core;
};

}  // namespace platform
