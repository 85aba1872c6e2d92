/*
 * Runs a screen with daily, weekly and main tasks in three tabs, from asking the server for a list
 * to showing what was collected. The controller fills the boxes and main tasks from the config and
 * answers the commands that the view executes. Replies change the model's collections and totals,
 * and the view draws itself anew from these. A tab's list, once loaded, is not asked for again
 * until dicLoadedTask is cleared. The tab has to be set before the request, which reads it.
 */
#include "features/tasks/UITask.h"

#include <algorithm>
#include <numeric>

#include "config/ConfigManager.h"
#include "config/Kinds.h"
#include "framework/services/GameSettings.h"
#include "framework/services/TimerUtil.h"
#include "platform/audio/Audio.h"
#include "platform/motion/Tween.h"
#include "platform/time/Time.h"
#include "platform/ui/Label.h"
#include "session/interfaces/RedDots.h"
#include "session/model/DailyRefresh.h"
#include "session/model/Item.h"
#include "session/net/NewNoticeManager.h"
#include "session/requests/ShopRequests.h"
#include "ui/core/Ask.h"
#include "ui/core/Links.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"

namespace VelmorGames {
namespace {

constexpr int NEW_IN = 101000080, DAYS_AND_TIME = 101000081;

NewNoticeType NoticeOf(TaskKind kind) {
    return kind == TaskKind::Daily    ? NewNoticeType::TaskDaily
           : kind == TaskKind::Weekly ? NewNoticeType::TaskWeekly
                                      : NewNoticeType::Task;
}

// Where there is something to collect.
TaskKind FirstTab() {
    // The order decides between tabs: with 2 notices for the week and 5 for the main tasks, the
    // weekly tab wins.
    for (const TaskKind kind : {TaskKind::Daily, TaskKind::Weekly, TaskKind::Main})
        if (RedDots::Current().GetNewNoticeCount(NoticeOf(kind)) > 0) return kind;
    return TaskKind::Daily;
}

// Gives the open boxes in the form of the server's list of picked ones, so that
// ChangeTreasureBoxState can recount the points after a local change without closing a box.
std::vector<int32_t> OpenedOf(const Collection<TaskBox>& boxes) {
    std::vector<int32_t> opened;
    for (const TaskBox& box : boxes)
        if (box->IsOpenedProperty.Value()) opened.push_back(box->Id);
    return opened;
}

}  // namespace

// --- View model

Collection<TaskItem>& UITaskViewModel::TasksOf(TaskKind kind) {
    return kind == TaskKind::Main     ? TaskMainCollection
           : kind == TaskKind::Weekly ? TaskWeeklyCollection
                                      : TaskDailyCollection;
}
// Main tasks have no boxes or points of their own, so this and the next two methods answer with
// those of the day for them.
Collection<TaskBox>& UITaskViewModel::BoxesOf(TaskKind kind) {
    return kind == TaskKind::Weekly ? TaskWeeklyPointCollection : TaskDailyPointCollection;
}
Property<int>& UITaskViewModel::TotalOf(TaskKind kind) {
    return kind == TaskKind::Weekly ? TotalWeeklyPoint : TotalDailyPoint;
}
int& UITaskViewModel::FinishPointOf(TaskKind kind) {
    return kind == TaskKind::Weekly ? TotalWeeklyFinishPoint : TotalDailyFinishPoint;
}

int64_t UITaskViewModel::GetDailyRefreshNextTime() {
    return NextDailyRefresh();
}
int64_t UITaskViewModel::GetWeeklyRefreshNextTime() {
    return TimerUtil::GetWeekendRefreshTime(Weekday::Monday, GameSettings::GetDaliyRefreshTimeSpan())
        .ToUnixMs();
}

// --- Controller

UITaskController::UITaskController() {
    m_isFullScreen = false;
}

// The loaded marks and the main tasks are members of the controller, not of the model. They are
// emptied here because a mark left from an earlier model would keep RequestData from filling the
// new one.
void UITaskController::Wire(UITaskViewModel& model) {
    dicLoadedTask.clear();
    mainTaskViewModelCollection.clear();
    model.TaskType.Set(FirstTab());
    GenTaskPointCollection(model, TaskKind::Daily);
    GenTaskPointCollection(model, TaskKind::Weekly);
    // Main tasks are made from the whole table at once, since CurrentOfEachGroup picks from the
    // full set. Daily and weekly tasks are made when a reply names them.
    for (const auto* const row : ConfigManager::Instance().GetTaskTemplates(static_cast<int>(TaskKind::Main)))
        mainTaskViewModelCollection.push_back(MakeTask(model, *row));

    model.RequestTaskListCmd.Subscribe([this, &model] { RequestData(model); }).EndWith(model.Bindings());
    model.PickCmd.Subscribe([this](UITaskItemViewModel* task) { RequestTaskPick(*task); })
        .EndWith(model.Bindings());
    model.PickTreasureBoxCmd.Subscribe([this](UITaskPointItemViewModel* box) { RequestTaskPointPick(*box); })
        .EndWith(model.Bindings());
    if (NewNoticeManager* const notices = NewNoticeManager::Instance()) {
        notices->OnNoticeDataChanged
            .Subscribe([this, &model](const auto& news) {
                for (const auto& proto : TasksIn(news, Protocol::NewNoticeProto::TypeEnum::Task)) {
                    if (const TaskItem task = FindTask(mainTaskViewModelCollection, proto.Id))
                        task->UpdateTaskItemViewModel(proto);
                }
                // Once, after the loop: progress can move a group on to its next task, so the
                // shown list is picked again.
                RearrangeMainTasks(model);
            })
            .EndWith(model.Bindings());
    }
    // What was counted meanwhile, or begins anew, is asked for again.
    const auto reload = [this, &model] {
        // The marks of all tabs go, or RequestData would return at once. The open tab is asked for
        // now, the others when they are next chosen.
        dicLoadedTask.clear();
        RequestData(model);
    };
    WhenDayBegins(model, reload);
    WhenReconnected(model, reload);
}

// Makes one box per table row, where type 2 is the week and 1 the day. The end of the way is the
// highest box: rows at 20, 60 and 100 points give 100. Without rows it stays 0, which the view
// allows for when it divides.
void UITaskController::GenTaskPointCollection(UITaskViewModel& model, TaskKind kind) {
    const auto rows = ConfigManager::Instance().GetTaskPointRewardTemplates(kind == TaskKind::Weekly ? 2 : 1);
    int& finish = model.FinishPointOf(kind);
    for (const auto* const row : rows) {
        model.BoxesOf(kind).Add(std::make_shared<UITaskPointItemViewModel>(*row, row == rows.back()));
        finish = std::max(finish, row->Point);
    }
}

TaskItem UITaskController::MakeTask(UITaskViewModel& model, const Template::TaskTemplate& row) {
    const TaskItem task = std::make_shared<UITaskItemViewModel>(row);
    task->DoJumpCmd.Subscribe([this](UITaskItemViewModel* asked) { DoJumpScreen(*asked); })
        .EndWith(model.Bindings());
    return task;
}

// --- Lists

void UITaskController::RequestData(UITaskViewModel& model) {
    // The kind is taken now and travels with the request, so a late reply fills the tab it was
    // asked for even when the player has moved on to another.
    const TaskKind kind = model.TaskType.Value();
    // The mark is set when the reply arrives, not when the request leaves. After a request without
    // a reply, choosing the tab again asks again.
    if (dicLoadedTask.contains(kind)) return;
    Look(model, Network::TaskList(kind),
         [this, &model, kind](const auto& reply) { ShowList(model, kind, reply); });
}

void UITaskController::ShowList(UITaskViewModel& model, TaskKind kind,
                                const Protocol::S2CTaskListAck& reply) {
    dicLoadedTask[kind] = reply.Tasks.size();
    Collection<TaskItem>& shown = model.TasksOf(kind);
    // A copy, because the shown list is cleared below. Main tasks are looked up in the full set,
    // as the shown ones are just the current of each group.
    const std::vector<TaskItem> known = kind == TaskKind::Main ? mainTaskViewModelCollection : shown.Items();
    std::vector<TaskItem> tasks;
    for (const auto& proto : reply.Tasks) {
        TaskItem task = FindTask(known, proto.Id);
        const auto* const row = ConfigManager::Instance().FindTaskTemplate(proto.Id);
        // A known task keeps its object and is updated in place. A new one is made for the day or
        // the week; a main task outside the table, or an id without a row, is skipped.
        if (!task && row && kind != TaskKind::Main) task = MakeTask(model, *row);
        if (!task) continue;
        task->UpdateTaskItemViewModel(proto);
        tasks.push_back(task);
    }
    if (kind == TaskKind::Main) return RearrangeMainTasks(model);

    SortTaskList(tasks);
    shown.Clear();
    shown.AddRange(tasks);
    for (const auto& extra : reply.EventRewards) {
        for (const TaskBox& box : model.BoxesOf(kind))
            if (box->Id == extra.TaskPointId)
                box->EventRewards = {extra.Rewards.begin(), extra.Rewards.end()};
    }
    ChangeTreasureBoxState(model, kind, reply.PointPickeds);
}

void UITaskController::ChangeTreasureBoxState(UITaskViewModel& model, TaskKind kind,
                                              const std::vector<int32_t>& picked) {
    int total = 0;
    for (const TaskItem& task : model.TasksOf(kind))
        total += task->GetCurrentPoint();
    for (const TaskBox& box : model.BoxesOf(kind))
        box->Show(total, std::ranges::count(picked, box->Id) > 0);
    // Last, because the view refreshes on this total and reads the boxes when it does.
    model.TotalOf(kind).Set(total);
}

void UITaskController::RearrangeMainTasks(UITaskViewModel& model) {
    // Until the first reply the tasks lack the server's progress, so early news updates them but
    // shows nothing.
    if (!dicLoadedTask.contains(TaskKind::Main)) return;
    std::vector<TaskItem> tasks = CurrentOfEachGroup(mainTaskViewModelCollection);
    SortTaskList(tasks);
    model.TaskMainCollection.Clear();
    model.TaskMainCollection.AddRange(tasks);
}

// --- Rewards. What the server has paid out already counts as collected, too: its answer may have been lost.

void UITaskController::RequestTaskPick(const UITaskItemViewModel& task) {
    const int id = task.Id;
    const TaskKind kind = task.Type();
    m_logger.LogFormat("Task Pick Clicked. {0}", id);
    Ask(
        Network::TaskPick(id), NO_TASK_REWARD,
        [this, id, kind](const auto& reply) {
            // The points are what counts of the others.
            if (kind == TaskKind::Main) ShowPopupBonus(Item::CreateAll(reply.Changes));
            RedDots::Current().AddNewNotice(NoticeOf(kind), -1);
            SetCollected(kind, id);
        },
        [this, id, kind](const auto& reply) {
            if (static_cast<int>(reply.Code) == TASK_ALREADY_PICKED) SetCollected(kind, id);
        });
}

void UITaskController::SetCollected(TaskKind kind, int id) {
    // Model and task are looked up again, since the screen may have closed or the list been
    // reloaded before the answer came. If either is missing there is nothing to mark.
    const std::shared_ptr<UITaskViewModel> model = Model();
    if (!model) return;
    const bool isMain = kind == TaskKind::Main;
    const TaskItem task = FindTask(isMain ? mainTaskViewModelCollection : model->TasksOf(kind).Items(), id);
    if (!task) return;
    task->SetCollected();
    // A collected main task can give way to the next of its group. For the others the points are
    // recounted without asking the server, and the open boxes are passed along: with box 1 open
    // and box 2 closed the list is {1}, so box 1 still counts as picked.
    isMain ? RearrangeMainTasks(*model)
           : ChangeTreasureBoxState(*model, kind, OpenedOf(model->BoxesOf(kind)));
    model->TriggerSortListProperty.Execute();
    m_lastCollected = platform::Time::Unscaled();
}

void UITaskController::RequestTaskPointPick(const UITaskPointItemViewModel& box) {
    const int id = box.Id;
    const TaskKind kind = box.Type == 1 ? TaskKind::Daily : TaskKind::Weekly;
    m_logger.LogFormat("Task Point Pick Clicked. {0}", id);
    Ask(
        Network::TaskPointPick(id), NO_TASK_REWARD,
        [this, id, kind](const auto& reply) {
            RedDots::Current().AddNewNotice(NoticeOf(kind), -1);
            SetOpened(kind, id);
            ShowPopupBonus(Item::CreateAll(reply.Changes));
        },
        [this, id, kind](const auto& reply) {
            if (static_cast<int>(reply.Code) == TASK_ALREADY_PICKED) SetOpened(kind, id);
        });
}

void UITaskController::SetOpened(TaskKind kind, int id) {
    const std::shared_ptr<UITaskViewModel> model = Model();
    if (!model) return;
    for (const TaskBox& box : model->BoxesOf(kind))
        if (box->Id == id) box->IsOpenedProperty.Set(true);
    // A weekly box fulfils no task here. A daily one does: the first daily task whose condition is
    // DailyBox is set finished, so the list need not be asked for again.
    if (kind != TaskKind::Daily) return;
    const auto asks = [](const TaskItem& task) {
        return task->Template.Condition == TaskCondition::DailyBox;
    };
    const auto& tasks = model->TaskDailyCollection.Items();
    if (const auto task = std::ranges::find_if(tasks, asks); task != tasks.end()) (*task)->SetFinished();
    model->TriggerSortListProperty.Execute();
}

// --- View

void UITaskView::Describe(Description& d) {
    UIScreenView::Describe(d);
    d.Link("timerDaily", m_day.m_timer)
        .Link("textTimerTitleDaily", m_day.m_timerTitle)
        .Link("activeTreasureChestDaily", m_day.m_group)
        .Link("treasureChestDailyRoot", m_day.m_boxRoot)
        .Link("txtDailyTotalPoint", m_day.m_total)
        .Link("pgDailyPoint", m_day.m_progress)
        .Template("itemTreasureBox", m_day.m_box)
        .Link("timerWeekly", m_week.m_timer)
        .Link("textTimerTitleWeekly", m_week.m_timerTitle)
        .Link("activeTreasureChestWeekly", m_week.m_group)
        .Link("treasureChestWeeklyRoot", m_week.m_boxRoot)
        .Link("txtWeeklyTotalPoint", m_week.m_total)
        .Link("pgWeeklyPoint", m_week.m_progress)
        .Template("itemTreasureBoxWeekly", m_week.m_box);
    d.Link("tabToggleDaily", m_daily.m_toggle)
        .Link("objViewDaily", m_daily.m_page)
        .Link("taskDailyRoot", m_daily.m_root)
        .Template("itemTask", m_daily.m_row)
        .Link("tabToggleWeekly", m_weekly.m_toggle)
        .Link("objViewWeekly", m_weekly.m_page)
        .Link("taskWeeklyRoot", m_weekly.m_root)
        .Template("itemTaskWeekly", m_weekly.m_row)
        .Link("tabToggleMain", m_main.m_toggle)
        .Link("objViewMain", m_main.m_page)
        .Link("taskMainRoot", m_main.m_root)
        .Template("itemTaskMain", m_main.m_row);
    VELMOR_LINKS(d, objHeader, objBackground, textCurrentPoint, textTotalPoint);
    d.Link("rewardTips", rewardTips, Optional).Template("flyingPoint", flyingPoint);
    m_panel.Describe(d);
    VELMOR_HANDLERS(d, OnTabDailyActive, OnTabWeeklyActive, OnTabCampaignActive);
}

UITaskView::Tab& UITaskView::TabOf(TaskKind kind) {
    return kind == TaskKind::Main ? m_main : kind == TaskKind::Weekly ? m_weekly : m_daily;
}

void UITaskView::Bind() {
    UIScreenView::Bind();
    UITaskViewModel& model = *Model();
    if (rewardTips) rewardTips->OnHideClick();
    m_panel.Hide();
    // Needs both collections filled beforehand, as Wire does: a box added later would have no
    // listener for its rewards.
    for (const auto& boxes : {&model.TaskDailyPointCollection, &model.TaskWeeklyPointCollection}) {
        for (const TaskBox& box : *boxes) {
            box->ShowPopupRewardsProperty
                .Subscribe([this](UITaskPointItemViewModel* asked) { ShowPopupRewards(*asked); })
                .EndWith(Bindings());
        }
    }
    RefreshOn(model.TaskType, model.TotalDailyPoint, model.TotalWeeklyPoint, model.TriggerSortListProperty,
              model.TaskDailyCollection, model.TaskWeeklyCollection, model.TaskMainCollection);
    SetCountDownTime(m_day, TaskKind::Daily);
    SetCountDownTime(m_week, TaskKind::Weekly);
    // Says so itself only when that changes it.
    const TaskKind first = model.TaskType.Value();
    TabOf(first).m_toggle->IsOn() ? OnTabActive(true, first) : TabOf(first).m_toggle->SetOn(true);
}
void UITaskView::DoArrange() {
    UIScreenView::DoArrange();
    // Refresh holds the rows back until this is set. MarkStale then asks for another refresh,
    // which shows a list that arrived in the meantime.
    m_isArranged = true;
    MarkStale();
}

void UITaskView::OnTabActive(bool isActive, TaskKind kind) {
    if (!isActive || !Model()) return;
    if (rewardTips) rewardTips->OnHideClick();
    m_panel.Hide();
    // Before the command, because RequestData reads the tab from the model.
    Model()->TaskType.Set(kind);
    Model()->RequestTaskListCmd.Execute();
}

void UITaskView::Refresh() {
    UIScreenView::Refresh();
    const TaskKind tab = Model()->TaskType.Value();
    for (const TaskKind kind : {TaskKind::Daily, TaskKind::Weekly, TaskKind::Main})
        TabOf(kind).m_page->SetActive(kind == tab);
    objHeader->SetActive(tab != TaskKind::Main);
    objBackground->SetActive(tab != TaskKind::Main);
    m_day.m_group->SetActive(tab == TaskKind::Daily);
    m_week.m_group->SetActive(tab == TaskKind::Weekly);
    ShowPoints(m_day, TaskKind::Daily);
    ShowPoints(m_week, TaskKind::Weekly);
    const int finish = Model()->FinishPointOf(tab);
    LabelTextX::SetNumber(textCurrentPoint, std::min(Model()->TotalOf(tab).Value(), finish));
    LabelTextX::SetNumber(textTotalPoint, finish);
    // Rows come one after another, which can only be seen once the screen stands.
    if (m_isArranged) ShowTasks();
}

void UITaskView::ShowPoints(PointBar& bar, TaskKind kind) {
    const int total = Model()->TotalOf(kind).Value(), finish = Model()->FinishPointOf(kind);
    // Part of the way from 0 to 1: 30 of 120 points give 0.25, and 150 of 120 give 1. Without
    // boxes finish is 0, and the share is 0 instead of a division by zero.
    const auto shareOf = [finish](int points) {
        return finish > 0 ? std::min(static_cast<float>(points) / static_cast<float>(finish), 1.0f) : 0;
    };
    // The exchange stands first so that m_shown takes the new total even before the screen is
    // arranged, when no points fly. It gives back the old total, so a change from 40 to 60 sends
    // points, while a fall to 0 on a new day does not.
    if (std::exchange(bar.m_shown, total) < total && m_isArranged) SendPoints(bar, kind);
    LabelTextX::SetNumber(bar.m_total, total);
    // While the bar is filling, the tween sets its value; writing the total here would make it
    // jump.
    if (!bar.m_filling.IsRunning()) bar.m_progress->SetValue(shareOf(total));
    bar.m_boxes.Fill(bar.m_box.Get(), bar.m_boxRoot.Get(), Model()->BoxesOf(kind),
                     [&](UITaskPointItemView& view, const TaskBox& box) {
                         view.OnItemClicked = [this](UITaskPointItemViewModel& asked) {
                             Model()->PickTreasureBoxCmd.Execute(&asked);
                         };
                         view.SetViewModelObject(box);
                         // Where the way has its points.
                         UiRect& place = *view.Object()->Rect();
                         // Taken out of the layout, which would otherwise place the boxes itself.
                         // The right edge of a box lies at its share of the way: at 60 of 120
                         // points the anchor is 0.5, and the highest box ends where the way does.
                         place.SetIgnoresLayout(true);
                         place.SetPivot({1, 0.5f});
                         place.SetAnchors({shareOf(box->Point), 0.5f}, {shareOf(box->Point), 0.5f});
                         place.SetAnchoredPosition({});
                     });
}

// From the task that was collected to where the way begins, which is filled by them.
void UITaskView::SendPoints(PointBar& bar, TaskKind kind) {
    constexpr int COUNT = 3;
    constexpr float FLIGHT_SECONDS = 0.45f, FILL_SECONDS = 0.3f;
    // ShowTasks notes the task that was touched. When it has no row in this tab, as before the
    // first touch, nothing flies and ShowPoints sets the bar directly.
    UITaskItemView* const row = TabOf(kind).m_rows.Find(m_collected);
    if (!row) return;
    platform::Audio::PlayTouch("show", "points");
    for (int i = 0; i < COUNT; ++i) {
        Marble::NodeEffect* const point = Clone(flyingPoint.Get(), Object());
        point->Object()->SetPosition(row->PointsPlace()->Position());
        point->SetTarget(bar.m_total->Object());
        Marble::ILiveContent::Add(point);
        point->Play();
    }
    Tween::To(bar.m_total->Object()->Parent(), TweenProperty::Scale, Vec3{1.16f, 1.16f, 1}, 0.1f)
        .SetDelay(FLIGHT_SECONDS)
        .SetLoops(2, LoopKind::BackAndForth);
    // Begins at what the bar shows, so a second reward during the filling carries on from there.
    // m_shown is already the new total.
    const float from = bar.m_progress->Value();
    const float to =
        static_cast<float>(bar.m_shown) / static_cast<float>(std::max(Model()->FinishPointOf(kind), 1));
    bar.m_filling.Stop();
    bar.m_filling = Tween::Run(this, FILL_SECONDS, [way = bar.m_progress.Get(), from, to](float share) {
        way->SetValue(from + (to - from) * share);
    });
    // Waits for the flight, so the bar grows from 0.45 to 0.75 seconds after the start.
    bar.m_filling.SetDelay(FLIGHT_SECONDS);
}

void UITaskView::ShowTasks() {
    const TaskKind kind = Model()->TaskType.Value();
    // A copy, sorted for display without changing the model. Status goes first and the id settles
    // ties: (1, 9) comes before (2, 3), and (2, 3) before (2, 5).
    std::vector<TaskItem> tasks = Model()->TasksOf(kind).Items();
    std::ranges::sort(tasks, {}, [](const TaskItem& task) { return std::pair(task->Status(), task->Id); });
    Tab& tab = TabOf(kind);
    tab.m_rows.Show(tab.m_row.Get(), tab.m_root.Get(), std::move(tasks), [this](UITaskItemView& row) {
        row.OnItemClicked = [this](UITaskItemViewModel& task) {
            // Noted before the command, because SendPoints needs this row once the points arrive.
            m_collected = task.Id;
            Model()->PickCmd.Execute(&task);
        };
    });
}

void UITaskView::SetCountDownTime(PointBar& bar, TaskKind kind) {
    const bool isWeekly = kind == TaskKind::Weekly;
    LabelTextX::SetLanguageText(bar.m_timerTitle, NEW_IN);
    bar.m_timer->OnGetDateString = [](TimeSpan left) {
        // Under two days the hours simply run on: 100000 seconds go to FormatHMS whole. From two
        // days the days are split off: 200000 seconds are 2 days and 27200 seconds.
        const int seconds = static_cast<int>(left.Us() / 1'000'000), days = seconds / 86400;
        if (days < 2) return TimerUtil::FormatHMS(seconds);
        return LanguageManager::GetText(DAYS_AND_TIME, TimerUtil::FormatHMS(seconds % 86400), days);
    };
    // Works out the end time afresh on each call. As it is also the handler for the end of the
    // timer, the countdown goes on to the next day or week by itself.
    const auto begin = [isWeekly](UIUpdateTimerUTC& timer) {
        timer.SetEndTimeFromUTC(isWeekly ? UITaskViewModel::GetWeeklyRefreshNextTime()
                                         : UITaskViewModel::GetDailyRefreshNextTime());
        timer.BeginUpdate();
    };
    bar.m_timer->OnTimerEnd = begin;
    begin(*bar.m_timer);
}

void UITaskView::ShowPopupRewards(const UITaskPointItemViewModel& box) {
    const std::vector<Goods> rewards = box.AllRewards();
    if (!rewardTips) return void(m_panel.Toggle(box));
    if (rewards.empty() || !box.Transform) return;
    rewardTips->SetData(rewards, LanguageManager::GetText(REACH_POINTS, box.Point), box.Transform.Get());
    rewardTips->Show();
}

}  // namespace VelmorGames
