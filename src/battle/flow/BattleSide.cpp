/*
 * Keeps the state of one side's battle in m_battle, which Open makes and Close destroys, and
 * answers the actors' questions from it. Orders wait in a queue until the derived class calls
 * DeliverCommands; what the actors then go through comes back as events, to which RegisterActor
 * has subscribed. Cost, cell and hero count change as soon as an actor is put on, before its order
 * is delivered, and are settled again when it is put down. Crystal damage and a cleared field both
 * end in Decide, where the first result stands. The public answers cope without a battle, but
 * several inner steps use m_battle unchecked and need an open one.
 */
#include "battle/flow/BattleSide.h"

#include <algorithm>

#include "battle/BattleNumbers.h"
#include "battle/actors/BattleAssets.h"
#include "battle/behaviours/Creep.h"
#include "battle/behaviours/Hero.h"
#include "battle/flow/BattleData.h"
#include "battle/level/Barrier.h"
#include "battle/level/Trap.h"
#include "config/ConfigManager.h"
#include "framework/util/URandom.h"

namespace VelmorGames {

namespace {
// GetManualWaveSetting returns a reference, so outside a battle it needs an empty list that
// outlives the call.
const std::vector<std::shared_ptr<const WaveSetting>> NO_WAVES;

// Found by name, owned by others.
template <class T>
std::shared_ptr<T> Lent(T* object) {
    // An aliasing pointer with an empty owner: it points to the object, counts nothing and deletes
    // nothing. Holding a copy doesn't keep the object alive, so the entry has to leave the context
    // before the object goes.
    return std::shared_ptr<T>(std::shared_ptr<void>(), object);
}
}  // namespace

BattleSide::BattleSide() = default;
// Defined here because the header only declares Battle, and the unique_ptr needs the complete type
// to destroy it.
BattleSide::~BattleSide() = default;

// Works before a battle as well as during one: the pointers are remembered, and Open shares them
// again with each new context. Nulls take the stage away.
void BattleSide::SetStage(IBattleAssets* assets, IBattleGround* ground) {
    m_assets = assets;
    m_ground = ground;
    if (m_battle) ShareStage();
}
void BattleSide::ShareStage() {
    // The scene may go before its actors do.
    const auto share = [&context = *m_battle->Context](std::string_view name, auto* object) {
        // A null takes the name out of the context, so nobody can look up a stage that has gone.
        object ? context.Set(std::string(name), Lent(object)) : context.Remove(name);
    };
    share(IBattleAssets::NAME, m_assets);
    share(IBattleGround::NAME, m_ground);
    // Told only after both names are up to date, so nobody reacts to a new ground with old assets.
    m_battle->Actors.OnSharedChanged();
    if (EffectManager* const effects = m_battle->Actors.GetEffectManager()) effects->SetAssets(m_assets);
}

// Makes everything afresh. An earlier battle should have gone through Close, since the assignment
// alone skips its orderly teardown. The context is filled before zones and actors receive it, and
// the stage comes last because sharing it calls into the actor manager.
void BattleSide::Open(const URandom& random, std::shared_ptr<VelmorGames::BattleReport> report) {
    m_battle = std::make_unique<Battle>();
    Battle& battle = *m_battle;
    battle.Report = std::move(report);
    battle.Context = std::make_shared<SystemContext>();
    // The battle draws from its own copy, made from the state the caller's generator has now.
    battle.Context->Set(std::make_shared<URandom>(random));
    battle.Context->Set(std::make_shared<EffectManager>());
    battle.Context->Set(std::make_shared<StatusManager>());
    battle.Context->Set(std::make_shared<AbilityManager>());
    // Without a report nothing is recorded, and the context has no such name.
    if (battle.Report) battle.Context->Set("BattleReport", battle.Report);
    // Lent, because this object owns the battle and through it the context; it must not be deleted
    // from there.
    battle.Context->Set(std::string(IBattlePlayer::NAME), Lent<IBattlePlayer>(this));
    battle.Zones.SetContext(battle.Context);
    battle.Actors.SetContext(battle.Context);
    ShareStage();
}
// The order matters: subscriptions end first, so events raised while the actors are reset don't
// come back to this side; the context is emptied only after the actors are done with it. A second
// call does nothing.
void BattleSide::Close() {
    if (!m_battle) return;
    m_battle->Listeners.Dispose();
    m_battle->Actors.Reset();
    m_battle->Context->RemoveAll();
    m_battle.reset();
}

// --- Orders

void BattleSide::OnRecvCmd(const ActorCommandPtr& command) {
    if (!m_battle || !command) return;
    // Stamped with the frame of receipt, whatever the command carried before. It's the caller's
    // own object that changes, not a copy.
    command->FrameCount = FrameSeq();
    m_battle->Commands.push_back(command);
}
void BattleSide::DeliverCommands() {
    // The queue is emptied before the loop, so an order given by an actor during delivery waits
    // for the next call. Adding to the list being walked would invalidate the iteration.
    const std::vector<ActorCommandPtr> commands = std::exchange(m_battle->Commands, {});
    for (const ActorCommandPtr& command : commands) {
        // A withdrawal may come twice, or after a death.
        const bool isOff = dynamic_cast<const ActorPutOffCommand*>(command.get()) != nullptr;
        // Cells is filled in PutOn itself, so a withdrawal queued right behind its own deployment
        // still passes. Of two withdrawals for one actor, the second is dropped if the first has
        // already freed the cell.
        if (isOff && !m_battle->Cells.contains(command->ActorId)) continue;
        // Looked up by id for each order, since an earlier one in the same batch may have removed
        // the actor.
        if (Actor* const actor = FindActor(command->ActorId)) actor->OnRecvCmd(command);
    }
}

// --- How it stands, and how it ends

bool BattleSide::IsUndecided() const {
    // Leans on the order of the BattleState values: all up to PreOver count as open.
    return m_battle && m_battle->State <= BattleState::PreOver;
}
// State and result change together, and only once. A win found after a loss in the same tick
// changes nothing.
void BattleSide::Decide(VelmorGames::BattleResult result) {
    if (!IsUndecided()) return;
    m_battle->State = BattleState::Over;
    m_battle->Result = result;
}
void BattleSide::WinIfCleared() {
    // Without a monster spawner there is nothing to clear, and so no win.
    const Spawner* const monsters = m_battle->MonsterSpawner.Get();
    if (monsters && monsters->IsCleard()) Decide(VelmorGames::BattleResult::Win);
}
void BattleSide::AddCost(int cost) {
    // Goes through SetTotalCost so that the derived class has its say on every change.
    if (m_battle) SetTotalCost(m_battle->TotalCost + static_cast<float>(cost));
}
void BattleSide::SetCrystalHealth(int health) {
    // The stored value stops at 0, while the event below carries the number as given: with 3 left,
    // a hurt of 5 stores 0 and publishes -2.
    m_battle->CrystalHealth = std::max(health, 0);
    if (health <= 0) {
        Decide(VelmorGames::BattleResult::Lose);
    } else {
        // The creep that did the damage may have been the last one. Loss is tested first, so a
        // last creep that breaks the crystal still loses the battle.
        WinIfCleared();
    }
    Events().Publish(CrystalHealthChangedEvent{health});
}
void BattleSide::OnCrystalHurt(int value) {
    if (m_battle) SetCrystalHealth(m_battle->CrystalHealth - value);
}

// --- On and off the field

bool BattleSide::PutOn(Actor* actor, Int2 cell, AreaType areaType) {
    ActorProperty* const numbers = actor ? actor->GetActorProperty() : nullptr;
    // Refusals come before any change, so a false leaves cost, cells and count as they were. The
    // hero limit isn't tested here; IsPutable answers that.
    if (!m_battle || !numbers || m_battle->TotalCost < static_cast<float>(numbers->ActiveCost)) return false;
    if (!IsUndecided() || m_battle->Cells.contains(actor->GetActorId()))
        return false;  // there, or on the way
    // Paid now and not on delivery, so a second order in the same tick meets the reduced total:
    // with 20 points and two actors at 12, the first leaves 8 and the second is refused.
    SetTotalCost(m_battle->TotalCost - static_cast<float>(numbers->ActiveCost));
    // Taken until this one leaves, whoever gave the order.
    if (m_battle->Zones.IsValidZone(cell)) m_battle->Zones.Occupy(cell, ONE_CELL);
    // Recorded even for a cell outside the grid, because this entry is what marks the actor as
    // deployed: for the refusal above, for withdrawals and for the hero count.
    m_battle->Cells[actor->GetActorId()] = cell;
    if (actor->GetActorType() == ActorType::Hero) ++m_battle->HeroCount;
    OnDeployed(*actor, cell);

    auto command = std::make_shared<ActorPutOnCommand>();
    command->ActorId = actor->GetActorId();
    command->AreaType = areaType;
    command->x = cell.x;
    command->y = cell.y;
    OnRecvCmd(command);
    return true;
}
bool BattleSide::PutOff(Actor* actor, bool isDied) {
    // Only queues the order. Cell, refund and count wait until the actor reports that it was put
    // down.
    if (!actor) return true;
    auto command = std::make_shared<ActorPutOffCommand>();
    command->ActorId = actor->GetActorId();
    command->IsDied = isDied;
    OnRecvCmd(command);
    return true;
}

void BattleSide::OnActorPutDown(ActorPutDownEvent& event) {
    Actor& actor = *event.Sender;
    const ActorProperty* const numbers = actor.GetActorProperty();
    const Int2 cell = actor.GetZonePosition();
    // Remembered because the call erases the entry. Only an actor that still held a cell lowers
    // the hero count, so a repeated event can't count it twice.
    const bool wasOnField = FreeCell(actor);
    if (!event.IsActorDied) {
        if (!numbers) return;
        const auto* global = ConfigManager::Global();
        // The reward is in ten-thousandths: a cost of 15 at 5000 gives 75000, which becomes 7.5
        // points below. The total is a float and keeps the half.
        const int refund = numbers->ActiveCost * (global ? global->HeroOutBattleCostReward : 0);
        SetTotalCost(m_battle->TotalCost + static_cast<float>(refund) * 0.0001f);
        auto command = std::make_shared<ActorPutOffCommand>();
        command->ActorId = actor.GetActorId();
        command->FrameCount = FrameSeq();
        // Goes straight to the report with its own stamp, since OnRecvCmd would queue it for the
        // actor once more.
        if (m_battle->Report) m_battle->Report->Enquene(command);
    }
    if (wasOnField && actor.GetActorType() == ActorType::Hero) --m_battle->HeroCount;
    OnWithdrawn(actor, cell);
}
bool BattleSide::FreeCell(const Actor& actor) {
    const auto it = m_battle->Cells.find(actor.GetActorId());
    if (it == m_battle->Cells.end()) return false;
    // Clears the cell noted by PutOn, not the actor's present position, and under the same
    // validity test as when it was occupied.
    if (m_battle->Zones.IsValidZone(it->second)) m_battle->Zones.Clear(it->second, ONE_CELL);
    m_battle->Cells.erase(it);
    return true;
}

// --- Who takes part

void BattleSide::RegisterActor(Actor* actor) {
    if (!m_battle || !actor) return;
    Battle& battle = *m_battle;
    // Only creeps that reach the end hurt the crystal. The handlers capture this side, and all of
    // them end with Listeners at Close.
    if (dynamic_cast<const Creep*>(actor)) {
        actor->OnRecive<ActorArrivalTerminalEvent>([this](auto& event) { OnActorArrivalTerminal(event); })
            .EndWith(battle.Listeners);
    }
    actor->OnRecive<ActorDiedEvent>([this](ActorDiedEvent& event) { OnActorDied(event); })
        .EndWith(battle.Listeners);
    actor->OnRecive<ActorPutDownEvent>([this](ActorPutDownEvent& event) { OnActorPutDown(event); })
        .EndWith(battle.Listeners);
    actor->OnRecive<ActorLeftEvent>([this](ActorLeftEvent& event) { OnActorLeft(event); })
        .EndWith(battle.Listeners);
    actor->OnRecive<ActorChangeCostEvent>([this](ActorChangeCostEvent& event) { OnActorChangeCost(event); })
        .EndWith(battle.Listeners);
    battle.Apparatus.OnRegisterActor(*actor);
    if (battle.Report) battle.Report->AddActor(*actor);
}

void BattleSide::RegisterSpawner(Spawner* spawner) {
    if (!m_battle || !spawner) return;
    // Monsters appear while the battle runs, so each is registered as it spawns. For a hero
    // spawner only the reference is kept; its actors have to be registered by someone else.
    if (spawner->GetSpawnType() == SpawnType::Monster) {
        m_battle->MonsterSpawner = spawner;
        spawner->OnRecive<SpawnActorEvent>([this](SpawnActorEvent& event) { RegisterActor(event.Spawned); })
            .EndWith(m_battle->Listeners);
    } else if (spawner->GetSpawnType() == SpawnType::Hero) {
        m_battle->HeroSpawner = spawner;
    }
}

void BattleSide::OnActorChangeCost(const ActorChangeCostEvent& event) {
    AddCost(event.ModifyCost);
    m_logger.LogFormat("变更部署费用 ActorId=[{0}], Modify={1}, Total={2}", event.Sender->GetActorId(),
                       event.ModifyCost, m_battle->TotalCost);
}
void BattleSide::OnActorLeft(ActorLeftEvent& event) {
    FreeCell(*event.Sender);
    // The last of a level may be a treasure that got away.
    if (event.Sender->GetActorType() == ActorType::Treasure) WinIfCleared();
}

// --- Answers

VelmorGames::BattleResult BattleSide::BattleResult() const {
    return m_battle ? m_battle->Result : VelmorGames::BattleResult::Unknown;
}
VelmorGames::BattleMode BattleSide::BattleMode() const {
    return m_battle ? m_battle->Mode : VelmorGames::BattleMode::Unknow;
}
BattleState BattleSide::GetBattleState() const {
    return m_battle ? m_battle->State : BattleState::Pending;
}
int BattleSide::GameTime() const {
    return m_battle ? m_battle->GameTime : 0;
}
float BattleSide::TotalCost() const {
    return m_battle ? m_battle->TotalCost : 0;
}
int BattleSide::GetCrystalHealth() const {
    return m_battle ? m_battle->CrystalHealth : 0;
}
bool BattleSide::IsPutable() const {
    // HeroCount rises in PutOn, so heroes whose orders are still queued already use up the limit.
    return m_battle && m_battle->HeroCount < m_battle->HeroLimit;
}
int BattleSide::GetPutOnHeroCount() const {
    return m_battle ? m_battle->HeroCount : 0;
}
int BattleSide::KilledMonsterCount() const {
    return m_battle ? m_battle->KilledMonsters : 0;
}

ZoneManager* BattleSide::GetZoneManager() {
    // Points into the battle and is gone after Close; don't keep it from one battle to the next.
    return m_battle ? &m_battle->Zones : nullptr;
}
ActorManager* BattleSide::GetActorManager() {
    return m_battle ? &m_battle->Actors : nullptr;
}
URandom* BattleSide::GetRandom() {
    return m_battle ? m_battle->Actors.GetRandom() : nullptr;
}
Actor* BattleSide::FindActor(uint64_t actorId) {
    return m_battle ? m_battle->Actors.FindActor(actorId) : nullptr;
}
void BattleSide::RecycleActor(Actor* actor) {
    if (m_battle) m_battle->Actors.RecycleActor(actor);
}
Spawner* BattleSide::SpawnSpawner(int spawnerId, int subType) {
    return m_battle ? m_battle->Actors.SpawnSpawner(spawnerId, subType) : nullptr;
}
Trap* BattleSide::SpawnTrap() {
    return m_battle ? m_battle->Actors.SpawnTrap() : nullptr;
}
Barrier* BattleSide::SpawnBarrier() {
    return m_battle ? m_battle->Actors.SpawnBarrier() : nullptr;
}
Trap* BattleSide::SpawnTrap(int configId, uint64_t actorId) {
    // Traps and barriers have their records among the hero templates. The given id matters because
    // DeliverCommands finds its actors by it.
    const auto* record = ConfigManager::Instance().FindHeroTemplate(configId);
    return m_battle && record ? m_battle->Actors.SpawnActor<Trap>(actorId, record, ActorType::Ammo, true)
                              : nullptr;
}
Barrier* BattleSide::SpawnBarrier(int configId, uint64_t actorId) {
    const auto* record = ConfigManager::Instance().FindHeroTemplate(configId);
    return m_battle && record
               ? m_battle->Actors.SpawnActor<Barrier>(actorId, record, ActorType::Barrier, true)
               : nullptr;
}
Model* BattleSide::SpawnModel(const std::shared_ptr<Card>& card) {
    return m_battle ? m_battle->Actors.SpawnModel(card) : nullptr;
}
bool BattleSide::PreloadActor(int configId) {
    return m_battle && m_battle->Actors.PreloadActor(configId);
}
std::vector<Hero*> BattleSide::GetHeroList() {
    return m_battle ? m_battle->Actors.GetHeroList() : std::vector<Hero*>();
}
Spawner* BattleSide::GetHeroSpawner() {
    return m_battle ? m_battle->HeroSpawner.Get() : nullptr;
}
MonsterSpawner* BattleSide::GetMonsterSpawner() {
    return m_battle ? dynamic_cast<VelmorGames::MonsterSpawner*>(m_battle->MonsterSpawner.Get()) : nullptr;
}
VelmorGames::BattleReport* BattleSide::GetBattleReport() {
    return m_battle ? m_battle->Report.get() : nullptr;
}
const std::vector<std::shared_ptr<const WaveSetting>>& BattleSide::GetManualWaveSetting() const {
    return m_battle ? m_battle->ManualWaves : NO_WAVES;
}
void BattleSide::AddManualWaveSetting(std::shared_ptr<const WaveSetting> setting) {
    if (m_battle) m_battle->ManualWaves.push_back(std::move(setting));
}
void BattleSide::AddLevelBuff(const LevelExtensionBuff& setting) {
    // Goes to the object that RegisterActor tells about each actor. Before Open the buff would
    // simply be lost.
    if (m_battle) m_battle->Apparatus.AddLevelBuff(setting);
}
void BattleSide::AddLevelBuff(int profession, int propertyType, int addType, int propertyValue) {
    if (m_battle) m_battle->Apparatus.AddLevelBuff(profession, propertyType, addType, propertyValue);
}

}  // namespace VelmorGames
