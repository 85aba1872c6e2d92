/*
 * Shows several suggested advances as rows with a toggle and sends the chosen ones in a single
 * request. Rows and popup share the CardAutoItemModel objects: a toggle writes IsSelcted into its
 * model, OnChanged marks the popup stale, and Refresh counts again from the same models that
 * OnOkClick reads later. After the reply the popup closes with OK, and a reward popup shows the
 * heroes and things gained, if there are any.
 */
#include "features/cards/advance/UIPopupCardAutoAdvanced.h"

#include <algorithm>

#include "framework/util/DelegateX.h"
#include "platform/ui/Button.h"
#include "platform/ui/RecyclingList.h"
#include "platform/ui/Toggle.h"
#include "session/model/Me.h"
#include "session/requests/HeroRequests.h"
#include "ui/core/Links.h"
#include "ui/core/Screens.h"
#include "ui/popups/UIPopupReward.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"
#include "ui/widgets/UICardIconComponent.h"

namespace VelmorGames {

// Keeps entries of type kItem with a count of at least 1 and joins those with the same Id. Three
// of them with counts 3, -2 and 4 end as one with 7: the negative one is passed over and the last
// is added to the first.
std::vector<std::shared_ptr<Item>> GainsOfAdvance(const std::vector<Protocol::ItemChangeProto>& changes) {
    std::vector<std::shared_ptr<Item>> gains;
    for (const std::shared_ptr<Item>& item : Item::CreateAll(changes)) {
        if (item->type != Item::Type::kItem || item->Count < 1) continue;
        const auto same = std::ranges::find(gains, item->Id, &Item::Id);
        // The cast to void gives both branches the type of push_back's result, as the conditional
        // operator needs.
        same == gains.end() ? gains.push_back(item) : void((*same)->Count += item->Count);
    }
    return gains;
}

// --- A row

void UICardAdvancedItem::Describe(Description& d) {
    VELMOR_LINKS(d, cardIconOld, cardIconNew, toggle);
    d.Field("cardIconMaterials", cardIconMaterials);
    VELMOR_HANDLERS(d, OnSelcectActive);
}

void UICardAdvancedItem::SetData(const std::shared_ptr<CardAutoItemModel>& advance) {
    mData = advance;
    cardIconOld->SetData(advance->Card);
    cardIconNew->SetData(advance->NewCard);
    // This is drawing and not a tap. A notice from here would run OnSelcectActive and mark the
    // popup stale while its rows are still being filled.
    toggle->SetSilently(advance->IsSelcted);
    for (size_t i = 0; i < cardIconMaterials.size(); ++i) {
        // A row may be filled again for another advance, so spare icons are hidden each time: with
        // four icons and two materials the last two go.
        SetShown(cardIconMaterials[i].Get(), i < advance->Materials.size());
        if (i < advance->Materials.size()) cardIconMaterials[i]->SetData(advance->Materials[i]);
    }
}

void UICardAdvancedItem::OnSelcectActive(bool isOn) {
    // Until the first SetData there is no model to write to.
    if (!mData) return;
    // The choice lives in the shared model and not in the row, so it survives when the row is
    // given another advance, and OnOkClick can read it there.
    mData->IsSelcted = isOn;
    if (OnChanged) OnChanged();
}

// --- The popup

void UIPopupCardAutoAdvancedView::Describe(Description& d) {
    VELMOR_LINKS(d, textTitle, textDesc, textLeaving, list, btnOk);
    VELMOR_HANDLERS(d, OnOkClick);
}

void UIPopupCardAutoAdvancedView::Bind() {
    UIPopupViewBase::Bind();
    const bool isSmart = Model()->IsSmartAdvanced;
    LabelTextX::SetTextKey(textTitle, isSmart ? "UI_EQUIP_ADVANCED_SMART" : "UI_EQUIP_ADVANCED_AUTO");
    LabelTextX::SetTextKey(textDesc,
                           isSmart ? "UI_EQUIP_ADVANCED_SMART_DESC" : "UI_EQUIP_ADVANCED_AUTO_DESC");
    list->SetFill([this](SceneObject* cell, int index) {
        cell->SetName(std::to_string(index));
        UICardAdvancedItem* const row = cell->Get<UICardAdvancedItem>();
        row->OnChanged = [this] { MarkStale(); };
        row->SetData(Model()->Items[static_cast<size_t>(index)]);
    });
    // Set after the fill function, so that the cells made for this count can be filled. The count
    // also keeps every index within Items.
    list->SetCount(static_cast<int>(Model()->Items.size()));
    MarkStale();
    // Its heroes may have advanced already.
    WhenReconnected(*Model(), [this] { SetResult(DialogResult::Close); });
}

// Counts the heroes who would be given up, not the advances: two chosen rows with two and three
// materials give 5. At 0 the button can't be used.
void UIPopupCardAutoAdvancedView::Refresh() {
    size_t leaving = 0;
    for (const std::shared_ptr<CardAutoItemModel>& advance : Model()->Items)
        if (advance->IsSelcted) leaving += advance->Materials.size();
    LabelTextX::SetTextKey(textLeaving, "UI_CARD_ADVANCE_LEAVING", leaving);
    btnOk->SetInteractable(leaving > 0, "UI_WHY_CHOOSE");
}

void UIPopupCardAutoAdvancedView::OnOkClick() {
    Network::NetCardsAdvanced request;
    bool isEmpty = true;
    for (const std::shared_ptr<CardAutoItemModel>& advance : Model()->Items) {
        if (!advance->IsSelcted) continue;
        std::vector<int32_t> helpers;
        for (const std::shared_ptr<Card>& helper : advance->Materials)
            helpers.push_back(helper->LocalId);
        request.AddCard(advance->Card->LocalId, helpers);
        isEmpty = false;
    }
    // The handler makes sure for itself that something is chosen and doesn't rely on the state of
    // the button.
    if (isEmpty) return;
    Ask(request, NOT_ADVANCED, [this](const auto& reply) {
        std::vector<std::shared_ptr<Item>> gains;
        for (const Protocol::ItemChangeProto& change : reply.Changes) {
            // A Hero change with a count of 0 still passes, while GainsOfAdvance wants at least 1
            // of a thing.
            if (change.Type != Protocol::ItemChangeProto::ItemType::Hero || change.Count < 0) continue;
            // For a hero, Index is used as his local id. If the player has nobody with that id,
            // nothing is added.
            if (const std::shared_ptr<Card> card = Me::Instance()->GetCardByLocalId(change.Index))
                gains.push_back(card);
        }
        // Added after the heroes, so the things come behind them in the reward popup.
        LinqX::AddRange(gains, GainsOfAdvance(reply.Changes));
        // The result is given before the gains are looked at, because the advances have been done
        // even when they bring nothing.
        SetResult(DialogResult::OK);
        if (gains.empty()) return;
        AskPopup<UIPopupRewardViewModel>(
            [&](UIPopupRewardViewModel& popup) { popup.ItemCollection.AddRange(gains); });
    });
}

}  // namespace VelmorGames
