#pragma once

#include <memory>
#include <vector>

#include "features/cards/advance/AdvanceRules.h"
#include "platform/rx/Collection.h"
#include "ui/core/UIScreenController.h"
#include "ui/widgets/UICardItemViewModel.h"

namespace VelmorGames {

class Item;

// A hero rises to the next quality, for which others are given up. The flags of the heroes' tiles say who is
// chosen, who fits (PlayEffect), who doesn't (IsLock), and who would be given up (IsMaterial).
class UICardAdvancedViewModel : public UIScreenViewModel, public ISlide {
    VELMOR_CLASS(UICardAdvancedViewModel);
    using UIScreenViewModel::UIScreenViewModel;
    using Hero = std::shared_ptr<UICardItemViewModel>;

    // One helper's place.
    struct Place {
        CardMaterial Rule;
        Hero Helper;  // null while it is empty
    };

    // --- Choosing. Whoever is tapped advances; after him those who are tapped take the places from left to
    // right. False for one who can't advance.
    bool ChooseHero(const Hero& hero);
    void AddHelper(const Hero& hero);
    void Release(const Hero& helper);
    void Clear();
    bool HasAllHelpers() const;
    std::vector<int32_t> HelperIds() const;  // in the order of the places

    // --- The list: those who can advance, then those who can't; the strongest first.
    void List(const CardFilter& filter);
    // From the player's heroes as they are now.
    void Reload();
    Hero Find(int localId) const;

    std::vector<Hero> AllCardItmes;
    Collection<Hero> CardItemCollection;  // those that the filter lets pass
    Property<Hero> AdvancedCardProperty;  // who advances, or null
    std::vector<Place> Places;            // for his helpers
    Command<> ChosenCmd;                  // somebody has been chosen or released
    Command<> CardAdvancedCmd;            // do it
    Command<> UpdateCmd;                  // it has been done; also after several at once
    CardAutoItems AutoCardItems;          // what the game suggests
    Property<bool> HasSmartAdvanced;
    Command<> AutoAdvancedCmd;                 // shows them
    std::vector<std::shared_ptr<Item>> Gains;  // what the last advance has given back, until it is shown

private:
    void RefreshHotPoint() const;
    void RefreshMaterialCardStatus() const;

    CardFilter m_filter;
};

class UICardAdvancedController : public UIScreenControllerOf<UICardAdvancedViewModel> {
    VELMOR_CLASS(UICardAdvancedController);
    UICardAdvancedController() { m_help = {101000159, 101000160}; }

    void Wire(UICardAdvancedViewModel& model) override;
    void DisposingViewModel(ViewModel& viewModel) override;

private:
    void Advanced();
    void NetAdvanced(int localId, const std::vector<int32_t>& helpers);
    void OnAutoAdvancedCmd();
};

}  // namespace VelmorGames
