/*
 * Runs the game's life cycle from one loop: RunFrame moves the clocks and then passes through the
 * phases in a fixed order, ending with destruction. Bring enters components into a list for each
 * kind of hook, and RefreshEnabled decides who is on and who still waits for OnStarted. Callbacks
 * may add components, routines or timers while such a list is walked, so the walks go by index up
 * to the count at their beginning. Destroyed components stay listed but are passed over until
 * RunDestruction has run their end hooks, cleaned the lists and freed the memory. Start has to
 * come before the first frame, since it provides the clock.
 */
#include "platform/object/Runtime.h"

#include <algorithm>
#include <cmath>
#include <iterator>

#include "platform/app/LaterFrame.h"
#include "platform/log/Log.h"
#include "platform/rx/Timers.h"
#include "platform/store/Store.h"

namespace platform {

namespace detail {

Runtime& Runtime::Get() {
    // Never destroyed: objects of static life may still ask for it at exit.
    static Runtime* const runtime = new Runtime;
    return *runtime;
}

void Runtime::LogHookException(const Component* component, const char* name) {
    Log::Caught(std::string(ClassName(*component)) + "::" + name, component->Object());
}

// When m_calling is set, the text names that component's class and hook and puts `what` in
// brackets, as in "Door::OnEnabled (timer)".
void LogCallbackException(const char* what) {
    const Runtime& runtime = Runtime::Get();
    std::string where = what;
    const SceneObject* object = nullptr;
    if (runtime.m_calling) {
        object = runtime.m_calling->Object();
        where = std::string(ClassName(*runtime.m_calling)) + "::" + runtime.m_callingHook + " (" + what + ")";
    }
    Log::Caught(where, object);
}

// --- Objects

namespace {
// Visits an object before its children, which Bring relies on. It walks the live lists of
// children, so `visit` mustn't change the tree; callers only gather components here and call hooks
// afterwards.
template <class F>
void ForTree(SceneObject* object, F&& visit) {
    visit(object);
    for (SceneObject* child : object->Children())
        ForTree(child, visit);
}
}  // namespace

// The flag is set before the hook, so a component enters the lists once, even if OnCreated leads
// back here. It stays listed while disabled, and the walks skip it.
void Runtime::BringOne(Component* component) {
    if (component->m_isCreated || component->IsDestroyed()) return;
    component->m_isCreated = true;
    const uint16_t hooks = component->m_type->m_hooks;
    if (hooks & HOOK_UPDATE) m_updates.push_back(component);
    if (hooks & HOOK_LATE_UPDATE) m_lateUpdates.push_back(component);
    if (hooks & HOOK_FIXED_STEP) m_fixedUpdates.push_back(component);
    if (hooks & (HOOK_APPLICATION_PAUSE | HOOK_APPLICATION_QUIT | HOOK_KEY)) m_listeners.push_back(component);
    CallHook(component, "OnCreated", [&] { component->OnCreated(); });
}

void Runtime::Bring(SceneObject* root) {
    // Flags first: a routine started in OnCreated needs an active object.
    std::vector<Component*> components;
    // The parent has been visited before, so its flag is already right when the child reads it.
    ForTree(root, [&](SceneObject* object) {
        object->m_isActive = object->m_isActiveSelf && (!object->m_parent || object->m_parent->m_isActive);
        components.insert(components.end(), object->m_components.begin(), object->m_components.end());
    });
    for (Component* component : components)
        BringOne(component);
    // A pass of its own: the first OnEnabled finds OnCreated already called on the components
    // gathered from the whole tree.
    for (Component* component : components)
        RefreshEnabled(component);
}

void Runtime::RefreshActive(SceneObject* object) {
    const bool isActive = object->m_isActiveSelf && (!object->m_parent || object->m_parent->m_isActive);
    if (object->m_isTemplate || isActive == object->m_isActive) return;
    // Hooks may come back here, and then work with a list of their own.
    std::vector<Component*> touched = std::exchange(m_touched, {});
    // The whole tree is flipped before the first hook runs, so no hook sees half of it in the old
    // state.
    FlipActive(object, touched);
    for (Component* component : touched) {
        RefreshEnabled(component);
        // After OnDisabled, and asked anew, because a hook may have made the object active again
        // in the meantime.
        if (component->m_hasRoutines && !component->m_object->m_isActive) StopRoutines(component);
    }
    touched.clear();
    // Gives the list's memory back for the next call.
    m_touched = std::move(touched);
}

// Stops at a branch whose state stays the same. If a parent goes off and a child was already off
// by its own flag, nothing below that child is walked or touched.
void Runtime::FlipActive(SceneObject* object, std::vector<Component*>& touched) {
    const bool isOn = object->m_isActiveSelf && (!object->m_parent || object->m_parent->m_isActive);
    if (isOn == object->m_isActive) return;
    object->m_isActive = isOn;
    object->MarkStructure();
    touched.insert(touched.end(), object->m_components.begin(), object->m_components.end());
    for (SceneObject* child : object->m_children)
        FlipActive(child, touched);
}

void Runtime::RefreshEnabled(Component* component) {
    // Four things must hold at once: created, own flag set, object active, not destroyed. Callers
    // change one of them and come here to have the result worked out.
    const bool isOn = component->m_isCreated && component->m_isEnabled && component->m_object->m_isActive &&
                      !component->IsDestroyed();
    if (isOn == component->m_isOn) return;
    // Set before the hook, so a hook that changes the state back gets the opposite hook called
    // inside its own call, and a repeated request does nothing.
    component->m_isOn = isOn;
    constexpr uint16_t NEEDS_START = HOOK_STARTED | HOOK_UPDATE | HOOK_LATE_UPDATE | HOOK_FIXED_STEP;
    // m_awaitsStart keeps a component that goes off and on again before the first run from being
    // queued twice.
    if (isOn && !component->m_isStarted && !component->m_awaitsStart) {
        // Update hooks count too, even without an OnStarted of the class's own: CallAll passes
        // over whoever hasn't been through RunFirstRuns.
        if (component->m_type->m_hooks & NEEDS_START) {
            component->m_awaitsStart = true;
            m_awaitingStart.push_back(component);
        }
    }
    if (isOn) {
        CallHook(component, "OnEnabled", [&] { component->OnEnabled(); });
    } else {
        CallHook(component, "OnDisabled", [&] { component->OnDisabled(); });
    }
}

// The order is OnDisabled, routines, OnDestroyed, disposer, so OnDestroyed can still use what the
// disposer holds. The flag at the top makes it happen once, though RunDestruction calls this again
// in each round. A component that was never created gets no OnDestroyed.
void Runtime::EndComponent(Component* component) {
    if (component->m_hasEnded) return;
    component->m_hasEnded = true;
    if (component->m_isOn) {
        component->m_isOn = false;
        CallHook(component, "OnDisabled", [&] { component->OnDisabled(); });
    }
    if (component->m_hasRoutines) StopRoutines(component);
    if (component->m_isCreated) CallHook(component, "OnDestroyed", [&] { component->OnDestroyed(); });
    if (component->m_disposer) CallHook(component, "Disposer", [&] { component->m_disposer->Dispose(); });
}

bool Runtime::RunEndHooks(SceneObject* object) {
    std::vector<Component*> components;
    ForTree(object, [&](SceneObject* o) {
        std::copy_if(o->m_components.begin(), o->m_components.end(), std::back_inserter(components),
                     [](const Component* component) { return !component->m_hasEnded; });
    });
    // OnDisabled goes through the whole tree before the first OnDestroyed. EndComponent then finds
    // m_isOn cleared and doesn't repeat it.
    for (Component* component : components) {
        if (!component->m_isOn) continue;
        component->m_isOn = false;
        CallHook(component, "OnDisabled", [&] { component->OnDisabled(); });
    }
    for (Component* component : components)
        EndComponent(component);
    // False once the tree holds nothing that hasn't ended, which lets the loop in RunDestruction
    // come to rest.
    return !components.empty();
}

// --- Routines, timers, posted work

RoutineHandle Runtime::StartRoutine(Component* owner, Routine routine) {
    if (owner->IsDestroyed() || !owner->Object()->IsActive()) {
        Log::Error("A routine can't start on an inactive object.", owner->Object());
        return {};
    }
    // Before the first step: if that step calls Component::StopRoutines, the call would do nothing
    // without the flag.
    owner->m_hasRoutines = true;
    const CountedPtr<RoutineRun> run(new RoutineRun(owner, std::move(routine)));
    m_routines.push_back(run);  // first: its own first step may already stop it
    run->Step();
    return RoutineHandle(run);
}

void Runtime::StopRoutines(Component* owner) {
    owner->m_hasRoutines = false;
    for (size_t i = 0; i < m_routines.size(); ++i) {
        // A pointer of its own, not a reference into the list, keeps the run alive if stopping it
        // changes the list.
        const CountedPtr<RoutineRun> run = m_routines[i];
        if (run->OwnerComponent() == owner) run->Stop();
    }
}

void Runtime::RunRoutines(bool isEndOfFrame) {
    // A routine started during this pass made its first step in StartRoutine, so it isn't stepped
    // a second time here.
    const size_t count = m_routines.size();
    for (size_t i = 0; i < count; ++i) {
        const CountedPtr<RoutineRun> run = m_routines[i];
        if (run->IsDone() || run->OwnerComponent()->IsDestroyed()) continue;
        // Two passes a frame share the list: the one in the Routines phase leaves out those that
        // wait for the end of the frame, and the later one takes only those.
        if ((run->m_wait.m_kind == WaitKind::EndOfFrame) != isEndOfFrame) continue;
        if (run->IsDue()) run->Step();
    }
    // Done runs leave only after the walk, so the indexes above stay right.
    std::erase_if(m_routines, [](const CountedPtr<RoutineRun>& run) { return run->IsDone(); });
}

// `now` and m_due are in the unit of the timer's kind: frames, fixed steps or microseconds.
void TimerEntry::Tick(int64_t now) {
    if (m_hasEnded || now < m_due) return;
    if (m_owner.IsGone()) {
        End();
        return;
    }
    // With m_due 100, an interval of 30 and `now` 175, it adds (75 / 30 + 1) * 30 = 90. The work
    // runs once and is next due at 190, still in step with the first beat.
    if (m_interval > 0) {
        // What a stall left out isn't made up for: after a night's stop there would be a tick in every frame for
        // minutes.
        m_due += ((now - m_due) / m_interval + 1) * m_interval;
    } else {
        // Ended before its work runs, so a single timer whose work throws isn't tried again.
        m_hasEnded = true;
    }
    m_isRunning = true;
    try {
        m_work();
    } catch (...) {
        LogCallbackException("timer");
    }
    m_isRunning = false;
    // Lets go of what the work holds as soon as it can't run again, without waiting for the entry
    // to leave the list.
    if (m_hasEnded) m_work = nullptr;
}

Subscription Runtime::AddTimer(TimerEntry* timer) {
    // Takes over the new entry at once; callers pass the result of `new` and don't delete it.
    const CountedPtr<TimerEntry> entry(timer);
    m_timers.push_back(entry);
    return Subscription(entry);
}

void Runtime::RunTimers(bool isFixedStep) {
    // Timers added by a timer's work lie beyond this count and get their first tick in a later
    // pass.
    const size_t count = m_timers.size();
    bool hasEnded = false;
    for (size_t i = 0; i < count; ++i) {
        const CountedPtr<TimerEntry> timer = m_timers[i];
        // Timers that count fixed steps tick inside RunFixedSteps, perhaps several times a frame
        // or not at all; the other kinds tick once, in the Timers phase.
        if ((timer->KindOf() == TimerEntry::Kind::FixedSteps) == isFixedStep) {
            switch (timer->KindOf()) {
                case TimerEntry::Kind::Frames:
                    timer->Tick(m_frame);
                    break;
                case TimerEntry::Kind::FixedSteps:
                    timer->Tick(m_fixedSteps);
                    break;
                case TimerEntry::Kind::Unscaled:
                    timer->Tick(m_unscaled.Us());
                    break;
                case TimerEntry::Kind::Scaled:
                    timer->Tick(m_scaled.Us());
                    break;
            }
        }
        // Notes ended entries of both sorts, those stopped from outside included, so the list is
        // only searched when there is something to remove.
        hasEnded = hasEnded || timer->IsEnded();
    }
    if (hasEnded) std::erase_if(m_timers, [](const auto& timer) { return timer->IsEnded(); });
}

void Runtime::Post(const Owner& owner, std::function<void()> work) {
    // The only lock that posting needs: work can come from other threads, but it runs in RunPosted
    // on the thread of the frame.
    const std::lock_guard lock(m_postedMutex);
    m_posted.push_back({owner, std::move(work)});
}

void Runtime::RunPosted() {
    std::vector<Posted> posted;
    {
        // Only the swap is locked. The work itself runs without the lock and may post more, which
        // then waits for the next frame.
        const std::lock_guard lock(m_postedMutex);
        posted.swap(m_posted);
    }
    for (Posted& entry : posted) {
        // Asked right before each piece, because an earlier piece may have destroyed the owner of
        // a later one.
        if (entry.m_owner.IsGone()) continue;
        try {
            entry.m_work();
        } catch (...) {
            LogCallbackException("posted work");
        }
        entry.m_work = nullptr;  // what it holds goes in order, too
    }
}

// --- Frame

void Runtime::CallAll(std::vector<Component*>& list, const char* name, void (Component::*hook)()) {
    // Components brought by a hook join in the next pass. Destroyed ones can still be read here,
    // as their memory stays until RunDestruction.
    const size_t count = list.size();
    for (size_t i = 0; i < count; ++i) {
        Component* const component = list[i];
        // m_isStarted keeps updates back until OnStarted has run: a component switched on after
        // the FirstRun phase gets its first OnUpdate in the next frame.
        if (!component->m_isOn || !component->m_isStarted || component->IsDestroyed()) continue;
        CallHook(component, name, [&] { (component->*hook)(); });
    }
}

void Runtime::Broadcast(Hook hook, const char* name, const std::function<void(Component&)>& call) {
    const size_t count = m_listeners.size();
    for (size_t i = 0; i < count; ++i) {
        Component* const component = m_listeners[i];
        // Three hooks share this list, so the class must be asked for the right one. m_isStarted
        // isn't asked, so these hooks can come before OnStarted.
        if (!(component->m_type->m_hooks & hook) || !component->m_isOn || component->IsDestroyed()) continue;
        CallHook(component, name, [&] { call(*component); });
    }
}

void Runtime::MoveClocks() {
    const TimeSpan now = m_services.m_clock->Now();
    const TimeSpan passed = now - m_clockBefore;
    m_clockBefore = now;
    // SetScale only takes effect here, so all phases of a frame count with the same scale.
    m_scale = m_nextScale;
    m_unscaledDelta = passed;
    m_unscaled += passed;
    // Only scaled time is cut after a stall. If the longest frame is 100 ms, 400 ms have passed
    // and the scale is 0.5, unscaled time moves on by 400 ms and scaled time by 50 ms.
    const TimeSpan handedOut = std::min(passed, m_services.m_clock->LongestFrame());
    // At normal speed scaled time is exact.
    m_scaledDelta = m_scale == 1
                        ? handedOut
                        : TimeSpan::FromUs(std::llround(static_cast<double>(handedOut.Us()) * m_scale));
    m_scaled += m_scaledDelta;
}

void Runtime::RunFixedSteps() {
    // Catches up with scaled time in whole steps. With steps of 20 ms, m_fixed at 100 ms and
    // m_scaled at 145 ms, it runs the steps for 120 and 140 and leaves 5 ms for a later frame. At
    // scale 0 no step comes due.
    while (m_fixed + Time::FIXED_STEP <= m_scaled) {
        m_fixed += Time::FIXED_STEP;
        ++m_fixedSteps;
        // While this is set, Time::Now and Time::Delta answer with the fixed clock.
        m_isInFixedStep = true;
        CallAll(m_fixedUpdates, "OnFixedStep", &Component::OnFixedStep);
        RunTimers(true);
        RunSteps(Phase::FixedSteps);
        m_isInFixedStep = false;
    }
}

void Runtime::RunFirstRuns() {
    std::vector<Component*> starting;
    // Whoever is switched on by an OnStarted queues in the emptied list and starts in the next
    // frame.
    starting.swap(m_awaitingStart);
    for (Component* component : starting) {
        // Cleared even for those that are off now: they leave the queue, and RefreshEnabled queues
        // them again when they come on.
        component->m_awaitsStart = false;
        if (component->IsDestroyed() || !component->m_isOn) continue;
        component->m_isStarted = true;
        CallHook(component, "OnStarted", [&] { component->OnStarted(); });
    }
    // Keeps the list's memory for the next frame.
    if (m_awaitingStart.empty()) {
        starting.clear();
        m_awaitingStart.swap(starting);
    }
}

void Runtime::RunDestruction() {
    const auto hasMore = [this] { return !m_destroyedObjects.empty() || !m_destroyedComponents.empty(); };
    // Deleting may run code that destroys still more, so the whole round repeats until nothing is
    // left.
    while (hasMore()) {
        std::vector<SceneObject*> objects;
        std::vector<Component*> components;
        // The hooks may destroy more, and put new things into what goes already. Nobody's memory goes before
        // all of them have run.
        for (bool isNew = true; isNew || hasMore();) {
            isNew = false;
            objects.insert(objects.end(), m_destroyedObjects.begin(), m_destroyedObjects.end());
            components.insert(components.end(), m_destroyedComponents.begin(), m_destroyedComponents.end());
            m_destroyedObjects.clear();
            m_destroyedComponents.clear();
            // The list grows from round to round; those that have ended already return at once.
            for (Component* component : components)
                EndComponent(component);
            for (SceneObject* object : objects) {
                // Repeated each round, so that what a hook has put into the object since is marked
                // as well.
                object->MarkDestroyedDeep();
                // Templates go without end hooks. If hooks ran, another round looks for what they
                // may have added.
                if (!object->m_isTemplate && RunEndHooks(object)) isNew = true;
            }
        }
        // These lists hold plain pointers, and the test reads the component itself, so they must
        // be cleaned before the memory goes.
        for (std::vector<Component*>* list :
             {&m_updates, &m_lateUpdates, &m_fixedUpdates, &m_listeners, &m_awaitingStart}) {
            std::erase_if(*list, [](const Component* component) { return component->IsDestroyed(); });
        }
        std::erase_if(m_routines, [](const CountedPtr<RoutineRun>& run) {
            return run->IsDone() || run->OwnerComponent()->IsDestroyed();
        });
        // Components destroyed by themselves left their object's list in Component::Destroy, so
        // they have to be freed here.
        for (Component* component : components)
            delete component;
        for (SceneObject* object : objects)
            delete object;
    }
}

void Runtime::RunSteps(Phase phase) {
    std::vector<std::function<void()>>& steps = m_steps[static_cast<int>(phase)];
    for (size_t i = 0; i < steps.size(); ++i) {
        // Each step is guarded by itself: one that throws is logged, and the steps after it still
        // run.
        try {
            steps[i]();
        } catch (...) {
            LogCallbackException("frame step");
        }
    }
}

void Runtime::RunFrame() {
    m_isInFrame = true;
    ++m_frame;
    const auto enter = [this](Phase phase) { m_phase = phase; };

    enter(Phase::Input);
    // Before the steps of the same phase, so that they already see the new frame's time.
    MoveClocks();
    RunSteps(Phase::Input);
    enter(Phase::FixedSteps);
    RunFixedSteps();
    enter(Phase::FirstRun);
    RunFirstRuns();
    RunSteps(Phase::FirstRun);
    enter(Phase::Updates);
    // Follows the first runs, so a component that starts in this frame is also updated in it.
    CallAll(m_updates, "OnUpdate", &Component::OnUpdate);
    RunSteps(Phase::Updates);
    enter(Phase::Routines);
    RunRoutines(false);
    RunSteps(Phase::Routines);
    enter(Phase::Timers);
    RunTimers(false);
    RunSteps(Phase::Timers);
    enter(Phase::Posted);
    RunPosted();
    RunSteps(Phase::Posted);
    enter(Phase::Motion);
    // Tweens move here, after updates, routines, timers and posted work, so OnLateUpdate sees
    // where things have arrived.
    RunSteps(Phase::Motion);
    enter(Phase::LateUpdates);
    CallAll(m_lateUpdates, "OnLateUpdate", &Component::OnLateUpdate);
    RunSteps(Phase::LateUpdates);
    enter(Phase::Layout);
    RunSteps(Phase::Layout);
    enter(Phase::Render);
    RunSteps(Phase::Render);
    enter(Phase::EndOfFrame);
    // Resumes what waits for the end of the frame, now that layout and render steps are done.
    RunRoutines(true);
    RunSteps(Phase::EndOfFrame);
    enter(Phase::Destruction);
    // The steps come first here, so what they destroy still goes in this frame.
    RunSteps(Phase::Destruction);
    RunDestruction();
    m_isInFrame = false;
}

void Runtime::Start(Services services) {
    m_services = std::move(services);
    if (!m_services.m_clock) m_services.m_clock = std::make_shared<ManualClock>();
    // Read now, so that the first frame counts only the time since Start and not all that the
    // clock showed before.
    m_clockBefore = m_services.m_clock->Now();
    m_frame = m_fixedSteps = 0;
    m_scaled = m_scaledDelta = m_unscaled = m_unscaledDelta = m_fixed = m_sceneLoadedAt = {};
    m_scale = m_nextScale = 1;
    m_isQuitting = false;
    m_isRunning = true;
    StartOutside();
}

void Runtime::Stop() {
    if (!m_isRunning) return;
    Broadcast(HOOK_APPLICATION_QUIT, "OnApplicationQuit", [](Component& c) { c.OnApplicationQuit(); });
    Store::Save();  // whatever the end of the scenes brings
    // Hooks may make new objects until the very end; those find no scene that has gone already.
    while (!m_scenes.empty() || !m_kept.Roots().empty()) {
        // Kept objects outlive the scenes. They go one at a time, the last first, and the scenes
        // are looked at again after each, as its hooks may have brought a new one.
        if (m_scenes.empty()) {
            m_kept.Roots().back()->Destroy();
            RunDestruction();
            continue;
        }
        // A copy, since destroying a root may change the scene's own list.
        const std::vector<SceneObject*> roots = m_scenes.back()->Roots();
        for (SceneObject* root : roots)
            root->Destroy();
        RunDestruction();
        // End hooks have made new roots: the scene stays and is emptied again.
        if (!m_scenes.back()->Roots().empty()) continue;
        // Cleared before the scene it points to is freed.
        if (m_currentScene == m_scenes.back().get()) m_currentScene = nullptr;
        m_scenes.pop_back();
    }
    m_currentScene = nullptr;
    RunDestruction();
    // What waits is dropped unrun.
    const std::vector<CountedPtr<TimerEntry>> timers = std::move(m_timers);
    m_timers.clear();
    // They end outside m_timers, so whatever their release sets off doesn't disturb the walk.
    for (const CountedPtr<TimerEntry>& timer : timers)
        timer->End();
    {
        std::vector<Posted> posted;
        // Declared after `posted`, so the lock is released before the dropped work is destroyed,
        // and destructors may post without blocking.
        const std::lock_guard lock(m_postedMutex);
        posted.swap(m_posted);
    }
    StopOutside();
    RunDestruction();  // of the loaded templates
    for (auto& steps : m_steps)
        steps.clear();
    // The clock goes too; from here Time::Real gives zero.
    m_services = {};
    m_isRunning = false;
}

}  // namespace detail

// --- Frame.h, Platform.h, Time.h

void Frame::AddStep(Phase phase, std::function<void()> step) {
    // A step has no owner and stays until Runtime::Stop, so what it captures must live that long.
    detail::Runtime::Get().m_steps[static_cast<int>(phase)].push_back(std::move(step));
}

Phase Frame::Current() {
    // Keeps the last phase between frames, so ask IsInside as well to know whether a frame is
    // running.
    return detail::Runtime::Get().m_phase;
}

bool Frame::IsInside() {
    return detail::Runtime::Get().m_isInFrame;
}

TimeSpan TimeSpan::FromSeconds(double seconds) {
    // Rounds to whole microseconds. 0.7f is really about 0.69999999, which cutting off would turn
    // into 699999 instead of 700000.
    return TimeSpan(std::llround(seconds * 1e6));
}

TimeSpan Time::Now() {
    const detail::Runtime& runtime = detail::Runtime::Get();
    return runtime.m_isInFixedStep ? runtime.m_fixed : runtime.m_scaled;
}

TimeSpan Time::Delta() {
    const detail::Runtime& runtime = detail::Runtime::Get();
    return runtime.m_isInFixedStep ? FIXED_STEP : runtime.m_scaledDelta;
}

TimeSpan Time::Unscaled() {
    return detail::Runtime::Get().m_unscaled;
}

TimeSpan Time::UnscaledDelta() {
    // The whole frame's time even inside a fixed step, unlike Delta; adding it up in OnFixedStep
    // would count it several times.
    return detail::Runtime::Get().m_unscaledDelta;
}

TimeSpan Time::Fixed() {
    return detail::Runtime::Get().m_fixed;
}

TimeSpan Time::Real() {
    const detail::Runtime& runtime = detail::Runtime::Get();
    // Asks the clock at each call, while the other times stand still between two MoveClocks.
    return runtime.m_services.m_clock ? runtime.m_services.m_clock->Now() : TimeSpan();
}

TimeSpan Time::SinceSceneLoad() {
    const detail::Runtime& runtime = detail::Runtime::Get();
    return runtime.m_scaled - runtime.m_sceneLoadedAt;
}

int64_t Time::Frame() {
    return detail::Runtime::Get().m_frame;
}

float Time::Scale() {
    // Gives the scale last set, at once, although the current frame still runs with the one
    // before.
    return detail::Runtime::Get().m_nextScale;
}

void Time::SetScale(float scale) {
    // A negative scale becomes 0, so scaled time can stop but not run backwards.
    detail::Runtime::Get().m_nextScale = std::max(scale, 0.0f);
}

// --- Timers.h

Subscription AfterFrames(const Owner& owner, int frames, std::function<void()> work) {
    detail::Runtime& runtime = detail::Runtime::Get();
    // Once the Timers phase has begun, this frame's tick is past. In frame 10, a call with 0
    // frames from OnUpdate is due at 10 and runs in the same frame; from OnLateUpdate or between
    // frames it is due at 11.
    const bool isPast = !runtime.m_isInFrame || runtime.m_phase >= Phase::Timers;
    const int64_t due = runtime.m_frame + std::max(frames, isPast ? 1 : 0);
    return runtime.AddTimer(
        new detail::TimerEntry(owner, detail::TimerEntry::Kind::Frames, due, 0, std::move(work)));
}

Subscription AfterFixedSteps(const Owner& owner, int steps, std::function<void()> work) {
    detail::Runtime& runtime = detail::Runtime::Get();
    // m_fixedSteps already counts the step under way, so one step from within step 7 means step 8.
    // Zero and less are raised to 1.
    return runtime.AddTimer(new detail::TimerEntry(owner, detail::TimerEntry::Kind::FixedSteps,
                                                   runtime.m_fixedSteps + std::max(steps, 1), 0,
                                                   std::move(work)));
}

namespace {
Subscription AddTimed(const Owner& owner, float seconds, bool repeats, std::function<void()> work,
                      TimerClock clock) {
    detail::Runtime& runtime = detail::Runtime::Get();
    const bool isScaled = clock == TimerClock::Scaled;
    // Negative seconds count as 0, which is due at the next tick.
    const int64_t wait = std::max<int64_t>(TimeSpan::FromSeconds(seconds).Us(), 0);
    const int64_t now = (isScaled ? runtime.m_scaled : runtime.m_unscaled).Us();
    // A repeating timer gets an interval of at least 1 microsecond, because Tick takes 0 as the
    // sign of a timer that runs once. `Every` with 0 seconds thus runs once in each frame in which
    // its clock moves.
    return runtime.AddTimer(new detail::TimerEntry(
        owner, isScaled ? detail::TimerEntry::Kind::Scaled : detail::TimerEntry::Kind::Unscaled, now + wait,
        repeats ? std::max<int64_t>(wait, 1) : 0, std::move(work)));
}
}  // namespace

Subscription After(const Owner& owner, float seconds, std::function<void()> work, TimerClock clock) {
    return AddTimed(owner, seconds, false, std::move(work), clock);
}

Subscription Every(const Owner& owner, float seconds, std::function<void()> work, TimerClock clock) {
    return AddTimed(owner, seconds, true, std::move(work), clock);
}

void Post(const Owner& owner, std::function<void()> work) {
    detail::Runtime::Get().Post(owner, std::move(work));
}

}  // namespace platform
