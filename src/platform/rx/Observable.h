#pragma once

#include <concepts>
#include <exception>
#include <functional>
#include <memory>
#include <stdexcept>
#include <type_traits>
#include <utility>

#include "platform/object/Ref.h"
#include "platform/rx/Signal.h"

namespace platform {

// What a subscriber that set a limit gets when it is over.
struct TimeoutError : std::runtime_error {
    TimeoutError() : std::runtime_error("The operation has timed out.") {}
};

namespace detail {

// One subscriber's end of a stream, with values of any kind. After an error, completion or End nothing more
// arrives. The types around it are thin: the game has hundreds of kinds of values.
class StreamEnd final : public Subscription::Node {
public:
    using NextFunction = std::function<void(const void* value)>;
    using ErrorFunction = std::function<void(std::exception_ptr)>;
    using Start = std::function<void(const CountedPtr<StreamEnd>&)>;

    // Starts a stream for a new subscriber. Without a start it is an empty one, which completes.
    static Subscription Open(const std::shared_ptr<const Start>& start, NextFunction next,
                             ErrorFunction error, std::function<void()> completed);
    static Start Filtered(std::shared_ptr<const Start> source, std::function<bool(const void*)> isWanted);
    static Start Limited(std::shared_ptr<const Start> source, float seconds);

    void Next(const void* value);
    // An error that nobody handles is logged.
    void Error(const std::exception_ptr& error);
    void Complete();
    void End() override;
    bool IsEnded() const override { return m_isEnded; }
    // The source went away without a word: nothing more arrives, nobody is told.
    void Drop();

    void OnAbort(std::function<void()> abort);
    void Holds(Subscription source);

private:
    StreamEnd(NextFunction next, ErrorFunction error, std::function<void()> completed)
        : m_next(std::move(next)), m_error(std::move(error)), m_completed(std::move(completed)) {}

    template <class F>
    void Guarded(F&& f);
    void Finish();
    void Release();

    NextFunction m_next;
    ErrorFunction m_error;
    std::function<void()> m_completed;
    std::function<void()> m_abort;
    Disposer m_sources;
    int m_running = 0;
    bool m_isEnded = false;
};

template <class F>
bool IsMissing(const F&) {
    return false;
}
template <class Signature>
bool IsMissing(const std::function<Signature>& function) {
    return !function;
}

// A subscriber's function for values of one kind, in the form that serves all kinds.
template <class T, class F>
StreamEnd::NextFunction Untyped(F next) {
    if constexpr (std::is_null_pointer_v<F>) {
        return nullptr;
    } else {
        if (IsMissing(next)) return nullptr;
        return [next = std::move(next)](const void* value) mutable { next(*static_cast<const T*>(value)); };
    }
}

// A stream fed by hand, with values of any kind.
class SubjectCore {
public:
    void Next(const void* value);
    void Finish(const std::exception_ptr& error);  // null for completion
    bool HasListeners() const { return m_news.HasListeners(); }
    static StreamEnd::Start Values(std::shared_ptr<SubjectCore> core);

private:
    struct News {
        const void* m_value;  // null at the end
        std::exception_ptr m_error;
    };
    static void Tell(StreamEnd& out, const News& news);

    Signal<const News&> m_news;
    std::exception_ptr m_error;
    bool m_hasEnded = false;
};

}  // namespace detail

// What a stream's source sends to one subscriber.
template <class T>
class Emitter {
public:
    explicit Emitter(CountedPtr<detail::StreamEnd> end) : m_end(std::move(end)) {}

    void Next(const T& value) const { m_end->Next(&value); }
    // An error that nobody handles is logged.
    void Error(const std::exception_ptr& error) const { m_end->Error(error); }
    void Complete() const { m_end->Complete(); }
    bool IsEnded() const { return m_end->IsEnded(); }

    // Runs when the subscriber leaves before the end.
    void OnAbort(std::function<void()> abort) const { m_end->OnAbort(std::move(abort)); }
    // Ends with this one, however it ends.
    void Holds(Subscription source) const { m_end->Holds(std::move(source)); }

private:
    CountedPtr<detail::StreamEnd> m_end;
};

// A stream of values that ends with completion or an error. Each subscriber starts it anew.
template <class T>
class Observable {
public:
    using ValueType = T;

    Observable() = default;
    template <std::invocable<const Emitter<T>&> F>
    explicit Observable(F start)
        : Observable([start = std::move(start)](const CountedPtr<detail::StreamEnd>& end) {
              start(Emitter<T>(end));
          }) {}
    explicit Observable(detail::StreamEnd::Start start)
        : m_start(std::make_shared<const detail::StreamEnd::Start>(std::move(start))) {}

    // `next` takes a T, or is null.
    template <class F>
    [[nodiscard]] Subscription Subscribe(F next, std::function<void(std::exception_ptr)> error = nullptr,
                                         std::function<void()> completed = nullptr) const {
        return detail::StreamEnd::Open(m_start, detail::Untyped<T>(std::move(next)), std::move(error),
                                       std::move(completed));
    }

    Observable Where(std::function<bool(const T&)> isWanted) const {
        return Observable(
            detail::StreamEnd::Filtered(m_start, [isWanted = std::move(isWanted)](const void* value) {
                return isWanted(*static_cast<const T*>(value));
            }));
    }

    // A TimeoutError when the next value lets wait for more than `seconds` of unscaled time.
    Observable Timeout(float seconds) const {
        return Observable(detail::StreamEnd::Limited(m_start, seconds));
    }

private:
    std::shared_ptr<const detail::StreamEnd::Start> m_start;
};

// One value or one error, then completion. Started anew for each subscriber; ended
// before its answer, it runs what was given to OnAbort.
template <class T>
class OneShot : public Observable<T> {
public:
    class Answer {
    public:
        explicit Answer(CountedPtr<detail::StreamEnd> end) : m_end(std::move(end)) {}
        void Succeed(const T& value) const {
            m_end->Next(&value);
            m_end->Complete();
        }
        void Fail(const std::exception_ptr& error) const { m_end->Error(error); }
        template <class E>
            requires std::derived_from<E, std::exception>
        void Fail(const E& error) const {
            m_end->Error(std::make_exception_ptr(error));
        }
        void OnAbort(std::function<void()> abort) const { m_end->OnAbort(std::move(abort)); }
        // Ends with the answer or with the subscriber.
        void Holds(Subscription source) const { m_end->Holds(std::move(source)); }
        bool IsWanted() const { return !m_end->IsEnded(); }

    private:
        CountedPtr<detail::StreamEnd> m_end;
    };

    OneShot() = default;
    template <std::invocable<const Answer&> F>
    explicit OneShot(F start)
        : OneShot(
              [start = std::move(start)](const CountedPtr<detail::StreamEnd>& end) { start(Answer(end)); }) {}
    explicit OneShot(detail::StreamEnd::Start start) : Observable<T>(std::move(start)) {}
};

// A stream fed by hand. Whoever subscribes after its end gets that end at once.
template <class T>
class Subject {
public:
    Subject() : m_core(std::make_shared<detail::SubjectCore>()) {}
    Subject(const Subject&) = delete;
    Subject& operator=(const Subject&) = delete;

    void Next(const T& value) const { m_core->Next(&value); }
    void Error(const std::exception_ptr& error) const { std::shared_ptr(m_core)->Finish(error); }
    void Complete() const { std::shared_ptr(m_core)->Finish(nullptr); }
    bool HasListeners() const { return m_core->HasListeners(); }

    Observable<T> Values() const { return Observable<T>(detail::SubjectCore::Values(m_core)); }
    template <class F>
    [[nodiscard]] Subscription Subscribe(F next, std::function<void(std::exception_ptr)> error = nullptr,
                                         std::function<void()> completed = nullptr) const {
        return Values().Subscribe(std::move(next), std::move(error), std::move(completed));
    }

private:
    std::shared_ptr<detail::SubjectCore> m_core;
};

}  // namespace platform
