/*
 * Turns a message into one line with time, kind and object path and passes it to standard error,
 * the log file and the sinks, in that order. Settings, sinks, file and remembered keys sit in one
 * shared State behind a mutex that a thread can't lock twice, so methods that lock it have to be
 * called before the caller takes it. Write holds it while the sinks run, and a flag for the thread
 * sends what a sink logs itself past the lock.
 */
#include "platform/log/Log.h"

#include <cxxabi.h>
#include <execinfo.h>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <array>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <exception>
#include <memory>
#include <mutex>
#include <set>
#include <utility>
#include <vector>

#include "platform/object/SceneObject.h"

namespace platform {
namespace {

// A run that logs without end must not fill the disk.
constexpr int64_t MAX_FILE_BYTES = 20 * 1024 * 1024;

struct State {
    std::mutex m_mutex;
    // Indexed by LogKind. A kind added without an entry here would start as None, the enum's zero
    // value.
    std::array<StackTraceKind, LOG_KIND_COUNT> m_traces{StackTraceKind::Brief, StackTraceKind::Brief,
                                                        StackTraceKind::Brief, StackTraceKind::Brief,
                                                        StackTraceKind::Brief};
    std::vector<std::pair<int, Log::Sink>> m_sinks;
    int m_lastSink = 0;
    std::set<std::string, std::less<>> m_seen;
    bool m_isConsoleOn = true;
    FILE* m_file = nullptr;
    int64_t m_fileBytes = 0;
};

// Never destroyed: threads and static objects may log until the very end.
State& TheState() {
    static State& state = *new State;
    return state;
}

// One for each thread, so that a sink at work on one thread doesn't divert the entries of the
// others.
thread_local bool t_isInsideSink = false;

std::string Demangle(const char* name) {
    int status = 0;
    // The library allocates the result with malloc, hence std::free. A name it can't read is
    // returned as it came.
    const std::unique_ptr<char, void (*)(void*)> text(abi::__cxa_demangle(name, nullptr, nullptr, &status),
                                                      std::free);
    return status == 0 && text ? text.get() : name;
}

std::string TakeStackTrace() {
    constexpr int OWN_FRAMES = 2, MAX_FRAMES = 24;
    void* frames[MAX_FRAMES];
    const int count = backtrace(frames, MAX_FRAMES);
    // One block holds the whole list with its strings, so a single free releases it. When it is
    // null the trace stays empty.
    const std::unique_ptr<char*, void (*)(void*)> names(backtrace_symbols(frames, count), std::free);
    std::string text;
    // The innermost frames come first. The two skipped are meant for this function and Write,
    // which leaves 22 at most.
    for (int i = OWN_FRAMES; names && i < count; ++i) {
        text += "    at ";
        text += names.get()[i];
        text += '\n';
    }
    return text;
}

// Under Brief an assert carries no trace, just like a warning or a plain entry.
bool CarriesTrace(LogKind kind, StackTraceKind trace) {
    if (trace == StackTraceKind::Full) return true;
    return trace == StackTraceKind::Brief && (kind == LogKind::Error || kind == LogKind::Exception);
}

// Gives a line such as "14:05:09.042 warning: text (path)", in local time.
std::string FormatLine(const LogEntry& entry) {
    const time_t seconds = static_cast<time_t>(entry.m_utcMs / 1000);
    tm local{};
    // Fills our own tm. The shared one of localtime could be overwritten by another thread, and a
    // call from inside a sink comes here too.
    localtime_r(&seconds, &local);
    char stamp[32];
    std::snprintf(stamp, sizeof stamp, "%02d:%02d:%02d.%03d ", local.tm_hour, local.tm_min, local.tm_sec,
                  static_cast<int>(entry.m_utcMs % 1000));
    std::string line = stamp;
    line += LogKindName(entry.m_kind);
    line += ": ";
    line += entry.m_text;
    if (!entry.m_objectPath.empty()) line += " (" + entry.m_objectPath + ")";
    line += '\n';
    return line;
}

// The entry that crosses the limit is still written whole, followed by the notice; later ones are
// dropped. At 20,971,500 bytes an entry of 50 brings the count to 20,971,550, above 20,971,520, so
// the notice comes once.
void WriteToFile(State& state, const LogEntry& entry, const std::string& line) {
    if (!state.m_file || state.m_fileBytes > MAX_FILE_BYTES) return;
    state.m_fileBytes += static_cast<int64_t>(line.size() + entry.m_stackTrace.size());
    std::fputs(line.c_str(), state.m_file);
    std::fputs(entry.m_stackTrace.c_str(), state.m_file);
    if (state.m_fileBytes > MAX_FILE_BYTES)
        std::fputs("The log is full, the rest is left out.\n", state.m_file);
    // Without this, a crash would lose the last entries in the stream's buffer.
    std::fflush(state.m_file);
}

}  // namespace

void Log::Write(LogKind kind, std::string_view text, const SceneObject* object) {
    LogEntry entry;
    entry.m_kind = kind;
    entry.m_utcMs = std::chrono::duration_cast<std::chrono::milliseconds>(
                        std::chrono::system_clock::now().time_since_epoch())
                        .count();
    entry.m_text = text;
    if (object) entry.m_objectPath = object->Path();

    // This thread already holds the mutex here, so the entry has to leave before StackTrace and
    // the lock below, which would both wait for it.
    if (t_isInsideSink) {
        std::fputs(FormatLine(entry).c_str(), stderr);
        return;
    }
    // StackTrace takes the mutex and releases it again, so this must stay above the lock.
    if (CarriesTrace(kind, StackTrace(kind))) entry.m_stackTrace = TakeStackTrace();

    State& state = TheState();
    const std::lock_guard lock(state.m_mutex);
    const std::string line = FormatLine(entry);
    if (state.m_isConsoleOn) std::fputs(line.c_str(), stderr);
    WriteToFile(state, entry, line);
    // The sinks run under the lock: one that calls AddSink, SetConsole or another locking method
    // would wait for itself.
    t_isInsideSink = true;
    for (const auto& [id, sink] : state.m_sinks) {
        // An exception that got out would leave the flag set, and the thread's later entries would
        // reach standard error only.
        try {
            sink(entry);
        } catch (...) {
            std::fputs("A log sink failed.\n", stderr);
        }
    }
    t_isInsideSink = false;
}

// Reads like "Load: std::runtime_error: no such file"; with an empty `where` it starts at the
// type.
void Log::Caught(std::string_view where, const SceneObject* object) {
    std::string text(where);
    if (!text.empty()) text += ": ";
    Write(LogKind::Exception, text + DescribeCurrentException(), object);
}

// Looks up and adds under one lock, so of several threads with the same new key just one gets
// true. All callers share the set, so keys must differ between unrelated messages.
bool Log::IsFirst(std::string_view key) {
    State& state = TheState();
    const std::lock_guard lock(state.m_mutex);
    return state.m_seen.emplace(key).second;
}

void Log::ForgetFirsts() {
    State& state = TheState();
    const std::lock_guard lock(state.m_mutex);
    state.m_seen.clear();
}

StackTraceKind Log::StackTrace(LogKind kind) {
    State& state = TheState();
    const std::lock_guard lock(state.m_mutex);
    return state.m_traces[static_cast<size_t>(kind)];
}

void Log::SetStackTrace(LogKind kind, StackTraceKind trace) {
    State& state = TheState();
    const std::lock_guard lock(state.m_mutex);
    state.m_traces[static_cast<size_t>(kind)] = trace;
}

int Log::AddSink(Sink sink) {
    State& state = TheState();
    const std::lock_guard lock(state.m_mutex);
    // Numbers start at 1 and aren't given again after a removal.
    state.m_sinks.emplace_back(++state.m_lastSink, std::move(sink));
    return state.m_lastSink;
}

// Waits for an entry being written on another thread, so the sink isn't running any more once this
// returns. An unknown number changes nothing.
void Log::RemoveSink(int id) {
    State& state = TheState();
    const std::lock_guard lock(state.m_mutex);
    std::erase_if(state.m_sinks, [id](const auto& sink) { return sink.first == id; });
}

void Log::SetConsole(bool isOn) {
    State& state = TheState();
    const std::lock_guard lock(state.m_mutex);
    state.m_isConsoleOn = isOn;
}

void Log::OpenFile(const std::string& folder) {
    CloseFile();
    const std::string path = folder + "/game.log";
    // Has to come before the open, which empties the file. On a first run there is nothing to
    // rename, and the failure is ignored.
    std::rename(path.c_str(), (folder + "/game.previous.log").c_str());
    // Readable by this user only; a symbolic link in the file's place makes the open fail.
    const int file = open(path.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC | O_NOFOLLOW, 0600);
    if (file < 0) {
        // Logged before the lock is taken, since Write needs it.
        Warning("No log file can be written in " + folder);
        return;
    }
    State& state = TheState();
    const std::lock_guard lock(state.m_mutex);
    state.m_file = fdopen(file, "w");
    state.m_fileBytes = 0;
}

void Log::CloseFile() {
    State& state = TheState();
    const std::lock_guard lock(state.m_mutex);
    if (state.m_file) std::fclose(state.m_file);
    state.m_file = nullptr;
}

std::string DescribeCurrentException() {
    const std::exception_ptr current = std::current_exception();
    if (!current) return "";
    // The type as thrown, which the catch of std::exception below would not name. It can be null
    // for an exception from another language.
    const std::type_info* const type = abi::__cxa_current_exception_type();
    const std::string name = type ? Demangle(type->name()) : "unknown exception";
    // An exception_ptr can't be looked into, so throwing it again is the way to reach what().
    try {
        std::rethrow_exception(current);
    } catch (const std::exception& e) {
        return name + ": " + e.what();
    } catch (...) {
        return name;
    }
}

const char* LogKindName(LogKind kind) {
    // In the order of LogKind, whose value is the index.
    constexpr const char* NAMES[LOG_KIND_COUNT] = {"error", "assert", "warning", "log", "exception"};
    return NAMES[static_cast<size_t>(kind)];
}

}  // namespace platform
