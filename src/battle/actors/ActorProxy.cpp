/*
 * Moves an actor's model along curves when it is born and, run the other way, when it leaves.
 * Either Play call stores the height to start from, the direction and the callback, and poses the
 * first frame at once. OnUpdate then advances a progress from 0 to 1 and hands it to Interpolate,
 * which reads the curves.
 */
#include "battle/actors/ActorProxy.h"

#include <algorithm>

#include "battle/actors/Actor.h"
#include "platform/time/Time.h"

namespace VelmorGames {

namespace {
constexpr float MAX_STEP = 0.1f;  // seconds: a stall doesn't skip the motion
constexpr float GONE = 0.001f;    // how large somebody is who has left
}  // namespace

void ActorProxy::Describe(Description& d) {
    ObjectProxy::Describe(d);
    d.Field("animationLength", AnimationLength).Field("ignoreTimeScale", ignoreTimeScale);
    d.Field("heightCurve", heightCurve);
    d.Field("scaleXCurve", scaleXCurve).Field("scaleYCurve", scaleYCurve).Field("scaleZCurve", scaleZCurve);
}

void ActorProxy::PlayForwardBirthAnimation(std::function<void()> callback) {
    Play(false, std::move(callback));
}
void ActorProxy::PlayBackwardsBirthAnimation(std::function<void()> callback) {
    Play(true, std::move(callback));
}
void ActorProxy::Play(bool isReversed, std::function<void()> callback) {
    m_sourcePos = Object()->Position();
    m_interpolationArg = 0;
    m_bornAnimationFinisedCallback = std::move(callback);
    m_started = true;
    m_reversed = isReversed;
    Interpolate(0);
}

void ActorProxy::OnUpdate() {
    if (!m_started) return;
    // The cap grows with the time scale, so it stays 0.1 s of real time: at scale 2 it is 0.2
    // scaled seconds.
    const float step = ignoreTimeScale ? std::min(Time::UnscaledDelta().Seconds(), MAX_STEP)
                                       : std::min(Time::Delta().Seconds(), MAX_STEP * Time::Scale());
    // At 0.5 s length a capped step adds 0.2. A length of 0 or less adds 1 and ends the motion in
    // this update.
    m_interpolationArg += AnimationLength > 0 ? step / AnimationLength : 1;
    if (m_interpolationArg < 1) return Interpolate(m_interpolationArg);
    m_started = false;
    m_interpolationArg = 0;
    if (const auto callback = std::exchange(m_bornAnimationFinisedCallback, nullptr)) callback();
    Interpolate(1);
}

void ActorProxy::Interpolate(float progress) {
    const float at = m_reversed ? 1 - progress : progress;
    Vec3 position = Object()->LocalPosition();
    position.y = heightCurve.At(at) + m_sourcePos.y;
    Object()->SetLocalPosition(position);
    // Leaving, `at` falls from 1 to 0: full size down to 0.5, then half size at 0.25, and never
    // below GONE.
    const float size = m_reversed ? std::clamp(2 * at, GONE, 1.0f) : 1;
    Object()->SetLocalScale(Vec3{scaleXCurve.At(at), scaleYCurve.At(at), scaleZCurve.At(at)} * size);
}

}  // namespace VelmorGames
