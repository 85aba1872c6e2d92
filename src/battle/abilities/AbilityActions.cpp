/*
 * Carries out the actions a skill's level lists when a trigger time comes, on a plain target or in
 * answer to a battle event. Both paths walk m_levelTemplate->Actions, pass over those of another
 * time or with an unmet condition, roll the chance, and branch on the type to a DoAction method.
 * Those given an event's Damage, Heal or HurtCalculateParam change it in place, so later readers
 * of the event see the result. The table holds whole numbers; shares among them are multiplied by
 * SHARE first.
 */
#include <algorithm>
#include <array>

#include "battle/BattleNumbers.h"
#include "battle/abilities/Ability.h"
#include "battle/abilities/AbilityPassive.h"
#include "battle/abilities/ActorAbility.h"
#include "battle/actors/ActorAppearance.h"
#include "battle/actors/Status.h"
#include "framework/util/URandom.h"

// What skills do by their table alone: the actions of a level, each with its moment and its chance.
namespace VelmorGames {

namespace {
std::array<int, 4> ArgsOf(const Ability::Action& action) {
    return {action.Param1, action.Param2, action.Param3, action.Param4};
}
}  // namespace

// A chance of 1 or more succeeds without drawing a number, so it works even when GetRandom gives
// null. Below 1, a missing generator means failure.
bool Ability::CheckProbability(float probability) {
    if (probability >= 1) return true;
    URandom* const random = GetRandom();
    return random && random->Chance(probability);
}

void Ability::ExecuteAction(TriggerTime time, Actor* target) {
    if (!m_levelTemplate) return;
    // An action can run code that ends this skill or takes its owner away, so self and m_master
    // are looked at after each target, before the loop touches the table again.
    const Ref<Ability> self = this;
    for (const Action& action : m_levelTemplate->Actions) {
        if (static_cast<TriggerTime>(action.TriggerTime) != time || !CheckConditional(action, target))
            continue;
        for (Actor* one : FindActionTargets(action, target)) {
            // The chance is rolled anew for each target, while the condition above was checked
            // once for the whole action.
            if (CheckProbability(static_cast<float>(action.Probability) * SHARE)) ExecuteAction(action, one);
            if (!self || !m_master) return;
        }
    }
}
void Ability::ExecuteAction(TriggerTime time, ActorEventBase& event) {
    if (!m_levelTemplate) return;
    const Ref<Ability> self = this;
    for (const Action& action : m_levelTemplate->Actions) {
        if (static_cast<TriggerTime>(action.TriggerTime) != time || !CheckConditional(action, event))
            continue;
        // One roll decides the whole action here; targets are sought afterwards, by the types that
        // need them.
        if (CheckProbability(static_cast<float>(action.Probability) * SHARE)) ExecuteAction(action, event);
        if (!self || !m_master) return;
    }
}

std::vector<Actor*> Ability::FindActionTargets(const Action& /*action*/, Actor* mainTarget) {
    return {mainTarget};
}
// A skill used on Self gets the event's sender, whatever the event. Otherwise the other side of an
// ordinary hit is taken: the one struck after dealing damage, the source after taking it. Other
// events give an empty list, and the caller's loop does nothing.
std::vector<Actor*> Ability::FindActionTargets(const Action& /*action*/, ActorEventBase& event) {
    if (HasFlag(UseTarget(), AbilityUseTarget::Self)) return {event.Sender};
    if (const auto* dealt = dynamic_cast<const ActorPostHurtTargetEvent*>(&event);
        dealt && dealt->Damage->IsOrdinary()) {
        return {dealt->Target};
    }
    if (const auto* taken = dynamic_cast<const ActorPostBeHurtEvent*>(&event);
        taken && taken->Damage->IsOrdinary()) {
        return {taken->Source};
    }
    return {};
}

// A null target is not filtered out here; the DoAction methods that use the target check it
// themselves.
void Ability::ExecuteAction(const Action& action, Actor* target) {
    const std::array<int, 4> args = ArgsOf(action);
    switch (static_cast<ActionType>(action.ActionType)) {
        case ActionType::ChangeProperty:
            DoActionAppendProperty(target, static_cast<PropertyType>(args[0]), args[1], args[2], args[3]);
            break;
        case ActionType::AppendStatus:
            DoActionAppendStatus(target, args[0], args[1], args[2], args[3]);
            break;
        case ActionType::RemoveStatus:
            DoActionRemoveStatus(target, args[0], 0, 0, 0);
            break;
        case ActionType::Heal:
            DoActionHeal(target, args);
            break;
        case ActionType::AddEP:
            DoActionAddEP(target, args[0]);
            break;
        case ActionType::CustomAction:
            // Param1 names the skill to call and is cut off, so that skill finds Param2 at index
            // 0.
            DoActionCustom(target, args[0], std::span(args).subspan(1));
            break;
        case ActionType::ChangeCost:
            DoChangeCost(target, args[0]);
            break;
        default:
            return;  // these change a hit or heal, and there is none
    }
    OnActionOnset(action, target);
}

// Types that need one kind of event return when given another, which skips OnActionOnset. The
// status types and HealAmplify just find nothing to do and break, so OnActionOnset still runs for
// them.
void Ability::ExecuteAction(const Action& action, ActorEventBase& event) {
    const std::array<int, 4> args = ArgsOf(action);
    switch (static_cast<ActionType>(action.ActionType)) {
        case ActionType::ChangeProperty:
            // The change goes to the skill's owner, not to the sender or target of the event.
            DoActionAppendProperty(m_master, static_cast<PropertyType>(args[0]), args[1], args[2], args[3]);
            break;
        case ActionType::AppendStatus:
            for (Actor* target : FindActionTargets(action, event)) {
                DoActionAppendStatus(target, args[0], args[1], args[2], args[3]);
            }
            break;
        case ActionType::RemoveStatus:
            // This does not go through FindActionTargets, so the Self flag has no say: only the
            // actor struck by ordinary damage loses the status.
            if (const auto* dealt = dynamic_cast<const ActorPostHurtTargetEvent*>(&event);
                dealt && dealt->Damage->IsOrdinary()) {
                DoActionRemoveStatus(dealt->Target, args[0], 0, 0, 0);
            }
            break;
        case ActionType::DamageAmplify: {
            auto* const hit = dynamic_cast<ActorPreHurtTargetEvent*>(&event);
            if (!hit) return;
            DoActionDamageAmplify(hit->Target, *hit->Damage, args[0], args[1] == 1);
            break;
        }
        case ActionType::DamageReduction: {
            auto* const hit = dynamic_cast<ActorPreBeHurtEvent*>(&event);
            if (!hit) return;
            DoActionDamageReduction(hit->Sender, *hit->Damage, args[0], args[1] == 1);
            break;
        }
        case ActionType::IgnoreArmor: {
            auto* const sum = dynamic_cast<ActorPreCalculateEvent*>(&event);
            if (!sum) return;
            DoActionIgnoreArmor(*sum->Param, args[0]);
            break;
        }
        case ActionType::HealAmplify:
            // The cast goes sideways from the event to an interface, so event classes that
            // implement it need not be named here.
            if (auto* const heal = dynamic_cast<IHealAmplifyable*>(&event)) {
                DoActionHealAmplify(heal->GetTarget(), *heal->GetHeal(), args);
            }
            break;
        case ActionType::DamageReflect: {
            auto* const hit = dynamic_cast<ActorPostBeHurtEvent*>(&event);
            if (!hit) return;
            DoActionReflect(hit->Source, *hit->Damage, args);
            break;
        }
        case ActionType::CalculateParamModify: {
            auto* const sum = dynamic_cast<ActorPreCalculateEvent*>(&event);
            if (!sum) return;
            DoActionCalculateModify(sum->Target, *sum->Param, args);
            break;
        }
        case ActionType::CalculateParamDodge: {
            auto* const sum = dynamic_cast<ActorPreBeCalculateEvent*>(&event);
            if (!sum) return;
            DoActionCalculateDodge(sum->Caster, *sum->Param, args);
            break;
        }
        case ActionType::AddEP:
            DoActionAddEP(event, args);
            break;
        case ActionType::CustomAction:
            DoActionCustom(event.Sender, args[0], std::span(args).subspan(1));
            break;
        case ActionType::ChangeCost:
            DoChangeCost(event.Sender, args[0]);
            break;
        case ActionType::DamageLimit:
        case ActionType::Heal:
        default:
            break;
    }
    OnActionOnset(action, event);
}

void Ability::DoActionAppendProperty(Actor* target, PropertyType type, int additionType, int value,
                                     int /*limit*/) {
    ActorProperty* const numbers = target ? target->GetActorProperty() : nullptr;
    if (!numbers) return;
    const int before = numbers->GetFinalProperty(type);
    const PropertyType changed[] = {type, PropertyType::MaxHp};
    // A change to Hp is made to MaxHp too, with the same value and mode: 100 for Hp hands 100 to
    // both. Other types take just the first entry. The trace below shows only the type asked for.
    for (const PropertyType one : std::span(changed).first(type == PropertyType::Hp ? 2 : 1)) {
        if (additionType == 1) {
            numbers->ChangeFinalExtra(one, value);
        } else {
            numbers->ChangeFinalFactor(one, static_cast<float>(value) * SHARE);
        }
    }
    Trace(target, "属性变更", "属性={0}, 变更之前={1}, 变更结果={2}, 加成方式={3}, 加成值={4}",
          static_cast<int>(type), before, numbers->GetFinalProperty(type), additionType, value);
}

void Ability::DoActionAppendStatus(Actor* target, int buffId, int duration, int param1, int param2) {
    ActorStatus* const statuses = target ? target->GetActorStatus() : nullptr;
    if (!statuses) return;
    const int params[] = {param1, param2};
    Status* const status = statuses->AddStatus(buffId, m_master, duration, 0, false, params);
    // Without a status there is nothing to mark with the skill's id and level, so this must come
    // before the two setters.
    if (!status) {
        m_logger.Log("Immued.");
        return;
    }
    status->SetAbilityId(GetConfigId());
    status->SetAbilityLevel(m_level);
    Trace(target, "增加状态", "状态ID={0}, 状态名称={1}, 持续时间={2}, 参数3={3}, 参数4={4}", buffId,
          status->GetConfigName(), duration, param1, param2);
}
void Ability::DoActionRemoveStatus(Actor* target, int buffId, int /*mainType*/, int /*subType*/,
                                   int /*count*/) {
    if (target && buffId > 0) target->StopStatusByConfigId(buffId);
}

void Ability::DoActionDamageAmplify(Actor* target, Damage& input, int value, bool stackable) {
    if (!input.IsOrdinary()) return;
    const float share = static_cast<float>(value) * SHARE;
    float& field = stackable ? input.DamageScaleGrowOnly : input.DamageScaleGrow;
    const float before = field;
    if (stackable) {
        // The larger share wins and nothing adds up: a field at 0.2 becomes 0.3 when given 0.3,
        // and stays 0.2 when given 0.1.
        field = std::max(field, share);
    } else {
        input.Grow(share);
    }
    Trace(target, "伤害加深", "变更值={0}, 变更之前={1}, 变更结果={2}", share, before, field);
}
void Ability::DoActionDamageReduction(Actor* target, Damage& input, int value, bool stackable) {
    const float share = static_cast<float>(value) * SHARE;
    float& field = stackable ? input.DamageScaleCutOnly : input.DamageScaleCut;
    const float before = field;
    if (stackable) {
        field = share;
    } else {
        input.Cut(share);
    }
    Trace(target, "伤害减免", "变更值={0}, 变更之前={1}, 变更结果={2}", value, before, field);
}
void Ability::DoActionIgnoreArmor(HurtCalculateParam& param, int value) {
    const float before = param.DefenseIgnoreScale;
    // Shares from several actions add up, 0.2 and 0.3 giving 0.5, and no upper limit is applied
    // here.
    param.DefenseIgnoreScale += static_cast<float>(value) * SHARE;
    Trace(nullptr, "无视护甲", "变更值={0}, 变更之前={1}, 变更结果={2}", value, before,
          param.DefenseIgnoreScale);
}

void Ability::DoActionHealAmplify(Actor* target, Heal& input, std::span<const int> args) {
    if (args[0] == 3 && target && target->GetActorProperty()) {
        // Mode 3 adds a share of the healed actor's own property: 2000 of it at a share of 0.1
        // puts 200 on Extra.
        const int property = target->GetActorProperty()->GetFinalProperty(static_cast<PropertyType>(args[1]));
        input.Extra += static_cast<float>(args[2]) * SHARE * static_cast<float>(property);
    } else if (args[0] == 1) {
        const float factor = static_cast<float>(args[1]) * SHARE + 1;
        const float before = input.ScaleGrow;
        // Growth is stored without its base of 1, so 1 is added before multiplying and taken off
        // after: 0.2 grown by a share of 0.5 gives 1.2 * 1.5 - 1 = 0.8.
        input.ScaleGrow = (input.ScaleGrow + 1) * factor - 1;
        Trace(target, "治疗加深", "变更值={0}, 变更之前={1}, 变更结果={2}", factor, before, input.ScaleGrow);
    }
}

// Sends back a fresh Damage and leaves the received one as it was. Mode 2 takes a share of the
// owner's property, so m_master and its ActorProperty must be there; mode 1 takes a share of the
// hit, 1000 at 0.3 giving 300.
void Ability::DoActionReflect(Actor* source, const Damage& input, std::span<const int> args) {
    Damage reflected;
    reflected.DamageType = DamageType::Reflect;
    reflected.DamageResult = DamageResult::Normal;
    if (args[0] == 2) {
        const int property =
            m_master->GetActorProperty()->GetFinalProperty(static_cast<PropertyType>(args[1]));
        reflected.Value = static_cast<float>(args[2]) * SHARE * static_cast<float>(property);
    } else if (args[0] == 1) {
        reflected.Value = input.Value * (static_cast<float>(args[1]) * SHARE);
    }
    Trace(source, "反弹伤害", "扣血={0}, 参数1={1}, 参数2={2}, 参数3={3}, 参数4={4}", reflected.Value,
          args[0], args[1], args[2], args[3]);
    if (source) source->Hurt(reflected, {});
}

// Only mode 2 heals. The amount comes from a property of the skill's owner, not of the one healed:
// 3000 at a share of 0.2 makes SkillExtra 600. The owner must be set.
void Ability::DoActionHeal(Actor* target, std::span<const int> args) {
    if (!target || args[0] != 2) return;
    const int property = m_master->GetActorProperty()->GetFinalProperty(static_cast<PropertyType>(args[1]));
    HealCalculateParam param;
    param.SkillIntensity = 1;
    param.SkillExtra = static_cast<float>(args[2]) * SHARE * static_cast<float>(property);
    param.Prompt = true;
    target->Heal(Heal(), param);
}

void Ability::DoActionCalculateModify(Actor* /*target*/, HurtCalculateParam& param,
                                      std::span<const int> args) {
    // Attack itself stays as it is, so modifiers add up without compounding: at 500 Attack, shares
    // of 0.1 and 0.2 give 50 + 100 = 150.
    param.AttackModifier += param.Attack * (static_cast<float>(args[0]) * SHARE);
}
void Ability::DoActionCalculateDodge(Actor* /*caster*/, HurtCalculateParam& param,
                                     std::span<const int> args) {
    // args[0] picks the damage it works on: 1 physical, 2 magic, 3 both.
    const bool isWanted = (param.DamageType == DamageType::Physical && (args[0] == 1 || args[0] == 3)) ||
                          (param.DamageType == DamageType::Magic && (args[0] == 2 || args[0] == 3));
    // The share is taken from what is still missing to 1, so shares up to 1 cannot push Dodge past
    // it: 0.2 with a share of 0.5 becomes 0.2 + 0.8 * 0.5 = 0.6.
    if (isWanted) param.Dodge += (1 - param.Dodge) * (static_cast<float>(args[1]) * SHARE);
}

void Ability::DoActionAddEP(ActorEventBase& event, std::span<const int> args) {
    DoActionAddEP(event.Sender, args[0]);
}
void Ability::DoActionAddEP(Actor* target, int count) {
    ActorProperty* const numbers = target ? target->GetActorProperty() : nullptr;
    if (!numbers || target->IsActorDied() || !numbers->IsGainable()) return;
    // GainEP receives a thousand times the table's count, while the trace and the appearance get
    // the plain count: 2 is passed on as 2000 here and as 2 below.
    numbers->GainEP(static_cast<float>(count) * 1000);
    Trace(target, "增加能量", "能量值={0}", count);
    if (target->GetActorAppearance()) target->GetActorAppearance()->OnMasterGainEP(count);
}
void Ability::DoChangeCost(Actor* target, int cost) {
    if (target) target->OnChangeCost(cost);
}
// Hands the remaining numbers to another skill of the same owner. The cast gives null both when no
// skill is found and when it is not a passive one, and then nothing happens.
void Ability::DoActionCustom(Actor* /*target*/, int skillId, std::span<const int> args) {
    ActorAbility* const abilities = m_master ? m_master->GetActorAbility() : nullptr;
    auto* const passive =
        abilities ? dynamic_cast<AbilityPassive*>(abilities->GetAbilityById(skillId)) : nullptr;
    if (passive) passive->DoActionCustom(args);
}

}  // namespace VelmorGames
