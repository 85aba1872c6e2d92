#include "features/cards/album/RegisterAlbum.h"

#include "features/cards/album/UIHandbookComponent.h"
#include "ui/core/RegisterScreen.h"

namespace VelmorGames {

void RegisterAlbum(GameContainer& /*container*/) {
    RegisterComponent<UIHandbookComponent>();
    RegisterComponent<UIHandbookSectionView>();
    RegisterComponent<UIHandbookItemView>();
}

}  // namespace VelmorGames
