/*
 * Shows the rewards for logging in as three rows of days and lets the player collect them. Bind
 * listens for the answer to a pick first and then asks the server; the rows are made only when
 * that reply has come. A click stores the day's id in the board and runs PickCmd, and OnPicked
 * finds the day by the same id, marks it and tells the board whether all are done.
 */
#include "features/tasks/UIActivityLoginCheckIn.h"

#include <algorithm>

#include "session/requests/ShopRequests.h"
#include "ui/core/Ask.h"
#include "ui/core/Links.h"

namespace VelmorGames {

void UIActivityLoginCheckInComponent::Describe(Description& d) {
    ActivityPage::Describe(d);
    VELMOR_LINKS(d, taskColumn0, taskColumn1, taskColumn2, objPopRewardsPanel);
    d.Template("itemTask", itemTask).Template("itemTaskWide", itemTaskWide);
    VELMOR_HANDLERS(d, OnBlankClick);
}

void UIActivityLoginCheckInComponent::Bind() {
    ActivityPage::Bind();
    if (!Board()) return;
    Board()->NetRespCmd.Subscribe([this] { OnPicked(); }).EndWith(Bindings());
    GetActivityData();
}

void UIActivityLoginCheckInComponent::GetActivityData() {
    ActivityTaskCollection = StepsOf(Board()->ActionTypeProperty.Value());
    Look(*Board(), Network::NetActivityInfo(Protocol::OperateTypeEnum::SevenLoginEvent),
         [self = Ref<UIActivityLoginCheckInComponent>(this)](const auto& reply) {
             if (!self) return;
             // Updates the steps before the rows are made from them.
             ShowProgress(self->ActivityTaskCollection, reply);
             self->CreateItems(self->ActivityTaskCollection);
         });
}

// A tenth one would stand in the first row again.
void UIActivityLoginCheckInComponent::CreateItems(const std::vector<ActivityStep>& steps) {
    // rowCount is both the number of rows and the number of days in each. With three, the fifth
    // day has index 4 and 4 / 3 puts it in the second row; index 9 gives 3, which is no row, and
    // falls back to the first.
    std::array<std::vector<ActivityStep>, rowCount> days;
    for (size_t i = 0; i < steps.size(); ++i)
        days[i / rowCount < rowCount ? i / rowCount : 0].push_back(steps[i]);
    SceneObject* const columns[] = {taskColumn0.Get(), taskColumn1.Get(), taskColumn2.Get()};
    for (size_t row = 0; row < rowCount; ++row) {
        // The last row has its own, wide template. Of seven days only the seventh gets there, as 6
        // / 3 is 2.
        UIActivityTaskItemView* const item = row + 1 == rowCount ? itemTaskWide.Get() : itemTask.Get();
        m_rows[row].Fill(item, columns[row], days[row],
                         [this](UIActivityTaskItemView& view, const ActivityStep& day) {
                             view.ShowRewardNum = 3;
                             view.OnItemClicked = [this](UIActivityTaskItemViewModel& step) {
                                 // Set before the command, since OnPicked relies on it to find the
                                 // day.
                                 Board()->TaskItemId = step.Id;
                                 Board()->PickCmd.Execute(Protocol::OperateTypeEnum::SevenLoginEvent);
                             };
                             view.SetViewModelObject(day);
                         });
    }
}

void UIActivityLoginCheckInComponent::OnPicked() {
    const auto step =
        std::ranges::find(ActivityTaskCollection, Board()->TaskItemId, &UIActivityTaskItemViewModel::Id);
    if (step != ActivityTaskCollection.end()) (*step)->SetPicked();
    // Asked after the day was marked, so that it is counted. An empty list would count as all
    // picked.
    Board()->AllLoginRewardsPicked = std::ranges::all_of(ActivityTaskCollection, [](const ActivityStep& day) {
        return day->IsCompleteOrLockedProperty.Value();
    });
}

void UIActivityLoginCheckInComponent::OnBlankClick() {
    objPopRewardsPanel->SetActive(false);
}

}  // namespace VelmorGames
