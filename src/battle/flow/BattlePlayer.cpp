/*
 * Takes a battle through its states on two clocks. Frames count down Ready and move the actors;
 * ticks, through Settle, take it from Begin to Playing and from Over to the result. The shared
 * state lives in m_battle, which is there from OnActivate to OnDeactivate, and many methods use it
 * without a test. Changes are passed on to the bound scene, if it is a battle scene, or published
 * as events.
 */
#include "battle/flow/BattlePlayer.h"

#include <algorithm>

#include "battle/behaviours/Creep.h"
#include "battle/behaviours/Hero.h"
#include "battle/flow/BattleData.h"
#include "battle/level/Treasure.h"
#include "framework/util/URandom.h"
#include "session/interfaces/Tutorial.h"

namespace VelmorGames {

namespace {
// GetTreasures returns a reference, so it needs a lasting empty map for when there is no battle.
const std::map<int, int> NO_TREASURES;
}  // namespace

BattlePlayer::BattlePlayer() = default;
BattlePlayer::~BattlePlayer() = default;

// --- From activation to the end

void BattlePlayer::OnActivate() {
    GamePlayer::OnActivate();
    // Null for settings of another kind, so each later use tests it. It points into m_settings and
    // owns nothing.
    m_battleSettings = dynamic_cast<BattleSettings*>(m_settings.get());
    LoadAbilityData();
    const auto report = std::make_shared<VelmorGames::BattleReport>();
    if (m_battleSettings) {
        report->BattleMode = m_battleSettings->BattleMode;
        report->BattleToken = report->Seed = m_battleSettings->BattleToken;
        report->LevelId = m_battleSettings->DuplicateId;
    }
    // A seed set beforehand serves this one battle: it is cleared below, and the next activation
    // draws without it unless another is set.
    Open(m_nextSeed ? URandom(*m_nextSeed) : URandom(), report);
    m_battle->Mode = report->BattleMode;
    m_nextSeed.reset();
}

void BattlePlayer::PostLoad() {
    GamePlayer::PostLoad();
    if (m_bindScene) m_bindScene->OnGamePostLoad();
}

void BattlePlayer::OnGameStart(int time, int delta) {
    GamePlayer::OnGameStart(time, delta);
    Battle& battle = *m_battle;
    // Without battle settings the defaults of Battle stay, such as a CostGrowSpeed of 1000. The
    // initial cost is written directly, so no CostChangedEvent goes out for it.
    if (m_battleSettings) {
        battle.CrystalHealth = m_battleSettings->CrystalLevel;
        battle.CostGrowSpeed = static_cast<float>(m_battleSettings->CostGrowSpeed);
        battle.TotalCost = static_cast<float>(m_battleSettings->CostInitial);
        battle.Mode = m_battleSettings->BattleMode;
    }
    battle.ReadyTime = BATTLE_READY_TIME;
    battle.State = BattleState::Ready;
    for (Hero* hero : battle.Actors.GetHeroList())
        RegisterActor(hero);
}

void BattlePlayer::OnGameStop(int time, int delta) {
    GamePlayer::OnGameStop(time, delta);
    Close();
}
void BattlePlayer::OnDeactivate() {
    m_battleSettings = nullptr;
    // The actors go first, while the zones they stand in and the rest of the battle still exist.
    if (m_battle) m_battle->Actors.Reset();
    m_battle.reset();
    GamePlayer::OnDeactivate();
}

// --- Frames

bool BattlePlayer::OnGamePlaying(int time, int delta) {
    GamePlayer::OnGamePlaying(time, delta);
    // Also before the battle begins, while a story is told, and after the end.
    if (EffectManager* const effects = m_battle->Actors.GetEffectManager()) effects->OnUpdate(time, delta);
    switch (m_battle->State) {
        case BattleState::Ready:
            // Only the waiting is done on frames. Begin is taken up by the next tick, in Settle,
            // which starts Playing.
            m_battle->ReadyTime -= delta;
            if (m_battle->ReadyTime <= 0) {
                m_battle->Actors.OnPlayReady();
                SetBattleState(BattleState::Begin);
            }
            break;
        case BattleState::Playing:
            OnBattlePlaying(time, delta);
            break;
        case BattleState::Over:
        case BattleState::Settlement:
            m_battle->Actors.OnUpdate(time, delta);
            break;
        default:
            break;
    }
    return false;
}
void BattlePlayer::OnBattlePlaying(int time, int delta) {
    m_battle->Actors.OnUpdate(time, delta);
}

// --- Ticks

void BattlePlayer::OnFixedUpdate(int time, int delta) {
    if (!m_battle) return;
    // When Settle says false, no command is delivered, no frame counted and nothing sampled, so
    // the report has no entries for the ticks in between.
    if (!Settle(time, delta)) return;
    // This relies on the order of BattleState: states before Ready leave the commands undelivered.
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
        // Lasts a single tick: the actors' last step before the result goes into the report, then
        // the settlement time is set.
        case BattleState::Over:
            battle.Actors.OnFixedUpdate(time, delta);
            battle.Report->SampleGameOver(battle.Result);
            battle.SettlementTime = DEFAULT_SETTLEMENT_TIME;
            SetBattleState(BattleState::Settlement);
            return true;
        case BattleState::Settlement:
            // Tested before the time is taken off, so settling comes a tick after it runs out.
            // From 100 ms with ticks of 33, four ticks lead to -32 and the fifth settles.
            // Resettlement subtracts first and would be through on the fourth.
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
        default:
            return true;
    }
}
// Ends the wait without sending anything; SendGameResult is called from Resettlement.
void BattlePlayer::OnBattleSettlement(int /*time*/, int /*delta*/) {
    m_battle->SettlementTime = 0;
    SetBattleState(BattleState::Result);
}
// Another call during the wait starts it over.
void BattlePlayer::SendAgain() {
    if (!m_battle) return;
    m_battle->SettlementTime = RESEND_TIME;
    SetBattleState(BattleState::Resettlement);
}

// --- How it stands, and how it ends

void BattlePlayer::SetBattleState(BattleState state) {
    // The new state is in place before the scene hears of it, so a scene that asks back gets the
    // new one.
    const BattleState before = std::exchange(m_battle->State, state);
    if (IBattleScene* const scene = GetBindScene()) scene->OnBattleStateChanged(before, state);
}
void BattlePlayer::QuitBattle() {
    // A battle already decided keeps its result. IsQuit is set before Decide, so whoever learns of
    // the defeat can tell that it was given up.
    if (!IsUndecided()) return;
    m_battle->IsQuit = true;
    Decide(VelmorGames::BattleResult::Lose);
}

void BattlePlayer::SetTotalCost(float cost) {
    const float before = m_battle->TotalCost;
    // Without settings there is no upper limit. With a CostMax of 99, a cost of 120 becomes 99,
    // and if it was 99 before, no event is published.
    const float most = m_battleSettings ? static_cast<float>(m_battleSettings->CostMax) : cost;
    m_battle->TotalCost = std::min(cost, most);
    if (m_battle->TotalCost != before) Publish(CostChangedEvent{before, m_battle->TotalCost});
}
void BattlePlayer::OnCrystalHurt(int value) {
    BattleSide::OnCrystalHurt(value);
    if (IBattleScene* const scene = GetBindScene()) scene->OnCrystalHurt();
}

// --- Heroes on and off the field

void BattlePlayer::OnRemainingHeroCountChanged() {
    if (IBattleScene* const scene = GetBindScene()) {
        scene->OnRemainingHeroCountChanged(m_battle->HeroLimit - m_battle->HeroCount);
    }
}
void BattlePlayer::OnDeployed(Actor& actor, Int2 cell) {
    if (IBattleScene* const scene = GetBindScene()) scene->OnActorPutOn.Raise(&actor, cell);
    OnRemainingHeroCountChanged();
    Publish(GuideNoticeEvent{GuideNoticeEvent::HeroPutOn});
}
void BattlePlayer::OnWithdrawn(Actor& actor, Int2 cell) {
    if (IBattleScene* const scene = GetBindScene()) scene->OnActorPutOff.Raise(&actor, cell);
    OnRemainingHeroCountChanged();
}
void BattlePlayer::OnActorDied(ActorDiedEvent& event) {
    Actor& died = *event.Sender;
    if (IBattleScene* const scene = GetBindScene()) scene->OnActorDied(&died, event.Killer);
    // Counted before the test of the race, so a treasure counts whichever side it is on.
    if (const auto* treasure = dynamic_cast<const Treasure*>(&died))
        ++m_battle->Treasures[treasure->TreasureId];
    if (died.GetActorRace() != ActorRace::Blue) return;
    const auto* const creep = dynamic_cast<const Creep*>(&died);
    // Summoned creeps are left out of the count, but their death can still clear the field:
    // WinIfCleared follows the death of any Blue actor.
    if (creep && !creep->IsSummon) ++m_battle->KilledMonsters;
    WinIfCleared();
}

// --- Answers

const std::map<int, int>& BattlePlayer::GetTreasures() const {
    return m_battle ? m_battle->Treasures : NO_TREASURES;
}
bool BattlePlayer::IsQuit() const {
    return m_battle && m_battle->IsQuit;
}

IBattleScene* BattlePlayer::GetBindScene() {
    // A scene of another kind gives null, so callers test the result before they use it.
    return dynamic_cast<IBattleScene*>(m_bindScene.Get());
}

}  // namespace VelmorGames
