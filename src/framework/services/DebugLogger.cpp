/*
 * Carries log entries from the loggers through one publisher to the program's log. Push and
 * Exception build an entry and Raw publishes it: on the main thread it is raised to the
 * subscribers, elsewhere it is written directly. ConnectConsole is the subscriber that writes, so
 * its filter applies to main-thread entries only.
 */
#include "framework/services/DebugLogger.h"

#include <unistd.h>

namespace VelmorGames {
namespace {

bool IsMainThread() {
    // On Linux the main thread's id equals the process id; thread_local asks once per thread.
    thread_local const bool isMain = gettid() == getpid();
    return isMain;
}

void WriteToLog(const LoggerEntry& entry) {
    switch (entry.Type) {
        case LogType::Error:
            return platform::Log::Error(entry.Message, entry.Context);
        case LogType::Warning:
            return platform::Log::Warning(entry.Message, entry.Context);
        case LogType::Log:
            return platform::Log::Plain(entry.Message, entry.Context);
        case LogType::Exception:
            return platform::Log::Write(LogKind::Exception, entry.Message, entry.Context);
        case LogType::Assert:
            // Writes nothing, though subscribers still receive such an entry on the main thread.
            return;
    }
}

}  // namespace

DebugPublisher& DebugPublisher::Listener() {
    // Never destroyed: objects of static life may still log at exit.
    static DebugPublisher* const listener = new DebugPublisher;
    return *listener;
}

Subscription DebugPublisher::Subscribe(std::function<void(const LoggerEntry&)> observer) const {
    return m_entries.Subscribe(std::move(observer));
}

void DebugPublisher::Publish(const LoggerEntry& entry) const {
    if (IsMainThread()) {
        m_entries.Raise(entry);
    } else {
        WriteToLog(entry);
    }
}

Subscription ConnectConsole(const DebugPublisher& publisher, std::function<bool(LogType)> isWanted) {
    return publisher.Subscribe([isWanted = std::move(isWanted)](const LoggerEntry& entry) {
        if (isWanted(entry.Type)) WriteToLog(entry);
    });
}

void DebugLogger::Push(LogType type, std::string_view message, const SceneObject* context) const {
    Raw({Name, type, message, Application::LocalTime(), context, nullptr});
}

void DebugLogger::Exception(const std::exception_ptr& exception, const SceneObject* context) const {
    std::string text;
    if (exception) {
        try {
            // Thrown again so that DescribeCurrentException has a current exception to read. A
            // null pointer skips this and logs an empty text.
            std::rethrow_exception(exception);
        } catch (...) {
            text = DescribeCurrentException();
        }
    }
    // The entry only views `text`, which dies on return, so an observer must copy what it keeps.
    Raw({Name, LogType::Exception, text, Application::LocalTime(), context, exception});
}

}  // namespace VelmorGames
