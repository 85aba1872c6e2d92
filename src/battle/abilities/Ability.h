/*
 * Declares the base class of skills, whose virtual methods let a derived class replace single
 * steps. A driver asks CanBeUsed, calls PreUseAbility, then UseAbility and, as long as the result
 * says so, ContinueAbility, and ends with PostUseAbility; BreakAbility is for a use cut short.
 * Events of the unit and its group arrive through the On... hooks, some of which are empty while
 * others run the level's configured actions through ExecuteAction. All of these share the bound
 * unit, the level's record, the options and the cooldown, so binding and setting a level come
 * before any use.
 */
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "battle/BattleTypes.h"
#include "battle/abilities/AbilityData.h"
#include "battle/abilities/AbilityUseRange.h"
#include "battle/actors/Actor.h"
#include "battle/actors/OptionMap.h"
#include "framework/util/ClassRegistry.h"
#include "tables/skills.h"

namespace VelmorGames {

class Effect;

// One skill of one unit: its attack, its active skill, a passive or a relic's. The skill table says which class it
// is. Behaviour nodes drive a use through its phases; all else reaches it through the unit's ActorAbility, which
// owns it.
class Ability : public platform::Trackable, public IUtilityAbility {
    VELMOR_CLASS(Ability);

    enum class UseResult { Fail = -1, Success = 0, Continue = 1, ContinueTrack = 2 };
    using Action = Template::SkillLevelTemplate::Action;

    // Above 0 because IsCoolingdown tests for a positive rest: with 0, a cooldown would be over as
    // soon as it began.
    static constexpr int MIN_COOLDOWN_TIME = 1;  // ms

    Ability(uint32_t uid, const Template::SkillTemplate& skill);
    ~Ability() override = default;

    // --- What it is
    uint32_t GetUniqueId() const { return m_uid; }
    uint32_t GetConfigId() const override { return static_cast<uint32_t>(m_template->Id); }
    const Template::SkillTemplate* GetConfig() const { return m_template; }
    const Template::SkillLevelTemplate* GetSkillLevelTemplate() const { return m_levelTemplate; }
    int GetNameTextId() const override { return m_template->NameText; }
    // -1 until a level with a record has been set; GetLastTime gives 0 in the same case.
    int GetDescriptionTextId() const { return m_levelTemplate ? m_levelTemplate->DescriptionText : -1; }
    std::string_view GetIconPath() const { return m_template->Icon; }
    int GetUseMode() const { return m_template->Launch; }
    int GetEnergyRecover() const { return m_template->EnergyRecover; }
    int GetLastTime() const { return m_levelTemplate ? m_levelTemplate->LastTime : 0; }
    // This and the next two cast the table's numbers without a check, so the enumerators must keep
    // the values that the table uses.
    AbilityUseFlag UseFlag() const { return static_cast<AbilityUseFlag>(m_template->UseFlag); }
    AbilityUseTarget UseTarget() const { return static_cast<AbilityUseTarget>(m_template->UseTarget); }
    ActorLayer UseLayer() const { return static_cast<ActorLayer>(m_template->UseFilter); }
    // The answer doesn't come from the table: a passive class has to override this.
    bool IsPassive() const override { return false; }
    // Null until BindData is called.
    const AbilityData* GetData() const { return m_data; }
    Actor* GetMaster() const { return m_master; }

    bool Init();
    int GetLevel() const { return m_level; }
    void SetLevel(int level);
    AbilityIndex GetIndex() const { return m_index; }
    void SetIndex(AbilityIndex index) { m_index = index; }
    bool IsCoolingdown() const { return m_cooldownRest > 0; }
    // One more target for each use, whatever the number.
    void AddUseCount(int useCount);
    void ResetUseCount();
    int GetUseCount() const { return m_useCount; }
    void GainEP(int num);

    // --- Options of the skill table
    void AddOptions(std::string_view options) { m_optionsDic.Add(options); }
    int GetOptionInt(std::string_view key, int def = 0) const;
    // Signed in spite of its name: an option of -3 comes back as -3.
    int GetOptionUInt(std::string_view key, int def = 0) const { return GetOptionInt(key, def); }
    float GetOptionFloat(std::string_view key, float def = 0) const;
    bool GetOptionBool(std::string_view key, bool def = false) const;
    std::string_view GetOptionString(std::string_view key, std::string_view def = {}) const;
    std::string_view GetOptionSubString(std::string_view key, int index, std::string_view def = {}) const;
    int GetOptionSubInt(std::string_view key, int index, int def = 0) const;
    float GetOptionSubFloat(std::string_view key, int index, float def = 0) const;
    // Every typed setter below ends here. Values are kept as text, and the getters parse them
    // again on each call.
    void SetOptionString(std::string_view key, std::string value) { m_optionsDic.Set(key, std::move(value)); }
    void SetOptionInt(std::string_view key, int value) { SetOptionString(key, std::to_string(value)); }
    void SetOptionUInt(std::string_view key, int value) { SetOptionInt(key, value); }
    // Writes one of the spellings that GetOptionBool takes for true.
    void SetOptionBool(std::string_view key, bool value) { SetOptionString(key, value ? "True" : "False"); }
    void SetOptionFloat(std::string_view key, float value) { SetOptionString(key, Format("{0}", value)); }

    // --- Configured actions: all of the present level for this moment
    virtual void ExecuteAction(TriggerTime time, Actor* target);
    // The event isn't const, so an action can change what the sender of the event goes on to read.
    virtual void ExecuteAction(TriggerTime time, ActorEventBase& event);
    virtual void ExecuteAction(const Action& action, Actor* target);
    virtual void ExecuteAction(const Action& action, ActorEventBase& event);
    // Here and in DoActionCalculateDodge the parameters are the caller's own object; changes feed
    // into its calculation.
    virtual void DoActionCalculateModify(Actor* target, HurtCalculateParam& param, std::span<const int> args);
    virtual void DoActionCalculateDodge(Actor* caster, HurtCalculateParam& param, std::span<const int> args);
    virtual void DoActionAddEP(ActorEventBase& event, std::span<const int> args);
    virtual void DoActionAddEP(Actor* target, int count);
    // After an action took place.
    virtual void OnActionOnset(const Action& /*action*/, Actor* /*mainTarget*/) {}
    // Passes on to the version without arguments, while the one for a target above does nothing.
    // Overriding OnActionOnset() alone therefore catches only actions that an event set off.
    virtual void OnActionOnset(const Action& /*action*/, ActorEventBase& /*event*/) { OnActionOnset(); }
    virtual void OnActionOnset() {}
    virtual std::vector<Actor*> FindActionTargets(const Action& action, Actor* mainTarget);
    virtual std::vector<Actor*> FindActionTargets(const Action& action, ActorEventBase& event);
    virtual bool CheckProbability(float probability);
    // Both versions let everything through. A condition that must hold for target and event
    // actions alike needs both overridden.
    virtual bool CheckConditional(const Action& /*action*/, Actor* /*target*/) { return true; }
    virtual bool CheckConditional(const Action& /*action*/, ActorEventBase& /*event*/) { return true; }
    // 1 for an option of six parts or more, else 0.
    virtual float GetOptionParam(std::string_view key) const;

    // --- Life
    virtual void Reset(uint32_t uid);
    // Clears the pre-use effect only; the unit, level and cooldown are left alone.
    virtual void Shutdown() { m_effectPreUse = 0; }
    // The cooldown runs down only through this call. An override that leaves out the base version
    // or UpdateCooldown leaves the ability cooling down, and CanBeUsed goes on refusing a new use.
    virtual void OnUpdate(int time, int delta) { UpdateCooldown(time, delta); }
    virtual void OnMasterReset();
    virtual void OnMasterStart() {}
    virtual void OnMasterStop() {}
    virtual void OnMasterHurt(Actor* /*source*/, Damage& /*damage*/) {}
    virtual void OnMasterHeal(Actor* /*source*/, Heal& /*heal*/) {}
    virtual void OnMasterDie(Actor* /*killer*/) {}
    virtual void OnMasterRevive() {}
    virtual void OnMasterRecycle();
    virtual void OnMasterBind() {}
    // Reached from Unbind and also when the unit is recycled. An override should call this
    // version, or m_disposer isn't rearmed in either case.
    virtual void OnMasterUnbind() { m_disposer.Rearm(); }
    virtual void OnEnterCombat();
    virtual void OnLeaveCombat();
    // Hooks that call ExecuteAction are what makes the configured actions happen. An override
    // without the base call switches them off for that moment.
    virtual void OnActorEnterVision(Actor* target) { ExecuteAction(TriggerTime::OnEnterVision, target); }
    virtual void OnActorLeaveVision(Actor* target) { ExecuteAction(TriggerTime::OnLeaveVision, target); }
    virtual void OnGroupHurt(Actor* /*source*/) {}
    virtual void OnGroupHeal(Actor* /*source*/) {}
    virtual void OnGroupDie(Actor* /*dead*/) {}
    virtual void OnGroupRevive(Actor* /*reviver*/) {}
    virtual void OnGroupPutOn(Actor* actor) { ExecuteAction(TriggerTime::OnGroupPutOn, actor); }
    virtual void OnGroupPutOff(Actor* actor) { ExecuteAction(TriggerTime::OnGroupPutOff, actor); }
    virtual void OnActorPreBeHurt(ActorPreBeHurtEvent& event) {
        ExecuteAction(TriggerTime::OnActorPreBeHurt, event);
    }
    virtual void OnActorPostBeHurt(ActorPostBeHurtEvent& event) {
        ExecuteAction(TriggerTime::OnActorPostBeHurt, event);
    }

    // --- One use: pre-use, then hits as long as they say Continue, then post-use. `count` is the driver's own.
    virtual void PreUseAbility(int count);
    // Both versions with a target fall back on the plain one, so overriding PreUseAbility(int)
    // serves all three unless a class treats targets differently.
    virtual void PreUseAbility(const Vec3& /*target*/, int count) { PreUseAbility(count); }
    virtual void PreUseAbility(Actor* /*target*/, int count) { PreUseAbility(count); }
    // Unlike PreUseAbility, these three don't call each other: a class must override each form
    // that its driver uses. Overriding one also hides the others from calls through the derived
    // type, unless a using declaration brings them back.
    virtual UseResult UseAbility(int /*count*/) { return UseResult::Success; }
    virtual UseResult UseAbility(Actor* /*target*/, int /*count*/) { return UseResult::Success; }
    virtual UseResult UseAbility(const Vec3& /*target*/, int /*count*/) { return UseResult::Success; }
    // Success ends the use, so an ability with several hits must override this and return Continue
    // until the last one.
    virtual UseResult ContinueAbility(int /*time*/, int /*delta*/) { return UseResult::Success; }
    virtual void PostUseAbility();
    virtual void AbortAbility() {}
    virtual void BreakAbility(AbilityUseState state, BreakType breakType, int param);
    virtual bool CanUseInstant() const { return HasFlag(UseFlag(), AbilityUseFlag::Instant); }
    virtual bool CanBeUsed(AbilityStage stage) const;
    virtual bool CanBeBroken(AbilityUseState state, BreakType breakType, int param) const;
    virtual void Bind(Actor* master);
    virtual void Unbind();
    // Keeps the pointer only, so the data must outlive the binding. With null the three phase
    // times are 0 and PlayEffectAndSound does nothing.
    virtual void BindData(const AbilityData* data) { m_data = data; }
    virtual HurtCalculateParam GetHurtCalculateParam();
    virtual HealCalculateParam GetHealCalculateParam();
    virtual int GetPreUseTime() const;  // ms
    virtual int GetUsingTime() const;
    virtual int GetPostUseTime() const;
    virtual float GetCastDistance() const { return 1.5f; }
    virtual float GetBulletSpeed() const;
    virtual bool IsEnoughEP() const;

    // --- Whom it can reach. Null or empty when there is nobody.
    virtual bool HasTarget(bool league);
    virtual bool IsAbilityReady() const { return true; }
    virtual Vec3 GetUsePosition(const Actor* target) const;
    virtual bool InUseRange(const Vec3& target) const;
    virtual bool InUseRange(const Actor* target, bool buffer = false) const;
    // True with a point that the unit turns to when a use begins without a target.
    virtual bool TryGetFacePosition(Vec3& position) const;
    virtual void StartCooldown();
    // StartCooldown asks this method, so an override changes the real cooldown too; results below
    // MIN_COOLDOWN_TIME are raised to it.
    virtual int GetCooldownTime() const;
    virtual void UpdateCooldown(int time, int delta);
    virtual Actor* FindBestTarget();
    virtual std::vector<Actor*> FindTarget();
    virtual bool FindFilter(Int2 center, const Actor& target) const;
    virtual bool FindCustomFilter(const Actor& /*target*/) const { return true; }
    virtual float CalculateScore(const Actor& target) const;
    // An override must call the base version, which fetches the new level's record and use count.
    // Without it, damage rate and description stay those of the former level.
    virtual void OnLevelChanged(int oldLevel, int newLevel);
    virtual void PlayEffectAndSound(PlayTime playTime, Actor* master, Actor* target);

    const AbilityUseRange& GetUseRange() const;
    // The table's range even while SetUseRange has put another in its place.
    int GetUseRangeId() const { return m_template->UseRange; }
    void SetUseRange(int id);
    void ResetUseRange() { m_customRange = -1; }

    using Filter = std::function<bool(Int2 center, const Actor& target)>;
    // The argument is ignored: the search is the same as without it.
    std::vector<Actor*> FindTarget(Actor* /*target*/) { return FindTarget(); }
    // The best `count` of those in these cells; all of them, as they are found, when there are no more than that.
    std::vector<Actor*> FindTarget(const std::vector<Int2>& slots);
    std::vector<Actor*> FindTarget(const std::vector<Int2>& slots, int count, const Filter& filter);
    std::vector<Actor*> FindTarget(Int2 center, const std::vector<Int2>& slots, int count,
                                   const Filter& filter);
    std::vector<Actor*> FindAllTarget();
    std::vector<Actor*> FindAllTarget(const std::vector<Int2>& slots, const Filter& filter);
    std::vector<Actor*> FindAllTarget(Int2 center, const std::vector<Int2>& slots, const Filter& filter,
                                      bool findInvisibale = false);
    std::vector<Actor*> FindAllFriends(bool inCombat, bool includeSelf) const;
    Actor* FindActorById(uint64_t id) const;
    static bool CheckTarget(const Actor* source, const Actor* target, bool league);
    // As the virtual one, to be handed on.
    Filter UsualFilter() const;

    // This and the next two give null while the ability is unbound, so callers have to check.
    ActorManager* GetActorManager() const { return m_master ? m_master->GetActorManager() : nullptr; }
    ZoneManager* GetZoneManager() const { return m_master ? m_master->GetZoneManager() : nullptr; }
    URandom* GetRandom() const { return m_master ? m_master->GetRandom() : nullptr; }
    platform::Disposer& Disposer() { return m_disposer; }

protected:
    // Says once in the log that there is no such range.
    void CheckRangeId(int id) const;
    uint32_t AppendEffect(const EffectReference& reference, Actor* target);
    Effect* AppendEffect(const EffectReference& reference, const Vec3& position, const Vec3& rotation);

    void DoActionAppendProperty(Actor* target, PropertyType type, int additionType, int value, int limit);
    void DoActionAppendStatus(Actor* target, int buffId, int duration, int param1, int param2);
    void DoActionRemoveStatus(Actor* target, int buffId, int mainType, int subType, int count);
    void DoActionDamageAmplify(Actor* target, Damage& input, int value, bool stackable);
    void DoActionDamageReduction(Actor* target, Damage& input, int value, bool stackable);
    void DoActionDamageLimit(Damage&, Actor*, std::span<const int>) {}
    void DoActionIgnoreArmor(HurtCalculateParam& param, int value);
    void DoActionHealAmplify(Actor* target, Heal& input, std::span<const int> args);
    void DoActionReflect(Actor* source, const Damage& input, std::span<const int> args);
    void DoActionHeal(Actor* target, std::span<const int> args);
    void DoChangeCost(Actor* target, int cost);
    void DoActionCustom(Actor* target, int skillId, std::span<const int> args);
    template <class... Args>
    void Trace(const IUtilityActor* target, std::string_view title, std::string_view format,
               const Args&... args) {
        // The log switch is tested before any text is built, but the arguments themselves are
        // worked out by the caller either way. Costly ones are better kept out of frequent calls.
        Utility::Log(m_logger, m_master, target, this, title, format, args...);
    }

    OptionMap m_optionsDic;
    const DebugLogger m_logger{"Ability"};
    platform::Disposer m_disposer;
    uint32_t m_uid;
    // Not owned. Set from Bind to Unbind, and kept while the unit is recycled.
    Actor* m_master = nullptr;
    // Taken from a reference in the constructor and used without null checks.
    const Template::SkillTemplate* m_template;
    // Null until SetLevel finds a record; readers fall back on neutral values such as a use count
    // or intensity of 1.
    const Template::SkillLevelTemplate* m_levelTemplate = nullptr;
    const AbilityData* m_data = nullptr;
    int m_level = 0;  // 0: not learned
    AbilityIndex m_index = AbilityIndex::Unknown;
    // Id of the effect that PreUseAbility puts on the unit; 0 for none.
    int m_effectPreUse = 0;
    int m_cooldownRest = 0;  // ms
    // Full length of the latest cooldown, while m_cooldownRest runs down: after 50 ms of a 750 ms
    // cooldown the rest is 700 and this is still 750.
    int m_cooldownTime = 0;
    // -1 while no other range is set.
    int m_customRange = -1;
    int m_useCount = 1;  // targets of one use
};

// All classes that the skill table names. Filled by RegisterBattle.
ClassRegistry<Ability, uint32_t, const Template::SkillTemplate&>& AbilityClasses();

}  // namespace VelmorGames
