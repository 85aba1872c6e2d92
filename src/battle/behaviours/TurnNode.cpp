/*
 * Runs one turn of the actor at a time through Turning, with one Step a tick. The last Step ends
 * only the turning, so m_bActive, still set, is what tells the next OnUpdate to report Done.
 */
#include "battle/behaviours/TurnNode.h"

#include "battle/actors/Actor.h"
#include "framework/util/MathUtil.h"

namespace VelmorGames {

void TurnNode::Shutdown() {
    BehaviorNode::Shutdown();
    m_turning.End();
    m_bActive = false;
}

void TurnNode::Reset() {
    BehaviorNode::Reset();
    m_turning.End();
    m_bActive = false;
    m_bPaused = false;
}

void TurnNode::OnUpdate(int /*time*/, int delta) {
    if (m_bPaused) return;
    if (m_turning.IsTurning()) {
        if (!IsMasterAlive()) StopTurn(NodeEnd::Aborted);
    } else if (m_bActive) {
        StopTurn(NodeEnd::Done);
    }
    // Whoever heard of the end may have begun another turn.
    if (m_turning.IsTurning()) OnNodeRotating(m_turning.Step(*m_master, delta));
}

bool TurnNode::Break(BreakType breakType, int /*param*/) {
    // A move leaves the turn running; other breaks end it without a Done.
    if (breakType != BreakType::Move) Stop();
    return true;
}

void TurnNode::Stop() {
    if (m_turning.IsTurning()) StopTurn(NodeEnd::Silent);
}

void TurnNode::OnPlayOver() {
    Stop();
}

bool TurnNode::StartTurnTo(const Vec3& target, bool /*bPlayAni*/) {
    return StartTurn(MathUtil::CalcAngleYaw(target - m_master->GetPosition()), false);
}

bool TurnNode::StartTurnAngle(float angle) {
    return StartTurn(angle, false);
}

bool TurnNode::StartTurnRapid(float angle) {
    return StartTurn(angle, true);
}

bool TurnNode::StartTurn(float yaw, bool isRapid) {
    if (!IsMasterAlive()) return false;
    // A turn still running is replaced here without a report of its own.
    m_bActive = m_turning.Begin(*m_master, yaw, isRapid);
    return m_bActive;
}

void TurnNode::StopTurn(NodeEnd end) {
    m_master->SyncRotation();
    m_turning.End();
    m_bActive = false;
    // This comes last, with both flags cleared, as the listener may start another turn from inside
    // the call.
    OnNodeDone(end);
}

}  // namespace VelmorGames
