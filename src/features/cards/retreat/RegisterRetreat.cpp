/*
 * Registers the retreat screen with its controller, and the hero tile that its list and slots use.
 */
#include "features/cards/retreat/RegisterRetreat.h"

#include "features/cards/retreat/UIHeroRetreat.h"
#include "ui/core/RegisterScreen.h"

namespace VelmorGames {

void RegisterRetreat(GameContainer& container) {
    RegisterScreen<UIHeroRetreatController, UIHeroRetreatView>(container);
    RegisterComponent<UIHeroRetreatHeroItemView>();
}

}  // namespace VelmorGames
