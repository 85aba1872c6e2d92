#include "features/lineup/RegisterLineup.h"

namespace VelmorGames {

void RegisterLineup(GameContainer&) {}

}  // namespace VelmorGames
