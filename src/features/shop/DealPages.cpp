/*
 * Shows the shop pages whose deals change with the day, the week or the month, and the page of
 * packs for a player's first days. On the changing pages ShowView starts the countdown, then
 * ShowList filters the shop's items through IsOffered and splits them into two lists. The end of
 * the countdown and the refresh button both lead to RefreshShopCmd, while a purchase passes from
 * the item's command to the shop's. The page of the first days has one list and puts a mask over
 * itself when its time is up.
 */
#include "features/shop/DealPages.h"

#include "features/shop/UIPopupSelectionCustomItems.h"
#include "framework/kernel/GameKernel.h"
#include "framework/services/GameSettings.h"
#include "framework/services/TimerUtil.h"
#include "platform/ui/Button.h"
#include "session/model/Me.h"
#include "ui/core/Links.h"
#include "ui/core/Screens.h"
#include "ui/widgets/UIUpdateTimerUTC.h"

namespace VelmorGames {

void UIShopWeeklyComponent::Describe(Description& d) {
    UIShopComponentBase::Describe(d);
    VELMOR_LINKS(d, timerRefresh, cardRoot, taskRoot, btnRefresh);
    d.Template("itemCard", itemCard).Template("itemTask", itemTask);
    VELMOR_HANDLERS(d, OnRefreshClick);
}

void UIShopWeeklyComponent::ShowView() {
    SetTime();
    // The button can be pressed on the daily page alone; the weekly and monthly pages get new
    // deals when their countdown ends.
    btnRefresh->SetInteractable(RefreshShopLimitType == ShopLimitType::Daily);
    ShowList(false);
}

void UIShopWeeklyComponent::ShowList(bool isItemByItem) {
    std::vector<ShopItem> choices, others;
    for (const ShopItem& item : Shop()->ShopCollection) {
        // IsOffered is virtual, which is how the daily page narrows the list without a ShowList of
        // its own.
        if (!IsOffered(*item)) continue;
        (item->CustomItems.empty() ? others : choices).push_back(item);
        // Each item has its own command, so it is passed on to the shop's here and a listener
        // needs to know just that one.
        item->PurchaseCmd
            .Subscribe([this](const ShopItem& bought) {
                DebugLogger("UIShopView::UIShopWeeklyComponent").LogFormat("购买自选商品 {0}", bought->Id);
                Shop()->PurchaseCmd.Execute(bought);
            })
            .EndWith(Bindings());
    }
    ShowOffers(m_choices, itemTask.Get(), taskRoot.Get(), choices, isItemByItem);
    ShowOffers(m_cards, itemCard.Get(), cardRoot.Get(), others, isItemByItem);
}

void UIShopWeeklyComponent::SetTime() {
    // The server's day may begin a little later.
    constexpr float MOMENT = 2;
    // At zero the refresh is put off by MOMENT seconds, but the next countdown is set at once from
    // a newly computed NextDeals.
    CountDown(*timerRefresh, UIShopController::NextDeals(Type), [this] {
        After(this, MOMENT, [this] { OnRefresh(true); }).EndWith(Bindings());
        SetTime();
    });
}

void UIShopWeeklyComponent::OnRefresh(bool isCountDownRefresh) {
    UIShopViewModel* const shop = Shop();
    // The command carries nothing but the shop, so both values must be in it before Execute.
    shop->IsCountDownRefresh = isCountDownRefresh;
    shop->RefreshShopLimitType = RefreshShopLimitType;
    shop->RefreshShopCmd.Execute(shop);
}

void UIShopWeeklyComponent::OnItemClicked(const ShopItem& item) {
    // An item without places to fill takes the usual way of the base class; the others first open
    // the popup, which starts from the choice already held in CustomItemsProperty.
    if (item->CustomItems.empty()) return UIShopComponentBase::OnItemClicked(item);
    AskPopup<UIPopupSelectionCustomItemsViewModel>(
        [&item](UIPopupSelectionCustomItemsViewModel& popup) {
            popup.ShopItem = item;
            popup.Ids = item->CustomItemsProperty.Value();
        },
        [](DialogResult result) {
            if (result == DialogResult::OK) ShowPrompt("UI_MSG_CUSTOM_ITEMS_ADD_SUCCESS");
        })
        .EndWith(Bindings());
}

bool UIShopDailyComponent::IsOffered(const UIShopItemViewModel& item) const {
    constexpr int FIRST = 1107, PROFESSIONS = 3;
    // Ids 1107, 1108 and 1109 give 0, 1 and 2. An id of 1106 gives -1 and 1110 gives 3; both are
    // outside the range and follow the weekly rule alone.
    const int profession = item.Id - FIRST;
    const bool isForOne = 0 <= profession && profession < PROFESSIONS;
    if (!UIShopWeeklyComponent::IsOffered(item) || !isForOne || GameSettings::Instance()->GameInReview)
        return UIShopWeeklyComponent::IsOffered(item);
    // Of the three profession deals the one whose index equals today's stays, so with an index of
    // 1 it is 1108.
    return profession == GameKernel::Container().Resolve<UIShopController>()->DailyProfessionIndex();
}

// --- The first days

void UIShopNewPlayerComponent::Describe(Description& d) {
    UIShopComponentBase::Describe(d);
    VELMOR_LINKS(d, timerEnd, maskDisable, shopRoot);
    d.Template("itemProduct", itemProduct);
}

void UIShopNewPlayerComponent::ShowView() {
    const auto& offers = Shop()->ShopCollection;
    // Timer and mask are reset first, because an earlier countdown may have left the mask on.
    timerEnd->Object()->Parent()->SetActive(false);
    maskDisable->SetActive(false);
    ShowOffers(m_packs, itemProduct.Get(), shopRoot.Get(), offers.Items(), true);
    // The end is taken from the first pack, so an empty list has to leave before offers[0].
    if (offers.IsEmpty()) return;
    // The first pack's limit holds for the whole page: an OpenLimit of 7 puts the end 7 * DAY_MS
    // after RoleBuildTime.
    const int64_t end = Me::Instance()->PlayerInfo->RoleBuildTime + offers[0]->OpenLimit * TimerUtil::DAY_MS;
    CountDown(*timerEnd, end, [this] {
        timerEnd->Object()->Parent()->SetActive(false);
        maskDisable->SetActive(true);
    });
}

}  // namespace VelmorGames
