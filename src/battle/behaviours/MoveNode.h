#pragma once

#include "battle/behaviours/BehaviorNode.h"

namespace VelmorGames {

// Moves the actor along a straight line on the ground, as far as it isn't too steep and nothing stands in
// the way. Base of the walking node.
class MoveNode : public BehaviorNode {
public:
    static constexpr float MOVE_MAX_STEP = 1;  // of one tick
    static constexpr float MOVE_SUB_STEP = 0.01f;
    static constexpr float MOVE_COLLISION_RADIUS = 0.55f;  // also the highest step up

    using BehaviorNode::BehaviorNode;

    bool Init() override { return true; }
    void Shutdown() override;
    void Reset() override;
    void OnUpdate(int time, int delta) override;
    void OnPlayOver() override;

    virtual void DoMoveAccel(int /*time*/, int /*delta*/) {}
    virtual void DoMoving(int time, int delta);
    // The same step taken in small ones.
    virtual void DoMovingHD(int time, int delta);
    virtual void OnMoving(const Vec3& last, const Vec3& cur);
    // After each small step; false ends them.
    virtual bool OnSubMoving(float /*len*/, const Vec3& /*step*/) { return true; }
    virtual void OnArrived();
    virtual void OnArrived(const Vec3& /*pos*/) {}
    virtual void OnCollision();
    virtual void OnMoveStopped() {}
    virtual void StartWait() {}
    virtual void StopMove(NodeEnd end);
    // How long the step is that ends a line.
    virtual float Clamp(float a, float b) const;
    // False when the step is refused.
    virtual bool CheckCollision(const Vec3& from, const Vec3& to, const Vec3& direction) const;
    virtual bool CheckCollisionHD(const Vec3& from, const Vec3& to, const Vec3& direction) const;

    bool CheckMaster() const { return IsMasterMovable(); }
    bool IsActive() const { return m_isActive; }

protected:
    // How far the actor gets in this tick, and whether that ends the line.
    struct Step {
        float m_length = 0;
        bool m_isLast = false;
    };
    Step NextStep(int delta) const;
    bool IsWayFree(const Vec3& from, const Vec3& direction) const;

    bool m_isMoving = false;
    Vec3 m_moveTarget;
    Vec3 m_moveVector;  // of length 1
    float m_moveSpeed = 0;
    float m_moveDistance = 0;  // left
    bool m_isActive = false;   // started and not yet reported
};

}  // namespace VelmorGames
