#pragma once

#include <memory>
#include <vector>

#include "features/cards/CardDetailComponent.h"
#include "ui/core/UIScreenController.h"
#include "ui/core/UIScreenView.h"
#include "ui/widgets/ICardViewModel.h"

namespace VelmorGames {

class UICardModelComponent;

// A hero as he can be at the very most: null for one whom the tables lack.
std::shared_ptr<Card> HeroAtHisBest(int heroId);

// One hero of the album, and the gift for having met him. Its opener says who it is.
class UIHandbookDetailsViewModel : public UIScreenViewModel, public ICardViewModel {
    VELMOR_CLASS(UIHandbookDetailsViewModel);
    using UIScreenViewModel::UIScreenViewModel;

    // False, with nothing changed, for an unknown hero.
    bool ShowHero(int heroId);
    // The album's hero so many places further on; 0 at its ends.
    int Neighbour(int step) const;
    Property<std::shared_ptr<Card>>& GetCardProperty() override { return ReactivePropertyCard; }

    Property<std::shared_ptr<Card>> ReactivePropertyCard;
    Command<UIHandbookDetailsViewModel*> PickRewardCmd;
    int Id = 0;
};

class UIHandbookDetailsController : public UIScreenControllerOf<UIHandbookDetailsViewModel> {
    VELMOR_CLASS(UIHandbookDetailsController);
    void Wire(UIHandbookDetailsViewModel& model) override;
    void OnCollectRewards(const UIHandbookDetailsViewModel& model);
};

class UIHandbookDetailsView : public UIScreenView<UIHandbookDetailsViewModel> {
    VELMOR_CLASS(UIHandbookDetailsView);

    void NextCard() { Model()->ShowHero(Model()->Neighbour(1)); }
    void PrevCard() { Model()->ShowHero(Model()->Neighbour(-1)); }
    void OpenAttrView();
    void SetModelVisible(bool isVisible);
    void Describe(Description& d) override;
    void OnCreated() override;
    void Refresh() override;
    void OnGetToForeground() override;
    void OnGetToBackground() override;

protected:
    void Bind() override;
    void DoOnscreen() override;

private:
    void SetRewards();

    CardPage m_page;
    Link<UICardModelComponent> objModel;
    Link<platform::Button> btnNextCard, btnPrevCard, btnAttr, btnCollect;
    Link<SceneObject> objCollectReward, objRewardSubTitle;
    Link<platform::Label> textRewardNum, textRewardAvailable, textAlreadyCollected, textCollect;
    Link<platform::Image> imgReward;
};

}  // namespace VelmorGames
