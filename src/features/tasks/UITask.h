#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "features/tasks/TaskItemViews.h"
#include "features/tasks/TaskRows.h"
#include "platform/motion/Tween.h"
#include "platform/rx/Collection.h"
#include "platform/time/Time.h"
#include "platform/ui/Toggle.h"
#include "ui/core/UIScreenController.h"
#include "ui/core/UIScreenView.h"
#include "ui/effects/NodeEffect.h"
#include "ui/widgets/UIUpdateTimerUTC.h"

namespace VelmorGames {

using TaskKind = UITaskItemViewModel::TaskType;

// What there is to do today, this week and on the long way. Each list is asked for when its tab is first
// shown.
class UITaskViewModel : public UIScreenViewModel {
    VELMOR_CLASS(UITaskViewModel);
    using UIScreenViewModel::UIScreenViewModel;

    Collection<TaskItem> TaskDailyCollection, TaskWeeklyCollection, TaskMainCollection;
    Collection<TaskBox> TaskDailyPointCollection, TaskWeeklyPointCollection;
    Property<int> TotalDailyPoint, TotalWeeklyPoint;
    int TotalDailyFinishPoint = 0, TotalWeeklyFinishPoint = 0;  // the whole way

    Property<TaskKind> TaskType{TaskKind::Daily};  // the tab
    Command<> TriggerSortListProperty;             // a task has come further, or was collected
    Command<> RequestTaskListCmd;                  // of the tab
    Command<UITaskItemViewModel*> PickCmd;
    Command<UITaskPointItemViewModel*> PickTreasureBoxCmd;

    Collection<TaskItem>& TasksOf(TaskKind kind);
    // Those of a tab with boxes: of the week, or else of the day.
    Collection<TaskBox>& BoxesOf(TaskKind kind);
    Property<int>& TotalOf(TaskKind kind);
    int& FinishPointOf(TaskKind kind);

    // Unix milliseconds.
    static int64_t GetDailyRefreshNextTime();
    static int64_t GetWeeklyRefreshNextTime();
};

class UITaskController : public UIScreenControllerOf<UITaskViewModel> {
    VELMOR_CLASS(UITaskController);

    UITaskController();
    void Wire(UITaskViewModel& model) override;

    // Opens the screen that a task's table row names. See TaskJumps.cpp.
    void DoDump(const std::string& jump);

private:
    void GenTaskPointCollection(UITaskViewModel& model, TaskKind kind);
    TaskItem MakeTask(UITaskViewModel& model, const Template::TaskTemplate& row);
    void RequestData(UITaskViewModel& model);
    void ShowList(UITaskViewModel& model, TaskKind kind, const Protocol::S2CTaskListAck& reply);
    static void ChangeTreasureBoxState(UITaskViewModel& model, TaskKind kind,
                                       const std::vector<int32_t>& picked);
    void RearrangeMainTasks(UITaskViewModel& model);

    void RequestTaskPick(const UITaskItemViewModel& task);
    void SetCollected(TaskKind kind, int id);
    void RequestTaskPointPick(const UITaskPointItemViewModel& box);
    void SetOpened(TaskKind kind, int id);
    void DoJumpScreen(const UITaskItemViewModel& task);

    DebugLogger m_logger{"UITaskView"};
    std::map<TaskKind, size_t> dicLoadedTask;           // since the screen was opened, or the day began
    std::vector<TaskItem> mainTaskViewModelCollection;  // all of the campaign
    platform::TimeSpan m_lastCollected;                 // on the unscaled clock
};

class UITaskView : public UIScreenView<UITaskViewModel> {
    VELMOR_CLASS(UITaskView);

    void OnTabDailyActive(bool isActive) { OnTabActive(isActive, TaskKind::Daily); }
    void OnTabWeeklyActive(bool isActive) { OnTabActive(isActive, TaskKind::Weekly); }
    void OnTabCampaignActive(bool isActive) { OnTabActive(isActive, TaskKind::Main); }
    void Refresh() override;
    void Describe(Description& d) override;

protected:
    void Bind() override;
    void DoArrange() override;

private:
    // What daily and weekly tasks have: a way of points with boxes, and the time until it begins anew.
    struct PointBar {
        Link<SceneObject> m_group, m_boxRoot;
        Link<UITaskPointItemView> m_box;
        Link<Label> m_total, m_timerTitle;
        Link<ProgressBar> m_progress;
        Link<UIUpdateTimerUTC> m_timer;
        RowList<UITaskPointItemView> m_boxes;
        int m_shown = 0;  // points
        platform::Tween m_filling;
    };
    struct Tab {
        Link<Toggle> m_toggle;
        Link<SceneObject> m_page, m_root;
        Link<UITaskItemView> m_row;
        TaskRows<UITaskItemView> m_rows;
    };

    void OnTabActive(bool isActive, TaskKind kind);
    Tab& TabOf(TaskKind kind);
    void ShowPoints(PointBar& bar, TaskKind kind);
    void SendPoints(PointBar& bar, TaskKind kind);
    void ShowTasks();
    void SetCountDownTime(PointBar& bar, TaskKind kind);
    void ShowPopupRewards(const UITaskPointItemViewModel& box);

    PointBar m_day, m_week;
    Tab m_daily, m_weekly, m_main;
    Link<SceneObject> objHeader, objBackground;
    Link<Label> textCurrentPoint, textTotalPoint;
    Link<UIRewardTips> rewardTips;  // optional: m_panel takes its place
    BoxRewardPanel m_panel;
    Link<Marble::NodeEffect> flyingPoint;
    int m_collected = 0;  // the task that the player touched last
    bool m_isArranged = false;
};

}  // namespace VelmorGames
