/*
 * Makes the screens, popup and components of tasks and events known to the UI, so it has to run
 * before one of them is opened or built. Screens are registered as a pair of controller and view
 * with the container, while the popup and the components are registered by their view type alone.
 */
#include "features/tasks/RegisterTasks.h"

#include "features/tasks/ActivityTaskItem.h"
#include "features/tasks/EventRow.h"
#include "features/tasks/TaskItemViews.h"
#include "features/tasks/UIActivity.h"
#include "features/tasks/UIActivityCumulativeRecharge.h"
#include "features/tasks/UIActivityFirstCharge.h"
#include "features/tasks/UIActivityLoginCheckIn.h"
#include "features/tasks/UIActivityRecruitTraining.h"
#include "features/tasks/UIActivityShareHero.h"
#include "features/tasks/UIActivityValuePackage.h"
#include "features/tasks/UIPopupActivityBoard.h"
#include "features/tasks/UITask.h"
#include "ui/core/RegisterScreen.h"

namespace VelmorGames {

void RegisterTasks(GameContainer& container) {
    RegisterScreen<UITaskController, UITaskView>(container);
    RegisterScreen<UIActivityRecruitTrainingController, UIActivityRecruitTrainingView>(container);
    RegisterComponent<UITaskItemView>();
    RegisterComponent<UITaskPointItemView>();
    RegisterComponent<UITaskActivityItemView>();
    RegisterScreen<UIActivityController, UIActivityView>(container);
    RegisterComponent<UIActivityListItemView>();
    RegisterPopup<UIPopupActivityBoardView>();
    RegisterComponent<UIActivityTaskItemView>();
    // From here on come the pages of the event types. RecruitTraining is missing among them
    // because it opens as a screen of its own, registered above.
    RegisterComponent<UIActivityFirstChargeComponent>();
    RegisterComponent<UIActivityLoginCheckInComponent>();
    RegisterComponent<UIActivityValuePackageComponent>();
    RegisterComponent<UIActivityCumulativeRechargeComponent>();
    RegisterComponent<UIActivityShareHeroComponent>();
    RegisterComponent<UIActivityShareHeroCaptureComponent>();
}

}  // namespace VelmorGames
