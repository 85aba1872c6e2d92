/*
 * Links behaviour nodes into a chain in which a node runs at most one child. Updates, starts,
 * pauses and stops go down through m_active, while movement and endings go up through m_parent,
 * and from the topmost node to its ActorBehavior if it has one. SetActive() keeps the two links in
 * step.
 */
#include "battle/behaviours/BehaviorNode.h"

#include "battle/actors/Actor.h"
#include "battle/actors/ActorProperty.h"
#include "battle/behaviours/ActorBehavior.h"

namespace VelmorGames {

void BehaviorNode::Shutdown() {
    m_parent = nullptr;
}

void BehaviorNode::Reset() {
    m_parent = nullptr;
    m_active = nullptr;
    m_paused = false;
}

void BehaviorNode::OnUpdate(int time, int delta) {
    if (m_active) m_active->OnUpdate(time, delta);
}

void BehaviorNode::OnRecycle() {
    m_active = nullptr;
}

// The old child lets go before the new one is tied in, and m_active is already the new child when
// its OnActivate() runs. Passing the child that is already active changes nothing, so that child
// keeps its own child.
void BehaviorNode::SetActive(BehaviorNode* node) {
    if (node == m_active) return;
    if (m_active) m_active->OnDeactivate();
    m_active = node;
    if (node) node->OnActivate(this);
}

void BehaviorNode::OnActivate(BehaviorNode* parent) {
    m_parent = parent;
    m_active = nullptr;
}

void BehaviorNode::OnDeactivate() {
    if (m_active) m_active->OnDeactivate();
    m_active = nullptr;
    m_parent = nullptr;
}

void BehaviorNode::Start() {
    if (m_active) m_active->Start();
    m_paused = false;
}

bool BehaviorNode::CanBeBroken(BreakType /*breakType*/, int /*param*/) {
    return true;
}

bool BehaviorNode::Break(BreakType /*breakType*/, int /*param*/) {
    return true;
}

void BehaviorNode::Play() {
    m_paused = false;
}

void BehaviorNode::Pause() {
    if (m_active) m_active->Pause();
    m_paused = true;
}

void BehaviorNode::Stop() {
    if (m_active) m_active->Stop();
}

void BehaviorNode::OnChildMoving(BehaviorNode* /*childNode*/, const Vec3& pos) {
    OnNodeMoving(pos);
}

void BehaviorNode::OnChildRotating(BehaviorNode* /*childNode*/, const Vec3& rot) {
    OnNodeRotating(rot);
}

void BehaviorNode::OnChildDone(BehaviorNode* /*doneNode*/, NodeEnd end) {
    // The child is cut off before its end is passed on: whoever hears of it may give this node a
    // new child at once, which a later SetActive(nullptr) would throw out again.
    SetActive(nullptr);
    OnNodeDone(end);
}

void BehaviorNode::OnNodeMoving(const Vec3& pos) {
    if (m_parent) {
        m_parent->OnChildMoving(this, pos);
    } else if (m_behavior) {
        m_behavior->OnActionMoving(this, pos);
    }
}

void BehaviorNode::OnNodeRotating(const Vec3& rot) {
    if (m_parent) {
        m_parent->OnChildRotating(this, rot);
    } else if (m_behavior) {
        m_behavior->OnActionRotating(this, rot);
    }
}

void BehaviorNode::OnNodeDone(NodeEnd end) {
    // A silent end stops here, so neither the parent nor the behaviour takes a next step because
    // of it.
    if (end == NodeEnd::Silent) return;
    if (m_parent) {
        m_parent->OnChildDone(this, end);
    } else if (m_behavior) {
        m_behavior->OnActionDone(this, end);
    }
}

ZoneManager* BehaviorNode::GetZoneManager() const {
    return m_master->GetZoneManager();
}

bool BehaviorNode::IsMasterAlive() const {
    return !m_master->IsActorDied();
}

bool BehaviorNode::IsMasterMovable() const {
    return IsMasterAlive() && m_master->GetActorProperty()->IsMovable();
}

}  // namespace VelmorGames
