#pragma once

#include <memory>
#include <vector>

#include "framework/mvvm/ViewBase.h"
#include "platform/rx/Collection.h"
#include "session/model/Equip.h"
#include "ui/core/UIPopupView.h"
#include "ui/lists/UIWrapList.h"

namespace platform {
class LocalImage;
}

namespace VelmorGames {

class Card;
class UICardEquipView;
class UICardIconComponent;

// A piece that would fit, and whether it is worn there already.
class UIEquipmentListItemViewModel : public ViewModel {
    VELMOR_CLASS(UIEquipmentListItemViewModel);

    std::shared_ptr<Equip> Item;
    Property<bool> IsEquipedProterty;
    Command<UIEquipmentListItemViewModel*> OnEquipEquipment;
};

// All gear for one place of a hero.
class UIPopupEquipListViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIPopupEquipListViewModel);

    std::shared_ptr<Card> CurrentSelectCard;  // gets the chosen piece
    Collection<std::shared_ptr<UIEquipmentListItemViewModel>> EquipmentItems;
    int Profession = 0;
    int Slot = 0;
    int Except = 0;  // local id of what is worn there now and comes first; 0 for an empty place
};

// The best first; of two alike the one that nobody wears.
std::vector<std::shared_ptr<Equip>> GearThatFits(int profession, int slot, int except);

class UIEquipmentListItem : public SampleView<UIEquipmentListItemViewModel> {
    VELMOR_CLASS(UIEquipmentListItem);

    void SetEquiped(bool isEquiped);
    void OnEquipClick() { Model()->OnEquipEquipment.Execute(Model()); }
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    Link<UICardEquipView> equipIcon;
    Link<platform::Label> textName, textCardName;
    Link<SceneObject> objCard, objEquiped, objBtnEquip;
    Link<UICardIconComponent> cardIcon;
    Link<platform::LocalImage> qualityLocalImage;
};

class UIEquipmentList : public UIWrapList<UIEquipmentListItemViewModel, UIEquipmentListItem> {
    VELMOR_CLASS(UIEquipmentList);
};

class UIPopupEquipListView : public UIPopupViewBase<UIPopupEquipListViewModel> {
    VELMOR_CLASS(UIPopupEquipListView);

    void BindData();
    void OnEquipEquipment(const UIEquipmentListItemViewModel& row);
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    Link<UIEquipmentList> equipmentList;
    Link<SceneObject> objEmpty, objTitle;
};

}  // namespace VelmorGames
