#pragma once

#include "battle/actors/ActorEvents.h"
#include "framework/PlatformNames.h"
#include "framework/util/TypeName.h"
#include "platform/object/Ref.h"
#include "platform/rx/Subscription.h"

namespace VelmorGames {

class ActorManager;
class URandom;
class ZoneManager;

// One side of an actor: its numbers, its behaviour, its place. The actor makes it, owns it, and tells all of them
// in order what happens. Subscriptions tied to the Disposer end with Reset or with the component. Times are
// milliseconds of the battle.
class ActorComponent : public platform::Trackable {
    VELMOR_CLASS(ActorComponent);

    explicit ActorComponent(Actor* master) : m_master(master) {}

    platform::Disposer& Disposer() { return m_disposer; }
    Actor* GetMaster() const { return m_master; }

    // False makes the whole actor fail. It has no id and no manager yet.
    virtual bool Init() = 0;
    virtual void Shutdown() {}
    virtual void Reset() { m_disposer.Rearm(); }
    virtual void Start() {}
    virtual void Stop() {}
    virtual void OnRecycle() {}
    virtual void OnUpdate(int /*time*/, int /*delta*/) {}
    virtual void OnFixedUpdate(int /*time*/, int /*delta*/) {}
    virtual void OnMasterHealed(Actor* /*source*/, Heal& /*heal*/) {}
    virtual void OnMasterHurted(Actor* /*source*/, Damage& /*damage*/) {}
    virtual void OnMasterDied(Actor* /*killer*/) {}
    virtual void OnMasterRevived() {}

    // Null while the actor has no manager.
    ZoneManager* GetZoneManager() const;
    ActorManager* GetActorManager() const;
    URandom* GetRandom() const;

protected:
    Actor* const m_master;

private:
    platform::Disposer m_disposer;
};

}  // namespace VelmorGames
