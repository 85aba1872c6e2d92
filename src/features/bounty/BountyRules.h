#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "config/Kinds.h"
#include "protocol/mate_groups.h"
#include "session/model/Card.h"
#include "session/model/Goods.h"
#include "tables/players.h"

// Who can go on which bounty. Knows nothing of screens.
namespace VelmorGames {

using BountyQuest = Template::BountyQuestTemplate;
using Cards = std::vector<std::shared_ptr<Card>>;

// Null, with a line in the log, for a task that the tables don't have.
const BountyQuest* FindBountyQuest(int32_t taskId);
// In the colour of the task's quality. One without a name is called by its number.
std::string BountyNameOf(const BountyQuest& quest);
// Of a number of stars.
const char* QualityColorFormat(int32_t star);
// Tasks have every second quality of heroes, the ones without a plus.
constexpr int HeroQualityOf(int star) {
    return 2 * star - 1;
}
// What the table promises for the task, if anything.
std::optional<Goods> BountyRewardOf(const BountyQuest& quest);

// --- Heroes that friends lend

bool IsFriendsHero(const Card& card);
// Null, with a line in the log, for an unknown hero.
std::shared_ptr<Card> CreateAidCard(const Protocol::ForeignAidInfoProto& aid);
Cards CreateAidCards(const std::vector<Protocol::ForeignAidInfoProto>& aids);
// The player's own are told apart by their local ids; of a friend's the kind counts.
bool IsSameHero(const Card& a, const Card& b);

// --- Conditions

// How many of them are what the condition asks for.
int32_t CountFitting(const Cards& heroes, const BountyQuest::HeroCondition& condition);
bool MeetsConditions(const Cards& heroes, const BountyQuest& quest);

// --- The choice

// Heroes for the task: those of the professions that it names, the weakest who are good enough, else the best
// below. None twice. A team has one friend's hero; where none fits, one of the player's own gives up the
// place, and it stays empty if no friend has such a hero at all.
Cards LoadHeroesOn(const Cards& cards, const BountyQuest& quest, bool isTeamTask,
                   bool isPrintDebugLog = false);
// The first one of that profession and quality whose kind isn't taken; else of the next lower quality. Null
// when there is none.
std::shared_ptr<Card> LoadHero(const Cards& cards, const std::vector<int32_t>& selectedIds,
                               int32_t profession, int32_t quality);

}  // namespace VelmorGames
