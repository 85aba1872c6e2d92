/*
 * Runs a worker thread round a loop that calls the bound task, idles while stopped and ends for
 * good on exit. The owner calls Create, then Start, which makes the thread the first time and
 * later only wakes it. Both sides share atomic flags and the wake signal.
 */
#include "net/NetThread.h"

#include <chrono>

namespace VelmorGames::Network {

bool NetThread::Create() {
    if (m_state != ThreadState::Unknown) return false;
    m_state = ThreadState::Suspend;
    return true;
}

bool NetThread::Start() {
    if (m_state == ThreadState::Unknown || m_state == ThreadState::Temainte) return false;

    {
        // Without the lock the flag could change between the worker's check and its wait, and the
        // wake-up would be lost until the time-out.
        const std::lock_guard lock(m_idleLock);
        m_stopped = false;
    }
    m_wake.notify_all();
    if (m_state == ThreadState::Suspend) {
        m_state = ThreadState::Resume;
        m_thread = std::thread([this] { DoWork(); });
    }
    return true;
}

bool NetThread::Stop() {
    if (m_state == ThreadState::Unknown || m_state == ThreadState::Temainte) return false;
    m_stopped = true;
    return true;
}

void NetThread::Destroy() {
    {
        const std::lock_guard lock(m_idleLock);
        m_exit = true;
    }
    m_wake.notify_all();
    if (m_thread.joinable()) m_thread.join();
    m_state = ThreadState::Temainte;
}

void NetThread::BindTask(NetTask* task) {
    m_task = task;
    if (task) task->BindThread(this);
}

// A call of the task that has begun goes on after this, so the task must outlive it.
void NetThread::UnbindTask(NetTask* task) {
    if (m_task == task) m_task = nullptr;
    if (task) task->UnbindThread(this);
}

void NetThread::Sleep(int ms) {
    std::this_thread::sleep_for(std::chrono::milliseconds(ms));
}

void NetThread::DoWork() {
    while (!m_exit) {
        if (m_stopped) {
            std::unique_lock lock(m_idleLock);
            const auto until = std::chrono::system_clock::now() + std::chrono::milliseconds(STOP_SLEEP_TIME);
            m_wake.wait_until(lock, until, [this] { return m_exit || !m_stopped; });
        } else if (NetTask* task = m_task) {
            task->DoTask();
        } else {
            Sleep(1);
        }
    }
}

}  // namespace VelmorGames::Network
