/*
 * Makes the artifact views known to the UI framework by type: the equip slot and the list row as
 * components, the list and the detail as popups, and the enhance screen together with its
 * controller, which needs the container.
 */
#include "features/cards/artifacts/RegisterArtifacts.h"

#include "features/cards/artifacts/UIArifactEquipComponent.h"
#include "features/cards/artifacts/UIArtifactEnhance.h"
#include "features/cards/artifacts/UIPopupArtifactDetail.h"
#include "features/cards/artifacts/UIPopupArtifactList.h"
#include "ui/core/RegisterScreen.h"

namespace VelmorGames {

void RegisterArtifacts(GameContainer& container) {
    RegisterComponent<UIArifactEquipComponent>();
    RegisterPopup<UIPopupArtifactListView>();
    RegisterComponent<UIArtifactListItem>();
    RegisterPopup<UIPopupArtifactDetailView>();
    RegisterScreen<UIArtifactEnhanceController, UIArtifactEnhanceView>(container);
}

}  // namespace VelmorGames
