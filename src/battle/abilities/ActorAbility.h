#pragma once

#include <array>
#include <memory>
#include <vector>

#include "battle/abilities/Ability.h"

namespace VelmorGames {

class SlotRenderer;

// Makes abilities by the skill table, and numbers them within their battle.
class AbilityManager {
    VELMOR_CLASS(AbilityManager);
    virtual ~AbilityManager() = default;

    uint32_t AssignUniqueId() { return ++m_abilityIdentity; }
    // Null, with a line in the log, when there is no such skill or class.
    std::unique_ptr<Ability> AssignAbility(int cid);
    void Reset() { m_abilityIdentity = 0; }

private:
    const DebugLogger m_logger{"AbilityManager"};
    uint32_t m_abilityIdentity = 0;
};

// The abilities of one unit, by slot. Steps them on each tick and tells them what happens to the unit.
class ActorAbility : public ActorComponent {
    VELMOR_CLASS(ActorAbility);
    static constexpr std::string_view PREFAB_PATH_ABILITY_USE_RANGE =
        "Features/SpecialRenderers/SlotRenderer.prefab";

    explicit ActorAbility(Actor* master);
    ~ActorAbility() override;

    bool Init() override;
    void Shutdown() override;
    void Reset() override;
    void Start() override;
    void Stop() override;
    void OnRecycle() override;
    void OnFixedUpdate(int time, int delta) override;
    void OnMasterHurted(Actor* source, Damage& damage) override;
    void OnMasterDied(Actor* killer) override;
    void OnMasterRevived() override;
    virtual void OnObjectLoaded(SceneObject* /*object*/) {}
    virtual void OnEnterCombat();
    virtual void OnLeaveCombat();
    virtual void OnActorEnterVision(Actor* actor);
    virtual void OnActorLeaveVision(Actor* actor);
    virtual void OnGroupPutOn(Actor* actor);
    virtual void OnGroupPutOff(Actor* actor);

    // At most the skill's highest level. One that was in the slot stays bound: it answers events, but isn't found
    // here any more. Null when it can't be made.
    Ability* AddSkill(int slot, int cid, int level);
    // Of a hero's card.
    void OnSpawnInfoChanged();

    Ability* GetAbilityByIndex(AbilityIndex index) const;
    Ability* GetAbilityByIndex(int index) const {
        return GetAbilityByIndex(static_cast<AbilityIndex>(index));
    }
    Ability* GetAbilityById(int cid) const;
    // Of exactly this class.
    template <class T>
    T* GetAbilityByType() const {
        for (Ability* ability : m_abilityList) {
            if (ability && ability->ClassName() == TypeName<T>()) return static_cast<T*>(ability);
        }
        return nullptr;
    }
    std::vector<Ability*> GetAbilities() const;
    // Of its attack; a single cell without one.
    const AbilityUseRange& GetAttackRange() const;

    // The cells that its attack reaches, on the ground about it, wherever it goes.
    void ShowAttackRange();
    void HideAttackRange();
    void OnPositionChanged(const Vec3& position);

private:
    template <class F>
    void ForEach(F tell);

    const DebugLogger m_logger{"ActorAbility"};
    std::vector<std::unique_ptr<Ability>> m_abilities;  // all, also those without a slot
    std::array<Ability*, static_cast<size_t>(AbilityIndex::Max)> m_abilityList{};
    platform::Subscription m_rangeLoad, m_moving;
    Ref<SceneObject> m_rangeObject;
    bool m_showing = false;
};

}  // namespace VelmorGames
