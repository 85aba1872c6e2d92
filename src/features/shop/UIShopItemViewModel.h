#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "config/Kinds.h"
#include "config/Templates.h"
#include "framework/mvvm/ViewModel.h"
#include "platform/template/FieldType.h"
#include "session/model/Goods.h"

namespace VelmorGames {

enum class UIShopMainTypeEnum : int32_t {
    None = 0,
    NormalShop = 10,
    LimitedShop = 20,
    EventShop = 30,
    TimeShop = 40,
    BountyShop = 50,
};
// The shop's tabs, by the number that the rows of its table have as their group.
enum class UIShopSubTypeEnum : int32_t {
    None = 0,
    Subscription = 1,  // never shown
    DailyDeals = 11,
    WeeklyDeals = 12,
    MonthlyDeals = 13,
    GemDeals = 14,
    NewPlayerDeals = 16,
    MonthlyCard = 21,
    TimePack = 41,  // never shown: these come as offers of their own
    GrowthDeals = 42,
    HeroicTour = 51,
    MysteryTour = 52,
};
using ShopTab = UIShopSubTypeEnum;
std::span<const platform::EnumName<UIShopSubTypeEnum>> EnumNames(UIShopSubTypeEnum);

// One offer: a row of the shop's table, and how the player stands with it. The shop's controller makes them
// anew whenever a tab is chosen, and keeps the properties up to date while they are shown.
class UIShopItemViewModel : public ViewModel {
    VELMOR_CLASS(UIShopItemViewModel);
    explicit UIShopItemViewModel(const Template::ShopTemplateX& row);

    Command<const std::shared_ptr<UIShopItemViewModel>&> PurchaseCmd;  // buy it now, with what was chosen

    // --- How the player stands with it.
    Property<int> BuyCountProperty;                      // within the present day, week or month
    Property<bool> IsAlreadyBuyProperty;                 // there is nothing left to be bought
    Property<bool> IsFirstBuyProperty;                   // the bonus of the first purchase is still to be had
    Property<std::vector<int32_t>> CustomItemsProperty;  // chosen contents, by their ids
    Property<int> MonthCardDaysProperty;                 // left
    Property<int64_t> MonthCardPickDailyRewardTimeProperty;  // Unix milliseconds; 0 for never

    // --- The offer.
    const Template::ShopTemplateX* Template;
    int32_t Id;
    int Index = 0;  // among the rows of its group
    std::string Icon;
    std::string Tip;    // a badge, if it has one
    std::string PayId;  // what the store calls it
    double Price;       // below or at 0 it is free
    bool IsOpen = false;
    int OpenLimit = 0;   // days after the player's first one, when it closes; 0 for never
    int LimitCount = 0;  // purchases within a day, week or month; 0 for any
    int LimitTime = 0;
    std::vector<std::optional<Goods>> Items;                         // none: the player fills that place
    std::vector<Goods> BonusItems;                                   // what a month card brings each day
    std::vector<const Template::GoodsContentTemplate*> CustomItems;  // from these
    int DiscountType = 0;                                            // GoodsBonusType; 0 for none
    int DiscountValue = 0;                                           // gems that come with the first purchase

    // --- Of a club's pass, for its details: which club, and how far the player has come.
    int ActivityId = 0, ActivityVar0 = 0, ActivityVar1 = 0;
    int64_t SeasonEnd = 0;

    UIShopSubTypeEnum ShowType() const { return static_cast<UIShopSubTypeEnum>(Template->Group); }
    bool IsPass() const;
    std::string Name() const;
    std::string PriceFormat() const;  // "USD 4.99", "Free"
    std::string PriceText() const;    // "4.99", in every language
    bool IsFree() const { return Price <= 0; }
    bool IsOverBuyLimit() const { return LimitCount >= 1 && BuyCountProperty.Value() >= LimitCount; }
    bool HasFirstPurchaseBonus() const {
        return DiscountType == GoodsBonusType::FirstPurchase && IsFirstBuyProperty.Value();
    }
    const Goods* FirstItem() const { return !Items.empty() && Items.front() ? &*Items.front() : nullptr; }
};
using ShopItem = std::shared_ptr<UIShopItemViewModel>;

// Thing and number of a content.
Goods GoodsOf(const Template::GoodsContentTemplate& content);
// By the last digit of its row; the others are deluxe cards.
inline bool IsNormalMonthCard(int32_t shopId) {
    return shopId % 10 == 1;
}

}  // namespace VelmorGames
