/*
 * Makes the arena's views known to the UI framework. Screens are registered as a controller and
 * view pair with the container, popups and the parts used inside them by view type alone.
 */
#include "features/pvp/RegisterPvp.h"

#include "features/pvp/ArenaPopups.h"
#include "features/pvp/UIArenaChallengeList.h"
#include "features/pvp/UIPVP.h"
#include "features/pvp/UIPVPPositionBattle.h"
#include "ui/core/RegisterScreen.h"

namespace VelmorGames {

void RegisterPvp(GameContainer& container) {
    RegisterScreen<UIPVPController, UIPVPView>(container);
    RegisterComponent<UIPVPPlayerInfoItemView>();
    RegisterScreen<UIArenaChallengeListController, UIArenaChallengeListView>(container);
    RegisterPopup<UIPopupArenaChallengeView>();
    // A component of its own because both the challenge screen and the challenge popup contain it.
    RegisterComponent<ArenaRivalsView>();
    RegisterComponent<UIArenaChallengeItemView>();
    RegisterScreen<UIPVPPositionBattleController, UIPVPPositionBattleView>(container);
    RegisterComponent<UIArenaPositionLayerItemView>();
    RegisterComponent<UIArenaPositionMonsterItemView>();
    RegisterPopup<UIPopupArenaRecordView>();
    RegisterComponent<UIArenaRecordItemView>();
    RegisterPopup<UIPopupArenaRewardsView>();
}

}  // namespace VelmorGames
