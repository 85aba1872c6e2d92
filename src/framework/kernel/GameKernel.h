#pragma once

#include <string>
#include <vector>

#include "framework/kernel/GameContainer.h"
#include "framework/kernel/SystemLoader.h"
#include "framework/kernel/SystemService.h"
#include "framework/services/DebugLogger.h"
#include "framework/util/Holds.h"

namespace VelmorGames {

class GameKernel;

// Every service has been set up.
struct GameKernelLoadedEvent {
    GameKernel* Kernel = nullptr;
};
// The clock starts.
struct GameReadyEvent {};

// Boots the game and drives it. One component on a root object of the first scene, which stays when
// scenes change; loaders and services stand below it. Start-up, over several frames:
//   loaders: Load() - services: Setup() of all, then SetupAsync() one by one - one player for each
//   scene loader - services in the container, each Setup() and SetupAsync() - GameKernelLoadedEvent -
//   two ends of frame - GameReadyEvent, and everything is updated from then on.
class GameKernel : public Component {
    VELMOR_CLASS(GameKernel);

    // Null before the first scene is there.
    static GameKernel* Instance() { return s_instance; }
    static bool IsKernelLoaded() { return s_isKernelLoaded; }
    // Both are there from the program's start.
    static GameContainer& Container();
    static MessageBroker& EventAggregator();
    template <class T>
    static void Publish(const T& eventMessage) {
        EventAggregator().Publish(eventMessage);
    }

    const std::vector<ISystemServiceComponent*>& Services() const { return m_services; }
    const std::vector<SystemLoader*>& SystemLoaders() const { return m_systemLoaders; }

    // The game stands still for as long as somebody holds it: game time waits, and neither players nor services
    // that go by it are updated. Frames go on, and so do connection and screens, which go by unscaled time.
    static Hold HoldGame();
    static bool IsPaused();
    // One hold for all who don't keep their own.
    static void Pause(bool allPause);
    static void Continue();
    // Milliseconds of unpaused, scaled time.
    static int GetGameTime();
    static void Quit();

    // Loads a scene beside the open ones; await it in a routine.
    static Routine InstantiateSceneAsyncAdditively(std::string sceneName);

    // Forgets container, events and players, so that a kernel can start afresh. After Platform::Stop.
    static void Forget();

    Signal<bool> OnPause;

    void OnCreated() override;
    void OnStarted() override;
    void OnUpdate() override;
    void OnFixedStep() override;
    void OnApplicationPause(bool isPaused) override;
    void OnDestroyed() override;

private:
    Routine Startup();
    void LoadSystems();
    void LogStep(std::string_view label) const;
    void OnHoldsChanged(int count);

    static GameKernel* s_instance;
    static bool s_isKernelLoaded;

    DebugLogger m_logger{"GameKernel"};
    std::vector<ISystemServiceComponent*> m_services;
    std::vector<SystemLoader*> m_systemLoaders;
    bool m_active = false;
    Holds m_holds{[this](int count) { OnHoldsChanged(count); }};
    bool m_isPaused = false;
    Hold m_pause;
    int m_scaledTime = 0;
    int m_scaledDelta = 0;
    int m_gameTime = 0;
    int m_unscaledTime = 0;
};

}  // namespace VelmorGames
