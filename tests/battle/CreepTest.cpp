/*
 * Checks what a monster does on its way: follow timed commands, choose whom to attack, and explode
 * after its death. The tests send one into a small field, let the battle run and read its position
 * or the story of events. As the story keeps growing, a test that asks for an absence clears it
 * first.
 */
#include <gmock/gmock.h>

#include "battle/BattleLab.h"
#include "battle/Skills.h"
#include "battle/behaviours/CreepBehavior.h"

namespace VelmorGames {
namespace {

using testing::HasSubstr;
using testing::Not;

class CreepTest : public testing::Test {
protected:
    BattleLab m_lab{"> . . . . . x\n . . . . . . ."};

    // The cast is unchecked, so it may only be used on a creep whose behaviour really is a
    // CreepBehavior.
    static CreepBehavior& MindOf(Creep& creep) {
        return static_cast<CreepBehavior&>(*creep.GetActorBehavior());
    }
    static std::shared_ptr<ActorStandByCommand> StandBy(uint32_t ms) {
        auto command = std::make_shared<ActorStandByCommand>();
        command->Duration = ms;
        return command;
    }
};

TEST_F(CreepTest, FollowsItsCommandsOneAfterTheOther) {
    Creep* const creep = m_lab.Send("Snicker");
    MindOf(*creep).AddCommand(2000, StandBy(1000));
    MindOf(*creep).AddCommand(2000, std::make_shared<ActorReverseBackCommand>());
    MindOf(*creep).AddCommand(1000, StandBy(200));
    const auto x = [&] { return creep->GetPosition().x; };

    m_lab.Run(2.1f);
    const float standing = x();
    // It has walked for two seconds before the first command stops it. The stop lasts from 2 s to
    // 3 s, so at 2.9 s it must still stand exactly where it stood at 2.1 s.
    EXPECT_GT(standing, 1);
    m_lab.Run(0.8f);
    EXPECT_EQ(x(), standing);
    // Back to where it came from, and off again along the whole lane.
    m_lab.RunUntil([&] { return x() < 0.6f; }, 5);
    EXPECT_LT(x(), 0.6f);
    m_lab.Run(10);
    EXPECT_THAT(m_lab.Story(), HasSubstr("takes 1 off the crystal"));
}

TEST(CreepTargetTest, AttacksWhoHoldsItAndOthersOnlyWhenItSeeksThem) {
    struct Case {
        const char* m_name;
        bool m_seeks;
    };
    // A lab of its own for each monster, so that neither the first one nor its story can affect
    // the second.
    for (const Case& c : {Case{"Snicker", false}, Case{"Gazer", true}}) {
        SCOPED_TRACE(c.m_name);
        BattleLab lab("> . . . . . x\n . . . . . . .");
        lab.Place("Leandro", {3, 0});
        lab.Run(1);
        Creep* const creep = lab.Send(c.m_name);
        // Only the monster is taught an attack here, and the test asks for nothing but its hits.
        Teach(*creep);
        lab.Run(15);
        // Compares both ways: the one that seeks must have hit him, the other must not.
        EXPECT_EQ(lab.Story().find(std::string(c.m_name) + " hits Leandro") != std::string::npos, c.m_seeks);
    }
}

// --- One that takes others with it

TEST_F(CreepTest, ABombGoesOffTwoSecondsAfterItsDeathUnlessItIsOblivious) {
    m_lab.Place("Bruna", {1, 0});
    m_lab.Place("Brock", {5, 0});  // too far away
    for (const bool isOblivious : {false, true}) {
        SCOPED_TRACE(isOblivious);
        // The reference becomes empty when the creep is removed, which lets the checks below tell
        // a bomb that still waits from one that has gone.
        const Ref<Creep> creep = m_lab.Send("Fuse");
        if (isOblivious) creep->GetActorProperty()->SetOblivious(true);
        creep->Hurt({.DamageType = DamageType::Real, .DamageResult = DamageResult::Normal, .Value = 1e6f},
                    {});
        // Both rounds share one lab, so the first round's hit on Bruna has to be forgotten before
        // the second may claim that there was none.
        m_lab.Forget();
        m_lab.Run(1.9f);
        // After 1.9 s the oblivious one is already gone, while the other is still there, waiting
        // to go off. By 2.1 s both are gone.
        EXPECT_EQ(!creep, isOblivious);
        EXPECT_THAT(m_lab.Story(), Not(HasSubstr("hits Bruna")));
        m_lab.Run(0.2f);
        EXPECT_EQ(m_lab.Story().find("hits Bruna") != std::string::npos, !isOblivious);
        EXPECT_THAT(m_lab.Story(), Not(HasSubstr("hits Brock")));
        EXPECT_FALSE(creep);
    }
}

}  // namespace
}  // namespace VelmorGames
