/*
 * Takes an effect from its start to a target in one routine, Strike, which Launch sets going. Each
 * frame it asks GetNewPosition for the next place until that equals the target, then raises
 * OnReach and waits for OnReachRoutine, Death and the clip in turn. NodeEffect supplies a bent way
 * and waits for its trail.
 */
#include "ui/effects/NodeEffect.h"

#include <cmath>
#include <numbers>

#include "platform/app/Random.h"
#include "platform/ui/TrailRenderer.h"

namespace VelmorGames::Marble {

void StrikeEffect::Launch() {
    Start(Strike());
}

void StrikeEffect::Leave(std::string_view child) {
    SceneObject* const left = Object()->FindPath(child);
    if (!left) return;
    // Beside the effect and no longer below it, the child outlives the effect's removal.
    left->SetParent(Object()->Parent());
    left->SetActive(true);
}

Routine StrikeEffect::Strike() {
    PlayNamed("OnAwake");
    Leave("OnAwake");
    m_startPosition = Object()->Position();
    while (true) {
        co_await NextFrame();
        if (m_target) m_targetPosition = m_target->Position();
        const Vec3 position = GetNewPosition(m_targetPosition);
        Object()->SetPosition(position);
        if (position == m_targetPosition) break;
        // This lift doesn't add up in NodeEffect, which works out each place from m_time and not
        // from the current position.
        Object()->SetPosition(position + Vec3{0, Time::Delta().Seconds(), 0});
    }
    Leave("OnDeath");
    PlayNamed("OnDeath");
    OnReach.Raise(m_target.Get());
    if (OnReachRoutine) co_await OnReachRoutine();
    co_await Death();
    co_await Until{[this] { return !IsAnimating(); }};
    // Set last, because Effect::OnUpdate may remove the object as soon as it reads this.
    m_isComplete = true;
}

// --- NodeEffect

void NodeEffect::Describe(Description& d) {
    StrikeEffect::Describe(d);
    d.Field("speedMin", m_speedRange.m_min).Field("speedMax", m_speedRange.m_max);
    d.Field("offsetDistanceMin", m_offsetDistance.m_min).Field("offsetDistanceMax", m_offsetDistance.m_max);
    d.Field("offsetAngleMin", m_offsetAngle.m_min).Field("offsetAngleMax", m_offsetAngle.m_max);
}

void NodeEffect::Initialize() {
    const auto draw = [](const FloatRange& range) { return Random::Range(range.m_min, range.m_max); };
    m_trail = Object()->Get<TrailRenderer>();
    m_speed = draw(m_speedRange);
    const float angle = draw(m_offsetAngle) * std::numbers::pi_v<float> / 180;
    m_offset = Vec3{std::cos(angle), std::sin(angle), 0} * draw(m_offsetDistance);
}

Vec3 NodeEffect::GetNewPosition(const Vec3& targetPosition) {
    m_time = std::max(0.0f, m_time - Time::Delta().Seconds() * m_speed);
    // At 1 this is the start, at 0 the target without any offset. At 0.5 it is the midpoint plus a
    // quarter of m_offset.
    return Vec3::Lerp(targetPosition + m_offset * m_time, m_startPosition, m_time);
}

Routine NodeEffect::Death() {
    if (m_trail) co_await Seconds{m_trail->Seconds()};
}

}  // namespace VelmorGames::Marble
