#pragma once

#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

namespace VelmorGames::Network {

// A re-entrant lock that serves its waiters in the order in which they came. The driver thread gives the
// connector lock up only for moments between two drives; with an unfair lock the main thread could miss
// every one of them. Works with std::lock_guard.
class NetLock {
public:
    void Lock();
    void Unlock();
    // False when the lock was not to be had within the time.
    bool TryLock(int timeoutMs);

    void lock() { Lock(); }
    void unlock() { Unlock(); }

private:
    bool IsFirstInLine(const void* ticket) const {
        return m_depth == 0 && !m_waiting.empty() && m_waiting.front() == ticket;
    }
    void Take(std::thread::id self) {
        m_owner = self;
        m_depth = 1;
    }

    std::mutex m_mutex;
    std::condition_variable m_released;
    std::deque<const void*> m_waiting;
    std::thread::id m_owner;
    int m_depth = 0;
};

}  // namespace VelmorGames::Network
