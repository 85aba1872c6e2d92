#pragma once

#include "battle/actors/Actor.h"
#include "battle/behaviours/ActorBehavior.h"

namespace VelmorGames {

// A wall that the player puts on a cell. Monsters go round it, or tear it down.
class Barrier : public Actor {
    VELMOR_CLASS(Barrier);
    using Actor::Actor;

    bool Initialize() override;
    void PutOn(int vpos) override;
    void PutOff(bool isDied) override;
    void OnActorDied(Actor* killer) override;

protected:
    bool InitBehavior() override;
};

class BarrierBehavior : public ActorBehavior {
    VELMOR_CLASS(BarrierBehavior);
    using ActorBehavior::ActorBehavior;
    bool Init() override { return ActorBehavior::Init() && InitDeathNode(); }
};

// For tables that name it; the crystal's health is the battle's affair.
class Crystal : public Actor {
    VELMOR_CLASS(Crystal);
    using Actor::Actor;
};

}  // namespace VelmorGames
