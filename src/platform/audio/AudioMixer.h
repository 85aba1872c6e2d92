#pragma once

#include <cstddef>
#include <cstdint>
#include <future>
#include <memory>
#include <vector>

#include "platform/audio/Audio.h"

namespace platform {

// Sums up all that is being played, for two ears. Everything stands in one small room, music makes way for
// what happens, and the sum never cracks. Whoever calls from several threads locks it.
class AudioMixer {
public:
    AudioMixer();

    void Play(uint32_t id, std::shared_ptr<const AudioClip> clip, float volume);
    void SetVolume(uint32_t id, float volume);
    // Fades within a moment, since a cut would crack.
    void Stop(uint32_t id);
    // All of it, within a moment too. What plays goes on unheard.
    void SetHeard(bool isHeard) { m_isHeard = isHeard; }

    // Left, right, left...
    void Mix(float* out, size_t frames);
    size_t CountVoices() const { return m_voices.size(); }

private:
    struct Voice {
        uint32_t m_id;
        std::shared_ptr<const AudioClip> m_clip;
        float m_volume, m_wanted;
        uint64_t m_step;    // 1 << 32 for a sample
        uint64_t m_at = 0;  // the same
        bool m_isStopping = false;
        std::future<std::vector<float>> m_composing;  // not heard before that is done
        std::vector<float> m_composed;
        const std::vector<float>& Samples() const {
            return m_composed.empty() ? m_clip->m_samples : m_composed;
        }
    };
    // An echo of the walls: what comes back from one comes from all a little later, and duller.
    struct Room {
        std::vector<float> m_walls[8];
        size_t m_at[8] = {};
        float m_dull[8] = {};
        void Pass(float in, float& left, float& right);
    };

    bool MakeWay(const AudioClip& clip);
    void Add(Voice& voice, size_t frames);

    std::vector<Voice> m_voices;
    std::vector<float> m_effects, m_music;  // the sums of this call
    Room m_room;
    float m_bustle = 0, m_peak = 0;  // how loud effects and the whole were lately
    bool m_isHeard = true;
    float m_volume = 1;
};

}  // namespace platform
