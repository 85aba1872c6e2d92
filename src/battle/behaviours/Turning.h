#pragma once

#include "framework/PlatformNames.h"

namespace VelmorGames {

class Actor;

// How an actor turns on the spot, the shorter way round: what the turning, the walking and the flying node
// have in common.
class Turning {
public:
    static constexpr float MIN_TURN_ANGEL = 5;  // degrees; less is turned at once

    // `maxStep`: the most degrees of one tick.
    explicit Turning(float maxStep) : m_maxStep(maxStep) {}

    // False when the actor faces the yaw already; it then does so exactly. A rapid turn takes 0.2 s.
    bool Begin(Actor& actor, float yaw, bool isRapid = false);
    // The actor's new rotation.
    Vec3 Step(Actor& actor, int delta);
    void End() { m_isTurning = false; }
    bool IsTurning() const { return m_isTurning; }

private:
    float m_maxStep;
    bool m_isTurning = false;
    float m_turnAngle = 0;  // degrees left
    float m_turnSpeed = 0;  // degrees a second
    float m_turnDir = 1;    // 1 or -1
};

}  // namespace VelmorGames
