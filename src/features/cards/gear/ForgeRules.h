#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "config/Templates.h"
#include "session/model/Goods.h"

// What gear grows by, and what of it comes back from the fire.
namespace VelmorGames {

class Card;

// The step that leads to this level at the piece's quality; null when there is none.
const Template::EquipLevelTemplate* FindEquipStep(const Equip& piece, int level);

// Where a piece comes to with so much more experience.
struct Forging {
    int Level = 0;        // reached
    int64_t Exp = 0;      // left over there
    int64_t Charged = 0;  // of what is added, that which costs gold: nothing beyond the last level
};
Forging CheckEquipExp(const Equip& piece, int64_t added);
int64_t ForgeGold(int64_t charged);

// Of one unit as material; 0 for what is none.
int64_t GetSingeExp(const Item& material);

// What comes back for those pieces of the card: each thing once.
std::vector<Goods> BackEquipmentItems(const Card& card, const std::vector<int32_t>& slots);

}  // namespace VelmorGames
