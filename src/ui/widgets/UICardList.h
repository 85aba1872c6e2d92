#pragma once

#include <functional>

#include "ui/lists/UIWrapList.h"
#include "ui/widgets/UICardIconComponent.h"

namespace VelmorGames {

using OnCardClickedDelegate = std::function<void(UICardIconComponent&)>;

// A cell of the list below.
class UICardListItem : public SampleView<UICardItemViewModel> {
    VELMOR_CLASS(UICardListItem);

    // Not called for locked and limited cards.
    OnCardClickedDelegate OnItemClicked;

    void SetLocked(bool isLocked);
    void SetSelected(bool isSelected);
    // Greyed out and with a lock.
    virtual void Lock(bool isLimit);
    virtual void Unlock();
    virtual void OnIconClick(UICardIconComponent& icon);
    UICardIconComponent* Icon() const { return cardIcon; }

    void Describe(Description& d) override { d.Link("cardIcon", cardIcon); }

protected:
    void Bind() override;
    void Unbind() override;

private:
    Link<UICardIconComponent> cardIcon;
    platform::Disposer m_following;
};

// The player's heroes, or some of them, in a grid of icons:
//     m_cards->OnItemClicked = [this](UICardIconComponent& icon) { Pick(icon.GetCardModel()); };
//     m_cards->Bind(Model()->Cards);
class UICardList : public UIWrapList<UICardItemViewModel, UICardListItem> {
    VELMOR_CLASS(UICardList);

    OnCardClickedDelegate OnItemClicked;

protected:
    void UpdateItem(SceneObject* item, int index, int realIndex) override;
    void Show(UICardListItem& cell, const std::shared_ptr<UICardItemViewModel>& model) override;
};

}  // namespace VelmorGames
