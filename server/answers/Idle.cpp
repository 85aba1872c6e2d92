/*
 * Pays out the rewards that gather while the player is away. Show and Collect reckon them alike,
 * from m_idleSince to now and up to the VIP rank's limit, but only Collect gives them and starts
 * the span anew. CollectAtOnce sells a further span of QUICK_MS, limited and priced by how often
 * that was done today, and leaves m_idleSince alone.
 */
#include "server/Idle.h"

#include <algorithm>

#include "protocol/modes.h"
#include "server/Answers.h"

namespace VelmorGames::LocalServer {

using namespace Protocol;

namespace {

constexpr int64_t QUICK_MS = 2 * HOUR_MS;

int64_t IdleTime(const Game& game) {
    const int64_t limit = game.Vip().HangupLimitTime * HOUR_MS;
    // A start ahead of the clock counts as no time, not as a negative one. With a limit of 12
    // hours, 15 hours away pay for 12.
    return std::clamp<int64_t>(game.Now() - game.m_player.m_idleSince, 0, limit);
}

// Only shows what waits.
S2CPlayerHangUpDropAck Show(Game& game, const C2SPlayerHangUpDropReq&) {
    S2CPlayerHangUpDropAck reply{.Code = S2CPlayerHangUpDropAck::ResultCode::Success,
                                 .StartTime = game.m_player.m_idleSince};
    for (const ThingProto& reward : IdleRewards(game, game.m_player.m_idleSince, IdleTime(game)))
        reply.Items.push_back({.Type = reward.Type, .Id = reward.Id, .Count = reward.Count});
    return reply;
}

S2CPlayerHangUpDropPickAck Collect(Game& game, const C2SPlayerHangUpDropPickReq&) {
    S2CPlayerHangUpDropPickAck reply{.Code = S2CPlayerHangUpDropPickAck::ResultCode::Success};
    game.GiveAll(IdleRewards(game, game.m_player.m_idleSince, IdleTime(game)), reply.Items);
    // Only after GiveAll, because the rewards are reckoned from the old start.
    game.m_player.m_idleSince = reply.LastGetTime = game.Now();
    game.CountDeed(Deed::IdleRewards);
    return reply;
}

S2CPlayerHangUpFastGetAck CollectAtOnce(Game& game, const C2SPlayerHangUpFastGetReq&) {
    using Code = S2CPlayerHangUpFastGetAck::ResultCode;
    const int32_t done = game.DeedsToday(Deed::QuickIdleRewards);
    const auto& prices = game.m_tables.m_global.QuickHangUpPrices;
    S2CPlayerHangUpFastGetAck reply{.ReceivedCount = done, .LastRefreshTime = game.NextRefresh() - DAY_MS};
    // Past the end of the list the last price holds: with {0, 50, 100} and 5 done, the index is
    // min(5, 2) and the price 100. The test for an empty list keeps size() - 1 from wrapping
    // round.
    const int32_t price = prices.empty() ? 0 : prices[std::min(size_t(done), prices.size() - 1)];
    if (done >= game.Vip().QuickHangupLimit || !game.Pay(GEMS, price, reply.Items)) {
        reply.Code = Code::NotEnough;
        return reply;
    }
    game.GiveAll(IdleRewards(game, game.Now(), QUICK_MS), reply.Items);
    game.CountDeed(Deed::QuickIdleRewards);
    game.CountDeed(Deed::IdleRewards);
    ++reply.ReceivedCount;
    reply.Code = Code::Success;
    return reply;
}

S2CPlayerHangUpFastInfoAck CountQuickOnes(Game& game, const C2SPlayerHangUpFastInfoReq&) {
    return {.ReceivedCount = game.DeedsToday(Deed::QuickIdleRewards),
            .LastRefreshTime = game.NextRefresh() - DAY_MS};
}

}  // namespace

std::vector<Answer> IdleAnswers() {
    return {Show, Collects(Collect), CollectAtOnce, CountQuickOnes};
}

}  // namespace VelmorGames::LocalServer
