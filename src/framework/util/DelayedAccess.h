#pragma once

#include <cmath>
#include <cstdint>
#include <limits>

#include "platform/app/Application.h"

namespace VelmorGames {

// A gate that opens at most once in an interval of the user's clock.
class DelayedAccess {
public:
    // The first access is open at once, unless the interval counts `fromThisMoment`.
    DelayedAccess(float delay, bool fromThisMoment)
        : m_timeSpan(std::llrint(static_cast<double>(delay) * 1000)) {
        if (fromThisMoment) ResetTimer();
    }

    void ResetTimer() { m_nextTime = platform::Application::LocalTimeMs() + m_timeSpan; }
    void Break() { m_nextTime = std::numeric_limits<int64_t>::min(); }
    // True, and closed for the next interval.
    bool GetAccess() {
        if (platform::Application::LocalTimeMs() < m_nextTime) return false;
        ResetTimer();
        return true;
    }

private:
    int64_t m_timeSpan;
    int64_t m_nextTime = std::numeric_limits<int64_t>::min();
};

}  // namespace VelmorGames
