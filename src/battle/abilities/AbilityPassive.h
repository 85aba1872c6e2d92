#pragma once

#include "battle/abilities/Ability.h"

namespace VelmorGames {

// An ability that only answers: to what happens to its unit, as far as its level's actions name it. While the unit
// is oblivious, nothing answers.
class AbilityPassive : public Ability {
    VELMOR_CLASS(AbilityPassive);
    using Ability::Ability;

    bool IsPassive() const override { return true; }
    using Ability::ExecuteAction;
    void ExecuteAction(TriggerTime time, Actor* target) override;
    void ExecuteAction(const Action& action, Actor* target) override;
    void ExecuteAction(const Action& action, ActorEventBase& event) override;
    void OnMasterBind() override;

    // What other skills of the unit may ask of this one, by its id.
    virtual void DoActionCustom(std::span<const int> /*args*/) {}
    // For events that a class listens to itself.
    virtual void OnEvent(ActorEventBase& /*event*/) {}

    bool IsOblivious() const;
    // An effect on a part of the unit's model, drawn over it.
    void AppendEffect(int effectId, Actor* target);

protected:
    using Ability::AppendEffect;
    // Answers such events of an actor with the actions of this moment. Ended already for moments that no event tells.
    platform::Subscription Subscribe(Actor& actor, TriggerTime time);
    // Listens on an actor's bus until it is unbound.
    template <class E, class F>
    void Listen(Actor& actor, F handler) {
        actor.OnRecive<E>(std::move(handler)).EndWith(m_disposer);
    }

private:
    template <class E>
    platform::Subscription Answer(Actor& actor, TriggerTime time);
};

}  // namespace VelmorGames
