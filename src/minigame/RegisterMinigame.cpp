/*
 * Makes the marble game's component classes known to the framework in a single call, one
 * registration for each class. Classes without behaviour of their own are registered like the
 * others.
 */
#include "minigame/RegisterMinigame.h"

#include "framework/RegisterFramework.h"
#include "minigame/Groove.h"
#include "minigame/MarbleScene.h"
#include "minigame/Pieces.h"

namespace VelmorGames {

void RegisterMinigame() {
    using namespace Marble;
    RegisterComponent<MarbleScene>();
    RegisterComponent<MatchMarble>();
    RegisterComponent<MarblePlayer>();
    RegisterComponent<SimpleBall>();
    RegisterComponent<BlackHole>();
    RegisterComponent<Groove>();
    RegisterComponent<ParticleEffect>();
    RegisterComponent<CollectionEffect>();
    RegisterComponent<ColorCollectionGoal>();
    RegisterComponent<TargetCounter>();
    RegisterComponent<TargetCounterColor>();
    RegisterComponent<ContentAnimator>();
    RegisterComponent<ContentSound>();
    RegisterComponent<ContentVibration>();
    RegisterComponent<TargetPanel>();
    RegisterComponent<AnimationEffect>();
    RegisterComponent<ScoreEffect>();
    RegisterComponent<ColoredImage>();
}

}  // namespace VelmorGames
