#pragma once

#include <map>
#include <memory>
#include <optional>

#include "battle/flow/BattleSettings.h"
#include "battle/flow/BattleSide.h"
#include "framework/kernel/GamePlayer.h"

namespace VelmorGames {

// Leads one side through a battle: counts down, lets it play, decides it, lets the field run on for a moment, and
// hands the result over. On each fixed tick it gives the queued orders to their actors; what belongs to one battle
// is made afresh at its activation.
//
// Runs without a scene as well: then nothing is shown, and the battle comes out the same.
class BattlePlayer : public GamePlayer, public BattleSide {
    VELMOR_CLASS(BattlePlayer);

    static constexpr int BATTLE_READY_TIME = 3000;        // ms
    static constexpr int DEFAULT_SETTLEMENT_TIME = 1000;  // ms
    static constexpr int RESEND_TIME = 3000;              // ms

    BattlePlayer();
    ~BattlePlayer() override;

    // Chance of the next battle; without it, any.
    void SetNextSeed(int seed) { m_nextSeed = seed; }

    // --- The game manager's calls
    void OnActivate() override;
    void OnDeactivate() override;
    void OnGameStart(int time, int delta) override;
    void OnGameStop(int time, int delta) override;
    bool OnGamePlaying(int time, int delta) override;
    void OnFixedUpdate(int time, int delta) override;
    void PostLoad() override;

    // --- The battle's answers
    void OnCrystalHurt(int value) override;
    uint32_t FrameSeq() const override { return m_frameCount; }
    IBattleScene* GetBindScene() override;
    void QuitBattle() override;
    const std::map<int, int>& GetTreasures() const;
    bool IsQuit() const;
    BattleSettings* GetBattleSettings() const { return m_battleSettings; }

protected:
    // --- What the kinds of battles add
    virtual void OnBattlePlaying(int time, int delta);
    // On each tick once the settlement's time is over.
    virtual void OnBattleSettlement(int time, int delta);
    virtual void SendGameResult() {}
    void OnActorDied(ActorDiedEvent& event) override;
    MessageBroker& Events() override { return EventAggregator(); }

    void SetBattleState(BattleState state);
    void SetTotalCost(float cost) override;
    void SendAgain();
    virtual void OnRemainingHeroCountChanged();

    BattleSettings* m_battleSettings = nullptr;  // those that the framework holds

private:
    bool Settle(int time, int delta);
    void OnDeployed(Actor& actor, Int2 cell) override;
    void OnWithdrawn(Actor& actor, Int2 cell) override;

    std::optional<int> m_nextSeed;
};

}  // namespace VelmorGames
