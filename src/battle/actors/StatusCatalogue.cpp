/*
 * Implements the statuses that work on an actor in battle: changed numbers, shields, taunts,
 * invisibility, damage over time, bans on acting, and altered attacks or hits. A status is filled
 * by Reset() from its options and by SetParams() from the ability's arguments, and OnStart() puts
 * its effect on m_master. OnStop() takes back what was switched on, while effects on hits live in
 * event handlers tied to m_disposer. Those handlers change the damage or its parameters in place,
 * so later steps see the changed values. RegisterStatuses() makes the classes creatable by name.
 */
#include "battle/actors/StatusCatalogue.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "battle/BattleNumbers.h"
#include "battle/abilities/Ability.h"
#include "battle/actors/ActorAppearance.h"
#include "battle/actors/SpatialComponents.h"
#include "battle/behaviours/ActorBehavior.h"
#include "platform/graphics/Drawable.h"
#include "platform/object/SceneObject.h"

namespace VelmorGames {

namespace {
constexpr std::string_view MASK_SHADER = "Custom/ActorMask";
constexpr int HIDDEN_QUEUE = 3000;
constexpr Colour HIDDEN_COLOUR{44 / 255.0f, 44 / 255.0f, 154 / 255.0f, 1};

// Lets a status be added with fewer arguments than it knows: a missing one reads as `otherwise`,
// not out of bounds.
int At(std::span<const int> args, size_t index, int otherwise = 0) {
    return index < args.size() ? args[index] : otherwise;
}
}  // namespace

// --- Numbers

void StatusChangeProperty::Reset(int uniqueId) {
    Status::Reset(uniqueId);
    m_modifiers.clear();
    for (const auto& [key, text] : m_optionsMap.All()) {
        std::optional<PropertyModifier> modifier;
        // Text that can't be read shows itself either as an exception or as an empty result. Both
        // end in the same log line below, and the other options still count.
        try {
            modifier = PropertyModifier::Deserialize(text);
        } catch (const std::invalid_argument&) {
        }
        if (modifier) {
            m_modifiers.push_back(*modifier);
        } else {
            m_logger.ErrorFormat("Deserialize string to modifier error, {0}", text);
        }
    }
}
void StatusChangeProperty::OnStart() {
    Status::OnStart();
    for (const PropertyModifier& modifier : m_modifiers) {
        ChangeProperty(modifier, 1);
        // The bar shows the new maximum.
        if (modifier.PropertyType == PropertyType::MaxHp) m_master->GetActorProperty()->ChangeHp(0);
    }
}
// Undoes OnStart() by applying the same list with the opposite sign. That only balances if
// m_modifiers still holds exactly what was put on the actor, so a change to the list while it
// works needs a matching ChangeProperty().
void StatusChangeProperty::OnStop() {
    Status::OnStop();
    for (const PropertyModifier& modifier : m_modifiers)
        ChangeProperty(modifier, -1);
}
// Applies one modifier, or with sign -1 takes it off again. ADD passes the value on as it is;
// otherwise it counts in 1/10000, so 1500 becomes a factor of 0.15, and -0.15 on the way back.
// Without a master or its properties nothing happens.
void StatusChangeProperty::ChangeProperty(const PropertyModifier& modifier, int sign) {
    ActorProperty* const numbers = m_master ? m_master->GetActorProperty() : nullptr;
    if (!numbers) return;
    const bool isAdded = modifier.ModifyType == PropertyModifier::ADD;
    const int extra = sign * modifier.Value;
    const float factor = static_cast<float>(extra) / 10000;
    // The two speeds have setters of their own; the other properties go through the general ones
    // by type.
    switch (modifier.PropertyType) {
        case PropertyType::AttackSpeed:
            isAdded ? numbers->ChangeAttackSpeedFinalExtra(extra)
                    : numbers->ChangeAttackSpeedFinalFactor(factor);
            break;
        case PropertyType::Speed:
            isAdded ? numbers->ChangeMoveSpeedFinalExtra(extra) : numbers->ChangeMoveSpeedFinalFactor(factor);
            break;
        default:
            isAdded ? numbers->ChangeFinalExtra(modifier.PropertyType, extra)
                    : numbers->ChangeFinalFactor(modifier.PropertyType, factor);
    }
}

void StatusPropertyChangeBase::SetParams(std::span<const int> args) {
    // A modifier added between OnStart() and OnStop() would be taken off at the end without ever
    // having been put on.
    const bool isNew = !IsWorking() && !IsRecycled();  // a refresh adds nothing
    if (isNew && args.size() >= 2) AddModifier(m_propertyType, args[0], args[1] * m_scale);
}

// With fewer than two arguments the former step and limit stay. Otherwise p1 becomes the step for
// attack and defence alike, and p2 the limit that Grow() compares with.
void Status_413022::SetParams(std::span<const int> args) {
    if (args.size() < 2) return;
    m_secondUpMods = {{PropertyType::Attack, PropertyModifier::SCALE, args[0]},
                      {PropertyType::Defence, PropertyModifier::SCALE, args[0]}};
    m_maxUp = args[1];
}
void Status_413022::OnStart() {
    m_lastUpTime = 0;
    m_isFull = false;
    // Kept before the first growth, so that OnStop() can bring the list back to what Reset() and
    // the options gave.
    m_ungrown = m_modifiers;
    StatusChangeProperty::OnStart();
}
void Status_413022::OnStop() {
    // The base must go first: it takes off the grown totals that m_modifiers holds now. With the
    // list restored before it, the growth would stay on the actor.
    StatusChangeProperty::OnStop();
    m_modifiers = m_ungrown;
}
void Status_413022::OnUpdate(int time, int delta) {
    StatusChangeProperty::OnUpdate(time, delta);
    // Asked after the base update, in case the status no longer works by then. Time is measured
    // from the last growth, so a step at 1020 ms puts the next at 2020 ms or later, and a long
    // frame brings one step, not several.
    if (!IsWorking() || m_isFull || m_lasted < m_lastUpTime + 1000) return;
    m_lastUpTime = m_lasted;
    Grow();
}
// Adds a step to each property and books it in m_modifiers too, so that OnStop() takes off the
// whole sum. With a step of 500 and a limit of 2000, four calls grow and the fifth finds 2000 and
// sets m_isFull.
void Status_413022::Grow() {
    for (const PropertyModifier& growth : m_secondUpMods) {
        auto own = std::find_if(
            m_modifiers.begin(), m_modifiers.end(),
            [&](const PropertyModifier& modifier) { return modifier.PropertyType == growth.PropertyType; });
        if (own == m_modifiers.end()) {
            // An entry of 0 has no effect on the actor yet, so it needs no ChangeProperty(). The
            // iterator is taken anew because an insertion may move the vector's storage.
            own = m_modifiers.insert(own, {growth.PropertyType, growth.ModifyType, 0});
        }
        // The first property found at the limit ends the growth for both, in this call and in
        // later ones.
        if (own->Value >= m_maxUp) {
            m_isFull = true;
            return;
        }
        own->Value += growth.Value;
        ChangeProperty(growth, 1);
    }
}

// --- Shield

void StatusShield::Reset(int uniqueId) {
    Status::Reset(uniqueId);
    m_health = 0;
}
// Sets the shield's strength before OnStart() looks at it. A p1 of 0 means p2 points flat;
// otherwise p1 names a property, and 1500 of a property at 2000 gives 2000 * 1500 / 10000 = 300.
// The property is read once, so later changes to it don't move the shield.
void StatusShield::SetParams(std::span<const int> args) {
    if (args.size() < 2) return;
    m_health = static_cast<float>(args[1]);
    if (args[0] != 0 && m_master) {
        const auto type = static_cast<PropertyType>(args[0]);
        m_health = static_cast<float>(m_master->GetActorProperty()->GetFinalProperty(type)) *
                   static_cast<float>(args[1]) / 10000;
    }
}
void StatusShield::OnStart() {
    Status::OnStart();
    // Still 0 means that no arguments gave a strength, so option "0" does, as a plain fraction of
    // the actor's health: 0.2 of 1000 is 200.
    if (m_health == 0) {
        const std::string_view text = GetOptionString("0", "0");
        const float share = OptionMap::ToFloat(text, 0);
        // ToFloat() gives 0 for text it can't read, so a 0 from anything but "0" itself is
        // reported.
        if (share == 0 && text != "0") m_logger.ErrorFormat("ModalOption parse faild, {0}", text);
        m_health = share * static_cast<float>(m_master->GetActorProperty()->GetFinalHp());
    }
    Listen<ActorPreBeHurtEvent>(*m_master, [this](ActorPreBeHurtEvent& event) { OnHurt(event); });
}
// Absorbs as much as it has and leaves the rest in the event: a shield of 300 against 500 takes
// 300, lets 200 through and ends. A hit exactly as large as the shield ends it too; one that
// ignores shields costs it nothing.
void StatusShield::OnHurt(ActorPreBeHurtEvent& event) {
    if (event.Damage->IgnoreShield) return;
    const float taken = std::min(event.Damage->Value, m_health);
    event.Damage->Value -= taken;
    m_health -= taken;
    Utility::Log(m_logger, m_master, event.Source, nullptr, "", "护盾剩余值：{0}", m_health);
    if (m_health <= 0) Stop();
}

// --- Whom it fights, whether it is seen

void StatusProvocative::OnStart() {
    Status::OnStart();
    Provoke(true);
}
void StatusProvocative::OnStop() {
    Status::OnStop();
    Provoke(false);
    // The caster may be gone by now. If it is there, its collision is told that this actor no
    // longer counts among those it blocks, by the same call as for a death.
    Actor* const caster = FindCaster();
    if (caster && caster->GetActorCollision()) caster->GetActorCollision()->OnBlockedDied(m_master);
}
// Ties the actor to the caster, or lets it go. While tied it may not change its target; the
// release lifts that ban but leaves the target as it is.
void StatusProvocative::Provoke(bool value) {
    if (!m_master) return;
    if (value) {
        if (Actor* const caster = FindCaster()) {
            // The tie makes no sense without the caster on the field, so its death or its being
            // put down ends the status, and with it the ban on changing targets.
            Listen<ActorDiedEvent>(*caster, [this](ActorDiedEvent&) { Stop(); });
            Listen<ActorPutDownEvent>(*caster, [this](ActorPutDownEvent&) { Stop(); });
        }
        if (ActorBehavior* const behavior = m_master->GetActorBehavior()) {
            // What the actor is doing is broken off first, so that it turns to the new target
            // instead of finishing with the old one.
            behavior->Break(BreakType::Passive, 0);
            behavior->SetTargetId(GetCasterId());
        }
    }
    if (m_master->GetActorProperty()) m_master->GetActorProperty()->SetChangeTarget(!value);
    Utility::Log(m_logger, m_master, nullptr, nullptr, "", "Set Provocative {0} = {1}",
                 m_master->GetActorId(), value);
}

void StatusInvisibility::OnStart() {
    Status::OnStart();
    Hide(true);
}
void StatusInvisibility::OnStop() {
    Status::OnStop();
    Hide(false);
}
void StatusInvisibility::Hide(bool value) {
    if (!m_master) return;
    // Set before the look is touched, so that the actor counts as invisible even where it has no
    // scene object or the shader isn't found.
    m_master->GetActorProperty()->SetInvisibale(value);
    if (value) {
        const platform::Shader* const shader = platform::Shader::Find(MASK_SHADER);
        // Materials already saved mean that the mask is on. Saving again would record the mask as
        // the original, and the true materials would be lost.
        if (!m_master->GetActorObject() || !shader || !m_meshMats.empty()) return;
        // One material serves for all renderers; each gives up its whole list for it and has that
        // list kept in m_meshMats.
        const auto mask = std::make_shared<platform::Material>(shader);
        mask->SetRenderQueue(HIDDEN_QUEUE);
        mask->SetColour("_MaskColor", HIDDEN_COLOUR);
        for (auto* renderer : m_master->GetActorObject()->InChildren<platform::MeshRenderer>(true)) {
            m_meshMats.push_back({renderer, renderer->Materials()});
            renderer->SetMaterials({mask});
        }
    } else {
        for (Hidden& hidden : m_meshMats) {
            // A renderer may have been destroyed while the actor was hidden; its saved materials
            // are then just dropped.
            if (hidden.m_renderer) hidden.m_renderer->SetMaterials(std::move(hidden.m_materials));
        }
        // Emptied so that the next Hide(true) passes its guard and saves afresh.
        m_meshMats.clear();
        if (m_master->GetActorAppearance()) m_master->GetActorAppearance()->ResetHighlight();
    }
}

// --- Over time

void StatusDot::SetParams(std::span<const int> args) {
    if (!args.empty()) m_dotIntensity = args[0];
}
void StatusDot::OnStart() {
    Status::OnStart();
    m_isOut = false;
}
void StatusDot::PutOut() {
    // Stopping alone isn't enough, since an update may still follow and its second be full;
    // m_isOut holds that strike back until OnStart() clears it.
    Stop();
    m_isOut = true;
}
void StatusDot::OnUpdate(int time, int delta) {
    Status::OnUpdate(time, delta);
    // Gathers frame time up to m_switchTime and keeps the remainder: 990 + 30 = 1020 strikes and
    // leaves 20. A frame of 2300 ms strikes once and leaves 300.
    m_startTime += delta;
    if (m_startTime < m_switchTime || m_isOut) return;
    m_startTime %= m_switchTime;  // once in a long frame, and as often at any pace
    DoDamage();
}
// Starts from the caster's properties and sets the strength in one of two ways. An intensity from
// p1 counts in 1/10000, so 2500 is 0.25. Otherwise the option's two parts do: "0.5,0.1" at ability
// level 3 gives 0.5 + 0.1 * 2 = 0.7. With neither, Intensity keeps its default.
HurtCalculateParam StatusDot::GetHurtCalculateParam(std::string_view key, const Actor& source) const {
    HurtCalculateParam param;
    param.CasterId = source.GetActorId();
    if (source.GetActorProperty()) param.CopyFromProperty(*source.GetActorProperty());
    if (m_dotIntensity >= 1) {
        param.Intensity = static_cast<float>(m_dotIntensity) / 10000;
    } else if (m_optionsMap.PartCount(key) >= 2) {
        const float start = OptionMap::ToFloat(m_optionsMap.Part(key, 0), 0);
        const float growth = OptionMap::ToFloat(m_optionsMap.Part(key, 1), 0);
        param.Intensity = start + growth * static_cast<float>(GetAbilityLevel() - 1);
    }
    return param;
}
void StatusPoison::DoDamage() {
    const Actor* const caster = FindCaster();
    if (!caster || !m_master) {
        // Without a caster there is no attack to reckon with, so the elapsed time is put past the
        // duration and no damage is dealt.
        m_lasted = m_duration + 1;
        return;
    }
    Damage damage;
    damage.DamageType = DamageType::Dot;
    HurtCalculateParam param = GetHurtCalculateParam("0", *caster);
    param.Prompt = true;
    m_master->Hurt(damage, param);
}
void StatusBleed::Reset(int uniqueId) {
    StatusDot::Reset(uniqueId);
    // "1:3": three hundredths of its health a second, as type 2; "0:50" a fixed 50.
    if (const std::string* share = m_optionsMap.Find("1")) {
        BleedType = 2;
        BleedValue = OptionMap::ToInt(*share, 0);
    } else if (const std::string* fixed = m_optionsMap.Find("0")) {
        BleedType = 1;
        BleedValue = OptionMap::ToInt(*fixed, 0);
    }
}
// Needs no caster, unlike poison: the amount goes into Extra, from the options and the victim
// alone.
void StatusBleed::DoDamage() {
    if (!m_master) {
        m_lasted = m_duration + 1;
        return;
    }
    Damage damage;
    damage.DamageType = DamageType::Dot;
    HurtCalculateParam param;
    param.Prompt = true;
    if (BleedType == 1) {
        param.Extra = static_cast<float>(BleedValue);
    } else if (BleedType == 2) {
        const auto health = static_cast<float>(m_master->GetActorProperty()->GetFinalMaxHp());
        // Rounded up, so that a small share still hurts: 3 hundredths of 1250 are 37.5 and become
        // 38.
        param.Extra = std::ceil(health * 0.01f * static_cast<float>(BleedValue));
    }
    m_master->Hurt(damage, param);
}

// --- What it can't do

void StatusImmovable::OnStart() {
    Status::OnStart();
    m_master->GetActorProperty()->SetMovable(false);
}
void StatusImmovable::OnStop() {
    Status::OnStop();
    m_master->GetActorProperty()->SetMovable(true);
}
void StatusImmovable::OnMasterRevived() {
    Status::OnMasterRevived();
    // The status has not been started anew by the revival, so the ban has to be laid on again
    // here.
    m_master->GetActorProperty()->SetMovable(false);
}
void StatusStun::OnMasterRevived() {
    StatusImmovable::OnMasterRevived();
    // Set directly and not through OnStart(), whose guard would skip them: m_isSet is still true
    // from before the death.
    m_master->GetActorProperty()->SetAbilityable(false);
    m_master->GetActorProperty()->SetAttackable(false);
}
void StatusStun::OnStart() {
    StatusImmovable::OnStart();
    // m_isSet pairs the two bans with their release, so a repeated start or stop doesn't switch
    // them again. Movement is the base's part and stays outside this guard.
    if (m_isSet) return;
    m_isSet = true;
    m_master->GetActorProperty()->SetAbilityable(false);
    m_master->GetActorProperty()->SetAttackable(false);
}
void StatusStun::OnStop() {
    StatusImmovable::OnStop();
    if (!m_isSet) return;
    m_isSet = false;
    m_master->GetActorProperty()->SetAbilityable(true);
    m_master->GetActorProperty()->SetAttackable(true);
}
void StatusAmnesiac::OnStart() {
    Status::OnStart();
    m_changed = true;
    m_master->GetActorProperty()->SetOblivious(true);
}
void StatusAmnesiac::OnStop() {
    Status::OnStop();
    // Lifts the oblivion only if OnStart() laid it on, so a stop without a start leaves the actor
    // alone.
    if (m_changed) m_master->GetActorProperty()->SetOblivious(false);
    m_changed = false;
}

// --- How it attacks

void StatusChangeAttackMode::OnStart() {
    Status::OnStart();
    m_master->GetActorProperty()->SetGainable(false);
}
void StatusChangeAttackMode::OnStop() {
    Status::OnStop();
    m_master->GetActorProperty()->SetGainable(true);
}
void StatusChangeAttackRange::SetParams(std::span<const int> args) {
    // A missing p1 keeps the range held so far, while a missing p2 goes back to the attack slot:
    // {4} means range 4 for the attack.
    m_customRange = At(args, 0, m_customRange);
    m_abilityIndex = static_cast<AbilityIndex>(At(args, 1, static_cast<int>(AbilityIndex::Attack)));
}
void StatusChangeAttackRange::OnStart() {
    Status::OnStart();
    if (Ability* const ability = m_master->GetAbilityByIndex(m_abilityIndex))
        ability->SetUseRange(m_customRange);
}
void StatusChangeAttackRange::OnStop() {
    Status::OnStop();
    // Finds the ability by the same index as OnStart(); were m_abilityIndex changed in between,
    // the range of the first ability would stay.
    if (Ability* const ability = m_master->GetAbilityByIndex(m_abilityIndex)) ability->ResetUseRange();
}
void Status_413011::SetParams(std::span<const int> args) {
    m_amplify = At(args, 0);
}
void Status_413011::OnStart() {
    Status::OnStart();
    // Both slots get the extra use, and OnStop() must go through the same two. An empty slot is
    // passed over.
    for (const AbilityIndex index : {AbilityIndex::Attack, AbilityIndex::Ability7}) {
        if (Ability* const ability = m_master->GetAbilityByIndex(index)) ability->AddUseCount(1);
    }
}
void Status_413011::OnStop() {
    Status::OnStop();
    for (const AbilityIndex index : {AbilityIndex::Attack, AbilityIndex::Ability7}) {
        if (Ability* const ability = m_master->GetAbilityByIndex(index)) ability->ResetUseCount();
    }
}

// --- Its hits, and those that it takes

void StatusDamageAmplify::SetParams(std::span<const int> args) {
    // The share is p2; p1 isn't read here.
    m_amplify = At(args, 1);
}
void StatusDamageAmplify::OnStart() {
    Status::OnStart();
    Listen<ActorPreBeHurtEvent>(*m_master, [this](ActorPreBeHurtEvent& event) {
        // m_master is the one being hit, so it takes more: 2000 grows the damage by 0.2. The share
        // is read at each hit, so new arguments count from the next one on.
        event.Damage->Grow(static_cast<float>(m_amplify) / 10000);
    });
}
void StatusIgnoreDefense::SetParams(std::span<const int> args) {
    m_unit = At(args, 0);
    m_ignore = At(args, 1);
}
void StatusIgnoreDefense::OnStart() {
    Status::OnStart();
    // Comes before the damage of the actor's own hits is calculated. The share is added to what
    // the hit already ignores, so several sources sum up; 3000 adds 0.3.
    Listen<ActorPreCalculateEvent>(*m_master, [this](ActorPreCalculateEvent& event) {
        const float share = static_cast<float>(m_ignore) / 10000;
        if (m_unit == 1 || m_unit == 3) event.Param->DefenseIgnoreScale += share;
        if (m_unit == 2 || m_unit == 3) event.Param->MagicDefenseIgnoreScale += share;
    });
}
void StatusPropertyDodgeUp::SetParams(std::span<const int> args) {
    if (args.size() < 2) return;
    m_type = args[0];
    m_value = args[1];
}
void StatusPropertyDodgeUp::OnStart() {
    Status::OnStart();
    Listen<ActorPreBeCalculateEvent>(*m_master, [this](ActorPreBeCalculateEvent& event) {
        HurtCalculateParam& hit = *event.Param;
        const bool evades = (hit.DamageType == DamageType::Magic && (m_type == 2 || m_type == 3)) ||
                            (hit.DamageType == DamageType::Physical && (m_type == 1 || m_type == 3));
        // Takes its share of what isn't dodged yet: from 0.2, a value of 5000 gives 0.2 + 0.8 *
        // 0.5 = 0.6. So sources stack without passing 1, as long as the value is at most 10000.
        if (evades) hit.Dodge += (1 - hit.Dodge) * static_cast<float>(m_value) / 10000;
    });
}
void Status_413012::SetParams(std::span<const int> args) {
    m_last = At(args, 0);
    m_value = At(args, 1);
}
void Status_413012::OnStart() {
    Status::OnStart();
    Listen<ActorPostHurtTargetEvent>(*m_master, [this](ActorPostHurtTargetEvent& event) {
        ActorStatus* const statuses = event.Target ? event.Target->GetActorStatus() : nullptr;
        if (!statuses) return;
        // Modify type first, then the amount: the order in which
        // StatusPropertyChangeBase::SetParams() reads them.
        const int params[] = {PropertyModifier::SCALE, m_value};
        // A refusal by the target is only logged; the hit itself has already been dealt.
        if (!statuses->AddStatus(STATUS_ID, m_master, m_last, 0, false, params)) {
            Utility::Log(m_logger, m_master, event.Target, nullptr, "", "Immued.");
        }
    });
}
void Status_413019::SetParams(std::span<const int> args) {
    m_bounceTimes = At(args, 0);
    m_bounceRange = At(args, 1);
}
void Status_413019::OnStart() {
    Status::OnStart();
    Listen<ActorPreHurtTargetEvent>(*m_master, [this](ActorPreHurtTargetEvent& event) {
        // Here m_bounceRange is a share in 1/10000 by which ordinary hits grow, so 3000 adds 0.3.
        // Other kinds of damage stay as they are.
        if (event.Damage->IsOrdinary()) event.Damage->Grow(static_cast<float>(m_bounceRange) / 10000);
    });
}
void Status_423023::Reset(int uniqueId) {
    Status::Reset(uniqueId);
    // A plain fraction, not 1/10000: 0.2 here equals 2000 in the statuses that take arguments.
    // Without the option it is 0, a growth of nothing.
    m_modifier = OptionMap::ToFloat(GetOptionString("0", "0"), 0);
}
void Status_423023::OnStart() {
    Status::OnStart();
    Listen<ActorPreBeHurtEvent>(*m_master,
                                [this](ActorPreBeHurtEvent& event) { event.Damage->Grow(m_modifier); });
}
void Status_423026::SetParams(std::span<const int> args) {
    m_healthThreshold = At(args, 0);
    m_damageAmplify = At(args, 1);
}
void Status_423026::OnStart() {
    Status::OnStart();
    Listen<ActorPreBeHurtEvent>(*m_master, [this](ActorPreBeHurtEvent& event) {
        Damage& damage = *event.Damage;
        // Health exactly at the threshold still counts: with p1 at 30, the hit is amplified at 30
        // but not at 31.
        if (!damage.IsOrdinary() || m_healthThreshold < m_master->GetActorProperty()->GetPercentHP()) return;
        // Raises the scale but never lowers it, so of two such effects with 0.2 and 0.3 the larger
        // holds, and they don't add up to 0.5.
        damage.DamageScaleGrowOnly =
            std::max(damage.DamageScaleGrowOnly, static_cast<float>(m_damageAmplify) / 10000);
    });
}

// --- Names

void RegisterStatuses() {
    auto& classes = StatusClasses();
    classes.Add<StatusChangeProperty>();
    classes.Add<Status_413022>();
    classes.Add<StatusShield>();
    classes.Add<StatusProvocative>();
    classes.Add<StatusInvisibility>();
    classes.Add<StatusBleed>();
    classes.Add<StatusPoison>();
    classes.Add<StatusImmovable>();
    classes.Add<StatusStun>();
    classes.Add<StatusAmnesiac>();
    classes.Add<StatusChangeAttackMode>();
    classes.Add<StatusChangeAttackRange>();
    classes.Add<StatusDamageAmplify>();
    classes.Add<StatusIgnoreDefense>();
    classes.Add<StatusPropertyDodgeUp>();
    classes.Add<Status_413011>();
    classes.Add<Status_413012>();
    classes.Add<Status_413019>();
    classes.Add<Status_423023>();
    classes.Add<Status_423026>();

    // Names that differ only in the property and the sign share StatusPropertyChangeBase, so a new
    // one of this sort needs a row and no class. A scale of -1 turns an argument of 1500 into
    // -1500.
    struct Change {
        const char* m_name;
        PropertyType m_type;
        int m_scale;
    };
    static constexpr Change CHANGES[] = {
        {"StatusPropertyAttackUp", PropertyType::Attack, 1},
        {"StatusPropertyAttackDown", PropertyType::Attack, -1},
        {"StatusPropertyDefenceUp", PropertyType::Defence, 1},
        {"StatusPropertyDefenceDown", PropertyType::Defence, -1},
        {"StatusPropertyMagicDefenceUp", PropertyType::MagicDefence, 1},
        {"StatusPropertyMagicDefenceDown", PropertyType::MagicDefence, -1},
        {"StatusPropertyAttackSpeedUp", PropertyType::AttackSpeed, 1},
        {"StatusPropertyAttackSpeedDown", PropertyType::AttackSpeed, -1},
        {"StatusPropertyAttackIntervalUp", PropertyType::AttackInterval, 1},
        {"StatusPropertyAttackIntervalDown", PropertyType::AttackInterval, -1},
        {"StatusPropertyMaxHpUp", PropertyType::MaxHp, 1},
        {"StatusPropertyMoveSpeedDown", PropertyType::Speed, -1},
        {"Status_413006", PropertyType::AttackSpeed, 1},
        {"Status_413009", PropertyType::Attack, 1},
        {"Status_413025", PropertyType::Defence, 1},
        {"Status_423015", PropertyType::MagicDefence, -1},
    };
    for (const Change& change : CHANGES) {
        // Captured by value, so the creator keeps its own row after the loop has moved on.
        classes.Add(change.m_name, [change](const Template::BuffTemplate& buff, int uniqueId) {
            return std::make_unique<StatusPropertyChangeBase>(buff, uniqueId, change.m_type, change.m_scale);
        });
    }
}

}  // namespace VelmorGames
