/*
 * Decides what a creep does next and carries out the commands that it gets. A decision tries
 * abilities, then attacks, then the walk along the lane; the node chosen runs until it reports
 * back through OnActionDone(). Commands are stepped with the fixed update and reach the OnCmd
 * methods through OnRecvCmd(), where they may break off the running node. A patrol that is done,
 * or that can't start because nothing is left of the lane, counts as the creep's arrival. The
 * exploding creep differs in its death node.
 */
#include "battle/behaviours/CreepBehavior.h"

#include <algorithm>

#include "battle/IBattlePlayer.h"
#include "battle/abilities/Ability.h"
#include "battle/actors/Status.h"
#include "battle/behaviours/AbilityHooks.h"
#include "battle/behaviours/ActorTools.h"
#include "battle/behaviours/Creep.h"
#include "battle/behaviours/PatrolNode.h"
#include "battle/behaviours/WalkNode.h"
#include "battle/level/Spawner.h"
#include "battle/level/ZoneManager.h"

namespace VelmorGames {

// --- Life

bool CreepBehavior::Init() {
    // The nodes are made from left to right, and the first failure ends the whole initialisation.
    return LaneBehavior::Init() && InitWalkNode() && InitFlyNode() && InitTurnNode() && InitTrackNode() &&
           InitAttackNode() && InitAbilityNode() && InitDeathNode() && InitPatrolNode() &&
           InitPassiveNode() && InitTeleportNode();
}

Creep& CreepBehavior::GetCreep() const {
    return *static_cast<Creep*>(m_master);
}

void CreepBehavior::Start() {
    LaneBehavior::Start();
    m_patrolNode->CalTrakerPoints(GetCreep().LaneId);
    // A spawner set earlier is kept. Without one TryPatrol() refuses, so the creep would never set
    // out by its own decision.
    if (!m_targetSpawner && m_master->GetPlayer()) m_targetSpawner = m_master->GetPlayer()->GetHeroSpawner();
}

// --- The level's commands

void CreepBehavior::OnFixedUpdate(int time, int delta) {
    LaneBehavior::OnFixedUpdate(time, delta);
    if (m_enable) StepCommands(delta);
}

void CreepBehavior::OnRecvCmd(const ActorCommandPtr& cmd) {
    LaneBehavior::OnRecvCmd(cmd);
    // The casts below aren't checked: CmdType has to match the command's class. Types without a
    // case are left to the base class and to overrides.
    switch (cmd->CmdType) {
        case CommandType::UseAbility:
            return OnCmdUseAbility(static_cast<const ActorUseAbilityCommand&>(*cmd));
        case CommandType::StandBy:
            return OnCmdStandBy(static_cast<const ActorStandByCommand&>(*cmd));
        case CommandType::ReverseBack:
            return OnCmdReverseBack(static_cast<const ActorReverseBackCommand&>(*cmd));
        case CommandType::Teleport:
            return OnCmdTeleport(static_cast<const ActorTeleportCommand&>(*cmd));
        case CommandType::Repatrol:
            return OnCmdRepatrol(static_cast<const ActorRepatrolCommand&>(*cmd));
        default:
            return;
    }
}

void CreepBehavior::OnCmdStandBy(const ActorStandByCommand& command) {
    // If the running node doesn't give way, the command is dropped without a second try.
    if (!MakeRoom(BreakType::StandBy, 1)) return;
    m_decisionLeft = 0;
    m_state = BehaviorState::Decision;
    // This holds back only the walk in DoDecision(); the creep still uses abilities and attacks
    // while it stands.
    m_standLeft = static_cast<int>(command.Duration);
}

void CreepBehavior::OnCmdReverseBack(const ActorReverseBackCommand& /*command*/) {
    // The points are copied first, so clearing the patrol's list below doesn't touch the walk. The
    // list is cleared only once the walk has begun; if it can't begin, the patrol keeps its
    // points.
    const std::vector<Int2> reached = m_patrolNode->GetTrakerList();
    if (reached.empty() || !MakeRoom(BreakType::General, 0)) return;
    ActivateNode(m_walkNode);
    if (!m_walkNode->StartMovePoints(reached)) {
        ActivateNode(nullptr);
        return;
    }
    m_patrolNode->ClearTraker();
    m_state = BehaviorState::Acting;
}

void CreepBehavior::OnCmdTeleport(const ActorTeleportCommand& command) {
    if (!StartTeleport(GetZoneManager()->ZoneToWorld(command.Pos), command.ReadyTime)) return;
    const Vec3 rotation = m_master->GetRotation();
    // The creep turns only if the teleport has begun, and only its yaw changes.
    m_master->SetRotation(rotation.x, command.Rot, rotation.z);
}

void CreepBehavior::OnCmdUseAbility(const ActorUseAbilityCommand& command) {
    AbilityUse use{.m_index = command.Index, .m_power = command.power};
    // The target wins when both flags are set. With neither, the ability gets no target and no
    // point.
    if (HasFlag(command.UseFlag, AbilityUseFlag::ToUnit)) {
        use.m_targetId = command.TargetId;
    } else if (HasFlag(command.UseFlag, AbilityUseFlag::ToGround)) {
        // The command names no place: it is the creep's own.
        use.m_point = m_master->GetPosition();
    }
    RunCommand(use);
}

void CreepBehavior::OnCmdRepatrol(const ActorRepatrolCommand& /*command*/) {
    // One that can't move just now sets out anew when it can.
    if (m_activeNode != m_patrolNode || !m_patrolNode || !m_patrolNode->CheckMaster()) return;
    if (!m_patrolNode->StartPatrol(GetCreep().LaneId)) Arrive();
}

// --- Deciding

void CreepBehavior::DoDecision(int time, int delta) {
    const ActorProperty& property = *m_master->GetActorProperty();
    // The first attempt that succeeds ends the decision. While standing time is left the last line
    // does nothing at all, not even idle.
    if (property.IsAbilityable() && TryAbility()) return;
    if (property.IsAttackable() && (TryAttack_02() || TryAttack_01())) return;
    if (m_standLeft < 1 && !TryPatrol()) OnIdle(time, delta);
}

bool CreepBehavior::TryAttack_02() {
    if (!m_master->HasStatus(StatusManager::COMMON_STATUS_ID_CHANGE_ATTACK_MODE)) return false;
    Ability* const ability = m_master->GetAbilityByIndex(AbilityIndex::Ability7);
    const Actor* const target = ability ? ability->FindBestTarget() : nullptr;
    return target && DoAbility(AbilityIndex::Ability7, target->GetActorId());
}

Actor* CreepBehavior::FindBestTarget() {
    constexpr int AI_SEEKS_TARGETS = 3;
    bool maySearch = false;
    Actor* const held = GetHeldTarget(maySearch);
    // When GetHeldTarget() leaves the flag false, its answer is final, even if it is null.
    // Otherwise only creeps whose template has the seeking AI look for a target of their own.
    if (!maySearch) return held;
    Ability* const attack = m_master->GetAbilityByIndex(AbilityIndex::Attack);
    const bool isSeeking = m_master->GetActorTemplate()->AI == AI_SEEKS_TARGETS;
    return attack && isSeeking ? attack->FindBestTarget() : nullptr;
}

bool CreepBehavior::DoAbility(AbilityIndex index) {
    if (!RunAbility({.m_index = index})) return false;
    m_master->OnAbility(index, 0);
    return true;
}

bool CreepBehavior::DoAbility(AbilityIndex index, const Vec3& targetPos) {
    return RunAbility({.m_index = index, .m_point = targetPos});
}

// --- The walk

bool CreepBehavior::TryPatrol() {
    if (!m_targetSpawner || !m_patrolNode || !m_master->GetActorProperty()->IsMovable()) return false;
    bool maySearch = false;
    // A creep in combat with a target that it has to stick to stays and fights instead of walking
    // on.
    if (m_master->IsInCombat() && GetHeldTarget(maySearch) && !maySearch) return false;

    ActivateNode(m_patrolNode);
    if (!m_patrolNode->StartPatrol(GetCreep().LaneId)) {
        Arrive();
        // After an arrival the walk counts as failed, so DoDecision() goes on to OnIdle().
        return false;
    }
    m_state = BehaviorState::Acting;
    return true;
}

void CreepBehavior::Arrive() {
    m_master->OnActorArrived();
    ActivateNode(nullptr);
}

void CreepBehavior::OnActionDone(BehaviorNode* doneNode, NodeEnd end) {
    LaneBehavior::OnActionDone(doneNode, end);
    // A patrol that was aborted or ended silently is no arrival; the creep decides anew later.
    if (doneNode == m_patrolNode && end == NodeEnd::Done) m_master->OnActorArrived();
}

// Who stands at the lane's next point hears of the creep.
void CreepBehavior::OnWalkArrived() {
    LaneBehavior::OnWalkArrived();
    const std::vector<Int2> cells = GetZoneManager()->GetTrackPoints(GetCreep().LaneId);
    const auto present = std::find(cells.begin(), cells.end(), m_master->GetZonePosition());
    // Off the lane or at its last point there is no next cell, and present[1] would read past the
    // end. On the lane (0, 0), (1, 0), (1, 1) a creep at (1, 0) is announced to those at (1, 1).
    if (present == cells.end() || present + 1 == cells.end()) return;
    for (Actor* const actor : GetZoneManager()->FindInZone(present[1], Int2{}))
        actor->OnEnterVision(m_master);
}

// --- The one that explodes

bool CreepZiBaoJiQiRen_Behavior::InitDeathNode() {
    return InitNode<CreepZiBaoJiQiRen_DeathNode>(m_deathNode);
}

void CreepZiBaoJiQiRen_DeathNode::Reset() {
    DeathNode::Reset();
    m_isOblivious = false;
}

bool CreepZiBaoJiQiRen_DeathNode::StartDying(bool bPlayAni) {
    // The flag is read before the base class starts the death, so that PlayDeathEffect() finds it
    // set whenever it is called. The dying time is set after the base call, so that this value is
    // the one that holds.
    m_isOblivious = m_master->GetActorProperty()->IsOblivious();
    DeathNode::StartDying(bPlayAni);
    if (!m_isOblivious) m_dyingTime = DYING_TIME;
    return true;
}

void CreepZiBaoJiQiRen_DeathNode::PlayDeathEffect() {
    constexpr int EFFECT = 200171;
    if (!m_isOblivious) PlayEffectThere(*m_master, EFFECT);
}

void CreepZiBaoJiQiRen_DeathNode::OnStateDying(int time, int delta) {
    constexpr int BLAST = 200224;
    // An oblivious creep dies like any other, without its own effects or the explosion.
    if (m_isOblivious) return DeathNode::OnStateDying(time, delta);
    if (!RunsOut(m_dyingTime, delta)) return;
    PlayEffectThere(*m_master, BLAST);
    // The state changes before the actor is recycled and the bomb goes off, so a further update
    // doesn't find the node still dying. The report comes last, because the node may be running
    // again when OnNodeDone() returns.
    m_state = NodeState::Pending;
    m_master->Recycle();
    auto* const bomb = dynamic_cast<IExplosive*>(m_master->GetAbilityByIndex(AbilityIndex::Passive1));
    if (bomb) bomb->Explode();
    OnNodeDone(NodeEnd::Done);
}

}  // namespace VelmorGames
