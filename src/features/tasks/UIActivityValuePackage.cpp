/*
 * Shows a time-limited offer of the session and has it bought through the shop. A click goes to
 * the shop controller, whose callback executes the board's PurchaseCmd; the board asks the server
 * and answers with NetRespCmd or HasOldOrderCmd, on which the shop goes on with the offer's token.
 * A charge notice for the same goods closes the page. The offer is found by the board's EndTime,
 * the key under which the session keeps it.
 */
#include "features/tasks/UIActivityValuePackage.h"

#include "config/ConfigManager.h"
#include "features/shop/UIShopController.h"
#include "framework/kernel/GameKernel.h"
#include "platform/ui/Image.h"
#include "session/model/Me.h"
#include "session/net/NetNotifyManager.h"
#include "ui/core/Links.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"

namespace VelmorGames {

void RemoveBoughtOffer(const std::string& payId) {
    auto& offers = Me::Instance()->Events.TimeLimitPackageItems;
    // An id of 0 matches no offer, so nothing is removed for it.
    const int shopId = ConfigManager::Instance().FindShopId(payId);
    // The keys are collected first, since removing entries while the loop walks the offers could
    // upset it.
    std::vector<int64_t> bought;
    for (const auto& [endTime, offer] : offers)
        if (shopId != 0 && offer->Item.ShopId == shopId) bought.push_back(endTime);
    for (const int64_t endTime : bought)
        offers.Remove(endTime);
    // Listeners hear of it only when an offer has matched.
    if (!bought.empty()) Me::Instance()->OnTimeLimitPackageItemChanged.Raise({});
}

void UIActivityValuePackageComponent::Describe(Description& d) {
    ActivityPage::Describe(d);
    VELMOR_LINKS(d, textSpeak, textButtonAction, timerEnd, imgBanner, rewardColumn);
    d.Template("itemReward", itemReward);
    VELMOR_HANDLERS(d, OnPurchaseClick);
}

void UIActivityValuePackageComponent::Bind() {
    ActivityPage::Bind();
    if (!Board()) return;
    Board()->PurchaseRewards.clear();
    // The callbacks read payGssToken when they run, not now, which is why BindData may fill it
    // after the subscribing.
    Board()
        ->NetRespCmd
        .Subscribe([this] {
            WithShop(
                [this](UIShopController& shop, const auto& goods) { shop.Purchase(goods, payGssToken); });
        })
        .EndWith(Bindings());
    Board()
        ->HasOldOrderCmd
        .Subscribe([this] {
            WithShop([this](UIShopController& shop, const auto& goods) {
                shop.AskForOldOrder(goods, payGssToken);
            });
        })
        .EndWith(Bindings());
    NetNotifyManager::Instance()
        ->OnCharge.Subscribe([this](const std::string& payId, bool /*isOverTime*/) { OnChargeNtf(payId); })
        .EndWith(Bindings());
    BindData();
}

void UIActivityValuePackageComponent::BindData() {
    const EventInfo::PackagePtr* const found =
        Me::Instance()->Events.TimeLimitPackageItems.Find(Board()->EndTime);
    // The offer may have left the session by now, and then nothing is filled in.
    if (!found) return;
    EventInfo::TimeLimitPackageInfo& offer = **found;
    // Written through the reference to the session's own entry, so it outlasts the page.
    offer.HasBeenShown = true;
    SetCountDown(offer.Item.EndTime);
    const std::vector<Goods> goods(offer.Item.Goodss.begin(), offer.Item.Goodss.end());
    m_rewards.Fill(itemReward.Get(), rewardColumn.Get(), goods,
                   [](UIListGoodsView& cell, const Goods& reward) { cell.Bind(reward); });
    payGssToken = offer.Item.PayGssToken;
    const ConfigManager& config = ConfigManager::Instance();
    if (const auto* const reason = config.FindTimeLimitTriggerTemplate(offer.Item.TimeLimitId))
        LabelTextX::SetLanguageText(textSpeak, reason->TextId);
    Board()->ShopTemplate = config.FindShopTemplate(offer.Item.ShopId);
    // Without a template the rewards and the countdown are still shown, but WithShop does no work,
    // so a click has no effect.
    if (!Board()->ShopTemplate) return;
    if (const std::string banner = Board()->ShopTemplate->Banner; !banner.empty())
        ShowTexture(imgBanner, "UI/Thumbs/Shop/" + banner + ".png");
    LabelTextX::SetTextValue(textButtonAction, UIShopItemViewModel(*Board()->ShopTemplate).PriceFormat());
}

void UIActivityValuePackageComponent::SetCountDown(int64_t overTime) {
    timerEnd->OnGetDateString = [](TimeSpan left) { return LabelTextX::Countdown(left, 2); };
    timerEnd->OnTimerEnd = [](UIUpdateTimerUTC& timer) {
        timer.SetText(LanguageManager::GetText("UI_MSG_ACTIVITY_END"));
    };
    timerEnd->SetEndTimeFromUTC(overTime);
    timerEnd->BeginUpdate();
}

void UIActivityValuePackageComponent::WithShop(
    const std::function<void(UIShopController&, const std::shared_ptr<UIShopItemViewModel>&)>& work) {
    // Needs both the controller and the goods. Each call makes a new view model, shared so that
    // the shop can hold it beyond the call.
    const auto shop = GameKernel::Container().Resolve<UIShopController>();
    if (shop && Board()->ShopTemplate)
        work(*shop, std::make_shared<UIShopItemViewModel>(*Board()->ShopTemplate));
}

void UIActivityValuePackageComponent::OnPurchaseClick() {
    // Once the charge has arrived, another click must not start a second purchase.
    if (isPurchased) return;
    WithShop([this](UIShopController& shop, const auto& goods) {
        shop.OnPurchaseItem(goods, [this] { Board()->PurchaseCmd.Execute(); });
    });
}

// The shop announces it, and ends the wait.
void UIActivityValuePackageComponent::OnChargeNtf(const std::string& payId) {
    // Charges for other goods are reported here too, so the PayId has to match before the page
    // closes.
    if (!Board()->ShopTemplate || Board()->ShopTemplate->PayId != payId) return;
    isPurchased = true;
    Board()->CloseCmd.Execute(DialogResult::Close);
}

}  // namespace VelmorGames
