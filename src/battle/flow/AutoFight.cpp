#include "battle/flow/AutoFight.h"

#include <climits>

#include "battle/BattleNumbers.h"
#include "battle/flow/BattleData.h"
#include "battle/flow/PVEPlayer.h"
#include "battle/level/Barrier.h"
#include "battle/level/Trap.h"
#include "config/ConfigManager.h"

namespace VelmorGames {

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
    : m_player(player), m_recorder(std::move(record)) {}

void AutoFight::AutoDecision(int delta) {
    Retry(delta);
    const FrameData* const frame = m_recorder->Pop(m_player.FrameSeq());
    if (!frame) return;
    bool areAllDone = true;
    for (const Entity& entity : frame->Snapshoots) areAllDone = Follow(entity) && areAllDone;
    if (!areAllDone) m_player.Events().Publish(TakeOverWarnning{});
}

void AutoFight::Retry(int delta) {
    m_retryTime -= delta;
    if (m_retryTime >= 1) return;
    m_retryTime = DEFAULT_RETRY_TIME;
    for (const ActorCommandPtr& command : std::exchange(m_retryCommands, {})) {
        if (!TryExecute(command)) m_retryCommands.push_back(command);
    }
}

// False when it has to wait.
bool AutoFight::Follow(const Entity& entity) {
    if (const auto* change = std::get_if<PropertyData>(&entity)) {
        Actor* const actor = m_player.FindActor(change->ActorId);
        const bool hasFallen = change->PropertyType == PropertyType::Hp && change->FinalValue <= 0;
        if (hasFallen && actor && actor->GetActorProperty() && actor->GetActorProperty()->GetFinalHp() >= 1) {
            m_player.PutOff(actor, false);
        }
    } else if (const auto* spawn = std::get_if<std::shared_ptr<SpawnData>>(&entity)) {
        const std::shared_ptr<ActorData>& actor = (*spawn)->ActorData;
        if (actor->ActorType == ActorType::Ammo || actor->ActorType == ActorType::Barrier) m_props[actor->ActorId] = actor;
    } else if (const auto* command = std::get_if<ActorCommandPtr>(&entity)) {
        if (!TryExecute(*command)) {
            m_retryCommands.push_back(*command);
            return false;
        }
    }
    return true;
}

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
    const auto* const row = settings->TrapId >= 1 ? ConfigManager::Instance().FindTrapTemplate(settings->TrapId) : nullptr;
    if (settings->TrapId >= 1 && !row) return nullptr;
    Trap* const trap = m_player.SpawnTrap(record.ConfigId, record.ActorId);
    if (!trap) return nullptr;
    trap->GetActorProperty()->ActiveCost = CostOf(record);
    if (row) trap->SetParam(nullptr, *TrapParam::Of(*row));
    trap->Start();
    m_player.RegisterActor(trap);
    return trap;
}

bool AutoFight::TryExecute(const ActorCommandPtr& command) {
    if (const auto* putOn = dynamic_cast<const ActorPutOnCommand*>(command.get())) return TryPutOn(*putOn);
    if (const auto* cast = dynamic_cast<const ActorUseAbilityCommand*>(command.get())) return TryCast(*cast);
    m_player.OnRecvCmd(command);
    return true;
}
// This battle may go otherwise than the recorded one: without the target of old the best one will do.
bool AutoFight::TryCast(const ActorUseAbilityCommand& command) {
    const Actor* const actor = m_player.FindActor(command.ActorId);
    if (!actor || !actor->GetActorProperty() || !actor->GetActorProperty()->IsEPFull()) return false;
    const auto order = std::make_shared<ActorUseAbilityCommand>(command);
    if (HasFlag(command.UseFlag, AbilityUseFlag::ToUnit)) {
        const Actor* target = m_player.FindActor(command.TargetId);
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
// A chapter has one record for all its stages: on the ground of another one the nearest cell will do.
Int2 AutoFight::CellFor(const ActorPutOnCommand& command) const {
    const ZoneManager& zones = *m_player.GetZoneManager();
    const Int2 wanted{command.x, command.y};
    if (m_recorder->LevelId == m_player.GetPVESettings()->DuplicateId) return wanted;
    Int2 best{-1, -1};
    int nearest = INT_MAX;
    for (int y = 0; y < zones.numberOfColumns; ++y) {
        for (int x = 0; x < zones.numberOfRows; ++x) {
            const int distance = (x - wanted.x) * (x - wanted.x) + (y - wanted.y) * (y - wanted.y);
            if (distance >= nearest || zones.Fits({x, y}, ONE_CELL, command.AreaType) != FitStatus::Fits) continue;
            nearest = distance;
            best = {x, y};
        }
    }
    return best;
}
bool AutoFight::TryPutOn(const ActorPutOnCommand& command) {
    ZoneManager* const zones = m_player.GetZoneManager();
    if (!zones || !m_player.IsPutable()) return false;
    const Int2 cell = CellFor(command);
    // Who stands there may leave later than he did, or have come later.
    if (!zones->IsValidZone(cell) || zones->UnitAt(cell).IsOccupied) return false;
    Actor* actor = m_player.FindActor(command.ActorId);
    const auto prop = actor ? m_props.end() : m_props.find(command.ActorId);
    if (prop != m_props.end()) {
        // One that waits would stay behind when somebody takes over.
        if (m_player.TotalCost() < static_cast<float>(CostOf(*prop->second))) return false;
        actor = MakeProp(*m_props.extract(prop).mapped());
        if (!actor) return true;  // nothing to wait for
    }
    if (!actor || actor->IsActorDied()) return false;
    if (!m_player.PutOn(actor, cell, command.AreaType)) return false;
    actor->SetPosition(zones->ZoneToWorld(cell));
    actor->SyncPosition();
    return true;
}

}  // namespace VelmorGames
