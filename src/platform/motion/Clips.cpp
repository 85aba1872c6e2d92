/*
 * Plays keyframed clips on an object tree and keeps the state of an animated model. A ClipPlayer
 * turns its described clips into shared ones when created, picks one by name in Play, advances its
 * time in Move and writes all its tracks through Apply. The clip being played doubles as the
 * playing flag: it is null whenever nothing plays, and Apply must run only while it is set.
 * Animator writes to no object; it records a state, the time spent in it and named numbers for
 * others to read.
 */
#include "platform/motion/Clips.h"

#include <algorithm>

#include "platform/object/SceneObject.h"
#include "platform/template/Description.h"

namespace platform {

void ClipTrack::Describe(Description& d) {
    d.Field("path", m_path)
        .Field("property", m_property)
        .Field("from", m_from)
        .Field("to", m_to)
        .Field("curve", m_curve);
}

void AnimationClip::Describe(Description& d) {
    d.Field("name", m_name).Field("length", m_length).Field("loops", m_loops).Field("tracks", m_tracks);
}

// --- ClipPlayer

void ClipPlayer::Describe(Description& d) {
    d.Field("clips", m_described).Field("plays", m_playsAtOnce).Field("speed", m_speed);
}

void ClipPlayer::OnCreated() {
    for (const AnimationClip& clip : m_described) {
        AddClip(std::make_shared<AnimationClip>(clip));
    }
}

void ClipPlayer::OnEnabled() {
    MovingComponent::OnEnabled();
    // A clip still under way goes on when the object is enabled again. One that has ended left
    // m_current null, so the first clip starts afresh.
    if (m_playsAtOnce && !m_current) Play();
}

void ClipPlayer::AddClip(std::shared_ptr<const AnimationClip> clip) {
    if (!clip) return;
    for (std::shared_ptr<const AnimationClip>& known : m_clips) {
        if (known->m_name == clip->m_name) {
            // Replaced in its old place, so the first clip, which a nameless Play takes, keeps its
            // position. A clip now playing under that name plays on, as m_current shares its
            // ownership.
            known = std::move(clip);
            return;
        }
    }
    m_clips.push_back(std::move(clip));
}

// The result points into m_clips and holds only until the next AddClip. An empty name matches the
// first clip.
const std::shared_ptr<const AnimationClip>* ClipPlayer::Find(std::string_view name) const {
    const auto it = std::find_if(m_clips.begin(), m_clips.end(),
                                 [&](const auto& clip) { return name.empty() || clip->m_name == name; });
    return it == m_clips.end() ? nullptr : &*it;
}

bool ClipPlayer::Play(std::string_view name) {
    const std::shared_ptr<const AnimationClip>* const clip = Find(name);
    if (!clip) return false;
    // Clips are compared by pointer: playing the current one again goes on from its time, while
    // another, even a replacement of the same name, starts at zero.
    if (m_current != *clip) m_time = {};
    m_current = *clip;
    StartTime();
    Apply();
    return true;
}

// Writes nothing, so the object keeps the last pose applied.
void ClipPlayer::Stop() {
    m_current = nullptr;
    m_time = {};
}

void ClipPlayer::Rewind() {
    SetClipTime(0);
}

void ClipPlayer::SetClipTime(float seconds) {
    m_time = TimeSpan::FromSeconds(seconds);
    if (m_current) Apply();
}

float ClipPlayer::ClipLength(std::string_view name) const {
    const std::shared_ptr<const AnimationClip>* const clip = Find(name);
    return clip ? (*clip)->m_length : 0;
}

void ClipPlayer::Move(TimeSpan delta) {
    if (!m_current) return;
    m_time += TimeSpan::FromSeconds(static_cast<double>(delta.Us()) * m_speed / 1e6);
    const TimeSpan length = TimeSpan::FromSeconds(m_current->m_length);
    if (m_time < length || length <= TimeSpan()) {
        // Time advances in every frame, but a looping clip is posed only when a new step has
        // begun.
        if (!m_current->m_loops || HasNextStepBegun()) Apply();
        if (length <= TimeSpan()) Stop();
    } else if (m_current->m_loops) {
        // The surplus carries over into the next round: at length 2 s, a time of 2.1 s becomes 0.1
        // s.
        m_time = TimeSpan::FromUs(m_time.Us() % length.Us());
        if (HasNextStepBegun()) Apply();
    } else {
        // Cut to the length so that the last pose has share 1, however far the frame overshot.
        // Apply has to come before Stop, which clears the clip it reads.
        m_time = length;
        Apply();
        Stop();
    }
}

void ClipPlayer::Apply() const {
    // A clip without length shows its end pose at once, and the division by zero is avoided.
    const float share = m_current->m_length > 0 ? m_time.Seconds() / m_current->m_length : 1;
    for (const ClipTrack& track : m_current->m_tracks) {
        SceneObject* const target = Object()->FindPath(track.m_path);
        // A path that leads nowhere skips its track; the others still play.
        if (!target) continue;
        WriteTweenProperty(target, track.m_property,
                           TweenValue::Mix(track.m_from, track.m_to, track.m_curve.At(share)));
    }
}

// --- Animator

float& Animator::Parameter(std::string_view name) {
    for (auto& [known, value] : m_parameters) {
        if (known == name) return value;
    }
    return m_parameters.emplace_back(name, 0.0f).second;
}

float Animator::Value(std::string_view name) const {
    for (const auto& [known, value] : m_parameters) {
        if (known == name) return value;
    }
    return 0;
}

void Animator::Trigger(std::string_view name) {
    // Models name their states after the triggers that lead to them.
    constexpr std::string_view SUFFIX = "_Trigger";
    // "Open_Trigger" plays "Open"; a name without the ending is taken as the state itself.
    Play(name.ends_with(SUFFIX) ? name.substr(0, name.size() - SUFFIX.size()) : name);
}

void Animator::Play(std::string_view state) {
    m_state = state;
    // Playing the state that is already set starts its time over too.
    m_time = 0;
}

}  // namespace platform
