/*
 * Fills a tile from a bag item, a piece of equipment or a group whose outcome is still open. Each
 * way of filling stores the thing, sets picture and actions through Begin, then sets marks, number
 * and frame. At most one of packItem and m_equip is set afterwards, and a click relies on that to
 * choose what to show. Tiles may be filled again, so each path must also hide what an earlier one
 * has shown.
 */
#include "ui/widgets/ItemView.h"

#include "config/Kinds.h"
#include "framework/kernel/GameDefines.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"
#include "session/model/Equip.h"
#include "session/model/Me.h"
#include "ui/core/Screens.h"
#include "ui/widgets/CardKinds.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"
#include "ui/widgets/StageBonus.h"

namespace VelmorGames {
namespace {

using Stage = Template::DuplicateTemplateX;

constexpr float REWARD_SCALE = 0.75f;
constexpr Colour WHITE{1, 1, 1, 1};
constexpr Colour TOO_FEW = GameDefines::COST_LESS_COLOR;

void SetWhite(Image* image) {
    if (image) image->SetColour(WHITE);
}

// An item without a template gives an empty address.
std::string PictureOf(const PackItem& item) {
    return item.Template() ? item.Template()->ItemIcon : "";
}

}  // namespace

void ItemView::Describe(Description& d) {
    // Templates for different places have different parts, so each link may stay empty and the
    // code below has to allow for that.
    const auto link = [&d](const char* name, auto& part) { d.Link(name, part, Optional); };
    link("objSelectedState", objSelectedState), link("objHave", objHave), link("objMax", objMax);
    link("objEquipRoot", objEquipRoot), link("objBar", objBar), link("objScaleRoot", objScaleRoot);
    link("objComplete", objComplete), link("objCover", objCover), link("objAdvanced", objAdvanced);
    link("textUnselectedNum", textUnselectedNum), link("textCurHaveNum", textCurHaveNum);
    link("textSelectedNum", textSelectedNum), link("textCurSplinter", textCurSplinter);
    link("textNeedSplinter", textNeedSplinter), link("imgQuality", imgQuality);
    link("imgProfession", imgProfession), link("imgBottonDi", imgBottonDi), link("rawImg", rawImg);
    link("imgThreeStar", imgThreeStar), link("imgTagRaid", imgTagRaid);
    d.Field("objStar", objStar);
}

// --- What it shows

void ItemView::Begin(const std::string& picture, Action click, Action subClick) {
    // Both are replaced even by null, so a tile that is filled again doesn't keep the click of its
    // former content.
    action = std::move(click);
    subAction = std::move(subClick);
    ShowTexture(rawImg, picture);
    SetShown(objBar, false);
}

// For tiles outside of stages. ShowStageMarks sets the same four parts itself, so a mark added
// here belongs there too.
void ItemView::ClearMarks() {
    SetShown(imgThreeStar, false);
    SetShown(imgTagRaid, false);
    SetShown(objComplete, false);
    SetShown(objCover, false);
}

// The tile may have shown a piece of equipment before.
void ItemView::ForgetEquip() {
    m_equip = nullptr;
    SetShown(objEquipRoot, false);
    SetShown(objAdvanced, false);
}

// Needs packItem to be set. Without a template the class counts as 0, which has a frame of its
// own.
void ItemView::ShowItemFrame() {
    ForgetEquip();
    const int itemClass = packItem->Template() ? packItem->Template()->ItemClass : 0;
    ShowSprite(imgQuality, ATLAS_ITEM_FARME, ItemFrameOf(itemClass));
}

// The equipment must not be null: its icon is read at once. Dropping packItem keeps GetItem and
// the click from answering with an earlier item.
void ItemView::SetData(std::shared_ptr<Equip> equip, Action click, Action subClick) {
    m_equip = std::move(equip);
    packItem = nullptr;
    Begin(m_equip->IconPath(), std::move(click), std::move(subClick));
    ClearMarks();
    SetShown(objSelectedState, false);
    SetShown(objHave, false);
    // A count below 1 hides the number, unlike with bag items, where ShowSubNum shows any count.
    SetShown(textUnselectedNum, m_equip->Count >= 1);
    // Above the stars.
    if (textUnselectedNum) textUnselectedNum->SetAnchor(TextAnchor::Middle);
    LabelTextX::SetShortNumber(textUnselectedNum, m_equip->Count);
    const QualityLook& look = LookOf(m_equip->Quality());
    ShowSprite(imgQuality, ATLAS_ITEM_FARME, look.m_frame);
    SetShown(objAdvanced, look.m_isAdvanced);
    SetShown(objEquipRoot, true);
    ShowStars(objStar, m_equip->Level(), m_equip->MaxLevel());
    ShowProfession(imgProfession, m_equip->Profession());
}

void ItemView::SetData(std::shared_ptr<PackItem> item, Action click, Action subClick) {
    // Stored first, since the picture, the number and the frame below are all read from it.
    // ShowItemFrame then forgets any equipment.
    packItem = std::move(item);
    Begin(PictureOf(*packItem), std::move(click), std::move(subClick));
    ClearMarks();
    UpdateMyself();
    ShowItemFrame();
}

void ItemView::SetRequired(std::shared_ptr<PackItem> item, int curNum) {
    packItem = std::move(item);
    Begin(PictureOf(*packItem), nullptr, nullptr);
    ClearMarks();
    ShowItemFrame();
    // Puts the needed number, the item's Count, into textCurHaveNum; what the player has goes into
    // textSelectedNum on the next line.
    ShowAddNum();
    LabelTextX::SetNumber(textSelectedNum, curNum);
    // With 3 of 5 needed the number takes the colour for too few; with 5 it is white. White is set
    // explicitly because the label may still have the other colour.
    if (textSelectedNum) textSelectedNum->SetColour(curNum < packItem->Count ? TOO_FEW : WHITE);
}

void ItemView::ShowItem(const std::shared_ptr<Item>& item) {
    // Equipment is tried first. Null or any other kind of item matches neither cast and leaves the
    // tile as it was.
    if (auto equip = std::dynamic_pointer_cast<Equip>(item)) return SetData(std::move(equip));
    if (auto thing = std::dynamic_pointer_cast<PackItem>(item)) SetData(std::move(thing));
}

// --- Rewards of stages

void ItemView::SetBounsData(std::shared_ptr<PackItem> item, const StageBonus& bonus) {
    // ClearMarks isn't needed here, as ShowStageMarks decides on each of the marks at the end.
    packItem = std::move(item);
    Begin(PictureOf(*packItem), nullptr, nullptr);
    UpdateMyself();
    ShowItemFrame();
    ShowStageMarks(bonus);
}
void ItemView::SetBounsData(std::shared_ptr<Equip> equip, const StageBonus& bonus) {
    // SetData has to come first: it hides the marks that the next call sets.
    SetData(std::move(equip));
    ShowStageMarks(bonus);
}
void ItemView::SetBounsData(const Template::DrawGroupTemplate& group, int number, const StageBonus& bonus) {
    // Neither an item nor equipment is kept, so a click on such a tile shows nothing.
    packItem = nullptr;
    ForgetEquip();
    ShowSprite(imgQuality, ATLAS_ITEM_FARME, ItemFrameOf(0));  // what it will be is not known
    Begin(group.Icon, nullptr, nullptr);
    // Only arranges the parts here: packItem is null, so it writes no number, and the one given is
    // set below.
    ShowSubNum();
    SetShown(textUnselectedNum, true);
    LabelTextX::SetNumber(textUnselectedNum, number);
    ShowStageMarks(bonus);
}

void ItemView::ShowStageMarks(const StageBonus& bonus) {
    SetShown(imgTagRaid, bonus.m_isOfRaid);
    SetWhite(imgTagRaid);
    SetShown(imgThreeStar, bonus.m_isForThirdStar);
    SetWhite(imgThreeStar);
    SetShown(objComplete, bonus.IsCollected());
    SetShown(objCover, false);
    // Applies to objScaleRoot, so a template without one shows its rewards in full size.
    SetScale(REWARD_SCALE, REWARD_SCALE, REWARD_SCALE);
}

// --- Numbers

void ItemView::ShowSubNum() {
    // Equipment moves this number to the middle; a tile that shows an item next needs it back at
    // the bottom.
    if (textUnselectedNum) textUnselectedNum->SetAnchor(TextAnchor::Bottom);
    SetShown(objSelectedState, false);
    SetShown(objHave, false);
    SetShown(textUnselectedNum, true);
    if (packItem) LabelTextX::SetShortNumber(textUnselectedNum, packItem->Count);
}

// The counterpart of ShowSubNum: each of the two shows the parts that the other hides, so the last
// call decides.
void ItemView::ShowAddNum() {
    SetShown(objSelectedState, true);
    SetShown(objHave, true);
    SetShown(textUnselectedNum, false);
    if (packItem) LabelTextX::SetNumber(textCurHaveNum, packItem->Count);
}

// Lasts only until the next call that arranges the numbers; ShowSubNum, for one, shows
// textUnselectedNum again.
void ItemView::SetNumberVisible(bool isVisible) {
    SetShown(textUnselectedNum, isVisible);
    SetShown(textSelectedNum, isVisible);
}

void ItemView::SetScale(float x, float y, float z) {
    if (objScaleRoot) objScaleRoot->SetLocalScale({x, y, z});
}

void ItemView::OnPointerClick(const PointerEvent& event) {
    // Only button 0 counts. The other buttons do nothing here.
    if (event.button != 0) return;
    // An action replaces the popup and gets the tile, from which it can read the item or
    // equipment. subAction is not called here, only handed out by SubAction.
    if (action) return action(*this);
    if (m_equip) {
        ShowPopupItem(m_equip);
    } else if (packItem) {
        ShowPopupItem(packItem);
    }
}

// --- UIItemView

void UIItemView::Describe(Description& d) {
    d.Link("imgThumb", imgThumb, Optional).Link("textCount", textCount);
}

void UIItemView::Bind() {
    // A model without an item leaves the text as it is.
    if (Model()->Item()) LabelTextX::SetNumber(textCount, Model()->Item()->Count);
}

}  // namespace VelmorGames
