/*
 * Declares how a creep behaves on its lane, with virtual hooks for commands, targets, attacks and
 * abilities that kinds of creep override. The ability checks answer false here, so a plain creep
 * begins nothing through them. One kind of creep is declared with it, along with a death node that
 * has a longer dying time than the usual one.
 */
#pragma once

#include "battle/behaviours/DeathNode.h"
#include "battle/behaviours/LaneBehavior.h"

namespace VelmorGames {

class Creep;
class Spawner;

// Walks the lane, attacks who holds it up, and follows the commands that the level has for it.
class CreepBehavior : public LaneBehavior {
    VELMOR_CLASS(CreepBehavior);

    using LaneBehavior::LaneBehavior;

    bool Init() override;
    void Start() override;
    void OnFixedUpdate(int time, int delta) override;
    void OnRecvCmd(const ActorCommandPtr& cmd) override;
    void DoDecision(int time, int delta) override;
    void OnActionDone(BehaviorNode* doneNode, NodeEnd end) override;
    Actor* FindBestTarget() override;
    // Both lookups go through the virtual FindBestTarget, so a subclass that overrides that one
    // changes what either finds.
    Actor* FindTarget() override { return FindBestTarget(); }
    void OnWalkArrived() override;

    virtual void OnCmdStandBy(const ActorStandByCommand& command);
    virtual void OnCmdReverseBack(const ActorReverseBackCommand& command);
    virtual void OnCmdTeleport(const ActorTeleportCommand& command);
    virtual void OnCmdUseAbility(const ActorUseAbilityCommand& command);
    virtual void OnCmdRepatrol(const ActorRepatrolCommand& command);

    // Each is true when something has begun.
    virtual bool TryAbility() { return CheckAbility1(); }
    virtual bool TryAttack_02();
    virtual bool CheckAbility1() { return false; }
    // TryAbility as it stands asks only CheckAbility1. Overriding one of these three doesn't make
    // TryAbility try it.
    virtual bool CheckAbility2() { return false; }
    virtual bool CheckAbility3() { return false; }
    virtual bool CheckAbility4() { return false; }
    using ActorBehavior::DoAbility;
    // A subclass that declares a DoAbility of its own hides the other overloads again, unless it
    // repeats the using line.
    virtual bool DoAbility(AbilityIndex index);
    virtual bool DoAbility(AbilityIndex index, const Vec3& targetPos);

protected:
    Creep& GetCreep() const;
    virtual bool TryPatrol();
    void Arrive();

    Ref<Spawner> m_targetSpawner;
};

class CreepZiBaoJiQiRen_Behavior : public CreepBehavior {
    VELMOR_CLASS(CreepZiBaoJiQiRen_Behavior);
    using CreepBehavior::CreepBehavior;

    bool InitDeathNode() override;
};

// Lies for 2 s and explodes; while it is oblivious it dies as any other.
class CreepZiBaoJiQiRen_DeathNode : public DeathNode {
public:
    // In ms. DeathNode::StartDying sets m_dyingTime to 300, so this value has to be written after
    // that call to count.
    static constexpr int DYING_TIME = 2000;

    using DeathNode::DeathNode;

    void Reset() override;
    bool StartDying(bool bPlayAni) override;
    void OnStateDying(int time, int delta) override;
    void PlayDeathEffect() override;

private:
    bool m_isOblivious = false;
};

}  // namespace VelmorGames
