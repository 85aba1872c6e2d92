/*
 * Walks the actor along cells found by the zone manager, towards one target or a line of them.
 * StartMoveTo and StartMovePoints set the way up, and MoveTo heads for one cell at a time;
 * OnArrived then takes the next cell, or the next point of the line once the cells are used up.
 * OnUpdate moves and turns in the same tick. When both are over it first asks the parent through
 * PreWalkFinish, and reports Done a tick later if nothing new has begun.
 */
#include "battle/behaviours/WalkNode.h"

#include <algorithm>

#include "battle/actors/Actor.h"
#include "battle/actors/ActorAppearance.h"
#include "battle/actors/ActorProperty.h"
#include "battle/behaviours/ActorBehavior.h"
#include "battle/behaviours/PatrolNode.h"
#include "battle/level/PathManager.h"
#include "battle/level/ZoneManager.h"
#include "framework/util/MathUtil.h"

namespace VelmorGames {
namespace {

constexpr float NEAR_CELL = 0.1f;    // closer to a cell's centre, the actor has been there
constexpr float NEAR_TARGET = 0.5f;  // the same for a target

Vec2 CentreOf(const Int2& cell) {
    // Cells are one unit wide: cell (3, 4) has its centre at x 3.5 and z 4.5.
    return {static_cast<float>(cell.x) + 0.5f, static_cast<float>(cell.y) + 0.5f};
}

bool IsDestination(const Vec3& spot) {
    return PathManager::Instance()->CheckDest(spot);
}

}  // namespace

void WalkNode::Reset() {
    MoveNode::Reset();
    m_listMovePoint.clear();
    m_pathTarget = {};
    m_speedScale = 1;
    m_waiting = false;
    m_waitRetry = m_waitTime = m_pathRetry = 0;
    m_turning.End();
}

void WalkNode::OnActivate(BehaviorNode* parent) {
    MoveNode::OnActivate(parent);
    if (m_effectConfigId > 0) m_effectUniqueId = m_master->AppendEffect(m_effectConfigId);
}

void WalkNode::OnDeactivate() {
    MoveNode::OnDeactivate();
    m_isActive = false;
    // The id is set to zero as it is handed over, so one effect is stopped only once.
    if (m_effectUniqueId != 0) m_master->StopEffect(std::exchange(m_effectUniqueId, 0));
}

// --- Starting and ending

WalkResult WalkNode::StartMoveTo(const Vec3& wanted, float scale) {
    Vec3 target = wanted;
    if (!CheckMaster() || !AdjustDest(target)) return WalkResult::Failed;
    m_master->SyncAppearance();
    m_pathTarget = target;
    m_pathRetry = MAX_PATH_RETRY;

    const Vec3 position = m_master->GetPosition();
    const Vec3 spot{position.x, target.y, position.z};
    const bool isDestination = IsDestination(target);
    // A target that is no destination is still walked towards, as long as the actor itself stands
    // on one.
    if (!isDestination && !IsDestination(spot)) return WalkResult::Failed;
    if (Vec3::Distance(spot, target) <= NEAR_TARGET) {
        if (isDestination) {
            m_master->SetPosition(target);
            m_master->SyncAppearance();
        }
        return WalkResult::Done;
    }

    // Points left over from StartMovePoints would otherwise be taken up again when this walk's
    // cells run out.
    m_listMoveLine.clear();
    FindPathTo(target);
    // The answer of FindPathTo isn't needed above, as an empty path makes this call fail.
    if (!MoveNextPoint(false)) return WalkResult::Failed;
    BeginWalk(scale);
    return WalkResult::Success;
}

bool WalkNode::StartMovePoints(const std::vector<Int2>& points) {
    if (!CheckMaster() || points.empty()) return false;
    m_listMoveLine.clear();
    for (const Int2& cell : points)
        m_listMoveLine.push_back(CentreOf(cell));
    if (!MoveNextLine(false)) return false;
    BeginWalk(1);
    return true;
}

void WalkNode::BeginWalk(float scale) {
    // This runs only after a way was found, so a failed start leaves the count and m_isActive as
    // they were.
    ++m_walkCount;
    m_isActive = true;
    m_speedScale = scale;
    m_moveSpeed = m_master->GetActorProperty()->GetMoveSpeed() * scale;
    m_master->GetActorAppearance()->SetFloat("MoveSpeed", m_moveSpeed);
    PlayWalkSound();
}

void WalkNode::StopMoving() {
    m_master->SyncAppearance();
    if (m_isMoving) m_master->GetActorAppearance()->SetFloat("MoveSpeed", 0);
    StopWalkSound();
    m_isMoving = false;
    m_listMovePoint.clear();
    m_waiting = false;
}

void WalkNode::StopMove(NodeEnd end) {
    if (IsWorking() || m_isActive) m_master->GetActorAppearance()->SetFloat("MoveSpeed", 0);
    StopWalkSound();
    // First all of this: whoever hears of the end may send the actor off again.
    m_listMovePoint.clear();
    m_waiting = false;
    m_turning.End();
    MoveNode::StopMove(end);
}

bool WalkNode::Break(BreakType breakType, int /*param*/) {
    if (breakType != BreakType::Move && IsWorking()) StopMove(NodeEnd::Silent);
    return true;
}

void WalkNode::Stop() {
    MoveNode::Stop();
    if (IsWorking()) StopMove(NodeEnd::Silent);
}

void WalkNode::OnPlayOver() {
    Stop();
}

// --- The way

// From the actor's cell on, without that cell when the actor has left its centre for the next one.
bool WalkNode::FindPathTo(const Vec3& target) {
    m_listMovePoint = GetZoneManager()->FindPath(m_master->GetPosition(), target);
    if (m_listMovePoint.size() < 2) return !m_listMovePoint.empty();
    const Vec2 first = CentreOf(m_listMovePoint[0]), second = CentreOf(m_listMovePoint[1]);
    // With centres at 0.5 and 1.5, an actor at 0.7 is 0.8 from the second, less than the 1 between
    // them, so the first cell is dropped. From 0.3 it is 1.2, and the actor goes to the first
    // centre before the second.
    if (Vec2::Distance(m_master->GetPosition().Xz(), second) <= Vec2::Distance(first, second)) {
        m_listMovePoint.erase(m_listMovePoint.begin());
    }
    return true;
}

bool WalkNode::MoveNextPoint(bool bArrived) {
    if (bArrived && !m_listMovePoint.empty()) m_listMovePoint.erase(m_listMovePoint.begin());
    while (!m_listMovePoint.empty()) {
        const Int2 cell = m_listMovePoint.front();
        const Vec3 position = m_master->GetPosition();
        const Vec2 centre = CentreOf(cell);
        if (Vec2::Distance(position.Xz(), centre) <= NEAR_CELL) {
            m_listMovePoint.erase(m_listMovePoint.begin());
            continue;
        }
        // Cells ahead may have been blocked since the way was found.
        const std::vector<Int2> path = GetZoneManager()->FindPath(position, m_pathTarget);
        // A cell missing from a fresh path counts as blocked. The list is then replaced and the
        // loop goes on with its new first cell; an empty path ends the loop with false.
        if (std::find(path.begin(), path.end(), cell) != path.end()) {
            MoveTo({centre.x, position.y, centre.y});
            return true;
        }
        FindPathTo(m_pathTarget);
    }
    return false;
}

bool WalkNode::MoveNextLine(bool bArrived) {
    while (!m_listMoveLine.empty()) {
        const Vec2 point = m_listMoveLine.front();
        const Vec3 position = m_master->GetPosition();
        // A point less than 0.5 away counts as visited without a walk: an actor 0.3 from the first
        // point has that one reported to the patrol and removed, and the second is tried at once.
        if (!bArrived && Vec2::Distance(position.Xz(), point) >= NEAR_TARGET) {
            m_pathTarget = {point.x, position.y, point.y};
            m_pathRetry = MAX_PATH_RETRY;
            FindPathTo(m_pathTarget);
            return MoveNextPoint(false);
        }
        if (auto* const patrol = dynamic_cast<PatrolNode*>(m_parent)) patrol->OnArrivedPoint(point);
        m_listMoveLine.erase(m_listMoveLine.begin());
        // The arrival holds for one point only; the distance to the next one has to be measured.
        bArrived = false;
    }
    return false;
}

void WalkNode::MoveTo(const Vec3& target) {
    const Vec3 way = target - m_master->GetPosition();
    const Vec3 level{way.x, 0, way.z};
    m_moveTarget = target;
    m_moveVector = level.Normalised();
    m_moveDistance = level.Length();
    if (std::exchange(m_waiting, false)) StopWait();
    m_isMoving = true;
    m_waitRetry = 1;
    OnMoveNextPoint();
    m_turning.Begin(*m_master, MathUtil::CalcAngleYaw(level));
}

void WalkNode::OnArrived() {
    // A walk begun inside OnWalkArrived sets m_isMoving as well, so only the changed count shows
    // that the list of cells now belongs to another walk.
    const uint32_t walk = m_walkCount;
    m_behavior->OnWalkArrived();
    // What the actor met in this cell may have stopped it or sent it elsewhere.
    if (!m_isMoving || walk != m_walkCount) return;
    if (!MoveNextPoint(true) && !MoveNextLine(true)) m_isMoving = false;
}

// --- Ticks

void WalkNode::OnUpdate(int time, int delta) {
    if (m_paused) return;
    if (m_isMoving) {
        if (m_waiting) {
            DoWaiting(delta);
        } else {
            DoMoveAccel(time, delta);
            DoMoving(time, delta);
        }
    } else if (!m_turning.IsTurning()) {
        if (m_isActive) StopMove(NodeEnd::Done);
        return;
    }
    if (m_turning.IsTurning()) {
        DoTurnAccel(time, delta);
        OnNodeRotating(m_turning.Step(*m_master, delta));
    }
    // The parent is asked in the tick of the last step, so a walk it begins here follows on
    // directly, before Done would be reported.
    if (m_isActive && !IsWorking() && m_parent) m_parent->PreWalkFinish();
}

void WalkNode::DoMoveAccel(int /*time*/, int /*delta*/) {
    // The property is read on each moving tick, so a change takes effect in mid-walk. It also
    // replaces a speed set from outside through SetMoveSpeed.
    SetMoveSpeed(m_master->GetActorProperty()->GetMoveSpeed() * m_speedScale);
}

void WalkNode::SetMoveSpeed(float speed) {
    if (speed == m_moveSpeed) return;
    m_moveSpeed = speed;
    m_master->GetActorAppearance()->SetFloat("MoveSpeed", speed);
}

void WalkNode::DoMoving(int time, int delta) {
    MoveNode::DoMoving(time, delta);
    m_waitRetry = 1;
}

void WalkNode::DoWaiting(int delta) {
    if (!CheckMaster()) {
        StopMove(NodeEnd::Aborted);
    } else if (m_waitRetry >= 1) {
        m_waitTime -= delta;
    } else {
        --m_pathRetry;
        const bool triesAgain = m_pathRetry > 0 && IsDestination(m_pathTarget);
        if (!triesAgain || !FindPathTo(m_pathTarget) || !MoveNextPoint(false)) m_isMoving = false;
    }
}

// A way of one cell or of many isn't cut short at a cell's centre: the actor passes it by part of a step.
float WalkNode::Clamp(float a, float b) const {
    const size_t cells = m_listMovePoint.size();
    // With 2 cells in the list Clamp(0.3, 0.5) gives 0.3; with 1 or 3 it gives 0.5.
    return cells == 0 || cells == 2 ? std::min(a, b) : b;
}

}  // namespace VelmorGames
