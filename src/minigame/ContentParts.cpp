/*
 * Maps the content's own names to clips, sounds and vibration lengths, and passes what is asked
 * for on to the ClipPlayer, AudioManager or VibrationManager. Each part fills its `_clips` lookup
 * from the described `clips` in OnCreated, so requests made earlier find nothing. Whatever has to
 * wait for a clip runs as a routine that watches the player's state. A sound also hands its name
 * to the vibration beside it.
 */
#include "minigame/ContentParts.h"

#include <algorithm>
#include <cmath>

#include "framework/services/AudioManager.h"
#include "framework/services/VibrationManager.h"
#include "platform/routine/Routine.h"
#include "platform/time/Time.h"

namespace VelmorGames::Marble {

// --- ContentAnimator

void ContentAnimator::Describe(Description& d) {
    d.Field("clips", clips).Field("ignoreTimeScale", ignoreTimeScale);
}

void ContentAnimator::OnCreated() {
    m_player = Object()->Get<platform::ClipPlayer>();
    // Of two entries with one name the first wins, as emplace skips a key that is there;
    // operator[] finds the same one.
    for (const Clip& entry : clips)
        _clips.emplace(entry.name, entry.clip.empty() ? entry.name : entry.clip);
}

const ContentAnimator::Clip* ContentAnimator::operator[](std::string_view name) const {
    const auto found = std::ranges::find(clips, name, &Clip::name);
    return found == clips.end() ? nullptr : &*found;
}

void ContentAnimator::Play(std::string_view name) {
    const auto clip = _clips.find(name);
    if (clip == _clips.end() || !m_player) return;
    current_clip = name;
    m_player->Play(clip->second);
}
void ContentAnimator::Stop(std::string_view name) {
    if (IsPlaying(name)) m_player->Stop();
}
bool ContentAnimator::IsPlaying() const {
    return m_player && m_player->IsPlaying();
}
bool ContentAnimator::IsPlaying(std::string_view name) const {
    const auto clip = _clips.find(name);
    return clip != _clips.end() && m_player && m_player->IsPlaying(clip->second);
}

// Takes the name by value, as the routine outlives the call and a view could dangle by then.
Routine ContentAnimator::PlayAndWait(std::string name) {
    Play(name);
    const Until ended{[this, name] { return !IsPlaying(name); }};
    co_await ended;
}

void ContentAnimator::Complete(std::string_view name) {
    const auto clip = _clips.find(name);
    if (clip != _clips.end() && m_player) Start(Finish(clip->second));
}
Routine ContentAnimator::Finish(std::string clip) {
    constexpr float NEARLY = 0.1f;  // seconds from its beginning
    const float length = m_player->ClipLength(clip);
    // The clip's time may run on past its length, so the remainder tells where in the round it is:
    // with a length of 2 s, 4.05 leaves 0.05 and ends the wait, 3.95 leaves 1.95 and doesn't.
    const Until begins{[this, clip, length] {
        return !m_player || !m_player->IsPlaying(clip) || std::fmod(m_player->ClipTime(), length) <= NEARLY;
    }};
    co_await begins;
    // Stopped or replaced while waiting: current_clip may name another clip by now and is left
    // alone.
    if (!m_player || !m_player->IsPlaying(clip)) co_return;
    m_player->SetClipTime(0);
    co_await NextFrame();
    if (m_player && m_player->IsPlaying(clip)) m_player->Stop();
    current_clip.clear();
}

void ContentAnimator::CompleteAndPlay(std::string_view name) {
    if (_clips.contains(name)) Start(PlayAfterwards(std::string(name)));
}
Routine ContentAnimator::PlayAfterwards(std::string name) {
    // Waits for whatever plays, not for a certain clip; a loop holds this up until something stops
    // it, such as Complete.
    co_await Until{[this] { return !IsPlaying(); }};
    Play(name);
}

std::vector<std::string> ContentAnimator::GetClipNames() const {
    std::vector<std::string> names;
    for (Component* const component : Object()->GetAll<Component>()) {
        const auto* const animated = dynamic_cast<const IAnimated*>(component);
        if (!animated) continue;
        for (std::string& name : animated->GetAnimationNames()) {
            if (std::ranges::find(names, name) == names.end()) names.push_back(std::move(name));
        }
    }
    return names;
}

void ContentAnimator::OnUpdate() {
    // IsPlaying also covers a missing player, so m_player is not null below.
    if (!ignoreTimeScale || platform::Time::Scale() != 0 || !IsPlaying(current_clip)) return;
    m_player->SetClipTime(m_player->ClipTime() + platform::Time::UnscaledDelta().Seconds());
}

// --- ContentSound, ContentVibration

void ContentVibration::OnCreated() {
    for (const VibroClip& clip : clips)
        _clips.emplace(clip.name, clip.duration);
}
void ContentVibration::Shot(std::string_view name) const {
    const auto clip = _clips.find(name);
    VibrationManager* const manager = VibrationManager::Instance();
    if (clip != _clips.end() && manager) manager->Vibrate(clip->second);
}

void ContentSound::OnCreated() {
    for (const Sound& sound : clips)
        _clips.emplace(sound.name, sound.clip);
    m_vibration = Object()->Get<ContentVibration>();
}
void ContentSound::Play(std::string_view name) {
    const auto clip = _clips.find(name);
    // A name without a sound ends here, even if there is a vibration of that name.
    if (clip == _clips.end()) return;
    AudioManager::Shot(clip->second);
    if (m_vibration) m_vibration->Shot(name);
}

}  // namespace VelmorGames::Marble
