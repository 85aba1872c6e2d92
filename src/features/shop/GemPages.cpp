/*
 * Shows the gem page with the progress towards the next VIP level, and the page of month cards
 * with their daily chest. The VIP part is worked out anew from level and points in Bind and
 * whenever the points item changes. On the card page the component gives each card a callback; a
 * tap on the chest is checked against the days left and the last pick, and then goes through that
 * callback to the server. The reply's pick time is handed to UIShopController and the gains are
 * shown in a popup.
 */
#include "features/shop/GemPages.h"

#include <algorithm>

#include "config/ConfigManager.h"
#include "config/Kinds.h"
#include "features/shop/UIPopupVip.h"
#include "framework/kernel/GameKernel.h"
#include "framework/services/TimerUtil.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"
#include "platform/ui/LocalImage.h"
#include "platform/ui/Slider.h"
#include "session/model/DailyRefresh.h"
#include "session/model/Me.h"
#include "session/requests/ShopRequests.h"
#include "ui/core/Links.h"
#include "ui/core/Screens.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"

namespace VelmorGames {

// --- Gems

void UIShopGemComponent::Describe(Description& d) {
    UIShopComponentBase::Describe(d);
    VELMOR_LINKS(d, shopRoot, txtVipLevel, txtVipDesc, txtProgress, vipSlider);
    d.Template("itemProduct", itemProduct);
    VELMOR_HANDLERS(d, OnVipClick);
}

void UIShopGemComponent::Bind() {
    UIShopComponentBase::Bind();
    Me::Instance()
        ->OnItemChanged
        .Subscribe([this](const std::shared_ptr<PackItem>& item, int32_t) {
            // The event covers other items too, so anything but VIP points is passed over.
            if (item->Id == GameDefines::VIP_POINT_ITEM_ID) SetVip();
        })
        .EndWith(Bindings());
    // The subscription tells of later changes only; the first values have to be set here.
    SetVip();
}

void UIShopGemComponent::SetVip() {
    const ConfigManager& config = ConfigManager::Instance();
    const int level = Me::Instance()->PlayerInfo->VIPLevel;
    const auto points = static_cast<int>(Me::Instance()->GetItemCount(GameDefines::VIP_POINT_ITEM_ID));
    const auto* const now = config.FindVIPLevelTemplate(level);
    const auto* const next = config.FindVIPLevelTemplate(level + 1);
    // Below the top level the goal is what the next level asks for. At the top there is no next
    // row and the current one serves, so the text still has a goal; with neither row it is 0.
    const int goal = next ? next->VIPPoint : now ? now->VIPPoint : 0;
    LabelTextX::SetNumber(txtVipLevel, level);
    LabelTextX::SetTextValue(txtProgress, "{0}/{1}", points, goal);
    // 150 points of 200 fill the bar to 0.75; the casts keep the integer division from making that
    // 0. At the top level or with a goal of 0 the bar is full and nothing is divided.
    vipSlider->SetValue(next && goal > 0 ? static_cast<float>(points) / static_cast<float>(goal) : 1);
    // Cleared first, so that at the top level no text from the level before remains. Otherwise it
    // names the rest, with 150 of 200 points that is 50.
    LabelTextX::SetTextValue(txtVipDesc, "");
    if (next)
        LabelTextX::SetTextKey(txtVipDesc, "UI_VIP_LEVEL_TITLE_WELL",
                               Format("<color=#FAC037>{0}</color>", goal - points), next->Level);
}

void UIShopGemComponent::ShowList(bool isItemByItem) {
    ShowOffers(m_heaps, itemProduct.Get(), shopRoot.Get(), Shop()->ShopCollection.Items(), isItemByItem);
}

void UIShopGemComponent::OnVipClick() {
    AskPopup<UIPopupVipViewModel>();
}

// --- A month card

void UIShopMonthCardItemView::Describe(Description& d) {
    UIShopItemView::Describe(d);
    VELMOR_LINKS(d, objRewardsDailyRoot, imgDeluxeBg, animNotice, textMonthCardDays);
    d.Template("objRewardDailyItem", objRewardDailyItem).Field("sptTreasureBox", sptTreasureBox);
    VELMOR_HANDLERS(d, OnGetRewardClick);
}

void UIShopMonthCardItemView::Bind() {
    UIShopItemView::Bind();
    // The days left and the last pick decide the chest, the notice and the day text, so a change
    // of either asks for a refresh.
    RefreshOn(Model()->MonthCardDaysProperty, Model()->MonthCardPickDailyRewardTimeProperty);
}

bool UIShopMonthCardItemView::CanPickMonthCardDailyReward(int64_t lastPickTime) {
    // The next refresh less one day is the latest one that has passed. If it fell on 05:00 today,
    // a pick at 04:50 allows another now, while one at 05:10 or at exactly 05:00 has to wait for
    // tomorrow's.
    return lastPickTime < NextDailyRefresh() - TimerUtil::DAY_MS;
}

void UIShopMonthCardItemView::DifferentialTreatment() {
    UIShopItemView::DifferentialTreatment();
    const UIShopItemViewModel& item = *Model();
    const bool isNormal = IsNormalMonthCard(item.Id);
    const int days = item.MonthCardDaysProperty.Value();
    // Opened means picked since the last refresh, whatever the days left. That is why the notice
    // below also asks for days: a card that has run out shows a closed chest without it.
    const bool isOpened = !CanPickMonthCardDailyReward(item.MonthCardPickDailyRewardTimeProperty.Value());
    SetShown(objSubIcon, true);
    imgDeluxeBg->SetActive(!isNormal);
    animNotice->SetActive(days > 0 && !isOpened);
    // Gives 0 and 1 for the normal card closed and open, 2 and 3 for the deluxe card. If the list
    // is too short for the index, the picture stays as it is.
    const size_t box = (isNormal ? 0u : 2u) + (isOpened ? 1u : 0u);
    if (box < sptTreasureBox.size()) objSubIcon->Get<platform::Image>()->Show(sptTreasureBox[box]);
    if (labelLocalImage)
        labelLocalImage->SetKey(isNormal ? "IMAGE_SHOP_TITLE_MONTHLY_CARD_NORMAL"
                                         : "IMAGE_SHOP_TITLE_MONTHLY_CARD_DELUXE");
    SetShown(labelLocalImage, true);
    if (days > 0) {
        LabelTextX::SetTextKey(textMonthCardDays, "UI_TEXT_MONTH_CARD_DAY", days);
    } else {
        LabelTextX::SetTextKey(textMonthCardDays, "UI_SHOP_LABEL_MONTHLY_CARD_DEACTIVE");
    }
}

void UIShopMonthCardItemView::BindRewards(int present) {
    UIShopItemView::BindRewards(present);
    // A copy, since the list is cut below and the model must keep its full BonusItems.
    std::vector<Goods> daily = Model()->BonusItems;
    // The minimum lets resize only shorten: with 5 goods and room for 3, 3 stay, and with 2 no
    // empty ones are added.
    daily.resize(std::min(daily.size(), static_cast<size_t>(showRewardsNum)));
    ShowRewards(m_daily, objRewardDailyItem.Get(), objRewardsDailyRoot.Get(), daily);
}

void UIShopMonthCardItemView::OnGetRewardClick() {
    const ShopItem item = Item();
    // The days come first, because the pick time says nothing about whether the card still runs; a
    // card that has ended gets its own message.
    if (item->MonthCardDaysProperty.Value() < 1)
        return ShowPrompt("UI_MSG_MONTHLY_CARD_DEACTIVE_DAILY_REWARDS", item->Name());
    if (!CanPickMonthCardDailyReward(item->MonthCardPickDailyRewardTimeProperty.Value()))
        return ShowPrompt("UI_MSG_MONTHLY_CARD_DAILY_REWARDS_PICKED", item->Name());
    // The callback is set from outside, and calling an empty std::function would throw.
    if (OnItemRewardClicked) OnItemRewardClicked(item);
}

// --- Month cards

void UIShopMonthlyCardComponent::Describe(Description& d) {
    UIShopComponentBase::Describe(d);
    VELMOR_LINKS(d, cardRoot);
    d.Template("itemCard", itemCard);
}

void UIShopMonthlyCardComponent::ShowList(bool isItemByItem) {
    // Both ways of filling below use this function, so a card has its callback however the list
    // appears.
    const auto show = [this](UIShopMonthCardItemView& card, const ShopItem& item) {
        card.OnItemRewardClicked = OnItemRewardClicked;
        ShowOffer(card, item);
    };
    const std::vector<ShopItem>& cards = Shop()->ShopCollection.Items();
    isItemByItem ? m_cards.FillOneByOne(itemCard.Get(), cardRoot.Get(), cards, show)
                 : m_cards.Fill(itemCard.Get(), cardRoot.Get(), cards, show);
}

void UIShopMonthlyCardComponent::OnItemRewardClicked(const ShopItem& item) {
    constexpr ReplyTip TIPS[] = {{2, "UI_MSG_ALREADY_PICKED"},
                                 {3, "UI_MSG_MONTHLY_CARD_DAILY_REWARDS_NOT_TIME"},
                                 {4, "UI_MSG_MONTHLY_CARD_DAILY_REWARDS_NOT_HAVE"}};
    // The handlers hold the controller and the item's id instead of the page, so a reply can still
    // be handled when the page is gone.
    const auto shop = GameKernel::Container().Resolve<UIShopController>();
    Ask(
        Network::ShopMonthCardPick(item->Id), TIPS,
        [shop, id = item->Id](const Protocol::S2CMonthCardPickAck& reply) {
            // This time is what CanPickMonthCardDailyReward compares with the last refresh.
            shop->SetMonthCardInfo(id, TimerUtil::CurDateTimeUnix(), -1);
            std::vector<Protocol::ItemChangeProto> gains = reply.Changes;
            // Changes of zero or less are no gains: of +50 and -1 the popup shows just the 50. The
            // list is copied first because the reply is const.
            std::erase_if(gains, [](const auto& change) { return change.Count <= 0; });
            UIScreenController::ShowPopupBonus(Item::CreateAll(gains));
        },
        [shop](const auto&) { shop->RequestData(); });
}

}  // namespace VelmorGames
