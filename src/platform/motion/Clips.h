#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/motion/Tween.h"
#include "platform/template/CurveField.h"

namespace platform {

// One property of one object below the player, over a clip's time.
struct ClipTrack {
    std::string m_path;  // "" is the player's object
    TweenProperty m_property = TweenProperty::Position;
    TweenValue m_from, m_to;
    Curve m_curve;

    void Describe(Description& d);
};

struct AnimationClip {
    std::string m_name;
    float m_length = 1;
    bool m_loops = false;
    std::vector<ClipTrack> m_tracks;

    void Describe(Description& d);
};

// Plays clips on its object, in scaled time.
class ClipPlayer : public MovingComponent {
public:
    void AddClip(std::shared_ptr<const AnimationClip> clip);
    // False, and nothing plays, for an unknown clip; without a name, the first one.
    bool Play(std::string_view name = {});
    void Stop();
    void Rewind();
    bool IsPlaying() const { return m_current != nullptr; }
    bool IsPlaying(std::string_view name) const { return m_current && m_current->m_name == name; }
    float ClipTime() const { return m_time.Seconds(); }
    void SetClipTime(float seconds);
    float ClipLength(std::string_view name) const;  // 0 for an unknown one
    float Speed() const { return m_speed; }
    void SetSpeed(float speed) { m_speed = speed; }

    void Describe(Description& d) override;
    void OnCreated() override;
    void OnEnabled() override;

private:
    void Move(TimeSpan delta) override;
    void Apply() const;
    const std::shared_ptr<const AnimationClip>* Find(std::string_view name) const;

    std::vector<AnimationClip> m_described;
    std::vector<std::shared_ptr<const AnimationClip>> m_clips;
    std::shared_ptr<const AnimationClip> m_current;
    TimeSpan m_time;
    float m_speed = 1;
    bool m_playsAtOnce = false;
};

// States and parameters of an animated model. Only looks: nothing waits for it.
class Animator : public MovingComponent {
public:
    void SetFloat(std::string_view name, float value) { Parameter(name) = value; }
    void SetInt(std::string_view name, int value) { Parameter(name) = static_cast<float>(value); }
    void SetBool(std::string_view name, bool value) { Parameter(name) = value ? 1.0f : 0.0f; }
    void Trigger(std::string_view name);
    void Play(std::string_view state);
    // Models take up a pose at once, however long the change should take.
    void CrossFade(std::string_view state, float /*seconds*/ = 0) { Play(state); }
    float Value(std::string_view name) const;  // 0 for one never set

    // What the renderer poses: the state played last, and for how long.
    const std::string& State() const { return m_state; }
    float StateTime() const { return m_time; }
    float Speed() const { return m_speed; }
    void SetSpeed(float speed) { m_speed = speed; }

private:
    void Move(TimeSpan delta) override { m_time += delta.Seconds() * m_speed; }
    float& Parameter(std::string_view name);

    std::vector<std::pair<std::string, float>> m_parameters;
    std::string m_state;
    float m_time = 0, m_speed = 1;
};

}  // namespace platform
