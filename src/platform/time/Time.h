#pragma once

#include <compare>
#include <cstdint>

namespace platform {

// Whole microseconds, so that no sum of frames drifts.
class TimeSpan {
public:
    constexpr TimeSpan() = default;
    static constexpr TimeSpan FromUs(int64_t us) { return TimeSpan(us); }
    static constexpr TimeSpan FromMs(int64_t ms) { return TimeSpan(ms * 1000); }
    // To the nearest microsecond.
    static TimeSpan FromSeconds(double seconds);

    constexpr int64_t Us() const { return m_us; }
    constexpr float Seconds() const { return static_cast<float>(ExactSeconds()); }
    // For what moves by the time since the start: after some days a float goes on by jerks.
    constexpr double ExactSeconds() const { return static_cast<double>(m_us) / 1e6; }
    // Exact milliseconds: 1.2345 s is 1234 down and 1235 up.
    constexpr int64_t MsDown() const { return m_us / 1000 - (m_us % 1000 < 0 ? 1 : 0); }
    constexpr int64_t MsUp() const { return m_us / 1000 + (m_us % 1000 > 0 ? 1 : 0); }

    constexpr auto operator<=>(const TimeSpan&) const = default;
    constexpr TimeSpan operator+(TimeSpan o) const { return TimeSpan(m_us + o.m_us); }
    constexpr TimeSpan operator-(TimeSpan o) const { return TimeSpan(m_us - o.m_us); }
    constexpr TimeSpan& operator+=(TimeSpan o) { return m_us += o.m_us, *this; }

private:
    constexpr explicit TimeSpan(int64_t us) : m_us(us) {}
    int64_t m_us = 0;
};

// The clocks of the present frame.
class Time {
public:
    static constexpr TimeSpan FIXED_STEP = TimeSpan::FromMs(20);

    // Scaled time and this frame's share; inside a fixed step the step's own time and length.
    static TimeSpan Now();
    static TimeSpan Delta();
    static TimeSpan Unscaled();
    static TimeSpan UnscaledDelta();
    // Fixed-step time: what the steps taken so far add up to.
    static TimeSpan Fixed();
    // Since the program's start, moving within a frame.
    static TimeSpan Real();
    static TimeSpan SinceSceneLoad();
    static int64_t Frame();

    // From the next frame on, for scaled time, fixed steps, Seconds waits and motion.
    // At 0 frames go on with Delta 0.
    static float Scale();
    static void SetScale(float scale);
};

}  // namespace platform
