/*
 * Flies an actor leg by leg: each start ends in FlyLine, which sets direction, speed and distance
 * left, and OnUpdate then takes one step a tick. Lines and tracks move in small sub-steps through
 * DoFlyingHD, paths in one step through DoFlying. A tracking flight is aimed anew from time to
 * time, and a path goes on to its next point when one is reached. The flight is over when m_moving
 * falls; m_isActive stays up until the next tick, which reports the end through StopFly.
 */
#include "battle/behaviours/FlyNode.h"

#include <algorithm>

#include "battle/actors/Actor.h"
#include "battle/actors/ActorAppearance.h"
#include "battle/actors/ActorManager.h"
#include "battle/actors/ActorProperty.h"
#include "battle/behaviours/ActorTools.h"
#include "battle/behaviours/PatrolNode.h"
#include "battle/level/ZoneManager.h"
#include "framework/util/MathUtil.h"

namespace VelmorGames {
namespace {

// Whether the cell lies in the rectangle that two cells span.
bool IsBetween(const Int2& cell, const Int2& a, const Int2& b) {
    return cell.x >= std::min(a.x, b.x) && cell.x <= std::max(a.x, b.x) && cell.y >= std::min(a.y, b.y) &&
           cell.y <= std::max(a.y, b.y);
}

}  // namespace

void FlyNode::Shutdown() {
    BehaviorNode::Shutdown();
    m_moving = false;
    m_isActive = false;
}

void FlyNode::Reset() {
    BehaviorNode::Reset();
    m_flyMode = FlyMode::Unknown;
    m_flyingHD = false;
    m_flyPath.clear();
    m_ignoreHeight = false;
    m_flyTargetId = 0;
    m_nCheckTime = 0;
    m_moving = false;
    m_moveSpeed = 0;
    m_moveDistance = 0;
    m_isActive = false;
    m_stopOnTrack = true;
    m_turning.End();
}

void FlyNode::OnRecycle() {
    BehaviorNode::OnRecycle();
    m_isActive = false;
}

void FlyNode::Stop() {
    BehaviorNode::Stop();
    if (m_moving) StopFly(NodeEnd::Silent);
}

// Both flags fall before the two callbacks, so a flight that is started from within them isn't
// switched off again here.
void FlyNode::StopFly(NodeEnd end) {
    m_master->SyncAppearance();
    m_moving = false;
    m_isActive = false;
    OnFlyStopped();
    OnNodeDone(end);
}

// --- Starting

bool FlyNode::FlyLine(const Vec3& vDirection, float fSpeed, float fDistance) {
    // Too short a way has no usable direction. It is refused before anything changes, so the leg
    // under way keeps its values.
    if (fDistance < MathUtil::MATH_MIN_FLOAT) return false;
    ++m_legCount;
    m_moveVector = vDirection.Normalised();
    m_moveTarget = m_master->GetPosition() + m_moveVector * fDistance;
    m_moveSpeed = fSpeed;
    m_moveDistance = fDistance;
    m_moving = true;
    OnMoveStarted();
    return true;
}

bool FlyNode::FlyLineTo(const Vec3& vTo, float fSpeed) {
    const Vec3 way = vTo - m_master->GetPosition();
    return FlyLine(way, fSpeed, way.Length());
}

bool FlyNode::StartFlyLine(const Vec3& vector, float speed, float distance) {
    if (!FlyLine(vector, speed, distance)) return false;
    m_flyMode = FlyMode::Line;
    m_flyingHD = true;
    m_isActive = true;
    m_stopOnTrack = true;
    return true;
}

Vec3 FlyNode::GetTrackPoint(Actor& target) const {
    Vec3 point = target.GetTrackPoint();
    // With the target's height replaced by the actor's own, the way to it is level.
    if (m_ignoreHeight) point.y = m_master->GetPosition().y;
    return point;
}

bool FlyNode::StartFlyTrack(uint64_t trackId, float speed, bool isStopOnTrack, bool ignoreHeight) {
    m_flyTargetId = trackId;
    m_ignoreHeight = ignoreHeight;
    Actor* const target = m_master->GetActorManager()->FindActor(trackId);
    if (!target || !FlyLineTo(GetTrackPoint(*target), speed)) return false;
    m_flyMode = FlyMode::Track;
    m_flyingHD = true;
    m_isActive = true;
    m_stopOnTrack = isStopOnTrack;
    return true;
}

// Aims at the target anew. False when the flight is over.
bool FlyNode::DoFlyTrack() {
    Actor* const target = FindOnField(*m_master, m_flyTargetId);
    if (!target) return false;
    const Vec3 point = GetTrackPoint(*target);
    TurnTo(point, true);
    // The leg under way still ends near enough to the target, so it is kept. Without a stop on the
    // target this is skipped and each look aims anew; at 20 units a second the actor covers 2
    // units between looks, which lets it shoot past and turn back.
    if (m_stopOnTrack && Vec3::Distance(point, m_moveTarget) <= FLY_TRACK_OFFSET) return true;
    // No distance left to the target ends a flight that stops there, while the other kind keeps
    // its old leg and flies on.
    return FlyLineTo(point, m_moveSpeed) || !m_stopOnTrack;
}

bool FlyNode::StartFlyPoints(const std::vector<Int2>& points) {
    if (!CheckMaster() || points.empty()) return false;
    SetPath(points);
    return StartFlyPath();
}

bool FlyNode::StartFlyLane(int laneId) {
    return CheckMaster() && FlyNavLane(laneId) && StartFlyPath();
}

void FlyNode::SetPath(std::span<const Int2> cells) {
    m_flyPath.clear();
    for (const Int2& cell : cells)
        m_flyPath.push_back(GetZoneManager()->ZoneToWorld(cell) + Vec3{0, FLY_TRACK_HEIGHT, 0});
}

bool FlyNode::StartFlyPath() {
    // The speed has to be known before FlyNextPoint, which hands it to the first leg.
    m_moveSpeed = m_master->GetActorProperty()->GetMoveSpeed();
    if (!FlyNextPoint(false)) return false;
    m_flyMode = FlyMode::Path;
    m_flyingHD = false;
    m_isActive = true;
    m_stopOnTrack = true;
    m_master->GetActorAppearance()->SetFloat("MoveSpeed", m_moveSpeed);
    return true;
}

// Fills m_flyPath and answers false when nothing is left to fly, as on the last cell of the lane.
// For cells (0,0), (5,0), (5,3), an actor on (3,0) gets the last two, one on (5,0) only (5,3).
bool FlyNode::FlyNavLane(int laneId) {
    ZoneManager* const zone = GetZoneManager();
    const std::vector<Int2> cells = zone->GetTrackPoints(laneId);
    const Int2 present = zone->WorldToZone(m_master->GetPosition());
    // Behind the cell that the actor is in, else behind the one before the stretch that it is on.
    size_t next = std::find(cells.begin(), cells.end(), present) - cells.begin() + 1;
    // A cell that isn't found gives size + 1, the last cell gives just size, so only the former
    // gets here. If no stretch holds the actor either, next stays 0 and it flies the whole lane.
    if (next > cells.size()) {
        next = 0;
        for (size_t i = 1; i < cells.size() && next == 0; ++i) {
            if (IsBetween(present, cells[i - 1], cells[i])) next = i;
        }
    }
    SetPath(std::span(cells).subspan(next));
    return !m_flyPath.empty();
}

// Drops the points that are done and starts the leg to the next. `arrived` vouches for the first
// point alone, as the actor may have flown past it; those after it are dropped only when nearer
// than 0.01, which also skips doubled points. False means that the path is used up.
bool FlyNode::FlyNextPoint(bool arrived) {
    constexpr float NEAR_POINT = 0.01f;
    while (!m_flyPath.empty()) {
        const Vec3 point = m_flyPath.front();
        if (!arrived && Vec3::Distance(m_master->GetPosition(), point) >= NEAR_POINT) {
            FlyLineTo(point, m_moveSpeed);
            TurnTo(point, false);
            return true;
        }
        if (auto* const patrol = dynamic_cast<PatrolNode*>(m_parent)) {
            patrol->OnArrivedPoint(GetZoneManager()->WorldToZone(point));
        }
        m_flyPath.erase(m_flyPath.begin());
        arrived = false;
    }
    return false;
}

// --- Ticks

void FlyNode::OnUpdate(int time, int delta) {
    BehaviorNode::OnUpdate(time, delta);
    if (m_paused) return;
    if (!m_moving) {
        // The last step only lowered m_moving, in the tick before; here the end is reported, once,
        // since StopFly lowers m_isActive.
        if (m_isActive) StopFly(NodeEnd::Done);
        return;
    }
    if (m_flyMode == FlyMode::Track) {
        m_nCheckTime -= delta;
        if (m_nCheckTime <= 0) {
            m_nCheckTime = FLY_CHECK_TIME;
            // The rest of this tick then moves nothing, and the next one reports the end.
            if (!DoFlyTrack()) m_moving = false;
        }
    }
    if (m_moving) {
        DoFlyAccel(time, delta);
        if (m_flyingHD) {
            DoFlyingHD(delta);
        } else {
            DoFlying(delta);
        }
    }
    DoTurnAccel(time, delta);
    DoTurning(delta);
}

// On a lane it slows down and speeds up as walkers do. What was shot keeps its speed.
void FlyNode::DoFlyAccel(int /*time*/, int /*delta*/) {
    if (m_flyMode != FlyMode::Path) return;
    const float speed = m_master->GetActorProperty()->GetMoveSpeed();
    // An exact comparison will do, since m_moveSpeed is a copy of the same property; it spares the
    // appearance a call in ticks without a change.
    if (speed == m_moveSpeed) return;
    m_moveSpeed = speed;
    m_master->GetActorAppearance()->SetFloat("MoveSpeed", speed);
}

void FlyNode::DoFlying(int delta) {
    if (!CheckMaster()) {
        StopFly(NodeEnd::Aborted);
        return;
    }
    float step = std::min(static_cast<float>(delta) * 0.001f * m_moveSpeed, FLY_MAX_STEP);
    const bool isLast = m_stopOnTrack && m_moveDistance - step <= 0;
    // Between two points of a path the actor flies on, past the first by part of a step.
    const bool isCut = isLast && (m_flyMode != FlyMode::Path || m_flyPath.size() < 2);
    if (isCut) step = m_moveDistance;

    const Vec3 from = m_master->GetPosition(), to = from + m_moveVector * step;
    if (!OnFlyCollisionTest(from, to, m_moveVector)) {
        m_moving = false;
        return;
    }
    m_master->SetPosition(to);
    // This must come before FlyNextPoint, which sets the distance of the new leg.
    m_moveDistance -= step;
    if (isLast) m_moving = m_flyMode == FlyMode::Path && FlyNextPoint(true);
    m_master->SyncPosition();
    if (isLast && !m_moving) OnFlyArrived(to);
}

// Splits the step of a tick into pieces of at most 0.25, so that fast flights are tested for
// collisions along the way: 20 units a second in a tick of 50 ms is 1 unit, or four tests.
void FlyNode::DoFlyingHD(int delta) {
    float step = std::min(static_cast<float>(delta) * 0.001f * m_moveSpeed, FLY_MAX_STEP);
    const bool isLast = m_stopOnTrack && m_moveDistance - step <= 0;
    if (isLast) step = m_moveDistance;
    if (step <= 0) {
        m_moving = false;
        return;
    }

    // FlyLine raises the count. If OnFlyStepping starts a new leg, the rest of this step must
    // neither move the actor nor be taken off the new distance.
    const uint32_t leg = m_legCount;
    Vec3 to;
    for (float rest = step; rest > 0; rest -= FLY_SUB_STEP) {
        const float length = std::min(rest, FLY_SUB_STEP);
        const Vec3 from = m_master->GetPosition();
        to = from + m_moveVector * length;
        if (!OnFlyCollisionTest(from, to, m_moveVector)) {
            if (rest < step) break;
            m_moving = false;
            return;
        }
        m_master->SetPosition(to);
        m_master->SyncPosition();
        const bool goesOn = OnFlyStepping(length, to);
        // It may have been sent off again by what it struck.
        if (leg != m_legCount) return;
        if (!goesOn) {
            m_moving = false;
            break;
        }
    }
    m_moveDistance -= step;
    if (!isLast) return;
    m_moving = false;
    OnFlyArrived(to);
}

// --- Turning

bool FlyNode::TurnTo(const Vec3& vTo, bool rapid) {
    const float yaw = MathUtil::CalcAngleYaw(vTo - m_master->GetPosition());
    if (!rapid) return TurnTo(yaw);
    m_master->SetRotation({0, yaw, 0});
    m_master->SyncRotation();
    // Ends a gradual turn that is still running, which would otherwise pull the actor away from
    // the yaw just set.
    m_turning.End();
    return true;
}

bool FlyNode::TurnTo(float fAngle) {
    return m_turning.Begin(*m_master, fAngle);
}

void FlyNode::DoTurning(int delta) {
    if (m_turning.IsTurning()) OnTurning(m_turning.Step(*m_master, delta));
}

void FlyNode::OnTurning(const Vec3& rot) {
    OnNodeRotating(rot);
}

}  // namespace VelmorGames
