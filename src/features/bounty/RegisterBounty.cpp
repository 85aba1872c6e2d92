/*
 * Makes the screens, popups and smaller views of bounties and bonds known to the UI framework;
 * nothing is opened here.
 */
#include "features/bounty/RegisterBounty.h"

#include "features/bounty/BountyPopups.h"
#include "features/bounty/MateGroupPopups.h"
#include "features/bounty/UIBounty.h"
#include "features/bounty/UIMateGroup.h"
#include "features/bounty/UIPopupBountyTask.h"
#include "features/bounty/UIPopupBountyTaskDispatch.h"
#include "ui/core/RegisterScreen.h"

namespace VelmorGames {

// A screen is registered as a controller together with its view and needs the container, while
// popups and components are registered by their view alone. Rows and tiles inside a popup or a
// list are components with an entry of their own, so a new one needs its line here beside that of
// the popup which shows it.
void RegisterBounty(GameContainer& container) {
    RegisterScreen<UIBountyController, UIBountyView>(container);
    RegisterComponent<UIBountyTaskItemView>();
    RegisterComponent<UIBountyTaskList>();
    RegisterComponent<UIBountyConditionItemView>();
    RegisterComponent<UIBountyLineupItemView>();
    RegisterComponent<UIBountyHeroTile>();
    RegisterPopup<UIPopupBountyTaskView>();
    RegisterPopup<UIPopupBountyTaskDispatchView>();
    RegisterComponent<UIBountyDispatchTaskItemView>();
    RegisterPopup<UIPopupBountyForeignHeroView>();
    RegisterComponent<UIBountyForeignHeroItemView>();
    RegisterPopup<UIPopupBountyLevelExplanationView>();
    RegisterScreen<UIMateGroupController, UIMateGroupView>(container);
    RegisterComponent<UIMateGroupItemView>();
    RegisterComponent<UIMateGroupList>();
    RegisterComponent<UIMateGroupHeroItemView>();
    RegisterPopup<UIPopupMateGroupActivateView>();
    RegisterPopup<UIPopupMateGroupHighOrderActivateView>();
}

}  // namespace VelmorGames
