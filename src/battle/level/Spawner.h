#pragma once

#include <deque>
#include <memory>
#include <vector>

#include "battle/actors/Actor.h"
#include "battle/actors/SpatialComponents.h"
#include "battle/behaviours/ActorBehavior.h"
#include "protocol/heroes.h"

namespace VelmorGames {

class Card;
class Creep;
class Hero;
class IBattlePlayer;
class Treasure;
struct WaveSetting;

// Where actors of one side come from. Remembers who of them is still there, and tells them of each other.
class Spawner : public Actor {
    VELMOR_CLASS(Spawner);
    using Actor::Actor;

    int SpawnerId = 0;
    SpawnType GetSpawnType() const { return m_spawnType; }
    void SetSpawnType(SpawnType type) { m_spawnType = type; }
    void RegisterToPlayer(IBattlePlayer& player);

    // Null, with a line in the log, when there is no card. They begin at the spawner's place.
    Hero* SpawnHero(const std::shared_ptr<Card>& card, ActorRace race,
                    const std::vector<PropertyModifier>& modifiers = {});
    // One of the lineup: hired, or the player's own.
    Hero* SpawnHero(const Protocol::PlayerHeroInfoExtProto& proto, ActorRace race);
    // An opponent's.
    Hero* SpawnHero(const Protocol::SimpleHeroInfoProto& proto, ActorRace race);
    Creep* SpawnCreep(int monsterId, int laneId, int monsterLevel,
                      const std::vector<PropertyModifier>& modifiers, const Vec3& position,
                      const Vec3& rotation);
    Treasure* SpawnTreasure(int monsterId, int laneId, const std::vector<PropertyModifier>& modifiers,
                            const Vec3& position, const Vec3& rotation);

    // --- Told by those it made
    using Actor::OnActorArrived;
    using Actor::OnActorDied;
    void OnActorPutOn(Actor* actor);
    void OnActorDied(Actor* actor, Actor* killer);
    void OnActorArrived(Actor* actor);

    // Everybody it has to send has come and gone.
    virtual bool IsCleard() const { return false; }
    const std::vector<uint64_t>& GetSpawnedList() const { return m_spawnedList; }

protected:
    void Forget(uint64_t actorId);
    const DebugLogger m_logger{"Spawner"};

private:
    template <class Index>
    Hero* SpawnFound(const std::shared_ptr<Card>& card, ActorRace race, Index index);

    SpawnType m_spawnType = SpawnType::Hero;
    std::vector<uint64_t> m_spawnedList;
};

// One monster of a wave, waiting for its time.
struct CreepUnit {
    // Number `index` of the wave.
    static CreepUnit Create(const WaveSetting& wave, int index);

    int MonsterId = 0;
    int MonsterLevel = 0;
    int SpawnTime = 0;  // ms on the spawner's clock
    int LaneId = 0;
    int RewardCost = 0;
    int TreasureId = 0;  // above 0: a treasure
    int TreasureAliveTime = 0;
    std::vector<int> Skills;
    int SkillRange = 0;
    std::vector<PropertyModifier> PropertyModifiers;
    std::vector<ActorBehavior::DelayCommand> DelayCommands;
    bool IsSummon = false;
};

// Sends a level's monsters, each at the beginning of its lane when its time has come.
class MonsterSpawner : public Spawner {
    VELMOR_CLASS(MonsterSpawner);
    using Spawner::Spawner;

    void AddCreep(CreepUnit unit) { m_creepList.push_back(std::move(unit)); }
    // Before all others.
    void InsertCreep(CreepUnit unit) { m_creepList.push_front(std::move(unit)); }
    void OnFixedUpdate(int time, int delta) override;
    bool IsCleard() const override { return m_creepList.empty() && GetSpawnedList().empty(); }

private:
    void Release(const CreepUnit& unit);
    void OnSpawnActor(Actor& actor);

    std::deque<CreepUnit> m_creepList;
    int m_timer = 0;
};

// For one that covers four cells: its own and those beyond it on both axes.
class SpawnerZone : public ActorZone {
    VELMOR_CLASS(SpawnerZone);
    using ActorZone::ActorZone;
    void RefreshZone(const Vec3& position) override;
    void ReleaseZone() override;
};

}  // namespace VelmorGames
