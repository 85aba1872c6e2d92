/*
 * Fills the cells of a scrolling list with heroes' icons and passes clicks on to the list's
 * handler. A cell is bound to one model after another, so Bind replaces the icon's data and
 * handler and follows the new model's lock and selection. The limit outranks the lock: while it
 * holds, Unlock does nothing.
 */
#include "ui/widgets/UICardList.h"

#include "framework/util/Format.h"

namespace VelmorGames {

void UICardListItem::Bind() {
    cardIcon->OnIconClicked = [this](UICardIconComponent& icon) { OnIconClick(icon); };
    cardIcon->SetData(Model()->Card, std::static_pointer_cast<UICardItemViewModel>(ViewModelObject()));
    // Whatever the cell has shown before.
    if (Model()->IsLimitProperty.Value()) Lock(true);
    // Not with Bindings: cells are bound all the time while the player scrolls, and this list keeps its
    // memory.
    m_following.Rearm();
    Model()->IsLockProperty.Subscribe([this](bool isLocked) { SetLocked(isLocked); }).EndWith(m_following);
    Model()
        ->IsSelectedProperty.Subscribe([this](bool isSelected) { SetSelected(isSelected); })
        .EndWith(m_following);
}

void UICardListItem::Unbind() {
    m_following.Rearm();
}

void UICardListItem::SetLocked(bool isLocked) {
    isLocked ? Lock(false) : Unlock();
}

void UICardListItem::Lock(bool /*isLimit*/) {
    cardIcon->SetGray(true);
    cardIcon->Lock();
}

void UICardListItem::Unlock() {
    // IsLockProperty may turn false on a limited card, which has to stay grey all the same.
    if (Model() && Model()->IsLimitProperty.Value()) return;
    cardIcon->SetGray(false);
    cardIcon->Unlock();
}

void UICardListItem::SetSelected(bool isSelected) {
    cardIcon->SetSelected(isSelected);
}

void UICardListItem::OnIconClick(UICardIconComponent& icon) {
    const UICardItemViewModel* const model = Model();
    // Asked at the click, so a lock set after binding counts too.
    if (!model || model->IsLockProperty.Value() || model->IsLimitProperty.Value()) return;
    if (OnItemClicked) OnItemClicked(icon);
}

void UICardList::UpdateItem(SceneObject* item, int index, int realIndex) {
    UIWrapList::UpdateItem(item, index, realIndex);
    // The cell at index 4 with the card 1203 is named "[4]_1203".
    item->SetName(Format("[{0}]_{1}", index, Item(realIndex)->CardLocalId));
}

void UICardList::Show(UICardListItem& cell, const std::shared_ptr<UICardItemViewModel>& model) {
    // Handed over at each Show: a handler set on the list later reaches a cell only when it is
    // shown again.
    cell.OnItemClicked = OnItemClicked;
    UIWrapList::Show(cell, model);
}

}  // namespace VelmorGames
