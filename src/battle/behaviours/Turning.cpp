/*
 * Works out the shorter way round to a yaw and turns the actor along it in steps. Begin sets the
 * angle, speed and direction; Step uses the angle up and then clears m_isTurning.
 */
#include "battle/behaviours/Turning.h"

#include <algorithm>

#include "battle/actors/Actor.h"
#include "battle/actors/ActorProperty.h"
#include "framework/util/MathUtil.h"

namespace VelmorGames {

bool Turning::Begin(Actor& actor, float yaw, bool isRapid) {
    const float present = actor.GetRotation().y;
    float angle = yaw > present ? yaw - present : present - yaw;
    m_turnDir = yaw > present ? 1.0f : -1.0f;
    // From 350 to 10 the difference is 340 downwards, which becomes 20 upwards. The two yaws must
    // lie within 360 degrees of each other, or the angle turns negative.
    if (angle > 180) {
        angle = 360 - angle;
        m_turnDir = -m_turnDir;
    }

    m_isTurning = angle >= MIN_TURN_ANGEL;
    if (m_isTurning) {
        constexpr float RAPID = 5;  // turns in a second
        m_turnAngle = angle;
        m_turnSpeed = isRapid ? angle * RAPID : actor.GetActorProperty()->GetTurnSpeed();
    } else {
        actor.SetRotation({0, yaw, 0});
    }
    actor.SyncRotation();
    return m_isTurning;
}

Vec3 Turning::Step(Actor& actor, int delta) {
    float step = std::min(static_cast<float>(delta) * 0.001f * m_turnSpeed, m_maxStep);
    // The last step is cut to what is left: at 8 degrees a tick, 20 degrees go as 8, 8 and 4.
    if (m_turnAngle - step < 0) {
        step = m_turnAngle;
        m_isTurning = false;
    }
    m_turnAngle -= step;

    Vec3 rotation = actor.GetRotation();
    rotation.y = MathUtil::ClampAngle(rotation.y + step * m_turnDir);
    actor.SetRotation(rotation);
    actor.SyncRotation();
    return rotation;
}

}  // namespace VelmorGames
