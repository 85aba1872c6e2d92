#include "features/lineup/RegisterLineup.h"

#include "features/lineup/FormationSlotView.h"
#include "features/lineup/TeamBuffs.h"
#include "features/lineup/UILineupBoard.h"
#include "features/lineup/UILineupCardList.h"
#include "features/lineup/UILineupController.h"
#include "features/lineup/UILineupView.h"
#include "ui/core/RegisterScreen.h"

namespace VelmorGames {

void RegisterLineup(GameContainer& container) {
    RegisterScreen<UILineupController, UILineupView>(container);
    RegisterPopup<UIPopupArenaTeamBuffView>();
    RegisterComponent<UIArenaTeamBuffItemView>();
    RegisterComponent<FormationSlotView>();
    RegisterComponent<UILineupBoard>();
    RegisterComponent<UILineupCardList>();
    RegisterComponent<UILineupCardItem>();
}

}  // namespace VelmorGames
