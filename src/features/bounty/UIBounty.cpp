/*
 * Runs the bounty board with its personal and team tasks, from sending heroes out to collecting
 * what they bring. The controller subscribes to the model's commands, sends the requests and
 * writes the replies into the model; then it raises DataLoadedCmd, on which the view renews its
 * timers and open popups check whether their tasks still wait. Both collections of tasks are
 * changed through Arrange, which leaves the tiles of unchanged tasks alone. A reply may come after
 * the board has closed, so handlers given to Ask fetch Model() anew and check it.
 */
#include "features/bounty/UIBounty.h"

#include <algorithm>
#include <tuple>

#include "config/ConfigManager.h"
#include "features/bounty/BountyPopups.h"
#include "features/bounty/UIPopupBountyTask.h"
#include "features/bounty/UIPopupBountyTaskDispatch.h"
#include "framework/services/TimerUtil.h"
#include "platform/rx/Timers.h"
#include "platform/ui/Button.h"
#include "platform/ui/Label.h"
#include "platform/ui/Toggle.h"
#include "session/interfaces/RedDots.h"
#include "session/model/DailyRefresh.h"
#include "session/model/Me.h"
#include "session/requests/ShopRequests.h"
#include "ui/core/Ask.h"
#include "ui/core/Links.h"
#include "ui/core/Screens.h"
#include "ui/core/UIActionManager.h"
#include "ui/popups/UIPopupCrystalCost.h"
#include "ui/widgets/Cheer.h"
#include "ui/widgets/FlyTo.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"

namespace VelmorGames {
namespace {

// Needed twice: for the tip, and in RefreshTasks, which corrects its own count on this reply.
constexpr int REFRESH_TIME_LIMIT = 3;
// Pairs of a reply code and the text for it. The codes mean something else for each request, so
// each has its own table.
constexpr ReplyTip NOT_REFRESHED[] = {{2, "UI_MSG_NOT_ENOUGH"},
                                      {REFRESH_TIME_LIMIT, "UI_BOUNTY_MSG_REFRESH_TIME_LIMIT"}};
constexpr ReplyTip NOT_STARTED[] = {{2, "UI_BOUNTY_MSG_NO_TASK"},
                                    {3, "UI_BOUNTY_MSG_HERO_LIMIT"},
                                    {4, "UI_BOUNTY_MSG_FINISHED"},
                                    {5, "UI_BOUNTY_MSG_NO_FRIEND"}};
constexpr ReplyTip NOT_PICKED[] = {{2, "UI_MSG_NO_COMPLETE"}, {3, "UI_MSG_ALREADY_PICKED"}};
// Lower edge of the task lists while the buttons beneath them are hidden.
constexpr float EDGE_WITHOUT_BUTTONS = 8;

using Mode = UIBountyViewModel::ModeEnum;
using TaskState = UIBountyTaskItemViewModel::StateEnum;
using Tasks = UIBountyViewModel::Tasks;

Mode ModeOf(const UIBountyTaskItemViewModel& task) {
    return task.IsTeamTask() ? Mode::team : Mode::personal;
}

// A popup about tasks is done when one of them no longer waits, whoever has seen to it.
template <class Popup>
void CloseWithTasks(const UIBountyViewModel& board, Popup& popup, Tasks tasks) {
    // Listens to the board but ends with the popup's bindings, so the captured popup isn't touched
    // once it is gone. The tasks are moved into the handler because it outlives this call.
    board.DataLoadedCmd
        .Subscribe([&board, &popup, tasks = std::move(tasks)] {
            // Compares index and id and not pointers, since each reply makes new view models even
            // for tasks that haven't changed. If another task has moved into the same index, its
            // id differs and the old one counts as gone.
            const auto waits = [&board](const UIBountyViewModel::Task& task) {
                return std::ranges::any_of(board.TasksOf(ModeOf(*task)), [&task](const auto& other) {
                    return other->TaskIndex == task->TaskIndex && other->TaskId == task->TaskId &&
                           other->State() == TaskState::Not2Dispatch;
                });
            };
            // With an empty list of tasks this never closes the popup, as all_of holds for nothing
            // at all.
            if (!std::ranges::all_of(tasks, waits)) popup.DispatchRespCmd.Execute();
        })
        .EndWith(popup.Bindings());
}

// Only what differs moves, so that everything else stays where the player looks at it.
void Arrange(Collection<UIBountyViewModel::Task>& board, Tasks wanted) {
    // Tasks in a higher state come first, and within a state those with the lower index.
    std::ranges::stable_sort(wanted, {}, [](const UIBountyViewModel::Task& task) {
        return std::tuple(-static_cast<int>(task->State()), task->TaskIndex);
    });
    // Runs backwards because each removal shifts the positions behind it.
    for (int i = board.Count() - 1; i >= 0; --i)
        if (!std::ranges::count(wanted, board[i])) board.RemoveAt(i);
    // Before each step the places below i already match. With A, B, C on the board and C, A, B
    // wanted, C moves to the front and then A and B are in place, so a single move is enough.
    for (int i = 0; i < static_cast<int>(wanted.size()); ++i) {
        const UIBountyViewModel::Task& task = wanted[static_cast<size_t>(i)];
        if (i < board.Count() && board[i] == task) continue;
        // Without this a task that only changes its place would be on the board twice.
        board.Remove(task);
        board.Insert(i, task);
    }
}

// What flies off the board arrives first.
void AnnounceLater(const std::vector<Protocol::ItemChangeProto>& changes) {
    const std::vector<std::shared_ptr<Item>> items = Item::CreateAll(changes);
    if (items.empty()) return;
    UIActionManager* const queue = UIActionManager::Instance();
    // The rewards are queued at once but released only after the flight. The delay is given the
    // queue as its owner and not the board, so the announcement doesn't depend on the board
    // staying open.
    queue->PushRewardList(items, false);
    After(queue, FLIGHT_SECONDS, [queue] { queue->PopAction(); });
}

}  // namespace

// --- View model

bool UIBountyViewModel::HasShown(TaskState state) const {
    return std::ranges::any_of(Shown(), [state](const Task& task) { return task->State() == state; });
}

// Both lists count, since a hero who is away on a team task is missing for a personal one too.
std::vector<int> UIBountyViewModel::PerformingTaskHeroes() const {
    std::vector<int> heroes;
    for (const auto* const tasks : {&TaskCollection, &TaskTeamCollection}) {
        for (const Task& task : *tasks)
            heroes.insert(heroes.end(), task->HeroIndexs.begin(), task->HeroIndexs.end());
    }
    return heroes;
}

// Replaces the whole board: a list for which nothing is given ends up empty.
void UIBountyViewModel::SetCollection(const Tasks& tasks) {
    Tasks personal, team;
    for (const Task& task : tasks)
        (task->IsTeamTask() ? team : personal).push_back(task);
    Arrange(TaskCollection, personal);
    Arrange(TaskTeamCollection, team);
}

void UIBountyViewModel::SetPersonalTasks(Tasks tasks) {
    // The team's list stays as it is, so team tasks among these are ignored.
    std::erase_if(tasks, [](const Task& task) { return task->IsTeamTask(); });
    Arrange(TaskCollection, std::move(tasks));
}

void UIBountyViewModel::UpdateTaskCollection(const Tasks& changed) {
    for (const ModeEnum mode : {ModeEnum::personal, ModeEnum::team}) {
        // Works on a copy, because Arrange needs the old state of the collection to see what
        // differs.
        Tasks tasks = TasksOf(mode).Items();
        for (const Task& task : changed) {
            if (ModeOf(*task) != mode) continue;
            // TaskIndex is the place within a list. If place 2 holds task 10 and task 14 arrives
            // for place 2, only 14 remains; an index that isn't there yet adds a task.
            std::erase_if(tasks, [&task](const Task& old) { return old->TaskIndex == task->TaskIndex; });
            tasks.push_back(task);
        }
        Arrange(mode == ModeEnum::personal ? TaskCollection : TaskTeamCollection, tasks);
    }
}

void UIBountyViewModel::RemoveTasks(ModeEnum mode, const std::vector<int>& taskIndexs) {
    Tasks tasks = TasksOf(mode).Items(), removed;
    std::erase_if(tasks, [&](const Task& task) {
        const bool isMeant = std::ranges::count(taskIndexs, task->TaskIndex) > 0;
        if (isMeant) removed.push_back(task);
        return isMeant;
    });
    // Has to come before Arrange: the view finds the tiles by their position in the collection,
    // and afterwards they would have none.
    PickedCmd.Execute(removed);
    Arrange(mode == ModeEnum::personal ? TaskCollection : TaskTeamCollection, tasks);
}

void UIBountyViewModel::SetLevel(int personFinishNum, int teamFinishNum, int level) {
    PersonalFinishNumProperty.Set(personFinishNum);
    TeamFinishNumProperty.Set(teamFinishNum);
    LevelProperty.Set(level);
}

// --- Controller

void UIBountyController::Wire(UIBountyViewModel& model) {
    // These handlers hold a reference to the model and end with its own bindings, so it doesn't
    // outlast the model.
    model.RefreshCmd.Subscribe([this, &model] { RefreshTasks(model); }).EndWith(model.Bindings());
    model.RefreshDayCmd.Subscribe([this, &model] { GetBountyInfo(model); }).EndWith(model.Bindings());
    model.DispatchCmd.Subscribe([this, &model] { OnOnekeyDispatch(model); }).EndWith(model.Bindings());
    model.ReceiveCmd.Subscribe([this, &model] { OnPickRewardsAll(model); }).EndWith(model.Bindings());
    // Goes through the same command as a reconnection, so there is one way to load the board
    // again.
    WhenDayBegins(model, [&model] { model.RefreshDayCmd.Execute(); });
    // What was asked for when the connection was lost may have happened.
    WhenReconnected(model, [&model] { model.RefreshDayCmd.Execute(); });
}

void UIBountyController::SetData(ViewModel* viewModel) {
    UIScreenController::SetData(viewModel);
    GetBountyInfo(*Model());
}

Tasks UIBountyController::MakeTasks(const std::vector<Protocol::BountyTaskInfoProto>& records) {
    Tasks tasks;
    for (const Protocol::BountyTaskInfoProto& record : records) {
        // Tasks already picked and records from which Create makes nothing are left out, so the
        // result can be shorter than records.
        const UIBountyViewModel::Task task =
            record.IsPicked ? nullptr : UIBountyTaskItemViewModel::Create(record);
        if (!task) continue;
        task->DispatchCmd
            .Subscribe([this](auto* chosen) {
                // The command hands over a plain pointer, while DispatchTask wants to share
                // ownership, hence shared_from_this.
                DispatchTask(std::static_pointer_cast<UIBountyTaskItemViewModel>(chosen->shared_from_this()));
            })
            .EndWith(task->Bindings());
        task->PickCmd.Subscribe([this](const auto* chosen) { OnPickRewards(*chosen); })
            .EndWith(task->Bindings());
        tasks.push_back(task);
    }
    return tasks;
}

void UIBountyController::GetBountyInfo(UIBountyViewModel& model) {
    Look(model, Network::BountyInfo(), [this, &model](const auto& reply) {
        // Level and tasks are in place before DataLoadedCmd, because its listeners read the model
        // at once.
        model.SetLevel(reply.PersonFinishNum, reply.TeamFinishNum, reply.Level);
        model.SetCollection(MakeTasks(reply.Tasks));
        model.DataLoadedCmd.Execute();
    });
}

// --- Other tasks

int UIBountyController::DailyRefreshCount() const {
    // The count belongs to one player and one day. When either has changed it reads as 0, though
    // the stored number is still there until the next CountRefreshes.
    const bool isOfToday =
        m_refreshes.m_player == Me::Instance()->ID && TimerUtil::CurDateTimeUnix() < m_refreshes.m_dayEnd;
    return isOfToday ? m_refreshes.m_count : 0;
}
void UIBountyController::CountRefreshes(int count) {
    // The next daily refresh is stored as the end, so the count lapses without anybody resetting
    // it.
    m_refreshes = {Me::Instance()->ID, NextDailyRefresh(), count};
}

void UIBountyController::RefreshTasks(const UIBountyViewModel& model) {
    // Only tasks that haven't been started can be exchanged; without one the player isn't even
    // asked for crystals.
    if (std::ranges::none_of(model.TaskCollection, [](const auto& task) { return task->StartTime == 0; }))
        return ShowPrompt("UI_BOUNTY_MSG_TASK_NO_REFRESH");
    const auto& rules = ConfigManager::Global()->BountyPersonRefresh;
    // Without rules in the tables the limit is 0, so the popup says that it is reached and offers
    // no confirmation.
    const int limit = rules ? rules->Max : 0;
    AskPopup<UIPopupCrystalCostViewModel>(
        [&](UIPopupCrystalCostViewModel& popup) {
            popup.HideConfirmButton = DailyRefreshCount() >= limit;
            popup.ContentTextKey =
                popup.HideConfirmButton ? "UI_BOUNTY_MSG_REFRESH_TIME_LIMIT" : "UI_BOUNTY_MSG_REFRESH";
            popup.CostCrystal = rules ? rules->CostCount : 0;
        },
        [this, limit](DialogResult result) {
            if (result != DialogResult::OK) return;
            Ask(
                Network::BountyRefresh(), NOT_REFRESHED,
                [this](const auto& reply) {
                    // Counted before the board is looked for, as the refresh has happened even if
                    // the player has left meanwhile.
                    CountRefreshes(DailyRefreshCount() + 1);
                    const auto board = Model();
                    if (!board) return;
                    board->SetPersonalTasks(MakeTasks(reply.Tasks));
                    board->DataLoadedCmd.Execute();
                },
                [this, limit](const auto& reply) {
                    // The server's word beats the local count, which may be lower. Set to the
                    // limit, it makes the next popup hide its confirmation.
                    if (static_cast<int>(reply.Code) == REFRESH_TIME_LIMIT) CountRefreshes(limit);
                });
        });
}

// --- Who goes

void UIBountyController::DispatchTask(const UIBountyViewModel::Task& task) {
    const auto board = Model();
    if (!board) return;
    AskPopup<UIPopupBountyTaskViewModel>([&](UIPopupBountyTaskViewModel& popup) {
        // Passes heroes who are away on either list's tasks, so that the popup can tell who isn't
        // free.
        popup.SetTask(*task, board->PerformingTaskHeroes());
        popup.DispatchCmd
            .Subscribe([this](UIPopupBountyTaskViewModel* chosen) {
                Order order{.TaskId = chosen->TaskId,
                            .HeroIndexs = chosen->HeroIndexs(),
                            .TaskIndex = chosen->TaskIndex};
                // A friend's hero is named by owner and kind, the same two that IsSameHero goes
                // by. Without one the fields keep their defaults.
                if (const std::shared_ptr<Card> helper = chosen->FriendsHero()) {
                    order.FriendId = helper->FriendPlayerId;
                    order.FriendHeroId = helper->Id;
                }
                // Doesn't close the popup. CloseWithTasks does that when the reply has changed the
                // task, so after a refusal the player can choose again.
                OnDispatch({order});
            })
            .EndWith(popup.Bindings());
        CloseWithTasks(*board, popup, {task});
    });
}

void UIBountyController::OnOnekeyDispatch(const UIBountyViewModel& model) {
    AskPopup<UIPopupBountyTaskDispatchViewModel>([&](UIPopupBountyTaskDispatchViewModel& popup) {
        // A copy, so that filtering and sorting don't disturb the board.
        Tasks waiting = model.Shown().Items();
        std::erase_if(waiting, [](const auto& task) { return task->State() != TaskState::Not2Dispatch; });
        // Most stars first, then the lower id: tasks 7, 9 and 8 with 3, 5 and 5 stars become 8, 9,
        // 7.
        std::ranges::stable_sort(waiting, {},
                                 [](const auto& task) { return std::tuple(-task->Stars(), task->TaskId); });
        popup.Tasks = waiting;
        popup.IsTeamTask = model.Mode == Mode::team;
        popup.PerformingTaskHeroes = model.PerformingTaskHeroes();
        popup.OnekeyDispatchCmd
            .Subscribe(
                [this](UIPopupBountyTaskDispatchViewModel* chosen) { OnDispatch(chosen->TaskItems()); })
            .EndWith(popup.Bindings());
        // Sending just some of them closes the popup too, since one that no longer waits is
        // enough.
        CloseWithTasks(model, popup, waiting);
    });
}

// Serves both popups: the one for a single task sends one order, the other as many as it has made
// up.
void UIBountyController::OnDispatch(const std::vector<Order>& tasks) {
    Ask(Network::BountyTaskStart(tasks), NOT_STARTED, [this](const auto& reply) {
        const auto board = Model();
        if (!board) return;
        // The reply has only the tasks that changed, so they are merged into the board and don't
        // replace it.
        board->UpdateTaskCollection(MakeTasks(reply.ChangeTasks));
        board->DataLoadedCmd.Execute();
    });
}

// --- What they bring

void UIBountyController::OnPickRewards(const UIBountyTaskItemViewModel& task) {
    // Mode and index are copied for the reply, because the task's view model may be gone by then,
    // for example after the board was loaded again.
    const Mode mode = ModeOf(task);
    Ask(Network::BountyTaskPick(task.TaskIndex, task.TaskId), NOT_PICKED,
        [this, mode, index = task.TaskIndex](const auto& reply) {
            RedDots::Current().AddNewNotice(
                mode == Mode::team ? NewNoticeType::BountyTeamReward : NewNoticeType::BountyPersonReward, -1);
            const auto board = Model();
            // The old task leaves before a new one is added. The other way round, a new one with
            // the same index would be removed along with it.
            if (board) board->RemoveTasks(mode, {index});
            // The first level shows its board again, and nothing more.
            if (board && mode == Mode::personal && board->LevelProperty.Value() == 1)
                return GetBountyInfo(*board);
            if (board) {
                // There is not always one.
                if (reply.NewTask && reply.NewTask->TaskId > 0)
                    board->UpdateTaskCollection(MakeTasks({*reply.NewTask}));
                // Set only after the check for the first level above, which therefore still sees
                // the level from before the reply.
                board->SetLevel(reply.PersonFinishNum, reply.TeamFinishNum, reply.Level);
                board->DataLoadedCmd.Execute();
            }
            // Stands outside the check for the board, so the rewards are announced even when it
            // has been closed.
            AnnounceLater(reply.Changes);
        });
}

void UIBountyController::OnPickRewardsAll(const UIBountyViewModel& model) {
    using TaskType = Protocol::C2SBountyTaskQuickPickReq::TaskType;
    // Kept from the moment of asking, as the player may change the tab before the reply comes.
    const Mode mode = model.Mode;
    std::vector<int> done;
    // These indexes are remembered because they decide which tasks leave the board when the reply
    // comes. A task that finishes while the request is under way isn't among them.
    for (const UIBountyViewModel::Task& task : model.Shown())
        if (task->State() == TaskState::EndDispatch) done.push_back(task->TaskIndex);
    if (done.empty()) return ShowPrompt("UI_BOUNTY_MSG_PICK_ALL_NO_TASK_REWARDS");
    Ask(Network::BountyTaskQuickPick(mode == Mode::team ? TaskType::Team : TaskType::Personal), {},
        [this, mode, done](const auto& reply) {
            if (const auto board = Model()) {
                board->RemoveTasks(mode, done);
                board->UpdateTaskCollection(MakeTasks(reply.NewTasks));
                board->SetLevel(reply.PersonFinishNum, reply.TeamFinishNum, reply.Level);
                board->DataLoadedCmd.Execute();
            }
            AnnounceLater(reply.Changes);
        });
}

// --- View

void UIBountyView::Describe(Description& d) {
    UIScreenView::Describe(d);
    VELMOR_LINKS(d, listTaskPersonal, listTaskTeam, objViewPersonal, objViewTeam, objButtons, btnDispatch,
                 btnReceive, btnLevel, counters, rtTeamTaskList, rtPersonalTaskList, tglPersonal, tglTeam,
                 textBountyLevel, textBountyLevelTeam, textTeamTaskNum, timerPersonal, timerTeam);
    VELMOR_HANDLERS(d, OnTabPersonalActive, OnTabTeamActive, OnLevelExplanationClick, OnForeignListClick,
                    OnRefreshClick, OnDispatchClick, OnReceiveClick, ShowHelp);
}

void UIBountyView::OnCreated() {
    UIScreenView::OnCreated();
    // Read once, before VIPFeature moves the edge, so the layout's own value can be restored
    // later.
    m_listEdge = rtPersonalTaskList->OffsetMin().y;
}

void UIBountyView::Bind() {
    UIScreenView::Bind();
    const UIBountyViewModel& model = *Model();
    // No level seen yet in this binding, so the first one to arrive isn't celebrated as a rise.
    m_level = -1;
    // The format is set before SetTime starts the timers, so their first text already has it.
    for (UIUpdateTimerUTC* const timer : {timerPersonal.Get(), timerTeam.Get()})
        timer->OnGetDateString = [](TimeSpan left) { return LabelTextX::Countdown(left, 2); };
    SetTime();
    VIPFeature();
    ShowTab(model.Mode);
    listTaskPersonal->Bind(model.TaskCollection);
    listTaskTeam->Bind(model.TaskTeamCollection);
    model.DataLoadedCmd
        .Subscribe([this] {
            SetTime();
            listTaskPersonal->CheckListEmpty();
            listTaskTeam->CheckListEmpty();
            MarkStale();
        })
        .EndWith(Bindings());
    model.PickedCmd.Subscribe([this](const Tasks& tasks) { ShowPicked(tasks); }).EndWith(Bindings());
    Every(this, 1, [this] { MarkStale(); }).EndWith(Bindings());  // heroes return by the clock
    // The number of finished personal tasks is left out because Refresh doesn't read it; only the
    // popup about levels does.
    RefreshOn(model.LevelProperty, model.TeamFinishNumProperty);
}

// The lists let go of the model's collections before the base class unbinds the view.
void UIBountyView::Unbind() {
    listTaskPersonal->Clear();
    listTaskTeam->Clear();
    UIScreenView::Unbind();
}

void UIBountyView::Refresh() {
    UIScreenView::Refresh();
    // Both buttons depend on the tab shown and on the clock, which is why ShowTab and the timer in
    // Bind mark the view stale.
    btnDispatch->SetInteractable(Model()->HasShown(TaskState::Not2Dispatch),
                                 "UI_BOUNTY_MSG_AUTO_DISPATCH_EMPTY");
    btnReceive->SetInteractable(Model()->HasShown(TaskState::EndDispatch),
                                "UI_BOUNTY_MSG_PICK_ALL_NO_TASK_REWARDS");
    const int level = Model()->LevelProperty.Value();
    // A negative level means that nothing has been loaded, so the texts wait and m_level stays
    // unset.
    if (level < 0) return;
    for (Label* const label : {textBountyLevel.Get(), textBountyLevelTeam.Get()})
        LabelTextX::SetTextKey(label, "UI_LEVEL", level);
    const bool hasTeam = level > 1;
    SetShown(tglTeam.Get(), hasTeam);
    // Below level 2 the team's tab is hidden, and a player who was on it would be stuck there.
    // ShowTab asks for another refresh, but by then the mode is personal and it ends.
    if (!hasTeam && Model()->Mode == Mode::team) ShowTab(Mode::personal);
    const auto& team = ConfigManager::Global()->BountyTeam;
    LabelTextX::SetTextKey(
        textTeamTaskNum, "UI_BOUNTY_LABEL_REWARD_TASK",
        Format("{0}/{1}", Model()->TeamFinishNumProperty.Value(), team ? team->SafeMaxCount : 0));
    // From -1 to 5 is merely the first load; from 5 to 6 is a rise.
    if (m_level > 0 && level > m_level) Cheer(btnLevel.Get());
    m_level = level;
}

void UIBountyView::ShowTab(Mode mode) {
    // The mode is kept in the model, so Bind can bring back the last tab and the controller works
    // on the list that the player sees.
    Model()->Mode = mode;
    objViewPersonal->SetActive(mode == Mode::personal);
    objViewTeam->SetActive(mode == Mode::team);
    (mode == Mode::personal ? tglPersonal : tglTeam)->SetOn(true);
    MarkStale();
}
void UIBountyView::OnTabPersonalActive(bool isOn) {
    // The toggle that goes off reports too and must not choose its own tab.
    if (isOn) ShowTab(Mode::personal);
}
void UIBountyView::OnTabTeamActive(bool isOn) {
    if (isOn) ShowTab(Mode::team);
}

void UIBountyView::SetTime() {
    for (UIUpdateTimerUTC* const timer : {timerPersonal.Get(), timerTeam.Get()}) {
        // Called again after each load, since the old end has passed when a new day has begun.
        timer->SetEndTimeFromUTC(NextDailyRefresh());
        timer->BeginUpdate();
    }
}

void UIBountyView::VIPFeature() {
    const auto* const vip =
        ConfigManager::Instance().FindVIPLevelTemplate(Me::Instance()->PlayerInfo->VIPLevel);
    // A VIP level that the tables don't have counts as one without the quick buttons.
    const bool isQuick = vip && vip->BountyQuick != 0;
    objButtons->SetActive(isQuick);
    // Only the lower edge moves: to m_listEdge above the buttons, or down to 8 where there are
    // none. The left edge and the upper corner keep their values.
    for (UiRect* const list : {rtPersonalTaskList.Get(), rtTeamTaskList.Get()})
        list->SetOffsets({list->OffsetMin().x, isQuick ? m_listEdge : EDGE_WITHOUT_BUTTONS},
                         list->OffsetMax());
}

void UIBountyView::ShowPicked(const Tasks& tasks) {
    UIBountyTaskList* const list =
        Model()->Mode == Mode::personal ? listTaskPersonal.Get() : listTaskTeam.Get();
    for (const UIBountyViewModel::Task& task : tasks) {
        SceneObject* const cell = list->GetTransformFormIndex(Model()->Shown().IndexOf(task));
        // A task may have no cell at the moment, or its tile no reward to give. Nothing flies
        // then, but the task is removed all the same.
        if (SceneObject* const reward =
                cell ? cell->Get<UIBountyTaskItemView>()->TakeReward(Object()) : nullptr)
            FlyTo(reward, counters.Get());
    }
}

void UIBountyView::OnLevelExplanationClick() {
    // The popup gets copies of the numbers, so a reply that arrives while it is open doesn't alter
    // them.
    AskPopup<UIPopupBountyLevelExplanationViewModel>([this](UIPopupBountyLevelExplanationViewModel& popup) {
        popup.BountyLevel = std::max(Model()->LevelProperty.Value(), 1);
        popup.PersonalFinishNum = Model()->PersonalFinishNumProperty.Value();
        popup.TeamFinishNum = Model()->TeamFinishNumProperty.Value();
    });
}
void UIBountyView::OnForeignListClick() {
    // Nothing is filled in, as the board itself holds no data about lent heroes.
    AskPopup<UIPopupBountyForeignHeroViewModel>();
}

}  // namespace VelmorGames
