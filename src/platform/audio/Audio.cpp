/*
 * Keeps a list of the sounds being played and tells the audio device, if there is one, of each
 * change. The end of a sound is worked out from the clip's length and the unscaled time, so
 * `finished` comes without a device too. EndFinished runs as a step of the frame once StartAudio
 * has added it.
 */
#include "platform/audio/Audio.h"

#include <map>
#include <set>

#include "platform/app/Frame.h"
#include "platform/app/Platform.h"
#include "platform/content/Makers.h"
#include "platform/log/Log.h"
#include "platform/object/SceneObject.h"
#include "platform/time/Time.h"

namespace platform {
namespace {

struct Playing {
    int m_bus;  // id of the object it was posted on, 0 for none
    float m_volume;
    TimeSpan m_endsAt;  // in unscaled time; of what loops, never
    bool m_loops;
    std::function<void()> m_finished;
};

std::map<uint32_t, Playing> s_playing;
std::map<int, float> s_busVolumes;
std::set<std::string, std::less<>> s_banks;
uint32_t s_lastId = 0;
constexpr int TOUCH_BUS = -1;

IAudioDevice* Device() {
    return Platform::Outside().m_audio.get();
}

float BusVolume(int bus) {
    const auto it = s_busVolumes.find(bus);
    return it == s_busVolumes.end() ? 1.0f : it->second;
}

uint32_t Play(const std::shared_ptr<const AudioClip>& clip, int bus, float volume,
              std::function<void()> finished) {
    // 0 means refused, so the count leaves it out when it wraps round.
    if (++s_lastId == 0) ++s_lastId;
    const TimeSpan end = Time::Unscaled() + TimeSpan::FromSeconds(clip->Seconds());
    s_playing.emplace(s_lastId, Playing{bus, volume, end, clip->m_loops, std::move(finished)});
    // The device gets the product, say 0.5 * 0.4 = 0.2, while the entry keeps 0.5, so that a new
    // bus volume can be multiplied in later.
    if (Device()) Device()->Play(s_lastId, clip, volume * BusVolume(bus));
    return s_lastId;
}

void EndFinished() {
    std::vector<std::function<void()>> finished;
    for (auto it = s_playing.begin(); it != s_playing.end();) {
        if (it->second.m_loops || Time::Unscaled() < it->second.m_endsAt) {
            ++it;
            continue;
        }
        if (it->second.m_finished) finished.push_back(std::move(it->second.m_finished));
        it = s_playing.erase(it);
    }
    // Called only after the loop, since a callback may start or stop sounds and so change
    // s_playing under the iterator. Each is caught by itself, so one that throws doesn't keep back
    // the rest.
    for (const std::function<void()>& call : finished) {
        try {
            call();
        } catch (...) {
            Log::Caught("end of a sound");
        }
    }
}

}  // namespace

bool Audio::LoadBank(std::string_view name) {
    if (name.empty()) return false;
    s_banks.emplace(name);
    return true;
}

uint32_t Audio::PostEvent(std::string_view name, SceneObject* object, std::function<void()> finished) {
    // One loaded bank is enough for each name; which bank holds it isn't asked.
    if (name.empty() || !object || s_banks.empty()) return 0;
    return Play(Makers::Get().m_sound(name), object->Id(), 1, std::move(finished));
}

void Audio::StopEvent(uint32_t id) {
    // Erasing drops `finished` uncalled. A number that has ended erases nothing, and the device
    // isn't told.
    if (s_playing.erase(id) > 0 && Device()) Device()->Stop(id);
}

bool Audio::IsPlaying(uint32_t id) {
    return s_playing.contains(id);
}

void Audio::SetBusVolume(SceneObject* object, float volume) {
    if (!object) return;
    s_busVolumes[object->Id()] = volume;
    for (const auto& [id, playing] : s_playing) {
        if (playing.m_bus == object->Id() && Device()) Device()->SetVolume(id, playing.m_volume * volume);
    }
}

void Audio::PlayTouch(std::string_view what, std::string_view name) {
    if (!Device()) return;
    const auto clip = Makers::Get().m_sound(std::string(what) + "/" + std::string(name));
    if (clip->Seconds() > 0) Play(clip, TOUCH_BUS, 1, nullptr);
}

void Audio::SetTouchVolume(float volume) {
    // Heard from the next touch on; unlike SetBusVolume, this leaves what is already playing as it
    // is.
    s_busVolumes[TOUCH_BUS] = volume;
}

void Audio::PlayClip(const std::shared_ptr<AudioClip>& clip, float volume) {
    if (clip) Play(clip, 0, volume, nullptr);
}

void Audio::Vibrate(int64_t milliseconds) {
    if (Device()) Device()->Vibrate(milliseconds);
}

void PlayingSound::SetVolume(float volume) {
    const auto it = s_playing.find(m_id);
    if (it == s_playing.end()) return;
    it->second.m_volume = volume;
    if (Device()) Device()->SetVolume(m_id, volume * BusVolume(it->second.m_bus));
}

std::shared_ptr<PlayingSound> SoundPlayer::Play(std::string_view database, std::string_view name) {
    // Play never gives out 0, so this one behaves like a sound that has ended.
    if (name.empty()) return std::make_shared<PlayingSound>(0);
    std::string sound(name);
    if (database == "Music" && !Makers::Get().m_isMusic(name)) sound += "_music";
    // The qualifier is needed, as the method's own name hides the free function.
    return std::make_shared<PlayingSound>(platform::Play(Makers::Get().m_sound(sound), 0, 1, nullptr));
}

namespace detail {

void StartAudio() {
    Frame::AddStep(Phase::Posted, EndFinished);
}

// Calls no `finished`. The count of numbers goes on, so a PlayingSound kept from before doesn't
// take hold of a new sound.
void StopAudio() {
    for (const auto& [id, playing] : s_playing) {
        if (Device()) Device()->Stop(id);
    }
    s_playing.clear();
    s_busVolumes.clear();
    s_banks.clear();
}

}  // namespace detail
}  // namespace platform
