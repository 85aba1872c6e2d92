/*
 * Carries a purchase from the tap on an offer to the arrival of the goods. OnItemClicked asks the
 * player, OnPurchaseItem checks and sends the order, and OnBought either shows free goods at once
 * or passes paid ones to Purchase for the platform's payment. The outcome comes back through
 * OnPaymentSuccess, OnPaymentFailed and OnChargeNtf. Three collections keyed by PayId tie these
 * steps together: _mPurchasingDict for payments under way, m_paid for those paid but not yet
 * delivered, and m_oldOrders for open questions about an earlier order.
 */
#include <algorithm>

#include "features/shop/ClubPopups.h"
#include "features/shop/UIPopupShopItemShow.h"
#include "features/shop/UIShopController.h"
#include "framework/services/GameSettings.h"
#include "framework/services/InterfaceSDK.h"
#include "framework/services/TimerUtil.h"
#include "framework/util/Chance.h"
#include "platform/sdk/SdkBridge.h"
#include "session/interfaces/PlayTimeRules.h"
#include "session/interfaces/Popups.h"
#include "session/model/Item.h"
#include "session/model/Me.h"
#include "session/net/NetManager.h"
#include "session/requests/ShopRequests.h"
#include "ui/core/Ask.h"
#include "ui/core/Screens.h"
#include "ui/core/UIActionManager.h"

// From the tap to the goods.
namespace VelmorGames {

using namespace Protocol;

namespace {

using BuyCode = S2CShopBuyAck::ResultCode;

// HasOldOrder and BuyLimit also lead to an action in the failure callback of OnPurchaseItem.
constexpr ReplyTip NOT_SOLD[] = {{int(BuyCode::FunctionNotOpen), "UI_PURCHASE_MSG_NOT_OPEN"},
                                 {int(BuyCode::ItemNotFound), "UI_PURCHASE_MSG_ITEM_NOT_FOUND"},
                                 {int(BuyCode::BuyLimit), "UI_PURCHASE_MSG_OVER_LIMIT"},
                                 {int(BuyCode::HasOldOrder), ""},
                                 {int(BuyCode::OptionalError), LanguageManager::MSG_ERROR}};

constexpr int64_t PAYMENT_TIME = 60'000;  // ms: so long the same goods aren't paid for again

}  // namespace

void UIShopController::OnItemClicked(const ShopItem& item) {
    // Free goods skip the popup but still pass through the checks in OnPurchaseItem.
    if (item->IsFree()) return OnPurchaseItem(item);
    // Serves both popup types, as each has a ShopItem and a PurchaseCmd. It refers to item by
    // reference, so it is only good while OnItemClicked runs, whereas the answer below keeps its
    // own copy of the id.
    const auto fill = [&](auto& popup) {
        popup.ShopItem = item;
        popup.PurchaseCmd.Subscribe([this](const ShopItem& bought) { OnPurchaseItem(bought); })
            .EndWith(popup.Bindings());
    };
    const auto answered = [this, id = item->Id](DialogResult result) {
        if (result == DialogResult::OK) m_logger.LogFormat("购买商品[{0}]", id);
    };
    (item->IsPass() ? AskPopup<UIPopupAdvancedRewardsViewModel>(fill, answered)
                    : AskPopup<UIShopGoodsViewModel>(fill, answered))
        .EndWith(Disposer());
}

void UIShopController::OnPurchaseItem(const ShopItem& item, const std::function<void()>& buy) {
    m_logger.LogFormat("OnPurchaseItem>[{0}]", item->Id);
    if (!item->IsFree() && !PlayTimeRules::Current().DetectGameCharge(item->PriceText())) return;
    // There is no test for free goods here, so switching payment off stops them as well.
    if (!GameSettings::Instance()->EnablePayment) return ShowPrompt("TEXT_RECHARGE_UNOPEN");
    // A pass is exempt from this limit test.
    if (!item->IsPass() && item->IsOverBuyLimit()) return ShowPrompt("UI_PURCHASE_MSG_OVER_LIMIT");
    // A caller's own way of buying replaces the ShopBuy request, but only after the checks above
    // have let the offer through.
    if (buy) return buy();
    Ask(
        Network::ShopBuy(item->Id, item->CustomItemsProperty.Value()).SetPaid(!item->IsFree()), NOT_SOLD,
        [this, item](const S2CShopBuyAck& reply) { OnBought(item, reply); },
        [this, item](const S2CShopBuyAck& reply) {
            if (reply.Code == BuyCode::HasOldOrder) return AskForOldOrder(item);
            // They may have come with an answer that was lost.
            if (reply.Code == BuyCode::BuyLimit) RequestData();
        });
}

void UIShopController::OnBought(const ShopItem& item, const S2CShopBuyAck& reply) {
    // For a paid offer this reply only means that the order stands, and the goods follow the
    // payment. For a free one the reply already carries them.
    if (!item->IsFree()) return Purchase(item);
    AddHotPoint(item->ShowType(), -1);
    UpdateLocalCacheData(*item);
    ShowPopupBonus(Item::CreateAll(reply.Itmes));
}

// --- The platform's payment

void UIShopController::Purchase(const ShopItem& item, const std::string& gssToken) {
    const std::string price = item->PriceText(), name = item->Name();
    if (!TryPrePayment(item->PayId)) return ShowPrompt("UI_PURCHASE_MSG_HAS_OLD_ORDER");
    // A new payment starts, so an earlier one no longer counts as paid. Otherwise AskForOldOrder
    // would go on showing the overtime notice for this PayId.
    m_paid.erase(item->PayId);
    const bool isReport = IsReportOrder(item->Price, true);
    m_logger.LogFormat("id[{0}], payId[{1}], price[{2}], title[{3}], r[{4}]", item->Id, item->PayId, price,
                       name, isReport);
    // Put up before the SDK is called. If the call throws, the handler below takes it down, and
    // after a payment OnChargeNtf does.
    NetManager::Instance()->ShowNetWaiting(true, true);
    try {
        InterfaceSDK::paymentWithParameters(item->PayId, item->Id,
                                            gssToken.empty() ? Me::Instance()->PayGssToken : gssToken, price,
                                            name, isReport);
    } catch (const platform::SdkError& error) {
        m_logger.Warning(error.what());
        NetManager::Instance()->ShowNetWaiting(false);
        // This also takes the PayId out of _mPurchasingDict, so the player can try again at once
        // instead of waiting out PAYMENT_TIME.
        CancelOrder(*item);
        ShowPrompt(LanguageManager::MSG_ERROR);
    }
}

bool UIShopController::TryPrePayment(const std::string& productId) {
    const int64_t now = TimerUtil::CurDateTimeUnix();
    // try_emplace leaves an existing entry alone, so begun holds the earlier start. With a start
    // at 100000, a try at 160000 is refused, since 60000 is still within the limit, while one at
    // 160001 passes and becomes the new start.
    const auto [begun, isNew] = _mPurchasingDict.try_emplace(productId, now);
    if (!isNew && now - begun->second <= PAYMENT_TIME) return false;
    begun->second = now;
    return true;
}

bool UIShopController::IsReportOrder(double price, bool showRateLog) {
    const DebugLogger logger("UIShopView");
    const float rate = GameSettings::Instance()->OrderRate, amount = GameSettings::Instance()->OrderAmount;
    if (showRateLog) logger.LogFormat("[order].orderRate[{0}], amount[{1}]", rate, amount);
    // Outside the range between 0 and 100 nothing is drawn and every order is reported, at a rate
    // of 0 as well as at 100.
    if (rate <= 0 || rate >= 100) return true;
    if (showRateLog) logger.LogFormat("[order].inOrderRate, cash[{0}]", price);
    // Orders up to the set amount are reported without a draw, so chance only decides about larger
    // ones.
    if (price <= static_cast<double>(amount)) return true;
    float drawn = 0;
    // The rate is a percentage: 30 gives a probability of 0.3.
    const bool isReport = Utility::CheckProbability(rate * 0.01f, drawn);
    if (showRateLog)
        logger.LogFormat("[order].概率判定：概率={0}，随机值={1}，结果={2}", rate * 0.01f, drawn, isReport);
    return isReport;
}

void UIShopController::AskForOldOrder(const ShopItem& item, const std::string& gssToken) {
    // Already paid and waiting for delivery, so the player gets a notice rather than an offer to
    // pay again.
    if (m_paid.contains(item->PayId)) return ShowNotice("UI_PURCHASE_MSG_OVERTIME");
    // Marks the question as open. OnPaymentSuccess removes the mark, and the answer is then
    // dropped, so a paid order is neither paid again nor cancelled.
    m_oldOrders.insert(item->PayId);
    Popups::Current()
        .ShowConfirm(LanguageManager::GetText(LanguageManager::TITLE_REMINDER),
                     LanguageManager::GetText("UI_PURCHASE_MSG_HAS_OLD_ORDER") + " " +
                         LanguageManager::GetText("UI_PURCHASE_PAY_OLD_ORDER"),
                     false)
        .Subscribe([this, item, gssToken](DialogResult result) {
            // It may have been credited while the question stood there.
            if (m_oldOrders.erase(item->PayId) == 0) return;
            result == DialogResult::OK ? Purchase(item, gssToken) : CancelOrder(*item);
        })
        .EndWith(Disposer());
}

void UIShopController::CancelOrder(const UIShopItemViewModel& item) {
    // The reply and any error are ignored on purpose of the empty handlers, and the local entry is
    // cleared below without waiting for the server.
    Network::ShopBuyCancel(item.Id)
        .SendAsObservable()
        .Subscribe([](const auto&) {}, [](const std::exception_ptr&) {})
        .ForGood();
    OnPaymentFailed(item.PayId);
}

void UIShopController::OnPaymentSuccess(const std::string& productId) {
    // Only a payment that was begun here moves on to m_paid. A success for an unknown product
    // leaves it untouched.
    if (_mPurchasingDict.erase(productId) > 0) m_paid.insert(productId);
    m_oldOrders.erase(productId);
}

void UIShopController::OnPaymentFailed(const std::string& productId) {
    _mPurchasingDict.erase(productId);
}

// --- The goods have come

void UIShopController::OnChargeNtf(const std::string& payId, bool isOverTime) {
    m_paid.erase(payId);
    const auto model = Model();
    // Without a model the list is empty and nothing is found, but the data is still requested and
    // the wait still ended.
    const auto goods = model ? model->ShopCollection.Items() : std::vector<ShopItem>();
    const auto bought = std::ranges::find(goods, payId, [](const ShopItem& item) { return item->PayId; });
    if (bought != goods.end()) {
        if ((*bought)->ShowType() == UIShopSubTypeEnum::MonthlyCard)
            SetMonthCardInfo((*bought)->Id, -1, MonthCardAddDays);
        UpdateLocalCacheData(**bought);
    }
    // It may tell of goods that had come already, or of none on show.
    RequestData();
    if (!isOverTime) ThankPlayer();
    // Lifts the wait only if the SDK is waiting for this very payment, so news of other goods
    // leaves it standing.
    if (InterfaceSDK::IsAwaited(payId)) NetManager::Instance()->ShowNetWaiting(false);
}

// Once the goods have been looked at: the words would stand over them.
void UIShopController::ThankPlayer() {
    UIActionManager& announcements = *UIActionManager::Instance();
    // Drops thanks that are still pending, so two payments in quick succession don't leave two
    // subscriptions.
    m_thanks.End();
    m_thanks = announcements.FinishAction.Subscribe([this] {
        m_thanks.End();
        ShowPrompt("UI_PURCHASE_MSG_CHARGE_SUCCESS");
    });
    // Comes after the subscription, so that a finish raised within this call is heard too.
    announcements.PopAction();
}

}  // namespace VelmorGames
