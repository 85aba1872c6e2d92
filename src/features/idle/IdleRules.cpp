/*
 * Works out idle rates, idle time and quick collections from the configuration and the player
 * model, and keeps no state of its own. Where a template is missing, the caller gets empty rates
 * or a fallback number.
 */
#include "features/idle/IdleRules.h"

#include <algorithm>

#include "config/ConfigManager.h"
#include "config/Kinds.h"
#include "config/Templates.h"
#include "framework/services/DebugLogger.h"
#include "framework/services/TimerUtil.h"
#include "session/model/DailyRefresh.h"
#include "session/model/Me.h"

namespace VelmorGames {
namespace {

constexpr int64_t HOUR = TimerUtil::H2MS;

// The increase counts in ten-thousandths: 2500 on an amount of 200 gives 1.25 * 200 = 250.
// Fractions are cut off.
int WithIncrease(int amount, int increase) {
    return static_cast<int>((static_cast<float>(increase) / 10000 + 1) * static_cast<float>(amount));
}

}  // namespace

IdleRates IdleRatesOf(const Template::DuplicateTemplate* stage, const Template::VIPLevelTemplate* rank) {
    IdleRates rates;
    const auto* const row = stage ? ConfigManager::Instance().FindHangUpTemplate(stage->ID) : nullptr;
    if (!row) return rates;
    for (const auto& draw : row->ItemDraws) {
        if (draw.Id == GameDefines::PLAYER_EXP_ITEM_ID) rates.m_playerExp = draw.Num;
        // Player experience has no increase by rank, so it is taken before this check.
        if (!rank) continue;
        if (draw.Id == GameDefines::GOOD_ITEM_ID)
            rates.m_gold = WithIncrease(draw.Num, rank->HangupGoldIncrease);
        if (draw.Id == GameDefines::HERO_EXP_ITEM_ID)
            rates.m_heroExp = WithIncrease(draw.Num, rank->HangupHeroEXPIncrease);
    }
    return rates;
}

// A start that lies ahead of the clock gives a negative difference, which becomes 0.
int64_t IdleTime(int64_t limit) {
    return std::max<int64_t>(
        0, std::min(TimerUtil::CurDateTimeUnix() - Me::Instance()->HangUpStartTime(), limit));
}

int64_t LongestIdleTime() {
    const auto* const rank =
        ConfigManager::Instance().FindVIPLevelTemplate(Me::Instance()->PlayerInfo->VIPLevel);
    return rank ? int64_t{rank->HangupLimitTime} * HOUR : 0;
}

int IdleChestStage(int64_t start, int64_t now) {
    return now < start + 2 * HOUR ? 0 : now < start + 6 * HOUR ? 1 : 2;
}

// The server doesn't tell of the new day: those of the old one stand in the player model until its next answer.
int QuickIdleCount() {
    const Me& me = *Me::Instance();
    const int64_t counted = me.HangUpQuickLastRefreshTime, lastRefresh = NextDailyRefresh() - 24 * HOUR;
    // A count from before the last refresh is void: 3 collections noted yesterday give 0 today.
    // With no refresh time noted (0), the model's count stands.
    return counted > 0 && counted < lastRefresh ? 0 : me.HangUpQuickReceviedCount;
}

int QuickIdleLimit() {
    const int level = Me::Instance()->PlayerInfo->VIPLevel;
    if (const auto* const rank = ConfigManager::Instance().FindVIPLevelTemplate(level))
        return rank->QuickHangupLimit;
    DebugLogger("IdleRules").ErrorFormat("vip template[{0}] not find", level);
    return 1;
}

int QuickIdlePrice() {
    const auto& prices = ConfigManager::Global()->QuickHangUpPrices;
    if (prices.empty()) return 0;
    // Beyond the list the last price goes on: with three prices and 5 done, the index is min(5, 2)
    // = 2. A negative count is raised to 0 first, since as size_t it would become huge.
    const size_t done = static_cast<size_t>(std::max(QuickIdleCount(), 0));
    return prices[std::min(done, prices.size() - 1)];
}

}  // namespace VelmorGames
