/*
 * Borrows the behaviour's turning and walking nodes as children, at most one active at a time, and
 * drops the child again when it has nothing to do or can't start.
 */
#include "battle/behaviours/ApproachNode.h"

#include "battle/behaviours/ActorBehavior.h"
#include "battle/behaviours/TurnNode.h"
#include "battle/behaviours/WalkNode.h"

namespace VelmorGames {

bool ApproachNode::Init() {
    m_walkNode = m_behavior->GetWalkNode();
    m_turnNode = m_behavior->GetTurnNode();
    return m_walkNode && m_turnNode;
}

void ApproachNode::Shutdown() {
    BehaviorNode::Shutdown();
    m_walkNode = nullptr;
    m_turnNode = nullptr;
}

bool ApproachNode::TurnToTarget(const Vec3& position) {
    SetActive(m_turnNode);
    if (m_turnNode->StartTurnTo(position)) return true;
    SetActive(nullptr);
    return false;
}

bool ApproachNode::WalkTo(const Vec3& position) {
    SetActive(m_walkNode);
    if (m_walkNode->StartMoveTo(position) == WalkResult::Success) return true;
    SetActive(nullptr);
    return false;
}

void ApproachNode::StopTurning() {
    // Does nothing unless turning is the active child, so callers may stop turning and tracking
    // one after the other without knowing which of them runs.
    if (!m_active || m_active != m_turnNode) return;
    m_turnNode->Stop();
    SetActive(nullptr);
}

void ApproachNode::StopTracking() {
    if (!m_active || m_active != m_walkNode) return;
    m_walkNode->StopMoving();
    SetActive(nullptr);
}

}  // namespace VelmorGames
