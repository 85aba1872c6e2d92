/*
 * Brings heroes, monsters and treasures into the battle and keeps the ids of the heroes and creeps
 * it made. Waves become CreepUnits, which wait in a queue until the spawner's clock passes their
 * time; they are then set on their lane, started and announced by an event. The list of ids serves
 * to tell those in combat of a newcomer and, together with the queue, to know when a monster
 * spawner is finished. The last part registers an actor that covers a block of four cells.
 */
#include "battle/level/Spawner.h"

#include <algorithm>
#include <cstdint>

#include "battle/IBattlePlayer.h"
#include "battle/abilities/Ability.h"
#include "battle/actors/ActorManager.h"
#include "battle/behaviours/Creep.h"
#include "battle/behaviours/CreepBehavior.h"
#include "battle/behaviours/Hero.h"
#include "battle/level/LevelDesign.h"
#include "battle/level/Treasure.h"
#include "battle/level/ZoneManager.h"
#include "config/ConfigManager.h"
#include "framework/util/MathUtil.h"
#include "session/model/Card.h"
#include "session/model/Player.h"

namespace VelmorGames {

void Spawner::RegisterToPlayer(IBattlePlayer& player) {
    player.RegisterSpawner(this);
}

// --- Heroes

Hero* Spawner::SpawnHero(const std::shared_ptr<Card>& card, ActorRace race,
                         const std::vector<PropertyModifier>& modifiers) {
    // Without an actor manager, or when it makes no hero, the result is null and nothing is
    // remembered.
    Hero* const hero = GetActorManager() ? GetActorManager()->SpawnHero(card, race, modifiers) : nullptr;
    if (!hero) return nullptr;
    m_spawnedList.push_back(hero->GetActorId());
    hero->GetActorProperty()->SetStartPosition(GetPosition());
    hero->GetActorProperty()->SetStartRotation(GetRotation());
    hero->SetPosition(GetPosition());
    hero->SetRotation(GetRotation());
    hero->SetActorRace(ActorRace::Red);
    hero->SetSpawner(this);
    return hero;
}
// The shared end of the lookups by message; the index is a template parameter because it only goes
// into the log line.
template <class Index>
Hero* Spawner::SpawnFound(const std::shared_ptr<Card>& card, ActorRace race, Index index) {
    if (card) return SpawnHero(card, race, {});
    m_logger.ErrorFormat("Can't find card by PlayerHeroInfoExtProto, {0}", index);
    return nullptr;
}
Hero* Spawner::SpawnHero(const Protocol::PlayerHeroInfoExtProto& proto, ActorRace race) {
    // A message without base info counts as index 0.
    const int32_t index = proto.PropertyBaseInfo ? proto.PropertyBaseInfo->Index : 0;
    const std::shared_ptr<Player> player = Player::LoggedIn();
    const bool isOwn = !proto.IsHire && player;
    // Only a hero that is not hired, with a player logged in, comes from the player's own cards.
    // All others are built from the message itself.
    return SpawnFound(isOwn ? player->CardList().Find(index) : Card::CreateFromPlayerHeroInfoExtProto(proto),
                      race, index);
}
Hero* Spawner::SpawnHero(const Protocol::SimpleHeroInfoProto& proto, ActorRace race) {
    return SpawnFound(Card::CreateFromPlayerHeroInfoExtProto(proto, "opponent"), race, proto.HeroIndex);
}

// --- Monsters and treasures

Creep* Spawner::SpawnCreep(int monsterId, int laneId, int monsterLevel,
                           const std::vector<PropertyModifier>& modifiers, const Vec3& position,
                           const Vec3& rotation) {
    // Sets only the starting place and direction; the caller still has to call Start, as Release
    // does.
    Creep* const creep = GetActorManager() ? GetActorManager()->SpawnCreep(monsterId, modifiers) : nullptr;
    if (!creep) return nullptr;
    creep->GetActorProperty()->SetStartPosition(position);
    creep->GetActorProperty()->SetStartRotation(rotation);
    creep->SetActorRace(ActorRace::Blue);
    creep->LaneId = laneId;
    creep->SetLevel(monsterLevel);
    creep->SetSpawner(this);
    m_spawnedList.push_back(creep->GetActorId());
    return creep;
}
Treasure* Spawner::SpawnTreasure(int monsterId, int laneId, const std::vector<PropertyModifier>& modifiers,
                                 const Vec3& position, const Vec3& rotation) {
    // Unlike a creep, a treasure is not entered in m_spawnedList: IsCleard does not wait for it,
    // and OnActorPutOn does not tell it of newcomers.
    Treasure* const treasure =
        GetActorManager() ? GetActorManager()->SpawnTreasure(monsterId, modifiers) : nullptr;
    if (!treasure) return nullptr;
    treasure->GetActorProperty()->SetStartPosition(position);
    treasure->GetActorProperty()->SetStartRotation(rotation);
    treasure->SetActorRace(ActorRace::Blue);
    treasure->LaneId = laneId;
    treasure->SetSpawner(this);
    return treasure;
}

void Spawner::OnActorPutOn(Actor* actor) {
    // Held as a reference and tested before each call, since what an earlier one sets off may end
    // the newcomer.
    const Ref<Actor> newcomer = actor;
    // Goes over a copy, because a reaction may lead to Forget or a new spawn and change the list
    // meanwhile. Ids whose actor is gone are passed over.
    for (const uint64_t id : std::vector(m_spawnedList)) {
        Actor* const other = GetActorManager()->FindActor(id);
        if (other && newcomer && other != actor && other->IsInCombat()) other->OnGroupPutOn(newcomer.Get());
    }
}
void Spawner::Forget(uint64_t actorId) {
    // Removes each entry with this id; an unknown id changes nothing.
    m_spawnedList.erase(std::remove(m_spawnedList.begin(), m_spawnedList.end(), actorId),
                        m_spawnedList.end());
}
void Spawner::OnActorDied(Actor* actor, Actor* /*killer*/) {
    // Heroes come back, and their friends still count on them.
    if (actor->GetActorType() != ActorType::Hero) Forget(actor->GetActorId());
}
void Spawner::OnActorArrived(Actor* actor) {
    // Here heroes are forgotten as well, unlike on death.
    Forget(actor->GetActorId());
}

// --- Waves

namespace {
// What its table says of a monster on this level; null for an unknown one.
const Template::MonsterLevelTemplate* LevelOf(const WaveSetting& wave) {
    // Monster 1203 on level 5 has the key 1203005. Levels must stay below 1000, or they run into
    // the keys of the next monster. The sum is made in 64 bits, and a key that does not fit an int
    // counts as unknown instead of wrapping round to another monster.
    const int64_t key = int64_t{wave.MonsterId} * 1000 + wave.MonsterLevel;
    return key == static_cast<int>(key)
               ? ConfigManager::Instance().FindMonsterLevelTemplate(static_cast<int>(key))
               : nullptr;
}
}  // namespace

CreepUnit CreepUnit::Create(const WaveSetting& wave, int index) {
    CreepUnit unit;
    unit.MonsterId = wave.MonsterId;
    unit.MonsterLevel = wave.MonsterLevel;
    // With a StartTime of 3000 and a SpawnInterval of 500, number 2 comes at 4000. It is reckoned
    // in 64 bits and then held within the range of an int, so large values cannot overflow.
    const int64_t time = wave.StartTime + int64_t{index} * wave.SpawnInterval;
    unit.SpawnTime = static_cast<int>(std::clamp<int64_t>(time, INT32_MIN, INT32_MAX));
    unit.LaneId = wave.LaneId;
    unit.RewardCost = wave.RewardCost;
    unit.TreasureId = wave.TreasureId;
    unit.TreasureAliveTime = wave.TreasureAliveTime;
    unit.Skills = wave.SkillIds;
    unit.SkillRange = wave.SkillRange;
    // The wave's own modifiers win. Otherwise the level table supplies four fixed values, and
    // without a row the list stays empty.
    if (wave.UseInternalProperty) {
        unit.PropertyModifiers = wave.PropertyModifiers;
    } else if (const auto* level = LevelOf(wave)) {
        unit.PropertyModifiers = {
            {PropertyType::Hp, PropertyModifier::FIX, static_cast<int>(level->HP)},
            {PropertyType::Attack, PropertyModifier::FIX, static_cast<int>(level->Attack)},
            {PropertyType::Defence, PropertyModifier::FIX, static_cast<int>(level->Defence)},
            {PropertyType::MagicDefence, PropertyModifier::FIX, static_cast<int>(level->MagicDefence)},
        };
    } else {
        static const DebugLogger s_logger("MonsterSpawner");
        s_logger.WarningFormat("Monster {0} has no level {1}: it fights with its own numbers", wave.MonsterId,
                               wave.MonsterLevel);
    }
    for (const CommandSetting& setting : wave.Commands) {
        // A command that cannot be created is left out; the others of the wave still count.
        if (ActorCommandPtr command = ActorCommand::Create(setting.CommandStr, setting.CommandAttr)) {
            unit.DelayCommands.push_back({setting.Delay, std::move(command)});
        }
    }
    return unit;
}

void MonsterSpawner::OnFixedUpdate(int time, int delta) {
    Spawner::OnFixedUpdate(time, delta);
    // The clock stands still until the spawner has started, so spawn times count from then.
    if (!m_started) return;
    m_timer += delta;
    // Looks only at the front: units must be queued in order of time, as a later one in front
    // holds back those behind it. The time has to be passed, not just reached: in steps of 100, a
    // unit for 1000 comes at 1100. All that are due leave in the same update.
    while (!m_creepList.empty() && m_creepList.front().SpawnTime < m_timer) {
        // Taken out before it is released, since the events fired there may reach code that adds
        // to the queue. A unit whose spawn fails is not tried again.
        const CreepUnit unit = std::move(m_creepList.front());
        m_creepList.pop_front();
        Release(unit);
    }
}

void MonsterSpawner::Release(const CreepUnit& unit) {
    // The spawner's own place serves when there is no zone manager or the lane has no points.
    Vec3 position = GetPosition(), rotation = GetRotation();
    ZoneManager* const zones = GetZoneManager();
    const std::vector<Int2> lane = zones ? zones->GetTrackPoints(unit.LaneId) : std::vector<Int2>();
    if (!lane.empty()) {
        position = zones->ZoneToWorld(lane.front());
        // On a lane the spawner's rotation is dropped: the actor faces the second point, or keeps
        // zero angles if there is only one.
        rotation = {};
        if (lane.size() > 1) rotation.y = MathUtil::CalcAngleYaw(zones->ZoneToWorld(lane[1]) - position);
    }

    if (unit.TreasureId > 0) {
        Treasure* const treasure =
            SpawnTreasure(unit.MonsterId, unit.LaneId, unit.PropertyModifiers, position, rotation);
        if (!treasure) return;
        // Set before Start, so that they are already in place when it runs.
        treasure->TreasureId = unit.TreasureId;
        treasure->AliveTime = unit.TreasureAliveTime;
        treasure->Start();
        OnSpawnActor(*treasure);
        for (const auto& [time, command] : unit.DelayCommands)
            treasure->AddCommand(time, command);
        // A treasure takes its commands itself and is done here; reward, summon mark and attack
        // range apply to creeps alone.
        return;
    }
    Creep* const creep = SpawnCreep(unit.MonsterId, unit.LaneId, unit.MonsterLevel, unit.PropertyModifiers,
                                    position, rotation);
    if (!creep) return;
    creep->IsSummon = unit.IsSummon;
    creep->RewardCost = unit.RewardCost;
    creep->Start();
    OnSpawnActor(*creep);
    if (unit.IsSummon) {
        ActorSummonEvent event;
        FireEvent(event);
    }
    Ability* const attack = creep->GetAbilityByIndex(AbilityIndex::Attack);
    // A range of 0 leaves the attack with the one it has. Listeners to the spawn event have been
    // called by now, so they see the creep before this change.
    if (unit.SkillRange > 0 && attack) attack->SetUseRange(unit.SkillRange);
    // The delayed commands need a CreepBehavior to run them; with another behaviour they are
    // dropped.
    if (auto* const behavior = dynamic_cast<CreepBehavior*>(creep->GetActorBehavior())) {
        for (const auto& [time, command] : unit.DelayCommands)
            behavior->AddCommand(time, command);
    }
}

void MonsterSpawner::OnSpawnActor(Actor& actor) {
    SpawnActorEvent event;
    event.Spawned = &actor;
    FireEvent(event);
}

// --- Where a large one stands

namespace {
// From the cell (3, 4) this covers (3, 4), (3, 5), (4, 4) and (4, 5).
constexpr Int2 COVERED[] = {{0, 0}, {0, 1}, {1, 0}, {1, 1}};
}  // namespace

void SpawnerZone::RefreshZone(const Vec3& position) {
    ZoneManager* const zones = GetZoneManager();
    // Movement within one cell changes nothing, so the lists of the zones are touched only when
    // the cell changes.
    if (!zones || zones->WorldToZone(position) == m_zonePos) return;
    // Must come before m_zonePos is set: the release uses the old cell to find what to remove, and
    // then resets it.
    ReleaseZone();
    m_zonePos = zones->WorldToZone(position);
    m_addedToZone = true;
    for (const Int2& step : COVERED)
        zones->AddToZone({m_zonePos.x + step.x, m_zonePos.y + step.y}, m_master);
}
void SpawnerZone::ReleaseZone() {
    // The flag keeps cells that were never entered from being removed, and makes a second release
    // harmless.
    if (m_addedToZone && GetZoneManager()) {
        for (const Int2& step : COVERED) {
            GetZoneManager()->RemoveFromZone({m_zonePos.x + step.x, m_zonePos.y + step.y}, m_master);
        }
    }
    m_addedToZone = false;
    // No longer the cell it stood on, so the next RefreshZone enters it again even if it has not
    // moved.
    m_zonePos = {-1, -1};
}

}  // namespace VelmorGames
