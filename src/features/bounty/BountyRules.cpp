/*
 * Decides which heroes go on a bounty task and whether given heroes meet its conditions. Needs
 * condenses the quest's conditions into a least quality and a number of places per profession,
 * Candidates sorts who is eligible, and Pick fills the places through LoadHero. For a team task
 * the picks are then cut down to a team with one friend's hero. LoadHero takes the first match it
 * meets, so the weakest are chosen only because the candidates were sorted before. No state is
 * kept between calls.
 */
#include "features/bounty/BountyRules.h"

#include <algorithm>
#include <tuple>

#include "config/ConfigManager.h"
#include "framework/services/DebugLogger.h"
#include "framework/services/LanguageManager.h"
#include "framework/util/OrderedMap.h"

namespace VelmorGames {
namespace {

constexpr const char* BOUNTY_LOGGER = "Bounty";

// What a task asks of everybody, and how many of each profession.
struct Needs {
    // The last condition on quality wins, since each overwrites m_quality. Any other type is taken
    // for a profession.
    explicit Needs(const BountyQuest& quest) {
        for (const auto& condition : quest.HeroConditions) {
            if (condition.Type == BountyConditionType::Quality) {
                m_quality = condition.Param;
            } else {
                m_professions.Set(condition.Param, condition.Num);
            }
        }
    }
    // Each place by its profession.
    std::vector<int32_t> Places() const {
        // Two of profession 1 and one of profession 3 give the places 1, 1, 3. A negative count
        // gives none, where the cast to size_t would otherwise make it huge.
        std::vector<int32_t> places;
        for (const auto& [profession, count] : m_professions)
            places.insert(places.end(), static_cast<size_t>(std::max(count, 0)), profession);
        return places;
    }

    int32_t m_quality = 0;
    OrderedMap<int32_t, int32_t> m_professions;
};

// The weakest first.
Cards Candidates(const Cards& cards, const Needs& needs, bool isFriends) {
    Cards candidates;
    for (const std::shared_ptr<Card>& card : cards) {
        if (IsFriendsHero(*card) == isFriends && needs.m_professions.Contains(card->Profession()))
            candidates.push_back(card);
    }
    // At equal quality the lower kind goes first and then the lower level, so the player's
    // stronger copies are spared.
    std::ranges::stable_sort(candidates, {}, [](const std::shared_ptr<Card>& card) {
        return std::tuple(card->Profession(), card->Quality(), card->Id, card->Level());
    });
    return candidates;
}

// The kinds start empty with each call, so a kind is barred only within one pass. What an earlier
// pass has put into picked stays in front.
void Pick(const Cards& candidates, const Needs& needs, Cards& picked) {
    std::vector<int32_t> kinds;
    for (const int32_t profession : needs.Places()) {
        const std::shared_ptr<Card> hero = LoadHero(candidates, kinds, profession, needs.m_quality);
        // A place that nobody can fill is passed over, so fewer heroes than places may come out.
        if (!hero) continue;
        kinds.push_back(hero->Id);
        picked.push_back(hero);
    }
}

bool HasFriendsHero(const Cards& heroes) {
    return std::ranges::any_of(heroes, [](const auto& hero) { return IsFriendsHero(*hero); });
}

// One friend's hero at most, and nobody below the quality.
Cards MakeTeam(const Cards& picked, const Needs& needs) {
    Cards team;
    for (const int32_t profession : needs.Places()) {
        // Say the places are 1 and 2, and picked holds friends' F1 and F2, then own O1 and O2, all
        // good enough. F1 takes the first place, F2 is refused because the team has a friend's
        // hero by now, and O2 takes the second.
        const auto hero = std::ranges::find_if(picked, [&](const std::shared_ptr<Card>& card) {
            return !std::ranges::count(team, card) && card->Profession() == profession &&
                   card->Quality() >= needs.m_quality && (!IsFriendsHero(*card) || !HasFriendsHero(team));
        });
        if (hero != picked.end()) team.push_back(*hero);
    }
    return team;
}

// The team must not be empty, as stepping back from end() needs a last member. LoadHeroesOn checks
// that.
void MakeRoomForFriend(Cards& team, const Cards& picked, int32_t quality) {
    // MakeTeam let nobody in below the quality, so a different one is a higher one. With quality 3
    // and members of 3, 5 and 3 the 5 leaves; if all have exactly 3, the last one does.
    auto leaving = std::ranges::find_if(team, [=](const auto& card) { return card->Quality() != quality; });
    if (leaving == team.end()) --leaving;
    const int32_t profession = (*leaving)->Profession();
    team.erase(leaving);
    // Searches picked and not the team, because MakeTeam has left out friends' heroes of too low a
    // quality. One of those may come in here.
    const auto friends = std::ranges::find_if(
        picked, [=](const auto& card) { return IsFriendsHero(*card) && card->Profession() == profession; });
    if (friends != picked.end()) team.push_back(*friends);
}

void Print(const char* stage, const BountyQuest& quest, const Cards& heroes) {
    std::string names;
    for (const std::shared_ptr<Card>& hero : heroes)
        names += Format(" {0}({1}/{2}{3})", hero->Name(), hero->Profession(), hero->Quality(),
                        IsFriendsHero(*hero) ? ", friend" : "");
    DebugLogger(BOUNTY_LOGGER).Log(Format("Task {0}, {1}:{2}", quest.Id, stage, names));
}

}  // namespace

// --- Tasks

const BountyQuest* FindBountyQuest(int32_t taskId) {
    const BountyQuest* const quest = ConfigManager::Instance().FindBountyQuestTemplate(taskId);
    if (!quest) DebugLogger(BOUNTY_LOGGER).Error(Format("There is no task {0}.", taskId));
    return quest;
}

const char* QualityColorFormat(int32_t star) {
    constexpr const char* COLOURS[] = {"#43befe", "#c67cff", "#ffbe22", "#ff5353", "#ff7928"};  // from 2 to 6
    // Star 3 takes COLOURS[1]; anything outside 2 to 6 gets the last colour and never reaches the
    // array.
    return star >= 2 && star <= 6 ? COLOURS[star - 2] : "#1edd0b";
}

std::string BountyNameOf(const BountyQuest& quest) {
    // An id below 1 means that there is no text to look up.
    const std::string name = quest.NameText < 1 ? "" : LanguageManager::GetText(quest.NameText);
    return Format("<color={0}>{1}</color>", QualityColorFormat(quest.Star),
                  name.empty() ? std::to_string(quest.Id) : name);
}

std::optional<Goods> BountyRewardOf(const BountyQuest& quest) {
    if (!quest.Rewards) return {};
    Goods reward;
    reward.SetGoods(*quest.Rewards);
    return reward;
}

// --- Friends' heroes

bool IsFriendsHero(const Card& card) {
    return !card.FriendPlayerId.empty();
}

std::shared_ptr<Card> CreateAidCard(const Protocol::ForeignAidInfoProto& aid) {
    // A record without a hero and one whose hero can't be made both end as null; the log names the
    // first as hero 0.
    const std::shared_ptr<Card> card = aid.Hero ? Card::CreateFormHeroSummaryInfoProto(*aid.Hero) : nullptr;
    if (card) {
        card->FriendPlayerId = aid.PlayerId;
        card->SetLevel(std::max(card->Level(), 1));
    } else {
        DebugLogger(BOUNTY_LOGGER).Error(Format("There is no hero {0}.", aid.Hero ? aid.Hero->HeroId : 0));
    }
    return card;
}

Cards CreateAidCards(const std::vector<Protocol::ForeignAidInfoProto>& aids) {
    Cards cards;
    for (const Protocol::ForeignAidInfoProto& aid : aids) {
        // Unknown heroes are left out, so positions in the result needn't match those in aids.
        if (const std::shared_ptr<Card> card = CreateAidCard(aid)) cards.push_back(card);
    }
    return cards;
}

bool IsSameHero(const Card& a, const Card& b) {
    if (a.FriendPlayerId != b.FriendPlayerId) return false;
    // The owners are equal at this point, so looking at one card tells for both whether they are a
    // friend's.
    return IsFriendsHero(a) ? a.Id == b.Id : a.LocalId == b.LocalId;
}

// --- Conditions

int32_t CountFitting(const Cards& heroes, const BountyQuest::HeroCondition& condition) {
    // For quality Param is a minimum, for a profession it must match exactly.
    return static_cast<int32_t>(
        std::ranges::count_if(heroes, [&condition](const std::shared_ptr<Card>& hero) {
            return condition.Type == BountyConditionType::Quality ? hero->Quality() >= condition.Param
                                                                  : hero->Profession() == condition.Param;
        }));
}

bool MeetsConditions(const Cards& heroes, const BountyQuest& quest) {
    // Each condition looks at all heroes, so one hero can count for a quality and a profession at
    // once. A quest without conditions is met even by nobody.
    return std::ranges::all_of(quest.HeroConditions, [&heroes](const auto& condition) {
        return CountFitting(heroes, condition) >= condition.Num;
    });
}

// --- The choice

std::shared_ptr<Card> LoadHero(const Cards& cards, const std::vector<int32_t>& selectedIds,
                               int32_t profession, int32_t quality) {
    // The bar drops by one each round. With quality 3 and free heroes of 1 and 2, the round for 3
    // finds nobody and the round for 2 finds the better one, although the weaker stands first in
    // the list.
    for (int32_t least = std::max(quality, 0); least >= 0; --least) {
        const auto hero = std::ranges::find_if(cards, [&](const std::shared_ptr<Card>& card) {
            return card->Profession() == profession && card->Quality() >= least &&
                   !std::ranges::count(selectedIds, card->Id);
        });
        if (hero != cards.end()) return *hero;
    }
    return nullptr;
}

Cards LoadHeroesOn(const Cards& cards, const BountyQuest& quest, bool isTeamTask, bool isPrintDebugLog) {
    const auto print = [&](const char* stage, const Cards& heroes) {
        if (isPrintDebugLog) Print(stage, quest, heroes);
    };
    const Needs needs(quest);
    Cards picked;
    // Friends' heroes have to be picked first: MakeTeam searches from the front, and so prefers
    // them to own ones.
    if (isTeamTask) Pick(Candidates(cards, needs, true), needs, picked);
    print("friends", picked);
    // A friend's hero and an own one may be of one kind.
    Pick(Candidates(cards, needs, false), needs, picked);
    print("all who could go", picked);
    // A personal task keeps heroes below the quality too, so the result may still fail
    // MeetsConditions.
    if (!isTeamTask) return picked;

    Cards team = MakeTeam(picked, needs);
    print("team", team);
    // Only a full team without a friend's hero gives somebody up. An empty one is excluded by
    // itself, since with a HeroNum of 0 it would count as full.
    if (!team.empty() && !HasFriendsHero(team) && static_cast<int32_t>(team.size()) >= quest.HeroNum)
        MakeRoomForFriend(team, picked, needs.m_quality);
    print("chosen", team);
    return team;
}

}  // namespace VelmorGames
