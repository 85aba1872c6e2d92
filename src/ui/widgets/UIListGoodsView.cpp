/*
 * Turns one Goods into the contents of a list cell. Bind chooses by type between a hero's icon, an
 * equipment tile and a general tile, which are cloned under trans, then sets the title and, if
 * disabled, the mask. A cell can be bound again: MakeIcon replaces the icon that it made before,
 * and ShowThing reuses a fitting tile. OnItemClicked comes first for all clicks; without it, tiles
 * and heroes have fallbacks of their own.
 */
#include "ui/widgets/UIListGoodsView.h"

#include "platform/ui/Image.h"
#include "platform/ui/Label.h"
#include "session/model/Card.h"
#include "session/model/PackItem.h"
#include "ui/core/Screens.h"
#include "ui/widgets/ItemView.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"
#include "ui/widgets/UICardIconComponent.h"

namespace VelmorGames {

using ItemType = Protocol::ItemChangeProto::ItemType;

namespace {

// By what is set now: lists fill their cells first.
void OnItemClick(const UIListGoodsView& cell, ItemView& tile) {
    // OnItemClicked wins over itemViewAction. With neither set, the popup shows the tile's
    // equipment if it has some, else its item.
    if (cell.OnItemClicked) {
        cell.OnItemClicked(cell.Object());
    } else if (cell.itemViewAction) {
        cell.itemViewAction(tile);
    } else {
        tile.GetEquip() ? ShowPopupItem(tile.GetEquip()) : ShowPopupItem(tile.GetItem());
    }
}

}  // namespace

void UIListGoodsView::Describe(Description& d) {
    d.Link("trans", trans).Template("objItemInit", objItemInit, Optional);
    d.Template("objHeroInit", objHeroInit, Optional).Link("objMask", objMask, Optional);
    d.Link("objPicked", objPicked, Optional).Link("objEffect", objEffect, Optional);
    d.Link("textNum", textNum, Optional).Link("textName", textName, Optional);
    d.Field("itemScale", itemScale).Field("heroScale", heroScale).Field("IsDisabled", IsDisabled);
}

void UIListGoodsView::OnCreated() {
    SetEffectEnable(false);
}

void UIListGoodsView::Bind(const Goods& goods) {
    GoodsId = goods.Id;
    switch (goods.Type) {
        case ItemType::Hero:
        case ItemType::AssignHero:
            ShowHero(goods);
            break;
        case ItemType::Equip:
            ShowEquip(goods);
            break;
        default:
            ShowThing(goods);
    }
    LabelTextX::SetTextValue(textName, goods.Title);
    if (IsDisabled) SetMask(true);
}

SceneObject* UIListGoodsView::MakeIcon(SceneObject* original) {
    // The old icon goes even if there is no original, so it can't stay behind under new goods.
    // Callers have to expect null in that case.
    if (m_icon) m_icon->Destroy();
    if (!original) return nullptr;
    SceneObject* const icon = Clone(original, trans.Get());
    // ShowThing and SetEmpty look for the icon at Child(0), so it has to be the first child.
    icon->MoveFirst();
    icon->SetActive(true);
    m_icon = icon;
    return icon;
}

void UIListGoodsView::ShowHero(const Goods& goods) {
    trans->SetLocalScale(heroScale);
    SceneObject* const object = MakeIcon(objHeroInit);
    UICardIconComponent* const icon = object ? object->Get<UICardIconComponent>() : nullptr;
    if (!icon) return;
    icon->OnIconClicked = [this](UICardIconComponent& clicked) { OnCardItemClick(clicked); };
    // Without a card the icon gets no data, and trans isn't switched on here.
    if (const std::shared_ptr<Card> card = Card::CreateFromTemplate(goods.Id)) {
        card->SetLevel(goods.Level);
        card->SetQuality(goods.Quality);
        icon->SetData(card);
        trans->SetActive(true);
    }
    // ShowThing may have enabled a plain picture on trans itself, which would otherwise show along
    // with the hero.
    if (Image* const own = trans->Get<Image>()) own->SetEnabled(false);
}

void UIListGoodsView::ShowEquip(const Goods& goods) {
    trans->SetLocalScale(itemScale);
    SceneObject* const object = MakeIcon(objItemInit);
    ItemView* const icon = object ? object->Get<ItemView>() : nullptr;
    if (!icon || !goods.EquipHolder) return;
    icon->SetData(goods.EquipHolder, [this](ItemView& tile) { OnItemClick(*this, tile); });
    trans->SetActive(true);
}

void UIListGoodsView::ShowThing(const Goods& goods) {
    trans->SetLocalScale(itemScale);
    const std::shared_ptr<PackItem> item = std::make_shared<PackItem>(goods.Id, goods.Count, -1);
    // With no tile to clone, the cell draws the item itself: the picture on trans's own Image and
    // the count in textNum.
    if (!objItemInit) {
        Image* const own = trans->Get<Image>();
        if (!own || !item->Template()) return;
        own->SetEnabled(true);
        ShowTexture(own, item->Template()->ItemIcon);
        LabelTextX::SetNumber(textNum, item->Count);
        return;
    }
    // The first child may be a tile from an earlier Bind, which is filled again instead of being
    // cloned anew. If it is objItemInit itself it isn't reused, because later clones are made from
    // it. A child without an ItemView gives null and leads to a new tile as well.
    ItemView* icon = trans->ChildCount() > 0 ? trans->Child(0)->Get<ItemView>() : nullptr;
    const bool isReused = icon && icon->Object() != objItemInit.Get();
    if (!isReused) {
        SceneObject* const object = MakeIcon(objItemInit);
        icon = object->Get<ItemView>();
    }
    if (!icon) return;
    // Of what the tables don't know only the title shows, not the thing that was here before.
    icon->Object()->SetActive(item->Template() != nullptr);
    if (!item->Template()) return;
    icon->SetData(item, [this](ItemView& tile) { OnItemClick(*this, tile); });
    trans->SetActive(true);
}

// --- Marks and clicks

void UIListGoodsView::SetMask(bool isShown) {
    SetShown(objMask, isShown);
}

void UIListGoodsView::SetPick(bool isPicked) {
    SetShown(objPicked, isPicked);
}

void UIListGoodsView::SetEffectEnable(bool isEnabled) {
    SetShown(objEffect, isEnabled);
}

void UIListGoodsView::SetIconScale(const Vec3& scale) {
    // Bind sets the scale of trans anew through each Show method, so a scale given here has to
    // come after Bind to last.
    if (scale != Vec3{}) trans->SetLocalScale(scale);
}

void UIListGoodsView::SetEmpty() {
    // Hidden, not destroyed, so that ShowThing can find the tile again and switch it back on.
    if (trans->ChildCount() > 0) trans->Child(0)->SetActive(false);
}

void UIListGoodsView::OnPointerClick(const PointerEvent& event) {
    if (event.button == 0 && OnItemClicked) OnItemClicked(Object());
}

void UIListGoodsView::OnCardItemClick(UICardIconComponent& icon) {
    // itemViewAction has no part here, as it takes an ItemView and a hero's icon is a
    // UICardIconComponent.
    if (OnItemClicked) return OnItemClicked(Object());
    ShowCard(icon.GetData());
}

}  // namespace VelmorGames
