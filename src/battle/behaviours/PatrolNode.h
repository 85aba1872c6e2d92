#pragma once

#include <vector>

#include "battle/behaviours/BehaviorNode.h"

namespace VelmorGames {

class FlyNode;
class WalkNode;

// Carries an actor along its lane, on foot or through the air, and remembers which cells it has reached. Ends
// aborted when there is something to attack, and done at the end of the lane.
class PatrolNode : public BehaviorNode {
public:
    struct Point {
        Int2 Pos;
        bool Status = false;  // reached
    };

    static constexpr int PATROL_DECISION_TIME = 400;  // ms
    static constexpr float MIN_PATROL_DISTANCE = 0.1f;

    using BehaviorNode::BehaviorNode;

    bool Init() override;
    void Shutdown() override;
    void Reset() override;
    void OnUpdate(int time, int delta) override;
    void Stop() override;
    bool CanBeBroken(BreakType /*breakType*/, int /*param*/) override { return true; }
    bool Break(BreakType breakType, int param) override;
    void OnChildDone(BehaviorNode* doneNode, NodeEnd end) override;

    // `bIdel`: the actor has stopped.
    virtual void DoDecision(bool bIdel);

    // False when there is nothing left to walk, or no way.
    bool StartPatrol(int laneId);
    // Goes on after a halt. True as well while the actor can't move: it sets out later.
    bool StartPatrol(const Vec3& targetPos);
    void StopPatrol(NodeEnd end);
    void StopWalking();
    void StopFlying();

    void CalTrakerPoints(int laneId);
    void OnArrivedPoint(const Vec2& pos);
    void OnArrivedPoint(const Int2& cell);

    std::vector<Int2> GetTrakerLeft() const;  // not yet reached, in the lane's order
    std::vector<Int2> GetTrakerList() const;  // reached, the latest first
    std::vector<Int2> GetAllPoints() const;   // the last first
    Int2 GetPrevPoint() const;                // reached last; (0, 0) for none
    void ClearTraker() { m_trakerList.clear(); }
    bool CheckMaster() const { return IsMasterMovable(); }

private:
    bool SetOut();
    // A barricade stands on a cell that it still has to cross.
    bool IsWayClosed() const;
    void GoRound();

    WalkNode* m_walkNode = nullptr;
    FlyNode* m_flyNode = nullptr;  // of those in the air
    int m_decisionTime = 0;
    int m_laneId = 0;
    std::vector<Point> m_trakerList;  // the lane's cells in its order, or those of the way round a barricade
};

}  // namespace VelmorGames
