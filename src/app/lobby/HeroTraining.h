#pragma once

#include <cstdint>
#include <vector>

namespace VelmorGames {

class Card;
class Me;

// What it takes to raise one of the player's heroes by a level, and whether it can be done now.
struct HeroTraining {
    enum class Refusal {
        None,
        Linked,         // the mind link gives it its level
        HighestLevel,   // of all heroes
        QualityTooLow,  // for another level
        TeamTooLow,     // the six best heroes don't all have TeamLevel
        TooFewMaterials,
    };
    struct Price {
        int32_t ItemId;
        int32_t Count;
    };

    Refusal Reason = Refusal::None;
    int32_t Level = 0;          // it leads to
    int32_t TeamLevel = 0;      // 0 when nothing is asked of the team
    std::vector<Price> Prices;  // of what costs something

    bool IsPossible() const { return Reason == Refusal::None; }
};

HeroTraining NextTraining(const Card& card, const Me& me);

}  // namespace VelmorGames
