/*
 * Keeps a unit's numbers and works out hits and heals against them. Each number is a
 * CombatProperty, which recomputes its result from base, extras and factors on each change to
 * these, while ChangeHp moves only the result of health. Init reads the actor's template and fills
 * the bases through Reset; PostInit, level and quality then replace some of them. CalcDamage and
 * CalcHeal only return a value and leave health alone, so applying it with ChangeHp is a separate
 * step. Changes of health, energy, speed and combat state are passed on to the owning actor
 * through its OnProperty callbacks.
 */
#include "battle/actors/ActorProperty.h"

#include <cmath>

#include "battle/abilities/AbilitySkill.h"
#include "battle/actors/Actor.h"
#include "battle/actors/ActorManager.h"
#include "config/ConfigManager.h"
#include "framework/services/DebugLogger.h"
#include "framework/util/MathUtil.h"
#include "framework/util/URandom.h"
#include "platform/object/SceneObject.h"

namespace VelmorGames {

namespace {
const DebugLogger s_logger("ActorProperty");

// Energy is kept as a float but gained in whole thousandths, so this margin only absorbs float
// error: 19999 of 20000 is not yet full.
constexpr float FULL = 1e-7f;
constexpr float DEEPEST = -1e9f;  // of health, so that no hit leaves the range of a whole number
}  // namespace

// Drops every extra and factor along with the old base, so whoever still holds a modifier must not
// give it back afterwards. SetBaseValue keeps them.
void CombatProperty::Reset(int baseValue) {
    m_extra = m_finalExtra = 0;
    m_factor = m_finalFactor = 1;
    SetBaseValue(baseValue);
}
void CombatProperty::SetBaseValue(int value) {
    m_base = value;
    SetDirty();
}
void CombatProperty::ChangeBaseExtra(int delta) {
    m_extra += delta;
    SetDirty();
}
void CombatProperty::ChangeBaseFactor(float delta) {
    m_factor += delta;
    SetDirty();
}
void CombatProperty::ChangeFinalExtra(int delta) {
    m_finalExtra += delta;
    SetDirty();
}
void CombatProperty::ChangeFinalFactor(float delta) {
    m_finalFactor += delta;
    SetDirty();
}
// Recomputes at once; nothing is put off until the value is read. With base 100, factor 1.25,
// extra 10, final factor 0.5 and final extra 3: 125, then 135, then 67.5 lifted to 68, and 71 in
// the end. Anything that Change or SetFinalValue did to the result is lost here.
void CombatProperty::SetDirty() {
    // Factors count as 0 below that, but keep their sum: whoever took something away gives it back. They come in
    // ten-thousandths; what adding and taking away leaves beyond these would lift the result by one.
    const auto scaled = [](float factor, int value) {
        // A factor that has drifted to 1.0000001 becomes 1 again; otherwise a base of 100 could
        // come out as 101.
        const float exact = std::round(std::max(0.0f, factor) * 10000) / 10000;
        return MathUtil::CeilToInt(exact * static_cast<float>(value));
    };
    m_final.Set(scaled(m_finalFactor, scaled(m_factor, m_base) + m_extra) + m_finalExtra);
}

ActorProperty::ActorProperty(Actor* master) : ActorComponent(master) {}

bool ActorProperty::Init() {
    // Must come before Reset, which leaves the numbers untouched while there is no template.
    m_template = m_master->GetActorTemplate();
    Reset();
    return true;
}

void ActorProperty::PostInit() {
    // The cost of the active ability replaces the template's EnergyLimit as the maximum, so this
    // has to run after Init, whose Reset writes EnergyLimit there. Without an active ability that
    // limit stays.
    const auto* const active =
        dynamic_cast<const AbilityActive*>(m_master->GetAbilityByIndex(AbilityIndex::Active));
    if (active) m_maxEP = active->GetEnergeticCost() * 1000;
}

void ActorProperty::Reset() {
    ActorComponent::Reset();
    m_actorRace = ActorRace::Green;
    ResetPropertyFlags();
    m_changeTarget = m_beknockable = 1;
    m_invisibale = 0;
    m_oblivious = 0;
    m_died = false;
    m_factorEP = m_factorEPRegen = 1;
    // The flags above are restored even for an actor without a template; its numbers stay as they
    // are.
    if (!m_template) return;

    const Template::HeroTemplate& t = *m_template;
    const struct {
        PropertyType m_type;
        int m_value;
    } bases[] = {
        {PropertyType::MaxHp, t.BaseHP},
        {PropertyType::Hp, t.BaseHP},
        {PropertyType::Attack, t.BaseAttack},
        {PropertyType::Defence, t.BaseDefence},
        {PropertyType::CriticalRate, t.CriticalRate},
        {PropertyType::CriticalAnti, t.CriticalDefence},
        {PropertyType::CriticalMultiplier, t.CriticalDamage},
        {PropertyType::Dodge, t.Dodge},
        {PropertyType::Hit, t.Hit},
        {PropertyType::ReviveTime, t.ReliveTime},
        {PropertyType::Speed, t.MoveSpeed},
        {PropertyType::MagicDefence, t.BaseMagicDefence},
        {PropertyType::DrainRate, 0},
        {PropertyType::AttackSpeed, 1000},
        {PropertyType::AttackInterval, t.AttackRate},
    };
    // Health and its maximum both start from BaseHP, and modifiers from before are gone.
    for (const auto& [type, value] : bases)
        Of(type).Reset(value);
    BlockCount = static_cast<int16_t>(t.Block);
    m_maxEP = t.EnergyLimit * 1000;
    m_baseEPRegen = static_cast<float>(t.EnergyIncrease);
    // The regeneration factor was set to 1 above, so this agrees with RefreshMPRegen. The extra
    // part survives a reset.
    m_finalEPRegen = m_extraEPRegen + m_baseEPRegen;
    ActiveCost = t.Cost;
}

void ActorProperty::OnUpdate(int /*time*/, int delta) {
    GainEPByTime(delta);
}

// Recomputing health from its base undoes all hits, since these moved only the result. ChangeHp(0)
// then cuts it to the maximum, should that be lower, and tells the actor: health back at 1000 with
// a maximum of 800 becomes 800.
void ActorProperty::OnMasterRevived() {
    m_died = false;
    Of(PropertyType::Hp).SetDirty();
    ChangeHp(0);
    ResetPropertyFlags();
}

// Takes the place from the scene object once, at binding. Without an object the old place is kept.
void ActorProperty::OnObjectBind(SceneObject* object) {
    if (!object) return;
    m_position = object->Position();
    m_rotation = object->Angles();
}

// Sets the counters to 1 whatever they had reached, so several causes that forbade the same thing
// are all forgotten at once.
void ActorProperty::ResetPropertyFlags() {
    m_movable = m_attackable = m_abilityable = m_assailable = 1;
}

uint8_t ActorProperty::GetPercentHP() const {
    const int health = GetFinalHp();
    if (health < 1) return 0;
    const auto percent = static_cast<uint8_t>(
        static_cast<int>(static_cast<float>(health) / static_cast<float>(GetFinalMaxHp()) * 100));
    // The percentage is cut off, not rounded: 5 of 1000 would give 0, which would look dead, so
    // the living show at least 1.
    return std::max<uint8_t>(percent, 1);
}

float ActorProperty::GetMoveSpeed() const {
    const auto* global = ConfigManager::Global();
    return static_cast<float>(GetFinalProperty(PropertyType::Speed)) *
           (global ? static_cast<float>(global->MoveSpeedRate) : 1);
}
int ActorProperty::GetElemental() const {
    return m_template ? m_template->Elemental : 0;
}
int ActorProperty::GetProfession() const {
    return m_template ? m_template->Profession : 0;
}

// Sums the current results, each weighted by its PowerRate; one without a row in the table adds
// nothing. Health counts as it is now, so a wounded unit has less power. The fraction is cut once,
// after the sum.
int ActorProperty::getPower() const {
    static constexpr PropertyType COUNTED[] = {
        PropertyType::Hp,
        PropertyType::Attack,
        PropertyType::Defence,
        PropertyType::HitRate,
        PropertyType::CriticalRate,
        PropertyType::CriticalAnti,
        PropertyType::CriticalMultiplier,
        PropertyType::Dodge,
        PropertyType::Hit,
        PropertyType::ReviveTime,
        PropertyType::Speed,
        PropertyType::MagicDefence,
    };
    float power = 0;
    for (const PropertyType type : COUNTED) {
        if (const auto* row = ConfigManager::Instance().FindAttributeTemplate(static_cast<int>(type))) {
            power += static_cast<float>(GetFinalProperty(type)) * static_cast<float>(row->PowerRate);
        }
    }
    return static_cast<int>(power);
}

// The actor is told after the change, so it gets the new value. That is the plain property,
// without the MoveSpeedRate that GetMoveSpeed multiplies in.
void ActorProperty::ChangeMoveSpeedFinalExtra(int delta) {
    ChangeFinalExtra(PropertyType::Speed, delta);
    m_master->OnPropertyMoveSpeedChanged(GetFinalProperty(PropertyType::Speed));
}
void ActorProperty::ChangeMoveSpeedFinalFactor(float delta) {
    ChangeFinalFactor(PropertyType::Speed, delta);
    m_master->OnPropertyMoveSpeedChanged(GetFinalProperty(PropertyType::Speed));
}
void ActorProperty::ChangeAttackSpeedFinalExtra(int delta) {
    ChangeFinalExtra(PropertyType::AttackSpeed, delta);
    m_master->OnPropertyAttackSpeedChanged(GetFinalProperty(PropertyType::AttackSpeed));
}
void ActorProperty::ChangeAttackSpeedFinalFactor(float delta) {
    ChangeFinalFactor(PropertyType::AttackSpeed, delta);
    m_master->OnPropertyAttackSpeedChanged(GetFinalProperty(PropertyType::AttackSpeed));
}

// Moves the result by what is left after the limits: 900 of 1000 with a delta of 250 goes up by
// 100. Fractions are cut towards zero, so 100 less 0.5 is 99. The actor is told even if nothing
// changed, and the value returned is read after that call, so it includes whatever the callback
// did.
float ActorProperty::ChangeHp(float delta) {
    const int max = GetFinalMaxHp();
    const int before = GetFinalHp();
    const float changed = std::max(static_cast<float>(before) + delta, DEEPEST);
    const int after = static_cast<int>(std::min(changed, static_cast<float>(max)));
    ChangeValue(PropertyType::Hp, after - before);
    m_master->OnPropertyHpChanged(before, after, max);
    return static_cast<float>(GetFinalHp());
}

bool ActorProperty::IsEPFull() const {
    return static_cast<float>(m_maxEP) - m_finalEP.Get() < FULL;
}
// The gain is cut to a whole number after the factor, so less than one thousandth adds nothing. A
// full unit returns without telling the actor.
void ActorProperty::GainEP(float ep) {
    if (IsEPFull()) return;
    m_finalEP.Set(m_finalEP.Get() + static_cast<float>(static_cast<int>(m_factorEP * ep)));
    RefreshEP();
}
// Cuts only what exceeds the maximum: 19990 plus 50 with a maximum of 20000 is stored as 20000.
// There is no lower limit here.
void ActorProperty::RefreshEP() {
    int whole = static_cast<int>(m_finalEP.Get());
    if (whole > m_maxEP) {
        whole = m_maxEP;
        m_finalEP.Set(static_cast<float>(whole));
    }
    m_master->OnPropertyEPChanged(whole, m_maxEP);
}
void ActorProperty::SetFinalEP(float ep) {
    m_finalEP.Set(ep);
    RefreshEP();
}
bool ActorProperty::CostEP() {
    if (!IsEPFull()) return false;
    SetFinalEP(0);
    return true;
}
// Energy in thousandths and time in milliseconds cancel out, so the regeneration is energy per
// second: 2 over 33 ms gives 66 thousandths. Only heroes in combat whose gain isn't blocked get
// it, and the fraction of each step is dropped, not carried over.
void ActorProperty::GainEPByTime(int deltaMs) {
    if (m_master->GetActorType() != ActorType::Hero || !m_isInCombat || !IsGainable()) return;
    GainEP(static_cast<float>(static_cast<int>(m_finalEPRegen * static_cast<float>(deltaMs))));
}
void ActorProperty::SetBaseEPRegen(float regen) {
    m_baseEPRegen = regen;
    RefreshMPRegen();
}
void ActorProperty::RefreshMPRegen() {
    m_finalEPRegen = (m_extraEPRegen + m_baseEPRegen) * m_factorEPRegen;
}

// Works as a switch, not as a count: after two calls with false, a single true allows it again.
void ActorProperty::SetChangeTarget(bool bAble) {
    m_changeTarget = static_cast<int16_t>(std::clamp(m_changeTarget + Step(bAble), 0, 1));
}
// Counts the causes without an upper limit, but stops at 0, so one false too many doesn't swallow
// the next true.
void ActorProperty::SetOblivious(bool value) {
    m_oblivious = std::max(0, m_oblivious + Step(value));
}

void ActorProperty::SetInCombat(bool value, float time) {
    const bool hasChanged = m_isInCombat != value;
    m_isInCombat = value;
    // Entering again while in combat keeps the time of the first entry and calls nobody.
    if (!hasChanged) return;
    if (value) {
        m_master->OnEnterCombat();
    } else {
        time = 0;
        m_master->OnLeaveCombat();
    }
    // Set after OnEnterCombat or OnLeaveCombat, so within these calls the flag is already new but
    // the time is still the old one.
    m_inCombatTime = time;
    m_master->OnPropertyCombatStatusChanged(value);
}

// Clock 5000 and entry at 3200 give 1800. An entry time of 0 or less counts as none.
float ActorProperty::GetInCombatTime() const {
    const ActorManager* const actors = m_master->GetActorManager();
    if (!m_isInCombat || m_inCombatTime <= 0 || !actors) return 0;
    return std::max(0.0f, static_cast<float>(actors->GetTime()) - m_inCombatTime);
}

void ActorProperty::OnMasterPutDown() {
    ChangeHp(static_cast<float>(GetFinalMaxHp()));
    SetFinalEP(0);
    SetInCombat(false, 0);
    if (const auto* global = ConfigManager::Global()) {
        const std::vector<int32_t>& rates = global->HeroCostIncreaseRates;
        // The size is made signed before the subtraction, so an empty list gives -1 and no rate is
        // read.
        if (m_putDownTimes < static_cast<int>(rates.size()) - 1) {
            // Rates are ten-thousandths of the current cost, so increases build on each other: at
            // 5000 each, 10 becomes 15, then 22, as 7.5 is rounded down. The product is taken in
            // 64 bits so that it can't overflow.
            const int64_t scaled = int64_t{ActiveCost} * rates[static_cast<size_t>(m_putDownTimes)];
            ActiveCost += static_cast<int>(std::floor(static_cast<float>(scaled) / 10000));
        }
    }
    ++m_putDownTimes;
}

// Uses Reset, so modifiers on these five numbers are dropped, and PropertyIsFixed isn't asked;
// SetAllBaseValue differs in both. The new quality is kept even when a record is missing, and
// later level changes use it.
void ActorProperty::OnQualityUp(int /*oldQuality*/, int newQuality) {
    m_quality = newQuality;
    const auto* quality = ConfigManager::Instance().FindHeroClassTemplate(newQuality);
    const auto* growth = ConfigManager::Instance().FindHeroGrowthTemplate(m_level);
    if (!m_template || !quality || !growth) {
        s_logger.ErrorFormat("No growth for quality {0} at level {1}", newQuality, m_level);
        return;
    }
    const Template::HeroTemplate& t = *m_template;
    const double rate = quality->BaseHeroClassRate, level = growth->LevelRate;
    const auto grown = [=](double base, double growing) {
        // Growth is rounded up before the quality rate and the total once more: base 100, growth
        // 10, level rate 1.25 and quality rate 1.5 give 113, then 169.5, so 170. SetAllBaseValue
        // rounds only once and gets 169.
        return static_cast<int>(std::ceil(rate * (base + std::ceil(growing * level))));
    };
    Of(PropertyType::MaxHp).Reset(grown(t.BaseHP, t.GrowthHP));
    Of(PropertyType::Hp).Reset(grown(t.BaseHP, t.GrowthHP));
    Of(PropertyType::Attack).Reset(grown(t.BaseAttack, t.GrowthAttack));
    Of(PropertyType::Defence).Reset(grown(t.BaseDefence, t.GrowthDefence));
    Of(PropertyType::MagicDefence)
        .Reset(t.BaseMagicDefence + static_cast<int>(std::ceil(level * t.GrowthMagicDefence)));
}

void ActorProperty::OnLevelUp(int oldLevel, int newLevel) {
    // Setting the base of health recomputes it and so undoes hits; an unchanged level must not do
    // that.
    if (oldLevel != newLevel) SetAllBaseValue(newLevel);
}

void ActorProperty::SetAllBaseValue(int newLevel) {
    m_level = newLevel;
    // Quality starts at 0 and is looked up as 1 until OnQualityUp sets it.
    const auto* quality = ConfigManager::Instance().FindHeroClassTemplate(std::max(m_quality, 1));
    const auto* growth = ConfigManager::Instance().FindHeroGrowthTemplate(newLevel);
    if (!m_template || !quality || !growth) {
        s_logger.ErrorFormat("No growth for quality {0} at level {1}", m_quality, newLevel);
        return;
    }
    const Template::HeroTemplate& t = *m_template;
    const auto rate = static_cast<float>(quality->BaseHeroClassRate);
    const auto level = static_cast<float>(growth->LevelRate);
    const auto set = [&](PropertyType type, double growing, int base, float scale) {
        const float grown = static_cast<float>(growing) * level + static_cast<float>(base);
        SetBaseValue(type, MathUtil::CeilToInt(grown * scale));
    };
    // The actor can hold single numbers fixed; health and its maximum are held together.
    if (!m_master->PropertyIsFixed(PropertyType::Hp)) {
        set(PropertyType::MaxHp, t.GrowthHP, t.BaseHP, rate);
        set(PropertyType::Hp, t.GrowthHP, t.BaseHP, rate);
    }
    if (!m_master->PropertyIsFixed(PropertyType::Attack)) {
        set(PropertyType::Attack, t.GrowthAttack, t.BaseAttack, rate);
    }
    if (!m_master->PropertyIsFixed(PropertyType::Defence)) {
        set(PropertyType::Defence, t.GrowthDefence, t.BaseDefence, rate);
    }
    // Magic defence grows with the level only, hence the scale of 1 in place of the quality rate.
    if (!m_master->PropertyIsFixed(PropertyType::MagicDefence)) {
        set(PropertyType::MagicDefence, t.GrowthMagicDefence, t.BaseMagicDefence, 1);
    }
}

// A hit whose result is already decided comes back unchanged. Otherwise this unit's defences are
// applied to the attack in param. Only a miss sets the result here; critical hits are not worked
// in.
Damage ActorProperty::CalcDamage(const Damage& input, const HurtCalculateParam& param) {
    if (input.DamageResult != DamageResult::Unknown) return input;

    Damage damage = input.Clone();
    if (damage.DamageType == DamageType::Default) damage.DamageType = param.DamageType;
    const float attack = param.Attack + param.AttackModifier;
    const float raw = param.Intensity * attack;
    // A scale of 0 counts as not given.
    const float scale = param.DamageScale == 0 ? 1 : param.DamageScale;
    const auto* global = ConfigManager::Global();
    // The least that a physical or magic hit does before Extra, taken from the unscaled attack, so
    // that high defence can't bring it to nothing while the rate is above 0.
    const float least = raw * (global ? static_cast<float>(global->DamageCounterRate) : 0);

    switch (damage.DamageType) {
        case DamageType::Default:
        case DamageType::Physical:
            if (CalcDodge(param.Dodge)) {
                damage.DamageResult = DamageResult::Miss;
                break;
            }
            // Intensity 1.5 and attack 200 make 300; against defence 100 at scale 1 that leaves
            // 200. Against defence 400 it would be -100, so the least counts: 15 at a rate of
            // 0.05. Extra is added after either.
            damage.Value =
                param.Extra +
                std::max(scale * (raw - std::max(CalcDefence(param.DefenseIgnoreScale), 0.0f)), least);
            break;
        case DamageType::Magic: {
            if (CalcDodge(param.Dodge)) {
                damage.DamageResult = DamageResult::Miss;
                break;
            }
            // Magic defence is a share, not an amount: 0.3 lets 210 of 300 through. The limit of 1
            // keeps the product from turning negative.
            const float defence = std::clamp(CalcMagicDefence(param.MagicDefenseIgnoreScale), 0.0f, 1.0f);
            damage.Value = param.Extra + std::max(scale * raw * (1 - defence), least);
            break;
        }
        case DamageType::Dot:
            // Takes Attack without AttackModifier, and neither dodge, defence nor scale.
            damage.Value = param.Intensity * param.Attack + param.Extra;
            break;
        case DamageType::Reflect:
            damage.Value = input.Value;
            break;
        case DamageType::Real:
            damage.Value = param.Extra + param.Intensity * attack;
            break;
    }
    return damage;
}

// Without a random source nothing is dodged.
bool ActorProperty::CalcDodge(float dodge) {
    URandom* const random = GetRandom();
    return random && random->Chance(dodge);
}

// An ignoreScale of 0.25 leaves 300 of 400, one of 1 or more leaves nothing, and 0 or less ignores
// nothing.
float ActorProperty::CalcDefence(float ignoreScale) const {
    const float defence = std::max(static_cast<float>(GetFinalProperty(PropertyType::Defence)), 0.0f);
    return ignoreScale > 0 ? std::max(0.0f, (1 - ignoreScale) * defence) : defence;
}

float ActorProperty::CalcMagicDefence(float ignoreScale) const {
    const auto* global = ConfigManager::Global();
    // Also guards the division below; without a rate magic hits meet no defence.
    if (!global || global->MagicDamageCountDefenceRate == 0) return 0;
    const float defence = std::max(static_cast<float>(GetFinalProperty(PropertyType::MagicDefence)), 0.0f);
    const float left = ignoreScale > 0 ? std::max(0.0f, (1 - ignoreScale) * defence) : defence;
    return left / static_cast<float>(global->MagicDamageCountDefenceRate);
}

// The sum is a bonus in ten-thousandths on top of 1: 5000 gives 1.5. A negative sum still gives 1,
// so a critical hit isn't weaker than a plain one.
float ActorProperty::CalcCriticalMultiple(float multi, float modifier) {
    return std::max(1.0f, 1 + (multi + modifier) / 10000);
}

// Works with the maximum health of this unit, the one healed: 1.2 times attack 100, plus 50, plus
// 0.1 of 1000 gives 270. The result is a new Heal with only skill and value filled in, whereas
// CalcDamage clones its input. The maximum isn't minded here; ChangeHp does that.
Heal ActorProperty::CalcHeal(const Heal& input, const HealCalculateParam& param) const {
    if (input.HealResult != HealResult::Unknow) return input;
    Heal heal;
    heal.SkillId = input.SkillId;
    heal.Value = param.SkillIntensity * param.Attack + param.SkillExtra +
                 param.SkillScale * static_cast<float>(GetFinalMaxHp());
    return heal;
}

// Takes the caster's results as they are now, modifiers included; later changes to the caster
// don't reach this copy. Fields not set here keep their values.
void HurtCalculateParam::CopyFromProperty(const ActorProperty& caster) {
    Attack = static_cast<float>(caster.GetFinalAttack());
    Hit = static_cast<float>(caster.GetFinalProperty(PropertyType::Hit));
    CriticalRate = static_cast<float>(caster.GetFinalProperty(PropertyType::CriticalRate));
    CriticalMultiple = static_cast<float>(caster.GetFinalProperty(PropertyType::CriticalMultiplier)) / 100;
}

void HealCalculateParam::CopyFromProperty(const ActorProperty& caster) {
    // Overwrites the intensity, so a skill's own value has to be set after this call.
    SkillIntensity = 1;
    Attack = static_cast<float>(caster.GetFinalAttack());
}

}  // namespace VelmorGames
