/*
 * Answers requests about events and keeps their rewards. Progress isn't stored: ProgressOf works
 * it out anew from the player's stages, spending, shares or the clock, and only the number of
 * times that each reward was fetched is kept, in m_activityRewards. Telling, fetching, counting
 * and ending all build on that one calculation. OpenEvents lists what the player is shown, and
 * EndEvents settles events whose time is over by sending what was earned as a letter.
 */
#include "server/answers/Activities.h"

#include <algorithm>
#include <cmath>

#include "protocol/draws_tasks.h"
#include "protocol/profile.h"
#include "server/Answers.h"
#include "server/Records.h"
#include "server/answers/Mail.h"

namespace VelmorGames::LocalServer {

using namespace Protocol;

namespace {

using Activity = Template::ActivityTemplate;
using Progress = S2CActivityInfoAck::ActivityItemProto;

// Three shares, for instance, make 30 points towards the goals of the table.
constexpr int32_t POINTS_PER_SHARE = 10;

// The day's number, from 1 on, counts from the first evening.
int64_t BeginOfDay(const Game& game, double day) {
    // The present day began one day before the next refresh, which need not be at midnight.
    const int64_t today = game.NextRefresh() - DAY_MS;
    // Rounds up to whole days. A player created five hours after a refresh has age 0 until the
    // next one and age 1 from then on, so that day 7 begins five days after the beginning of that
    // second day. The lower bound holds for a creation time that lies ahead of the clock.
    const int64_t age = std::max<int64_t>(0, (today + DAY_MS - 1 - game.m_player.m_createTime) / DAY_MS);
    return today + (int64_t(day) - 1 - age) * DAY_MS;
}

// Works out where the player stands with one reward. Kinds without a case below keep the default
// of CurrentValue and the goal from the table.
Progress ProgressOf(const Game& game, const Activity& activity) {
    const PlayerState& player = game.m_player;
    // Without a condition the goal is 0, which IsFinished doesn't accept, unless a case below sets
    // another one.
    Progress progress{.Id = activity.Id,
                      .FinishValue = activity.FinishCondition ? activity.FinishCondition->Param : 0};
    switch (OperateTypeEnum(activity.ChapterId)) {
        case OperateTypeEnum::GrowPageage:
            // Stage numbers are compared directly, and one beyond the goal is told as the goal
            // itself.
            progress.CurrentValue = std::min<double>(game.LastWonStage(), progress.FinishValue);
            break;
        case OperateTypeEnum::FirstChargePackage:
        case OperateTypeEnum::TotalChargeEvent:
            progress.CurrentValue = std::round(player.m_spent);  // 4.99 are five
            break;
        case OperateTypeEnum::SevenLoginEvent:
            // Both values are points in time here: the reward is due once the clock reaches the
            // beginning of its day, whether or not the player came on the days before. A double
            // holds such milliseconds exactly.
            progress.CurrentValue = double(game.Now());
            progress.FinishValue = double(BeginOfDay(game, progress.FinishValue));
            break;
        case OperateTypeEnum::ShareEvent:
            if (const auto shares = player.m_ever.m_counts.find(int32_t(Deed::Share));
                shares != player.m_ever.m_counts.end()) {
                progress.CurrentValue = shares->second * POINTS_PER_SHARE;
            }
            break;
        default:
            break;
    }
    const auto fetched = player.m_activityRewards.find(activity.Id);
    // An entry may also be 0, as EndEvents leaves one for rewards that weren't reached.
    progress.PickedCount = fetched == player.m_activityRewards.end() ? 0 : fetched->second;
    return progress;
}

bool IsFinished(const Progress& progress) {
    return progress.FinishValue > 0 && progress.CurrentValue >= progress.FinishValue;
}

// An event that has no end of its own is told one that is always years away.
int64_t EventEnd(const Game& game, const Template::ActivityChapterTemplate& event) {
    // The far end moves along with the clock; the others end 30 days after the player's creation,
    // so each player has an end of their own.
    return event.Resident ? game.Now() + 3650 * DAY_MS : game.m_player.m_createTime + 30 * DAY_MS;
}

// The growth fund is for those who have bought it, and for as long as they like.
bool TakesPart(const Game& game, const Activity& activity) {
    const auto* const event = game.m_tables.m_activityChapters.Find(activity.ChapterId);
    if (!event) return false;
    // An event without a shop is open to everybody until its end. One with a shop asks for the
    // pass of the club that has the event's number, and its end isn't looked at.
    if (event->ShopId == 0) return EventEnd(game, *event) > game.Now();
    const auto club = game.m_player.m_clubs.find(activity.ChapterId);
    return club != game.m_player.m_clubs.end() && club->second.m_hasPass;
}

// A limit of 0 counts as 1. With a limit of 3, the reward can be fetched until PickedCount is 3.
bool IsFetched(const Activity& activity, const Progress& progress) {
    return progress.PickedCount >= std::max(1, activity.Limit);
}

// One fetch of each reward is enough here, whatever its limit. An event without any rewards in the
// table counts as fetched.
bool HasFetchedAll(const Game& game, int32_t event) {
    return std::ranges::all_of(game.m_tables.m_activities, [&](const auto& activity) {
        if (activity.ChapterId != event) return true;
        const auto fetched = game.m_player.m_activityRewards.find(activity.Id);
        return fetched != game.m_player.m_activityRewards.end() && fetched->second > 0;
    });
}

// Tells all rewards of the event, also those already fetched or out of reach; an unknown type gets
// an empty list.
S2CActivityInfoAck TellEvent(Game& game, const C2SActivityInfoReq& request) {
    S2CActivityInfoAck reply;
    for (const Activity& activity : game.m_tables.m_activities)
        if (activity.ChapterId == int32_t(request.Type)) reply.Items.push_back(ProgressOf(game, activity));
    return reply;
}

S2CActivityRewardPickAck FetchEventReward(Game& game, const C2SActivityRewardPickReq& request) {
    using Code = S2CActivityRewardPickAck::ResultCode;
    const Activity* const activity = game.m_tables.m_activities.Find(request.Id);
    // The id alone would find the row, but it must also belong to the event that the request
    // names.
    if (!activity || activity->ChapterId != int32_t(request.Type)) return {.Code = Code::Error};
    const Progress progress = ProgressOf(game, *activity);
    // Asked before the goal, so that a reward already taken is told as such even when its event is
    // over by now.
    if (IsFetched(*activity, progress)) return {.Code = Code::Already};
    if (!IsFinished(progress) || !TakesPart(game, *activity)) return {.Code = Code::NotEnough};
    // The first fetch creates the entry at 0 and raises it to 1; from then on the check above sees
    // it.
    ++game.m_player.m_activityRewards[activity->Id];
    S2CActivityRewardPickAck reply{.Code = Code::Success};
    game.GiveAll(activity->Rewards, reply.Changes);
    return reply;
}

// Once a day counts.
S2CShareEventAck Share(Game& game, const C2SShareEventReq& request) {
    using Code = S2CShareEventAck::ResultCode;
    if (!game.m_tables.m_activityChapters.Find(request.ChaterId)) return {.Code = Code::ActivityClose};
    if (game.DeedsToday(Deed::Share) > 0) return {.Code = Code::TodayHasShare};
    // From here on DeedsToday is above 0, which turns down a second share until the day changes.
    game.CountDeed(Deed::Share);
    return {.Code = Code::Success};
}

// Shared heroes have the event's own rewards.
S2CShareEventPickAck FetchShareReward(Game&, const C2SShareEventPickReq&) {
    return {.Code = S2CShareEventPickAck::ResultCode::ActivityClose};
}

}  // namespace

std::vector<EventProto::OpenInfoProto> OpenEvents(const Game& game) {
    std::vector<EventProto::OpenInfoProto> events;
    // With a holder the entry for the rules for minors comes first. Its end is a day from now at
    // each call, so it doesn't run out.
    if (game.m_holder) {
        const int64_t end = game.Now() + DAY_MS;
        events.push_back({.Type = OperateTypeEnum::RealNameAuth, .OverTime = end, .CloseTime = end});
    }
    for (const auto& event : game.m_tables.m_activityChapters) {
        const auto type = OperateTypeEnum(event.ChapterId);
        // Only these kinds vanish once everything is fetched; the others stay listed until their
        // end.
        const bool canBeOver = type == OperateTypeEnum::FirstChargePackage ||
                               type == OperateTypeEnum::SevenLoginEvent ||
                               type == OperateTypeEnum::ShareEvent;
        const bool isOver = canBeOver && HasFetchedAll(game, event.ChapterId);
        // A number from the table that the enumeration doesn't have is left out.
        if (isOver || !GetEnumType(type).Find(event.ChapterId)) continue;
        const int64_t begin = game.m_player.m_createTime, end = EventEnd(game, event);
        if (end > game.Now())
            events.push_back({.Type = type, .OverTime = end, .BeginTime = begin, .CloseTime = end});
    }
    return events;
}

// May be called again and again: what was settled once is passed over.
void EndEvents(Game& game) {
    std::vector<ThingProto> things;
    for (const Activity& activity : game.m_tables.m_activities) {
        const auto* const event = game.m_tables.m_activityChapters.Find(activity.ChapterId);
        if (!event || event->Resident || EventEnd(game, *event) > game.Now()) continue;
        // Once for all: what is reached later earns nothing any more.
        const auto [fetched, isNew] = game.m_player.m_activityRewards.try_emplace(activity.Id);
        // The entry made above stays as the mark that this reward is settled, even at 0. Only one
        // that was new and is finished goes on to 1 and into the letter.
        if (!isNew || !IsFinished(ProgressOf(game, activity))) continue;
        ++fetched->second;
        for (const auto& reward : activity.Rewards)
            things.push_back(ThingRecord(reward));
    }
    // Rewards of all events that have ended go together, not in a letter for each.
    SendForgotten(game, MailItemProto::TypeEnum::ActivityAward, things);
}

// Asks the same three questions as FetchEventReward, so what is counted here can be fetched. A
// reward that may be taken several times counts once.
int32_t CountEventRewards(const Game& game, int32_t event) {
    return int32_t(std::ranges::count_if(game.m_tables.m_activities, [&](const Activity& activity) {
        if (activity.ChapterId != event || !TakesPart(game, activity)) return false;
        const Progress progress = ProgressOf(game, activity);
        return IsFinished(progress) && !IsFetched(activity, progress);
    }));
}

std::vector<Answer> ActivityAnswers() {
    return {TellEvent, Collects(FetchEventReward), Share, Collects(FetchShareReward)};
}

}  // namespace VelmorGames::LocalServer
