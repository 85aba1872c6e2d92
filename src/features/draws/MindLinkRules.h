#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

#include "ui/core/ReplyTips.h"

namespace VelmorGames {

class Card;
class UICardItemViewModel;

// What both screens of the mind link go by: who teaches, who may sit down, and what seats cost.
namespace MindLinkRules {

// The best heroes, whose level the others take; fewer when the player owns fewer.
std::vector<std::shared_ptr<Card>> Sources();
// Those behind the first so many who are free, the best ones first.
std::vector<std::shared_ptr<UICardItemViewModel>> Candidates(int skipped,
                                                             const std::function<bool(const Card&)>& isFree);

// Which purchase of a seat the next one is, for each currency: both have prices of their own.
struct Purchases {
    int m_mindCrystal = 1, m_diamond = 1;

    // The server may have sold fewer than were asked for.
    void Add(int seats, bool isForDiamonds) { (isForDiamonds ? m_diamond : m_mindCrystal) += seats; }
};

// How many seats these mind crystals buy, at most so many, and for how many of them.
struct Offer {
    int m_seats = 0, m_price = 0;
};
Offer FindOffer(const Purchases& purchases, int mindCrystals, int most);

// What the player hears of refusals.
inline constexpr ReplyTip UNLOCK_REFUSED[] = {{2, "UI_MSG_NOT_ENOUGH"},
                                              {3, "UI_SPIRITUALLINK_MSG_SLOT_IS_MAX"}};
inline constexpr ReplyTip PUT_REFUSED[] = {{2, "UI_SPIRITUALLINK_MSG_SLOT_COOLDOWN_ING"},
                                           {3, "UI_SPIRITUALLINK_MSG_SLOT_EXIST_OTHER_HERO"},
                                           {4, "UI_SPIRITUALLINK_MSG_SLOT_ALREADY_SET"}};
inline constexpr ReplyTip OUT_REFUSED[] = {{2, "UI_SPIRITUALLINK_MSG_SLOT_NO_HERO"}};
inline constexpr ReplyTip COOLDOWN_REFUSED[] = {{2, "UI_MSG_NOT_ENOUGH"},
                                                {3, "UI_SPIRITUALLINK_MSG_SLOT_UNLOCK"}};

// In diamonds, for the rest of a seat's cool-down: whole hours count, the last one is free.
int CoolDownPrice(int64_t end, int64_t now);

}  // namespace MindLinkRules
}  // namespace VelmorGames
