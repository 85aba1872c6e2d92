#include "battle/behaviours/ActorTools.h"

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

}  // namespace VelmorGames
