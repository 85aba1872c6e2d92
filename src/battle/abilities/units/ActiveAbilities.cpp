/*
 * Defines six skills on top of the common ability classes and registers them. They change single
 * steps of a use: PreUseAbility starts what accompanies it, UseAbility or Calculate strikes,
 * ContinueAbility strikes again, and PostUseAbility closes it. Three of them build on
 * LastingSkill, which brings the early ends of a use to one Undo. A blow can end the caster or the
 * ability itself, so the loops that deal blows go over Refs and look at self and m_master before
 * they go on.
 */
#include <algorithm>

#include "battle/abilities/ActorAbility.h"
#include "battle/abilities/units/UnitAbilities.h"
#include "battle/actors/ActorAppearance.h"
#include "battle/actors/BattleAssets.h"
#include "battle/actors/Effect.h"
#include "battle/actors/Status.h"
#include "battle/behaviours/HeroBehavior.h"
#include "battle/level/ZoneManager.h"

// Skills that the player casts and that take more than one blow.
namespace VelmorGames {

namespace {

// Has something going on while it is used, which Undo ends: when the use is aborted or broken off, when its unit
// leaves the fight, and when the battle is over. A use that is finished calls it itself.
template <class Base>
class LastingSkill : public Base {
public:
    using Base::Base;
    // Undo comes after the base in all four overrides, and several can follow each other, as when
    // a use is broken off and the unit then leaves the fight. An Undo therefore has to do no harm
    // the second time.
    void AbortAbility() override {
        Base::AbortAbility();
        Undo();
    }
    void BreakAbility(AbilityUseState state, BreakType breakType, int param) override {
        Base::BreakAbility(state, breakType, param);
        Undo();
    }
    void OnLeaveCombat() override {
        Base::OnLeaveCombat();
        Undo();
    }
    void OnMasterStop() override {
        Base::OnMasterStop();
        Undo();
    }

protected:
    // Also when nothing is going on.
    virtual void Undo() = 0;
};

// Strikes everybody in its shape again and again while it lasts; no energy comes in meanwhile.
class Joan_Active : public LastingSkill<AbilityActive> {
    VELMOR_CLASS(Joan_Active);
    using AbilityActive::PreUseAbility;
    using AbilityActive::UseAbility;
    using LastingSkill::LastingSkill;

    // Asks for the effects early, so that casting needn't wait for them; the one that LightCells
    // uses is among the graphic references. Ids of 0 or less are passed over.
    void OnMasterBind() override {
        AbilityActive::OnMasterBind();
        EffectManager* const effects = m_master->GetEffectManager();
        if (!effects || !m_data) return;
        for (const EffectReference& reference : m_data->graphicReferences) {
            if (reference.effectId > 0) effects->PreloadEffect(reference.effectId);
        }
        if (m_data->bulletGraphic.effectId > 0) effects->PreloadEffect(m_data->bulletGraphic.effectId);
    }
    void PreUseAbility(int count) override {
        AbilityActive::PreUseAbility(count);
        if (!m_master || !m_master->GetActorProperty()) return;
        LightCells();
        // The flag records that this skill shut off the energy. It keeps the calls of SetGainable
        // in pairs, even if PreUseAbility runs twice before Undo.
        if (!m_isHoldingEnergy) m_master->GetActorProperty()->SetGainable(false);
        m_isHoldingEnergy = true;
    }
    // One strike at everybody who is in the shape now, as FindTarget is asked each time. It sets
    // the wait for the next strike and returns Continue, never Success, so it doesn't finish the
    // use by itself.
    UseResult UseAbility(int /*count*/) override {
        m_interval = GetCooldownTime();
        const Ref<Ability> self = this;
        PlayEffectAndSound(PlayTime::OnUseAbility, m_master, m_target.Get());
        for (const Ref<Actor>& target : RefsOf(FindTarget())) {
            if (target && !target->IsActorDied()) CalculateDamage(target.Get());
            if (!self || !m_master) return UseResult::Fail;
        }
        return UseResult::Continue;
    }
    UseResult ContinueAbility(int /*time*/, int delta) override {
        // With a wait of 500 and steps of 33 ms the 16th step brings it to -28 and strikes.
        // UseAbility then starts again from the full wait: the 28 ms are not carried over, and one
        // step never strikes twice.
        m_interval -= delta;
        return m_interval <= 0 ? UseAbility(0) : UseResult::Continue;
    }
    void PostUseAbility() override {
        AbilityActive::PostUseAbility();
        Undo();
    }

protected:
    void Undo() override {
        for (const Ref<Effect>& effect : std::exchange(m_effects, {})) {
            if (effect) effect->Stop();
        }
        // Energy is let in again only if this skill had shut it off. The flag goes down even when
        // the unit is gone.
        if (!std::exchange(m_isHoldingEnergy, false)) return;
        if (m_master && m_master->GetActorProperty()) m_master->GetActorProperty()->SetGainable(true);
    }

private:
    void LightCells() {
        const auto light = m_data ? std::ranges::find(m_data->graphicReferences, PlayTime::Custom1,
                                                      &EffectReference::playTime)
                                  : std::vector<EffectReference>::const_iterator();
        EffectManager* const effects = m_master->GetEffectManager();
        const ZoneManager* const zones = GetZoneManager();
        // m_data has to be tested first: without it light is an empty iterator, which mustn't be
        // compared.
        if (!m_data || light == m_data->graphicReferences.end() || !effects || !zones) return;
        const Vec3 here = m_master->GetPosition();
        const Int2 cell = zones->WorldToZone(here);
        // A cell is one world unit wide, and a step's y runs along z: from cell {3, 4} the step
        // {-1, 2} lights cell {2, 6}, at x - 1 and z + 2. Cells off the field are left out.
        for (const Int2& step : GetUseRange().Slots) {
            if (!zones->IsValidZone({cell.x + step.x, cell.y + step.y})) continue;
            Vec3 place = here + Vec3{static_cast<float>(step.x), 0, static_cast<float>(step.y)};
            place.y = here.y + m_master->SampleHeight(place);
            if (Effect* const effect = effects->AppendEffect(place, {}, light->effectId))
                m_effects.emplace_back(effect);
        }
    }

    int m_interval = 0;  // ms
    bool m_isHoldingEnergy = false;
    std::vector<Ref<Effect>> m_effects;
};

// Gathers itself for a while, and goes off.
class YiXing_Active : public LastingSkill<AbilityActive> {
    VELMOR_CLASS(YiXing_Active);
    static constexpr int CHANNEL_EFFECT = 200143;
    using AbilityActive::PreUseAbility;
    using LastingSkill::LastingSkill;

    void Reset(uint32_t uid) override {
        AbilityActive::Reset(uid);
        attackRates.clear();
        // Cuts the list at its commas, so the default gives four rates. In the last round find
        // returns npos, min turns that into the length, and begin lands beyond it, which ends the
        // loop: for 2.5,3 it goes from 0 to 4 to 6.
        const std::string rates(GetOptionString("0", "2.5,3,3.5,4"));
        for (size_t begin = 0; begin < rates.size();) {
            const size_t end = std::min(rates.find(',', begin), rates.size());
            attackRates.push_back(std::strtof(rates.substr(begin, end - begin).c_str(), nullptr));
            begin = end + 1;
        }
    }
    int GetUsingTime() const override {
        // The table counts in seconds, the use in ms: 3 becomes 3000.
        return m_levelTemplate ? m_levelTemplate->LastTime * 1000 : AbilityActive::GetUsingTime();
    }
    void PreUseAbility(int count) override {
        AbilityActive::PreUseAbility(count);
        IBattleAssets* const assets = m_master ? m_master->GetAssets() : nullptr;
        if (!assets || !m_data) return;
        const auto sound =
            std::ranges::find(m_data->soundReferences, PlayTime::Custom1, &SoundReference::playTime);
        if (sound == m_data->soundReferences.end()) return;
        m_soundPlayingId = assets->PlaySound(sound->databaseName, sound->soundName);
    }
    void PostUseAbility() override {
        const Ref<Ability> self = this;
        AbilityActive::PostUseAbility();
        if (!self || !m_master) return;
        // Both tests guard Explode, which takes 1 from the smaller of the level and the number of
        // rates: at 0 that unsigned value would wrap round. The overrides in LastingSkill add only
        // Undo, no blast.
        if (m_level > 0 && !attackRates.empty()) Explode();
        if (self) Undo();
    }

protected:
    void Undo() override {
        if (!m_master) return;
        if (m_data) {
            for (const EffectReference& effect : m_data->graphicReferences) {
                if (effect.playTime == PlayTime::OnUseAbility)
                    m_master->StopEffectByConfigId(effect.effectId);
            }
        }
        m_master->StopEffectByConfigId(CHANNEL_EFFECT);
        // 0 stands for no sound. Taking the id out keeps a second call from stopping it again.
        const uint32_t sound = std::exchange(m_soundPlayingId, 0);
        if (sound != 0 && m_master->GetAssets()) m_master->GetAssets()->StopSound(sound);
    }

private:
    void Explode() {
        // Levels count from 1, places from 0: with the four default rates level 3 takes 3.5, and
        // level 6 takes the last, 4. An attack of 1000 gives 3500 at level 3.
        const size_t step = std::min(static_cast<size_t>(m_level), attackRates.size()) - 1;
        Damage blast;
        blast.DamageType = DamageType::Physical;
        blast.DamageResult = DamageResult::Normal;
        blast.Value = attackRates[step] * static_cast<float>(m_master->GetActorProperty()->GetFinalAttack());
        m_logger.Log("爆炸伤害");
        HurtCalculateParam param;
        param.CasterId = m_master->GetActorId();
        const Filter filter = [this](Int2 center, const Actor& target) {
            return PostFindFilter(center, target);
        };
        const Ref<Ability> self = this;
        for (const Ref<Actor>& target : RefsOf(FindTarget(GetUseRange().Slots, m_useCount, filter))) {
            if (target) target->Hurt(blast, param);
            if (!self || !m_master) return;
        }
    }
    // Whatever layer they are on.
    bool PostFindFilter(Int2 /*center*/, const Actor& target) const {
        const ActorProperty* const numbers = target.GetActorProperty();
        if (!numbers || target.IsActorDied() || !target.IsInCombat()) return false;
        // Damage types 1 and 2 need a target that is assailable; for other types this isn't asked.
        const bool isHit = m_template->DamageType == 1 || m_template->DamageType == 2;
        if (isHit && !numbers->IsAssailable()) return false;
        const bool isMaster = &target == m_master;
        const bool isFoe = IsEnemyByRace(m_master, target);
        // One matching flag is enough. The caster doesn't count as a Friend, so a skill that is to
        // reach both needs Self too.
        const bool isWanted = (HasFlag(UseTarget(), AbilityUseTarget::Enemy) && isFoe) ||
                              (HasFlag(UseTarget(), AbilityUseTarget::Self) && isMaster) ||
                              (HasFlag(UseTarget(), AbilityUseTarget::Friend) && !isMaster && !isFoe);
        return isWanted && FindCustomFilter(target);
    }

    std::vector<float> attackRates;  // by level
    uint32_t m_soundPlayingId = 0;
};

// Also puts a status on every enemy in a shape of its own.
class BaiSong_Active : public AbilityActive {
    VELMOR_CLASS(BaiSong_Active);
    using AbilityActive::AbilityActive;
    using AbilityActive::UseAbility;
    UseResult UseAbility(Actor* target, int count) override {
        const Ref<Ability> self = this;
        const UseResult result = AbilityActive::UseAbility(target, count);
        // The status comes only on top of a successful use, and the result of that use is returned
        // whatever becomes of the status.
        if (result != UseResult::Success || !self || !m_master || !GetZoneManager()) return result;
        // This option is a place from 0 on, not a number from the skill table: 5 means the shape
        // that OfId knows as 6.
        const AbilityUseRange* const shape = AbilityUseRange::GetRange(GetOptionInt("0"));
        if (!shape) return result;
        Action action;
        action.ActionType = static_cast<int32_t>(ActionType::AppendStatus);
        action.Param1 = GetOptionSubInt("1", 0);
        action.Param2 = GetOptionSubInt("1", 1);
        action.Param3 = GetOptionSubInt("1", 2);
        // Grows with the level: a base of 3000 and 500 a level give 3000 at level 1 and 4500 at
        // level 4.
        action.Param4 = GetOptionSubInt("1", 3) + GetOptionInt("2") * (m_level - 1);
        if (action.Param1 == 0) return result;
        const auto reached = GetZoneManager()->FindInZone(
            m_master->GetZonePosition(), shape->Slots,
            [this](Int2, const Actor& other) { return IsStruckByRace(m_master, other); });
        for (const Ref<Actor>& enemy : RefsOf(reached)) {
            if (enemy) ExecuteAction(action, enemy.Get());
        }
        return result;
    }
};

// The hero strikes around himself at once.
class SunWuKong_Active : public AbilityActive {
    VELMOR_CLASS(SunWuKong_Active);
    using AbilityActive::AbilityActive;
    using AbilityActive::UseAbility;
    UseResult UseAbility(Actor* target, int count) override {
        const Ref<Ability> self = this;
        const UseResult result = AbilityActive::UseAbility(target, count);
        // The result isn't asked, so UsePassive2 also follows a use that didn't succeed, as long
        // as the caster is still there. With another behaviour the cast gives null and nothing
        // more happens.
        if (!self || !m_master) return result;
        auto* const behavior = dynamic_cast<HeroSunWuKong_Behavior*>(m_master->GetActorBehavior());
        if (behavior) behavior->UsePassive2();
        return result;
    }
};
// Gains its energy while it prepares, so also when nobody is hit, then strikes everyone it finds
// in one go.
class SunWuKong_Passive_02 : public AbilityPassive {
    VELMOR_CLASS(SunWuKong_Passive_02);
    using AbilityPassive::AbilityPassive;
    using AbilityPassive::PreUseAbility;
    using AbilityPassive::UseAbility;
    void PreUseAbility(int count) override {
        AbilityPassive::PreUseAbility(count);
        if (!m_master) return;
        ActorAppearance* const appearance = m_master->GetActorAppearance();
        if (appearance && m_data && m_data->prepareAnimationType != AnimationType::None) {
            appearance->PlayAnimation(m_data->prepareAnimationType);
        }
        PlayEffectAndSound(PlayTime::OnPreUseAbility, m_master, nullptr);
        if (GetEnergyRecover() > 0) GainEP(GetEnergyRecover());
    }
    UseResult UseAbility(int /*count*/) override {
        PlayEffectAndSound(PlayTime::OnUseAbility, m_master, nullptr);
        HurtCalculateParam param = GetHurtCalculateParam();
        param.Prompt = m_template->DamageNum == 1;
        const Ref<Ability> self = this;
        for (const Ref<Actor>& target : RefsOf(FindAllTarget())) {
            if (!target) continue;
            // The Damage handed in is empty, unlike the blast of YiXing_Active; the one that comes
            // back tells whether the blow missed. Hurt may also remove the target, hence the
            // second look at it.
            const Damage damage = target->Hurt(Damage(), param);
            if (!self || !m_master) return UseResult::Fail;
            if (damage.DamageResult != DamageResult::Miss && target) TryDoAction(target.Get());
            if (!self || !m_master) return UseResult::Fail;
        }
        return UseResult::Success;
    }

private:
    void TryDoAction(Actor* target) {
        if (!m_levelTemplate || target->IsActorDied()) return;
        for (const Action& action : m_levelTemplate->Actions) {
            if (static_cast<TriggerTime>(action.TriggerTime) != TriggerTime::WaitingForTrigger) continue;
            // Probability is in ten-thousandths: 2500 gives a chance of 0.25. Each action is
            // rolled on its own.
            if (CheckProbability(static_cast<float>(action.Probability) * 0.0001f))
                ExecuteAction(action, target);
        }
    }
};

// About itself, for as long as its active skill lasts.
class MaoTouFaShi_Attack_02 : public LastingSkill<AbilitySkill> {
    VELMOR_CLASS(MaoTouFaShi_Attack_02);
    static constexpr int LASTING_EFFECT = 200131;
    using LastingSkill::LastingSkill;
    Actor* FindBestTarget() override { return m_master; }
    int GetUsingTime() const override {
        // The active skill's present level is read on each call, so this use follows its length: a
        // LastTime of 5 gives 5000. Without an active skill or its level the base decides.
        const auto* const active =
            m_master ? dynamic_cast<const AbilityActive*>(m_master->GetAbilityByIndex(AbilityIndex::Active))
                     : nullptr;
        const auto* const level = active ? active->GetSkillLevelTemplate() : nullptr;
        return level ? level->LastTime * 1000 : AbilitySkill::GetUsingTime();
    }
    void Calculate(Actor* target) override {
        const Ref<Ability> self = this;
        // With a count above 1 targets are searched anew and the one passed in isn't used;
        // otherwise it is the only one.
        for (const Ref<Actor>& one : RefsOf(m_useCount > 1 ? FindTarget() : std::vector<Actor*>{target})) {
            if (one && !one->IsActorDied()) HitByKind(one.Get());
            if (!self || !m_master) return;
        }
    }
    void PostUseAbility() override {
        AbilitySkill::PostUseAbility();
        Undo();
    }

protected:
    void Undo() override {
        if (m_master) m_master->StopEffectByConfigId(LASTING_EFFECT);
    }
};

}  // namespace

void RegisterActiveAbilities() {
    // The classes sit in an unnamed namespace, so other code can reach them only through this
    // registry. A new one needs a line here before a skill's Script can name it.
    auto& classes = AbilityClasses();
    classes.Add<Joan_Active>();
    classes.Add<YiXing_Active>();
    classes.Add<BaiSong_Active>();
    classes.Add<SunWuKong_Active>();
    classes.Add<SunWuKong_Passive_02>();
    classes.Add<MaoTouFaShi_Attack_02>();
}

}  // namespace VelmorGames
