/*
 * Shows the growth fund: an offer to buy it and a ladder of steps whose rewards are collected one
 * by one. ShowView finds the offer through the event's ShopId and starts the countdown;
 * GetPackageData then asks for the progress, and TakeData builds m_steps and the rows from it. The
 * flags isPurchased and isTimeOver are shared by these methods and decide about the mask, new
 * purchases and collecting. Purchase and progress arrive separately, so ShowPurchased updates the
 * steps that exist and TakeData gives the flag to those it creates.
 */
#include "features/shop/GrowthFundPage.h"

#include <algorithm>

#include "config/ConfigManager.h"
#include "framework/services/TimerUtil.h"
#include "platform/ui/Button.h"
#include "platform/ui/Label.h"
#include "platform/ui/ScrollView.h"
#include "session/model/Me.h"
#include "session/net/NetManager.h"
#include "session/requests/ShopRequests.h"
#include "ui/core/Links.h"
#include "ui/core/Screens.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/RewardRow.h"
#include "ui/widgets/UIUpdateTimerUTC.h"

namespace VelmorGames {

using namespace Protocol;

namespace {

constexpr auto FUND = OperateTypeEnum::GrowPageage;

}  // namespace

// --- A step

UIShopPackageItemViewModel::UIShopPackageItemViewModel(const Template::ActivityTemplate& row)
    : Template(&row) {
    // The goal from the config stands until TakeData replaces it with the server's; a row without
    // a condition keeps the initial value.
    if (row.FinishCondition) FinishValue = row.FinishCondition->Param;
}

std::string UIShopPackageItemViewModel::Name() const {
    return LanguageManager::GetText(Template->TitleId);
}

std::string UIShopPackageItemViewModel::ProcessText() const {
    constexpr int STAGE = 2;
    // Colour is used for conditions of type STAGE only: 3 of 5 turns the first number red, and
    // once the step is reached it is green. Other steps, and those without a condition, get plain
    // numbers.
    if (!Template->FinishCondition || Template->FinishCondition->Type != STAGE)
        return Format("( {0}/{1} )", CurrentValue, FinishValue);
    return Format(IsReached() ? "(<color=#33EB14>{0}</color>/{1})" : "(<color=#FE5F60>{0}</color>/{1})",
                  CurrentValue, FinishValue);
}

std::vector<Goods> UIShopPackageItemViewModel::Rewards() const {
    return RewardRow::GoodsOf(Template->Rewards);
}

bool UIShopPackageItemViewModel::IsPicked() const {
    const int picked = PickedCountProperty.Value();
    // With a limit of 1 a single pick is enough; with a limit of 3 the step stays open at 2 picks
    // and is done at 3.
    return Template->Limit == 1 ? picked > 0 : picked >= Template->Limit;
}

void UIShopPackageItemView::Describe(Description& d) {
    VELMOR_LINKS(d, txtDesc, txtProgressPercent, objRewardsRoot, objDisableMask, btnGet);
    d.Template("objRewardItem", objRewardItem);
}

void UIShopPackageItemView::Bind() {
    SampleView::Bind();
    btnGet->Clicked
        .Subscribe([this] {
            // The row is passed on as a shared pointer, so the receiver can keep it alive until
            // the server replies.
            if (OnItemClicked)
                OnItemClicked(std::static_pointer_cast<UIShopPackageItemViewModel>(ViewModelObject()));
        })
        .EndWith(Bindings());
    RefreshOn(Model()->CanReceiveProperty, Model()->PickedCountProperty);
}

void UIShopPackageItemView::Refresh() {
    const UIShopPackageItemViewModel& row = *Model();
    const bool isDone = row.IsCompleteOrLocked();
    LabelTextX::SetTextValue(txtDesc, row.Name());
    LabelTextX::SetTextValue(txtProgressPercent, row.ProcessText());
    m_rewards.Fill(objRewardItem.Get(), objRewardsRoot.Get(), row.Rewards(),
                   [](UIListGoodsView& cell, const Goods& one) { cell.Bind(one); });
    btnGet->SetText(LanguageManager::GetText(LanguageManager::BUTTON_COLLECT));
    // The second text is the reason for a locked button. The goal comes before the purchase: a
    // step not yet reached says so even when the fund isn't bought, and a reached one can only
    // lack the purchase.
    btnGet->SetInteractable(row.IsReached() && row.CanReceiveProperty.Value(),
                            row.IsReached() ? "UI_WHY_BUY_FIRST" : "UI_WHY_NOT_YET");
    // Button and mask exclude each other, so both are set from isDone.
    btnGet->Object()->SetActive(!isDone);
    objDisableMask->SetActive(isDone);
}

// --- The fund

void UIShopGrowthComponent::Describe(Description& d) {
    UIShopComponentBase::Describe(d);
    VELMOR_LINKS(d, timerEnd, maskDisable, taskRoot, viewPurchase, srContent);
    d.Template("itemTask", itemTask);
}

void UIShopGrowthComponent::ShowView() {
    maskDisable->SetActive(false);
    timerEnd->Object()->Parent()->SetActive(false);
    const auto* const chapter = ConfigManager::Instance().GetActivityChapter(static_cast<int>(FUND));
    if (!chapter) DebugLogger("UIShopView").WarningFormat("There is no event {0}.", static_cast<int>(FUND));
    for (const ShopItem& item : Shop()->ShopCollection) {
        // Without the event's row no item matches and the offer stays unfilled, but the steps are
        // still asked for after the loop.
        if (!chapter || item->Id != chapter->ShopId) continue;
        ShowOffer(*viewPurchase, item);
        SetCountDown(item->OpenLimit);
        item->IsAlreadyBuyProperty.Subscribe([this](bool isBought) { ShowPurchased(isBought); })
            .EndWith(Bindings());
        break;
    }
    GetPackageData();
    // Progress may have moved on while the connection was down, so it is fetched again.
    NetManager::Instance()
        ->OnRecvReconnectMessage.Subscribe([this] { GetPackageData(); })
        .EndWith(Bindings());
}

void UIShopGrowthComponent::SetCountDown(int days) {
    // Zero stands for no end. A limit of 7 days gives RoleBuildTime plus 7 * DAY_MS.
    int64_t end = days > 0 ? Me::Instance()->PlayerInfo->RoleBuildTime + days * TimerUtil::DAY_MS : 0;
    // An end from the event list replaces the one by days, provided it is still ahead; if several
    // entries match, the last one holds.
    for (const EventInfo::OpenInfo& event : Me::Instance()->Events.OpenInfos)
        if (event.Type == FUND && event.OverTime > TimerUtil::CurDateTimeUnix()) end = event.OverTime;
    // Without an end no countdown starts, so isTimeOver is never set from here and the offer
    // remains open.
    if (end == 0) return;
    CountDown(*timerEnd, end, [this] {
        // The flag must be set before ShowPurchased, which reads it for the mask; the purchase
        // state is handed back unchanged.
        isTimeOver = true;
        timerEnd->Object()->Parent()->SetActive(false);
        ShowPurchased(isPurchased);
    });
}

// Who has bought it goes on collecting when nobody can buy it any more.
void UIShopGrowthComponent::ShowPurchased(bool isBought) {
    isPurchased = isBought;
    maskDisable->SetActive(isTimeOver && !isPurchased);
    for (const auto& step : m_steps)
        step->CanReceiveProperty.Set(isPurchased);
}

void UIShopGrowthComponent::OnItemClicked(const ShopItem& item) {
    // After the end a tap on the offer does nothing, even where the mask isn't shown because the
    // fund is bought.
    if (!isTimeOver) UIShopComponentBase::OnItemClicked(item);
}

void UIShopGrowthComponent::GetPackageData() {
    if (!Model()) return;  // the connection came back while the shop closed
    // The reply may come after the page is gone, so the handler holds a Ref and tests it instead
    // of using a bare this.
    Look(*Model(), Network::NetActivityInfo(FUND),
         [self = Ref<UIShopGrowthComponent>(this)](const S2CActivityInfoAck& info) {
             if (self) self->TakeData(info);
         });
}

void UIShopGrowthComponent::TakeData(const S2CActivityInfoAck& info) {
    const ConfigManager& config = ConfigManager::Instance();
    // Has to be read before the steps are cleared, or each update would count as the first.
    const bool isFirst = m_steps.empty();
    m_steps.clear();
    for (const auto* const row : config.GetActivities(static_cast<int>(FUND))) {
        const auto& step = m_steps.emplace_back(std::make_shared<UIShopPackageItemViewModel>(*row));
        // The steps are new objects, so the purchase state known so far has to be put in again.
        step->CanReceiveProperty.Set(isPurchased);
        // The config gives the steps and their order, the server just the progress, matched by id.
        // A step it doesn't mention stays in the list with its initial values.
        const auto known = std::ranges::find(info.Items, row->Id, &S2CActivityInfoAck::ActivityItemProto::Id);
        if (known == info.Items.end()) continue;
        // Current value and goal go through the same conversion, so they remain comparable.
        step->CurrentValue = config.GetAccumulativeDuplicateById(known->CurrentValue);
        step->FinishValue = config.GetAccumulativeDuplicateById(known->FinishValue);
        step->PickedCountProperty.Set(known->PickedCount);
    }
    m_rows.Fill(itemTask.Get(), taskRoot.Get(), m_steps,
                [this](UIShopPackageItemView& view, const auto& step) {
                    view.OnItemClicked = [this](const auto& tapped) { OnTaskItemClicked(tapped); };
                    view.SetViewModelObject(step);
                });
    // Later calls come after a pick or a reconnection; they leave out the entrance and the
    // scrolling, so the player keeps their place in the list.
    if (!isFirst) return;
    AppearOneAfterAnother(m_rows.Views());
    srContent->SetVerticalPosition(1);
}

void UIShopGrowthComponent::OnTaskItemClicked(const std::shared_ptr<UIShopPackageItemViewModel>& row) {
    constexpr ReplyTip TIPS[] = {{2, "UI_MSG_NO_COMPLETE"}, {3, "UI_MSG_ALREADY_PICKED"}};
    // The success handler holds the row itself, because TakeData may have replaced m_steps by the
    // time the reply is there.
    Ask(
        Network::NetActivityRewardPick(row->Template->Id, FUND), TIPS,
        [row](const S2CActivityRewardPickAck& reply) {
            // Counted here without asking the server again: with a limit of 1 the count goes from
            // 0 to 1, IsPicked turns true, and the view, which watches this property, refreshes.
            row->PickedCountProperty.Set(row->PickedCountProperty.Value() + 1);
            UIScreenController::ShowPopupBonus(Item::CreateAll(reply.Changes));
        },
        [self = Ref<UIShopGrowthComponent>(this)](const S2CActivityRewardPickAck&) {
            if (self) self->GetPackageData();
        });
}

}  // namespace VelmorGames
