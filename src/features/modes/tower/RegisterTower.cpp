/*
 * Makes the tower's classes known to the UI framework: the screen as a controller and view pair in
 * the container, then its four popups and the four kinds of row that fill the lists.
 */
#include "features/modes/tower/RegisterTower.h"

#include "features/modes/tower/TowerPopups.h"
#include "features/modes/tower/UITower.h"
#include "ui/core/RegisterScreen.h"

namespace VelmorGames {

void RegisterTower(GameContainer& container) {
    RegisterScreen<UITowerController, UITowerView>(container);
    RegisterPopup<UIPopupTowerLevelDetailsView>();
    RegisterPopup<UIPopupTowerRankListView>();
    RegisterPopup<UIPopupTowerRecordView>();
    RegisterPopup<UIPopupTowerFriendsProgressView>();
    RegisterComponent<UITowerLevelItemView>();
    RegisterComponent<UITowerListRankItemView>();
    RegisterComponent<UITowerRecordItemView>();
    RegisterComponent<UITowerFriendItemView>();
}

}  // namespace VelmorGames
