/*
 * Gives particular units attacks that reach more actors, hit harder or are launched differently
 * from a plain strike, along with passives that some of these attacks read. Shared behaviour sits
 * in base classes and templates, and the concrete classes pick one and set its constants. Option
 * values read in Reset pass through GetHurtCalculateParam into Hurt. For missiles, UseAbility and
 * EmitMissile launch them, and OnMissileImpacted strikes and spreads the hit. A hit or trigger can
 * remove the ability, its master or the target, so methods hold Refs and test them again before
 * going on.
 */
#include <algorithm>

#include "battle/abilities/ActorAbility.h"
#include "battle/abilities/units/UnitAbilities.h"
#include "battle/actors/ActorManager.h"
#include "battle/actors/SpatialComponents.h"
#include "battle/actors/StatusCatalogue.h"
#include "battle/behaviours/Missile.h"
#include "battle/level/Barrier.h"
#include "battle/level/ZoneManager.h"

// Attacks that do more than their kind: they splash, bounce, strike others as well, or pierce.
namespace VelmorGames {

namespace {

constexpr int SECOND_TARGET_STATUS = 413011;
constexpr int BESIDE = 6;  // the shape around a cell
// Highest shape id that Splash accepts. A skill whose option 0 is 21 or -1 makes its main hit and
// no splash.
constexpr int LAST_SHAPE = 20;

// --- Stronger by a passive of the same unit
class BonusPassive : public AbilityPassive {
public:
    using AbilityPassive::AbilityPassive;
    // Linear in level: option 0 at level 1, plus option 1 for each level above it. With 0.1 and
    // 0.05, level 3 gives 0.1 + 0.05 * 2 = 0.2.
    float GetApplify() const {
        return GetOptionFloat("0") + GetOptionFloat("1") * static_cast<float>(GetLevel() - 1);
    }
};
// Adds no behaviour. The separate type is what WithBonus looks for with dynamic_cast, so an attack
// reacts to its own passive and not to another BonusPassive.
class HuiHou_Passive_02 : public BonusPassive {
    VELMOR_CLASS(HuiHou_Passive_02);
    using BonusPassive::BonusPassive;
};
class TianHuo_Passive_02 : public BonusPassive {
    VELMOR_CLASS(TianHuo_Passive_02);
    using BonusPassive::BonusPassive;
};
class YunXing_Passive_02 : public BonusPassive {
    VELMOR_CLASS(YunXing_Passive_02);
    using BonusPassive::BonusPassive;
};

// Wraps an attack so that the given passive, if the master has it in slot Passive2, raises
// AttackModifier. It overrides the virtual GetHurtCalculateParam, so hits that Base builds through
// that call get the bonus too.
template <class Passive, class Base>
class WithBonus : public Base {
public:
    using Base::Base;
    HurtCalculateParam GetHurtCalculateParam() override {
        HurtCalculateParam param = Base::GetHurtCalculateParam();
        // The this-> is needed because Base depends on a template parameter; a bare GetMaster
        // would not be looked up there.
        const Actor* const master = this->GetMaster();
        const auto* const passive =
            master ? dynamic_cast<const Passive*>(master->GetAbilityByIndex(AbilityIndex::Passive2))
                   : nullptr;
        // Added to what Base has set, not put in its place. With no master, an empty slot or a
        // passive of another type, the param stays as Base made it.
        if (passive) param.AttackModifier += passive->GetApplify();
        return param;
    }
};

// --- Weaker hits on those around the one that is struck
class SplashAttack : public AbilityFarAttack {
public:
    // Bits to be combined: SHOWS_LANDING | SHOWS_IMPACTS is 3 and turns on both displays. Such a
    // combination is an int and doesn't convert back to Way, hence the int parameter of the
    // constructor.
    enum Way { PLAIN = 0, SHOWS_LANDING = 1, SHOWS_IMPACTS = 2 };
    SplashAttack(uint32_t uid, const Template::SkillTemplate& skill, int way)
        : AbilityFarAttack(uid, skill), m_way(way) {}

    // Option 0 is the id of the splash shape, option 1 the factor on Intensity for those around.
    void Reset(uint32_t uid) override {
        AbilityFarAttack::Reset(uid);
        m_range = GetOptionInt("0");
        m_intensityScale = GetOptionFloat("1");
    }
    bool OnMissileImpacted(Actor* target, Missile* missile, MissileParam* param) override {
        const Ref<Ability> self = this;
        const Ref<Actor> struck = target;
        // Taken before the base strikes, as the target may be gone afterwards while the splash
        // still needs its cell.
        const Int2 centre = target ? target->GetZonePosition() : Int2();
        const bool hasEnded = AbilityFarAttack::OnMissileImpacted(target, missile, param);
        // An impact that the base doesn't report as ended makes no splash yet. The test of target
        // only asks whether there was one at all; from here on struck stands in for it, since the
        // raw pointer may no longer be valid.
        if (!hasEnded || !self || !m_master || !target) return hasEnded;
        if (m_way & SHOWS_LANDING) PlayEffectAndSound(PlayTime::Custom1, m_master, struck.Get());
        Splash(centre, struck.Get());
        return true;
    }

protected:
    // Strikes those in the shape around centre with a scaled copy of this attack, leaving out the
    // one already struck in full. It may end the ability or its master, so callers must not rely
    // on either afterwards.
    void Splash(Int2 centre, const Actor* struck) {
        // A shape id outside 0 to 20 or a scale of zero or less switches the splash off.
        const bool isOn = m_range >= 0 && m_range <= LAST_SHAPE && m_intensityScale > 0;
        if (!isOn || !GetZoneManager()) return;
        const Ref<Ability> self = this;
        const auto around =
            GetZoneManager()->FindInZone(centre, AbilityUseRange::OfId(m_range).Slots, UsualFilter());
        // Held as Refs because one hit may remove actors further down the list; those come up null
        // and are skipped.
        for (const Ref<Actor>& target : RefsOf(around)) {
            if (!target || target.Get() == struck) continue;
            // Built anew for each victim so that the scale is applied once. With Intensity 1 and
            // scale 0.5 they each get 0.5; reusing one param would give 0.5, then 0.25.
            HurtCalculateParam param = GetHurtCalculateParam();
            param.Intensity *= m_intensityScale;
            const Damage damage = target->Hurt(Damage(), param);
            // The hit may have ended this ability, and the next step reads its members.
            if (!self || !m_master) return;
            const bool isShown = (m_way & SHOWS_IMPACTS) && damage.DamageResult != DamageResult::Miss;
            if (isShown) PlayEffectAndSound(PlayTime::OnImpact, m_master, target.Get());
        }
    }

private:
    int m_way;
    // Id of a shape, not a distance in cells.
    int m_range = 0;
    // Zero until Reset has run, which keeps Splash switched off.
    float m_intensityScale = 0;
};

// Plays Custom1 on the one struck, then OnImpact on each of the others that the splash doesn't
// miss.
class ALaBoMoNv_Attack_01 : public SplashAttack {
    VELMOR_CLASS(ALaBoMoNv_Attack_01);
    ALaBoMoNv_Attack_01(uint32_t uid, const Template::SkillTemplate& skill)
        : SplashAttack(uid, skill, SHOWS_LANDING | SHOWS_IMPACTS) {}
};
class ALaBoMoNv_Attack_02 : public ALaBoMoNv_Attack_01 {
    VELMOR_CLASS(ALaBoMoNv_Attack_02);
    using ALaBoMoNv_Attack_01::ALaBoMoNv_Attack_01;
};
// Splash asks for its param through the virtual call, so the bonus of HuiHou_Passive_02
// strengthens the hits on those around as well.
class HuiHou_Attack_01 : public WithBonus<HuiHou_Passive_02, SplashAttack> {
    VELMOR_CLASS(HuiHou_Attack_01);
    HuiHou_Attack_01(uint32_t uid, const Template::SkillTemplate& skill)
        : WithBonus(uid, skill, SHOWS_IMPACTS) {}
};
// Works like HuiHou_Attack_01, but looks for YunXing_Passive_02.
class YunXing_Attack_01 : public WithBonus<YunXing_Passive_02, SplashAttack> {
    VELMOR_CLASS(YunXing_Attack_01);
    YunXing_Attack_01(uint32_t uid, const Template::SkillTemplate& skill)
        : WithBonus(uid, skill, SHOWS_IMPACTS) {}
};
// Takes the bonus without a splash, as its Base is AbilityFarAttack itself.
class TianHuo_Attack_01 : public WithBonus<TianHuo_Passive_02, AbilityFarAttack> {
    VELMOR_CLASS(TianHuo_Attack_01);
    using WithBonus::WithBonus;
};
// With neither bit set, the splash hurts those around without playing effects for them.
class KuLouWuShi_G2_Attack_01 : public SplashAttack {
    VELMOR_CLASS(KuLouWuShi_G2_Attack_01);
    KuLouWuShi_G2_Attack_01(uint32_t uid, const Template::SkillTemplate& skill)
        : SplashAttack(uid, skill, PLAIN) {}
};
class XiaoEMo_Attack_01 : public SplashAttack {
    VELMOR_CLASS(XiaoEMo_Attack_01);
    XiaoEMo_Attack_01(uint32_t uid, const Template::SkillTemplate& skill)
        : SplashAttack(uid, skill, SHOWS_IMPACTS) {}
    // Splashes around a directly calculated hit too, in addition to the inherited splash on
    // missile impact. The cell is again read before the hit, and Custom1 isn't played on this
    // path.
    void Calculate(Actor* target) override {
        const Ref<Ability> self = this;
        const Ref<Actor> struck = target;
        const Int2 centre = target ? target->GetZonePosition() : Int2();
        SplashAttack::Calculate(target);
        if (self && m_master && target) Splash(centre, struck.Get());
    }
};

// --- Through armour
class PiercingAttack : public AbilityFarAttack {
public:
    using AbilityFarAttack::AbilityFarAttack;
    // Option 0 is the share of defence to ignore, on top of what the base param already ignores.
    void Reset(uint32_t uid) override {
        AbilityFarAttack::Reset(uid);
        m_defenceIgnoreScale = GetOptionFloat("0");
    }
    HurtCalculateParam GetHurtCalculateParam() override {
        HurtCalculateParam param = AbilityFarAttack::GetHurtCalculateParam();
        // Adds up with other sources: 0.2 from the base and an option of 0.3 make 0.5.
        param.DefenseIgnoreScale += m_defenceIgnoreScale;
        return param;
    }

private:
    float m_defenceIgnoreScale = 0;
};
class DianZiYanJuJiShou_Attack_01 : public PiercingAttack {
    VELMOR_CLASS(DianZiYanJuJiShou_Attack_01);
    using PiercingAttack::PiercingAttack;
};
class ZhiZhuNvWang_Attack_01 : public PiercingAttack {
    VELMOR_CLASS(ZhiZhuNvWang_Attack_01);
    using PiercingAttack::PiercingAttack;
};

// --- Now and then a hit that nothing softens; the passive holds the chance
class AMiYa_Passive_01 : public AbilityPassive {
    VELMOR_CLASS(AMiYa_Passive_01);
    using AbilityPassive::AbilityPassive;
    // Option 0 is the chance at level 1, option 1 what each further level adds.
    void Reset(uint32_t uid) override {
        AbilityPassive::Reset(uid);
        m_default = GetOptionFloat("0");
        m_grow = GetOptionFloat("1");
    }
    using AbilityPassive::CheckProbability;
    // With 0.15 and 0.05, level 4 asks for 0.15 + 0.05 * 3 = 0.3. The using declaration above
    // keeps the inherited overload visible, which this one would otherwise hide.
    bool CheckProbability() { return CheckProbability(m_default + m_grow * static_cast<float>(m_level - 1)); }

private:
    float m_default = 0, m_grow = 0;
};
class AMiYa_Attack_01 : public AbilityFarAttack {
    VELMOR_CLASS(AMiYa_Attack_01);
    using AbilityFarAttack::AbilityFarAttack;
    using AbilityFarAttack::CalculateDamage;
    // Asks the passive in slot Passive1 for a roll. If it succeeds, this method replaces the
    // base's way of striking, so it has to raise the triggers before and after the hit and play
    // the impact effect itself.
    void CalculateDamage(Actor* target) override {
        auto* const passive =
            m_master ? dynamic_cast<AMiYa_Passive_01*>(m_master->GetAbilityByIndex(AbilityIndex::Passive1))
                     : nullptr;
        // The roll stands last, so it is made only when there is a target and a passive.
        if (!target || !passive || !passive->CheckProbability())
            return AbilityFarAttack::CalculateDamage(target);
        const Ref<Ability> self = this;
        const Ref<Actor> struck = target;
        ExecuteAction(TriggerTime::OnActorPreHurtTarget, target);
        // The actions just run may have removed any of the three, and all are needed for the hit.
        if (!self || !m_master || !struck) return;
        Damage real;
        // Only the type is set beforehand; the attack's own numbers still come in with
        // GetHurtCalculateParam.
        real.DamageType = DamageType::Real;
        const Damage damage = struck->Hurt(real, GetHurtCalculateParam());
        if (!self || !m_master) return;
        if (damage.DamageResult != DamageResult::Miss)
            PlayEffectAndSound(PlayTime::OnImpact, m_master, struck.Get());
        // Raised after a miss as well; just the effect above depends on the result.
        ExecuteAction(TriggerTime::OnActorPostHurtTarget, struck.Get());
    }
};

// --- Its shots strike everybody beside their target, and never bounce
class BurstAttack : public AbilityFarAttack {
public:
    using AbilityFarAttack::AbilityFarAttack;
    // Doesn't call the base, so it makes the main hit, its effect and its trigger itself, then
    // hands the neighbours to HurtOther. It returns true on every path and doesn't ask for another
    // target, which is why the missile ends here.
    bool OnMissileImpacted(Actor* target, Missile* missile, MissileParam* param) override {
        if (!target || !missile || !param) return true;
        const Ref<Ability> self = this;
        const Ref<Actor> struck = target;
        const Int2 centre = target->GetZonePosition();
        // Uses the param that the missile carries rather than building a new one. The resulting
        // damage is kept because HurtOther may pass it on.
        const Damage damage = target->Hurt(Damage(), param->CalculateParam);
        if (!self || !m_master) return true;
        if (damage.DamageResult != DamageResult::Miss)
            PlayEffectAndSound(PlayTime::OnImpact, m_master, struck.Get());
        ExecuteAction(TriggerTime::OnUseAbility, struck.Get());
        if (!self || !m_master || !GetZoneManager()) return true;
        // Centred on the cell where the target stood before the hit, and filtered by
        // IsStruckByRace instead of the UsualFilter that splashes use.
        const auto beside = GetZoneManager()->FindInZone(
            centre, AbilityUseRange::OfId(BESIDE).Slots,
            [this](Int2, const Actor& other) { return IsStruckByRace(m_master, other); });
        for (const Ref<Actor>& other : RefsOf(beside)) {
            if (!other || other.Get() == struck.Get()) continue;
            // Whoever is spared raises no OnUseAbility either.
            if (!HurtOther(*other, damage, *param)) continue;
            // Two tests are needed: HurtOther may end the ability before the trigger, and the
            // trigger may end it before the next neighbour.
            if (self && m_master) ExecuteAction(TriggerTime::OnUseAbility, other.Get());
            if (!self || !m_master) return true;
        }
        return true;
    }

protected:
    // False for whom it spares.
    virtual bool HurtOther(Actor& other, const Damage& dealt, const MissileParam& param) = 0;
};
// Each by his own armour; barriers are spared.
class SiZuHuoPao_Attack_01 : public BurstAttack {
    VELMOR_CLASS(SiZuHuoPao_Attack_01);
    using BurstAttack::BurstAttack;

protected:
    bool HurtOther(Actor& other, const Damage&, const MissileParam& param) override {
        // Returning before the hit tells the caller to skip the trigger for this one too.
        if (dynamic_cast<const Barrier*>(&other)) return false;
        // Starts from an empty Damage with the missile's param, so the amount is worked out for
        // this actor and not taken from the first.
        other.Hurt(Damage(), param.CalculateParam);
        return true;
    }
};
// What the first one took, whatever they wear.
class Kojiro_Attack_02 : public BurstAttack {
    VELMOR_CLASS(Kojiro_Attack_02);
    using BurstAttack::BurstAttack;

protected:
    // If the first one's damage has Value 120, each neighbour is sent 120 as well. The type and
    // result are set here instead of copied, and the empty param keeps the missile's modifiers
    // from being applied a second time.
    bool HurtOther(Actor& other, const Damage& dealt, const MissileParam&) override {
        Damage same;
        same.DamageType = DamageType::Real;
        same.DamageResult = DamageResult::Normal;
        same.Value = dealt.Value;
        other.Hurt(same, {});
        return true;
    }
};

// --- Two targets at once while the active skill lasts
template <class Base>
class TwofoldAttack : public Base {
public:
    using Base::Base;

protected:
    // Asked anew for each use, so the second target comes and goes with the status.
    bool IsTwofold() const { return this->m_master && this->m_master->HasStatus(SECOND_TARGET_STATUS); }
    // Asks for two because the first is likely to be among them. With A struck, finding A and B
    // gives B, and finding A alone gives null.
    Actor* SecondTarget(const Actor* first) {
        for (Actor* target : this->FindTarget(this->GetUseRange().Slots, 2, this->UsualFilter())) {
            if (target != first) return target;
        }
        return nullptr;
    }
};
class JiXieWuShi_Attack_01 : public TwofoldAttack<AbilityNearAttack> {
    VELMOR_CLASS(JiXieWuShi_Attack_01);
    using TwofoldAttack::TwofoldAttack;
    // The first target goes through the whole base Calculate, the second through CalculateDamage
    // only.
    void Calculate(Actor* target) override {
        const Ref<Ability> self = this;
        const Ref<Actor> first = target;
        AbilityNearAttack::Calculate(target);
        if (!self || !IsTwofold()) return;
        // If the first is gone by now, first.Get() is null and whoever is found first counts as
        // the second.
        if (Actor* const second = SecondTarget(first.Get())) CalculateDamage(second);
    }
};
class JiXieWuShi_Attack_02 : public TwofoldAttack<AbilityFarAttack> {
    VELMOR_CLASS(JiXieWuShi_Attack_02);
    using AbilityFarAttack::UseAbility;
    using TwofoldAttack::TwofoldAttack;
    // The base fires at m_target, then a second missile goes to someone else. The result is the
    // base's own, whether or not a second target was found.
    UseResult UseAbility(int count) override {
        const Ref<Ability> self = this;
        const UseResult result = AbilityFarAttack::UseAbility(count);
        if (!self || !IsTwofold() || !m_data) return result;
        Actor* const second = SecondTarget(m_target.Get());
        // The last argument is the number of bounces; zero here, where other attacks pass
        // m_bulletBounceTimes.
        Missile* const missile = second ? EmitMissile(second, m_data->bulletGraphic, 0) : nullptr;
        if (missile) missile->Play();
        return result;
    }
    HurtCalculateParam GetHurtCalculateParam() override {
        HurtCalculateParam param = AbilityFarAttack::GetHurtCalculateParam();
        // A fixed amount off, not a factor: Intensity 1 becomes 0.8 and 1.5 becomes 1.3 while
        // there is one target. With the status both missiles keep the full value.
        if (!IsTwofold()) param.Intensity -= 0.2f;
        return param;
    }
};

// --- Those that it holds
class XingXing_Attack_02 : public WithOwnData<AbilityNearAttack> {
    VELMOR_CLASS(XingXing_Attack_02);
    using AbilityNearAttack::PreUseAbility;
    using AbilityNearAttack::UseAbility;
    using WithOwnData::WithOwnData;
    // Swaps the two animations on each use, before the base prepares it. From any value but
    // Skill01 the next is Skill01. The choice is remembered in m_own itself, so no extra counter
    // is needed.
    void PreUseAbility(int count) override {
        m_own.prepareAnimationType = m_own.prepareAnimationType == AnimationType::Skill01
                                         ? AnimationType::Skill02
                                         : AnimationType::Skill01;
        AbilityNearAttack::PreUseAbility(count);
    }
    // After a successful use, strikes the others that the master's collision holds blocked.
    UseResult UseAbility(int count) override {
        const Ref<Ability> self = this;
        const UseResult result = AbilityNearAttack::UseAbility(count);
        // Any other result, Continue included, leaves the held ones alone.
        if (result != UseResult::Success || !self || !m_master || !m_master->GetActorCollision())
            return result;
        for (const Ref<Actor>& held : RefsOf(m_master->GetActorCollision()->GetBlocked())) {
            // The base has dealt with m_target already, so striking it here would hurt it twice.
            if (!held || held.Get() == m_target.Get() || held->IsActorDied()) continue;
            if (held->GetActorProperty()->IsAssailable()) CalculateDamage(held.Get());
            // Leaves the loop only, so the base's result is still returned.
            if (!self || !m_master) break;
        }
        return result;
    }
};
class GeDouWa_Attack_02 : public AbilityNearAttack {
    VELMOR_CLASS(GeDouWa_Attack_02);
    using AbilityNearAttack::AbilityNearAttack;
    // Accepts those whose provoking status was cast by this very master; being provoked by
    // somebody else doesn't count.
    bool FindCustomFilter(const Actor& target) const override {
        const Status* const held = target.GetStatus(StatusManager::COMMON_STATUS_ID_PROVOCATIVE);
        return m_master && held && held->GetCasterId() == m_master->GetActorId();
    }
};

// --- Missiles that go on to others
class BouncingAttack : public AbilityFarAttack {
public:
    using AbilityFarAttack::AbilityFarAttack;

protected:
    // From whom it has just struck to the next one in this shape: somebody new if possible. Null for nobody.
    Actor* NextTarget(uint64_t currentId, const AbilityUseRange& shape, bool mayReturn) {
        // Noted before the search, so the current one counts as known. An id may get in twice when
        // a missile comes back, which does no harm as the list is only searched.
        m_hited.push_back(currentId);
        const Actor* const current = FindActorById(currentId);
        if (!current || !GetZoneManager()) return nullptr;
        Actor* known = nullptr;
        for (Actor* other :
             GetZoneManager()->FindInZone(current->GetZonePosition(), shape.Slots, UsualFilter())) {
            // With mayReturn the current one stays in the running, but merely as a fallback, since
            // its id is already listed.
            if (!mayReturn && other == current) continue;
            // After A and B, a C in the shape is returned at once. Without C, the first known one
            // in the order of FindInZone is returned after the loop.
            if (std::ranges::find(m_hited, other->GetActorId()) == m_hited.end()) return other;
            if (!known) known = other;
        }
        return known;
    }
    // Reuses the missile: it flies on from where it is and tracks the new target. The raised
    // BounceCount is what Lizardfolk_Attack_02 reads at the next impact.
    void SendOn(Missile& missile, Actor& target) {
        const Vec3 from = missile.GetPosition();
        missile.ResetFly(MissileMotionMode::Track, from, (target.GetPosition() - from).Normalised(),
                         GetBulletSpeed(), target.GetActorId());
        ++missile.GetParam()->BounceCount;
    }
    // Derived classes must clear it in PreUseAbility, as nothing here does. Otherwise victims of
    // earlier uses would be passed over in favour of new ones.
    std::vector<uint64_t> m_hited;  // by this use's missiles
};
class Lizardfolk_Attack_01 : public BouncingAttack {
    VELMOR_CLASS(Lizardfolk_Attack_01);
    static constexpr int WEAPON_LEFT_EFFECT_ID = 200013, WEAPON_RIGHT_EFFECT_ID = 200014;
    static constexpr int BOUNCE_RANGE = 16;
    using BouncingAttack::BouncingAttack;

    void Reset(uint32_t uid) override {
        BouncingAttack::Reset(uid);
        m_defenceIgnoreScale = GetOptionFloat("0");
    }
    // Ignores defence in the way PiercingAttack does, repeated here because this class descends
    // from BouncingAttack.
    HurtCalculateParam GetHurtCalculateParam() override {
        HurtCalculateParam param = BouncingAttack::GetHurtCalculateParam();
        param.DefenseIgnoreScale += m_defenceIgnoreScale;
        return param;
    }
    using BouncingAttack::PreUseAbility;
    void PreUseAbility(int count) override {
        m_hited.clear();
        BouncingAttack::PreUseAbility(count);
    }
    using AbilitySkill::EmitMissile;
    Missile* EmitMissile() override {
        if (!m_data || !m_master) return nullptr;
        // Sides alternate with the count of shots: 0 fires right with mainGraphic, 1 left with
        // subGraphic, 2 right again.
        const bool isRight = m_usedTimes % 2 == 0;
        const EffectReference& graphic = isRight ? m_data->mainGraphic : m_data->subGraphic;
        m_master->AppendEffect(isRight ? WEAPON_RIGHT_EFFECT_ID : WEAPON_LEFT_EFFECT_ID,
                               graphic.positionOnNode);
        return EmitMissile(graphic, m_bulletBounceTimes);
    }
    bool ChangeTarget(Missile* missile, uint64_t currentTargetId) override {
        // May come back to the one just struck, so a missile can go on even when nobody else is in
        // the shape.
        Actor* const next = NextTarget(currentTargetId, AbilityUseRange::OfId(BOUNCE_RANGE), true);
        if (next) SendOn(*missile, *next);
        return next != nullptr;
    }

private:
    float m_defenceIgnoreScale = 0;
};
class Lizardfolk_Attack_02 : public BouncingAttack {
    VELMOR_CLASS(Lizardfolk_Attack_02);
    static constexpr int WEAPON_EFFECT_ID = 200017, STATUS_ID = 413019;
    using BouncingAttack::BouncingAttack;
    using BouncingAttack::PreUseAbility;
    using BouncingAttack::UseAbility;

    void PreUseAbility(int count) override {
        BouncingAttack::PreUseAbility(count);
        m_hited.clear();
        const auto* const status =
            m_master ? dynamic_cast<const Status_413019*>(m_master->GetStatus(STATUS_ID)) : nullptr;
        // The status decides the number of bounces; without it there are none, and
        // m_bulletBounceRange keeps its last value. This has to be set before UseAbility, which
        // hands the number to EmitMissile.
        m_bulletBounceTimes = status ? status->GetBounceTimes() : 0;
        if (status) m_bulletBounceRange = status->GetBounceRange();
    }
    // Fires twice: the base's own missile, then one with subGraphic that carries the bounces.
    // Effects at both weapon nodes come first.
    UseResult UseAbility(int count) override {
        if (!m_data || !m_master) return UseResult::Fail;
        m_master->AppendEffect(WEAPON_EFFECT_ID, m_data->subGraphic.positionOnNode);
        m_master->AppendEffect(WEAPON_EFFECT_ID, m_data->mainGraphic.positionOnNode);
        const Ref<Ability> self = this;
        const UseResult result = BouncingAttack::UseAbility(count);
        if (!self || !m_master) return result;
        if (Missile* const bouncing = EmitMissile(m_data->subGraphic, m_bulletBounceTimes)) bouncing->Play();
        return result;
    }
    // Stronger with each bounce.
    HurtCalculateParam GetHurtCalculateParam() override {
        HurtCalculateParam param = BouncingAttack::GetHurtCalculateParam();
        // m_bounces is above zero only while OnMissileImpacted runs, so a param built at launch
        // has no bonus. With a strength of 0.3, two bounces add 0.6.
        param.Intensity += static_cast<float>(m_bounces) * BounceStrength();
        return param;
    }
    // Passes the missile's bounce count to GetHurtCalculateParam by way of m_bounces while the
    // base handles the impact, then sets it back to 0 so that the count doesn't leak into later
    // hits.
    bool OnMissileImpacted(Actor* target, Missile* missile, MissileParam* param) override {
        const Ref<Ability> self = this;
        m_bounces = param ? param->BounceCount : 0;
        const bool hasEnded = BouncingAttack::OnMissileImpacted(target, missile, param);
        if (self) m_bounces = 0;
        return hasEnded;
    }
    bool ChangeTarget(Missile* missile, uint64_t currentTargetId) override {
        // The range counts from 1 while shapes count from 0, so range 1 asks for shape 0. No shape
        // means no bounce.
        const AbilityUseRange* const shape = AbilityUseRange::GetRange(m_bulletBounceRange - 1);
        // The one just struck is excluded, but earlier victims may be struck again, as in A, B, A.
        Actor* const next = shape ? NextTarget(currentTargetId, *shape, false) : nullptr;
        if (!next) return false;
        PlayEffectAndSound(PlayTime::OnUseAbility, m_master, next);
        // Raises the param the missile carries, so the steps pile up: from 1 with a strength of
        // 0.3 it goes to 1.3, then 1.6.
        missile->GetParam()->CalculateParam.Intensity += BounceStrength();
        SendOn(*missile, *next);
        return true;
    }

private:
    // DamageRate counts in ten-thousandths and is multiplied by the range: 1500 with range 2 gives
    // 1500 * 0.0001 * 2 = 0.3. Without a level template it is 0.
    float BounceStrength() const {
        const int rate = m_levelTemplate ? m_levelTemplate->DamageRate : 0;
        return static_cast<float>(rate) * 0.0001f * static_cast<float>(m_bulletBounceRange);
    }
    int m_bulletBounceRange = 0;
    int m_bounces = 0;  // of the missile that is striking
};

// --- How they fire
class HuoPaoJiQiRen_Attack_02 : public WithOwnData<AbilityFarAttack> {
    VELMOR_CLASS(HuoPaoJiQiRen_Attack_02);
    using AbilitySkill::EmitMissile;
    using WithOwnData::WithOwnData;
    Missile* EmitMissile() override {
        // Odd counts fire from the right and even ones from the left, so a count of 0 starts left.
        // The node is written to m_own, whose graphic is then used for the missile.
        m_own.bulletGraphic.positionOnNode =
            m_usedTimes % 2 == 1 ? "Sk_Particle_Weapon_R" : "Sk_Particle_Weapon_L";
        return EmitMissile(m_own.bulletGraphic, m_bulletBounceTimes);
    }
};
// A missile for each one in need.
class XiuNv_Attack_01 : public AbilityHeal {
    VELMOR_CLASS(XiuNv_Attack_01);
    using AbilityHeal::AbilityHeal;
    using AbilityHeal::UseAbility;
    void BindData(const AbilityData* data) override {
        AbilityHeal::BindData(data);
        // At least one, even if the data is null or says 0.
        m_bulletCount = std::max(1, data ? data->bulletCount : 1);
    }
    UseResult UseAbility(int count) override {
        if (!m_data) return UseResult::Fail;
        // The path below replaces the base for ParticleEffect alone, and therefore has to keep
        // m_usedTimes and m_timer up to date itself.
        if (m_data->abilityType != AbilityType::ParticleEffect) return AbilityHeal::UseAbility(count);
        // Nobody found means no missile, yet the use still counts.
        for (Actor* target : FindTarget()) {
            Missile* const missile = EmitMissile(target, m_data->bulletGraphic, m_bulletBounceTimes);
            if (missile) missile->Play();
        }
        ++m_usedTimes;
        m_timer = 0;
        PlayEffectAndSound(PlayTime::OnUseAbility, m_master, m_target.Get());
        // With m_hitTimes at 3, the first two calls return Continue and the third Success.
        return m_usedTimes < m_hitTimes ? UseResult::Continue : UseResult::Success;
    }
};
class XiuNv_Attack_02 : public XiuNv_Attack_01 {
    VELMOR_CLASS(XiuNv_Attack_02);
    using XiuNv_Attack_01::XiuNv_Attack_01;
};

// Two ways of striking take turns, each with its own effect.
class TieQuanShaoNv_Attack_01 : public WithOwnData<AbilityNearAttack> {
    VELMOR_CLASS(TieQuanShaoNv_Attack_01);
    using AbilityNearAttack::PreUseAbility;
    using WithOwnData::WithOwnData;
    // Skill01 is followed by Attack with the Custom1 effect, and anything else by Skill01 with
    // Custom2. The swap comes before the base call, so the base prepares with the new animation.
    void PreUseAbility(int count) override {
        const bool wasSkill = m_own.prepareAnimationType == AnimationType::Skill01;
        m_own.prepareAnimationType = wasSkill ? AnimationType::Attack : AnimationType::Skill01;
        const PlayTime wanted = wasSkill ? PlayTime::Custom1 : PlayTime::Custom2;
        const auto effect = std::ranges::find(m_own.graphicReferences, wanted, &EffectReference::playTime);
        // If no graphic has the wanted play time, the strike simply goes without an effect.
        if (effect != m_own.graphicReferences.end() && m_master) AppendEffect(*effect, m_master);
        AbilityNearAttack::PreUseAbility(count);
    }
};
class GeDouWa_Attack_01 : public AbilityNearAttack {
    VELMOR_CLASS(GeDouWa_Attack_01);
    using AbilityNearAttack::AbilityNearAttack;
    using AbilityNearAttack::PreUseAbility;
    void PreUseAbility(int count) override {
        AbilityNearAttack::PreUseAbility(count);
        if (!m_data || !m_master) return;
        // Custom1 belongs to the second animation, Custom2 to the first. When the data has no
        // second animation, Custom2 is played even after the first has been.
        if (m_hasPlayedFirst && m_data->prepareAnimationType2 != AnimationType::None) {
            PlayEffectAndSound(PlayTime::Custom1, m_master, m_target.Get());
        } else if (m_data->prepareAnimationType != AnimationType::None) {
            PlayEffectAndSound(PlayTime::Custom2, m_master, m_target.Get());
        }
    }
};

}  // namespace

// Adds the concrete classes only; shared bases and templates stay out. The classes are hidden in
// the unnamed namespace, so a new one needs its line here to be registered.
void RegisterAttackAbilities() {
    auto& classes = AbilityClasses();
    classes.Add<HuiHou_Passive_02>();
    classes.Add<TianHuo_Passive_02>();
    classes.Add<YunXing_Passive_02>();
    classes.Add<ALaBoMoNv_Attack_01>();
    classes.Add<ALaBoMoNv_Attack_02>();
    classes.Add<HuiHou_Attack_01>();
    classes.Add<YunXing_Attack_01>();
    classes.Add<TianHuo_Attack_01>();
    classes.Add<KuLouWuShi_G2_Attack_01>();
    classes.Add<XiaoEMo_Attack_01>();
    classes.Add<DianZiYanJuJiShou_Attack_01>();
    classes.Add<ZhiZhuNvWang_Attack_01>();
    classes.Add<AMiYa_Passive_01>();
    classes.Add<AMiYa_Attack_01>();
    classes.Add<SiZuHuoPao_Attack_01>();
    classes.Add<Kojiro_Attack_02>();
    classes.Add<JiXieWuShi_Attack_01>();
    classes.Add<JiXieWuShi_Attack_02>();
    classes.Add<XingXing_Attack_02>();
    classes.Add<GeDouWa_Attack_02>();
    classes.Add<Lizardfolk_Attack_01>();
    classes.Add<Lizardfolk_Attack_02>();
    classes.Add<HuoPaoJiQiRen_Attack_02>();
    classes.Add<XiuNv_Attack_01>();
    classes.Add<XiuNv_Attack_02>();
    classes.Add<TieQuanShaoNv_Attack_01>();
    classes.Add<GeDouWa_Attack_01>();
}

}  // namespace VelmorGames
