/*
 * Checks how a task's progress is read from the server's record, how tasks are sorted, chained and
 * taken out of notices, and how a reward box opens its panel. The view models get a table row
 * first and the server's record later through UpdateTaskItemViewModel; the status that results
 * decides what SortTaskList and CurrentOfEachGroup return. The last test reads the shipped task
 * table instead of made-up rows, so a change of content alone can make it fail.
 */
#include <gmock/gmock.h>

#include <fstream>
#include <iterator>

#include "config/Tables.h"
#include "features/tasks/TaskItemViews.h"
#include "features/tasks/TaskJumps.h"
#include "platform/app/Application.h"
#include "platform/template/Templates.h"
#include "support/TestPlatform.h"
#include "tables/chapters.h"
#include "ui/core/RegisterScreen.h"

namespace VelmorGames {
namespace {

using testing::ElementsAre;
using Status = UITaskItemViewModel::TaskStatus;
using Template::TaskTemplate;

class TasksTest : public RegistryTest {
protected:
    // The third chapter's number isn't its place.
    TasksTest() {
        // Places are counted among the rows of Type 1. With 5301 in between, 5103 is the fourth
        // row but still the third chapter, so a task that counts chapters has a goal of 3 for it.
        Load<Template::ChapterTemplate>("ChaptersConfig", {{.ID = 5101, .Type = 1},
                                                           {.ID = 5301, .Type = 3},
                                                           {.ID = 5102, .Type = 1},
                                                           {.ID = 5103, .Type = 1}});
    }
    static std::vector<int> Ids(const std::vector<TaskItem>& tasks) {
        std::vector<int> ids;
        for (const TaskItem& task : tasks)
            ids.push_back(task->Id);
        return ids;
    }
};

TEST_F(TasksTest, TheServersRecordTellsHowFarATaskIs) {
    struct Case {
        const char* m_what;
        int m_condition, m_param;
        bool m_countsChapters;
        Protocol::TaskItemProto m_record;
        float m_value;
        int m_goal;
        Status m_status;
        int m_points;
    };
    // For condition 13 the values are stage numbers and only the same number counts: 510106 is
    // greater than 510105 and still gives 0 of 1. Condition 11 works on chapter numbers, either as
    // reached or not, 1 of 1, or turned into places, 2 of 3. An unknown chapter gives 0 of 0 and
    // must stay Running, whereas condition 21 with parameter 0 is done without a record. The row's
    // 20 points count once the reward is collected, not when the goal is reached.
    const Case cases[] = {
        {"under way", 1, 3, false, {.CurrentValue = 2, .FinishValue = 3}, 2, 3, Status::Running, 0},
        {"done", 1, 3, false, {.CurrentValue = 3, .FinishValue = 3}, 3, 3, Status::Pick, 0},
        {"more than asked for", 1, 3, false, {.CurrentValue = 5, .FinishValue = 3}, 5, 3, Status::Pick, 0},
        {"collected",
         1,
         3,
         false,
         {.CurrentValue = 5, .FinishValue = 3, .IsAlreadyPick = true},
         5,
         3,
         Status::Finish,
         20},
        {"the stage was won",
         13,
         510105,
         false,
         {.CurrentValue = 510105, .FinishValue = 510105},
         1,
         1,
         Status::Pick,
         0},
        {"another stage was won",
         13,
         510105,
         false,
         {.CurrentValue = 510106, .FinishValue = 510105},
         0,
         1,
         Status::Running,
         0},
        {"names nothing", 21, 0, false, {}, 1, 0, Status::Pick, 0},
        {"chapters by their number",
         11,
         5102,
         false,
         {.CurrentValue = 5102, .FinishValue = 5102},
         1,
         1,
         Status::Pick,
         0},
        {"chapters by their place",
         11,
         5103,
         true,
         {.CurrentValue = 5102, .FinishValue = 5103},
         2,
         3,
         Status::Running,
         0},
        {"a chapter that there isn't", 11, 5999, true, {.FinishValue = 5999}, 0, 0, Status::Running, 0},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_what);
        const TaskTemplate row{.Condition = c.m_condition, .ConditionParam = c.m_param, .Point = 20};
        UITaskItemViewModel task(row, c.m_countsChapters);
        task.UpdateTaskItemViewModel(c.m_record);
        EXPECT_EQ(c.m_value, task.CurrentValueProperty.Value());
        EXPECT_EQ(c.m_goal, task.FinishValue);
        EXPECT_EQ(c.m_status, task.Status());
        EXPECT_EQ(c.m_points, task.GetCurrentPoint());
    }
}

TEST_F(TasksTest, WhatCanBeCollectedStandsFirst) {
    const TaskTemplate rows[] = {{.ID = 1, .ConditionParam = 9},
                                 {.ID = 2, .ConditionParam = 9},
                                 {.ID = 3, .ConditionParam = 9},
                                 {.ID = 4, .ConditionParam = 9},
                                 {.ID = 5, .ConditionParam = 9}};
    std::vector<TaskItem> tasks;
    for (const TaskTemplate& row : rows)
        tasks.push_back(std::make_shared<UITaskItemViewModel>(row));
    tasks[0]->UpdateTaskItemViewModel({.CurrentValue = 9, .FinishValue = 9, .IsAlreadyPick = true});
    tasks[2]->UpdateTaskItemViewModel({.CurrentValue = 4, .FinishValue = 9});
    tasks[4]->UpdateTaskItemViewModel({.CurrentValue = 12, .FinishValue = 9});
    // Task 5 can be collected and leads. Task 3 is under way with 4 of 9 and precedes 2 and 4,
    // which have had no record and keep their order. Task 1 is already collected and goes to the
    // end.
    SortTaskList(tasks);
    EXPECT_THAT(Ids(tasks), ElementsAre(5, 3, 2, 4, 1));
}

TEST_F(TasksTest, AChainIsCollectedStepByStep) {
    const TaskTemplate rows[] = {{.ID = 1, .Group = 7, .GroupOrder = 2, .ConditionParam = 1},
                                 {.ID = 2, .Group = 7, .GroupOrder = 1, .ConditionParam = 1},
                                 {.ID = 3, .Group = 4, .GroupOrder = 1, .ConditionParam = 1},
                                 {.ID = 4, .Group = 7, .GroupOrder = 3, .ConditionParam = 1}};
    std::vector<TaskItem> tasks;
    for (const TaskTemplate& row : rows)
        tasks.push_back(std::make_shared<UITaskItemViewModel>(row));
    // Group 7 is worked through by GroupOrder, which gives the ids 2, 1 and 4 and not their order
    // in the table. One task stands for a group, the first that isn't collected, and group 4 comes
    // before group 7. Task 3 is left alone, so it stays in front throughout.
    for (const int turn : {2, 1, 4}) {
        EXPECT_THAT(Ids(CurrentOfEachGroup(tasks)), ElementsAre(3, turn));
        const TaskItem task = FindTask(tasks, turn);
        task->UpdateTaskItemViewModel({.CurrentValue = 1, .FinishValue = 1});
        EXPECT_EQ(Status::Pick, task->Status());
        task->SetCollected();
    }
    EXPECT_THAT(Ids(CurrentOfEachGroup(tasks)), ElementsAre(3, 4)) << "its last one stays";
    EXPECT_EQ(Status::Finish, FindTask(tasks, 4)->Status());
}

TEST_F(TasksTest, NoticesThatCantBeReadArePassedOver) {
    using Notice = Protocol::NewNoticeProto;
    Notice good{.Type = Notice::TypeEnum::Task}, other{.Type = Notice::TypeEnum::TaskGuide},
        damaged{.Type = Notice::TypeEnum::Task};
    good.Data = Codec::Encode(Protocol::TaskItemProto{.Id = 5});
    other.Data = Codec::Encode(Protocol::TaskItemProto{.Id = 6});
    // Three bytes of 0xFF can't be decoded as a task. The notice without data is passed over as
    // well and doesn't turn into a task with Id 0, and the TaskGuide one is of another type.
    damaged.Data = Codec::Bytes(3, 0xFF);
    const auto found =
        TasksIn({damaged, {.Type = Notice::TypeEnum::Task}, other, good}, Notice::TypeEnum::Task);
    ASSERT_EQ(1u, found.size());
    EXPECT_EQ(5, found.front().Id);
}

// For templates without a strip for all boxes.
TEST_F(TasksTest, ABoxTellsWhatItBringsInAPanelOfItsOwn) {
    test::TestPlatform platform;
    // The template below uses both components as tags, so they are made known before it is parsed.
    RegisterComponent<UITaskPointItemView>();
    RegisterComponent<UIListGoodsView>();
    const auto original = platform::Templates::Parse(
        "box",
        "<Object name='box' size='100,100'><UITaskPointItemView/><Object name='objRewardsShowRoot'/>"
        "<Object name='objRewardsPanel'><Object name='objRewardsRoot'/></Object>"
        "<Object name='objRewardItem'><UIListGoodsView/></Object></Object>");
    SceneObject* const canvas = SceneObject::CreateUi("canvas", nullptr);
    const Template::TaskPointRewardTemplate row{
        .ID = 5, .Point = 40, .PhaseRewards = {{.Id = 601001, .Num = 3}, {.Id = 601002, .Num = 1}}};
    const TaskBox box = std::make_shared<UITaskPointItemViewModel>(row, true);
    auto* const view = Clone(original.get(), canvas)->Get<UITaskPointItemView>();
    view->SetViewModelObject(box);
    // The pointer is fetched while the panel still lies under this name in the box. Opening moves
    // it below objRewardsShowRoot, where the same path would no longer lead to it.
    const SceneObject* const panel = view->Object()->FindPath("objRewardsPanel");
    EXPECT_FALSE(panel->IsActive());
    view->ShowPopupRewards(true);
    EXPECT_TRUE(panel->IsActive());
    EXPECT_EQ(2, panel->FindPath("objRewardsRoot")->ChildCount());
    EXPECT_EQ("objRewardsShowRoot", panel->Parent()->Name()) << "in front of its neighbours";
    EXPECT_LT(panel->Position().x, view->Object()->Position().x) << "it stands at the right edge";
    // The same call a second time closes the panel, so the method toggles and its argument doesn't
    // mean shown or hidden.
    view->ShowPopupRewards(true);
    EXPECT_FALSE(panel->IsActive());
}

// The game's own table: a button that leads nowhere would do nothing.
TEST(TaskContent, EveryWayIsKnown) {
    test::TestPlatform platform;
    std::ifstream file(Application::ShippedFolder() + "/Tables/TasksConfig.bytes", std::ios::binary);
    const std::string bytes(std::istreambuf_iterator<char>(file), {});
    const auto rows = ConfigGenerator::GeneratorUtility::Load<TaskTemplate>(Codec::AsBytes(bytes));
    // Without this an empty table would pass, as the loop below would have nothing to check.
    ASSERT_TRUE(rows && !rows->empty());
    for (const TaskTemplate& row : *rows)
        EXPECT_TRUE(row.Jump.empty() || IsTaskJump(row.Jump))
            << "\ncontent: TasksConfig " << row.ID << ": no way to " << row.Jump << " in TaskJumps.cpp";
    // Names are compared exactly: a trailing space or small letters in the table make a button
    // without a way.
    EXPECT_FALSE(IsTaskJump("UITask "));
    EXPECT_FALSE(IsTaskJump("uitask"));
}

}  // namespace
}  // namespace VelmorGames
