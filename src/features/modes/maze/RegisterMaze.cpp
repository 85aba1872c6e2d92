/*
 * Makes the maze known to the UI: the screen as a pair of controller and view, its two popups, and
 * the item views for rooms and buffs.
 */
#include "features/modes/maze/RegisterMaze.h"

#include "features/modes/maze/UIMazeController.h"
#include "features/modes/maze/UIMazeView.h"
#include "features/modes/maze/UIPopupMaze.h"
#include "ui/core/RegisterScreen.h"

namespace VelmorGames {

void RegisterMaze(GameContainer& container) {
    RegisterScreen<UIMazeController, UIMazeView>(container);
    RegisterPopup<UIPopupMazeStageDetailsView>();
    RegisterPopup<UIPopupMazeConfirmView>();
    RegisterComponent<UIMazeLevelItemView>();
    RegisterComponent<UIMazeBuffItemView>();
}

}  // namespace VelmorGames
