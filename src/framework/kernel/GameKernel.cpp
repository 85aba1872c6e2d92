/*
 * Brings the game up in a coroutine spread over frames, then passes frames and fixed steps on to
 * GameManager. The container and the broker live apart from the kernel component, so they can be
 * used before it exists and outlast it until Forget(). Nothing is updated until Startup() sets
 * m_active. From then on OnUpdate() turns the platform's clocks into whole milliseconds, and the
 * number of holds decides whether game time moves on.
 */
#include "framework/kernel/GameKernel.h"

#include <memory>
#include <stdexcept>

#include "framework/kernel/GameManager.h"
#include "framework/kernel/SceneEvents.h"
#include "platform/app/Application.h"
#include "platform/app/Platform.h"
#include "platform/object/Scenes.h"
#include "platform/time/Time.h"

namespace VelmorGames {
namespace {

constexpr int FRAMES_PER_SECOND = 45;

// Objects of static life that stay at their place: view models point to the broker.
struct Shared {
    GameContainer m_container;
    MessageBroker m_events;
    bool m_isReady = false;
};
Shared& TheShared() {
    static Shared shared;
    return shared;
}

// The deleter does nothing: the objects are members of a static, and a shared_ptr that deleted one
// would free memory that never came from new.
template <class T>
std::shared_ptr<T> NotOwned(T& object) {
    return std::shared_ptr<T>(&object, [](T*) {});
}

}  // namespace

GameKernel* GameKernel::s_instance = nullptr;
bool GameKernel::s_isKernelLoaded = false;

GameContainer& GameKernel::Container() {
    Shared& shared = TheShared();
    if (!shared.m_isReady) {
        shared.m_isReady = true;
        shared.m_container.RegisterInstance<GameContainer>(NotOwned(shared.m_container));
        shared.m_container.RegisterInstance<MessageBroker>(NotOwned(shared.m_events));
    }
    return shared.m_container;
}

MessageBroker& GameKernel::EventAggregator() {
    return TheShared().m_events;
}

// Players go first, while the container and the broker still have their contents. Assigning keeps
// both objects at their address and, unlike GameContainer::Clear(), also drops the described
// constructors.
void GameKernel::Forget() {
    GameManager::Forget();
    Shared& shared = TheShared();
    shared.m_container = {};
    shared.m_events = {};
    shared.m_isReady = false;
}

void GameKernel::OnCreated() {
    if (s_instance) {
        // With its services, before they come to life and take the place of those that are there.
        Object()->Destroy();
        throw std::logic_error("Loading Kernel twice is not a good practice!");
    }
    s_instance = this;
    Application::SetFrameRate(FRAMES_PER_SECOND);
}

void GameKernel::OnStarted() {
    if (s_instance != this) return;
    Scenes::KeepAcrossScenes(Object());
    Start(Startup());
}

void GameKernel::OnDestroyed() {
    // A refused second kernel ends here without shutting down the first one's services.
    if (s_instance != this) return;
    // Comes before s_instance is cleared, so that services can still reach the kernel while they
    // end.
    GameManager::Shutdown();
    s_instance = nullptr;
    s_isKernelLoaded = false;
}

void GameKernel::OnApplicationPause(bool isPaused) {
    m_logger.WarningFormat("OnApplicationPause: {0}", isPaused);
}

void GameKernel::LogStep(std::string_view label) const {
    m_logger.WarningFormat("RealtimeSinceStartup: {0}, {1}", Time::Real().Seconds(), label);
}

void GameKernel::LoadSystems() {
    for (SystemLoader* loader : Object()->InChildren<SystemLoader>()) {
        Publish(SystemLoaderEvent{SystemState::Loading, loader});
        loader->Container = &Container();
        loader->EventAggregator = &EventAggregator();
        loader->Load();
        m_systemLoaders.push_back(loader);
        Publish(SystemLoaderEvent{SystemState::Loaded, loader});
    }
}

Routine GameKernel::Startup() {
    LogStep("GameKernel.Startup.1");
    LoadSystems();
    co_await NextFrame();

    LogStep("GameKernel.Startup.2");
    for (ISystemServiceComponent* service : Object()->InChildren<ISystemServiceComponent>()) {
        // A disabled service is left out for good: it is neither set up here nor handed to
        // GameManager for updates and shutdown.
        if (service->IsServiceEnabled()) m_services.push_back(service);
    }
    co_await NextFrame();

    LogStep("GameKernel.Startup.3");
    // Every Setup() is done before the first SetupAsync(), which can therefore count on all these
    // services having had theirs.
    for (ISystemServiceComponent* service : m_services)
        service->Setup();
    for (ISystemServiceComponent* service : m_services)
        co_await service->SetupAsync();

    LogStep("GameKernel.Startup.3");
    m_logger.Log("GameKernel::Startup>GameManager.Initialize");
    GameManager::Initialize();
    m_logger.Log("GameKernel::Startup>GameManager.Initialize.complete");

    // Only registrations with a name that isn't empty come back. Mappings build new objects, which
    // this vector keeps alive across the waits. These services don't join m_services, so
    // GameManager gets none of them from here.
    const std::vector<std::shared_ptr<ISystemService>> registered = Container().ResolveAll<ISystemService>();
    for (const std::shared_ptr<ISystemService>& service : registered) {
        service->Setup();
        co_await service->SetupAsync();
    }

    LogStep("GameKernel.Startup.5");
    s_isKernelLoaded = true;
    Publish(GameKernelLoadedEvent{this});
    co_await EndOfFrame();
    co_await EndOfFrame();

    Publish(GameReadyEvent());
    m_active = true;
    LogStep("GameKernel.Startup.6");
}

void GameKernel::OnUpdate() {
    if (!m_active) return;

    const int scaledTime = static_cast<int>(Time::Now().MsDown());
    // Subtracting whole readings keeps rounding from adding up: from 0, readings of 22, 44 and 67
    // give deltas of 22, 22 and 23, which sum to 67.
    m_scaledDelta = scaledTime - m_scaledTime;
    m_scaledTime = scaledTime;
    const int unscaledTime = static_cast<int>(Time::Unscaled().MsDown());
    const int unscaledDelta = unscaledTime - m_unscaledTime;
    m_unscaledTime = unscaledTime;
    // The clocks go on while paused, so that the first frame afterwards is an ordinary one.
    if (IsPaused()) return GameManager::UpdateUnscaledServices(unscaledTime, unscaledDelta);

    // Only frames without a hold are added: after a hold of 3000 ms at game time 5000, a frame of
    // 22 ms gives 5022.
    m_gameTime += m_scaledDelta;
    GameManager::UpdateServices(m_gameTime, m_scaledDelta, unscaledTime, unscaledDelta);
}

void GameKernel::OnFixedStep() {
    if (!m_active || IsPaused()) return;
    GameManager::FixedUpdateServices(static_cast<int>(Time::Fixed().MsUp()),
                                     static_cast<int>(Time::FIXED_STEP.MsUp()));
}

Hold GameKernel::HoldGame() {
    // Without a kernel the caller gets an empty Hold and needn't check. Holds add up: of two, both
    // must go before the game moves on.
    return s_instance ? s_instance->m_holds.Take() : Hold();
}

void GameKernel::Pause(bool /*allPause*/) {
    // Repeated calls share one hold, so a single Continue() ends them all, but not the holds that
    // others took.
    if (s_instance && !s_instance->m_pause.IsHeld()) s_instance->m_pause = HoldGame();
}

void GameKernel::Continue() {
    if (!s_instance) return;
    if (!s_instance->m_pause.IsHeld()) s_instance->OnPause.Raise(false);
    s_instance->m_pause.Release();
}
void GameKernel::OnHoldsChanged(int count) {
    // Counts of 0, 1, 2, 1, 0 raise true once and false once. m_isPaused is set before the
    // handlers run, so a nested change is compared with the new state.
    if ((count > 0) != m_isPaused) OnPause.Raise(m_isPaused = count > 0);
}

bool GameKernel::IsPaused() {
    return s_instance && s_instance->m_holds.Count() > 0;
}

int GameKernel::GetGameTime() {
    return s_instance ? s_instance->m_gameTime : 0;
}

void GameKernel::Quit() {
    Platform::Quit();
}

Routine GameKernel::InstantiateSceneAsyncAdditively(std::string sceneName) {
    const SceneOperation load = Scenes::Load(sceneName);
    float published = -1;
    while (!load.IsDone()) {
        // Published only when it has changed. The end of loading raises no event here; the routine
        // just returns.
        if (load.Progress() != published) {
            published = load.Progress();
            SceneLoaderEvent progress;
            progress.State = SceneState::Instantiating;
            progress.Name = sceneName;
            progress.Progress = published;
            Publish(progress);
        }
        co_await Seconds{0.1f};
    }
}

}  // namespace VelmorGames
