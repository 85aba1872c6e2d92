/*
 * Checks what idling yields, what a quick round costs, how the daily count starts anew and how
 * full the chest looks. The fixture fixes the server time and the hour of the daily refresh, so
 * results don't depend on the clock of the machine. Time, refresh source and player are global,
 * which is why the destructor puts them back for the tests that follow.
 */
#include "features/idle/IdleRules.h"

#include <gmock/gmock.h>

#include "config/Tables.h"
#include "features/idle/IdlePopups.h"
#include "framework/services/GameSettings.h"
#include "framework/services/TimerUtil.h"
#include "session/model/DailyRefresh.h"
#include "session/model/Me.h"
#include "support/TestPlatform.h"

namespace VelmorGames {
namespace {

class IdleTest : public RegistryTest {
protected:
    IdleTest() {
        using namespace Template;
        Load<HangUpTemplate>(
            "HangUpsConfig",
            {{.ID = 1,
              .ItemDraws = {{.Id = 601001, .Num = 10}, {.Id = 601003, .Num = 3}, {.Id = 602001, .Num = 7}}}});
        // The increases are in ten-thousandths: 2500 makes 10 gold 12.5, cut to 12, and 1000 makes
        // 7 hero experience 7.7, cut to 7.
        Load<VIPLevelTemplate>(
            "VIPLevelsConfig",
            {{.Level = 1, .HangupGoldIncrease = 2500, .HangupHeroEXPIncrease = 1000, .QuickHangupLimit = 3}});
        Config().LoadAsset("GlobalConfig",
                           Codec::Encode(GlobalConfigTemplate{.QuickHangUpPrices = {0, 50, 80}}));
        GameSettings::SetDailyRefreshSource([] { return "5:00"; });
        TimerUtil::SetServerTimeInfo(1'700'000'000'000, 0);
        Me::Create();
    }
    ~IdleTest() override {
        Me::Destroy();
        TimerUtil::Reset();
        GameSettings::SetDailyRefreshSource(nullptr);
    }

    test::TestPlatform m_platform;
};

TEST_F(IdleTest, RatesGrowWithTheRank) {
    const Template::DuplicateTemplate stage{.ID = 1}, unknown{.ID = 2};
    const IdleRates rates = IdleRatesOf(&stage, Config().FindVIPLevelTemplate(1));
    EXPECT_EQ(12, rates.m_gold);
    EXPECT_EQ(3, rates.m_playerExp);
    EXPECT_EQ(7, rates.m_heroExp);
    // Without a rank there is no gold rate at all, rather than the plain 10 of the table.
    EXPECT_EQ(std::nullopt, IdleRatesOf(&stage, nullptr).m_gold);
    EXPECT_EQ(std::nullopt, IdleRatesOf(&unknown, nullptr).m_playerExp);
    EXPECT_EQ(std::nullopt, IdleRatesOf(nullptr, nullptr).m_playerExp);
}

TEST_F(IdleTest, QuickOnesCostMoreUntilTheTableEnds) {
    Me& me = *Me::Instance();
    me.PlayerInfo->VIPLevel = 1;
    std::vector<int> prices;
    // The count of quick rounds is the index into the prices, and past the third entry the last
    // price stays.
    for (me.HangUpQuickReceviedCount = 0; me.HangUpQuickReceviedCount < 5; ++me.HangUpQuickReceviedCount)
        prices.push_back(QuickIdlePrice());
    EXPECT_THAT(prices, testing::ElementsAre(0, 50, 80, 80, 80));
    EXPECT_EQ(3, QuickIdleLimit());
    me.PlayerInfo->VIPLevel = 9;
    // Rank 9 isn't in the table, which leaves a limit of one.
    EXPECT_EQ(1, QuickIdleLimit());
}

TEST_F(IdleTest, ANewDayBringsTheFreeOneAgain) {
    Me& me = *Me::Instance();
    // The refresh that began the current day: one day before the next one.
    const int64_t today = NextDailyRefresh() - 24 * TimerUtil::H2MS;
    me.HangUpQuickReceviedCount = 2;
    // Counted since then; 0 where the server hasn't told.
    for (const auto& [since, count] :
         {std::pair<int64_t, int>{0, 2}, {today - 24 * TimerUtil::H2MS, 0}, {today, 2}}) {
        me.HangUpQuickLastRefreshTime = since;
        EXPECT_EQ(count, QuickIdleCount()) << since;
        // A count of 2 leads to the third price, 80, and a count that has lapsed to the first,
        // which is 0.
        EXPECT_EQ(count == 0 ? 0 : 80, QuickIdlePrice()) << since;
    }
}

TEST_F(IdleTest, AChestThatIsGoneHearsNothing) {
    SceneObject* const screen = SceneObject::Create("screen");
    screen->Add<UIHnagingUpRewardEffect>();
    // The effect starts listening during a step, and after Destroy it takes another step until it
    // has stopped.
    m_platform.Step();
    EXPECT_TRUE(Me::Instance()->OnHangUpStartTimeChanged.HasListeners());
    screen->Destroy();
    m_platform.Step();
    EXPECT_FALSE(Me::Instance()->OnHangUpStartTimeChanged.HasListeners());
}

TEST(IdleChest, FillsInThreeStages) {
    constexpr int64_t HOUR = TimerUtil::H2MS;
    // The stage changes exactly at two and at six hours, so both sides of each limit are tried. A
    // start that lies in the future counts as an empty chest.
    const std::pair<int64_t, int> cases[] = {
        {-HOUR, 0}, {2 * HOUR - 1, 0}, {2 * HOUR, 1}, {6 * HOUR - 1, 1}, {6 * HOUR, 2}};
    for (const auto& [passed, stage] : cases)
        EXPECT_EQ(stage, IdleChestStage(1000, 1000 + passed)) << passed;
}

}  // namespace
}  // namespace VelmorGames
