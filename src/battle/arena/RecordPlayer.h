#pragma once

#include <memory>

#include "battle/flow/BattleSettings.h"
#include "battle/flow/BattleSide.h"
#include "framework/kernel/GamePlayer.h"

namespace VelmorGames {

struct ActorData;
struct SpawnData;

struct RecordSettings : BattleSettings {
    const Template::DuplicateTemplateX* Template = nullptr;
    std::shared_ptr<VelmorGames::BattleReport> Report;
};

// Shows one recorded side again. Who comes when, and every order, are those of the record; in between everybody
// fights as always. Nobody pays, decides or records anything.
class RecordPlayer : public GamePlayer, public BattleSide {
    VELMOR_CLASS(RecordPlayer);

    RecordPlayer();
    ~RecordPlayer() override;

    // All of the record's list; one of them. Off the field until their time comes. Null, with a line in the log, for kinds that
    // don't come back, such as traps.
    void SpawnAll();
    Actor* SpawnRecorded(const ActorData& data);
    // True from the record's end on.
    bool IsGameOver() const { return GetBattleState() == BattleState::Over; }
    bool HasMore() const;
    // It was played on the arena's upper half.
    bool IsFlipped() const { return m_isFlipped; }
    void SetFlipped(bool isFlipped) { m_isFlipped = isFlipped; }

    // --- The game manager's calls
    void OnActivate() override;
    void OnDeactivate() override;
    void OnGameStart(int time, int delta) override;
    void OnGameStop(int time, int delta) override;
    bool OnGamePlaying(int time, int delta) override;
    void OnFixedUpdate(int time, int delta) override;

    // --- The battle's answers
    void OnCrystalHurt(int /*value*/) override {}
    uint32_t FrameSeq() const override { return m_frameCount; }
    void AddCost(int /*cost*/) override {}
    bool IsPutable() const override { return false; }
    IBattleScene* GetBindScene() override;
    void RegisterActor(Actor* /*actor*/) override {}
    bool PutOn(Actor* /*hero*/, platform::Int2 /*cell*/, AreaType /*areaType*/) override { return true; }
    bool PutOff(Actor* /*actor*/, bool /*isDied*/) override { return true; }
    BattleReport* GetBattleReport() override { return m_report.get(); }
    // At once.
    void OnRecvCmd(const ActorCommandPtr& command) override;
    void AddManualWaveSetting(std::shared_ptr<const WaveSetting> /*setting*/) override {}
    void AddLevelBuff(const LevelExtensionBuff& /*setting*/) override {}
    // Back to the lobby.
    void QuitBattle() override;

private:
    void SetBattleState(BattleState state);
    void PlayFrame();
    void Spawn(const SpawnData& data);
    void SetTotalCost(float /*cost*/) override {}
    void OnActorDied(ActorDiedEvent& /*event*/) override {}
    void OnDeployed(Actor& /*actor*/, platform::Int2 /*cell*/) override {}
    void OnWithdrawn(Actor& /*actor*/, platform::Int2 /*cell*/) override {}
    MessageBroker& Events() override { return EventAggregator(); }

    const DebugLogger m_logger{"RecordPlayer"};
    std::shared_ptr<VelmorGames::BattleReport> m_report;
    bool m_isFlipped = false;
};

}  // namespace VelmorGames
