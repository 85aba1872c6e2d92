/*
 * Makes two screens known to the container, each as a controller with its view, and registers the
 * item components in which those views show their entries.
 */
#include "features/modes/challenge/RegisterChallenge.h"

#include "features/modes/challenge/UIChallenge.h"
#include "features/modes/challenge/UIResourceChapter.h"
#include "ui/core/RegisterScreen.h"

namespace VelmorGames {

void RegisterChallenge(GameContainer& container) {
    RegisterScreen<UIChallengeController, UIChallengeView>(container);
    RegisterScreen<UIResourceChapterController, UIResourceChapterView>(container);
    RegisterComponent<UIChallengeItemView>();
    RegisterComponent<UIResourceChapterItem>();
}

}  // namespace VelmorGames
