#include "ui/widgets/UICardList.h"

#include "framework/util/Format.h"

namespace VelmorGames {

void UICardListItem::Bind() {
    cardIcon->OnIconClicked = [this](UICardIconComponent& icon) { OnIconClick(icon); };
    cardIcon->SetData(Model()->Card);
    // The cell may have shown a locked card before.
    cardIcon->SetGray(false);
    cardIcon->Unlock();
    if (Model()->IsLimitProperty.Value()) Lock(true);
    Model()->IsLockProperty.Subscribe([this](bool isLocked) { SetLocked(isLocked); }).EndWith(Bindings());
    Model()
        ->IsSelectedProperty.Subscribe([this](bool isSelected) { SetSelected(isSelected); })
        .EndWith(Bindings());
}

void UICardListItem::SetLocked(bool isLocked) {
    isLocked ? Lock(false) : Unlock();
}

void UICardListItem::Lock(bool /*isLimit*/) {
    cardIcon->SetGray(true);
    cardIcon->Lock();
}

void UICardListItem::Unlock() {
    if (Model() && Model()->IsLimitProperty.Value()) return;
    cardIcon->SetGray(false);
    cardIcon->Unlock();
}

void UICardListItem::SetSelected(bool isSelected) {
    cardIcon->SetSelected(isSelected);
}

void UICardListItem::OnIconClick(UICardIconComponent& icon) {
    const UICardItemViewModel* const model = Model();
    if (!model || model->IsLockProperty.Value() || model->IsLimitProperty.Value()) return;
    if (OnItemClicked) OnItemClicked(icon);
}

void UICardList::UpdateItem(SceneObject* item, int index, int realIndex) {
    UIWrapList::UpdateItem(item, index, realIndex);
    const std::shared_ptr<UICardItemViewModel>& model = Item(realIndex);
    UICardListItem* const cell = item->Get<UICardListItem>();
    item->SetName(Format("[{0}]_{1}", index, model->CardLocalId));
    if (!cell) return;
    cell->OnItemClicked = OnItemClicked;
    cell->SetViewModelObject(model);
}

}  // namespace VelmorGames
