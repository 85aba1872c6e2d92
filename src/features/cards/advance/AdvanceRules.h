#pragma once

#include <cstdint>
#include <memory>
#include <vector>

namespace VelmorGames {

class Card;

// What an advance asks for: so many heroes of exactly that quality.
struct CardMaterial {
    int32_t Id = 0;    // the quality
    int32_t Type = 0;  // HelperKind; others fit nobody
    int32_t Num = 1;

    // Never the hero himself.
    bool Fits(const Card& hero, const Card& helper) const;
    bool operator==(const CardMaterial&) const = default;
};

using Cards = std::vector<std::shared_ptr<Card>>;

// For a hero's next quality, in the order of the table. Empty when he can't advance.
std::vector<CardMaterial> HelpersFor(const Card& hero);
// The same with one entry for each helper: the places that the screen shows.
std::vector<CardMaterial> HelperPlaces(const Card& hero);
// Each of the lines can be met out of these heroes. A hint: one of them may be counted for several lines.
bool CouldAdvance(const Card& hero, const Cards& heroes);

// What the player is asked before these heroes are given up: the key of the question, or null.
const char* AdvanceQuestion(const Card& hero, const Cards& helpers);

// One advance of many that the game suggests.
struct CardAutoItemModel {
    std::shared_ptr<VelmorGames::Card> Card;
    Cards Materials;
    std::shared_ptr<VelmorGames::Card> NewCard;  // what becomes of him, to be shown
    bool IsSelcted = true;                       // the player wants it
};
using CardAutoItems = std::vector<std::shared_ptr<CardAutoItemModel>>;

// Nobody is in two of them. First those that take only spare common heroes; only where there are none,
// `isSmart` ones, which need to be looked at.
CardAutoItems FindAdvances(const Cards& heroes, bool& isSmart);

}  // namespace VelmorGames
