#pragma once

#include <memory>
#include <string>
#include <vector>

#include "features/bounty/UIBountyTaskItem.h"
#include "ui/core/UIScreenController.h"
#include "ui/core/UIScreenView.h"

namespace platform {
class Button;
class Toggle;
}  // namespace platform

namespace VelmorGames {

class UIPopupBountyTaskViewModel;
class UIPopupBountyTaskDispatchViewModel;

// The bounty board: tasks on which heroes can be sent, alone or with a friend's hero.
class UIBountyViewModel : public UIScreenViewModel {
    VELMOR_CLASS(UIBountyViewModel);
    using UIScreenViewModel::UIScreenViewModel;
    enum class ModeEnum { personal = 0, team = 1 };
    using Task = std::shared_ptr<UIBountyTaskItemViewModel>;
    using Tasks = std::vector<Task>;

    const Collection<Task>& TasksOf(ModeEnum mode) const {
        return mode == ModeEnum::personal ? TaskCollection : TaskTeamCollection;
    }
    // Those of the chosen tab.
    const Collection<Task>& Shown() const { return TasksOf(Mode); }
    bool HasShown(UIBountyTaskItemViewModel::StateEnum state) const;
    // Own heroes whose task has not paid yet.
    std::vector<int> PerformingTaskHeroes() const;

    // The whole board.
    void SetCollection(const Tasks& tasks);
    void SetPersonalTasks(Tasks tasks);
    // In place of those that hang there, or beside them. What is done comes first, then what is under way.
    void UpdateTaskCollection(const Tasks& changed);
    void RemoveTasks(ModeEnum mode, const std::vector<int>& taskIndexs);
    void SetLevel(int personFinishNum, int teamFinishNum, int level);

    Property<int> LevelProperty{-1};  // until the first load
    Property<int> PersonalFinishNumProperty, TeamFinishNumProperty;
    Collection<Task> TaskCollection, TaskTeamCollection;
    Command<> RefreshCmd;     // other personal tasks
    Command<> RefreshDayCmd;  // the whole board anew
    Command<> DispatchCmd;    // heroes for all that wait, on the chosen tab
    Command<> ReceiveCmd;     // all rewards there
    Command<> DataLoadedCmd;
    Command<const Tasks&> PickedCmd;  // their rewards come off the board
    ModeEnum Mode = ModeEnum::personal;
};

class UIBountyController : public UIScreenControllerOf<UIBountyViewModel> {
    VELMOR_CLASS(UIBountyController);
    UIBountyController() { m_help = {101000163, 101000164}; }
    using Order = Protocol::C2SBountyTaskStartReq::BountyTaskItem;

    void Wire(UIBountyViewModel& model) override;
    void SetData(ViewModel* viewModel) override;

    void GetBountyInfo(UIBountyViewModel& model);
    void RefreshTasks(const UIBountyViewModel& model);
    void DispatchTask(const UIBountyViewModel::Task& task);
    void OnOnekeyDispatch(const UIBountyViewModel& model);
    void OnDispatch(const std::vector<Order>& tasks);
    void OnPickRewards(const UIBountyTaskItemViewModel& task);
    void OnPickRewardsAll(const UIBountyViewModel& model);

    // Refreshes of this day, as far as this program knows.
    int DailyRefreshCount() const;

private:
    UIBountyViewModel::Tasks MakeTasks(const std::vector<Protocol::BountyTaskInfoProto>& records);
    void CountRefreshes(int count);

    struct Refreshes {
        std::string m_player;
        int64_t m_dayEnd = 0;
        int m_count = 0;
    } m_refreshes;
};

class UIBountyView : public UIScreenView<UIBountyViewModel> {
    VELMOR_CLASS(UIBountyView);

    void OnTabPersonalActive(bool isOn);
    void OnTabTeamActive(bool isOn);
    void OnLevelExplanationClick();
    void OnForeignListClick();
    void OnRefreshClick() { Model()->RefreshCmd.Execute(); }
    void OnDispatchClick() { Model()->DispatchCmd.Execute(); }
    void OnReceiveClick() { Model()->ReceiveCmd.Execute(); }
    void Refresh() override;
    void Describe(Description& d) override;
    void OnCreated() override;

protected:
    void Bind() override;
    void Unbind() override;

private:
    void ShowTab(UIBountyViewModel::ModeEnum mode);
    void SetTime();
    void VIPFeature();
    void ShowPicked(const UIBountyViewModel::Tasks& tasks);

    Link<UIBountyTaskList> listTaskPersonal, listTaskTeam;
    Link<SceneObject> objViewPersonal, objViewTeam, objButtons, btnLevel, counters;
    Link<UiRect> rtTeamTaskList, rtPersonalTaskList;
    Link<platform::Button> btnDispatch, btnReceive;
    Link<platform::Toggle> tglPersonal, tglTeam;
    Link<platform::Label> textBountyLevel, textBountyLevelTeam, textTeamTaskNum;
    Link<UIUpdateTimerUTC> timerPersonal, timerTeam;
    int m_level = -1;      // that was shown last
    float m_listEdge = 0;  // above the buttons
};

}  // namespace VelmorGames
