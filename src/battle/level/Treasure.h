#pragma once

#include "battle/actors/Actor.h"
#include "battle/actors/ActorAppearance.h"
#include "battle/behaviours/LaneBehavior.h"

namespace VelmorGames {

// Walks a lane and does no harm. Whoever kills it in time gets what it carries.
class Treasure : public Actor, public IActorLayer {
    VELMOR_CLASS(Treasure);
    using Actor::Actor;

    int TreasureId = 0;
    int AliveTime = 0;  // ms; 0 for ever
    int LaneId = 0;
    // Deployment cost for killing it.
    int RewardCost() const;

    bool Initialize() override;
    bool Start() override;
    void OnActorArrived() override;
    ActorLayer GetActorLayer() const override { return static_cast<ActorLayer>(m_actorTemplate->Layer); }
    // On its own clock.
    void AddCommand(int time, const ActorCommandPtr& command);

protected:
    bool InitAppearance() override;
    bool InitBehavior() override;
};

class TreasureAppearance : public ActorAppearance {
    VELMOR_CLASS(TreasureAppearance);
    using ActorAppearance::ActorAppearance;
    void OnPostLoaded() override;
};

class TreasureBehavior : public LaneBehavior {
    VELMOR_CLASS(TreasureBehavior);
    using LaneBehavior::LaneBehavior;

    bool Init() override;
    void Start() override;
    void OnFixedUpdate(int time, int delta) override;
    void OnRecvCmd(const ActorCommandPtr& cmd) override;
    void DoDecision(int time, int delta) override;
    void OnActionDone(BehaviorNode* doneNode, NodeEnd end) override;
    virtual void OnCmdStandBy(const ActorStandByCommand& command);

private:
    Treasure& GetTreasure() const { return static_cast<Treasure&>(*m_master); }
    void RunOut(int delta);

    int m_aliveTime = 0, m_aliveLeft = 0;  // ms
};

}  // namespace VelmorGames
