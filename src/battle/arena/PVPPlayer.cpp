/*
 * Leads an arena battle from loading to the server's answer, with either two live sides or two
 * recorders, never both. Preload makes them, OnGameStart readies them, and OnFixedUpdate steps
 * them while the state is Playing. OnGamePlaying runs each frame and moves the states around that:
 * the countdown before the battle, the pause after it, and the sending of the result, repeated
 * until it gets through. Most calls of the battle interface go to the red side, and some to
 * whoever holds the lower half, so that they work in a replay too. In a replay both fields are
 * null, hence the checks throughout.
 */
#include "battle/arena/PVPPlayer.h"

#include <cassert>

#include "battle/abilities/AbilityData.h"
#include "battle/behaviours/Hero.h"
#include "battle/level/Spawner.h"
#include "battle/level/ZoneManager.h"
#include "battle/report/BattleReport.h"
#include "codec/Codec.h"
#include "config/ConfigManager.h"
#include "framework/kernel/GameDefines.h"
#include "platform/store/Store.h"
#include "session/model/Player.h"
#include "session/net/NetManager.h"
#include "session/requests/BattleRequests.h"

namespace VelmorGames {

namespace {
// Lives as long as the program, because GetManualWaveSetting returns a reference to it.
const std::vector<std::shared_ptr<const WaveSetting>> NO_MANUAL_WAVES;
constexpr int ARENA_STAGE = 540101;  // as reports of the arena name it

// From the first hero who was put on; `otherwise` when there was none.
bool IsAbove(const BattleReport& report, bool otherwise) {
    for (const FrameData& frame : report.m_data) {
        for (const Entity& entity : frame.Snapshoots) {
            const auto* const command = std::get_if<ActorCommandPtr>(&entity);
            const auto* const putOn =
                command ? dynamic_cast<const ActorPutOnCommand*>(command->get()) : nullptr;
            // The height is 11, and 11 / 2 is 5: a hero on row 6 or higher means the upper half,
            // one on row 5 or lower the lower half. One hero is enough, since a side plays on its
            // own half.
            if (putOn) return putOn->y > PVPPlayer::BATTLEFILED_HEIGHT / 2;
        }
    }
    return otherwise;
}
}  // namespace

PVPPlayer::PVPPlayer() = default;
PVPPlayer::~PVPPlayer() = default;

// --- From activation to the end

void PVPPlayer::OnActivate() {
    GamePlayer::OnActivate();
    m_pvpSettings = std::dynamic_pointer_cast<PVPSettings>(m_settings);
    // The cast gives null when the settings are of another kind; the assert stops a debug build
    // right there.
    assert(m_pvpSettings && "an arena battle needs its settings");
    m_battleState = BattleState::Pending;
    m_battleResult = VelmorGames::BattleResult::Unknown;
    m_hasRefused = false;
}
void PVPPlayer::OnDeactivate() {
    // The sides and recorders hold a plain pointer to this player, so they go before the base
    // class shuts down.
    m_redField.reset();
    m_blueField.reset();
    m_recorder1.reset();
    m_recorder2.reset();
    m_pvpSettings = nullptr;
    GamePlayer::OnDeactivate();
}

void PVPPlayer::Preload() {
    GamePlayer::Preload();
    LoadAbilityData();
    // A replay gets recorders and no fields. Everything after this line is for a live battle.
    if (IsReplayMode()) return InitRecorders();
    m_redField = MakeField(true);
    // The sides aren't playing yet, so SetAuto does no more than keep the flag here.
    m_redField->SetAuto(platform::Store::GetInt(GameDefines::PREFS_PLAYER_AUTO_MODE, 0) > 0);
    if (!m_pvpSettings->Player2) return;
    m_blueField = MakeField(false);
    m_blueField->SetAuto(true);
}
std::unique_ptr<PVPField> PVPPlayer::MakeField(bool isRed) {
    const PVPSettings& settings = *m_pvpSettings;
    auto field = std::make_unique<PVPField>(settings.BattleMode, settings.BattleToken, this);
    field->SetPlayer(isRed ? settings.Player1 : settings.Player2);
    // Has to precede the first building of the automatic player's rules, which turn table cells
    // into positions by this flag.
    field->SetFlipped(!isRed);
    field->SetStage(m_assets, m_ground);
    field->Initialize();
    // Initialize sets the limit to HERO_LIMIT and opens the battle that SetHeroLimit writes to, so
    // the template's own limit can be set only after it.
    if (settings.Template) field->SetHeroLimit(settings.Template->BattleHero);
    return field;
}

void PVPPlayer::InitRecorders() {
    using Report = std::shared_ptr<VelmorGames::BattleReport>;
    const auto read = [this](const std::vector<uint8_t>& data, Report& unpacked, bool isLeft) {
        // An unpacked report is preferred to the bytes and is taken out of the settings, so a
        // second Preload would have to unpack the bytes.
        if (Report report = std::exchange(unpacked, nullptr)) {
            InitRecorder(std::move(report), isLeft);
            return;
        }
        if (data.empty()) return;
        // An unreadable record costs its own half alone: the warning is logged, the recorder stays
        // null, and the other record is still shown.
        try {
            if (Report report = VelmorGames::BattleReport::Decompress(data)) {
                InitRecorder(std::move(report), isLeft);
                return;
            }
            m_logger.WarningFormat("Record {0} holds no battle", isLeft ? 1 : 2);
        } catch (const Codec::CodecError& error) {
            m_logger.WarningFormat("Record {0} can't be read: {1}", isLeft ? 1 : 2, error.what());
        }
    };
    read(m_pvpSettings->Player1ReportData, m_pvpSettings->Player1Report, true);
    read(m_pvpSettings->Player2ReportData, m_pvpSettings->Player2Report, false);
}
RecordPlayer* PVPPlayer::InitRecorder(std::shared_ptr<VelmorGames::BattleReport> report, bool isLeft) {
    auto recorder = std::make_unique<RecordPlayer>();
    const auto settings = std::make_shared<RecordSettings>();
    settings->DuplicateId = ARENA_STAGE;
    // Read before the report is moved into the settings two lines on; from then on it is reached
    // through settings->Report.
    settings->BattleToken = report->BattleToken;
    settings->Template = ConfigManager::Instance().FindDuplicateTemplate(ARENA_STAGE);
    settings->Report = std::move(report);
    recorder->Initialize();
    recorder->SetSettings(settings);
    // Where the heroes stood decides the half. In a record without a single hero put on, the left
    // one is taken as the lower and the right one as the upper.
    recorder->SetFlipped(IsAbove(*settings->Report, !isLeft));
    recorder->SetArena(this);
    recorder->SetStage(m_assets, m_ground);
    recorder->OnActivate();
    ZoneManager& zones = *recorder->GetZoneManager();
    // The rows get the 7 cells across and the columns the 11 along the field. Init follows, so
    // that it works with these sizes.
    zones.numberOfRows = BATTLEFILED_WIDTH;
    zones.numberOfColumns = BATTLEFILED_HEIGHT;
    zones.Init();
    // The recorder belongs to the member, and an earlier one in that place is destroyed. The
    // pointer returned is good until OnGameStop, OnDeactivate or another call for the same place.
    std::unique_ptr<RecordPlayer>& place = isLeft ? m_recorder1 : m_recorder2;
    place = std::move(recorder);
    return place.get();
}

void PVPPlayer::PostLoad() {
    GamePlayer::PostLoad();
    if (m_bindScene) m_bindScene->OnGamePostLoad();
}

void PVPPlayer::OnGameStart(int time, int delta) {
    GamePlayer::OnGameStart(time, delta);
    m_battleState = BattleState::Ready;
    m_gameTime = 0;
    // Counted down in OnGamePlaying. The sides are made ready now but take no step until the arena
    // itself is Playing.
    m_readyTime = BATTLE_READY_TIME;
    StartField(m_redField.get(), time, delta);
    StartField(m_blueField.get(), time, delta);
    for (const auto& recorder : {m_recorder1.get(), m_recorder2.get()}) {
        if (recorder) recorder->OnGameStart(time, delta);
    }
}
void PVPPlayer::StartField(PVPField* field, int time, int delta) {
    if (!field) return;
    // These go in before the side starts. OnGameStart resets the state, result and hero count, but
    // leaves the cost and its growth alone.
    field->SetCrystalHealth(m_pvpSettings->CrystalLevel);
    field->SetCostGrowSpeed(static_cast<float>(m_pvpSettings->CostGrowSpeed));
    field->SetTotalCost(static_cast<float>(m_pvpSettings->CostInitial));
    field->OnGameStart(time, delta);
}

void PVPPlayer::OnGameStop(int time, int delta) {
    GamePlayer::OnGameStop(time, delta);
    // Drops a request still under way, so that its answer doesn't arrive in a battle that has been
    // taken apart.
    m_result.End();
    m_gameTime = 0;
    m_battleState = BattleState::Pending;
    for (auto* const recorder : {&m_recorder1, &m_recorder2}) {
        if (*recorder) (*recorder)->OnGameStop(time, delta);
        recorder->reset();
    }
    for (auto* const field : {&m_redField, &m_blueField}) {
        if (*field) (*field)->OnGameStop(time, delta);
        field->reset();
    }
}

// --- Frames

bool PVPPlayer::OnGamePlaying(int time, int delta) {
    GamePlayer::OnGamePlaying(time, delta);
    OnBattlePlaying(time, delta);  // effects end after the battle, too
    switch (m_battleState) {
        case BattleState::Ready:
            m_readyTime -= delta;
            // With frames of 100 ms the 30th one moves to Begin and the one after it to Playing.
            if (m_readyTime < 1) SetBattleState(BattleState::Begin);
            break;
        case BattleState::Begin:
            SetBattleState(BattleState::Playing);
            break;
        case BattleState::Over:
            // Decide and StepRecorders set Over directly, without SetBattleState, so what the
            // scene hears is the change from Over to Settlement.
            m_settlementTime = DEFAULT_SETTLEMENT_TIME;
            SetBattleState(BattleState::Settlement);
            break;
        case BattleState::Settlement:
        case BattleState::Resettlement:
            // Both pauses share one timer, 1000 ms after the battle and 3000 ms before another
            // attempt. The frame that uses it up still counts down; the next one enters the
            // result.
            if (m_settlementTime > 0) {
                m_settlementTime -= delta;
            } else {
                EnterResult();
            }
            break;
        case BattleState::Result:
            // The answer is gone with its connection.
            if (!m_result.IsEnded() && !NetManager::IsConnected()) SendAgain();
            break;
        default:
            break;
    }
    return false;
}
void PVPPlayer::OnBattlePlaying(int time, int delta) {
    for (PVPField* const field : {m_redField.get(), m_blueField.get()}) {
        // Effects follow the frames, while the rest of a side goes by the fixed steps of
        // StepFields.
        if (field) field->OnFrame(time, delta);
    }
    for (RecordPlayer* const recorder : {m_recorder1.get(), m_recorder2.get()}) {
        if (recorder) recorder->OnGamePlaying(time, delta);
    }
}

// --- Ticks

void PVPPlayer::OnFixedUpdate(int time, int delta) {
    GamePlayer::OnFixedUpdate(time, delta);
    // The game time therefore covers the fight alone, without countdown or settlement. It is what
    // the server gets as the battle's duration.
    if (m_battleState != BattleState::Playing) return;
    m_gameTime += delta;
    IsReplayMode() ? StepRecorders(time, delta) : StepFields(time, delta);
}
void PVPPlayer::StepFields(int time, int delta) {
    using Result = VelmorGames::BattleResult;
    // Blue is stepped first, and when it ends red gets no step in that tick. If both would end in
    // the same tick, blue's end counts. The result is turned round, as it is kept from the red
    // side's view: a blue defeat is a win, and anything else a loss.
    if (m_blueField && m_blueField->OnGamePlaying(time, delta)) {
        Decide(m_blueField->BattleResult() == Result::Lose ? Result::Win : Result::Lose);
    } else if (m_redField && m_redField->OnGamePlaying(time, delta)) {
        Decide(m_redField->BattleResult() == Result::Lose ? Result::Lose : Result::Win);
    }
}
// Until one of them has ended, as in the battle itself, or both have nothing more to show.
void PVPPlayer::StepRecorders(int time, int delta) {
    bool hasMore = false, isOver = false;
    for (RecordPlayer* const recorder : {m_recorder1.get(), m_recorder2.get()}) {
        if (!recorder) continue;
        // Both recorders are stepped before anything is decided, so the two halves stay on the
        // same tick. With no readable record at all hasMore stays false, and the replay is over at
        // its first tick.
        recorder->OnFixedUpdate(time, delta);
        hasMore = hasMore || recorder->HasMore();
        isOver = isOver || recorder->IsGameOver();
    }
    if (isOver || !hasMore) m_battleState = BattleState::Over;
}

// --- How it ends

void PVPPlayer::SetBattleState(BattleState state) {
    // The new state is stored before the scene is told, so a scene that asks GetBattleState
    // meanwhile gets the new one.
    const BattleState before = std::exchange(m_battleState, state);
    if (IBattleScene* const scene = GetBindScene()) scene->OnBattleStateChanged(before, state);
}
void PVPPlayer::Decide(VelmorGames::BattleResult result) {
    // The first decision stands: a quit or a side's end that comes later can't change the result.
    // The comparison depends on the order in which BattleState lists its values.
    if (m_battleState > BattleState::PreOver) return;
    m_battleState = BattleState::Over;
    m_battleResult = result;
}
void PVPPlayer::QuitBattle() {
    // Giving up is a defeat like others and takes the same way through settlement and sending.
    Decide(VelmorGames::BattleResult::Lose);
}

void PVPPlayer::EnterResult() {
    m_settlementTime = 0;
    SetBattleState(BattleState::Result);
    // A replay stops here, in Result, without sending anything.
    if (!IsReplayMode()) SendGameResult();
}
void PVPPlayer::SendGameResult() {
    const bool isWin = m_battleResult == VelmorGames::BattleResult::Win;
    // Settings that bring their own answer need no server: the callback is asked at once and its
    // answer shown.
    if (m_pvpSettings->AnswerResult) return ShowGameResult(m_pvpSettings->AnswerResult(isWin));
    // Without a connection no request is made; the state goes back to Resettlement and comes here
    // again when the timer has run out.
    if (!NetManager::IsConnected()) return SendAgain();
    Network::PvpBattleEnd request(m_pvpSettings->BattleToken);
    request.SetType(Network::PvpType::Normal)
        .SetTimes(m_gameTime)
        .SetTargetPlayerId(m_pvpSettings->Player2Id);
    request.SetResult(isWin).SetReplayPos(m_pvpSettings->PlaceId);
    // Ends the former subscription before the new request goes out, so that an old answer or error
    // can't be taken for this one's.
    m_result.End();
    m_result = request.SendAsObservable().Subscribe(
        [this](const Protocol::S2CPvpBattleEndAck& ack) { ShowGameResult(ack); },
        [this](const std::exception_ptr&) { SendAgain(); });
}
void PVPPlayer::SendAgain() {
    m_result.End();
    // After 3000 ms OnGamePlaying calls EnterResult, which sends again. Attempts aren't counted,
    // so this goes on until one is answered or the game stops.
    m_settlementTime = RESEND_TIME;
    SetBattleState(BattleState::Resettlement);
}
void PVPPlayer::ShowGameResult(const Protocol::S2CPvpBattleEndAck& ack) {
    // A scene that isn't an IArenaScene, or none at all, leaves the answer unshown.
    if (auto* const scene = dynamic_cast<IArenaScene*>(m_bindScene.Get())) scene->ShowGameResult(ack);
}

// --- Answers

bool PVPPlayer::IsWatchedFromAbove() const {
    const auto& player2 = m_pvpSettings->Player2;
    if (!player2 || player2->ID != m_pvpSettings->WatchPlayerId) return false;
    return !m_recorder2 || m_recorder2->IsFlipped();  // his record may be of the lower half
}
BattleSide* PVPPlayer::GetHalf(bool isLower) const {
    if (PVPField* const field = GetBattleField(isLower)) return field;
    for (RecordPlayer* const recorder : {m_recorder1.get(), m_recorder2.get()}) {
        // The recorder's flag is true for the upper half, so the one that differs from isLower is
        // wanted. If both records were fought on the same half, the first is returned for it, and
        // the other half gives null.
        if (recorder && recorder->IsFlipped() != isLower) return recorder;
    }
    return nullptr;
}
void PVPPlayer::SetStage(IBattleAssets* assets, IBattleGround* ground) {
    // Kept for the fields and recorders that Preload has yet to make; those already there get the
    // stage at once.
    m_assets = assets;
    m_ground = ground;
    for (BattleSide* const side : std::initializer_list<BattleSide*>{m_redField.get(), m_blueField.get(),
                                                                     m_recorder1.get(), m_recorder2.get()}) {
        if (side) side->SetStage(assets, ground);
    }
}
MessageBroker& PVPPlayer::Events() {
    // The red side's own events are the battle's events. Without that side, listeners are given
    // the common aggregator.
    return m_redField ? m_redField->Events() : EventAggregator();
}
IBattleScene* PVPPlayer::GetBindScene() {
    return dynamic_cast<IBattleScene*>(m_bindScene.Get());
}

void PVPPlayer::OnCrystalHurt(int value) {
    if (m_redField) m_redField->OnCrystalHurt(value);
}
float PVPPlayer::TotalCost() const {
    return m_redField ? m_redField->TotalCost() : 0;
}
bool PVPPlayer::IsPutable() const {
    // The arena has to be Playing as well as the side willing, so nobody can be put on during the
    // countdown or after the end.
    return m_battleState == BattleState::Playing && m_redField && m_redField->IsPutable();
}
bool PVPPlayer::SetAutoMode(bool isAuto) {
    if (m_redField) m_redField->SetAuto(isAuto);
    // False tells the caller that there is no side to switch, as in a replay.
    return m_redField != nullptr;
}
bool PVPPlayer::PutOn(Actor* hero, Int2 cell, AreaType areaType) {
    return m_redField && m_redField->PutOn(hero, cell, areaType);
}
bool PVPPlayer::PutOff(Actor* actor, bool isDied) {
    // With no red side there is nothing to take off, which counts as done; PutOn answers false in
    // the same case.
    return !m_redField || m_redField->PutOff(actor, isDied);
}
void PVPPlayer::OnRecvCmd(const ActorCommandPtr& command) {
    if (m_redField) m_redField->OnRecvCmd(command);
}
void PVPPlayer::RegisterActor(Actor* actor) {
    if (m_redField) m_redField->RegisterActor(actor);
}

Spawner* PVPPlayer::SpawnSpawner(int spawnerId, int subType) {
    // Ids below 3 go to the lower half and those from 3 on to the upper one. It may be a recorder,
    // so spawners work in replays as well.
    BattleSide* const side = GetHalf(spawnerId < FIRST_BLUE_SPAWNER);
    return side ? side->SpawnSpawner(spawnerId, subType) : nullptr;
}
void PVPPlayer::RegisterSpawner(Spawner* spawner) {
    // The same split as in SpawnSpawner, so that a spawner is registered with the half that made
    // it. Null is ignored.
    BattleSide* const side = spawner ? GetHalf(spawner->SpawnerId < FIRST_BLUE_SPAWNER) : nullptr;
    if (side) side->RegisterSpawner(spawner);
}

// In a replay the lower record stands in.
ZoneManager* PVPPlayer::GetZoneManager() {
    return GetHalf(true) ? GetHalf(true)->GetZoneManager() : nullptr;
}
ActorManager* PVPPlayer::GetActorManager() {
    return GetHalf(true) ? GetHalf(true)->GetActorManager() : nullptr;
}
Actor* PVPPlayer::FindActor(uint64_t actorId) {
    return GetHalf(true) ? GetHalf(true)->FindActor(actorId) : nullptr;
}
void PVPPlayer::RecycleActor(Actor* actor) {
    if (m_redField) m_redField->RecycleActor(actor);
}
Trap* PVPPlayer::SpawnTrap() {
    return m_redField ? m_redField->SpawnTrap() : nullptr;
}
Barrier* PVPPlayer::SpawnBarrier() {
    return m_redField ? m_redField->SpawnBarrier() : nullptr;
}
Model* PVPPlayer::SpawnModel(const std::shared_ptr<Card>& card) {
    return m_redField ? m_redField->SpawnModel(card) : nullptr;
}
bool PVPPlayer::PreloadActor(int configId) {
    // Goes to the lower half instead of the red side, so that actors can be preloaded for a replay
    // too.
    return GetHalf(true) && GetHalf(true)->PreloadActor(configId);
}
std::vector<Hero*> PVPPlayer::GetHeroList() {
    return m_redField ? m_redField->GetHeroList() : std::vector<Hero*>();
}
Spawner* PVPPlayer::GetHeroSpawner() {
    return m_redField ? m_redField->GetHeroSpawner() : nullptr;
}
MonsterSpawner* PVPPlayer::GetMonsterSpawner() {
    return m_redField ? m_redField->GetMonsterSpawner() : nullptr;
}
VelmorGames::BattleReport* PVPPlayer::GetBattleReport() {
    // Covers the red side alone; the blue one keeps its report in its own field.
    return m_redField ? m_redField->GetBattleReport() : nullptr;
}

void PVPPlayer::Refuse(const char* what) {
    // One flag serves both kinds of refusal: after a warning about manual waves, level buffs are
    // left out silently. OnActivate clears it for the next battle.
    if (!std::exchange(m_hasRefused, true))
        m_logger.WarningFormat("The arena has no {0}: they are left out", what);
}
const std::vector<std::shared_ptr<const WaveSetting>>& PVPPlayer::GetManualWaveSetting() const {
    return NO_MANUAL_WAVES;
}
void PVPPlayer::AddManualWaveSetting(std::shared_ptr<const WaveSetting> /*setting*/) {
    Refuse("manual waves");
}
void PVPPlayer::AddLevelBuff(const LevelExtensionBuff& /*setting*/) {
    Refuse("level buffs");
}

}  // namespace VelmorGames
