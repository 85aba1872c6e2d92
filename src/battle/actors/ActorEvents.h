#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <utility>
#include <vector>

#include "battle/BattleTypes.h"
#include "battle/actors/Damage.h"
#include "platform/rx/Signal.h"

namespace VelmorGames {

class Actor;
class Status;

// What happens to an actor, told on its own bus. Records on the stack of whoever raises them: a handler may change
// what it finds in a "Pre…" event, and copies what it wants to keep.
struct ActorEventBase {
    virtual ~ActorEventBase() = default;
    Actor* Sender = nullptr;
};

// The caster makes up what a hit brings (on its bus), the victim receives that (on its own).
struct ActorPreCalculateEvent : ActorEventBase {
    Actor* Caster = nullptr;
    Actor* Target = nullptr;  // may be none
    HurtCalculateParam* Param = nullptr;
};
struct ActorPreBeCalculateEvent : ActorEventBase {
    Actor* Caster = nullptr;  // may be none
    HurtCalculateParam* Param = nullptr;
};

struct ActorPreBeHurtEvent : ActorEventBase {
    Actor* Source = nullptr;  // may be none, here and below
    VelmorGames::Damage* Damage = nullptr;
};
struct ActorPreHurtTargetEvent : ActorEventBase {
    Actor* Target = nullptr;
    VelmorGames::Damage* Damage = nullptr;
};
struct ActorPostBeHurtEvent : ActorEventBase {
    Actor* Source = nullptr;
    VelmorGames::Damage* Damage = nullptr;
};
struct ActorPostHurtTargetEvent : ActorEventBase {
    Actor* Target = nullptr;
    VelmorGames::Damage* Damage = nullptr;
};

// A heal that can still be made stronger.
class IHealAmplifyable {
public:
    virtual ~IHealAmplifyable() = default;
    virtual Actor* GetTarget() const = 0;
    virtual Heal* GetHeal() const = 0;
};
struct ActorPreHealTargetEvent : ActorEventBase, IHealAmplifyable {
    Actor* Target = nullptr;
    VelmorGames::Heal* Heal = nullptr;
    Actor* GetTarget() const override { return Target; }
    VelmorGames::Heal* GetHeal() const override { return Heal; }
};
struct ActorPreBeHealEvent : ActorEventBase, IHealAmplifyable {
    Actor* Source = nullptr;
    VelmorGames::Heal* Heal = nullptr;
    Actor* GetTarget() const override { return Source; }
    VelmorGames::Heal* GetHeal() const override { return Heal; }
};
// Nobody raises these two yet; passives may wait for them.
struct ActorPostHealTargetEvent : ActorEventBase {};
struct ActorPostBeHealEvent : ActorEventBase {};

// Clear CanBeAdd to keep the status off.
struct ActorPreAddStatusEvent : ActorEventBase {
    VelmorGames::MainType MainType = VelmorGames::MainType::Undefine;
    int32_t SubType = 0;
    VelmorGames::Status* Status = nullptr;
    Actor* Caster = nullptr;
    bool CanBeAdd = true;
};

struct ActorPropertyMaxHpChangedEvent : ActorEventBase {
    int32_t PreValue = 0, CurValue = 0;
};
struct ActorPropertyHpChangedEvent : ActorEventBase {
    int32_t PreValue = 0, CurValue = 0, MaxHp = 0;
};
struct ActorPropertyEpChangedEvent : ActorEventBase {
    int32_t PreValue = 0, CurValue = 0, MaxEP = 0;  // thousandths
};
struct ActorChangeCostEvent : ActorEventBase {
    int32_t ModifyCost = 0;
};

// A creep at the end of its lane, and what the crystal takes.
struct ActorArrivalTerminalEvent : ActorEventBase {
    int32_t Hurt = 0;
};
struct ActorKillEvent : ActorEventBase {
    Actor* Dead = nullptr;
};
struct ActorDiedEvent : ActorEventBase {
    Actor* Killer = nullptr;  // may be none
};
struct ActorRevivedEvent : ActorEventBase {};
struct ActorEnterCombatEvent : ActorEventBase {};
struct ActorLeaveCombatEvent : ActorEventBase {};
struct ActorPutOnEvent : ActorEventBase {};
struct ActorPutDownEvent : ActorEventBase {
    bool IsActorDied = false;
};
// Whoever leaves the field for good, in whatever way: killed, arrived, run out, taken away.
struct ActorLeftEvent : ActorEventBase {};
struct ActorSummonEvent : ActorEventBase {};
// On the spawner's bus.
struct SpawnActorEvent : ActorEventBase {
    Actor* Spawned = nullptr;
};

// One actor's listeners, by kind of event. Handlers run inside the call, in the order in which they came, and may
// subscribe, leave, or end the bus.
class ActorEventBus {
public:
    template <class E>
    [[nodiscard]] platform::Subscription Subscribe(std::function<void(E&)> handler) {
        if (m_isDisposed) return {};
        const size_t kind = KindOf<E>();
        if (kind >= m_channels.size()) m_channels.resize(kind + 1);
        if (!m_channels[kind]) m_channels[kind] = std::make_unique<Channel<E>>();
        return static_cast<Channel<E>&>(*m_channels[kind]).m_signal.Subscribe(std::move(handler));
    }

    template <class E>
    void Publish(E& event) const {
        const size_t kind = KindOf<E>();
        if (kind < m_channels.size() && m_channels[kind]) {
            static_cast<const Channel<E>&>(*m_channels[kind]).m_signal.Raise(event);
        }
    }

    // Ends all subscriptions; none can be made until Reset.
    void Dispose() {
        m_isDisposed = true;
        m_channels.clear();
    }
    void Reset() { m_isDisposed = false; }

private:
    struct ChannelBase {
        virtual ~ChannelBase() = default;
    };
    template <class E>
    struct Channel : ChannelBase {
        platform::Signal<E&> m_signal;
    };
    static size_t NextKind() {
        static size_t s_count = 0;
        return s_count++;
    }
    template <class E>
    static size_t KindOf() {
        static const size_t kind = NextKind();
        return kind;
    }

    std::vector<std::unique_ptr<ChannelBase>> m_channels;
    bool m_isDisposed = false;
};

}  // namespace VelmorGames
