/*
 * Shows one offer close up with its price, limit, bonus and contents, and lets the player confirm
 * it. Refresh hides the optional parts and then switches on those that apply, in steps that partly
 * write to the same labels, so a later step wins over an earlier one. Buy doesn't pay by itself:
 * it runs PurchaseCmd for whoever opened the popup and then closes it with OK.
 */
#include "features/shop/UIPopupShopItemShow.h"

#include <algorithm>

#include "features/shop/UIShopController.h"
#include "features/shop/UIShopItemView.h"
#include "framework/util/Pictures.h"
#include "framework/util/Split.h"
#include "platform/ui/Button.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"
#include "ui/core/Links.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"

namespace VelmorGames {

void UIShopGoodsView::Describe(Description& d) {
    VELMOR_LINKS(d, txtTitle, txtMessage, lblSubTitle, txtSubNum, lblDiscount, objSubTitles, objSubIcon,
                 objDiscountInfo, objRewardsRoot, objGemBg, btnPurchase, icon);
    d.Template("objRewardItem", objRewardItem);
    d.Link("txtDescription", txtDescription, Optional);
    VELMOR_HANDLERS(d, OnCloseClick);
}

void UIShopGoodsView::Bind() {
    UIPopupViewBase::Bind();
    btnPurchase->Clicked.Subscribe([this] { Buy(); }).EndWith(Bindings());
    if (Model()->ShopItem) Utility::LoadTexture(icon.Get(), Model()->ShopItem->Icon);
    MarkStale();
}

void UIShopGoodsView::Buy() {
    // Once a result is set the popup has been answered, so a second tap can't buy again.
    if (!Model()->ShopItem || RootViewModel()->DialogResultProperty.Value() != DialogResult::None) return;
    // Runs before SetResult, while the subscription that lives in the popup's bindings is still in
    // place.
    Model()->PurchaseCmd.Execute(Model()->ShopItem);
    SetResult(DialogResult::OK);
}

void UIShopGoodsView::ShowSubTitle(const std::string& text, const std::string& number, bool isInGems) {
    LabelTextX::SetTextValue(lblSubTitle, text);
    LabelTextX::SetTextValue(txtSubNum, number);
    SetShown(objSubIcon, isInGems);
    SetShown(objSubTitles, true);
}

void UIShopGoodsView::Refresh() {
    // Hidden on every refresh, so nothing remains of a state that no longer applies, such as a
    // bonus that has been used.
    for (const auto& part : {objSubTitles, objSubIcon, objDiscountInfo, objGemBg})
        SetShown(part, false);
    if (!Model()->ShopItem) return;
    const UIShopItemViewModel& item = *Model()->ShopItem;
    LabelTextX::SetTextValue(txtTitle, item.Name());
    LabelTextX::SetTextKey(txtMessage, "UI_MSG_CONFIRM_PURCHASE", item.PriceFormat());
    btnPurchase->SetText(item.PriceFormat());
    if (item.LimitCount > 0) {
        // Kept from going below zero: a limit of 3 with 5 bought shows 0, in the warning colour. A
        // LimitCount of 0 shows no limit at all.
        const int left = std::max(0, item.LimitCount - item.BuyCountProperty.Value());
        ShowSubTitle(LanguageManager::GetText("UI_SHOP_LABEL_LIMIT"),
                     Format(left < 1 ? "<color=#FF6F57>{0}</color>" : "{0}", left), false);
    }
    // Uses the same subtitle as the limit above, so an offer with both shows the bonus.
    if (item.HasFirstPurchaseBonus()) {
        LabelTextX::SetTextKey(txtDescription, "UI_SHOP_MSG_FIRST_PURCHASE", item.PriceFormat(),
                               item.DiscountValue);
        const int count = item.FirstItem() ? item.FirstItem()->Count : 0;
        ShowSubTitle(LanguageManager::GetText("UI_MSG_FIRST_PURCHASE_DISCOUNT", count),
                     std::to_string(item.DiscountValue), true);
    }
    DifferentialTreatment(item);
    // Comes after DifferentialTreatment, which may have hidden objDiscountInfo, so a tip brings it
    // back.
    if (!item.Tip.empty()) {
        LabelTextX::SetTextValue(lblDiscount, item.Tip);
        SetShown(objDiscountInfo, true);
    }
    ShowRewards(item);
}

void UIShopGoodsView::DifferentialTreatment(const UIShopItemViewModel& item) {
    const Goods* const first = item.FirstItem();
    SetShown(txtMessage, item.ShowType() != ShopTab::GemDeals);
    if (item.ShowType() == ShopTab::GemDeals) {
        SetShown(objGemBg, true);
        SetShown(objDiscountInfo, item.HasFirstPurchaseBonus());
        // While the bonus lasts, the subtitle that Refresh has already set is left standing.
        if (!item.HasFirstPurchaseBonus())
            ShowSubTitle(LanguageManager::GetText("UI_SHOP_MSG_GEM_BUY"),
                         std::to_string(first ? first->Count : 0), true);
    } else if (item.ShowType() == ShopTab::MonthlyCard) {
        // The units are one text split at '|', and the second entry is used here. If it is
        // missing, the number stands alone.
        const std::vector<std::string> units = Split(LanguageManager::GetText("COMMON_TIME_UNIT"), '|');
        ShowSubTitle(LanguageManager::GetText("UI_SHOP_LABEL_MONTHLY_CARD_ADD"),
                     Format("{0} {1}", UIShopController::MonthCardAddDays, units.size() > 1 ? units[1] : ""),
                     false);
    }
}

void UIShopGoodsView::ShowRewards(const UIShopItemViewModel& item) {
    const int present = item.HasFirstPurchaseBonus() ? item.DiscountValue : 0;
    std::vector<Goods> goods;
    // An entry without a value is a place that the player fills himself, so there is nothing to
    // show for it.
    for (const std::optional<Goods>& one : item.Items) {
        if (!one) continue;
        goods.push_back(*one);
        // The bonus is added to the shown count: 300 with a DiscountValue of 60 appears as 360,
        // while DiscountText below still gets the plain 300.
        goods.back().Count += present;
        if (item.DiscountType == GoodsBonusType::FirstPurchase)
            LabelTextX::SetTextValue(lblDiscount, DiscountText(one->Count, present));
    }
    const bool isToldByPicture = item.ShowType() == ShopTab::GemDeals;
    SetShown(objRewardsRoot, !isToldByPicture);
    // Cleared only now, because the loop above also sets lblDiscount, which gem offers need too.
    if (isToldByPicture) goods.clear();
    m_rewards.Fill(objRewardItem.Get(), objRewardsRoot.Get(), goods,
                   [](UIListGoodsView& cell, const Goods& one) { cell.Bind(one); });
}

}  // namespace VelmorGames
