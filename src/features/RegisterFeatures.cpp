/*
 * Gathers the registration of all features in one call, so that the start-up needs to know only
 * RegisterFeatures and the container it passes in.
 */
#include "features/RegisterFeatures.h"

#include "features/bounty/RegisterBounty.h"
#include "features/cards/RegisterCards.h"
#include "features/cards/album/RegisterAlbum.h"
#include "features/cards/artifacts/RegisterArtifacts.h"
#include "features/cards/gear/RegisterGear.h"
#include "features/cards/items/RegisterItems.h"
#include "features/cards/retreat/RegisterRetreat.h"
#include "features/chapter/RegisterChapter.h"
#include "features/draws/RegisterDraws.h"
#include "features/idle/RegisterIdle.h"
#include "features/lineup/RegisterLineup.h"
#include "features/modes/challenge/RegisterChallenge.h"
#include "features/modes/maze/RegisterMaze.h"
#include "features/modes/survival/RegisterSurvival.h"
#include "features/modes/tower/RegisterTower.h"
#include "features/pvp/RegisterPvp.h"
#include "features/shop/RegisterShop.h"
#include "features/social/RegisterSocial.h"
#include "features/tasks/RegisterTasks.h"
#include "features/tutorial/RegisterTutorial.h"

namespace VelmorGames {

// Hands the same container to one function after another, from top to bottom. The folders below
// cards and modes are called one by one: gear or album has its own line beside RegisterCards, and
// there is no call for the modes as a whole. An include without its call still compiles, so a
// forgotten line shows only when the game runs.
void RegisterFeatures(GameContainer& container) {
    RegisterLineup(container);
    RegisterChapter(container);
    RegisterIdle(container);
    RegisterDraws(container);
    RegisterChallenge(container);
    RegisterTower(container);
    RegisterSurvival(container);
    RegisterMaze(container);
    RegisterPvp(container);
    RegisterTasks(container);
    RegisterSocial(container);
    RegisterGear(container);
    RegisterArtifacts(container);
    RegisterAlbum(container);
    RegisterShop(container);
    RegisterBounty(container);
    RegisterItems(container);
    RegisterRetreat(container);
    RegisterCards(container);
    RegisterTutorial(container);
}

}  // namespace VelmorGames
