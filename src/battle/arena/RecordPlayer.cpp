/*
 * Replays one recorded side on top of the ordinary battle simulation. Activation takes the report
 * out of the settings and opens a battle with the report's seed. SpawnNext creates the recorded
 * actors off the field, and each fixed tick takes the frame for the current count and applies its
 * turns, arrivals and orders to actors found by their recorded ids, so actors must exist before a
 * frame names them. The state moves from ready through begin and playing to over, and scene
 * changes are announced here only when no arena is set.
 */
#include "battle/arena/RecordPlayer.h"

#include "battle/BattleNumbers.h"
#include "battle/behaviours/Creep.h"
#include "battle/behaviours/Hero.h"
#include "battle/flow/BattleData.h"
#include "battle/level/Treasure.h"
#include "config/ConfigManager.h"
#include "framework/util/URandom.h"
#include "session/interfaces/SceneFlow.h"
#include "session/model/Card.h"
#include "session/model/Skill.h"

namespace VelmorGames {

namespace {
// Positions and rotations alike are recorded as whole thousandths: 1500 comes back as 1.5.
Vec3 FromThousandths(int x, int y, int z) {
    return Vec3{static_cast<float>(x), static_cast<float>(y), static_cast<float>(z)} / 1000;
}
// As the record has him: his skills, and whatever he wears by default.
std::shared_ptr<Card> CardOf(const ActorData& data) {
    const std::shared_ptr<Card> card = Card::CreateFromTemplate(data.ConfigId);
    // Without a template there is no card, and the empty list keeps the loop from touching it; the
    // caller then gets null.
    for (const SkillData& known : card ? data.Skills : std::vector<SkillData>()) {
        const auto skill = std::make_shared<Skill>(known.Id, known.Level, true);
        // A skill without a template is left out, and the others are still equipped.
        if (skill->Template()) card->EquipSkill(skill);
    }
    return card;
}
}  // namespace

RecordPlayer::RecordPlayer() = default;
RecordPlayer::~RecordPlayer() {
    Close();
}

// --- From activation to the end

void RecordPlayer::OnActivate() {
    GamePlayer::OnActivate();
    LoadAbilityData();
    const auto* const settings = dynamic_cast<const RecordSettings*>(m_settings.get());
    m_report = settings ? settings->Report : nullptr;
    // A player that is activated again starts at the head of the list.
    m_spawnedCount = 0;
    // Nobody finds a report to write into.
    Open(URandom(URandom::GetCode(m_report ? m_report->Seed : "")), nullptr);
}
void RecordPlayer::OnDeactivate() {
    Close();
    m_report = nullptr;
    GamePlayer::OnDeactivate();
}
void RecordPlayer::OnGameStart(int time, int delta) {
    GamePlayer::OnGameStart(time, delta);
    m_battle->GameTime = 0;
    // Set directly and not through SetBattleState, so no scene is told of this first state.
    m_battle->State = BattleState::Ready;
}
void RecordPlayer::OnGameStop(int time, int delta) {
    GamePlayer::OnGameStop(time, delta);
    Close();
}
void RecordPlayer::SetBattleState(BattleState state) {
    // The battle has its new state before the scene is told, so a scene that asks back gets the
    // new one.
    const BattleState before = std::exchange(m_battle->State, state);
    if (m_arena) return;  // whose own state counts
    if (IBattleScene* const scene = GetBindScene()) scene->OnBattleStateChanged(before, state);
}

bool RecordPlayer::SpawnNext() {
    if (!m_battle || !m_report || m_spawnedCount >= m_report->m_actors.size()) return false;
    // The count moves on before the outcome is known: an entry that can't be created is passed
    // over, and a caller may simply loop until false.
    SpawnRecorded(*m_report->m_actors[m_spawnedCount++]);
    return true;
}
Hero* RecordPlayer::SpawnHero(const std::shared_ptr<Card>& card, ActorRace race, uint64_t actorId) {
    if (!m_battle) return nullptr;
    ActorManager& actors = m_battle->Actors;
    // Frames name their actors by the recorded id, so a recorded hero must keep his; only 0 draws
    // a new one.
    return actors.SpawnHero(actorId != 0 ? actorId : actors.AssignActorId(), card, race, {});
}
Actor* RecordPlayer::SpawnRecorded(const ActorData& data) {
    const auto* const record = ConfigManager::Instance().FindHeroTemplate(data.ConfigId);
    Actor* actor = nullptr;
    switch (data.ActorType) {
        case ActorType::Hero:
            actor = SpawnHero(CardOf(data), data.RaceType, data.ActorId);
            break;
        case ActorType::Creep:
            if (Creep* const creep = SpawnActor<Creep>(data.ActorId, record, data.ActorType)) {
                creep->LaneId = data.LaneId;
                actor = creep;
            }
            break;
        case ActorType::Treasure:
            if (Treasure* const treasure = SpawnActor<Treasure>(data.ActorId, record, data.ActorType)) {
                treasure->LaneId = data.LaneId;
                actor = treasure;
            }
            break;
        default:
            m_logger.LogFormat("Unknown type: {0}", static_cast<int>(data.ActorType));
            break;
    }
    if (!actor) return nullptr;
    actor->SetActorRace(data.RaceType);
    // Everybody waits off the field until a frame's spawn entry or, for a hero, a put-on order
    // brings him in.
    actor->GetActorProperty()->SetStartPosition(OFF_THE_FIELD);
    actor->GetActorProperty()->SetStartRotation({});
    actor->SetPosition(OFF_THE_FIELD);
    actor->SetRotation({});
    actor->SyncAppearance();
    // The recorded health fills both the maximum and the current value: 500 in the record gives
    // 500 of 500.
    const std::pair<PropertyType, int> numbers[] = {
        {PropertyType::MaxHp, data.Health},
        {PropertyType::Hp, data.Health},
        {PropertyType::Attack, data.Attack},
        {PropertyType::Defence, data.Defense},
        {PropertyType::MagicDefence, data.MagicDefence},
    };
    for (const auto& [type, value] : numbers) {
        actor->GetActorProperty()->SetBaseValue(type, value);  // what a buff will build upon
        actor->GetActorProperty()->SetFinalValue(type, value);
    }
    return actor;
}

// --- Frames and ticks

bool RecordPlayer::OnGamePlaying(int time, int delta) {
    GamePlayer::OnGamePlaying(time, delta);
    // Effects are updated in every state, so they can play out after the end; the clock and the
    // actors move only while the battle is playing.
    if (EffectManager* const effects = m_battle->Actors.GetEffectManager()) effects->OnUpdate(time, delta);
    if (GetBattleState() != BattleState::Playing) return false;
    m_battle->GameTime += delta;
    m_battle->Actors.OnUpdate(time, delta);
    return false;
}

void RecordPlayer::OnFixedUpdate(int time, int delta) {
    if (!m_battle) return;
    switch (m_battle->State) {
        case BattleState::Ready:
            // Ready and Begin last one tick each, so the actors get their first fixed tick of the
            // fight on the third.
            m_battle->Actors.OnPlayReady();
            SetBattleState(BattleState::Begin);
            break;
        case BattleState::Begin:
            m_battle->Actors.OnPlayBegin();
            SetBattleState(BattleState::Playing);
            break;
        case BattleState::Playing:
            m_battle->Actors.OnFixedUpdate(time, delta);
            break;
        case BattleState::Over:
            // Only a player with a scene bound to itself counts down to leaving.
            if (m_bindScene) RunOut(delta);
            break;
        default:
            break;
    }
    // Frames are taken in every state, from the first tick on. It comes after the actors' tick, so
    // they act on what a frame brings from their next tick.
    PlayFrame();
    GamePlayer::OnFixedUpdate(time, delta);
}

void RecordPlayer::RunOut(int delta) {
    // Fires only on the tick that crosses zero. From 1000 with ticks of 33, 10 are left after
    // thirty ticks and -23 after the next, which quits; later ticks find nothing above zero and
    // don't quit again.
    const int left = std::exchange(m_battle->SettlementTime, m_battle->SettlementTime - delta);
    if (left > 0 && m_battle->SettlementTime <= 0) QuitBattle();
}
bool RecordPlayer::HasMore() const {
    return m_report && m_report->Length() > 0;
}
void RecordPlayer::PlayFrame() {
    // A count without a frame changes nothing, and doesn't end the battle either.
    const FrameData* const frame = m_report ? m_report->Pop(m_frameCount) : nullptr;
    if (!frame) return;
    // Asked after Pop, so the last frame ends the battle even without a GameOver entry.
    bool isOver = !HasMore();  // not every side got to its end
    for (const Entity& entity : frame->Snapshoots) {
        if (const auto* const turn = std::get_if<RotationData>(&entity)) {
            Actor* const actor = FindActor(turn->ActorId);
            if (!actor) continue;
            actor->SetRotation(FromThousandths(turn->cx, turn->cy, turn->cz));
            actor->SyncRotation();
        } else if (const auto* const spawn = std::get_if<std::shared_ptr<SpawnData>>(&entity)) {
            Spawn(**spawn);
        } else if (const auto* const command = std::get_if<ActorCommandPtr>(&entity)) {
            OnRecvCmd(*command);
        } else if (std::holds_alternative<GameOver>(entity)) {
            // Entries that follow in the same frame are still applied; the state changes once the
            // loop is through.
            isOver = true;
        }
    }
    // A second end must not start the countdown anew.
    if (!isOver || m_battle->State == BattleState::Over) return;
    m_battle->SettlementTime = SETTLEMENT_TIME;
    SetBattleState(BattleState::Over);
}

// Heroes come by an order.
void RecordPlayer::Spawn(const SpawnData& data) {
    // The entry brings in an actor that SpawnRecorded has created before; one without data or with
    // an unknown id is passed over.
    Actor* const actor = data.ActorData ? FindActor(data.ActorData->ActorId) : nullptr;
    if (!actor || actor->GetActorType() == ActorType::Hero) return;
    const Vec3 position = FromThousandths(data.px, data.py, data.pz),
               rotation = FromThousandths(data.rx, data.ry, data.rz);
    actor->GetActorProperty()->SetStartPosition(position);
    actor->GetActorProperty()->SetStartRotation(rotation);
    actor->SetPosition(position);
    actor->SetRotation(rotation);
    actor->SyncAppearance();
    actor->Start();
    m_battle->Actors.AddToDelay(actor);
}

void RecordPlayer::OnRecvCmd(const ActorCommandPtr& command) {
    Actor* const actor = command ? FindActor(command->ActorId) : nullptr;
    if (!actor) return;
    if (const auto* const putOn = dynamic_cast<const ActorPutOnCommand*>(command.get())) {
        const Int2 cell{putOn->x, putOn->y};
        // A put-on order for anybody but a hero, or for an invalid cell, is dropped whole.
        if (actor->GetActorType() != ActorType::Hero || !m_battle->Zones.IsValidZone(cell)) return;
        // He is moved first, so he handles the order already standing on his cell.
        actor->SetPosition(m_battle->Zones.ZoneToWorld(cell));
        actor->SyncPosition();
    }
    actor->OnRecvCmd(command);
}

// --- Answers

IBattleScene* RecordPlayer::GetBindScene() {
    return m_arena ? m_arena->GetBindScene() : dynamic_cast<IBattleScene*>(m_bindScene.Get());
}
void RecordPlayer::QuitBattle() {
    SceneFlow::Current().OpenLobby();
}

}  // namespace VelmorGames
