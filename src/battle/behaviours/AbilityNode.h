#pragma once

#include "battle/behaviours/ApproachNode.h"

namespace VelmorGames {

class Ability;

// One use of one ability, through its phases: turn or walk to where it can be used, prepare, one or more
// hits, recover.
class AbilityNode : public ApproachNode {
public:
    using ApproachNode::ApproachNode;

    void Reset() override;
    void OnUpdate(int time, int delta) override;
    bool CanBeBroken(BreakType breakType, int param) override;
    bool Break(BreakType breakType, int param) override;
    void OnChildDone(BehaviorNode* doneNode, NodeEnd end) override;

    virtual bool InternalUseAbility(Ability& ability, Actor& target);
    virtual bool InternalUseAbility(Ability& ability, const Vec3& position);

    // True when a use is under way, or when an instant one succeeded.
    bool UseAbility(AbilityIndex index, int power);
    bool UseAbility(AbilityIndex index, uint64_t targetId, int16_t power);
    bool UseAbility(AbilityIndex index, const Vec3& targetPos);

    // Null when the actor has none there.
    Ability* GetAbility(AbilityIndex index) const;
    using ApproachNode::IsWorking;
    bool IsWorking(AbilityIndex index) const {
        return m_useState != AbilityUseState::Pending && m_index == index;
    }

private:
    Ability* CheckAbility(AbilityStage stage, AbilityIndex index) const;
    Actor* CheckTarget(AbilityStage stage, uint64_t targetId) const;
    bool TrackTarget(Ability& ability, const Vec3& point);
    void StopUse(NodeEnd end);
    void BreakUse(BreakType breakType, int param);
    void OnTracking();
    void OnTrackDone();
    void OnTurnDone();
    void OnPreUsing(int delta);
    void OnContinueUsing(int time, int delta);
    void OnPostUsing(int delta);
    void Recover(const Ref<Ability>& ability);
    void UseThere(Ability& ability);
    template <class PreUse>
    bool Prepare(const Ref<Ability>& ability, PreUse preUse);

    AbilityIndex m_index = AbilityIndex::Attack;
    uint64_t m_targetId = 0;
    Vec3 m_targetPos;
    int m_preUseTime = 0;
    int m_usingTime = 0;
    int m_postUseTime = 0;
    int m_turnTime = 0;  // taken off the recovery
    AbilityUseState m_useState = AbilityUseState::Pending;
    AbilityUseFlag m_useFlag = AbilityUseFlag::ToNone;
    uint32_t m_useCount = 0;  // tells one use from the next
};

}  // namespace VelmorGames
