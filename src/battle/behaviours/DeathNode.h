#pragma once

#include "battle/behaviours/BehaviorNode.h"

namespace VelmorGames {

// How an actor dies: it lies still, sinks into the ground and is taken away. Heroes and some bosses come back
// instead.
class DeathNode : public BehaviorNode {
public:
    enum class NodeState { Pending = 0, Falling = 1, Dying = 2, Sleeping = 3, Reviving = 4 };

    static constexpr int DEFAULT_DYING_TIME = 300;  // ms, as the others
    static constexpr int DEFAULT_SLEEPING_TIME = 4500;
    static constexpr int DEFAULT_REVIVING_TIME = 100;
    static constexpr int DEFAULT_FALLING_TIME = 20;
    static constexpr float DEFAULT_FALLING_SPEED = 10;  // units a second

    using BehaviorNode::BehaviorNode;

    bool Init() override;
    void Reset() override;
    void OnUpdate(int time, int delta) override;
    bool CanBeBroken(BreakType breakType, int /*param*/) override { return breakType == BreakType::Death; }
    bool Break(BreakType breakType, int /*param*/) override { return breakType == BreakType::Death; }

    virtual bool StartDying(bool bPlayAni);
    virtual bool StartReviving() { return false; }
    virtual int GetDeathSleep() const { return 0; }  // ms
    virtual void OnStateDying(int time, int delta);
    virtual void OnStateFalling(int time, int delta);
    virtual void OnStateSleeping(int /*time*/, int /*delta*/) {}
    virtual void OnStateReviving(int /*time*/, int /*delta*/) {}
    virtual void OnAniStarted() {}
    virtual void OnAniStopped() {}
    virtual void PlayDeathEffect();
    virtual void PlayDeathSound();

protected:
    // Counts the time down; true when it has run out, and it is 0 then.
    static bool RunsOut(int& left, int delta);
    // The step of those that come back.
    void Revive(int delta);

    NodeState m_state = NodeState::Pending;
    int m_dyingTime = 0, m_fallingTime = 0, m_sleepingTime = 0, m_revivingTime = 0;
};

}  // namespace VelmorGames
