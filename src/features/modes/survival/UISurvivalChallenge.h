/*
 * Declares the survival screen: a view model with the levels and two click commands, a controller
 * that fills the former and listens to the latter, and views for the screen and for a single
 * level. A row knows nothing of the commands; it calls two callbacks that the screen view sets,
 * and these execute the commands. Rows appear once the controller's SetData has had its reply.
 */
#pragma once

#include <functional>
#include <memory>

#include "features/modes/survival/SurvivalLevel.h"
#include "platform/rx/Collection.h"
#include "ui/core/UIScreenController.h"
#include "ui/core/UIScreenView.h"
#include "ui/lists/RowList.h"

namespace platform {
class Image;
class Label;
}  // namespace platform

namespace VelmorGames {

// Levels without an end: what counts is how many monsters fall.
class UISurvivalChallengeViewModel : public UIScreenViewModel {
    VELMOR_CLASS(UISurvivalChallengeViewModel);
    using UIScreenViewModel::UIScreenViewModel;
    using Level = std::shared_ptr<UISurvivalLevelItemViewModel>;

    Collection<Level> LevelCollection;  // once the server has told the records
    Command<Level> ItemClickCmd;        // into the fight
    Command<Level> ItemRewardClickCmd;
};

class UISurvivalChallengeController : public UIScreenControllerOf<UISurvivalChallengeViewModel> {
    VELMOR_CLASS(UISurvivalChallengeController);
    UISurvivalChallengeController() { m_help = {101000213, 101000214}; }
    using Level = UISurvivalChallengeViewModel::Level;

    void Wire(UISurvivalChallengeViewModel& model) override;
    void SetData(ViewModel* viewModel) override;

private:
    // Static, so the subscriptions made in Wire need no pointer to the controller.
    static void OnSurvivalLevelClick(const Level& level);
    static void OpenFormationView(int duplicateId, int record);
};

class UISurvivalLevelItemView : public SampleView<UISurvivalLevelItemViewModel> {
    VELMOR_CLASS(UISurvivalLevelItemView);

    // Both must be set before a click can arrive: the handlers call them unchecked, and an empty
    // std::function throws.
    std::function<void()> OnEnter, OnReward;
    void OnEnterClick() { OnEnter(); }
    void OnRewardClick() { OnReward(); }
    void Refresh() override;
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    Link<platform::Label> textName, textRecord, textRewards, textLockText;
    Link<SceneObject> btnRewards, objNotAcquired, objCollected, objMask, objHotPoint;
    Link<platform::Image> imgArtifacts;
};

class UISurvivalChallengeView : public UIScreenView<UISurvivalChallengeViewModel> {
    VELMOR_CLASS(UISurvivalChallengeView);
    void Refresh() override;
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    // The template from which the rows under objRoot are made.
    Link<UISurvivalLevelItemView> objItem;
    Link<SceneObject> objRoot;
    RowList<UISurvivalLevelItemView> levels;
};

}  // namespace VelmorGames
