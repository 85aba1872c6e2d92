/*
 * Follows a battle from its countdown to its result: buffs and rules that change heroes, placing
 * and withdrawing, and the events that decide who wins. The tests prepare the lab's design and
 * settings before the battle begins, as the waves are filled from them, and then act on the player
 * directly. Several act twice without letting time pass, because what comes second must find the
 * first already in force.
 */
#include <gmock/gmock.h>

#include "battle/BattleLab.h"
#include "config/ConfigManager.h"

namespace VelmorGames {
namespace {

// The two rows differ in kind: the tests below use {1, 0} and {3, 0} as Placement and {3, 1} as
// Terrian.
constexpr const char* FIELD = "> . . . . . x\n # o # o # o #";
enum class Blow { Quit, CrystalFalls, LastMonsterFalls };

// Acts at once and lets no time pass, so that two blows can fall within the same tick.
void Deal(BattleLab& lab, Blow blow) {
    switch (blow) {
        case Blow::Quit:
            return lab.m_player.QuitBattle();
        case Blow::CrystalFalls:
            return lab.m_player.OnCrystalHurt(1000);
        case Blow::LastMonsterFalls:
            return lab.m_player.OnCrystalHurt(0);  // asks whether anybody is left
    }
}

// A maze's buffs, which its heroes keep.
TEST(BattleFlowTest, WhoComesAgainIsAsStrongAsBefore) {
    BattleLab lab(FIELD);
    Hero* const hero = lab.Recruit("Odile");
    // The value counts in ten-thousandths, so 2000 adds a fifth: an attack of 100 becomes 120.
    lab.m_player.AddLevelBuff(0, static_cast<int>(PropertyType::Attack), PropertyModifier::SCALE, 2000);
    lab.Begin();
    const int before = hero->GetActorProperty()->GetFinalAttack();
    for (int i = 0; i < 3; ++i) {
        ASSERT_TRUE(lab.Place(hero, {1, 0}));
        lab.Run(1);
        // Measured against the value from before the first deployment. A buff that was added again
        // on each return would give 120 and then at least 140 in the example above.
        EXPECT_NEAR(hero->GetActorProperty()->GetFinalAttack(), 1.2f * static_cast<float>(before), 1);
        hero->PutOff(false);
        lab.Run(1);
    }
}

TEST(BattleFlowTest, ALevelsAuraBleedsTheSideItIsMeantFor) {
    for (const bool isForMonsters : {false, true}) {
        SCOPED_TRACE(isForMonsters ? "monsters" : "heroes");
        BattleLab lab(FIELD);
        LevelExtensionBuff aura;
        aura.BuffType = 1;
        aura.UseTarget = isForMonsters;
        // Longer than the three seconds that the test watches, so the aura cannot run out before
        // the check.
        aura.PersistTime = 5000;
        aura.Param1 = 1;
        aura.Param2 = 10;
        lab.m_player.AddLevelBuff(aura);
        // Changed before Begin, so that the Snicker is on the field early in those three seconds.
        lab.m_design->WaveSettings.front().StartTime = 100;
        lab.m_design->WaveSettings.front().MonsterId = BattleLab::IdOf("Snicker");
        lab.Recruit("Elowen");
        lab.Begin();
        Hero* const hero = lab.Place("Elowen", {5, 1});
        lab.Run(3);
        const auto isWhole = [](const Actor* actor) {
            return actor->GetActorProperty()->GetFinalHp() == actor->GetActorProperty()->GetFinalMaxHp();
        };
        // Either may be null if the placement failed or the monster is missing, and both are read
        // below.
        ASSERT_TRUE(hero && lab.Find("Snicker"));
        // The side that is meant must have lost some life and the other none, so an aura that hits
        // everybody fails as well.
        EXPECT_EQ(isWhole(hero), isForMonsters);
        EXPECT_EQ(isWhole(lab.Find("Snicker")), !isForMonsters);
    }
}

// As their texts say: "half as long again", "15% less".
TEST(BattleFlowTest, TheMazesRulesChangeHeroes) {
    struct Case {
        int m_rule;
        PropertyType m_property;
        float m_factor;
    };
    for (const Case& c : {Case{1, PropertyType::Attack, 0.85f}, {4, PropertyType::ReviveTime, 1.5f}}) {
        BattleLab lab(FIELD);
        const ActorProperty& numbers = *lab.Recruit("Odile")->GetActorProperty();
        // Copied before the rule is applied, because the reference above shows the changed value
        // afterwards.
        const auto before = static_cast<float>(numbers.GetFinalProperty(c.m_property));
        lab.m_settings->Restricts = RestrictsOf(*ConfigManager::Instance().FindMazeDebuffTemplate(c.m_rule));
        LevelBuilder::ApplyRestricts(lab.m_player, *lab.m_settings);
        // Allows 1 for whole numbers: an attack of 210 would become 178.5, which the property
        // cannot hold.
        EXPECT_NEAR(numbers.GetFinalProperty(c.m_property), before * c.m_factor, 1) << c.m_rule;
    }
}

TEST(BattleFlowTest, WhateverComesFirstDecides) {
    using enum BattleState;
    struct Case {
        const char* m_what;
        BattleState m_from;
        std::vector<Blow> m_blows;
        BattleResult m_result;
        bool m_isQuit;
    };
    // Where there are two blows, the result is that of the first.
    const Case cases[] = {
        {"given up in the countdown", Ready, {Blow::Quit}, BattleResult::Lose, true},
        {"given up", Playing, {Blow::Quit}, BattleResult::Lose, true},
        {"the crystal falls", Playing, {Blow::CrystalFalls}, BattleResult::Lose, false},
        {"nobody is left to come", Playing, {Blow::LastMonsterFalls}, BattleResult::Win, false},
        {"too late to give up", Playing, {Blow::LastMonsterFalls, Blow::Quit}, BattleResult::Win, false},
        {"too late for a victory",
         Playing,
         {Blow::CrystalFalls, Blow::LastMonsterFalls},
         BattleResult::Lose,
         false},
        {"too late for the crystal",
         Playing,
         {Blow::LastMonsterFalls, Blow::CrystalFalls},
         BattleResult::Win,
         false},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_what);
        BattleLab lab(FIELD);
        // With no waves left, the question whether anybody is still to come gets the answer no,
        // and that wins the battle.
        lab.m_design->WaveSettings.clear();
        int answers = 0;
        // Takes the place of the server's answer. It checks who won and counts the calls, as the
        // result may be reported only once.
        lab.m_settings->AnswerResult = [&](bool isWin) {
            ++answers;
            EXPECT_EQ(c.m_result == BattleResult::Win, isWin);
            return Protocol::S2CDuplicateBattleEndAck{};
        };
        if (c.m_from == Ready) {
            // Begin would go on until the battle is Playing, so the countdown case fills the waves
            // and starts the game by hand and stays in Ready.
            LevelBuilder::FillWaves(lab.m_player, *lab.m_design, *lab.m_settings);
            lab.m_player.OnGameStart(0, 0);
        } else {
            lab.Begin();
        }
        ASSERT_EQ(c.m_from, lab.m_player.GetBattleState());
        for (const Blow blow : c.m_blows)
            Deal(lab, blow);
        // The first blow has ended the battle at once, without a tick, so a second one has already
        // met this state.
        EXPECT_EQ(Over, lab.m_player.GetBattleState());
        lab.Run(0.5f);
        EXPECT_EQ(Settlement, lab.m_player.GetBattleState());
        // All three blows again while the battle is being settled: none may change the result or
        // ask for another answer.
        for (const Blow late : {Blow::CrystalFalls, Blow::Quit, Blow::LastMonsterFalls})
            Deal(lab, late);
        lab.Run(2);
        EXPECT_EQ(Result, lab.m_player.GetBattleState());
        EXPECT_EQ(c.m_result, lab.m_player.BattleResult());
        EXPECT_EQ(c.m_isQuit, lab.m_player.IsQuit());
        EXPECT_EQ(1, answers);
    }
}

TEST(BattleFlowTest, OnAndOffInOneTickLeavesTheCellFree) {
    BattleLab lab(FIELD);
    Hero* const hero = lab.Recruit("Odile");
    lab.Begin();
    const float cost = lab.m_player.TotalCost();
    ASSERT_TRUE(lab.m_player.PutOn(hero, {1, 0}, AreaType::Placement));
    EXPECT_TRUE(lab.m_player.GetZoneManager()->UnitAt({1, 0}).IsOccupied);
    // The hero is not yet in combat at this point, but a deployment under way is enough to refuse
    // another, and the second cell must stay free.
    EXPECT_FALSE(lab.m_player.PutOn(hero, {3, 0}, AreaType::Placement)) << "he is on his way already";
    EXPECT_FALSE(lab.m_player.GetZoneManager()->UnitAt({3, 0}).IsOccupied);
    // The second tap must change nothing, or the count of deployed heroes would be lowered twice.
    for (int taps = 0; taps < 2; ++taps)
        lab.m_player.PutOff(hero, false);
    lab.Run(0.1f);
    EXPECT_FALSE(hero->IsInCombat());
    EXPECT_FALSE(lab.m_player.GetZoneManager()->UnitAt({1, 0}).IsOccupied);
    EXPECT_EQ(0, lab.m_player.GetPutOnHeroCount());
    // Withdrawing does not give back the full price, even with what a tenth of a second may have
    // added.
    EXPECT_LT(lab.m_player.TotalCost(), cost);
}

TEST(BattleFlowTest, WhoIsPutDownBeforeItBeginsStaysThere) {
    BattleLab lab(FIELD);
    Hero* const hero = lab.Recruit("Leandro");
    const Vec3 place = lab.m_player.GetZoneManager()->ZoneToWorld({3, 1});
    lab.OnSecond = [&] {
        // Called again and again during the countdown, so it has to stop once he stands there. A
        // second PutOn would be refused and fail the assertion.
        if (lab.m_player.GetBattleState() != BattleState::Ready || hero->GetPosition() == place) return;
        ASSERT_TRUE(lab.m_player.PutOn(hero, {3, 1}, AreaType::Terrian));
        hero->SetPosition(place);
    };
    lab.Begin();
    lab.Run(1);
    EXPECT_TRUE(hero->IsInCombat());
    // The place he was given in the countdown must survive the start of the battle.
    EXPECT_EQ(hero->GetPosition(), place);
}

TEST(BattleFlowTest, ALevelEndsWithATreasureThatGotAway) {
    BattleLab lab(FIELD);
    WaveSetting& purse = lab.m_design->WaveSettings.front();
    purse.MonsterId = BattleLab::IdOf("Runaway Purse");
    purse.TreasureId = 1;
    // The purse stays for 2 s, so at 1 s the battle must still be going on although no other
    // monster is awaited. Once it has got away uncaught, that counts as a victory.
    purse.TreasureAliveTime = 2000;
    purse.StartTime = 100;
    lab.Begin();
    lab.Run(1);
    EXPECT_EQ(BattleState::Playing, lab.m_player.GetBattleState());
    EXPECT_TRUE(lab.RunUntil([&] { return lab.m_player.BattleResult() == BattleResult::Win; }, 60));
    EXPECT_TRUE(lab.m_player.GetTreasures().empty());
}

}  // namespace
}  // namespace VelmorGames
