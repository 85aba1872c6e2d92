#pragma once

#include <memory>

#include "framework/kernel/GameComponent.h"
#include "platform/template/Description.h"

namespace VelmorGames {

class ISystemService {
public:
    virtual ~ISystemService() = default;
    virtual void Setup() {}
    // The kernel waits for its end before it goes on.
    virtual Routine SetupAsync() { return {}; }
};

// What the kernel updates. Times are whole milliseconds.
class ISystemServiceComponent : public ISystemService {
public:
    virtual bool IsServiceEnabled() const = 0;
    // Gets unscaled time in OnUpdate, which stands still only while the kernel is paused.
    virtual bool IgnoreTimeScale() const = 0;
    virtual bool IgnoreUpdate() const = 0;
    virtual void OnUpdate(int /*time*/, int /*delta*/) {}
    virtual void OnFixedUpdate(int /*time*/, int /*delta*/) {}
    virtual void Shutdown() {}
};

// Base of the services that live under the kernel, one of each kind:
//     class AssetManager : public SystemServiceComponent<AssetManager>
// They are set up in the order in which they stand there, and updated while the kernel runs.
template <class T>
class SystemServiceComponent : public GameComponent, public ISystemServiceComponent {
public:
    // Null before the kernel's scene is there.
    static T* Instance() { return s_instance; }

    bool IsServiceEnabled() const override { return Enabled(); }
    bool IgnoreTimeScale() const override { return m_ignoreTimeScale; }
    bool IgnoreUpdate() const override { return m_ignoreUpdate; }

    // Overrides call these. A second one never takes the place of the one that is there.
    void OnCreated() override {
        if (!s_instance) s_instance = static_cast<T*>(this);
    }
    void OnDestroyed() override {
        if (s_instance == this) s_instance = nullptr;
    }
    void Describe(Description& d) override {
        d.Field("ignoreUpdate", m_ignoreUpdate).Field("ignoreTimeScale", m_ignoreTimeScale);
    }

    using ISystemServiceComponent::OnUpdate;

private:
    static inline T* s_instance = nullptr;
    bool m_ignoreUpdate = false;
    bool m_ignoreTimeScale = false;
};

// Base of the services that live in the container, such as the screens' controllers. Registered
// under a name, the kernel sets them up at start; nothing updates them.
class SystemService : public ISystemService, public IDisposableContainer {
    VELMOR_CLASS(SystemService);

    platform::Disposer& Disposer() override { return m_disposer; }

    // Makes a disposed service take subscriptions again.
    virtual void Reset();
    virtual void Dispose() { m_disposer.Dispose(); }

    MessageBroker& EventAggregator() const;
    template <class E>
    void Publish(const E& eventMessage) const {
        EventAggregator().Publish(eventMessage);
    }
    template <class E>
    Observable<E> OnEvent() const {
        return EventAggregator().Receive<E>();
    }

private:
    platform::Disposer m_disposer;
};

}  // namespace VelmorGames
