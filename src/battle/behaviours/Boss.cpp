/*
 * Gives three bosses their own course on top of the common creep behaviour: one transforms, one
 * stops on its way, and one follows a script. Each boss class puts in its own behaviour through
 * InitBehavior(). The first two ask their passive ability about a stop when they arrive at a cell.
 * The queen queues commands for herself in OnWalkArrived(); they come back through OnRecvCmd(),
 * and the summon command among them lets CheckAbility1() bring in a wave, one monster at a time.
 */
#include "battle/behaviours/Boss.h"

#include "battle/IBattlePlayer.h"
#include "battle/abilities/Ability.h"
#include "battle/actors/ActorManager.h"
#include "battle/actors/BattleAssets.h"
#include "battle/actors/Effect.h"
#include "battle/actors/Status.h"
#include "battle/behaviours/AbilityHooks.h"
#include "battle/behaviours/AbilityNode.h"
#include "battle/behaviours/ActorTools.h"
#include "battle/level/LevelDesign.h"
#include "battle/level/Spawner.h"
#include "battle/level/ZoneManager.h"
#include "framework/util/GameObjectX.h"
#include "framework/util/MathUtil.h"
#include "framework/util/URandom.h"

namespace VelmorGames {

// The value comes from the behaviour, where the boss's ability puts it. Without a BossBehavior the
// cast gives null and the creep's usual value counts.
int Boss::GetHurtHealth() const {
    const auto* const behavior = dynamic_cast<const BossBehavior*>(GetActorBehavior());
    return behavior ? behavior->HurtHealth() : Creep::GetHurtHealth();
}

void BossBehavior::StopHere() {
    // A passive that is missing or isn't an IWalkStops gives null here, and the boss simply walks
    // on.
    auto* const stops = dynamic_cast<IWalkStops*>(m_master->GetAbilityByIndex(AbilityIndex::Passive1));
    if (stops) stops->OnWalkArrived(m_master->GetZonePosition());
}

// --- The one that transforms

bool BossKuangShuQiShi::InitBehavior() {
    return PutBehavior<BossKuangShuQiShi_Behavior>();
}

bool BossKuangShuQiShi::InitAppearance() {
    return PutAppearance<BossKuangShuQiShi_Appearance>();
}

void BossKuangShuQiShi::StartReviving() {
    // Hits that still reach it meanwhile don't begin it anew.
    if (std::exchange(m_isTransforming, true)) return;
    Boss::StartReviving();
}

void BossKuangShuQiShi::OnActorRevived() {
    // The flag and the status change before the base class hears of the revival, so that whatever
    // it calls finds the new status. From now on PreActorDied() returns true, and the next death
    // is final.
    m_isTransforming = false;
    m_morphStatus = 2;
    m_actorProperty->OnMasterRevived();
    m_actorProperty->SetBlockable(false);
    Boss::OnActorRevived();
}

bool BossKuangShuQiShi_Behavior::IsTransformed() const {
    return static_cast<const BossKuangShuQiShi*>(m_master)->GetMorphStatus() == 2;
}

void BossKuangShuQiShi_Behavior::DoDecision(int time, int delta) {
    // Once transformed it skips the usual decision with its abilities, attacks and standing time:
    // it walks, or idles when it can't.
    if (!IsTransformed()) {
        BossBehavior::DoDecision(time, delta);
    } else if (!TryPatrol()) {
        OnIdle(time, delta);
    }
}

Actor* BossKuangShuQiShi_Behavior::FindBestTarget() {
    return IsTransformed() ? nullptr : BossBehavior::FindBestTarget();
}

void BossKuangShuQiShi_Behavior::OnWalkArrived() {
    BossBehavior::OnWalkArrived();
    // The passive can stop it only in its first shape; after that nothing here interrupts the
    // walk.
    if (!IsTransformed()) StopHere();
}

bool BossKuangShuQiShi_Behavior::InitDeathNode() {
    return InitNode<BossKuangShuQiShi_DeathNode>(m_deathNode);
}

bool BossKuangShuQiShi_DeathNode::StartReviving() {
    constexpr int EFFECT = 200154;
    // OnStateReviving() hands the time that passes to Revive() while the node is in this state, so
    // both the time and the state have to be set here.
    m_revivingTime = REVIVING_TIME;
    m_state = NodeState::Reviving;
    m_master->AppendEffect(EFFECT);
    m_master->GetActorAppearance()->SetTrigger("Blast_Trigger");
    return true;
}

void BossKuangShuQiShi_DeathNode::PlayDeathSound() {
    DeathNode::PlayDeathSound();
    PlayBattleSound(*m_master, "Play_special_audio_203272");
}

void BossKuangShuQiShi_Appearance::OnObjectLoaded(SceneObject* obj) {
    CreepAppearance::OnObjectLoaded(obj);
    if (!obj) return;
    m_objMecha = obj->FindDeep(NODE_MECHA);
    m_objMissile = obj->FindDeep(NODE_MISSILE);
}

void BossKuangShuQiShi_Appearance::OnMasterRevived() {
    CreepAppearance::OnMasterRevived();
    // The animator gets the status as it is at this moment, so OnActorRevived() must have raised
    // it to 2 before.
    SetInteger("MorphStatus", static_cast<const BossKuangShuQiShi*>(m_master)->GetMorphStatus());
    GameObjectX::SetVisibility(m_objMecha.Get(), false);
    GameObjectX::SetVisibility(m_objMissile.Get(), false);
}

// --- The one that stops

bool BossSiZuJiQiRen::InitBehavior() {
    return PutBehavior<BossSiZuJiQiRen_Behavior>();
}

void BossSiZuJiQiRen_Behavior::OnWalkArrived() {
    BossBehavior::OnWalkArrived();
    StopHere();
}

// --- The spider queen

namespace {

constexpr int CHANGED_ATTACK = StatusManager::COMMON_STATUS_ID_CHANGE_ATTACK_MODE;
// While she stands there TryPatrol() finds no valid cell and refuses, so she doesn't set out on
// her lane before the script brings her back.
constexpr Int2 CELL_OUT_OF_SIGHT{100, 100};

}  // namespace

bool BossZhiZhuNvWang::InitBehavior() {
    return PutBehavior<BossZhiZhuNvWang_Behavior>();
}

bool BossZhiZhuNvWang::InitProperty() {
    // The base class has to make the property before it can be changed. She can't be blocked from
    // the start, unlike the boss above, which loses that only when it revives.
    if (!Boss::InitProperty()) return false;
    m_actorProperty->SetBlockable(false);
    return true;
}

bool BossZhiZhuNvWang_Behavior::TryAttack_02() {
    if (!m_master->HasStatus(CHANGED_ATTACK)) return false;
    Ability* const ability = m_master->GetAbilityByIndex(AbilityIndex::Ability7);
    // The creep's version doesn't look at the cooldown. Here a skill that isn't ready gives no
    // target, so the method returns false and DoDecision() goes on to TryAttack_01().
    const Actor* const target = ability && !ability->IsCoolingdown() ? ability->FindBestTarget() : nullptr;
    return target && DoAbility(AbilityIndex::Ability7, target->GetActorId());
}

bool BossZhiZhuNvWang_Behavior::TryPatrol() {
    const Int2 cell = GetZoneManager()->WorldToZone(m_master->GetPosition());
    return GetZoneManager()->IsValidZone(cell) && BossBehavior::TryPatrol();
}

void BossZhiZhuNvWang_Behavior::OnRecvCmd(const ActorCommandPtr& cmd) {
    BossBehavior::OnRecvCmd(cmd);
    const auto* const summon = dynamic_cast<const ActorSummonCommand*>(cmd.get());
    if (!summon || !summon->Setting) return;
    // The flag and the setting are set together, and CheckAbility1() relies on that: it reads the
    // setting without a null check once the flag is true.
    m_isActive = true;
    m_waveSetting = summon->Setting;
}

// One monster of the spare wave each time that the skill is ready.
bool BossZhiZhuNvWang_Behavior::CheckAbility1() {
    // With a MonsterCount of 3 the counts 0, 1 and 2 pass. The third monster raises the count to
    // 3, which sets her new speed, and from then on this returns false.
    if (!m_isActive || m_waveCount >= m_waveSetting->MonsterCount) return false;
    Ability* const ability = m_master->GetAbilityByIndex(AbilityIndex::Active);
    auto* const brood = dynamic_cast<ISummoning*>(ability);
    MonsterSpawner* const spawner =
        m_master->GetPlayer() ? m_master->GetPlayer()->GetMonsterSpawner() : nullptr;
    if (!brood || ability->IsCoolingdown() || !spawner) return false;

    CreepUnit unit = CreepUnit::Create(*m_waveSetting, 0);
    unit.SpawnTime = 0;
    unit.IsSummon = true;
    m_master->GetActorAppearance()->PlayAnimation(AnimationType::Skill01);
    spawner->InsertCreep(std::move(unit));

    constexpr int EFFECT = 100002;
    const std::vector<Int2> lane = GetZoneManager()->GetTrackPoints(m_waveSetting->LaneId);
    const Vec3 place = lane.empty() ? m_master->GetPosition() : GetZoneManager()->ZoneToWorld(lane.front());
    if (EffectManager* const effects = m_master->GetEffectManager()) {
        effects->AppendEffect(place, m_master->GetRotation(), EFFECT);
    }
    PlayBattleSound(*m_master, "Play_special_audio_203013");

    // The wave's interval becomes the skill's cooldown, so the IsCoolingdown() test above keeps
    // that much time between two monsters.
    brood->SetCooldownTime(m_waveSetting->SpawnInterval);
    m_abilityNode->UseAbility(AbilityIndex::Active, 1);
    if (++m_waveCount == m_waveSetting->MonsterCount) {
        m_master->GetActorProperty()->ChangeMoveSpeedFinalFactor(MoveSpeedFactor);
    }
    return true;
}

void BossZhiZhuNvWang_Behavior::OnCmdTeleport(const ActorTeleportCommand& command) {
    BossBehavior::OnCmdTeleport(command);
    const std::vector<Int2> lane = GetZoneManager()->GetTrackPoints(GetCreep().LaneId);
    // Of her teleports, only the one back to the start of her own lane counts here, not those out
    // of sight or beside another lane.
    if (lane.empty() || command.Pos != lane.front()) return;
    auto* const attack = dynamic_cast<IReturning*>(m_master->GetAbilityByIndex(AbilityIndex::Attack));
    if (attack) attack->RestartCooldown();
}

void BossZhiZhuNvWang_Behavior::OnMasterHurted(Actor* source, Damage& damage) {
    BossBehavior::OnMasterHurted(source, damage);
    const ActorProperty& property = *m_master->GetActorProperty();
    // The health before this hit is rebuilt by adding the damage again, so that only the hit that
    // crosses the threshold counts. With a maximum of 1000 and a threshold of 50, a hit of 100
    // that leaves 450 goes from 55 to 45 percent and ends her stand; a further hit of 50 starts
    // from 45 and returns early.
    const float before = (static_cast<float>(property.GetFinalHp()) + damage.Value) * 100 /
                         static_cast<float>(property.GetFinalMaxHp());
    const auto threshold = static_cast<float>(HpThreshold);
    if (before < threshold || static_cast<float>(property.GetPercentHP()) >= threshold) return;
    m_standLeft = 0;
    m_master->StopStatusByConfigId(CHANGED_ATTACK);
}

// --- Her script: commands that the clock gives her one after the other.

template <class Command>
std::shared_ptr<Command> BossZhiZhuNvWang_Behavior::Order() {
    auto command = std::make_shared<Command>();
    // The command is queued while its fields still have their defaults. Callers fill them in
    // through the returned pointer, and must do so before the queue is stepped.
    AddCommand(0, command);
    return command;
}

void BossZhiZhuNvWang_Behavior::OrderStandBy(int64_t duration) {
    Order<ActorStandByCommand>()->Duration = static_cast<uint32_t>(duration);
}

void BossZhiZhuNvWang_Behavior::OrderTeleport(const Int2& cell, float yaw) {
    constexpr int READY_TIME = 1000;
    const auto command = Order<ActorTeleportCommand>();
    command->Pos = cell;
    command->Rot = yaw;
    command->ReadyTime = READY_TIME;
}

void BossZhiZhuNvWang_Behavior::OnWalkArrived() {
    BossBehavior::OnWalkArrived();
    if (m_used || m_master->GetZonePosition() != FirstStandPos) return;
    // She comes past this cell again when she begins her lane anew; without the flag the script
    // would start over each time.
    m_used = true;

    if (m_master->GetActorProperty()->GetPercentHP() >= HpThreshold) {
        OrderStandBy(FirstStandTime);
        // The status lasts as long as the stand, so the changed attack ends with it.
        // OnMasterHurted() ends both early when her health falls below the threshold; if it is
        // already below, neither begins.
        m_master->GetActorStatus()->AddStatus(CHANGED_ATTACK, m_master, static_cast<int>(FirstStandTime));
    }
    Order<ActorReverseBackCommand>();
    OrderTeleport(CELL_OUT_OF_SIGHT, 0);
    OrderStandBy(HidingTime);
    OrderSummons();
    const std::vector<Int2> lane = GetZoneManager()->GetTrackPoints(GetCreep().LaneId);
    if (!lane.empty()) OrderTeleport(lane.front(), 0);
}

// Beside the start of a spare wave's lane. Without such a wave she comes back at once.
void BossZhiZhuNvWang_Behavior::OrderSummons() {
    IBattlePlayer* const player = m_master->GetPlayer();
    URandom* const random = GetRandom();
    if (!player || !random || player->GetManualWaveSetting().empty()) return;
    const auto& waves = player->GetManualWaveSetting();
    // The check for an empty list above keeps the upper bound from becoming -1.
    const auto& wave = waves[random->Range(0, static_cast<int>(waves.size()) - 1)];
    const std::vector<Int2> lane = GetZoneManager()->GetTrackPoints(wave->LaneId);
    if (lane.empty()) return;

    const Int2 start = lane.front();
    Int2 place = start;
    // The first free neighbour wins, in this fixed order. If none of the four fits, she appears on
    // the start cell itself.
    for (const Int2& step : {Int2{0, 1}, Int2{1, 0}, Int2{0, -1}, Int2{-1, 0}}) {
        const Int2 beside{start.x + step.x, start.y + step.y};
        if (GetZoneManager()->Fits(beside, {1, 1}) != FitStatus::Fits) continue;
        place = beside;
        break;
    }
    const Vec3 away{static_cast<float>(place.x - start.x), 0, static_cast<float>(place.y - start.y)};
    // The vector points from the lane's start to her, and the half turn makes her face the start.
    // With the start at (3, 5) and her at (3, 6) it is (0, 0, 1), so she looks back along -z.
    OrderTeleport(place, MathUtil::ClampAngle(MathUtil::CalcAngleYaw(away) + 180));
    Order<ActorSummonCommand>()->Setting = wave;
    // She stays until the whole wave has had its time: 10 monsters at intervals of 2000 ms make
    // 20000 ms. The product is taken in 64 bits so that it doesn't overflow an int.
    OrderStandBy(int64_t{wave->SpawnInterval} * wave->MonsterCount);
    OrderTeleport(CELL_OUT_OF_SIGHT, 0);
    OrderStandBy(HidingTime);
}

}  // namespace VelmorGames
