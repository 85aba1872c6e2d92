/*
 * Carries out forced movement as a slide over the ground, a rise and fall, and a timed hold, which
 * can run side by side. The Start methods set a flag for each part and its speeds; OnUpdate counts
 * down the hold, then slides, then falls, so a slide over an edge begins to drop in the same tick.
 * Once no part is left, and the delay after a slide is over, StopNode clears the state, reports
 * the end and lets a dead actor go on dying. MoveTo resets speed and acceleration, so callers set
 * their own after it.
 */
#include "battle/behaviours/PassiveNode.h"

#include <algorithm>

#include "battle/actors/ActorManager.h"
#include "battle/behaviours/ActorBehavior.h"
#include "battle/behaviours/ActorTools.h"
#include "battle/level/ZoneManager.h"
#include "framework/util/MathUtil.h"

namespace VelmorGames {

void PassiveNode::Shutdown() {
    BehaviorNode::Shutdown();
    m_bActive = false;
}

void PassiveNode::Reset() {
    BehaviorNode::Reset();
    m_bActive = m_bPaused = false;
    m_isMoving = m_isFalling = m_bStricking = m_bNeedRecoil = m_bContinueDying = false;
    m_moveSpeed = m_moveAccel = m_moveDistance = 0;
    m_fallSpeed = 0;
    m_fallAccelSpeed = FALL_ACCEL_SPEED;
    m_hangTime = DEFAULT_HANG_TIME;
    m_nJumpStartTime = m_nJumpDelayTime = 0;
    m_nStruckTime = 0;
    m_nStartTime = -1;
    m_nStatusFly = 0;
    m_nStopStatusID = 0;
    m_nStopCasterID = 0;
}

void PassiveNode::OnPlayOver() {
    Place(OnGround(*m_master, m_master->GetPosition()));
}

bool PassiveNode::CanBeBroken(BreakType breakType, int param) {
    return breakType == BreakType::Death || (breakType == BreakType::Passive && param == 0);
}

// A passive break changes nothing here and returns false: the running push lasts until a Start
// method overwrites it.
bool PassiveNode::Break(BreakType breakType, int /*param*/) {
    if (breakType != BreakType::Death) return false;
    StopNode(NodeEnd::Silent);
    return true;
}

// --- What can be done to an actor

bool PassiveNode::StartKnockback(const Vec3& vTarget) {
    if (!MoveTo(vTarget)) return false;
    m_bActive = true;
    // One that is pushed while it dies goes on with that afterwards.
    m_bContinueDying = !IsMasterAlive();
    return true;
}

bool PassiveNode::StartKnockback(const Vec3& vTarget, float initSpeed, float accelSpeed, int delatTime,
                                 bool /*needPlayAnim*/, int statusID, uint64_t casterID) {
    if (!StartKnockback(vTarget)) return false;
    // Has to follow the call above, where MoveTo set the lowest speed and no acceleration.
    m_moveSpeed = initSpeed;
    m_moveAccel = accelSpeed;
    m_nDelayTime = delatTime;
    m_nStopStatusID = statusID;
    m_nStopCasterID = casterID;
    return true;
}

bool PassiveNode::StartDragTo(const Vec3& vTarget, float fSpeed, float accelSpeed, bool bNeedRecoil,
                              const Vec3& recoilPos, int /*effectID*/) {
    if (!StartKnockback(vTarget)) return false;
    m_moveSpeed = fSpeed;
    m_moveAccel = accelSpeed;
    m_bNeedRecoil = bNeedRecoil;
    m_RecoilPos = recoilPos;
    return true;
}

bool PassiveNode::StartBlowTo(const Vec3& vTarget) {
    if (!JumpTo(vTarget)) return false;
    m_bActive = true;
    m_bContinueDying = !IsMasterAlive();
    return true;
}

// The delay is counted in OnUpdate. m_isFalling and the airborne status are set at once, so the
// node stays at work while the actor still waits to rise. At speed 14, losing 0.04 a ms, the top
// comes after about 350 ms.
bool PassiveNode::StartBlowUp(int nDelayTime) {
    m_nJumpStartTime = 0;
    m_nJumpDelayTime = nDelayTime;
    return StartBlowUp(DEFAULT_HANG_TIME, JUMP_UP_SPEED, FALL_ACCEL_SPEED);
}

bool PassiveNode::StartBlowUp(int nHangTime, float upSpeed, float changeSpeed, bool /*bCanAtk*/) {
    m_hangTime = nHangTime;
    m_fallAccelSpeed = changeSpeed;
    BlowUp(upSpeed);
    return true;
}

// Leaves a slide or fall under way as it is. With 100 ms and ticks of 40 the hold ends in the
// third tick, and the node, if nothing else runs, in the fourth.
bool PassiveNode::StartBeStruck(int nTime) {
    m_bStricking = true;
    m_nStruckTime = nTime;
    m_bActive = true;
    m_bContinueDying = !IsMasterAlive();
    return true;
}

// Nobody is pushed off the field: off the grid a creep has no way on, and nobody reaches it.
Vec3 PassiveNode::KeepOnField(const Vec3& target) const {
    constexpr float EDGE = 0.01f;
    const ZoneManager* const zone = GetZoneManager();
    // The target also stays as it is when the actor itself stands off the grid; clamping would
    // then drag it back to the edge.
    if (!zone || zone->IsValidZone(zone->WorldToZone(target)) ||
        !zone->IsValidZone(m_master->GetZonePosition())) {
        return target;
    }
    const auto clamp = [&](float value, int cells) {
        return std::clamp(value, EDGE, static_cast<float>(cells) * zone->cellSize - EDGE);
    };
    // Rows bound x and columns bound z. With 10 rows of cells 2 wide, x ends up between 0.01 and
    // 19.99.
    return {clamp(target.x, zone->numberOfRows), target.y, clamp(target.z, zone->numberOfColumns)};
}

bool PassiveNode::MoveTo(const Vec3& vTo) {
    const Vec3 target = KeepOnField(vTo);
    const Vec3 way = target - m_master->GetPosition();
    const Vec3 level{way.x, 0, way.z};
    const float distance = level.Length();
    // Tested after the target was pulled back to the field, so an actor at the edge that is pushed
    // straight out may get false. Returning here leaves the state untouched and avoids a division
    // by zero.
    if (distance < MathUtil::MATH_MIN_FLOAT) return false;
    m_moveTarget = target;
    m_moveVector = level / distance;
    m_moveDistance = distance;
    m_moveSpeed = MOVE_SPEED_MIN;
    m_moveAccel = 0;
    m_isMoving = true;
    return true;
}

// In an arc that is back at its height when the slide has reached the target.
bool PassiveNode::JumpTo(const Vec3& vTarget) {
    if (!MoveTo(vTarget)) return false;
    m_moveSpeed = JUMP_TO_SPEED;
    const float timeMs = m_moveDistance / JUMP_TO_SPEED * 1000;
    // Half the speed that gravity takes away during the slide, so that rise and fall last equally
    // long. For 7 units the slide takes 500 ms and the start speed is 0.5 * 0.04 * 500 = 10: zero
    // after 250 ms, -10 after 500. A hang time would make the flight outlast the slide.
    JumpUp(0.5f * m_fallAccelSpeed * timeMs);
    return true;
}

void PassiveNode::JumpUp(float fSpeed) {
    m_fallSpeed = fSpeed;
    m_isFalling = true;
}

void PassiveNode::BlowUp(float fSpeed) {
    JumpUp(fSpeed);
    m_bActive = true;
    // Set for the living too: one that is killed in the air has to go on dying after it lands.
    // StopNode looks again whether it is alive.
    m_bContinueDying = true;
    m_nStatusFly = m_master->AddStatus(STATUS_ID, m_master);
}

// --- Ticks

void PassiveNode::OnUpdate(int /*time*/, int delta) {
    if (m_bPaused || !m_bActive) return;
    if (!m_isMoving && !m_isFalling && !m_bNeedRecoil && !m_bStricking) {
        // Only the end of a slide sets m_nStartTime to 0. After a mere throw or hold it is still
        // -1, and the node ends without a delay.
        if (m_nStartTime >= 0) {
            m_nStartTime += delta;
            if (m_nStartTime < m_nDelayTime) return;
            m_nStartTime = -1;
        }
        StopNode(NodeEnd::Done);
        return;
    }
    if (m_bStricking) {
        m_nStruckTime -= delta;
        if (m_nStruckTime <= 0) m_bStricking = false;
    }
    if (m_isMoving) {
        const float loss = static_cast<float>(delta) * 0.001f * m_moveAccel;
        // The floor keeps a braking slide going until it reaches its target. Speed 10 with a loss
        // of 20 a second is 9 after 50 ms.
        m_moveSpeed = std::max(m_moveSpeed - loss, MOVE_SPEED_MIN);
        DoMoving(delta);
    }
    if (!m_isFalling) return;
    if (m_nJumpDelayTime >= 1) {
        m_nJumpStartTime += delta;
        if (m_nJumpStartTime < m_nJumpDelayTime) return;
        m_nJumpStartTime = m_nJumpDelayTime = 0;
    }
    DoFallAccel(delta);
    DoFalling(delta);
}

void PassiveNode::DoMoving(int delta) {
    float step = std::min(static_cast<float>(delta) * 0.001f * m_moveSpeed, MAX_MOVE_STEP);
    const bool isLast = m_moveDistance - step <= 0;
    if (isLast) step = m_moveDistance;
    if (step <= 0) {
        m_isMoving = false;
        m_nStartTime = 0;
        return;
    }

    for (float rest = step; rest > 0; rest -= MOVE_SUB_STEP) {
        Vec3 to = m_master->GetPosition() + m_moveVector * std::min(rest, MOVE_SUB_STEP);
        // In the air the height belongs to DoFalling. On the ground, at height 1, a floor at 0.3
        // starts a fall, one at 1.4 lifts the actor onto it, and one at 2 is ignored: it slides on
        // at height 1.
        if (!m_isFalling) {
            const float ground = OnGround(*m_master, to).y;
            if (to.y - ground > FALL_START_HEIGHT) {
                JumpUp(0);
            } else if (ground - to.y <= FALL_START_HEIGHT) {
                to.y = ground;
            }
        }
        m_master->SetPosition(to);
    }
    m_master->SyncPosition();
    m_moveDistance -= step;
    if (!isLast) return;

    m_isMoving = false;
    m_nStartTime = 0;
    if (m_bNeedRecoil) {
        // Cleared first, so that the slide back doesn't recoil again when it ends. It starts at
        // the speed reached; a loss of 4 a second becomes a gain of 12.
        m_bNeedRecoil = false;
        const float speed = m_moveSpeed, accel = m_moveAccel * -3;
        if (MoveTo(m_RecoilPos)) {
            m_moveSpeed = speed;
            m_moveAccel = accel;
        }
    }
}

void PassiveNode::DoFallAccel(int delta) {
    const float speed = m_fallSpeed - m_fallAccelSpeed * static_cast<float>(delta);
    // True when the speed changes sign or is already 0. Holding it at 0 makes this true again in
    // the next tick, until the hang time is used up: 100 ms with ticks of 40 hold for three ticks.
    const bool isTop = speed * m_fallSpeed <= 0;
    if (isTop && m_hangTime >= 1) {
        m_hangTime -= delta;
        m_fallSpeed = 0;
        return;
    }
    if (isTop) m_hangTime = 0;
    m_fallSpeed = std::clamp(speed, FALL_SPEED_MIN, FALL_SPEED_MAX);
}

void PassiveNode::DoFalling(int delta) {
    Vec3 position = m_master->GetPosition();
    const float lowest = std::max(OnGround(*m_master, position).y, FALL_HEIGHT_MIN);
    position.y += static_cast<float>(delta) * 0.001f * m_fallSpeed;
    // Strictly below, so an actor that hangs exactly at ground level hasn't landed. Ground that
    // rises above a flying actor during its slide counts as landing, even on the way up.
    const bool isLanded = position.y < lowest;
    if (isLanded) position.y = lowest;
    Place(position);
    if (isLanded) OnFallEnd();
}

// Runs on landing and again from StopNode; the exchange sees to it that the status is taken off
// once.
void PassiveNode::OnFallEnd() {
    m_isFalling = false;
    if (m_nStatusFly != 0) m_master->StopStatus(std::exchange(m_nStatusFly, 0));
}

void PassiveNode::StopNode(NodeEnd end) {
    // A silent end may come in mid-air, and no later tick would bring the actor down.
    if (end == NodeEnd::Silent) Place(OnGround(*m_master, m_master->GetPosition()));
    m_master->SyncAppearance();
    OnFallEnd();
    m_isMoving = false;
    m_bNeedRecoil = false;
    m_bStricking = false;
    m_bActive = false;
    // Taken out before the report, as a handler may start this node again and set the flag anew. A
    // silent end returns without resuming the dying.
    const bool continuesDying = std::exchange(m_bContinueDying, false);
    if (end == NodeEnd::Silent) return;
    OnNodeDone(end);
    if (continuesDying && !IsMasterAlive()) m_behavior->StartDying(false);
}

void PassiveNode::AddStatus() {
    if (m_nStopStatusID == 0) return;
    m_master->AddStatus(m_nStopStatusID, m_master->GetActorManager()->FindActor(m_nStopCasterID));
}

void PassiveNode::Place(const Vec3& pos) {
    m_master->SetPosition(pos);
    m_master->SyncPosition();
}

}  // namespace VelmorGames
