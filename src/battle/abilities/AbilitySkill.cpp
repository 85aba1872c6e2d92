/*
 * Carries a skill through one use: preparing resets the hit counters and picks an animation, each
 * UseAbility makes one hit, ContinueAbility waits out the pause between hits, and PostUseAbility
 * plays the ending. A hit either strikes at once through Calculate or leaves as missiles, whose
 * impacts return to OnMissileImpacted; both ways meet in HitByKind, which chooses damage, heal or
 * mere show. Hurts and actions can remove the skill or its unit, so several methods take a Ref to
 * the skill beforehand and test it before touching members again.
 */
#include "battle/abilities/AbilitySkill.h"

#include <algorithm>

#include "battle/actors/ActorAppearance.h"
#include "battle/actors/ActorManager.h"
#include "battle/actors/BattleAssets.h"
#include "framework/util/MathUtil.h"
#include "framework/util/TransformX.h"
#include "platform/math/Affine.h"

namespace VelmorGames {

namespace {
// What the skill table's DamageType says of a hit.
constexpr int HEALS = 3;  // below it hurts, above it only shows

constexpr float IMPACT_RADIUS = 1;

// Angles are in degrees, x as pitch and y as yaw; z has no influence. Zero angles give (0, 0, 1),
// a yaw of 90 gives (1, 0, 0), and a positive pitch points downwards. The result has length 1.
Vec3 DirectionOf(const Vec3& angles) {
    const float yaw = angles.y * MathUtil::TO_RADIANS, pitch = angles.x * MathUtil::TO_RADIANS;
    return {std::sin(yaw) * std::cos(pitch), -std::sin(pitch), std::cos(yaw) * std::cos(pitch)};
}
}  // namespace

void AbilitySkill::BindData(const AbilityData* data) {
    Ability::BindData(data);
    // At least one hit, even when the data is missing or says 0.
    m_hitTimes = std::max(1, data ? data->hitTimes : 1);
}
void AbilityFarAttack::BindData(const AbilityData* data) {
    AbilityAttack::BindData(data);
    m_bulletCount = std::max(1, data ? data->bulletCount : 1);
}

HurtCalculateParam AbilitySkill::GetHurtCalculateParam() {
    HurtCalculateParam param = Ability::GetHurtCalculateParam();
    param.Prompt = m_template->DamageNum == 1;
    // The template's BulletNum scales the damage; how many missiles fly comes from the ability
    // data's bulletCount.
    param.DamageScale = static_cast<float>(m_template->BulletNum);
    return param;
}

// --- One use

void AbilitySkill::PreUseAbility(int count) {
    Ability::PreUseAbility(count);
    m_timer = m_usedTimes = 0;
    if (!m_master) return;
    m_actorAppearance = m_master->GetActorAppearance();
    if (m_data && m_actorAppearance) {
        // With both animations set, uses alternate: the first plays prepareAnimationType and
        // raises the flag, the second plays prepareAnimationType2 and lowers it. Without a second
        // one, the first plays each time.
        if (m_hasPlayedFirst && m_data->prepareAnimationType2 != AnimationType::None) {
            m_actorAppearance->PlayAnimation(m_data->prepareAnimationType2);
            m_hasPlayedFirst = false;
        } else if (m_data->prepareAnimationType != AnimationType::None) {
            m_actorAppearance->PlayAnimation(m_data->prepareAnimationType);
            m_hasPlayedFirst = true;
        }
    }
    PlayEffectAndSound(PlayTime::OnPreUseAbility, m_master, m_target.Get());
    if (GetEnergyRecover() > 0) GainEP(GetEnergyRecover());
}
void AbilitySkill::PreUseAbility(Actor* target, int count) {
    // Held by Ref during the preparing, so a target that vanishes meanwhile leaves m_target empty
    // instead of dangling. The call below is virtual: a subclass's own preparing, such as paying
    // energy, runs here too.
    const Ref<Actor> next = target;
    PreUseAbility(count);
    m_target = next;
}

Ability::UseResult AbilitySkill::UseAbility(int /*count*/) {
    if (!m_data || !m_master) return UseResult::Fail;
    const Ref<Ability> self = this;
    switch (m_data->abilityType) {
        case AbilityType::Melee:
        case AbilityType::ReachSpell:
            Calculate(m_target.Get());
            break;
        case AbilityType::ParticleEffect:
            if (m_data->isScattering && m_bulletCount >= 2) {
                const std::vector<Missile*> missiles =
                    m_target ? EmitMissiles(m_data->bulletGraphic, m_target->GetPosition(), m_bulletCount,
                                            m_data->scatterAngle)
                             : std::vector<Missile*>();
                // Without a target or a single missile made, the use fails before the hit is
                // counted.
                if (missiles.empty()) return UseResult::Fail;
                for (Missile* missile : missiles)
                    missile->Play();
            } else {
                CalculateFarAttack(m_target.Get());
            }
            break;
        case AbilityType::RayCast:
            break;
    }
    if (!self || !m_master) return UseResult::Fail;  // the hit came back to its unit
    m_timer = 0;
    ++m_usedTimes;
    PlayEffectAndSound(PlayTime::OnUseAbility, m_master, m_target.Get());
    // With m_hitTimes at 3, the first two hits return Continue and the third Success.
    return m_usedTimes < m_hitTimes ? UseResult::Continue : UseResult::Success;
}
Ability::UseResult AbilitySkill::ContinueAbility(int /*time*/, int delta) {
    m_timer += delta;
    // continueTime is in seconds, the timer in milliseconds. At 0.5 and steps of 200, the sums 200
    // and 400 wait and 600 hits; UseAbility then sets the timer to 0, so the extra 100 isn't
    // carried over.
    if (m_data && m_data->continueTime * 1000 > static_cast<float>(m_timer)) return UseResult::Continue;
    return UseAbility(0);
}
void AbilitySkill::PostUseAbility() {
    Ability::PostUseAbility();
    if (m_data && m_actorAppearance && m_data->postAnimationType != AnimationType::None) {
        m_actorAppearance->PlayAnimation(m_data->postAnimationType);
    }
    PlayEffectAndSound(PlayTime::OnPostUseAbility, m_master, m_target.Get());
}

// --- One hit

std::vector<Ref<Actor>> AbilitySkill::FindHitTargets(Actor* mainTarget) {
    std::vector<Ref<Actor>> targets{mainTarget};
    if (m_useCount <= 1) return targets;
    for (Actor* other : FindTarget()) {
        if (other != mainTarget) targets.push_back(other);
    }
    // FindTarget returns at most m_useCount units, so a main target that isn't among them exceeds
    // the limit by just one. With a limit of 3, main M and found A, B and C, the last, C, is
    // dropped; if M is A, nothing is.
    if (static_cast<int>(targets.size()) > m_useCount) targets.pop_back();
    return targets;
}
void AbilitySkill::HitByKind(Actor* target) {
    if (m_template->DamageType < HEALS) {
        CalculateDamage(target);
    } else if (m_template->DamageType == HEALS) {
        CalculateHeal(target);
    } else {
        CalculateSubsidiary(target);
    }
}
void AbilitySkill::Calculate(Actor* target) {
    const Ref<Ability> self = this;
    const Ref<Actor> main = target;
    // The list holds Refs, as one hit may kill or remove a unit further down; such units are
    // skipped. The closing action runs once, for the main target, not for each unit struck.
    for (const Ref<Actor>& one : FindHitTargets(target)) {
        if (one && !one->IsActorDied()) HitByKind(one.Get());
        if (!self || !m_master) return;
    }
    ExecuteAction(TriggerTime::OnUseAbility, main.Get());
}
void AbilitySkill::CalculateFarAttack(Actor* mainTarget) {
    // A single shot goes through the virtual EmitMissile, which a subclass can replace, and aims
    // at m_target. From 2 up, each unit found gets a missile of its own.
    if (m_useCount < 2) {
        if (Missile* const missile = EmitMissile()) missile->Play();
        return;
    }
    for (const Ref<Actor>& target : FindHitTargets(mainTarget)) {
        if (!target) continue;
        if (Missile* const missile = EmitMissile(target.Get(), m_data->bulletGraphic, m_bulletBounceTimes)) {
            missile->Play();
        }
    }
}
void AbilitySkill::CalculateDamage(Actor* target) {
    const Ref<Ability> self = this;
    const Ref<Actor> struck = target;
    ExecuteAction(TriggerTime::OnActorPreHurtTarget, target);
    if (!self || !m_master || !struck) return;
    // The parameters are gathered after the pre-hurt actions, so what those change can still count
    // in this blow.
    const Damage damage = struck->Hurt(Damage(), GetHurtCalculateParam());
    if (!self || !m_master) return;
    if (damage.DamageResult != DamageResult::Miss)
        PlayEffectAndSound(PlayTime::OnImpact, m_master, struck.Get());
    // Runs on a miss as well; only the impact effect is left out then.
    ExecuteAction(TriggerTime::OnActorPostHurtTarget, struck.Get());
}
void AbilitySkill::CalculateDamage(Actor* target, Missile* /*missile*/, MissileParam& param) {
    if (!target) return;
    const Ref<Ability> self = this;
    const Ref<Actor> struck = target;
    const Damage damage = target->Hurt(Damage(), param.CalculateParam);
    if (self && m_master && damage.DamageResult != DamageResult::Miss) {
        PlayEffectAndSound(PlayTime::OnImpact, m_master, struck.Get());
    }
}
void AbilitySkill::CalculateHeal(Actor* target) {
    if (!target || target->IsActorDied()) return;
    target->Heal(Heal(), GetHealCalculateParam());
    PlayEffectAndSound(PlayTime::OnImpact, m_master, target);
}
void AbilitySkill::CalculateSubsidiary(Actor* target) {
    PlayEffectAndSound(PlayTime::OnImpact, m_master, target);
}

// --- Missiles

Vec3 AbilitySkill::GetStartingPosition(const Actor& actor, const EffectReference& reference) const {
    // By the model's measures: a battle without pictures shoots from the same place.
    const Vec3 forward = DirectionOf({0, actor.GetRotation().y, 0});
    const Vec3 right{forward.z, 0, -forward.x};
    const Vec3 node = reference.positionOnNode.empty() ? Vec3{} : actor.GetMeasures().m_startNode;
    // The node and the right and forward offsets turn with the unit, while positionOffset stays in
    // world axes. A unit at (10, 0, 5) with yaw 90, node (0, 1, 0.5) and no offsets shoots from
    // (10.5, 1, 5).
    return actor.GetPosition() + right * (node.x + reference.rightOffset) + Vec3{0, node.y, 0} +
           forward * (node.z + reference.forwardOffset) + reference.positionOffset;
}

Missile* AbilitySkill::SendOff(MissileParam param, const EffectReference& start) {
    Missile* const missile = GetActorManager() ? GetActorManager()->SpawnMissile() : nullptr;
    if (!missile) return nullptr;
    // m_master must be set: the overloads that build a param test it before coming here.
    const Vec3 from = GetStartingPosition(*m_master, start);
    // The skill may be gone when it strikes: then the missile deals what it took along, if that is a blow.
    const bool hurts = m_template->DamageType < HEALS;
    // The Ref doesn't keep the skill alive, so the skill and its master are both tested on impact.
    // Returning true ends the missile.
    missile->SetParam(
        [self = Ref<AbilitySkill>(this), hurts](Actor* target, Missile& shot, MissileParam& shotParam) {
            if (self && self->m_master) return self->OnMissileImpacted(target, &shot, &shotParam);
            if (target && hurts) target->Hurt(Damage(), shotParam.CalculateParam);
            return true;
        },
        std::make_shared<MissileParam>(std::move(param)));
    missile->SetPosition(from);
    missile->SyncPosition();
    return missile;
}

Missile* AbilitySkill::EmitMissile() {
    return m_data ? EmitMissile(m_target.Get(), m_data->bulletGraphic, m_bulletBounceTimes) : nullptr;
}
Missile* AbilitySkill::EmitMissile(Actor* target, const EffectReference& reference, int bounceTimes) {
    if (!target || !m_data || !m_master) return nullptr;
    const Vec3 here = m_master->GetPosition();
    Vec3 there = target->GetPosition();
    // Levelled to the caster's height, so the direction of a Line missile has no vertical part.
    there.y = here.y;

    MissileParam param;
    param.CasterActorId = m_master->GetActorId();
    param.CasterRace = m_master->GetActorRace();
    param.HoverTime = m_data->bulletHover;
    param.FlySpeed = GetBulletSpeed();
    param.FlyFrom = here;
    param.FlyMode = m_data->motionMode;
    if (param.FlyMode == MissileMotionMode::Line) {
        param.FlyVector = (there - here).Normalised();
    } else {
        param.TrackActorId = target->GetActorId();
    }
    param.ImpactMode = m_data->impactMode;
    param.ImpactTargetRadius = IMPACT_RADIUS;
    // The side to strike is read from the target itself, so the same code serves shots at foes and
    // at friends.
    param.ImpactTargetRace = target->GetActorRace();
    param.PersistMode = m_data->persistMode;
    param.PersistDistance = m_data->persistDistance;
    param.PersistTime = static_cast<int>(m_data->persistTime * 1000);
    param.BulletId = reference.effectId;
    param.TailId = m_data->bulletTail;
    param.BounceMax = bounceTimes;
    // Fixed at launch and carried along for the case that the skill is gone on impact. While the
    // skill lives, HitByKind has the parameters gathered afresh.
    param.CalculateParam = GetHurtCalculateParam();
    return SendOff(std::move(param), reference);
}

std::vector<Missile*> AbilitySkill::EmitMissiles(const EffectReference& reference, const Vec3& /*targetPos*/,
                                                 int count, float angle) {
    std::vector<Missile*> missiles;
    if (!m_data || !m_master) return missiles;
    const Vec3 facing = m_master->GetRotation();
    for (int i = 0; i < count; ++i) {
        // Spreads the turns evenly about the facing. Three missiles at 15 degrees turn by -15, 0
        // and 15; two turn by -7.5 and 7.5.
        const float turn = (static_cast<float>(i) - static_cast<float>(count - 1) / 2) * angle;
        Missile* const missile =
            EmitMissile(reference, GetBulletSpeed(), m_data->motionMode,
                        DirectionOf({facing.x, facing.y + turn, facing.z}), m_data->impactMode, IMPACT_RADIUS,
                        m_data->persistMode, static_cast<int>(m_data->persistTime * 1000),
                        m_data->persistDistance, false, m_data->bulletHover);
        if (missile) missiles.push_back(missile);
    }
    return missiles;
}

Missile* AbilitySkill::EmitMissile(const EffectReference& reference, float flySpeed,
                                   MissileMotionMode motionMode, const Vec3& dir,
                                   MissileImpactMode impactMode, float impactRadius,
                                   MissilePersistMode persistMode, int persistTime, float persistDistance,
                                   bool isPenetrating, int hoverTime) {
    if (!m_data || !m_master || !m_target) return nullptr;
    MissileParam param;
    param.CasterActorId = m_master->GetActorId();
    param.CasterRace = m_master->GetActorRace();
    param.HoverTime = hoverTime;
    param.FlySpeed = flySpeed;
    param.FlyFrom = m_master->GetPosition();
    param.FlyMode = motionMode;
    param.FlyVector = dir;
    param.ImpactMode = impactMode;
    param.ImpactTargetRadius = impactRadius;
    param.ImpactTargetRace = m_target->GetActorRace();
    if (HasFlag(impactMode, MissileImpactMode::Track)) param.TrackActorId = m_target->GetActorId();
    param.PersistMode = persistMode;
    param.PersistDistance = persistDistance;
    param.PersistTime = persistTime;
    param.BulletId = reference.effectId;
    param.TailId = m_data->bulletTail;
    param.Penetrating = isPenetrating;
    param.CalculateParam = GetHurtCalculateParam();
    return SendOff(std::move(param), m_data->bulletGraphic);
}

bool AbilitySkill::OnMissileImpacted(Actor* target, Missile* missile, MissileParam* param) {
    if (!target || !missile || !param) return true;
    const Ref<Ability> self = this;
    const Ref<Actor> struck = target;
    // Read before the hit, because the target may be gone after it.
    const uint64_t id = target->GetActorId();
    HitByKind(target);
    if (!self || !m_master) return true;
    ExecuteAction(TriggerTime::OnUseAbility, struck.Get());
    // False keeps the missile going, which takes both a bounce left and a ChangeTarget that has
    // aimed it anew. With BounceMax at 0 it ends here without asking ChangeTarget.
    return param->BounceCount >= param->BounceMax || !ChangeTarget(missile, id);
}

// --- Active skills and heals

bool AbilityActive::ExpendEP() {
    ActorProperty* const numbers = m_master ? m_master->GetActorProperty() : nullptr;
    return numbers && numbers->CostEP();
}
void AbilityActive::PreUseAbility(int count) {
    AbilitySkill::PreUseAbility(count);
    // Paid once for each use, however many hits follow.
    ExpendEP();
}
Ability::UseResult AbilityActive::UseAbility(Actor* target, int /*count*/) {
    // The instant path skips preparing, so it pays for itself below; a skill that can't be used
    // instantly leaves here without paying or acting.
    if (!CanUseInstant()) return UseResult::Success;
    if (!ExpendEP()) return UseResult::Fail;  // two orders in one tick pay once
    ExecuteAction(TriggerTime::OnUseAbility, target);
    return UseResult::Success;
}
// FindFilter asks this last, after layer, state and side have passed.
bool AbilityHeal::FindCustomFilter(const Actor& target) const {
    return target.GetActorProperty() && target.GetActorProperty()->GetPercentHP() != 100;
}

}  // namespace VelmorGames
