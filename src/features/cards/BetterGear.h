#pragma once

#include <memory>
#include <vector>

#include "ui/widgets/UICardIconComponent.h"

namespace VelmorGames {

class Card;
class Equip;
class Me;

// What nobody wears and would do the hero more good than what he has on: at most one piece for each slot, in
// their order. Of several the one of the highest level, and of those the one of the best quality.
std::vector<std::shared_ptr<Equip>> FindBetterEquip(const Card& card, const Me& me);

// Tells the icons of heroes when to show a red dot.
class CardAdvice : public ICardAdvice {
public:
    bool HasBetterEquip(const Card& card) const override;
    bool CheckEnhanceable(const Artifact& artifact) const override;
};

}  // namespace VelmorGames
