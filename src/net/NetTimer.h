#pragma once

#include <chrono>
#include <cstdint>

namespace VelmorGames::Network {

// The transport's clock, read from the main thread and from the driver thread.
class INetClock {
public:
    virtual ~INetClock() = default;
    // Milliseconds that only ever grow; their start does not matter.
    virtual int64_t NowMs() const = 0;
};

// Real time, for everyone who plugs in no clock of their own.
class SteadyNetClock : public INetClock {
public:
    int64_t NowMs() const override {
        using namespace std::chrono;
        return duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count();
    }
    static const SteadyNetClock* Get() {
        static const SteadyNetClock s_clock;
        return &s_clock;
    }
};

// A stopwatch, stopped at zero when made.
class NetTimer {
public:
    explicit NetTimer(const INetClock* clock = SteadyNetClock::Get()) : m_clock(clock) {}

    void Start() {
        if (m_running) return;
        m_running = true;
        m_startedAt = m_clock->NowMs();
    }
    void Stop() {
        m_elapsed = GetElapsedTime();
        m_running = false;
    }
    void Reset() {
        m_running = false;
        m_elapsed = 0;
    }
    int64_t GetElapsedTime() const { return m_elapsed + (m_running ? m_clock->NowMs() - m_startedAt : 0); }

    // Raw ticks of the machine's finest clock.
    static int64_t GetCurrentTime() { return std::chrono::steady_clock::now().time_since_epoch().count(); }

private:
    const INetClock* m_clock;
    int64_t m_startedAt = 0;
    int64_t m_elapsed = 0;
    bool m_running = false;
};

}  // namespace VelmorGames::Network
