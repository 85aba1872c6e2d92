/*
 * Leads a battle against monsters from its first frame to the answer for its result. A playing
 * frame asks CheckStory first and leaves the verdict in IsHeld; the fixed ticks read that flag
 * before they let cost, game time and actors move on. The stage behind the limits and the stories
 * comes from m_pveSettings, set in OnActivate. At the settlement the stories get another turn,
 * then SendGameResult answers on the spot or asks the server.
 */
#include "battle/flow/PVEPlayer.h"

#include <algorithm>

#include "battle/flow/AutoFight.h"
#include "battle/flow/BattleData.h"
#include "config/ConfigManager.h"
#include "session/interfaces/Tutorial.h"
#include "session/net/NetManager.h"
#include "session/requests/BattleRequests.h"

namespace VelmorGames {

PVEPlayer::PVEPlayer() = default;
PVEPlayer::~PVEPlayer() = default;

void PVEPlayer::OnActivate() {
    BattlePlayer::OnActivate();
    // Null for settings of another kind: then there is no automatic fight, no story, and the usual
    // limits hold.
    m_pveSettings = dynamic_cast<PVESettings*>(m_settings.get());
    m_auto = m_pveSettings && m_pveSettings->IsAutoFight ? AutoFight::Create(*this, m_pveSettings->ReportData)
                                                         : nullptr;
    m_isTakenOver = false;
}

void PVEPlayer::OnGameStart(int time, int delta) {
    BattlePlayer::OnGameStart(time, delta);
    m_CurStoryId = 0;
    m_FinishStorys.clear();
    m_gameTimeout = USUAL_TIME_LIMIT;
    m_battle->HeroLimit = USUAL_HERO_LIMIT;
    if (const auto* const stage = m_pveSettings ? m_pveSettings->Template : nullptr) {
        m_battle->HeroLimit = stage->BattleHero;
        // The chapter gives seconds, the limit counts milliseconds: a BattleTime of 300 makes
        // 300'000. Without a chapter the usual limit stays.
        if (const auto* chapter = ConfigManager::Instance().FindChapterTemplateX(stage->Chapter)) {
            m_gameTimeout = chapter->BattleTime * 1000;
        }
    }
    OnRemainingHeroCountChanged();
}
void PVEPlayer::OnGameStop(int time, int delta) {
    EndStory();
    m_result.End();
    m_auto.reset();
    m_pveSettings = nullptr;
    BattlePlayer::OnGameStop(time, delta);
}

bool PVEPlayer::IsAutoFight() const {
    return m_auto != nullptr;
}
void PVEPlayer::TakeOver() {
    if (m_auto) m_isTakenOver = true;
    m_auto.reset();
}

// --- Frames and ticks

void PVEPlayer::OnBattlePlaying(int time, int delta) {
    // A held frame ends here, so the time limit can't decide a battle in the middle of a story.
    m_battle->IsHeld = CheckStory(delta);
    if (m_battle->IsHeld) return;
    BattlePlayer::OnBattlePlaying(time, delta);
    if (m_battle && m_battle->GameTime >= m_gameTimeout) Decide(VelmorGames::BattleResult::Lose);
}

void PVEPlayer::OnFixedUpdate(int time, int delta) {
    if (!m_battle) return;
    // Where the player's own orders came: after the last frame, before they are delivered.
    if (m_auto && m_battle->State >= BattleState::Ready && IsUndecided()) m_auto->AutoDecision(delta);
    BattlePlayer::OnFixedUpdate(time, delta);
    Battle& battle = *m_battle;
    const bool isPlaying = battle.State == BattleState::Playing;
    // Whom a story waits for can be paid for in the end.
    if (isPlaying && battle.CostGrowSpeed > 0 && (!battle.IsHeld || Story::Current().IsHeroAwaited()))
        SetTotalCost(battle.TotalCost + static_cast<float>(delta) / battle.CostGrowSpeed);
    if (isPlaying && !battle.IsHeld) {
        battle.GameTime += delta;
        battle.Actors.OnFixedUpdate(time, delta);
    }
    // The answer is gone with its connection.
    if (battle.State != BattleState::Result || m_result.IsEnded() || NetManager::IsConnected()) return;
    // Ended first, so that the old request can't answer into the new attempt.
    m_result.End();
    SendAgain();
}

// m_CurStoryId is above zero for a running story, 0 while one is looked for, and NO_MORE_STORIES
// once nothing is left, which makes later calls return at once. A story that has ended lets this
// call pass before the next is looked for.
bool PVEPlayer::CheckStory(int delta) {
    if (m_CurStoryId == NO_MORE_STORIES) return false;
    if (m_CurStoryId > 0) {
        if (Story::Current().StoryIsRunning()) return true;
        m_FinishStorys.push_back(m_CurStoryId);
        m_CurStoryId = 0;
        return false;
    }
    const auto* const stage = m_pveSettings ? m_pveSettings->Template : nullptr;
    if (!stage || stage->Storys.empty()) {
        m_CurStoryId = NO_MORE_STORIES;
        return false;
    }

    StoryBattle state;
    state.BattleTime = m_battle->GameTime;
    state.Delta = delta;
    if (m_battle->HeroSpawner) state.HeroIds = m_battle->HeroSpawner->GetSpawnedList();
    if (m_battle->MonsterSpawner) state.MonsterIds = m_battle->MonsterSpawner->GetSpawnedList();
    state.KilledMonsters = m_battle->KilledMonsters;
    state.HeroesOnField = m_battle->HeroCount;
    state.State = static_cast<int>(m_battle->State);
    state.Duplicate = stage;

    // Assumed until an unfinished story sets it back to 0. With stories 7 and 9 and just 7
    // finished the search goes on next frame; with both finished the loop skips them and the -1
    // stays.
    m_CurStoryId = NO_MORE_STORIES;
    for (const int32_t story : stage->Storys) {
        if (std::find(m_FinishStorys.begin(), m_FinishStorys.end(), story) != m_FinishStorys.end()) continue;
        bool hasPassed = false;
        if (Story::Current().CheckStart(story, state, hasPassed)) {
            m_CurStoryId = story;
            return true;
        }
        // Its moment is over, so it isn't asked again.
        if (hasPassed) m_FinishStorys.push_back(story);
        m_CurStoryId = 0;
    }
    return false;
}

void PVEPlayer::EndStory() {
    // The exchange shuts the stories before the running one is stopped, so a second call finds -1
    // and does nothing.
    if (std::exchange(m_CurStoryId, NO_MORE_STORIES) > 0) Story::Current().StopCurStory(true);
}
void PVEPlayer::QuitBattle() {
    BattlePlayer::QuitBattle();
    if (IsQuit()) EndStory();
}

// --- The result

void PVEPlayer::OnBattleSettlement(int time, int delta) {
    if (CheckStory(delta)) return;
    BattlePlayer::OnBattleSettlement(time, delta);
    SendGameResult();
}

void PVEPlayer::SendGameResult() {
    const Battle& battle = *m_battle;
    if (m_pveSettings && m_pveSettings->AnswerResult) {
        return ShowGameResult(m_pveSettings->AnswerResult(battle.Result == VelmorGames::BattleResult::Win));
    }
    if (!NetManager::IsConnected()) return SendAgain();
    Network::MissionBattleEnd request(m_battleSettings ? m_battleSettings->BattleToken : "");
    if (m_battleSettings) {
        // What the crystal lost: level 10 with 7 health left reports 3.
        request.SetDuplicateId(m_battleSettings->DuplicateId)
            .SetNotIntercepted(m_battleSettings->CrystalLevel - battle.CrystalHealth);
    }
    request.SetTimes(battle.GameTime)
        .SetResult(battle.Result == VelmorGames::BattleResult::Win)
        .SetWipeNumber(battle.KilledMonsters)
        .SetIsQuit(battle.IsQuit)
        .AddTreasures(battle.Treasures);
    // An earlier attempt may still be waiting; one result must not be answered twice.
    m_result.End();
    m_result = request.SendAsObservable().Subscribe(
        [this](const Protocol::S2CDuplicateBattleEndAck& ack) { ShowGameResult(ack); },
        [this](const std::exception_ptr&) { SendAgain(); });
}

void PVEPlayer::ShowGameResult(const Protocol::S2CDuplicateBattleEndAck& ack) {
    if (IBattleScene* const scene = GetBindScene()) scene->ShowGameResult(ack);
}

}  // namespace VelmorGames
