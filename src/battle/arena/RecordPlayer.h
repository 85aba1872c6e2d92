#pragma once

#include <memory>

#include "battle/flow/BattleSettings.h"
#include "battle/flow/BattleSide.h"
#include "framework/kernel/GamePlayer.h"

namespace VelmorGames {

class PVPField;
struct ActorData;
struct SpawnData;

struct RecordSettings : BattleSettings {
    const Template::DuplicateTemplateX* Template = nullptr;
    std::shared_ptr<VelmorGames::BattleReport> Report;
};

// Shows one recorded side again. Who comes when, and every order, are those of the record; in between everybody
// fights as always. Nobody pays, decides or records anything. The arena's player shows two of them; opened alone, one
// leads back to the lobby a second after its end.
class RecordPlayer : public GamePlayer, public BattleSide {
    VELMOR_CLASS(RecordPlayer);

    RecordPlayer();
    ~RecordPlayer() override;

    // The next one of the record's list, off the field until his time comes. False when there is none left.
    bool SpawnNext();
    // Null, with a line in the log, for kinds that don't come back, such as traps.
    Actor* SpawnRecorded(const ActorData& data);
    // Under the id that the record knows him by, or under a new one.
    Hero* SpawnHero(const std::shared_ptr<Card>& card, ActorRace race, uint64_t actorId = 0);
    // True from the record's end on.
    bool IsGameOver() const { return GetBattleState() == BattleState::Over; }
    bool HasMore() const;
    // Nobody plays here: there is no side to lead.
    PVPField* GetRedField() const { return nullptr; }
    // It was played on the arena's upper half.
    bool IsFlipped() const { return m_isFlipped; }
    void SetFlipped(bool isFlipped) { m_isFlipped = isFlipped; }
    // It is one of two, and the arena lends its scene: health bars hang there.
    void SetArena(IBattlePlayer* arena) { m_arena = arena; }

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
    static constexpr int SETTLEMENT_TIME = 1000;  // ms

    void SetBattleState(BattleState state);
    void PlayFrame();
    void RunOut(int delta);
    void Spawn(const SpawnData& data);
    void SetTotalCost(float /*cost*/) override {}
    void OnActorDied(ActorDiedEvent& /*event*/) override {}
    void OnDeployed(Actor& /*actor*/, platform::Int2 /*cell*/) override {}
    void OnWithdrawn(Actor& /*actor*/, platform::Int2 /*cell*/) override {}
    MessageBroker& Events() override { return EventAggregator(); }

    const DebugLogger m_logger{"RecordPlayer"};
    std::shared_ptr<VelmorGames::BattleReport> m_report;
    size_t m_spawnedCount = 0;  // of the record's list
    bool m_isFlipped = false;
    IBattlePlayer* m_arena = nullptr;  // null for one that is opened alone
};

}  // namespace VelmorGames
