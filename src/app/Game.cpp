#include "app/Game.h"

#include "app/Title.h"
#include "config/service/ConfigService.h"
#include "framework/RegisterFramework.h"
#include "framework/kernel/GameDefines.h"
#include "framework/kernel/GameKernel.h"
#include "platform/graphics/Screen.h"
#include "platform/object/Scenes.h"
#include "session/RegisterSession.h"

namespace VelmorGames {
namespace {

// Every class that templates and tables name, lower folders first. A new folder adds its call here.
void RegisterClasses() {
    RegisterFramework();
    RegisterConfig();
    RegisterSession();
}

}  // namespace

void StartGame() {
    RegisterClasses();
    static const bool isTitleThere = (Screen::AddLayer(1, PaintTitle), true);
    static_cast<void>(isTitleThere);
    Scenes::Load(GameDefines::SCENE_START);
}

void EndGame() {
    GameKernel::Forget();
}

}  // namespace VelmorGames
