/*
 * Turns a row of the shop's table into an offer fitted to the player's rank, and words its name
 * and price. The choosing is done once, in the constructor: the rank can change the terms of a
 * month card, the terms give the price, and the price helps decide where the purchase limit comes
 * from. The model keeps pointers to the row and to the custom contents, so the tables must outlive
 * it. PlayerInfo must exist before an offer is made, as it is read without a check.
 */
#include "features/shop/UIShopItemViewModel.h"

#include "config/ConfigManager.h"
#include "framework/services/GameSettings.h"
#include "framework/services/LanguageManager.h"
#include "session/model/Me.h"

namespace VelmorGames {
namespace {

using OpenRule = Template::ShopTemplateX::OpenRuleType;

// Month cards get better with the player's rank.
Template::ShopOffer OfferOf(const Template::ShopTemplateX& row, const Template::VIPLevelTemplate* rank) {
    // Ranks below this, and players without a rank, get the row's own terms. From rank 2 on, the
    // rank names the level of the normal or the deluxe card to look up.
    constexpr int FIRST_BETTER_RANK = 2;
    if (row.Group != int32_t(ShopTab::MonthlyCard)) return row;
    if (!rank)
        DebugLogger("UIShopView").WarningFormat("No rank of the player's: {0} is as for the first.", row.Id);
    if (!rank || rank->Level < FIRST_BETTER_RANK) return row;
    return row.OfferAt(IsNormalMonthCard(row.Id) ? rank->NormalMonthlyCardLevel
                                                 : rank->LuxuryMonthlyCardLevel);
}

// Tabs other than daily and weekly get the monthly limit, so callers should pass only the three
// deal tabs, as the constructor does.
int DealLimit(ShopTab tab, const Template::VIPLevelTemplate* rank) {
    if (!rank) return 0;
    return tab == ShopTab::DailyDeals    ? rank->DailyDealLimit
           : tab == ShopTab::WeeklyDeals ? rank->WeeklyDealLimit
                                         : rank->MonthlylyDealLimit;
}

}  // namespace

std::span<const platform::EnumName<UIShopSubTypeEnum>> EnumNames(UIShopSubTypeEnum) {
    using T = UIShopSubTypeEnum;
    // Static, so that the span stays valid for the caller.
    static constexpr platform::EnumName<T> NAMES[] = {
        {T::None, "None"},
        {T::Subscription, "Subscription"},
        {T::DailyDeals, "DailyDeals"},
        {T::WeeklyDeals, "WeeklyDeals"},
        {T::MonthlyDeals, "MonthlyDeals"},
        {T::GemDeals, "GemDeals"},
        {T::NewPlayerDeals, "NewPlayerDeals"},
        {T::MonthlyCard, "MonthlyCard"},
        {T::TimePack, "TimePack"},
        {T::GrowthDeals, "GrowthDeals"},
        {T::HeroicTour, "HeroicTour"},
        {T::MysteryTour, "MysteryTour"},
    };
    return NAMES;
}

Goods GoodsOf(const Template::GoodsContentTemplate& content) {
    Goods goods;
    goods.Id = content.ItemId;
    goods.SetGoods(content);
    return goods;
}

UIShopItemViewModel::UIShopItemViewModel(const Template::ShopTemplateX& row)
    : IsFirstBuyProperty(true), Template(&row), Id(row.Id), Icon(row.Icon), PayId(row.PayId) {
    const int vipLevel = Me::Instance()->PlayerInfo->VIPLevel;
    const auto* const rank = ConfigManager::Instance().FindVIPLevelTemplate(vipLevel);
    const Template::ShopOffer offer = OfferOf(row, rank);
    // Has to be set before the limit is worked out, because IsFree reads it.
    Price = offer.Price;

    const ShopTab tab = ShowType();
    const bool isDeal =
        tab == ShopTab::DailyDeals || tab == ShopTab::WeeklyDeals || tab == ShopTab::MonthlyDeals;
    // Paid deals take their limit from the player's rank. Free deals and the other tabs use the
    // row's own BuyLimit, and without one LimitCount stays 0, which means unlimited.
    if (isDeal && !IsFree()) {
        LimitCount = DealLimit(tab, rank);
    } else if (row.BuyLimit) {
        LimitCount = row.BuyLimit->Count;
        LimitTime = row.BuyLimit->Time;
    }

    // A negative type means no bonus and leaves DiscountType at 0. The value comes from the first
    // bonus entry only.
    if (offer.BonusType >= 0) {
        DiscountType = offer.BonusType;
        if (!offer.Bonus.empty() && offer.Bonus.front()) DiscountValue = offer.Bonus.front()->Num;
    }
    if (DiscountType == GoodsBonusType::EveryDay) {
        for (const auto* const bonus : offer.Bonus)
            if (bonus) BonusItems.push_back(GoodsOf(*bonus));
    }
    // Missing contents are kept as empty entries and not dropped: the view counts them as places
    // to fill, and FirstItem relies on the order.
    for (const auto* const content : offer.Contents)
        Items.push_back(content ? std::optional(GoodsOf(*content)) : std::nullopt);
    CustomItems = offer.ContentsCustom;

    // An offer without goods templates is closed whatever its rule says; the rank rule below can
    // only narrow this further.
    IsOpen = !ConfigManager::Instance().GetGoodsTemplates(row.Id).empty();
    if (!row.OpenRule) return;
    const auto rule = static_cast<OpenRule>(row.OpenRule->Type);
    // This rule only records the day limit; IsOpen is not changed by it.
    if (rule == OpenRule::CreateRoleTime) OpenLimit = row.OpenRule->Max;
    if (rule == OpenRule::Vip && !GameSettings::Instance()->GameInReview)
        IsOpen = IsOpen && vipLevel >= row.OpenRule->Min;
}

bool UIShopItemViewModel::IsPass() const {
    return ShowType() == UIShopSubTypeEnum::HeroicTour || ShowType() == UIShopSubTypeEnum::MysteryTour;
}

// The row's own text comes first, then the gem count with the word for gems, such as "500 Gems"
// for a first item of 500. The row's number is the last resort, so the name is not left empty for
// want of a text.
std::string UIShopItemViewModel::Name() const {
    if (Template->Name > 0) return LanguageManager::GetText(Template->Name);
    if (ShowType() == UIShopSubTypeEnum::GemDeals && FirstItem())
        return Format("{0} {1}", FirstItem()->Count, LanguageManager::GetText("UI_SHOP_LABEL_GEM_NAME"));
    return std::to_string(Id);
}

std::string UIShopItemViewModel::PriceText() const {
    return Format("{0}", Price);
}

std::string UIShopItemViewModel::PriceFormat() const {
    if (IsFree()) return LanguageManager::GetText("UI_SHOP_LABEL_FREE");
    const GameSettings& settings = *GameSettings::Instance();
    // The local currency code is preferred; CurrencyCode stands in while the local one is empty.
    const std::string& currency =
        settings.LocalCurrencyCode.empty() ? settings.CurrencyCode : settings.LocalCurrencyCode;
    // Localized rows show the amount from DisplayCash, the others the price of the offer itself,
    // which may depend on rank.
    const float shown = Template->IsLocallized() ? Template->DisplayCash() : static_cast<float>(Price);
    return LanguageManager::GetText("COMMON_UNIT_CURRENCY_LOCALLIZE", currency, "", shown);
}

}  // namespace VelmorGames
