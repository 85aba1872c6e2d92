#include <gmock/gmock.h>

#include "config/Tables.h"
#include "features/shop/UIShopController.h"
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
        Load<ShopTemplate>("ShopsConfig", {{.Id = 1101, .Order = 1, .Group = 11, .BuyLimit = Limit{.Count = 3}},
                                           {.Id = 1102, .Order = 1, .Group = 11, .BuyLimit = Limit{.Count = 5}},
                                           {.Id = 1201, .Order = 3, .Group = 12},
                                           {.Id = 1203, .Order = 3, .Group = 12},
                                           {.Id = 1202, .Order = 3, .Group = 12},
                                           {.Id = 1401, .Order = 3, .Group = 14, .OpenRule = Rule{.Type = 8, .Min = 2}},
                                           {.Id = 1601, .Order = 2, .Group = 16, .OpenRule = Rule{.Type = 7, .Min = 1, .Max = 7}},
                                           {.Id = 2101, .Order = 9, .Group = 21},
                                           {.Id = 2102, .Order = 9, .Group = 21}});
        Load<GoodsTemplate>("GoodssConfig", {{.GoodsId = 1, .ShopId = 1101, .Content1 = 11},
                                             {.GoodsId = 2, .ShopId = 1102, .Price = 0.99, .Content1 = 11},
                                             {.GoodsId = 3, .ShopId = 1201, .Price = 4.99, .Content1 = 11},
                                             {.GoodsId = 4, .ShopId = 1202, .Price = 4.99, .Content1 = 11},
                                             {.GoodsId = 5, .ShopId = 1203, .Price = 9.99, .Content1 = 11, .Content2 = -1, .Content3 = -1},
                                             {.GoodsId = 6, .ShopId = 1401, .Price = 4.99, .Content1 = 12, .Bonuss = {{.Type = 1, .Param = 12}}},
                                             {.GoodsId = 7, .ShopId = 1601, .Price = 1.99, .Content1 = 11},
                                             {.GoodsId = 8, .ShopId = 2101, .Level = 1, .Price = 4.99, .Content1 = 11, .Bonuss = {{.Type = 2, .Param = 12}}},
                                             {.GoodsId = 9, .ShopId = 2101, .Level = 2, .Price = 5.99, .Content1 = 12},
                                             {.GoodsId = 10, .ShopId = 2102, .Level = 1, .Price = 14.99, .Content1 = 11},
                                             {.GoodsId = 11, .ShopId = 2102, .Level = 3, .Price = 15.99, .Content1 = 12}});
        Load<GoodsContentTemplate>("GoodsContentsConfig", {{.ContentId = 11, .GoodsId = 1, .Type = 6, .ItemId = 601001, .Num = 3000},
                                                           {.ContentId = 12, .GoodsId = 6, .Type = 6, .ItemId = 601002, .Num = 300},
                                                           {.ContentId = 51, .GoodsId = 5, .Type = 4, .ItemId = 602004, .Num = 5, .Order = 9}});
        Load<VIPLevelTemplate>("VIPLevelsConfig",
                               {{.Level = 0, .WeeklyDealLimit = 1},
                                {.Level = 1, .WeeklyDealLimit = 1, .NormalMonthlyCardLevel = 2, .LuxuryMonthlyCardLevel = 3},
                                {.Level = 2, .WeeklyDealLimit = 2, .NormalMonthlyCardLevel = 2, .LuxuryMonthlyCardLevel = 3}});
        Load<UnlockFunctionTemplate>("UnlockFunctionsConfig", {{.Id = 26, .UnlockLevel = 10, .UnlockVipLevel = 99}});
        Config().EndLoad(true);
        GameSettings::SetDailyRefreshSource([] { return "5:00"; });
        TimerUtil::SetServerTimeInfo(NOW, 0);
        Me::Create();
        Player().RoleBuildTime = NOW - 3 * DAY;
        m_settings = SceneObject::Create("Settings")->Add<GameSettings>();
    }
    ~ShopTest() override {
        Me::Destroy();
        TimerUtil::Reset();
        GameSettings::SetDailyRefreshSource(nullptr);
    }
    static PlayerInfo& Player() { return *Me::Instance()->PlayerInfo; }
    std::vector<int> Ids(Tab tab) const {
        std::vector<int> ids;
        for (const ShopItem& item : m_shop.GetGoodsByGroup(int(tab))) ids.push_back(item->Id);
        return ids;
    }
    ShopItem Find(int id) const {
        for (const ShopItem& item : m_shop.GetGoodsByGroup(id / 100))
            if (item->Id == id) return item;
        return nullptr;
    }

    test::TestPlatform m_platform;
    GameSettings* m_settings;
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
        {"a reviewer sees all", 9, 0, 1, true, {MonthlyDeals, GrowthDeals, HeroicTour, MysteryTour, DailyDeals, NewPlayerDeals, WeeklyDeals, GemDeals, MonthlyCard}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_what);
        Player().RoleBuildTime = NOW - int64_t(c.m_days * DAY);
        Player().VIPLevel = c.m_vip;
        Player().SetLevel(c.m_level);
        m_settings->GameInReview = c.m_isInReview;
        EXPECT_EQ(c.m_tabs, UIShopController::OpenTabs());
    }
}

TEST_F(ShopTest, GoodsToBeFilledComeFirstThenTheCheapest) {
    EXPECT_THAT(Ids(Tab::WeeklyDeals), ElementsAre(1203, 1201, 1202));
    const ShopItem chest = Find(1203);
    EXPECT_EQ(1, chest->Index) << "as the table has it";
    ASSERT_EQ(3u, chest->Items.size());
    EXPECT_FALSE(chest->Items[1]);
    EXPECT_EQ("9.99", chest->PriceText());
}

TEST_F(ShopTest, RanksBuyMoreAndBetter) {
    struct Case {
        int m_vip, m_weekly;
        double m_card, m_deluxe;
    };
    for (const Case& c : {Case{0, 1, 4.99, 14.99}, Case{1, 1, 4.99, 14.99}, Case{2, 2, 5.99, 15.99}, Case{9, 0, 4.99, 14.99}}) {
        SCOPED_TRACE(c.m_vip);
        Player().VIPLevel = c.m_vip;
        EXPECT_EQ(c.m_weekly, Find(1201)->LimitCount);
        EXPECT_EQ(3, Find(1101)->LimitCount) << "what is free has a limit of its own";
        EXPECT_EQ(c.m_card, Find(2101)->Price);
        EXPECT_EQ(c.m_deluxe, Find(2102)->Price);
    }
    EXPECT_EQ(4.99, Config().FindShopTemplate(2101)->Price) << "the table stays as it is";
}

TEST_F(ShopTest, TheListSaysWhatIsLeft) {
    Protocol::S2CShopListAck list{.FristPurchased = {1401}, .MonthCards = {{.ShopId = 2101, .RemainDays = 12, .LastPickedTime = 5}}};
    list.LimitItems = {{.Id = 1101, .BuyNum = 1}, {.Id = 1203, .BuyNum = 1, .OptionalContents = {51, 51}}, {.Id = 1401, .AlreadyOrder = true}};
    m_shop.Take(list);
    EXPECT_EQ(2, m_dots.m_counts[NewNoticeType::ShopDaily]);
    EXPECT_EQ(0, m_dots.m_counts[NewNoticeType::ShopWeekly]);
    const ShopItem chest = Find(1203), gems = Find(1401);
    EXPECT_TRUE(chest->IsOverBuyLimit());
    EXPECT_TRUE(chest->IsAlreadyBuyProperty.Value());
    EXPECT_THAT(chest->CustomItemsProperty.Value(), ElementsAre(51, 51));
    EXPECT_TRUE(gems->IsAlreadyBuyProperty.Value());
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
    Player().VIPLevel = 2;
    const ShopItem chest = Find(1203);
    for (const std::vector<int32_t>& chosen : {std::vector{51, 52}, std::vector{53, 54}}) {
        chest->CustomItemsProperty.Set(chosen);
        m_shop.UpdateLocalCacheData(*chest);
        EXPECT_EQ(chosen, Find(1203)->CustomItemsProperty.Value()) << "the last choice, not both";
    }
    EXPECT_TRUE(chest->IsAlreadyBuyProperty.Value());
    EXPECT_EQ(2, Find(1203)->BuyCountProperty.Value());

    m_shop.SetMonthCardInfo(2101, -1, 30);
    m_shop.SetMonthCardInfo(2101, 7, -1);
    m_shop.SetMonthCardInfo(2101, -1, 5);
    EXPECT_EQ(35, Find(2101)->MonthCardDaysProperty.Value());
    EXPECT_EQ(7, Find(2101)->MonthCardPickDailyRewardTimeProperty.Value());
}

TEST_F(ShopTest, ThePlatformReportsCheapOrdersAndSomeOfTheOthers) {
    const auto share = [this](float rate, double price) {
        m_settings->OrderRate = rate;
        m_settings->OrderAmount = 10;
        int reports = 0;
        for (int i = 0; i < 1000; ++i) reports += UIShopController::IsReportOrder(price, false);
        return reports;
    };
    EXPECT_EQ(1000, share(0, 99));
    EXPECT_EQ(1000, share(100, 99));
    EXPECT_EQ(1000, share(50, 10));
    EXPECT_NEAR(500, share(50, 10.01), 100);
}

TEST_F(ShopTest, TheSameGoodsArePaidForOnceAMinute) {
    const auto tryAt = [this](int64_t ms) {
        TimerUtil::SetServerTimeInfo(NOW + ms, 0);
        return m_shop.TryPrePayment("gems");
    };
    EXPECT_TRUE(tryAt(0));
    EXPECT_FALSE(tryAt(60'000));
    EXPECT_TRUE(m_shop.TryPrePayment("coins"));
    EXPECT_TRUE(tryAt(60'001));
    m_shop.OnPaymentFailed("gems");
    EXPECT_TRUE(tryAt(60'002)) << "the platform has answered";
    m_shop.OnPaymentSuccess("gems");
    EXPECT_TRUE(tryAt(60'003));
}

}  // namespace
}  // namespace VelmorGames
