#include "features/chapter/RegisterChapter.h"

namespace VelmorGames {

void RegisterChapter(GameContainer&) {}

}  // namespace VelmorGames
