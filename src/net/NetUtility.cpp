/*
 * Keeps a bounded list of log texts that threads push to and a reader takes over whole by
 * swapping. The mutex guards the list; the atomic switch lets callers skip the work without
 * locking. Init also turns the switch off, so EnableLog(true) has to come after it.
 */
#include "net/NetUtility.h"

#include <atomic>
#include <mutex>

namespace VelmorGames::Network {

namespace {
constexpr NetLogger s_logger("NetUtility");
std::mutex s_logLock;
NetUtility::LogList s_logList;
std::atomic<bool> s_enableLog = false;
}  // namespace

void NetUtility::Init() {
    const std::lock_guard lock(s_logLock);
    s_logList.clear();
    s_enableLog = false;
}

void NetUtility::Shutdown() {
    const std::lock_guard lock(s_logLock);
    s_logList.clear();
}

void NetUtility::EnableLog(bool enable) {
    s_enableLog = enable;
}

void NetUtility::PushLog_Safe(std::string text) {
    if (!s_enableLog || text.empty()) return;

    const std::lock_guard lock(s_logLock);
    if (s_logList.size() >= MAX_NET_LOG) s_logList.pop_back();
    s_logList.push_front(std::move(text));
}

bool NetUtility::SwapLog_Safe(LogList& list) {
    if (!s_enableLog) return false;

    const std::lock_guard lock(s_logLock);
    // The caller's list becomes the ring, so texts left in it could come back with the next swap:
    // hand in an empty one.
    s_logList.swap(list);
    return true;
}

void NetUtility::Output(std::string_view pattern, std::initializer_list<std::string> args) {
    if (s_enableLog) PushLog_Safe(NetLogger::Fill(pattern, args));
}

void NetUtility::Assert(bool condition, std::string_view info) {
    if (!condition) PushLog_Safe("NetCore: Assert Failed!" + std::string(info));
}

void NetUtility::Throw(std::string_view description) {
    PushLog_Safe("NetCore: Throw Exception:" + std::string(description));
}

void NetUtility::LogError_Unsafe(std::string_view text) {
    if (s_enableLog) s_logger.Error("{0}", text);
}

std::string NetUtility::IP2Str(uint32_t number) {
    std::string text;
    for (int part = 0; part < 4; part++) {
        if (part > 0) text += '.';
        text += std::to_string((number >> (8 * part)) & 255);
    }
    return text;
}

}  // namespace VelmorGames::Network
