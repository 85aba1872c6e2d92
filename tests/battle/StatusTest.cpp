/*
 * Checks what statuses do to an actor and that nothing of it remains afterwards. IdOf turns a
 * made-up TestStatus into a row of the BuffsConfig table, Add puts it on an actor with the hero as
 * its caster, and Hit shows how much of a blow gets through. The clock moves only when a test runs
 * the lab, so most tests are a timetable: add, run some seconds, compare. The fixture's battle has
 * one hero, Leandro, already placed for a second when a test begins.
 */
#include <gmock/gmock.h>

#include "battle/BattleLab.h"
#include "battle/Skills.h"
#include "battle/actors/StatusCatalogue.h"
#include "config/Tables.h"

namespace VelmorGames {
namespace {

using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

// A status made up for a test. Lasts five seconds and doesn't stack, unless it says other.
struct TestStatus {
    std::string m_script;
    std::string m_options = {};
    // In milliseconds.
    int m_duration = 5000;
    // With 1 a second one refreshes the first, with 0 both stand side by side, each with its own
    // clock.
    int m_stackTimes = 1;
};
// Each call makes a new row under a new id, even for equal statuses, so what an earlier case left
// behind can't be taken for the present one. Rows made before stay usable: some tests make two and
// then use both.
int IdOf(const TestStatus& status) {
    static int s_lastId = 90'000'000;
    Template::BuffTemplate row;
    row.Id = ++s_lastId;
    row.MainType = static_cast<int>(MainType::Debuff);
    row.Script = status.m_script;
    row.Options = status.m_options;
    row.Duration = status.m_duration;
    row.StackTimes = status.m_stackTimes;
    ConfigManager::Instance().LoadAsset("BuffsConfig", TableOf({row}));
    return row.Id;
}

class StatusTest : public testing::Test {
protected:
    std::unique_ptr<BattleLab> m_lab = std::make_unique<BattleLab>("> . . . . . x\n . . . . . . .");
    Hero* m_hero = nullptr;

    void SetUp() override {
        m_hero = m_lab->Place("Leandro", {3, 0});
        m_lab->Run(1);
    }
    // One battle is too short for everything.
    void BeginAgain() {
        // The old battle is destroyed before the new one is built; a plain assignment would have
        // both alive for a moment. SetUp then replaces m_hero, so pointers to the former hero or
        // his monsters are no longer valid.
        m_lab.reset();
        m_lab = std::make_unique<BattleLab>("> . . . . . x\n . . . . . . .");
        SetUp();
    }
    // A duration of 0 leaves the one from the status's row. The result is null if no status was
    // added.
    Status* Add(Actor& actor, int id, std::vector<int> params = {}, int duration = 0) {
        return actor.GetActorStatus()->AddStatus(id, m_hero, duration, 0, false, params);
    }
    // A plain blow of the given size. The Value of the result is what remains of it after shields
    // and other statuses, and the actor really loses that health, so a huge value kills.
    static Damage Hit(Actor& actor, float value, bool ignoresShield = false) {
        return actor.Hurt({.DamageType = DamageType::Physical,
                           .DamageResult = DamageResult::Normal,
                           .Value = value,
                           .IgnoreShield = ignoresShield},
                          {});
    }
};

// All that a status may change. Each counter is asked twice, as it is and with one more cause against it: it has to
// be back, and may not be higher than before.
std::vector<int> StateOf(Actor& actor) {
    ActorProperty& numbers = *actor.GetActorProperty();
    std::vector<int> state;
    for (int type = 0; type <= static_cast<int>(PropertyType::Costs); ++type) {
        const auto property = static_cast<PropertyType>(type);
        // Health and energy change in the course of a battle, with or without a status.
        if (property != PropertyType::Hp && property != PropertyType::EP)
            state.push_back(numbers.GetFinalProperty(property));
    }
    // Shows a counter that is too high, which a single question can't. Normally the answers are 1
    // and, with one more cause against it, 0. If a status gave back its cause twice, the first
    // answer would still be 1 but the second would be 1 too. The cause is taken away again, so
    // asking changes nothing.
    const auto count = [&](auto get, auto set) {
        state.push_back((numbers.*get)());
        (numbers.*set)(false);
        state.push_back((numbers.*get)());
        (numbers.*set)(true);
    };
    count(&ActorProperty::IsMovable, &ActorProperty::SetMovable);
    count(&ActorProperty::IsAttackable, &ActorProperty::SetAttackable);
    count(&ActorProperty::IsAbilityable, &ActorProperty::SetAbilityable);
    count(&ActorProperty::IsAssailable, &ActorProperty::SetAssailable);
    count(&ActorProperty::IsGainable, &ActorProperty::SetGainable);
    state.push_back(numbers.IsInvisibale());
    state.push_back(numbers.IsOblivious());
    state.push_back(numbers.GetChangeTarget());
    // An actor without an attack gives a shorter list, so losing the ability shows up as a
    // difference too.
    if (const Ability* const attack = actor.GetAbilityByIndex(AbilityIndex::Attack)) {
        state.push_back(static_cast<int>(attack->GetUseRange().Slots.size()));
        state.push_back(attack->GetUseCount());
    }
    return state;
}

TEST_F(StatusTest, HoweverItEndsEverythingIsBack) {
    struct Case {
        TestStatus m_status;
        std::vector<int> m_params = {};
    };
    // In the parameters of the property statuses 1 goes before a flat number and 2 before a share
    // in ten-thousandths: 2000 is a fifth, 15000 is one and a half times the whole.
    const std::vector<Case> statuses = {
        {{"StatusChangeProperty", "0:Attack,2,1500&1:Speed,1,-50&2:MaxHp,2,3000"}},
        {{"StatusPropertyAttackDown"}, {2, 2000}},
        {{"StatusPropertyAttackDown"}, {2, 15000}},  // more than there is
        {{"StatusPropertyMoveSpeedDown", "", 5000, 0}, {2, 6000}},
        {{"StatusPropertyAttackSpeedUp"}, {1, 300}},
        {{"Status_413022"}, {500, 1500}},
        {{"StatusShield"}, {0, 100}},
        {{"StatusProvocative"}},
        {{"StatusInvisibility"}},
        {{"StatusImmovable"}},
        {{"StatusStun", "", 5000, 0}},
        {{"StatusAmnesiac"}},
        {{"StatusChangeAttackMode"}},
        {{"StatusChangeAttackRange"}, {16, 0}},
        {{"Status_413011"}, {1, 0}},
    };
    struct End {
        const char* m_what;
        std::function<void(Hero&, int id)> m_do;
    };
    const auto again = [&](const Case& status, int id) {
        return Add(*m_hero, id, status.m_params) != nullptr;
    };
    for (const Case& c : statuses) {
        BeginAgain();
        // Built anew for each case, because the functions refer to c and may not be used beyond
        // it.
        const End ends[] = {
            {"it runs out", [](Hero&, int) {}},
            {"stopped twice",
             [](Hero& hero, int id) {
                 hero.StopStatusByConfigId(id);
                 hero.StopStatusByConfigId(id);
             }},
            {"stopped and added again in one tick",
             [&](Hero& hero, int id) {
                 hero.StopStatusByConfigId(id);
                 EXPECT_TRUE(again(c, id));
             }},
            {"added twice", [&](Hero&, int id) { EXPECT_TRUE(again(c, id)); }},
            {"its actor dies and comes back",
             [](Hero& hero, int) {
                 Hit(hero, 1e6f);
                 hero.OnActorRevived();
             }},
            {"added to one who is dead, who then comes back",
             [&](Hero& hero, int id) {
                 Hit(hero, 1e6f);
                 // The dead take a status too: it has to be accepted now and leave nothing behind
                 // after the return.
                 EXPECT_TRUE(again(c, id));
                 hero.OnActorRevived();
             }},
        };
        for (const End& end : ends) {
            SCOPED_TRACE(c.m_status.m_script + ": " + end.m_what);
            const int id = IdOf(c.m_status);
            // Read anew before each end, within the same battle. Something left by the previous
            // end would already be in here, but the comparison after that end has reported it.
            const std::vector<int> before = StateOf(*m_hero);
            ASSERT_TRUE(again(c, id));
            m_lab->Run(1.5f);
            end.m_do(*m_hero, id);
            // The latest possible status is added after 1.5 seconds and lasts five, so it is over
            // at 6.5; by now 7.5 have passed.
            m_lab->Run(6);
            EXPECT_FALSE(m_hero->HasStatus(id));
            EXPECT_EQ(StateOf(*m_hero), before);
        }
    }
}

TEST_F(StatusTest, OneThatStacksIsThereTwiceAnotherIsOnlyRefreshed) {
    const int single = IdOf({"StatusPropertyAttackUp"}),
              stacking = IdOf({"StatusPropertyAttackUp", "", 5000, 0});
    const int attack = m_hero->GetActorProperty()->GetFinalAttack();
    const auto more = [&] { return m_hero->GetActorProperty()->GetFinalAttack() - attack; };
    // Added at 0 and at 3 seconds. At 6 the single one still runs, as its clock began again and
    // ends at 8, while of the stacking ones the first ended at 5. At 9 both kinds are over.
    for (const int id : {single, stacking}) {
        SCOPED_TRACE(id == single ? "single" : "stacking");
        Add(*m_hero, id, {1, 100});
        m_lab->Run(3);
        Add(*m_hero, id, {1, 100});
        EXPECT_EQ(more(), id == single ? 100 : 200);
        m_lab->Run(3);
        EXPECT_EQ(more(), 100) << "one clock began again, or one of two is over";
        m_lab->Run(3);
        EXPECT_EQ(more(), 0);
    }
}

TEST_F(StatusTest, AShieldTakesHitsUntilItIsUsedUp) {
    const int id = IdOf({"StatusShield"}), share = IdOf({"StatusShield", "0:0.5"});
    Add(*m_hero, id, {0, 100});
    // Of 100 points the first blow takes 60, and the one that ignores shields takes none. The
    // second blow of 60 meets the last 40, so 20 get through, and the next one meets no shield at
    // all.
    EXPECT_EQ(Hit(*m_hero, 60).Value, 0);
    EXPECT_EQ(Hit(*m_hero, 7, true).Value, 7) << "one that passes by shields";
    EXPECT_EQ(Hit(*m_hero, 60).Value, 20);
    EXPECT_EQ(Hit(*m_hero, 10).Value, 10);
    m_lab->Run(0.1f);
    EXPECT_FALSE(m_hero->HasStatus(id));

    // Here the shield's size is a share of a property: 5000 ten-thousandths are half of the
    // attack.
    Add(*m_hero, id, {static_cast<int>(PropertyType::Attack), 5000});
    const float half = static_cast<float>(m_hero->GetActorProperty()->GetFinalAttack()) / 2;
    EXPECT_EQ(Hit(*m_hero, half + 10).Value, 10);
    m_lab->Run(0.1f);
    const float health = static_cast<float>(m_hero->GetActorProperty()->GetFinalHp());
    // This kind takes half of each blow instead of a fixed sum, so even a blow as large as the
    // hero's health leaves him alive.
    Add(*m_hero, share);
    EXPECT_EQ(Hit(*m_hero, health).Value, health / 2);
}

TEST_F(StatusTest, PoisonStrikesOncePerSecondAndEndsWithItsCaster) {
    const int id = IdOf({"StatusPoison", "", 3000});
    Creep* const creep = m_lab->Send("Gourd", 30);
    // Out of combat the hero doesn't strike by himself, so the hits in the story come from the
    // poison. With an attack of 200, a share of 5000 ten-thousandths makes 100 per strike.
    m_hero->GetActorProperty()->SetInCombat(false, 0);
    m_hero->GetActorProperty()->SetBaseValue(PropertyType::Attack, 200);
    m_lab->Forget();
    Add(*creep, id, {5000});
    constexpr int FRAME = 37;  // ms: no second is a whole number of them
    for (int i = 0; i < 100; ++i) {
        // Time is moved by hand, since Run would choose its own frames. 27 frames are 999 ms and
        // 28 are 1036. The third strike, due at 3000, falls between 2997 and 3034, in the very
        // frame in which the status runs out, and must not be lost.
        m_lab->m_player.OnFixedUpdate(m_lab->m_time += FRAME, FRAME);
        m_lab->m_player.OnGamePlaying(m_lab->m_time, FRAME);
    }
    const std::string& story = m_lab->Story();
    size_t strikes = 0;
    for (size_t at = story.find("Leandro hits Gourd 100"); at != std::string::npos;
         at = story.find("Leandro hits Gourd 100", at + 1))
        ++strikes;
    EXPECT_EQ(strikes, 3u) << story;

    Add(*creep, id, {5000});
    // The poison would last three seconds, so if it is gone after one and a half, it went because
    // of its caster.
    m_hero->Recycle();
    m_lab->Run(1.5f);
    EXPECT_FALSE(creep->HasStatus(id));
}

TEST_F(StatusTest, PutOutJustBeforeItsSecondIsOverItStrikesNoMore) {
    const int id = IdOf({"StatusPoison"});
    Creep* const creep = m_lab->Send("Gourd", 30);
    // The monster is the caster here, so the helper Add, which names the hero, won't do.
    m_hero->GetActorStatus()->AddStatus(id, creep, 0, 0, false, std::vector{5000});
    m_lab->Run(0.98f);
    m_hero->PutOff(false);
    // Blows from before he was put off don't count.
    m_lab->Forget();
    m_lab->Run(0.1f);
    EXPECT_THAT(m_lab->Story(), Not(HasSubstr("hits Leandro")));
}

TEST_F(StatusTest, AGrowingOneGrowsEachSecondUpToItsEnd) {
    const int id = IdOf({"Status_413022", "", 20000});
    m_hero->GetActorProperty()->SetBaseValue(PropertyType::Attack, 1000);
    Add(*m_hero, id, {500, 1500});
    std::vector<int> attack;
    for (int second = 0; second < 5; ++second) {
        // A little more than a second, so that each growth has surely happened when the attack is
        // read.
        m_lab->Run(1.02f);
        attack.push_back(m_hero->GetActorProperty()->GetFinalAttack());
    }
    // Each second adds 500 ten-thousandths of 1000, which is 50, up to 1500, which is 150. The
    // third value may be one higher through rounding; after that it has to stand still.
    EXPECT_THAT(attack, ElementsAre(1050, 1100, testing::AllOf(testing::Ge(1150), testing::Le(1151)),
                                    attack[2], attack[2]));
}

TEST_F(StatusTest, WhoProvokesIsFoughtUntilHeGoes) {
    const int id = StatusManager::COMMON_STATUS_ID_PROVOCATIVE;
    Creep* const creep = m_lab->Send("Gourd", 30);
    // Withdrawing comes first, since the hero isn't brought back between the rounds.
    for (const bool dies : {false, true}) {
        SCOPED_TRACE(dies ? "he dies" : "he is withdrawn");
        ASSERT_TRUE(Add(*creep, id));
        EXPECT_EQ(creep->GetActorBehavior()->GetTargetId(), m_hero->GetActorId());
        EXPECT_FALSE(creep->GetActorProperty()->GetChangeTarget());
        dies ? static_cast<void>(Hit(*m_hero, 1e6f)) : m_hero->PutOff(false);
        // The monster is free to choose again at once, within the same tick, although the status
        // itself is taken away only by the next update.
        EXPECT_TRUE(creep->GetActorProperty()->GetChangeTarget());
        m_lab->Run(0.1f);
        EXPECT_FALSE(creep->HasStatus(id));
    }
}

TEST_F(StatusTest, HitsAreChangedByWhoHasOne) {
    struct Case {
        TestStatus m_status;
        std::vector<int> m_params;
        float m_expected;  // of 100
    };
    const Case cases[] = {
        {{"StatusDamageAmplify"}, {0, 2000}, 120},
        {{"Status_423023", "0:0.3"}, {}, 130},
        {{"Status_423026"}, {100, 5000}, 150},
        {{"Status_423026"}, {10, 5000}, 100},  // it is too well for that
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_status.m_script);
        // A new monster for each case, so the statuses don't add up. No time passes before the
        // blow, so nobody else has struck it.
        Creep* const creep = m_lab->Send("Gourd", 30);
        ASSERT_TRUE(Add(*creep, IdOf(c.m_status), c.m_params));
        EXPECT_NEAR(Hit(*creep, 100).Value, c.m_expected, 0.01f);
    }
}

}  // namespace
}  // namespace VelmorGames
