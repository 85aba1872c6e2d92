#pragma once

#include <memory>
#include <string_view>
#include <type_traits>
#include <vector>

#include "battle/BattleTypes.h"
#include "battle/actors/ActorCommands.h"
#include "platform/math/Vec.h"
#include "platform/rx/MessageBroker.h"

namespace VelmorGames {

class Actor;
class ActorManager;
class Barrier;
class BattleReport;
class Card;
class Hero;
class IBattleAssets;
class IBattleGround;
class IBattleScene;
class Model;
class MonsterSpawner;
class Spawner;
class Trap;
class ZoneManager;
struct LevelExtensionBuff;
struct WaveSetting;
namespace Template {
struct HeroTemplate;
}

// --- What a running battle tells

struct CostChangedEvent {
    float PrevCost = 0, CurrentCost = 0;
};
struct CrystalHealthChangedEvent {
    int Current = 0;  // as it was assigned: 0 or below when the crystal falls
};
struct CombatHeroCountChangedEvent {
    int HeroLimit = 0, HeroCount = 0;
};
struct CombatMonsterDiedEvent {
    Actor* Died = nullptr;
    Actor* Killer = nullptr;
};

// What HUD, abilities, level objects, tutorial and loaders may ask of the running battle. Actors reach their own
// side's one through its SystemContext, under "BattlePlayer". The pointers it hands out may be null.
class IBattlePlayer {
public:
    static constexpr std::string_view NAME = "BattlePlayer";
    virtual ~IBattlePlayer() = default;

    // Pictures, sound and ground for this battle, before anybody is made, and for the next ones. Not owned; null for
    // none.
    virtual void SetStage(IBattleAssets* /*assets*/, IBattleGround* /*ground*/) {}

    virtual void OnCrystalHurt(int value) = 0;
    virtual VelmorGames::BattleResult BattleResult() const = 0;  // Unknown until it is decided
    virtual VelmorGames::BattleMode BattleMode() const = 0;
    virtual int GameTime() const = 0;  // ms of play
    virtual float TotalCost() const = 0;
    // Fewer heroes on the field than may be. PutOn doesn't ask: whoever deploys does.
    virtual bool IsPutable() const = 0;
    virtual uint32_t FrameSeq() const = 0;
    virtual int KilledMonsterCount() const = 0;
    virtual void AddCost(int cost) = 0;
    // The player takes over from the automatic play.
    virtual void TakeOver() = 0;
    // Arena only, where it can be switched at any time; false elsewhere.
    virtual bool SetAutoMode(bool /*isAuto*/) { return false; }

    virtual ZoneManager* GetZoneManager() = 0;
    virtual ActorManager* GetActorManager() = 0;
    virtual IBattleScene* GetBindScene() = 0;
    virtual Actor* FindActor(uint64_t actorId) = 0;
    virtual void RecycleActor(Actor* actor) = 0;
    virtual Spawner* SpawnSpawner(int spawnerId, int subType) = 0;
    virtual Trap* SpawnTrap() = 0;
    virtual Barrier* SpawnBarrier() = 0;
    virtual Model* SpawnModel(const std::shared_ptr<Card>& card) = 0;
    // Of a kind, by its record; nothing steps it before it is added to the manager's lists. Null when there is no such
    // record, or it is of another kind. Whoever calls these includes ActorManager.h.
    template <class T>
    T* SpawnActor(int configId, ActorType actorType) {
        Manager<T>* const actors = GetActorManager();
        return actors ? actors->template SpawnActor<T>(configId, actorType, false) : nullptr;
    }
    template <class T>
    T* SpawnActor(uint64_t actorId, const Template::HeroTemplate* record, ActorType actorType) {
        Manager<T>* const actors = GetActorManager();
        return actors ? actors->template SpawnActor<T>(actorId, record, actorType, false) : nullptr;
    }
    virtual bool PreloadActor(int configId) = 0;
    virtual std::vector<Hero*> GetHeroList() = 0;
    // From now on the battle follows what becomes of it, and records it.
    virtual void RegisterActor(Actor* actor) = 0;
    virtual void RegisterSpawner(Spawner* spawner) = 0;

    // Pays and orders the deployment for the next tick. False, with nothing changed, when it is too dear.
    virtual bool PutOn(Actor* hero, platform::Int2 cell, AreaType areaType) = 0;
    virtual bool PutOff(Actor* actor, bool isDied) = 0;
    virtual Spawner* GetHeroSpawner() = 0;
    virtual MonsterSpawner* GetMonsterSpawner() = 0;
    virtual BattleReport* GetBattleReport() = 0;
    // The actor gets it on the next tick.
    virtual void OnRecvCmd(const ActorCommandPtr& command) = 0;
    // Waves that wait until somebody, such as a boss, sends them.
    virtual const std::vector<std::shared_ptr<const WaveSetting>>& GetManualWaveSetting() const = 0;
    virtual void AddManualWaveSetting(std::shared_ptr<const WaveSetting> setting) = 0;
    virtual void AddLevelBuff(const LevelExtensionBuff& setting) = 0;
    // Given up by the player: lost, unless it is decided already.
    virtual void QuitBattle() = 0;

    // The battle's own events, by type.
    template <class E>
    platform::Observable<E> OnEvent() {
        return Events().template Receive<E>();
    }

protected:
    virtual platform::MessageBroker& Events() = 0;

private:
    // Looked into only where one of a kind is spawned.
    template <class T>
    using Manager = std::conditional_t<(sizeof(T) > 0), ActorManager, void>;
};

}  // namespace VelmorGames
