/*
 * Creates the abilities of a unit, keeps them and passes the unit's events on to them.
 * AssignAbility makes one from the skill table; AddSkill puts it into a slot, called from Init for
 * units other than heroes and from OnSpawnInfoChanged for heroes. m_abilities owns them, while
 * m_abilityList only points at the one now in each slot: lookups and what ForEach sends go by
 * slot, recycling, reset and shutdown by owner. The last part draws the attack's cells with an
 * object that is loaded when first wanted and kept until Stop.
 */
#include "battle/abilities/ActorAbility.h"

#include <algorithm>

#include "battle/abilities/AbilitySkill.h"
#include "battle/actors/ActorManager.h"
#include "battle/actors/BattleAssets.h"
#include "battle/behaviours/Hero.h"
#include "battle/level/SlotRenderer.h"
#include "config/ConfigManager.h"
#include "platform/object/SceneObject.h"
#include "session/model/Card.h"

namespace VelmorGames {

// The number is taken before anything can fail, so a failed call leaves a gap. Numbers start at 1,
// since the counter is raised before it is returned.
std::unique_ptr<Ability> AbilityManager::AssignAbility(int cid) {
    const uint32_t uid = AssignUniqueId();
    const Template::SkillTemplate* const skill = ConfigManager::Instance().FindSkillTemplate(cid);
    if (!skill) return nullptr;
    std::unique_ptr<Ability> ability = AbilityClasses().Create(skill->Script, uid, *skill);
    if (!ability) {
        m_logger.ErrorFormat("Can't find ability[{0}]'s script, [{1}]", cid, skill->Script);
        return nullptr;
    }
    ability->Init();
    if (const AbilityData* const data = FindAbilityData(cid)) ability->BindData(data);
    return ability;
}

ActorAbility::ActorAbility(Actor* master) : ActorComponent(master) {}
ActorAbility::~ActorAbility() = default;

bool ActorAbility::Init() {
    const Template::HeroTemplate* const record = m_master->GetActorTemplate();
    if (!record) return false;
    if (dynamic_cast<const Hero*>(m_master)) return true;  // a hero has those of its card
    // The last digit of a skill's id is its slot: 10203 goes to slot 3. A skill that can't be
    // added doesn't make Init fail.
    for (const auto& skill : record->Skills)
        AddSkill(skill.SkillId % 10, skill.SkillId, skill.Level);
    return true;
}

Ability* ActorAbility::AddSkill(int slot, int cid, int level) {
    if (slot < 0 || slot >= static_cast<int>(AbilityIndex::Max)) {
        m_logger.WarningFormat("Skill {0} has no slot {1}", cid, slot);
        return nullptr;
    }
    AbilityManager* const abilities = GetActorManager() ? GetActorManager()->GetAbilityManager() : nullptr;
    std::unique_ptr<Ability> made = abilities ? abilities->AssignAbility(cid) : nullptr;
    if (!made) {
        m_logger.ErrorFormat("Can't assign ability by {0}, level = {1}", cid, level);
        return nullptr;
    }
    // The vector may move its entries when it grows, but not the abilities they own, so the
    // pointers in m_abilityList stay good.
    Ability* const ability = m_abilities.emplace_back(std::move(made)).get();
    // Level and index are set before Bind, so what Bind sets off can already read them. A level of
    // 12 with a highest of 10 becomes 10.
    ability->SetLevel(std::min(level, ConfigManager::Instance().FindSKillMaxLevel(cid)));
    ability->SetIndex(static_cast<AbilityIndex>(slot));
    ability->Bind(m_master);
    // Slot 0 is the attack; the unit's attack distance follows it, also when a later call replaces
    // it.
    if (slot == 0 && m_master->GetActorProperty()) {
        m_master->GetActorProperty()->SetAttackDistance(ability->GetCastDistance());
    }
    m_abilityList[static_cast<size_t>(slot)] = ability;
    return ability;
}

void ActorAbility::OnSpawnInfoChanged() {
    const auto* const hero = dynamic_cast<const Hero*>(m_master);
    if (!hero || !hero->GetSpawnInfo()) return;
    for (const auto& [slot, skill] : hero->GetSpawnInfo()->SkillArray()) {
        if (skill && skill->Level() != 0) AddSkill(slot, skill->Id, skill->Level());
    }
    // Has to come after the loop, which fills the active slot. A cost of 30 sets the highest
    // energy to 30000; without an active skill it is left alone.
    const auto* const active = dynamic_cast<const AbilityActive*>(GetAbilityByIndex(AbilityIndex::Active));
    if (active && m_master->GetActorProperty()) {
        m_master->GetActorProperty()->SetFinalMaxEP(active->GetEnergeticCost() * 1000);
    }
}

Ability* ActorAbility::GetAbilityByIndex(AbilityIndex index) const {
    const auto place = static_cast<size_t>(index);
    return place < m_abilityList.size() ? m_abilityList[place] : nullptr;
}
Ability* ActorAbility::GetAbilityById(int cid) const {
    for (Ability* ability : m_abilityList) {
        if (ability && static_cast<int>(ability->GetConfigId()) == cid) return ability;
    }
    return nullptr;
}
std::vector<Ability*> ActorAbility::GetAbilities() const {
    std::vector<Ability*> abilities;
    std::copy_if(m_abilityList.begin(), m_abilityList.end(), std::back_inserter(abilities),
                 [](const Ability* ability) { return ability != nullptr; });
    return abilities;
}
const AbilityUseRange& ActorAbility::GetAttackRange() const {
    return m_abilityList[0] ? m_abilityList[0]->GetUseRange() : AbilityUseRange::OfId(1);
}

// --- What happens to the unit

template <class F>
void ActorAbility::ForEach(F tell) {
    // Only those in a slot are told, in slot order. The array has a fixed size, so an ability may
    // add a skill meanwhile without breaking the loop; one put into a later slot is told as well.
    for (Ability* ability : m_abilityList) {
        if (ability) tell(*ability);
    }
}
void ActorAbility::OnFixedUpdate(int time, int delta) {
    ForEach([=](Ability& ability) { ability.OnUpdate(time, delta); });
}
void ActorAbility::OnMasterHurted(Actor* source, Damage& damage) {
    // The Ref is asked again for each ability, as one of them may bring about the attacker's end;
    // those after it then get null. They share one damage, so each sees what those before it
    // changed.
    const Ref<Actor> attacker = source;
    ForEach([&](Ability& ability) { ability.OnMasterHurt(attacker.Get(), damage); });
}
void ActorAbility::OnMasterDied(Actor* killer) {
    const Ref<Actor> who = killer;
    ForEach([&](Ability& ability) { ability.OnMasterDie(who.Get()); });
}
void ActorAbility::OnMasterRevived() {
    ForEach([](Ability& ability) { ability.OnMasterRevive(); });
}
void ActorAbility::OnEnterCombat() {
    ForEach([](Ability& ability) { ability.OnEnterCombat(); });
}
void ActorAbility::OnLeaveCombat() {
    ForEach([](Ability& ability) { ability.OnLeaveCombat(); });
}
void ActorAbility::OnActorEnterVision(Actor* actor) {
    const Ref<Actor> who = actor;
    ForEach([&](Ability& ability) {
        // An actor that has gone is not reported at all here, while OnMasterHurted and
        // OnMasterDied pass on null.
        if (who) ability.OnActorEnterVision(who.Get());
    });
}
void ActorAbility::OnActorLeaveVision(Actor* actor) {
    const Ref<Actor> who = actor;
    ForEach([&](Ability& ability) {
        if (who) ability.OnActorLeaveVision(who.Get());
    });
}
void ActorAbility::OnGroupPutOn(Actor* actor) {
    ForEach([=](Ability& ability) { ability.OnGroupPutOn(actor); });
}
void ActorAbility::OnGroupPutOff(Actor* actor) {
    ForEach([=](Ability& ability) { ability.OnGroupPutOff(actor); });
}

void ActorAbility::Start() {
    ForEach([](Ability& ability) { ability.OnMasterStart(); });
    m_moving = m_master->onActorPositionChanged.Subscribe(
        [this](float x, float y, float z) { OnPositionChanged({x, y, z}); });
    m_moving.EndWith(Disposer());
}
void ActorAbility::Stop() {
    ForEach([](Ability& ability) { ability.OnMasterStop(); });
    // Ending the load keeps its callback, which holds this, from coming after the stop. With
    // m_rangeObject empty, a later ShowAttackRange loads a new one.
    m_moving.End();
    m_rangeLoad.End();
    if (SceneObject* const range = m_rangeObject.Get()) m_master->GetAssets()->Release(range);
    m_rangeObject = nullptr;
}
void ActorAbility::OnRecycle() {
    for (const auto& ability : m_abilities)
        ability->OnMasterRecycle();
}
void ActorAbility::Reset() {
    ActorComponent::Reset();
    for (const auto& ability : m_abilities)
        ability->OnMasterReset();
}
void ActorAbility::Shutdown() {
    // Slots are emptied and the owners moved out first, so whatever Unbind or Shutdown calls back
    // finds no abilities here. They are destroyed only when the function ends, after all have been
    // unbound.
    m_abilityList.fill(nullptr);
    const auto abilities = std::move(m_abilities);
    m_abilities.clear();
    for (const auto& ability : abilities) {
        ability->Unbind();
        ability->Shutdown();
    }
}

// --- Its range on the ground

void ActorAbility::ShowAttackRange() {
    m_showing = true;
    if (SceneObject* const range = m_rangeObject.Get()) {
        range->SetActive(true);
        OnPositionChanged(m_master->GetPosition());
    } else if (m_master->GetAssets() && m_rangeLoad.IsEnded()) {
        m_rangeLoad = m_master->GetAssets()->Instantiate(PREFAB_PATH_ABILITY_USE_RANGE, nullptr,
                                                         [this](SceneObject* object) {
                                                             m_rangeObject = object;
                                                             if (!object) return;
                                                             // HideAttackRange may have been called during the
                                                             // load, so the present wish counts, not the one that
                                                             // began it.
                                                             object->SetActive(m_showing);
                                                             OnPositionChanged(m_master->GetPosition());
                                                         });
    }
}
void ActorAbility::HideAttackRange() {
    m_showing = false;
    if (SceneObject* const range = m_rangeObject.Get()) range->SetActive(false);
}
void ActorAbility::OnPositionChanged(const Vec3& position) {
    SceneObject* const range = m_rangeObject.Get();
    if (m_showing && range && m_abilityList[0])
        ShowRange(*range, *m_master, position, GetAttackRange().Slots);
}

}  // namespace VelmorGames
