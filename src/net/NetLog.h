#pragma once

#include <initializer_list>
#include <string>
#include <string_view>
#include <type_traits>

namespace VelmorGames::Network {

enum class NetLogLevel { Log, Warning, Error };

// Where the transport's log lines go. Called from the main thread and from the driver thread.
class INetLog {
public:
    virtual ~INetLog() = default;
    virtual void Write(NetLogLevel level, const char* logger, const std::string& message) = 0;
};

// A named logger; every class of the transport has one. Lines are dropped while no log is plugged in.
class NetLogger {
public:
    explicit constexpr NetLogger(const char* name) : m_name(name) {}

    // The log must outlive the transport, or be taken out again with null.
    static void Plug(INetLog* log);

    // Patterns carry numbered placeholders: "{0}" or "{0:d}".
    template <class... Args>
    void Log(std::string_view pattern, const Args&... args) const {
        if (IsPlugged()) Write(NetLogLevel::Log, pattern, {ToText(args)...});
    }
    template <class... Args>
    void Warning(std::string_view pattern, const Args&... args) const {
        if (IsPlugged()) Write(NetLogLevel::Warning, pattern, {ToText(args)...});
    }
    template <class... Args>
    void Error(std::string_view pattern, const Args&... args) const {
        if (IsPlugged()) Write(NetLogLevel::Error, pattern, {ToText(args)...});
    }

    static std::string Fill(std::string_view pattern, std::initializer_list<std::string> args);

    template <class T>
    static std::string ToText(const T& value) {
        if constexpr (std::is_arithmetic_v<T>) {
            return std::to_string(value);
        } else {
            return std::string(value);
        }
    }

private:
    static bool IsPlugged();
    void Write(NetLogLevel level, std::string_view pattern, std::initializer_list<std::string> args) const;

    const char* m_name;
};

}  // namespace VelmorGames::Network
