#pragma once

#include <memory>
#include <string>
#include <vector>

#include "framework/mvvm/ViewModel.h"
#include "protocol/draws_tasks.h"
#include "protocol/profile.h"
#include "session/model/Goods.h"
#include "tables/players.h"

namespace VelmorGames {

// One thing to do, and how far the player is with it. All lists of tasks share these rules.
class UITaskItemViewModel : public ViewModel {
    VELMOR_CLASS(UITaskItemViewModel);
    using TaskType = Protocol::C2STaskListReq::TaskType;
    enum class TaskStatus { Pick = 0, Running = 1, Finish = 2 };  // to be collected, under way, collected

    // With `isCalculateAccumulative` a chapter counts by its place in the campaign, not by its number.
    explicit UITaskItemViewModel(const Template::TaskTemplate& row, bool isCalculateAccumulative = false);

    void UpdateTaskItemViewModel(const Protocol::TaskItemProto& proto);
    void SetCollected();
    // What a box that was opened does for the task that asks for it.
    void SetFinished();

    const int Id;
    const Template::TaskTemplate& Template;  // of the tables, there for good
    Property<float> CurrentValueProperty;
    int FinishValue = 0;
    Property<bool> IsCompleteOrLockedProperty;  // its reward has been collected
    Property<TaskStatus> TaskStatusProperty{TaskStatus::Running};
    std::vector<Goods> Rewards;
    Command<UITaskItemViewModel*> DoJumpCmd;  // to where it is done

    TaskType Type() const { return TaskType(Template.Type); }
    TaskStatus Status() const { return TaskStatusProperty.Value(); }
    std::string Name() const;  // of its chain; most have none
    std::string Description() const;
    // The goal is reached, whether or not the reward has been collected.
    bool IsDone() const;
    // 0 to 1.
    float Progress() const;
    // What it adds to the way of points by now.
    int GetCurrentPoint() const {
        return IsDone() && IsCompleteOrLockedProperty.Value() ? Template.Point : 0;
    }

private:
    void SetProgress(float value, bool isCollected);

    bool m_countsChapters;
};

// A box on the way of points.
class UITaskPointItemViewModel : public ViewModel {
    VELMOR_CLASS(UITaskPointItemViewModel);

    explicit UITaskPointItemViewModel(const Template::TaskPointRewardTemplate& row, bool isEnd);

    void Show(int totalPoint, bool isOpened);
    // All that it brings, with what the server adds.
    std::vector<Goods> AllRewards() const;

    const int Id, Type, Point;  // Type: 1 daily, 2 weekly
    const bool IsEnd;           // the last and largest, at the right end
    Property<bool> IsOpenedProperty;
    Property<bool> IsReachedProperty;
    std::vector<Goods> Rewards, EventRewards;
    Command<UITaskPointItemViewModel*> ShowPopupRewardsProperty;
    Ref<SceneObject> Transform;  // where it stands on the screen
};

using TaskItem = std::shared_ptr<UITaskItemViewModel>;
using TaskBox = std::shared_ptr<UITaskPointItemViewModel>;

// Null when there is none of this id.
TaskItem FindTask(const std::vector<TaskItem>& tasks, int id);
// How far the player is with tasks, out of the server's notices about this kind. What can't be read is passed
// over.
std::vector<Protocol::TaskItemProto> TasksIn(const std::vector<Protocol::NewNoticeProto>& notices,
                                             Protocol::NewNoticeProto::TypeEnum kind);
// First what can be collected, then what is under way, the farthest first, then the rest.
void SortTaskList(std::vector<TaskItem>& tasks);
// Of each chain the task that is its turn: the first that wasn't collected, or else the last. By chains.
std::vector<TaskItem> CurrentOfEachGroup(std::vector<TaskItem> tasks);

}  // namespace VelmorGames
