/*
 * Opens the shop's tabs and the popups behind their buttons, once for a player who can still buy
 * and once for one who has bought a lot. Both tests write purchases, points and month cards into
 * the local server before the village is entered, since the shop draws its offers from them.
 * Market visits the tabs that are open and then goes back to single ones for their popups.
 */
#include "features/shop/UIPopupVip.h"
#include "features/shop/UIShopController.h"
#include "tour/Tour.h"

namespace VelmorGames {

using Tab = UIShopSubTypeEnum;

// The shop, tab by tab, and what opens there.
TEST_F(Tour, Market) {
    // Answers a payment request with success straight away, naming the same product whichever was
    // asked for. It has to be in place before the first tap that may pay.
    m_platform.Sdk.On("paymentWithParameters",
                      [this] { m_platform.Sdk.Answer("didPaymentSuccess", "wickhold.4201"); });
    m_server->Do([](LocalServer::Game& game) {
        game.m_player.m_level = 35;
        game.m_player.m_items[LocalServer::VIP_POINTS] = 400;
        // LastPickedTime is left at its default here, while MarketSoldOut sets it to now for the
        // same card, so the two tests show the card before and after the day's picking.
        game.m_player.m_monthCards = {{.ShopId = 2101, .RemainDays = 12}};
        game.m_player.m_clubs[1011] = {.m_level = 2,
                                       .m_score = 340,
                                       .m_resetTime = game.Now() + LocalServer::DAY_MS,
                                       .m_fetched = {1011201}};
    });
    const auto show = [this](Tab tab, const std::string& name) {
        OpenShop(tab);
        m_platform.Run(1);
        Shot("shop-" + name);
    };
    // Opens what is behind a button, takes its picture and goes back. The button must be on the
    // tab shown last, so each call follows a show of its tab.
    const auto popup = [this](const char* button, const std::string& name) {
        Try(name.c_str(), [&] {
            m_platform.Tap(test::TestPlatform::CentreOf(m_platform.Find(button)));
            m_platform.Run(0.8f);
            Shot("shop-" + name);
            Back();
        });
    };
    EnterVillage();
    // Takes the tabs from the enum itself, so a new one joins the tour without a change here,
    // provided it is open or has a pack.
    for (const auto& [tab, name] : EnumNames(Tab{}))
        if (tab != Tab::None && UIShopController::IsOpenOrHasPack(tab)) show(tab, std::string(name));
    // The loop left the shop on its last open tab, so the tabs with popups are opened a second
    // time; "again" keeps the new pictures from replacing the first ones.
    show(Tab::DailyDeals, "daily-again");
    Try("gift", [&] {
        m_platform.Tap(test::TestPlatform::CentreOf(m_platform.Find("UIShop/cardRoot/itemCard/tag")));
        m_platform.Run(0.8f);
        Shot("shop-gift");
        CloseRewards();
        Shot("shop-gift-taken");
    });
    popup("UIShop/btnRefresh", "refresh");
    show(Tab::WeeklyDeals, "weekly-again");
    popup("UIShop/taskRoot/itemTask/button", "choice");
    show(Tab::GemDeals, "gems-again");
    popup("UIShop/shopRoot/itemProduct/tag", "gems-popup");
    popup("UIShop/btnVip", "vip");
    show(Tab::MonthlyCard, "cards-again");
    popup("UIShop/cardRoot/itemCard/btnPurchase", "card-popup");
    show(Tab::HeroicTour, "club-again");
    popup("UIShop/viewPurchase/btnPurchase", "pass-popup");
    // The levels are handed to the popup directly, so nothing has to be bought to see it.
    AskPopup<UIPopupVipLevelupViewModel>([](UIPopupVipLevelupViewModel& level) {
        level.OldLevel = 1;
        level.NewLevel = 2;
    });
    m_platform.Run(1);
    Shot("shop-vip-levelup");
}

// The same for who has bought a lot.
TEST_F(Tour, MarketSoldOut) {
    m_server->Do([](LocalServer::Game& game) {
        auto& player = game.m_player;
        player.m_level = 35;
        player.m_shopDay.m_counts = {{1101, 1}, {1102, 2}, {1103, 1}};
        player.m_shopWeek.m_counts = {{1201, 1}, {1203, 1}};
        player.m_shopWeek.m_fetched = {1203002, 1203004};
        player.m_ever.m_counts = {{1601, 1}, {1602, 1}, {4201, 1}, {5101, 1}};
        player.m_firstPurchases = {1401, 1402, 1403, 4201, 5101};
        player.m_items[LocalServer::VIP_POINTS] = 900;
        player.m_activityRewards = {{100101, 1}, {100102, 1}};
        // Touching 1001 creates the club with defaults and sets only its pass. Club 1011 is filled
        // in whole: 1011201 is fetched on both tracks, 1011202 only on the plain one.
        player.m_clubs[1001].m_hasPass = true;
        player.m_clubs[1011] = {.m_level = 2,
                                .m_score = 340,
                                .m_resetTime = game.Now() + 9 * LocalServer::DAY_MS,
                                .m_hasPass = true,
                                .m_fetched = {1011201, 1011202},
                                .m_fetchedAdvanced = {1011201}};
        player.m_monthCards = {{.ShopId = 2101, .RemainDays = 12, .LastPickedTime = game.Now()},
                               {.ShopId = 2102, .RemainDays = 30}};
    });
    EnterVillage();
    for (const Tab tab : {Tab::DailyDeals, Tab::WeeklyDeals, Tab::NewPlayerDeals, Tab::GemDeals,
                          Tab::MonthlyCard, Tab::GrowthDeals, Tab::HeroicTour}) {
        OpenShop(tab);
        m_platform.Run(1);
        Shot("shop-" + platform::FieldTypeOf<Tab>().m_print(&tab));
    }
    // The loop ended on HeroicTour, so the weekly tab has to be opened again before its task can
    // be found.
    OpenShop(Tab::WeeklyDeals);
    m_platform.Run(1);
    m_platform.Tap(test::TestPlatform::CentreOf(m_platform.Find("UIShop/taskRoot/itemTask/lblTitle")));
    m_platform.Run(1);
    Shot("shop-choice");
}

}  // namespace VelmorGames
