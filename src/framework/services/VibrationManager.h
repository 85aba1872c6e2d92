#pragma once

#include <algorithm>
#include <cstdint>

#include "framework/kernel/SystemService.h"
#include "platform/audio/Audio.h"

namespace VelmorGames {

// Lets the device vibrate once a frame: the longest wish of the frame counts.
class VibrationManager : public SystemServiceComponent<VibrationManager> {
    VELMOR_CLASS(VibrationManager);

    void Vibrate(int64_t milliseconds) { m_vibrationTime = std::max(m_vibrationTime, milliseconds); }

    void OnLateUpdate() override {
        if (m_vibrationTime > 0) Audio::Vibrate(std::exchange(m_vibrationTime, 0));
    }

private:
    int64_t m_vibrationTime = 0;  // 0: none wished for
};

}  // namespace VelmorGames
