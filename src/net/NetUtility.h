#pragma once

#include <cstdint>
#include <deque>
#include <string>
#include <string_view>

#include "net/NetLog.h"

namespace VelmorGames::Network {

// The transport's own log ring for what must not go through a logger, newest text first.
// It is off unless EnableLog(true) was called; any thread.
class NetUtility {
public:
    static constexpr int MAX_NET_LOG = 256;
    using LogList = std::deque<std::string>;

    static void Init();
    static void Shutdown();
    static void EnableLog(bool enable);

    static void PushLog_Safe(std::string text);
    // Exchanges the ring for `list`; false, with nothing exchanged, while the ring is off.
    static bool SwapLog_Safe(LogList& list);

    template <class... Args>
    static void OutputInfo(std::string_view pattern, const Args&... args) {
        Output(pattern, {NetLogger::ToText(args)...});
    }
    template <class... Args>
    static void OutputWarning(std::string_view pattern, const Args&... args) {
        Output(pattern, {NetLogger::ToText(args)...});
    }
    template <class... Args>
    static void OutputError(std::string_view pattern, const Args&... args) {
        Output(pattern, {NetLogger::ToText(args)...});
    }
    // Notes a failed condition and goes on.
    static void Assert(bool condition, std::string_view info);
    template <class... Args>
    static void Assert_f(bool condition, std::string_view pattern, const Args&... args) {
        if (!condition) Assert(false, NetLogger::Fill(pattern, {NetLogger::ToText(args)...}));
    }
    static void Throw(std::string_view description);
    static void LogError_Unsafe(std::string_view text);

    // Dotted text of an IPv4 address whose lowest byte is the first part.
    static std::string IP2Str(uint32_t number);

private:
    static void Output(std::string_view pattern, std::initializer_list<std::string> args);
};

}  // namespace VelmorGames::Network
