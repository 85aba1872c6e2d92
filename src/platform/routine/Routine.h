#pragma once

#include <coroutine>
#include <exception>
#include <functional>
#include <optional>
#include <type_traits>
#include <utility>

#include "platform/object/Component.h"
#include "platform/rx/Observable.h"
#include "platform/time/Time.h"

// Routines: functions that wait for frames.
//
//     Routine Intro::Play(int wave) {          // arguments by value, never a capturing lambda
//         co_await Seconds(0.5f);
//         co_await ShowBanner(wave);           // another routine
//     }
//     Start(Play(3));                          // in a component
namespace platform {

class RoutineRun;

namespace detail {
enum class WaitKind : uint8_t { Ready, Frame, EndOfFrame, Scaled, Unscaled, Condition };

struct RoutineAwaiter;
struct RoutinePromise;
using RoutineFrame = std::coroutine_handle<RoutinePromise>;
}  // namespace detail

// One started coroutine with everything it awaits inside. Ends with its component, with
// Stop, and when its object is deactivated; ending destroys its locals, so what must be
// undone belongs into a guard object.
class Routine {
public:
    using promise_type = detail::RoutinePromise;

    Routine() = default;
    explicit Routine(detail::RoutineFrame frame) : m_frame(frame) {}
    Routine(Routine&& other) noexcept : m_frame(std::exchange(other.m_frame, {})) {}
    Routine& operator=(Routine&& other) noexcept {
        std::swap(m_frame, other.m_frame);
        return *this;
    }
    ~Routine();

private:
    friend class RoutineRun;
    friend struct detail::RoutineAwaiter;
    detail::RoutineFrame m_frame;
};

class RoutineHandle {
public:
    RoutineHandle() = default;
    explicit RoutineHandle(CountedPtr<RoutineRun> run);
    RoutineHandle(const RoutineHandle&);
    RoutineHandle& operator=(const RoutineHandle&);
    ~RoutineHandle();

    void Stop() const;
    bool IsDone() const;  // ended or stopped; also when it never started

private:
    CountedPtr<RoutineRun> m_run;
};

// What a routine can wait for.
struct NextFrame {};   // the next frame's phase for routines
struct EndOfFrame {};  // after rendering; the next frame's when already there
struct Seconds {
    float m_seconds;
};  // first later frame in which that much scaled time has passed
struct UnscaledSeconds {
    float m_seconds;
};
// Looked at once a frame; true already costs none. A condition that captures more than plain values goes into a
// variable first: the compiler destroys the captures of a lambda inside a co_await twice.
struct Until {
    std::function<bool()> m_condition;
};

namespace detail {

// State of the whole run, shared by the frames of nested routines.
struct RoutineWait {
    WaitKind m_kind = WaitKind::Ready;
    int64_t m_frame = 0;  // not before this frame
    TimeSpan m_until;
    std::function<bool()> m_condition;
};

struct WaitAwaiter {
    RoutineWait m_wait;
    bool await_ready() const { return m_wait.m_kind == WaitKind::Ready; }
    void await_suspend(RoutineFrame frame);
    void await_resume() const {}
};

struct RoutineAwaiter {
    Routine m_inner;
    bool await_ready() const;
    void await_suspend(RoutineFrame outer);
    void await_resume() const;  // throws what the inner one threw
};

WaitAwaiter MakeWait(NextFrame);
WaitAwaiter MakeWait(EndOfFrame);
WaitAwaiter MakeWait(Seconds wait);
WaitAwaiter MakeWait(UnscaledSeconds wait);
WaitAwaiter MakeWait(const Until& wait);
WaitAwaiter MakeWait(const RoutineHandle& handle);

template <class T>
concept HasIsDone = requires(const T& t) {
    { t.IsDone() } -> std::convertible_to<bool>;
};

// The last value before completion; an error is thrown.
template <class T>
struct ObservableAwaiter {
    struct Result {
        std::optional<T> m_value;
        std::exception_ptr m_error;
        bool m_isDone = false;
    };
    std::shared_ptr<Result> m_result = std::make_shared<Result>();
    Subscription m_subscription;
    WaitAwaiter m_wait;

    explicit ObservableAwaiter(const Observable<T>& source) {
        const std::shared_ptr<Result> result = m_result;
        m_subscription = source.Subscribe([result](const T& value) { result->m_value = value; },
                                          [result](const std::exception_ptr& error) {
                                              result->m_error = error;
                                              result->m_isDone = true;
                                          },
                                          [result] { result->m_isDone = true; });
    }
    ObservableAwaiter(const ObservableAwaiter&) = delete;
    ~ObservableAwaiter() { m_subscription.End(); }
    bool await_ready() const { return m_result->m_isDone; }
    void await_suspend(RoutineFrame frame) {
        m_wait = MakeWait(Until{[result = m_result] { return result->m_isDone; }});
        m_wait.await_suspend(frame);
    }
    T await_resume() {
        if (m_result->m_error) std::rethrow_exception(m_result->m_error);
        if (!m_result->m_value) throw std::runtime_error("The awaited stream ended without a value.");
        return std::move(*m_result->m_value);
    }
};

struct RoutinePromise {
    Routine get_return_object() { return Routine(RoutineFrame::from_promise(*this)); }
    std::suspend_always initial_suspend() const noexcept { return {}; }
    struct FinalAwaiter {
        bool await_ready() const noexcept { return false; }
        void await_suspend(RoutineFrame frame) const noexcept;
        void await_resume() const noexcept {}
    };
    FinalAwaiter final_suspend() const noexcept { return {}; }
    void return_void() const {}
    void unhandled_exception() { m_error = std::current_exception(); }

    RoutineAwaiter await_transform(Routine inner) { return RoutineAwaiter{std::move(inner)}; }
    WaitAwaiter await_transform(NextFrame wait) { return MakeWait(wait); }
    WaitAwaiter await_transform(EndOfFrame wait) { return MakeWait(wait); }
    WaitAwaiter await_transform(Seconds wait) { return MakeWait(wait); }
    WaitAwaiter await_transform(UnscaledSeconds wait) { return MakeWait(wait); }
    WaitAwaiter await_transform(const Until& wait) { return MakeWait(wait); }
    WaitAwaiter await_transform(const RoutineHandle& handle) { return MakeWait(handle); }
    // Loads and other operations with IsDone(): copied, then looked at once a frame.
    template <HasIsDone T>
    WaitAwaiter await_transform(const T& operation) {
        return MakeWait(Until{[operation] { return operation.IsDone(); }});
    }
    template <class T>
    ObservableAwaiter<T> await_transform(const Observable<T>& source) {
        return ObservableAwaiter<T>(source);
    }
    template <class T>
    ObservableAwaiter<T> await_transform(const OneShot<T>& source) {
        return ObservableAwaiter<T>(source);
    }

    RoutineRun* m_run = nullptr;
    RoutineFrame m_outer;
    std::exception_ptr m_error;
};

}  // namespace detail
}  // namespace platform
