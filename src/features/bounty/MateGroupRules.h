#pragma once

#include <memory>
#include <string>

#include "features/bounty/BountyRules.h"
#include "session/model/MateGroupInfo.h"

// Who can sit down in a bond. Knows nothing of screens.
namespace VelmorGames {

// The best copy of each hero among these, the player's own first. An own one of a high quality stays the
// best.
MateGroupInfo::HeroQualities BestCopies(const Cards& cards);

// Everybody who could take the hero's seat: own copies before those of friends, the best first.
Cards MateCandidates(const Cards& cards, int32_t heroId);
// An own copy of so high a quality that nobody else comes into question; null without one.
std::shared_ptr<Card> FindHighOrderMate(const Cards& cards, int32_t heroId);

// "Attack +6%"
std::string MateBuffText(const MateGroupBuff& buff);

}  // namespace VelmorGames
