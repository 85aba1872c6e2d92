/*
 * Answers the client's requests about the bounty board and the clubs' reward ladders, and carries
 * both over into new days and seasons. The board is m_player.m_bounties: AddTasks draws tasks onto
 * it by the player's bounty level, Start sends heroes out on them, and Finish takes them off,
 * pays, and counts them towards the next level. The clubs are m_player.m_clubs, keyed by event;
 * Visit creates one on first use, ScoreForClubs raises its score, and FetchStep hands out what
 * that score has reached. BeginBountyDay and BeginClubSeasons reckon from the game's next refresh.
 * When a season is over, unclaimed rewards are mailed before the club is replaced.
 */
#include "server/answers/Bounties.h"

#include <algorithm>

#include "config/Templates.h"
#include "protocol/bounty.h"
#include "server/Answers.h"
#include "server/Friends.h"
#include "server/Neighbours.h"
#include "server/Records.h"
#include "server/answers/Mail.h"

namespace VelmorGames::LocalServer {

using namespace Protocol;

namespace {

using Quest = Template::BountyQuestTemplate;

// Null when the tables don't hold the task's quest. IsOfType and IsFinished then say false, so
// such a task stays on the board: neither a refresh nor a quick pick touches it.
const Quest* QuestOf(const Game& game, const BountyTaskInfoProto& task) {
    return game.m_tables.m_bounties.Find(task.TaskId);
}

bool IsOfType(const Game& game, const BountyTaskInfoProto& task, int32_t type) {
    const Quest* const quest = QuestOf(game, task);
    return quest && quest->Type == type;
}

// A StartTime of 0 marks a task that nobody has begun. Quest times are in hours: with a Time of 8,
// a task begun at 09:00 is finished once the clock is past 17:00, not at that very moment.
bool IsFinished(const Game& game, const BountyTaskInfoProto& task) {
    const Quest* const quest = QuestOf(game, task);
    return quest && task.StartTime > 0 && task.StartTime + quest->Time * HOUR_MS < game.Now();
}

const Template::BountyLevelTemplate* LevelOf(const Game& game) {
    return game.m_tables.m_bountyLevels.Find(game.m_player.m_bountyLevel);
}

// The quality comes first: rather the same task twice than one of another quality.
const Quest* DrawQuest(Game& game, int32_t type, int32_t star, int32_t reward) {
    // A weight of 0 keeps a quest out of the draw, so type and star are strict in each of the
    // tries below, and only the last test changes.
    const auto draw = [&](const auto& fits) {
        return game.Draw(game.m_tables.m_bounties, [&](const Quest& quest) {
            return quest.Type == type && quest.Star == star && fits(quest) ? quest.Weight : 0;
        });
    };
    const auto isNew = [&game](const Quest& quest) {
        return !std::ranges::count(game.m_player.m_bounties, quest.Id, &BountyTaskInfoProto::TaskId);
    };
    const auto isWanted = [reward](const Quest& quest) { return quest.RewardType == reward; };
    // Three tries, each giving up something: first a quest that isn't on the board and has the
    // wanted reward, then a new one with any reward, and last one with the wanted reward that is
    // on the board already. If even that finds nothing, the result is null and AddTasks stops.
    const Quest* quest = draw([&](const Quest& one) { return isNew(one) && isWanted(one); });
    if (!quest) quest = draw(isNew);
    return quest ? quest : draw(isWanted);
}

// The refresh with which this day began.
int64_t DayBegin(const Game& game) {
    return game.NextRefresh() - DAY_MS;
}

// Adds up to count tasks of this type. A count of 0 or less adds none, and so does a bounty level
// that the tables don't know. The star and the reward are drawn first, from the rows of the level,
// and the quest is then chosen to suit them.
void AddTasks(Game& game, int32_t type, int32_t count) {
    std::vector<BountyTaskInfoProto>& tasks = game.m_player.m_bounties;
    const auto* const level = LevelOf(game);
    for (int32_t i = 0; level && i < count; ++i) {
        const auto* const drop = game.Draw(level->Dropss, [](const auto& row) { return row.Weight; });
        const auto* const reward = game.Draw(level->RewardTypes, [](const auto& row) { return row.Weight; });
        const Quest* const quest =
            drop && reward ? DrawQuest(game, type, drop->Star, reward->RewardId) : nullptr;
        if (!quest) return;
        // The lowest free place, counted from 1: with 1, 2 and 4 taken, the new task gets 3.
        // Requests name tasks by their place, so no two may share one.
        int32_t place = 1;
        while (std::ranges::count(tasks, place, &BountyTaskInfoProto::TaskIndex))
            ++place;
        // Stamped with the beginning of the day, not with this moment, so that tasks drawn at
        // different hours of one day grow old together.
        tasks.push_back({.TaskId = quest->Id, .RefreshTime = DayBegin(game), .TaskIndex = place});
    }
}

// Takes away the tasks of one type that nobody has begun and that were drawn before the given
// time. The comparison is strict, which is why callers pass Now() + 1 to include this very moment.
// Tasks under way stay, whatever their age, since heroes are out on them.
void RemoveWaiting(Game& game, int32_t type, int64_t before) {
    std::erase_if(game.m_player.m_bounties, [&](const BountyTaskInfoProto& task) {
        return task.StartTime == 0 && task.RefreshTime < before && IsOfType(game, task, type);
    });
}

// Finished tasks of the stars that the next level asks for lead to it.
void CountTowardsLevel(Game& game, const Quest& quest) {
    PlayerState& player = game.m_player;
    const auto* const next = game.m_tables.m_bountyLevels.Find(player.m_bountyLevel + 1);
    // At the highest level there is no next one, and the counters stay as they are.
    if (!next || quest.Star < next->StarCondition) return;
    ++(quest.Type == BountyType::Team ? player.m_teamBounties : player.m_personalBounties);
    // Both conditions must be met. If the next level asks for 3 personal and 2 team tasks, a
    // player with 5 and 1 still waits for a team task.
    if (player.m_personalBounties < next->PersonCondition || player.m_teamBounties < next->TeamCondition)
        return;
    ++player.m_bountyLevel;
    // Both counters begin anew, so what went beyond the conditions isn't carried over: in that
    // example the 2 spare personal tasks are lost.
    player.m_personalBounties = player.m_teamBounties = 0;
}

S2CBountyInfoAck TellBoard(Game& game, const C2SBountyInfoReq&) {
    const PlayerState& player = game.m_player;
    return {.Tasks = player.m_bounties,
            .PersonFinishNum = player.m_personalBounties,
            .TeamFinishNum = player.m_teamBounties,
            .Level = player.m_bountyLevel};
}

S2CBountyRefreshAck RefreshBoard(Game& game, const C2SBountyRefreshReq&) {
    using Code = S2CBountyRefreshAck::ResultCode;
    const auto& rules = game.m_tables.m_global.BountyPersonRefresh;
    S2CBountyRefreshAck reply;
    // Without rules in the tables there are no refreshes at all.
    if (!rules || game.DeedsToday(Deed::BountyRefresh) >= rules->Max) return {.Code = Code::TimeLimit};
    // Paid before the refresh is counted, so one that the player can't afford doesn't use up any
    // of the day's number.
    if (!game.Pay(GEMS, rules->CostCount, reply.Changes)) return {.Code = Code::NotEnough};
    game.CountDeed(Deed::BountyRefresh);
    // The difference in size tells how many tasks went, and just as many are drawn. Of 6 personal
    // tasks with 2 under way, 4 go and 4 come.
    const size_t before = game.m_player.m_bounties.size();
    RemoveWaiting(game, BountyType::Personal, game.Now() + 1);
    AddTasks(game, BountyType::Personal, int32_t(before - game.m_player.m_bounties.size()));
    // The reply lists all personal tasks, also those under way that the refresh left alone.
    for (const BountyTaskInfoProto& task : game.m_player.m_bounties)
        if (IsOfType(game, task, BountyType::Personal)) reply.Tasks.push_back(task);
    reply.Code = Code::Success;
    return reply;
}

// --- Sending heroes

using Group = C2SBountyTaskStartReq::BountyTaskItem;

// Heroes are away until their task is collected, not just until its time is over, because it is
// Finish that takes the task off the board.
bool IsAway(const Game& game, int32_t heroIndex) {
    return std::ranges::any_of(game.m_player.m_bounties, [heroIndex](const BountyTaskInfoProto& task) {
        return std::ranges::count(task.HeroIndexs, heroIndex) > 0;
    });
}

// Judges one group against the board as it is now and changes nothing; Start does the writing. The
// first rule that is broken decides the code.
S2CBountyTaskStartAck::ResultCode Check(Game& game, const Group& group) {
    using Code = S2CBountyTaskStartAck::ResultCode;
    const auto& tasks = game.m_player.m_bounties;
    const auto task = std::ranges::find(tasks, group.TaskIndex, &BountyTaskInfoProto::TaskIndex);
    const Quest* const quest = task == tasks.end() ? nullptr : QuestOf(game, *task);
    // The place alone isn't enough: since the client last looked, a refresh may have put another
    // task there.
    if (!quest || quest->Id != group.TaskId) return Code::NoTask;
    if (task->StartTime > 0) return Code::IsFinished;

    std::vector<Hero> heroes;
    for (const int32_t index : group.HeroIndexs) {
        const Hero* const hero = game.FindHero(index);
        // IsAway knows only the tasks already begun, so a hero named twice within this group has
        // to be caught here.
        const bool isTwice = std::ranges::count(group.HeroIndexs, index) > 1;
        if (!hero || isTwice || IsAway(game, index)) return Code::HeroLimit;
        heroes.push_back(*hero);
    }
    // A friend's hero may help with team tasks. It counts for the number and the conditions below,
    // but Start keeps only the player's own HeroIndexs with the task, so IsAway knows nothing of
    // it.
    if (!group.FriendId.empty()) {
        if (quest->Type != BountyType::Team || !IsFriend(game, group.FriendId)) return Code::NoFriend;
        const Neighbour helper = GetNeighbour(game, group.FriendId);
        const auto hero =
            std::ranges::find(helper.m_heroes, group.FriendHeroId, &HeroSummaryInfoProto::HeroId);
        if (hero == helper.m_heroes.end()) return Code::NoFriend;
        heroes.push_back(HeroOf(*hero));
    }
    // Exactly as many as the quest asks for, the friend's hero included: for 4 heroes, 3 of the
    // player's own go with a helper.
    if (int32_t(heroes.size()) != quest->HeroNum) return Code::HeroLimit;
    // Each condition is counted on its own, so one hero can serve several. Quality is a minimum, a
    // profession must match exactly, and a condition of any other type fits every hero.
    for (const auto& condition : quest->HeroConditions) {
        const auto fits = [&](const Hero& hero) {
            if (condition.Type == BountyConditionType::Quality) return hero.m_quality >= condition.Param;
            return condition.Type != BountyConditionType::Profession ||
                   game.RecordOf(hero).Profession == condition.Param;
        };
        if (std::ranges::count_if(heroes, fits) < condition.Num) return Code::HeroLimit;
    }
    return Code::Success;
}

// Groups that can't go leave the others' way free.
S2CBountyTaskStartAck Start(Game& game, const C2SBountyTaskStartReq& request) {
    using Code = S2CBountyTaskStartAck::ResultCode;
    // This stays the answer when the request has no groups.
    S2CBountyTaskStartAck reply{.Code = Code::NoTask};
    for (const Group& group : request.Tasks) {
        // Checked one by one, after the groups before have been written to the board, so that a
        // hero sent by an earlier group is away for the later ones.
        const Code code = Check(game, group);
        // Until a group has gone, the code is that of the latest one; from then on it stays
        // Success. HeroLimit, Success, NoTask gives Success, with one task in ChangeTasks.
        if (reply.ChangeTasks.empty()) reply.Code = code;
        if (code != Code::Success) continue;
        auto& tasks = game.m_player.m_bounties;
        BountyTaskInfoProto& task =
            *std::ranges::find(tasks, group.TaskIndex, &BountyTaskInfoProto::TaskIndex);
        task.StartTime = game.Now();
        task.HeroIndexs = group.HeroIndexs;
        reply.ChangeTasks.push_back(task);
    }
    return reply;
}

// The place on the board stays free until the next day.
void Finish(Game& game, int32_t place, Changes& changes) {
    auto& tasks = game.m_player.m_bounties;
    const auto task = std::ranges::find(tasks, place, &BountyTaskInfoProto::TaskIndex);
    // The place must hold a task whose quest is in the tables. Both callers make sure of it with
    // IsFinished. The quest belongs to the tables, so it may still be used after the task is
    // erased.
    const Quest& quest = *QuestOf(game, *task);
    tasks.erase(task);
    if (quest.Rewards) game.Give(quest.Rewards->Type, quest.Rewards->Id, quest.Rewards->Num, changes);
    game.CountDeed(Deed::Bounty);
    CountTowardsLevel(game, quest);
}

S2CBountyTaskPickAck FetchBounty(Game& game, const C2SBountyTaskPickReq& request) {
    using Code = S2CBountyTaskPickAck::ResultCode;
    PlayerState& player = game.m_player;
    S2CBountyTaskPickAck reply;
    const auto task =
        std::ranges::find(player.m_bounties, request.TaskIndex, &BountyTaskInfoProto::TaskIndex);
    // A task collected before is gone from its place, or another stands there by now, so asking
    // twice ends here and pays nothing.
    if (task == player.m_bounties.end() || task->TaskId != request.TaskId) {
        reply.Code = Code::PickAlready;
    } else if (!IsFinished(game, *task)) {
        reply.Code = Code::NotFinish;
    } else {
        Finish(game, request.TaskIndex, reply.Changes);
        reply.Code = Code::Success;
    }
    // Read after Finish, which may have raised the level and set both counters back to 0.
    reply.PersonFinishNum = player.m_personalBounties;
    reply.TeamFinishNum = player.m_teamBounties;
    reply.Level = player.m_bountyLevel;
    return reply;
}

S2CBountyTaskQuickPickAck FetchBounties(Game& game, const C2SBountyTaskQuickPickReq& request) {
    // Whatever isn't Team is taken for Personal.
    const int32_t type =
        request.Type == C2SBountyTaskQuickPickReq::TaskType::Team ? BountyType::Team : BountyType::Personal;
    PlayerState& player = game.m_player;
    S2CBountyTaskQuickPickAck reply{.Code = S2CBountyTaskQuickPickAck::ResultCode::Success};
    // A copy, because Finish erases from the player's own list, which must not happen while that
    // list is being walked.
    const std::vector<BountyTaskInfoProto> tasks = player.m_bounties;
    for (const BountyTaskInfoProto& task : tasks)
        if (IsOfType(game, task, type) && IsFinished(game, task)) Finish(game, task.TaskIndex, reply.Changes);
    reply.PersonFinishNum = player.m_personalBounties;
    reply.TeamFinishNum = player.m_teamBounties;
    reply.Level = player.m_bountyLevel;
    return reply;
}

// --- The clubs: ladders of rewards that begin anew with each season

constexpr int32_t FIRST_CLUB = 1011;  // as an event; the clubs' types follow in the same order
// That opens the first club; the others' follow.
constexpr auto CLUBS_FUNCTION = int32_t(Template::UnlockFunctionType::ShangJinShe1);
constexpr int32_t LEVELS_PER_CLUB_LEVEL = 20;

using Step = Template::BountyClubTemplate;

// The types count on from the first club: one with the value 2 is event 1013.
int32_t EventOf(C2SBountyClubInfoReq::ClubType type) {
    return FIRST_CLUB + int32_t(type);
}

// Must run before the club is overwritten, since the score, the level and the lists of what was
// collected decide what is still owed.
void SendForgottenSteps(Game& game, int32_t event, const Club& club) {
    // The clubs' functions follow in the same order as their events, so event 1013 looks at the
    // one 2 after the first. A club can score before it is open, but then it sends nothing.
    if (!game.IsOpen(CLUBS_FUNCTION + event - FIRST_CLUB)) return;
    // A pass that is being paid for was promised to bring these at once.
    const auto* const record = game.m_tables.m_activityChapters.Find(event);
    const bool hasPass = club.m_hasPass || (record && std::ranges::count(game.m_player.m_orders,
                                                                         record->ShopId, &Order::m_shopId));
    std::vector<ThingProto> things;
    for (const Step& step : game.m_tables.m_clubs) {
        // Only the steps on the club's own ladder, up to its score.
        if (step.ChapterId != event || step.Level != club.m_level || step.Condition > club.m_score) continue;
        if (step.Reward && !std::ranges::count(club.m_fetched, step.Id))
            things.push_back(ThingRecord(*step.Reward));
        // The two kinds of reward are kept in separate lists, so the pass's gifts may be owed for
        // a step whose plain reward has been collected.
        if (!hasPass || std::ranges::count(club.m_fetchedAdvanced, step.Id)) continue;
        for (const auto& reward : step.AdvancedRewards)
            things.push_back(ThingRecord(reward));
    }
    SendForgotten(game, MailItemProto::TypeEnum::ActivityAward, things);
}

// Of one that begins now.
int64_t ClubSeasonEnd(const Game& game, int32_t event) {
    const auto* const record = game.m_tables.m_activityChapters.Find(event);
    const int32_t days = record && record->ResetDay > 0 ? record->ResetDay : 30;
    // The rest of today counts as the first day. With a ResetDay of 7 the season ends 6 days after
    // the next refresh. Events without a ResetDay get a date as well, but BeginClubSeasons passes
    // them over.
    return game.NextRefresh() + (days - 1) * DAY_MS;
}

Club NewSeason(const Game& game, int32_t event) {
    Club club{.m_resetTime = ClubSeasonEnd(game, event)};
    for (const Step& step : game.m_tables.m_clubs) {
        // The player's level opens a club level for each 20: at level 45 it is 1 + 45 / 20 = 3.
        // The highest one up to there that has steps is taken. It is settled when the season
        // begins, so growing later doesn't change the ladder midway.
        const bool isReached = step.Level <= 1 + game.m_player.m_level / LEVELS_PER_CLUB_LEVEL;
        if (step.ChapterId == event && isReached) club.m_level = std::max(club.m_level, step.Level);
    }
    return club;
}

Club& Visit(Game& game, int32_t event) {
    // A club that exists is returned as it is, even when its season is over; renewing it is the
    // work of BeginClubSeasons.
    const auto [club, isFirst] = game.m_player.m_clubs.try_emplace(event);
    if (isFirst) club->second = NewSeason(game, event);
    return club->second;
}

S2CBountyClubInfoAck TellClub(Game& game, const C2SBountyClubInfoReq& request) {
    const Club& club = Visit(game, EventOf(request.Type));
    S2CBountyClubInfoAck reply{.Score = club.m_score,
                               .Level = club.m_level,
                               .IsOpenAdvanced = club.m_hasPass,
                               .ResetTime = club.m_resetTime};
    // This list is enough for both kinds: FetchStep notes the plain reward before the pass's, so
    // whatever is in m_fetchedAdvanced is in here, too.
    for (const int32_t id : club.m_fetched)
        reply.Items.push_back(
            {.Id = id, .Picked = true, .AdvancedPicked = std::ranges::count(club.m_fetchedAdvanced, id) > 0});
    return reply;
}

S2CBountyClubPickAck FetchStep(Game& game, const C2SBountyClubPickReq& request) {
    using Code = S2CBountyClubPickAck::ResultCode;
    const Step* const step = game.m_tables.m_clubs.Find(request.Id);
    if (!step) return {.Code = Code::Error};
    Club& club = Visit(game, step->ChapterId);
    if (step->Level != club.m_level || club.m_score < step->Condition) return {.Code = Code::NotEnough};
    // Changed below if either reward is handed out. So a step can be asked for again once the
    // player has the pass, and then brings only the pass's gifts.
    S2CBountyClubPickAck reply{.Code = Code::Already};
    if (!std::ranges::count(club.m_fetched, step->Id)) {
        club.m_fetched.push_back(step->Id);
        if (step->Reward) game.Give(step->Reward->Type, step->Reward->Id, step->Reward->Num, reply.Changes);
        reply.Code = Code::Success;
    }
    if (club.m_hasPass && !std::ranges::count(club.m_fetchedAdvanced, step->Id)) {
        club.m_fetchedAdvanced.push_back(step->Id);
        game.GiveAll(step->AdvancedRewards, reply.Changes);
        reply.Code = Code::Success;
    }
    return reply;
}

// Leads to the end of the ladder at once.
S2CBountyClubSpeedUpAck SpeedUp(Game& game, const C2SBountyClubSpeedUpReq& request) {
    using Code = S2CBountyClubSpeedUpAck::ResultCode;
    const auto* const event = game.m_tables.m_activityChapters.Find(EventOf(request.Type));
    if (!event) return {.Code = Code::Error};
    Club& club = Visit(game, event->ChapterId);
    // The highest condition on the ladder. If the ladder has no steps it stays 0, and the test
    // below ends the matter before anything is paid.
    int32_t last = 0;
    for (const Step& step : game.m_tables.m_clubs)
        if (step.ChapterId == event->ChapterId && step.Level == club.m_level)
            last = std::max(last, step.Condition);
    S2CBountyClubSpeedUpAck reply{.Code = Code::Error, .Score = club.m_score};
    if (club.m_score >= last) return reply;
    // The price is the same however little is missing. Only the score is raised; the steps must
    // still be collected with FetchStep.
    if (!game.Pay(GEMS, int64_t(event->Price), reply.Changes)) {
        reply.Code = Code::NotEnough;
        return reply;
    }
    reply.Score = club.m_score = last;
    reply.Code = Code::Success;
    return reply;
}

}  // namespace

bool AreBountiesOpen(const Game& game) {
    return game.IsOpen(int32_t(Template::UnlockFunctionType::BountyTask));
}

// For the start of a day. A second call on the same day would draw a new set of personal tasks and
// add more team tasks.
void BeginBountyDay(Game& game) {
    // Left by a clock that was ahead: else they would hang there until it is that late again.
    for (BountyTaskInfoProto& task : game.m_player.m_bounties)
        task.RefreshTime = std::min(task.RefreshTime, DayBegin(game));
    // Whoever is still away, or has come home since, leaves the new day as many as any other.
    RemoveWaiting(game, BountyType::Personal, game.Now() + 1);
    AddTasks(game, BountyType::Personal, game.Vip().SingleBountyLimit);

    const auto& team = game.m_tables.m_global.BountyTeam;
    // Half a day on either side, since not every day has 24 hours.
    const int64_t yesterday = DayBegin(game) - DAY_MS / 2;
    // Team tasks nobody has begun stay for SafeDay days. With 3, the limit lies two and a half
    // days before today's beginning: those drawn two days ago stay, those drawn three days ago go.
    RemoveWaiting(game, BountyType::Team, yesterday - ((team ? team->SafeDay : 1) - 1) * DAY_MS);
    const auto count = int32_t(std::ranges::count_if(
        game.m_player.m_bounties, [&](const auto& task) { return IsOfType(game, task, BountyType::Team); }));
    // Tasks under way count against the most that may lie there. With a limit of 5 a day, a
    // maximum of 10 and 8 on the board, 2 are added; if there are too many already, the number is
    // negative and AddTasks adds none.
    AddTasks(game, BountyType::Team,
             std::min(game.Vip().TeamBountyLimit, (team ? team->SafeMaxCount : 10) - count));
}

// Those that wait to be collected: Finish removes a task as soon as it has paid.
int32_t CountFinishedBounties(const Game& game, bool isTeam) {
    return int32_t(std::ranges::count_if(game.m_player.m_bounties, [&](const BountyTaskInfoProto& task) {
        return IsOfType(game, task, isTeam ? BountyType::Team : BountyType::Personal) &&
               IsFinished(game, task);
    }));
}

void BeginClubSeasons(Game& game) {
    for (auto& [event, club] : game.m_player.m_clubs) {
        const auto* const record = game.m_tables.m_activityChapters.Find(event);
        const bool hasSeasons = record && record->ResetDay > 0;  // the growth fund's pass is for good
        if (!hasSeasons) continue;
        // Left by a clock that was ahead.
        club.m_resetTime = std::min(club.m_resetTime, ClubSeasonEnd(game, event));
        if (club.m_resetTime > game.Now()) continue;
        // The old season is settled first, as NewSeason drops its score, its pass and its lists.
        // However many seasons the player has missed, there is one settlement, and one new season
        // that begins now.
        SendForgottenSteps(game, event, club);
        game.m_player.m_ever.m_counts.erase(record->ShopId);  // each season has a pass of its own
        club = NewSeason(game, event);
    }
}

int32_t CountClubRewards(const Game& game, int32_t event) {
    const auto place = game.m_player.m_clubs.find(event);
    // Looks the club up without Visit, so counting doesn't begin a season.
    if (place == game.m_player.m_clubs.end() || !game.IsOpen(CLUBS_FUNCTION + event - FIRST_CLUB)) return 0;
    const Club& club = place->second;
    // A step counts once, even if both its plain reward and the pass's gifts are waiting.
    return int32_t(std::ranges::count_if(game.m_tables.m_clubs, [&](const Step& step) {
        if (step.ChapterId != event || step.Level != club.m_level || step.Condition > club.m_score)
            return false;
        return !std::ranges::count(club.m_fetched, step.Id) ||
               (club.m_hasPass && !std::ranges::count(club.m_fetchedAdvanced, step.Id));
    }));
}

void GiveClubPass(Game& game, int32_t event) {
    Visit(game, event).m_hasPass = true;
}

// Each matching rule of each event adds to its score: 50 items at a Num of 2 make 100. This may
// begin a club's season, as it goes through Visit.
void ScoreForClubs(Game& game, ClubRule rule, int32_t item, int64_t count) {
    for (const auto& event : game.m_tables.m_activityChapters) {
        for (const auto& score : event.ScoreRules)
            if (score.Type == int32_t(rule) && score.ItemId == item) {
                Visit(game, event.ChapterId).m_score += int32_t(count * score.Num);
            }
    }
}

std::vector<Answer> BountyAnswers() {
    return {TellBoard, RefreshBoard,        Start,  Collects(FetchBounty), Collects(FetchBounties),
            TellClub,  Collects(FetchStep), SpeedUp};
}

}  // namespace VelmorGames::LocalServer
