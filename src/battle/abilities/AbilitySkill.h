#pragma once

#include <vector>

#include "battle/abilities/Ability.h"

namespace VelmorGames {

class ActorAppearance;

// An ability that acts: prepares, hits once or several times, recovers. It strikes directly or sends missiles, as
// its data says. Attacks, active skills, heals and summons are all of this kind.
class AbilitySkill : public Ability {
    VELMOR_CLASS(AbilitySkill);
    using Ability::Ability;

    using Ability::PreUseAbility;
    using Ability::UseAbility;
    void PreUseAbility(int count) override;
    void PreUseAbility(Actor* target, int count) override;
    UseResult UseAbility(int count) override;
    UseResult ContinueAbility(int time, int delta) override;
    void PostUseAbility() override;
    void BindData(const AbilityData* data) override;
    HurtCalculateParam GetHurtCalculateParam() override;

    int HitTimes() const { return m_hitTimes; }
    void SetHitTimes(int times) { m_hitTimes = times; }
    virtual int HitIntensity() const { return m_hitTimes; }
    virtual void SetHitIntensity(int times) { m_hitTimes = times; }

    // --- Missiles. Null or empty when none could be made; whoever asks for one sends it off with Play.
    virtual Missile* EmitMissile();
    Missile* EmitMissile(const EffectReference& reference, int bounceTimes) {
        return EmitMissile(m_target.Get(), reference, bounceTimes);
    }
    Missile* EmitMissile(Actor* target, const EffectReference& reference, int bounceTimes);
    // A fan about the way that the unit faces, `angle` degrees between two.
    std::vector<Missile*> EmitMissiles(const EffectReference& reference, const Vec3& targetPos, int count,
                                       float angle);
    Missile* EmitMissile(const EffectReference& reference, float flySpeed, MissileMotionMode motionMode,
                         const Vec3& dir, MissileImpactMode impactMode, float impactRadius,
                         MissilePersistMode persistMode, int persistTime, float persistDistance,
                         bool isPenetrating, int hoverTime);
    Vec3 GetStartingPosition(const Actor& actor, const EffectReference& reference) const;
    // True ends the missile. `target` is null when it struck nobody.
    virtual bool OnMissileImpacted(Actor* target, Missile* missile, MissileParam* param);
    // Whoever lets missiles bounce aims this one anew and returns true.
    virtual bool ChangeTarget(Missile* /*missile*/, uint64_t /*currentTargetId*/) { return false; }

    // --- One hit
    virtual void CalculateFarAttack(Actor* mainTarget);
    virtual void Calculate(Actor* target);
    virtual void CalculateDamage(Actor* target);
    virtual void CalculateHeal(Actor* target);
    virtual void CalculateSubsidiary(Actor* target);
    // With what the missile took along; no actions.
    void CalculateDamage(Actor* target, Missile* missile, MissileParam& param);

protected:
    // The main target, then the best others, as many as one use reaches.
    std::vector<Ref<Actor>> FindHitTargets(Actor* mainTarget);
    void HitByKind(Actor* target);
    Missile* SendOff(MissileParam param, const EffectReference& start);

    ActorAppearance* m_actorAppearance = nullptr;
    int m_timer = 0;  // ms since the last hit
    int m_hitTimes = 1;
    int m_usedTimes = 0;
    Ref<Actor> m_target;
    int m_bulletCount = 1;
    int m_bulletBounceTimes = 0;
    bool m_hasPlayedFirst = false;  // two ways of preparing take turns
};

// Paid with the unit's energy.
class AbilityActive : public AbilitySkill {
    VELMOR_CLASS(AbilityActive);
    using AbilitySkill::AbilitySkill;

    using AbilitySkill::PreUseAbility;
    using AbilitySkill::UseAbility;
    void PreUseAbility(int count) override;
    UseResult UseAbility(Actor* target, int count) override;  // at once, for skills that can
    int GetEnergeticCost() const { return m_levelTemplate ? m_levelTemplate->EnergeticCost : 0; }
    bool ExpendEP();
};

class AbilityAttack : public AbilitySkill {
    VELMOR_CLASS(AbilityAttack);
    using AbilitySkill::AbilitySkill;
};
class AbilityFarAttack : public AbilityAttack {
    VELMOR_CLASS(AbilityFarAttack);
    using AbilityAttack::AbilityAttack;
    void BindData(const AbilityData* data) override;
};
class AbilityNearAttack : public AbilityAttack {
    VELMOR_CLASS(AbilityNearAttack);
    using AbilityAttack::AbilityAttack;
};
// For the wounded alone.
class AbilityHeal : public AbilitySkill {
    VELMOR_CLASS(AbilityHeal);
    using AbilitySkill::AbilitySkill;
    bool FindCustomFilter(const Actor& target) const override;
};
class AbilitySummon : public AbilitySkill {
    VELMOR_CLASS(AbilitySummon);
    using AbilitySkill::AbilitySkill;
};

}  // namespace VelmorGames
