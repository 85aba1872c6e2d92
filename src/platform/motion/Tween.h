#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>

#include "platform/math/Colour.h"
#include "platform/math/Vec.h"
#include "platform/motion/MovingComponent.h"
#include "platform/rx/Signal.h"
#include "platform/template/FieldType.h"

namespace platform {

// What tweens of colour and alpha change; pictures, texts and canvas groups have them.
class ITinted {
public:
    virtual ~ITinted() = default;
    virtual Colour Tint() const = 0;
    virtual void SetTint(const Colour& tint) = 0;
};
class IFading {
public:
    virtual ~IFading() = default;
    virtual float Alpha() const = 0;
    virtual void SetAlpha(float alpha) = 0;
};

enum class Ease {
    Linear,
    InQuad,
    OutQuad,
    InOutQuad,
    InCubic,
    OutCubic,
    InOutCubic,
    InSine,
    OutSine,
    InOutSine,
    InBack,
    OutBack,
    OutElastic,
    OutBounce
};
std::span<const EnumName<Ease>> EnumNames(Ease);
// 0 at 0 and 1 at 1; the Back and Elastic ones leave that range between.
float Eased(Ease ease, float t);

enum class TweenProperty {
    Position,  // of a UI object its anchored position, else the local one
    WorldPosition,
    Scale,
    Angles,
    Size,  // of a UI object
    Colour,
    Alpha
};
std::span<const EnumName<TweenProperty>> EnumNames(TweenProperty);

// A value of any of these properties.
struct TweenValue {
    float x = 0, y = 0, z = 0, w = 0;

    TweenValue() = default;
    TweenValue(float v) : x(v) {}
    TweenValue(Vec2 v) : x(v.x), y(v.y) {}
    TweenValue(const Vec3& v) : x(v.x), y(v.y), z(v.z) {}
    TweenValue(const Colour& c) : x(c.r), y(c.g), z(c.b), w(c.a) {}
    bool operator==(const TweenValue&) const = default;
    // Goes beyond both ends, as bouncing eases do.
    static TweenValue Mix(const TweenValue& from, const TweenValue& to, float t);
};
// "1,2,3", "#FF8800" or a single number.
bool ParseField(std::string_view text, TweenValue& value);
std::string PrintField(const TweenValue& value);
// What the object lacks reads as nothing and takes no value.
TweenValue ReadTweenProperty(SceneObject* target, TweenProperty property);
void WriteTweenProperty(SceneObject* target, TweenProperty property, const TweenValue& value);

enum class LoopKind { Restart, BackAndForth };
std::span<const EnumName<LoopKind>> EnumNames(LoopKind);

// A change over time, moved in the frame's motion phase. It starts from what is there when it
// first moves. Copies name the same tween; dropping them stops nothing.
//
//     Tween::To(m_panel, TweenProperty::Alpha, 0, 0.3f).OnFinished([this] { Close(); });
class Tween {
public:
    Tween() = default;
    static Tween To(SceneObject* target, TweenProperty property, const TweenValue& value, float seconds);
    static Tween To(Component* target, TweenProperty property, const TweenValue& value, float seconds);
    // `apply` gets the eased share from 0 to 1 each frame, 1 at last.
    static Tween Run(const Owner& owner, float seconds, std::function<void(float)> apply);

    // To be set before the tween first moves.
    Tween& SetEase(Ease ease);
    Tween& SetDelay(float seconds);
    Tween& SetLoops(int count, LoopKind kind = LoopKind::Restart);  // -1 for ever
    Tween& IgnoreTimeScale();
    // Once, at the end; never when the target goes first or the tween is stopped.
    Tween& OnFinished(std::function<void()> finished);

    bool IsRunning() const;
    void Stop() const;      // where it is
    void Complete() const;  // to the end, inside the call; one that loops for ever just stops

    struct State;

private:
    explicit Tween(std::shared_ptr<State> state) : m_state(std::move(state)) {}
    std::shared_ptr<State> m_state;
};

// A tween set up in a template, played by hand or by itself. It goes on while its object is inactive.
class TweenPlayer : public MovingComponent {
public:
    TweenPlayer() { m_movesWhileInactive = true; }

    const std::string& TweenId() const { return m_id; }

    void Restart();  // from the start, with its delay
    void PlayForward();
    void PlayBackward();
    void Complete();  // to the end, Finished included
    void Rewind();    // to the start, where it stays
    void Pause() { m_isPlaying = false; }
    bool IsPlaying() const { return m_isPlaying; }
    void SetEndValue(const TweenValue& value) { m_to = value; }

    // Time played, loops included, without the delay.
    float FullPosition() const { return m_position.Seconds(); }
    void SetFullPosition(float seconds);

    // Raised when a play forwards arrives at its end.
    Signal<> Finished;

    void Describe(Description& d) override;
    void OnEnabled() override;

private:
    void Move(TimeSpan delta) override;
    TimeSpan End() const;
    void Play(int direction);
    void Apply();
    void Finish();
    SceneObject* Target() const;

    std::string m_id;
    TweenProperty m_property = TweenProperty::Position;
    Link<SceneObject> m_target;  // its own object when empty
    TweenValue m_from, m_to;
    float m_duration = 1, m_delay = 0;
    int m_loops = 1;
    int m_steps = 0;  // a second, for what never ends: a screen at rest stays cheap; 0 is each frame
    LoopKind m_loopKind = LoopKind::Restart;
    Ease m_ease = Ease::OutQuad;
    bool m_hasFrom = false;     // else it starts from what the target has when first played
    bool m_isRelative = false;  // the end counts from the start
    bool m_playsAtOnce = true;
    std::string m_onFinished;  // a described handler, on this object or above

    TimeSpan m_position, m_delayLeft;
    int m_direction = 1;
    bool m_isPlaying = false, m_hasStart = false;
    TweenValue m_start;
};

}  // namespace platform
