/*
 * Runs the shop's club pages, where a score unlocks a ladder of gifts and a purchased pass adds
 * more to each step. ShowView shows the offer and asks the server for the club's state; TakeData
 * then rebuilds the steps from the reply and the configured ladder, and fills the rows. Each row
 * draws itself from its step's state and hands taps back to the page, which either claims the gift
 * or offers the pass. Claims, reconnects, bought points and the season's end all lead back to
 * GetPackageData, so the server's reply replaces what was set locally. Both clubs share this code
 * and differ by Type and chapter id.
 */
#include "features/shop/ClubPages.h"

#include <algorithm>

#include "config/ConfigManager.h"
#include "features/shop/ClubPopups.h"
#include "framework/kernel/GameKernel.h"
#include "framework/services/TimerUtil.h"
#include "platform/ui/Button.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"
#include "platform/ui/ScrollView.h"
#include "session/net/NetManager.h"
#include "session/net/NetNotifyManager.h"
#include "session/requests/ShopRequests.h"
#include "ui/core/Links.h"
#include "ui/core/Screens.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/RewardRow.h"
#include "ui/widgets/UIUpdateTimerUTC.h"

namespace VelmorGames {

using namespace Protocol;

// --- A step

bool UIShopBountyClubItemViewModel::IsReach() const {
    // Standing exactly on the condition counts as reached.
    return Score >= Template->Condition;
}

// The order of the checks matters. The free gift comes before the pass, so a reached step with
// nothing taken is Claimable even for a pass holder. Only when it is taken does the pass decide
// between AdvancedClaimable and WaitsForPass.
auto UIShopBountyClubItemViewModel::GetState() const -> State {
    if (!IsReach()) return State::Unreached;
    if (!IsReceiveProperty.Value()) return State::Claimable;
    if (IsReceiveAdvancedProperty.Value()) return State::Done;
    return IsUnlockedProperty.Value() ? State::AdvancedClaimable : State::WaitsForPass;
}

// Takes conditions 100, 200 and 400 for the step before, this one and the next: the halves are 50
// and 100 long. A score of 175 is halfway through the upper half and gives (0.5 + 0) / 2 = 0.25;
// 250 gives (1 + 0.5) / 2 = 0.75; 300 fills the bar. Each half counts the same, however many
// points it spans.
float UIShopBountyClubItemViewModel::Fill() const {
    const auto condition = static_cast<float>(Template->Condition), reached = static_cast<float>(Score);
    const float upperHalf = (condition - static_cast<float>(PrevCondition)) * 0.5f;
    const float lowerHalf = (static_cast<float>(NextCondition) - condition) * 0.5f;
    // Half a way without length is behind whoever stands at its end.
    const auto share = [](float way, float length) {
        // Also keeps a zero length, as between two steps with equal conditions, out of the
        // division.
        return length > 0 ? std::clamp(way / length, 0.0f, 1.0f) : way >= 0 ? 1.0f : 0.0f;
    };
    const float upper = share(reached - (condition - upperHalf), upperHalf),
                lower = share(reached - condition, lowerHalf);
    // A lone step is first and last at once and takes the lower half. That has no length, so it is
    // full once the step is reached.
    return IsFirst ? lower : IsLast ? upper : (upper + lower) * 0.5f;
}

std::vector<Goods> UIShopBountyClubItemViewModel::Rewards() const {
    if (!Template->Reward) return {};
    return RewardRow::GoodsOf(std::vector{*Template->Reward});
}

std::vector<Goods> UIShopBountyClubItemViewModel::AdvancedRewards() const {
    return RewardRow::GoodsOf(Template->AdvancedRewards);
}

void UIShopBountyClubItemView::Describe(Description& d) {
    VELMOR_LINKS(d, textScore, objReach, objRewardsRoot, objRewardsAdvancedRoot, objDisableMask,
                 objProgThough, objProgFisrtHalf, objProgBottomHalf, imgThoughBar, imgUpwardsBar,
                 imgdownwardBar, btnReceive);
    d.Template("objRewardItem", objRewardItem).Template("objRewardAdvancedItem", objRewardAdvancedItem);
}

void UIShopBountyClubItemView::Bind() {
    SampleView::Bind();
    btnReceive->Clicked
        .Subscribe([this] {
            // The callback is set from outside and may be empty. The model is fetched at the tap,
            // so the page gets the step the row shows at that moment.
            if (OnItemClicked)
                OnItemClicked(std::static_pointer_cast<UIShopBountyClubItemViewModel>(ViewModelObject()));
        })
        .EndWith(Bindings());
    // These three properties redraw the row. Score, the neighbouring conditions and the end flags
    // are plain fields, so they must be set before the model is given to the view.
    RefreshOn(Model()->IsUnlockedProperty, Model()->IsReceiveProperty, Model()->IsReceiveAdvancedProperty);
}

void UIShopBountyClubItemView::Refresh() {
    using State = UIShopBountyClubItemViewModel::State;
    const UIShopBountyClubItemViewModel& node = *Model();
    const State state = node.GetState();
    // In both states the free gift is already taken and what the pass adds is still open, so the
    // button changes its text.
    const bool isDone = state == State::Done,
               isMore = state == State::WaitsForPass || state == State::AdvancedClaimable;
    LabelTextX::SetNumber(textScore, node.Template->Condition);
    objReach->SetActive(node.IsReach());
    btnReceive->SetText(LanguageManager::GetText(isMore ? "BUTTON_GET_ADVANCED" : "BUTTON_GET"));
    btnReceive->SetInteractable(state != State::Unreached, "UI_WHY_NOT_YET");
    btnReceive->Object()->SetActive(!isDone);
    objDisableMask->SetActive(isDone);
    m_rewards.Fill(objRewardItem.Get(), objRewardsRoot.Get(), node.Rewards(),
                   [&node](UIListGoodsView& cell, const Goods& one) {
                       cell.Bind(one);
                       cell.SetPick(node.IsReceiveProperty.Value());
                   });
    m_advanced.Fill(objRewardAdvancedItem.Get(), objRewardsAdvancedRoot.Get(), node.AdvancedRewards(),
                    [&](UIListGoodsView& cell, const Goods& one) {
                        cell.Bind(one);
                        cell.SetMask(!node.IsUnlockedProperty.Value());
                        cell.SetPick(node.IsReceiveAdvancedProperty.Value());
                        // The effect doesn't ask for the pass: a reached step shows it under the
                        // mask too, until the gift is taken.
                        cell.SetEffectEnable(node.IsReach() && !node.IsReceiveAdvancedProperty.Value());
                    });
    SetBar();
}

void UIShopBountyClubItemView::SetBar() const {
    const UIShopBountyClubItemViewModel& node = *Model();
    objProgThough->SetActive(!node.IsFirst && !node.IsLast);
    objProgFisrtHalf->SetActive(node.IsLast);
    objProgBottomHalf->SetActive(node.IsFirst);
    // Every bar gets the same value, as Fill already picks the half that fits the step; the lines
    // above decide which bars are seen.
    for (const auto& bar : {imgThoughBar, imgUpwardsBar, imgdownwardBar})
        bar->SetFill(node.Fill());
}

// --- The club

void UIShopBountyClubHeroComponent::Describe(Description& d) {
    UIShopComponentBase::Describe(d);
    VELMOR_LINKS(d, timerReset, taskRoot, objLocked, objUnlock, viewPurchase, srContent, textPoint, textLevel,
                 btnAccelerate);
    d.Template("itemTask", itemTask);
    VELMOR_HANDLERS(d, OnAccelerateClicked, OnQuestClicked);
}

void UIShopBountyClubHeroComponent::ShowView() {
    btnHelp->Object()->SetActive(true);
    // Hidden until TakeData knows the score and the time left.
    btnAccelerate->Object()->SetActive(false);
    timerReset->Object()->Parent()->SetActive(false);
    LabelTextX::SetTextKey(textLevel, "UI_BOUNTY_CLUB_LABEL_BOUNTY_LEVEL", 0);
    const auto* const chapter = ConfigManager::Instance().GetActivityChapter(activityChapterId);
    if (!chapter) DebugLogger("UIShopView").WarningFormat("There is no event {0}.", activityChapterId);
    for (const ShopItem& item : Shop()->ShopCollection) {
        // Without the chapter no item matches, so the page goes on without an offer.
        if (!chapter || item->Id != chapter->ShopId) continue;
        DebugLogger("UIShopView").LogFormat("shopViewModel.id {0}", item->Id);
        ShowOffer(*viewPurchase, item);
        // The shop's own knowledge serves until the server's reply overwrites it in TakeData.
        isPurchased = item->IsAlreadyBuyProperty.Value();
        NetNotifyManager::Instance()
            ->OnCharge
            .Subscribe([this, payId = item->PayId](const std::string& charged, bool) {
                if (charged != payId) return;
                isPurchased = true;
                ShowPass();
            })
            .EndWith(Bindings());
        // One offer belongs to the page, and stopping here also keeps it to one charge
        // subscription.
        break;
    }
    ShowPass();
    GetPackageData();
    NetManager::Instance()
        ->OnRecvReconnectMessage.Subscribe([this] { GetPackageData(); })
        .EndWith(Bindings());
}

// Call it after isPurchased changes and after m_nodes is rebuilt: new steps start without the
// flag, and setting it is what redraws their rows.
void UIShopBountyClubHeroComponent::ShowPass() {
    objLocked->SetActive(!isPurchased);
    objUnlock->SetActive(isPurchased);
    for (const Node& node : m_nodes)
        node->IsUnlockedProperty.Set(isPurchased);
}

// Every type but MysteryTour counts as the hero club.
C2SBountyClubInfoReq::ClubType UIShopBountyClubHeroComponent::Club() const {
    return Type == UIShopSubTypeEnum::MysteryTour ? Network::ClubType::Stone : Network::ClubType::Hero;
}

void UIShopBountyClubHeroComponent::GetPackageData() {
    if (!Model()) return;  // the connection came back while the shop closed
    Look(*Model(), Network::BountyClubInfo(Club()),
         [self = Ref<UIShopBountyClubHeroComponent>(this)](const Info& info) {
             if (self) self->TakeData(info);
         });
}

void UIShopBountyClubHeroComponent::TakeData(const Info& info) {
    // Read before the steps are cleared below. It stays true for the next reply if this one brings
    // an empty ladder.
    const bool isFirst = m_nodes.empty();
    resetTime = info.ResetTime;
    level = info.Level;
    score = info.Score;
    isPurchased = info.IsOpenAdvanced;
    // A new season sells its own pass, which the shop may not know yet.
    if (const ShopItem pass = viewPurchase->Item(); pass && pass->IsAlreadyBuyProperty.Value() != isPurchased)
        GameKernel::Container().Resolve<UIShopController>()->RequestData();
    LabelTextX::SetTextKey(textLevel, "UI_BOUNTY_CLUB_LABEL_BOUNTY_LEVEL", level);
    LabelTextX::SetNumber(textPoint, score);

    // The ladder depends on the level, so the level from the reply has to be stored first.
    const auto ladder =
        ConfigManager::Instance().FindBountyClubTemplateByActivityChapterId(activityChapterId, level);
    m_nodes.clear();
    for (size_t i = 0; i < ladder.size(); ++i) {
        const Node& node = m_nodes.emplace_back(std::make_shared<UIShopBountyClubItemViewModel>(*ladder[i]));
        node->Score = score;
        node->IsFirst = i == 0;
        node->IsLast = i + 1 == ladder.size();
        // At the ends the step's own condition stands in for the missing neighbour; i - 1 at index
        // 0 would wrap round, as size_t has no negative values.
        node->PrevCondition = ladder[node->IsFirst ? i : i - 1]->Condition;
        node->NextCondition = ladder[node->IsLast ? i : i + 1]->Condition;
        const auto known =
            std::ranges::find(info.Items, ladder[i]->Id, &S2CBountyClubInfoAck::BountyClubTaskItem::Id);
        // A step the server doesn't list keeps both flags at their default.
        if (known == info.Items.end()) continue;
        node->IsReceiveProperty.Set(known->Picked);
        node->IsReceiveAdvancedProperty.Set(known->AdvancedPicked);
    }
    // Takes the last step's condition as the highest. With no ladder it is 0, so a score of 0 or
    // more offers no speed-up.
    maxScore = ladder.empty() ? 0 : ladder.back()->Condition;
    // Has to follow the loop, since it passes the pass on to the new steps.
    ShowPass();
    SetCountDown();
    m_rows.Fill(itemTask.Get(), taskRoot.Get(), m_nodes,
                [this](UIShopBountyClubItemView& view, const Node& node) {
                    view.OnItemClicked = [this](const Node& tapped) { OnTaskItemClicked(tapped); };
                    view.SetViewModelObject(node);
                });
    // Later replies, such as the one after a claim, leave the scroll position alone and skip the
    // entrance effect.
    if (!isFirst) return;
    AppearOneAfterAnother(m_rows.Views());
    srContent->SetVerticalPosition(1);
}

// Missing points can be bought in the season's last two days.
void UIShopBountyClubHeroComponent::SetCountDown() {
    constexpr int64_t LAST_DAYS = 2 * TimerUtil::DAY_MS;
    constexpr float MOMENT = 2;  // s, after the server's own
    CountDown(*timerReset, resetTime, [this] {
        timerReset->SetText(LanguageManager::GetText("UI_MSG_ACTIVITY_END"));
        // One that stays in the past doesn't ask for ever.
        if (std::exchange(m_reloadedFor, resetTime) == resetTime) return;
        After(this, MOMENT, [this] { GetPackageData(); }).EndWith(Bindings());
    });
    const auto offerSpeedUp = [this](TimeSpan left) {
        // Both conditions must hold. At 800 of 1000 points the button is hidden with 49 hours left
        // and shown with 47; at 1000 points it stays hidden. Score and maxScore are read at each
        // call, not copied.
        btnAccelerate->Object()->SetActive(left.MsDown() < LAST_DAYS && score < maxScore);
    };
    // Sets the button at once instead of waiting for the timer's next text.
    offerSpeedUp(timerReset->GetRestTime());
    // The formatter in place is copied into write before the assignment replaces it, so it still
    // makes the text while the button is checked along with it.
    timerReset->OnGetDateString = [offerSpeedUp, write = timerReset->OnGetDateString](TimeSpan left) {
        offerSpeedUp(left);
        return write(left);
    };
}

// --- Taps

void UIShopBountyClubHeroComponent::OnItemClicked(const ShopItem& item) {
    // The item carries the page's state into the purchase, so it is written at the tap and before
    // the base class takes over.
    item->ActivityId = activityChapterId;
    item->ActivityVar0 = level;
    item->ActivityVar1 = score;
    item->SeasonEnd = resetTime;
    UIShopComponentBase::OnItemClicked(item);
}

void UIShopBountyClubHeroComponent::OnTaskItemClicked(const Node& node) {
    // With the free gift taken and no pass, a tap leads to the offer. Other states go to the
    // server, and without an offer the tap does nothing.
    if (node->GetState() != UIShopBountyClubItemViewModel::State::WaitsForPass) return GetReward(node);
    if (const ShopItem pass = viewPurchase->Item()) OnItemClicked(pass);
}

void UIShopBountyClubHeroComponent::GetReward(const Node& node) {
    constexpr ReplyTip TIPS[] = {{2, "UI_MSG_NO_COMPLETE"}, {3, "UI_MSG_ALREADY_PICKED"}};
    // The first handler holds the step itself, so it still works if a new reply has replaced
    // m_nodes meanwhile. The second needs the page and tests for it.
    Ask(
        Network::BountyClubPick(node->Template->Id), TIPS,
        [node](const S2CBountyClubPickAck& reply) {
            UIScreenController::ShowPopupBonus(Item::CreateAll(reply.Changes));
            node->IsReceiveProperty.Set(true);
            // One claim covers both gifts for a pass holder; without the pass the step moves on to
            // WaitsForPass.
            if (node->IsUnlockedProperty.Value()) node->IsReceiveAdvancedProperty.Set(true);
        },
        [self = Ref<UIShopBountyClubHeroComponent>(this)](const S2CBountyClubPickAck&) {
            if (self) self->GetPackageData();
        });
}

void UIShopBountyClubHeroComponent::ShowHelp() {
    Shop()->HelpCmd.Execute(Type == UIShopSubTypeEnum::MysteryTour ? 1 : 0);
}

void UIShopBountyClubHeroComponent::OnAccelerateClicked() {
    AskPopup<UIPopupAccelerateRewardsViewModel>([this](UIPopupAccelerateRewardsViewModel& popup) {
        popup.ActivityChapterId = activityChapterId;
        popup.Type = Club();
        // Positive whenever the button is shown, as that requires a score below maxScore.
        popup.NeedMileage = maxScore - score;
        popup.SeasonEnd = resetTime;
        // The subscription ends with the popup, while the page may go earlier, hence the Ref. A
        // value of 0 or less asks for nothing.
        popup.AccelerateScoreProperty
            .Subscribe([self = Ref<UIShopBountyClubHeroComponent>(this)](int reached) {
                if (self && reached > 0) self->GetPackageData();
            })
            .EndWith(popup.Bindings());
    });
}

void UIShopBountyClubHeroComponent::OnQuestClicked() {
    OpenScreen("UITask");
}

}  // namespace VelmorGames
