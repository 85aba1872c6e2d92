#pragma once

#include <algorithm>
#include <array>
#include <bit>
#include <cstdint>

#include "battle/actors/ActorComponent.h"
#include "platform/math/Vec.h"

namespace VelmorGames::Template {
struct HeroTemplate;
}

namespace VelmorGames {

// A number that isn't found by looking for it in memory.
template <class T>
class MaskedValue {
    static_assert(sizeof(T) == 4);

public:
    MaskedValue() : m_mask(NextMask()), m_bits(m_mask) {}
    T Get() const { return std::bit_cast<T>(m_bits ^ m_mask); }
    void Set(T value) { m_bits = std::bit_cast<uint32_t>(value) ^ m_mask; }

private:
    static uint32_t NextMask() {
        static uint32_t s_mask = 0x5bd1e995;
        return s_mask = s_mask * 1664525u + 1013904223u;
    }
    uint32_t m_mask;
    uint32_t m_bits;
};

// One number of a unit: ceil(finalFactor * (ceil(factor * base) + extra)) + finalExtra. Change moves the result
// itself, as hits do with health; the next recomputation takes that back.
class CombatProperty {
public:
    void Reset(int baseValue);
    void SetBaseValue(int value);
    void ChangeBaseExtra(int delta);
    void ChangeBaseFactor(float delta);
    void ChangeFinalExtra(int delta);
    void ChangeFinalFactor(float delta);
    void SetDirty();

    int GetFinalValue() const { return m_final.Get(); }
    void SetFinalValue(int value) { m_final.Set(value); }
    void Change(int delta) { m_final.Set(m_final.Get() + delta); }
    void Refresh() {}

private:
    int32_t m_base = 0;
    int32_t m_extra = 0;
    float m_factor = 1;
    int32_t m_finalExtra = 0;
    float m_finalFactor = 1;
    MaskedValue<int32_t> m_final;
};

// A unit's numbers, and what it may do at the moment. What several causes can forbid at once is counted: each takes
// one away when it begins and gives it back when it ends.
class ActorProperty : public ActorComponent {
    VELMOR_CLASS(ActorProperty);

    explicit ActorProperty(Actor* master);

    bool Init() override;
    // Once all components are there.
    virtual void PostInit();
    void Reset() override;
    void OnUpdate(int time, int delta) override;
    void OnMasterRevived() override;
    virtual void OnObjectBind(platform::SceneObject* object);

    // --- Numbers
    int GetFinalProperty(PropertyType type) const { return Of(type).GetFinalValue(); }
    float GetBaseProperty(PropertyType type) const { return static_cast<float>(GetFinalProperty(type)); }
    int GetFinalHp() const { return GetFinalProperty(PropertyType::Hp); }
    int GetFinalMaxHp() const { return GetFinalProperty(PropertyType::MaxHp); }
    int GetFinalAttack() const { return GetFinalProperty(PropertyType::Attack); }
    // 0 only for the dead.
    uint8_t GetPercentHP() const;
    float GetMoveSpeed() const;
    static constexpr float GetTurnSpeed() { return 720; }  // degrees a second
    int GetElemental() const;
    int GetProfession() const;
    int GetLevel() const { return m_level; }
    int GetQuality() const { return m_quality; }
    float GetAttackDistance() const { return m_attackDistance; }
    void SetAttackDistance(float distance) { m_attackDistance = distance; }
    int getPower() const;

    void SetBaseValue(PropertyType type, int value) { Of(type).SetBaseValue(value); }
    void ChangeBaseValue(PropertyType type, int value) { Of(type).SetBaseValue(value); }
    void ChangeBaseExtra(PropertyType type, int delta) { Of(type).ChangeBaseExtra(delta); }
    void ChangeBaseFactor(PropertyType type, float delta) { Of(type).ChangeBaseFactor(delta); }
    void ChangeFinalExtra(PropertyType type, int delta) { Of(type).ChangeFinalExtra(delta); }
    void ChangeFinalFactor(PropertyType type, float delta) { Of(type).ChangeFinalFactor(delta); }
    void ChangeValue(PropertyType type, int delta) { Of(type).Change(delta); }
    void SetFinalValue(PropertyType type, int value) { Of(type).SetFinalValue(value); }
    void ChangeCriticalRate(int delta) { ChangeValue(PropertyType::CriticalRate, delta); }
    void ChangeCriticalMultiplier(int delta) { ChangeValue(PropertyType::CriticalMultiplier, delta); }

    // These tell the actor, so that it walks and strikes at the new speed.
    void ChangeMoveSpeedFinalExtra(int delta);
    void ChangeMoveSpeedFinalFactor(float delta);
    void ChangeAttackSpeedFinalExtra(int delta);
    void ChangeAttackSpeedFinalFactor(float delta);

    // Health has no floor. Returns the new one.
    float ChangeHp(float delta);

    // --- Energy, in thousandths
    void GainEP(float ep);
    bool CostEP();  // all or nothing
    bool IsEPFull() const;
    float GetFinalEP() const { return m_finalEP.Get(); }
    void SetFinalEP(float ep);
    void InternalSetFinalEP(float ep) { m_finalEP.Set(ep); }
    void RefreshEP();
    float GetFinalMaxEP() const { return static_cast<float>(m_maxEP); }
    void SetFinalMaxEP(int ep) { m_maxEP = ep; }
    void GainEPByTime(int deltaMs);
    float GetFinalEPRegen() const { return m_finalEPRegen; }
    void SetBaseEPRegen(float regen);
    float GetBaseMPRegen() const { return m_baseEPRegen; }
    void RefreshMPRegen();
    bool IsGainable() const { return m_gainable > 0; }
    void SetGainable(bool value) { m_gainable = Capped(m_gainable, value); }

    // --- What it may do
    bool IsMovable() const { return m_movable > 0; }
    void SetMovable(bool value) { m_movable += Step(value); }
    bool IsAttackable() const { return m_attackable > 0; }
    void SetAttackable(bool value) { m_attackable += Step(value); }
    bool IsAbilityable() const { return m_abilityable > 0; }
    void SetAbilityable(bool value) { m_abilityable += Step(value); }
    bool IsAssailable() const { return m_assailable >= 1 && m_invisibale == 0; }
    void SetAssailable(bool value) { m_assailable += Step(value); }
    bool IsInvisibale() const { return m_invisibale > 0; }
    void SetInvisibale(bool value) { m_invisibale += Step(value); }
    bool IsRevivable() const { return m_revivable > 0; }
    void SetRevivable(bool value) { m_revivable = Capped(m_revivable, value); }
    bool IsBlockable() const { return m_blockable > 0; }
    void SetBlockable(bool value) { m_blockable = Capped(m_blockable, value); }
    // False while something holds its attention.
    bool GetChangeTarget() const { return m_changeTarget > 0; }
    void SetChangeTarget(bool bAble);
    bool CanBeKnockback() const { return m_beknockable > 0; }
    void SetBeKnockable(bool value) { m_beknockable += Step(value); }
    // Its passive abilities don't answer.
    bool IsOblivious() const { return m_oblivious > 0; }
    void SetOblivious(bool value);
    void SetProvocative(uint64_t targetId) { m_provocateId = targetId; }
    bool IsProvocative() const { return m_provocateId != 0; }
    uint64_t GetProvocateId() const { return m_provocateId; }
    void ResetPropertyFlags();

    int16_t BlockCount = 0;  // how many enemies it can hold
    int ActiveCost = 0;      // of the next deployment

    bool IsActorDied() const { return m_died; }
    void SetActorDied(bool value) { m_died = value; }
    ActorRace GetActorRace() const { return m_actorRace; }
    void SetActorRace(ActorRace race) { m_actorRace = race; }

    // `time` is the battle's clock when it entered.
    void SetInCombat(bool value, float time);
    bool IsInCombat() const { return m_isInCombat; }
    // How long it has been there, in ms; 0 for those who come by themselves.
    float GetInCombatTime() const;

    // --- Place; the actor keeps its model in step
    const platform::Vec3& GetPosition() const { return m_position; }
    void SetPosition(const platform::Vec3& position) { m_position = position; }
    void SetPosition(float x, float y, float z) { m_position = {x, y, z}; }
    const platform::Vec3& GetRotation() const { return m_rotation; }
    void SetRotation(const platform::Vec3& rotation) { m_rotation = rotation; }
    void SetRotation(float x, float y, float z) { m_rotation = {x, y, z}; }
    const platform::Vec3& GetStartPosition() const { return m_startPosition; }
    void SetStartPosition(const platform::Vec3& position) { m_startPosition = position; }
    const platform::Vec3& GetStartRotation() const { return m_startRotation; }
    void SetStartRotation(const platform::Vec3& rotation) { m_startRotation = rotation; }

    // --- Growth. A level or quality without a record leaves the numbers as they are and is logged.
    void OnLevelUp(int oldLevel, int newLevel);
    void OnQualityUp(int oldQuality, int newQuality);
    void SetAllBaseValue(int newLevel);
    // Back to full health, without energy; its next deployment costs more.
    void OnMasterPutDown();

    // --- Hits and heals, worked out for this unit as their target
    Damage CalcDamage(const Damage& input, const HurtCalculateParam& param);
    bool CalcDodge(float dodge);
    float CalcDefence(float ignoreScale) const;
    float CalcMagicDefence(float ignoreScale) const;
    static float CalcCriticalMultiple(float multi, float modifier);
    Heal CalcHeal(const Heal& input, const HealCalculateParam& param) const;

private:
    static constexpr size_t PROPERTY_COUNT = static_cast<size_t>(PropertyType::Costs) + 2;
    CombatProperty& Of(PropertyType type) { return m_properties[PlaceOf(type)]; }
    const CombatProperty& Of(PropertyType type) const { return m_properties[PlaceOf(type)]; }
    // What is no property shares the place of "Unknown".
    static size_t PlaceOf(PropertyType type) {
        const auto place = static_cast<size_t>(static_cast<int32_t>(type) + 1);
        return place < PROPERTY_COUNT ? place : 0;
    }
    static constexpr int16_t Step(bool value) { return value ? 1 : -1; }
    static int16_t Capped(int16_t counter, bool value) {
        return static_cast<int16_t>(std::min(counter + Step(value), 1));
    }

    const Template::HeroTemplate* m_template = nullptr;
    ActorRace m_actorRace = ActorRace::Green;
    int m_level = 1;
    int m_quality = 0;
    std::array<CombatProperty, PROPERTY_COUNT> m_properties;
    platform::Vec3 m_startPosition, m_startRotation, m_position, m_rotation;
    float m_attackDistance = 0;
    bool m_died = false;
    int16_t m_movable = 1, m_attackable = 1, m_abilityable = 1, m_assailable = 1, m_changeTarget = 1,
            m_beknockable = 1, m_gainable = 1, m_blockable = 1;
    int16_t m_invisibale = 0, m_revivable = 0;
    int m_oblivious = 0;
    bool m_isInCombat = false;
    float m_inCombatTime = 0;
    uint64_t m_provocateId = 0;
    MaskedValue<float> m_finalEP;
    int m_maxEP = 0;
    float m_factorEP = 1;
    float m_baseEPRegen = 0, m_extraEPRegen = 0, m_factorEPRegen = 1, m_finalEPRegen = 0;
    int m_putDownTimes = 0;
};

}  // namespace VelmorGames
