#pragma once

#include <optional>
#include <vector>

#include "features/tasks/ActivityTaskItem.h"
#include "features/tasks/UIPopupActivityBoard.h"
#include "platform/ui/Slider.h"

namespace VelmorGames {

// The way from gift to gift: one segment leads to each, and the last one reached is followed by a part of the
// next.
struct RechargeWay {
    static constexpr float FIRST_SEGMENT = 104;
    float m_middleSegment = 0, m_lastSegment = 0;

    // `steps` in the order of their amounts.
    float LengthAt(const std::vector<ActivityStep>& steps) const;
    float SegmentOf(size_t step, size_t count) const;
};

// Gifts for all that was bought while the event runs.
class UIActivityCumulativeRechargeComponent : public ActivityPage {
    VELMOR_CLASS(UIActivityCumulativeRechargeComponent);

    void OnRulesEnter() { objRules->SetActive(true); }
    void OnRulesExit() { objRules->SetActive(false); }
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    void GetActivityData();
    void ShowWay();
    void SetCountDown();

    Link<UIUpdateTimerUTC> timerEnd;
    Link<UIActivityTaskItemView> itemTask;
    Link<SceneObject> taskRoot, taskProgressRoot, objRules;
    Link<UiRect> itemTaskProgress0, itemTaskProgress1, itemTaskProgress2, rectProgress;
    Link<platform::ProgressBar> pgTask;
    Link<Label> textRules, textCurrent;
    std::vector<ActivityStep> ActivityTaskCollection;
    RowList<UIActivityTaskItemView> m_rows;
    RechargeWay m_way;
};

}  // namespace VelmorGames
