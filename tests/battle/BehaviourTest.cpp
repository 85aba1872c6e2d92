/*
 * Drives the behaviour of one hero tick by tick and checks when it decides, what may interrupt it
 * and when its blows land. Usually a test starts a Probe, makes one of its nodes active, gives
 * that node its order and lets ticks pass, while listeners note the probe's time. The lab isn't
 * run after SetUp, so only Probe::Run moves the time and the creeps stay where they are put.
 */
#include <gmock/gmock.h>

#include "battle/BattleLab.h"
#include "battle/Skills.h"
#include "battle/actors/SpatialComponents.h"
#include "battle/behaviours/AbilityNode.h"
#include "battle/behaviours/ActorBehavior.h"
#include "battle/behaviours/AttackNode.h"
#include "battle/behaviours/DeathNode.h"
#include "battle/behaviours/PassiveNode.h"
#include "battle/behaviours/TurnNode.h"
#include "battle/behaviours/WalkNode.h"

namespace VelmorGames {
namespace {

using testing::ElementsAre;

// Drives an actor of the laboratory by hand, in ticks of 50 ms, and notes when it decides.
class Probe : public ActorBehavior {
public:
    explicit Probe(Actor* master) : ActorBehavior(master) {
        EXPECT_TRUE(InitWalkNode() && InitTurnNode() && InitAttackNode() && InitAbilityNode() &&
                    InitDeathNode() && InitPassiveNode() && InitTeleportNode());
    }
    void DoDecision(int time, int /*delta*/) override { m_decisions.push_back(time); }
    // The clock moves before each tick, so the first one is at 50. Other times than multiples of
    // 50 are rounded up: Run(80) from 0 ticks at 50 and 100. Run(0) does nothing.
    void Run(int ms) {
        for (const int end = m_time + ms; m_time < end;) {
            m_time += 50;
            OnFixedUpdate(m_time, 50);
        }
    }
    AttackNode& Attack() { return *m_attackNode; }
    AbilityNode& Skills() { return *m_abilityNode; }
    void Activate(BehaviorNode& node) {
        ActivateNode(&node);
        m_state = BehaviorState::Acting;
    }
    void Remember(ActorCommandPtr command) { m_cachedCmd = std::move(command); }

    std::vector<int> m_decisions;
    int m_time = 0;
};

class BehaviourTest : public testing::Test {
protected:
    BattleLab m_lab{". . . . . . .\n . . . . . . .\n . . . . . . .\n > . . . . . x"};
    Hero* m_hero = m_lab.Recruit("Leandro");
    void SetUp() override {
        m_lab.Begin();
        m_hero->SetPosition(3.5f, 0, 2.5f);
        m_hero->SetRotation(0, 0, 0);
    }
};

TEST_F(BehaviourTest, DecidesOnceItIsReadyAndWhenItsPeriodIsOver) {
    Probe probe(m_hero);
    probe.OnPlayReady();
    probe.Run(1000);
    EXPECT_THAT(probe.m_decisions, ElementsAre());
    // The period counts from here and not from OnPlayReady: the ticks from 1050 to 1200 pass, the
    // one at 1250 decides.
    probe.Start();
    probe.Run(500);
    EXPECT_THAT(probe.m_decisions, ElementsAre(1250, 1500));
}

TEST_F(BehaviourTest, ACommandThatWaitedComesBeforeTheNextDecision) {
    Probe probe(m_hero);
    probe.Start();
    ASSERT_TRUE(probe.GetTurnNode()->StartTurnAngle(90));
    probe.Activate(*probe.GetTurnNode());
    const auto command = std::make_shared<ActorPutOffCommand>();
    // It has to wait while the turn is active. The steps are at 50, 100 and 150 and the report at
    // 200, so the command is carried out at 250.
    probe.Remember(command);
    int left = 0;
    const Subscription listener = m_hero->OnRecive<ActorPutDownEvent>([&](auto&) { left = probe.m_time; });
    probe.Run(1000);
    // Three steps, its report, the command; then a whole period until it decides.
    EXPECT_EQ(left, 250);
    EXPECT_THAT(probe.m_decisions, testing::SizeIs(testing::Ge(1u)));
    EXPECT_GT(probe.m_decisions.front(), 250 + 200);
}

TEST_F(BehaviourTest, NodesGiveWayOnlyToWhatMayBreakThem) {
    Teach(*m_hero);
    Teach(*m_hero, {.m_slot = AbilityIndex::Ability4});
    Creep* const creep = m_lab.Send("Snicker");
    creep->SetPosition(3.5f, 0, 1.6f);
    Probe probe(m_hero);
    m_hero->GetActorProperty()->SetInCombat(true, 0);
    const uint64_t target = creep->GetActorId();

    // The time picks the phase: when he looks away, 50 ms is one step of the turn; when he faces
    // the creep, the wind-up begins at once and is over after 300, so 350 is in the recovery.
    const auto attack = [&](int ms) {
        probe.Start();
        probe.Activate(probe.Attack());
        EXPECT_EQ(probe.Attack().DoAttack(target), AttackResult::Success);
        probe.Run(ms);
    };
    const auto use = [&](int ms) {
        probe.Start();
        probe.Activate(probe.Skills());
        EXPECT_TRUE(probe.Skills().UseAbility(AbilityIndex::Ability4, target, 1));
        probe.Run(ms);
    };
    // Sign n answers for break type n: "+++-+++++++++" refuses type 4 alone.
    struct Case {
        const char* m_what;
        std::function<void()> m_begin;
        const char* m_givesWay;  // one sign for each kind of break, from General to StandBy
    };
    const Case cases[] = {
        {"attack, turning", [&] { attack(50); }, "+++++++++++++"},
        {"attack, winding up", [&] { attack(0); }, "+++-+++++++++"},
        {"attack, recovering", [&] { attack(350); }, "+++-+++++-+++"},
        {"skill, turning", [&] { use(50); }, "+++++++++++++"},
        {"skill, preparing", [&] { use(0); }, "----+-+------"},
        {"push", [&] { probe.StartBeKnockback({3.5f, 0, 3.5f}); }, "------+-+----"},
        {"death", [&] { probe.StartDying(false); }, "------+------"},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_what);
        // The name of the case decides where the hero looks: 0 is away from the creep, 180
        // straight at it. A case that is to begin with a turn needs a name ending in "turning".
        const bool turns = std::string_view(c.m_what).ends_with("turning");
        m_hero->SetPosition(3.5f, 0, 2.5f);
        m_hero->SetRotation(0, turns ? 0.0f : 180.0f, 0);
        // The cases share one hero, and a cooldown left by an earlier one could make the next
        // attack or skill fail.
        for (Ability* const ability : m_hero->GetActorAbility()->GetAbilities())
            ability->UpdateCooldown(0, 10'000);
        c.m_begin();
        ASSERT_TRUE(probe.GetActiveNode());
        std::string answers;
        for (int type = 1; type <= 13; ++type)
            answers += probe.CanBeBroken(static_cast<BreakType>(type), 0) ? '+' : '-';
        EXPECT_EQ(answers, c.m_givesWay);
        // Death has to break every case of the table, which also leaves no active node for the
        // next one.
        probe.Break(BreakType::Death, 0);
        EXPECT_FALSE(probe.GetActiveNode());
    }
}

TEST_F(BehaviourTest, AnAttackTurnsWindsUpStrikesAndRecovers) {
    Teach(*m_hero);
    Creep* const creep = m_lab.Send("Snicker");
    // Level with the hero and 0.9 to his right, which makes the turn 90 degrees.
    creep->SetPosition(4.4f, 0, 2.5f);
    Probe probe(m_hero);
    probe.Start();
    probe.Activate(probe.Attack());
    // Each blow overwrites it, so 450 also means that no second one came within the 3000 ms.
    int struck = 0;
    const Subscription listener =
        creep->OnRecive<ActorPostBeHurtEvent>([&](auto&) { struck = probe.m_time; });
    ASSERT_EQ(probe.Attack().DoAttack(creep->GetActorId()), AttackResult::Success);
    probe.Run(3000);
    // 90 degrees are three steps; the fourth tick begins the wind-up of 300 ms.
    EXPECT_EQ(struck, 450);
    // A hero's recovery lasts as long as its cooldown, less the turn; then a whole period.
    EXPECT_GT(probe.m_decisions.front(), 450 + 200);
}

TEST_F(BehaviourTest, ASkillHitsAsOftenAndAsLongAsItMay) {
    struct Case {
        const char* m_what;
        float m_using;
        std::vector<int> m_hits;
    };
    // The preparation takes 300 ms and the hits are 200 apart. The time for them counts from its
    // end: 0.25 s lasts until 550, so the hit at 500 is in and the one at 700 is not.
    const Case cases[] = {
        {"time for all three", 1, {300, 500, 700}},
        {"the time runs out", 0.25f, {300, 500}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_what);
        // Straight at the creep, or the steps of a turn would delay the hits.
        m_hero->SetRotation(0, 180, 0);
        Teach(*m_hero,
              {.m_slot = AbilityIndex::Ability4, .m_hits = 3, .m_between = 0.2f, .m_using = c.m_using});
        Creep* const creep = m_lab.Send("Gourd", 30);
        creep->SetPosition(3.5f, 0, 1.6f);
        Probe probe(m_hero);
        probe.Start();
        probe.Activate(probe.Skills());
        std::vector<int> hits;
        const Subscription listener =
            creep->OnRecive<ActorPostBeHurtEvent>([&](auto&) { hits.push_back(probe.m_time); });
        ASSERT_TRUE(probe.Skills().UseAbility(AbilityIndex::Ability4, creep->GetActorId(), 1));
        probe.Run(3000);
        EXPECT_EQ(hits, c.m_hits);
        EXPECT_FALSE(probe.m_decisions.empty());
        creep->OnActorArrived();
    }
}

}  // namespace
}  // namespace VelmorGames
