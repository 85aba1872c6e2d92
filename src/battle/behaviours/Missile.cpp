/*
 * Flies one shot and reports its impacts to the ability through a delegate. SetParam must come
 * before Play, which fills the budgets and launches; each fixed tick then drives the flight node,
 * and that calls back into the missile for movement, obstacles and arrival. Time, distance, a
 * target or a collision can lead to an impact, depending on the flags in the parameters. Ending is
 * done in two steps: Stop only marks the missile, and a later tick recycles it.
 */
#include "battle/behaviours/Missile.h"

#include <algorithm>

#include "battle/actors/ActorAppearance.h"
#include "battle/actors/ActorManager.h"
#include "battle/actors/Effect.h"
#include "battle/behaviours/ActorTools.h"
#include "battle/level/ZoneManager.h"
#include "framework/util/MathUtil.h"

namespace VelmorGames {

void Ammo::RestoreAvatar() {
    // Only what its effects hang on.
    if (GetActorObject() || !GetAssets()) return;
    SceneObject* const object = SceneObject::Create(std::string(ClassName()));
    SetObject(object);
    OnObjectLoaded(object);
}

bool Ammo::Initialize() {
    if (!Actor::Initialize()) return false;
    RestoreAvatar();
    Reset();
    return true;
}

void Missile::RestoreAvatar() {
    Ammo::RestoreAvatar();
    SceneObject* const object = GetActorObject();
    if (object) object->SetName(Format("Missile_{0}_{1}", ++m_missileCount, GetActorId()));
}

// --- The flight

MissileFly::MissileFly(Missile* missile) : FlyNode(missile, nullptr), m_missile(missile) {}

bool MissileFly::Fly(const MissileParam& param, float maxDistance) {
    switch (param.FlyMode) {
        case MissileMotionMode::Line:
            return StartFlyLine(param.FlyVector, param.FlySpeed, maxDistance);
        case MissileMotionMode::Track:
        case MissileMotionMode::LineTrack:
            // A penetrating shot passes false here, the others true.
            return StartFlyTrack(param.TrackActorId, param.FlySpeed, !param.Penetrating,
                                 param.FlyMode == MissileMotionMode::LineTrack);
        case MissileMotionMode::Curve:
            return true;
    }
    return false;
}

bool MissileFly::OnFlyStepping(float len, const Vec3& step) {
    return m_missile->OnFlyMoving(len, step);
}

bool MissileFly::OnFlyCollisionTest(const Vec3& from, const Vec3& to, const Vec3& direction) {
    return m_missile->OnFlyTest(from, to, direction);
}

void MissileFly::OnFlyArrived(const Vec3& /*pos*/) {
    m_missile->OnFlyArrived();
}

void MissileFly::OnFlyStopped() {
    m_missile->Stop();
}

// --- Life

Missile::Missile(const Template::HeroTemplate& actorTemplate) : Ammo(actorTemplate), m_fly(this) {}

bool Missile::Initialize() {
    return Ammo::Initialize() && m_fly.Init();
}

void Missile::Shutdown() {
    Ammo::Shutdown();
    m_fly.Shutdown();
}

// Drops the parameters and the delegate with all it captured. Initialize ends in this, so SetParam
// has to follow Initialize, and Play does nothing until it has.
void Missile::Reset() {
    m_missileState = MissileState::Pending;
    m_fly.Reset();
    Ammo::Reset();
    m_impactDistLeft = 0;
    m_impactTimeLeft = 0;
    m_param = nullptr;
    m_onImpact = nullptr;
    m_impactTargets.clear();
    m_hoverTimeLeft = 0;
}

void Missile::OnRecycle() {
    constexpr int FADING_TIME = 1000;  // ms
    // The trail stays behind and fades by itself.
    Effect* const tail =
        m_param && m_param->TailId != 0 ? m_actorAppearance->GetEffect(m_param->TailId) : nullptr;
    EffectManager* const effects = GetEffectManager();
    if (tail && effects) {
        // Unbinding hands over ownership, and it comes before Ammo::OnRecycle, so the tail no
        // longer belongs to the appearance when that runs. The EffectManager owns it from then on.
        if (std::unique_ptr<Effect> free = m_actorAppearance->UnbindEffect(*tail)) {
            free->SetDuration(FADING_TIME);
            effects->ManageEffect(std::move(free));
        }
    }
    Ammo::OnRecycle();
    m_fly.OnRecycle();
}

void Missile::SetParam(MissileImpactDelegate onImpact, std::shared_ptr<MissileParam> missileParam) {
    m_onImpact = std::move(onImpact);
    m_param = std::move(missileParam);
}

void Missile::Play() {
    constexpr float LINE_LENGTH = 256;
    if (!m_param) return;
    m_missileState = MissileState::Flying;
    m_impactDistLeft = m_param->ImpactDistance;
    m_impactTimeLeft = m_param->ImpactTime;
    m_hoverTimeLeft = m_param->HoverTime;
    // Without the flag the budget is the ceiling of 128 units or 32000 ms, and running out stops
    // the missile with no impact. With the flag the ability's own figure counts, and running out
    // strikes if Lost is set. The values are written into the shared parameters.
    if (!Persists(MissilePersistMode::Distance)) m_param->PersistDistance = MAX_PERSIST_DISTANCE;
    if (!Persists(MissilePersistMode::Time)) m_param->PersistTime = MAX_PERSIST_TIME;
    for (const int effect : {m_param->BulletId, m_param->TailId}) {
        if (effect != 0) m_actorAppearance->BindEffect(effect);
    }
    // Effects are bound before the launch but started after it, when the appearance already has
    // its place and direction.
    Launch(LINE_LENGTH);
    m_actorAppearance->StartAllEffects();
}

void Missile::Launch(float maxDistance) {
    if (!m_fly.Fly(*m_param, maxDistance)) Stop();
    const Vec3 direction = m_param->FlyVector.Normalised();
    const float yaw = MathUtil::CalcAngleYaw(direction);
    // The actor itself only turns about the vertical; the pitch goes to the appearance alone.
    SetRotation(0, yaw, 0);
    m_actorAppearance->SetPosition(GetPosition());
    m_actorAppearance->SetRotation(MathUtil::CalcAnglePitch(direction), yaw, 0);
}

void Missile::Stop() {
    // Only a mark, so code further up the call, such as the flight or the delegate, can still use
    // the missile.
    m_missileState = MissileState::Recycling;
}

// The hover time and the distance and time budgets run on from where they were, so a redirected
// shot gets no fresh life.
void Missile::ResetFly(MissileMotionMode flyMode, const Vec3& flyFrom, const Vec3& flyVector, float flySpeed,
                       uint64_t flyTarget) {
    constexpr float LINE_LENGTH = 32;
    if (!m_param) return;
    m_param->FlyMode = flyMode;
    m_param->FlyFrom = flyFrom;
    m_param->FlyVector = flyVector;
    m_param->FlySpeed = flySpeed;
    m_param->TrackActorId = flyTarget;
    Launch(LINE_LENGTH);
    m_impactTargets.clear();
}

// --- Ticks

void Missile::OnFixedUpdate(int time, int delta) {
    Ammo::OnFixedUpdate(time, delta);
    if (m_missileState == MissileState::Recycling) {
        // Pending is set first, so that the check for Flying below ends this tick.
        m_missileState = MissileState::Pending;
        GetActorManager()->RecycleActor(this);
    }
    if (m_missileState != MissileState::Flying) return;
    m_hoverTimeLeft -= delta;
    // With HoverTime 100 and ticks of 50, the first leaves 50 and waits, the second leaves 0 and
    // flies. OnFlyMoving looks for targets only below 0, thus from the third tick on.
    if (m_hoverTimeLeft > 0) return;

    m_fly.OnUpdate(time, delta);
    // The flight may have stopped the missile through its callbacks; the timers must not strike
    // after that.
    if (m_missileState != MissileState::Flying) return;
    if (Impacts(MissileImpactMode::Time)) {
        m_impactTimeLeft -= delta;
        // When the delegate refuses, the time left stays below 1 and the strike is tried again on
        // the next tick.
        if (m_impactTimeLeft < 1 && Strike(nullptr)) return;
    }
    m_param->PersistTime -= delta;
    if (m_param->PersistTime >= 0) return;
    if (!Persists(MissilePersistMode::Time)) {
        Stop();
    } else if (Impacts(MissileImpactMode::Lost)) {
        Strike(nullptr);
    }
}

// False is returned only once Stop has been called, and tells the flight to take no further steps.
bool Missile::OnFlyMoving(float len, const Vec3& position) {
    if (Impacts(MissileImpactMode::Distance)) {
        m_impactDistLeft -= len;
        if (m_impactDistLeft <= 0 && Strike(nullptr)) return false;
    }
    m_param->PersistDistance -= len;
    if (m_param->PersistDistance <= 0) {
        if (!Persists(MissilePersistMode::Distance)) {
            Stop();
            return false;
        }
        if (Impacts(MissileImpactMode::Lost) && Strike(nullptr)) return false;
    }
    if (!Impacts(MissileImpactMode::Target) || m_hoverTimeLeft >= 0) return true;
    Actor* const struck = FindStruck(position);
    // A refused or penetrating hit lets it fly on. The target stays remembered either way, so the
    // next step doesn't strike it again.
    if (!struck || !DoImpactProc(struck) || m_param->Penetrating) return true;
    Stop();
    return false;
}

// The first one there whom it hasn't struck yet.
Actor* Missile::FindStruck(const Vec3& position) const {
    const int radius = static_cast<int>(m_param->ImpactTargetRadius);
    for (Actor* const actor : GetZoneManager()->FindInZone(position, radius)) {
        if (actor->GetActorRace() == m_param->ImpactTargetRace && !IsInHand(*actor) && !HasStruck(*actor) &&
            Vec2::Distance(actor->GetPosition().Xz(), position.Xz()) <= actor->GetCapsuleRadius()) {
            return actor;
        }
    }
    return nullptr;
}

bool Missile::HasStruck(const Actor& target) const {
    return std::find(m_impactTargets.begin(), m_impactTargets.end(), target.GetActorId()) !=
           m_impactTargets.end();
}

void Missile::OnFlyArrived() {
    if (!Impacts(MissileImpactMode::Track)) return;
    Actor* const target = FindOnField(*this, m_param->TrackActorId);
    if (!target || target->IsActorDied()) return;
    // A target radius of 0.5 and a capsule of 0.6 give a reach of 1.1, measured in all three
    // dimensions to the track point.
    const float reach = m_param->ImpactTargetRadius + target->GetCapsuleRadius();
    if (Vec3::Distance(GetPosition(), target->GetTrackPoint()) < reach) Strike(target);
}

// Whether neither the ground nor anything on it is in the way of this step.
bool Missile::IsWayFree(const Vec3& from, const Vec3& to, const Vec3& direction) const {
    constexpr float REACH = 0.1f;
    constexpr Vec3 ABOVE{0, REACH, 0};
    // A step that climbs more than 0.1 counts as blocked without asking the manager.
    if (to.y - from.y > REACH) return false;
    const ActorManager& manager = *GetActorManager();
    return manager.IsWayFree(OnGround(*this, from) + ABOVE, direction, REACH) &&
           manager.IsWayFree(to + ABOVE, direction, REACH);
}

bool Missile::OnFlyTest(const Vec3& from, const Vec3& to, const Vec3& direction) {
    if (!Persists(MissilePersistMode::Collide) || IsWayFree(from, to, direction)) return true;
    OnFlyCollided();
    return false;
}
void Missile::OnFlyCollided() {
    // The delegate's answer is ignored here: after a collision the missile ends regardless.
    if (Impacts(MissileImpactMode::Lost)) DoImpactProc(nullptr);
    Stop();
}

// --- Striking

bool Missile::Strike(Actor* target) {
    if (!DoImpactProc(target)) return false;
    Stop();
    return true;
}

// Nobody is struck twice.
bool Missile::DoImpactProc(Actor* target) {
    if (target) {
        if (HasStruck(*target)) return false;
        // Remembered before the delegate runs, so a ResetFly from inside it clears this target too
        // and it can be struck again.
        m_impactTargets.push_back(target->GetActorId());
    }
    // With no delegate the impact counts as dealt, so the missile can still end.
    return !m_onImpact || m_onImpact(target, *this, *m_param);
}

}  // namespace VelmorGames
