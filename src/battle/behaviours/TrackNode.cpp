/*
 * Sends the actor after a target by aiming the walk node at a spot near it, and aims again when
 * the target has moved off. StartTrack makes the first aim through RetryTrack; afterwards OnUpdate
 * checks at intervals, and the walk's own end arrives through PreWalkFinish or OnChildDone. An end
 * that is reported passes through End, whereas StopTrack halts the walk without calling
 * OnNodeDone.
 */
#include "battle/behaviours/TrackNode.h"

#include <algorithm>
#include <cmath>

#include "battle/actors/Actor.h"
#include "battle/actors/ActorManager.h"
#include "battle/behaviours/ActorBehavior.h"
#include "battle/behaviours/WalkNode.h"

namespace VelmorGames {

bool TrackNode::Init() {
    m_walkNode = m_behavior->GetWalkNode();
    return m_walkNode != nullptr;
}

void TrackNode::Shutdown() {
    BehaviorNode::Shutdown();
    m_walkNode = nullptr;
}

void TrackNode::Reset() {
    BehaviorNode::Reset();
    m_targetId = 0;
    m_trackCenter = m_trackDest = {};
    m_trackRadius = 0;
    m_checkLeft = 0;
}

// --- The pursuit

bool TrackNode::StartTrack(uint64_t targetId, float radius) {
    m_targetId = targetId;
    m_trackRadius = radius;
    const Actor* const target = FindTarget();
    return IsMasterAlive() && target && !CheckRange(*target) && RetryTrack(*target);
}

bool TrackNode::RetryTrack(const Actor& target) {
    m_trackCenter = target.GetPosition();
    m_trackDest = FindSpace(target);
    SetActive(m_walkNode);
    // Only Success counts: after Failed or Done no walk is under way whose end could be waited
    // for.
    return m_walkNode->StartMoveTo(m_trackDest) == WalkResult::Success;
}

// The spot between both from which the target is just within reach.
Vec3 TrackNode::FindSpace(const Actor& target) const {
    const Vec3 centre = target.GetPosition();
    const Vec3 way = m_master->GetPosition() - centre;
    const Vec3 level{way.x, 0, way.z};
    // With a radius of 2 and the target 10 away, reach is 1.9: the actor heads for a spot 1.9 from
    // the target, which CheckRange then accepts.
    const float reach = std::min(m_trackRadius - CHECK_DEST_OFFSET, level.Length());
    return centre + level.Normalised() * std::max(reach, DEFAULT_DEST_SPACE);
}

void TrackNode::StopTrack() {
    if (!m_active || m_active != m_walkNode) return;
    m_walkNode->Stop();
    SetActive(nullptr);
}

void TrackNode::End(NodeEnd end) {
    // The walk is halted and let go before the report, so whoever hears of the end finds nothing
    // under way.
    StopTrack();
    SetActive(nullptr);
    OnNodeDone(end);
}

// --- What is seen of the target

const Actor* TrackNode::FindTarget() const {
    const Actor* const target = m_master->GetActorManager()->FindActor(m_targetId);
    return target && !target->IsActorDied() ? target : nullptr;
}

bool TrackNode::CheckRange(const Actor& target) const {
    return Vec2::Distance(target.GetPosition().Xz(), m_master->GetPosition().Xz()) <= m_trackRadius;
}

bool TrackNode::CheckCenter(const Actor& target) const {
    const Vec3 way = target.GetPosition() - m_trackCenter;
    // The offsets are added up: 1.5 along x and 1 along z make 2.5, over the limit of 2, though
    // the straight distance is only 1.8.
    return std::fabs(way.x) + std::fabs(way.z) <= RETRY_CENTER_OFFSET;
}

// --- Ticks

void TrackNode::OnUpdate(int time, int delta) {
    BehaviorNode::OnUpdate(time, delta);
    // The walk may have ended the pursuit.
    if (!m_active) return;
    m_checkLeft -= delta;
    if (m_checkLeft > 0) return;
    m_checkLeft = TRACK_CHECK_INTERVAL;

    const Actor* const target = FindTarget();
    if (!IsMasterAlive() || !target) {
        End(NodeEnd::Aborted);
    } else if (CheckRange(*target)) {
        End(NodeEnd::Done);
    } else if (!CheckCenter(*target) && !RetryTrack(*target)) {
        End(NodeEnd::Aborted);
    }
}

// The walk has ended: true when the pursuit has, too.
bool TrackNode::Finish() {
    const Actor* const target = FindTarget();
    const bool isReached = IsMasterAlive() && target && CheckRange(*target);
    // The target may have gone on while the actor walked to the old spot; a fresh aim then keeps
    // the pursuit alive.
    if (!isReached && IsMasterAlive() && target && RetryTrack(*target)) return false;
    End(isReached ? NodeEnd::Done : NodeEnd::Aborted);
    return true;
}

void TrackNode::OnChildDone(BehaviorNode* doneNode, NodeEnd end) {
    if (doneNode != m_walkNode) return;
    if (end == NodeEnd::Aborted) {
        End(NodeEnd::Aborted);
    } else {
        Finish();
    }
}

bool TrackNode::PreWalkFinish() {
    return Finish();
}

void TrackNode::OnPlayOver() {
    StopTrack();
}

}  // namespace VelmorGames
