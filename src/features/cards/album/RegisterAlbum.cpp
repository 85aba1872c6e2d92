/*
 * Makes the album's parts known: the details screen as a controller and view pair in the
 * container, the component, section and item views as components.
 */
#include "features/cards/album/RegisterAlbum.h"

#include "features/cards/album/UIHandbookComponent.h"
#include "features/cards/album/UIHandbookDetails.h"
#include "ui/core/RegisterScreen.h"

namespace VelmorGames {

void RegisterAlbum(GameContainer& container) {
    RegisterScreen<UIHandbookDetailsController, UIHandbookDetailsView>(container);
    RegisterComponent<UIHandbookComponent>();
    RegisterComponent<UIHandbookSectionView>();
    RegisterComponent<UIHandbookItemView>();
}

}  // namespace VelmorGames
