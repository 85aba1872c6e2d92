/*
 * Draws one shop offer and answers taps on it. Bind loads the icon and ties Refresh to four
 * properties of the model, so a purchase or a changed choice redraws the offer. Refresh first sets
 * the plain state, then lets the limit, the first-purchase bonus, the tab's own look and the tip
 * build on it, later steps overwriting texts of earlier ones. The contents come last: BindRewards
 * fills the fixed rows and ShowChoice the places left to the player. Taps lead to a prompt, the
 * purchase command or the OnItemClicked callback.
 */
#include "features/shop/UIShopItemView.h"

#include <algorithm>

#include "config/Kinds.h"
#include "features/shop/UIShopController.h"
#include "framework/kernel/GameKernel.h"
#include "framework/services/TimerUtil.h"
#include "framework/util/Pictures.h"
#include "platform/ui/Button.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"
#include "platform/ui/LocalImage.h"
#include "ui/core/Tips.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"

namespace VelmorGames {

namespace {

constexpr const char* NOTHING_LEFT = "<color=#FF6F57>{0}</color>";

}  // namespace

std::span<const platform::EnumName<UIShopItemView::ShopItemStyleEnum>> EnumNames(
    UIShopItemView::ShopItemStyleEnum) {
    using S = UIShopItemView::ShopItemStyleEnum;
    // Static, because the returned span only points at this array and must stay valid after the
    // call.
    static constexpr platform::EnumName<S> NAMES[] = {
        {S::Card, "Card"}, {S::Task, "Task"}, {S::Button, "Button"}};
    return NAMES;
}

std::string DiscountText(int count, int present) {
    // A count of 0 gives 0% instead of a division by zero.
    return Format("{0}%", count == 0 ? 0 : (count + present) / count * 100);
}

void UIShopItemView::Describe(Description& d) {
    d.Field("style", style).Field("IsShowRewards", IsShowRewards).Field("showRewardsNum", showRewardsNum);
    d.Link("lblPrice", lblPrice);
    d.Link("Icon", Icon, Optional)
        .Link("lblTitle", lblTitle, Optional)
        .Link("objSubTitles", objSubTitles, Optional);
    d.Link("lblSubTitle", lblSubTitle, Optional)
        .Link("txtSubNum", txtSubNum, Optional)
        .Link("objSubIcon", objSubIcon, Optional);
    d.Link("lblDiscount", lblDiscount, Optional)
        .Link("objDiscountInfo", objDiscountInfo, Optional)
        .Link("objHot", objHot, Optional);
    d.Link("objMask", objMask, Optional).Link("objDiscountMask", objDiscountMask, Optional);
    d.Link("objSoldout", objSoldout, Optional).Link("objExtraMask", objExtraMask, Optional);
    d.Link("words", words, Optional).Field("colorDisable", colorDisable);
    d.Link("button", button, Optional).Link("btnPurchase", btnPurchase, Optional);
    d.Link("titleLocalImage", titleLocalImage, Optional).Link("labelLocalImage", labelLocalImage, Optional);
    d.Link("objRewardsRoot", objRewardsRoot, Optional).Template("objRewardItem", objRewardItem, Optional);
    d.Template("objRewardPlus", objRewardPlus, Optional).Template("objRewardEmpty", objRewardEmpty, Optional);
    d.Handler("OnButtonClick", &UIShopItemView::OnButtonClick);
}

void UIShopItemView::Bind() {
    SampleView::Bind();
    const UIShopItemViewModel& item = *Model();
    // The icon is a plain field and not a property, so it is loaded once per binding and left out
    // of Refresh.
    if (Icon) Utility::LoadTexture(Icon.Get(), item.Icon);
    RefreshOn(item.BuyCountProperty, item.IsAlreadyBuyProperty, item.IsFirstBuyProperty,
              item.CustomItemsProperty);
}

void UIShopItemView::Refresh() {
    const UIShopItemViewModel& item = *Model();
    LabelTextX::SetTextValue(lblTitle, item.Name());
    LabelTextX::SetTextValue(lblPrice, item.PriceFormat());
    // Only the style Task shows its title here; DifferentialTreatment, which runs later, can
    // switch it on again for gem offers.
    SetShown(lblTitle, style == ShopItemStyleEnum::Task);
    SetShown(objHot, item.IsFree());
    SetShown(objSubIcon, false);
    SetShown(objSubTitles, false);
    SetShown(objDiscountInfo, false);
    ShowLimit();
    // The masks follow IsAlreadyBuyProperty, while the sold-out texts in ShowLimit follow the
    // count of purchases against LimitCount.
    for (const auto& mask : {objMask, objDiscountMask, objExtraMask, objSoldout})
        SetShown(mask, item.IsAlreadyBuyProperty.Value());
    // Must come after ShowLimit: both write lblSubTitle and txtSubNum, and the first-purchase text
    // is the one that has to remain.
    if (item.HasFirstPurchaseBonus()) ShowFirstPurchase();
    DifferentialTreatment();
    if (!item.Tip.empty()) {
        LabelTextX::SetTextValue(lblDiscount, item.Tip);
        SetShown(objDiscountInfo, true);
    }
    // The bonus counts only while the first purchase is still open; after it, 0 is passed and the
    // contents show their own counts.
    BindRewards(item.HasFirstPurchaseBonus() ? item.DiscountValue : 0);
}

// Needs the price and objHot to be set already, since a sold-out offer replaces the price text and
// hides objHot. The next Refresh writes both afresh before it calls this again.
void UIShopItemView::ShowLimit() {
    const UIShopItemViewModel& item = *Model();
    const bool isSoldOut = item.IsOverBuyLimit();
    if (style == ShopItemStyleEnum::Button) ChangeButtonState(!isSoldOut);
    // Below 1 means unlimited, so no remaining number is shown. IsOverBuyLimit is false in that
    // case, which is why the button above has been enabled.
    if (item.LimitCount < 1) return;
    // With a limit of 5 and 2 bought, 3 are left; with 6 bought the difference of -1 is held at 0.
    const int left = std::max(0, item.LimitCount - item.BuyCountProperty.Value());
    SetShown(objSubTitles, true);
    LabelTextX::SetTextKey(lblSubTitle, "UI_SHOP_LABEL_LIMIT");
    LabelTextX::SetTextValue(txtSubNum, isSoldOut ? NOTHING_LEFT : "{0}", left);
    if (!isSoldOut) return;
    SetShown(objHot, false);
    LabelTextX::SetTextKey(lblPrice, style == ShopItemStyleEnum::Button ? "UI_SHOP_LABEL_HAVE_PURCHASED"
                                                                        : "UI_SHOP_LABEL_SOLD_OUT");
}

void UIShopItemView::ChangeButtonState(bool isEnabled) {
    if (btnPurchase) btnPurchase->SetInteractable(isEnabled, "UI_SHOP_LABEL_SOLD_OUT");
    // The template's colour is taken once, before the first overwrite. Read any later, it could
    // already be colorDisable, and an enabled button would keep the disabled look.
    if (!m_priceColour) m_priceColour = lblPrice->GetColour();
    lblPrice->SetColour(isEnabled ? *m_priceColour : colorDisable);
    SetShown(words, isEnabled);
}

void UIShopItemView::ShowFirstPurchase() {
    SetShown(objDiscountInfo, true);
    SetShown(objSubTitles, true);
    SetShown(objSubIcon, true);
    LabelTextX::SetTextKey(lblSubTitle, "UI_SHOP_LABEL_DISCOUNT_FIRST");
    LabelTextX::SetTextKey(txtSubNum, "UI_SHOP_LABEL_FIRST_BUY", Model()->DiscountValue);
}

void UIShopItemView::DifferentialTreatment() {
    const UIShopItemViewModel& item = *Model();
    SetShown(titleLocalImage, false);
    SetShown(labelLocalImage, false);
    // FirstItem is null when the list is empty or its first place is one that the player fills;
    // such an offer gets no gem title.
    if (item.ShowType() == ShopTab::GemDeals && item.FirstItem()) {
        LabelTextX::SetNumber(lblTitle, item.FirstItem()->Count);
        SetShown(lblTitle, true);
        if (titleLocalImage) titleLocalImage->SetKey(Format("IMAGE_SHOP_GEM_{0}", item.DiscountValue));
        SetShown(titleLocalImage, true);
    }
    if (item.ShowType() == ShopTab::NewPlayerDeals && labelLocalImage) {
        constexpr int PICTURES[] = {1, 1, 2, 2, 3, 4};  // by the offer's place
        // Index 4 takes picture 3. From index 6 on there is no entry, and picture 1 is used
        // instead of reading past the array.
        const bool isKnown = item.Index < static_cast<int>(std::size(PICTURES));
        labelLocalImage->SetKey(Format("IMAGE_SHOP_NEWPLAYER_{0}", isKnown ? PICTURES[item.Index] : 1));
        SetShown(labelLocalImage, true);
    }
}

// --- What is in it

void UIShopItemView::ShowRewards(RowList<UIListGoodsView>& cells, UIListGoodsView* cell, SceneObject* root,
                                 const std::vector<Goods>& goods) const {
    // Templates without objExtraMask do not mark their rows as picked, even when the offer is
    // already bought.
    const bool isPicked = objExtraMask && Model()->IsAlreadyBuyProperty.Value();
    cells.Fill(cell, root, goods, [isPicked](UIListGoodsView& view, const Goods& one) {
        view.Bind(one);
        view.SetPick(isPicked);
    });
}

// Sets the percentage label and collects the rows in one pass over the contents. The label is
// written before the check for the rewards root, so templates that show no rows still get it. For
// gem offers it replaces a tip that Refresh has just put there.
void UIShopItemView::BindRewards(int present) {
    const UIShopItemViewModel& item = *Model();
    std::vector<Goods> goods;
    for (const std::optional<Goods>& one : item.Items) {
        // An empty entry is a place for the player to fill; ShowChoice counts those.
        if (!one) continue;
        if (item.ShowType() == ShopTab::GemDeals && item.DiscountType == GoodsBonusType::FirstPurchase &&
            one->Id == GameDefines::CRYSTAL_ITEM_ID)
            LabelTextX::SetTextValue(lblDiscount, DiscountText(one->Count, present));
        // Cards leave out VIP points except on the month card tab. A left-out item uses up no row:
        // with showRewardsNum at 3, VIP points followed by three other items still show all three.
        const bool isLeftOut = one->Id == GameDefines::VIP_POINT_ITEM_ID &&
                               style == ShopItemStyleEnum::Card && item.ShowType() != ShopTab::MonthlyCard;
        if (!isLeftOut && static_cast<int>(goods.size()) < showRewardsNum) goods.push_back(*one);
    }
    for (Goods& one : goods)
        one.Count += present;
    if (!objRewardsRoot || !objRewardItem || !IsShowRewards) return;
    ShowRewards(m_rewards, objRewardItem.Get(), objRewardsRoot.Get(), goods);
    ShowChoice();
}

// Behind a plus: the places that the player fills, and what he has put there.
void UIShopItemView::ShowChoice() {
    const UIShopItemViewModel& item = *Model();
    const std::vector<int32_t>& ids = item.CustomItemsProperty.Value();
    std::vector<Goods> chosen;
    for (const int32_t id : ids) {
        // Ids that match none of the offer's CustomItems are skipped, so their places go on
        // counting as empty.
        const auto content =
            std::ranges::find(item.CustomItems, id, &Template::GoodsContentTemplate::ContentId);
        if (content != item.CustomItems.end()) chosen.push_back(GoodsOf(**content));
    }
    // The button asks for a choice until at least one known content is chosen, then shows the
    // price.
    if (button)
        button->SetText(chosen.empty() ? LanguageManager::GetText("UI_SHOP_LABEL_OPTIONAL")
                                       : item.PriceFormat());

    // Only weekly deals have places to fill; other tabs get 0 and with it neither a plus nor empty
    // places.
    const auto places =
        static_cast<size_t>(item.ShowType() == ShopTab::WeeklyDeals
                                ? std::ranges::count_if(item.Items, [](const auto& one) { return !one; })
                                : 0);
    // Cloned once and kept in m_plus, so that further refreshes do not add another plus.
    if (places > 0 && !m_plus && objRewardPlus)
        (m_plus = Clone(objRewardPlus.Get(), objRewardsRoot.Get()))->SetActive(true);
    // Three places with one chosen leave two empty. The comparison comes before the subtraction
    // because both sizes are unsigned and a negative result would wrap to a huge number.
    const size_t empty = objRewardEmpty && places > chosen.size() ? places - chosen.size() : 0;
    // Only the difference is destroyed or cloned; places that are still needed stay as they are.
    for (; m_emptyPlaces.size() > empty; m_emptyPlaces.pop_back())
        m_emptyPlaces.back()->Destroy();
    while (m_emptyPlaces.size() < empty)
        m_emptyPlaces.emplace_back(Clone(objRewardEmpty.Get(), objRewardsRoot.Get()))->SetActive(true);
    ShowRewards(m_chosen, objRewardItem.Get(), objRewardsRoot.Get(), chosen);
}

// --- Taps

void UIShopItemView::OnPointerClick(const PointerEvent&) {
    if (!Model()) return;
    // A pass that is over its limit still goes on to OnItemClicked, whereas other offers stop here
    // with a prompt.
    if (Model()->IsOverBuyLimit() && !Model()->IsPass()) return TellWhenItIsBack();
    if (OnItemClicked) OnItemClicked(Item());
}

void UIShopItemView::OnButtonClick() {
    // The shared pointer keeps the offer alive through the command or callback, even if the view
    // is bound to another one meanwhile.
    const ShopItem item = Item();
    if (!item) return;
    // An offer with chosen contents is bought directly. Month cards and offers with nothing chosen
    // go through OnItemClicked, the same way as a tap on the offer itself.
    if (item->ShowType() != ShopTab::MonthlyCard && !item->CustomItemsProperty.Value().empty()) {
        item->PurchaseCmd.Execute(item);
    } else if (OnItemClicked) {
        OnItemClicked(item);
    }
}

void UIShopItemView::TellWhenItIsBack() const {
    // A Unix time in milliseconds, or 0 when there is no time to announce. A time that has already
    // passed gets the "soon" text, so the countdown below is only given a positive span.
    const int64_t back = GameKernel::Container().Resolve<UIShopController>()->BackAt(Model()->ShowType());
    if (back == 0) return ShowPrompt("UI_PURCHASE_MSG_OVER_LIMIT");
    const int64_t left = back - TimerUtil::CurDateTimeUnix();
    if (left <= 0) return ShowPrompt("UI_SHOP_BACK_SOON");
    ShowPrompt("UI_SHOP_BACK_IN", LabelTextX::Countdown(TimeSpan::FromMs(left), 2));
}

}  // namespace VelmorGames
