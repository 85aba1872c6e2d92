/*
 * Carries one attack through its states: Turning or Tracking if needed, then PreUsing, Using and
 * PostUsing, until StopUse returns it to Pending and reports the end. DoAttack and TrackTarget
 * begin it, ticks count its times down, and OnChildDone takes over when a turn or walk ends. The
 * ability does the actual striking. Its calls may end this use or begin another, so m_useCount is
 * compared before and after them.
 */
#include "battle/behaviours/AttackNode.h"

#include <algorithm>

#include "battle/abilities/Ability.h"
#include "battle/actors/SpatialComponents.h"
#include "battle/behaviours/ActorBehavior.h"
#include "battle/behaviours/ActorTools.h"
#include "battle/behaviours/TurnNode.h"
#include "battle/behaviours/WalkNode.h"

namespace VelmorGames {

// --- Conditions

Ability* AttackNode::GetAttack() const {
    return m_master->GetAbilityByIndex(AbilityIndex::Attack);
}

Ability* AttackNode::CheckAttack(AbilityStage stage) const {
    Ability* const ability = GetAttack();
    return ability && ability->CanBeUsed(stage) ? ability : nullptr;
}

Actor* AttackNode::CheckTarget(AbilityStage /*stage*/, uint64_t targetId) const {
    return FindOnField(*m_master, targetId);
}

// Whom the actor holds is always within its reach.
bool AttackNode::CheckRange(AbilityStage stage, Ability& ability, Actor& target) const {
    if (const ActorCollision* const collision = m_master->GetActorCollision()) {
        const std::vector<Actor*> blocked = collision->GetBlocked();
        if (std::find(blocked.begin(), blocked.end(), &target) != blocked.end()) return true;
    }
    return ability.InUseRange(&target, stage == AbilityStage::Execute);
}

bool AttackNode::IsStriking() const {
    return m_useState == AbilityUseState::PreUsing || m_useState == AbilityUseState::Using ||
           m_useState == AbilityUseState::PostUsing;
}

// --- Beginning

AttackResult AttackNode::DoAttack(uint64_t targetId) {
    if (!IsMasterAlive()) return AttackResult::TargetInvalid;
    Ability* const ability = CheckAttack(AbilityStage::Execute);
    if (!ability) return AttackResult::AbilityInvalid;
    Actor* const target = CheckTarget(AbilityStage::Execute, targetId);
    if (!target) return AttackResult::TargetInvalid;
    // Comes before the cooldown check, so a target out of reach is let go even while the attack is
    // cooling down.
    if (!CheckRange(AbilityStage::Process, *ability, *target)) {
        m_behavior->SetTargetId(0);
        return AttackResult::TargetInvalid;
    }
    if (ability->IsCoolingdown()) return AttackResult::InCooldown;

    StopTurning();
    StopTracking();
    m_targetId = targetId;
    if (TurnToTarget(*target)) {
        m_turnTime = 0;
        m_useState = AbilityUseState::Turning;
    } else {
        // A strike under way goes on in DoStrike, so the turning time it still has to take off its
        // recovery must survive.
        if (!IsStriking()) m_turnTime = 0;
        DoStrike(*ability, *target);
    }
    return AttackResult::Success;
}

bool AttackNode::DoStrike(Ability& ability, Actor& target) {
    if (target.GetActorId() != m_behavior->GetTargetId()) {
        m_behavior->SetTargetId(target.GetActorId());
        m_nSerialCount = 0;
    } else if (IsStriking()) {
        return true;
    }
    m_useState = AbilityUseState::PreUsing;
    m_useFlag = AbilityUseFlag::ToUnit;
    const uint32_t use = ++m_useCount;
    // Gets the tries of the previous strike if the target is the same: 1 after a strike that
    // succeeded at once, 0 for a new target. The count is cleared only afterwards.
    ability.PreUseAbility(&target, m_nSerialCount);
    if (use != m_useCount) return true;
    m_preUseTime = ability.GetPreUseTime();
    m_nSerialCount = 0;
    return true;
}

bool AttackNode::TurnToTarget(const Actor& target) {
    return &target != m_master && TurnToTarget(target.GetPosition());
}

bool AttackNode::TrackTarget(Ability& ability, const Actor& target) {
    const ActorType type = m_master->GetActorType();
    if (type == ActorType::Hero || type == ActorType::Retinue) return false;
    // The state changes only once the walk has begun, so a refusal leaves the node as it was.
    if (!WalkTo(ability.GetUsePosition(&target))) return false;
    m_useState = AbilityUseState::Tracking;
    m_useFlag = AbilityUseFlag::ToUnit;
    return true;
}

// --- Ending

void AttackNode::StopUse(NodeEnd end) {
    // The new count tells a caller further up the stack that its strike is over. Pending is set
    // before the report, so that it can't overwrite the state of an attack begun in answer to it.
    ++m_useCount;
    m_useState = AbilityUseState::Pending;
    OnNodeDone(end);
}

void AttackNode::LoseTarget() {
    m_behavior->SetTargetId(0);
    StopUse(NodeEnd::Aborted);
}

bool AttackNode::CanBeBroken(BreakType breakType, int /*param*/) {
    if (breakType == BreakType::Death) return true;
    // Being struck can break the wind-up but not the strike or the recovery, while another attack
    // breaks none of these three. Turning falls under the default and gives way to anything.
    switch (m_useState) {
        case AbilityUseState::Pending:
        case AbilityUseState::Tracking:
            return breakType != BreakType::Beattacked;
        case AbilityUseState::PreUsing:
            return breakType != BreakType::Attack;
        case AbilityUseState::Using:
        case AbilityUseState::PostUsing:
            return breakType != BreakType::Attack && breakType != BreakType::Beattacked;
        default:
            return true;
    }
}

bool AttackNode::Break(BreakType breakType, int param) {
    // While turning, only Beattacked and Death end the use here. Any other break leaves the turn
    // running and still returns true; a DoAttack that follows stops the turn itself.
    if (m_useState != AbilityUseState::Turning || breakType == BreakType::Beattacked ||
        breakType == BreakType::Death) {
        BreakUse(breakType, param);
    }
    return true;
}

void AttackNode::BreakUse(BreakType breakType, int param) {
    StopTurning();
    StopTracking();
    // Kept because StopUse resets the state to Pending, and the ability has to learn in which
    // phase it was broken off.
    const AbilityUseState state = m_useState;
    StopUse(NodeEnd::Silent);
    if (Ability* const ability = GetAttack()) ability->BreakAbility(state, breakType, param);
}

// --- Ticks

void AttackNode::OnUpdate(int time, int delta) {
    BehaviorNode::OnUpdate(time, delta);
    switch (m_useState) {
        case AbilityUseState::PreUsing:
            return OnPreUsing(delta);
        case AbilityUseState::Using:
            return OnUsing(time, delta);
        case AbilityUseState::PostUsing:
            return OnPostUsing(delta);
        case AbilityUseState::Tracking:
            return OnTracking(time, delta);
        case AbilityUseState::Turning:
            m_turnTime += delta;
            return;
        case AbilityUseState::Pending:
            return;
    }
}

// What a strike does may end it, and even its actor: `use` tells whether it is still the same one.
void AttackNode::OnPreUsing(int delta) {
    m_preUseTime -= delta;
    if (m_preUseTime > 0) return;
    // With 30 ms left and a tick of 50 this would be -20. At 0, a ContinueTrack result leads to
    // another try on the very next tick, with the serial count one higher.
    m_preUseTime = 0;
    const Ref<Ability> ability = CheckAttack(AbilityStage::Process);
    if (!ability || m_useFlag != AbilityUseFlag::ToUnit) return StopUse(NodeEnd::Aborted);
    if (!CheckTarget(AbilityStage::Process, m_targetId)) return LoseTarget();

    const uint32_t use = m_useCount;
    const Ability::UseResult result = ability->UseAbility(++m_nSerialCount);
    if (use != m_useCount) return;
    switch (result) {
        case Ability::UseResult::Continue:
            m_useState = AbilityUseState::Using;
            return;
        case Ability::UseResult::Success:
            return Recover(ability);
        case Ability::UseResult::ContinueTrack:
            return;  // tried again on the next tick
        case Ability::UseResult::Fail:
            return StopUse(NodeEnd::Aborted);
    }
}

void AttackNode::OnUsing(int time, int delta) {
    const Ref<Ability> ability = CheckAttack(AbilityStage::Continue);
    if (!IsMasterAlive() || !ability) return StopUse(NodeEnd::Aborted);
    const Actor* const target = CheckTarget(AbilityStage::Continue, m_targetId);
    if (!target) return LoseTarget();
    // Keeps facing a moving target without leaving Using. When such a turn ends, OnTurnDone calls
    // DoStrike, which lets the running strike go on if the target is unchanged and within reach.
    TurnToTarget(*target);

    const uint32_t use = m_useCount;
    const Ability::UseResult result = ability->ContinueAbility(time, delta);
    if (use != m_useCount || result == Ability::UseResult::Continue) return;
    // Drops the target as well, unlike a failed UseAbility, which ends the attack but keeps it.
    if (result == Ability::UseResult::Fail) return LoseTarget();
    Recover(ability);
}

void AttackNode::Recover(const Ref<Ability>& ability) {
    if (!ability) return StopUse(NodeEnd::Aborted);
    m_useState = AbilityUseState::PostUsing;
    // A recovery of 500 ms after 120 ms of turning lasts 380. If turning took longer than the
    // recovery, the result is negative and the next tick ends the attack.
    m_postUseTime = ability->GetPostUseTime() - m_turnTime;
    ability->PostUseAbility();
}

void AttackNode::OnPostUsing(int delta) {
    m_postUseTime -= delta;
    if (m_postUseTime > 0) return;
    m_turnTime = 0;
    StopUse(NodeEnd::Done);
}

void AttackNode::OnTracking(int /*time*/, int /*delta*/) {
    if (!IsMasterAlive() || !GetAttack()) {
        StopUse(NodeEnd::Aborted);
    } else if (!CheckTarget(AbilityStage::Track, m_targetId)) {
        LoseTarget();
    }
}

void AttackNode::OnChildDone(BehaviorNode* doneNode, NodeEnd end) {
    if (doneNode == m_turnNode) {
        // The child is released before the next step, since that step may make another one active.
        // How the turn ended isn't looked at; OnTurnDone checks the conditions afresh.
        StopTurning();
        OnTurnDone();
    } else if (doneNode == m_walkNode) {
        StopTracking();
        if (end == NodeEnd::Aborted) {
            StopUse(NodeEnd::Aborted);
        } else {
            OnTrackDone();
        }
    }
}

void AttackNode::OnTurnDone() {
    Ability* const ability = GetAttack();
    Actor* const target = CheckTarget(AbilityStage::Process, m_targetId);
    // The target may have moved or gone during the turn. DoStrike is called directly because
    // DoAttack would reset m_turnTime, and the recovery would lose its deduction.
    if (IsMasterAlive() && ability && target && CheckRange(AbilityStage::Process, *ability, *target)) {
        DoStrike(*ability, *target);
    } else if (ability) {
        LoseTarget();
    } else {
        StopUse(NodeEnd::Aborted);
    }
}

void AttackNode::OnTrackDone() {
    Ability* const ability = GetAttack();
    if (!IsMasterAlive() || !ability) return StopUse(NodeEnd::Aborted);
    Actor* const target = CheckTarget(AbilityStage::Process, m_targetId);
    if (!target) return LoseTarget();
    // Range is tested first because DoAttack would clear the behaviour's target when out of reach.
    // This way the pursuit ends but the target stays, and a later decision can take it up again.
    const bool isAttacking =
        CheckRange(AbilityStage::Process, *ability, *target) && DoAttack(m_targetId) == AttackResult::Success;
    if (!isAttacking) StopUse(NodeEnd::Aborted);
}

}  // namespace VelmorGames
