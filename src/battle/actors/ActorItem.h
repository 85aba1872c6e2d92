#pragma once

#include <array>
#include <memory>

#include "battle/actors/ActorComponent.h"

namespace VelmorGames {

class Artifact;
class Card;
class Equip;

// What its card wears, in the hero's numbers and abilities.
class ActorItem : public ActorComponent {
    VELMOR_CLASS(ActorItem);
    static constexpr int HERO_EQUIP_COUNT = 4;
    using ActorComponent::ActorComponent;

    bool Init() override { return InitEquipment(); }
    bool InitEquipment() { return true; }

    // Null for kinds without a card.
    std::shared_ptr<Card> GetCard() const;
    // All that the card wears: the hero has just got it.
    void OnEquipChanged();
    // The card's piece for this slot, or null. `equipId` doesn't matter.
    std::shared_ptr<Equip> AddEquipment(int index, int equipId, const std::shared_ptr<Card>& card);
    // Puts one of the player's own pieces on the card; the numbers in battle stay as they are.
    std::shared_ptr<Equip> AddEquipment(int index, int equipId);
    bool RemoveEquipment(int index);
    void ChangeActorProperty(const Equip& equip, int scale);
    void AddRelic(const std::shared_ptr<Artifact>& artifact);
    void OnEnchantLevelChanged(const std::shared_ptr<Equip>& /*equip*/, int /*oldLvl*/, int /*newLvl*/) {}

private:
    void ChangeProperty(PropertyType type, bool isShare, int value);

    std::array<std::shared_ptr<Equip>, HERO_EQUIP_COUNT> m_equipList;
    std::array<platform::Subscription, HERO_EQUIP_COUNT> m_levels;
};

// The bonds between heroes that the player has made, for those of his own side.
class ActorFetter : public ActorComponent {
    VELMOR_CLASS(ActorFetter);
    using ActorComponent::ActorComponent;

    bool Init() override { return true; }
    // To be called once the hero has its card, which knows whose it is.
    void InitMateGroup(const Card& card);
};

}  // namespace VelmorGames
