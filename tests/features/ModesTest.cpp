/*
 * Checks what is open, shown or reached in three game modes: supply chapters by weekday, tower
 * floors with their ranking, and survival levels with their reward steps. A shared fixture
 * provides the few texts needed, and the tower and survival parts load small tables of their own
 * and set the progress on stages. Results are mostly turned into a short line, so that one
 * comparison covers the order and the state together.
 */
#include <gmock/gmock.h>

#include "config/Tables.h"
#include "features/modes/challenge/UIResourceChapter.h"
#include "features/modes/survival/SurvivalLevel.h"
#include "features/modes/tower/TowerFloors.h"
#include "features/modes/tower/TowerPopups.h"
#include "framework/services/TimerUtil.h"
#include "platform/local/Localisation.h"
#include "platform/ui/Label.h"
#include "session/model/Me.h"
#include "support/TestPlatform.h"

namespace VelmorGames {
namespace {

using namespace Template;
using testing::ElementsAre;
using testing::IsEmpty;

class ModesTest : public RegistryTest {
protected:
    ModesTest() {
        // The day names begin with Saturday, and a condition counts them from 1: 1 is Saturday, 2
        // is Sunday and 6 is Thursday.
        Localisation::Parse("English",
                            "TEXT_DAY_OF_WEEK,Saturday|Sunday|Monday|Tuesday|Wednesday|Thursday|Friday\n"
                            "TEXT_NOT_YET_OPEN,later\n"
                            "UI_LEVEL,Lv. {0}\n"
                            "UI_TOWER_LABEL_COMPLETED_ON,on {0}\n");
        Localisation::SetCurrent("English");
    }
    test::TestPlatform m_platform;
};

// --- Supplies

TEST_F(ModesTest, SuppliesOpenOnTheDaysThatTheyName) {
    // In the order of Weekday, which the loop below casts to, and so not in that of the text
    // above. The trailing blanks match what Names() puts after each day.
    constexpr const char* DAYS[] = {"Sunday ",   "Monday ", "Tuesday ", "Wednesday ",
                                    "Thursday ", "Friday ", "Saturday "};
    for (int number = 1; number <= 7; ++number) {
        ChapterTemplateX chapter;
        chapter.OpenConditions = {{.Type = 1, .Conditon = number}};
        std::string open;
        for (int day = 0; day < 7; ++day) {
            if (ResourceDays::IsOpenOn(chapter, static_cast<Weekday>(day))) open += DAYS[day];
        }
        // The name comes from the text and the open day from IsOpenOn(), so a shift in either one
        // shows here.
        EXPECT_EQ(ResourceDays::Names(chapter), open) << number;
    }

    // A chapter without conditions is open on Monday too and names no day. With two conditions the
    // names keep the order of the conditions, not that of the week.
    ChapterTemplateX always, twoDays;
    twoDays.OpenConditions = {{.Conditon = 6}, {.Conditon = 2}};
    EXPECT_EQ("Thursday Sunday ", ResourceDays::Names(twoDays));
    EXPECT_EQ("", ResourceDays::Names(always));
    EXPECT_TRUE(ResourceDays::IsOpenOn(always, Weekday::Monday));
    EXPECT_FALSE(ResourceDays::IsOpenOn(twoDays, Weekday::Monday));
}

// --- Tower

class TowerTest : public ModesTest {
protected:
    // Floors 1 to `count` of a tower chapter, the first `passed` of which are won.
    void Build(int chapter, int count, int passed) {
        Codec::Bytes table;
        for (int i = 1; i <= count; ++i) {
            // Floor 13 of chapter 5700 becomes stage 570013. Look() takes the floor back out with
            // % 100, so a tower here may have 99 floors at most.
            const Codec::Bytes row = TableOf<DuplicateTemplate>(
                {{.ID = chapter * 100 + i, .Chapter = chapter, .Order = i, .Type = 10}});
            // One-row tables laid end to end are read as a single table, which has to be loaded
            // before the progress of its floors can be set.
            table.insert(table.end(), row.begin(), row.end());
        }
        Config().LoadAsset("DuplicatesConfig", table);
        for (int i = 1; i <= count; ++i) {
            const auto* const floor = Config().FindDuplicateTemplateXById(chapter * 100 + i);
            // kOpen stands for a floor that is won, kUnLock for the one to play next and kLock for
            // those above it. When all are passed, no floor is kUnLock.
            ProgressOf(*floor).SetState(i <= passed       ? DuplicateTemplateX::State::kOpen
                                        : i == passed + 1 ? DuplicateTemplateX::State::kUnLock
                                                          : DuplicateTemplateX::State::kLock,
                                        true);
        }
    }
    // "8-18, 13 is next"
    static std::string Look() {
        const TowerFloors tower = TowerFloors::Look();
        std::string text;
        for (const auto* const floor : tower.Shown) {
            // The mark goes to the floor to be played next; a finished tower shows none.
            text += std::to_string(floor->ID % 100) + (floor->ID == tower.CurrentDuplicateId ? "! " : " ");
        }
        return text;
    }
};

TEST_F(TowerTest, ShowsTheFloorsAroundThePlayer) {
    struct Case {
        const char* m_what;
        int m_floors, m_passed;
        const char* m_shown;
    };
    // Up to five floors on either side of the next one: 13 gives 8 to 18. The range is cut at the
    // first and the last floor, and once all 12 are passed only the last five remain.
    const Case cases[] = {
        {"at the bottom", 20, 0, "1! 2 3 4 5 6 "},
        {"five passed ones all show", 20, 5, "1 2 3 4 5 6! 7 8 9 10 11 "},
        {"on the way", 20, 12, "8 9 10 11 12 13! 14 15 16 17 18 "},
        {"close to the top", 16, 12, "8 9 10 11 12 13! 14 15 16 "},
        {"all passed", 12, 12, "8 9 10 11 12 "},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_what);
        // The number of floors differs between rows, so each one starts from a new ConfigManager
        // and not from the floors of the row before.
        ConfigManager::Renew();
        Config().BeginLoad();
        Load<ChapterTemplate>("ChaptersConfig", {{.ID = 5101, .Type = 1}, {.ID = 5700, .Type = 7}});
        Build(5700, c.m_floors, c.m_passed);
        EXPECT_EQ(c.m_shown, Look());
        EXPECT_EQ(c.m_shown, Look()) << "the second time";
    }
}

TEST_F(TowerTest, RanksTheOthersAndThePlayer) {
    Load<ChapterTemplate>("ChaptersConfig", {{.ID = 5700, .Type = 7}});
    Build(5700, 3, 0);
    Me::Create();
    Me::Instance()->ID = "me";
    Me::Instance()->RoleName = "Marlow";
    // The value sent is the id of the stage, so 570003 has to come out as floor 3.
    const auto record = [](const char* id, int rank, int floor, int64_t date) {
        Protocol::RankingItemProto row{.Ranking = rank, .Value = floor, .LastUpdate = date};
        row.SummaryInfo = Protocol::PlayerSummaryInfoProto{.PlayerId = id, .Name = id, .Level = 30};
        return row;
    };
    // Midnight UTC at the start of that day. The month and the day are shown without leading
    // zeros, and a time of 0 gives an empty text.
    constexpr int64_t MARCH_7 = 1709769600000;

    UIPopupTowerRankListViewModel without, with;
    // Without MyRank the player's own row is made from the player model: rank 0 and the name held
    // there.
    without.Fill({.Rankings = {record("you", 1, 570003, 0)}});
    EXPECT_EQ(0, without.PlayerInfo->Rank);
    EXPECT_EQ("Marlow", without.PlayerInfo->Info().Name);
    EXPECT_TRUE(without.PlayerInfo->IsMe);
    EXPECT_FALSE(without.ListCollection.front()->IsMe);
    EXPECT_EQ(3, without.ListCollection.front()->Floor);
    EXPECT_EQ("", without.ListCollection.front()->CompletedOn);

    // Here the player is in the ranking, so the own row takes rank, level and floor from that
    // record.
    with.Fill({.Rankings = {record("you", 1, 570003, 0), record("me", 2, 570002, MARCH_7)}, .MyRank = 2});
    EXPECT_EQ(2, with.PlayerInfo->Rank);
    EXPECT_EQ(30, with.PlayerInfo->Player().Level);
    EXPECT_EQ(2, with.PlayerInfo->Floor);
    EXPECT_EQ("on 2024/3/7", with.PlayerInfo->CompletedOn);
    EXPECT_TRUE(with.ListCollection.back()->IsMe);
    Me::Destroy();
}

// --- Survival

class SurvivalTest : public ModesTest {
protected:
    using Level = UISurvivalLevelItemViewModel;
    using Records = std::vector<Level::Record>;

    // Each opens with a record of the one before; the third one asks for a stage too.
    SurvivalTest() {
        // Chapter 5504 has no stage in the next table and gives no level, which is why the texts
        // below tell of three and not four.
        Load<ChapterTemplate>(
            "ChaptersConfig",
            {{.ID = 5101, .Type = 1},
             {.ID = 5501, .Type = 5},
             {.ID = 5502,
              .PreCharpts = {5501},
              .Type = 5,
              .OpenConditions = {{.Type = 1, .Id = 1, .Conditon = 100}}},
             {.ID = 5503,
              .PreCharpts = {5502},
              .Type = 5,
              .OpenConditions = {{.Type = 2, .Id = 9}, {.Type = 1, .Id = 2, .Conditon = 50}}},
             {.ID = 5504, .Type = 5}});
        // Stage 777 exists nowhere and must not keep the third level shut. Stage 9 is asked for by
        // the chapter as well as by the stage.
        Load<DuplicateTemplate>("DuplicatesConfig", {{.ID = 9, .Chapter = 5101},
                                                     {.ID = 1, .Chapter = 5501},
                                                     {.ID = 2, .Chapter = 5502},
                                                     {.ID = 3, .Chapter = 5503, .PreDuplicates = {9, 777}}});
        // Only stage 1 has reward steps, at 20 and at 50.
        Load<SurvivalDulicateTaskTemplate>(
            "SurvivalDulicateTasksConfig",
            {{.Id = 11, .DulicateId = 1, .Wipe = 20}, {.Id = 12, .DulicateId = 1, .Wipe = 50}});
        // Won from the start, so that the records alone decide until a test takes it back.
        ProgressOf(*Config().FindDuplicateTemplateXById(9)).SetState(DuplicateTemplateX::State::kOpen, true);
    }
    // "next" tells how it opens.
    static std::string Tell(const Records& records) {
        std::string text;
        for (const auto& level : Level::All(records))
            text += level->IsUnLock ? "open, " : level->OpenTips == "later" ? "later, " : "next, ";
        return text;
    }
};

TEST_F(SurvivalTest, ALevelOpensWithTheRecordOfTheOneBefore) {
    EXPECT_EQ("open, next, later, ", Tell({}));
    // One short of the 100 asked for; the next line has exactly 100, and that is enough.
    EXPECT_EQ("open, next, later, ", Tell({{.DulicateId = 1, .WipeNumber = 99}}));
    EXPECT_EQ("open, open, next, ", Tell({{.DulicateId = 1, .WipeNumber = 100}}));
    EXPECT_EQ("open, open, open, ",
              Tell({{.DulicateId = 1, .WipeNumber = 100}, {.DulicateId = 2, .WipeNumber = 50}}));
    // The record of 50 on stage 2 would do for the third level, but it doesn't count while the
    // second is shut.
    EXPECT_EQ("open, next, later, ", Tell({{.DulicateId = 2, .WipeNumber = 50}})) << "its chapter isn't open";
    // With stage 9 no longer won the third level shuts again, although both records are still good
    // enough.
    ProgressOf(*Config().FindDuplicateTemplateXById(9)).SetState(DuplicateTemplateX::State::kUnLock, true);
    EXPECT_EQ("open, open, next, ",
              Tell({{.DulicateId = 1, .WipeNumber = 100}, {.DulicateId = 2, .WipeNumber = 50}}));
}

TEST_F(SurvivalTest, StepsAreReachedAndCollectedOnce) {
    const auto level = Level::All({{.DulicateId = 1, .WipeNumber = 20}}).front();
    // The record of 20 has reached step 11, whose reward waits, so the light is on. Taking it
    // twice stores it once and puts the light out, as the next step needs 50.
    EXPECT_EQ(11, level->NextTemplate()->Id) << "a record that equals a step still shows it";
    EXPECT_TRUE(level->IsHotPointLight());
    level->Take(11);
    level->Take(11);
    EXPECT_THAT(level->SurvivalInfo.RewardPickedIds, ElementsAre(11));
    EXPECT_FALSE(level->IsHotPointLight());
    EXPECT_FALSE(level->PickedArtifacts());
    // Past the last step there is no next one, but step 12 is now reached and not yet collected,
    // so the light comes back.
    level->SurvivalInfo.WipeNumber = 51;
    EXPECT_EQ(nullptr, level->NextTemplate());
    EXPECT_TRUE(level->IsHotPointLight());

    // The third level has no steps at all; both questions are answered with null.
    const auto withoutSteps = Level::All({}).back();
    EXPECT_EQ(nullptr, withoutSteps->LastTemplate());
    EXPECT_EQ(nullptr, withoutSteps->NextTemplate());
}

}  // namespace
}  // namespace VelmorGames
