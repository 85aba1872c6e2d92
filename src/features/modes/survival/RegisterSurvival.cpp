/*
 * Registers the survival screen with its controller and view in the container, then three popups
 * and two item components, which are registered by type alone and need no container.
 */
#include "features/modes/survival/RegisterSurvival.h"

#include "features/modes/survival/SurvivalPopups.h"
#include "features/modes/survival/UISurvivalChallenge.h"
#include "ui/core/RegisterScreen.h"

namespace VelmorGames {

void RegisterSurvival(GameContainer& container) {
    RegisterScreen<UISurvivalChallengeController, UISurvivalChallengeView>(container);
    RegisterPopup<UIPopupSurvivalLevelDetailsView>();
    RegisterPopup<UIPopupSurvivalRewardsView>();
    RegisterPopup<UIPopupCombatTimeRecordView>();
    RegisterComponent<UISurvivalLevelItemView>();
    RegisterComponent<UISurvivalRecordItemView>();
}

}  // namespace VelmorGames
