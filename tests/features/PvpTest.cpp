/*
 * Checks the arena's view models against small tables: which chapters and stages of the ladder are
 * shown and open, when challenges and refreshes stop being free, and how long it is until the
 * daily rewards. The fixture loads the tables and then creates Me; a test changes the progress,
 * the tickets or the server clock and reads the outcome from a view model. Me, the tables and
 * TimerUtil are reached statically, so whatever a test changes in them has to be undone before the
 * next one runs.
 */
#include <gmock/gmock.h>

#include "config/Tables.h"
#include "features/pvp/ArenaPopups.h"
#include "features/pvp/UIArenaChallengeList.h"
#include "features/pvp/UIPVPPositionBattle.h"
#include "framework/services/TimerUtil.h"
#include "session/model/Me.h"
#include "session/model/PackItem.h"
#include "support/TestPlatform.h"

namespace VelmorGames {
namespace {

using testing::ElementsAre;

// A ladder of eight chapters with two places each, and an arena with prices.
class PvpTest : public RegistryTest {
protected:
    static constexpr int TICKET = 603002;

    PvpTest() {
        using namespace Template;
        // Chapters form a chain: 5401 needs nothing, and 5402 to 5408 each name the one before.
        // The first has to stay without a condition, because there is no chapter 5400 to finish.
        const auto chapter = [](int i) {
            ChapterTemplate record{.ID = 5400 + i, .Type = 4};
            if (i > 1) record.PreCharpts = {5400 + i - 1};
            return record;
        };
        // For i = 3 this makes stage 540301 of chapter 5403; the helper below makes 540302, which
        // needs 540301.
        const auto first = [](int i) {
            return DuplicateTemplate{.ID = 540001 + i * 100, .Chapter = 5400 + i, .Type = 7};
        };
        const auto last = [](int i) {
            const int id = 540002 + i * 100;
            return DuplicateTemplate{.ID = id, .Chapter = 5400 + i, .PreDuplicates = {id - 1}, .Type = 7};
        };
        Load<ChapterTemplate>("ChaptersConfig", {chapter(1), chapter(2), chapter(3), chapter(4), chapter(5),
                                                 chapter(6), chapter(7), chapter(8)});
        // Stages are given to chapters 5401 to 5407; 5408 stands in the chapter table alone.
        Load<DuplicateTemplate>("DuplicatesConfig",
                                {first(1), last(1), first(2), last(2), first(3), last(3), first(4), last(4),
                                 first(5), last(5), first(6), last(6), first(7), last(7)});
        Load<VIPLevelTemplate>("VIPLevelsConfig", {{.Level = 0, .PVPFreeLimit = 3}});
        Load<ItemTemplate>("ItemsConfig", {{.Id = TICKET}});
        GlobalConfigTemplate global{.PvpRewardTime = "21:00:00"};
        global.PvpSetting = GlobalConfigTemplate::PvpSetting_{.FreeRefresh = 2, .RefreshCost = 20};
        global.PvpChallenge = GlobalConfigTemplate::PvpChallenge_{.CostId = TICKET, .CostCount = 2};
        Config().LoadAsset("GlobalConfig", Codec::Encode(global));
        Me::Create();
        Me::Instance()->Initialize();
    }
    // m_platform is destroyed after this body has run, so Me goes away while the platform still
    // exists.
    ~PvpTest() override { Me::Destroy(); }

    // Keeps the order of the collection, so the expected lists check the sorting too; 5403 becomes
    // 3.
    static std::vector<int> Shown(const UIPVPPositionBattleViewModel& ladder) {
        std::vector<int> ids;
        for (const auto* const chapter : ladder.ChapterCollection)
            ids.push_back(chapter->ID % 100);
        return ids;
    }

    test::TestPlatform m_platform;
};

TEST_F(PvpTest, TheLadderFollowsWhatWasWon) {
    Protocol::QuestDuplicateProto won;
    // Normal has to hold a value before the loop reaches through it.
    won.Normal = Protocol::QuestProto();
    for (const int stage : {540101, 540102, 540201, 540202, 540301})
        won.Normal->Duplicates.push_back({.DuplicateId = stage, .Star = 3});
    PVE& progress = Me::Instance()->PVE;
    progress.ReloadFromProto(won);

    UIPVPPositionBattleViewModel ladder;
    ladder.GetDuplicates();
    // 5401 and 5402 have both stages won and 5403 has one of two, so 5403 is current and the list
    // ends at 5406.
    EXPECT_EQ(5403, ladder.CurrentChapterId) << "after a login with two finished chapters";
    EXPECT_THAT(Shown(ladder), ElementsAre(1, 2, 3, 4, 5, 6)) << "three ahead";
    // A stage needs both its chapter unlocked and the stage before it won. 540302 is open since
    // 540301 is won; 540401 has no stage before it, but its chapter waits for 5403.
    const auto isOpen = [](int stage) {
        const auto& record = *ConfigManager::Instance().FindDuplicateTemplateXById(stage);
        const auto* const chapter = ConfigManager::Instance().FindChapterTemplateX(record.Chapter);
        return UIArenaPositionMonsterItemViewModel(record, !UIPVPPositionBattleViewModel::IsLocked(*chapter))
            .IsOpen();
    };
    EXPECT_TRUE(isOpen(540302));
    EXPECT_FALSE(isOpen(540401));

    progress.UpdateLevel(540101, 3);
    ladder.GetDuplicates();
    EXPECT_EQ(5403, ladder.CurrentChapterId) << "won before";

    progress.UpdateLevel(540302, 3);
    // The second round shows that asking again without a new win neither moves the chapter on nor
    // lists a chapter twice.
    for (int i = 0; i < 2; ++i) {
        ladder.GetDuplicates();
        EXPECT_EQ(5404, ladder.CurrentChapterId);
        EXPECT_THAT(Shown(ladder), ElementsAre(1, 2, 3, 4, 5, 6, 7));
    }
    EXPECT_TRUE(isOpen(540401));
}

TEST_F(PvpTest, ChallengesAreFreeThenCostTickets) {
    const auto rival = [](const char* id) {
        Protocol::S2CPvpGetRivalsAck::RivalInfoProto info;
        info.PlayerInfo = Protocol::PvpPlayerInfoProto();
        info.PlayerInfo->PlayerSummary = Protocol::PlayerSummaryInfoProto{.PlayerId = id};
        return info;
    };
    struct Case {
        const char* m_what;
        int m_made, m_tickets, m_refreshes;
        bool m_isFree, m_canChallenge;
        int m_refreshCost;
    };
    // m_made is held against 3 free challenges, m_tickets against the price of 2 and m_refreshes
    // against 2 free ones. The values lie right at these limits: 2 made is still free and 3 is
    // not, 1 ticket fails and 2 suffice.
    const Case cases[] = {
        {"the last free one", 2, 0, 1, true, true, 0},
        {"no tickets", 3, 0, 2, false, false, 20},
        {"one too few", 3, 1, 2, false, false, 20},
        {"enough", 3, 2, 3, false, true, 20},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_what);
        Me::Instance()->ModifyItemCount(TICKET, c.m_tickets, -1, true);
        ArenaRivalsViewModel model;
        model.NormalChallengeCount = c.m_made;
        model.Show({.Rivals = {rival("a"), rival("b"), rival("a")}, .FreeRefreshTimes = c.m_refreshes});
        ASSERT_EQ(2, model.PlayerCollection.Count()) << "nobody stands there twice";
        EXPECT_EQ(c.m_isFree, model.PlayerCollection[0]->IsFreeChallenge);
        EXPECT_EQ(c.m_canChallenge, model.PlayerCollection[0]->CanChallenge());
        EXPECT_EQ(c.m_refreshCost, model.RefreshCost);
    }
}

TEST_F(PvpTest, RewardsComeAtTheSameTimeEachDay) {
    constexpr int64_t HOUR = 3'600'000,
                      MIDNIGHT = 20'000 * 24 * HOUR;  // universal; the server is two hours ahead
    // Takes the time of day on the server's clock and sets universal time two hours earlier: 21:00
    // there is 19:00 universal.
    const auto left = [](int64_t serverClock) {
        TimerUtil::SetServerTimeInfo(MIDNIGHT + serverClock - 2 * HOUR, static_cast<int>(2 * HOUR));
        return UIPopupArenaRewardsViewModel::SettlementTime() - TimerUtil::CurDateTimeUnix();
    };
    EXPECT_EQ(HOUR / 60, left(21 * HOUR - HOUR / 60));
    // At the very moment of settlement the next one counts, so a full day is left and not 0.
    EXPECT_EQ(24 * HOUR, left(21 * HOUR));
    EXPECT_EQ(22 * HOUR, left(23 * HOUR));
    TimerUtil::Reset();
}

}  // namespace
}  // namespace VelmorGames
