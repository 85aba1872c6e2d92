/*
 * Makes the play-time service and the identity popup known to the component and popup registries.
 */
#include "features/playtime/RegisterPlayTime.h"

#include "features/playtime/AntiAddictionManager.h"
#include "features/playtime/UIPopupRealNameAuth.h"
#include "ui/core/RegisterScreen.h"

namespace VelmorGames {

void RegisterPlayTime() {
    RegisterComponent<AntiAddictionManager>();
    RegisterPopup<UIPopupRealNameAuthView>();
}

}  // namespace VelmorGames
