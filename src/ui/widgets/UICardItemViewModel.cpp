/*
 * Copies a card's numbers into plain fields, from which the getters for filters answer, and takes
 * them anew with each RefreshCard.
 */
#include "ui/widgets/UICardItemViewModel.h"

namespace VelmorGames {

UICardItemViewModel::UICardItemViewModel(std::shared_ptr<VelmorGames::Card> card) {
    RefreshCard(std::move(card));
}

UICardItemViewModel::UICardItemViewModel(MessageBroker& aggregator, std::shared_ptr<VelmorGames::Card> card)
    : ViewModel(aggregator) {
    RefreshCard(std::move(card));
}

void UICardItemViewModel::RefreshCard(std::shared_ptr<VelmorGames::Card> card) {
    Card = std::move(card);
    if (!Card) return;
    CardLocalId = Card->LocalId;
    Quality = Card->Quality();
    isHaveCard = true;
    Power = Card->GetPowerValue();
    if (const Template::HeroTemplateX* const hero = Card->Template()) {
        TemplateID = hero->Id;
        Faction = hero->Elemental;
        DefaultQuality = hero->DefaultClass;
        Profession = hero->Profession;
    }
}

void UICardItemViewModel::Refresh() {
    if (Card) Power = Card->GetPowerValue();
}

CardElemental UICardItemViewModel::GetItemElemental() const {
    // The hero table holds a bit's number and the filters want the bit: 3 becomes 1 << 3, which is
    // 8. Shifting by a negative number or past the int's width is undefined, so numbers outside 0
    // to 30 count as Neutral.
    const bool isKnown = Faction >= 0 && Faction < 31;
    return isKnown ? static_cast<CardElemental>(1 << Faction) : CardElemental::Neutral;
}

}  // namespace VelmorGames
