/*
 * Works out by hand what a hit or a heal should do and compares it with what the battle code
 * gives. A battle lab supplies a hero and a creep with 1000 life. The tests either ask the creep's
 * numbers for a Damage or send a hit through Hurt, which lets listeners change it before the
 * health moves and tells others afterwards. The last tests look at the arithmetic of a single
 * number and at a hero's rising cost.
 */
#include <gmock/gmock.h>

#include "battle/BattleLab.h"
#include "battle/abilities/Ability.h"
#include "battle/actors/ActorManager.h"

namespace VelmorGames {
namespace {

using testing::ElementsAre;

// Hits and heals worked out by hand, on a creep that stands still. The tables let a twentieth of a hit through
// whatever defence there is, and 200 magic defence would keep off a whole one.
class HitTest : public testing::Test {
protected:
    BattleLab m_lab{"> . . . . . x\n . . . . . . ."};
    Creep* m_creep = nullptr;
    Hero* m_hero = nullptr;

    void SetUp() override {
        m_hero = m_lab.Recruit("Leandro");
        m_creep = m_lab.Send("Gourd");
        Set(PropertyType::MaxHp, 1000);
        Set(PropertyType::Hp, 1000);
    }
    ActorProperty& Numbers() { return *m_creep->GetActorProperty(); }
    // Clears the base, then closes the gap through the final extra, so the result is exactly value
    // whatever earlier calls left behind. With an extra of 40 left over, a value of 200 adds 160.
    // The gap has to be read after the base is gone, or the base's share would be missing from the
    // result.
    void Set(PropertyType type, int value) {
        Numbers().SetBaseValue(type, 0);
        Numbers().ChangeFinalExtra(type, value - Numbers().GetFinalProperty(type));
    }
};

TEST_F(HitTest, IsWorkedOutByItsKind) {
    struct Case {
        const char* m_what;
        DamageType m_type;
        int m_defence;  // of the kind that matters
        HurtCalculateParam m_param;
        float m_expected;
    };
    // Physical defence is subtracted: 100 * 1.5 - 40 = 110. AttackModifier joins the attack and
    // Extra comes after the scale: (120 - 40) * 2 + 5 = 165. Magic defence takes its share of 200,
    // so 100 halves 150 to 75. Dot leaves AttackModifier out, 0.5 * 100 + 3 = 53, while Real
    // counts it, 0.5 * 200 + 3 = 103, and defence lowers neither.
    const Case cases[] = {
        {"physical", DamageType::Physical, 40, {.Intensity = 1.5f, .Attack = 100}, 110},
        {"defence above it", DamageType::Physical, 200, {.Intensity = 1.5f, .Attack = 100}, 7.5f},
        {"half the defence",
         DamageType::Physical,
         200,
         {.Intensity = 1.5f, .Attack = 100, .DefenseIgnoreScale = 0.5f},
         50},
        {"more attack, doubled",
         DamageType::Physical,
         40,
         {.Intensity = 1, .Attack = 100, .AttackModifier = 20, .Extra = 5, .DamageScale = 2},
         165},
        {"defence below zero", DamageType::Physical, -50, {.Intensity = 1, .Attack = 100}, 100},
        {"magic", DamageType::Magic, 100, {.Intensity = 1.5f, .Attack = 100}, 75},
        {"more magic defence than counts", DamageType::Magic, 900, {.Intensity = 1.5f, .Attack = 100}, 7.5f},
        {"over time",
         DamageType::Dot,
         40,
         {.Intensity = 0.5f, .Attack = 100, .AttackModifier = 900, .Extra = 3},
         53},
        {"real",
         DamageType::Real,
         40,
         {.Intensity = 0.5f, .Attack = 100, .AttackModifier = 100, .Extra = 3},
         103},
        {"evaded", DamageType::Physical, 0, {.Intensity = 1, .Attack = 100, .Dodge = 1}, 0},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_what);
        // The defence that should not matter is set to 5000, so a formula that reads the wrong one
        // falls far below the expected number.
        Set(PropertyType::Defence, c.m_type == DamageType::Magic ? 5000 : c.m_defence);
        Set(PropertyType::MagicDefence, c.m_type == DamageType::Magic ? c.m_defence : 5000);
        HurtCalculateParam param = c.m_param;
        param.DamageType = c.m_type;
        const Damage damage = Numbers().CalcDamage({}, param);
        EXPECT_FLOAT_EQ(damage.Value, c.m_expected);
        EXPECT_EQ(damage.DamageResult, c.m_param.Dodge > 0 ? DamageResult::Miss : DamageResult::Unknown);
    }
}

// The old gods' heroes overcome the young gods' monsters; plants are nothing to them.
TEST_F(HitTest, GoesDeeperIntoAnElementThatItsOwnOvercomes) {
    Ability& attack = *m_hero->GetAbilityByIndex(AbilityIndex::Attack);
    for (const auto& [monster, share] : {std::pair{"Snicker", 1.25f}, {"Gourd", 1.0f}}) {
        // The expectation is built from the same param, so it holds whatever attack the hero's
        // tables give. Real damage passes by defence, which leaves the element's share as the
        // difference.
        const HurtCalculateParam param = attack.GetHurtCalculateParam();
        const Damage damage = m_lab.Send(monster, 60)->Hurt({.DamageType = DamageType::Real}, param);
        EXPECT_FLOAT_EQ(damage.Value, param.Intensity * param.Attack * share) << monster;
    }
}

TEST_F(HitTest, ListenersScaleAndLimitIt) {
    struct Case {
        const char* m_what;
        Damage m_change;
        float m_expected;  // of 100
    };
    // Growth and cut multiply: 100 * 1.5 * 0.8 = 120. The 0.3 of DamageScaleGrowOnly adds nothing
    // beside the larger 0.5. IgnoreReduction drops the cut but keeps the growth.
    const Case cases[] = {
        {"grown and cut",
         {.DamageScaleGrow = 0.5f, .DamageScaleGrowOnly = 0.3f, .DamageScaleCut = 0.2f},
         120},
        {"not to be cut", {.DamageScaleGrow = 0.5f, .DamageScaleCut = 0.2f, .IgnoreReduction = true}, 150},
        {"limited", {.DamageLimit = 50}, 50},
        {"a limit of nothing is none", {.DamageLimit = 0}, 100},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_what);
        const Subscription listener = m_creep->OnRecive<ActorPreBeHurtEvent>([&](ActorPreBeHurtEvent& event) {
            // The next line replaces the whole Damage with the case's, which names no Value, so
            // the hit's own 100 must be saved and put back.
            const float value = event.Damage->Value;
            *event.Damage = c.m_change;
            event.Damage->Value = value;
        });
        Numbers().ChangeHp(1000);
        // The result is already Normal, so Hurt keeps the given 100 instead of working a value out
        // from the empty param.
        const Damage damage = m_creep->Hurt({.DamageResult = DamageResult::Normal, .Value = 100}, {});
        EXPECT_FLOAT_EQ(damage.Value, c.m_expected);
        EXPECT_FLOAT_EQ(damage.PreHealth - damage.PostHealth, c.m_expected);
    }
}

TEST_F(HitTest, KillsOnceAndTellsEverybodyInOrder) {
    std::vector<std::string> told;
    platform::Disposer listeners;
    // The null pointer is there for its type: E is deduced from it, and it is not read. The text
    // pointer is captured by value, as the listener outlives this call.
    const auto listen = [&]<class E>(Actor* actor, const char* what, E*) {
        actor->OnRecive<E>([&told, what](E&) { told.emplace_back(what); }).EndWith(listeners);
    };
    listen(m_creep, "pre be hurt", static_cast<ActorPreBeHurtEvent*>(nullptr));
    listen(m_hero, "pre hurt", static_cast<ActorPreHurtTargetEvent*>(nullptr));
    listen(m_creep, "health", static_cast<ActorPropertyHpChangedEvent*>(nullptr));
    listen(m_creep, "be hurt", static_cast<ActorPostBeHurtEvent*>(nullptr));
    listen(m_hero, "hurt", static_cast<ActorPostHurtTargetEvent*>(nullptr));
    listen(m_hero, "kill", static_cast<ActorKillEvent*>(nullptr));
    listen(m_creep, "died", static_cast<ActorDiedEvent*>(nullptr));
    const Damage all{.DamageResult = DamageResult::Normal, .Value = 1000};
    const HurtCalculateParam byHero{.CasterId = m_hero->GetActorId()};
    m_creep->Hurt(all, byHero);
    EXPECT_THAT(told, ElementsAre("pre be hurt", "pre hurt", "health", "be hurt", "hurt", "kill", "died"));
    told.clear();
    // The second hit still gets as far as the health event, but nothing after it is raised, so a
    // listener that counts kills counts this creep once.
    m_creep->Hurt(all, byHero);
    EXPECT_THAT(told, ElementsAre("pre be hurt", "pre hurt", "health")) << "it is dead already";
    // The listeners write into a local vector, while the actors belong to the fixture and outlive
    // it, so the listening has to end here.
    listeners.Dispose();
}

// A hit that is answered with one that kills, in each of the places where somebody may answer.
TEST_F(HitTest, SurvivesThatItsAnswerKills) {
    m_lab.Place(m_hero, {3, 0});
    m_lab.Run(1);
    const Damage deadly{
        .DamageType = DamageType::Reflect, .DamageResult = DamageResult::Normal, .Value = 1e6f};
    const auto strikeBack = [&](Actor*) { m_hero->Hurt(deadly, {.CasterId = m_creep->GetActorId()}); };
    const auto strikeSelf = [&](Actor*) { m_creep->Hurt(deadly, {.CasterId = m_hero->GetActorId()}); };
    int deaths = 0;
    const Subscription died = m_creep->OnRecive<ActorDiedEvent>([&](auto&) { ++deaths; });
    {
        // The answer comes while the creep's own Hurt is still running, so the hero dies before
        // the hit he dealt is finished. The exchange sets isIn before striking, so a nested event
        // finds it true and does not answer again.
        const Subscription back =
            m_creep->OnRecive<ActorPreBeHurtEvent>([&, isIn = false](auto& event) mutable {
                if (!std::exchange(isIn, true)) strikeBack(event.Source);
            });
        m_creep->Hurt({.DamageResult = DamageResult::Normal, .Value = 10},
                      {.CasterId = m_hero->GetActorId()});
        EXPECT_TRUE(m_hero->IsActorDied());
        EXPECT_EQ(deaths, 0);
    }
    const Subscription twice =
        m_creep->OnRecive<ActorPostBeHurtEvent>([&, isIn = false](auto& event) mutable {
            if (!std::exchange(isIn, true)) strikeSelf(event.Source);
        });
    // The second deadly hit lands after the health is gone but before the death is told, as "be
    // hurt" comes ahead of "died". The death must still be told once.
    m_creep->Hurt({.DamageResult = DamageResult::Normal, .Value = 1e6f}, {.CasterId = m_hero->GetActorId()});
    EXPECT_EQ(deaths, 1);
    m_lab.Run(5);
}

TEST_F(HitTest, HealsUpToTheMaximumAndDrainsLife) {
    Numbers().ChangeHp(-500);
    // A tenth of 1000 is 100, and the larger of the two cuts alone counts, which leaves 50. Both
    // cuts together would leave 40.
    const Subscription weaker = m_creep->OnRecive<ActorPreBeHealEvent>([](ActorPreBeHealEvent& event) {
        event.Heal->ScaleCut = 0.2f;
        event.Heal->ScaleCutOnly = 0.5f;
    });
    const Heal heal = m_creep->Heal(10);
    EXPECT_EQ(heal.PostHealth - heal.PreHealth, 50);
    EXPECT_EQ(m_creep->Heal({.HealResult = HealResult::Normal, .Value = 1e9f}, {}).PostHealth, 1000);

    ActorProperty& hero = *m_hero->GetActorProperty();
    hero.ChangeHp(-100);
    // The rate counts in ten-thousandths: 2000 of them give back 20 from a hit of 100. Damage over
    // time gives nothing back.
    hero.ChangeFinalExtra(PropertyType::DrainRate, 2000);
    const auto healthAfter = [&](DamageType type) {
        const int before = hero.GetFinalHp();
        m_creep->Hurt({.DamageType = type, .DamageResult = DamageResult::Normal, .Value = 100},
                      {.CasterId = m_hero->GetActorId()});
        return hero.GetFinalHp() - before;
    };
    EXPECT_EQ(healthAfter(DamageType::Physical), 20);
    EXPECT_EQ(healthAfter(DamageType::Dot), 0);
}

TEST_F(HitTest, NumbersFollowTheirFormulaAndStayNumbers) {
    CombatProperty number;
    number.Reset(100);
    number.ChangeBaseFactor(0.15f);
    number.ChangeBaseExtra(3);
    number.ChangeFinalFactor(-0.5f);
    // Base changes come first and final ones on top: 100 raised by 0.15 and 3 is 118, half of that
    // is 59, and 2 less is 57.
    number.ChangeFinalExtra(-2);
    EXPECT_EQ(number.GetFinalValue(), 57);
    // Two slows that take more than everything, one after the other.
    number.Reset(100);
    // The factors add up to -1.2 and the value stops at 0, but the sum itself must not be cut off.
    // If it were held at -1, taking both slows back would end at 120 instead of 100.
    for (const float change : {-0.6f, -0.6f})
        number.ChangeFinalFactor(change);
    EXPECT_EQ(number.GetFinalValue(), 0);
    for (const float change : {0.6f, 0.6f})
        number.ChangeFinalFactor(change);
    EXPECT_EQ(number.GetFinalValue(), 100);
    // What comes and goes leaves nothing behind, in whatever order.
    number.Reset(1000);
    // Each change has its opposite further on, but adding floats in mixed order can leave a tiny
    // rest. Cut down to a whole number, that rest could turn 1000 into 999.
    for (const float change : {0.1f, 0.7f, -0.35f, 0.15f, -0.7f, -0.1f, 0.35f, -0.15f}) {
        number.ChangeBaseFactor(change);
        number.ChangeFinalFactor(change);
    }
    EXPECT_EQ(number.GetFinalValue(), 1000);

    // Each step is larger than a 32-bit integer can hold, and a value that wrapped round could
    // come out positive and bring the creep back to life.
    for (int i = 0; i < 3; ++i)
        Numbers().ChangeHp(-3e9f);
    EXPECT_LT(Numbers().GetFinalHp(), 0);
    EXPECT_EQ(Numbers().GetPercentHP(), 0);
    Numbers().OnMasterRevived();
    EXPECT_EQ(Numbers().GetFinalHp(), 1000);
}

TEST_F(HitTest, WithdrawnAHeroCostsMoreEachTimeUpToTheLastRate) {
    ActorProperty& hero = *m_hero->GetActorProperty();
    hero.ActiveCost = 10;
    std::vector<int> costs;
    // The costs are 1.1, 1.3 and 1.6 times the first 10, and further withdrawals stay at 16. A
    // rate applied to the previous cost would keep on growing.
    for (int i = 0; i < 5; ++i) {
        hero.OnMasterPutDown();
        costs.push_back(hero.ActiveCost);
    }
    EXPECT_THAT(costs, ElementsAre(11, 13, 16, 16, 16));
}

}  // namespace
}  // namespace VelmorGames
