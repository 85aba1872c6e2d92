#pragma once

#include <memory>

#include "features/bounty/MateGroupHero.h"
#include "ui/core/UIPopupView.h"
#include "ui/lists/RowList.h"

namespace VelmorGames {

// --- Who takes a seat of a bond. Whoever opens it sees to that, and closes it.

class UIPopupMateGroupActivateViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIPopupMateGroupActivateViewModel);

    void OnItemClick(const UIMateGroupHeroItemViewModel& tapped);
    // Null until the player has tapped somebody.
    std::shared_ptr<Card> Chosen() const { return m_chosen; }

    Collection<std::shared_ptr<UIMateGroupHeroItemViewModel>> CardList;
    Command<UIPopupMateGroupActivateViewModel*> SetCmd;
    Command<> RespCmd;  // the seat is taken

private:
    std::shared_ptr<Card> m_chosen;
};

class UIPopupMateGroupActivateView : public UIPopupViewBase<UIPopupMateGroupActivateViewModel> {
    VELMOR_CLASS(UIPopupMateGroupActivateView);
    void OnCancelClick() { SetResult(DialogResult::Cancel); }
    void OnConfirmClick();
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    Link<SceneObject> rows, list, textEmpty;
    Link<UIMateGroupHeroItemView> objTemplate;
    RowList<UIMateGroupHeroItemView> m_candidates;
};

// --- An own hero of high quality, who needs nobody's help. The answer is OK when he takes the seat.

class UIPopupMateGroupHighOrderActivateViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIPopupMateGroupHighOrderActivateViewModel);
    Property<std::shared_ptr<UIMateGroupHeroItemViewModel>> HeroProperty;
};

class UIPopupMateGroupHighOrderActivateView
    : public UIPopupViewBase<UIPopupMateGroupHighOrderActivateViewModel> {
    VELMOR_CLASS(UIPopupMateGroupHighOrderActivateView);
    void OnConfirmClick() { SetResult(DialogResult::OK); }
    void Refresh() override;
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    Link<UIMateGroupHeroItemView> itemHero;  // optional
    Link<UICardIconComponent> iconHero;
};

}  // namespace VelmorGames
