/*
 * Keeps a signal's listeners in a linked list that loses no entry while it is being walked. Ending
 * a subscription marks its entry; Sweep unlinks the marked ones, at once when no Raise is running,
 * otherwise when the outermost one finishes. The core appears with the first listener and may be
 * let go when a sweep leaves none.
 */
#include "platform/rx/Signal.h"

namespace platform::detail {

Subscription SignalCore::Add(CountedPtr<SignalCore>& core, const CountedPtr<Entry>& entry) {
    if (!core) core = CountedPtr<SignalCore>(new SignalCore(core));
    // Not counted, since the core owns the entry and a cycle would result; Sweep clears it on
    // unlinking.
    entry->m_core = core.Get();
    (core->m_last ? core->m_last->m_next : core->m_first) = entry;
    core->m_last = entry.Get();
    return Subscription(entry);
}

bool SignalCore::HasListeners() const {
    for (const Entry* entry = m_first.Get(); entry; entry = entry->m_next.Get()) {
        if (!entry->m_isEnded) return true;
    }
    return false;
}

void SignalCore::EndAll() {
    m_isGone = true;
    // The signal is going or dropping this core, so Sweep must not write through the pointer.
    m_signal = nullptr;
    const CountedPtr<SignalCore> self(this);
    for (Entry* entry = m_first.Get(); entry; entry = entry->m_next.Get())
        entry->m_isEnded = true;
    m_hasEnded = true;
    if (m_raising == 0) Sweep();
}

void SignalCore::Sweep() {
    m_hasEnded = false;
    CountedPtr<Entry> all = std::move(m_first), gone;
    m_last = nullptr;
    // With B of A, B, C ended, A and C are relinked in their old order.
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
    const CountedPtr<SignalCore> self =
        m_signal && !m_first && m_signal->IsOnly() ? std::exchange(*m_signal, {}) : nullptr;
    // What the listeners hold may end other subscriptions when it goes: first out, then freed.
    while (gone) {
        const CountedPtr<Entry> entry = std::move(gone);
        gone = std::move(entry->m_next);
        entry->DropListener();
    }
}

void SignalCore::Entry::End() {
    if (m_isEnded) return;
    m_isEnded = true;
    if (!m_core) return;
    m_core->m_hasEnded = true;
    if (m_core->m_raising == 0) m_core->Sweep();
}

}  // namespace platform::detail
