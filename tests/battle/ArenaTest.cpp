/*
 * Tests arena battles from outside, by setting up an ArenaLab, moving its clock and comparing what
 * the two sides have done. The first group pins down which hero the automatic player puts on which
 * cell, the second how the halves mirror each other, who wins and who pays. The last group fights
 * a battle once, takes both sides' reports and plays them back, comparing a text of the lineup
 * after a minute. Many limits in seconds are part of what is tested, so changing the pace of the
 * automatic player shifts them.
 */
#include <gmock/gmock.h>

#include "battle/ArenaLab.h"
#include "battle/actors/ActorManager.h"
#include "battle/arena/ArenaBuilder.h"
#include "battle/report/BattleReport.h"

namespace VelmorGames {
namespace {

using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;

const std::vector<std::string> EVERY_PROFESSION = {"Bruna", "Brock", "Leandro", "Odile", "Isolde", "Vesper"};

void SetCost(PVPField& side, std::string_view hero, int cost) {
    // The hero must be in the side's lineup, since the result of FindHero is used unchecked.
    ArenaLab::FindHero(side, hero)->GetActorProperty()->ActiveCost = cost;
}
// Whom the automatic player has put where, in order of its rules.
std::string Deployed(PVPField& side) {
    std::string text;
    for (const PVPField::AiRule& rule : side.AiRules()) {
        // Rules without a hero are left out, so an empty text means that nobody is assigned yet.
        if (!rule.Hero) continue;
        text += std::string(rule.Hero->GetAka()) + " " + std::to_string(rule.Pos.x) + "," +
                std::to_string(rule.Pos.y) + "; ";
    }
    return text;
}

// --- The automatic player

TEST(ArenaAutoTest, PutsTheFirstWishOnItsCellAndWaitsForItsCost) {
    struct Case {
        const char* m_what;
        std::vector<std::pair<std::string, int>> m_heroes;  // with their costs
        float m_cost;
        const char* m_expected;
    };
    // Costs are set by hand, so the cases don't depend on those in the tables. In the second case
    // 8 would pay for Odile at 5, yet the text stays empty because Bruna at 10 is wanted first; in
    // the third 9 pays for Mossback at 8 but not for Bruna at 12.
    const Case cases[] = {
        {"a tank comes first, whatever else there is", {{"Odile", 5}, {"Bruna", 10}}, 20, "Bruna 2,4; "},
        {"too dear: it waits, though another one could be paid", {{"Bruna", 10}, {"Odile", 5}}, 8, ""},
        {"the second of its kind is cheaper", {{"Bruna", 12}, {"Mossback", 8}}, 9, "Mossback 2,4; "},
        {"nobody of the first wish: the next one", {{"Brock", 5}, {"Vesper", 5}}, 20, "Brock 2,4; "},
        {"nobody for the first cell: the next one", {{"Odile", 5}}, 20, "Odile 1,4; "},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_what);
        ArenaLab::Options options;
        for (const auto& [name, cost] : c.m_heroes)
            options.m_mine.push_back(name);
        ArenaLab arena(options);
        for (const auto& [name, cost] : c.m_heroes)
            SetCost(arena.Red(), name, cost);
        arena.Begin();
        arena.Red().SetAuto(true);
        // The first move is expected between 4.8 and 5.1 seconds after SetAuto. Setting the cost
        // in that gap replaces what has been gathered, so the case's own number decides who can be
        // paid.
        arena.Run(4.8f);
        EXPECT_EQ(Deployed(arena.Red()), "") << "it takes its time";
        arena.Red().SetTotalCost(c.m_cost);
        arena.Run(0.3f);
        EXPECT_EQ(Deployed(arena.Red()), c.m_expected);
    }
}

TEST(ArenaAutoTest, FillsACellAgainWhenItsHeroLeaves) {
    for (const bool isDeath : {false, true}) {
        SCOPED_TRACE(isDeath ? "died" : "withdrawn");
        ArenaLab arena({.m_mine = {"Bruna", "Brock"}});
        PVPField& red = arena.Red();
        arena.Begin();
        red.SetAuto(true);
        ASSERT_TRUE(arena.RunUntil([&] { return Deployed(red).starts_with("Bruna 2,4"); }, 9));
        arena.Run(1);
        Hero* const bruna = ArenaLab::FindHero(red, "Bruna");
        // Too dear to come straight back, so the cell can't show her again in the check below.
        SetCost(red, "Bruna", 99);
        // Counted just before she leaves, because Brock may have come as well during the last
        // second.
        const int count = red.HeroCount();
        if (isDeath) {
            // A million points of real damage, meant to be far more than her health whatever her
            // level.
            bruna->Hurt({.DamageType = DamageType::Real, .DamageResult = DamageResult::Normal, .Value = 1e6f},
                        {});
        } else {
            red.PutOff(bruna, false);
        }
        arena.Run(0.1f);
        EXPECT_EQ(red.HeroCount(), count - 1);
        EXPECT_FALSE(Deployed(red).starts_with("Bruna 2,4"));
    }
}

TEST(ArenaAutoTest, MindsWhomTheUserHasPutOn) {
    ArenaLab arena({.m_mine = EVERY_PROFESSION});
    PVPField& red = arena.Red();
    arena.Begin();
    Hero* const vesper = ArenaLab::FindHero(red, "Vesper");
    red.SetTotalCost(100);
    vesper->SetPosition(red.GetZoneManager()->ZoneToWorld({2, 4}));
    ASSERT_TRUE(red.PutOn(vesper, {2, 4}, AreaType::Terrian));
    arena.Run(1);
    red.SetAuto(true);
    // No frame has run since SetAuto, so switching it on must itself take over the heroes already
    // standing.
    EXPECT_EQ(Deployed(red), "Vesper 2,4; ");
    red.SetTotalCost(100);
    ASSERT_TRUE(arena.RunUntil([&] { return red.HeroCount() == 2; }, 6));
    // Vesper holds 2,4, the cell that otherwise goes to the first wish, so the next hero is
    // Leandro on 1,4.
    EXPECT_EQ(Deployed(red), "Vesper 2,4; Leandro 1,4; ");
}

TEST(ArenaAutoTest, CountsCellsFromTheFrontOfEachSide) {
    ArenaLab arena({});
    struct Case {
        int m_n;
        Int2 m_red, m_blue;
    };
    // Five cells make a row, and the fifth lies at x = 0: x is n % 5. The row moves back from the
    // front by (n - 1) / 5, so 6 gives x = 1 and one row back, which is y = 3 for red and y = 7
    // for blue.
    for (const Case& c : {Case{1, {1, 4}, {1, 6}},
                          {4, {4, 4}, {4, 6}},
                          {5, {0, 4}, {0, 6}},
                          {6, {1, 3}, {1, 7}},
                          {10, {0, 3}, {0, 7}},
                          {21, {1, 0}, {1, 10}},
                          {25, {0, 0}, {0, 10}}}) {
        EXPECT_EQ(arena.Red().GetZonePos(c.m_n), c.m_red) << c.m_n;
        EXPECT_EQ(arena.Blue().GetZonePos(c.m_n), c.m_blue) << c.m_n;
    }
}

// --- Two sides

TEST(ArenaTest, TheUpperHalfMirrorsTheLower) {
    ArenaLab arena({});
    const ZoneManager& red = *arena.Red().GetZoneManager();
    const ZoneManager& blue = *arena.Blue().GetZoneManager();
    for (int x = 0; x < 7; ++x) {
        for (int y = 0; y < 11; ++y) {
            // Row y answers to row 10 - y, so row 5 is its own mirror image and both lanes below
            // begin there, at 2,5.
            EXPECT_EQ(red.UnitAt({x, y}).areaType, blue.UnitAt({x, 10 - y}).areaType) << x << "," << y;
            EXPECT_EQ(red.UnitAt({x, y}).IsWall, blue.UnitAt({x, 10 - y}).IsWall) << x << "," << y;
        }
    }
    EXPECT_THAT(red.GetTrackPoints(1), ElementsAre(Int2{2, 5}, Int2{2, 4}, Int2{2, 3}, Int2{2, 2}));
    EXPECT_THAT(blue.GetTrackPoints(1), ElementsAre(Int2{2, 5}, Int2{2, 6}, Int2{2, 7}, Int2{2, 8}));
}

TEST(ArenaTest, TheFirstSideToEndDecidesOnce) {
    // Nobody is left to come, and the side notices.
    const auto clear = [](PVPField& side) { side.SetCrystalHealth(5); };
    // With no waves in the level, the outcome depends on what each case does in m_end.
    const auto noWaves = [](LevelDesign& design) { design.WaveSettings.clear(); };
    struct Case {
        const char* m_what;
        bool m_hasOpponent;
        std::function<void(ArenaLab&)> m_end;
        bool m_isWin;
    };
    const Case cases[] = {
        {"own crystal falls", true, [](ArenaLab& a) { a.Red().OnCrystalHurt(99); }, false},
        {"the other's crystal falls", true, [](ArenaLab& a) { a.Blue().OnCrystalHurt(99); }, true},
        {"own waves are through", true, [&](ArenaLab& a) { clear(a.Red()); }, true},
        {"the other's waves are through", true, [&](ArenaLab& a) { clear(a.Blue()); }, false},
        {"both at once: the other comes first", true,
         [&](ArenaLab& a) {
             // Red alone would win by this and blue alone would make red lose; together the loss
             // is expected, whichever is called first here.
             clear(a.Red());
             clear(a.Blue());
         },
         false},
        {"a fallen crystal stays fallen", true,
         [&](ArenaLab& a) {
             a.Red().OnCrystalHurt(99);
             clear(a.Red());
         },
         false},
        {"given up", true, [](ArenaLab& a) { a.m_player.QuitBattle(); }, false},
        {"given up after it was won", true,
         [&](ArenaLab& a) {
             clear(a.Red());
             // Two frames, so that the win is settled before the battle is given up.
             a.Run(0.04f);
             a.m_player.QuitBattle();
         },
         true},
        {"alone and through", false, [&](ArenaLab& a) { clear(a.Red()); }, true},
        {"alone and lost", false, [](ArenaLab& a) { a.Red().OnCrystalHurt(99); }, false},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_what);
        ArenaLab arena({.m_hasOpponent = c.m_hasOpponent, .m_changeLevel = noWaves});
        arena.Begin();
        arena.Run(1);
        // An empty wave list alone must not end the battle, or the cases would be decided before
        // m_end is called.
        EXPECT_TRUE(arena.m_player.BattleResult() == BattleResult::Unknown);
        c.m_end(arena);
        ASSERT_TRUE(arena.RunToResult(3));
        // Goes on after the result to catch a second answer, which the size check would then show.
        arena.Run(5);
        ASSERT_EQ(arena.m_results.size(), 1u) << "told once";
        EXPECT_EQ(arena.m_results[0].IsWin, c.m_isWin);
    }
}

TEST(ArenaTest, EachSidePaysAndRecordsForItself) {
    ArenaLab arena({.m_mine = {"Bruna"}, .m_others = {"Bruna"}});
    arena.Begin();
    arena.Blue().SetTotalCost(50);
    const float before = arena.m_player.TotalCost();
    int heard = 0;
    IBattlePlayer& battle = arena.m_player;
    // Held in a variable because the subscription has to last until the event below has been
    // fired.
    const platform::Subscription costs =
        battle.OnEvent<CostChangedEvent>().Subscribe([&](const CostChangedEvent&) { ++heard; });
    Hero* const rival = ArenaLab::FindHero(arena.Blue(), "Bruna");
    ActorChangeCostEvent gift;
    gift.ModifyCost = 7;
    rival->FireEvent(gift);
    // 50 + 7. No frame runs between setting the cost and this check, so growth over time can't
    // blur the numbers, and red's cost can be compared with the value read before.
    EXPECT_FLOAT_EQ(arena.Blue().TotalCost(), 57);
    EXPECT_FLOAT_EQ(arena.m_player.TotalCost(), before);
    EXPECT_EQ(heard, 0);
    // Nobody called SetAuto for either side: blue is expected to play by itself, while red waits
    // for the user.
    ASSERT_TRUE(arena.RunUntil([&] { return arena.Blue().HeroCount() == 1; }, 9));
    EXPECT_EQ(arena.Red().HeroCount(), 0);
    EXPECT_EQ(arena.m_player.GetBattleReport(), arena.Red().GetBattleReport());
}

TEST(ArenaTest, MonstersAreAsStrongAsBothLineups) {
    struct Case {
        int m_mine, m_target, m_first, m_step;
    };
    // The first level is the mean rounded up: 30 and 45 give 37.5, so 38, in either order. Equal
    // lineups still grow by 1 a step.
    for (const Case& c : {Case{30, 45, 38, 2}, {45, 30, 38, 2}, {20, 20, 20, 1}, {1, 60, 31, 6}}) {
        const ArenaBuilder::Levels levels = ArenaBuilder::LevelsFor(c.m_mine, c.m_target);
        EXPECT_EQ(levels.First, c.m_first) << c.m_mine << " against " << c.m_target;
        EXPECT_EQ(levels.Step, c.m_step) << c.m_mine << " against " << c.m_target;
    }
    // From the fifth wave on they grow, up to 60.
    ArenaLab arena({.m_mine = {"Bruna"}, .m_others = {"Bruna"}, .m_level = 58, .m_otherLevel = 59});
    std::vector<int> levels;
    for (const WaveSetting& wave : arena.m_design.WaveSettings)
        levels.push_back(wave.MonsterLevel);
    // The mean of 58 and 59 is 58.5, so four waves come at 59. The fifth adds a step of 1 and
    // reaches 60, where the rest stay.
    EXPECT_THAT(levels, ElementsAre(59, 59, 59, 59, 60, 60, 60, 60));
}

// --- Watched again

// Who stands where after a minute of play, and how many monsters they have left.
std::string LineupAfterAMinute(ArenaLab& arena) {
    // The limit leaves ten seconds to spare over the minute of game time that is waited for.
    arena.RunUntil([&] { return arena.m_player.GameTime() >= 60'000; }, 70);
    std::string lineup;
    // The lower half is written first in a battle and in a replay alike, so the texts can be
    // compared as they are.
    for (const bool isLower : {true, false}) {
        for (Hero* hero : arena.m_player.GetHalf(isLower)->GetHeroList()) {
            const Int2 cell = hero->GetZonePosition();
            if (hero->IsInCombat())
                lineup += std::string(hero->GetAka()) + " " + std::to_string(cell.x) + "," +
                          std::to_string(cell.y) + "; ";
        }
        // The update list holds actors of other kinds too, so monsters are told apart by their
        // type.
        const auto isCreep = [](const Actor* actor) { return dynamic_cast<const Creep*>(actor) != nullptr; };
        const auto& actors = arena.m_player.GetHalf(isLower)->GetActorManager()->GetUpdateList();
        lineup += std::to_string(std::ranges::count_if(actors, isCreep)) + " monsters; ";
    }
    return lineup;
}
struct Record {
    std::vector<uint8_t> m_red, m_blue;
    std::string m_lineup;
    int m_time = 0;
};
Record FightRecorded() {
    ArenaLab arena({.m_mine = EVERY_PROFESSION, .m_others = EVERY_PROFESSION, .m_level = 12});
    arena.Red().SetAuto(true);
    const std::string lineup = LineupAfterAMinute(arena);
    // Makes sure that both sides really put somebody on; two empty lineups would match without
    // proving anything.
    EXPECT_THAT(lineup, AllOf(HasSubstr("Bruna 2,4"), HasSubstr("Bruna 2,6")));
    EXPECT_TRUE(arena.RunToResult());
    // Taken after the result, so the reports cover the whole fight. The bytes are copied out, as
    // the arena ends with this function.
    return {*arena.Red().GetBattleReport()->Compress(), *arena.Blue().GetBattleReport()->Compress(), lineup,
            arena.m_player.GameTime()};
}

TEST(ReplayTest, ShowsBothSidesOnTheirHalvesAndTellsNobody) {
    const Record record = FightRecorded();
    for (const bool isSwapped : {false, true}) {
        SCOPED_TRACE(isSwapped ? "the upper one's report first" : "in order");
        // Swapping the reports must change nothing in the lineup: each has to find its own half,
        // whichever slot it is handed in.
        ArenaLab arena({.m_record1 = isSwapped ? record.m_blue : record.m_red,
                        .m_record2 = isSwapped ? record.m_red : record.m_blue});
        // While a record is watched there is no cost to spend and nobody can be put on.
        EXPECT_EQ(arena.m_player.TotalCost(), 0);
        EXPECT_FALSE(arena.m_player.IsPutable());
        EXPECT_EQ(LineupAfterAMinute(arena), record.m_lineup);
        ASSERT_TRUE(arena.RunToResult());
        // A tolerance of 100 ms is five frames of the lab.
        EXPECT_NEAR(arena.m_player.GameTime(), record.m_time, 100);
        EXPECT_TRUE(arena.m_results.empty());
    }
}

TEST(ReplayTest, ADamagedRecordEndsAtOnce) {
    ArenaLab arena({.m_record1 = {1, 2, 3}, .m_record2 = {4}});
    // Bytes that are no record must still lead to a result within 6 seconds, and like a good
    // replay must not be answered.
    EXPECT_TRUE(arena.RunToResult(6));
    EXPECT_TRUE(arena.m_results.empty());
}

}  // namespace
}  // namespace VelmorGames
