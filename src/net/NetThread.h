#pragma once

#include <atomic>
#include <condition_variable>
#include <mutex>
#include <thread>

#include "net/NetLock.h"

namespace VelmorGames::Network {

class NetThread;

// Work that a NetThread repeats.
class NetTask {
public:
    virtual ~NetTask() = default;
    virtual void DoTask() {}

    void LockTask() { m_taskLock.Lock(); }
    void UnlockTask() { m_taskLock.Unlock(); }
    void BindThread(NetThread* thread) { m_taskThread = thread; }
    void UnbindThread(NetThread* thread) {
        if (m_taskThread == thread) m_taskThread = nullptr;
    }

private:
    NetLock m_taskLock;
    NetThread* m_taskThread = nullptr;
};

// A thread that runs its task over and over, or idles while it is stopped.
// Its operations belong to the thread that made it.
class NetThread {
public:
    static constexpr int STOP_SLEEP_TIME = 100;  // ms

    enum class ThreadState { Unknown = 0, Suspend = 1, Resume = 2, Temainte = 3 };

    ~NetThread() { Destroy(); }

    bool Create();
    bool Start();
    bool Stop();
    bool IsStopped() const { return m_stopped; }
    // Waits until the running call of the task has ended, however long that takes.
    void Destroy();

    void BindTask(NetTask* task);
    void UnbindTask(NetTask* task);

    static void Sleep(int ms);

private:
    void DoWork();

    std::atomic<ThreadState> m_state = ThreadState::Unknown;
    std::thread m_thread;
    std::atomic<NetTask*> m_task = nullptr;
    std::atomic<bool> m_stopped = true;
    std::atomic<bool> m_exit = false;
    std::mutex m_idleLock;
    std::condition_variable m_wake;
};

}  // namespace VelmorGames::Network
