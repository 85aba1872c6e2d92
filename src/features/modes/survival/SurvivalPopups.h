/*
 * Declares three survival popups with their models, and the row of the rewards list. Models are
 * filled before binding: two carry a shared level that Bind dereferences without a check, the
 * third takes plain values. In the rewards popup a row knows its task and reports a click by id,
 * the popup sends the request, and the level keeps the outcome.
 */
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "features/modes/survival/SurvivalLevel.h"
#include "ui/core/UIPopupView.h"
#include "ui/lists/RowList.h"

namespace platform {
class Button;
class Label;
class ScrollView;
}  // namespace platform

namespace VelmorGames {

class RewardRow;
class UIArtifactIconComponent;

// --- Before the fight: the record, and what the next one brings.
class UIPopupSurvivalLevelDetailsViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIPopupSurvivalLevelDetailsViewModel);
    std::shared_ptr<UISurvivalLevelItemViewModel> Level;
};

class UIPopupSurvivalLevelDetailsView : public UIPopupViewBase<UIPopupSurvivalLevelDetailsViewModel> {
    VELMOR_CLASS(UIPopupSurvivalLevelDetailsView);
    // Only reports the choice; nothing in this view starts the battle.
    void OnFightClick() { SetResult(DialogResult::OK); }
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    Link<platform::Label> textName, textBattleRecord, textNextRecord;
    Link<RewardRow> rewards;
};

// --- The rewards of a level, to be collected step by step.
class UIPopupSurvivalRewardsViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIPopupSurvivalRewardsViewModel);
    // Shared, because a request still on its way keeps the level alive after the popup has closed.
    std::shared_ptr<UISurvivalLevelItemViewModel> Level;
};

// Collected, to be collected, or not reached yet.
class UISurvivalRecordItemView : public Component {
    VELMOR_CLASS(UISurvivalRecordItemView);
    using Level = UISurvivalLevelItemViewModel;

    // Has to be set before the first click: calling an empty std::function throws
    // std::bad_function_call.
    std::function<void(int taskId)> OnCollect;
    void SetData(const Level& level, const Level::Task& task);
    void Show(const Level& level);
    void OnCollectClick() { OnCollect(m_task->Id); }
    void Describe(Description& d) override;

private:
    Link<platform::Label> textWipeNumber;
    Link<SceneObject> objCollected;
    Link<platform::Button> btnCollected;
    Link<RewardRow> rewards;
    // Not owned: it points to one of the level's tasks. It is null until SetData, which therefore
    // has to come before Show and OnCollectClick.
    const Level::Task* m_task = nullptr;
};

class UIPopupSurvivalRewardsView : public UIPopupViewBase<UIPopupSurvivalRewardsViewModel> {
    VELMOR_CLASS(UIPopupSurvivalRewardsView);
    void OnConfirmClick() { SetResult(DialogResult::OK); }
    void Refresh() override;
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    // Can be const because it changes the level behind the shared pointer and no member of the
    // popup.
    void Collect(int taskId) const;

    // The original from which the list makes a row for each task.
    Link<UISurvivalRecordItemView> objItemTask;
    Link<SceneObject> objTaskRoot, objArtifact;  // the great prize
    Link<platform::Label> textWipeMonsterNumber, textArtifact;
    Link<UIArtifactIconComponent> componentArtifacts;
    // Filled in Bind; Refresh walks its views to bring each row up to date.
    RowList<UISurvivalRecordItemView> list;
};

// --- Two times of one stage. No screen opens it.
class UIPopupCombatTimeRecordViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIPopupCombatTimeRecordViewModel);
    std::string DuplicateName;
    int64_t RecentlyBattleTimes = 0, CurrentBattleTimes = 0;  // ms
};

class UIPopupCombatTimeRecordView : public UIPopupViewBase<UIPopupCombatTimeRecordViewModel> {
    VELMOR_CLASS(UIPopupCombatTimeRecordView);
    void OnCancelClick() { SetResult(DialogResult::Cancel); }
    void OnConfirmClick() { SetResult(DialogResult::OK); }
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    Link<platform::Label> textDuplicate, textTakeTime, textTookTime;
};

}  // namespace VelmorGames
