/*
 * Sends an actor along the cells of its lane by handing the open ones to a walk or fly node, which
 * becomes the active child. A decision falls every 400 ms: it gives way to an attack, leads a
 * walker round a wall, or sets an idle actor going again. m_trakerList is the shared memory:
 * SetOut fills it when it is empty, OnArrivedPoint ticks cells off, and GoRound replaces those
 * still open. A child's end merely leaves the node idle; whether the patrol is over is settled by
 * the next decision.
 */
#include "battle/behaviours/PatrolNode.h"

#include <algorithm>

#include "battle/abilities/Ability.h"
#include "battle/actors/Actor.h"
#include "battle/actors/ActorProperty.h"
#include "battle/behaviours/ActorBehavior.h"
#include "battle/behaviours/FlyNode.h"
#include "battle/behaviours/WalkNode.h"
#include "battle/level/ZoneManager.h"

namespace VelmorGames {

bool PatrolNode::Init() {
    m_walkNode = m_behavior->GetWalkNode();
    if (!m_walkNode) return false;
    const auto* const layered = dynamic_cast<const IActorLayer*>(m_master);
    // Only midair actors get a fly node, and m_flyNode being set is what SetOut and IsWayClosed
    // later go by. The walk node is required of flyers as well.
    if (layered && layered->GetActorLayer() == ActorLayer::Midair) {
        m_flyNode = m_behavior->GetFlyNode();
        if (!m_flyNode) return false;
    }
    Reset();
    return true;
}

void PatrolNode::Shutdown() {
    BehaviorNode::Shutdown();
    m_walkNode = nullptr;
    m_flyNode = nullptr;
}

void PatrolNode::Reset() {
    BehaviorNode::Reset();
    m_trakerList.clear();
    // At 0 the first update decides at once.
    m_decisionTime = 0;
    m_laneId = 0;
}

void PatrolNode::OnUpdate(int time, int delta) {
    if (m_paused) return;
    m_decisionTime -= delta;
    if (m_decisionTime < 1) {
        m_decisionTime = PATROL_DECISION_TIME;
        DoDecision(m_active == nullptr);
    }
    BehaviorNode::OnUpdate(time, delta);
}

void PatrolNode::DoDecision(bool bIdel) {
    const Ability* const attack = m_master->GetAbilityByIndex(AbilityIndex::Attack);
    // The search for a target comes last, so it is made only when the attack could be used.
    if (attack && !attack->IsCoolingdown() && m_master->IsInCombat() &&
        m_master->GetActorProperty()->IsAttackable() && m_behavior->FindTarget()) {
        StopPatrol(NodeEnd::Aborted);
        return;
    }
    if (!bIdel) {
        // On the move, a new wall ahead is the one reason to set out again; SetOut then looks for
        // the way round.
        if (IsWayClosed()) SetOut();
        return;
    }

    const std::vector<Int2> cells = GetZoneManager()->GetTrackPoints(m_laneId);
    if (!cells.empty()) {
        const Vec3 position = m_master->GetPosition();
        Vec3 end = GetZoneManager()->ZoneToWorld(cells.back());
        end.y = position.y;
        // StartPatrol is also true for an actor that can't move just now. The patrol then stays
        // open, and the next decision tries again.
        if ((end - position).SquareLength() >= MIN_PATROL_DISTANCE && StartPatrol(end)) return;
    }
    StopPatrol(NodeEnd::Done);
}

// --- Setting out and stopping

bool PatrolNode::StartPatrol(int laneId) {
    m_laneId = laneId;
    return CheckMaster() && SetOut();
}

// The target serves just to tell whether the actor is there already; the route comes from the
// tracked cells.
bool PatrolNode::StartPatrol(const Vec3& targetPos) {
    if (!CheckMaster()) return true;
    if (Vec2::Distance(m_master->GetPosition().Xz(), targetPos.Xz()) <= MIN_PATROL_DISTANCE) return false;
    return SetOut();
}

bool PatrolNode::SetOut() {
    if (m_trakerList.empty()) CalTrakerPoints(m_laneId);
    if (IsWayClosed()) GoRound();
    const std::vector<Int2> cells = GetTrakerLeft();
    if (cells.empty()) return false;
    bool isStarted = false;
    if (m_flyNode) {
        SetActive(m_flyNode);
        isStarted = m_flyNode->StartFlyPoints(cells);
    } else {
        SetActive(m_walkNode);
        isStarted = m_walkNode->StartMovePoints(cells);
    }
    // Without an active child the next decision finds the actor idle and may try again.
    if (!isStarted) SetActive(nullptr);
    return isStarted;
}

void PatrolNode::StopWalking() {
    if (!m_active || m_active != m_walkNode) return;
    m_walkNode->Stop();
    SetActive(nullptr);
}

void PatrolNode::StopFlying() {
    if (!m_active || m_active != m_flyNode) return;
    m_flyNode->Stop();
    SetActive(nullptr);
}

// At most one of the two calls does something, since each checks that its node is the active one.
void PatrolNode::StopPatrol(NodeEnd end) {
    StopWalking();
    StopFlying();
    OnNodeDone(end);
}

void PatrolNode::Stop() {
    m_paused = true;
    StopPatrol(NodeEnd::Silent);
    BehaviorNode::Stop();
}

bool PatrolNode::Break(BreakType /*breakType*/, int /*param*/) {
    StopPatrol(NodeEnd::Silent);
    return true;
}

void PatrolNode::OnChildDone(BehaviorNode* doneNode, NodeEnd end) {
    // The next decision sends the actor on, or finds that it is there.
    if (doneNode == m_walkNode) {
        StopWalking();
    } else if (doneNode == m_flyNode) {
        StopFlying();
    } else {
        StopPatrol(end);
    }
}

// --- The lane

void PatrolNode::CalTrakerPoints(int laneId) {
    for (const Int2& cell : GetZoneManager()->GetTrackPoints(laneId))
        m_trakerList.push_back({cell});
    // Where it comes from.
    if (!m_trakerList.empty()) m_trakerList.front().Status = true;
}

bool PatrolNode::IsWayClosed() const {
    if (m_flyNode || m_trakerList.empty()) return false;
    const ZoneManager& zones = *GetZoneManager();
    // The last cell is left out: a wall there doesn't send the actor round. The check for an empty
    // list above has to come first, or end() - 1 would be invalid. Cells off the grid are passed
    // over before UnitAt is asked.
    return std::any_of(m_trakerList.begin(), m_trakerList.end() - 1, [&](const Point& point) {
        return !point.Status && zones.IsValidZone(point.Pos) && zones.UnitAt(point.Pos).IsWall;
    });
}

// Straight to the lane's end: without a free way there it keeps to the lane.
void PatrolNode::GoRound() {
    // Has to be found before the open cells are erased, as the goal is the last of them.
    const std::vector<Int2> way =
        GetZoneManager()->FindPath(m_master->GetZonePosition(), m_trakerList.back().Pos);
    if (way.size() < 2) return;
    std::erase_if(m_trakerList, [](const Point& point) { return !point.Status; });
    // Leaves out the cell the way starts from. With A reached, B, C and D open and a way of B, X,
    // Y, D, the list becomes A, X, Y, D, so the goal stays last for another detour.
    for (size_t i = 1; i < way.size(); ++i)
        m_trakerList.push_back({way[i]});
}

// Takes a position counted in cells and cuts off the fraction: 3.7 becomes 3.
void PatrolNode::OnArrivedPoint(const Vec2& pos) {
    OnArrivedPoint(Int2{static_cast<int>(pos.x), static_cast<int>(pos.y)});
}

void PatrolNode::OnArrivedPoint(const Int2& cell) {
    // The first open match counts, so a lane that crosses a cell twice ticks off one visit at a
    // time. A cell that isn't on the list is ignored, and earlier ones that were skipped stay
    // open.
    const auto point = std::find_if(m_trakerList.begin(), m_trakerList.end(),
                                    [&](const Point& p) { return !p.Status && p.Pos == cell; });
    if (point != m_trakerList.end()) point->Status = true;
}

std::vector<Int2> PatrolNode::GetTrakerLeft() const {
    std::vector<Int2> cells;
    for (const Point& point : m_trakerList) {
        if (!point.Status) cells.push_back(point.Pos);
    }
    return cells;
}

std::vector<Int2> PatrolNode::GetTrakerList() const {
    std::vector<Int2> cells;
    for (auto point = m_trakerList.rbegin(); point != m_trakerList.rend(); ++point) {
        if (point->Status) cells.push_back(point->Pos);
    }
    return cells;
}

std::vector<Int2> PatrolNode::GetAllPoints() const {
    std::vector<Int2> cells;
    for (auto point = m_trakerList.rbegin(); point != m_trakerList.rend(); ++point)
        cells.push_back(point->Pos);
    return cells;
}

// Latest by order in the list, not by time of arrival.
Int2 PatrolNode::GetPrevPoint() const {
    const std::vector<Int2> reached = GetTrakerList();
    return reached.empty() ? Int2{} : reached.front();
}

}  // namespace VelmorGames
