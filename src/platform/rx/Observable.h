#pragma once

#include <exception>
#include <functional>
#include <memory>
#include <stdexcept>
#include <utility>

#include "platform/object/Ref.h"
#include "platform/rx/Signal.h"

namespace platform {

// What a subscriber that set a limit gets when it is over.
struct TimeoutError : std::runtime_error {
    TimeoutError() : std::runtime_error("The operation has timed out.") {}
};

namespace detail {
void LogUnhandledError(const std::exception_ptr& error);
Subscription StartTimeout(float seconds, std::function<void()> onTimeout);
}  // namespace detail

// One subscriber's end of a stream. After an error, completion or End nothing more arrives.
template <class T>
class Emitter : public Subscription::Node {
public:
    Emitter(std::function<void(const T&)> next, std::function<void(std::exception_ptr)> error,
            std::function<void()> completed)
        : m_next(std::move(next)), m_error(std::move(error)), m_completed(std::move(completed)) {}

    void Next(const T& value) {
        if (m_isEnded || !m_next) return;
        const CountedPtr<Emitter> self(this);
        Guarded([&] { m_next(value); });
        if (m_isEnded) Release();
    }
    // An error that nobody handles is logged.
    void Error(const std::exception_ptr& error) {
        if (m_isEnded) return;
        const CountedPtr<Emitter> self(this);
        m_isEnded = true;
        if (m_error) {
            Guarded([&] { m_error(error); });
        } else {
            detail::LogUnhandledError(error);
        }
        Finish();
    }
    void Complete() {
        if (m_isEnded) return;
        const CountedPtr<Emitter> self(this);
        m_isEnded = true;
        if (m_completed) Guarded([&] { m_completed(); });
        Finish();
    }
    void End() override {
        if (m_isEnded) return;
        const CountedPtr<Emitter> self(this);
        m_isEnded = true;
        if (const std::function<void()> abort = std::exchange(m_abort, nullptr)) abort();
        Finish();
    }
    bool IsEnded() const override { return m_isEnded; }
    // The source went away without a word: nothing more arrives, nobody is told.
    void Drop() {
        if (m_isEnded) return;
        const CountedPtr<Emitter> self(this);
        m_isEnded = true;
        Finish();
    }

    // Runs when the subscriber leaves before the end.
    void OnAbort(std::function<void()> abort) {
        if (!m_isEnded) m_abort = std::move(abort);
    }
    // Ends with this one, however it ends.
    void Holds(Subscription source) {
        if (m_isEnded) {
            source.End();
        } else {
            m_sources.Add(std::move(source));
        }
    }

private:
    template <class F>
    void Guarded(F&& f) {
        ++m_running;
        try {
            f();
        } catch (...) {
            detail::LogCallbackException("observable");
        }
        --m_running;
    }
    void Finish() {
        m_abort = nullptr;
        m_sources.Dispose();
        Release();
    }
    // Frees what the callbacks hold, unless one of them is still running.
    void Release() {
        if (m_running > 0) return;
        m_next = nullptr;
        m_error = nullptr;
        m_completed = nullptr;
    }

    std::function<void(const T&)> m_next;
    std::function<void(std::exception_ptr)> m_error;
    std::function<void()> m_completed;
    std::function<void()> m_abort;
    Disposer m_sources;
    int m_running = 0;
    bool m_isEnded = false;
};

// A stream of values that ends with completion or an error. Each subscriber starts it anew.
template <class T>
class Observable {
public:
    using ValueType = T;
    using Start = std::function<void(const CountedPtr<Emitter<T>>&)>;

    Observable() = default;
    explicit Observable(Start start) : m_start(std::make_shared<Start>(std::move(start))) {}

    Subscription Subscribe(std::function<void(const T&)> next,
                           std::function<void(std::exception_ptr)> error = nullptr,
                           std::function<void()> completed = nullptr) const {
        const CountedPtr<Emitter<T>> emitter(
            new Emitter<T>(std::move(next), std::move(error), std::move(completed)));
        if (!m_start) {
            emitter->Complete();
            return Subscription(emitter);
        }
        const std::shared_ptr<Start> start = m_start;
        try {
            (*start)(emitter);
        } catch (...) {
            emitter->Error(std::current_exception());
        }
        return Subscription(emitter);
    }

    Observable Where(std::function<bool(const T&)> isWanted) const {
        return Observable([source = *this, isWanted](const CountedPtr<Emitter<T>>& out) {
            out->Holds(source.Subscribe(
                [out, isWanted](const T& value) {
                    if (isWanted(value)) out->Next(value);
                },
                [out](const std::exception_ptr& error) { out->Error(error); }, [out] { out->Complete(); }));
        });
    }

    // A TimeoutError when the next value lets wait for more than `seconds` of unscaled time.
    Observable Timeout(float seconds) const {
        return Observable([source = *this, seconds](const CountedPtr<Emitter<T>>& out) {
            const auto timer = std::make_shared<Subscription>();
            const auto arm = [out, timer, seconds] {
                timer->End();
                *timer = detail::StartTimeout(seconds,
                                              [out] { out->Error(std::make_exception_ptr(TimeoutError())); });
                out->Holds(*timer);
            };
            arm();
            out->Holds(source.Subscribe(
                [out, arm](const T& value) {
                    out->Next(value);
                    if (!out->IsEnded()) arm();
                },
                [out](const std::exception_ptr& error) { out->Error(error); }, [out] { out->Complete(); }));
        });
    }

private:
    std::shared_ptr<Start> m_start;
};

// One value or one error, then completion. Started anew for each subscriber; ended
// before its answer, it runs what was given to OnAbort.
template <class T>
class OneShot : public Observable<T> {
public:
    class Answer {
    public:
        explicit Answer(CountedPtr<Emitter<T>> emitter) : m_emitter(std::move(emitter)) {}
        void Succeed(const T& value) const {
            m_emitter->Next(value);
            m_emitter->Complete();
        }
        void Fail(const std::exception_ptr& error) const { m_emitter->Error(error); }
        template <class E>
        requires std::derived_from<E, std::exception>
        void Fail(const E& error) const { m_emitter->Error(std::make_exception_ptr(error)); }
        void OnAbort(std::function<void()> abort) const { m_emitter->OnAbort(std::move(abort)); }
        // Ends with the answer or with the subscriber.
        void Holds(Subscription source) const { m_emitter->Holds(std::move(source)); }
        bool IsWanted() const { return !m_emitter->IsEnded(); }

    private:
        CountedPtr<Emitter<T>> m_emitter;
    };

    OneShot() = default;
    explicit OneShot(std::function<void(Answer)> start)
        : Observable<T>([start = std::move(start)](const CountedPtr<Emitter<T>>& emitter) {
              start(Answer(emitter));
          }) {}
};

// A stream fed by hand. Whoever subscribes after its end gets that end at once.
template <class T>
class Subject {
public:
    Subject() : m_state(std::make_shared<State>()) {}
    Subject(const Subject&) = delete;
    Subject& operator=(const Subject&) = delete;

    void Next(const T& value) const {
        if (!m_state->m_hasEnded) m_state->m_news.Raise({&value, nullptr});
    }
    void Error(const std::exception_ptr& error) const { Finish(error); }
    void Complete() const { Finish(nullptr); }
    bool HasListeners() const { return m_state->m_news.HasListeners(); }

    Observable<T> Values() const {
        return Observable<T>([state = m_state](const CountedPtr<Emitter<T>>& out) {
            if (state->m_hasEnded) {
                Tell(*out, {nullptr, state->m_error});
                return;
            }
            // Goes with the listener, so that a subject that dies silently frees the whole chain.
            const std::shared_ptr<void> lifeline(nullptr, [out](void*) { out->Drop(); });
            out->Holds(state->m_news.Subscribe([out, lifeline](const News& news) { Tell(*out, news); }));
        });
    }
    Subscription Subscribe(std::function<void(const T&)> next,
                           std::function<void(std::exception_ptr)> error = nullptr,
                           std::function<void()> completed = nullptr) const {
        return Values().Subscribe(std::move(next), std::move(error), std::move(completed));
    }

private:
    struct News {
        const T* m_value;  // null at the end
        std::exception_ptr m_error;
    };
    struct State {
        Signal<const News&> m_news;
        std::exception_ptr m_error;
        bool m_hasEnded = false;
    };
    static void Tell(Emitter<T>& out, const News& news) {
        if (news.m_value) {
            out.Next(*news.m_value);
        } else if (news.m_error) {
            out.Error(news.m_error);
        } else {
            out.Complete();
        }
    }
    void Finish(const std::exception_ptr& error) const {
        const std::shared_ptr<State> state = m_state;
        if (state->m_hasEnded) return;
        state->m_hasEnded = true;
        state->m_error = error;
        state->m_news.Raise({nullptr, error});
        state->m_news.Clear();
    }

    std::shared_ptr<State> m_state;
};

}  // namespace platform
