/*
 * Runs an actor that patrols one lane and leaves the battle at its end or when its time is up.
 * Treasure sets itself on the ground at Start; from then on TreasureBehavior, while enabled,
 * counts down the time left and steps the commands at each fixed update. A decision starts the
 * patrol, and a finished patrol comes back through OnActorArrived, which has the actor deleted.
 */
#include "battle/level/Treasure.h"

#include "battle/actors/ActorManager.h"
#include "battle/behaviours/PatrolNode.h"
#include "battle/level/Spawner.h"
#include "config/ConfigManager.h"

namespace VelmorGames {

// Rewards of other types are passed over: Cost 3, another type 10 and Cost 2 give 5. Without an id
// above 0 or a record the result is 0.
int Treasure::RewardCost() const {
    const auto* record =
        TreasureId > 0 ? ConfigManager::Instance().FindDuplicateTreasureTemplate(TreasureId) : nullptr;
    int cost = 0;
    if (!record) return cost;
    for (const auto& reward : record->Rewards) {
        if (reward.Type == static_cast<int>(Template::DuplicateTreasureTemplateX::RewardType::Cost))
            cost += reward.Num;
    }
    return cost;
}

bool Treasure::InitAppearance() {
    return Put(m_actorAppearance, std::make_unique<TreasureAppearance>(this), Listed::Always);
}
bool Treasure::InitBehavior() {
    return Put(m_actorBehavior, std::make_unique<TreasureBehavior>(this), Listed::IfInitialised);
}
bool Treasure::Initialize() {
    if (!Actor::Initialize() || !InitStatus() || !InitZone() || !InitHud() || !InitReport()) return false;
    RestoreAvatar();
    return true;
}

bool Treasure::Start() {
    if (m_started) return false;
    const Vec3 start = GetStartPosition();
    SetPosition(start.x, SampleHeight(start) + (GetActorLayer() == ActorLayer::Midair ? 1 : 0), start.z);
    SetRotation(GetStartRotation());
    SyncAppearance();
    m_actorProperty->SetInCombat(true, 0);
    Actor::Start();
    m_actorProperty->SetBlockable(false);
    m_actorProperty->SetAttackable(false);
    // DoDecision returns early for an actor that isn't movable, so one with a speed of 0 doesn't
    // set out on its lane.
    if (m_actorTemplate->MoveSpeed == 0) m_actorProperty->SetMovable(false);
    return true;
}

void Treasure::OnActorArrived() {
    Actor::OnActorArrived();
    // The spawner hears of it before the actor is handed over for deletion.
    if (GetSpawner()) GetSpawner()->OnActorArrived(this);
    GetActorManager()->DeleteActor(this, true);
}
void Treasure::AddCommand(int time, const ActorCommandPtr& command) {
    static_cast<TreasureBehavior*>(m_actorBehavior)->AddCommand(time, command);
}

void TreasureAppearance::OnPostLoaded() {
    ActorAppearance::OnPostLoaded();
    AddShadow();
}

// --- What it does

bool TreasureBehavior::Init() {
    return LaneBehavior::Init() && InitWalkNode() && InitFlyNode() && InitTurnNode() && InitDeathNode() &&
           InitPatrolNode() && InitTeleportNode();
}
void TreasureBehavior::Start() {
    LaneBehavior::Start();
    m_patrolNode->CalTrakerPoints(GetTreasure().LaneId);
    m_aliveTime = m_aliveLeft = GetTreasure().AliveTime;
}
void TreasureBehavior::RunOut(int delta) {
    // Covers a time of 0, which never runs out, and a time already spent, so dying starts just
    // once. With 50 left and steps of 20 it goes 30, 10, -10, and the third step ends it.
    if (m_aliveLeft <= 0) return;
    m_aliveLeft -= delta;
    if (m_aliveLeft >= 1) return;
    // It just goes: nobody gets anything for it.
    m_master->StartDying(false);
    m_master->GetActorProperty()->SetActorDied(true);
}

void TreasureBehavior::OnFixedUpdate(int time, int delta) {
    LaneBehavior::OnFixedUpdate(time, delta);
    if (!m_enable) return;
    RunOut(delta);
    StepCommands(delta);
}

void TreasureBehavior::OnRecvCmd(const ActorCommandPtr& cmd) {
    LaneBehavior::OnRecvCmd(cmd);
    if (cmd->CmdType == CommandType::StandBy) OnCmdStandBy(static_cast<const ActorStandByCommand&>(*cmd));
}
void TreasureBehavior::OnCmdStandBy(const ActorStandByCommand& command) {
    if (!CanBeBroken(BreakType::StandBy, 1)) return;
    // Back to deciding, where DoDecision holds the patrol back as long as m_standLeft is 1 or
    // more.
    m_decisionLeft = 0;
    m_state = BehaviorState::Decision;
    m_standLeft = static_cast<int>(command.Duration);
}

void TreasureBehavior::DoDecision(int /*time*/, int /*delta*/) {
    if (m_standLeft >= 1 || !m_patrolNode || !m_master->GetActorProperty()->IsMovable()) return;
    ActivateNode(m_patrolNode);
    if (m_patrolNode->StartPatrol(GetTreasure().LaneId)) {
        m_state = BehaviorState::Acting;
    } else {
        // A patrol that can't start counts as an arrival. The node is let go first, since
        // OnActorArrived asks for the actor's deletion.
        ActivateNode(nullptr);
        m_master->OnActorArrived();
    }
}
void TreasureBehavior::OnActionDone(BehaviorNode* doneNode, NodeEnd end) {
    LaneBehavior::OnActionDone(doneNode, end);
    if (doneNode == m_patrolNode && end == NodeEnd::Done) m_master->OnActorArrived();
}

}  // namespace VelmorGames
