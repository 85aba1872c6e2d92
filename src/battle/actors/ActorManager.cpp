/*
 * Owns the actors of a battle and takes them from spawning to their end. Spawn makes an actor and
 * enters it in m_actors, which owns it, and in the id map; the other lists hold plain pointers.
 * New actors join the update list at once or wait in m_delayList for the next fixed tick.
 * RecycleActor and DeleteActor only mark and queue an actor, and OnUpdate lets the queued ones go
 * after its loop, so nobody vanishes while the list is being walked.
 */
#include "battle/actors/ActorManager.h"

#include <algorithm>

#include "battle/IBattlePlayer.h"
#include "battle/abilities/ActorAbility.h"
#include "battle/actors/BattleAssets.h"
#include "battle/actors/Effect.h"
#include "battle/actors/Status.h"
#include "battle/behaviours/Creep.h"
#include "battle/behaviours/Hero.h"
#include "battle/behaviours/Missile.h"
#include "battle/behaviours/Model.h"
#include "battle/level/Barrier.h"
#include "battle/level/Spawner.h"
#include "battle/level/Trap.h"
#include "battle/level/Treasure.h"
#include "battle/level/ZoneManager.h"
#include "battle/report/BattleReport.h"
#include "config/ConfigManager.h"
#include "framework/util/URandom.h"
#include "session/model/Card.h"

namespace VelmorGames {

namespace {
// An actor that stood twice in the update list would be updated twice in a tick. The order of
// arrival is kept.
template <class T>
void AppendOnce(std::vector<T*>& list, T* one) {
    if (std::find(list.begin(), list.end(), one) == list.end()) list.push_back(one);
}
template <class T>
void Erase(std::vector<T*>& list, const T* one) {
    list.erase(std::remove(list.begin(), list.end(), one), list.end());
}
}  // namespace

// Built at the first call, so it is there even for code that asks while other statics are still
// being set up.
ClassRegistry<Actor, const Template::HeroTemplate&>& ActorClasses() {
    static ClassRegistry<Actor, const Template::HeroTemplate&> s_classes("actor");
    return s_classes;
}

ActorManager::ActorManager() = default;
// Runs while the members still exist, because actors that shut down may call back into the
// manager.
ActorManager::~ActorManager() {
    Reset();
}

// Without a context it returns before m_isKnown is set. Spawn clears that flag, so services that
// join the context later are found too.
void ActorManager::LookForShared() const {
    const SystemContext* const context = GetContext().get();
    if (!context) return;
    m_shared.m_zones = context->Get<ZoneManager>();
    m_shared.m_random = context->Get<URandom>();
    m_shared.m_effects = context->Get<EffectManager>();
    m_shared.m_statuses = context->Get<StatusManager>();
    m_shared.m_abilities = context->Get<AbilityManager>();
    m_shared.m_report = context->Get<BattleReport>("BattleReport");
    m_shared.m_player = context->Get<IBattlePlayer>(IBattlePlayer::NAME);
    m_shared.m_assets = context->Get<IBattleAssets>(IBattleAssets::NAME);
    m_shared.m_ground = context->Get<IBattleGround>(IBattleGround::NAME);
    m_shared.m_isKnown = true;
}
float ActorManager::SampleHeight(const Vec3& position) const {
    return Shared().m_ground ? Shared().m_ground->SampleHeight(position) : 0;
}
// Without a ground every way is free, just as SampleHeight then gives 0.
bool ActorManager::IsWayFree(const Vec3& from, const Vec3& direction, float reach) const {
    const IBattleGround* const ground = Shared().m_ground;
    return !ground || ground->IsWayFree(from, direction, reach);
}

// Counts up and starts again at ACTOR_ID_BEGIN after ACTOR_ID_END, passing over ids in use or
// reserved. After Reset the first id tried is ACTOR_ID_BEGIN + 1, because the counter is raised
// before the test.
uint64_t ActorManager::AssignActorId() {
    do {
        if (++m_actorIdentity > ACTOR_ID_END) m_actorIdentity = ACTOR_ID_BEGIN;
    } while (m_actorMap.contains(m_actorIdentity) || m_reservedIds.contains(m_actorIdentity));
    return m_actorIdentity;
}
// Actors that are leaving aren't found any more, though their memory lasts until LetGo or Reset.
Actor* ActorManager::FindActor(uint64_t actorId) const {
    const auto it = m_actorMap.find(actorId);
    return it == m_actorMap.end() ? nullptr : it->second;
}

const Template::HeroTemplate* ActorManager::FindTemplate(int configId) {
    static const DebugLogger s_logger("ActorManager");
    const Template::HeroTemplate* const record = ConfigManager::Instance().FindHeroTemplate(configId);
    if (!record) s_logger.ErrorFormat("Spawn actor failed, no config for [{0}]", configId);
    return record;
}

std::unique_ptr<Actor> ActorManager::CreateActor(const Template::HeroTemplate* hero,
                                                 ActorType actorType) const {
    if (!hero) return nullptr;
    // A model is made from a hero's record but doesn't take the class named in its Script.
    return ActorClasses().Create(
        actorType == ActorType::Model ? std::string_view("Model") : std::string_view(hero->Script), *hero);
}

// The way in for all actors. An id in use is refused, never replaced, and the actor is registered
// only after its class has been checked and Init has succeeded, so a failure leaves nothing in the
// lists.
Actor* ActorManager::Spawn(uint64_t actorId, const Template::HeroTemplate* hero, ActorType actorType,
                           bool addToUpdate, Check isRightClass) {
    if (!hero) return nullptr;
    if (m_actorMap.contains(actorId)) {
        m_logger.ErrorFormat("Actor[{0}] is exist.", actorId);
        return nullptr;
    }
    m_shared.m_isKnown = false;  // the side may have got more since the last one
    std::unique_ptr<Actor> made = CreateActor(hero, actorType);
    if (!made || !isRightClass(made.get())) {
        m_logger.ErrorFormat("Invalid class[{0}] config[{1}]!\r\n", hero->Script, hero->Id);
        return nullptr;
    }
    // Manager, type and id are set before Init, which can therefore use them.
    made->SetActorManager(this);
    made->SetActorType(actorType);
    made->SetActorId(actorId);
    if (!made->Init()) {
        m_logger.ErrorFormat("Creep class[{0}] config[{1}] initial failed!\r\n", hero->Script, hero->Id);
        // Shutdown undoes what Init had begun; the actor itself is freed on return.
        made->Shutdown();
        return nullptr;
    }
    Actor* const actor = made.get();
    // Only the owning pointer moves, so `actor` stays valid here and when m_actors grows.
    m_actors.push_back(std::move(made));
    AddToActor(actorId, actor);
    if (addToUpdate) AddToUpdate(actor);
    return actor;
}

Hero* ActorManager::SpawnHero(const std::shared_ptr<Card>& card, ActorRace race,
                              const std::vector<PropertyModifier>& modifiers) {
    return SpawnHero(AssignActorId(), card, race, modifiers);
}
// For callers that already have an id. The hero joins the update list inside Spawn, without
// waiting for a fixed tick.
Hero* ActorManager::SpawnHero(uint64_t actorId, const std::shared_ptr<Card>& card, ActorRace race,
                              const std::vector<PropertyModifier>& modifiers) {
    const Template::HeroTemplate* const record = card ? card->Template() : nullptr;
    Hero* const hero = record ? SpawnActor<Hero>(actorId, record, ActorType::Hero, true) : nullptr;
    if (!hero) {
        m_logger.ErrorFormat("Create hero[{0}] failed.", record ? record->Id : 0);
        return nullptr;
    }
    hero->SetActorRace(race);
    // The card comes before the modifiers, which are all collected before ApplyModifiers puts them
    // to work.
    hero->SetSpawnInfo(card);
    hero->AddModifiers(modifiers);
    hero->ApplyModifiers();
    AddToHero(hero);
    return hero;
}

Creep* ActorManager::SpawnCreep(int configId, const std::vector<PropertyModifier>& modifiers) {
    Creep* const creep = SpawnActor<Creep>(configId, ActorType::Creep, false);
    if (!creep) return nullptr;
    creep->AddModifiers(modifiers);
    creep->ApplyModifiers();
    // Spawned with addToUpdate false: it joins the update list at the start of the next
    // OnFixedUpdate and gets that tick as its first.
    AddToDelay(creep);
    return creep;
}
Treasure* ActorManager::SpawnTreasure(int configId, const std::vector<PropertyModifier>& modifiers) {
    Treasure* const treasure = SpawnActor<Treasure>(configId, ActorType::Treasure, false);
    if (!treasure) return nullptr;
    treasure->AddModifiers(modifiers);
    treasure->ApplyModifiers();
    AddToDelay(treasure);
    return treasure;
}
Spawner* ActorManager::SpawnSpawner(int spawnerId, int subType) {
    const Template::HeroTemplate* const record = FindTemplate(ACTOR_CFGID_SPAWNER + subType);
    if (!record) return nullptr;
    // The id is fixed by the level: spawnerId 3 gets NATIVE_ID_BEGIN + 3, and a second spawner
    // with the same number is refused by Spawn.
    return SpawnActor<Spawner>(NATIVE_ID_BEGIN + static_cast<uint64_t>(spawnerId), record, ActorType::Spawner,
                               true);
}
Missile* ActorManager::SpawnMissile() {
    Missile* const missile = SpawnActor<Missile>(ACTOR_CFGID_MISSILE, ActorType::Ammo, false);
    if (missile) AddToDelay(missile);
    return missile;
}
Trap* ActorManager::SpawnTrap() {
    Trap* const trap = SpawnActor<Trap>(ACTOR_CFGID_TRAP, ActorType::Ammo, false);
    if (trap) {
        AddToDelay(trap);
    } else {
        m_logger.Error("SpawnTrap failed!\r\n");
    }
    return trap;
}
Barrier* ActorManager::SpawnBarrier() {
    Barrier* const barrier = SpawnActor<Barrier>(ACTOR_CFGID_BARRIER, ActorType::Barrier, true);
    if (!barrier) m_logger.Error("SpawnBarrier failed!\r\n");
    return barrier;
}
Model* ActorManager::SpawnModel(const std::shared_ptr<Card>& card) {
    const Template::HeroTemplate* const record = card ? card->Template() : nullptr;
    Model* const model = record ? SpawnActor<Model>(record, ActorType::Model, false) : nullptr;
    if (!model) {
        m_logger.ErrorFormat("SpawnModel config[{0}] failed!", record ? record->Id : 0);
        return nullptr;
    }
    model->SetSpawnInfo(card);
    AddToDelay(model);
    return model;
}

// True means that the config exists, even if there are no assets to load it with.
bool ActorManager::PreloadActor(int configId) {
    const Template::HeroTemplate* const record = ConfigManager::Instance().FindHeroTemplate(configId);
    if (record && GetAssets()) GetAssets()->Preload(record->AssetPath);
    return record != nullptr;
}

bool ActorManager::AddToActor(uint64_t actorId, Actor* actor) {
    return actor && m_actorMap.emplace(actorId, actor).second;
}
bool ActorManager::RemoveFromActor(uint64_t actorId, const Actor* actor) {
    const auto it = m_actorMap.find(actorId);
    // The pointer is compared too, so that an actor can't remove another one registered under the
    // same id.
    if (it == m_actorMap.end() || it->second != actor) return false;
    m_actorMap.erase(it);
    return true;
}
void ActorManager::AddToUpdate(Actor* actor) {
    AppendOnce(m_updateList, actor);
}
// Erases at once and moves the later entries up, so it must not be called from within the update
// loops, which count on the list not getting shorter.
void ActorManager::RemoveFromUpdate(const Actor* actor) {
    Erase(m_updateList, actor);
}
void ActorManager::AddToDelay(Actor* actor) {
    AppendOnce(m_delayList, actor);
}
void ActorManager::RemoveFromDelay(const Actor* actor) {
    Erase(m_delayList, actor);
}
void ActorManager::AddToHero(Hero* hero) {
    AppendOnce(m_heroList, hero);
}
void ActorManager::RemoveFromHero(const Hero* hero) {
    Erase(m_heroList, hero);
}

// Takes the actor out of the id map at once but leaves it in the update list, where the loops skip
// it. The recycling mark keeps it from being queued twice, here or in DeleteActor.
void ActorManager::RecycleActor(Actor* actor) {
    if (!actor || actor->IsRecycling()) return;
    actor->SetRecycling(true);
    RemoveFromActor(actor->GetActorId(), actor);
    m_recyclingList.push_back(actor);
}
// Works like RecycleActor with a queue of its own, but heroes stay unless `force` is set.
void ActorManager::DeleteActor(Actor* actor, bool force) {
    if (!actor || actor->IsRecycling() || (!force && HasFlag(actor->GetActorType(), ActorType::Hero))) return;
    actor->SetRecycling(true);
    RemoveFromActor(actor->GetActorId(), actor);
    m_deletingList.push_back(actor);
}

void ActorManager::OnUpdate(int time, int delta) {
    m_time = time;
    // Whoever comes meanwhile has its first update in the next frame.
    const size_t count = m_updateList.size();
    // Goes by index because a spawn may make the list grow and move its memory. With 5 actors at
    // the start, a sixth added meanwhile is left out.
    for (size_t i = 0; i < count; ++i) {
        if (!m_updateList[i]->IsRecycling()) m_updateList[i]->OnUpdate(time, delta);
    }
    // Actors that the first pass sends to m_deletingList still go in this frame; those that the
    // second pass recycles wait for the next.
    LetGo(m_recyclingList);
    LetGo(m_deletingList);
}

void ActorManager::LetGo(std::vector<Actor*>& leaving) {
    // Those that go may take others with them.
    for (size_t i = 0; i < leaving.size(); ++i) {
        Actor* const actor = leaving[i];
        ActorLeftEvent event;
        // Listeners hear of it first, while the actor hasn't yet been recycled or shut down.
        actor->FireEvent(event);
        actor->OnRecycle();
        RemoveFromUpdate(actor);
        RemoveFromDelay(actor);
        if (HasFlag(actor->GetActorType(), ActorType::Hero)) {
            // Compared as Actor pointers, which needs no cast to Hero.
            m_heroList.erase(std::remove_if(m_heroList.begin(), m_heroList.end(),
                                            [=](const Hero* hero) { return hero == actor; }),
                             m_heroList.end());
        }
        actor->Shutdown();
    }
    if (leaving.empty()) return;
    leaving.clear();
    // Freed only after the whole queue is through, so actors leaving together can still reach each
    // other. One that isn't destroyed yet stays in m_actors.
    std::erase_if(m_actors, [](const std::unique_ptr<Actor>& actor) { return actor->IsDestroyed(); });
}

void ActorManager::OnFixedUpdate(int time, int delta) {
    m_time = time;
    // Done before the count is taken, so the waiting actors get this tick. Actors spawned with a
    // delay during the loop below wait for the next one.
    for (Actor* actor : m_delayList)
        AddToUpdate(actor);
    m_delayList.clear();
    const size_t count = m_updateList.size();
    for (size_t i = 0; i < count; ++i) {
        if (!m_updateList[i]->IsRecycling()) m_updateList[i]->OnFixedUpdate(time, delta);
    }
}

// Goes through what GetUpdateList gives, in its order, without asking IsRecycling. The four
// methods below do the same.
void ActorManager::OnPlayReady() {
    for (Actor* actor : GetUpdateList())
        actor->OnPlayReady();
}
void ActorManager::OnPlayBegin() {
    for (Actor* actor : GetUpdateList())
        actor->OnPlayBegin();
}
void ActorManager::OnPlayPaused() {
    for (Actor* actor : GetUpdateList())
        actor->OnPlayPaused();
}
void ActorManager::OnPlayContinue() {
    for (Actor* actor : GetUpdateList())
        actor->OnPlayContinue();
}
void ActorManager::OnPlayOver() {
    for (Actor* actor : GetUpdateList())
        actor->OnPlayOver();
}

// Ends all actors at once, without an ActorLeftEvent. The map and lists are emptied first, so an
// actor that shuts down finds nobody through them.
void ActorManager::Reset() {
    m_actorMap.clear();
    m_heroList.clear();
    m_delayList.clear();
    m_updateList.clear();
    m_recyclingList.clear();
    m_deletingList.clear();
    // Each still finds the others' memory while it shuts down.
    const std::vector<std::unique_ptr<Actor>> actors = std::move(m_actors);
    m_actors.clear();
    for (const auto& actor : actors) {
        // With the mark set, RecycleActor and DeleteActor do nothing for this actor, so Shutdown
        // can't queue it again.
        actor->SetRecycling(true);
        actor->OnRecycle();
        actor->Shutdown();
    }
    m_actorIdentity = ACTOR_ID_BEGIN;
    m_reservedIds.clear();
    m_time = 0;
    // The actors' memory is freed after this, when the local list goes out of scope.
    m_shared = {};
}

}  // namespace VelmorGames
