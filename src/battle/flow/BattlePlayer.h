#pragma once

#include <map>
#include <memory>
#include <optional>
#include <unordered_map>
#include <vector>

#include "battle/IBattlePlayer.h"
#include "battle/IBattleScene.h"
#include "battle/actors/ActorEvents.h"
#include "battle/flow/BattleSettings.h"
#include "framework/kernel/GamePlayer.h"
#include "framework/kernel/SystemContext.h"
#include "framework/services/DebugLogger.h"

namespace VelmorGames {

class AbilityManager;
class BattleApparatus;
class EffectManager;
class IBattleAssets;
class IBattleGround;
class StatusManager;

// Leads one side through a battle: counts down, lets it play, decides it, lets the field run on for a moment, and
// hands the result over. On each fixed tick it gives the queued orders to their actors; what belongs to one battle
// is made afresh at its activation.
//
// Runs without a scene as well: then nothing is shown, and the battle comes out the same.
class BattlePlayer : public GamePlayer, public IBattlePlayer {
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
    void SetStage(IBattleAssets* assets, IBattleGround* ground) override;
    void OnCrystalHurt(int value) override;
    VelmorGames::BattleResult BattleResult() const override;
    VelmorGames::BattleMode BattleMode() const override;
    int GameTime() const override;
    float TotalCost() const override;
    bool IsPutable() const override;
    uint32_t FrameSeq() const override { return m_frameCount; }
    int KilledMonsterCount() const override;
    void AddCost(int cost) override;
    void TakeOver() override {}
    ZoneManager* GetZoneManager() override;
    ActorManager* GetActorManager() override;
    IBattleScene* GetBindScene() override;
    Actor* FindActor(uint64_t actorId) override;
    void RecycleActor(Actor* actor) override;
    Spawner* SpawnSpawner(int spawnerId, int subType) override;
    Trap* SpawnTrap() override;
    Barrier* SpawnBarrier() override;
    // As a recorded fight had them. Null for an unknown configuration.
    Trap* SpawnTrap(int configId, uint64_t actorId);
    Barrier* SpawnBarrier(int configId, uint64_t actorId);
    Model* SpawnModel(const std::shared_ptr<Card>& card) override;
    bool PreloadActor(int configId) override;
    std::vector<Hero*> GetHeroList() override;
    void RegisterActor(Actor* actor) override;
    void RegisterSpawner(Spawner* spawner) override;
    bool PutOn(Actor* hero, Int2 cell, AreaType areaType) override;
    bool PutOff(Actor* actor, bool isDied) override;
    Spawner* GetHeroSpawner() override;
    MonsterSpawner* GetMonsterSpawner() override;
    BattleReport* GetBattleReport() override;
    void OnRecvCmd(const ActorCommandPtr& command) override;
    const std::vector<std::shared_ptr<const WaveSetting>>& GetManualWaveSetting() const override;
    void AddManualWaveSetting(std::shared_ptr<const WaveSetting> setting) override;
    void AddLevelBuff(const LevelExtensionBuff& setting) override;
    void AddLevelBuff(int profession, int propertyType, int addType, int propertyValue);
    void QuitBattle() override;

    BattleState GetBattleState() const;
    int GetCrystalHealth() const;
    int GetPutOnHeroCount() const;
    const std::map<int, int>& GetTreasures() const;
    bool IsQuit() const;
    BattleSettings* GetBattleSettings() const { return m_battleSettings; }

protected:
    // --- What the kinds of battles add
    virtual void OnBattlePlaying(int time, int delta);
    // On each tick once the settlement's time is over.
    virtual void OnBattleSettlement(int time, int delta);
    virtual void SendGameResult() {}
    virtual void OnActorDied(ActorDiedEvent& event);
    virtual void OnActorPutDown(ActorPutDownEvent& event);
    MessageBroker& Events() override { return EventAggregator(); }

    void SetBattleState(BattleState state);
    // Nothing once it is decided.
    void Decide(VelmorGames::BattleResult result, bool isQuit = false);
    bool IsUndecided() const;
    void SetTotalCost(float cost);
    void SetCrystalHealth(int health);
    void SendAgain();
    virtual void OnRemainingHeroCountChanged();

    // All that one battle is.
    struct Battle;
    std::unique_ptr<Battle> m_battle;              // from activation to the stop
    BattleSettings* m_battleSettings = nullptr;  // those that the framework holds

private:
    void ShareStage();
    bool Settle(int time, int delta);
    void DeliverCommands();
    void WinIfCleared();
    void OnActorLeft(ActorLeftEvent& event);
    void FreeCell(const Actor& actor);

    const DebugLogger m_logger{"BattlePlayer"};
    IBattleAssets* m_assets = nullptr;
    IBattleGround* m_ground = nullptr;
    std::optional<int> m_nextSeed;
};

}  // namespace VelmorGames
