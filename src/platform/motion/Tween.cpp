/*
 * Changes object properties over time, either through Tween handles made in code or through a
 * described TweenPlayer component. Both work alike: a position in time becomes a share of the way
 * in ShareAt, Eased bends the share, TweenValue::Mix turns it into a value, and WriteTweenProperty
 * puts that on the object. Tween states live in one shared list that MoveTweens walks each frame,
 * while handles merely share ownership of a state. A TweenPlayer holds its state itself and is
 * moved as a MovingComponent; it can also run backwards and be set to any position.
 */
#include "platform/motion/Tween.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <numbers>
#include <utility>
#include <vector>

#include "platform/log/Log.h"
#include "platform/object/UiRect.h"
#include "platform/template/Description.h"

namespace platform {

// --- Eases and properties

std::span<const EnumName<Ease>> EnumNames(Ease) {
    // Static, because the returned span points into the table and outlives the call. The parameter
    // only selects the overload.
    static constexpr EnumName<Ease> NAMES[] = {
        {Ease::Linear, "linear"},           {Ease::InQuad, "in-quad"},       {Ease::OutQuad, "out-quad"},
        {Ease::InOutQuad, "in-out-quad"},   {Ease::InCubic, "in-cubic"},     {Ease::OutCubic, "out-cubic"},
        {Ease::InOutCubic, "in-out-cubic"}, {Ease::InSine, "in-sine"},       {Ease::OutSine, "out-sine"},
        {Ease::InOutSine, "in-out-sine"},   {Ease::InBack, "in-back"},       {Ease::OutBack, "out-back"},
        {Ease::OutElastic, "out-elastic"},  {Ease::OutBounce, "out-bounce"},
    };
    return NAMES;
}

std::span<const EnumName<TweenProperty>> EnumNames(TweenProperty) {
    static constexpr EnumName<TweenProperty> NAMES[] = {
        {TweenProperty::Position, "position"}, {TweenProperty::WorldPosition, "world-position"},
        {TweenProperty::Scale, "scale"},       {TweenProperty::Angles, "angles"},
        {TweenProperty::Size, "size"},         {TweenProperty::Colour, "colour"},
        {TweenProperty::Alpha, "alpha"},
    };
    return NAMES;
}

std::span<const EnumName<LoopKind>> EnumNames(LoopKind) {
    static constexpr EnumName<LoopKind> NAMES[] = {{LoopKind::Restart, "restart"},
                                                   {LoopKind::BackAndForth, "back-and-forth"}};
    return NAMES;
}

float Eased(Ease ease, float t) {
    constexpr float PI = std::numbers::pi_v<float>, OVERSHOOT = 1.70158f;
    // The out variants are the in variants run from the far end, hence the use of what is left of
    // the way.
    const float rest = 1 - t;
    switch (ease) {
        case Ease::Linear:
            return t;
        case Ease::InQuad:
            return t * t;
        case Ease::OutQuad:
            return 1 - rest * rest;
        case Ease::InOutQuad:
            // The halves meet in the middle: at t 0.5 both give 0.5.
            return t < 0.5f ? 2 * t * t : 1 - 2 * rest * rest;
        case Ease::InCubic:
            return t * t * t;
        case Ease::OutCubic:
            return 1 - rest * rest * rest;
        case Ease::InOutCubic:
            return t < 0.5f ? 4 * t * t * t : 1 - 4 * rest * rest * rest;
        case Ease::InSine:
            // The end is answered outright instead of leaving it to the rounding of the cosine.
            return t >= 1 ? 1 : 1 - std::cos(t * PI / 2);
        case Ease::OutSine:
            return std::sin(t * PI / 2);
        case Ease::InOutSine:
            return (1 - std::cos(t * PI)) / 2;
        case Ease::InBack:
            // Dips below the start first: t 0.5 gives 0.25 * (1.35079 - 1.70158), about -0.088.
            // The out variant passes the end by as much.
            return t * t * ((OVERSHOOT + 1) * t - OVERSHOOT);
        case Ease::OutBack:
            return 1 - rest * rest * ((OVERSHOOT + 1) * rest - OVERSHOOT);
        case Ease::OutElastic:
            // The ends are answered directly, as the formula gives about 1.0005 at t 1 and the
            // target would stop slightly off.
            return t <= 0 || t >= 1 ? t : std::exp2(-10 * t) * std::sin((t * 10 - 0.75f) * 2 * PI / 3) + 1;
        case Ease::OutBounce: {
            // Four arcs, each lower than the one before.
            constexpr float N = 7.5625f, D = 2.75f;
            // N is D squared, so the first arc reaches 1 exactly where the second begins, and the
            // others join at 1 as well.
            if (t < 1 / D) return N * t * t;
            const float centre = t < 2 / D ? 1.5f : t < 2.5f / D ? 2.25f : 2.625f;
            const float height = t < 2 / D ? 0.75f : t < 2.5f / D ? 0.9375f : 0.984375f;
            const float off = t - centre / D;
            // At t 0.5 the centre is 1.5 / 2.75, off is about -0.045, and the result is 0.015625 +
            // 0.75 = 0.765625.
            return N * off * off + height;
        }
    }
    return t;
}

// The share isn't clamped here, unlike in the vector Lerps, because the back and elastic eases
// need to go past the ends.
TweenValue TweenValue::Mix(const TweenValue& from, const TweenValue& to, float t) {
    // The end is met exactly.
    const auto mix = [t](float a, float b) { return t == 1 ? b : a + (b - a) * t; };
    TweenValue mixed;
    mixed.x = mix(from.x, to.x);
    mixed.y = mix(from.y, to.y);
    mixed.z = mix(from.z, to.z);
    mixed.w = mix(from.w, to.w);
    return mixed;
}

// Takes a colour with # or one to four numbers parted by commas. `value` is written only on
// success.
bool ParseField(std::string_view text, TweenValue& value) {
    text = detail::TrimText(text);
    if (text.starts_with('#')) {
        Colour colour;
        if (!ParseField(text, colour)) return false;
        value = colour;
        return true;
    }
    // Numbers left out stay zero: "1,2" becomes 1, 2, 0, 0.
    std::array<float, 4> parts{};
    for (size_t i = 0; i < parts.size(); ++i) {
        const size_t comma = text.find(',');
        if (!detail::ParseNumber(text.substr(0, comma), parts[i])) return false;
        if (comma == std::string_view::npos) {
            value.x = parts[0], value.y = parts[1], value.z = parts[2], value.w = parts[3];
            return true;
        }
        text.remove_prefix(comma + 1);
    }
    // Reached when a comma follows the fourth number.
    return false;
}

std::string PrintField(const TweenValue& value) {
    return PrintField(Vec3{value.x, value.y, value.z}) + "," + detail::PrintNumber(value.w);
}

// The target must not be null. A property it lacks reads as a neutral value: size zero, the
// default colour, alpha 1. Whatever is chosen here has to match WriteTweenProperty, or a tween
// would start from one value and change another.
TweenValue ReadTweenProperty(SceneObject* target, TweenProperty property) {
    switch (property) {
        case TweenProperty::Position:
            // An object with a rect is placed by its anchored position, so only x and y count for
            // it.
            return target->Rect() ? TweenValue(target->Rect()->AnchoredPosition())
                                  : TweenValue(target->LocalPosition());
        case TweenProperty::WorldPosition:
            return target->Position();
        case TweenProperty::Scale:
            return target->LocalScale();
        case TweenProperty::Angles:
            return target->LocalAngles();
        case TweenProperty::Size:
            return target->Rect() ? target->Rect()->Size() : Vec2{};
        case TweenProperty::Colour: {
            const ITinted* const tinted = target->Get<ITinted>();
            return tinted ? tinted->Tint() : Colour{};
        }
        case TweenProperty::Alpha: {
            // A fading component goes before a tint, here and when writing, so that both use the
            // same alpha.
            if (const IFading* const fading = target->Get<IFading>()) return fading->Alpha();
            const ITinted* const tinted = target->Get<ITinted>();
            return tinted ? tinted->Tint().a : 1.0f;
        }
    }
    return {};
}

// Writes nothing where the target has no rect to size or nothing to tint or fade. Alpha travels in
// x, not in w.
void WriteTweenProperty(SceneObject* target, TweenProperty property, const TweenValue& value) {
    switch (property) {
        case TweenProperty::Position:
            if (target->Rect()) return target->Rect()->SetAnchoredPosition({value.x, value.y});
            return target->SetLocalPosition({value.x, value.y, value.z});
        case TweenProperty::WorldPosition:
            return target->SetPosition({value.x, value.y, value.z});
        case TweenProperty::Scale:
            return target->SetLocalScale({value.x, value.y, value.z});
        case TweenProperty::Angles:
            return target->SetLocalAngles({value.x, value.y, value.z});
        case TweenProperty::Size:
            if (target->Rect()) target->Rect()->SetSize({value.x, value.y});
            return;
        case TweenProperty::Colour:
            if (ITinted* const tinted = target->Get<ITinted>())
                tinted->SetTint({value.x, value.y, value.z, value.w});
            return;
        case TweenProperty::Alpha:
            if (IFading* const fading = target->Get<IFading>()) return fading->SetAlpha(value.x);
            if (ITinted* const tinted = target->Get<ITinted>())
                tinted->SetTint(tinted->Tint().WithAlpha(value.x));
            return;
    }
}

// --- Time through loops, for both kinds of tween

namespace {

// Share of the way, 0 to 1, after `position` of `loops` rounds of `duration` each.
float ShareAt(TimeSpan position, TimeSpan duration, int loops, LoopKind kind) {
    // Without duration the end state holds at once: an even number of rounds back and forth ends
    // where it began, all else at the far end.
    if (duration <= TimeSpan()) return kind == LoopKind::BackAndForth && loops % 2 == 0 ? 0.0f : 1.0f;
    // For a duration of 2 s, 5 s lie in round 2 with 1 s done, a share of 0.5.
    int64_t round = position.Us() / duration.Us();
    int64_t within = position.Us() % duration.Us();
    // Three such rounds end at 6 s, which divides into round 3 with nothing done. Unless moved
    // back to round 2, the share would be 0 and the value would jump to its start in the last
    // frame.
    if (within == 0 && round > 0 && round == loops) {
        --round;  // the very end belongs to the last round
        within = duration.Us();
    }
    const float share = static_cast<float>(static_cast<double>(within) / static_cast<double>(duration.Us()));
    // Odd rounds run backwards: 0.25 into round 1 is a share of 0.75.
    return kind == LoopKind::BackAndForth && round % 2 == 1 ? 1 - share : share;
}

TimeSpan WholeTime(TimeSpan duration, int loops) {
    // A negative count means endless, and the largest time stands for an end that isn't reached.
    return loops < 0 ? TimeSpan::FromUs(std::numeric_limits<int64_t>::max())
                     : TimeSpan::FromUs(duration.Us() * loops);
}

}  // namespace

// --- Tween

struct Tween::State {
    Owner m_owner;
    std::function<void()> m_begin;  // takes the start value
    std::function<void(float)> m_apply;
    std::function<void()> m_finished;
    // m_position counts the delay first and, once that is over, the time through the rounds.
    TimeSpan m_duration, m_delay, m_position;
    int64_t m_startedIn = 0;
    int m_loops = 1;
    LoopKind m_loopKind = LoopKind::Restart;
    Ease m_ease = Ease::OutQuad;
    bool m_ignoresTimeScale = false, m_hasBegun = false, m_isRunning = true;

    void ApplyNow() {
        // The start value is taken at the first application, after any delay, so changes made to
        // the property until then are respected.
        if (!m_hasBegun && m_begin) m_begin();
        m_hasBegun = true;
        m_apply(Eased(m_ease, ShareAt(m_position, m_duration, m_loops, m_loopKind)));
    }
    void Finish() {
        // Cleared before the callback, which thus sees the tween as ended and can't complete it a
        // second time.
        m_isRunning = false;
        // Applying the last value may have destroyed the owner; the callback is then left out.
        if (m_finished && !m_owner.IsGone()) m_finished();
    }
};

namespace {

std::vector<std::shared_ptr<Tween::State>>& Tweens() {
    static std::vector<std::shared_ptr<Tween::State>> tweens;
    return tweens;
}

void MoveTween(Tween::State& tween) {
    if (tween.m_owner.IsGone()) {
        // A tween whose owner has gone ends without its finished callback.
        tween.m_isRunning = false;
        return;
    }
    // In the frame of its creation the position stays at zero, as the delta lies before the start.
    if (tween.m_startedIn != Time::Frame()) {
        tween.m_position += tween.m_ignoresTimeScale ? Time::UnscaledDelta() : Time::Delta();
    }
    if (tween.m_delay > TimeSpan()) {
        if (tween.m_position < tween.m_delay) return;
        // What exceeds the delay counts for the way: a delay of 0.5 s at 0.52 s leaves 0.02 s.
        // Clearing m_delay keeps this from happening twice.
        tween.m_position = tween.m_position - tween.m_delay;
        tween.m_delay = {};
    }
    const TimeSpan end = WholeTime(tween.m_duration, tween.m_loops);
    // Capped so that the comparison with the end below can be exact.
    tween.m_position = std::min(tween.m_position, end);
    tween.ApplyNow();
    // The apply function may itself have stopped or completed the tween, and then Finish must not
    // run for it.
    if (tween.m_isRunning && tween.m_position == end) tween.Finish();
}

}  // namespace

namespace detail {

void MoveTweens() {
    std::vector<std::shared_ptr<Tween::State>>& tweens = Tweens();
    // Tweens created by callbacks during the walk have to wait for the next frame.
    const size_t count = tweens.size();
    for (size_t i = 0; i < count; ++i) {
        // A copy keeps the state alive and in reach even if a callback adds tweens and the vector
        // reallocates.
        const std::shared_ptr<Tween::State> tween = tweens[i];
        if (!tween->m_isRunning) continue;
        try {
            MoveTween(*tween);
        } catch (...) {
            // Ended, or it would throw again in each frame.
            tween->m_isRunning = false;
            Log::Caught("tween");
        }
    }
    std::erase_if(tweens, [](const auto& tween) { return !tween->m_isRunning; });
}

}  // namespace detail

Tween Tween::Run(const Owner& owner, float seconds, std::function<void(float)> apply) {
    const auto state = std::make_shared<State>(State{owner, nullptr, std::move(apply), nullptr, {}, {}, {}});
    // A negative length becomes zero, and the tween then ends the first time it is applied.
    state->m_duration = TimeSpan::FromSeconds(std::max(0.0f, seconds));
    state->m_startedIn = Time::Frame();
    // Nothing is applied yet, so ease, delay and loops chained onto the result count from the
    // first value on.
    Tweens().push_back(state);
    return Tween(state);
}

Tween Tween::To(SceneObject* target, TweenProperty property, const TweenValue& value, float seconds) {
    // Shared by the two functions below: one stores the start value, the other mixes from it.
    // Separate copies would leave the mix at zero.
    const auto start = std::make_shared<TweenValue>();
    // The plain pointer relies on the target being the owner, since MoveTween checks the owner
    // before it applies anything.
    Tween tween = Run(target, seconds, [target, property, start, value](float share) {
        WriteTweenProperty(target, property, TweenValue::Mix(*start, value, share));
    });
    tween.m_state->m_begin = [target, property, start] { *start = ReadTweenProperty(target, property); };
    return tween;
}

Tween Tween::To(Component* target, TweenProperty property, const TweenValue& value, float seconds) {
    // The object becomes the owner, not the component, which must not be null.
    return To(target->Object(), property, value, seconds);
}

Tween& Tween::SetEase(Ease ease) {
    if (m_state) m_state->m_ease = ease;
    return *this;
}

Tween& Tween::SetDelay(float seconds) {
    if (m_state) m_state->m_delay = TimeSpan::FromSeconds(seconds);
    return *this;
}

// A negative count repeats without end. Going back and forth, each direction is a round, so there
// and back takes 2.
Tween& Tween::SetLoops(int count, LoopKind kind) {
    if (m_state) {
        m_state->m_loops = count;
        m_state->m_loopKind = kind;
    }
    return *this;
}

Tween& Tween::IgnoreTimeScale() {
    if (m_state) m_state->m_ignoresTimeScale = true;
    return *this;
}

// Replaces an earlier callback. It is called when the end is reached or through Complete, but not
// after Stop.
Tween& Tween::OnFinished(std::function<void()> finished) {
    if (m_state) m_state->m_finished = std::move(finished);
    return *this;
}

bool Tween::IsRunning() const {
    return m_state && m_state->m_isRunning && !m_state->m_owner.IsGone();
}

void Tween::Stop() const {
    // The value stays as last applied, and the next MoveTweens drops the state from its list.
    if (m_state) m_state->m_isRunning = false;
}

void Tween::Complete() const {
    if (!IsRunning()) return;
    // An endless tween has no end value to jump to, so it stops where it is.
    if (m_state->m_loops < 0) return Stop();
    // The callback may destroy this handle, so the state is held separately.
    const std::shared_ptr<State> state = m_state;
    // Jumps over a delay too; ApplyNow still takes the start value first if that hasn't happened.
    state->m_position = WholeTime(state->m_duration, state->m_loops);
    try {
        state->ApplyNow();
        state->Finish();
    } catch (...) {
        state->m_isRunning = false;
        Log::Caught("tween");
    }
}

// --- TweenPlayer

void TweenPlayer::Describe(Description& d) {
    d.Field("id", m_id).Field("property", m_property).Link("target", m_target, Optional);
    d.Field("from", m_from).Field("hasFrom", m_hasFrom).Field("to", m_to).Field("relative", m_isRelative);
    d.Field("duration", m_duration).Field("delay", m_delay).Field("ease", m_ease);
    d.Field("loops", m_loops).Field("loopKind", m_loopKind).Field("steps", m_steps);
    d.Field("plays", m_playsAtOnce)
        .Field("ignoresTimeScale", m_ignoresTimeScale)
        .Field("finished", m_onFinished);
}

void TweenPlayer::OnEnabled() {
    MovingComponent::OnEnabled();
    // Enabling again doesn't restart a player that has already taken its start value.
    if (m_playsAtOnce && !m_hasStart) Restart();
}

SceneObject* TweenPlayer::Target() const {
    return m_target ? m_target.Get() : Object();
}

TimeSpan TweenPlayer::End() const {
    return WholeTime(TimeSpan::FromSeconds(m_duration), m_loops);
}

void TweenPlayer::Play(int direction) {
    if (!m_hasStart) {
        // Taken once and then kept, so that replaying a relative change doesn't pile one upon
        // another.
        m_start = m_hasFrom ? m_from : ReadTweenProperty(Target(), m_property);
        // Only the first Play sets the delay; going on after a pause continues what was left of
        // it.
        m_delayLeft = TimeSpan::FromSeconds(m_delay);
        m_hasStart = true;
    }
    m_direction = direction;
    m_isPlaying = true;
    StartTime();
    MovingComponent::OnEnabled();  // played before its object was ever active
}

void TweenPlayer::Restart() {
    m_position = {};
    Play(1);
    // Set again, because Play leaves the delay alone when the start value is already known.
    m_delayLeft = TimeSpan::FromSeconds(m_delay);
    // Shows the start at once; with a delay the target stays as it is until the delay is over.
    if (m_delay <= 0) Apply();
}

void TweenPlayer::PlayForward() {
    Play(1);
}

void TweenPlayer::PlayBackward() {
    Play(-1);
    // The way back starts without waiting, from wherever the position is.
    m_delayLeft = {};
}

void TweenPlayer::Complete() {
    if (!m_hasStart) Play(1);
    if (m_loops < 0) return Pause();
    // Asked before the position changes. A player already resting at its end writes the value
    // again but doesn't raise Finished a second time.
    const bool wasAtEnd = !m_isPlaying && m_position == End();
    m_position = End();
    Apply();
    if (!wasAtEnd) Finish();
}

void TweenPlayer::Rewind() {
    m_isPlaying = false;
    m_position = {};
    if (m_hasStart) Apply();
}

void TweenPlayer::SetFullPosition(float seconds) {
    if (!m_hasStart) {
        // Played only to take the start value, then halted at once. A player that already has one
        // keeps running or resting as it was.
        Play(1);
        m_isPlaying = false;
    }
    // Counts through all rounds without the delay: with 3 rounds of 1 s, 4 is cut to 3.
    m_position = std::clamp(TimeSpan::FromSeconds(seconds), TimeSpan(), End());
    Apply();
}

void TweenPlayer::Move(TimeSpan delta) {
    if (!m_isPlaying) return;
    if (m_delayLeft > delta) {
        m_delayLeft = m_delayLeft - delta;
        return;
    }
    // The part of the frame after the delay is used for the way: 0.01 s left of a delay and a
    // delta of 0.016 s move it by 0.006 s.
    delta = delta - m_delayLeft;
    m_delayLeft = {};
    const TimeSpan end = End();
    m_position =
        m_direction > 0 ? std::min(m_position + delta, end) : std::max(m_position - delta, TimeSpan());
    // With steps set, only some frames write the value, but the end is written whether or not a
    // step has begun.
    if (m_steps == 0 || HasNextStepBegun(m_steps) || m_position == end) Apply();
    // Only the way forward raises Finished; the way back ends silently.
    if (m_direction > 0 && m_position == end) {
        Finish();
    } else if (m_direction < 0 && m_position == TimeSpan()) {
        m_isPlaying = false;
    }
}

void TweenPlayer::Apply() {
    TweenValue end = m_to;
    // A relative target adds to the start value: starting at 10, a 5 leads to 15.
    if (m_isRelative) end.x += m_start.x, end.y += m_start.y, end.z += m_start.z, end.w += m_start.w;
    const float share = ShareAt(m_position, TimeSpan::FromSeconds(m_duration), m_loops, m_loopKind);
    WriteTweenProperty(Target(), m_property, TweenValue::Mix(m_start, end, Eased(m_ease, share)));
}

void TweenPlayer::Finish() {
    // Cleared first, so that a handler can play it again and have that last.
    m_isPlaying = false;
    const Ref<TweenPlayer> self(this);
    Finished.Raise();
    // A handler of Finished may have destroyed this player, and m_onFinished with it.
    if (self && !m_onFinished.empty()) CallNearestHandler(Object(), m_onFinished, {});
}

}  // namespace platform
