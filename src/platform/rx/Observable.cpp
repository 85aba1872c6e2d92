/*
 * Runs a stream from its source to one subscriber. Open makes the subscriber's end and hands it to
 * the start function, and the source then pushes values in by pointer, good for that call only.
 * Whichever of Error, Complete, End or Drop comes first ends the held sources and frees the
 * callbacks once none is running. Filtered and Limited put a second end between source and
 * subscriber; SubjectCore feeds its ends through a signal.
 */
#include "platform/rx/Observable.h"

#include "platform/log/Log.h"
#include "platform/rx/Timers.h"

namespace platform::detail {

// --- One subscriber

Subscription StreamEnd::Open(const std::shared_ptr<const Start>& start, NextFunction next,
                             ErrorFunction error, std::function<void()> completed) {
    const CountedPtr<StreamEnd> end(new StreamEnd(std::move(next), std::move(error), std::move(completed)));
    if (!start) {
        end->Complete();
        return Subscription(end);
    }
    const std::shared_ptr<const Start> kept = start;  // the stream may go inside the call
    // A start may deliver values, or even the end, before Open returns; what it throws becomes the
    // stream's error.
    try {
        (*kept)(end);
    } catch (...) {
        end->Error(std::current_exception());
    }
    return Subscription(end);
}

// m_running keeps Release from destroying a callback that is still on the stack. When next calls
// End, Finish frees nothing at count 1; back at 0, Next frees the functions itself.
template <class F>
void StreamEnd::Guarded(F&& f) {
    ++m_running;
    try {
        f();
    } catch (...) {
        LogCallbackException("observable");
    }
    --m_running;
}

void StreamEnd::Next(const void* value) {
    if (m_isEnded || !m_next) return;
    const CountedPtr<StreamEnd> self(this);
    Guarded([&] { m_next(value); });
    if (m_isEnded) Release();
}

void StreamEnd::Error(const std::exception_ptr& error) {
    if (m_isEnded) return;
    const CountedPtr<StreamEnd> self(this);
    m_isEnded = true;
    if (m_error) {
        Guarded([&] { m_error(error); });
    } else {
        try {
            std::rethrow_exception(error);
        } catch (...) {
            Log::Caught("observable without error handler");
        }
    }
    Finish();
}

void StreamEnd::Complete() {
    if (m_isEnded) return;
    const CountedPtr<StreamEnd> self(this);
    m_isEnded = true;
    if (m_completed) Guarded([&] { m_completed(); });
    Finish();
}

void StreamEnd::End() {
    if (m_isEnded) return;
    const CountedPtr<StreamEnd> self(this);
    m_isEnded = true;
    // Only End runs the abort; the other ways to end discard it in Finish.
    if (const std::function<void()> abort = std::exchange(m_abort, nullptr)) abort();
    Finish();
}

void StreamEnd::Drop() {
    if (m_isEnded) return;
    const CountedPtr<StreamEnd> self(this);
    m_isEnded = true;
    Finish();
}

void StreamEnd::OnAbort(std::function<void()> abort) {
    if (!m_isEnded) m_abort = std::move(abort);
}

// A source that finished the stream while being opened arrives here late and is ended at once.
void StreamEnd::Holds(Subscription source) {
    if (m_isEnded) {
        source.End();
    } else {
        m_sources.Add(std::move(source));
    }
}

void StreamEnd::Finish() {
    m_abort = nullptr;
    m_sources.Dispose();
    Release();
}

// Frees what the callbacks hold, unless one of them is still running.
void StreamEnd::Release() {
    if (m_running > 0) return;
    m_next = nullptr;
    m_error = nullptr;
    m_completed = nullptr;
}

// --- Streams made of others

StreamEnd::Start StreamEnd::Filtered(std::shared_ptr<const Start> source,
                                     std::function<bool(const void*)> isWanted) {
    return [source = std::move(source), isWanted = std::move(isWanted)](const CountedPtr<StreamEnd>& out) {
        out->Holds(Open(
            source,
            [out, isWanted](const void* value) {
                if (isWanted(value)) out->Next(value);
            },
            [out](const std::exception_ptr& error) { out->Error(error); }, [out] { out->Complete(); }));
    };
}

// Each value replaces the timer, and the first wait counts too. With 5 seconds, values at 3 and 7
// move the deadline from 5 to 8 to 12.
StreamEnd::Start StreamEnd::Limited(std::shared_ptr<const Start> source, float seconds) {
    return [source = std::move(source), seconds](const CountedPtr<StreamEnd>& out) {
        const auto timer = std::make_shared<Subscription>();
        const auto arm = [out, timer, seconds] {
            timer->End();
            *timer = After(Owner::Program(), seconds,
                           [out] { out->Error(std::make_exception_ptr(TimeoutError())); });
            out->Holds(*timer);
        };
        arm();
        out->Holds(Open(
            source,
            [out, arm](const void* value) {
                out->Next(value);
                if (!out->IsEnded()) arm();
            },
            [out](const std::exception_ptr& error) { out->Error(error); }, [out] { out->Complete(); }));
    };
}

// --- Fed by hand

void SubjectCore::Next(const void* value) {
    if (!m_hasEnded) m_news.Raise({value, nullptr});
}

void SubjectCore::Finish(const std::exception_ptr& error) {
    if (m_hasEnded) return;
    // Set before the raise: who subscribes from a handler gets the end from Values, not a place in
    // a list about to be cleared.
    m_hasEnded = true;
    m_error = error;
    m_news.Raise({nullptr, error});
    m_news.Clear();
}

StreamEnd::Start SubjectCore::Values(std::shared_ptr<SubjectCore> core) {
    return [core = std::move(core)](const CountedPtr<StreamEnd>& out) {
        if (core->m_hasEnded) return Tell(*out, {nullptr, core->m_error});
        // Goes with the listener, so that a subject that dies silently frees the whole chain.
        const std::shared_ptr<void> lifeline(nullptr, [out](void*) { out->Drop(); });
        // The deleter runs even for a null pointer, once the listener's copy, the last, goes. The
        // listener doesn't hold the core, so it can't keep the subject alive.
        out->Holds(core->m_news.Subscribe([out, lifeline](const News& news) { Tell(*out, news); }));
    };
}

// m_value is the address of the value, so a T that is itself a null pointer still counts as one.
void SubjectCore::Tell(StreamEnd& out, const News& news) {
    if (news.m_value) {
        out.Next(news.m_value);
    } else if (news.m_error) {
        out.Error(news.m_error);
    } else {
        out.Complete();
    }
}

}  // namespace platform::detail
