#pragma once

#include <memory>

#include "ui/core/UIScreenController.h"
#include "ui/widgets/ICardViewModel.h"
#include "ui/widgets/UICardItemViewModel.h"

namespace VelmorGames {

// One of the player's heroes, to be trained and dressed. The card is that of the moment: replies put another
// in its place, so what is drawn or sent goes by its local id.
class UICardDetailsViewModel : public UIScreenViewModel, public ICardViewModel {
    VELMOR_CLASS(UICardDetailsViewModel);
    using UIScreenViewModel::UIScreenViewModel;

    Property<std::shared_ptr<Card>>& GetCardProperty() override { return ReactivePropertyCard; }
    const std::shared_ptr<Card>& CurSelectedCard() const { return ReactivePropertyCard.Value(); }
    // Nothing happens for one whom the player doesn't have.
    void SetCurCardItemVM(const UICardItemViewModel& item) { Choose(item.CardLocalId); }
    void Choose(int localId);
    // Replies put another card in his place. Once he is gone the best one of the others shows.
    void FindAgain();
    void Read(ISerializerStream& stream) override;
    void Write(ISerializerStream& stream) const override;

    Property<std::shared_ptr<Card>> ReactivePropertyCard;
    Command<> GearEquipCmd;     // the best gear that nobody wears
    Command<> GearRemoveCmd;    // all gear comes off
    Command<int> SyncLevelCmd;  // raises the hero to this level
    Command<> IntensifyResCmd;  // he has been raised
};

class UICardDetailsController : public UIScreenControllerOf<UICardDetailsViewModel> {
    VELMOR_CLASS(UICardDetailsController);

    void Wire(UICardDetailsViewModel& model) override;
    void OnGetToForeground(UIScreenViewModel* viewModel) override;

private:
    void DoSyncLevel(int level);
    void DoGearEquip();
    void DoGearRemove();
};

}  // namespace VelmorGames
