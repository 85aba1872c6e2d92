/*
 * Keeps the rules of tasks and of the boxes on the way of points, apart from how they look. A task
 * starts from its table row and is then brought up to date from the server's messages; every
 * change goes through SetProgress, which derives the status from progress and collection. The list
 * functions at the end read that state to find, sort and pick tasks, so an order made earlier
 * isn't renewed when a task changes.
 */
#include "features/tasks/TaskItem.h"

#include <algorithm>
#include <tuple>

#include "codec/Codec.h"
#include "config/ConfigManager.h"
#include "config/Kinds.h"
#include "framework/services/DebugLogger.h"
#include "framework/services/LanguageManager.h"

namespace VelmorGames {
namespace {

// Conditions whose values are ids: such a task is done or it isn't.
bool NamesAnId(int condition) {
    return condition == TaskCondition::ChapterWon || condition == TaskCondition::StageWon ||
           condition == 21 || condition == 24;
}

}  // namespace

UITaskItemViewModel::UITaskItemViewModel(const Template::TaskTemplate& row, bool isCalculateAccumulative)
    : Id(row.ID),
      Template(row),
      FinishValue(NamesAnId(row.Condition) ? 1 : row.ConditionParam),
      m_countsChapters(isCalculateAccumulative && row.Condition == TaskCondition::ChapterWon) {
    // Here the goal is a place in the campaign instead of the 1 set above, so the progress bar can
    // show chapters on the way.
    if (m_countsChapters)
        FinishValue = ConfigManager::Instance().GetAccumulativeChapterById(row.ConditionParam);
    for (const auto& reward : row.TaskRewards)
        Rewards.emplace_back().SetGoods(reward);
}

// Set FinishValue before SetProgress, because the status is worked out against it.
void UITaskItemViewModel::UpdateTaskItemViewModel(const Protocol::TaskItemProto& proto) {
    const ConfigManager& config = ConfigManager::Instance();
    const int param = Template.ConditionParam;
    auto value = static_cast<float>(proto.CurrentValue);
    FinishValue = proto.FinishValue;
    if (m_countsChapters) {
        value = static_cast<float>(config.GetAccumulativeChapterById(proto.CurrentValue));
        FinishValue = config.GetAccumulativeChapterById(proto.FinishValue);
    } else if (NamesAnId(Template.Condition)) {
        // Ids can't be compared as amounts, so this becomes 0 or 1. With param 1005, a current
        // value of 1005 gives 1 and 1004 gives 0, while a finish value of 1005 becomes 1005 / 1005
        // = 1.
        value = proto.CurrentValue == param ? 1 : 0;
        // A param of 0 would divide by zero.
        FinishValue = param == 0 ? 0 : proto.FinishValue / param;
    }
    SetProgress(value, proto.IsAlreadyPick);
}

void UITaskItemViewModel::SetCollected() {
    SetProgress(CurrentValueProperty.Value(), true);
}
void UITaskItemViewModel::SetFinished() {
    // Raises progress to the goal but doesn't lower it: 3 of 5 becomes 5, and 7 of 5 stays 7.
    // Whether it was collected is left as it was.
    SetProgress(std::max(CurrentValueProperty.Value(), static_cast<float>(FinishValue)),
                IsCompleteOrLockedProperty.Value());
}

// Whoever hears of one of them finds all as they are now.
void UITaskItemViewModel::SetProgress(float value, bool isCollected) {
    CurrentValueProperty.Set(value);
    IsCompleteOrLockedProperty.Set(isCollected);
    // Comes last, since IsDone reads the value set above. Collected wins over done.
    TaskStatusProperty.Set(isCollected ? TaskStatus::Finish
                           : IsDone()  ? TaskStatus::Pick
                                       : TaskStatus::Running);
}

std::string UITaskItemViewModel::Name() const {
    return Template.GroupText ? LanguageManager::GetText(Template.GroupText) : "";
}
std::string UITaskItemViewModel::Description() const {
    return LanguageManager::GetText(Template.TextId);
}

bool UITaskItemViewModel::IsDone() const {
    const float value = CurrentValueProperty.Value();
    // Without the first test a goal of 0 would count as reached before anything was done.
    return value > 0 && value >= static_cast<float>(FinishValue);
}
float UITaskItemViewModel::Progress() const {
    return IsDone()
               ? 1
               : std::max(CurrentValueProperty.Value() / static_cast<float>(std::max(FinishValue, 1)), 0.0f);
}

// --- Boxes

UITaskPointItemViewModel::UITaskPointItemViewModel(const Template::TaskPointRewardTemplate& row, bool isEnd)
    : Id(row.ID), Type(row.Type), Point(row.Point), IsEnd(isEnd) {
    for (const auto& reward : row.PhaseRewards)
        Rewards.emplace_back().SetGoods(reward);
}

void UITaskPointItemViewModel::Show(int totalPoint, bool isOpened) {
    IsOpenedProperty.Set(isOpened);
    // Stays true for a box that has been opened; views must look at both properties.
    IsReachedProperty.Set(totalPoint >= Point);
}

std::vector<Goods> UITaskPointItemViewModel::AllRewards() const {
    std::vector<Goods> all = Rewards;
    all.insert(all.end(), EventRewards.begin(), EventRewards.end());
    return all;
}

// --- Lists

TaskItem FindTask(const std::vector<TaskItem>& tasks, int id) {
    const auto it = std::ranges::find(tasks, id, [](const TaskItem& task) { return task->Id; });
    return it == tasks.end() ? nullptr : *it;
}

std::vector<Protocol::TaskItemProto> TasksIn(const std::vector<Protocol::NewNoticeProto>& notices,
                                             Protocol::NewNoticeProto::TypeEnum kind) {
    std::vector<Protocol::TaskItemProto> tasks;
    for (const auto& notice : notices) {
        if (notice.Type != kind || !notice.Data) continue;
        try {
            // Decoded one by one inside the try, so a broken notice costs itself and not those
            // after it.
            tasks.push_back(Codec::Decode<Protocol::TaskItemProto>(*notice.Data));
        } catch (const Codec::CodecError& error) {
            DebugLogger("UITaskItemViewModel").WarningFormat("a notice without a task: {0}", error.what());
        }
    }
    return tasks;
}

void SortTaskList(std::vector<TaskItem>& tasks) {
    std::ranges::sort(tasks, {}, [](const TaskItem& task) {
        // Relies on the numbers of TaskStatus: Pick 0, Running 1, Finish 2. The minus puts larger
        // values first, by amount and not by share, and the id settles ties.
        return std::tuple(task->Status(), -task->CurrentValueProperty.Value(), task->Id);
    });
}

std::vector<TaskItem> CurrentOfEachGroup(std::vector<TaskItem> tasks) {
    std::ranges::stable_sort(tasks, {}, [](const TaskItem& task) {
        return std::pair(task->Template.Group, task->Template.GroupOrder);
    });
    std::vector<TaskItem> current;
    for (const TaskItem& task : tasks) {
        if (current.empty() || current.back()->Template.Group != task->Template.Group) {
            current.push_back(task);
        } else if (current.back()->IsCompleteOrLockedProperty.Value()) {
            // Moves on while the task held so far is collected. If 1 and 2 of a chain are
            // collected and 3 and 4 aren't, it stops at 3; if all are, it ends at the last.
            current.back() = task;
        }
    }
    return current;
}

}  // namespace VelmorGames
