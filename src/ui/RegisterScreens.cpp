/*
 * Registers the shared interface types by class and puts the shared controllers into a game
 * container. The first function works on types alone and gets no container. The second builds new
 * objects with each call, so every container gets a view model manager and controllers of its own.
 */
#include "ui/RegisterScreens.h"

#include "ui/core/GainScreens.h"
#include "ui/core/RegisterScreen.h"
#include "ui/core/UIActionManager.h"
#include "ui/core/UIBulletinTimerComponent.h"
#include "ui/core/UICreateRoleView.h"
#include "ui/core/UILoadingView.h"
#include "ui/core/UIMainCanvas.h"
#include "ui/core/UIPopupView.h"
#include "ui/core/UITips.h"
#include "ui/core/UIViewManager.h"
#include "ui/effects/RegisterEffects.h"
#include "ui/popups/AttrItemView.h"
#include "ui/popups/LevelUp.h"
#include "ui/popups/LightRays.h"
#include "ui/popups/RewardTips.h"
#include "ui/popups/UIPopupConfirm.h"
#include "ui/popups/UIPopupCrystalCost.h"
#include "ui/popups/UIPopupDisplayMode.h"
#include "ui/popups/UIPopupHelp.h"
#include "ui/popups/UIPopupItemDetail.h"
#include "ui/popups/UIPopupReward.h"
#include "ui/widgets/RegisterWidgets.h"

namespace VelmorGames {

void RegisterScreenFramework() {
    RegisterComponent<UIViewManager>();
    RegisterComponent<UIActionManager>();
    RegisterComponent<UIMainCanvas>();
    RegisterComponent<UILoadingView>();
    RegisterComponent<UITips>();
    RegisterComponent<UIItemTips>();
    RegisterComponent<UIMessageBoxView>();
    RegisterComponent<UICreateRoleView>();
    RegisterComponent<UIBulletinTimerComponent>();
    RegisterComponent<AttrItemView>();
    RegisterComponent<UIRewardTips>();
    RegisterComponent<UIRewardBackgroundComponent>();
    // Widgets and effects are registered by functions of their own, so a new one of either kind
    // belongs there.
    RegisterWidgets();
    RegisterEffects();

    RegisterComponent<LightRays>();

    // Popup views go through RegisterPopup instead of RegisterComponent, so a new popup needs a
    // line in this block and its header among the includes.
    RegisterPopup<UIPopupConfirmView>();
    RegisterPopup<UIPopupCrystalCostView>();
    RegisterPopup<UIPopupDisplayModeView>();
    RegisterPopup<UIPopupHelpView>();
    RegisterPopup<UIPopupItemDetailView>();
    RegisterPopup<UIPopupRewardView>();
    RegisterPopup<UIPopupLevelupView>();
}

void RegisterScreenControllers(GameContainer& container) {
    RegisterViewModelManager(container, std::make_shared<ViewModelManager<UIScreenViewModel>>());
    RegisterController(container, std::make_shared<UIScreenController>());
    RegisterController(container, std::make_shared<UIMessageBoxController>());
    // Controller and view are given as a pair of types here, while the lines above hand over
    // finished objects.
    RegisterScreen<UIPlayerLevelUpController, UIPlayerLevelUpView>(container);
}

}  // namespace VelmorGames
