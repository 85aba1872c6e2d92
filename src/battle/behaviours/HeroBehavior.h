#pragma once

#include "battle/behaviours/ActorBehavior.h"
#include "battle/behaviours/DeathNode.h"

namespace VelmorGames {

class Hero;

// A hero stands where it is. It uses its active skill when that launches by itself, else it attacks.
class HeroBehavior : public ActorBehavior {
    VELMOR_CLASS(HeroBehavior);

    using ActorBehavior::ActorBehavior;

    bool Init() override;
    void OnRecvCmd(const ActorCommandPtr& cmd) override;
    void DoDecision(int time, int delta) override;
    Actor* FindBestTarget() override;
    bool InitDeathNode() override;

    // Each is true when something has begun.
    virtual bool TrySearch();
    virtual bool TryAbility();
    virtual bool TryAbility2();
    virtual bool TryAttack_02();
    bool TryAttack_01() override;
    virtual void OnCmdUseAbility(const ActorUseAbilityCommand& command);

protected:
    bool UseAbility7();
};

class HeroJiXieWuShiBehavior : public HeroBehavior {
    VELMOR_CLASS(HeroJiXieWuShiBehavior);
    using HeroBehavior::HeroBehavior;

    bool TryAttack_02() override;
};

class HeroJiXieZhaoHuanShiBehavior : public HeroBehavior {
    VELMOR_CLASS(HeroJiXieZhaoHuanShiBehavior);
    using HeroBehavior::HeroBehavior;
};

class HeroSunWuKong_Behavior : public HeroBehavior {
    VELMOR_CLASS(HeroSunWuKong_Behavior);
    using HeroBehavior::HeroBehavior;

    void OnEnterCombat() override;
    // Where it stands; once the present action is done.
    void UsePassive2();

private:
    void StartPassive2();
};

// A dead hero sleeps for its revive time and comes back off the field.
class HeroDeathNode : public DeathNode {
public:
    using DeathNode::DeathNode;

    bool Init() override;
    // A hero that is called back early wakes where it started.
    bool Break(BreakType breakType, int param) override;
    bool StartDying(bool bPlayAni) override;
    bool StartReviving() override;
    int GetDeathSleep() const override;
    void OnStateDying(int time, int delta) override;
    void OnStateSleeping(int time, int delta) override;
    void OnStateReviving(int /*time*/, int delta) override { Revive(delta); }
    void PlayDeathEffect() override;

private:
    void PlaceAtStart();

    Hero* m_hero = nullptr;
};

}  // namespace VelmorGames
