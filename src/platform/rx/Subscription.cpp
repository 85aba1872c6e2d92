#include "platform/rx/Subscription.h"

#include <algorithm>

namespace platform {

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

void Disposer::Dispose() {
    m_isDisposed = true;
    // Ending one may add others; those end at once.
    std::vector<Subscription> ending = std::move(m_subscriptions);
    m_subscriptions.clear();
    for (Subscription& subscription : ending)
        subscription.End();
}

void Disposer::Rearm() {
    Dispose();
    m_isDisposed = false;
}

}  // namespace platform
