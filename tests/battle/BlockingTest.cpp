/*
 * Checks how many creeps a hero can hold in his lane, who passes him, and what becomes of the held
 * ones when he leaves. The tests send creeps, let the lab run, and look at GetBlocked and at the
 * story, where a creep that got through takes something off the crystal. The hero's health is
 * raised and his blows do no damage, so that he and the creeps last until he is taken away.
 */
#include <gmock/gmock.h>

#include "battle/BattleLab.h"
#include "battle/Skills.h"
#include "battle/actors/SpatialComponents.h"
#include "battle/actors/Status.h"
#include "battle/behaviours/ActorBehavior.h"

namespace VelmorGames {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
using testing::SizeIs;

// A hero in the middle of a lane who holds two and strikes nobody.
class BlockingTest : public testing::Test {
protected:
    // The upper row is y = 1, so the cell (3, 1) lies in the lane.
    BattleLab m_lab{"> . . . . . x\n . . . . . . ."};
    Hero* m_hero = m_lab.Recruit("Leandro");

    void SetUp() override {
        m_hero->GetActorProperty()->BlockCount = 2;
        // The maximum goes first, to make room for the health.
        m_hero->GetActorProperty()->ChangeFinalExtra(PropertyType::MaxHp, 1'000'000);
        m_hero->GetActorProperty()->ChangeFinalExtra(PropertyType::Hp, 1'000'000);
        Teach(*m_hero, {.m_damageRate = 0});
        m_lab.Place(m_hero, {3, 1});
        m_lab.Run(1);
    }
    ActorCollision& Hold() { return *m_hero->GetActorCollision(); }
};

TEST_F(BlockingTest, HoldsAsManyAsItCan) {
    Creep* const first = m_lab.Send("Snicker");
    m_lab.Run(1);
    Creep* const second = m_lab.Send("Snicker");
    m_lab.Run(1);
    m_lab.Send("Snicker");
    m_lab.RunUntil([&] { return Hold().GetBlocked().size() == 2; }, 15);
    EXPECT_THAT(Hold().GetBlocked(), ElementsAre(first, second));
    m_lab.Run(20);
    // A reference, so it also shows what is told after the hero has left.
    const std::string& story = m_lab.Story();
    EXPECT_THAT(story, HasSubstr("Snicker 3 takes 1 off the crystal"));
    // The others have a number between name and verb, so this can match only the first creep.
    EXPECT_THAT(story, Not(HasSubstr("Snicker takes")));
    EXPECT_THAT(story, Not(HasSubstr("Snicker 2 takes")));

    m_hero->PutOff(false);
    m_lab.Run(0.1f);
    EXPECT_THAT(Hold().GetBlocked(), IsEmpty());
    m_lab.Run(15);
    EXPECT_THAT(story, HasSubstr("Snicker 2 takes 1 off the crystal"));
}

TEST_F(BlockingTest, WhoCanHoldNoMoreStrikesWhomItHolds) {
    m_hero->GetActorProperty()->BlockCount = 1;
    Hold().SetVpos(0);
    Creep* const creep = m_lab.Send("Gourd", 20);
    ASSERT_TRUE(m_lab.RunUntil([&] { return !Hold().GetBlocked().empty(); }, 15));
    m_hero->GetActorBehavior()->SetTargetId(0);  // as a blow leaves it whose target has got away
    m_lab.Run(0.5f);
    EXPECT_EQ(m_hero->GetActorBehavior()->GetTargetId(), creep->GetActorId());
}

TEST_F(BlockingTest, ASecondHeroTakesOverWhomTheFirstLetsGo) {
    Creep* const creep = m_lab.Send("Gourd", 60);
    Teach(*creep, {.m_damageRate = 0});
    m_lab.RunUntil([&] { return !Hold().GetBlocked().empty(); }, 15);
    Hero* const other = m_lab.Place("Bruna", {2, 1});
    // Close enough to hold the creep as well, yet a creep that is held stays with its first
    // holder.
    other->SetPosition(creep->GetPosition() - Vec3{0.4f, 0, 0});
    m_lab.Run(1);
    ASSERT_THAT(Hold().GetBlocked(), ElementsAre(creep));
    m_hero->PutOff(false);
    m_lab.Run(0.5f);
    EXPECT_THAT(other->GetActorCollision()->GetBlocked(), ElementsAre(creep));
    EXPECT_EQ(creep->GetActorBehavior()->GetTargetId(), other->GetActorId());
    m_lab.Run(30);
    EXPECT_THAT(m_lab.Story(), Not(HasSubstr("Gourd takes"))) << "however often it runs out";
    // The counterpart: once nobody holds it, it gets through, so it was the hold that kept it
    // back.
    other->PutOff(false);
    m_lab.Run(15);
    EXPECT_THAT(m_lab.Story(), HasSubstr("Gourd takes"));
}

TEST_F(BlockingTest, FlyersAndThoseWhoCannotBeHeldPass) {
    // Both have to pass for what they are and not for want of room: the hero can hold two.
    Creep* const flyer = m_lab.Send("Flutter");
    ASSERT_EQ(flyer->GetActorLayer(), ActorLayer::Midair);
    Creep* const slippery = m_lab.Send("Snicker");
    slippery->GetActorProperty()->SetBlockable(false);
    m_lab.Run(20);
    EXPECT_THAT(m_lab.Story(), HasSubstr("Flutter takes"));
    EXPECT_THAT(m_lab.Story(), HasSubstr("Snicker takes"));
}

// Whoever stands in the hero's own cell is set before him, each one a little farther to the right.
TEST_F(BlockingTest, ThoseWhoAreSetAsideStayWithinReach) {
    m_hero->GetActorProperty()->BlockCount = 5;
    Hold().SetVpos(0);
    std::vector<Creep*> creeps;
    for (int i = 0; i < 5; ++i) {
        Creep* const creep = creeps.emplace_back(m_lab.Send("Gourd", 20));
        creep->GetActorProperty()->SetInCombat(true, 0);
        // In the hero's own cell, which reaches from x = 3 to 4.
        creep->SetPosition(3.75f, 0, 1.5f);
    }
    m_hero->SetPosition(3.5f, 0, 1.5f);
    // Called directly, so that no time passes in which the creeps could move.
    Hold().CheckBlock();
    EXPECT_THAT(Hold().GetBlocked(), SizeIs(5));
    m_lab.Run(1);
    // Whoever had been set too far aside would be let go here.
    Hold().CheckBlock();
    EXPECT_THAT(Hold().GetBlocked(), SizeIs(5));
}

}  // namespace
}  // namespace VelmorGames
