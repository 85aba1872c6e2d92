/*
 * Declares the bag screen as a view model with two collections and a command, a controller that
 * asks and sends, and a view that shows them. The view writes the collections through List and
 * runs UseCmd on a tap; the controller subscribes to the command in Wire. Results come back
 * through the dirty mark on the model and the player's item changes, after which the view builds
 * its list anew.
 */
#pragma once

#include <memory>
#include <vector>

#include "features/cards/items/ItemRules.h"
#include "protocol/heroes.h"
#include "session/requests/HeroRequests.h"
#include "ui/core/UIScreenController.h"
#include "ui/core/UIScreenView.h"

namespace platform {
class Label;
class RecyclingList;
}  // namespace platform

namespace VelmorGames {

class ItemView;

// The bag: what can be opened and used, and gear that nobody wears.
class UIItemPackViewModel : public UIScreenViewModel {
    VELMOR_CLASS(UIItemPackViewModel);
    using UIScreenViewModel::UIScreenViewModel;

    // As it is now.
    void List();

    // The view empties this or the next one after List when its mode hides that kind, so neither
    // is a full record of what the player owns.
    std::vector<std::shared_ptr<PackItem>> ItemCollection;
    std::vector<std::shared_ptr<Equip>> EquipCollection;
    // Run by the view with the tapped item and answered by OnUseCmd.
    Command<const std::shared_ptr<PackItem>&> UseCmd;
};

// Also uses items for other screens: GameKernel::Container().Resolve<UIItemPackController>()->UseItem(item,
// 3).
class UIItemPackController : public UIScreenControllerOf<UIItemPackViewModel> {
    VELMOR_CLASS(UIItemPackController);

    void Wire(UIItemPackViewModel& model) override;
    // Asks how many.
    void OnUseCmd(const std::shared_ptr<PackItem>& item);
    // Nothing for null.
    void UseItem(const std::shared_ptr<PackItem>& item, int count);
    // Sends all entries in one request, so the gains of the whole batch are shown together.
    void ConsumeItemUseBatch(const std::vector<Protocol::C2SConsumeItemUseReq>& items);

private:
    void OnUsed(const std::vector<Protocol::ItemChangeProto>& changes,
                const std::vector<std::shared_ptr<Card>>& newCards);
    // Leaves out losses and kinds that have no picture as a reward.
    static void ShowItemView(const std::vector<Protocol::ItemChangeProto>& changes);
};

class UIItemPackView : public UIScreenView<UIItemPackViewModel> {
    VELMOR_CLASS(UIItemPackView);

    // Bit flags, so Refresh tests each kind on its own and All passes both tests. Inside the view,
    // Item means this enumerator and hides the class of that name.
    enum ShowMode { Equipment = 1, Item = 2, All = Equipment | Item };

    // For the template's tabs
    void OnToggle_Item(bool isOn) { Choose(isOn, Item); }
    void OnToggle_Equipment(bool isOn) { Choose(isOn, Equipment); }
    void OnToggle_All(bool isOn) { Choose(isOn, All); }
    void Describe(Description& d) override;
    void Refresh() override;

protected:
    void Bind() override;

private:
    // Does nothing for a tab that goes off.
    void Choose(bool isOn, ShowMode mode);
    void SetItemData(SceneObject* cell, int index);

    Link<platform::RecyclingList> list;
    Link<platform::Label> textConstPackName;
    Link<SceneObject> objEmpty;
    ShowMode m_eShowMode = All;
    // Set by Bind and Choose, cleared by the next Refresh.
    bool m_isNewList = true;  // shown from its top
};

}  // namespace VelmorGames
