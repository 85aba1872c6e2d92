/*
 * Keeps the one log sink that all loggers share and fills in the text of their lines. The sink is
 * an atomic pointer, and Write loads it again because it may have become null since the check made
 * in the header.
 */
#include "net/NetLog.h"

#include <atomic>
#include <cstdlib>

namespace VelmorGames::Network {

namespace {
std::atomic<INetLog*> s_log = nullptr;
}

void NetLogger::Plug(INetLog* log) {
    s_log.store(log, std::memory_order_release);
}

bool NetLogger::IsPlugged() {
    return s_log.load(std::memory_order_relaxed) != nullptr;
}

void NetLogger::Write(NetLogLevel level, std::string_view pattern,
                      std::initializer_list<std::string> args) const {
    if (INetLog* log = s_log.load(std::memory_order_acquire)) log->Write(level, m_name, Fill(pattern, args));
}

std::string NetLogger::Fill(std::string_view pattern, std::initializer_list<std::string> args) {
    std::string text;
    for (size_t at = 0; at < pattern.size();) {
        const size_t open = pattern.find('{', at);
        const size_t close = open == pattern.npos ? pattern.npos : pattern.find('}', open);
        // Without a closing brace the rest of the pattern is copied as it stands.
        if (close == pattern.npos) return text.append(pattern.substr(at));

        text.append(pattern.substr(at, open - at));
        // strtoul stops at the first character that is no digit, so "{0:d}" gives index 0 and the
        // part after the colon has no effect.
        const size_t index = std::strtoul(pattern.data() + open + 1, nullptr, 10);
        // An index without an argument adds nothing: "a{2}b" with one argument becomes "ab".
        if (index < args.size()) text.append(args.begin()[index]);
        at = close + 1;
    }
    return text;
}

}  // namespace VelmorGames::Network
