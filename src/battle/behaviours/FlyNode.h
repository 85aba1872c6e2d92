#pragma once

#include <span>
#include <vector>

#include "battle/behaviours/BehaviorNode.h"
#include "battle/behaviours/Turning.h"

namespace VelmorGames {

// Moves an actor through the air: straight on, after another actor, or over the cells of a lane. Nothing is
// in its way unless a subclass says so. The end is reported one tick after the last step.
class FlyNode : public BehaviorNode {
public:
    enum class FlyMode { Unknown = 0, Line = 1, Curve = 2, Track = 3, Path = 4 };

    static constexpr float FLY_MAX_STEP = 8;  // of one tick
    static constexpr float FLY_SUB_STEP = 0.25f;
    static constexpr int FLY_CHECK_TIME = 100;  // ms between two looks at the target
    static constexpr float FLY_TRACK_HEIGHT = 1;
    static constexpr float FLY_TRACK_OFFSET = 0.5f;  // a target that moved less isn't aimed at anew
    static constexpr float MAX_TURN_STEP = 180;

    using BehaviorNode::BehaviorNode;

    bool Init() override { return true; }
    void Shutdown() override;
    void Reset() override;
    void OnUpdate(int time, int delta) override;
    void OnRecycle() override;
    void Stop() override;

    // After each small step; false ends the flight.
    virtual bool OnFlyStepping(float /*len*/, const Vec3& /*step*/) { return true; }
    // Before each step; false refuses it, which ends the flight.
    virtual bool OnFlyCollisionTest(const Vec3& /*from*/, const Vec3& /*to*/, const Vec3& /*direction*/) {
        return true;
    }
    virtual void OnFlyArrived(const Vec3& /*pos*/) {}
    virtual void OnFlyStopped() {}

    // All starts answer false when there is no way to fly.
    bool StartFlyLine(const Vec3& vector, float speed, float distance);
    // Unless `isStopOnTrack`, it flies past its target and comes back for it, until the target has gone.
    bool StartFlyTrack(uint64_t trackId, float speed, bool isStopOnTrack, bool ignoreHeight);
    bool StartFlyPoints(const std::vector<Int2>& points);
    bool StartFlyLane(int laneId);
    void StopFly(NodeEnd end);

    bool FlyLine(const Vec3& vDirection, float fSpeed, float fDistance);
    bool FlyLineTo(const Vec3& vTo, float fSpeed);
    // What is left of the lane from where the actor is.
    bool FlyNavLane(int laneId);
    bool FlyNextPoint(bool arrived);
    bool TurnTo(const Vec3& vTo, bool rapid);
    bool TurnTo(float fAngle);
    bool CheckMaster() const { return IsMasterMovable(); }

protected:
    virtual void DoFlyAccel(int time, int delta);
    virtual void DoTurnAccel(int /*time*/, int /*delta*/) {}
    virtual void OnMoveStarted() {}
    virtual void OnTurning(const Vec3& rot);
    void DoFlying(int delta);
    void DoFlyingHD(int delta);
    bool DoFlyTrack();
    void DoTurning(int delta);

    FlyMode m_flyMode = FlyMode::Unknown;
    bool m_flyingHD = false;
    std::vector<Vec3> m_flyPath;  // the first is being flown to
    bool m_ignoreHeight = false;
    uint64_t m_flyTargetId = 0;
    int m_nCheckTime = 0;
    bool m_moving = false;
    Vec3 m_moveTarget;
    Vec3 m_moveVector;  // of length 1
    float m_moveSpeed = 0;
    float m_moveDistance = 0;  // left
    bool m_isActive = false;   // started and not yet reported
    bool m_stopOnTrack = true;
    Turning m_turning{MAX_TURN_STEP};

private:
    Vec3 GetTrackPoint(Actor& target) const;
    void SetPath(std::span<const Int2> cells);
    bool StartFlyPath();

    uint32_t m_legCount = 0;  // tells one leg of the flight from the next
};

}  // namespace VelmorGames
