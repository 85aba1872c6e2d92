#pragma once

#include <memory>
#include <vector>

#include "session/model/Goods.h"

// Who may go back at the gate, and what comes back for them.
namespace VelmorGames {

class Card;

using Cards = std::vector<std::shared_ptr<Card>>;

// To level 1.
bool CanReset(const Card& card);
// For good: common heroes whom nobody links. `kept` are local ids of those who stay in any case.
bool CanRetire(const Card& card, const std::vector<int>& kept);
// To the last quality before the golden ones: those of whom the player has a better copy.
Cards RetreatCandidates(const Cards& cards);

// Whoever goes gives back what his training has cost, and the gear that he wears.
std::vector<Goods> ResetRefund(const Card& card, bool isEquipBack = true);  // false: he keeps it on
std::vector<Goods> RetreatRefund(const Card& card);
std::vector<Goods> RetireRewards(const Cards& cards);

}  // namespace VelmorGames
