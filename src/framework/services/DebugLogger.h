#pragma once

#include <exception>
#include <functional>
#include <span>
#include <string>
#include <string_view>

#include "framework/PlatformNames.h"
#include "framework/util/Format.h"
#include "platform/app/Application.h"
#include "platform/log/Log.h"
#include "platform/rx/Observable.h"

namespace VelmorGames {

// The values count: peers of the log rely on them.
enum class LogType { Error = 0, Assert = 1, Warning = 2, Log = 3, Exception = 4 };

// What a logger says. Valid during the delivery.
struct LoggerEntry {
    std::string_view LoggerName;
    LogType Type = LogType::Log;
    std::string_view Message;
    DateTime Timestamp;                    // local
    const SceneObject* Context = nullptr;  // what it is about, if anything
    std::exception_ptr Exception;
};

// The one stream of all entries, heard inside the call that logs. What other threads log goes to the
// program's log alone.
class DebugPublisher {
public:
    static DebugPublisher& Listener();

    // An error that the observer throws is logged and reaches nobody.
    [[nodiscard]] Subscription Subscribe(std::function<void(const LoggerEntry&)> observer) const;
    void Publish(const LoggerEntry& entry) const;

private:
    Signal<const LoggerEntry&> m_entries;
};

// Writes the stream to the program's log, as far as `isWanted` lets each kind through.
Subscription ConnectConsole(const DebugPublisher& publisher, std::function<bool(LogType)> isWanted);

// Each class that reports anything has one, named after itself:
//     DebugLogger m_logger{"AssetManager"};
//     m_logger.WarningFormat("{0} is missing", address);
class DebugLogger {
public:
    explicit DebugLogger(std::string loggerName) : Name(std::move(loggerName)) {}

    std::string Name;

    // Accepted and dropped; the pattern isn't even looked at.
    void Debug(std::string_view /*message*/, const SceneObject* /*context*/ = nullptr) const {}
    template <class... Args>
    void DebugFormat(std::string_view /*format*/, const Args&...) const {}

    void Log(std::string_view message, const SceneObject* context = nullptr) const {
        Push(LogType::Log, message, context);
    }
    void Warning(std::string_view message, const SceneObject* context = nullptr) const {
        Push(LogType::Warning, message, context);
    }
    void Error(std::string_view message, const SceneObject* context = nullptr) const {
        Push(LogType::Error, message, context);
    }
    template <class... Args>
    void LogFormat(std::string_view format, const Args&... args) const {
        Push(LogType::Log, Format(format, args...), nullptr);
    }
    template <class... Args>
    void WarningFormat(std::string_view format, const Args&... args) const {
        Push(LogType::Warning, Format(format, args...), nullptr);
    }
    template <class... Args>
    void ErrorFormat(std::string_view format, const Args&... args) const {
        Push(LogType::Error, Format(format, args...), nullptr);
    }
    // In a catch clause: Exception(std::current_exception()).
    void Exception(const std::exception_ptr& exception, const SceneObject* context = nullptr) const;
    void Raw(const LoggerEntry& entry) const { DebugPublisher::Listener().Publish(entry); }

private:
    void Push(LogType type, std::string_view message, const SceneObject* context) const;
};

}  // namespace VelmorGames
