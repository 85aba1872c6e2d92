/*
 * Declares the screen for melting a hero's gear: the model keeps the hero and the chosen places,
 * the view edits that choice and draws from it, and the controller sends it off. LocalId has to be
 * set before the first refresh, since the card is found through it.
 */
#pragma once

#include <memory>
#include <vector>

#include "session/model/Card.h"
#include "session/model/Goods.h"
#include "ui/core/UIScreenController.h"
#include "ui/core/UIScreenView.h"
#include "ui/lists/RowList.h"
#include "ui/widgets/UIListGoodsView.h"

namespace platform {
class Button;
class Image;
class Label;
}  // namespace platform

namespace VelmorGames {

class UICardEquipView;

// Gear of one hero goes into the fire and begins again; what it has cost comes back. Its opener sets the
// hero.
class UIHeroEquipmentBackViewModel : public UIScreenViewModel {
    VELMOR_CLASS(UIHeroEquipmentBackViewModel);
    using UIScreenViewModel::UIScreenViewModel;

    // Carries the model itself, so the handler reads the hero and the places from its argument.
    Command<UIHeroEquipmentBackViewModel*> EquipmentBackCmd;
    int LocalId = 0;
    // Looked up anew from LocalId in each Refresh; null when there is no such card.
    std::shared_ptr<VelmorGames::Card> Card;
    std::vector<int32_t> Parts;  // the chosen places, in the order of choosing
    // Derived from Card and Parts in each Refresh, so a change made elsewhere is overwritten.
    std::vector<Goods> BackItems;
};

class UIHeroEquipmentBackController : public UIScreenControllerOf<UIHeroEquipmentBackViewModel> {
    VELMOR_CLASS(UIHeroEquipmentBackController);
    void Wire(UIHeroEquipmentBackViewModel& model) override;
    void OnEquipmentBack(const UIHeroEquipmentBackViewModel& model);
};

class UIHeroEquipmentBackView : public UIScreenView<UIHeroEquipmentBackViewModel> {
    VELMOR_CLASS(UIHeroEquipmentBackView);

    void SelectedEquipment(const std::shared_ptr<Equip>& equip);
    void OnEquipmentResetClick() { Model()->EquipmentBackCmd.Execute(Model()); }
    void Describe(Description& d) override;
    void Refresh() override;

protected:
    void Bind() override;

private:
    struct EquipSlot {
        Link<UICardEquipView> equipView;
        Link<SceneObject> objSelected;
        void Describe(Description& d);
    };
    // Enabled as long as at least one place is chosen.
    void ChangeButtonState(bool isEnabled);

    Link<platform::Label> textCost, textReset;
    Link<platform::Button> btnReset;
    Link<platform::Image> imgActive, imgDeactive;
    Link<SceneObject> transRoot;
    Colour textDisableColor;
    // Index 0 is slot 1, index 1 is slot 2 and so on.
    std::vector<EquipSlot> equipViews;  // by place
    Link<UIListGoodsView> objItem;
    RowList<UIListGoodsView> m_goods;
};

}  // namespace VelmorGames
