/*
 * Lays out what the player has gained as cells cloned from templates, one per item. BuildCells
 * filters the items, picks the layout for one row or for several by their number, and then fills
 * it; pieces of returned equipment go to a root of their own and don't count towards the rows. On
 * the way it notes whether coins or crystals are among the gains. Close plays the effects for
 * these before it answers OK, while a tap anywhere answers OK without them.
 */
#include "ui/popups/UIPopupReward.h"

#include <algorithm>

#include "config/Kinds.h"
#include "framework/kernel/GameDefines.h"
#include "framework/services/LanguageManager.h"
#include "platform/ui/Label.h"
#include "session/model/Item.h"
#include "ui/core/ItemCell.h"
#include "ui/core/Links.h"
#include "ui/widgets/Pictures.h"

namespace VelmorGames {
namespace {

constexpr int MOST_IN_ONE_ROW = 4;
constexpr int MOST_IN_SMALL_FRAME = 8;
constexpr float ROW_HEIGHT = 234, RIM_HEIGHT = 72;

}  // namespace

void UIPopupRewardView::Describe(Description& d) {
    UIPopupViewBase::Describe(d);
    VELMOR_LINKS(d, objModeOne, objModeTwo, trsModeOneItemRoot, trsModeMultiRowItemRoot, rtSizeBonus,
                 objBottom, textConstClickSpace, textBottomTitle, transExtraRoot);
    VELMOR_HANDLERS(d, Close);
    d.Template("objItemInit", objItemInit)
        .Template("objHeroInit", objHeroInit)
        .Template("objArtifactInit", objArtifactInit)
        .Field("vecCenter", vecCenter)
        .Field("vecTop", vecTop)
        .Link("modeOneParticalaCtrl", modeOneParticalaCtrl, Optional)
        .Link("modeTwoParticalaCtrl", modeTwoParticalaCtrl, Optional);
}

void UIPopupRewardView::Bind() {
    UIPopupViewBase::Bind();
    // BuildCells only ever turns these on, so they have to be cleared before it runs.
    isNeedMoneyEffect = isNeedDiamondEffect = false;
    BuildCells();
    textBottomTitle->SetText(
        LanguageManager::GetText(Model()->IsEquipBack ? "UI_HERO_RETREAT_MSG_DECOMPOSE_EUQIPMENT_AUTOMATIC"
                                                      : "UI_NORMAL_CARD_DECOMPOSITION"));
}

void UIPopupRewardView::BuildCells() {
    // The list is emptied first and the old cells destroyed from the copy, so that a second Bind
    // doesn't leave them beside the new ones.
    for (const Ref<SceneObject>& cell : std::exchange(objItemList, {})) {
        if (cell) cell->Destroy();
    }
    UIPopupRewardViewModel& model = *Model();
    std::vector<std::shared_ptr<Item>> items;
    for (const std::shared_ptr<Item>& item : model.ItemCollection.Items()) {
        // A count of 0 drops only plain items; cards, equipment and artifacts stay whatever their
        // count.
        if (item && (item->type != Item::Type::kItem || item->Count > 0)) items.push_back(item);
    }
    const auto returned = std::count_if(items.begin(), items.end(),
                                        [](const std::shared_ptr<Item>& item) { return item->IsBackEquip; });
    transExtraRoot->SetActive(returned > 0 && model.IsEquipBack);
    // Returned equipment overrules what the opener asked for. This has to come before the frame is
    // placed and objBottom is switched, as both read the flag.
    if (returned > 0) model.isNeedBottom = model.IsEquipBack;

    // Six items of which two are returned make four gains, which still fit in one row.
    const auto gained = std::ssize(items) - returned;
    const bool isOneRow = gained <= MOST_IN_ONE_ROW;
    objModeOne->SetActive(isOneRow);
    objModeTwo->SetActive(!isOneRow);
    if (!isOneRow) {
        if (gained > MOST_IN_SMALL_FRAME) {
            // Rounds up to whole rows: 9 gains make 3 rows and a height of 774, while 13 make 4
            // rows and 1008, cut to 936. Five to eight gains leave the frame's size alone.
            const auto rows = (gained + MOST_IN_ONE_ROW - 1) / MOST_IN_ONE_ROW;
            const float wanted = static_cast<float>(rows) * ROW_HEIGHT + RIM_HEIGHT;
            rtSizeBonus->SetSizeDelta({0, std::min(multiRowHeight, wanted)});
            rtSizeBonus->SetAnchoredPosition(vecCenter);
        }
        // Comes after the centring above, so that the bottom part wins and the frame stands at
        // vecTop.
        if (model.isNeedBottom) rtSizeBonus->SetAnchoredPosition(vecTop);
    }
    if (const Link<SceneObject>& effect = isOneRow ? modeOneParticalaCtrl : modeTwoParticalaCtrl)
        effect->SetActive(true);

    for (const std::shared_ptr<Item>& item : items) {
        SceneObject* original = nullptr;
        switch (item->type) {
            case Item::Type::kCard:
                original = objHeroInit;
                break;
            case Item::Type::kItem:
            case Item::Type::kEquip:
                original = objItemInit;
                break;
            case Item::Type::kArtifact:
                original = objArtifactInit;
                break;
            case Item::Type::kUnKnow:
                break;
        }
        // An item of unknown type has no template and gets no cell.
        if (!original) continue;
        isNeedMoneyEffect |= item->type == Item::Type::kItem && item->Id == GameDefines::GOOD_ITEM_ID;
        isNeedDiamondEffect |= item->type == Item::Type::kItem && item->Id == GameDefines::CRYSTAL_ITEM_ID;
        SceneObject* const row = isOneRow ? trsModeOneItemRoot : trsModeMultiRowItemRoot;
        SceneObject* const cell = Clone(original, item->IsBackEquip ? transExtraRoot.Get() : row);
        cell->SetActive(true);
        if (IItemCell* const tile = cell->FirstInChildren<IItemCell>(true)) tile->ShowItem(item);
        objItemList.push_back(cell);
    }
    objBottom->SetActive(model.isNeedBottom);
    textConstClickSpace->SetText(LanguageManager::GetText(GameDefines::TEXT_CLICK_CLOSE));
}

void UIPopupRewardView::OnPointerClick(const PointerEvent& /*event*/) {
    SetResult(DialogResult::OK);
}

void UIPopupRewardView::Close() {
    // The exchange clears the flag as it reads it, so calling Close again before the next Bind
    // doesn't repeat the effect.
    if (std::exchange(isNeedMoneyEffect, false)) PlayEffectScreen(GameDefines::UI_EFFECT_GET_MONEY_PATH);
    if (std::exchange(isNeedDiamondEffect, false)) PlayEffectScreen(GameDefines::UI_EFFECT_GET_DIAMOND_PATH);
    SetResult(DialogResult::OK);
}

}  // namespace VelmorGames
