#include "features/draws/RegisterDraws.h"

#include "features/draws/UICardShow.h"
#include "features/draws/UIGetBonus.h"
#include "features/draws/UIGetNewHero.h"
#include "features/draws/UIPopupSelectCard.h"
#include "features/draws/UIShareComponent.h"
#include "ui/core/RegisterScreen.h"

namespace VelmorGames {

void RegisterDraws(GameContainer& container) {
    RegisterScreen<UICardShowController, UICardShowView>(container);
    RegisterScreen<UIGetBonusController, UIGetBonusView>(container);
    RegisterScreen<UIGetNewHeroController, UIGetNewHeroView>(container);
    RegisterComponent<UIShareComponent>();
    RegisterPopup<UIPopupSelectCardView>();
}

}  // namespace VelmorGames
