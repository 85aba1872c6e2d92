/*
 * Follows a hero through deployment, combat, death, return and withdrawal, with most tests asking
 * whether a break at an awkward moment leaves something behind. The fixture places a trained
 * Leandro but lets no time pass, so a test begins while he is still arriving and has to run the
 * clock before he can fight. What happened is read from the story, which is cleared before a test
 * asks for something not to occur.
 */
#include <gmock/gmock.h>

#include "battle/BattleLab.h"
#include "battle/Skills.h"
#include "battle/actors/Status.h"
#include "battle/behaviours/HeroBehavior.h"

namespace VelmorGames {
namespace {

using testing::HasSubstr;
using testing::Not;

class HeroTest : public testing::Test {
protected:
    BattleLab m_lab{"> . . . . . x\n . . . . . . ."};
    Hero* m_hero = nullptr;

    // He is taught before he is placed, so that he has his attack when he enters combat.
    void SetUp() override {
        m_hero = m_lab.Recruit("Leandro");
        Teach(*m_hero);
        m_lab.Place(m_hero, {3, 0});
    }
    static void Kill(Actor& actor) {
        actor.Hurt({.DamageType = DamageType::Real, .DamageResult = DamageResult::Normal, .Value = 1e6f}, {});
    }
    // Heroes who are off the field are kept far below it, so the height tells where one is.
    bool IsOnField() const { return m_hero->GetPosition().y > -100; }
    ActorProperty& Numbers() { return *m_hero->GetActorProperty(); }
};

TEST_F(HeroTest, FightsHalfASecondAfterItIsDeployed) {
    // The two runs add up to 0.5 s: not yet ready at 0.46 s, ready at 0.5 s.
    m_lab.Run(0.46f);
    EXPECT_FALSE(m_hero->IsInCombat());
    m_lab.Run(0.04f);
    EXPECT_TRUE(m_hero->IsInCombat());
    m_lab.Send("Snicker");
    m_lab.Run(10);
    EXPECT_THAT(m_lab.Story(), HasSubstr("Snicker dies by Leandro"));
}

TEST_F(HeroTest, KilledItComesBackAfterItsTimeAndFightsAgain) {
    m_lab.Run(1);
    Kill(*m_hero);
    // He leaves the field at once, without another tick.
    EXPECT_FALSE(IsOnField());
    const float sleep = static_cast<float>(Numbers().GetFinalProperty(PropertyType::ReviveTime));
    // Stops just short of the time and then goes just past it: with 30 s he is dead at 29.9 and
    // back at 30.1.
    m_lab.Run(sleep - 0.1f);
    EXPECT_TRUE(m_hero->IsActorDied());
    m_lab.Run(0.2f);
    EXPECT_FALSE(m_hero->IsActorDied());
    EXPECT_EQ(Numbers().GetFinalHp(), Numbers().GetFinalMaxHp());

    ASSERT_TRUE(m_lab.Place(m_hero, {3, 0}));
    m_lab.Send("Snicker");
    m_lab.Run(10);
    EXPECT_THAT(m_lab.Story(), HasSubstr("Snicker dies by Leandro"));
}

TEST_F(HeroTest, WithdrawnWhileItIsDeployedItNeverFights) {
    m_lab.Run(0.2f);
    m_hero->PutOff(false);
    // Well past the moment when the deployment would have ended, so a start that was still pending
    // would show.
    m_lab.Run(1);
    EXPECT_FALSE(m_hero->IsInCombat());
    EXPECT_FALSE(IsOnField());
}

TEST_F(HeroTest, WithdrawnUnderABlowItIsNotStruck) {
    Hero* const bruna = m_lab.Place("Bruna", {3, 1});
    m_lab.Run(1);
    const Ability& blow = *m_lab.Send("Gourd", 100)->GetAbilityByIndex(AbilityIndex::Attack);
    // The cooldown begins as the blow starts and before it lands, and the withdrawal has to fall
    // into that gap.
    ASSERT_TRUE(m_lab.RunUntil([&] { return blow.IsCoolingdown(); }, 15)) << "it has lifted its arm";
    m_lab.m_player.PutOff(bruna, false);
    m_lab.Forget();
    m_lab.Run(1);
    EXPECT_THAT(m_lab.Story(), Not(HasSubstr("hits Bruna")));
    // The withdrawal must be counted exactly once, which leaves one of the two heroes on the
    // field.
    EXPECT_EQ(m_lab.m_player.GetPutOnHeroCount(), 1) << "Leandro";
}

TEST_F(HeroTest, WithdrawnItBurnsNoLonger) {
    m_lab.Run(1);
    Creep* const creep = m_lab.Send("Snicker");
    const int args[] = {10000};
    // Lasts 8 s, so it would go on burning throughout the three seconds after the withdrawal.
    m_hero->GetActorStatus()->AddStatus(422009, creep, 8000, 0, false, args);
    m_hero->PutOff(false);
    m_lab.Forget();
    m_lab.Run(3);
    // Asks for no mention of him at all, which rules out damage he takes as well as damage he
    // deals.
    EXPECT_THAT(m_lab.Story(), Not(HasSubstr("Leandro")));
}

TEST_F(HeroTest, WithdrawnInTheMiddleOfASkillItFightsAgainLater) {
    // Five hits 0.3 s apart span 1.2 s, so the withdrawal 0.7 s after the order leaves some of
    // them undone.
    Teach(*m_hero, {.m_slot = AbilityIndex::Ability4, .m_hits = 5, .m_between = 0.3f, .m_using = 5});
    m_lab.Run(1);
    Creep* const creep = m_lab.Send("Gourd", 20);
    // Waits until the creep is in the column beside his own, so that the skill has somebody to
    // hit.
    m_lab.RunUntil([&] { return creep->GetZonePosition().x == 2; }, 10);
    ASSERT_TRUE(m_hero->GetActorBehavior()->DoAbility(AbilityIndex::Ability4, creep->GetActorId()));
    m_lab.Run(0.7f);
    EXPECT_THAT(m_lab.Story(), HasSubstr("Leandro hits Gourd"));
    m_hero->PutOff(false);
    m_lab.Forget();
    m_lab.Run(1);
    EXPECT_THAT(m_lab.Story(), Not(HasSubstr("Leandro hits Gourd")));
    m_lab.Place(m_hero, {4, 0});
    m_lab.Run(5);
    EXPECT_THAT(m_lab.Story(), HasSubstr("Leandro hits Gourd"));
}

TEST_F(HeroTest, CorvinUsesHisSecondPassiveWhenHeComesAndWhenHisSkillAsksForIt) {
    Hero* const corvin = m_lab.Recruit("Corvin");
    Teach(*corvin, {.m_range = 16});
    const Ability& passive =
        Teach(*corvin, {.m_slot = AbilityIndex::Passive2, .m_useFlag = AbilityUseFlag::ToGround});
    // Taught first, since the passive is already used on arrival.
    m_lab.Place(corvin, {1, 0});
    m_lab.Run(0.5f);
    EXPECT_TRUE(passive.IsCoolingdown());
    // Lets that first use cool down, so that a new cooldown below can only come from a second use.
    m_lab.Run(5);
    ASSERT_FALSE(passive.IsCoolingdown());

    Creep* const creep = m_lab.Send("Gourd", 30);
    auto& mind = static_cast<HeroSunWuKong_Behavior&>(*corvin->GetActorBehavior());
    ASSERT_TRUE(m_lab.RunUntil([&] { return mind.GetState() == ActorBehavior::BehaviorState::Acting; }, 5));
    // Asked for in the middle of his attack, the passive is kept until that is over and not lost.
    mind.UsePassive2();
    EXPECT_FALSE(passive.IsCoolingdown()) << "his attack comes first";
    EXPECT_TRUE(m_lab.RunUntil([&] { return passive.IsCoolingdown(); }, 5));
    EXPECT_LT(creep->GetActorProperty()->GetPercentHP(), 100);
}

TEST_F(HeroTest, AnOrderThatComesToNothingLeavesItFighting) {
    // He knows the skill, so the missing target is what makes the order fail.
    Teach(*m_hero, {.m_slot = AbilityIndex::Ability4});
    m_lab.Run(1);
    const auto order = std::make_shared<ActorUseAbilityCommand>();
    order->ActorId = m_hero->GetActorId();
    order->Index = AbilityIndex::Ability4;
    order->UseFlag = AbilityUseFlag::ToUnit;
    order->TargetId = 4711;  // it has gone
    m_lab.m_player.OnRecvCmd(order);
    m_lab.Send("Snicker");
    m_lab.Run(10);
    // An order that left him waiting for its end would keep him from fighting the Snicker.
    EXPECT_THAT(m_lab.Story(), HasSubstr("Snicker dies by Leandro"));
}

}  // namespace
}  // namespace VelmorGames
