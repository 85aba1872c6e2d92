/*
 * Runs the tasks of a new player's first seven days. The controller builds the tasks once from the
 * templates, then only updates them from the server's replies and notices. After that it works out
 * again which task of each chain is current, sets the days' red dots and executes DataLoadedCmd,
 * on which the view refreshes its rows. The view lights its day toggles by the player's age, and
 * the chosen toggle sets CurrentDays, by which BindList filters. Order matters in the view's Bind:
 * toggles are subscribed first, then lit, and the tasks are asked for last.
 */
#include "features/tasks/UIActivityRecruitTraining.h"

#include <algorithm>

#include "config/ConfigManager.h"
#include "features/tasks/UITask.h"
#include "framework/kernel/GameKernel.h"
#include "framework/services/TimerUtil.h"
#include "session/interfaces/RedDots.h"
#include "session/model/Item.h"
#include "session/model/Me.h"
#include "session/net/NewNoticeManager.h"
#include "session/requests/ShopRequests.h"
#include "ui/core/Ask.h"
#include "ui/core/Links.h"
#include "ui/core/Screens.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"
#include "ui/widgets/UIFunction.h"

namespace VelmorGames {
namespace {

constexpr int FIRST_WEEK_TIPS = 101000173;

// Relies on the days' notice types following one another in the enum: day 3 gives
// RecruitTrainingTaskDay1 + 2. Days count from 1.
NewNoticeType NoticeOf(int day) {
    return NewNoticeType(static_cast<int>(NewNoticeType::RecruitTrainingTaskDay1) + day - 1);
}

// The reason given with a day that can't be chosen. When OpensIn has no text for the day's
// beginning, the end message takes its place, so the result is never empty.
std::string WhyLocked(int day) {
    const std::string when = UIFunction::OpensIn(FirstWeek::BeginOf(day));
    return when.empty() ? "UI_MSG_ACTIVITY_END" : when;
}

}  // namespace

// --- Days

int FirstWeek::DayAt(int64_t roleBuildTime, int64_t now) {
    // Rounds up, so a part of a day counts as a whole one: an age of 1 ms gives day 1, exactly 24
    // hours still day 1, 24 hours and 1 ms day 2. Exactly seven days is still day 7; a millisecond
    // more, or an age of zero or less, gives 0.
    const int64_t age = now - roleBuildTime;
    return age <= 0 || age > DurationDays * TimerUtil::DAY_MS
               ? 0
               : static_cast<int>((age + TimerUtil::DAY_MS - 1) / TimerUtil::DAY_MS);
}
int64_t FirstWeek::EndOf(int64_t roleBuildTime) {
    return roleBuildTime + DurationDays * TimerUtil::DAY_MS;
}
int FirstWeek::Today() {
    return DayAt(Me::Instance()->PlayerInfo->RoleBuildTime, TimerUtil::CurDateTimeUnix());
}
int64_t FirstWeek::BeginOf(int day) {
    // Day 1 begins with the role itself, day 3 two whole days later. DayAt reaches a day one
    // millisecond after this moment, since it counts the boundary itself to the day before.
    return Me::Instance()->PlayerInfo->RoleBuildTime + (day - 1) * TimerUtil::DAY_MS;
}
int64_t FirstWeek::End() {
    return EndOf(Me::Instance()->PlayerInfo->RoleBuildTime);
}

std::vector<TaskItem> UIActivityRecruitTrainingViewModel::BindList() const {
    std::vector<TaskItem> tasks;
    // Filtering keeps the order that the controller's sort gave TaskCollection.
    std::ranges::copy_if(TaskCollection, std::back_inserter(tasks), [this](const TaskItem& task) {
        return task->Template.Phase == CurrentDays.Value();
    });
    return tasks;
}

// --- Controller

void UIActivityRecruitTrainingController::Wire(UIActivityRecruitTrainingViewModel& model) {
    // The commands are wired to the tasks once, here, and later replies only update these objects.
    // A task that the server names but that has no template is therefore passed over.
    for (const auto* const row :
         ConfigManager::Instance().GetTaskTemplates(static_cast<int>(TaskKind::Guide))) {
        // The reference holds only until the next emplace_back, which may move the vector's
        // elements. The subscription belongs to the task object itself and isn't touched by that.
        const TaskItem& task =
            model.RecruitTrainingTasks.emplace_back(std::make_shared<UITaskItemViewModel>(*row, true));
        task->DoJumpCmd.Subscribe([this](UITaskItemViewModel* asked) { DoJumpScreen(*asked); })
            .EndWith(model.Bindings());
    }
    model.DataLoadCmd.Subscribe([this, &model] { RequestRecruitTrainingTasks(model); })
        .EndWith(model.Bindings());
    // Only the id goes on, so the answer looks the task up again instead of keeping a pointer to
    // it.
    model.TaskItemClickCmd
        .Subscribe([this](UITaskItemViewModel* task) { RequestRecruitTrainingTaskPick(task->Id); })
        .EndWith(model.Bindings());
    WhenReconnected(model,
                    [this, &model] { RequestRecruitTrainingTasks(model); });  // the days' dots have gone out
    NewNoticeManager* const notices = NewNoticeManager::Instance();
    // Without the manager the screen still loads and collects by its own requests, but gets no
    // news between them.
    if (!notices) return;
    notices->OnNoticeDataChanged
        .Subscribe([this, &model](const auto& news) {
            const auto protos = TasksIn(news, Protocol::NewNoticeProto::TypeEnum::TaskGuide);
            for (const auto& proto : protos) {
                const TaskItem task = FindTask(model.RecruitTrainingTasks, proto.Id);
                if (!task) continue;
                // Has to be read before the update, which can change it. Only a task that wasn't
                // collected before lowers the TaskGuide count by one.
                const bool wasCollected = task->IsCompleteOrLockedProperty.Value();
                task->UpdateTaskItemViewModel(proto);
                if (proto.IsAlreadyPick && !wasCollected)
                    RedDots::Current().AddNewNotice(NewNoticeType::TaskGuide, -1);
            }
            // Rearranged once for the whole batch, and not at all for news without guide tasks,
            // which would refresh the rows for nothing.
            if (!protos.empty()) RearrangeRecruitTrainingTasks(model);
        })
        .EndWith(model.Bindings());
}

void UIActivityRecruitTrainingController::RequestRecruitTrainingTasks(
    UIActivityRecruitTrainingViewModel& model) {
    // Tasks that the reply leaves out keep their last state. The rearranging follows even an empty
    // reply, so the view still gets DataLoadedCmd and the dots are set again.
    Look(model, Network::TaskList(TaskKind::Guide), [this, &model](const auto& reply) {
        for (const auto& proto : reply.Tasks) {
            if (const TaskItem task = FindTask(model.RecruitTrainingTasks, proto.Id))
                task->UpdateTaskItemViewModel(proto);
        }
        RearrangeRecruitTrainingTasks(model);
    });
}

// Each day's dot counts what can be collected there.
void UIActivityRecruitTrainingController::RearrangeRecruitTrainingTasks(
    UIActivityRecruitTrainingViewModel& model) {
    model.TaskCollection = CurrentOfEachGroup(model.RecruitTrainingTasks);
    // Status comes first and the id decides within the same status, so the order of the TaskStatus
    // values settles what stands on top.
    std::ranges::sort(model.TaskCollection, {},
                      [](const TaskItem& task) { return std::pair(task->Status(), task->Id); });
    for (int day = 1; day <= FirstWeek::DataDays; ++day) {
        const auto count = std::ranges::count_if(model.TaskCollection, [day](const TaskItem& task) {
            return task->Template.Phase == day && task->Status() == UITaskItemViewModel::TaskStatus::Pick;
        });
        // Set even at 0, which puts out the dot of a day that has nothing left to collect. Two
        // tasks in Pick on day 3 give its notice a count of 2.
        RedDots::Current().SetNewNotice(NoticeOf(day), static_cast<int>(count));
    }
    // Comes last, as the view reads TaskCollection through BindList when it refreshes.
    model.DataLoadedCmd.Execute();
}

void UIActivityRecruitTrainingController::RequestRecruitTrainingTaskPick(int id) {
    Ask(
        Network::TaskPick(id), NO_TASK_REWARD,
        [this, id](const auto& reply) {
            // The total is lowered by one here, while the day's own dot is counted anew in the
            // rearranging that follows.
            RedDots::Current().AddNewNotice(NewNoticeType::TaskGuide, -1);
            UpdateRecruitTrainingTasks(id);
            ShowPopupBonus(Item::CreateAll(reply.Changes));
        },
        [this, id](const auto& reply) {
            // The task was collected earlier, so the list only has to catch up and no rewards are
            // shown.
            if (static_cast<int>(reply.Code) == TASK_ALREADY_PICKED) UpdateRecruitTrainingTasks(id);
        });
}

// Its reward was collected: the next one of its chain follows.
void UIActivityRecruitTrainingController::UpdateRecruitTrainingTasks(int id) {
    // The answer may arrive when the model is gone, and then there is nothing to bring up to date.
    const auto model = Model();
    const TaskItem task = model ? FindTask(model->RecruitTrainingTasks, id) : nullptr;
    if (!task) return;
    // Has to come before the rearranging, which counts the dots from the states it finds.
    task->SetCollected();
    RearrangeRecruitTrainingTasks(*model);
}

void UIActivityRecruitTrainingController::DoJumpScreen(const UITaskItemViewModel& task) {
    // Copied into the callback, since this task and its model may be gone by the time the screens
    // have been revoked.
    const std::string jump = task.Template.Jump;
    if (jump.empty()) return;
    RevokeToBottom(
        [jump] {
            if (const auto tasks = GameKernel::Container().Resolve<UITaskController>()) tasks->DoDump(jump);
        },
        {.PlayEnterEffects = false, .PlayExitEffects = false});
}

// --- View

void UIActivityRecruitTrainingView::TrainingDay::Describe(Description& d) {
    VELMOR_LINKS(d, tglDay, imgNoraml, imgChecked, objLock, textName, textNameLock, objNewNotice);
    d.Field("Days", Days);
}
void UIActivityRecruitTrainingView::Describe(Description& d) {
    UIScreenView::Describe(d);
    VELMOR_LINKS(d, lamps, timerEnd, textTips, rows);
    d.Template("objTemplate", objTemplate).Field("days", days);
}

void UIActivityRecruitTrainingView::Bind() {
    UIScreenView::Bind();
    LabelTextX::SetLanguageText(textTips, FIRST_WEEK_TIPS);
    for (const TrainingDay& day : days) {
        day.tglDay->SetGroup(lamps.Get());
        LabelTextX::SetTextKey(day.textName, "TEXT_DAYS", day.Days);
        LabelTextX::SetTextKey(day.textNameLock, "TEXT_DAYS", day.Days);
        day.objNewNotice->Bind({NoticeOf(day.Days)}, UINewNoticeComponent::HotStyle::Point);
        // Only the toggle that is switched on sets the day; one that is switched off reports false
        // and is ignored.
        day.tglDay->Changed
            .Subscribe([this, number = day.Days](bool isOn) {
                if (isOn) Model()->CurrentDays.Set(number);
            })
            .EndWith(Bindings());
    }
    RefreshOn(Model()->CurrentDays, Model()->DataLoadedCmd);
    // -1 stands for not set up yet, so SetDays goes through all its steps, also when the view is
    // bound a second time.
    m_openDays = -1;
    SetDays();
    Every(this, 1, [this] { SetDays(); }).EndWith(Bindings());  // the next lamp is lit on time
    SetCountDown();
    Model()->DataLoadCmd.Execute();
}
void UIActivityRecruitTrainingView::DoArrange() {
    UIScreenView::DoArrange();
    // Refresh shows no rows before this is set, so the mark asks for another one now that the
    // layout stands.
    m_isArranged = true;
    MarkStale();
}

// Runs every second, but apart from the toggles' locks it works only when the number of open days
// changes. The first run picks today's toggle; on day 6 or 7 that is the fifth, as std::min limits
// it to DataDays. A new day lights its lamp and leaves the player's choice alone. When the week
// ends, openDays falls to 0, all days lock and the choice becomes 0.
void UIActivityRecruitTrainingView::SetDays() {
    const int openDays = FirstWeek::Today(), before = std::exchange(m_openDays, openDays);
    // Done before the early return, because the text about when a day opens changes while the
    // number of open days doesn't.
    for (const TrainingDay& day : days)
        day.tglDay->SetInteractable(day.Days <= openDays, WhyLocked(day.Days));
    if (before == openDays) return;
    if (openDays == 0) LabelTextX::SetTextKey(textTips, "UI_MSG_ACTIVITY_END");
    const int today = std::min(openDays, FirstWeek::DataDays);
    for (const TrainingDay& day : days) {
        const bool isOpen = day.Days <= openDays;
        day.imgChecked->SetActive(isOpen);
        day.imgNoraml->SetActive(!isOpen);
        day.objLock->SetActive(!isOpen);
        SetShown(day.textName.Get(), isOpen);
        SetShown(day.textNameLock.Get(), !isOpen);
        SetShown(day.objNewNotice.Get(), isOpen);
        // After the first run this only switches locked toggles off. Going from day 2 to day 3
        // leaves toggles 1 to 3 alone and clears 4 and 5.
        if (before < 0 || !isOpen) day.tglDay->SetOn(day.Days == today);
    }
    // Set directly, so the choice is right even when no toggle reports being switched on, as after
    // the end.
    if (before < 0 || openDays == 0) Model()->CurrentDays.Set(today);
}

void UIActivityRecruitTrainingView::Refresh() {
    UIScreenView::Refresh();
    if (!m_isArranged) return;
    m_rows.Show(objTemplate.Get(), rows.Get(), Model()->BindList(), [this](UITaskActivityItemView& row) {
        row.OnItemClicked = [this](UITaskItemViewModel& task) { Model()->TaskItemClickCmd.Execute(&task); };
    });
}

void UIActivityRecruitTrainingView::SetCountDown() {
    timerEnd->OnGetDateString = [](TimeSpan left) { return LabelTextX::Countdown(left, 2); };
    timerEnd->OnTimerEnd = [](UIUpdateTimerUTC& timer) {
        timer.SetText(LanguageManager::GetText("UI_MSG_ACTIVITY_END"));
    };
    // Runs to the end of day 7, so on days 6 and 7, when no new lamp is lit, there is still time
    // to collect.
    timerEnd->SetEndTimeFromUTC(FirstWeek::End());
    timerEnd->BeginUpdate();
}

}  // namespace VelmorGames
