#include <gmock/gmock.h>

#include "config/Tables.h"
#include "features/shop/ClubPages.h"
#include "features/shop/GemPages.h"
#include "features/shop/UIPopupSelectionCustomItems.h"
#include "features/shop/UIPopupVip.h"
#include "framework/services/GameSettings.h"
#include "framework/services/TimerUtil.h"
#include "session/interfaces/RedDots.h"
#include "session/model/Me.h"
#include "support/TestPlatform.h"

namespace VelmorGames {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using Tab = UIShopSubTypeEnum;

constexpr int64_t NOW = 1'700'000'000'000, DAY = 86'400'000;

// Registers itself on construction, so notices arrive here as soon as it exists. Set replaces a
// number and Add raises it; a type that was never reported reads as 0.
struct CountedDots : RedDots {
    CountedDots() { RedDots::Provide(this); }
    void SetNewNotice(NewNoticeType type, int count) override { m_counts[type] = count; }
    void AddNewNotice(NewNoticeType type, int number) override { m_counts[type] += number; }
    std::map<NewNoticeType, int> m_counts;
};

// A weekly chest that the player fills, free and paid deals, gems and cards.
class ShopTest : public RegistryTest {
protected:
    ShopTest() {
        using namespace Template;
        using Rule = ShopTemplate::OpenRule_;
        using Limit = ShopTemplate::BuyLimit_;
        // An id divided by 100 gives its group, and Find depends on that. The shop rows name no
        // prices or contents: these come from the goods rows with the same ShopId. Rule type 8 is
        // held against the player's rank, type 7 against the days since the first moment.
        Load<ShopTemplate>(
            "ShopsConfig",
            {{.Id = 1101, .Order = 1, .Group = 11, .BuyLimit = Limit{.Count = 3}},
             {.Id = 1102, .Order = 1, .Group = 11, .BuyLimit = Limit{.Count = 5}},
             {.Id = 1201, .Order = 3, .Group = 12},
             {.Id = 1203, .Order = 3, .Group = 12},
             {.Id = 1202, .Order = 3, .Group = 12},
             {.Id = 1401, .Order = 3, .Group = 14, .OpenRule = Rule{.Type = 8, .Min = 2}},
             {.Id = 1601, .Order = 2, .Group = 16, .OpenRule = Rule{.Type = 7, .Min = 1, .Max = 7}},
             {.Id = 2101, .Order = 9, .Group = 21},
             {.Id = 2102, .Order = 9, .Group = 21}});
        // Goods 5 has two contents of -1, which are places for the player to fill. The month cards
        // 2101 and 2102 have two rows each, told apart by Level, and the player's rank decides
        // which one counts.
        Load<GoodsTemplate>(
            "GoodssConfig",
            {{.GoodsId = 1, .ShopId = 1101, .Content1 = 11},
             {.GoodsId = 2, .ShopId = 1102, .Price = 0.99, .Content1 = 11},
             {.GoodsId = 3, .ShopId = 1201, .Price = 4.99, .Content1 = 11},
             {.GoodsId = 4, .ShopId = 1202, .Price = 4.99, .Content1 = 11},
             {.GoodsId = 5, .ShopId = 1203, .Price = 9.99, .Content1 = 11, .Content2 = -1, .Content3 = -1},
             {.GoodsId = 6,
              .ShopId = 1401,
              .Price = 4.99,
              .Content1 = 12,
              .Bonuss = {{.Type = 1, .Param = 12}}},
             {.GoodsId = 7, .ShopId = 1601, .Price = 1.99, .Content1 = 11},
             {.GoodsId = 8,
              .ShopId = 2101,
              .Level = 1,
              .Price = 4.99,
              .Content1 = 11,
              .Bonuss = {{.Type = 2, .Param = 12}}},
             {.GoodsId = 9, .ShopId = 2101, .Level = 2, .Price = 5.99, .Content1 = 12},
             {.GoodsId = 10, .ShopId = 2102, .Level = 1, .Price = 14.99, .Content1 = 11},
             {.GoodsId = 11, .ShopId = 2102, .Level = 3, .Price = 15.99, .Content1 = 12}});
        // 51 and 52 are the same item in different amounts, which lets the chest test tell
        // contents apart from items.
        Load<GoodsContentTemplate>(
            "GoodsContentsConfig",
            {{.ContentId = 11, .GoodsId = 1, .Type = 6, .ItemId = 601001, .Num = 3000},
             {.ContentId = 12, .GoodsId = 6, .Type = 6, .ItemId = 601002, .Num = 300},
             {.ContentId = 51, .GoodsId = 5, .Type = 4, .ItemId = 602004, .Num = 5, .Order = 9},
             {.ContentId = 52, .GoodsId = 5, .Type = 4, .ItemId = 602004, .Num = 9, .Order = 9},
             {.ContentId = 53, .GoodsId = 5, .Type = 4, .ItemId = 602006, .Num = 1, .Order = 9}});
        Load<VIPLevelTemplate>(
            "VIPLevelsConfig",
            {{.Level = 0, .WeeklyDealLimit = 1},
             {.Level = 1, .WeeklyDealLimit = 1, .NormalMonthlyCardLevel = 2, .LuxuryMonthlyCardLevel = 3},
             {.Level = 2, .WeeklyDealLimit = 2, .NormalMonthlyCardLevel = 2, .LuxuryMonthlyCardLevel = 3}});
        // Rank 99 is out of reach for the cases below, so only level 10 opens the month cards.
        Load<UnlockFunctionTemplate>("UnlockFunctionsConfig",
                                     {{.Id = 26, .UnlockLevel = 10, .UnlockVipLevel = 99}});
        Config().EndLoad(true);
        // The shop's day turns at 5:00 and not at midnight; the month card test at the end relies
        // on it.
        GameSettings::SetDailyRefreshSource([] { return "5:00"; });
        TimerUtil::SetServerTimeInfo(NOW, 0);
        Me::Create();
        // Three days old lies within the 1 to 7 days of the new player deals.
        Player().RoleBuildTime = NOW - 3 * DAY;
        m_settings = SceneObject::Create("Settings")->Add<GameSettings>();
    }
    // The clock and the refresh source are static and would otherwise carry over into the next
    // test.
    ~ShopTest() override {
        Me::Destroy();
        TimerUtil::Reset();
        GameSettings::SetDailyRefreshSource(nullptr);
    }
    static PlayerInfo& Player() { return *Me::Instance()->PlayerInfo; }
    std::vector<int> Ids(Tab tab) const {
        std::vector<int> ids;
        for (const ShopItem& item : m_shop.GetGoodsByGroup(int(tab)))
            ids.push_back(item->Id);
        return ids;
    }
    // Gives null for an unknown id, and the callers use the result unchecked, so they may ask only
    // for ids in the table above.
    ShopItem Find(int id) const {
        for (const ShopItem& item : m_shop.GetGoodsByGroup(id / 100))
            if (item->Id == id) return item;
        return nullptr;
    }

    test::TestPlatform m_platform;
    GameSettings* m_settings;
    // Has to stand before m_shop: members are built in this order, so the counter is registered
    // before the shop exists and outlives it.
    CountedDots m_dots;
    UIShopController m_shop;
};

TEST_F(ShopTest, TabsOpenWithThePlayer) {
    struct Case {
        const char* m_what;
        double m_days;  // since the player's first moment
        int m_vip, m_level;
        bool m_isInReview;
        std::vector<Tab> m_tabs;
    };
    using enum UIShopSubTypeEnum;
    const Case cases[] = {
        {"a usual player", 3, 0, 1, false, {DailyDeals, NewPlayerDeals, WeeklyDeals}},
        {"just old enough", 1, 0, 1, false, {DailyDeals, NewPlayerDeals, WeeklyDeals}},
        {"a moment too young", 0.99999, 0, 1, false, {DailyDeals, WeeklyDeals}},
        {"the last moment", 7, 0, 1, false, {DailyDeals, NewPlayerDeals, WeeklyDeals}},
        {"a moment too old", 7.00001, 0, 1, false, {DailyDeals, WeeklyDeals}},
        {"one rank too low", 9, 1, 1, false, {DailyDeals, WeeklyDeals}},
        {"the rank for gems", 9, 2, 1, false, {DailyDeals, WeeklyDeals, GemDeals}},
        {"the level for month cards", 9, 0, 10, false, {DailyDeals, WeeklyDeals, MonthlyCard}},
        {"a reviewer sees all",
         9,
         0,
         1,
         true,
         {MonthlyDeals, GrowthDeals, HeroicTour, MysteryTour, DailyDeals, NewPlayerDeals, WeeklyDeals,
          GemDeals, MonthlyCard}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_what);
        // 0.99999 days is about 864 ms short of a full day and 7.00001 about as much over a week,
        // so the cases show that both ends, 1 and 7, still belong to the span.
        Player().RoleBuildTime = NOW - int64_t(c.m_days * DAY);
        Player().VIPLevel = c.m_vip;
        Player().SetLevel(c.m_level);
        m_settings->GameInReview = c.m_isInReview;
        // The vectors are compared in order, so this checks the sorting of the tabs as well. In
        // review the rules for age, rank and level are passed over, and tabs without a shop in
        // these tables appear too.
        EXPECT_EQ(c.m_tabs, UIShopController::OpenTabs());
    }
}

TEST_F(ShopTest, GoodsToBeFilledComeFirstThenTheCheapest) {
    // 1203 leads although it costs the most, since it has places to fill. 1201 and 1202 cost the
    // same and follow by id.
    EXPECT_THAT(Ids(Tab::WeeklyDeals), ElementsAre(1203, 1201, 1202));
    const ShopItem chest = Find(1203);
    // Index is the place within the group as loaded, counted from 0: 1201, 1203, 1202. Sorting
    // leaves it alone.
    EXPECT_EQ(1, chest->Index) << "as the table has it";
    ASSERT_EQ(3u, chest->Items.size());
    // A content of -1 keeps its position in Items but holds nothing.
    EXPECT_FALSE(chest->Items[1]);
    EXPECT_EQ("9.99", chest->PriceText());
}

TEST_F(ShopTest, RanksBuyMoreAndBetter) {
    struct Case {
        int m_vip, m_weekly;
        double m_card, m_deluxe;
    };
    // Rank 9 has no row in the table: nothing weekly can be bought then, and the cards fall back
    // to their first level. Rank 1 already names card levels 2 and 3 in its row, yet the better
    // cards are expected from rank 2 on.
    for (const Case& c : {Case{0, 1, 4.99, 14.99}, Case{1, 1, 4.99, 14.99}, Case{2, 2, 5.99, 15.99},
                          Case{9, 0, 4.99, 14.99}}) {
        SCOPED_TRACE(c.m_vip);
        Player().VIPLevel = c.m_vip;
        EXPECT_EQ(c.m_weekly, Find(1201)->LimitCount);
        EXPECT_EQ(3, Find(1101)->LimitCount) << "what is free has a limit of its own";
        EXPECT_EQ(c.m_card, Find(2101)->Price);
        EXPECT_EQ(c.m_deluxe, Find(2102)->Price);
    }
    // The dearer price at rank 2 belongs to the item handed out and must not be written into the
    // shared table, or it would stay after the rank changes.
    EXPECT_EQ(4.99, Config().FindShopTemplate(2101)->Price) << "the table stays as it is";
}

TEST_F(ShopTest, TheListSaysWhatIsLeft) {
    Protocol::S2CShopListAck list{.FristPurchased = {1401},
                                  .MonthCards = {{.ShopId = 2101, .RemainDays = 12, .LastPickedTime = 5}}};
    // The entries differ on purpose: 1101 has a number only, 1203 also a choice with the same
    // content twice, and 1401 is marked as ordered without any number.
    list.LimitItems = {{.Id = 1101, .BuyNum = 1},
                       {.Id = 1203, .BuyNum = 1, .OptionalContents = {51, 51}},
                       {.Id = 1401, .AlreadyOrder = true}};
    m_shop.Take(list);
    // The free deal allows 3 and 1 is used, so 2 are left. The paid 1102 with its limit of 5 isn't
    // counted, and the weekly group has nothing free.
    EXPECT_EQ(2, m_dots.m_counts[NewNoticeType::ShopDaily]);
    EXPECT_EQ(0, m_dots.m_counts[NewNoticeType::ShopWeekly]);
    const ShopItem chest = Find(1203), gems = Find(1401);
    // At rank 0 the weekly limit is 1, so a single purchase uses it up.
    EXPECT_TRUE(chest->IsOverBuyLimit());
    EXPECT_TRUE(chest->IsAlreadyBuyProperty.Value());
    EXPECT_THAT(chest->CustomItemsProperty.Value(), ElementsAre(51, 51));
    EXPECT_TRUE(gems->IsAlreadyBuyProperty.Value());
    // Comes from FristPurchased, while the line above comes from AlreadyOrder; the two are
    // independent fields of the answer.
    EXPECT_FALSE(gems->HasFirstPurchaseBonus());
    EXPECT_EQ(12, Find(2101)->MonthCardDaysProperty.Value());

    // It names only what was bought: all else is to be had again.
    m_shop.Take({});
    EXPECT_EQ(3, m_dots.m_counts[NewNoticeType::ShopDaily]);
    EXPECT_FALSE(Find(1203)->IsOverBuyLimit());
    EXPECT_TRUE(Find(1401)->HasFirstPurchaseBonus());
    EXPECT_EQ(0, Find(2101)->MonthCardDaysProperty.Value());
}

TEST_F(ShopTest, EachPurchaseCounts) {
    // Rank 2 allows two weekly purchases, as many as the loop makes.
    Player().VIPLevel = 2;
    const ShopItem chest = Find(1203);
    // 54 isn't in the contents table; the choice is kept as given and not checked here.
    for (const std::vector<int32_t>& chosen : {std::vector{51, 52}, std::vector{53, 54}}) {
        chest->CustomItemsProperty.Set(chosen);
        m_shop.UpdateLocalCacheData(*chest);
        EXPECT_EQ(chosen, Find(1203)->CustomItemsProperty.Value()) << "the last choice, not both";
    }
    EXPECT_TRUE(chest->IsAlreadyBuyProperty.Value());
    // The count grows by one with each purchase, while the choice is replaced.
    EXPECT_EQ(2, Find(1203)->BuyCountProperty.Value());

    // -1 leaves a value as it is: the second argument is the time of the last pick, the third a
    // number of days to add. So the days go 30, 30, 35, and the time 7 outlasts the third call.
    m_shop.SetMonthCardInfo(2101, -1, 30);
    m_shop.SetMonthCardInfo(2101, 7, -1);
    m_shop.SetMonthCardInfo(2101, -1, 5);
    EXPECT_EQ(35, Find(2101)->MonthCardDaysProperty.Value());
    EXPECT_EQ(7, Find(2101)->MonthCardPickDailyRewardTimeProperty.Value());
}

TEST_F(ShopTest, ThePlatformReportsCheapOrdersAndSomeOfTheOthers) {
    // Counts how many of 1000 orders at one price are reported; each true adds 1.
    const auto share = [this](float rate, double price) {
        m_settings->OrderRate = rate;
        m_settings->OrderAmount = 10;
        int reports = 0;
        for (int i = 0; i < 1000; ++i)
            reports += UIShopController::IsReportOrder(price, false);
        return reports;
    };
    // A rate of 0 doesn't mean none: every order is reported, as with 100.
    EXPECT_EQ(1000, share(0, 99));
    EXPECT_EQ(1000, share(100, 99));
    // A price equal to OrderAmount still counts as cheap, so the rate of 50 plays no part; one
    // cent more and it does.
    EXPECT_EQ(1000, share(50, 10));
    // The outcome is random. With even odds the spread is about 16 in 1000 draws, so a margin of
    // 100 is practically never missed by chance.
    EXPECT_NEAR(500, share(50, 10.01), 100);
}

TEST_F(ShopTest, TheSameGoodsArePaidForOnceAMinute) {
    const auto tryAt = [this](int64_t ms) {
        TimerUtil::SetServerTimeInfo(NOW + ms, 0);
        return m_shop.TryPrePayment("gems");
    };
    EXPECT_TRUE(tryAt(0));
    // Exactly one minute is still too soon; the next millisecond is enough.
    EXPECT_FALSE(tryAt(60'000));
    // Each name has its own wait, so the refusal of the gems doesn't touch the coins.
    EXPECT_TRUE(m_shop.TryPrePayment("coins"));
    // The minute runs from the accepted attempt at 0. Had the refused one at 60'000 started it
    // anew, this would fail.
    EXPECT_TRUE(tryAt(60'001));
    m_shop.OnPaymentFailed("gems");
    EXPECT_TRUE(tryAt(60'002)) << "the platform has answered";
    // Success ends the wait just as failure does: the attempts at 60'002 and 60'003 are a
    // millisecond apart.
    m_shop.OnPaymentSuccess("gems");
    EXPECT_TRUE(tryAt(60'003));
}

TEST_F(ShopTest, AChestIsPackedPlaceByPlace) {
    using enum CustomPlaces::Outcome;
    constexpr int NONE = CustomPlaces::EMPTY;
    struct Step {
        int m_place, m_content;  // activated first, unless below 0; then tapped
        CustomPlaces::Outcome m_outcome;
        std::vector<int32_t> m_chosen;
    };
    // The steps build on one another, since they share one CustomPlaces: a place stays active
    // until another is activated, and the order can't be changed. Before the first activation a
    // tap does nothing.
    const Step steps[] = {
        {-1, 51, Nothing, {NONE, NONE}},
        {0, 51, Taken, {51, NONE}},
        {-1, 53, PlaceIsFull, {51, NONE}},
        {1, 51, Nothing, {51, NONE}},
        {-1, 52, Taken, {51, 52}},
        // The same thing as in the other place, in another amount.
        {0, 52, Nothing, {51, 52}},
        {-1, 51, Freed, {NONE, 52}},
        {-1, 53, Taken, {53, 52}},
    };
    const ShopItem chest = Find(1203);
    // Starts without an earlier choice, so both places are empty; the first content of the chest
    // is fixed and isn't one of them.
    CustomPlaces places(*chest, {});
    for (const Step& step : steps) {
        SCOPED_TRACE(&step - steps);
        if (step.m_place >= 0) places.Activate(step.m_place);
        // Tapping the content of the active place frees it, tapping one that lies in the other
        // place does nothing, and a new one is taken only if the active place is empty. Step 4
        // takes 52 beside 51 although both are the same item, so contents are compared by id.
        EXPECT_EQ(step.m_outcome, places.Choose(step.m_content));
        EXPECT_EQ(step.m_chosen, places.Chosen());
    }
    EXPECT_TRUE(places.AreFull());
    // An earlier choice is cut to the number of places. An unknown content leaves its place empty
    // and the next one doesn't move up, so 51 stays in the second place.
    EXPECT_THAT(CustomPlaces(*chest, {52, 51, 53}).Chosen(), ElementsAre(52, 51)) << "there are two places";
    EXPECT_THAT(CustomPlaces(*chest, {99, 51}).Chosen(), ElementsAre(NONE, 51))
        << "that isn't offered any more";
}

TEST_F(ShopTest, AClubsStepShowsHowFarThePlayerIs) {
    using State = UIShopBountyClubItemViewModel::State;
    const Template::BountyClubTemplate row{.Id = 1, .Condition = 200};
    struct Case {
        const char* m_what;
        int m_score;
        bool m_isTaken, m_hasPass, m_isMoreTaken;
        State m_state;
        float m_middle, m_first, m_last;  // how much of its way is filled
    };
    // With steps at 100, 200 and 400 a node's bar runs from 150 to 300, the points halfway to its
    // neighbours, and the node itself sits at 0.5. A score of 175 is half of the way from 150 to
    // 200, so 0.25; 250 is half of the way from 200 to 300, so 0.75. Beyond the ends it stays at 0
    // or 1.
    const Case cases[] = {
        {"far away", 100, false, false, false, State::Unreached, 0, 0, 0},
        {"on its way", 175, false, true, false, State::Unreached, 0.25f, 0, 0.5f},
        {"just there", 200, false, true, false, State::Claimable, 0.5f, 0, 1},
        {"half taken", 250, true, false, false, State::WaitsForPass, 0.75f, 0.5f, 1},
        {"the pass was bought", 300, true, true, false, State::AdvancedClaimable, 1, 1, 1},
        {"all taken", 999, true, true, true, State::Done, 1, 1, 1},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_what);
        // A new node for each case, as the flags set further down would otherwise remain.
        UIShopBountyClubItemViewModel node(row);
        node.Score = c.m_score;
        node.PrevCondition = 100;
        node.NextCondition = 400;
        node.IsReceiveProperty.Set(c.m_isTaken);
        node.IsUnlockedProperty.Set(c.m_hasPass);
        node.IsReceiveAdvancedProperty.Set(c.m_isMoreTaken);
        EXPECT_EQ(c.m_state, node.GetState());
        EXPECT_FLOAT_EQ(c.m_middle, node.Fill());
        // The first node has no bar before it, so its part runs from 200 to 300: 250 gives 0.5,
        // and 200 still gives 0.
        node.IsFirst = true;
        EXPECT_FLOAT_EQ(c.m_first, node.Fill());
        // The flags are tried one at a time. The last node has no bar behind it, so its part runs
        // from 150 to 200: 175 gives 0.5, and 200 fills it.
        node.IsFirst = false;
        node.IsLast = true;
        EXPECT_FLOAT_EQ(c.m_last, node.Fill());
    }
}

// Stands outside the fixture because it needs its own table of ranks. It therefore renews the
// ConfigManager itself, before and after.
TEST(VipPrivileges, ComeWithWhatIsNewOnTop) {
    using namespace Template;
    test::TestPlatform platform;
    ConfigManager::Renew();
    ConfigManager::Instance().BeginLoad();
    const std::initializer_list<VIPLevelTemplate> levels = {
        {.Level = 0, .PVPFreeLimit = 2, .HangupLimitTime = 12},
        {.Level = 1, .HeroLimitIncrease = 10, .PVPFreeLimit = 2, .HangupLimitTime = 23},
        {.Level = 2,
         .HeroLimitIncrease = 10,
         .HangupGoldIncrease = 1550,
         .PVPFreeLimit = 3,
         .HangupLimitTime = 36,
         .BountyQuick = 1},
    };
    ConfigManager::Instance().LoadAsset("VIPLevelsConfig", TableOf(levels));
    // Joins status, key and value into one text. The first 13 characters of the key are cut off as
    // a common prefix, so a shorter key would throw.
    const auto lines = [](int level) {
        std::vector<std::string> texts;
        for (const VipPrivilege& one : PrivilegesOf(*ConfigManager::Instance().FindVIPLevelTemplate(level)))
            texts.push_back(std::to_string(int(one.Status)) + one.LanKey.substr(13) + " " + one.Value);
        return texts;
    };
    EXPECT_THAT(lines(0), IsEmpty());
    // PVPFreeLimit is 2 at rank 0 as well, so it isn't listed as a gain of rank 1.
    EXPECT_THAT(lines(1), ElementsAre("2HERO_LIMIT +10", "2HANG_UP_LIMIT 23"));
    // The list is sorted by falling Status, and the unchanged HERO_LIMIT comes last with 0. 1550
    // is in hundredths of a percent and loses its fraction: 15%. A limit of 36 hours is shown as
    // 36 / 24 = 1.5, while 23 above stays in hours.
    EXPECT_THAT(lines(2), ElementsAre("2GOLD_INC +15%", "2UNLOCK_QUICKS ", "1HANG_UP_LIMIT 1.5 ",
                                      "1PVP_FREE 3", "0HERO_LIMIT +10"));
    ConfigManager::Renew();
}

TEST_F(ShopTest, AMonthCardsChestOpensWithTheDay) {
    const auto at = [](int day, int hour, int minute) {
        return DateTime(2026, 12, day, hour, minute).ToUnixMs();
    };
    struct Case {
        int64_t m_last, m_now;
        bool m_canOpen;
    };
    // The first case has never picked. In the second both times share a calendar date but 5:00
    // lies between them, so it opens; in the fourth midnight has passed but 5:00 has not, so it
    // doesn't. 5:00 itself belongs to the new day.
    const Case cases[] = {
        {0, at(31, 4, 0), true},
        {at(31, 4, 30), at(31, 5, 10), true},
        {at(31, 5, 10), at(31, 23, 59), false},
        {at(30, 23, 0), at(31, 4, 59), false},
        {at(30, 23, 0), at(31, 5, 0), true},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(&c - cases);
        // An offset of 0 makes the server's clock agree with the times built by at.
        TimerUtil::SetServerTimeInfo(c.m_now, 0);
        EXPECT_EQ(c.m_canOpen, UIShopMonthCardItemView::CanPickMonthCardDailyReward(c.m_last));
    }
}

}  // namespace
}  // namespace VelmorGames
