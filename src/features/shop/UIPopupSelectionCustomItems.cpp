/*
 * Lets the player fill the open places of an offer from a list of options. CustomPlaces keeps the
 * rules, with one content id per place and one active place, and the view draws its state. A tap
 * on a place reaches Activate through ToggleSlotValueChanged, and a tap on an option reaches
 * Choose through OnItemClicked, after which a change marks the view stale and Refresh redraws
 * options and places. Nothing is written to the offer before Confirm, so cancelling leaves the
 * earlier choice as it was.
 */
#include "features/shop/UIPopupSelectionCustomItems.h"

#include <algorithm>

#include "platform/ui/Button.h"
#include "platform/ui/Label.h"
#include "platform/ui/Toggle.h"
#include "ui/core/Links.h"
#include "ui/core/Tips.h"
#include "ui/widgets/LabelTextX.h"

namespace VelmorGames {
namespace {

// Gives null for an id that isn't on offer, which callers use as a test. ContentId is read through
// each pointer, so CustomItems must not hold a null.
const Template::GoodsContentTemplate* FindContent(const UIShopItemViewModel& item, int32_t contentId) {
    const auto option =
        std::ranges::find(item.CustomItems, contentId, &Template::GoodsContentTemplate::ContentId);
    return option == item.CustomItems.end() ? nullptr : *option;
}

}  // namespace

// --- The places

CustomPlaces::CustomPlaces(const UIShopItemViewModel& item, const std::vector<int32_t>& before) {
    for (const auto& content : item.Items) {
        // Goods that are set are a fixed part of the offer, and only the gaps between them become
        // places.
        if (content) continue;
        const size_t place = m_chosen.size();
        // Earlier choices go by place number, not by position in Items. With one fixed good, two
        // gaps, before {7, 9} and only 9 still offered, the result is {EMPTY, 9}.
        m_chosen.push_back(place < before.size() && FindContent(item, before[place]) ? before[place] : EMPTY);
    }
}

bool CustomPlaces::IsChosen(int32_t contentId) const {
    return std::ranges::count(m_chosen, contentId) > 0;
}

// With {5, EMPTY} and place 1 active, tapping 5 does nothing because place 0 has it, and tapping 6
// gives {5, 6}. Tapping 8 then returns PlaceIsFull, and tapping 6 again frees the place.
CustomPlaces::Outcome CustomPlaces::Choose(int32_t contentId) {
    if (m_active < 0 || m_active >= static_cast<int>(m_chosen.size())) return Outcome::Nothing;
    int32_t& place = m_chosen[static_cast<size_t>(m_active)];
    // Has to come before the IsChosen test, which would also find this content and make it
    // impossible to let go.
    if (place == contentId) {
        place = EMPTY;
        return Outcome::Freed;
    }
    if (IsChosen(contentId)) return Outcome::Nothing;
    if (place != EMPTY) return Outcome::PlaceIsFull;
    place = contentId;
    return Outcome::Taken;
}

// --- The popup

void UIPopupSelectionCustomItemsView::Describe(Description& d) {
    VELMOR_LINKS(d, itemRoot, customRoot, textItemName, textItemDesc, btnCancel, btnConfirm);
    d.Template("objItem", objItem).Template("objItemCustomSlot", objItemCustomSlot);
    VELMOR_HANDLERS(d, ToggleSlotValueChanged);
}

void UIPopupSelectionCustomItemsView::Bind() {
    UIPopupViewBase::Bind();
    const UIShopItemViewModel& item = *Model()->ShopItem;
    // Built before the places are filled, because their number comes from Chosen().
    m_choice = CustomPlaces(item, Model()->Ids);
    btnCancel->Clicked.Subscribe([this] { SetResult(DialogResult::Cancel); }).EndWith(Bindings());
    btnConfirm->Clicked.Subscribe([this] { Confirm(); }).EndWith(Bindings());
    // The row callback is empty because Refresh draws the contents through ShowPlace.
    m_places.Fill(objItemCustomSlot.Get(), customRoot.Get(), m_choice.Chosen(),
                  [](platform::Toggle&, int32_t) {});
    // The hint goes in first, since ToggleSlotValueChanged replaces it only if the active place
    // already has content.
    SetItemTexts(CustomPlaces::EMPTY);
    if (const auto places = m_places.Views(); !places.empty()) places.front()->SetOn(true);
    // Called directly, so the first place becomes active whether or not SetOn has told the
    // handler.
    ToggleSlotValueChanged();
    MarkStale();
}

void UIPopupSelectionCustomItemsView::Refresh() {
    const UIShopItemViewModel& item = *Model()->ShopItem;
    m_options.Fill(objItem.Get(), itemRoot.Get(), item.CustomItems,
                   [this](UIListGoodsView& cell, const Template::GoodsContentTemplate* option) {
                       cell.Bind(GoodsOf(*option));
                       cell.OnItemClicked = [this, id = option->ContentId](SceneObject*) {
                           OnItemClicked(id);
                       };
                       // Masks an option that is chosen in any place, not just in the active one.
                       cell.SetMask(m_choice.IsChosen(option->ContentId));
                   });
    const auto places = m_places.Views();
    // View and choice share an index: the views were filled from Chosen(), whose length stays the
    // same after construction.
    for (size_t i = 0; i < places.size(); ++i)
        ShowPlace(*places[i], m_choice.Chosen()[i]);
}

void UIPopupSelectionCustomItemsView::ShowPlace(platform::Toggle& place, int32_t contentId) {
    SceneObject* const root = place.Object()->FindPath("place");
    // The old cell has to go first, or each Refresh would add another one on top.
    root->DestroyChildren();
    const Template::GoodsContentTemplate* const option = FindOption(contentId);
    if (!option) return;
    UIListGoodsView* const cell = platform::Clone(objItem.Get(), root);
    cell->Object()->ResetLocal();
    cell->Object()->SetActive(true);
    cell->Bind(GoodsOf(*option));
    // The cell takes taps itself, so it passes them on to switch its place on.
    cell->OnItemClicked = [&place](SceneObject*) { place.SetOn(true); };
}

const Template::GoodsContentTemplate* UIPopupSelectionCustomItemsView::FindOption(int32_t contentId) const {
    return FindContent(*Model()->ShopItem, contentId);
}

void UIPopupSelectionCustomItemsView::ToggleSlotValueChanged() {
    const auto places = m_places.Views();
    const auto active =
        std::ranges::find_if(places, [](const platform::Toggle* place) { return place->IsOn(); });
    // With no toggle on, the place that was active before stays active.
    if (active == places.end()) return;
    const auto place = active - places.begin();
    m_choice.Activate(static_cast<int>(place));
    if (const int32_t chosen = m_choice.Chosen()[static_cast<size_t>(place)]; chosen != CustomPlaces::EMPTY)
        SetItemTexts(chosen);
}

void UIPopupSelectionCustomItemsView::OnItemClicked(int32_t contentId) {
    // Outcomes that change nothing return early and so skip the redraw below.
    switch (m_choice.Choose(contentId)) {
        case CustomPlaces::Outcome::Nothing:
            return;
        case CustomPlaces::Outcome::PlaceIsFull:
            return VelmorGames::ShowPrompt("UI_MSG_CUSTOM_ITEMS_SELECTED");
        case CustomPlaces::Outcome::Taken:
            SetItemTexts(contentId);
            break;
        case CustomPlaces::Outcome::Freed:
            SetItemTexts(CustomPlaces::EMPTY);
            break;
    }
    MarkStale();
}

void UIPopupSelectionCustomItemsView::SetItemTexts(int32_t contentId) const {
    // EMPTY finds no option and so leads to the hint and the description of a default Goods.
    const Template::GoodsContentTemplate* const option = FindOption(contentId);
    const Goods goods = option ? GoodsOf(*option) : Goods();
    LabelTextX::SetTextValue(textItemName,
                             option ? goods.Title : LanguageManager::GetText("UI_SHOP_CHOOSE_HINT"));
    LabelTextX::SetTextValue(textItemDesc, goods.Description);
}

void UIPopupSelectionCustomItemsView::Confirm() {
    if (!m_choice.AreFull()) return VelmorGames::ShowPrompt("UI_MSG_CUSTOM_ITEMS_SELECTION_FIRST");
    // This is the list that OnPurchaseItem later sends along with the order.
    Model()->ShopItem->CustomItemsProperty.SetAndNotify(m_choice.Chosen());
    SetResult(DialogResult::OK);
}

}  // namespace VelmorGames
