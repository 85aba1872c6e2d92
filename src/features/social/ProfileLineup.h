#pragma once

#include <deque>
#include <memory>
#include <vector>

#include "features/social/UIPlayerLineupItem.h"
#include "ui/core/UIPopupView.h"
#include "ui/lists/RowList.h"
#include "ui/widgets/UICardList.h"

namespace VelmorGames {

class UIFilterControl;

// Which of the player's heroes others see: one copy of a hero, each in his own seat.
class UIPopupProfileFormationEditConfirmViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIPopupProfileFormationEditConfirmViewModel);
    using Tile = std::shared_ptr<UICardItemViewModel>;

    std::vector<Tile> CardList;  // who can be chosen; the opener fills it
    Collection<Tile> BindList;   // those of one profession
    std::vector<int> Formation;  // local ids by seat; -1 where nobody sits

    // As it is now. Whoever is gone, or sits beyond the last seat, leaves.
    void InitLineup(size_t seats);
    // Takes the first free seat, or gets up again. False when every seat is taken.
    bool OnItemClicked(int localId);
    void GetFilterCards(bool isFilterFaction, int filterID);

private:
    void CheckLock();
};

class UIPopupProfileFormationEditConfirmView
    : public UIPopupViewBase<UIPopupProfileFormationEditConfirmViewModel> {
    VELMOR_CLASS(UIPopupProfileFormationEditConfirmView);

    void OnConfirmClick();
    void OnCancelClick() { SetResult(DialogResult::Cancel); }
    void Refresh() override;
    void Describe(Description& d) override;

protected:
    void Bind() override;
    void Unbind() override;

private:
    void OnItemClicked(const std::shared_ptr<Card>& card);

    std::vector<Link<SceneObject>> objLineupSlots;
    Link<UIPlayerLineupItemView> objCardItem;
    Link<UICardList> listCards;
    Link<UIFilterControl> filterControl;
    std::deque<RowList<UIPlayerLineupItemView>> m_seats;
};

}  // namespace VelmorGames
