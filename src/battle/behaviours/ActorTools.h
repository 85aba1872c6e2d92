#pragma once

#include <string_view>

#include "battle/actors/Actor.h"
#include "battle/actors/ActorCommands.h"

namespace VelmorGames {

// --- What nodes and kinds do with an actor again and again.

// The same spot at the height of the ground there.
inline Vec3 OnGround(const Actor& actor, const Vec3& spot) {
    return {spot.x, actor.SampleHeight(spot), spot.z};
}
// With its model.
inline void MoveActor(Actor& actor, const Vec3& position) {
    actor.SetPosition(position);
    actor.SyncPosition();
}
// A free effect where the actor stands, turned as it is.
void PlayEffectThere(const Actor& actor, int cid);
void PlayBattleSound(const Actor& actor, std::string_view sound);
// A hero who isn't fighting: called back, held over the field, or just put down. Nobody strikes him, wherever he is.
bool IsInHand(const Actor& actor);
// Whom `seeker` can still strike; null also for a hero who was called back meanwhile.
Actor* FindOnField(const Actor& seeker, uint64_t id);
// The order to cast its active skill on the best target; null when it can't be used now.
std::shared_ptr<ActorUseAbilityCommand> OrderActiveAbility(Actor& actor);

}  // namespace VelmorGames
