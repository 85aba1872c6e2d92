#pragma once

#include <vector>

#include "battle/flow/BattlePlayer.h"

namespace VelmorGames {

class AutoFight;

// A recorded fight can't give its orders as it should: somebody may want to take over.
struct TakeOverWarnning {};

// Every battle against a level's monsters: the story's and those of the modes. Here costs and time grow, stories hold
// the battle, the time limit ends it, and the server hears of the result.
class PVEPlayer : public BattlePlayer {
    VELMOR_CLASS(PVEPlayer);

    static constexpr int USUAL_HERO_LIMIT = 4;
    static constexpr int USUAL_TIME_LIMIT = 600'000;  // ms

    PVEPlayer();
    ~PVEPlayer() override;

    void OnActivate() override;
    void OnGameStart(int time, int delta) override;
    void OnGameStop(int time, int delta) override;
    void OnFixedUpdate(int time, int delta) override;
    void QuitBattle() override;
    void TakeOver() override;
    bool IsAutoFight() const;
    // The automatic fight was ended by hand.
    bool IsTakenOver() const { return m_isTakenOver; }
    PVESettings* GetPVESettings() const { return m_pveSettings; }

protected:
    // The server's answer to the result.
    virtual void ShowGameResult(const Protocol::S2CDuplicateBattleEndAck& ack);
    // True while a story holds the battle.
    virtual bool CheckStory(int delta);
    void OnBattlePlaying(int time, int delta) override;
    void OnBattleSettlement(int time, int delta) override;
    void SendGameResult() override;

private:
    void EndStory();

    friend class AutoFight;
    static constexpr int NO_MORE_STORIES = -1;

    const DebugLogger m_logger{"PVEPlayer"};
    PVESettings* m_pveSettings = nullptr;
    std::vector<int32_t> m_FinishStorys;
    int32_t m_CurStoryId = 0;  // 0: none is told
    int m_gameTimeout = USUAL_TIME_LIMIT;
    std::unique_ptr<AutoFight> m_auto;
    bool m_isTakenOver = false;
    platform::Subscription m_result;
};

}  // namespace VelmorGames
