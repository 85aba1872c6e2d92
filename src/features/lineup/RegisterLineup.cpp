/*
 * Registers the screens, the popup and the components of the lineup in one call. The three screens
 * each pair a controller with its view and go into the container that the caller hands in, while
 * the popup and the components are registered by their type alone.
 */
#include "features/lineup/RegisterLineup.h"

#include "features/lineup/FormationSlotView.h"
#include "features/lineup/FormationTeams.h"
#include "features/lineup/TeamBuffs.h"
#include "features/lineup/UIFormation.h"
#include "features/lineup/UIFormationSet.h"
#include "features/lineup/UILineupBoard.h"
#include "features/lineup/UILineupCardList.h"
#include "features/lineup/UILineupController.h"
#include "features/lineup/UILineupView.h"
#include "ui/core/RegisterScreen.h"

namespace VelmorGames {

void RegisterLineup(GameContainer& container) {
    RegisterScreen<UILineupController, UILineupView>(container);
    // A pair of its own, though both types derive from those of the line above.
    RegisterScreen<UIFormationController, UIFormationView>(container);
    RegisterScreen<UIFormationSetController, UIFormationSetView>(container);
    RegisterPopup<UIPopupArenaTeamBuffView>();
    RegisterComponent<UIArenaTeamBuffItemView>();
    RegisterComponent<FormationSlotView>();
    RegisterComponent<UIFormationTeamComponent>();
    RegisterComponent<UIFormationTeamItem>();
    RegisterComponent<UILineupBoard>();
    RegisterComponent<UILineupCardList>();
    RegisterComponent<UILineupCardItem>();
}

}  // namespace VelmorGames
