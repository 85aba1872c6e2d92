#pragma once

#include <array>
#include <vector>

#include "features/tasks/ActivityTaskItem.h"
#include "features/tasks/UIPopupActivityBoard.h"

namespace VelmorGames {

// Seven evenings, seven gifts, three in a row.
class UIActivityLoginCheckInComponent : public ActivityPage {
    VELMOR_CLASS(UIActivityLoginCheckInComponent);

    void OnBlankClick();
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    void GetActivityData();
    void CreateItems(const std::vector<ActivityStep>& steps);
    void OnPicked();

    static constexpr size_t rowCount = 3;  // days in a row, and rows

    Link<UIActivityTaskItemView> itemTask, itemTaskWide;  // the last row has the wide ones
    Link<SceneObject> taskColumn0, taskColumn1, taskColumn2;
    Link<SceneObject> objPopRewardsPanel;
    std::vector<ActivityStep> ActivityTaskCollection;
    std::array<RowList<UIActivityTaskItemView>, rowCount> m_rows;
};

}  // namespace VelmorGames
