/*
 * Registers the bag's screen with its controller, the popups about things and the row component
 * that the profession popup is built from; only the screen's registration needs the container.
 */
#include "features/cards/items/RegisterItems.h"

#include "features/cards/items/ItemPopups.h"
#include "features/cards/items/UIItemPack.h"
#include "features/cards/items/UIPopupItemProfessionDraw.h"
#include "ui/core/RegisterScreen.h"

namespace VelmorGames {

void RegisterItems(GameContainer& container) {
    RegisterScreen<UIItemPackController, UIItemPackView>(container);
    RegisterPopup<UIPopupItemInfosView>();
    RegisterPopup<UIPopupItemsInfoView>();
    RegisterPopup<UIPopupItemBuyView>();
    RegisterPopup<UIPopupItemProfessionDrawView>();
    RegisterComponent<DrawProfessionItem>();
}

}  // namespace VelmorGames
