/*
 * Ties an ability to the events of its unit. When a master is bound, each trigger moment that the
 * level's actions name and that has an event becomes a subscription on that unit, and an arriving
 * event runs the actions of its moment. Obliviousness is tested when answering, not when
 * subscribing, so a unit that turns oblivious keeps its subscriptions and answers again once the
 * state passes. Effects are hung on the target's model when their object has loaded.
 */
#include "battle/abilities/AbilityPassive.h"

#include <algorithm>

#include "battle/BattleNumbers.h"
#include "battle/actors/ActorAppearance.h"
#include "battle/actors/Effect.h"
#include "framework/util/Pictures.h"
#include "platform/object/SceneObject.h"

namespace VelmorGames {

namespace {
constexpr int OVER_THE_MODEL = 100;  // render queue
}  // namespace

// Worked out at each call, not stored. An ability without a master, or whose master has no
// properties, counts as oblivious and stays silent.
bool AbilityPassive::IsOblivious() const {
    const ActorProperty* const numbers = m_master ? m_master->GetActorProperty() : nullptr;
    return !numbers || numbers->IsOblivious();
}
void AbilityPassive::ExecuteAction(TriggerTime time, Actor* target) {
    if (!IsOblivious()) Ability::ExecuteAction(time, target);
}
void AbilityPassive::ExecuteAction(const Action& action, Actor* target) {
    if (!IsOblivious()) Ability::ExecuteAction(action, target);
}
void AbilityPassive::ExecuteAction(const Action& action, ActorEventBase& event) {
    if (!IsOblivious()) Ability::ExecuteAction(action, event);
}

void AbilityPassive::OnMasterBind() {
    if (!m_levelTemplate) return;
    std::vector<int> times;
    for (const Action& action : m_levelTemplate->Actions) {
        // One subscription serves all actions of a moment, because the handler passes on only the
        // time. Actions with times 4, 4 and 7 subscribe twice; another one for the second 4 would
        // answer the same event again.
        if (std::find(times.begin(), times.end(), action.TriggerTime) != times.end()) continue;
        times.push_back(action.TriggerTime);
        Subscribe(*m_master, static_cast<TriggerTime>(action.TriggerTime)).EndWith(m_disposer);
    }
}

template <class E>
platform::Subscription AbilityPassive::Answer(Actor& actor, TriggerTime time) {
    return actor.OnRecive<E>([this, time](E& event) {
        // This overload, taking a time and an event, isn't among those overridden above, so the
        // check has to be made here.
        if (!IsOblivious()) ExecuteAction(time, event);
    });
}

platform::Subscription AbilityPassive::Subscribe(Actor& actor, TriggerTime time) {
    switch (time) {
        case TriggerTime::OnActorPreBeHeal:
            return Answer<ActorPreBeHealEvent>(actor, time);
        case TriggerTime::OnActorPostBeHeal:
            return Answer<ActorPostBeHealEvent>(actor, time);
        case TriggerTime::OnActorPreHealTarget:
            return Answer<ActorPreHealTargetEvent>(actor, time);
        case TriggerTime::OnActorPostHealTarget:
            return Answer<ActorPostHealTargetEvent>(actor, time);
        case TriggerTime::OnActorPreBeHurt:
            return Answer<ActorPreBeHurtEvent>(actor, time);
        case TriggerTime::OnActorPostBeHurt:
            return Answer<ActorPostBeHurtEvent>(actor, time);
        case TriggerTime::OnActorPreHurtTarget:
            return Answer<ActorPreHurtTargetEvent>(actor, time);
        case TriggerTime::OnActorPostHurtTarget:
            return Answer<ActorPostHurtTargetEvent>(actor, time);
        case TriggerTime::OnActorKill:
            return Answer<ActorKillEvent>(actor, time);
        case TriggerTime::OnActorPreCalculate:
            return Answer<ActorPreCalculateEvent>(actor, time);
        case TriggerTime::OnActorDied:
            return Answer<ActorDiedEvent>(actor, time);
        case TriggerTime::OnActorRevived:
            return Answer<ActorRevivedEvent>(actor, time);
        default:
            return {};  // the framework calls for these itself, or nobody does
    }
}

void AbilityPassive::AppendEffect(int effectId, Actor* target) {
    EffectManager* const effects =
        target && target->GetActorAppearance() ? target->GetEffectManager() : nullptr;
    Effect* const effect = effects ? effects->AppendEffect(target->GetPosition(), {}, effectId) : nullptr;
    if (!effect) return;
    // The target may be gone by the time the object arrives, so it is held by Ref and tested again
    // inside.
    effect->onObjectLoaded
        .Subscribe([target = Ref<Actor>(target)](Effect& loaded) {
            SceneObject* const object = loaded.GetEffectObject();
            SceneObject* const body = target ? target->GetActorObject() : nullptr;
            // Without a bind node the effect stays as it was placed, at the target's position.
            if (!object || !body || loaded.GetBindNode().empty()) return;
            SceneObject* const node = body->FindDeep(loaded.GetBindNode());
            if (!node) return;
            object->SetParent(node, Keep::Local);
            object->ResetLocal();
            object->SetLayerDeep(EFFECT_LAYER);
            // Counted from the model's own added queue: at 20 the effect gets 120.
            Utility::ChangeRenderQuene(object,
                                       target->GetActorAppearance()->AddedRenderQuene() + OVER_THE_MODEL);
        })
        .EndWith(m_disposer);
}

}  // namespace VelmorGames
