#include "platform/rx/Subscription.h"

#include <algorithm>
#include <new>

namespace platform {
namespace {

// Freed blocks by their size in steps of 16 bytes; larger ones go back at once.
constexpr size_t STEP = 16, LARGEST = 256;
struct Block {
    Block* m_next;
};
thread_local Block* s_free[LARGEST / STEP + 1];

// Memory checkers see more when nothing is kept.
#if defined(__SANITIZE_ADDRESS__)
constexpr bool KEEPS = false;
#else
constexpr bool KEEPS = true;
#endif

}  // namespace

void* Counted::operator new(size_t size) {
    const size_t steps = (size + STEP - 1) / STEP;
    if (!KEEPS || size > LARGEST) return ::operator new(size);
    Block*& first = s_free[steps];
    if (!first) return ::operator new(steps * STEP);
    return std::exchange(first, first->m_next);
}

void Counted::operator delete(void* memory, size_t size) {
    if (!KEEPS || size > LARGEST) return ::operator delete(memory);
    Block*& first = s_free[(size + STEP - 1) / STEP];
    first = new (memory) Block{first};
}

void Subscription::EndWith(Disposer& owner) const {
    owner.Add(*this);
}

void Disposer::Add(Subscription subscription) {
    if (m_isDisposed) {
        subscription.End();
        return;
    }
    // Owners that live long collect subscriptions that ended by themselves.
    if (m_subscriptions.size() >= m_nextSweep) {
        std::erase_if(m_subscriptions, [](const Subscription& s) { return s.IsEnded(); });
        m_nextSweep = std::max<size_t>(16, m_subscriptions.size() * 2);
    }
    m_subscriptions.push_back(std::move(subscription));
}

std::vector<Subscription> Disposer::EndAll() {
    m_isDisposed = true;
    // Ending one may add others; those end at once.
    std::vector<Subscription> ending = std::move(m_subscriptions);
    m_subscriptions.clear();
    for (Subscription& subscription : ending)
        subscription.End();
    ending.clear();
    return ending;
}

void Disposer::Dispose() {
    EndAll();
}

void Disposer::Rearm() {
    m_subscriptions = EndAll();
    m_isDisposed = false;
}

}  // namespace platform
