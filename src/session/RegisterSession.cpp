#include "session/RegisterSession.h"

#include "session/interfaces/PlayTimeRules.h"
#include "session/interfaces/Popups.h"
#include "session/interfaces/RedDots.h"
#include "session/interfaces/RewardQueue.h"
#include "session/interfaces/SceneFlow.h"
#include "session/interfaces/ShopPayments.h"
#include "session/interfaces/Tutorial.h"
#include "session/interfaces/WaitingOverlay.h"

namespace VelmorGames {

void RegisterSession() {}

}  // namespace VelmorGames
