#pragma once

#include <functional>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "features/shop/UIShopItemViewModel.h"
#include "platform/rx/Collection.h"
#include "protocol/shop.h"
#include "session/interfaces/ShopPayments.h"
#include "ui/core/UIScreenController.h"

namespace VelmorGames {

using ShopLimitType = Protocol::C2SShopLimitRefreshReq::ShopLimitType;

// The shop as it is open: its tabs, and what the chosen one sells.
class UIShopViewModel : public UIScreenViewModel {
    VELMOR_CLASS(UIShopViewModel);
    using UIScreenViewModel::UIScreenViewModel;

    // As the village sees it, and as it is: all tabs stand in one strip, whatever their kind.
    UIShopMainTypeEnum DefaultMainType = UIShopMainTypeEnum::NormalShop;
    Property<UIShopMainTypeEnum> ActionTypeProperty{UIShopMainTypeEnum::EventShop};
    Property<UIShopSubTypeEnum> ActionSubTypeProperty;  // whoever opens the shop may choose it
    Collection<ShopItem> ShopCollection;                // in the order in which they are shown
    Collection<UIShopSubTypeEnum> ShopSubTabCollection;

    Command<const ShopItem&> ShowGoodsDetailCmd;  // was tapped: what costs money is asked about first
    Command<const ShopItem&> PurchaseCmd;         // is bought at once
    Command<UIShopViewModel*> RefreshShopCmd;     // as the next two say
    ShopLimitType RefreshShopLimitType = ShopLimitType::Daily;
    bool IsCountDownRefresh = false;  // a new day, week or month has begun; else the player pays for it

    Property<bool> MoveTab2Right;  // to the last tabs
    std::string CurrentShopName;   // the chosen tab's
    bool ViewLoaded = false;
};

// Knows what the player has bought and may still buy, from the login on, and carries each purchase from the
// tap to the goods:
//
//   free   tap -> request -> goods
//   paid   tap -> details -> request -> platform's payment -> server's notice with the goods
//
// What the server counts is asked for after each login and each reconnection, when a new day may have begun,
// and when something was credited that isn't on show.
class UIShopController : public UIScreenControllerOf<UIShopViewModel>, public ShopPayments {
    VELMOR_CLASS(UIShopController);

    static constexpr int MonthCardAddDays = 30;

    UIShopController();

    // --- Tabs
    static bool IsOpenOrHasPack(UIShopSubTypeEnum subType);
    static std::vector<UIShopSubTypeEnum> OpenTabs();  // in the order of the strip
    static std::string TabName(UIShopSubTypeEnum subType);
    void MoveTab2Right();  // of the open shop

    // When these deals change after that time (0: now), by the server's clock; 0 for never.
    static int64_t NextDeals(UIShopSubTypeEnum subType, int64_t time = 0);
    // When what is sold out can be bought again; 0 for never. In the first moments of a new day that time is over,
    // and the server is about to say so.
    int64_t BackAt(UIShopSubTypeEnum subType) const { return NextDeals(subType, m_listTime); }

    // --- Goods
    // All of a tab, also those that aren't open to the player; of all tabs for a group below 1.
    std::vector<ShopItem> GetGoodsByGroup(int group) const;
    // Which of the three deals for a profession is today's.
    int DailyProfessionIndex() const { return m_dailyProfessionIndex; }
    // `pickTime` or `days` below 0: that one stays. Days are added.
    void SetMonthCardInfo(int id, int64_t pickTime, int days);
    // One of them was bought: counts it.
    void UpdateLocalCacheData(UIShopItemViewModel& item);

    // --- Red dots: what is free and not yet taken.
    void CalculateHotPoint();
    void AddHotPoint(UIShopSubTypeEnum subType, int num);

    // --- Purchases. The player hears why something can't be bought.
    void OnItemClicked(const ShopItem& item);
    // `buy` takes the place of the shop's own request, for goods that are sold elsewhere.
    void OnPurchaseItem(const ShopItem& item, const std::function<void()>& buy = nullptr);
    // The order is open: the platform takes the money. Without a token the player's own counts.
    void Purchase(const ShopItem& item, const std::string& gssToken = "");
    // An earlier order is still open: it is paid for now, or cancelled, as the player wishes. One that was paid
    // for can only be waited for.
    void AskForOldOrder(const ShopItem& item, const std::string& gssToken = "");
    // False while these goods are being paid for already: at most a minute, unless the platform answers.
    bool TryPrePayment(const std::string& productId);
    // Whether the platform is to report an order of that price.
    static bool IsReportOrder(double price, bool showRateLog);

    // --- ShopPayments
    void RequestData() override;
    void OnPaymentSuccess(const std::string& productId) override;
    void OnPaymentFailed(const std::string& productId) override;
    void Take(const Protocol::S2CShopListAck& list) override;

    // The goods of that payment have come.
    void OnChargeNtf(const std::string& payId, bool isOverTime);

    void Setup() override;
    void Wire(UIShopViewModel& model) override;

private:
    using LimitRecord = Protocol::ShopLimitItemProto;

    void OnSubTypeChanged(UIShopViewModel& model, UIShopSubTypeEnum subType);
    void ShowState(UIShopItemViewModel& item) const;
    void ShowState() const;  // of all that is on show
    int LeftForFree(UIShopSubTypeEnum subType) const;
    const LimitRecord* FindRecord(int shopId) const;
    bool IsOutdated() const;

    void OnRefreshShopClicked(UIShopViewModel& model);
    void RefreshLimitShop(ShopLimitType type);
    void TakeRefresh(ShopLimitType type, int refreshedCount);

    void OnBought(const ShopItem& item, const Protocol::S2CShopBuyAck& reply);
    void CancelOrder(const UIShopItemViewModel& item);
    void ThankPlayer();

    DebugLogger m_logger{"UIShopView"};
    std::string m_player;  // whose records these are
    std::vector<LimitRecord> m_limitList;
    std::vector<int32_t> m_purchaseBonused;  // bought before, so without the first purchase's bonus
    std::vector<Protocol::MonthCardProto> monthCards;
    int dailyRefreshedCount = 0;
    int m_dailyProfessionIndex = 0;
    int64_t m_listTime = 0;  // when the server told all this
    int levelVIP = 0;        // that the goods on show are for
    // By pay id: when the payment began, what is paid for but hasn't come yet, and orders that the player is
    // asked about.
    std::map<std::string, int64_t> _mPurchasingDict;
    std::set<std::string> m_paid, m_oldOrders;
    Subscription m_thanks;  // still to be said
};

// The shop with that tab; an open one changes to it.
void OpenShop(UIShopSubTypeEnum tab);

}  // namespace VelmorGames
