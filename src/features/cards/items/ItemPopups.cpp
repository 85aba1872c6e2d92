/*
 * Holds three popups: one to look at an item and choose how many to open, one that lists goods
 * with a message, and one to choose how many tickets to buy. They change nothing in the bag
 * themselves: they leave a number in their model or just give a result, and the asker acts on it.
 * In the first, each change of the choice goes through Choose and redraws label, slider and
 * buttons together; in the last, the buttons change the count and mark the view stale, and Refresh
 * redraws it.
 */
#include "features/cards/items/ItemPopups.h"

#include <algorithm>

#include "config/Kinds.h"
#include "platform/ui/Image.h"
#include "platform/ui/Slider.h"
#include "ui/core/Links.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"

namespace VelmorGames {
namespace {

constexpr int TEXT_YOU_GET = 101000050, TEXT_HOW_MANY = 101000051;

// Some have a sign of their own in place of the item's picture.
constexpr struct {
    int m_item;
    const char* m_sprite;
} SIGNS[] = {
    {GameDefines::MAGIC_CRYSTAL_ITEM_ID, "icon_jingshi"},
    {GameDefines::HERO_EXP_ITEM_ID, "icon_jingyan_hero"},
    {GameDefines::GOOD_ITEM_ID, "icon_jingbi"},
};
// The table of signs comes first, then the picture from the item's template. An id found in
// neither leaves the image as it is.
void ShowSign(platform::Image* image, int itemId) {
    const auto* const sign = std::ranges::find(SIGNS, itemId, [](const auto& row) { return row.m_item; });
    if (sign != std::end(SIGNS)) return ShowSprite(image, ATLAS_NAME_COMMON, sign->m_sprite);
    if (const auto* const item = ConfigManager::Instance().FindItemTemplate(itemId))
        ShowTexture(image, item->ItemIcon);
}

}  // namespace

// --- A thing of the bag

void UIPopupItemInfosView::MaterialItem::Describe(Description& d) {
    VELMOR_LINKS(d, root, icon, textCount);
}

void UIPopupItemInfosView::Describe(Description& d) {
    VELMOR_LINKS(d, objSimpleMode, objCombinationMode, trsSimpleItemRoot, trsCombinationItemRoot, objMaterial,
                 textSimpleItemName, textSimpleDesc, textCombinationItemName, textCombinationDesc,
                 textCurUseCount, textUseOrSummon, sldNumber, btnSub, btnAdd, btnUse);
    VELMOR_HANDLERS(d, AddCount, SubCount, Use, Close);
    d.Template("objItem", objItem).Field("materialItems", materialItems);
}

// To be opened, an item needs a positive local id and an effect whose type lies between Gives and
// NeedsPieces, both included. All else gets the simple view.
UIPopupItemInfosView::ItemInfoType UIPopupItemInfosView::InfoTypeOf(const PackItem& item) {
    const auto* const effect = item.ItemEffect();
    const bool canBeUsed = item.LocalId > 0 && effect && effect->Type >= ItemEffectType::Gives &&
                           effect->Type <= ItemEffectType::NeedsPieces;
    return canBeUsed ? ItemInfoType::kCombination : ItemInfoType::kSimple;
}

void UIPopupItemInfosView::Bind() {
    UIPopupViewBase::Bind();
    const std::shared_ptr<PackItem>& item = Model()->ModePackItem;
    const bool isSimple = InfoTypeOf(*item) == ItemInfoType::kSimple;
    objSimpleMode->SetActive(isSimple);
    objCombinationMode->SetActive(!isSimple);
    SceneObject* const root = isSimple ? trsSimpleItemRoot : trsCombinationItemRoot;
    root->SetActive(true);
    m_tile.Fill(objItem.Get(), root, std::vector{item},
                [](ItemView& tile, const auto& shown) { tile.SetData(shown, [](ItemView&) {}); });
    if (const auto* const record = item->Template()) {
        LabelTextX::SetLanguageText(isSimple ? textSimpleItemName : textCombinationItemName,
                                    record->NameText);
        LabelTextX::SetLanguageText(isSimple ? textSimpleDesc : textCombinationDesc, record->DescriptionText);
    }
    // The simple view ends here and m_choice stays empty, which is why Use tests it before
    // reading.
    if (isSimple) return;
    m_choice.emplace(*item);
    sldNumber->Changed
        .Subscribe([this](float share) { Choose([=](UseChoice& choice) { choice.SetShare(share); }); })
        .EndWith(Bindings());
    // Materials come first: they set the amounts to 0, and ShowChoice then writes the real ones
    // over them.
    ShowMaterials();
    ShowChoice();
}

// Only effects up to GivesIdleTime have amounts to show; for later types the block is hidden and
// the loop doesn't run. The first effect decides for the whole item, so there must be at least
// one.
void UIPopupItemInfosView::ShowMaterials() {
    const auto& effects = Model()->ModePackItem->Template()->ItemEffects;
    const bool areGiven = effects.front().Type <= ItemEffectType::GivesIdleTime;
    objMaterial->SetActive(areGiven);
    LabelTextX::SetLanguageText(textUseOrSummon, areGiven ? TEXT_YOU_GET : TEXT_HOW_MANY);
    for (size_t i = 0; areGiven && i < materialItems.size(); ++i) {
        // Places beyond the effects are hidden: with 4 places and 2 effects the last two go.
        materialItems[i].root->SetActive(i < effects.size());
        if (i >= effects.size()) continue;
        LabelTextX::SetNumber(materialItems[i].textCount, 0);
        ShowSign(materialItems[i].icon, effects[i].Param1);
    }
}

void UIPopupItemInfosView::ShowChoice() {
    const Template::ItemTemplate& record = *Model()->ModePackItem->Template();
    // The template may have more effects than the popup has places, or fewer, so the shorter of
    // the two sets the bound.
    for (size_t i = 0; i < std::min(materialItems.size(), record.ItemEffects.size()); ++i) {
        const int64_t amount = AmountGiven(record, i, m_choice->Chosen(), *Me::Instance());
        // A negative amount isn't written, and the label keeps what it had.
        if (amount >= 0) LabelTextX::SetShortNumber(materialItems[i].textCount, amount);
    }
    LabelTextX::SetTextValue(textCurUseCount, m_choice->Text());
    // Set silently, because the slider's Changed leads to Choose, which ends in this method again.
    sldNumber->SetSilently(m_choice->Share());
    btnSub->SetInteractable(m_choice->CanUse());
    btnAdd->SetInteractable(m_choice->CanAdd());
    // The button also gets the reason why the choice can't be used.
    btnUse->SetInteractable(m_choice->CanUse(), m_choice->WhyNot());
}

void UIPopupItemInfosView::Use() {
    if (!m_choice || !m_choice->CanUse()) return;
    // The number is stored before the result is set, so whoever gets the OK finds it in the model.
    Model()->UseCount = m_choice->Chosen();
    SetResult(DialogResult::OK);
}

// --- What comes back

void UIPopupItemsInfoView::Describe(Description& d) {
    VELMOR_LINKS(d, textTitle, textMessage, itemRoot);
    VELMOR_HANDLERS(d, OnConfirmClick);
    d.Template("objItem", objItem);
}

void UIPopupItemsInfoView::Bind() {
    UIPopupViewBase::Bind();
    LabelTextX::SetTextKey(textTitle, Model()->Title);
    LabelTextX::SetTextKey(textMessage, Model()->Message);
    m_items.Fill(objItem.Get(), itemRoot.Get(), Model()->Items,
                 [](UIListGoodsView& cell, const Goods& goods) { cell.Bind(goods); });
}

// --- Tickets

std::shared_ptr<PackItem> UIPopupItemBuyViewModel::Item() const {
    // When the bag has none, a new PackItem with the same id takes its place, so the popup has
    // something to draw and the result isn't null.
    const std::shared_ptr<PackItem> owned = Me::Instance()->GetItem(ItemId);
    return owned ? owned : std::make_shared<PackItem>(ItemId, 0, -1);
}
int64_t UIPopupItemBuyViewModel::Price() const {
    const auto& challenge = ConfigManager::Global()->PvpChallenge;
    // The cast comes before the product, so it is reckoned in 64 bits: 50 for one and 3 tickets
    // make 150. Without the arena's settings the price is 0.
    return challenge ? int64_t(challenge->Buy) * CostNum : 0;
}

void UIPopupItemBuyView::Describe(Description& d) {
    VELMOR_LINKS(d, textTitle, textBuyNum, textHaveNum, objItem, btnSub);
    VELMOR_HANDLERS(d, OnMinusClick, OnPlusClick, OnPurchaseClick, OnCancelClick);
}

void UIPopupItemBuyView::Bind() {
    UIPopupViewBase::Bind();
    LabelTextX::SetTextKey(textTitle, "UI_PVP_NORMAL_TITLE_BUY_TICKET");
    objItem->SetData(Model()->Item());
    objItem->SetNumberVisible(false);
    // The count and the price are left to Refresh, which also runs after each plus or minus.
    MarkStale();
}

void UIPopupItemBuyView::Refresh() {
    const UIPopupItemBuyViewModel& model = *Model();
    const std::string price = LabelTextX::CostText(LabelTextX::HaveResourceCount(model.CostType),
                                                   static_cast<double>(model.Price()));
    LabelTextX::SetNumber(textBuyNum, model.CostNum);
    // One ticket is the least, so minus is off at 1; OnMinusClick holds the same bound by itself.
    btnSub->SetInteractable(model.CostNum > 1);
    LabelTextX::SetTextKey(textHaveNum, "TEXT_NEED_TO_SPEND",
                           Format("<sprite={0}> {1}", GetSpriteAssetIndex(), price));
}

// These numbers go into the sprite tag of the price text, so they have to match the order of the
// signs in the text's sprite asset. A currency without a case gets 0.
int UIPopupItemBuyView::GetSpriteAssetIndex() const {
    switch (Model()->CostType) {
        case ResourceKind::Crystal:
            return 8;
        case ResourceKind::HeroExp:
            return 4;
        case ResourceKind::FriendShip:
            return 5;
        case ResourceKind::SummonCrystal:
            return 6;
        case ResourceKind::SummonProfessionCrystal:
            return 7;
        default:
            return 0;
    }
}

void UIPopupItemBuyView::OnMinusClick() {
    Model()->CostNum = std::max(Model()->CostNum - 1, 1);
    MarkStale();
}
void UIPopupItemBuyView::OnPlusClick() {
    // The count has no upper bound here; whether the player can pay is tested at the purchase.
    ++Model()->CostNum;
    MarkStale();
}

void UIPopupItemBuyView::OnPurchaseClick() {
    // Having exactly the price is enough: 150 against 150 goes through, 149 brings the hint and
    // leaves the popup open with its count.
    if (LabelTextX::HaveResourceCount(Model()->CostType) < Model()->Price())
        return VelmorGames::ShowPrompt(HintSign::Gems, "UI_MSG_NOT_ENOUGH");
    SetResult(DialogResult::Yes);
}

}  // namespace VelmorGames
