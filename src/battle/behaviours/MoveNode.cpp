/*
 * Walks the actor along a straight line, tick by tick. OnUpdate has DoMovingHD take the step that
 * NextStep works out from speed and time, cut into sub-steps that are each put on the ground and
 * tested before the actor is moved. m_isMoving holds while there is line left, m_isActive until
 * the end is reported. Arriving or colliding clears just the first, so the next update reports
 * Done through StopMove. Nothing here starts a move: line, speed and flags come from a derived
 * node.
 */
#include "battle/behaviours/MoveNode.h"

#include <algorithm>

#include "battle/actors/ActorManager.h"
#include "battle/behaviours/ActorTools.h"

namespace VelmorGames {

void MoveNode::Shutdown() {
    BehaviorNode::Shutdown();
    m_isMoving = false;
    m_isActive = false;
}

void MoveNode::Reset() {
    BehaviorNode::Reset();
    m_isMoving = false;
    m_isActive = false;
    m_moveSpeed = 0;
    m_moveDistance = 0;
}

void MoveNode::OnUpdate(int time, int delta) {
    if (m_paused) return;
    if (m_isMoving) {
        DoMoveAccel(time, delta);
        DoMovingHD(time, delta);
    } else if (m_isActive) {
        StopMove(NodeEnd::Done);
    }
}

void MoveNode::OnPlayOver() {
    if (m_isMoving) StopMove(NodeEnd::Silent);
}

// The cap keeps a long tick from carrying the actor far. 50 ms at speed 4 give a step of 0.2; with
// 0.15 left, Clamp cuts it to 0.15 and it is the last.
MoveNode::Step MoveNode::NextStep(int delta) const {
    const float length = std::min(static_cast<float>(delta) * 0.001f * m_moveSpeed, MOVE_MAX_STEP);
    if (m_moveDistance - length > 0) return {length, false};
    return {Clamp(m_moveDistance, length), true};
}

void MoveNode::DoMoving(int /*time*/, int delta) {
    if (!CheckMaster()) {
        StopMove(NodeEnd::Aborted);
        return;
    }
    const Step step = NextStep(delta);
    const Vec3 from = m_master->GetPosition();
    const Vec3 to = OnGround(*m_master, from + m_moveVector * step.m_length);
    if (!CheckCollision(from, to, m_moveVector)) {
        OnCollision();
        return;
    }
    m_master->SetPosition(to);
    m_moveDistance -= step.m_length;
    if (step.m_isLast) OnArrived();
    OnMoving(from, to);
}

void MoveNode::DoMovingHD(int /*time*/, int delta) {
    if (!CheckMaster()) {
        StopMove(NodeEnd::Aborted);
        return;
    }
    const Step step = NextStep(delta);
    if (step.m_length <= 0) {
        StartWait();
        return;
    }
    const Vec3 start = m_master->GetPosition();
    Vec3 from = start, to = start;
    bool isFree = true, goesOn = true;
    for (float rest = step.m_length; rest > 0 && goesOn; rest -= MOVE_SUB_STEP) {
        const float length = std::min(rest, MOVE_SUB_STEP);
        to = OnGround(*m_master, from + m_moveVector * length);
        isFree = CheckCollision(from, to, m_moveVector);
        if (!isFree) break;
        m_master->SetPosition(to);
        from = to;
        goesOn = OnSubMoving(length, to);
    }
    // Refused at the first sub-step: nothing was walked, so the distance stays, and unless
    // StartWait clears m_isMoving the next tick tries again.
    if (!isFree && from == start) {
        StartWait();
        return;
    }
    m_moveDistance -= step.m_length;
    if (!isFree) OnCollision();
    if (step.m_isLast) OnArrived();
    OnMoving(start, to);
    if (step.m_isLast) OnArrived(m_master->GetPosition());
}

void MoveNode::OnMoving(const Vec3& /*last*/, const Vec3& cur) {
    m_master->SyncPosition();
    OnNodeMoving(cur);
}

void MoveNode::OnArrived() {
    m_isMoving = false;
}

void MoveNode::OnCollision() {
    m_isMoving = false;
}

void MoveNode::StopMove(NodeEnd end) {
    m_master->SyncAppearance();
    // Cleared before the callbacks, so that a move begun from within them isn't wiped out here.
    m_isMoving = false;
    m_isActive = false;
    OnMoveStopped();
    OnNodeDone(end);
}

float MoveNode::Clamp(float a, float b) const {
    return std::min(a, b);
}

// Whether nothing stands close ahead, knee-high.
bool MoveNode::IsWayFree(const Vec3& from, const Vec3& direction) const {
    return m_master->GetActorManager()->IsWayFree(from + Vec3{0, MOVE_COLLISION_RADIUS, 0}, direction,
                                                  MOVE_COLLISION_RADIUS);
}

// Limits the rise alone; a drop passes the height test at any depth.
bool MoveNode::CheckCollision(const Vec3& from, const Vec3& to, const Vec3& direction) const {
    return to.y - from.y <= MOVE_COLLISION_RADIUS && IsWayFree(from, direction);
}

// Probes at every 0.275 of the way and at its end: 0.6 is tested at 0, 0.275, 0.55 and 0.6.
// Without length the loop, and its division, is skipped.
bool MoveNode::CheckCollisionHD(const Vec3& from, const Vec3& to, const Vec3& direction) const {
    if (to.y - from.y > MOVE_COLLISION_RADIUS) return false;
    constexpr float SPACE = MOVE_COLLISION_RADIUS / 2;
    const Vec3 way = to - from;
    const float length = way.Length();
    for (float at = 0; at < length; at += SPACE) {
        if (!IsWayFree(from + way * (at / length), direction)) return false;
    }
    return IsWayFree(to, direction);
}

}  // namespace VelmorGames
