#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

class SceneObject;

// A recorded or synthesised sound: mono, 44,100 samples a second.
struct AudioClip {
    std::string m_name;
    std::vector<float> m_samples;
    bool m_loops = false;
    float m_variation = 0;  // share by which its pitch is off by chance, so that repeated ones differ
    // Makes the samples of what takes longer than a frame has, on any thread.
    std::function<std::vector<float>()> m_compose;
    float m_composedSeconds = 0;
    float Seconds() const {
        return m_compose ? m_composedSeconds : static_cast<float>(m_samples.size()) / 44100.0f;
    }
};

// Sounds by event name, music among them. Each is heard on the bus of the object that it was
// posted on; a bus is as loud as it was last set, 1 at first.
class Audio {
public:
    // False for an empty name.
    static bool LoadBank(std::string_view name);
    // The playing's number, 0 when refused: no name, no object, or no bank loaded yet. `finished`
    // comes in a later frame when the sound has ended by itself, and not when it was stopped.
    static uint32_t PostEvent(std::string_view name, SceneObject* object,
                              std::function<void()> finished = nullptr);
    static void StopEvent(uint32_t id);
    static bool IsPlaying(uint32_t id);

    static void SetBusVolume(SceneObject* object, float volume);
    // What is heard when a finger or a view does something: "tap/btnBack", "show/UIPopupReward".
    static void PlayTouch(std::string_view what, std::string_view name);
    static void SetTouchVolume(float volume);
    static void PlayClip(const std::shared_ptr<AudioClip>& clip, float volume = 1);
    static void Vibrate(int64_t milliseconds);
};

// One sound that is being played; harmless once it has ended.
class PlayingSound {
public:
    explicit PlayingSound(uint32_t id) : m_id(id) {}
    void Stop() const { Audio::StopEvent(m_id); }
    bool IsPlaying() const { return Audio::IsPlaying(m_id); }
    void SetVolume(float volume);

private:
    uint32_t m_id;
};

// Sounds by name from named databases; those of "Music" play round and round.
class SoundPlayer {
public:
    // Never null.
    static std::shared_ptr<PlayingSound> Play(std::string_view database, std::string_view name);
};

// Where the sound comes out.
class IAudioDevice {
public:
    virtual ~IAudioDevice() = default;
    virtual void Play(uint32_t id, std::shared_ptr<const AudioClip> clip, float volume) = 0;
    virtual void SetVolume(uint32_t id, float volume) = 0;
    virtual void Stop(uint32_t id) = 0;
    virtual void SetHeard(bool /*isHeard*/) {}
    virtual void Vibrate(int64_t /*milliseconds*/) {}
};

// Null when the machine has no sound.
std::shared_ptr<IAudioDevice> MakeAudioDevice();

}  // namespace platform
