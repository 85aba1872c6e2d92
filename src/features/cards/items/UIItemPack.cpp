/*
 * Runs the bag screen from listing to the reward display. Refresh has the view model gather items
 * and spare gear, and the view shows both in one list, items first. A tap on an item runs UseCmd,
 * which the controller answers with a popup; its OK leads to a request for one item or for a
 * batch. Both replies end in OnUsed, which shows what was gained and marks the model dirty.
 */
#include "features/cards/items/UIItemPack.h"

#include <algorithm>

#include "config/Kinds.h"
#include "features/cards/items/ItemPopups.h"
#include "features/cards/items/UIPopupItemProfessionDraw.h"
#include "platform/ui/RecyclingList.h"
#include "ui/core/Links.h"
#include "ui/core/UIActionManager.h"
#include "ui/widgets/ItemView.h"
#include "ui/widgets/LabelTextX.h"

namespace VelmorGames {
namespace {

using ItemType = Protocol::ItemChangeProto::ItemType;

constexpr int TEXT_BAG = 101000120;
constexpr ReplyTip NOT_USED[] = {{ReplyTip::ANY, "TEXT_ERROR_DATA"}};

// What is shown of a change; null for kinds that aren't.
std::shared_ptr<VelmorGames::Item> ShownItem(const Protocol::ItemChangeProto& change) {
    // A negative count is something taken away, such as the used item itself, and isn't shown as a
    // gain.
    if (change.Count < 0) return nullptr;
    // For a hero, Index is the local id, so the card must already be in the player model when this
    // runs.
    if (change.Type == ItemType::Hero) return Me::Instance()->GetCardByLocalId(change.Index);
    const bool isThing = change.Type == ItemType::Item || change.Type == ItemType::Resource;
    return isThing ? VelmorGames::Item::Create(change) : nullptr;
}

}  // namespace

void UIItemPackViewModel::List() {
    ItemCollection = BagItems(*Me::Instance());
    EquipCollection = SpareGear(*Me::Instance());
}

// --- Controller

void UIItemPackController::Wire(UIItemPackViewModel& model) {
    // The subscription ends with the model's bindings, so a closed screen's command doesn't keep
    // calling the controller.
    model.UseCmd.Subscribe([this](const auto& item) { OnUseCmd(item); }).EndWith(model.Bindings());
}

void UIItemPackController::OnUseCmd(const std::shared_ptr<PackItem>& item) {
    if (!item) return;
    const auto* const effect = item->ItemEffect();
    // Items that call by profession need a choice for each profession, so they get a popup of
    // their own and go out as a batch. All others are asked for one count.
    if (effect && effect->Type == ItemEffectType::CallsProfession) {
        AskPopup<UIPopupItemProfessionDrawViewModel>(
            [&](UIPopupItemProfessionDrawViewModel& popup) { popup.DrawItem = item; },
            [this](DialogResult result, const UIPopupItemProfessionDrawViewModel& popup) {
                if (result == DialogResult::OK) ConsumeItemUseBatch(popup.SelectResult);
            });
        return;
    }
    // The first function captures the item by reference and is meant to fill the popup during this
    // call. The second gets the item back from the popup's model, so it doesn't depend on that
    // reference.
    AskPopup<UIPopupItemInfosViewModel>([&](UIPopupItemInfosViewModel& popup) { popup.ModePackItem = item; },
                                        [this](DialogResult result, UIPopupItemInfosViewModel& popup) {
                                            if (result == DialogResult::OK)
                                                UseItem(popup.ModePackItem, popup.UseCount);
                                        });
}

void UIItemPackController::UseItem(const std::shared_ptr<PackItem>& item, int count) {
    if (!item) return;
    const Network::NetConsumeItemUse request(item->LocalId, count, 0);
    // The reply handler holds its own copy of the request, because this method may have returned
    // by the time the answer comes and NewCards is read only then.
    Ask(request, NOT_USED, [this, request](const auto& reply) { OnUsed(reply.Changes, request.NewCards()); });
}

void UIItemPackController::ConsumeItemUseBatch(const std::vector<Protocol::C2SConsumeItemUseReq>& items) {
    Network::NetConsumeItemUseBatch request;
    request.AddUseItems(items);
    Ask(request, NOT_USED, [this, request](const auto& reply) { OnUsed(reply.Changes, request.NewCards()); });
}

// The player model announces new heroes, each on a screen of his own. Beside them only other heroes are told.
void UIItemPackController::OnUsed(const std::vector<Protocol::ItemChangeProto>& changes,
                                  const std::vector<std::shared_ptr<Card>>& newCards) {
    std::vector<Protocol::ItemChangeProto> shown = changes;
    const auto isNew = [&](int localId) {
        return std::ranges::any_of(newCards, [=](const auto& card) { return card->LocalId == localId; });
    };
    // With hero 7 new, a change list of an item, hero 7 and hero 9 shrinks to hero 9. Without new
    // heroes the list stays whole.
    if (!newCards.empty())
        std::erase_if(
            shown, [&](const auto& change) { return change.Type != ItemType::Hero || isNew(change.Index); });
    ShowItemView(shown);
    // The controller also serves other screens, so there may be no bag model to mark.
    if (const auto model = Model()) model->SetDirty();
}

void UIItemPackController::ShowItemView(const std::vector<Protocol::ItemChangeProto>& changes) {
    std::vector<std::shared_ptr<VelmorGames::Item>> items;
    for (const Protocol::ItemChangeProto& change : changes) {
        if (auto item = ShownItem(change)) items.push_back(std::move(item));
    }
    // PopAction below is called even when nothing was pushed here, as happens when the only
    // changes were new heroes.
    if (!items.empty()) UIActionManager::Instance()->PushRewardList(items, false);
    UIActionManager::Instance()->PopAction();
}

// --- View

void UIItemPackView::Describe(Description& d) {
    UIScreenView::Describe(d);
    VELMOR_LINKS(d, list, textConstPackName, objEmpty);
    VELMOR_HANDLERS(d, OnToggle_Item, OnToggle_Equipment, OnToggle_All);
}

void UIItemPackView::Bind() {
    UIScreenView::Bind();
    LabelTextX::SetLocalText(textConstPackName, TEXT_BAG);
    list->SetFill([this](SceneObject* cell, int index) { SetItemData(cell, index); });
    // The first Refresh has to fill the list from its top, as there are no earlier cells to keep.
    m_isNewList = true;
    RefreshOn(Me::Instance()->OnItemChanged);
}

void UIItemPackView::Choose(bool isOn, ShowMode mode) {
    // Switching tabs also reports the one that goes off; only the one that goes on may set the
    // mode.
    if (!isOn) return;
    m_eShowMode = mode;
    m_isNewList = true;
    MarkStale();
}

void UIItemPackView::Refresh() {
    UIScreenView::Refresh();
    UIItemPackViewModel& model = *Model();
    // Both collections are rebuilt each time and then emptied where the mode hides them.
    // SetItemData relies on this: the collections must hold exactly what the count was taken from.
    model.List();
    if (!(m_eShowMode & Item)) model.ItemCollection.clear();
    if (!(m_eShowMode & Equipment)) model.EquipCollection.clear();
    const size_t count = model.ItemCollection.size() + model.EquipCollection.size();
    list->SetCount(static_cast<int>(count));
    // The flag is used up here. A new mode starts from the top, while a mere change of items
    // redraws the visible cells and keeps the scroll position.
    std::exchange(m_isNewList, false) ? list->Refill() : list->RefreshVisible();
    objEmpty->SetActive(count == 0);
}

void UIItemPackView::SetItemData(SceneObject* cell, int index) {
    ItemView* const tile = cell->FirstInChildren<ItemView>(true);
    const UIItemPackViewModel& model = *Model();
    // Indexes run through the items and then on into the gear: with 3 items and 2 pieces, index 4
    // is the second piece.
    const size_t place = static_cast<size_t>(index);
    if (place < model.ItemCollection.size()) {
        // The tap handler asks the tile for its item when tapped, as cells are reused for other
        // indexes while scrolling.
        tile->SetData(model.ItemCollection[place],
                      [this](ItemView& tapped) { Model()->UseCmd.Execute(tapped.GetItem()); });
    } else {
        const std::shared_ptr<Equip>& piece = model.EquipCollection[place - model.ItemCollection.size()];
        tile->SetData(piece);  // a tap tells what it is
        tile->SetNumberVisible(piece->Count > 1);
    }
}

}  // namespace VelmorGames
