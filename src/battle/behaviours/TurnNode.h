#pragma once

#include "battle/behaviours/BehaviorNode.h"
#include "battle/behaviours/Turning.h"

namespace VelmorGames {

// Turns the actor on the spot. Its end is reported one tick after the last step.
class TurnNode : public BehaviorNode {
public:
    static constexpr float MAX_TURN_STEP = 360;

    using BehaviorNode::BehaviorNode;

    bool Init() override { return true; }
    void Shutdown() override;
    void Reset() override;
    void OnUpdate(int time, int delta) override;
    void Start() override { m_bPaused = false; }
    bool Break(BreakType breakType, int param) override;
    void Pause() override { m_bPaused = true; }
    void Stop() override;
    bool IsWorking() const override { return m_turning.IsTurning(); }
    void OnPlayOver() override;

    // False when the actor is dead or faces there already: then nothing is under way. Yaws are in degrees.
    bool StartTurnTo(const Vec3& target, bool bPlayAni = false);
    bool StartTurnAngle(float angle);
    bool StartTurnRapid(float angle);  // within 0.2 s, whatever the angle

private:
    bool StartTurn(float yaw, bool isRapid);
    void StopTurn(NodeEnd end);

    Turning m_turning{MAX_TURN_STEP};
    bool m_bActive = false;  // started and not yet reported
    bool m_bPaused = false;
};

}  // namespace VelmorGames
