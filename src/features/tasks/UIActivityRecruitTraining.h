#pragma once

#include <memory>
#include <vector>

#include "features/tasks/TaskItemViews.h"
#include "features/tasks/TaskRows.h"
#include "platform/ui/Toggle.h"
#include "ui/core/UIScreenController.h"
#include "ui/core/UIScreenView.h"
#include "ui/widgets/UINewNotice.h"
#include "ui/widgets/UIUpdateTimerUTC.h"

namespace VelmorGames {

// The first week of a new player: every day until the fifth brings more to do.
struct FirstWeek {
    static constexpr int DurationDays = 7, DataDays = 5;

    // 1 during the first 24 hours. 0 once the week is over.
    static int DayAt(int64_t roleBuildTime, int64_t now);
    // Unix milliseconds, as above.
    static int64_t EndOf(int64_t roleBuildTime);
    // Of the player, by the server's clock.
    static int Today();
    static int64_t BeginOf(int day);
    static int64_t End();
};

class UIActivityRecruitTrainingViewModel : public UIScreenViewModel {
    VELMOR_CLASS(UIActivityRecruitTrainingViewModel);
    using UIScreenViewModel::UIScreenViewModel;

    Property<int> CurrentDays;                       // the chosen one; 0 for none
    std::vector<TaskItem> RecruitTrainingTasks;      // of all days and chains
    std::vector<TaskItem> TaskCollection;            // of each chain the one whose turn it is
    Command<> DataLoadCmd;                           // asks for them anew
    Command<> DataLoadedCmd;                         // they have changed
    Command<UITaskItemViewModel*> TaskItemClickCmd;  // collects

    // The chosen day's, in the order in which they are shown.
    std::vector<TaskItem> BindList() const;
};

class UIActivityRecruitTrainingController : public UIScreenControllerOf<UIActivityRecruitTrainingViewModel> {
    VELMOR_CLASS(UIActivityRecruitTrainingController);

    void Wire(UIActivityRecruitTrainingViewModel& model) override;

private:
    void RequestRecruitTrainingTasks(UIActivityRecruitTrainingViewModel& model);
    void RearrangeRecruitTrainingTasks(UIActivityRecruitTrainingViewModel& model);
    void RequestRecruitTrainingTaskPick(int id);
    void UpdateRecruitTrainingTasks(int id);
    void DoJumpScreen(const UITaskItemViewModel& task);
};

class UIActivityRecruitTrainingView : public UIScreenView<UIActivityRecruitTrainingViewModel> {
    VELMOR_CLASS(UIActivityRecruitTrainingView);

    // A lamp, which burns once its day has come.
    struct TrainingDay {
        Link<Toggle> tglDay;
        Link<SceneObject> imgNoraml, imgChecked, objLock;
        Link<Label> textName, textNameLock;
        Link<UINewNoticeComponent> objNewNotice;
        int Days = 0;
        void Describe(Description& d);
    };

    void Refresh() override;
    void Describe(Description& d) override;

protected:
    void Bind() override;
    void DoArrange() override;

private:
    void SetDays();
    void SetCountDown();

    std::vector<TrainingDay> days;
    Link<platform::ToggleGroup> lamps;
    Link<UITaskActivityItemView> objTemplate;
    Link<SceneObject> rows;
    Link<UIUpdateTimerUTC> timerEnd;
    Link<Label> textTips;
    TaskRows<UITaskActivityItemView> m_rows;
    int m_openDays = -1;
    bool m_isArranged = false;
};

}  // namespace VelmorGames
