#pragma once

#include <array>
#include <memory>
#include <vector>

#include "battle/actors/Actor.h"
#include "battle/actors/PropertyModifier.h"
#include "battle/actors/Status.h"

namespace platform {
class Material;
class MeshRenderer;
}  // namespace platform

// The classes that the buff table names. `p1` and `p2` are what the ability says that adds the status.
namespace VelmorGames {

template <class E, class F>
void Status::Listen(Actor& actor, F handler) {
    actor.OnRecive<E>(std::move(handler)).EndWith(m_disposer);
}

// Changes numbers while it works: what its options list, "0:Attack,2,1500".
class StatusChangeProperty : public Status {
    VELMOR_CLASS(StatusChangeProperty);
    using Status::Status;

    void Reset(int uniqueId) override;
    void OnStart() override;
    void OnStop() override;
    void AddModifier(PropertyType type, int modifyType, int value) {
        m_modifiers.push_back({type, modifyType, value});
    }

protected:
    void ChangeProperty(const PropertyModifier& modifier, int sign);
    std::vector<PropertyModifier> m_modifiers;
};

// One number more, by p1 (modify type) and p2 (how much); a scale of -1 takes it away.
class StatusPropertyChangeBase : public StatusChangeProperty {
    VELMOR_CLASS(StatusPropertyChangeBase);
    StatusPropertyChangeBase(const Template::BuffTemplate& buff, int uniqueId, PropertyType type, int scale)
        : StatusChangeProperty(buff, uniqueId), m_propertyType(type), m_scale(scale) {}
    void SetParams(std::span<const int> args) override;

private:
    PropertyType m_propertyType;
    int m_scale;
};

// Grows with each second, until it is full: p1 a step, p2 the most, in 1/10000 of attack and defence.
class Status_413022 : public StatusChangeProperty {
    VELMOR_CLASS(Status_413022);
    using StatusChangeProperty::StatusChangeProperty;
    void SetParams(std::span<const int> args) override;
    void OnStart() override;
    void OnStop() override;
    void OnUpdate(int time, int delta) override;

private:
    void Grow();
    std::vector<PropertyModifier> m_secondUpMods;
    std::vector<PropertyModifier> m_ungrown;  // to begin with again after a refresh
    int m_maxUp = 3000;
    int m_lastUpTime = 0;
    bool m_isFull = false;
};

// Takes hits in the actor's place: p2 flat, or p2 in 1/10000 of the property p1, or a share of its health.
class StatusShield : public Status {
    VELMOR_CLASS(StatusShield);
    using Status::Status;
    void Reset(int uniqueId) override;
    void SetParams(std::span<const int> args) override;
    void OnStart() override;

private:
    void OnHurt(ActorPreBeHurtEvent& event);
    float m_health = 0;
};

// Whom it fights is the caster's affair: heroes hold those that they block with it.
class StatusProvocative : public Status {
    VELMOR_CLASS(StatusProvocative);
    using Status::Status;
    void OnStart() override;
    void OnStop() override;

private:
    void Provoke(bool value);
};

class StatusInvisibility : public Status {
    VELMOR_CLASS(StatusInvisibility);
    using Status::Status;
    void OnStart() override;
    void OnStop() override;

private:
    void Hide(bool value);
    struct Hidden {
        Ref<platform::MeshRenderer> m_renderer;
        std::vector<std::shared_ptr<platform::Material>> m_materials;
    };
    std::vector<Hidden> m_meshMats;
};

// Hurts once a second.
class StatusDot : public Status {
    VELMOR_CLASS(StatusDot);
    static constexpr int SWITCH_TIME = 1000;  // ms
    using Status::Status;
    void SetParams(std::span<const int> args) override;
    void OnStart() override;
    void OnUpdate(int time, int delta) override;
    virtual void DoDamage() = 0;
    // Ends it now, without the strike that a last update may still bring.
    void PutOut();
    // Strength from p1, or from the option "start,perLevel".
    virtual HurtCalculateParam GetHurtCalculateParam(std::string_view key, const Actor& source) const;

protected:
    int m_dotIntensity = 0;

private:
    int m_startTime = 0;
    int m_switchTime = SWITCH_TIME;
    bool m_isOut = false;
};
// Of its victim's health (type 2, in hundredths) or a fixed number (type 1).
class StatusBleed : public StatusDot {
    VELMOR_CLASS(StatusBleed);
    using StatusDot::StatusDot;
    void Reset(int uniqueId) override;
    void DoDamage() override;
    int BleedType = 0;
    int BleedValue = 0;
};
// By its caster's attack; ends with the caster.
class StatusPoison : public StatusDot {
    VELMOR_CLASS(StatusPoison);
    using StatusDot::StatusDot;
    void DoDamage() override;
};

// A revival gives its actor everything back; what works on takes its part again.
class StatusImmovable : public Status {
    VELMOR_CLASS(StatusImmovable);
    using Status::Status;
    void OnStart() override;
    void OnStop() override;
    void OnMasterRevived() override;
};
class StatusStun : public StatusImmovable {
    VELMOR_CLASS(StatusStun);
    using StatusImmovable::StatusImmovable;
    void OnStart() override;
    void OnStop() override;
    void OnMasterRevived() override;

private:
    bool m_isSet = false;
};
// Its passive abilities don't answer.
class StatusAmnesiac : public Status {
    VELMOR_CLASS(StatusAmnesiac);
    using Status::Status;
    void OnStart() override;
    void OnStop() override;

private:
    bool m_changed = false;
};

// Attacks in its other way, and gains no energy meanwhile.
class StatusChangeAttackMode : public Status {
    VELMOR_CLASS(StatusChangeAttackMode);
    using Status::Status;
    void OnStart() override;
    void OnStop() override;
};
// The range p1 for the ability in slot p2 (its attack).
class StatusChangeAttackRange : public Status {
    VELMOR_CLASS(StatusChangeAttackRange);
    using Status::Status;
    void SetParams(std::span<const int> args) override;
    void OnStart() override;
    void OnStop() override;

private:
    int m_customRange = -1;
    AbilityIndex m_abilityIndex = AbilityIndex::Attack;
};

// --- What hits do to it, or to those that it strikes; shares in 1/10000

class StatusDamageAmplify : public Status {
    VELMOR_CLASS(StatusDamageAmplify);
    using Status::Status;
    void SetParams(std::span<const int> args) override;
    void OnStart() override;

private:
    int m_amplify = 0;
};
// Its hits pass by a share p2 of the defence (p1: 1), the magic defence (2) or both (3).
class StatusIgnoreDefense : public Status {
    VELMOR_CLASS(StatusIgnoreDefense);
    using Status::Status;
    void SetParams(std::span<const int> args) override;
    void OnStart() override;

private:
    int m_unit = 0, m_ignore = 0;
};
// Evades physical (p1: 1), magic (2) or both kinds (3) of hits.
class StatusPropertyDodgeUp : public Status {
    VELMOR_CLASS(StatusPropertyDodgeUp);
    using Status::Status;
    void SetParams(std::span<const int> args) override;
    void OnStart() override;

private:
    int m_type = 0, m_value = 0;
};
// Strikes one more target with each attack.
class Status_413011 : public Status {
    VELMOR_CLASS(Status_413011);
    using Status::Status;
    void SetParams(std::span<const int> args) override;
    void OnStart() override;
    void OnStop() override;

private:
    int m_amplify = 0;
};
// Whom it strikes gets another status, for p1 ms and with the strength p2.
class Status_413012 : public Status {
    VELMOR_CLASS(Status_413012);
    static constexpr int STATUS_ID = 422010;
    using Status::Status;
    void SetParams(std::span<const int> args) override;
    void OnStart() override;

private:
    int m_last = 0, m_value = 0;
};
// Its missiles bounce, and strike harder.
class Status_413019 : public Status {
    VELMOR_CLASS(Status_413019);
    using Status::Status;
    void SetParams(std::span<const int> args) override;
    void OnStart() override;
    int GetBounceTimes() const { return m_bounceTimes; }
    int GetBounceRange() const { return m_bounceRange; }

private:
    int m_bounceTimes = 0, m_bounceRange = 0;
};
class Status_423023 : public Status {
    VELMOR_CLASS(Status_423023);
    using Status::Status;
    void Reset(int uniqueId) override;
    void OnStart() override;

private:
    float m_modifier = 0;
};
// Below p1 percent of its health it takes p2 more.
class Status_423026 : public Status {
    VELMOR_CLASS(Status_423026);
    using Status::Status;
    void SetParams(std::span<const int> args) override;
    void OnStart() override;

private:
    int m_healthThreshold = 0, m_damageAmplify = 0;
};

void RegisterStatuses();

}  // namespace VelmorGames
