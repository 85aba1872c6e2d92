/*
 * Moves creeps about and checks where they are afterwards: turning, walking round new walls,
 * climbing steps, being pushed or thrown, teleporting and tracking. Walks run through the whole
 * lab, with its clock and its story of events. Turns, teleports, tracking and most pushes are
 * driven by stepping a single behaviour node by hand, which makes each tick of 50 ms countable.
 * GroundTest replaces the ground by two levels, and PushTest builds on it with the creep on the
 * upper one, half a unit from the ledge.
 */
#include <gmock/gmock.h>

#include <set>

#include "battle/BattleLab.h"
#include "battle/actors/ActorManager.h"
#include "battle/actors/BattleAssets.h"
#include "battle/actors/Status.h"
#include "battle/behaviours/PassiveNode.h"
#include "battle/behaviours/TeleportNode.h"
#include "battle/behaviours/TrackNode.h"
#include "battle/behaviours/TurnNode.h"

namespace VelmorGames {
namespace {

using testing::FloatNear;
using testing::HasSubstr;
using testing::Not;

constexpr const char* FIELD = ". . . . . . .\n > . . . . . x\n . . . . . . .";

// Steps one node by hand, in ticks of 50 ms, as the behaviour's active one.
void Step(BehaviorNode& node, int ms) {
    for (int left = ms; left > 0; left -= 50)
        node.OnUpdate(0, 50);
}

TEST(TurnTest, GoesTheShorterWayRound) {
    struct Case {
        const char* m_what;
        float m_from, m_to;
        bool m_turns;
        float m_after;
    };
    // One tick turns 36 degrees. From 10 to 350 the short way is 20 degrees back through zero, so
    // one tick is enough. At exactly half a turn both ways are equal, and the sign of target minus
    // start decides: 0 to 180 climbs to 36, 180 to 0 drops to 144. A gap of 4 degrees is not worth
    // a turn, so the start answers false and the creep still ends at 14.
    const Case cases[] = {
        {"right", 0, 90, true, 36},
        {"left", 90, 0, true, 54},
        {"through north", 10, 350, true, 350},
        {"half round, as it is asked", 0, 180, true, 36},
        {"half round, back", 180, 0, true, 144},
        {"so little that it is done at once", 10, 14, false, 14},
    };
    BattleLab lab(FIELD);
    Creep* const creep = lab.Send("Snicker");
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_what);
        TurnNode node(creep, creep->GetActorBehavior());
        creep->SetRotation(0, c.m_from, 0);
        EXPECT_EQ(node.StartTurnAngle(c.m_to), c.m_turns);
        Step(node, 50);
        EXPECT_NEAR(creep->GetRotation().y, c.m_after, 0.001f);
    }
}

TEST(WalkTest, ALaneIsWalkedRoundAWallThatComesUpOnTheWay) {
    for (const char* const name : {"Snicker", "Flutter"}) {
        SCOPED_TRACE(name);
        BattleLab lab(FIELD);
        Creep* const creep = lab.Send(name);
        // The creep goes away once it reaches the crystal, so the loop asks this reference before
        // it touches the position.
        const Ref<Creep> there = creep;
        std::set<std::pair<int, int>> cells;
        const bool arrived = lab.RunUntil(
            [&] {
                if (!there) return true;
                if (there->IsRecycling()) return false;
                const Int2 cell = there->GetZonePosition();
                // A wall right before it.
                if (cell == Int2{2, 1} && cells.size() == 2)
                    lab.m_player.GetZoneManager()->Block({3, 1}, {1, 1}, true);
                cells.emplace(cell.x, cell.y);
                return false;
            },
            20);
        EXPECT_TRUE(arrived);
        EXPECT_THAT(lab.Story(), HasSubstr("takes 1 off the crystal"));
        // Who flies has no need to go round it.
        EXPECT_EQ(cells.count({3, 1}), creep && std::string_view(name) == "Flutter" ? 1u : 0u);
        EXPECT_TRUE(cells.count({6, 1}));
    }
}

TEST(WalkTest, AStunnedCreepBesideANewWallWaitsAndThenGoesRoundIt) {
    BattleLab lab(FIELD);
    Creep* const creep = lab.Send("Snicker");
    lab.RunUntil([&] { return creep->GetZonePosition() == Int2{2, 1}; }, 10);
    creep->GetActorStatus()->AddStatus(StatusManager::COMMON_STATUS_ID_STUN, nullptr, 2000);
    // Lets the stun take hold before the position is noted, as it is compared exactly later on.
    lab.Run(0.1f);
    const Vec3 stunned = creep->GetPosition();
    lab.m_player.GetZoneManager()->Block({3, 1}, {1, 1}, true);
    // Now 1.6 s of the 2 s stun have passed, so the creep must not have stirred. The next run
    // brings it to 3.1 s, which leaves about a second for walking, too little to reach the
    // crystal.
    lab.Run(1.5f);
    EXPECT_EQ(creep->GetPosition(), stunned);
    EXPECT_THAT(lab.Story(), Not(HasSubstr("crystal")));
    lab.Run(1.5f);
    EXPECT_NE(creep->GetPosition(), stunned);
    EXPECT_THAT(lab.Story(), Not(HasSubstr("crystal")));
}

TEST(WalkTest, WhoFliesIsSlowedAsWalkersAre) {
    constexpr int SLOW = 422005, HALF[] = {2, 5000};
    for (const char* const name : {"Snicker", "Flutter"}) {
        SCOPED_TRACE(name);
        // A single lane leaves no room to turn aside, so the straight distance between two
        // positions is also the distance walked.
        BattleLab lab("> . . . . . . . . . . . . x");
        Creep* const creep = lab.Send(name);
        // Measuring takes a second of battle time itself, which counts towards the life of the
        // status below.
        const auto pace = [&] {
            const Vec3 from = creep->GetPosition();
            lab.Run(1);
            return Vec3::Distance(from, creep->GetPosition());
        };
        lab.Run(1);
        const float before = pace();
        creep->GetActorStatus()->AddStatus(SLOW, creep, 2000, 0, false, HALF);
        // The slowed pace is measured from 0.5 s to 1.5 s, well within the 2 s of the status.
        // After one more second the clock is at 2.5 s and the old pace must be back.
        lab.Run(0.5f);
        EXPECT_NEAR(before / 2, pace(), 0.05f);
        lab.Run(1);
        EXPECT_NEAR(before, pace(), 0.05f);
    }
}

// Two levels that meet at x = 3.
struct Ledge : IBattleGround {
    Ledge(float left, float right) : m_left(left), m_right(right) {}
    float SampleHeight(const Vec3& position) const override { return position.x < 3 ? m_left : m_right; }
    // No way is ever barred here, so whatever stops a walker in these tests comes from the
    // heights.
    bool IsWayFree(const Vec3&, const Vec3&, float) const override { return true; }
    float m_left, m_right;
};

class GroundTest : public testing::Test {
protected:
    BattleLab m_lab{FIELD};
    // The ground is put into the context before the creep is sent, so that its whole walk is over
    // these two levels.
    void LayOut(float left, float right) {
        m_lab.m_player.GetActorManager()->GetContext()->Set<IBattleGround>(
            std::string(IBattleGround::NAME), std::make_shared<Ledge>(left, right));
        m_creep = m_lab.Send("Snicker");
    }
    Creep* m_creep = nullptr;
};

TEST_F(GroundTest, StepsThatAreTooHighEndTheWalk) {
    // Together with the next test this brackets the highest step a creep can take: 0.5 is climbed,
    // 0.6 is not. The creep is held in the last tenth before the edge.
    LayOut(0, 0.6f);
    m_lab.Run(6);
    EXPECT_LT(m_creep->GetPosition().x, 3);
    EXPECT_GT(m_creep->GetPosition().x, 2.9f);
}

TEST_F(GroundTest, LowStepsAreClimbed) {
    LayOut(0, 0.5f);
    m_lab.Run(6);
    EXPECT_GT(m_creep->GetPosition().x, 4);
    EXPECT_FLOAT_EQ(m_creep->GetPosition().y, 0.5f);
}

// --- What others do to an actor

class PushTest : public GroundTest {
protected:
    void SetUp() override {
        // The creep stands at height 1 on the left, and to the right of x = 3 the ground is at 0.
        LayOut(1, 0);
        m_creep->SetPosition(2.5f, 1, 1.5f);
        m_node = std::make_unique<PassiveNode>(m_creep, m_creep->GetActorBehavior());
    }
    float X() const { return m_creep->GetPosition().x; }
    float Y() const { return m_creep->GetPosition().y; }
    std::unique_ptr<PassiveNode> m_node;
};

TEST_F(PushTest, APushSlidesAndLosesSpeedDownToOne) {
    ASSERT_TRUE(m_node->StartKnockback({1.5f, 0, 1.5f}));
    Step(*m_node, 300);
    // Six ticks of 0.05 make 0.3, which is a speed of 1.
    EXPECT_NEAR(X(), 2.2f, 1e-4f);
    // A new push begins from where the actor is.
    ASSERT_TRUE(m_node->StartKnockback({0.5f, 0, 1.5f}, 4, 40, 0, false));
    Step(*m_node, 150);
    // The speed drops before each move: 4 loses 40 * 0.05 = 2, so the first tick moves 2 * 0.05 =
    // 0.1. The next would bring it to 0, but it is held at 1, which gives 0.05 for each of the two
    // remaining ticks.
    EXPECT_NEAR(X(), 2.2f - 0.1f - 0.05f - 0.05f, 1e-4f);
    // A push to where it already stands has no way to go and is refused.
    EXPECT_FALSE(m_node->StartKnockback(m_creep->GetPosition()));
}

TEST_F(PushTest, AtTheEdgeOfTheFieldItStops) {
    // The field ends at z = 3 and the goal is at 4. Speed 10 would cover the 2.5 units in a
    // quarter of the time given, so it is the edge that holds the creep in the last row.
    ASSERT_TRUE(m_node->StartKnockback({2.5f, 1, 4}, 10, 0, 0, false));
    Step(*m_node, 1000);
    EXPECT_EQ(m_creep->GetZonePosition(), (Int2{2, 2}));
}

TEST_F(PushTest, OverALedgeItFalls) {
    ASSERT_TRUE(m_node->StartKnockback({3.5f, 0, 1.5f}, 4, 0, 0, false));
    // Five ticks of 0.2 cover the unit to x = 3.5. The third passes the ledge, at 3.1, so by now
    // the creep has been falling for a short while and is still in the air. The node keeps working
    // until the creep is down, although the push itself is over.
    Step(*m_node, 250);
    EXPECT_NEAR(X(), 3.5f, 1e-4f);
    EXPECT_THAT(Y(), testing::AllOf(testing::Lt(1), testing::Gt(0)));
    Step(*m_node, 300);
    EXPECT_FLOAT_EQ(Y(), 0);
    EXPECT_FALSE(m_node->IsWorking());
}

TEST_F(PushTest, ThrownUpItHangsAndLands) {
    ASSERT_TRUE(m_node->StartBlowUp(200, PassiveNode::JUMP_UP_SPEED, PassiveNode::FALL_ACCEL_SPEED));
    // The status is asked for only if the configuration knows it.
    EXPECT_TRUE(m_creep->HasStatus(PassiveNode::STATUS_ID) ||
                !StatusManager::FindConfig(PassiveNode::STATUS_ID));
    float highest = 0;
    int hanging = 0, landed = 0;
    for (int time = 50; time < 2000 && landed == 0; time += 50) {
        const float before = Y();
        Step(*m_node, 50);
        highest = std::max(highest, Y());
        // Exact equality is meant: a tick counts as hanging if the height did not change at all.
        hanging += Y() == before;
        if (Y() < 1.01f) landed = time;
    }
    EXPECT_NEAR(highest, 1 + 2.1f, 0.01f);
    // The 200 ms of hanging are 4 ticks. Rising and falling take the other 600 ms of the 800. If
    // it never came down, landed would stay 0 and the last check would fail.
    EXPECT_EQ(hanging, 4);
    EXPECT_EQ(landed, 800);
}

TEST_F(PushTest, OneThatIsPushedWhileItDiesDiesOn) {
    // The raw pointer cannot be asked once the creep is gone, this reference can.
    const Ref<Creep> creep = m_creep;
    m_creep->Hurt({.DamageType = DamageType::Real, .DamageResult = DamageResult::Normal, .Value = 1e6f}, {});
    // This push goes through the creep's own behaviour instead of m_node, because the lab is to
    // run it along with the dying.
    EXPECT_TRUE(m_creep->GetActorBehavior()->StartBeKnockback({1.5f, 0, 1.5f}, 10, 0, 0, false));
    m_lab.Run(1.5f);
    EXPECT_FALSE(creep);
    EXPECT_THAT(m_lab.Story(), Not(HasSubstr("crystal")));
}

// --- To a place by other ways

TEST(TeleportTest, JumpsWhenItsTimeIsOverUnlessItIsBroken) {
    BattleLab lab(FIELD);
    Creep* const creep = lab.Send("Snicker");
    TeleportNode node(creep, nullptr);
    ASSERT_TRUE(node.Init());
    const Vec3 before = creep->GetPosition(), target{4.5f, 0, 2.5f};
    // Even with no time to wait the jump takes two ticks: the first leaves the creep in place and
    // the second moves it.
    node.StartTeleport(target, 0);
    Step(node, 50);
    EXPECT_EQ(creep->GetPosition(), before);
    Step(node, 50);
    EXPECT_EQ(creep->GetPosition(), target);
    node.StartTeleport(before, 100);
    Step(node, 50);
    // Broken after 50 of its 100 ms, the jump is dropped for good, however long the node is
    // stepped afterwards.
    node.Break(BreakType::General, 0);
    Step(node, 500);
    EXPECT_EQ(creep->GetPosition(), target);
}

TEST(TrackTest, FollowsItsTargetUntilItIsWithinReach) {
    BattleLab lab(FIELD);
    Creep* const hunter = lab.Send("Snicker");
    Creep* const prey = lab.Send("Snicker");
    lab.Run(0.1f);
    hunter->SetPosition(0.5f, 0, 0.5f);
    prey->SetPosition(5.5f, 0, 0.5f);
    TrackNode& node = *hunter->GetActorBehavior()->GetTrackNode();
    hunter->GetActorBehavior()->ActivateNode(&node);
    ASSERT_TRUE(node.StartTrack(prey->GetActorId()));
    Step(node, 1000);
    // The target moves in the middle of the chase, so the hunter has to find a new way instead of
    // finishing the old one. The lab does not run any more, so the prey stays put.
    prey->SetPosition(2.5f, 0, 2.5f);
    Step(node, 10'000);
    const float distance = Vec3::Distance(hunter->GetPosition(), prey->GetPosition());
    EXPECT_THAT(distance, testing::AllOf(testing::Le(2), testing::Gt(1.5f)));
    // Within reach there is nothing left to follow, so a new start is refused.
    EXPECT_FALSE(node.StartTrack(prey->GetActorId()));
}

}  // namespace
}  // namespace VelmorGames
