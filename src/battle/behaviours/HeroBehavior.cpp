/*
 * Decides what a hero in battle does next, turns orders into ability uses, and carries a dead hero
 * back to its start. On a decision the choices run in a fixed order, and idling is left for when
 * nothing else has begun. Orders from outside reach the same abilities by way of OnRecvCmd. The
 * death node works through states driven by ticks: dying, sleeping, then reviving, with a shortcut
 * to reviving when the hero is called back early.
 */
#include "battle/behaviours/HeroBehavior.h"

#include "battle/abilities/Ability.h"
#include "battle/actors/ActorManager.h"
#include "battle/actors/SpatialComponents.h"
#include "battle/actors/Status.h"
#include "battle/behaviours/ActorTools.h"
#include "battle/behaviours/AttackNode.h"
#include "battle/behaviours/Hero.h"
#include "battle/behaviours/TurnNode.h"
#include "framework/kernel/GameDefines.h"
#include "framework/util/MathUtil.h"
#include "framework/util/URandom.h"

namespace VelmorGames {

bool HeroBehavior::Init() {
    return ActorBehavior::Init() && InitWalkNode() && InitTurnNode() && InitTrackNode() && InitAttackNode() &&
           InitAbilityNode() && InitDeathNode();
}

bool HeroBehavior::InitDeathNode() {
    return InitNode<HeroDeathNode>(m_deathNode);
}

// --- Deciding

void HeroBehavior::DoDecision(int time, int delta) {
    // The order is the priority: the first attempt that returns true keeps the later ones from
    // being tried.
    if (!TryAbility() && !TryAttack_02() && !TryAttack_01()) OnIdle(time, delta);
}

bool HeroBehavior::TrySearch() {
    constexpr int STEP = 30;  // degrees
    URandom* const random = GetRandom();
    // Without a random source the turn is 0, so the hero is asked to face the way it already does.
    const int turn = random ? random->Range(-1, 1) * STEP : 0;
    ActivateNode(m_turnNode);
    const float yaw = m_master->GetRotation().y + static_cast<float>(turn);
    // The turn node is made active before it is asked to turn, so a refusal must clear it again,
    // or an idle node would stay active.
    if (!m_turnNode->StartTurnAngle(MathUtil::ClampAngle(yaw))) {
        ActivateNode(nullptr);
        return false;
    }
    m_state = BehaviorState::Acting;
    return true;
}

bool HeroBehavior::TryAbility() {
    return m_master->IsInCombat() && TryAbility2();
}

bool HeroBehavior::TryAbility2() {
    constexpr int LAUNCHES_ITSELF = 2;
    Ability* const ability = m_master->GetAbilityByIndex(AbilityIndex::Active);
    // A skill with another use mode is passed over here; it can still be ordered through
    // OnCmdUseAbility.
    if (!ability || ability->GetUseMode() != LAUNCHES_ITSELF || !ability->IsEnoughEP() ||
        ability->IsCoolingdown()) {
        return false;
    }
    const Actor* const target = ability->FindBestTarget();
    return target && DoAbility(AbilityIndex::Active, target->GetActorId());
}

bool HeroBehavior::TryAttack_02() {
    return m_master->IsInCombat() &&
           m_master->HasStatus(StatusManager::COMMON_STATUS_ID_CHANGE_ATTACK_MODE) && UseAbility7();
}

// True when there was somebody to use it on.
bool HeroBehavior::UseAbility7() {
    Ability* const ability = m_master->GetAbilityByIndex(AbilityIndex::Ability7);
    const Actor* const target = ability ? ability->FindBestTarget() : nullptr;
    // DoAbility's own result isn't looked at: a target alone makes this true, and DoDecision then
    // doesn't go on to the plain attack.
    if (target) DoAbility(AbilityIndex::Ability7, target->GetActorId());
    return target != nullptr;
}

bool HeroBehavior::TryAttack_01() {
    return m_master->IsInCombat() && ActorBehavior::TryAttack_01();
}

Actor* HeroBehavior::FindBestTarget() {
    bool maySearch = false;
    Actor* const held = GetHeldTarget(maySearch);
    // GetHeldTarget sets maySearch; while that is false its answer stands, even when it is null.
    if (!maySearch) return held;
    Ability* const attack = m_master->GetAbilityByIndex(AbilityIndex::Attack);
    return attack ? attack->FindBestTarget() : nullptr;
}

// --- Commands

void HeroBehavior::OnRecvCmd(const ActorCommandPtr& cmd) {
    ActorBehavior::OnRecvCmd(cmd);
    if (const auto* const use = dynamic_cast<const ActorUseAbilityCommand*>(cmd.get())) OnCmdUseAbility(*use);
}

void HeroBehavior::OnCmdUseAbility(const ActorUseAbilityCommand& command) {
    if (command.Index == AbilityIndex::Attack) {
        // One attack can't follow another before that is over.
        if (m_activeNode != m_attackNode && MakeRoom(BreakType::Ability, 1)) RunAttack(command.TargetId);
        return;
    }
    if (command.Index == AbilityIndex::Active) {
        // Two orders of one tick find energy for one cast, and the second mustn't break that off.
        const Ability* const skill = m_master->GetAbilityByIndex(AbilityIndex::Active);
        if (!skill || !skill->CanBeUsed(AbilityStage::Operate)) return;
    }
    AbilityUse use{.m_index = command.Index, .m_power = command.power};
    // ToUnit is tested first, as a flag, so a combined value that holds it takes the target.
    // ToNone and ToGround go on without one, and other values drop the order.
    if (HasFlag(command.UseFlag, AbilityUseFlag::ToUnit)) {
        use.m_targetId = command.TargetId;
    } else if (command.UseFlag != AbilityUseFlag::ToNone && command.UseFlag != AbilityUseFlag::ToGround) {
        return;
    }
    RunCommand(use);
}

// --- Heroes of their own kind

bool HeroJiXieWuShiBehavior::TryAttack_02() {
    // Unlike the base class this asks for no status: ability 7 is open while nobody is blocked. A
    // hero without a collision component counts as blocking nobody.
    const ActorCollision* const collision = m_master->GetActorCollision();
    return m_master->IsInCombat() && (!collision || collision->GetBlocked().empty()) && UseAbility7();
}

void HeroSunWuKong_Behavior::OnEnterCombat() {
    HeroBehavior::OnEnterCombat();
    StartPassive2();
}

void HeroSunWuKong_Behavior::UsePassive2() {
    if (m_state != BehaviorState::Acting) {
        StartPassive2();
        return;
    }
    // In mid-action the passive is stored as a command in the single cached slot, where it
    // replaces whatever was waiting.
    const auto command = std::make_shared<ActorUseAbilityCommand>();
    command->ActorId = m_master->GetActorId();
    command->Index = AbilityIndex::Passive2;
    command->UseFlag = AbilityUseFlag::ToGround;
    m_cachedCmd = command;
}

void HeroSunWuKong_Behavior::StartPassive2() {
    if (!m_master->GetAbilityByIndex(AbilityIndex::Passive2)) return;
    RunAbility({.m_index = AbilityIndex::Passive2, .m_point = m_master->GetPosition()});
}

// --- Death and return

bool HeroDeathNode::Init() {
    // Null when the master isn't a Hero; the methods that can run without one test for it.
    m_hero = dynamic_cast<Hero*>(m_master);
    return DeathNode::Init();
}

bool HeroDeathNode::Break(BreakType breakType, int /*param*/) {
    if (breakType != BreakType::Death || !m_hero) return false;
    PlaceAtStart();
    // An early recall skips dying and sleeping, so the reviving time is set here; StartReviving
    // sets 0 instead, since the wait has been slept through.
    m_revivingTime = DEFAULT_REVIVING_TIME;
    m_state = NodeState::Reviving;
    return true;
}

void HeroDeathNode::PlaceAtStart() {
    m_hero->SetPosition(OnGround(*m_hero, m_hero->GetStartPosition()));
    m_hero->SetRotation(m_hero->GetStartRotation());
    m_hero->SyncAppearance();
}

int HeroDeathNode::GetDeathSleep() const {
    // The property is in seconds, the node counts in ms: 20 gives 20000.
    return m_hero ? m_hero->GetActorProperty()->GetFinalProperty(PropertyType::ReviveTime) * 1000 : 0;
}

bool HeroDeathNode::StartDying(bool bPlayAni) {
    constexpr int DYING_TIME = 1000;
    DeathNode::StartDying(bPlayAni);
    m_dyingTime = DYING_TIME;
    // Dying is part of the revive time, not added to it: of 20000 ms, 1000 go to dying and 19000
    // to sleeping.
    m_sleepingTime = GetDeathSleep() - DYING_TIME;
    return true;
}

void HeroDeathNode::OnStateDying(int time, int delta) {
    if (!m_hero) return DeathNode::OnStateDying(time, delta);
    if (!RunsOut(m_dyingTime, delta)) return;
    m_state = NodeState::Sleeping;
    // Moved as soon as dying is over, so the hero sleeps at its start and not where it fell.
    m_hero->SetPosition(m_hero->GetStartPosition());
    m_hero->SyncAppearance();
}

void HeroDeathNode::OnStateSleeping(int /*time*/, int delta) {
    if (RunsOut(m_sleepingTime, delta)) StartReviving();
}

bool HeroDeathNode::StartReviving() {
    m_revivingTime = 0;
    m_state = NodeState::Reviving;
    return true;
}

void HeroDeathNode::PlayDeathEffect() {
    PlayEffectThere(*m_master, GameDefines::EFFECT_CFGID_DEATH_HERO);
}

}  // namespace VelmorGames
