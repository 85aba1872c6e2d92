#pragma once

#include <string>
#include <vector>

#include "battle/behaviours/Hero.h"
#include "framework/mvvm/ViewModel.h"
#include "framework/services/DebugLogger.h"
#include "framework/util/ItemColor.h"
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
    Ref<VelmorGames::Hero> Hero;
    int InitialCost = 0;

    CardState State() const { return CardStateProperty.Value(); }
    void SetState(CardState state) { CardStateProperty.Set(state); }
    CardProfession GetProfession() const override;
    CardElemental GetElemental() const;
    CardQuality GetItemQuality() const override;  // Blue while nobody is known
    ItemColor GetQuality() const;                 // the same number; Unknown while nobody is known
    std::string GetIconPath() const;

private:
    const Template::HeroTemplate* Record() const { return Hero ? Hero->GetActorTemplate() : nullptr; }
    const Card* Spawned() const { return Hero ? Hero->GetSpawnInfo().get() : nullptr; }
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

    const DebugLogger m_logger{"UIGameCardEnergy"};
    Link<platform::Image> leftSlot, rightSlot;
    std::vector<Link<platform::Image>> dots;
    Link<platform::Label> energyText;
    std::string energyFormat = "<sprite=10><sprite={0}>";
    int m_slotCount = 0, m_energy = 0;
};

}  // namespace VelmorGames
