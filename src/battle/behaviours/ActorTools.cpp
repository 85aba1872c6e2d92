/*
 * Helpers that act on the actor handed in and keep no state of their own. Effects and sounds are
 * silently dropped when the actor has no service for them. FindOnField filters out heroes out of
 * combat, and OrderActiveAbility only builds a command, which the caller has to issue. Both return
 * null as an ordinary answer, so test it.
 */
#include "battle/behaviours/ActorTools.h"

#include "battle/abilities/Ability.h"
#include "battle/actors/ActorManager.h"
#include "battle/actors/BattleAssets.h"
#include "battle/actors/Effect.h"

namespace VelmorGames {

void PlayEffectThere(const Actor& actor, int cid) {
    if (EffectManager* const effects = actor.GetEffectManager()) {
        effects->AppendEffect(actor.GetPosition(), actor.GetRotation(), cid);
    }
}

void PlayBattleSound(const Actor& actor, std::string_view sound) {
    if (IBattleAssets* const assets = actor.GetAssets()) assets->PlaySound({}, sound);
}

// Traps and barriers are struck as well, though they are never in combat.
bool IsInHand(const Actor& actor) {
    return actor.GetActorType() == ActorType::Hero && !actor.IsInCombat();
}
Actor* FindOnField(const Actor& seeker, uint64_t id) {
    Actor* const actor = seeker.GetActorManager()->FindActor(id);
    return actor && !IsInHand(*actor) ? actor : nullptr;
}

std::shared_ptr<ActorUseAbilityCommand> OrderActiveAbility(Actor& actor) {
    Ability* const ability = actor.GetAbilityByIndex(AbilityIndex::Active);
    if (!ability || !ability->CanBeUsed(AbilityStage::Operate)) return nullptr;
    const auto command = std::make_shared<ActorUseAbilityCommand>();
    command->ActorId = actor.GetActorId();
    command->Index = AbilityIndex::Active;
    command->UseFlag = ability->UseFlag();
    // Only a skill used on a unit needs somebody to aim at, and without one there is no order;
    // otherwise TargetId keeps its default.
    if (HasFlag(ability->UseFlag(), AbilityUseFlag::ToUnit)) {
        const Actor* const target = ability->FindBestTarget();
        if (!target) return nullptr;
        command->TargetId = target->GetActorId();
    }
    return command;
}

}  // namespace VelmorGames
