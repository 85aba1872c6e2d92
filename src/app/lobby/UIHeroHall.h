/*
 * Splits the hero hall into a view model with the shared state, a controller that fills it and
 * talks to the server, and a view that draws it. The view changes the choice and the filter on the
 * view model directly, but leaves training and collecting to the two commands, which the
 * controller subscribes to in Wire.
 */
#pragma once

#include <memory>
#include <vector>

#include "app/lobby/HeroTraining.h"
#include "platform/rx/Collection.h"
#include "ui/core/UIScreenController.h"
#include "ui/core/UIScreenView.h"
#include "ui/lists/RowList.h"
#include "ui/widgets/ItemView.h"
#include "ui/widgets/UICardItemViewModel.h"

namespace platform {
class Button;
class Image;
class Label;
}  // namespace platform

namespace VelmorGames {

class Item;
class UICardIconComponent;
class UICardList;
class UIFilterControl;

// The player's heroes, of whom one is chosen and can be trained, and what has come
// in while the player was away.
class UIHeroHallViewModel : public UIScreenViewModel {
    VELMOR_CLASS(UIHeroHallViewModel);
    using UIScreenViewModel::UIScreenViewModel;

    using Hero = std::shared_ptr<UICardItemViewModel>;

    // Null for none.
    void Choose(const Hero& hero);

    // ListHeroes fills this with new view models each time, so match entries by CardLocalId, not
    // by a pointer kept from before.
    Collection<Hero> Heroes;  // of the chosen profession
    // Set it through Choose, which also moves the selection mark. A chosen hero is the same object
    // as its entry in Heroes; OnCardChanged compares the pointers.
    Property<Hero> ChosenProperty;
    Property<std::vector<std::shared_ptr<Item>>> GainsProperty;  // waiting to be collected
    bool AreGainsKnown = false;                                  // not before the first answer
    Property<int> ProfessionProperty;                            // 0: all

    Command<> TrainCmd, CollectCmd;
};

class UIHeroHallController : public UIScreenControllerOf<UIHeroHallViewModel> {
    VELMOR_CLASS(UIHeroHallController);
    UIHeroHallController() { m_isSlidePanel = true; }

    void Wire(UIHeroHallViewModel& model) override;

private:
    void ListHeroes();
    void OnCardChanged(const std::shared_ptr<Card>& old, const std::shared_ptr<Card>& card);
    void Collect();
    void AskToTrain();
    // Static, so that the answer to the popup can call it without holding on to the controller.
    static void Train(int localId, int level);
};

class UIHeroHallView : public UIScreenView<UIHeroHallViewModel> {
    VELMOR_CLASS(UIHeroHallView);
    UIHeroHallView() { m_sortingLayerName = "Background"; }

    void OnTrainClick() { Model()->TrainCmd.Execute(); }
    void OnCollectClick() { Model()->CollectCmd.Execute(); }

    void Describe(Description& d) override;
    void Refresh() override;

protected:
    void Bind() override;

private:
    void ShowGains();
    void ShowTimeAway();
    void ShowChosen();

    Link<platform::Image> imgPlayer;
    Link<platform::Label> textPlayerName, textPlayerLevel, textPlayerPower;

    Link<platform::Label> textAway, textTimeAway, textNoGains;
    Link<SceneObject> gainBox;
    // The pattern that m_gains is given for the tiles in gainBox.
    Link<ItemView> gain;
    Link<platform::Button> btnCollect;
    RowList<ItemView> m_gains;

    Link<UIFilterControl> filter;
    Link<UICardList> heroes;

    Link<SceneObject> chosenBox;
    Link<UICardIconComponent> chosenCard;
    Link<platform::Label> textHeroName, textHeroLevel, textHint;
    Link<SceneObject> priceBox;
    Link<ItemView> price;
    Link<platform::Button> btnTrain;
    RowList<ItemView> m_prices;
};

}  // namespace VelmorGames
