#pragma once

#include <memory>
#include <string_view>

#include "platform/rx/Collection.h"
#include "ui/core/UIPopupView.h"
#include "ui/widgets/UICardItemViewModel.h"

namespace platform {
class RecyclingList;
}

namespace VelmorGames {

class UICardItemView;
class UIFilterControl;

// One hero out of many: for a seat of the mind link, for a friend's bounty, for whoever asks.
//
//     AskPopup<UIPopupSelectCardViewModel>([&](auto& popup) { popup.CardList.AddRange(candidates); },
//                                          [this](DialogResult result, auto& popup) {
//                                              if (result == DialogResult::Yes) Choose(popup.SelectedCard);
//                                          }).EndWith(Disposer());
class UIPopupSelectCardViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIPopupSelectCardViewModel);

    Collection<std::shared_ptr<UICardItemViewModel>> CardList;  // all of them
    Collection<std::shared_ptr<UICardItemViewModel>> BindList;  // those that the filter lets pass
    std::shared_ptr<Card> SelectedCard;                         // never null with the answer Yes

    // Nobody is chosen afterwards, so that nobody is confirmed unseen.
    void Filter(const CardFilter& filter);
};

class UIPopupSelectCardView : public UIPopupViewBase<UIPopupSelectCardViewModel> {
    VELMOR_CLASS(UIPopupSelectCardView);

    void Sure();
    void Cancel() { SetResult(DialogResult::No); }
    void Describe(Description& d) override;

protected:
    void Bind() override;
    void Unbind() override;
    void DoArrange() override;

private:
    void SetCardData(SceneObject& cell, int index);
    void OnItemClick(const UICardItemView& chosen);
    void RefreshLoopScrollView(bool isFilterFaction, int filterId);
    void Refill();

    Link<platform::RecyclingList> view;
    Link<UIFilterControl> filterControl;
};

}  // namespace VelmorGames
