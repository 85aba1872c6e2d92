/*
 * Registers the idle screen with its controller in the container; the popups and the chest
 * component are registered without it, by type alone.
 */
#include "features/idle/RegisterIdle.h"

#include "features/idle/IdlePopups.h"
#include "features/idle/UIRobotized.h"
#include "ui/core/RegisterScreen.h"

namespace VelmorGames {

void RegisterIdle(GameContainer& container) {
    RegisterScreen<UIRobotizedController, UIRobotizedView>(container);
    RegisterPopup<UIPopupHangingUpBonusView>();
    RegisterPopup<UIPopupFastRewardView>();
    RegisterComponent<UIHnagingUpRewardEffect>();
}

}  // namespace VelmorGames
