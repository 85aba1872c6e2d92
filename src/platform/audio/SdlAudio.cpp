#include <SDL.h>

#include <algorithm>
#include <utility>
#include <vector>

#include "platform/audio/Audio.h"
#include "platform/log/Log.h"

namespace platform {
namespace {

constexpr size_t MAX_VOICES = 48;  // the oldest effects give way to new ones

// Mixes all voices in SDL's audio thread; its lock guards them.
class SdlAudio : public IAudioDevice {
public:
    SdlAudio() = default;
    ~SdlAudio() override {
        if (m_device) SDL_CloseAudioDevice(m_device);
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
    }

    bool Open() {
        SDL_AudioSpec wanted{};
        wanted.freq = 44100;
        wanted.format = AUDIO_F32SYS;
        wanted.channels = 1;
        wanted.samples = 1024;
        wanted.callback = Mix;
        wanted.userdata = this;
        m_device = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
        if (m_device) SDL_PauseAudioDevice(m_device, 0);
        return m_device != 0;
    }

    void Play(uint32_t id, std::shared_ptr<const AudioClip> clip, float volume) override {
        if (!clip || clip->m_samples.empty()) return;
        const Lock lock(m_device);
        if (m_voices.size() >= MAX_VOICES) {
            const auto effect = std::find_if(m_voices.begin(), m_voices.end(),
                                             [](const Voice& v) { return !v.m_clip->m_loops; });
            if (effect == m_voices.end()) return;
            m_voices.erase(effect);
        }
        m_voices.push_back({id, std::move(clip), 0, volume, volume});
    }
    void SetVolume(uint32_t id, float volume) override {
        const Lock lock(m_device);
        for (Voice& voice : m_voices) {
            if (voice.m_id == id) voice.m_wanted = volume;
        }
    }
    // Fades within a moment, since a cut would crack.
    void Stop(uint32_t id) override {
        const Lock lock(m_device);
        for (Voice& voice : m_voices) {
            if (voice.m_id == id) voice.m_isStopping = true;
        }
    }

private:
    struct Voice {
        uint32_t m_id;
        std::shared_ptr<const AudioClip> m_clip;
        size_t m_at;
        float m_volume, m_wanted;
        bool m_isStopping = false;
    };
    struct Lock {
        explicit Lock(SDL_AudioDeviceID device) : m_device(device) { SDL_LockAudioDevice(device); }
        ~Lock() { SDL_UnlockAudioDevice(m_device); }
        SDL_AudioDeviceID m_device;
    };

    static void Mix(void* user, Uint8* bytes, int size) {
        static_cast<SdlAudio*>(user)->Mix(reinterpret_cast<float*>(bytes),
                                          static_cast<size_t>(size) / sizeof(float));
    }

    void Mix(float* out, size_t count) {
        std::fill(out, out + count, 0.0f);
        for (Voice& voice : m_voices) {
            constexpr float STEP = 1 / (0.03f * 44100);
            const std::vector<float>& samples = voice.m_clip->m_samples;
            for (size_t i = 0; i < count && voice.m_at < samples.size(); ++i) {
                const float wanted = voice.m_isStopping ? 0 : voice.m_wanted;
                voice.m_volume += std::clamp(wanted - voice.m_volume, -STEP, STEP);
                out[i] += samples[voice.m_at] * voice.m_volume;
                if (++voice.m_at == samples.size() && voice.m_clip->m_loops) voice.m_at = 0;
            }
        }
        std::erase_if(m_voices, [](const Voice& voice) {
            return voice.m_at >= voice.m_clip->m_samples.size() ||
                   (voice.m_isStopping && voice.m_volume <= 0);
        });
        for (size_t i = 0; i < count; ++i) {
            out[i] = std::clamp(out[i], -1.0f, 1.0f);
        }
    }

    SDL_AudioDeviceID m_device = 0;
    std::vector<Voice> m_voices;
};

}  // namespace

std::shared_ptr<IAudioDevice> MakeAudioDevice() {
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0) return nullptr;
    auto audio = std::make_shared<SdlAudio>();
    if (!audio->Open()) {
        Log::Plain("There is no sound on this machine.");
        return nullptr;
    }
    return audio;
}

}  // namespace platform
