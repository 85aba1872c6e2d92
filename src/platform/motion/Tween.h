#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>

#include "platform/math/Colour.h"
#include "platform/math/Vec.h"
#include "platform/object/Component.h"
#include "platform/rx/Signal.h"
#include "platform/template/CurveField.h"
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

// A tween set up in a template, played by hand or by itself.
class TweenPlayer : public Component {
public:
    const std::string& TweenId() const { return m_id; }

    void Restart();  // from the start, with its delay
    void PlayForward();
    void PlayBackward();
    void Complete();  // to the end, Finished included
    void Rewind();    // to the start, and stands there
    void Pause() { m_isPlaying = false; }
    bool IsPlaying() const { return m_isPlaying; }
    void SetEndValue(const TweenValue& value) { m_to = value; }

    // Time played, loops included, without the delay.
    float FullPosition() const { return m_position; }
    void SetFullPosition(float seconds);

    // Raised when a play arrives at its end, forwards or backwards.
    Signal<> Finished;

    void Describe(Description& d) override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    friend class MotionList;
    void Move(float delta);
    void Apply();
    void End();
    void CaptureStart();

    std::string m_id;
    TweenProperty m_property = TweenProperty::Position;
    Link<SceneObject> m_target;  // its own object when empty
    TweenValue m_from, m_to;
    float m_duration = 1, m_delay = 0;
    int m_loops = 1;
    LoopKind m_loopKind = LoopKind::Restart;
    Ease m_ease = Ease::OutQuad;
    Curve m_curve;
    bool m_hasCurve = false;
    bool m_hasFrom = false;     // else from where the target stands at first
    bool m_isRelative = false;  // `to` counts from the start
    bool m_playsAtOnce = true;
    bool m_ignoresTimeScale = false;
    std::string m_onFinished;  // a described handler above

    float m_position = 0, m_delayLeft = 0;
    int m_direction = 1;
    bool m_isPlaying = false, m_hasStart = false, m_hasPlayed = false;
    TweenValue m_start;
};

}  // namespace platform
