/*
 * Runs an actor's actions, with one active node at a time doing the work. In the Decision state a
 * timer runs down to DoDecision; in Acting the active node is updated until OnActionDone takes it
 * off, and a cached command or the next decision follows; Pending waits for a call from outside.
 * Attacks and skills start through RunAttack and RunAbility, while deaths, pushes and teleports go
 * through Interrupt, which first asks the current node to give way. Starting a node can already
 * end it or its actor, so SettleNode compares the active node again before setting the state.
 */
#include "battle/behaviours/ActorBehavior.h"

#include "battle/abilities/ActorAbility.h"
#include "battle/actors/Actor.h"
#include "battle/actors/ActorAppearance.h"
#include "battle/actors/ActorManager.h"
#include "battle/behaviours/AbilityNode.h"
#include "battle/behaviours/AttackNode.h"
#include "battle/behaviours/DeathNode.h"
#include "battle/behaviours/FlyNode.h"
#include "battle/behaviours/PassiveNode.h"
#include "battle/behaviours/PatrolNode.h"
#include "battle/behaviours/TeleportNode.h"
#include "battle/behaviours/TrackNode.h"
#include "battle/behaviours/TurnNode.h"
#include "battle/behaviours/WalkNode.h"
#include "battle/level/ZoneManager.h"

namespace VelmorGames {

ActorBehavior::ActorBehavior(Actor* master) : ActorComponent(master) {}

ActorBehavior::~ActorBehavior() = default;

// --- Life

void ActorBehavior::Start() {
    m_enable = true;
    m_ready = true;
    // An actor with a node at work goes on with it; only an idle one begins to wait for a
    // decision.
    GoOn();
}

void ActorBehavior::Stop() {
    if (m_activeNode) m_activeNode->Stop();
    m_activeNode = nullptr;
    // Set last, so that a decision started by the node's own stopping is overruled.
    m_state = BehaviorState::Pending;
}

void ActorBehavior::Reset() {
    for (const auto& node : m_listNode)
        node->Reset();
    m_activeNode = nullptr;
    m_state = BehaviorState::Pending;
    ActorComponent::Reset();
}

void ActorBehavior::Shutdown() {
    // Every node is told while the others still exist; only then are the pointers and the list
    // emptied.
    for (const auto& node : m_listNode)
        node->Shutdown();
    m_activeNode = nullptr;
    m_attackNode = nullptr;
    m_abilityNode = nullptr;
    m_walkNode = nullptr;
    m_flyNode = nullptr;
    m_patrolNode = nullptr;
    m_deathNode = nullptr;
    m_trackNode = nullptr;
    m_turnNode = nullptr;
    m_passiveNode = nullptr;
    m_teleportNode = nullptr;
    m_listNode.clear();
}

void ActorBehavior::OnPlayReady() {
    m_enable = true;
    // Ticks run from here on, but without this flag no decision is made until Start sets it.
    m_ready = false;
    m_state = BehaviorState::Pending;
}

void ActorBehavior::OnObjectLoaded(SceneObject* /*obj*/) {
    // A model that loads in the middle of a walk has to be given the speed again. It comes from
    // the walk node during a patrol too, so a patrolling actor needs both nodes.
    const bool isWalking = m_activeNode && (m_activeNode == m_walkNode || m_activeNode == m_patrolNode);
    if (isWalking) m_master->GetActorAppearance()->SetFloat("MoveSpeed", m_walkNode->GetMoveSpeed());
}

// --- Ticks

void ActorBehavior::OnFixedUpdate(int time, int delta) {
    if (!m_enable) return;
    if (m_state == BehaviorState::Acting) {
        if (m_activeNode) {
            m_activeNode->OnUpdate(time, delta);
            OnActing(time, delta);
        } else if (m_doCached) {
            // The flag and the command are taken out before the call, so that handling the command
            // may cache a new one.
            m_doCached = false;
            if (const ActorCommandPtr command = std::exchange(m_cachedCmd, nullptr))
                m_master->OnRecvCmd(command);
        } else {
            // Acting without a node is what an interrupted action leaves behind when nothing took
            // its place.
            OnSwitch(time, delta);
        }
    } else if (m_state == BehaviorState::Decision) {
        // With a decision time of 100 and ticks of 33 the rest goes 67, 34, 1, -32, so the
        // decision falls on the fourth tick. An actor that isn't ready goes through the same waits
        // without deciding.
        m_decisionLeft -= delta;
        if (m_decisionLeft >= 0) return;
        m_decisionLeft = m_decisionTime;
        if (m_ready) DoDecision(time, delta);
    }
}

void ActorBehavior::GoDecision() {
    m_state = BehaviorState::Decision;
    // The full wait begins again, whatever was left of the last one.
    m_decisionLeft = m_decisionTime;
}

void ActorBehavior::GoOn() {
    if (m_activeNode) {
        m_state = BehaviorState::Acting;
    } else {
        GoDecision();
    }
}

void ActorBehavior::OnSwitch(int /*time*/, int /*delta*/) {
    GoDecision();
}

void ActorBehavior::ActivateNode(BehaviorNode* node) {
    // Activating the node that is already at work doesn't restart it.
    if (node == m_activeNode) return;
    if (m_activeNode) m_activeNode->OnDeactivate();
    // Changed between the two calls: the old node is still the active one in its OnDeactivate, the
    // new one already in its OnActivate.
    m_activeNode = node;
    if (node) node->OnActivate(nullptr);
}

void ActorBehavior::OnActionDone(BehaviorNode* doneNode, NodeEnd /*end*/) {
    if (doneNode == m_activeNode) ActivateNode(nullptr);
    // The command isn't run from inside the node that has just ended: OnFixedUpdate picks it up on
    // a later tick, while the state is still Acting.
    if (m_cachedCmd) {
        m_doCached = true;
    } else {
        GoDecision();
    }
}

// --- Breaking off

bool ActorBehavior::CanBeBroken(BreakType breakType, int param) {
    return !m_activeNode || m_activeNode->CanBeBroken(breakType, param);
}

void ActorBehavior::Break(BreakType breakType, int param) {
    // A node whose Break returns false stays active.
    if (m_activeNode && m_activeNode->Break(breakType, param)) ActivateNode(nullptr);
}

template <class StartNode>
bool ActorBehavior::Interrupt(BehaviorNode* node, BreakType breakType, StartNode start) {
    // A missing node is turned down before the current action is touched.
    if (!node || !MakeRoom(breakType, 0)) return false;
    ActivateNode(node);
    if (start()) {
        m_state = BehaviorState::Acting;
        return true;
    }
    // The old action is gone by now. If the state is still Acting, the next tick finds no node and
    // goes on to a cached command or OnSwitch, so the actor doesn't get stuck.
    ActivateNode(nullptr);
    return false;
}

bool ActorBehavior::MakeRoom(BreakType breakType, int param) {
    // Asked before anything is done, so a refusal leaves the current action as it was.
    if (!CanBeBroken(breakType, param)) return false;
    Break(breakType, param);
    return true;
}

bool ActorBehavior::StartDying(bool playAnim) {
    return Interrupt(m_deathNode, BreakType::Death, [&] {
        // Runs only once the death has got its room; a refused one leaves the target alone.
        m_targetId = 0;
        return m_deathNode->StartDying(playAnim);
    });
}

void ActorBehavior::StopDying() {
    // The first test is for an actor without a death node, where null would equal null.
    if (!m_activeNode || m_activeNode != m_deathNode) return;
    m_deathNode->Stop();
    ActivateNode(nullptr);
}

bool ActorBehavior::StartReviving() {
    return Interrupt(m_deathNode, BreakType::Death, [&] {
        // Set before the attempt, so even a failed revival leaves Acting behind, and the next tick
        // looks for something to do.
        m_state = BehaviorState::Acting;
        return m_deathNode->StartReviving();
    });
}

// Also pushes who lies dead already; when nothing comes of that, it dies on.
template <class StartNode>
bool ActorBehavior::Push(StartNode start) {
    if (!m_passiveNode) return false;
    // Noted here because StopDying takes the death node off, and a failed push must still know
    // that it has to bring the death back.
    const bool isDying = m_activeNode && m_activeNode == m_deathNode;
    // One that transforms isn't dead: pushed out of that, it could neither be hurt nor die any more.
    if (isDying && !m_master->IsActorDied()) return false;
    StopDying();
    if (Interrupt(m_passiveNode, BreakType::Passive, start)) return true;
    // The death starts over without its animation.
    if (isDying) StartDying(false);
    return false;
}

bool ActorBehavior::StartBeKnockback(const Vec3& vTarget) {
    // Unlike Push this doesn't stop a death first, so a dying actor is knocked back only if the
    // death node gives way.
    return Interrupt(m_passiveNode, BreakType::Passive,
                     [&] { return m_passiveNode->StartKnockback(vTarget); });
}

bool ActorBehavior::StartBeKnockback(const Vec3& vTarget, float initSpeed, float accelSpeed, int delatTime,
                                     bool needPlayAnim, int statusID, uint64_t casterID) {
    return Push([&] {
        return m_passiveNode->StartKnockback(vTarget, initSpeed, accelSpeed, delatTime, needPlayAnim,
                                             statusID, casterID);
    });
}

bool ActorBehavior::StartTeleport(const Vec3& target, int readyTime) {
    return Interrupt(m_teleportNode, BreakType::Teleport,
                     [&] { return m_teleportNode->StartTeleport(target, readyTime); });
}

// --- Attacks and skills

bool ActorBehavior::TryAttack_01() {
    const Actor* const target = FindBestTarget();
    if (!target) return false;
    // The id is copied because the attack may remove the target before it is remembered below.
    const uint64_t targetId = target->GetActorId();
    if (!DoAttack(targetId)) return false;
    SetTargetId(targetId);
    return true;
}

bool ActorBehavior::DoAttack(uint64_t targetId) {
    // The master hears only of an attack that has really begun.
    if (!RunAttack(targetId)) return false;
    m_master->OnAttack(targetId);
    return true;
}

bool ActorBehavior::DoAbility(AbilityIndex index, uint64_t targetId) {
    if (!RunAbility({.m_index = index, .m_targetId = targetId})) return false;
    m_master->OnAbility(index, targetId);
    return true;
}

bool ActorBehavior::RunAttack(uint64_t targetId) {
    // Replaces the active node without asking it, so a caller that must respect the current action
    // has to make room first, as RunCommand does for abilities.
    ActivateNode(m_attackNode);
    const bool isAttacking = m_attackNode->DoAttack(targetId) == AttackResult::Success;
    SettleNode(m_attackNode, isAttacking);
    return isAttacking;
}

bool ActorBehavior::RunAbility(const AbilityUse& use) {
    ActivateNode(m_abilityNode);
    const bool isUsed = Use(use);
    // An instant skill is over already.
    SettleNode(m_abilityNode, isUsed && m_abilityNode->IsWorking(use.m_index));
    // True for an instant skill too, although the actor is back to deciding by then.
    return isUsed;
}

bool ActorBehavior::Use(const AbilityUse& use) {
    // A point comes before a target, and a target before neither: a use that carries both goes to
    // the point.
    if (use.m_point) return m_abilityNode->UseAbility(use.m_index, *use.m_point);
    if (use.m_targetId) return m_abilityNode->UseAbility(use.m_index, *use.m_targetId, use.m_power);
    return m_abilityNode->UseAbility(use.m_index, use.m_power);
}

void ActorBehavior::SettleNode(BehaviorNode* node, bool isRunning) {
    // What has begun may have killed the actor, or sent it off the field.
    if (m_activeNode != node) return;
    if (isRunning) {
        m_state = BehaviorState::Acting;
    } else {
        ActivateNode(nullptr);
        GoDecision();
    }
}

void ActorBehavior::RunCommand(const AbilityUse& use) {
    const Ability* const ability = m_abilityNode->GetAbility(use.m_index);
    if (!ability) return;
    // An instant skill is used beside the current action, which keeps its node. For the others
    // MakeRoom comes last, since it breaks off what is going on, and an ability that can't be used
    // must not cost the actor that.
    if (ability->CanUseInstant()) {
        Use(use);
    } else if (ability->CanBeUsed(AbilityStage::Execute) && MakeRoom(BreakType::Ability, 1)) {
        RunAbility(use);
    }
}

// --- Combat and commands

void ActorBehavior::OnEnterCombat() {
    GoOn();
}

void ActorBehavior::OnLeaveCombat() {
    // What still waits was meant for this fight.
    m_cachedCmd = nullptr;
    m_doCached = false;
    // A death runs on to its end even when the fight is over.
    if (!m_activeNode || m_activeNode == m_deathNode) return;
    // CanBeBroken isn't asked here: leaving the fight ends the action whatever it answers, and the
    // node is taken off below in either case.
    m_activeNode->Break(BreakType::General, 0);
    m_state = BehaviorState::Pending;
    ActivateNode(nullptr);
}

void ActorBehavior::OnRecvCmd(const ActorCommandPtr& cmd) {
    // Null and the other kinds of command pass without effect here.
    if (const auto* const putOn = dynamic_cast<const ActorPutOnCommand*>(cmd.get())) {
        OnCmdPutOn(*putOn);
    } else if (const auto* const putOff = dynamic_cast<const ActorPutOffCommand*>(cmd.get())) {
        OnCmdPutOff(*putOff);
    }
}

void ActorBehavior::OnCmdPutOn(const ActorPutOnCommand& command) {
    m_master->PutOn(command.AreaType == AreaType::Placement ? 1 : 0);
}

void ActorBehavior::OnCmdPutOff(const ActorPutOffCommand& command) {
    m_master->PutOff(command.IsDied);
}

// --- Targets

Actor* ActorBehavior::GetHeldTarget(bool& maySearch) const {
    maySearch = m_master->GetActorProperty()->GetChangeTarget();
    if (maySearch) return nullptr;
    Actor* const target = GetActorManager()->FindActor(m_targetId);
    if (!target || target->IsActorDied()) return nullptr;
    // A living target that can't be assailed at the moment is still returned, as something to fall
    // back on, but the caller may look for another.
    maySearch = !target->GetActorProperty()->IsAssailable();
    return target;
}

Actor* ActorBehavior::FindBestTarget() {
    bool maySearch = false;
    Actor* const kept = GetHeldTarget(maySearch);
    if (!maySearch) return kept;

    const ActorAbility* const abilities = m_master->GetActorAbility();
    if (!abilities) return kept;
    Actor* nearest = nullptr;
    float least = 9999;
    const Vec2 position = m_master->GetPosition().Xz();
    for (Actor* const actor :
         GetZoneManager()->FindInZone(m_master->GetZonePosition(), abilities->GetAttackRange().Slots)) {
        if (actor->IsActorDied() || !Actor::CheckEnemy(m_master, actor)) continue;
        const float distance = Vec2::Distance(actor->GetPosition().Xz(), position);
        // Height plays no part in the distance, and only a strictly smaller one replaces the best
        // so far: of enemies at 3, 2 and 2 the second is taken.
        if (distance >= least) continue;
        nearest = actor;
        least = distance;
    }
    // With no enemy in range the held target, which may be null, remains the answer.
    return nearest ? nearest : kept;
}

Actor* ActorBehavior::FindTarget() {
    constexpr int RADIUS = 15;  // cells
    Actor* best = nullptr;
    float highest = -999;
    const Vec3 position = m_master->GetPosition();
    for (Actor* const actor : GetZoneManager()->FindInZone(position, RADIUS)) {
        if (actor->IsActorDied() || !actor->GetActorProperty()->IsAssailable() ||
            actor->GetActorType() == ActorType::Spawner) {
            continue;
        }
        const Vec3 place = actor->GetPosition();
        // The lowest z counts ten times as much as being close in x. Seen from x = 3, an actor at
        // x = 3, z = 2 scores 80 and one at x = 7, z = 1 scores 86, so the second is chosen. On
        // equal scores the first one found stays.
        const float score = 100 - (10 * place.z + std::fabs(place.x - position.x));
        if (score <= highest) continue;
        best = actor;
        highest = score;
    }
    return best;
}

// --- Nodes

bool ActorBehavior::InitAttackNode() {
    // Which of these are called decides what the actor can do. Interrupt and Push turn down a node
    // that is null, while RunAttack, RunAbility and RunCommand use theirs directly and need it to
    // be there.
    return InitNode<AttackNode>(m_attackNode);
}
bool ActorBehavior::InitAbilityNode() {
    return InitNode<AbilityNode>(m_abilityNode);
}
bool ActorBehavior::InitWalkNode() {
    return InitNode<WalkNode>(m_walkNode);
}
bool ActorBehavior::InitPatrolNode() {
    return InitNode<PatrolNode>(m_patrolNode);
}
bool ActorBehavior::InitTrackNode() {
    return InitNode<TrackNode>(m_trackNode);
}
bool ActorBehavior::InitTurnNode() {
    return InitNode<TurnNode>(m_turnNode);
}
bool ActorBehavior::InitFlyNode() {
    return InitNode<FlyNode>(m_flyNode);
}
bool ActorBehavior::InitPassiveNode() {
    return InitNode<PassiveNode>(m_passiveNode);
}
bool ActorBehavior::InitTeleportNode() {
    return InitNode<TeleportNode>(m_teleportNode);
}
bool ActorBehavior::InitDeathNode() {
    return InitNode<DeathNode>(m_deathNode);
}

}  // namespace VelmorGames
