/*
 * Registers two screens, each as a controller with its view, in the given container, and two
 * components, the list of teams and its row, which need no container.
 */
#include "features/formation/RegisterFormation.h"

#include "features/formation/FormationTeams.h"
#include "features/formation/UIFormation.h"
#include "features/formation/UIFormationSet.h"
#include "ui/core/RegisterScreen.h"

namespace VelmorGames {

void RegisterFormation(GameContainer& container) {
    RegisterScreen<UIFormationController, UIFormationView>(container);
    RegisterScreen<UIFormationSetController, UIFormationSetView>(container);
    RegisterComponent<UIFormationTeamComponent>();
    RegisterComponent<UIFormationTeamItem>();
}

}  // namespace VelmorGames
