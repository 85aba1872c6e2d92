/*
 * Ties components and services to the kernel: its event broker, its loading and the end of their
 * subscriptions.
 */
#include "framework/kernel/GameComponent.h"

#include <stdexcept>

#include "framework/kernel/GameKernel.h"

namespace VelmorGames {

Subscription DisposeWith(const Subscription& subscription, IDisposableContainer& owner) {
    if (owner.Disposer().IsDisposed()) {
        throw std::logic_error(Format("DisposeWith on {0} object is already disposed", owner.ClassName()));
    }
    owner.Disposer().Add(subscription);
    return subscription;
}

// KernelLoading comes first in either case. KernelLoaded follows at once if the kernel is ready,
// otherwise from the waiting routine.
void GameComponent::OnStarted() {
    KernelLoading();
    if (GameKernel::IsKernelLoaded()) {
        KernelLoaded();
    } else {
        Start(WaitForKernel());
    }
}

Routine GameComponent::WaitForKernel() {
    co_await Until{GameKernel::IsKernelLoaded};
    KernelLoaded();
}

MessageBroker& GameComponent::EventAggregator() const {
    return GameKernel::EventAggregator();
}

MessageBroker& SystemService::EventAggregator() const {
    return GameKernel::EventAggregator();
}

void SystemService::Reset() {
    // Only a disposed one is rearmed, so live subscriptions stay untouched.
    if (m_disposer.IsDisposed()) m_disposer.Rearm();
}

}  // namespace VelmorGames
