/*
 * Carries out the waiting of coroutines. An awaiter leaves a RoutineWait in the run they share,
 * IsDue holds it against the runtime's frame and clocks, and Step clears it and resumes the
 * innermost coroutine. Errors climb from inner to outer routines through await_resume; Finish logs
 * one that leaves the outermost.
 */
#include "platform/routine/Routine.h"

#include "platform/log/Log.h"
#include "platform/object/Runtime.h"

// A run steps its innermost coroutine until that one waits for a frame. When one ends, or
// awaits another, it only says who goes on (m_current) and the loop in Step resumes that
// one: the stack stays flat however many routines end at once.
namespace platform {

// A nested routine lives in the awaiter inside its outer frame, so destroying the outer one
// destroys it as well.
Routine::~Routine() {
    if (m_frame) m_frame.destroy();
}

RoutineRun::RoutineRun(Component* owner, Routine routine) : m_owner(owner), m_routine(std::move(routine)) {
    m_current = m_routine.m_frame;
    if (m_current) m_current.promise().m_run = this;
}

bool RoutineRun::IsDue() {
    detail::Runtime& runtime = detail::Runtime::Get();
    if (runtime.m_frame < m_wait.m_frame) return false;
    switch (m_wait.m_kind) {
        case detail::WaitKind::Scaled:
            return runtime.m_scaled >= m_wait.m_until;
        case detail::WaitKind::Unscaled:
            return runtime.m_unscaled >= m_wait.m_until;
        case detail::WaitKind::Condition: {
            // What it captures and looks at stays until it has answered.
            bool isDue = false;
            // A Stop from inside the condition now only marks the run; finishing at once would
            // destroy the function being called.
            m_isRunning = true;
            runtime.CallHook(m_owner, "routine", [&] { isDue = m_wait.m_condition(); });
            m_isRunning = false;
            if (m_isStopped) Finish();
            return isDue && !m_isDone;
        }
        default:
            return true;
    }
}

void RoutineRun::Step() {
    // The routine may drop the last handle to its own run.
    const CountedPtr<RoutineRun> self(this);
    m_isRunning = true;
    // The loop goes on only while the wait is Ready, so the old one must go first.
    m_wait = {};
    while (m_current && m_wait.m_kind == detail::WaitKind::Ready)
        m_current.resume();
    m_isRunning = false;
    if (m_isStopped || !m_current) Finish();
}

void RoutineRun::Stop() {
    if (m_isDone) return;
    m_isStopped = true;
    if (!m_isRunning) Finish();
}

void RoutineRun::Finish() {
    if (m_isDone) return;
    // Set before anything is destroyed, so that a Stop from a local's destructor returns at once.
    m_isDone = true;
    if (!m_current && m_routine.m_frame && m_routine.m_frame.promise().m_error) {
        try {
            std::rethrow_exception(m_routine.m_frame.promise().m_error);
        } catch (...) {
            Log::Caught("routine", m_owner->Object());
        }
    }
    m_current = {};
    m_wait = {};
    // Destroys the locals of all frames, innermost first.
    const Routine ending = std::move(m_routine);
}

RoutineHandle::RoutineHandle(CountedPtr<RoutineRun> run) : m_run(std::move(run)) {}
RoutineHandle::RoutineHandle(const RoutineHandle&) = default;
RoutineHandle& RoutineHandle::operator=(const RoutineHandle&) = default;
RoutineHandle::~RoutineHandle() = default;

void RoutineHandle::Stop() const {
    if (m_run) m_run->Stop();
}

bool RoutineHandle::IsDone() const {
    return !m_run || m_run->IsDone();
}

namespace detail {

void WaitAwaiter::await_suspend(RoutineFrame frame) {
    frame.promise().m_run->m_wait = std::move(m_wait);
}

bool RoutineAwaiter::await_ready() const {
    return !m_inner.m_frame;
}

// Returns to the loop in Step, which finds the wait still Ready and resumes the inner routine.
void RoutineAwaiter::await_suspend(RoutineFrame outer) {
    RoutinePromise& inner = m_inner.m_frame.promise();
    inner.m_outer = outer;
    inner.m_run = outer.promise().m_run;
    inner.m_run->m_current = m_inner.m_frame;
}

void RoutineAwaiter::await_resume() const {
    if (m_inner.m_frame && m_inner.m_frame.promise().m_error) {
        std::rethrow_exception(m_inner.m_frame.promise().m_error);
    }
}

// The outermost has no outer frame, so m_current becomes empty and Step finishes the run.
void RoutinePromise::FinalAwaiter::await_suspend(RoutineFrame frame) const noexcept {
    frame.promise().m_run->m_current = frame.promise().m_outer;
}

WaitAwaiter MakeWait(NextFrame) {
    return {{WaitKind::Frame, Runtime::Get().m_frame + 1, {}, nullptr}};
}

// In frame 7 this waits for 7 before that phase, and for 8 from then on or between frames.
WaitAwaiter MakeWait(EndOfFrame) {
    const Runtime& runtime = Runtime::Get();
    const bool isPast = !runtime.m_isInFrame || runtime.m_phase >= Phase::EndOfFrame;
    return {{WaitKind::EndOfFrame, runtime.m_frame + (isPast ? 1 : 0), {}, nullptr}};
}

// Even zero seconds wait for the next frame.
WaitAwaiter MakeWait(Seconds wait) {
    const Runtime& runtime = Runtime::Get();
    return {{WaitKind::Scaled, runtime.m_frame + 1, runtime.m_scaled + TimeSpan::FromSeconds(wait.m_seconds),
             nullptr}};
}

WaitAwaiter MakeWait(UnscaledSeconds wait) {
    const Runtime& runtime = Runtime::Get();
    return {{WaitKind::Unscaled, runtime.m_frame + 1,
             runtime.m_unscaled + TimeSpan::FromSeconds(wait.m_seconds), nullptr}};
}

WaitAwaiter MakeWait(const Until& wait) {
    // An empty wait is Ready, so the coroutine doesn't suspend.
    if (wait.m_condition()) return {};
    return {{WaitKind::Condition, Runtime::Get().m_frame + 1, {}, wait.m_condition}};
}

WaitAwaiter MakeWait(const RoutineHandle& handle) {
    return MakeWait(Until{[handle] { return handle.IsDone(); }});
}

}  // namespace detail
}  // namespace platform
