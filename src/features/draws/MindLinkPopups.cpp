/*
 * Fills three mind link popups: the offer of more seats, the offer to skip a cool-down, and the
 * picture of a hero before and after he leaves his seat. Each Bind reads its model and writes the
 * labels, so the model's prices, times and card must be set before it runs. The two popups with a
 * price also leave resourcesNotEnough behind, which the inherited Sure reads to prompt instead of
 * answering Yes. An absent price stays an empty optional up to the labels, where it becomes a dash
 * and never counts as affordable.
 */
#include "features/draws/MindLinkPopups.h"

#include "framework/services/TimerUtil.h"
#include "platform/ui/Button.h"
#include "platform/ui/RecyclingList.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"
#include "ui/widgets/UICardItemView.h"
#include "ui/widgets/UIUpdateTimerUTC.h"

namespace VelmorGames {
namespace {

constexpr const char* NO_PRICE = "–";
constexpr const char* TOO_LITTLE = "<color=#FE5F60>{0}</color>";

// Red below the price, where there is one.
std::string OwnedText(int owned, const std::optional<int>& price) {
    return price && owned < *price ? Format(TOO_LITTLE, owned) : std::to_string(owned);
}
std::string PriceText(const std::optional<int>& price) {
    return price ? std::to_string(*price) : NO_PRICE;
}

}  // namespace

// --- More seats

void UIPopupMindLinkUnlockViewModel::SetPurchases(const MindLinkRules::Purchases& purchases) {
    // These are numbers of the next purchase, not of seats already bought, so PriceOf can use them
    // as template keys without adding one.
    MindCrystalCount = purchases.m_mindCrystal;
    DiamondCount = purchases.m_diamond;
}
// One seat is priced from the template row of its purchase number, several seats by the total
// already put into the model. A total of 0 means that the currency has no price, whereas a 0 in a
// row is a real price of nothing.
std::optional<int> UIPopupMindLinkUnlockViewModel::PriceOf(int purchase,
                                                           int Template::MindlinkTemplate::* column,
                                                           int ofMany) const {
    if (UnlockNum > 1) return ofMany > 0 ? std::optional(ofMany) : std::nullopt;
    const auto* const row = ConfigManager::Instance().FindMindLinkTemplate(purchase);
    return row ? std::optional(row->*column) : std::nullopt;
}
std::optional<int> UIPopupMindLinkUnlockViewModel::MindCrystalPrice() const {
    return PriceOf(MindCrystalCount, &Template::MindlinkTemplate::MindCrystal, MindCrystal);
}
std::optional<int> UIPopupMindLinkUnlockViewModel::DiamondPrice() const {
    return PriceOf(DiamondCount, &Template::MindlinkTemplate::Diamond, Diamond);
}

void UIPopupMindLinkUnlockView::Bind() {
    UIPopupViewBase::Bind();
    const int mindCrystals = Me::Instance()->PlayerInfo->MindCrystal(),
              diamonds = Me::Instance()->PlayerInfo->Crystal();
    const std::optional<int> price = Model()->MindCrystalPrice(), diamondPrice = Model()->DiamondPrice();
    // A missing price makes both of these false, however much the player owns.
    const bool isEnough = price && mindCrystals >= *price,
               areDiamondsEnough = diamondPrice && diamonds >= *diamondPrice;
    // Either currency alone is enough for Sure to go through.
    resourcesNotEnough = !isEnough && !areDiamondsEnough;
    if (isEnough) {
        LabelTextX::SetTextKey(textCost, "UI_SPIRITUALLINK_LABEL_UNLOCK_COST", *price, Model()->UnlockNum);
    } else {
        LabelTextX::SetTextKey(textCost, "UI_SPIRITUALLINK_LABEL_UNLOCK_COST_LACK", PriceText(price),
                               PriceText(diamondPrice), Model()->UnlockNum);
    }
    LabelTextX::SetTextKey(textHave, "UI_SPIRITUALLINK_LABEL_HAVE_RESOURCES", OwnedText(mindCrystals, price),
                           OwnedText(diamonds, diamondPrice));
    // True also when neither currency suffices, but then Sure stops before a Yes goes out. With 40
    // mind crystals against 50 and 200 diamonds against 100, diamonds pay and Sure answers Yes.
    Model()->UseDiamondCountProperty.SetAndNotify(!isEnough);
}

// --- The rest of a cool-down

void UIPopupMindLinkRefreshCoolDownView::Bind() {
    UIPopupViewBase::Bind();
    const int owned = Me::Instance()->PlayerInfo->Crystal();
    // Reckoned once per Bind, so an hour that ends while the popup is open doesn't lower the price
    // shown. With less than an hour left it is 0, and a player without diamonds can still say Yes.
    const int price = MindLinkRules::CoolDownPrice(Model()->CoolDownTime, TimerUtil::CurDateTimeUnix());
    resourcesNotEnough = owned < price;
    LabelTextX::SetTextKey(textCost, "UI_SPIRITUALLINK_LABEL_SLOT_COOLDOWN_REFRESH", price);
    LabelTextX::SetTextKey(textHave, "UI_SPIRITUALLINK_LABEL_HAVE_DIAMOND", OwnedText(owned, price));
}

// --- Out of the seat

void UIPopupMindLinkOutHeroView::Describe(Description& d) {
    VELMOR_LINKS(d, objBefore, objAfter, timerCooldown);
    d.Template("objHero", objHero);
    VELMOR_HANDLERS(d, Sure, Cancel);
}
void UIPopupMindLinkOutHeroView::Bind() {
    UIPopupViewBase::Bind();
    SetCardData(objBefore, false);
    SetCardData(objAfter, true);
    const auto& settings = ConfigManager::Global()->Mindlink;
    // Cooldown is counted in hours, hence the first place. SetCountDown has to come after this, or
    // the fixed text would be written over the running time.
    timerCooldown->SetText(TimerUtil::FormatHMS(settings ? settings->Cooldown : 0, 0, 0));
}
void UIPopupMindLinkOutHeroView::SetCardData(SceneObject* place, bool isAfter) {
    // Without a card both places stay empty.
    if (!Model()->SelectCard) return;
    SceneObject* const tile = Clone(objHero.Get(), place);
    tile->SetActive(true);
    UICardItemView* const hero = tile->FirstInChildren<UICardItemView>(true);
    if (!hero) return;
    for (platform::Button* const button : tile->InChildren<platform::Button>(true))
        button->SetInteractable(false);
    // The level is changed on a preview, so that the picture of the time after doesn't alter
    // SelectCard itself.
    const std::shared_ptr<Card> copy = Card::CreatePreview(*Model()->SelectCard, 0);
    if (isAfter) copy->SetMindLinkLevel(-1);
    hero->SetBaseData(copy, true);
}
void UIPopupMindLinkOutHeroView::SetCountDown() {
    SetTime(*timerCooldown, Model()->CooldownTime);
}
void UIPopupMindLinkOutHeroView::SetTime(UIUpdateTimerUTC& timer, int64_t time) {
    // The running count is stopped before its end changes, and starts again only with the new one.
    timer.EndUpdate();
    timer.SetEndTimeFromUTC(time);
    timer.BeginUpdate();
    timer.Object()->SetActive(true);
}

void UIMindLinkSelectListView::Describe(Description& d) {
    VELMOR_LINKS(d, textTitle, loopScrollRect);
    VELMOR_HANDLERS(d, Sure, Cancel, Close);
}

}  // namespace VelmorGames
