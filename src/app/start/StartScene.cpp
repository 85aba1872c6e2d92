/*
 * Shows the logo until both its animation and the kernel are done, then hands over to the scene
 * flow. The kernel's readiness is only noted in a flag, and the end of the animation starts a
 * routine that waits for that flag, so the two may finish in either order. The scene is unloaded
 * once the loading of another scene begins.
 */
#include "app/start/StartScene.h"

#include "app/start/SDKManager.h"
#include "framework/kernel/GameDefines.h"
#include "framework/kernel/GameKernel.h"
#include "framework/kernel/SceneEvents.h"
#include "platform/app/Application.h"
#include "platform/object/Scenes.h"
#include "platform/template/Description.h"
#include "platform/time/Time.h"
#include "platform/ui/Graphic.h"
#include "session/interfaces/SceneFlow.h"

namespace VelmorGames {
namespace {

// As wide as the game is drawn, in the screen's own proportions.
Int2 Resolution(Int2 screen) {
    constexpr int WIDTH = 720;
    // A screen of 1080 by 2400 gives 720 by 1600. Multiplying before dividing keeps the integer
    // result exact, and the lower bound of 1 avoids a division by zero.
    return {WIDTH, screen.y * WIDTH / std::max(1, screen.x)};
}

}  // namespace

void StartScene::Describe(Description& d) {
    GameComponent::Describe(d);
    d.Handler("OnTweenCompleted", &StartScene::OnTweenCompleted);
}

void StartScene::LogStep(std::string_view label) const {
    m_logger.WarningFormat("RealtimeSinceStartup: {0}, {1}", Time::Real().Seconds(), label);
}

void StartScene::OnCreated() {
    platform::Application::SetResolution(Resolution(platform::Application::ScreenSize()));
    platform::Application::KeepAwake(true);
    LogStep("StartScene.OnCreated");
}

void StartScene::KernelLoading() {
    GameComponent::KernelLoading();
    OnEvent<SceneLoaderEvent>()
        .Subscribe([](const SceneLoaderEvent& event) {
            // The entry's, or a battle's when the program was started for a single level.
            if (event.State == SceneState::BeginLoad) platform::Scenes::Unload(GameDefines::SCENE_START);
        })
        .EndWith(Disposer());
    // Must be subscribed before the kernel reports ready, or TweenLogo would wait for ever.
    OnEvent<GameReadyEvent>().Subscribe([this](const auto&) { m_gameReady = true; }).EndWith(Disposer());
}

void StartScene::KernelLoaded() {
    GameComponent::KernelLoaded();
    SDKManager::ReportLine("ast_preload");
    LogStep("StartScene.KernelLoaded");
}

void StartScene::OnTweenCompleted() {
    Start(TweenLogo());
}

void StartScene::SetAlpha(const SceneObject& object, float alpha) {
    for (platform::Graphic* const graphic : object.InChildren<platform::Graphic>(true))
        graphic->SetAlpha(alpha);
}

Routine StartScene::TweenLogo() {
    LogStep("StartScene.TweenLogo.1");
    // Passes at once if the kernel was ready before the animation ended.
    co_await Until{[this] { return m_gameReady; }};
    LogStep("StartScene.TweenLogo.2");
    // Awaited, so that the flow begins only after this scene has been added beside the current
    // one.
    co_await GameKernel::InstantiateSceneAsyncAdditively(GameDefines::SCENE_UNLOAD);
    SDKManager::ReportLine("ast_preloadOver");
    SceneFlow::Current().Begin();
}

}  // namespace VelmorGames
