/*
 * Plays a recorded fight into a live battle, one recorded frame for each tick that has one.
 * Numbers in the record are translated to those of today's actors before an order is given. Orders
 * that can't be met yet collect in a waiting list, which gets its turn before the new frame does.
 * Traps and barriers are only noted when the record spawns them, and built from those notes when
 * it puts them on.
 */
#include "battle/flow/AutoFight.h"

#include <algorithm>

#include "battle/BattleNumbers.h"
#include "battle/behaviours/Hero.h"
#include "battle/flow/BattleData.h"
#include "battle/flow/PVEPlayer.h"
#include "battle/level/Barrier.h"
#include "battle/level/Trap.h"
#include "config/ConfigManager.h"

namespace VelmorGames {

namespace {
bool IsProp(const ActorData& actor) {
    return actor.ActorType == ActorType::Ammo || actor.ActorType == ActorType::Barrier;
}
}  // namespace

// Null from Decompress and a thrown CodecError end alike, in a warning and a null result. Other
// exceptions go on to the caller.
std::unique_ptr<AutoFight> AutoFight::Create(PVEPlayer& player, const std::vector<uint8_t>& report) {
    try {
        std::unique_ptr<BattleReport> record = BattleReport::Decompress(report);
        if (record) return std::unique_ptr<AutoFight>(new AutoFight(player, std::move(record)));
        player.m_logger.Warning("The recorded fight is something else");
    } catch (const Codec::CodecError& error) {
        player.m_logger.WarningFormat("The recorded fight can't be read: {0}", error.what());
    }
    return nullptr;
}
AutoFight::AutoFight(PVEPlayer& player, std::unique_ptr<BattleReport> record)
    : m_player(player), m_recorder(std::move(record)) {
    // They come later than they did, and under the same numbers.
    for (const auto& actor : m_recorder->m_actors) {
        // Find looks up a prop by its recorded number unchanged, so MakeProp must be able to spawn
        // it under exactly that one.
        if (IsProp(*actor)) m_player.GetActorManager()->ReserveId(actor->ActorId);
    }
}

// FindHeroes has to run before Retry and Follow, as both translate numbers through its map.
// Waiting orders are tried even on ticks for which the record has no frame.
void AutoFight::AutoDecision(int delta) {
    if (!std::exchange(m_hasBegun, true)) FindHeroes();
    Retry(delta);
    const FrameData* const frame = m_recorder->Pop(m_player.FrameSeq());
    if (!frame) return;
    bool areAllDone = true;
    // Follow stands left of the && on purpose: the other way round, the first order that has to
    // wait would keep the rest of the frame from being followed.
    for (const Entity& entity : frame->Snapshoots)
        areAllDone = Follow(entity) && areAllDone;
    if (!areAllDone) m_player.Events().Publish(TakeOverWarnning{});
}

// Heroes are numbered as they come: without one of the recorded lineup all after him have moved up.
void AutoFight::FindHeroes() {
    // A working copy, from which each matched hero is struck, so two recorded heroes with one
    // ConfigId get two different actors. Say the record has heroes 1, 2 and 3 and today the second
    // is absent, leaving actors 1 and 2: the map becomes 1 to 1, 2 to 0 and 3 to 2.
    std::vector<Hero*> heroes = m_player.GetHeroList();
    for (const auto& recorded : m_recorder->m_actors) {
        if (recorded->ActorType != ActorType::Hero) continue;
        const auto same = std::ranges::find(heroes, recorded->ConfigId, &Actor::GetConfigId);
        m_heroes[recorded->ActorId] = same == heroes.end() ? 0 : (*same)->GetActorId();
        if (same != heroes.end()) heroes.erase(same);
    }
}
Actor* AutoFight::Find(uint64_t recordedId) const {
    const auto hero = m_heroes.find(recordedId);
    return m_player.FindActor(hero == m_heroes.end() ? recordedId : hero->second);
}
bool AutoFight::IsMissing(uint64_t recordedId) const {
    const auto hero = m_heroes.find(recordedId);
    return hero != m_heroes.end() && hero->second == 0;
}

// The countdown starts afresh and carries no remainder. With ticks of 33 ms, six leave 2 of the
// 200, and the seventh brings it to -31 and tries the list, after 231 ms.
void AutoFight::Retry(int delta) {
    m_retryTime -= delta;
    if (m_retryTime >= 1) return;
    m_retryTime = DEFAULT_RETRY_TIME;
    // The list is emptied before the walk, so orders that still wait go into a new one, in their
    // old order, and the one being walked never grows.
    for (const ActorCommandPtr& command : std::exchange(m_retryCommands, {})) {
        if (!TryExecute(command)) m_retryCommands.push_back(command);
    }
}

// False when it has to wait.
bool AutoFight::Follow(const Entity& entity) {
    // A recorded fall takes effect only on an actor who still has 1 Hp or more here: he is put
    // off, with IsDied false. Other property changes are passed over, and none of them ever waits.
    if (const auto* change = std::get_if<PropertyData>(&entity)) {
        Actor* const actor = Find(change->ActorId);
        const bool hasFallen = change->PropertyType == PropertyType::Hp && change->FinalValue <= 0;
        if (hasFallen && actor && actor->GetActorProperty() && actor->GetActorProperty()->GetFinalHp() >= 1) {
            m_player.PutOff(actor, false);
        }
    } else if (const auto* spawn = std::get_if<std::shared_ptr<SpawnData>>(&entity)) {
        const std::shared_ptr<ActorData>& actor = (*spawn)->ActorData;
        if (IsProp(*actor)) m_props[actor->ActorId] = actor;
    } else if (const auto* command = std::get_if<ActorCommandPtr>(&entity)) {
        if (!TryExecute(*command)) {
            m_retryCommands.push_back(*command);
            return false;
        }
    }
    return true;
}

// TryPutOn compares this with the purse and MakeProp writes it to the trap as its ActiveCost, so
// both go by one price.
int AutoFight::CostOf(const ActorData& prop) const {
    return prop.ActorType == ActorType::Barrier ? 0 : m_player.GetPVESettings()->TrapCost;
}
// Null for one that this battle doesn't know.
Actor* AutoFight::MakeProp(const ActorData& record) {
    if (record.ActorType == ActorType::Barrier) {
        Barrier* const barrier = m_player.SpawnBarrier(record.ConfigId, record.ActorId);
        if (!barrier) return nullptr;
        barrier->SetActorRace(ActorRace::Red);
        barrier->Start();
        m_player.RegisterActor(barrier);
        return barrier;
    }
    if (record.ConfigId != ActorManager::ACTOR_CFGID_TRAP) return nullptr;
    const PVESettings* const settings = m_player.GetPVESettings();
    // A TrapId of 1 or more needs its template, or no trap is made. Below 1 a trap is made on the
    // recorded stage alone, and then without SetParam.
    const auto* const row =
        settings->TrapId >= 1 ? ConfigManager::Instance().FindTrapTemplate(settings->TrapId) : nullptr;
    if (!row && (settings->TrapId >= 1 || !IsSameStage())) return nullptr;  // there are none on this stage
    Trap* const trap = m_player.SpawnTrap(record.ConfigId, record.ActorId);
    if (!trap) return nullptr;
    trap->GetActorProperty()->ActiveCost = CostOf(record);
    if (row) trap->SetParam(nullptr, *TrapParam::Of(*row));
    trap->Start();
    m_player.RegisterActor(trap);
    return trap;
}

// True means the order needs no further try, whether it was carried out or dropped; false keeps it
// waiting.
bool AutoFight::TryExecute(const ActorCommandPtr& command) {
    if (IsMissing(command->ActorId)) return true;  // nobody to wait for
    if (const auto* putOn = dynamic_cast<const ActorPutOnCommand*>(command.get())) return TryPutOn(*putOn);
    if (const auto* cast = dynamic_cast<const ActorUseAbilityCommand*>(command.get())) return TryCast(*cast);
    if (const auto* putOff = dynamic_cast<const ActorPutOffCommand*>(command.get())) {
        return m_player.PutOff(Find(putOff->ActorId), putOff->IsDied);
    }
    m_player.OnRecvCmd(command);
    return true;
}
// This battle may go otherwise than the recorded one: without the target of old the best one will do.
bool AutoFight::TryCast(const ActorUseAbilityCommand& command) {
    const Actor* const actor = Find(command.ActorId);
    if (!actor || !actor->GetActorProperty() || !actor->GetActorProperty()->IsEPFull()) return false;
    // Today's numbers go into a copy. The record's command keeps the old ones, because a retry
    // translates from them again.
    const auto order = std::make_shared<ActorUseAbilityCommand>(command);
    order->ActorId = actor->GetActorId();
    if (HasFlag(command.UseFlag, AbilityUseFlag::ToUnit)) {
        const Actor* target = Find(command.TargetId);
        if (!target || target->IsActorDied()) {
            Ability* const ability = actor->GetAbilityByIndex(command.Index);
            target = ability ? ability->FindBestTarget() : nullptr;
        }
        if (!target) return false;
        order->TargetId = target->GetActorId();
    }
    m_player.OnRecvCmd(order);
    return true;
}
bool AutoFight::IsSameStage() const {
    return m_recorder->LevelId == m_player.GetPVESettings()->DuplicateId;
}
// A chapter has one record for all its stages, and a stage may have changed since: where the ground is another one the
// nearest cell will do. A barrier closes no lane there.
Int2 AutoFight::CellFor(const ActorPutOnCommand& command, bool isBarrier) const {
    ZoneManager& zones = *m_player.GetZoneManager();
    const Int2 wanted{command.x, command.y};
    const auto fits = [&](Int2 cell) {
        return zones.Fits(cell, ONE_CELL, command.AreaType) == FitStatus::Fits;
    };
    // On the recorded stage an occupied cell is returned too: TryPutOn then refuses it and the
    // order waits for that very cell, instead of moving to a neighbour.
    if (IsSameStage() && zones.IsValidZone(wanted) && (zones.UnitAt(wanted).IsOccupied || fits(wanted)))
        return wanted;
    Int2 best{-1, -1};
    double nearest = 0;  // squared, of a record's own numbers
    // Here x is bounded by numberOfRows and y by numberOfColumns. With (3, 2) wanted, (5, 2) is
    // met first at distance 4 and later gives way to (4, 3) at 2. Of equally near cells the first
    // met stays. If none fits, (-1, -1) is returned and left to TryPutOn's IsValidZone.
    for (int y = 0; y < zones.numberOfColumns; ++y) {
        for (int x = 0; x < zones.numberOfRows; ++x) {
            const double right = static_cast<double>(x) - wanted.x, up = static_cast<double>(y) - wanted.y;
            const double distance = right * right + up * up;
            if ((best.x >= 0 && distance >= nearest) || !fits({x, y})) continue;
            if (isBarrier && !zones.PathTest({x, y})) continue;
            nearest = distance;
            best = {x, y};
        }
    }
    return best;
}
bool AutoFight::TryPutOn(const ActorPutOnCommand& command) {
    ZoneManager* const zones = m_player.GetZoneManager();
    if (!zones || !m_player.IsPutable()) return false;
    Actor* actor = Find(command.ActorId);
    const auto prop = actor ? m_props.end() : m_props.find(command.ActorId);
    const bool isBarrier = prop != m_props.end() && prop->second->ActorType == ActorType::Barrier;
    const Int2 cell = CellFor(command, isBarrier);
    // Who stands there may leave later than he did, or have come later.
    if (!zones->IsValidZone(cell) || zones->UnitAt(cell).IsOccupied) return false;
    if (prop != m_props.end()) {
        // One that waits would stay behind when somebody takes over.
        if (m_player.TotalCost() < static_cast<float>(CostOf(*prop->second))) return false;
        // Extracting takes the note off the map, so a prop is built once, and the node keeps its
        // data alive until MakeProp returns. The iterator must not be used after this.
        actor = MakeProp(*m_props.extract(prop).mapped());
        if (!actor) return true;  // nothing to wait for
    }
    if (!actor || actor->IsActorDied()) return false;
    if (actor->GetActorRace() == ActorRace::Blue) return true;  // a monster has this number today
    // Should this fail for a prop just made, the next try finds it through Find, as a registered
    // actor.
    if (!m_player.PutOn(actor, cell, command.AreaType)) return false;
    actor->SetPosition(zones->ZoneToWorld(cell));
    actor->SyncPosition();
    return true;
}

}  // namespace VelmorGames
