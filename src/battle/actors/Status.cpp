/*
 * Runs timed buffs and debuffs on an actor, from the table record to the clean-up. StatusManager
 * creates the class that the record names, and ActorStatus owns the result, binds it to the actor,
 * prepares and starts it. Each update adds to its time until it stops itself. Stopping only marks
 * it: it stays in the list until SyncStatus sweeps it out, so a refresh can still bring it back.
 */
#include "battle/actors/Status.h"

#include <algorithm>

#include "battle/actors/Actor.h"
#include "battle/actors/ActorManager.h"
#include "battle/actors/StatusCatalogue.h"
#include "config/ConfigManager.h"

namespace VelmorGames {

Status::Status(const Template::BuffTemplate& buff, int uniqueId) : m_template(&buff), m_uniqueId(uniqueId) {}

bool Status::Initialize() {
    Reset(m_uniqueId);
    return true;
}
// Unbinds the master and takes the table's duration, so BindMaster and SetDuration have to come
// after it, as in AddStatus. The working state and the caster are left alone.
void Status::Reset(int uniqueId) {
    m_disposer.Rearm();
    UnbindMaster();
    m_uniqueId = uniqueId;
    m_lasted = m_delay = 0;
    m_duration = m_template->Duration;
    AddOptions(m_template->Options);
}
// Null keeps the earlier caster, so a refresh by nobody doesn't wipe it.
void Status::SetCaster(const Actor* caster) {
    if (caster) m_casterId = caster->GetActorId();
}
Actor* Status::FindCaster() const {
    const ActorManager* const manager = m_master ? m_master->GetActorManager() : nullptr;
    return manager ? manager->FindActor(m_casterId) : nullptr;
}
std::string_view Status::GetOptionString(std::string_view name, std::string_view defaultValue) const {
    const std::string* const value = m_optionsMap.Find(name);
    return value ? std::string_view(*value) : defaultValue;
}

void Status::Start() {
    if (!m_master) return;
    m_lasted = 0;
    m_statusState = StatusState::Working;
    OnStart();
}
// A working one only gets its time back: a second OnStart would apply its changes twice. One that
// stopped but isn't swept yet works again and escapes the sweep.
void Status::Restart() {
    if (!m_master) return;
    m_lasted = 0;
    if (IsWorking()) return;
    m_statusState = StatusState::Working;
    OnStart();
}
void Status::Stop() {
    if (!IsWorking()) return;
    // Set before OnStop, so a Stop called from there returns at once.
    m_statusState = StatusState::Recycling;
    m_disposer.Rearm();  // its listeners go now: a refresh makes new ones
    OnStop();
}
void Status::OnUpdate(int /*time*/, int delta) {
    if (!IsWorking()) return;
    m_lasted += delta;
    // With 100 ms and frames of 40 it ends in the third, at 120. A duration of 0 or less ends with
    // the first update.
    if (m_lasted >= m_duration) Stop();
}
void Status::OnRecycle() {
    m_statusState = StatusState::Pending;
    m_disposer.Dispose();
}
void Status::StartEffect() {
    if (m_master && m_template->EffectId > 0) m_master->AppendEffect(m_template->EffectId);
}
void Status::StopEffect() {
    if (m_master && m_template->EffectId > 0) m_master->StopEffectByConfigId(m_template->EffectId);
}

ClassRegistry<Status, const Template::BuffTemplate&, int>& StatusClasses() {
    static ClassRegistry<Status, const Template::BuffTemplate&, int> s_classes("status");
    return s_classes;
}

// Counts from BEGIN + 1 to END - 1 and then starts over: after 0x0EEEEEED comes 0x0E000001.
int StatusManager::AssignUniqueId() {
    m_nUniqueIdAdd = m_nUniqueIdAdd + 1 < STATUS_ID_END ? m_nUniqueIdAdd + 1 : STATUS_ID_BEGIN + 1;
    return m_nUniqueIdAdd;
}
const Template::BuffTemplate* StatusManager::FindConfig(int cid) {
    return ConfigManager::Instance().FindBuffTemplate(cid);
}
std::unique_ptr<Status> StatusManager::SpawnStatus(int configId) {
    std::unique_ptr<Status> status = CreateStatus(configId, AssignUniqueId());
    if (!status) return nullptr;
    status->Initialize();
    // Comes after Initialize, so m_statusMgr is still null while that runs.
    status->SetStatusManager(this);
    return status;
}
std::unique_ptr<Status> StatusManager::CreateStatus(int configId, int uniqueId) {
    const Template::BuffTemplate* const record = FindConfig(configId);
    if (!record) {
        m_logger.ErrorFormat("Create status failed, invalid status spawnerId[{0}]", configId);
        return nullptr;
    }
    return StatusClasses().Create(record->Script, *record, uniqueId);
}

std::unique_ptr<Status> ActorStatus::SpawnStatus(int cid) const {
    StatusManager* const statuses = GetActorManager() ? GetActorManager()->GetStatusManager() : nullptr;
    return statuses ? statuses->SpawnStatus(cid) : nullptr;
}
void ActorStatus::Prepare(Status& status, Actor* caster, int duration, int delay,
                          std::span<const int> param) const {
    status.SetCaster(caster);
    // With 0 the status keeps the duration it has, which for a new one is the table's.
    if (duration > 0) status.SetDuration(duration);
    status.SetDelay(delay);
    if (!param.empty()) status.SetParams(param);
}

// A refresh doesn't ask PreAddStatus; a new one is asked about while still unbound, so a refusal
// leaves nothing to undo. It enters the list before Start, so that OnStart already finds it there.
Status* ActorStatus::AddStatus(int id, Actor* caster, int duration, int delay, bool ignoreImmuno,
                               std::span<const int> param) {
    Status* const present = GetStatus(id);
    if (present && !present->IsStackable()) {
        Prepare(*present, caster, duration, delay, param);
        present->Restart();
        return present;
    }
    std::unique_ptr<Status> added = SpawnStatus(id);
    if (!added || (!ignoreImmuno && !m_master->PreAddStatus(added.get(), caster))) return nullptr;
    added->BindMaster(m_master);
    Prepare(*added, caster, duration, delay, param);
    Status* const status = added.get();
    m_statusList.push_back(std::move(added));
    status->Start();
    return status;
}
// Needs a caster, and checks neither immunity nor whether the same status is already on.
Status* ActorStatus::AddStatusToDelay(int id, Actor* caster, int duration, int delay,
                                      std::span<const int> param) {
    std::unique_ptr<Status> added = caster ? SpawnStatus(id) : nullptr;
    if (!added) return nullptr;
    added->BindMaster(m_master);
    Prepare(*added, caster, duration, delay, param);
    return m_delayList.emplace_back(std::move(added)).get();
}

void ActorStatus::OnUpdate(int time, int delta) {
    if (!m_delayList.empty()) {
        // Taken out first: whatever a Start delays anew waits for the next frame. Those started
        // here still get this frame's delta below.
        std::vector<std::unique_ptr<Status>> due = std::move(m_delayList);
        m_delayList.clear();
        for (auto& waiting : due) {
            Status* const status = waiting.get();
            m_statusList.push_back(std::move(waiting));
            status->Start();
        }
    }
    SyncStatus(time, delta);
}
void ActorStatus::SyncStatus(int time, int delta) {
    // A status may add others, or end them, while it works.
    for (size_t i = 0; i < m_statusList.size(); ++i)
        m_statusList[i]->OnUpdate(time, delta);
    // Each is taken out of the list before it is unbound and recycled, so nothing called from
    // there finds it any more.
    for (size_t i = 0; i < m_statusList.size();) {
        if (!m_statusList[i]->IsRecycled()) {
            ++i;
            continue;
        }
        const std::unique_ptr<Status> ended = std::move(m_statusList[i]);
        m_statusList.erase(m_statusList.begin() + static_cast<std::ptrdiff_t>(i));
        ended->UnbindMaster();
        ended->OnRecycle();
    }
}

bool ActorStatus::HasStatus(DebuffType type) const {
    return std::any_of(m_statusList.begin(), m_statusList.end(), [=](const std::unique_ptr<Status>& status) {
        return !status->IsRecycled() && status->GetMainType() != MainType::Buff &&
               status->GetSubType() == static_cast<int>(type);
    });
}
// Also finds one that stopped but isn't swept yet, unlike HasStatus by type; AddStatus needs that
// to revive it. Of several stacked ones it gives the oldest.
Status* ActorStatus::GetStatus(int cid) const {
    for (const auto& status : m_statusList) {
        if (status->GetConfigId() == cid) return status.get();
    }
    return nullptr;
}
bool ActorStatus::StopStatus(int uniqueId) {
    for (const auto& status : m_statusList) {
        if (status->GetUniqueId() != uniqueId) continue;
        status->Stop();
        return true;
    }
    return false;
}
bool ActorStatus::StopStatusByConfigId(int configId) {
    Status* const status = GetStatus(configId);
    if (status) status->Stop();
    return status != nullptr;
}
void ActorStatus::StopDamageOverTime() {
    for (size_t i = 0; i < m_statusList.size(); ++i) {
        if (auto* const dot = dynamic_cast<StatusDot*>(m_statusList[i].get())) dot->PutOut();
    }
}

void ActorStatus::OnMasterDied(Actor* killer) {
    for (size_t i = 0; i < m_statusList.size(); ++i) {
        if (m_statusList[i]->IsWorking()) m_statusList[i]->OnMasterDied(killer);
    }
}
void ActorStatus::OnMasterRevived() {
    for (size_t i = 0; i < m_statusList.size(); ++i) {
        if (m_statusList[i]->IsWorking()) m_statusList[i]->OnMasterRevived();
    }
}
// Drops everything without Stop, so OnStop doesn't run here; OnRecycle is the way that takes
// changes back. The lists are emptied first, so calls made meanwhile see none.
void ActorStatus::Reset() {
    ActorComponent::Reset();
    const auto statuses = std::move(m_statusList), delayed = std::move(m_delayList);
    m_statusList.clear();
    m_delayList.clear();
    for (const auto& status : statuses) {
        status->UnbindMaster();
        status->Shutdown();
    }
    for (const auto& status : delayed)
        status->Shutdown();
}
void ActorStatus::OnRecycle() {
    const auto statuses = std::move(m_statusList);
    m_statusList.clear();
    // These never started, so there is nothing to take back.
    m_delayList.clear();
    for (const auto& status : statuses) {
        status->Stop();  // while it is bound: what it changed is taken back
        status->UnbindMaster();
        status->OnRecycle();
    }
}

}  // namespace VelmorGames
