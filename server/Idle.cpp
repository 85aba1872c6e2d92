/*
 * Turns a stretch of time into idle income by one row of rates, which the last stage won selects.
 * IdleAmount gives an item's plain amount, while IdleRewards also applies Rate and the VIP
 * increases and adds gear. Nothing is stored here, so the caller has to keep the start of the
 * stretch.
 */
#include "server/Idle.h"

#include <algorithm>

namespace VelmorGames::LocalServer {
namespace {

using Draw = Template::HangUpTemplate::ItemDraw;

int64_t AmountOf(const Draw& draw, int64_t ms) {
    return draw.Time > 0 ? ms * draw.Num / draw.Time : 0;
}

const Template::HangUpTemplate* RatesOf(const Game& game) {
    // The last row that fits wins, so the rows have to stand in rising order of ID.
    const Template::HangUpTemplate* reached = nullptr;
    for (const auto& row : game.m_tables.m_idleRewards) {
        if (row.ID <= std::max(game.LastWonStage(), 510101)) reached = &row;
    }
    return reached;
}

}  // namespace

int64_t IdleAmount(const Game& game, int32_t item, int64_t ms) {
    const auto* const rates = RatesOf(game);
    if (!rates) return 0;
    const auto draw = std::ranges::find(rates->ItemDraws, item, &Draw::Id);
    return draw == rates->ItemDraws.end() ? 0 : AmountOf(*draw, ms);
}

std::vector<Protocol::ThingProto> IdleRewards(const Game& game, int64_t start, int64_t ms) {
    std::vector<Protocol::ThingProto> rewards;
    const auto* const rates = RatesOf(game);
    if (!rates) return rewards;
    // Counted by the clock, not since the last collection: whoever collects often loses nothing.
    const auto cameIn = [start, ms](const auto& until) { return until(start + ms) - until(start); };
    for (const auto& draw : rates->ItemDraws) {
        const int64_t increase = draw.Id == GOLD       ? game.Vip().HangupGoldIncrease
                                 : draw.Id == HERO_EXP ? game.Vip().HangupHeroEXPIncrease
                                                       : 0;
        // Both divisions round down: 7 with a Rate of 10000 and an increase of 2000 become 8.
        const int64_t count = cameIn([&](int64_t time) {
            return AmountOf(draw, time) * draw.Rate / WHOLE * (WHOLE + increase) / WHOLE;
        });
        if (count > 0) rewards.push_back({.Type = ItemType::Item, .Id = draw.Id, .Count = int32_t(count)});
    }
    // Now and then a piece of gear, of a kind that the hour decides.
    for (const auto& drop : rates->DropTimes) {
        // With a Time of 1000, going from 1500 to 2700 passes 2000 and gives one piece; split at
        // 2100 it gives one and then none.
        const int64_t count = drop.Time > 0 ? cameIn([&](int64_t time) { return time / drop.Time; }) : 0;
        for (int64_t i = 1; i <= count; ++i) {
            // Depends only on the start, i and Time, so asking again names the same pieces. A
            // chance of 20 means profession 3 and slot 4.
            const int64_t chance = (start / 1000 + i * drop.Time) * 2654435761 >> 16;
            const int32_t id = GearId(int32_t(chance % PROFESSIONS + 1), drop.ClassId, 0,
                                      int32_t(chance / PROFESSIONS % GEAR_SLOTS + 1));
            if (game.m_tables.m_gear.Find(id))
                rewards.push_back({.Type = ItemType::Equip, .Id = id, .Count = 1});
        }
    }
    return rewards;
}

}  // namespace VelmorGames::LocalServer
