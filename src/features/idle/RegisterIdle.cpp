#include "features/idle/RegisterIdle.h"

namespace VelmorGames {

void RegisterIdle(GameContainer&) {}

}  // namespace VelmorGames
