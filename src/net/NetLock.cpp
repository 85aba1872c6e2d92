/*
 * Builds a re-entrant lock with a waiting line on top of a mutex that is held only briefly. The
 * mutex guards owner, depth and line. A thread that can't enter queues the address of a local
 * variable as its ticket and sleeps until the depth is 0 and that ticket is in front.
 */
#include "net/NetLock.h"

#include <algorithm>
#include <chrono>

namespace VelmorGames::Network {

void NetLock::Lock() {
    const std::thread::id self = std::this_thread::get_id();
    std::unique_lock guard(m_mutex);
    if (m_depth > 0 && m_owner == self) {
        m_depth++;
        return;
    }
    // A free lock is not taken while others still wait, or a newcomer would overtake them.
    if (m_depth > 0 || !m_waiting.empty()) {
        const char ticket = 0;
        m_waiting.push_back(&ticket);
        m_released.wait(guard, [&] { return IsFirstInLine(&ticket); });
        m_waiting.pop_front();
    }
    Take(self);
}

bool NetLock::TryLock(int timeoutMs) {
    const std::thread::id self = std::this_thread::get_id();
    std::unique_lock guard(m_mutex);
    if (m_depth > 0 && m_owner == self) {
        m_depth++;
        return true;
    }
    if (m_depth > 0 || !m_waiting.empty()) {
        const char ticket = 0;
        m_waiting.push_back(&ticket);
        const auto until = std::chrono::system_clock::now() + std::chrono::milliseconds(timeoutMs);
        const bool taken = m_released.wait_until(guard, until, [&] { return IsFirstInLine(&ticket); });
        // After a timeout the ticket may stand anywhere in the line. Left there, it would block
        // those behind it and point to a dead variable.
        std::erase(m_waiting, &ticket);
        if (!taken) {
            m_released.notify_all();  // whoever stood behind may be first now
            return false;
        }
    }
    Take(self);
    return true;
}

void NetLock::Unlock() {
    const std::lock_guard guard(m_mutex);
    if (--m_depth > 0) return;

    m_owner = {};
    // All are woken, since notify_one could pick a thread that is not first and would go back to
    // sleep.
    if (!m_waiting.empty()) m_released.notify_all();
}

}  // namespace VelmorGames::Network
