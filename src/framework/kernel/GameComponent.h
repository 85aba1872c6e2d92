#pragma once

#include "framework/PlatformNames.h"
#include "framework/kernel/DisposableContainer.h"
#include "framework/util/TypeName.h"
#include "platform/routine/Routine.h"

namespace VelmorGames {

// Base of the game's components: waits for the kernel and speaks through its events.
class GameComponent : public Component, public IDisposableContainer {
    VELMOR_CLASS(GameComponent);

    platform::Disposer& Disposer() override { return Component::Disposer(); }

    // In the component's first frame: subscribe to events here.
    virtual void KernelLoading() {}
    // Once the kernel is loaded, in the same frame if it already is: begin to work here.
    virtual void KernelLoaded() {}

    // Overrides call this one.
    void OnStarted() override;

protected:
    MessageBroker& EventAggregator() const;
    template <class T>
    void Publish(const T& eventMessage) const {
        EventAggregator().Publish(eventMessage);
    }
    template <class T>
    Observable<T> OnEvent() const {
        return EventAggregator().Receive<T>();
    }

    Routine WaitForKernel();
};

}  // namespace VelmorGames
