/*
 * Answers the client's requests about tasks and works out what each task has come to. The tables
 * say what tasks and boxes there are, while the player holds three periods, each with counted
 * deeds and a list of what has been fetched. ProgressOf compares the two, and listing, fetching,
 * counting and closing all build on it. The fetched list is shared by task ids, box ids and
 * negative marks for whole phases, so whoever reads it must sort out which kind is meant. EndTasks
 * closes a period by adding its tasks to that same list and sending what was earned as mail.
 */
#include "server/answers/Tasks.h"

#include <algorithm>

#include "protocol/draws_tasks.h"
#include "server/Answers.h"
#include "server/Records.h"
#include "server/answers/Bounties.h"
#include "server/answers/Mail.h"

namespace VelmorGames::LocalServer {

using namespace Protocol;

namespace {

using Task = Template::TaskTemplate;
using Type = C2STaskListReq::TaskType;

// A template so that a const player gives a const period and a changeable one a period that can be
// written to. Any type besides Daily and Weekly lands in m_ever, an unknown one too.
template <class State>
auto& PeriodOf(State& player, int32_t type) {
    return type == int32_t(Type::Daily)    ? player.m_day
           : type == int32_t(Type::Weekly) ? player.m_week
                                           : player.m_ever;
}

// Expects a task from the tables; whether it is offered or its day has come is for the caller to
// ask.
TaskItemProto ProgressOf(const Game& game, const Task& task) {
    const PlayerState& player = game.m_player;
    const Period& period = PeriodOf(player, task.Type);
    int32_t value = 0;
    switch (Deed(task.Condition)) {
        case Deed::StageWon:
            // A won stage is all or nothing: the value jumps from 0 to the parameter itself, which
            // makes it equal to FinishValue below.
            value = game.HasWon(task.ConditionParam) ? task.ConditionParam : 0;
            break;
        case Deed::HeroesOwned:
        case Deed::HeroLevel:
            // What was once reached still counts, even if the present state has fallen below it.
            // The present state is asked only when the record isn't enough.
            value = game.DeedsEver(Deed(task.Condition));
            if (value < task.ConditionParam) value = game.DeedsNow(Deed(task.Condition));
            break;
        default:
            // A deed that hasn't been counted in this period has no entry and stands at 0.
            if (const auto count = period.m_counts.find(task.Condition); count != period.m_counts.end()) {
                value = count->second;
            }
    }
    // The value is capped, so 7 deeds for a task that asks for 5 are told as 5 of 5. Callers can
    // therefore test for completion with CurrentValue >= FinishValue.
    return {.Id = task.ID,
            .CurrentValue = std::min(value, task.ConditionParam),
            .FinishValue = task.ConditionParam,
            .IsAlreadyPick = std::ranges::count(period.m_fetched, task.ID) > 0};
}

// Nobody is asked to finish bounties while the village keeps them locked.
bool IsOffered(const Game& game, const Task& task) {
    if (Deed(task.Condition) == Deed::Bounty && !AreBountiesOpen(game)) return false;
    return task.UnlockLevel <= game.m_player.m_level;
}

constexpr int64_t FIRST_WEEK = 7 * DAY_MS;
// The first week brings its tasks day by day, and is over then.
bool HasCome(const Game& game, const Task& task) {
    const int64_t age = game.Now() - game.m_player.m_createTime;
    // Phase 3 opens once more than two days have passed since the player was created. At exactly
    // seven days the tasks still count; EndFirstWeek begins just after that. Other types have no
    // such limit.
    return task.Type != int32_t(Type::Guide) || (age > (task.Phase - 1) * DAY_MS && age <= FIRST_WEEK);
}

int32_t CountPoints(const Game& game, int32_t type) {
    int32_t points = 0;
    for (const int32_t id : PeriodOf(game.m_player, type).m_fetched) {
        // The list also holds box ids and negative marks. Only ids that lead to a task of this
        // type bring points.
        const Task* const task = game.m_tables.m_tasks.Find(id);
        if (task && task->Type == type) points += task->Point;
    }
    return points;
}

// Guide tasks of later days are listed too, since HasCome isn't asked here; it is FetchTaskReward
// that holds their rewards back.
S2CTaskListAck TellTasks(Game& game, const C2STaskListReq& request) {
    S2CTaskListAck reply;
    for (const Task& task : game.m_tables.m_tasks)
        if (task.Type == int32_t(request.Type) && IsOffered(game, task))
            reply.Tasks.push_back(ProgressOf(game, task));
    for (const int32_t id : PeriodOf(game.m_player, int32_t(request.Type)).m_fetched) {
        const auto* const box = game.m_tables.m_taskBoxes.Find(id);
        // Box types in the table are one lower than task types: a box of type 0 belongs to tasks
        // of type 1.
        if (box && box->Type + 1 == int32_t(request.Type)) reply.PointPickeds.push_back(id);
    }
    return reply;
}

S2CTaskPickAck FetchTaskReward(Game& game, const C2STaskPickReq& request) {
    using Code = S2CTaskPickAck::ResultCode;
    const Task* const task = game.m_tables.m_tasks.Find(request.TaskId);
    if (!task || !IsOffered(game, *task)) return {.Code = Code::Error};
    const TaskItemProto progress = ProgressOf(game, *task);
    if (progress.IsAlreadyPick) return {.Code = Code::IsAlreadyPick};
    if (progress.CurrentValue < progress.FinishValue || !HasCome(game, *task))
        return {.Code = Code::NoComplete};
    // This entry bars a second fetch and also adds the task's points towards the boxes, see
    // CountPoints.
    PeriodOf(game.m_player, task->Type).m_fetched.push_back(task->ID);
    S2CTaskPickAck reply{.Code = Code::Success};
    game.GiveAll(task->TaskRewards, reply.Changes);
    return reply;
}

// Boxes stand along the points that the fetched tasks add up to.
S2CTaskPointPickAck FetchTaskBox(Game& game, const C2STaskPointPickReq& request) {
    using Code = S2CTaskPointPickAck::ResultCode;
    const auto* const box = game.m_tables.m_taskBoxes.Find(request.Id);
    if (!box) return {.Code = Code::Error};
    const int32_t type = box->Type + 1;
    std::vector<int32_t>& fetched = PeriodOf(game.m_player, type).m_fetched;
    if (std::ranges::count(fetched, box->ID)) return {.Code = Code::IsAlreadyPick};
    // Only fetched tasks count: with tasks of 10 and 20 points fetched, a box at 40 stays shut,
    // even if another finished task waits.
    if (CountPoints(game, type) < box->Point) return {.Code = Code::NoComplete};
    fetched.push_back(box->ID);
    S2CTaskPointPickAck reply{.Code = Code::Success};
    for (const auto& reward : box->PhaseRewards)
        game.GiveItem(reward.Id, reward.Num, reply.Changes);
    // Opening a daily box is a deed of its own, which other tasks may ask for. Boxes of other
    // types don't count as one.
    if (type == int32_t(Type::Daily)) game.CountDeed(Deed::DailyBox);
    return reply;
}

// What a whole day of the first week brings, when all its tasks are done.
S2CTaskPhasePickAck FetchPhaseReward(Game& game, const C2STaskPhasePickReq& request) {
    using Code = S2CTaskPhasePickAck::ResultCode;
    const Task* last = nullptr;
    std::vector<int32_t>& fetched = PeriodOf(game.m_player, int32_t(request.Type)).m_fetched;
    for (const Task& task : game.m_tables.m_tasks) {
        if (task.Type != int32_t(request.Type) || task.Phase != request.Phase) continue;
        // One unfetched task of the phase is enough to refuse, whether or not it is offered to the
        // player yet.
        if (!std::ranges::count(fetched, task.ID)) return {.Code = Code::NoComplete};
        if (!task.PhaseRewards.empty()) last = &task;
    }
    if (!last) return {.Code = Code::Error};
    // The phase has no id of its own, so it borrows that of its last task with phase rewards,
    // negated to keep it apart from the task's own entry: task 1203 leaves -1203.
    const int32_t mark = -last->ID;
    if (std::ranges::count(fetched, mark)) return {.Code = Code::IsAlreadyPick};
    fetched.push_back(mark);
    S2CTaskPhasePickAck reply{.Code = Code::Success};
    for (const auto& reward : last->PhaseRewards)
        game.GiveItem(reward.Id, reward.Num, reply.Changes);
    return reply;
}

// Adds what tasks of this type have earned and nobody has collected. Once for all: neither a late request nor what is
// done later earns anything any more.
void EndTasks(Game& game, int32_t type, std::vector<ThingProto>& things) {
    std::vector<int32_t>& fetched = PeriodOf(game.m_player, type).m_fetched;
    std::vector<int32_t> undone;
    for (const Task& task : game.m_tables.m_tasks) {
        if (task.Type != type) continue;
        const TaskItemProto progress = ProgressOf(game, task);
        if (progress.IsAlreadyPick) continue;
        // HasCome must not be asked here: when the first week is closed it is false for every
        // guide task, and nothing would be paid out.
        const bool isDone = IsOffered(game, task) && progress.CurrentValue >= progress.FinishValue;
        (isDone ? fetched : undone).push_back(task.ID);
        if (!isDone) continue;
        for (const auto& reward : task.TaskRewards)
            things.push_back(ThingRecord(reward));
    }
    for (const auto& box : game.m_tables.m_taskBoxes) {
        // Tasks finished but not collected were added to the list above, so their points count
        // here: 60 fetched and 40 just added reach a box at 100.
        if (box.Type + 1 != type || std::ranges::count(fetched, box.ID) ||
            CountPoints(game, type) < box.Point)
            continue;
        for (const auto& reward : box.PhaseRewards) {
            const ItemType kind = IsProperty(reward.Id) ? ItemType::Resource : ItemType::Item;
            things.push_back({.Type = kind, .Id = reward.Id, .Count = reward.Num});
        }
    }
    // The undone ids wait until the boxes are through, because CountPoints would otherwise credit
    // points for tasks that were never finished.
    fetched.insert(fetched.end(), undone.begin(), undone.end());
}

// Sharing earns nothing by itself; a task that asks for it finds the count through the default
// case of ProgressOf.
S2CShareTaskSuccessAck NoteShare(Game& game, const C2SShareTaskSuccessReq&) {
    game.CountDeed(Deed::Share);
    return {.Code = S2CShareTaskSuccessAck::ResultCode::Success};
}

}  // namespace

int32_t CountFinishedTasks(const Game& game, int32_t type) {
    int32_t count = 0;
    for (const Task& task : game.m_tables.m_tasks) {
        if (task.Type != type || !IsOffered(game, task) || !HasCome(game, task)) continue;
        const TaskItemProto progress = ProgressOf(game, task);
        count += !progress.IsAlreadyPick && progress.CurrentValue >= progress.FinishValue;
    }
    const std::vector<int32_t>& fetched = PeriodOf(game.m_player, type).m_fetched;
    for (const auto& box : game.m_tables.m_taskBoxes) {
        if (box.Type + 1 != type || std::ranges::count(fetched, box.ID)) continue;
        // Unlike in EndTasks, finished tasks that haven't been fetched don't help a box here, so
        // the number matches what FetchTaskBox would grant now.
        count += CountPoints(game, type) >= box.Point;
    }
    return count;
}

// Must run while the ending period still has its counts and fetched list, since progress is read
// from them. Day and week share one letter when both end together.
void EndTasks(Game& game, bool isDayOver, bool isWeekOver) {
    std::vector<ThingProto> things;
    if (isDayOver) EndTasks(game, int32_t(Type::Daily), things);
    if (isWeekOver) EndTasks(game, int32_t(Type::Weekly), things);
    SendForgotten(game, MailItemProto::TypeEnum::TaskAward, things);
}

void EndFirstWeek(Game& game) {
    // The exact counterpart of the limit in HasCome, so no guide task can be fetched and closed at
    // the same moment.
    if (game.Now() - game.m_player.m_createTime <= FIRST_WEEK) return;
    std::vector<ThingProto> things;
    EndTasks(game, int32_t(Type::Guide), things);
    SendForgotten(game, MailItemProto::TypeEnum::GuideTaskReturn, things);
}

// Includes finished tasks whose reward still waits, and guide tasks whose day hasn't come.
std::vector<TaskItemProto> TasksUnderWay(const Game& game, int32_t type) {
    std::vector<TaskItemProto> tasks;
    for (const Task& task : game.m_tables.m_tasks) {
        if (task.Type != type || !IsOffered(game, task)) continue;
        const TaskItemProto progress = ProgressOf(game, task);
        if (!progress.IsAlreadyPick) tasks.push_back(progress);
    }
    return tasks;
}

std::vector<Answer> TaskAnswers() {
    return {TellTasks, Collects(FetchTaskReward), Collects(FetchTaskBox), Collects(FetchPhaseReward),
            NoteShare};
}

}  // namespace VelmorGames::LocalServer
