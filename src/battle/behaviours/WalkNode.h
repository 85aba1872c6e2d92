#pragma once

#include <vector>

#include "battle/behaviours/MoveNode.h"
#include "battle/behaviours/Turning.h"

namespace VelmorGames {

enum class WalkResult { Failed = -1, Success = 0, Done = 1 };

// Walks the actor over the grid to one target or to several in turn, from cell to cell, and finds another way
// when a cell ahead was blocked. Its end is reported one tick after the last step.
class WalkNode : public MoveNode {
public:
    static constexpr float MAX_TURN_STEP = 180;
    static constexpr int MAX_PATH_RETRY = 4;

    using MoveNode::MoveNode;

    void Reset() override;
    void OnUpdate(int time, int delta) override;
    void OnActivate(BehaviorNode* parent) override;
    void OnDeactivate() override;
    bool Break(BreakType breakType, int param) override;
    void Stop() override;
    bool IsWorking() const override { return m_isMoving || m_turning.IsTurning(); }
    void OnPlayOver() override;
    void DoMoveAccel(int time, int delta) override;
    void DoMoving(int time, int delta) override;
    using MoveNode::OnArrived;
    void OnArrived() override;
    void StartWait() override { m_waiting = true; }
    void StopMove(NodeEnd end) override;
    float Clamp(float a, float b) const override;

    // Done: the actor is there, nothing moves and nothing will be reported. `scale` is that of its speed.
    WalkResult StartMoveTo(const Vec3& wanted, float scale = 1);
    // Through the cells in this order.
    bool StartMovePoints(const std::vector<Int2>& points);
    // Halts at once, without a report.
    void StopMoving();

    void SetMoveSpeed(float speed);
    float GetMoveSpeed() const { return m_moveSpeed; }
    // Shown while the node is active; 0 for none.
    void SetRunEffect(int cid) { m_effectConfigId = cid; }
    bool CanStartMove() const { return CheckMaster(); }
    const Vec3& GetPathTarget() const { return m_pathTarget; }

    // --- For kinds of walking that sound, or look for a better end
    virtual void PlayWalkSound() {}
    virtual void StopWalkSound() {}
    virtual void OnMoveNextPoint() {}
    virtual void StopWait() {}
    virtual void DoTurnAccel(int /*time*/, int /*delta*/) {}
    // False when the actor can't go there.
    virtual bool AdjustDest(Vec3& /*dest*/) { return true; }

private:
    bool FindPathTo(const Vec3& target);
    bool MoveNextPoint(bool bArrived);
    bool MoveNextLine(bool bArrived);
    void MoveTo(const Vec3& target);
    void DoWaiting(int delta);
    void BeginWalk(float scale);

    std::vector<Vec2> m_listMoveLine;   // targets still to visit: x and z
    std::vector<Int2> m_listMovePoint;  // cells to the present one; the first is being walked to
    Vec3 m_pathTarget;
    uint32_t m_walkCount = 0;  // tells one walk from the next
    float m_speedScale = 1;
    bool m_waiting = false;
    int m_waitRetry = 0, m_waitTime = 0, m_pathRetry = 0;
    Turning m_turning{MAX_TURN_STEP};
    int m_effectConfigId = 0;
    uint32_t m_effectUniqueId = 0;
};

}  // namespace VelmorGames
