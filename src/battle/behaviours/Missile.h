#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "battle/actors/Actor.h"
#include "battle/behaviours/FlyNode.h"

namespace VelmorGames {

enum class XAMMO_SUBTYPE { GENERAL = 0, BOMB = 1, MISSILE = 2, TRAP = 3, VISION = 4 };

// What abilities send or lay out: missiles and traps.
class Ammo : public Actor {
    VELMOR_CLASS(Ammo);

    using Actor::Actor;

    bool Initialize() override;
    void RestoreAvatar() override;
    virtual void Play() {}
    virtual void Stop() {}

    XAMMO_SUBTYPE GetSubType() const { return m_subType; }

protected:
    XAMMO_SUBTYPE m_subType = XAMMO_SUBTYPE::GENERAL;
};

enum class MissileMotionMode { Line = 0, Track = 1, LineTrack = 2, Curve = 3 };

// Flags.
enum class MissilePersistMode { None = 0, Collide = 1, Distance = 2, Time = 4, Track = 8 };
enum class MissileImpactMode { None = 0, Distance = 1, Time = 2, Target = 4, Track = 8, Lost = 16 };

// One shot, as its ability wants it. The missile counts its budgets down in here.
struct MissileParam {
    MissileMotionMode FlyMode = MissileMotionMode::Line;
    int HoverTime = 0;  // ms before it moves
    Vec3 FlyFrom;
    Vec3 FlyVector;
    MissilePersistMode PersistMode = MissilePersistMode::None;
    float PersistDistance = 0;
    int PersistTime = 0;  // ms
    MissileImpactMode ImpactMode = MissileImpactMode::None;
    float ImpactDistance = 0;
    int ImpactTime = 0;  // ms
    float ImpactTargetRadius = 0.5f;
    ActorRace ImpactTargetRace = ActorRace::Unknown;  // whom it may strike on its way
    uint64_t CasterActorId = 0;
    ActorRace CasterRace = ActorRace::Unknown;
    uint64_t TrackActorId = 0;
    float FlySpeed = 0;  // units a second
    bool TrackStop = false;
    bool Penetrating = false;  // flies on after a strike
    int BulletId = 0;          // effects; 0 for none
    int ImpactId = 0;
    int TailId = 0;
    int layerMask = 0;
    HurtCalculateParam CalculateParam;
    int BounceMax = 0, BounceCount = 0;
};

class Missile;

// `target` is null when the shot ends without one. True when the impact has been dealt: the missile may end.
// The ability may have gone by then: capture a Ref.
using MissileImpactDelegate = std::function<bool(Actor* target, Missile& missile, MissileParam& param)>;

class MissileFly : public FlyNode {
public:
    explicit MissileFly(Missile* missile);

    bool OnFlyStepping(float len, const Vec3& step) override;
    bool OnFlyCollisionTest(const Vec3& from, const Vec3& to, const Vec3& direction) override;
    void OnFlyArrived(const Vec3& pos) override;
    void OnFlyStopped() override;

    // False when there is no way to fly. A curve begins no flight.
    bool Fly(const MissileParam& param, float maxDistance);

private:
    Missile* m_missile;
};

// Carries one shot of an ability: flies straight on or after a target, and tells the ability where it
// strikes.
class Missile : public Ammo {
    VELMOR_CLASS(Missile);

    enum class MissileState { Pending = 0, Flying = 1, Recycling = 2, Recycled = 3 };

    static constexpr float MAX_PERSIST_DISTANCE = 128;
    static constexpr int MAX_PERSIST_TIME = 32000;  // ms

    explicit Missile(const Template::HeroTemplate& actorTemplate);

    bool Initialize() override;
    void RestoreAvatar() override;
    void OnFixedUpdate(int time, int delta) override;
    void Shutdown() override;
    void Reset() override;
    void OnRecycle() override;

    // Before Play.
    void SetParam(MissileImpactDelegate onImpact, std::shared_ptr<MissileParam> missileParam);
    const std::shared_ptr<MissileParam>& GetParam() const { return m_param; }
    void Play() override;
    // It is gone with the next tick.
    void Stop() override;
    // Sends it off again; it may then strike the same targets once more.
    void ResetFly(MissileMotionMode flyMode, const Vec3& flyFrom, const Vec3& flyVector, float flySpeed,
                  uint64_t flyTarget);

    // --- Told by its flight.
    bool OnFlyMoving(float len, const Vec3& position);
    void OnFlyArrived();
    bool OnFlyTest(const Vec3& from, const Vec3& to, const Vec3& direction);
    void OnFlyCollided();

private:
    static inline int m_missileCount = 0;
    bool Impacts(MissileImpactMode mode) const { return HasFlag(m_param->ImpactMode, mode); }
    bool Persists(MissilePersistMode mode) const { return HasFlag(m_param->PersistMode, mode); }
    // True when the missile ends with that.
    bool Strike(Actor* target);
    bool DoImpactProc(Actor* target);
    Actor* FindStruck(const Vec3& position) const;
    bool HasStruck(const Actor& target) const;
    bool IsWayFree(const Vec3& from, const Vec3& to, const Vec3& direction) const;
    void Launch(float maxDistance);

    MissileState m_missileState = MissileState::Pending;
    MissileFly m_fly;
    std::shared_ptr<MissileParam> m_param;
    MissileImpactDelegate m_onImpact;
    int m_hoverTimeLeft = 0;
    float m_impactDistLeft = 0;
    int m_impactTimeLeft = 0;
    std::vector<uint64_t> m_impactTargets;  // struck already
};

}  // namespace VelmorGames
