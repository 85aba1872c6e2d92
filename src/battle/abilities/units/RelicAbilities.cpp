/*
 * Gives heroes the passives of their artifacts. Most derive from ClockRelic, which hands the
 * level's triggered action to OnTriggered whenever no cooldown is running and then starts the next
 * one; the subclass supplies the interval and the deed. Relic_Defense instead reacts to low health
 * and uses its cooldown to space out the reactions.
 */
#include "battle/IBattlePlayer.h"
#include "battle/abilities/units/UnitAbilities.h"

// What artifacts do for their hero: most of them on a clock of their own.
namespace VelmorGames {

namespace {

// Its level's action, again and again.
class ClockRelic : public AbilityPassive {
public:
    ClockRelic(uint32_t uid, const Template::SkillTemplate& skill, int interval)
        : AbilityPassive(uid, skill), m_interval(interval) {}
    int GetCooldownTime() const override { return m_interval; }
    void OnUpdate(int time, int delta) override {
        // An update either goes to the base or triggers, never both. The cooldown starts even when
        // no action is found, so the search is not repeated at each update.
        if (IsCoolingdown()) return AbilityPassive::OnUpdate(time, delta);
        if (const Action* const action = FindTriggered(*this)) OnTriggered(*action);
        StartCooldown();
    }

protected:
    virtual void OnTriggered(const Action& action) = 0;

private:
    int m_interval;  // ms
};

class Relic_Attack : public ClockRelic {
    VELMOR_CLASS(Relic_Attack);
    Relic_Attack(uint32_t uid, const Template::SkillTemplate& skill) : ClockRelic(uid, skill, 5000) {}
    void OnUpdate(int time, int delta) override {
        if (m_isActive) ClockRelic::OnUpdate(time, delta);
    }
    void OnEnterCombat() override {
        ClockRelic::OnEnterCombat();
        m_isActive = true;
    }
    void OnLeaveCombat() override {
        ClockRelic::OnLeaveCombat();
        m_isActive = false;
    }

protected:
    void OnTriggered(const Action& action) override {
        // A Param4 below 1 means no cap. With Param3 at 10 and Param4 at 30 it adds at sums of 0,
        // 10 and 20, and stops at 30. Leaving combat does not clear the sum.
        if (action.Param4 >= 1 && m_added >= action.Param4) return;
        DoActionAppendProperty(m_master, static_cast<PropertyType>(action.Param1), action.Param2,
                               action.Param3, action.Param4);
        m_added += action.Param3;
    }

private:
    int m_added = 0;
    bool m_isActive = false;
};
class Relic_AntiDefense : public ClockRelic {
    VELMOR_CLASS(Relic_AntiDefense);
    Relic_AntiDefense(uint32_t uid, const Template::SkillTemplate& skill) : ClockRelic(uid, skill, 3000) {}

protected:
    void OnTriggered(const Action& action) override { DoActionAddEP(m_master, action.Param1); }
};
class Relic_MagicDefense : public ClockRelic {
    VELMOR_CLASS(Relic_MagicDefense);
    Relic_MagicDefense(uint32_t uid, const Template::SkillTemplate& skill) : ClockRelic(uid, skill, 1000) {}

protected:
    void OnTriggered(const Action& action) override { DoActionHeal(m_master, ArgsOf(action)); }
};
// Strength for the next deployments.
class Relic_AntiMagicDefense : public ClockRelic {
    VELMOR_CLASS(Relic_AntiMagicDefense);
    Relic_AntiMagicDefense(uint32_t uid, const Template::SkillTemplate& skill)
        : ClockRelic(uid, skill, 15000) {}
    using ClockRelic::DoActionCustom;
    void DoActionCustom(std::span<const int> args) override {
        IBattlePlayer* const player = m_master ? m_master->GetPlayer() : nullptr;
        if (player && !args.empty()) player->AddCost(args[0]);
    }

protected:
    void OnTriggered(const Action& action) override {
        const std::array<int, 4> args = ArgsOf(action);
        // The first number goes as an argument of its own and the other three as a span. That span
        // points into the local array, so it is valid for this call alone.
        Ability::DoActionCustom(m_master, args[0], std::span(args).subspan(1));
    }
};

// When its hero is weak, and then not for a long time.
class Relic_Defense : public AbilityPassive {
    VELMOR_CLASS(Relic_Defense);
    static constexpr int WEAK = 50;  // percent
    using AbilityPassive::AbilityPassive;
    using AbilityPassive::CheckConditional;
    using AbilityPassive::OnActionOnset;
    int GetCooldownTime() const override { return 100000; }
    bool CheckConditional(const Action&, ActorEventBase&) override {
        const ActorProperty* const numbers = m_master ? m_master->GetActorProperty() : nullptr;
        // Exactly 50 percent counts as weak. The cooldown is tested here but started in
        // OnActionOnset, so a refused check does not cost the 100 seconds.
        return numbers && !IsCoolingdown() && numbers->GetPercentHP() <= WEAK;
    }
    void OnActionOnset() override {
        AbilityPassive::OnActionOnset();
        StartCooldown();
    }
};

}  // namespace

void RegisterRelicAbilities() {
    auto& classes = AbilityClasses();
    classes.Add<Relic_Attack>();
    classes.Add<Relic_AntiDefense>();
    classes.Add<Relic_AntiMagicDefense>();
    classes.Add<Relic_MagicDefense>();
    classes.Add<Relic_Defense>();
}

}  // namespace VelmorGames
