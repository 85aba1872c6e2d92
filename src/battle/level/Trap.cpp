/*
 * Runs a trap that lies on the field, strikes the cells about it at an interval and goes when its
 * time is up. Its numbers come from a table row or from a level's own settings and must be set
 * before PutOn, which starts the two countdowns from them. Each fixed update runs both down, and a
 * strike goes either to the delegate or to DoImpact, which puts debuffs on the opponents in range.
 * The range shown on the ground is loaded on first use and follows the trap.
 */
#include "battle/level/Trap.h"

#include "battle/BattleNumbers.h"
#include "battle/abilities/AbilityUseRange.h"
#include "battle/abilities/ActorAbility.h"
#include "battle/actors/ActorAppearance.h"
#include "battle/actors/ActorManager.h"
#include "battle/actors/BattleAssets.h"
#include "battle/actors/Effect.h"
#include "battle/actors/Status.h"
#include "battle/level/LevelExtension.h"
#include "battle/level/SlotRenderer.h"
#include "battle/level/ZoneManager.h"
#include "config/ConfigManager.h"
#include "platform/object/SceneObject.h"

namespace VelmorGames {

std::optional<TrapParam> TrapParam::Of(const Template::TrapTemplate& row) {
    constexpr int AFTER_ITS_STRIKE = 100;  // ms
    TrapParam param;
    param.SourceRace = ActorRace::Red;
    param.EffectHolding = row.DurationEffect;
    param.EffectExplode = row.BoomEffect;
    // Long enough to outlast its strike: with a Delay of 2000 and steps of 50 ms it strikes at
    // 2000 and goes at 2100, before a second one is due. With a Delay of 0 it strikes and goes in
    // its first update.
    param.PersistTime = row.Delay != 0 ? row.Delay + AFTER_ITS_STRIKE : 0;
    param.CheckInterval = row.Delay;
    param.ImpactRange = row.Range;
    param.AttackType = Trap::STRIKES_AREA;
    param.Debuffs = row.Buffs;
    return param;
}
std::optional<TrapParam> TrapParam::Of(const LevelExtensionTrap& extension) {
    // From 1 on, the Id names a row of the table and the other fields of the extension are
    // ignored; an unknown one gives no parameters at all.
    if (extension.Id >= 1) {
        const auto* const row = ConfigManager::Instance().FindTrapTemplate(extension.Id);
        return row ? Of(*row) : std::nullopt;
    }
    TrapParam param;
    param.SourceRace = ActorRace::Red;
    param.EffectHolding = extension.EffectHolding;
    param.EffectExplode = extension.EffectExplode;
    param.PersistTime = extension.PersistTime;
    param.CheckInterval = extension.CheckInterval;
    param.ImpactRange = extension.ImpactRange;
    param.AttackType = Trap::STRIKES_AREA;
    // These four are not read by DoImpact; they reach the delegate with the rest of the
    // parameters. No debuffs are set on this path.
    param.Param1 = extension.Param1;
    param.Param2 = extension.Param2;
    param.Param3 = extension.Param3;
    param.Param4 = extension.Param4;
    return param;
}

Trap::Trap(const Template::HeroTemplate& actorTemplate) : Ammo(actorTemplate) {
    m_subType = XAMMO_SUBTYPE::TRAP;
}

void Trap::SetParam(TrapImpactDelegate proc, TrapParam param) {
    m_proc = std::move(proc);
    m_param = std::move(param);
}

bool Trap::Initialize() {
    return Ammo::Initialize() && InitZone() && InitReport();
}
void Trap::RestoreAvatar() {
    // Names Actor's version outright, so one in Ammo would be passed over.
    Actor::RestoreAvatar();
}

void Trap::PutOn(int vpos) {
    Ammo::PutOn(vpos);
    m_trapStarted = true;
    if (!m_param || !m_actorAppearance) return;
    if (m_param->EffectHolding > 0) AppendEffect(m_param->EffectHolding);
    SetPosition(GetPosition());
    SyncAppearance();
    m_persistTime = m_param->PersistTime;
    m_impactTime = m_param->CheckInterval;
}

void Trap::OnFixedUpdate(int time, int delta) {
    Ammo::OnFixedUpdate(time, delta);
    // Without parameters a trap stays idle: it neither strikes nor runs out.
    if (!m_trapStarted || !m_param) return;
    m_impactTime -= delta;
    if (m_impactTime < 1) {
        // Added rather than set, so the overshoot is not lost: with an interval of 500 and steps
        // of 200 it strikes at 600, 1000 and 1600. There is at most one strike in an update,
        // however long the step.
        m_impactTime += m_param->CheckInterval;
        if (m_proc) {
            m_proc(*this, *m_param);
        } else {
            DoImpact();
        }
    }
    // Runs down after the strike, so one that falls in the last update still takes place.
    m_persistTime -= delta;
    if (m_persistTime < 1) Stop();
}

bool Trap::FindFilter(Int2 /*center*/, const Actor& target) const {
    // Reads m_param unchecked; OnFixedUpdate has made sure of it before a strike.
    return !target.IsActorDied() && target.GetActorProperty() && !target.GetActorProperty()->IsInvisibale() &&
           target.GetActorRace() != m_param->SourceRace;
}

void Trap::DoImpact() {
    ZoneManager* const zones = GetZoneManager();
    // ImpactRange counts from 1 and the ranges from 0. PlaceRange does the same, so the cells
    // shown are those struck.
    const AbilityUseRange* const range = AbilityUseRange::GetRange(m_param->ImpactRange - 1);
    if (m_param->AttackType != STRIKES_AREA || !range || !zones) return;
    // Plays even when nobody stands in range.
    if (m_param->EffectExplode > 0 && GetEffectManager()) {
        GetEffectManager()->AppendEffect(GetPosition(), {}, m_param->EffectExplode);
    }
    // Gathered first, because a status may end an actor or change the zones while they are being
    // searched. The references are tested again before each debuff.
    std::vector<Ref<Actor>> struck;
    for (Actor* actor :
         zones->FindInZone(GetZonePosition(), range->Slots,
                           [this](Int2 center, const Actor& target) { return FindFilter(center, target); })) {
        struck.push_back(actor);
    }
    for (const Ref<Actor>& target : struck) {
        for (const DebuffParam& debuff : m_param->Debuffs) {
            // Leaves only this target's remaining debuffs; the next target still gets its own.
            if (!target || !target->GetActorStatus()) break;
            const int params[] = {debuff.Param1, debuff.Param2};
            if (target->GetActorStatus()->AddStatus(debuff.Id, this, debuff.Duration, 0, false, params)) {
                m_logger.LogFormat(
                    "陷阱增加状态：目标卡牌ID={0}，状态ID={1}，持续时间={2}，参数1={3}，参数2={4}",
                    target->GetActorId(), debuff.Id, debuff.Duration, debuff.Param1, debuff.Param2);
            } else {
                m_logger.Log("Immued.");
            }
        }
    }
}

void Trap::Stop() {
    // Cleared first, so an update that still arrives does nothing.
    m_trapStarted = false;
    Recycle();
}
void Trap::PutOff(bool isDied) {
    Ammo::PutOff(isDied);
    m_trapStarted = false;
    SetPosition(UNDER_THE_FIELD);
    SetRotation(0, 0, 0);
    SyncAppearance();
    ActorPutDownEvent event;
    event.IsActorDied = isDied;
    // Fired after the move, so listeners find the trap already off the field.
    FireEvent(event);
    Recycle();
}
void Trap::Shutdown() {
    // Ended first, as the callback of a load still under way would write to this trap.
    m_rangeLoad.End();
    if (SceneObject* const range = m_rangeObject.Get()) GetAssets()->Release(range);
    m_rangeObject = nullptr;
    Ammo::Shutdown();
}

// --- Its range on the ground

void Trap::ShowAttackRange() {
    // Set before anything else: PlaceRange does nothing without it, and a load under way reads it
    // when it finishes.
    m_showing = true;
    if (SceneObject* const range = m_rangeObject.Get()) {
        range->SetActive(true);
        PlaceRange(GetPosition());
    } else if (GetAssets() && m_rangeLoad.IsEnded()) {
        m_rangeLoad = GetAssets()->Instantiate(ActorAbility::PREFAB_PATH_ABILITY_USE_RANGE, nullptr,
                                               [this](SceneObject* object) {
                                                   m_rangeObject = object;
                                                   if (!object) return;
                                                   // The wish may have changed during the load: if
                                                   // HideAttackRange came in between, the object
                                                   // arrives switched off.
                                                   object->SetActive(m_showing);
                                                   PlaceRange(GetPosition());
                                               });
    }
}
void Trap::HideAttackRange() {
    m_showing = false;
    // The object is kept for the next time and does not follow the trap while hidden;
    // ShowAttackRange places it anew.
    if (SceneObject* const range = m_rangeObject.Get()) range->SetActive(false);
}
void Trap::OnPositionChanged(float x, float y, float z) {
    Ammo::OnPositionChanged(x, y, z);
    PlaceRange({x, y, z});
}
void Trap::PlaceRange(const Vec3& position) {
    SceneObject* const object = m_rangeObject.Get();
    if (!m_showing || !object || !m_param) return;
    const AbilityUseRange* const range = AbilityUseRange::GetRange(m_param->ImpactRange - 1);
    if (range) ShowRange(*object, *this, position, range->Slots);
}

}  // namespace VelmorGames
