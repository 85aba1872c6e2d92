/*
 * Makes the gear views and forge screens known to the UI framework. Components and the popup are
 * registered by type alone, while the three screens pair a controller with a view and also take
 * the container. The advance view resolves its controller from the game's container, so
 * registration must come before that screen is used.
 */
#include "features/cards/gear/RegisterGear.h"

#include "features/cards/gear/EquipDetailsView.h"
#include "features/cards/gear/UIEquipAdvanced.h"
#include "features/cards/gear/UIEquipIntensify.h"
#include "features/cards/gear/UIEquipmentEquipComponent.h"
#include "features/cards/gear/UIHeroEquipmentBack.h"
#include "features/cards/gear/UIPopupEquipList.h"
#include "ui/core/RegisterScreen.h"

namespace VelmorGames {

void RegisterGear(GameContainer& container) {
    RegisterComponent<UIEquipmentEquipComponent>();
    RegisterComponent<EquipDetailsView>();
    RegisterPopup<UIPopupEquipListView>();
    RegisterComponent<UIEquipmentList>();
    RegisterComponent<UIEquipmentListItem>();
    RegisterScreen<UIEquipIntensifyController, UIEquipIntensifyView>(container);
    RegisterComponent<UIEquipIntensifyList>();
    RegisterComponent<UIEquipIntensifyItem>();
    RegisterScreen<UIEquipAdvancedController, UIEquipAdvancedView>(container);
    RegisterScreen<UIHeroEquipmentBackController, UIHeroEquipmentBackView>(container);
}

}  // namespace VelmorGames
