/*
 * Handles lending both ways: friends' heroes to the player, the player's heroes to those who ask,
 * and aid for mate groups and bounties. What a friend offers comes from OfferedBy, which the lists
 * shown and the checks on a choice share, so that a hero who was listed can also be picked. What
 * was agreed is kept in the player's state, in m_borrowed, m_lent, m_aidHeroes and m_mateGroups.
 * Borrow only files an application; AnswerRequests settles those that others have made to the
 * player.
 */
#include <algorithm>

#include "protocol/mate_groups.h"
#include "server/Answers.h"
#include "server/Friends.h"
#include "server/Neighbours.h"
#include "server/Records.h"

namespace VelmorGames::LocalServer {

using namespace Protocol;

namespace {

constexpr size_t OFFERED_BY_EACH = 2;  // heroes

std::vector<HeroSummaryInfoProto> OfferedBy(const Game& game, const std::string& id) {
    std::vector<HeroSummaryInfoProto> heroes = GetNeighbour(game, id).m_heroes;
    // The minimum matters, as resize alone would pad a neighbour who has a single hero with an
    // empty second one.
    heroes.resize(std::min(heroes.size(), OFFERED_BY_EACH));
    return heroes;
}

// --- Heroes that friends lend the player

bool IsFrom(const BorrowHeroItemProto& hero, const std::string& master, int32_t heroId) {
    // Several friends may offer the same hero, so a loan is known by its master and its hero
    // together.
    return hero.MasterId == master && hero.HeroSummary->HeroId == heroId;
}

S2CGetBorrowHeroListAck TellOffered(Game& game, const C2SGetBorrowHeroListReq&) {
    S2CGetBorrowHeroListAck reply{
        .MindLinkLevel = LendingLevel(game),
        .OverFriendShip = game.m_player.m_week.m_counts[int32_t(Deed::PointsForLending)]};
    for (const PlayerFriendInfoProto& one : game.m_player.m_friends.Friends) {
        for (const HeroSummaryInfoProto& hero : OfferedBy(game, IdOf(one))) {
            const BorrowHeroItemProto* const lent = FindBorrowed(game, hero.HeroId);
            if (lent && lent->MasterId != IdOf(one)) continue;  // one of each is enough
            BorrowHeroItemProto& offer = reply.Heros.emplace_back();
            offer = {.HeroSummary = hero, .MasterId = IdOf(one), .BorrowName = ""};
            // Where the player has already asked this friend for this hero, the kept record takes
            // the place of the blank offer and brings its status with it.
            for (const BorrowHeroItemProto& borrowed : game.m_player.m_borrowed)
                if (IsFrom(borrowed, IdOf(one), hero.HeroId)) offer = borrowed;
        }
    }
    return reply;
}

S2CBorrowHeroAck Borrow(Game& game, const C2SBorrowHeroReq& request) {
    using Code = S2CBorrowHeroAck::ResultCode;
    auto& borrowed = game.m_player.m_borrowed;
    // Without IsLend the player steps back. An application still at Applying is simply struck out,
    // while a loan that got further has to go through ReturnBorrowed, as in GiveBack.
    if (!request.IsLend) {
        const auto isMeant = [&](const auto& hero) { return IsFrom(hero, request.PlayerId, request.HeroId); };
        const auto asked = std::ranges::find_if(borrowed, isMeant);
        if (asked == borrowed.end()) return {.Code = Code::NotFind};
        if (asked->Status != BorrowHeroItemProto::StatusCode::Applying) {
            return {.Code = ReturnBorrowed(game, isMeant) ? Code::Success : Code::NotFind};
        }
        borrowed.erase(asked);
        return {.Code = Code::Success};
    }
    if (!IsFriend(game, request.PlayerId)) return {.Code = Code::NotFind};
    const std::vector<HeroSummaryInfoProto> offered = OfferedBy(game, request.PlayerId);
    const auto hero = std::ranges::find(offered, request.HeroId, &HeroSummaryInfoProto::HeroId);
    if (hero == offered.end()) return {.Code = Code::NotFind};
    // Has to come before the next two checks. FindBorrowed goes by the hero alone and would find
    // this very application, and a player at the limit would be refused for something already
    // asked.
    if (std::ranges::any_of(
            borrowed, [&](const auto& other) { return IsFrom(other, request.PlayerId, request.HeroId); }))
        return {.Code = Code::Success};  // asked again
    if (FindBorrowed(game, request.HeroId)) return {.Code = Code::IsBorrowOther};
    if (CountBorrowed(game) >= MostBorrowed(game)) return {.Code = Code::Limit};
    borrowed.push_back({.HeroSummary = *hero,
                        .MasterId = request.PlayerId,
                        .Status = BorrowHeroItemProto::StatusCode::Applying,
                        .BorrowName = "",
                        .ApplyCount = 1});
    game.m_player.m_heroAskedTime = game.Now();
    return {.Code = Code::Success};
}

S2CGiveBackBorrowHeroAck GiveBack(Game& game, const C2SGiveBackBorrowHeroReq& request) {
    using Code = S2CGiveBackBorrowHeroAck::ResultCode;
    // Goes by the hero alone, whoever the master is, unlike the withdrawal in Borrow.
    const auto isMeant = [&request](const auto& hero) { return hero.HeroSummary->HeroId == request.HeroId; };
    return {.Code = ReturnBorrowed(game, isMeant) ? Code::Success : Code::Error};
}

// --- The player's own heroes

S2CGetLendHerosAck TellLent(Game& game, const C2SGetLendHerosReq&) {
    return {.Heros = game.m_player.m_lent};
}

// Walks the waiting notices, one for each hero asked for, and lends while deciding which of them
// to drop. A notice goes when its hero is lent or its last applicant refused. Suppose A, B and C
// ask for a hero, and the request refuses A and agrees to B: A is struck out, B gets the hero, and
// C goes with the notice.
S2CBorrowHeroApplyAck AnswerRequests(Game& game, const C2SBorrowHeroApplyReq& request) {
    PlayerState& player = game.m_player;
    S2CBorrowHeroApplyAck reply{.Code = S2CBorrowHeroApplyAck::ResultCode::Success};
    const auto lend = [&](const HeroSummaryInfoProto& hero, const std::string& id) {
        const Neighbour borrower = GetNeighbour(game, id);
        player.m_lent.push_back({.HeroSummary = hero,
                                 .User = id,
                                 .BorrowName = borrower.m_name,
                                 .BorrowGender = GenderEnum(borrower.m_gender)});
        const auto& rules = game.m_tables.m_global.BorrowHero;
        int32_t& earned = player.m_week.m_counts[int32_t(Deed::PointsForLending)];
        // Friendship points stop at a weekly maximum. With a maximum of 100, 10 a loan and 85
        // earned, three loans bring 10, 5 and 0. `earned` refers to the stored count, so loans
        // within one request see each other's points. Without rules there are none.
        const int32_t points = rules ? std::clamp(rules->FriendShipMax - earned, 0, rules->FriendShip) : 0;
        earned += points;
        game.GiveItem(FRIENDSHIP, points, reply.Changes);
    };
    // Whoever is refused goes alone; a hero who is lent has no more applicants.
    std::erase_if(player.m_lendRequests, [&](BorrowHeroNoticeProto& notice) {
        // A copy, because refusing an applicant erases from the notice's own list during the loop.
        const std::vector<BorrowHeroNoticeProto::BorrowHeroNoticeItem> askers = notice.NoticePlayers;
        for (const auto& asker : askers) {
            const auto item = std::ranges::find_if(request.Items, [&](const auto& one) {
                return one.HeroId == notice.HeroSummary->HeroId && one.PlayerId == asker.PlayerId;
            });
            // Applicants whom the request doesn't mention keep waiting.
            if (!request.AllAgree && item == request.Items.end()) continue;
            // AllAgree is asked first, since `item` may then be the end and must not be read. It
            // gives each hero to the first applicant in the notice.
            if (request.AllAgree || item->IsAgree) {
                lend(*notice.HeroSummary, asker.PlayerId);
                return true;
            }
            std::erase_if(notice.NoticePlayers,
                          [&](const auto& one) { return one.PlayerId == asker.PlayerId; });
        }
        return notice.NoticePlayers.empty();
    });
    return reply;
}

// --- Help for mate groups and bounties

S2CForeignAidListAck TellAid(Game& game, const C2SForeignAidListReq&) {
    S2CForeignAidListAck reply;
    for (const PlayerFriendInfoProto& one : game.m_player.m_friends.Friends) {
        for (const HeroSummaryInfoProto& hero : OfferedBy(game, IdOf(one)))
            reply.ForeignAidInfos.push_back({.PlayerId = IdOf(one), .Hero = hero});
    }
    return reply;
}

// Now and then a friend takes one of them along for some hours.
std::vector<std::string> UsersOf(const Game& game, int32_t heroIndex) {
    constexpr int64_t STAY_MS = 3 * HOUR_MS;
    const auto& friends = game.m_player.m_friends.Friends;
    // Worked out from the clock, so the answer stays the same for a whole stay without being
    // saved. With 100 stays gone by, hero 2 has turn 102, which 3 divides, and with 4 friends goes
    // to number 34 % 4 = 2, counted from 0. In the next two stays the hero is at home. The index
    // staggers the heroes.
    const size_t turn = size_t(game.Now() / STAY_MS + heroIndex);
    if (friends.empty() || turn % 3 != 0) return {};
    return {IdOf(friends[turn / 3 % friends.size()])};
}

S2CGetMyAidInfoAck TellOwnAid(Game& game, const C2SGetMyAidInfoReq&) {
    // The users are filled into the reply's copy only; the saved records don't get them.
    S2CGetMyAidInfoAck reply{.Infos = game.m_player.m_aidHeroes};
    for (AidHeroInfoProto& aid : reply.Infos)
        aid.UserdIds = UsersOf(game, aid.Hero->HeroIndex);
    return reply;
}

S2CSetMyAidInfoAck OfferAid(Game& game, const C2SSetMyAidInfoReq& request) {
    using Code = S2CSetMyAidInfoAck::ResultCode;
    auto& offered = game.m_player.m_aidHeroes;
    const auto isMeant = [&request](const auto& aid) { return aid.Hero->HeroIndex == request.HeroIndex; };
    // Also when it is asked twice, after a lost answer.
    const bool isOffered = std::ranges::any_of(offered, isMeant);
    // Removing a hero who isn't on offer succeeds as well, so a repeated removal gets the same
    // answer as the first.
    if (request.IsRemove) std::erase_if(offered, isMeant);
    if (request.IsRemove || isOffered) return {.Code = Code::Success};
    const Hero* const hero = game.FindHero(request.HeroIndex);
    if (!hero || int32_t(offered.size()) >= game.m_tables.m_global.ForeignAidMax)
        return {.Code = Code::Error};
    offered.push_back({.Hero = Summary(game, *hero)});
    return {.Code = Code::Success};
}

S2CMateGroupSetAck SetMate(Game& game, const C2SMateGroupSetReq& request) {
    using Code = S2CMateGroupSetAck::ResultCode;
    const auto* const group = game.m_tables.m_mateGroups.Find(request.Id);
    if (!group) return {.Code = Code::Error};
    MateGroupItemHeroProto mate;
    // An empty AidPlayerId means one of the player's own heroes, found by HeroIndex. A friend's
    // hero is found by AidHeroId among those that friend offers.
    if (request.AidPlayerId.empty()) {
        const Hero* const hero = game.FindHero(request.HeroIndex);
        if (!hero) return {.Code = Code::Error};
        mate.Hero = Summary(game, *hero);
    } else {
        if (!IsFriend(game, request.AidPlayerId)) return {.Code = Code::Error};
        const std::vector<HeroSummaryInfoProto> offered = OfferedBy(game, request.AidPlayerId);
        const auto hero = std::ranges::find(offered, request.AidHeroId, &HeroSummaryInfoProto::HeroId);
        if (hero == offered.end()) return {.Code = Code::Error};
        mate.PlayerId = request.AidPlayerId;
        mate.Hero = *hero;
    }
    // Checked for both kinds of mate, and before anything is saved, so a hero who doesn't belong
    // to the group leaves no empty record behind.
    if (!std::ranges::count(group->GroupHeros, mate.Hero->HeroId)) return {.Code = Code::Error};

    auto& groups = game.m_player.m_mateGroups;
    auto kept = std::ranges::find(groups, request.Id, &MateGroupItemProto::Id);
    // The record of a group is made with its first mate. The iterator is taken from insert, as
    // growing the vector can invalidate the old one.
    if (kept == groups.end()) kept = groups.insert(groups.end(), {.Id = request.Id});
    // A group holds each hero once: a friend's hero replaces the player's own of the same HeroId,
    // and the other way round.
    std::erase_if(kept->HeroItems,
                  [&mate](const auto& one) { return one.Hero->HeroId == mate.Hero->HeroId; });
    kept->HeroItems.push_back(mate);
    return {.Code = Code::Success, .Item = mate};
}

}  // namespace

std::vector<Answer> LendingAnswers() {
    return {TellOffered, Borrow, GiveBack, TellLent, AnswerRequests, TellAid, TellOwnAid, OfferAid, SetMate};
}

}  // namespace VelmorGames::LocalServer
