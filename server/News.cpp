/*
 * Works out the number for each red dot from the player's state and the game's tables, changing
 * neither. CountNews asks the tasks, bounties, activities and clubs for their own counts, and
 * counts mails, VIP rewards, bonds and the free quick idle reward itself. All of it goes into one
 * map, where fixed kinds use their enum value as the key and events use a key made from their
 * chapter number.
 */
#include "server/News.h"

#include <algorithm>

#include "protocol/draws_tasks.h"
#include "protocol/profile.h"
#include "server/Game.h"
#include "server/Records.h"
#include "server/answers/Activities.h"
#include "server/answers/Bounties.h"
#include "server/answers/Tasks.h"

namespace VelmorGames::LocalServer {

using namespace Protocol;

namespace {

// Bonds with an empty seat for which the player has a hero.
ptrdiff_t CountBondsToFill(const Game& game) {
    // A bond counts once, however many of its seats could be filled. If it wants heroes 11, 12 and
    // 13 and 11 sits there, owning 12 makes it count, while owning only 11 does not. Each group
    // needs its row in the table, because the result of Find is used at once.
    return std::ranges::count_if(MateGroups(game), [&game](const MateGroupItemProto& group) {
        return std::ranges::any_of(game.m_tables.m_mateGroups.Find(group.Id)->GroupHeros, [&](int32_t hero) {
            const auto sits = [hero](const MateGroupItemHeroProto& mate) {
                return mate.Hero->HeroId == hero;
            };
            // Compares hero ids, not indexes, so one owned copy is enough.
            return std::ranges::count(game.m_player.m_heroes, hero, &Hero::m_id) > 0 &&
                   std::ranges::none_of(group.HeroItems, sits);
        });
    });
}

}  // namespace

std::map<int32_t, int32_t> CountNews(const Game& game) {
    using Kind = NewNoticeProto::TypeEnum;
    using TaskType = C2STaskListReq::TaskType;
    const PlayerState& player = game.m_player;
    const auto& prices = game.m_tables.m_global.QuickHangUpPrices;
    // Free only if the first price in the table is 0 and today's first use is still to come. An
    // empty price list means not free.
    const bool isQuickFree =
        !prices.empty() && prices.front() == 0 && game.DeedsToday(Deed::QuickIdleRewards) == 0;
    // At VIP level 3 with level 1 fetched, and rewards on levels 1 to 5, levels 2 and 3 are
    // counted.
    const auto isRewarded = [&](const auto& level) {
        return level.Level <= game.Vip().Level && !level.Rewardss.empty() &&
               !std::ranges::count(player.m_vipRewards, level.Level);
    };
    std::map<int32_t, int32_t> news;
    // Zeros are entered too, so a kind with nothing new is still in the map.
    const auto count = [&news](Kind kind, ptrdiff_t number) { news[int32_t(kind)] = int32_t(number); };
    count(Kind::Mail, std::ranges::count(player.m_mails, false, &MailItemProto::IsPicked));
    count(Kind::Task, CountFinishedTasks(game, int32_t(TaskType::Main)));
    count(Kind::TaskDaily, CountFinishedTasks(game, int32_t(TaskType::Daily)));
    count(Kind::TaskWeekly, CountFinishedTasks(game, int32_t(TaskType::Weekly)));
    count(Kind::TaskGuide, CountFinishedTasks(game, int32_t(TaskType::Guide)));
    count(Kind::FastHangup, isQuickFree);
    count(Kind::FristChargeEvent, CountEventRewards(game, int32_t(OperateTypeEnum::FirstChargePackage)));
    count(Kind::BountyPersonReward, CountFinishedBounties(game, false));
    count(Kind::BountyTeamReward, CountFinishedBounties(game, true));
    count(Kind::MateGroup, CountBondsToFill(game));
    count(Kind::VipReward, std::ranges::count_if(game.m_tables.m_vipLevels, isRewarded));
    // Chapter 12, for example, gets the key 90012. Rewards of the event and of its club share that
    // one number.
    for (const auto& event : game.m_tables.m_activityChapters)
        news[FIRST_EVENT_NEWS + event.ChapterId] =
            CountEventRewards(game, event.ChapterId) + CountClubRewards(game, event.ChapterId);
    return news;
}

}  // namespace VelmorGames::LocalServer
