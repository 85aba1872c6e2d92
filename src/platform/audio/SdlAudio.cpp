/*
 * Plays clips through an SDL output device, with a mixer that game code steers and SDL's audio
 * thread reads. MakeAudioDevice starts SDL's audio, then builds the object and opens the device;
 * it gives null if either step fails. Calls that change the mixer take the device lock, and SDL
 * holds the same lock around the Mix callback, so the two sides don't overlap.
 */
#include <SDL.h>

#include <utility>

#include "platform/audio/AudioMixer.h"
#include "platform/log/Log.h"

namespace platform {
namespace {

// Mixes in SDL's audio thread, whose lock guards the mixer.
class SdlAudio : public IAudioDevice {
public:
    SdlAudio() = default;
    ~SdlAudio() override {
        if (m_device) {
            constexpr Uint32 FADED = 80;  // ms, with what waits in the buffer: a cut would crack
            SdlAudio::SetHeard(false);
            SDL_Delay(FADED);
            // Waits for a running callback and lets no further one start, so it has to come before
            // m_mixer is destroyed.
            SDL_CloseAudioDevice(m_device);
        }
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
    }

    bool Open() {
        SDL_AudioSpec wanted{};
        wanted.freq = 44100;
        wanted.format = AUDIO_F32SYS;
        wanted.channels = 2;
        wanted.samples = 1024;
        wanted.callback = Mix;
        // The callback gets this address back, so the object must not move while the device is
        // open.
        wanted.userdata = this;
        // No deviation from the wanted format is allowed, so SDL converts for the hardware and Mix
        // can count on stereo floats.
        m_device = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
        if (m_device) SDL_PauseAudioDevice(m_device, 0);
        return m_device != 0;
    }

    void Play(uint32_t id, std::shared_ptr<const AudioClip> clip, float volume) override {
        const Lock lock(m_device);
        m_mixer.Play(id, std::move(clip), volume);
    }
    void SetVolume(uint32_t id, float volume) override {
        const Lock lock(m_device);
        m_mixer.SetVolume(id, volume);
    }
    void Stop(uint32_t id) override {
        const Lock lock(m_device);
        m_mixer.Stop(id);
    }
    void SetHeard(bool isHeard) override {
        const Lock lock(m_device);
        m_mixer.SetHeard(isHeard);
    }

private:
    struct Lock {
        explicit Lock(SDL_AudioDeviceID device) : m_device(device) { SDL_LockAudioDevice(device); }
        ~Lock() { SDL_UnlockAudioDevice(m_device); }
        SDL_AudioDeviceID m_device;
    };

    static void Mix(void* user, Uint8* bytes, int size) {
        // A frame is one float for each of two channels: 1024 frames arrive as 8192 bytes, and
        // 8192 / 4 / 2 gives 1024 again.
        static_cast<SdlAudio*>(user)->m_mixer.Mix(reinterpret_cast<float*>(bytes),
                                                  static_cast<size_t>(size) / sizeof(float) / 2);
    }

    SDL_AudioDeviceID m_device = 0;
    AudioMixer m_mixer;
};

}  // namespace

std::shared_ptr<IAudioDevice> MakeAudioDevice() {
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0) return nullptr;
    auto audio = std::make_shared<SdlAudio>();
    // After a failure the destructor gives back the subsystem started above.
    if (!audio->Open()) {
        Log::Plain("There is no sound on this machine.");
        return nullptr;
    }
    return audio;
}

}  // namespace platform
