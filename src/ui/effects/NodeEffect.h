#pragma once

#include <functional>

#include "framework/util/IntRange.h"
#include "framework/util/TypeName.h"
#include "platform/routine/Routine.h"
#include "ui/effects/Effect.h"

namespace platform {
class TrailRenderer;
}

namespace VelmorGames::Marble {

// Flies to a target and tells of its arrival. An object "OnAwake" below it stays where it started, one named
// "OnDeath" appears where it arrives.
class StrikeEffect : public Effect {
public:
    // Followed while it flies. Once that object is gone, its last place counts.
    void SetTarget(SceneObject* target) { m_target = target; }
    void SetTarget(const Vec3& position) { m_targetPosition = position; }

    Signal<SceneObject*> OnReach;             // the target, or null when it was a mere place
    std::function<Routine()> OnReachRoutine;  // the effect ends after it

    bool IsComplete() const override { return m_isComplete; }

protected:
    void Launch() override;
    // What it waits for before it goes.
    virtual Routine Death() { return {}; }
    // The way, one step a frame; equal to the target when it has arrived.
    virtual Vec3 GetNewPosition(const Vec3& targetPosition) = 0;

    Vec3 m_startPosition;

private:
    Routine Strike();
    void Leave(std::string_view child);

    Ref<SceneObject> m_target;
    Vec3 m_targetPosition;
    bool m_isComplete = false;
};

// Flies in a bend and leaves a trail, in the same time however far it is.
class NodeEffect : public StrikeEffect {
    VELMOR_CLASS(NodeEffect);

    void Initialize() override;
    void Describe(Description& d) override;

protected:
    Routine Death() override;  // until the trail has faded
    Vec3 GetNewPosition(const Vec3& targetPosition) override;

private:
    // Each flight draws its own from these: flights a second, and how far to which side it bends.
    FloatRange m_speedRange{1, 1}, m_offsetDistance, m_offsetAngle;
    Ref<platform::TrailRenderer> m_trail;
    float m_speed = 1;
    Vec3 m_offset;
    float m_time = 1;  // from 1 at the start down to 0 at the target
};

}  // namespace VelmorGames::Marble
