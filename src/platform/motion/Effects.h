#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "platform/math/Colour.h"
#include "platform/math/Vec.h"
#include "platform/motion/MovingComponent.h"
#include "platform/rx/Signal.h"

namespace platform {

class Material;

// One spark of a particle system at the present moment, in the system's own space.
struct Particle {
    Vec3 m_position;
    float m_size = 1, m_angle = 0;
    Colour m_colour;
};

// How sparks fly and fade.
struct SparkLook {
    float m_speed = 1, m_spread = 30;  // units a second; degrees from upwards
    float m_gravity = 0;
    float m_startSize = 0.2f, m_endSize = 0;
    Colour m_startColour{}, m_endColour{1, 1, 1, 0};
    float m_stretch = 1;                  // above 1: streaks, so many times longer than wide
    std::optional<float> m_startAngle{};  // degrees; each spark has its own without it
};

// Sparks that follow from time and seed alone: nothing is kept for each of them, so hundreds of
// idle systems cost nothing and a frame can be drawn for any time.
class ParticleSystem : public MovingComponent {
public:
    void Play();  // goes on after a pause, begins anew after its end
    void Pause() { m_isPlaying = false; }
    void Stop();  // no new sparks; those that fly end their way
    void Restart();
    // Neither playing nor paused, and no spark left.
    bool IsStopped() const;
    bool IsPlaying() const { return m_isPlaying; }

    float Duration() const { return m_duration; }
    float Delay() const { return m_delay; }
    float Lifetime() const { return m_lifetime; }
    bool Loops() const { return m_loops; }
    float EmissionRate() const { return m_rate; }
    uint32_t Seed() const { return m_seed; }
    float Speed() const { return m_speed; }
    void SetDuration(float seconds) { m_duration = seconds; }
    void SetDelay(float seconds) { m_delay = seconds; }
    void SetLifetime(float seconds) { m_lifetime = seconds; }
    void SetLoops(bool loops) { m_loops = loops; }
    void SetEmissionRate(float perSecond) { m_rate = perSecond; }
    void SetSeed(uint32_t seed) { m_seed = seed; }
    void SetSpeed(float speed) { m_speed = speed; }
    const SparkLook& Look() const { return m_look; }
    void SetLook(const SparkLook& look) { m_look = look; }

    // Null until somebody asks for one of its own. "_TintColor" and "_Color" colour all sparks; on a canvas
    // nothing shows outside of "_MinX", "_MinY", "_MaxX" and "_MaxY", in pixels of the screen.
    const Material* GetMaterial() const { return m_material.get(); }
    Material& OwnMaterial();

    // For the renderer: what flies now, oldest first, 500 at most.
    void Collect(std::vector<Particle>& particles) const;

    void Describe(Description& d) override;
    void OnEnabled() override;

private:
    void Move(TimeSpan delta) override;
    double EmissionEnd() const;

    float m_duration = 1, m_delay = 0, m_lifetime = 1, m_rate = 10, m_speed = 1;
    bool m_loops = false, m_playsAtOnce = true;
    uint32_t m_seed = 1;
    SparkLook m_look;
    std::shared_ptr<Material> m_material;

    TimeSpan m_time;       // since Play, delay included
    TimeSpan m_shown;      // the time whose sparks are seen
    double m_stopAt = -1;  // when Stop was called, else negative
    bool m_isPlaying = false, m_hasBegun = false;
};

// An effect's own timer and speed, and what happens at its end.
class EffectComponent : public MovingComponent {
public:
    float Length() const { return m_length; }  // 0 never ends
    void SetLength(float seconds) { m_length = seconds; }
    float Speed() const { return m_speed; }
    void SetSpeed(float speed);  // of the particle systems below as well
    void Restart();

    // Raised once; afterwards the object goes, if it is set so.
    Signal<> Ended;
    void SetDestroysObject(bool destroys) { m_destroysObject = destroys; }

    void Describe(Description& d) override;

private:
    void Move(TimeSpan delta) override;

    float m_length = 0, m_speed = 1;
    TimeSpan m_time;
    bool m_destroysObject = false, m_hasEnded = false;
};

}  // namespace platform
