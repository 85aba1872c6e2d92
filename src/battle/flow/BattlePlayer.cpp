#include "battle/flow/BattlePlayer.h"

#include <algorithm>

#include "battle/actors/BattleAssets.h"
#include "battle/behaviours/Creep.h"
#include "battle/behaviours/Hero.h"
#include "battle/flow/BattleData.h"
#include "battle/level/Barrier.h"
#include "battle/level/Trap.h"
#include "battle/level/Treasure.h"
#include "config/ConfigManager.h"
#include "framework/util/URandom.h"
#include "session/interfaces/Tutorial.h"

namespace VelmorGames {

namespace {
const std::vector<std::shared_ptr<const WaveSetting>> NO_WAVES;
const std::map<int, int> NO_TREASURES;
constexpr Int2 ONE_CELL{1, 1};

// Found by name, owned by others.
template <class T>
std::shared_ptr<T> Lent(T* object) {
    return std::shared_ptr<T>(std::shared_ptr<void>(), object);
}
}  // namespace

BattlePlayer::BattlePlayer() = default;
BattlePlayer::~BattlePlayer() = default;

void BattlePlayer::SetStage(IBattleAssets* assets, IBattleGround* ground) {
    m_assets = assets;
    m_ground = ground;
    if (m_battle) ShareStage();
}
void BattlePlayer::ShareStage() {
    SystemContext& context = *m_battle->Context;
    if (m_assets) context.Set(std::string(IBattleAssets::NAME), Lent(m_assets));
    if (m_ground) context.Set(std::string(IBattleGround::NAME), Lent(m_ground));
    if (EffectManager* const effects = m_battle->Actors.GetEffectManager()) effects->SetAssets(m_assets);
}

// --- From activation to the end

void BattlePlayer::OnActivate() {
    GamePlayer::OnActivate();
    m_battleSettings = dynamic_cast<BattleSettings*>(m_settings.get());
    LoadAbilityData();
    m_battle = std::make_unique<Battle>();
    Battle& battle = *m_battle;

    battle.Report = std::make_shared<VelmorGames::BattleReport>();
    if (m_battleSettings) {
        battle.Mode = battle.Report->BattleMode = m_battleSettings->BattleMode;
        battle.Report->BattleToken = battle.Report->Seed = m_battleSettings->BattleToken;
        battle.Report->LevelId = m_battleSettings->DuplicateId;
    }

    battle.Context = std::make_shared<SystemContext>();
    const auto effects = std::make_shared<EffectManager>();
    battle.Context->Set(std::make_shared<URandom>(m_nextSeed ? URandom(*m_nextSeed) : URandom()));
    battle.Context->Set(effects);
    battle.Context->Set(std::make_shared<StatusManager>());
    battle.Context->Set(std::make_shared<AbilityManager>());
    battle.Context->Set("BattleReport", battle.Report);
    battle.Context->Set(std::string(IBattlePlayer::NAME), Lent<IBattlePlayer>(this));
    battle.Zones.SetContext(battle.Context);
    battle.Actors.SetContext(battle.Context);
    ShareStage();
    m_nextSeed.reset();
}

void BattlePlayer::PostLoad() {
    GamePlayer::PostLoad();
    if (m_bindScene) m_bindScene->OnGamePostLoad();
}

void BattlePlayer::OnGameStart(int time, int delta) {
    GamePlayer::OnGameStart(time, delta);
    Battle& battle = *m_battle;
    if (m_battleSettings) {
        battle.CrystalHealth = m_battleSettings->CrystalLevel;
        battle.CostGrowSpeed = static_cast<float>(m_battleSettings->CostGrowSpeed);
        battle.TotalCost = static_cast<float>(m_battleSettings->CostInitial);
        battle.Mode = m_battleSettings->BattleMode;
    }
    battle.ReadyTime = BATTLE_READY_TIME;
    battle.State = BattleState::Ready;
    for (Hero* hero : battle.Actors.GetHeroList()) RegisterActor(hero);
}

void BattlePlayer::OnGameStop(int time, int delta) {
    GamePlayer::OnGameStop(time, delta);
    if (!m_battle) return;
    m_battle->Listeners.Dispose();
    m_battle->Actors.Reset();
    m_battle->Context->RemoveAll();
    m_battle.reset();
}
void BattlePlayer::OnDeactivate() {
    m_battleSettings = nullptr;
    if (m_battle) m_battle->Actors.Reset();
    m_battle.reset();
    GamePlayer::OnDeactivate();
}

// --- Frames

bool BattlePlayer::OnGamePlaying(int time, int delta) {
    GamePlayer::OnGamePlaying(time, delta);
    switch (m_battle->State) {
        case BattleState::Ready:
            m_battle->ReadyTime -= delta;
            if (m_battle->ReadyTime <= 0) {
                m_battle->Actors.OnPlayReady();
                SetBattleState(BattleState::Begin);
            }
            break;
        case BattleState::Playing: OnBattlePlaying(time, delta); break;
        case BattleState::Over:
        case BattleState::Settlement: m_battle->Actors.OnUpdate(time, delta); break;
        default: break;
    }
    return false;
}
void BattlePlayer::OnBattlePlaying(int time, int delta) {
    if (EffectManager* const effects = m_battle->Actors.GetEffectManager()) effects->OnUpdate(time, delta);
    m_battle->Actors.OnUpdate(time, delta);
}

// --- Ticks

void BattlePlayer::OnFixedUpdate(int time, int delta) {
    if (!m_battle) return;
    if (!Settle(time, delta)) return;
    if (m_battle->State >= BattleState::Ready) DeliverCommands();
    GamePlayer::OnFixedUpdate(time, delta);  // counts the frame
    m_battle->Report->Sample(m_frameCount);
}

// False while the battle only runs out, or waits.
bool BattlePlayer::Settle(int time, int delta) {
    Battle& battle = *m_battle;
    switch (battle.State) {
        case BattleState::Begin:
            battle.Actors.OnPlayBegin();
            SetBattleState(BattleState::Playing);
            return true;
        case BattleState::Over:
            battle.Actors.OnFixedUpdate(time, delta);
            battle.Report->SampleGameOver(battle.Result);
            battle.SettlementTime = DEFAULT_SETTLEMENT_TIME;
            SetBattleState(BattleState::Settlement);
            return true;
        case BattleState::Settlement:
            if (battle.SettlementTime < 1) {
                OnBattleSettlement(time, delta);
                return true;
            }
            battle.Actors.OnFixedUpdate(time, delta);
            battle.SettlementTime -= delta;
            return false;
        case BattleState::Resettlement:
            battle.SettlementTime -= delta;
            if (battle.SettlementTime > 0) return false;
            battle.SettlementTime = 0;
            SetBattleState(BattleState::Result);
            SendGameResult();
            return true;
        default: return true;
    }
}
void BattlePlayer::OnBattleSettlement(int /*time*/, int /*delta*/) {
    m_battle->SettlementTime = 0;
    SetBattleState(BattleState::Result);
}
void BattlePlayer::SendAgain() {
    if (!m_battle) return;
    m_battle->SettlementTime = RESEND_TIME;
    SetBattleState(BattleState::Resettlement);
}

void BattlePlayer::DeliverCommands() {
    const std::vector<ActorCommandPtr> commands = std::exchange(m_battle->Commands, {});
    for (const ActorCommandPtr& command : commands) {
        if (Actor* const actor = FindActor(command->ActorId)) actor->OnRecvCmd(command);
    }
}
void BattlePlayer::OnRecvCmd(const ActorCommandPtr& command) {
    if (!m_battle || !command) return;
    command->FrameCount = m_frameCount;
    m_battle->Commands.push_back(command);
}

// --- How it stands, and how it ends

void BattlePlayer::SetBattleState(BattleState state) {
    const BattleState before = std::exchange(m_battle->State, state);
    if (IBattleScene* const scene = GetBindScene()) scene->OnBattleStateChanged(before, state);
}
bool BattlePlayer::IsUndecided() const {
    return m_battle && m_battle->State <= BattleState::PreOver;
}
void BattlePlayer::Decide(VelmorGames::BattleResult result, bool isQuit) {
    if (!IsUndecided()) return;
    m_battle->State = BattleState::Over;
    m_battle->Result = result;
    m_battle->IsQuit = isQuit;
}
void BattlePlayer::QuitBattle() {
    Decide(VelmorGames::BattleResult::Lose, true);
}
void BattlePlayer::WinIfCleared() {
    const Spawner* const monsters = m_battle->MonsterSpawner.Get();
    if (monsters && monsters->IsCleard()) Decide(VelmorGames::BattleResult::Win);
}

void BattlePlayer::SetTotalCost(float cost) {
    const float before = m_battle->TotalCost;
    const float most = m_battleSettings ? static_cast<float>(m_battleSettings->CostMax) : cost;
    m_battle->TotalCost = std::min(cost, most);
    if (m_battle->TotalCost != before) Publish(CostChangedEvent{before, m_battle->TotalCost});
}
void BattlePlayer::AddCost(int cost) {
    if (m_battle) SetTotalCost(m_battle->TotalCost + static_cast<float>(cost));
}
void BattlePlayer::SetCrystalHealth(int health) {
    m_battle->CrystalHealth = std::max(health, 0);
    if (health <= 0) {
        Decide(VelmorGames::BattleResult::Lose);
    } else {
        WinIfCleared();
    }
    Publish(CrystalHealthChangedEvent{health});
}
void BattlePlayer::OnCrystalHurt(int value) {
    if (!m_battle) return;
    SetCrystalHealth(m_battle->CrystalHealth - value);
    if (IBattleScene* const scene = GetBindScene()) scene->OnCrystalHurt();
}

// --- Heroes on and off the field

void BattlePlayer::OnRemainingHeroCountChanged() {
    if (IBattleScene* const scene = GetBindScene()) {
        scene->OnRemainingHeroCountChanged(m_battle->HeroLimit - m_battle->HeroCount);
    }
}
bool BattlePlayer::PutOn(Actor* actor, Int2 cell, AreaType areaType) {
    ActorProperty* const numbers = actor ? actor->GetActorProperty() : nullptr;
    if (!m_battle || !numbers || m_battle->TotalCost < static_cast<float>(numbers->ActiveCost)) return false;
    SetTotalCost(m_battle->TotalCost - static_cast<float>(numbers->ActiveCost));
    // Taken until this one leaves, whoever gave the order.
    if (m_battle->Zones.IsValidZone(cell)) {
        m_battle->Zones.Occupy(cell, ONE_CELL);
        m_battle->Cells[actor->GetActorId()] = cell;
    }
    if (actor->GetActorType() == ActorType::Hero) ++m_battle->HeroCount;
    if (IBattleScene* const scene = GetBindScene()) scene->OnActorPutOn.Raise(actor, cell);
    OnRemainingHeroCountChanged();
    Publish(GuideNoticeEvent{GuideNoticeEvent::HeroPutOn});

    auto command = std::make_shared<ActorPutOnCommand>();
    command->ActorId = actor->GetActorId();
    command->AreaType = areaType;
    command->x = cell.x;
    command->y = cell.y;
    OnRecvCmd(command);
    return true;
}
bool BattlePlayer::PutOff(Actor* actor, bool isDied) {
    if (!actor) return true;
    auto command = std::make_shared<ActorPutOffCommand>();
    command->ActorId = actor->GetActorId();
    command->IsDied = isDied;
    OnRecvCmd(command);
    return true;
}
void BattlePlayer::FreeCell(const Actor& actor) {
    const auto it = m_battle->Cells.find(actor.GetActorId());
    if (it == m_battle->Cells.end()) return;
    m_battle->Zones.Clear(it->second, ONE_CELL);
    m_battle->Cells.erase(it);
}

// --- Who takes part

void BattlePlayer::RegisterActor(Actor* actor) {
    if (!m_battle || !actor) return;
    Battle& battle = *m_battle;
    if (dynamic_cast<const Creep*>(actor)) {
        actor->OnRecive<ActorArrivalTerminalEvent>([this](ActorArrivalTerminalEvent& event) { OnCrystalHurt(event.Hurt); })
            .EndWith(battle.Listeners);
    }
    actor->OnRecive<ActorDiedEvent>([this](ActorDiedEvent& event) { OnActorDied(event); }).EndWith(battle.Listeners);
    actor->OnRecive<ActorPutDownEvent>([this](ActorPutDownEvent& event) { OnActorPutDown(event); })
        .EndWith(battle.Listeners);
    actor->OnRecive<ActorLeftEvent>([this](ActorLeftEvent& event) { OnActorLeft(event); }).EndWith(battle.Listeners);
    actor
        ->OnRecive<ActorChangeCostEvent>([this](ActorChangeCostEvent& event) {
            AddCost(event.ModifyCost);
            m_logger.LogFormat("变更部署费用 ActorId=[{0}], Modify={1}, Total={2}", event.Sender->GetActorId(),
                               event.ModifyCost, m_battle->TotalCost);
        })
        .EndWith(battle.Listeners);
    battle.Apparatus.OnRegisterActor(*actor);
    battle.Report->AddActor(*actor);
}

void BattlePlayer::RegisterSpawner(Spawner* spawner) {
    if (!m_battle || !spawner) return;
    if (spawner->GetSpawnType() == SpawnType::Monster) {
        m_battle->MonsterSpawner = spawner;
        spawner->OnRecive<SpawnActorEvent>([this](SpawnActorEvent& event) { RegisterActor(event.Spawned); })
            .EndWith(m_battle->Listeners);
    } else if (spawner->GetSpawnType() == SpawnType::Hero) {
        m_battle->HeroSpawner = spawner;
    }
}

void BattlePlayer::OnActorDied(ActorDiedEvent& event) {
    Actor& died = *event.Sender;
    if (IBattleScene* const scene = GetBindScene()) scene->OnActorDied(&died, event.Killer);
    if (const auto* treasure = dynamic_cast<const Treasure*>(&died)) ++m_battle->Treasures[treasure->TreasureId];
    if (died.GetActorRace() != ActorRace::Blue) return;
    const auto* const creep = dynamic_cast<const Creep*>(&died);
    if (creep && !creep->IsSummon) ++m_battle->KilledMonsters;
    WinIfCleared();
}

void BattlePlayer::OnActorPutDown(ActorPutDownEvent& event) {
    Actor& actor = *event.Sender;
    const ActorProperty* const numbers = actor.GetActorProperty();
    const Int2 cell = actor.GetZonePosition();
    FreeCell(actor);
    if (!event.IsActorDied) {
        if (!numbers) return;
        const auto* global = ConfigManager::Global();
        const int refund = numbers->ActiveCost * (global ? global->HeroOutBattleCostReward : 0);
        SetTotalCost(m_battle->TotalCost + static_cast<float>(refund) * 0.0001f);
        auto command = std::make_shared<ActorPutOffCommand>();
        command->ActorId = actor.GetActorId();
        command->FrameCount = m_frameCount;
        m_battle->Report->Enquene(command);
    }
    if (actor.GetActorType() == ActorType::Hero) --m_battle->HeroCount;
    if (IBattleScene* const scene = GetBindScene()) scene->OnActorPutOff.Raise(&actor, cell);
    OnRemainingHeroCountChanged();
}

void BattlePlayer::OnActorLeft(ActorLeftEvent& event) {
    FreeCell(*event.Sender);
    // The last of a level may be a treasure that got away.
    if (event.Sender->GetActorType() == ActorType::Treasure) WinIfCleared();
}

// --- Answers

VelmorGames::BattleResult BattlePlayer::BattleResult() const {
    return m_battle ? m_battle->Result : VelmorGames::BattleResult::Unknown;
}
VelmorGames::BattleMode BattlePlayer::BattleMode() const {
    return m_battle ? m_battle->Mode : VelmorGames::BattleMode::Unknow;
}
BattleState BattlePlayer::GetBattleState() const {
    return m_battle ? m_battle->State : BattleState::Pending;
}
int BattlePlayer::GameTime() const {
    return m_battle ? m_battle->GameTime : 0;
}
float BattlePlayer::TotalCost() const {
    return m_battle ? m_battle->TotalCost : 0;
}
int BattlePlayer::GetCrystalHealth() const {
    return m_battle ? m_battle->CrystalHealth : 0;
}
bool BattlePlayer::IsPutable() const {
    return m_battle && m_battle->HeroCount < m_battle->HeroLimit;
}
int BattlePlayer::GetPutOnHeroCount() const {
    return m_battle ? m_battle->HeroCount : 0;
}
int BattlePlayer::KilledMonsterCount() const {
    return m_battle ? m_battle->KilledMonsters : 0;
}
const std::map<int, int>& BattlePlayer::GetTreasures() const {
    return m_battle ? m_battle->Treasures : NO_TREASURES;
}
bool BattlePlayer::IsQuit() const {
    return m_battle && m_battle->IsQuit;
}

ZoneManager* BattlePlayer::GetZoneManager() {
    return m_battle ? &m_battle->Zones : nullptr;
}
ActorManager* BattlePlayer::GetActorManager() {
    return m_battle ? &m_battle->Actors : nullptr;
}
IBattleScene* BattlePlayer::GetBindScene() {
    return dynamic_cast<IBattleScene*>(m_bindScene.Get());
}
Actor* BattlePlayer::FindActor(uint64_t actorId) {
    return m_battle ? m_battle->Actors.FindActor(actorId) : nullptr;
}
void BattlePlayer::RecycleActor(Actor* actor) {
    if (m_battle) m_battle->Actors.RecycleActor(actor);
}
Spawner* BattlePlayer::SpawnSpawner(int spawnerId, int subType) {
    return m_battle ? m_battle->Actors.SpawnSpawner(spawnerId, subType) : nullptr;
}
Trap* BattlePlayer::SpawnTrap() {
    return m_battle ? m_battle->Actors.SpawnTrap() : nullptr;
}
Barrier* BattlePlayer::SpawnBarrier() {
    return m_battle ? m_battle->Actors.SpawnBarrier() : nullptr;
}
Trap* BattlePlayer::SpawnTrap(int configId, uint64_t actorId) {
    const auto* record = ConfigManager::Instance().FindHeroTemplate(configId);
    return m_battle && record ? m_battle->Actors.SpawnActor<Trap>(actorId, record, ActorType::Ammo, true) : nullptr;
}
Barrier* BattlePlayer::SpawnBarrier(int configId, uint64_t actorId) {
    const auto* record = ConfigManager::Instance().FindHeroTemplate(configId);
    return m_battle && record ? m_battle->Actors.SpawnActor<Barrier>(actorId, record, ActorType::Barrier, true)
                              : nullptr;
}
Model* BattlePlayer::SpawnModel(const std::shared_ptr<Card>& card) {
    return m_battle ? m_battle->Actors.SpawnModel(card) : nullptr;
}
bool BattlePlayer::PreloadActor(int configId) {
    return m_battle && m_battle->Actors.PreloadActor(configId);
}
std::vector<Hero*> BattlePlayer::GetHeroList() {
    return m_battle ? m_battle->Actors.GetHeroList() : std::vector<Hero*>();
}
Spawner* BattlePlayer::GetHeroSpawner() {
    return m_battle ? m_battle->HeroSpawner.Get() : nullptr;
}
MonsterSpawner* BattlePlayer::GetMonsterSpawner() {
    return m_battle ? dynamic_cast<VelmorGames::MonsterSpawner*>(m_battle->MonsterSpawner.Get()) : nullptr;
}
VelmorGames::BattleReport* BattlePlayer::GetBattleReport() {
    return m_battle ? m_battle->Report.get() : nullptr;
}
const std::vector<std::shared_ptr<const WaveSetting>>& BattlePlayer::GetManualWaveSetting() const {
    return m_battle ? m_battle->ManualWaves : NO_WAVES;
}
void BattlePlayer::AddManualWaveSetting(std::shared_ptr<const WaveSetting> setting) {
    if (m_battle) m_battle->ManualWaves.push_back(std::move(setting));
}
void BattlePlayer::AddLevelBuff(const LevelExtensionBuff& setting) {
    if (m_battle) m_battle->Apparatus.AddLevelBuff(setting);
}
void BattlePlayer::AddLevelBuff(int profession, int propertyType, int addType, int propertyValue) {
    if (m_battle) m_battle->Apparatus.AddLevelBuff(profession, propertyType, addType, propertyValue);
}

}  // namespace VelmorGames
