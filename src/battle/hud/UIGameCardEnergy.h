#pragma once

#include <string>
#include <vector>

#include "battle/actors/Actor.h"
#include "framework/mvvm/ViewModel.h"
#include "platform/template/Description.h"
#include "ui/widgets/CardKinds.h"

namespace platform {
class Image;
class Label;
}  // namespace platform

namespace VelmorGames {

enum class CardState { Unknown = 0, Idle = 1, InCombat = 2, Cooldown = 3 };

// A hero's card for widgets that lists and screens share.
class UIGameCardViewModel : public ViewModel, public IItemProfessionalModel, public IItemQualityModel {
    VELMOR_CLASS(UIGameCardViewModel);
    using ViewModel::ViewModel;

    Property<CardState> CardStateProperty;
    Property<int> EnergyProperty;
    Ref<Actor> Hero;
    int InitialCost = 0;

    CardState State() const { return CardStateProperty.Value(); }
    void SetState(CardState state) { CardStateProperty.Set(state); }
    CardProfession GetProfession() const override;
    CardQuality GetItemQuality() const override;
};
class UIGamePropViewModel : public ViewModel {
    VELMOR_CLASS(UIGamePropViewModel);
    using ViewModel::ViewModel;
    int DeployCost = 0;
};

// Energy that comes in portions: how many are full, and dots for the one that is being filled.
class UIGameCardEnergy : public Component {
    VELMOR_CLASS(UIGameCardEnergy);

    void SetSlotCount(int slotCount);  // dots for each portion
    void AddEnergy() { SetEnergy(m_energy + 1); }
    void SetEnergy(int count);
    void Consume(int energy) { SetEnergy(m_energy - energy); }
    // All full ones are used up.
    void OnUseAbility();

    void Describe(Description& d) override;

private:
    void Refresh();

    Link<platform::Image> leftSlot, rightSlot;
    std::vector<Link<platform::Image>> dots;
    Link<platform::Label> energyText;
    std::string energyFormat = "<sprite=10><sprite={0}>";
    int m_slotCount = 0, m_energy = 0;
};

}  // namespace VelmorGames
