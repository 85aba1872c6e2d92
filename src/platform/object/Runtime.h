#pragma once

#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <utility>
#include <vector>

#include "platform/app/Frame.h"
#include "platform/app/Platform.h"
#include "platform/object/Scenes.h"
#include "platform/routine/Routine.h"
#include "platform/time/Time.h"

namespace platform {

// A started routine: the coroutine frames inside it share its wait.
class RoutineRun : public Counted {
public:
    RoutineRun(Component* owner, Routine routine);

    Component* OwnerComponent() const { return m_owner; }
    bool IsDone() const { return m_isDone; }
    // Asks the condition, if it waits for one; that may stop the routine.
    bool IsDue();
    void Step();
    // From inside the running routine it takes effect at its next wait.
    void Stop();

    detail::RoutineWait m_wait;
    detail::RoutineFrame m_current;  // innermost; empty when all have ended

private:
    void Finish();

    Component* m_owner;
    Routine m_routine;
    bool m_isRunning = false;
    bool m_isStopped = false;
    bool m_isDone = false;
};

namespace detail {

// Everything that a frame walks through. One for the process, main thread only; objects
// may be made before the platform starts.
class Runtime {
public:
    static Runtime& Get();

    // --- Objects
    // Runs OnCreated over the new tree, parents first, then OnEnabled.
    void Bring(SceneObject* root);
    // New roots like these, which point to each other as the originals do.
    void BringCopies(const std::vector<SceneObject*>& originals);
    void BringOne(Component* component);
    // Makes the active flags below `object` true to its place and tells the components.
    void RefreshActive(SceneObject* object);
    void RefreshEnabled(Component* component);
    void Bury(SceneObject* object) { m_destroyedObjects.push_back(object); }
    void Bury(Component* component) { m_destroyedComponents.push_back(component); }
    // False when all in the tree had ended before.
    bool RunEndHooks(SceneObject* object);
    void EndComponent(Component* component);

    // --- Routines, timers, posted work
    RoutineHandle StartRoutine(Component* owner, Routine routine);
    void StopRoutines(Component* owner);
    Subscription AddTimer(class TimerEntry* timer);
    void Post(const Owner& owner, std::function<void()> work);

    // --- Frame
    void Start(Services services);
    void RunFrame();
    void Stop();
    void Broadcast(Hook hook, const char* name, const std::function<void(Component&)>& call);

    Services m_services;
    bool m_isRunning = false;
    bool m_isQuitting = false;
    Phase m_phase = Phase::Destruction;
    bool m_isInFrame = false;
    std::vector<std::function<void()>> m_steps[static_cast<int>(Phase::Destruction) + 1];

    int64_t m_frame = 0;
    TimeSpan m_clockBefore, m_sceneLoadedAt;
    TimeSpan m_scaled, m_scaledDelta, m_unscaled, m_unscaledDelta, m_fixed;
    bool m_isInFixedStep = false;
    int64_t m_fixedSteps = 0;
    float m_scale = 1, m_nextScale = 1;

    std::vector<std::unique_ptr<Scene>> m_scenes;
    Scene m_kept{""};  // roots that stay when scenes go
    Scene* m_currentScene = nullptr;

    // The component whose hook runs, for the log.
    Component* m_calling = nullptr;
    const char* m_callingHook = nullptr;

    // Runs a callback of the component in its own guard.
    template <class F>
    void CallHook(Component* component, const char* name, F&& call) {
        Component* const callingBefore = std::exchange(m_calling, component);
        const char* const hookBefore = std::exchange(m_callingHook, name);
        try {
            call();
        } catch (...) {
            LogHookException(component, name);
        }
        m_calling = callingBefore;
        m_callingHook = hookBefore;
    }

private:
    static void FlipActive(SceneObject* object, std::vector<Component*>& touched);
    static void LogHookException(const Component* component, const char* name);
    void CallAll(std::vector<Component*>& list, const char* name, void (Component::*hook)());
    void MoveClocks();
    void RunFixedSteps();
    void RunFirstRuns();
    void RunRoutines(bool isEndOfFrame);
    void RunTimers(bool isFixedStep);
    void RunPosted();
    void RunDestruction();
    void RunSteps(Phase phase);

    std::vector<Component*> m_awaitingStart;
    std::vector<Component*> m_touched;  // empty; its memory serves the next RefreshActive
    std::vector<Component*> m_updates, m_lateUpdates, m_fixedUpdates, m_listeners;
    std::vector<SceneObject*> m_destroyedObjects;
    std::vector<Component*> m_destroyedComponents;
    std::vector<CountedPtr<RoutineRun>> m_routines;
    std::vector<CountedPtr<class TimerEntry>> m_timers;

    struct Posted {
        Owner m_owner;
        std::function<void()> m_work;
    };
    std::mutex m_postedMutex;  // guards m_posted alone
    std::vector<Posted> m_posted;
};

// A timer of any kind; see Timers.h.
class TimerEntry : public Subscription::Node {
public:
    enum class Kind { Frames, FixedSteps, Unscaled, Scaled };
    TimerEntry(Owner owner, Kind kind, int64_t due, int64_t interval, std::function<void()> work)
        : m_owner(std::move(owner)),
          m_kind(kind),
          m_due(due),
          m_interval(interval),
          m_work(std::move(work)) {}
    void End() override {
        m_hasEnded = true;
        if (!m_isRunning) m_work = nullptr;
    }
    bool IsEnded() const override { return m_hasEnded; }
    void Tick(int64_t now);

    Kind KindOf() const { return m_kind; }

private:
    Owner m_owner;
    Kind m_kind;
    int64_t m_due;
    int64_t m_interval;  // 0: once
    std::function<void()> m_work;
    bool m_isRunning = false;
    bool m_hasEnded = false;
};

}  // namespace detail
}  // namespace platform
