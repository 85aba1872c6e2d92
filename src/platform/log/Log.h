#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

namespace platform {

class SceneObject;

enum class LogKind { Error, Assert, Warning, Plain, Exception };
inline constexpr int LOG_KIND_COUNT = 5;

// How much of the call stack an entry carries. `Brief` adds it to errors and exceptions only.
enum class StackTraceKind { None, Brief, Full };

struct LogEntry {
    LogKind m_kind = LogKind::Plain;
    int64_t m_utcMs = 0;
    std::string m_text;
    std::string m_objectPath;  // empty without an object
    std::string m_stackTrace;  // one frame a line; empty when the kind carries none
};

// The program's log: standard error, a file once OpenFile was called, and whoever added a sink.
// Every operation may be called from any thread, with an object on the main thread only.
//
// What may be written is up to the caller: tokens, keys, identity numbers and the arguments of
// SDK calls never belong here.
class Log {
public:
    static void Write(LogKind kind, std::string_view text, const SceneObject* object = nullptr);

    static void Plain(std::string_view text, const SceneObject* object = nullptr) {
        Write(LogKind::Plain, text, object);
    }
    static void Warning(std::string_view text, const SceneObject* object = nullptr) {
        Write(LogKind::Warning, text, object);
    }
    static void Error(std::string_view text, const SceneObject* object = nullptr) {
        Write(LogKind::Error, text, object);
    }
    // For use inside a catch clause: writes `where` and the exception being handled.
    static void Caught(std::string_view where, const SceneObject* object = nullptr);

    // For messages that would repeat, such as that of a missing picture: true the first time for `key`
    // since the platform's start.
    static bool IsFirst(std::string_view key);
    static void ForgetFirsts();

    static StackTraceKind StackTrace(LogKind kind);
    static void SetStackTrace(LogKind kind, StackTraceKind trace);

    // A sink gets every entry, one at a time, on the thread that writes it. What it logs itself
    // goes to standard error only. Returns a number for RemoveSink.
    using Sink = std::function<void(const LogEntry&)>;
    static int AddSink(Sink sink);
    static void RemoveSink(int id);

    // Tests that read the log through a sink can silence standard error.
    static void SetConsole(bool isOn);

    // Writes "game.log" in this folder from now on; the last run's becomes "game.previous.log".
    static void OpenFile(const std::string& folder);
    static void CloseFile();
};

// "type: text" of the exception being handled; empty outside a catch clause.
std::string DescribeCurrentException();

const char* LogKindName(LogKind kind);

}  // namespace platform
