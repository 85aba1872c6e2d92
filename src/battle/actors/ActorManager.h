#pragma once

#include <functional>
#include <memory>
#include <string_view>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "battle/actors/Actor.h"
#include "framework/kernel/SystemContext.h"
#include "framework/util/ClassRegistry.h"

namespace VelmorGames {

class AbilityManager;
class Barrier;
class BattleReport;
class Card;
class Creep;
class Hero;
class IBattleGround;
class Missile;
class Model;
class Trap;
class Treasure;

// All classes that the tables name for actors. Filled by RegisterBattle.
ClassRegistry<Actor, const Template::HeroTemplate&>& ActorClasses();

// The actors of one side of a battle: numbers them, steps them in the order in which they came, and lets them go at
// the end of a frame's updates, so that no list changes while it is walked. Owned and driven by the battle player.
//
// Everything else that the side shares is found in its context, once it has been set there.
class ActorManager : public SystemBehavior {
    VELMOR_CLASS(ActorManager);

    static constexpr uint64_t ACTOR_ID_BEGIN = 0x0EFFFFFF;  // the first one made is the next
    static constexpr uint64_t ACTOR_ID_END = 0x0FFFFFFE;
    static constexpr uint64_t NATIVE_ID_BEGIN = 0xEFFF0000;  // spawners' ids, by their number
    static constexpr int ACTOR_CFGID_MISSILE = 1002;
    static constexpr int ACTOR_CFGID_TRAP = 1003;
    static constexpr int ACTOR_CFGID_BARRIER = 1005;
    static constexpr int ACTOR_CFGID_SPAWNER = 1011;  // and the following ones, by SpawnType
    static constexpr int ACTOR_CFGID_RETINUE_SPAWNER = 1012;
    static constexpr int ACTOR_CFGID_MONSTER_SPAWNER = 1013;

    ActorManager();
    ~ActorManager() override;

    // --- Ids
    uint64_t AssignActorId();
    // Nobody gets this one by chance.
    void ReserveId(uint64_t actorId) { m_reservedIds.insert(actorId); }
    void SetBeginIdentity(uint64_t identity) { m_actorIdentity = identity; }
    // Null also for one that is on its way out.
    Actor* FindActor(uint64_t actorId) const;

    // --- Making them. Null, with a line in the log, when that fails.
    template <class T>
    T* SpawnActor(int configId, ActorType actorType, bool addToUpdate) {
        const uint64_t id = AssignActorId();
        return dynamic_cast<T*>(Spawn(id, FindTemplate(configId), actorType, addToUpdate, IsA<T>));
    }
    template <class T>
    T* SpawnActor(const Template::HeroTemplate* hero, ActorType actorType, bool addToUpdate) {
        return SpawnActor<T>(AssignActorId(), hero, actorType, addToUpdate);
    }
    template <class T>
    T* SpawnActor(uint64_t actorId, const Template::HeroTemplate* hero, ActorType actorType,
                  bool addToUpdate) {
        return dynamic_cast<T*>(Spawn(actorId, hero, actorType, addToUpdate, IsA<T>));
    }
    Hero* SpawnHero(const std::shared_ptr<Card>& card, ActorRace race,
                    const std::vector<PropertyModifier>& modifiers);
    // Under the id that a recorded fight gives it.
    Hero* SpawnHero(uint64_t actorId, const std::shared_ptr<Card>& card, ActorRace race,
                    const std::vector<PropertyModifier>& modifiers);
    Creep* SpawnCreep(int configId, const std::vector<PropertyModifier>& modifiers);
    Treasure* SpawnTreasure(int configId, const std::vector<PropertyModifier>& modifiers);
    Spawner* SpawnSpawner(int spawnerId, int subType);
    Missile* SpawnMissile();
    Trap* SpawnTrap();
    Barrier* SpawnBarrier();
    Model* SpawnModel(const std::shared_ptr<Card>& card);
    std::unique_ptr<Actor> CreateActor(const Template::HeroTemplate* hero, ActorType actorType) const;
    // Its model, so that it appears at once. False for an unknown one.
    bool PreloadActor(int configId);

    // --- Lists, in order
    bool AddToActor(uint64_t actorId, Actor* actor);
    bool RemoveFromActor(uint64_t actorId, const Actor* actor);
    void AddToUpdate(Actor* actor);
    void RemoveFromUpdate(const Actor* actor);
    void AddToDelay(Actor* actor);
    void RemoveFromDelay(const Actor* actor);
    void AddToHero(Hero* hero);
    void RemoveFromHero(const Hero* hero);
    std::vector<Hero*> GetHeroList() const { return m_heroList; }
    // The same for whoever only looks, and often.
    const std::vector<Hero*>& Heroes() const { return m_heroList; }
    std::vector<Actor*> GetUpdateList() const { return m_updateList; }

    // --- Leaving: nothing steps or finds it any more; it is gone after this frame's updates.
    void RecycleActor(Actor* actor);
    // Heroes stay unless forced.
    void DeleteActor(Actor* actor, bool force);

    // --- Driven by the battle player
    void OnUpdate(int time, int delta);
    void OnFixedUpdate(int time, int delta);
    void OnPlayReady();
    void OnPlayBegin();
    void OnPlayPaused();
    void OnPlayContinue();
    void OnPlayOver();
    // Everybody goes; ids begin anew.
    void Reset();
    void Shutdown() {}

    // --- What the side shares; null for what its context didn't have when the last actor was made, or after this
    void OnSharedChanged() { m_shared.m_isKnown = false; }
    ZoneManager* GetZoneManager() const { return Shared().m_zones; }
    URandom* GetRandom() const { return Shared().m_random; }
    IBattlePlayer* GetPlayer() const { return Shared().m_player; }
    EffectManager* GetEffectManager() const { return Shared().m_effects; }
    StatusManager* GetStatusManager() const { return Shared().m_statuses; }
    AbilityManager* GetAbilityManager() const { return Shared().m_abilities; }
    BattleReport* GetReport() const { return Shared().m_report; }
    IBattleAssets* GetAssets() const { return Shared().m_assets; }
    float SampleHeight(const platform::Vec3& position) const;
    bool IsWayFree(const platform::Vec3& from, const platform::Vec3& direction, float reach) const;
    // The battle's clock, as the last step told it.
    int GetTime() const { return m_time; }

private:
    using Check = bool (*)(const Actor*);
    template <class T>
    static bool IsA(const Actor* actor) {
        return dynamic_cast<const T*>(actor) != nullptr;
    }
    struct SharedObjects {
        bool m_isKnown = false;
        ZoneManager* m_zones = nullptr;
        URandom* m_random = nullptr;
        IBattlePlayer* m_player = nullptr;
        EffectManager* m_effects = nullptr;
        StatusManager* m_statuses = nullptr;
        AbilityManager* m_abilities = nullptr;
        BattleReport* m_report = nullptr;
        IBattleAssets* m_assets = nullptr;
        IBattleGround* m_ground = nullptr;
    };
    const SharedObjects& Shared() const {
        if (!m_shared.m_isKnown) LookForShared();
        return m_shared;
    }
    void LookForShared() const;
    static const Template::HeroTemplate* FindTemplate(int configId);
    Actor* Spawn(uint64_t actorId, const Template::HeroTemplate* hero, ActorType actorType, bool addToUpdate,
                 Check isRightClass);
    void LetGo(std::vector<Actor*>& leaving);

    const DebugLogger m_logger{"ActorManager"};
    std::vector<std::unique_ptr<Actor>> m_actors;     // all that are in memory, in order of making
    std::unordered_map<uint64_t, Actor*> m_actorMap;  // only to look up: its order means nothing
    uint64_t m_actorIdentity = ACTOR_ID_BEGIN;
    std::unordered_set<uint64_t> m_reservedIds;
    std::vector<Actor*> m_delayList;
    std::vector<Actor*> m_updateList;
    std::vector<Actor*> m_recyclingList;
    std::vector<Actor*> m_deletingList;
    std::vector<Hero*> m_heroList;
    int m_time = 0;

    mutable SharedObjects m_shared;
};

}  // namespace VelmorGames
