#pragma once

#include "battle/behaviours/ApproachNode.h"

namespace VelmorGames {

class Ability;

enum class AttackResult {
    Success = 0,
    InCooldown = 1,
    TargetInvalid = 2,
    TargetOutOfRange = 3,
    AbilityInvalid = 4,
};

// One attack on one target: face it, wind up, strike, recover. The actor's attack ability says how long each
// takes and what the strike does.
class AttackNode : public ApproachNode {
public:
    using ApproachNode::ApproachNode;

    void OnUpdate(int time, int delta) override;
    bool CanBeBroken(BreakType breakType, int param) override;
    bool Break(BreakType breakType, int param) override;
    void OnChildDone(BehaviorNode* doneNode, NodeEnd end) override;

    // The step of a pursuit.
    virtual void OnTracking(int time, int delta);

    AttackResult DoAttack(uint64_t targetId);
    // Begins the wind-up; one that is under way against the same target goes on.
    bool DoStrike(Ability& ability, Actor& target);
    // False when no turn is needed.
    bool TurnToTarget(const Actor& target);
    using ApproachNode::TurnToTarget;
    // Walks to where the target can be attacked; not for heroes.
    bool TrackTarget(Ability& ability, const Actor& target);

    void BreakUse(BreakType breakType, int param);
    void StopUse(NodeEnd end);

    // Each is null when there is none that will do.
    Ability* GetAttack() const;
    Ability* CheckAttack(AbilityStage stage) const;
    Actor* CheckTarget(AbilityStage stage, uint64_t targetId) const;  // dead or alive
    bool CheckRange(AbilityStage stage, Ability& ability, Actor& target) const;
    bool CheckMaster(AbilityStage /*stage*/) const { return IsMasterAlive(); }
    int GetRestCDTime() const { return 0; }

private:
    void OnPreUsing(int delta);
    void OnUsing(int time, int delta);
    void OnPostUsing(int delta);
    void OnTurnDone();
    void OnTrackDone();
    void Recover(const Ref<Ability>& ability);
    void LoseTarget();
    bool IsStriking() const;

    AbilityUseState m_useState = AbilityUseState::Pending;
    AbilityUseFlag m_useFlag = AbilityUseFlag::ToNone;
    uint32_t m_useCount = 0;  // tells one strike from the next
    int m_nSerialCount = 0;   // how often the present strike was tried
    int m_preUseTime = 0;
    int m_postUseTime = 0;
    int m_turnTime = 0;  // taken off the recovery
    uint64_t m_targetId = 0;
};

}  // namespace VelmorGames
