/*
 * Computes spark positions for particle systems and times whole effects. A ParticleSystem stores
 * only its clock and settings: Move advances the clock and decides when the system is over, and
 * Collect works out each living spark from its number, the seed and the time shown. Play, Stop and
 * Restart steer this through m_hasBegun, m_isPlaying and m_stopAt, which have to be read together.
 * An EffectComponent keeps a separate clock, passes speed and restarts on to the particle systems
 * below it, and raises Ended when its length has passed.
 */
#include "platform/motion/Effects.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

#include "platform/graphics/Material.h"
#include "platform/object/SceneObject.h"
#include "platform/template/Description.h"

namespace platform {
namespace {

constexpr int MAX_PARTICLES = 500;

// 0 to 1 from a spark's number; `which` gives several for each.
float Chance(uint32_t seed, uint32_t number, uint32_t which) {
    // Unsigned arithmetic wraps by definition, so the same three numbers give the same result in
    // every frame. That is what keeps a spark on its path.
    uint32_t h = seed * 0x9E3779B9 + number * 0x85EBCA6B + which * 0xC2B2AE35;
    h = (h ^ (h >> 15)) * 0x2C1B3C6D;
    h = (h ^ (h >> 12)) * 0x297A2D39;
    // The shift leaves 24 bits, as many as a float holds exactly. Divided by 2 to the 24th, the
    // result can be 0 but stays below 1.
    return static_cast<float>((h ^ (h >> 15)) >> 8) / 16777216.0f;
}

TimeSpan Scaled(TimeSpan delta, float speed) {
    // At speed 1 the whole microseconds pass through untouched, without a detour through floating
    // point.
    return speed == 1 ? delta : TimeSpan::FromSeconds(static_cast<double>(delta.Us()) * speed / 1e6);
}

}  // namespace

// --- ParticleSystem

void ParticleSystem::Describe(Description& d) {
    d.Field("duration", m_duration)
        .Field("delay", m_delay)
        .Field("lifetime", m_lifetime)
        .Field("loops", m_loops);
    d.Field("rate", m_rate).Field("speed", m_speed).Field("seed", m_seed).Field("plays", m_playsAtOnce);
    d.Field("startSpeed", m_look.m_speed).Field("spread", m_look.m_spread).Field("gravity", m_look.m_gravity);
    d.Field("startSize", m_look.m_startSize).Field("endSize", m_look.m_endSize);
    d.Field("startColour", m_look.m_startColour).Field("endColour", m_look.m_endColour);
    d.Field("stretch", m_look.m_stretch);
}

void ParticleSystem::OnEnabled() {
    MovingComponent::OnEnabled();
    if (m_playsAtOnce && !m_hasBegun) Play();
}

void ParticleSystem::Play() {
    // A stopped system whose sparks still fly counts as playing, so Play leaves it alone; Restart
    // cuts it short.
    if (m_isPlaying) return;
    // Only a paused system that wasn't stopped keeps its time. After a stop or an end m_stopAt is
    // at least 0, and the clock starts over.
    if (m_stopAt >= 0 || !m_hasBegun) {
        m_time = m_shown = {};
        m_stopAt = -1;
    }
    m_hasBegun = m_isPlaying = true;
    StartTime();
}

void ParticleSystem::Stop() {
    // The first call counts: a later one would move the end of emission and bring sparks back.
    if (m_hasBegun && m_stopAt < 0) m_stopAt = m_time.ExactSeconds();
}

void ParticleSystem::Restart() {
    // Both flags must go first: m_isPlaying would make Play return at once, and m_hasBegun would
    // make it keep the old time.
    m_isPlaying = m_hasBegun = false;
    Play();
}

Material& ParticleSystem::OwnMaterial() {
    if (!m_material) m_material = std::make_shared<Material>(Shader::Find("Particles/Glow"));
    return *m_material;
}

bool ParticleSystem::IsStopped() const {
    return !m_isPlaying && (!m_hasBegun || m_stopAt >= 0);
}

// When the last spark is born, in the system's time.
double ParticleSystem::EmissionEnd() const {
    if (m_stopAt >= 0) return m_stopAt;
    // With duration 2 and delay 0.5 the births end at 2.5; a loop ends only through Stop.
    return m_loops ? std::numeric_limits<double>::infinity() : m_delay + m_duration;
}

void ParticleSystem::Move(TimeSpan delta) {
    if (!m_isPlaying) return;
    m_time += Scaled(delta, m_speed);
    // A loop shows a new time only at each step, and Collect gives the same sparks in between.
    if (!m_loops || HasNextStepBegun()) m_shown = m_time;
    const double end = EmissionEnd();
    // The last spark needs its whole lifetime after the end of emission. An endless loop makes
    // this sum infinite, so it is capped before it becomes a TimeSpan.
    if (m_time >= TimeSpan::FromSeconds(std::min(end + m_lifetime, 1e9))) {
        m_isPlaying = false;
        // A value of 0 or more marks the system as ended rather than paused, for IsStopped and for
        // the next Play.
        m_stopAt = std::min(end, m_time.ExactSeconds());
    }
}

// Appends to the vector without clearing it.
void ParticleSystem::Collect(std::vector<Particle>& particles) const {
    if (!m_hasBegun || m_rate <= 0 || m_lifetime <= 0 || IsStopped()) return;
    const double now = m_shown.ExactSeconds() - m_delay, end = std::min(now, EmissionEnd() - m_delay);
    if (now < 0) return;
    // Spark n is born n / rate seconds after the delay. At rate 10, lifetime 1 and 2.55 s, last is
    // 25 and first is 16, so ten sparks fly. Beyond the limit the oldest are left out.
    const auto last = static_cast<int64_t>(end * m_rate);
    const int64_t first = std::max(
        {int64_t{0}, static_cast<int64_t>(std::ceil((now - m_lifetime) * m_rate)), last - MAX_PARTICLES + 1});
    for (int64_t number = first; number <= last; ++number) {
        const auto age = static_cast<float>(now - static_cast<double>(number) / m_rate);
        // A spark exactly as old as its lifetime still gets a number in the range above and is
        // dropped here.
        if (age < 0 || age >= m_lifetime) continue;
        const uint32_t n = static_cast<uint32_t>(number);
        constexpr float RADIANS = std::numbers::pi_v<float> / 180;
        // Each property draws with its own last argument; sharing one would tie, say, the tilt to
        // the turn.
        const float tilt = m_look.m_spread * RADIANS * Chance(m_seed, n, 0),
                    turn = 360 * RADIANS * Chance(m_seed, n, 1);
        const Vec3 direction{std::sin(tilt) * std::cos(turn), std::cos(tilt),
                             std::sin(tilt) * std::sin(turn)};
        // Between 0.7 and 1.3 times the set speed.
        const float speed = m_look.m_speed * (0.7f + 0.6f * Chance(m_seed, n, 2)), share = age / m_lifetime;
        Particle particle;
        // The fall is g * age * age / 2: gravity 10 after 0.5 s lowers the spark by 1.25.
        particle.m_position = direction * (speed * age) - Vec3{0, m_look.m_gravity * age * age / 2, 0};
        particle.m_size = Lerp(m_look.m_startSize, m_look.m_endSize, share);
        particle.m_angle = m_look.m_startAngle.value_or(360 * Chance(m_seed, n, 3));
        particle.m_colour = Colour::Lerp(m_look.m_startColour, m_look.m_endColour, share);
        particles.push_back(particle);
    }
}

// --- EffectComponent

void EffectComponent::Describe(Description& d) {
    d.Field("length", m_length).Field("speed", m_speed).Field("destroysObject", m_destroysObject);
}

void EffectComponent::SetSpeed(float speed) {
    m_speed = speed;
    for (ParticleSystem* particles : Object()->InChildren<ParticleSystem>(true)) {
        particles->SetSpeed(speed);
    }
}

void EffectComponent::Restart() {
    m_time = {};
    // Lets Ended be raised again for the new run.
    m_hasEnded = false;
    StartTime();
    for (ParticleSystem* particles : Object()->InChildren<ParticleSystem>(true)) {
        particles->Restart();
    }
}

void EffectComponent::Move(TimeSpan delta) {
    m_time += Scaled(delta, m_speed);
    if (m_hasEnded || m_length <= 0 || m_time < TimeSpan::FromSeconds(m_length)) return;
    // Set before raising, so that a handler calling Restart can clear it and have that last.
    m_hasEnded = true;
    // A handler may destroy this component; the reference tells whether its members may still be
    // touched.
    const Ref<EffectComponent> self(this);
    Ended.Raise();
    if (self && m_destroysObject) Object()->Destroy();
}

}  // namespace platform
