#pragma once

#include <memory>
#include <string>
#include <vector>

#include "battle/IBattlePlayer.h"
#include "battle/IBattleScene.h"
#include "battle/actors/ActorEvents.h"
#include "framework/services/DebugLogger.h"

namespace VelmorGames {

class IBattleAssets;
class IBattleGround;
class URandom;

// One side of a battle as its actors know it: what they share, who takes part, orders on their way, and who holds
// which cell. A story battle has one, the arena two. Those who derive decide when it is stepped and how it ends.
//
// Outside a battle the answers are null, false, 0 or empty.
class BattleSide : public IBattlePlayer {
public:
    BattleSide();
    ~BattleSide() override;

    void SetStage(IBattleAssets* assets, IBattleGround* ground) override;
    void OnCrystalHurt(int value) override;
    VelmorGames::BattleResult BattleResult() const override;
    VelmorGames::BattleMode BattleMode() const override;
    int GameTime() const override;
    float TotalCost() const override;
    bool IsPutable() const override;
    int KilledMonsterCount() const override;
    void AddCost(int cost) override;
    void TakeOver() override {}

    ZoneManager* GetZoneManager() override;
    ActorManager* GetActorManager() override;
    URandom* GetRandom();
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
    bool PutOn(Actor* hero, platform::Int2 cell, AreaType areaType) override;
    bool PutOff(Actor* actor, bool isDied) override;
    Spawner* GetHeroSpawner() override;
    MonsterSpawner* GetMonsterSpawner() override;
    BattleReport* GetBattleReport() override;
    void OnRecvCmd(const ActorCommandPtr& command) override;
    const std::vector<std::shared_ptr<const WaveSetting>>& GetManualWaveSetting() const override;
    void AddManualWaveSetting(std::shared_ptr<const WaveSetting> setting) override;
    void AddLevelBuff(const LevelExtensionBuff& setting) override;
    void AddLevelBuff(int profession, int propertyType, int addType, int propertyValue);

    BattleState GetBattleState() const;
    int GetCrystalHealth() const;
    int GetPutOnHeroCount() const;

protected:
    // All that one battle is.
    struct Battle;
    std::unique_ptr<Battle> m_battle;  // between Open and Close

    void Open(const URandom& random, std::shared_ptr<VelmorGames::BattleReport> report);
    void Close();
    // To their actors; orders for those who are gone are dropped.
    void DeliverCommands();

    // --- How it stands
    bool IsUndecided() const;
    // Nothing once it is decided.
    void Decide(VelmorGames::BattleResult result);
    void WinIfCleared();
    void SetCrystalHealth(int health);
    virtual void SetTotalCost(float cost) = 0;

    // --- What becomes of those who were registered
    virtual void OnActorDied(ActorDiedEvent& event) = 0;
    // Paid for and counted; off the field again.
    virtual void OnDeployed(Actor& actor, platform::Int2 cell) = 0;
    virtual void OnWithdrawn(Actor& actor, platform::Int2 cell) = 0;

private:
    void ShareStage();
    void OnActorArrivalTerminal(const ActorArrivalTerminalEvent& event) { OnCrystalHurt(event.Hurt); }
    void OnActorChangeCost(const ActorChangeCostEvent& event);
    void OnActorPutDown(ActorPutDownEvent& event);
    void OnActorLeft(ActorLeftEvent& event);
    // False when it held none.
    bool FreeCell(const Actor& actor);

    const DebugLogger m_logger{"BattlePlayer"};
    IBattleAssets* m_assets = nullptr;
    IBattleGround* m_ground = nullptr;
};

}  // namespace VelmorGames
