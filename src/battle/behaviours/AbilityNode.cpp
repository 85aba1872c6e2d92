/*
 * Carries one use of an ability through its phases, tick by tick. The UseAbility calls either fire
 * an instant skill on the spot or set the index, the aim and the first state; OnUpdate then counts
 * the phases down, while OnChildDone picks up the end of a walk or a turn. Later phases look the
 * ability up again, and a target by its id, since either may be gone by then. Calls into an
 * ability can come back into this node, so m_useCount is raised whenever a use begins, prepares or
 * ends, and compared after such calls.
 */
#include "battle/behaviours/AbilityNode.h"

#include "battle/abilities/Ability.h"
#include "battle/behaviours/ActorBehavior.h"
#include "battle/behaviours/ActorTools.h"
#include "battle/behaviours/TurnNode.h"
#include "battle/behaviours/WalkNode.h"

namespace VelmorGames {

void AbilityNode::Reset() {
    BehaviorNode::Reset();
    m_index = AbilityIndex::Attack;
    m_targetId = 0;
    m_targetPos = {};
    m_preUseTime = m_usingTime = m_postUseTime = m_turnTime = 0;
    m_useState = AbilityUseState::Pending;
    m_useFlag = AbilityUseFlag::ToNone;
}

// --- Conditions

Ability* AbilityNode::GetAbility(AbilityIndex index) const {
    return m_master->GetAbilityByIndex(index);
}

// Null stands both for no ability at that index and for one that refuses this stage, so callers
// test a single pointer.
Ability* AbilityNode::CheckAbility(AbilityStage stage, AbilityIndex index) const {
    Ability* const ability = GetAbility(index);
    return ability && ability->CanBeUsed(stage) ? ability : nullptr;
}

// Looks the target up anew by its id: one that has died or left the field since the last phase
// counts as none.
Actor* AbilityNode::CheckTarget(AbilityStage /*stage*/, uint64_t targetId) const {
    Actor* const target = FindOnField(*m_master, targetId);
    return target && !target->IsActorDied() ? target : nullptr;
}

// --- Beginning. An instant skill is used at once, whatever else the node is at.

bool AbilityNode::UseAbility(AbilityIndex index, int /*power*/) {
    const Ref<Ability> ability = CheckAbility(AbilityStage::Execute, index);
    if (!IsMasterAlive() || !ability) return false;
    if (ability->CanUseInstant()) return ability->UseAbility(0) == Ability::UseResult::Success;
    StopTracking();
    if (!ability->IsAbilityReady()) return false;

    m_index = index;
    m_useFlag = AbilityUseFlag::ToNone;
    // Still true when the pre-use has ended the use at once; IsWorking tells the two apart. The
    // turn below is then skipped.
    if (!Prepare(ability, [&] { ability->PreUseAbility(0); })) return true;
    Vec3 point;
    // This turn runs beside the preparation: the state stays PreUsing, so its time isn't counted
    // and the skill doesn't wait for it.
    if (ability->TryGetFacePosition(point)) TurnToTarget(point);
    return true;
}

bool AbilityNode::UseAbility(AbilityIndex index, uint64_t targetId, int16_t /*power*/) {
    Ability* const ability = CheckAbility(AbilityStage::Execute, index);
    Actor* const target = CheckTarget(AbilityStage::Operate, targetId);
    return IsMasterAlive() && ability && target && InternalUseAbility(*ability, *target);
}

bool AbilityNode::InternalUseAbility(Ability& ability, Actor& target) {
    if (ability.CanUseInstant()) return ability.UseAbility(&target, 0) == Ability::UseResult::Success;
    StopTracking();
    m_index = ability.GetIndex();
    m_targetId = target.GetActorId();
    m_targetPos = target.GetPosition();
    m_useFlag = AbilityUseFlag::ToUnit;
    if (!ability.IsAbilityReady()) return false;
    // The target has to be faced before the pre-use, which OnTurnDone then begins. A use on the
    // actor itself, or one for which no turn starts, prepares at once.
    if (&target != m_master && TurnToTarget(m_targetPos)) {
        ++m_useCount;
        m_turnTime = 0;
        m_useState = AbilityUseState::Turning;
    } else {
        Prepare(&ability, [&] { ability.PreUseAbility(&target, 0); });
    }
    return true;
}

bool AbilityNode::UseAbility(AbilityIndex index, const Vec3& targetPos) {
    Ability* const ability = CheckAbility(AbilityStage::Execute, index);
    if (!IsMasterAlive() || !ability) return false;
    const Vec3 point = OnGround(*m_master, targetPos);
    // Out of range, the actor walks towards the point first and the skill waits in the Tracking
    // state.
    return ability->InUseRange(point) ? InternalUseAbility(*ability, point) : TrackTarget(*ability, point);
}

bool AbilityNode::InternalUseAbility(Ability& ability, const Vec3& position) {
    if (ability.CanUseInstant()) return ability.UseAbility(position, 0) == Ability::UseResult::Success;
    StopTracking();
    if (!ability.IsAbilityReady()) return false;
    m_index = ability.GetIndex();
    m_targetPos = position;
    m_useFlag = AbilityUseFlag::ToGround;
    Prepare(&ability, [&] { ability.PreUseAbility(position, 0); });
    return true;
}

// False when what the pre-use did has ended the use.
template <class PreUse>
bool AbilityNode::Prepare(const Ref<Ability>& ability, PreUse preUse) {
    // The number is taken before the callback runs. If preUse leads to the use being stopped or
    // replaced, m_useCount has moved on and the comparison at the end fails.
    const uint32_t use = ++m_useCount;
    // Time spent on a turn that came first is kept for Recover; any other way in starts from 0.
    if (m_useState != AbilityUseState::Turning) m_turnTime = 0;
    m_useState = AbilityUseState::PreUsing;
    m_preUseTime = ability->GetPreUseTime();
    preUse();
    return use == m_useCount;
}

bool AbilityNode::TrackTarget(Ability& ability, const Vec3& point) {
    m_index = ability.GetIndex();
    m_targetId = 0;
    m_targetPos = point;
    m_useFlag = AbilityUseFlag::ToGround;
    // When no walk can begin, the state and the count stay as they were.
    if (!WalkTo(point)) return false;
    ++m_useCount;
    m_useState = AbilityUseState::Tracking;
    return true;
}

// --- Ending

void AbilityNode::StopUse(NodeEnd end) {
    // Raised before anything else, so a caller further up that is still inside this use can tell
    // that it is over.
    const uint32_t use = ++m_useCount;
    m_useState = AbilityUseState::Pending;
    if (end == NodeEnd::Aborted) {
        if (Ability* const ability = GetAbility(m_index)) ability->AbortAbility();
    }
    // If AbortAbility has begun another use, that one must not be reported as done.
    if (use == m_useCount) OnNodeDone(end);
}

bool AbilityNode::CanBeBroken(BreakType breakType, int param) {
    // While the actor walks or turns, the ability hasn't begun its pre-use and has no say yet;
    // death asks nobody.
    if (breakType == BreakType::Death || m_useState == AbilityUseState::Tracking ||
        m_useState == AbilityUseState::Turning) {
        return true;
    }
    Ability* const ability = GetAbility(m_index);
    return !ability || ability->CanBeBroken(m_useState, breakType, param);
}

bool AbilityNode::Break(BreakType breakType, int param) {
    const bool isUnderWay = m_useState != AbilityUseState::Tracking && m_useState != AbilityUseState::Turning;
    // A death is reported to the ability even during a walk or a turn; any other break there just
    // ends the use without a word to it.
    if (isUnderWay || breakType == BreakType::Death) {
        BreakUse(breakType, param);
    } else {
        StopUse(NodeEnd::Silent);
    }
    return true;
}

void AbilityNode::BreakUse(BreakType breakType, int param) {
    // StopUse puts the state back to Pending, so the broken phase is kept here for BreakAbility.
    const AbilityUseState state = m_useState;
    StopUse(NodeEnd::Silent);
    if (Ability* const ability = GetAbility(m_index)) ability->BreakAbility(state, breakType, param);
}

// --- Ticks

void AbilityNode::OnUpdate(int time, int delta) {
    BehaviorNode::OnUpdate(time, delta);
    // A pause holds the phase and its remaining time as they are.
    if (m_paused) return;
    switch (m_useState) {
        case AbilityUseState::PreUsing:
            return OnPreUsing(delta);
        case AbilityUseState::Using:
            return OnContinueUsing(time, delta);
        case AbilityUseState::PostUsing:
            return OnPostUsing(delta);
        case AbilityUseState::Tracking:
            return OnTracking();
        case AbilityUseState::Turning:
            // Only counts the time; OnTurnDone leads out of this state.
            m_turnTime += delta;
            return;
        case AbilityUseState::Pending:
            return;
    }
}

// What a hit does may end the use, and even its actor: the count tells whether it is still the same one.
void AbilityNode::OnPreUsing(int delta) {
    if (!IsMasterAlive()) return StopUse(NodeEnd::Aborted);
    // With 100 left and ticks of 33 this goes 67, 34, 1, -32, so the hit falls on the fourth tick.
    m_preUseTime -= delta;
    if (m_preUseTime > 0) return;
    const Ref<Ability> ability = CheckAbility(AbilityStage::Process, m_index);
    // Only a use aimed at a unit can lose its target.
    const bool hasTarget =
        m_useFlag != AbilityUseFlag::ToUnit || CheckTarget(AbilityStage::Process, m_targetId);
    if (!ability || !hasTarget) return StopUse(NodeEnd::Aborted);

    const uint32_t use = m_useCount;
    const Ability::UseResult result = ability->UseAbility(0);
    if (use != m_useCount) return;
    // The reference is tested again because the hit may have taken the ability away; the use is
    // then aborted.
    if (result == Ability::UseResult::Continue && ability) {
        m_usingTime = ability->GetUsingTime();
        m_useState = AbilityUseState::Using;
    } else if (result == Ability::UseResult::Success) {
        Recover(ability);
    } else {
        StopUse(NodeEnd::Aborted);
    }
}

void AbilityNode::OnContinueUsing(int time, int delta) {
    const Ref<Ability> ability = CheckAbility(AbilityStage::Continue, m_index);
    if (!IsMasterAlive() || !ability) return StopUse(NodeEnd::Aborted);

    const uint32_t use = m_useCount;
    const Ability::UseResult result = ability->ContinueAbility(time, delta);
    if (use != m_useCount) return;
    m_usingTime -= delta;
    if (result == Ability::UseResult::Fail) return StopUse(NodeEnd::Aborted);
    // Without an earlier success the hits go on until the time is below zero: 100 with ticks of 50
    // goes 50, 0, -50, which makes three calls of ContinueAbility.
    if (result != Ability::UseResult::Success && m_usingTime >= 0) return;
    m_usingTime = 0;
    Recover(ability);
}

void AbilityNode::Recover(const Ref<Ability>& ability) {
    if (!ability) return StopUse(NodeEnd::Aborted);
    m_useState = AbilityUseState::PostUsing;
    // A turn is paid for out of the recovery, so facing the target doesn't lengthen the whole use:
    // a recovery of 500 after a turn of 120 lasts 380. A turn longer than the recovery gives a
    // negative rest, and the next tick of this phase ends the use.
    m_postUseTime = ability->GetPostUseTime() - m_turnTime;
    ability->PostUseAbility();
}

void AbilityNode::OnPostUsing(int delta) {
    if (!IsMasterAlive()) return StopUse(NodeEnd::Aborted);
    m_postUseTime -= delta;
    if (m_postUseTime >= 1) return;
    m_turnTime = 0;
    StopUse(NodeEnd::Done);
}

void AbilityNode::OnTracking() {
    Ability* const ability = CheckAbility(AbilityStage::Process, m_index);
    if (!IsMasterAlive() || !ability) return StopUse(NodeEnd::Aborted);
    // Asked on every tick, so the walk is cut short as soon as the point is in range.
    if (ability->InUseRange(m_targetPos)) UseThere(*ability);
}

// The actor has come within reach of its point.
void AbilityNode::UseThere(Ability& ability) {
    // The walk ends before the use begins, so the actor doesn't walk on while using the skill.
    m_walkNode->Stop();
    SetActive(nullptr);
    if (!InternalUseAbility(ability, m_targetPos)) return StopUse(NodeEnd::Aborted);
    // An instant skill is over with that.
    if (m_useState == AbilityUseState::Tracking) StopUse(NodeEnd::Done);
}

void AbilityNode::OnChildDone(BehaviorNode* doneNode, NodeEnd end) {
    // However the turn ended, the use goes on from there, whereas an aborted walk aborts the use
    // with it.
    if (doneNode == m_turnNode) {
        StopTurning();
        OnTurnDone();
    } else if (doneNode == m_walkNode) {
        if (end == NodeEnd::Aborted) {
            StopUse(NodeEnd::Aborted);
        } else {
            OnTrackDone();
        }
    }
}

void AbilityNode::OnTrackDone() {
    Ability* const ability = CheckAbility(AbilityStage::Process, m_index);
    // At its point, and the skill still doesn't reach it: it never will.
    if (!IsMasterAlive() || !ability || !ability->InUseRange(m_targetPos)) return StopUse(NodeEnd::Aborted);
    UseThere(*ability);
}

void AbilityNode::OnTurnDone() {
    // The turn of a skill without a target runs beside its phases.
    if (m_useState != AbilityUseState::Turning) return;
    Ability* const ability = CheckAbility(AbilityStage::Process, m_index);
    Actor* const target = CheckTarget(AbilityStage::Process, m_targetId);
    if (!IsMasterAlive() || !ability || !target) return StopUse(NodeEnd::Aborted);
    // The state is still Turning here, which makes Prepare keep the time of the turn.
    Prepare(ability, [&] { ability->PreUseAbility(target, 0); });
}

}  // namespace VelmorGames
