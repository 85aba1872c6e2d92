#include "app/Game.h"

#include "app/battle/LevelRunner.h"
#include "app/lobby/RegisterLobby.h"
#include "app/start/RegisterStart.h"
#include "battle/hud/RegisterBattleHud.h"
#include "config/service/ConfigService.h"
#include "features/RegisterFeatures.h"
#include "features/playtime/RegisterPlayTime.h"
#include "features/tutorial/RegisterTutorial.h"
#include "framework/RegisterFramework.h"
#include "framework/kernel/GameDefines.h"
#include "framework/kernel/GameKernel.h"
#include "minigame/RegisterMinigame.h"
#include "platform/object/Scenes.h"
#include "session/RegisterSession.h"
#include "ui/RegisterScreens.h"
#include "ui/effects/RegisterEffects.h"

namespace VelmorGames {
namespace {

// Puts all controllers into the container, before any service is set up. A new feature adds its call to
// features/RegisterFeatures.cpp.
class MainSystemLoader : public SystemLoader {
    VELMOR_CLASS(MainSystemLoader);

    static inline std::string s_level;

    void Load() override {
        if (!s_level.empty()) Object()->GetOrAdd<LevelRunner>()->SetLevel(s_level);
        RegisterScreenControllers(*Container);
        RegisterBattleControllers(*Container);
        RegisterFeatures(*Container);
        RegisterLobbyControllers(*Container);
    }
};

// Every class that templates and tables name, lower folders first. A new folder adds its call here.
void RegisterClasses() {
    RegisterFramework();
    RegisterConfig();
    RegisterSession();
    RegisterScreenFramework();
    RegisterEffects();
    RegisterBattleHud();
    RegisterTutorialServices();
    RegisterPlayTime();
    RegisterStart();
    RegisterLobby();
    RegisterMinigame();
    RegisterComponent<MainSystemLoader>();
}

}  // namespace

void StartGame(const std::string& level, const std::string& scene) {
    MainSystemLoader::s_level = level;
    RegisterClasses();
    Scenes::Load(scene.empty() ? GameDefines::SCENE_START : scene);
}

std::span<const std::string_view> ExtraScenes() {
    static constexpr std::string_view SCENES[] = {"SC_Marble", "SC_MarbleTuning"};
    return SCENES;
}

void EndGame() {
    GameKernel::Forget();
}

}  // namespace VelmorGames
