/*
 * Runs one side of an arena battle in fixed steps, from Ready through Begin and Playing to Over,
 * and records its frames in a report. Initialize has to come first, since the setters and
 * OnGameStart write through m_battle without a check. OnGamePlaying then moves the state on, lets
 * the automatic player decide, delivers commands and samples the frame. Once the state is Over it
 * closes the report and returns true, which makes the arena decide the battle.
 */
#include "battle/arena/PVPField.h"

#include <algorithm>
#include <cmath>

#include "battle/behaviours/Hero.h"
#include "battle/flow/BattleData.h"
#include "battle/level/Treasure.h"
#include "framework/util/URandom.h"

namespace VelmorGames {

PVPField::PVPField(VelmorGames::BattleMode mode, std::string battleToken, IBattlePlayer* arena)
    : m_mode(mode), m_battleToken(std::move(battleToken)), m_arena(arena) {}
PVPField::~PVPField() {
    Close();
}

bool PVPField::Initialize() {
    const auto report = std::make_shared<VelmorGames::BattleReport>();
    report->BattleMode = m_mode;
    report->BattleToken = report->Seed = m_battleToken;
    // The generator's seed is worked out from the token alone, so two sides given the same token
    // draw the same numbers.
    Open(URandom(URandom::GetCode(m_battleToken)), report);
    m_battle->Mode = m_mode;
    m_battle->HeroLimit = HERO_LIMIT;
    return true;
}

void PVPField::OnGameStart(int /*time*/, int /*delta*/) {
    m_battle->State = BattleState::Ready;
    m_battle->Result = VelmorGames::BattleResult::Unknown;
    m_battle->HeroCount = 0;
    TellHeroCount();
    for (Hero* hero : GetHeroList())
        RegisterActor(hero);
}
void PVPField::OnGameStop(int /*time*/, int /*delta*/) {
    Close();
}
void PVPField::OnFrame(int time, int delta) {
    EffectManager* const effects = m_battle ? m_battle->Actors.GetEffectManager() : nullptr;
    if (effects) effects->OnUpdate(time, delta);
}

bool PVPField::OnGamePlaying(int time, int delta) {
    if (!m_battle) return false;
    Battle& battle = *m_battle;
    switch (battle.State) {
        case BattleState::Pending:
            return false;
        // Ready and Begin take one step each and are counted and sampled too, so the first Playing
        // step is frame 3.
        case BattleState::Ready:
            battle.Actors.OnPlayReady();
            battle.State = BattleState::Begin;
            break;
        case BattleState::Begin:
            battle.Actors.OnPlayBegin();
            m_decisionLeft = FIRST_DECISION_TIME;
            battle.State = BattleState::Playing;
            break;
        case BattleState::Playing:
            battle.GameTime += delta;
            battle.Actors.OnUpdate(time, delta);
            // CostGrowSpeed is in milliseconds per point: at 500, a step of 50 adds 0.1. Zero
            // means no growth, and the check keeps it out of the division.
            if (battle.CostGrowSpeed > 0)
                SetTotalCost(battle.TotalCost + static_cast<float>(delta) / battle.CostGrowSpeed);
            battle.Actors.OnFixedUpdate(time, delta);
            DoDecision(delta);
            break;
        case BattleState::Over:
            battle.Actors.OnUpdate(time, delta);
            battle.Actors.OnFixedUpdate(time, delta);
            battle.Report->SampleGameOver(battle.Result);
            battle.Report->Sample(m_frameCount + 1);  // only what is closed is stored
            return true;
        default:
            break;
    }
    DeliverCommands();
    battle.Report->Sample(++m_frameCount);
    return false;
}

// --- How it stands

int PVPField::HeroLimit() const {
    return m_battle ? m_battle->HeroLimit : 0;
}
void PVPField::SetHeroLimit(int limit) {
    m_battle->HeroLimit = limit;
}
void PVPField::SetCostGrowSpeed(float speed) {
    m_battle->CostGrowSpeed = speed;
}
// Tells of another whole point only; whoever shows the cost reads it each frame.
void PVPField::SetTotalCost(float cost) {
    // From 3.2 to 3.9 both round up to 4 and nothing is told; from 3.9 to 4.1 it goes from 4 to 5
    // and the event is sent. Spending lowers the number, so it is silent.
    const float before = m_battle->TotalCost;
    const float now = m_battle->TotalCost = std::min(cost, static_cast<float>(MOST_COST));
    if (std::ceil(now) - std::ceil(before) >= 1) Publish(CostChangedEvent{before, now});
}
void PVPField::QuitBattle() {
    Decide(VelmorGames::BattleResult::Lose);
}
void PVPField::AddManualWaveSetting(std::shared_ptr<const WaveSetting> setting) {
    if (m_arena) m_arena->AddManualWaveSetting(std::move(setting));
}
IBattleScene* PVPField::GetBindScene() {
    return m_arena ? m_arena->GetBindScene() : nullptr;
}

// --- Who comes and goes

void PVPField::TellHeroCount() {
    Publish(CombatHeroCountChangedEvent{m_battle->HeroLimit, m_battle->HeroCount});
}
void PVPField::OnDeployed(Actor& actor, Int2 /*cell*/) {
    if (actor.GetActorType() == ActorType::Hero) TellHeroCount();
}
void PVPField::OnWithdrawn(Actor& actor, Int2 /*cell*/) {
    if (actor.GetActorType() != ActorType::Hero) return;
    // Frees the rule, so that the automatic player can fill the cell again. A hero whom no rule
    // holds finds none here.
    const auto rule =
        std::ranges::find_if(m_aiRules, [&](const AiRule& one) { return one.Hero.Get() == &actor; });
    if (rule != m_aiRules.end()) rule->Hero = nullptr;
    TellHeroCount();
}
void PVPField::OnActorDied(ActorDiedEvent& event) {
    if (event.Sender->GetActorRace() == ActorRace::Blue) WinIfCleared();
    // The reward is credited before the event goes out, so its listeners already see the new cost.
    if (const auto* const treasure = dynamic_cast<const Treasure*>(event.Sender))
        AddCost(treasure->RewardCost());
    Publish(CombatMonsterDiedEvent{event.Sender, event.Killer});
}

}  // namespace VelmorGames
