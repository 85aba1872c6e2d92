#include "features/shop/UIPopupVip.h"
#include "features/shop/UIShopController.h"
#include "tour/Tour.h"

namespace VelmorGames {

using Tab = UIShopSubTypeEnum;

// The shop, tab by tab, and what opens there.
TEST_F(Tour, Market) {
    m_platform.Sdk.On("paymentWithParameters",
                      [this] { m_platform.Sdk.Answer("didPaymentSuccess", "wickhold.4201"); });
    m_server->Do([](LocalServer::Game& game) {
        game.m_player.m_level = 35;
        game.m_player.m_items[LocalServer::VIP_POINTS] = 400;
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
    const auto popup = [this](const char* button, const std::string& name) {
        Try(name.c_str(), [&] {
            m_platform.Tap(test::TestPlatform::CentreOf(m_platform.Find(button)));
            m_platform.Run(0.8f);
            Shot("shop-" + name);
            Back();
        });
    };
    EnterVillage();
    for (const auto& [tab, name] : EnumNames(Tab{}))
        if (tab != Tab::None && UIShopController::IsOpenOrHasPack(tab)) show(tab, std::string(name));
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
    AskPopup<UIPopupVipLevelupViewModel>([](UIPopupVipLevelupViewModel& level) {
        level.OldLevel = 1;
        level.NewLevel = 2;
    });
    m_platform.Run(1);
    Shot("shop-vip-levelup");
}

}  // namespace VelmorGames
