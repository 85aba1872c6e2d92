#include "battle/flow/AutoFight.h"

#include "battle/flow/BattleData.h"
#include "battle/flow/PVEPlayer.h"
#include "battle/level/Barrier.h"
#include "battle/level/Trap.h"
#include "config/ConfigManager.h"

namespace VelmorGames {

namespace {
constexpr int STRIKES_AREA = 4;  // a trap's attack type
}

std::unique_ptr<AutoFight> AutoFight::Create(PVEPlayer& player, const std::vector<uint8_t>& report) {
    try {
        std::unique_ptr<BattleReport> record = BattleReport::Decompress(report);
        if (record) return std::unique_ptr<AutoFight>(new AutoFight(player, std::move(record)));
    } catch (const Codec::CodecError& error) {
        player.m_logger.WarningFormat("The recorded fight can't be read: {0}", error.what());
    }
    return nullptr;
}
AutoFight::AutoFight(PVEPlayer& player, std::unique_ptr<BattleReport> record)
    : m_player(player), m_recorder(std::move(record)) {}

void AutoFight::Decide(int delta) {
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
        SpawnProp(*(*spawn)->ActorData);
    } else if (const auto* command = std::get_if<ActorCommandPtr>(&entity)) {
        if (!TryExecute(*command)) {
            m_retryCommands.push_back(*command);
            return false;
        }
    }
    return true;
}

void AutoFight::SpawnProp(const ActorData& actor) {
    if (actor.ActorType == ActorType::Barrier) {
        m_player.SpawnBarrier(actor.ConfigId, actor.ActorId);
        return;
    }
    if (actor.ActorType != ActorType::Ammo || actor.ConfigId != ActorManager::ACTOR_CFGID_TRAP) return;
    const PVESettings* const settings = m_player.GetPVESettings();
    const auto* record = settings->TrapId >= 1 ? ConfigManager::Instance().FindTrapTemplate(settings->TrapId) : nullptr;
    if (settings->TrapId >= 1 && !record) return;
    Trap* const trap = m_player.SpawnTrap(actor.ConfigId, actor.ActorId);
    if (!trap) return;
    trap->GetActorProperty()->ActiveCost = settings->TrapCost;
    if (record) trap->SetParam(nullptr, *TrapParam::Of(*record));
    trap->Start();
}

bool AutoFight::TryExecute(const ActorCommandPtr& command) {
    if (const auto* putOn = dynamic_cast<const ActorPutOnCommand*>(command.get())) return TryPutOn(*putOn);
    if (dynamic_cast<const ActorUseAbilityCommand*>(command.get())) {
        const Actor* const actor = m_player.FindActor(command->ActorId);
        if (!actor || !actor->GetActorProperty() || !actor->GetActorProperty()->IsEPFull()) return false;
    }
    m_player.OnRecvCmd(command);
    return true;
}
bool AutoFight::TryPutOn(const ActorPutOnCommand& command) {
    Actor* const actor = m_player.FindActor(command.ActorId);
    ZoneManager* const zones = m_player.GetZoneManager();
    const Int2 cell{command.x, command.y};
    if (!actor || actor->IsActorDied() || !zones || !zones->IsValidZone(cell)) return false;
    actor->SetPosition(zones->ZoneToWorld(cell));
    actor->SyncPosition();
    return m_player.PutOn(actor, cell, command.AreaType);
}

}  // namespace VelmorGames
