#pragma once

#include <vector>

#include "features/shop/UIShopItemViewModel.h"
#include "platform/ui/Toggle.h"
#include "ui/core/UIPopupView.h"
#include "ui/lists/RowList.h"
#include "ui/widgets/UIListGoodsView.h"

namespace platform {
class Label;
}

namespace VelmorGames {

// The places of an offer that the player fills, and which of them he is filling.
class CustomPlaces {
public:
    static constexpr int EMPTY = -1;
    enum class Outcome { Nothing, Taken, Freed, PlaceIsFull };

    CustomPlaces() = default;
    // `before` goes into the first places; what isn't offered any more leaves its place empty.
    CustomPlaces(const UIShopItemViewModel& item, const std::vector<int32_t>& before);

    void Activate(int place) { m_active = place; }
    // An option is tapped: the active place takes it, or lets it go.
    Outcome Choose(int32_t contentId);

    int Active() const { return m_active; }  // -1 for none
    const std::vector<int32_t>& Chosen() const { return m_chosen; }
    bool IsChosen(int32_t contentId) const;
    bool AreFull() const { return !IsChosen(EMPTY); }

private:
    std::vector<int32_t> m_chosen;  // contents, by place
    int m_active = -1;
};

class UIPopupSelectionCustomItemsViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIPopupSelectionCustomItemsViewModel);
    std::vector<int32_t> Ids;  // chosen before
    VelmorGames::ShopItem ShopItem;
};

// OK leaves the choice in the offer.
class UIPopupSelectionCustomItemsView : public UIPopupViewBase<UIPopupSelectionCustomItemsViewModel> {
    VELMOR_CLASS(UIPopupSelectionCustomItemsView);

    void ToggleSlotValueChanged();
    void Confirm();
    void Describe(Description& d) override;
    void Refresh() override;

protected:
    void Bind() override;

private:
    void OnItemClicked(int32_t contentId);
    void ShowPlace(platform::Toggle& place, int32_t contentId);
    void SetItemTexts(int32_t contentId) const;
    const Template::GoodsContentTemplate* FindOption(int32_t contentId) const;

    Link<UIListGoodsView> objItem;
    Link<platform::Toggle> objItemCustomSlot;
    Link<SceneObject> itemRoot, customRoot;
    Link<platform::Label> textItemName, textItemDesc;
    Link<platform::Button> btnCancel, btnConfirm;
    RowList<UIListGoodsView> m_options;
    RowList<platform::Toggle> m_places;
    CustomPlaces m_choice;
};

}  // namespace VelmorGames
