/*
 * Gives skills their common behaviour: options read from text, numbers that depend on the level,
 * the cooldown, the start and end of a use, and its effects and sounds. Init loads the options,
 * SetLevel fetches the level's record, and Bind ties the ability to its unit; only then does
 * CanBeUsed let a use begin. PreUseAbility starts the cooldown, which UpdateCooldown runs down.
 * Methods cope with a missing unit, level record or AbilityData by doing nothing or returning a
 * neutral value.
 */
#include "battle/abilities/Ability.h"

#include <algorithm>

#include "battle/BattleNumbers.h"
#include "battle/actors/ActorAppearance.h"
#include "battle/actors/ActorManager.h"
#include "battle/actors/BattleAssets.h"
#include "battle/actors/Effect.h"
#include "battle/behaviours/Hero.h"
#include "config/ConfigManager.h"
#include "framework/util/URandom.h"

namespace VelmorGames {

namespace {
constexpr int MAGIC_SKILL = 2;  // of the skill table's DamageType

// Cuts off fractions of a millisecond: 1.2345 s gives 1234.
int ToMs(float seconds) {
    return static_cast<int>(seconds * 1000);
}
}  // namespace

ClassRegistry<Ability, uint32_t, const Template::SkillTemplate&>& AbilityClasses() {
    // Built on the first call, so registration doesn't depend on the order in which static objects
    // are set up.
    static ClassRegistry<Ability, uint32_t, const Template::SkillTemplate&> s_classes("ability");
    return s_classes;
}

// Keeps the address of the record, not a copy: the record must outlive the ability. The options
// stay empty until Init.
Ability::Ability(uint32_t uid, const Template::SkillTemplate& skill) : m_uid(uid), m_template(&skill) {}

bool Ability::Init() {
    // Reset is virtual, and a call from the constructor would not reach a derived class's version.
    // Hence this separate step after construction.
    Reset(m_uid);
    return true;
}
void Ability::Reset(uint32_t /*uid*/) {
    // Drops options that were set at run time as well. Level, cooldown and use count stay as they
    // are.
    m_optionsDic.Clear();
    AddOptions(m_template->Options);
}

void Ability::SetLevel(int level) {
    const int old = std::exchange(m_level, level);
    // The new level is stored first, so GetLevel already gives it inside OnLevelChanged. Setting
    // the same level again fetches nothing.
    if (old != level) OnLevelChanged(old, level);
}
void Ability::OnLevelChanged(int /*oldLevel*/, int newLevel) {
    const auto* record = ConfigManager::Instance().FindSkillLevelTemplate(m_template->Id, newLevel);
    // Without a record for the level, the former record and use count stay in force.
    if (!record) {
        m_logger.ErrorFormat("找不到技能等级配置: 技能ID = {0}, 等级 = {1}", m_template->Id, newLevel);
        return;
    }
    m_levelTemplate = record;
    // Overwrites what AddUseCount has added.
    m_useCount = record->UseCount;
}
void Ability::AddUseCount(int /*useCount*/) {
    ++m_useCount;
}
void Ability::ResetUseCount() {
    m_useCount = m_levelTemplate ? m_levelTemplate->UseCount : 1;
}
void Ability::GainEP(int num) {
    ActorProperty* const numbers = m_master ? m_master->GetActorProperty() : nullptr;
    // Takes whole points and passes on thousandths: 5 becomes 5000.
    if (numbers && numbers->IsGainable()) numbers->GainEP(static_cast<float>(num) * 1000);
}

// --- Options

int Ability::GetOptionInt(std::string_view key, int def) const {
    const std::string* const value = m_optionsDic.Find(key);
    return value ? OptionMap::ToInt(*value, def) : def;
}
float Ability::GetOptionFloat(std::string_view key, float def) const {
    const std::string* const value = m_optionsDic.Find(key);
    return value ? OptionMap::ToFloat(*value, def) : def;
}
bool Ability::GetOptionBool(std::string_view key, bool def) const {
    const std::string* const value = m_optionsDic.Find(key);
    // The default counts only for an absent key. A key that is present with other text, such as
    // "yes" or "TRUE", gives false even if the default is true.
    return value ? *value == "True" || *value == "true" || *value == "1" : def;
}
std::string_view Ability::GetOptionString(std::string_view key, std::string_view def) const {
    const std::string* const value = m_optionsDic.Find(key);
    // The view points into the stored option, so it must not be kept beyond a change to the
    // options, such as Reset.
    return value ? std::string_view(*value) : def;
}
std::string_view Ability::GetOptionSubString(std::string_view key, int index, std::string_view def) const {
    // A negative index is caught before the cast, which would turn -1 into the largest size_t.
    return index < 0 ? def : m_optionsDic.Part(key, static_cast<size_t>(index), def);
}
int Ability::GetOptionSubInt(std::string_view key, int index, int def) const {
    return OptionMap::ToInt(GetOptionSubString(key, index), def);
}
float Ability::GetOptionSubFloat(std::string_view key, int index, float def) const {
    return OptionMap::ToFloat(GetOptionSubString(key, index), def);
}
float Ability::GetOptionParam(std::string_view key) const {
    return m_optionsDic.PartCount(key) >= 6 ? 1 : 0;
}

// --- Life

void Ability::Bind(Actor* master) {
    CheckRangeId(m_template->UseRange);
    // Set before the hook, so that OnMasterBind can already reach the unit. Unbind goes the other
    // way round for the same reason.
    m_master = master;
    OnMasterBind();
}
void Ability::Unbind() {
    OnMasterUnbind();
    m_master = nullptr;
}
void Ability::OnMasterReset() {
    if (m_master) OnMasterBind();
}
void Ability::OnMasterRecycle() {
    // Runs the unbinding hook but keeps m_master, which lets a later OnMasterReset bind to the
    // same unit again.
    if (m_master) OnMasterUnbind();
}
void Ability::OnEnterCombat() {
    ExecuteAction(TriggerTime::OnActorEnterCombat, m_master);
    if (m_levelTemplate && m_levelTemplate->DefaultEnergetic > 0) GainEP(m_levelTemplate->DefaultEnergetic);
}
void Ability::OnLeaveCombat() {
    ExecuteAction(TriggerTime::OnActorLeaveCombat, m_master);
}

// --- Uses

bool Ability::CanBeUsed(AbilityStage stage) const {
    if (!m_master || m_level == 0) return false;
    // The cooldown begins with the use itself, which may go on.
    if (IsCoolingdown()) return stage == AbilityStage::Process || stage == AbilityStage::Continue;
    // Full energy is asked for at the Operate stage alone.
    return stage != AbilityStage::Operate || IsEnoughEP();
}
bool Ability::CanBeBroken(AbilityUseState state, BreakType breakType, int /*param*/) const {
    const bool isUsing = state == AbilityUseState::PreUsing || state == AbilityUseState::Using ||
                         state == AbilityUseState::PostUsing;
    // Death breaks an ability in any state, another ability only during the three phases of a use;
    // other causes are refused.
    return breakType == BreakType::Death || (breakType == BreakType::Ability && isUsing);
}
void Ability::PreUseAbility(int /*count*/) {
    if (m_effectPreUse > 0 && m_master) m_master->AppendEffect(m_effectPreUse);
    // Comes before the actions, so they already find the ability cooling down.
    StartCooldown();
    ExecuteAction(TriggerTime::OnPreUseAbility, m_master);
}
void Ability::PostUseAbility() {
    ExecuteAction(TriggerTime::OnPostUseAbility, m_master);
}
void Ability::BreakAbility(AbilityUseState /*state*/, BreakType /*breakType*/, int /*param*/) {
    if (m_master && m_master->GetActorAppearance()) {
        m_master->GetActorAppearance()->PlayAnimation(AnimationType::Idle01);
    }
}

int Ability::GetPreUseTime() const {
    return m_data ? ToMs(m_data->prepareTime) : 0;
}
int Ability::GetUsingTime() const {
    return m_data ? ToMs(m_data->usingTime) : 0;
}
int Ability::GetPostUseTime() const {
    if (!m_data) return 0;
    // With a postTime of 0.5 s and 800 ms of cooldown left, a hero gets 800 and any other unit
    // 500.
    const int time = ToMs(m_data->postTime);
    // A hero waits for its cooldown there.
    return dynamic_cast<const Hero*>(m_master) ? std::max(time, m_cooldownRest) : time;
}
float Ability::GetBulletSpeed() const {
    // A positive speed in the skill table wins over the one in AbilityData.
    if (m_template->BulletSpeed > 0) return static_cast<float>(m_template->BulletSpeed);
    return m_data ? m_data->bulletSpeed : 0;
}
bool Ability::IsEnoughEP() const {
    return m_master && m_master->GetActorProperty() && m_master->GetActorProperty()->IsEPFull();
}

int Ability::GetCooldownTime() const {
    if (!m_master) return 0;
    const ActorProperty* const numbers = m_master->GetActorProperty();
    if (!numbers) return 1000;
    const int interval = numbers->GetFinalProperty(PropertyType::AttackInterval);
    const int speed = numbers->GetFinalProperty(PropertyType::AttackSpeed);
    if (interval < 1) return 0;
    // Avoids a division by zero and a negative cooldown.
    if (speed <= 0) return interval;
    // Speed is in thousandths: an interval of 1500 stays 1500 at speed 1000, becomes 750 at 2000
    // and 3000 at 500.
    return static_cast<int>(static_cast<float>(interval) / (static_cast<float>(speed) * 0.001f));
}
void Ability::StartCooldown() {
    if (m_master) m_cooldownRest = m_cooldownTime = std::max(GetCooldownTime(), MIN_COOLDOWN_TIME);
}
void Ability::UpdateCooldown(int /*time*/, int delta) {
    // Stops at 0 and carries nothing over: 30 ms left and a step of 50 give 0, not -20.
    if (m_cooldownRest > 0) m_cooldownRest = std::max(0, m_cooldownRest - delta);
}

HurtCalculateParam Ability::GetHurtCalculateParam() {
    HurtCalculateParam param;
    if (!m_master) return param;
    param.CasterId = m_master->GetActorId();
    if (m_master->GetActorProperty()) param.CopyFromProperty(*m_master->GetActorProperty());
    param.SkillId = m_template->Id;
    param.CasterElemental = m_master->GetActorTemplate()->Elemental;
    param.Intensity = m_levelTemplate ? static_cast<float>(m_levelTemplate->DamageRate) * SHARE : 1;
    // Any other number in the table counts as physical.
    param.DamageType = m_template->DamageType == MAGIC_SKILL ? DamageType::Magic : DamageType::Physical;
    // Called last, once the fields above are filled in.
    m_master->PreCalculate(nullptr, param);
    return param;
}
HealCalculateParam Ability::GetHealCalculateParam() {
    HealCalculateParam param;
    if (!m_master) return param;
    param.CasterId = m_master->GetActorId();
    if (m_master->GetActorProperty()) param.CopyFromProperty(*m_master->GetActorProperty());
    param.Prompt = m_template->DamageNum == 1;
    param.SkillIntensity = m_levelTemplate ? static_cast<float>(m_levelTemplate->DamageRate) * SHARE : 1;
    return param;
}

// --- Seen and heard

uint32_t Ability::AppendEffect(const EffectReference& reference, Actor* target) {
    return target ? target->AppendEffect(reference.effectId, reference.positionOnNode) : 0;
}
Effect* Ability::AppendEffect(const EffectReference& reference, const Vec3& position, const Vec3& rotation) {
    EffectManager* const effects = m_master ? m_master->GetEffectManager() : nullptr;
    return effects ? effects->AppendEffect(position, rotation, reference.effectId) : nullptr;
}
void Ability::PlayEffectAndSound(PlayTime playTime, Actor* master, Actor* target) {
    if (!m_data) return;
    for (const EffectReference& reference : m_data->graphicReferences) {
        if (reference.playTime != playTime) continue;
        const bool isAtMaster =
            reference.bindTarget == BindTarget::Master || reference.bindTarget == BindTarget::MasterPosition;
        Actor* const actor = isAtMaster ? master : target;
        // A missing unit skips this effect only; the other effects and the sounds still play.
        if (!actor || reference.bindTarget == BindTarget::None) continue;
        if (reference.bindTarget == BindTarget::Master || reference.bindTarget == BindTarget::Target) {
            AppendEffect(reference, actor);
        } else {
            // The two position kinds take the place and rotation that the unit has at this moment,
            // instead of being appended to the unit.
            AppendEffect(reference, actor->GetPosition(), actor->GetRotation());
        }
    }
    // Sounds go through the bound unit, not the `master` argument, so an unbound ability makes
    // none.
    IBattleAssets* const assets = m_master ? m_master->GetAssets() : nullptr;
    if (!assets) return;
    for (const SoundReference& reference : m_data->soundReferences) {
        if (reference.playTime == playTime) assets->PlaySound(reference.databaseName, reference.soundName);
    }
}

}  // namespace VelmorGames
