#pragma once

#include <functional>
#include <utility>
#include <vector>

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
public:
    using Listener = std::function<void(Args...)>;

    Signal() = default;
    Signal(const Signal&) = delete;
    Signal& operator=(const Signal&) = delete;
    ~Signal() {
        if (m_core) m_core->EndAll();
    }

    Subscription Subscribe(Listener listener) const {
        if (!m_core) m_core = CountedPtr<Core>(new Core);
        const CountedPtr<Entry> entry(new Entry(m_core.Get(), std::move(listener)));
        m_core->m_entries.push_back(entry);
        return Subscription(entry);
    }

    void Raise(Args... args) const {
        if (!m_core || m_core->m_entries.empty()) return;
        const CountedPtr<Core> core = m_core;
        ++core->m_raising;
        const size_t count = core->m_entries.size();
        for (size_t i = 0; i < count; ++i) {
            Entry& entry = *core->m_entries[i];
            if (entry.m_isEnded) continue;
            try {
                entry.m_listener(args...);
            } catch (...) {
                detail::LogCallbackException("signal");
            }
        }
        if (--core->m_raising == 0 && core->m_hasEnded) core->Sweep();
    }

    bool HasListeners() const {
        if (!m_core) return false;
        for (const auto& entry : m_core->m_entries) {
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
    struct Core;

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
        bool m_isEnded = false;
    };

    struct Core : Counted {
        void Sweep() {
            m_hasEnded = false;
            // What the listeners hold may end other subscriptions when it goes: first out, then freed.
            std::vector<CountedPtr<Entry>> gone;
            size_t kept = 0;
            for (CountedPtr<Entry>& entry : m_entries) {
                if (entry->m_isEnded) {
                    gone.push_back(std::move(entry));
                } else {
                    if (&m_entries[kept] != &entry) m_entries[kept] = std::move(entry);
                    ++kept;
                }
            }
            m_entries.resize(kept);
            for (const CountedPtr<Entry>& entry : gone) {
                entry->m_core = nullptr;
                entry->m_listener = nullptr;
            }
        }
        void EndAll() {
            m_isGone = true;
            const CountedPtr<Core> self(this);
            for (const CountedPtr<Entry>& entry : m_entries)
                entry->m_isEnded = true;
            m_hasEnded = true;
            if (m_raising == 0) Sweep();
        }

        std::vector<CountedPtr<Entry>> m_entries;
        int m_raising = 0;
        bool m_hasEnded = false;
        bool m_isGone = false;
    };

    mutable CountedPtr<Core> m_core;
};

}  // namespace platform
