#pragma once

#include <memory>
#include <span>
#include <string_view>
#include <vector>

#include "battle/BattleTypes.h"
#include "battle/actors/ActorComponent.h"
#include "battle/actors/OptionMap.h"
#include "framework/kernel/SystemContext.h"
#include "framework/services/DebugLogger.h"
#include "framework/util/ClassRegistry.h"
#include "tables/skills.h"

namespace VelmorGames {

class StatusManager;

// A buff or debuff at work on one actor. The buff table says which class does the work; those override what they
// need and call the base. It stops once: what it changed is taken back then, and its listeners end with it.
class Status : public platform::Trackable {
    VELMOR_CLASS(Status);

    enum class StatusState { Pending = 0, Working = 1, Recycling = 2 };

    Status(const Template::BuffTemplate& buff, int uniqueId);
    ~Status() override = default;

    platform::Disposer& Disposer() { return m_disposer; }

    virtual bool Initialize();
    virtual void OnUpdate(int time, int delta);
    virtual void Shutdown() {}
    virtual void Reset(int uniqueId);
    virtual void BindMaster(Actor* master) { m_master = master; }
    virtual void UnbindMaster() { m_master = nullptr; }
    virtual void OnMasterDied(Actor* /*killer*/) { Stop(); }
    virtual void OnMasterRevived() {}
    virtual bool IsWorking() const { return m_statusState == StatusState::Working; }
    virtual bool IsRecycled() const { return m_statusState == StatusState::Recycling; }
    virtual void OnRecycle();
    virtual void SetCaster(const Actor* caster);
    // As the ability that adds it says; empty when nobody says anything.
    virtual void SetParams(std::span<const int> /*args*/) {}
    virtual void OnStart() { StartEffect(); }
    virtual void OnStop() { StopEffect(); }
    virtual void StartEffect();
    virtual void StopEffect();

    void Start();
    void Stop();
    // From now on for its whole time again; one that had stopped begins anew.
    void Restart();
    void SetDuration(int duration) {
        m_duration = duration;
        m_lasted = 0;
    }
    void SetDelay(int delay) { m_delay = delay; }
    void SetAbilityId(uint32_t id) { m_abilityId = id; }
    void SetAbilityLevel(int level) { m_abilityLevel = level; }
    int GetAbilityLevel() const { return m_abilityLevel; }
    uint32_t GetAbilityId() const { return m_abilityId; }
    int GetUniqueId() const { return m_uniqueId; }
    int GetConfigId() const { return m_template->Id; }
    std::string_view GetConfigName() const { return m_template->Name; }
    uint64_t GetCasterId() const { return m_casterId; }
    VelmorGames::MainType GetMainType() const {
        return static_cast<VelmorGames::MainType>(m_template->MainType);
    }
    int GetSubType() const { return m_template->SubType; }
    bool IsStackable() const { return m_template->StackTimes != 1; }
    Actor* GetMaster() const { return m_master; }
    void SetStatusManager(StatusManager* manager) { m_statusMgr = manager; }
    void AddOptions(std::string_view options) { m_optionsMap.Add(options); }
    void SetOptionString(std::string_view name, std::string value) {
        m_optionsMap.Set(name, std::move(value));
    }
    std::string_view GetOptionString(std::string_view name, std::string_view defaultValue) const;

protected:
    Actor* FindCaster() const;
    // Listens to an actor's bus while the status works.
    template <class E, class F>
    void Listen(Actor& actor, F handler);

    const DebugLogger m_logger{"Status"};
    StatusManager* m_statusMgr = nullptr;
    const Template::BuffTemplate* m_template;
    Actor* m_master = nullptr;
    int m_duration = -1, m_lasted = 0, m_delay = 0;  // ms
    OptionMap m_optionsMap;

private:
    int m_uniqueId;
    StatusState m_statusState = StatusState::Pending;
    uint64_t m_casterId = 0;
    uint32_t m_abilityId = 0;
    int m_abilityLevel = 1;
    platform::Disposer m_disposer;
};

// All classes that the buff table names. Filled by RegisterBattle.
ClassRegistry<Status, const Template::BuffTemplate&, int>& StatusClasses();

// Makes the statuses of one battle and numbers them. In the side's context under its class name.
class StatusManager {
    VELMOR_CLASS(StatusManager);
    virtual ~StatusManager() = default;

    static constexpr int STATUS_ID_BEGIN = 0x0E000000;  // neither of the two is ever given
    static constexpr int STATUS_ID_END = 0x0EEEEEEE;
    static constexpr int COMMON_STATUS_ID_STUN = 422015;
    static constexpr int COMMON_STATUS_ID_PROVOCATIVE = 422025;
    static constexpr int COMMON_STATUS_ID_CHANGE_ATTACK_MODE = 411020;
    static constexpr int COMMON_STATUS_ID_CHANGE_ATTACK_RANGE = 411021;

    int AssignUniqueId();
    // Null, with a line in the log, for an unknown one.
    std::unique_ptr<Status> SpawnStatus(int configId);
    std::unique_ptr<Status> CreateStatus(int configId, int uniqueId);
    static const Template::BuffTemplate* FindConfig(int cid);
    void Reset() { m_nUniqueIdAdd = STATUS_ID_BEGIN; }
    void Shutdown() { Reset(); }

private:
    const DebugLogger m_logger{"StatusManager"};
    int m_nUniqueIdAdd = STATUS_ID_BEGIN;
};

// The statuses at work on one actor, in the order in which they came.
class ActorStatus : public ActorComponent {
    VELMOR_CLASS(ActorStatus);
    using ActorComponent::ActorComponent;

    bool Init() override { return true; }
    void Shutdown() override { Reset(); }
    void Reset() override;
    void OnRecycle() override;
    void OnUpdate(int time, int delta) override;
    void OnMasterDied(Actor* killer) override;
    void OnMasterRevived() override;
    virtual bool StopStatus(int uniqueId);
    virtual bool StopStatusByConfigId(int configId);
    virtual void SyncStatus(int time, int delta);

    // One that doesn't stack is only refreshed. Null when there is no such status, or the actor is immune.
    // Times in ms; a duration of 0 takes the table's.
    Status* AddStatus(int id, Actor* caster, int duration = 0, int delay = 0, bool ignoreImmuno = false,
                      std::span<const int> param = {});
    // Begins with the next frame, whatever the actor has on.
    Status* AddStatusToDelay(int id, Actor* caster, int duration, int delay, std::span<const int> param);
    bool HasStatus(int cid) const { return GetStatus(cid) != nullptr; }
    bool HasStatus(DebuffType type) const;
    Status* GetStatus(int cid) const;
    // Every status there is; look again after anything that may add or end one.
    const std::vector<std::unique_ptr<Status>>& All() const { return m_statusList; }
    // Ends those that hurt over time.
    void StopDamageOverTime();

private:
    std::unique_ptr<Status> SpawnStatus(int cid) const;
    void Prepare(Status& status, Actor* caster, int duration, int delay, std::span<const int> param) const;

    std::vector<std::unique_ptr<Status>> m_statusList;
    std::vector<std::unique_ptr<Status>> m_delayList;
};

}  // namespace VelmorGames
