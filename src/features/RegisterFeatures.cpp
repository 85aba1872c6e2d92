#include "features/RegisterFeatures.h"

#include "features/chapter/RegisterChapter.h"
#include "features/formation/RegisterFormation.h"
#include "features/idle/RegisterIdle.h"
#include "features/lineup/RegisterLineup.h"
#include "features/modes/maze/RegisterMaze.h"
#include "features/pvp/RegisterPvp.h"

namespace VelmorGames {

void RegisterFeatures(GameContainer& container) {
    RegisterLineup(container);
    RegisterFormation(container);
    RegisterChapter(container);
    RegisterIdle(container);
    RegisterMaze(container);
    RegisterPvp(container);
}

}  // namespace VelmorGames
