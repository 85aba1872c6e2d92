#pragma once

#include <cstdint>
#include <optional>

namespace VelmorGames {

namespace Template {
struct DuplicateTemplate;
struct VIPLevelTemplate;
}  // namespace Template

// What comes in while the player is away: nothing of it is kept here, all follows from when it began.

// Each minute. What the stage doesn't bring, and what depends on a missing rank, isn't there.
struct IdleRates {
    std::optional<int> m_gold, m_playerExp, m_heroExp;
};
IdleRates IdleRatesOf(const Template::DuplicateTemplate* stage, const Template::VIPLevelTemplate* rank);

// Since the last collection; never more than `limit`, nor less than nothing.
int64_t IdleTime(int64_t limit);
// After which nothing more comes in, by the player's rank.
int64_t LongestIdleTime();

// How full the chest is: 0, from two hours on 1, from six on 2.
int IdleChestStage(int64_t start, int64_t now);

// Quick collections: since the last daily refresh, at most a day, and what the next one costs.
int QuickIdleCount();
int QuickIdleLimit();
int QuickIdlePrice();

}  // namespace VelmorGames
