/*
 * Draws heroes for the player and keeps what influences later draws. FindCall turns the requested
 * kind into a price and a column of weights, CallHeroes checks room, daily limit and payment, and
 * CallOne then draws each hero. Afterwards CountTowardsBoxes opens the reward boxes that the calls
 * have earned. The wishes and the pair of professions, set by requests of their own, shift the
 * weights, and the count of calls without a great hero lives on in the player's state from one
 * request to the next.
 */
#include <algorithm>

#include "protocol/draws_tasks.h"
#include "server/Answers.h"

namespace VelmorGames::LocalServer {

using namespace Protocol;

namespace {

using Kind = C2SHeroLotteryReq::LotteryType;
using DrawRow = Template::DrawTemplate;

constexpr int32_t TEN = 100;   // kinds of ten calls are those of one, and this
constexpr int32_t PURPLE = 5;  // quality

// How readily heroes answer, by the pair of professions that the player calls.
constexpr int32_t DrawRow::* PAIR_WEIGHTS[] = {&DrawRow::TankWarriorWeight, &DrawRow::WizardSniperWeight,
                                               &DrawRow::MedicRangerWeight};

// What a kind of call costs, and which column of the draw table holds its weights. The column is a
// pointer to a member, so one draw serves all kinds.
struct Call {
    int32_t m_item, m_price;
    int32_t DrawRow::* m_weight;
};

template <class Prices>
int32_t PriceOf(const Prices& prices, bool isTen) {
    // Ten calls have a price of their own, not ten times that of one.
    return prices ? (isTen ? prices->TenShootPrice : prices->OneShootPrice) : 0;
}

// Nothing for a kind of call that the game doesn't offer.
std::optional<Call> FindCall(const Game& game, Kind kind) {
    const auto& global = game.m_tables.m_global;
    const bool isTen = int32_t(kind) > TEN;
    // The remainder gives the kind of a single call: 103 is ten calls of kind 3.
    switch (Kind(int32_t(kind) % TEN)) {
        case Kind::SummonBook:
            return Call{CALL_CRYSTALS, PriceOf(global.DrawBaseGroupItemPrice, isTen), &DrawRow::BaseWeight};
        case Kind::Diamond:
            return Call{GEMS, PriceOf(global.DrawBaseGroupDiamondPrice, isTen), &DrawRow::BaseWeight};
        case Kind::Friendship:
            return Call{FRIENDSHIP, PriceOf(global.DrawFriendshipGroupItemPrice, isTen),
                        &DrawRow::FriendshipWeight};
        case Kind::ProfessionSummonBook:
            // Professions count from 1 and the array from 0, so 3 takes the last pair.
            return Call{PROFESSION_CRYSTALS, PriceOf(global.DrawProfessionGroupItemPrice, isTen),
                        PAIR_WEIGHTS[(game.m_player.m_callProfession - 1) % 3]};
        default:
            return std::nullopt;
    }
}

const Template::HeroTemplate& CallOne(Game& game, const Call& call, bool isFirst) {
    PlayerState& player = game.m_player;
    // After so many without one, a great hero comes for certain. Calls for friendship don't count.
    const bool counts = call.m_item != FRIENDSHIP;
    // Counts the present call as well: with a number of 50, the 50th call is certain after 49
    // without.
    const bool isCertain =
        counts && player.m_callsWithoutPurple + 1 >= game.m_tables.m_global.DrawInsureDefaultNum;
    const auto* const row = game.Draw(game.m_tables.m_draws, [&](const DrawRow& draw) {
        // The player's very first call has weights of its own. They come before the rules below,
        // so neither certainty nor wishes affect it.
        if (isFirst && call.m_weight == &DrawRow::BaseWeight) return draw.FirstWeight;
        if (isCertain && draw.DrawClass < PURPLE) return 0;
        const bool isWished = std::ranges::count(player.m_wishes, draw.HeroId) > 0;
        const int64_t increase = isWished ? game.m_tables.m_global.WishlistRateIncrease : 0;
        // A wish raises the weight in parts of WHOLE: an increase of half of WHOLE turns 100 into
        // 150. Fractions are dropped, so a weight of 1 would stay 1.
        return int32_t(draw.*call.m_weight * (WHOLE + increase) / WHOLE);
    });
    if (!row) throw std::runtime_error("nobody answers this call");
    // A great hero starts the count anew, even one that came by luck.
    if (counts) player.m_callsWithoutPurple = row->DrawClass >= PURPLE ? 0 : player.m_callsWithoutPurple + 1;
    return *game.m_tables.m_heroes.Find(row->HeroId);
}

// Each box opens after so many calls since the one before. Behind the last one they begin anew, with the next call:
// until then the player sees all of them open.
void CountTowardsBoxes(Game& game, int32_t calls, S2CHeroLotteryAck& reply) {
    const auto& counts = game.m_tables.m_global.DrawRewardPhaseCounts;
    PlayerState& player = game.m_player;
    if (player.m_callStage >= int32_t(counts.size())) player.m_callStage = 0;
    player.m_callNumber += calls;
    // One request can open several boxes, and what is left over counts for the next. With boxes at
    // 10 and 20 calls, 8 calls and then 10 more make 18: the first box opens, and 8 remain towards
    // the second.
    while (player.m_callStage < int32_t(counts.size())) {
        const int32_t needed = counts[size_t(player.m_callStage)];
        if (needed <= 0 || player.m_callNumber < needed) break;
        player.m_callNumber -= needed;
        ++player.m_callStage;
        for (const auto& content : game.m_tables.m_global.DrawRewardPhaseContents) {
            // The stage has been raised already, so the first box is the one with Order 1.
            if (content.Order != player.m_callStage) continue;
            game.GiveItem(content.ItemId, content.Num, reply.Changes);
            reply.LotteryReward.push_back(
                {.Type = ItemType::Item, .Id = content.ItemId, .Count = content.Num});
        }
    }
}

S2CHeroLotteryAck CallHeroes(Game& game, const C2SHeroLotteryReq& request) {
    using Code = S2CHeroLotteryAck::ResultCode;
    const std::optional<Call> call = FindCall(game, request.Type);
    if (!call) return {.Code = Code::NotAdvanceHero};
    const int32_t calls = int32_t(request.Type) > TEN ? 10 : 1;
    // Room for all of them is needed beforehand, even if some will be dismissed at once, since
    // nobody knows yet who comes.
    if (int32_t(game.m_player.m_heroes.size()) + calls > game.HeroBagSize()) {
        return {.Code = Code::HeroSlotSpaceNotEnough};
    }
    // The calls are allowed together or not at all: with a limit of 100 and 95 made today, ten are
    // refused but a single one still goes.
    if (game.DeedsToday(Deed::Call) + calls > game.m_tables.m_global.DrawDailyLimit) {
        return {.Code = Code::TodayLimitCountIsMax};
    }
    S2CHeroLotteryAck reply;
    // The last of the checks, because it takes the payment.
    if (!game.Pay(call->m_item, call->m_price, reply.Changes)) return {.Code = Code::NotEnough};

    // Must be asked before the calls are counted below. Of ten first calls, only the first one is
    // special.
    const bool hasCalled = game.m_player.m_ever.m_counts.contains(int32_t(Deed::Call));
    for (int32_t i = 0; i < calls; ++i) {
        const auto& record = CallOne(game, *call, !hasCalled && i == 0);
        // Heroes of quality 2 or less are dismissed at once if the player wants it. They enter the
        // archive, where an existing entry is left alone, and appear in the reply without a
        // HeroIndex, but they don't join the player's heroes; their dismissal rewards are given
        // instead.
        if (game.m_player.m_retiresByItself && record.DefaultClass <= 2) {
            game.m_player.m_archive.try_emplace(record.Id, false);
            reply.DrawHeros.push_back({.HeroId = record.Id, .Level = 1, .Quality = record.DefaultClass});
            for (const auto& reward : game.m_tables.m_global.HeroDismissedRewards)
                game.GiveItem(reward.ItemId, reward.Num, reply.Changes);
        } else {
            const Hero& hero = game.AddHero(record.Id, reply.Changes);
            reply.DrawHeros.push_back(
                {.HeroIndex = hero.m_index, .HeroId = record.Id, .Level = 1, .Quality = hero.m_quality});
        }
    }
    game.CountDeed(Deed::Call, calls);
    CountTowardsBoxes(game, calls, reply);
    reply.Code = Code::Success;
    // Read after the counting above, so the client gets the state with these calls included.
    reply.LotteryRewardStage = game.m_player.m_callStage;
    reply.LotteryNumber = game.m_player.m_callNumber;
    reply.DailyLotteryCount = game.DeedsToday(Deed::Call);
    return reply;
}

S2CLotteryInfoAck TellCalls(Game& game, const C2SLotteryInfoReq&) {
    const PlayerState& player = game.m_player;
    return {.LotteryRewardStage = player.m_callStage,
            .LotteryNumber = player.m_callNumber,
            .ProfessionId = player.m_callProfession,
            .WishHeroIds = player.m_wishes,
            .DailyLotteryCount = game.DeedsToday(Deed::Call)};
}

S2CHeroLotteryWishSetAck Wish(Game& game, const C2SHeroLotteryWishSetReq& request) {
    using Code = S2CHeroLotteryWishSetAck::ResultCode;
    const auto mayBeWished = [&](int32_t id) {
        // Exactly once, so a list that names a hero twice is refused.
        return std::ranges::count(request.HeroIds, id) == 1 &&
               std::ranges::any_of(game.m_tables.m_draws,
                                   [id](const DrawRow& draw) { return draw.HeroId == id && draw.WishList; });
    };
    // One hero that can't be wished for refuses the whole list, and the old wishes stay. An empty
    // list passes and clears them.
    if (!std::ranges::all_of(request.HeroIds, mayBeWished)) return {.Code = Code::Error};
    game.m_player.m_wishes = request.HeroIds;
    return {.Code = Code::Success};
}

S2CHeroLotteryProfessiontRefreshAck CallOthers(Game& game,
                                               const C2SHeroLotteryProfessiontRefreshReq& request) {
    using Code = S2CHeroLotteryProfessiontRefreshAck::ResultCode;
    // Checked before the payment. The number picks a column in FindCall, so it must stay between 1
    // and 3.
    if (request.ProfessionId < 1 || request.ProfessionId > 3) return {.Code = Code::Error};
    S2CHeroLotteryProfessiontRefreshAck reply;
    if (!game.Pay(GEMS, game.m_tables.m_global.SwitchProfessionGroupPrice, reply.Changes)) {
        return {.Code = Code::NotEnough};
    }
    game.m_player.m_callProfession = request.ProfessionId;
    reply.Code = Code::Success;
    return reply;
}

}  // namespace

std::vector<Answer> CallAnswers() {
    return {CallHeroes, TellCalls, Wish, CallOthers};
}

}  // namespace VelmorGames::LocalServer
