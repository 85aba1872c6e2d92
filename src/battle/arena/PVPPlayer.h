#pragma once

#include <memory>

#include "battle/arena/PVPField.h"
#include "battle/arena/PVPSettings.h"
#include "battle/arena/RecordPlayer.h"
#include "framework/kernel/GamePlayer.h"

namespace VelmorGames {

// What the arena's scene hears besides what every battle's does.
class IArenaScene {
public:
    virtual ~IArenaScene() = default;
    // The server's answer to the battle's result. It may be a refusal.
    virtual void ShowGameResult(const Protocol::S2CPvpBattleEndAck& ack) = 0;
};

// Leads two sides through an arena battle: the red one below, whom the player leads by hand or by rules, and the blue
// one above, always by rules. Whoever ends first decides for both. To HUD and scene the red side is the battle.
//
// With recorded reports in its settings it shows those instead, and nobody hears of a result.
class PVPPlayer : public GamePlayer, public IBattlePlayer {
    VELMOR_CLASS(PVPPlayer);

    static constexpr int BATTLEFILED_WIDTH = 7, BATTLEFILED_HEIGHT = 11;
    static constexpr int DEFAULT_SETTLEMENT_TIME = 1000;  // ms
    static constexpr int BATTLE_READY_TIME = 3000;
    static constexpr int RESEND_TIME = 3000;
    static constexpr int FIRST_BLUE_SPAWNER = 3;

    PVPPlayer();
    ~PVPPlayer() override;

    PVPSettings* GetPVPSettings() const { return m_pvpSettings.get(); }
    bool IsReplayMode() const { return m_pvpSettings && m_pvpSettings->IsReplayMode(); }
    // By player 2, whose half is the upper one.
    bool IsWatchedFromAbove() const;
    // Null in a replay; the blue one also without an opponent.
    PVPField* GetBattleField(bool isRed) const { return isRed ? m_redField.get() : m_blueField.get(); }
    // Whoever plays below or above: a side, or its record. May be null.
    BattleSide* GetHalf(bool isLower) const;
    BattleState GetBattleState() const { return m_battleState; }

    // Player 1's report is the left one. Each is shown on the half where it was fought.
    RecordPlayer* InitRecorder(std::shared_ptr<VelmorGames::BattleReport> report, bool isLeft);
    RecordPlayer* GetRecorder1() const { return m_recorder1.get(); }
    RecordPlayer* GetRecorder2() const { return m_recorder2.get(); }

    // --- The game manager's calls
    void OnActivate() override;
    void OnDeactivate() override;
    void Preload() override;
    void PostLoad() override;
    void OnGameStart(int time, int delta) override;
    void OnGameStop(int time, int delta) override;
    bool OnGamePlaying(int time, int delta) override;
    void OnFixedUpdate(int time, int delta) override;

    // --- The battle's answers, for the red side
    void SetStage(IBattleAssets* assets, IBattleGround* ground) override;
    void OnCrystalHurt(int value) override;
    VelmorGames::BattleResult BattleResult() const override { return m_battleResult; }
    VelmorGames::BattleMode BattleMode() const override { return VelmorGames::BattleMode::PVPNormal; }
    int GameTime() const override { return m_gameTime; }
    float TotalCost() const override;
    bool IsPutable() const override;
    uint32_t FrameSeq() const override { return m_frameCount; }
    int KilledMonsterCount() const override { return 0; }
    // Nothing: a treasure's cost was credited when it fell, and skills speak to their own side.
    void AddCost(int /*cost*/) override {}
    void TakeOver() override { SetAutoMode(false); }
    bool SetAutoMode(bool isAuto) override;
    ZoneManager* GetZoneManager() override;
    ActorManager* GetActorManager() override;
    IBattleScene* GetBindScene() override;
    Actor* FindActor(uint64_t actorId) override;
    void RecycleActor(Actor* actor) override;
    // Those from FIRST_BLUE_SPAWNER on belong to the blue side.
    Spawner* SpawnSpawner(int spawnerId, int subType) override;
    void RegisterSpawner(Spawner* spawner) override;
    Trap* SpawnTrap() override;
    Barrier* SpawnBarrier() override;
    Model* SpawnModel(const std::shared_ptr<Card>& card) override;
    bool PreloadActor(int configId) override;
    std::vector<Hero*> GetHeroList() override;
    void RegisterActor(Actor* actor) override;
    bool PutOn(Actor* hero, platform::Int2 cell, AreaType areaType) override;
    bool PutOff(Actor* actor, bool isDied) override;
    Spawner* GetHeroSpawner() override;
    MonsterSpawner* GetMonsterSpawner() override;
    BattleReport* GetBattleReport() override;
    void OnRecvCmd(const ActorCommandPtr& command) override;
    // The arena has neither of them: a line in the log, once.
    const std::vector<std::shared_ptr<const WaveSetting>>& GetManualWaveSetting() const override;
    void AddManualWaveSetting(std::shared_ptr<const WaveSetting> setting) override;
    void AddLevelBuff(const LevelExtensionBuff& setting) override;
    void QuitBattle() override;

private:
    std::unique_ptr<PVPField> MakeField(bool isRed);
    void InitRecorders();
    void StartField(PVPField* field, int time, int delta);
    void StepFields(int time, int delta);
    void StepRecorders(int time, int delta);
    void OnBattlePlaying(int time, int delta);
    void SetBattleState(BattleState state);
    void Decide(VelmorGames::BattleResult result);
    void EnterResult();
    void SendGameResult();
    void SendAgain();
    void ShowGameResult(const Protocol::S2CPvpBattleEndAck& ack);
    void Refuse(const char* what);
    MessageBroker& Events() override;

    const DebugLogger m_logger{"PVPPlayer"};
    std::shared_ptr<PVPSettings> m_pvpSettings;
    IBattleAssets* m_assets = nullptr;
    IBattleGround* m_ground = nullptr;
    std::unique_ptr<PVPField> m_redField, m_blueField;
    std::unique_ptr<RecordPlayer> m_recorder1, m_recorder2;
    BattleState m_battleState = BattleState::Pending;
    VelmorGames::BattleResult m_battleResult = VelmorGames::BattleResult::Unknown;
    int m_settlementTime = 0;  // ms, like those below
    int m_gameTime = 0;
    int m_readyTime = 0;
    bool m_hasRefused = false;
    platform::Subscription m_result;
};

}  // namespace VelmorGames
