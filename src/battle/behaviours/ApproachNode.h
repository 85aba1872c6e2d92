#pragma once

#include "battle/behaviours/BehaviorNode.h"

namespace VelmorGames {

class TurnNode;
class WalkNode;

// Base of the nodes that face their target, or walk to where it is within reach, before they do something to
// it.
class ApproachNode : public BehaviorNode {
public:
    using BehaviorNode::BehaviorNode;

    bool Init() override;
    void Shutdown() override;

    // False when no turn is needed.
    bool TurnToTarget(const Vec3& position);
    void StopTurning();
    void StopTracking();

protected:
    // False when the actor is there already, or can't get there.
    bool WalkTo(const Vec3& position);

    TurnNode* m_turnNode = nullptr;
    WalkNode* m_walkNode = nullptr;
};

}  // namespace VelmorGames
