/*
 * Plays the particle systems of an effect and works out when the last spark is gone, so that
 * IsComplete is a mere comparison of times. The collected marble's effect only tints its icon.
 */
#include "minigame/ParticleEffect.h"

#include <algorithm>
#include <limits>

#include "platform/app/Random.h"
#include "platform/time/Time.h"
#include "ui/effects/ColoredSprite.h"

namespace VelmorGames::Marble {

void ParticleEffect::Launch() {
    PlayNamed("Destroying");
    const auto seed = static_cast<uint32_t>(
        platform::Random::Range(std::numeric_limits<int32_t>::min(), std::numeric_limits<int32_t>::max()));
    float longest = 0;
    for (platform::ParticleSystem* const system : Object()->InChildren<platform::ParticleSystem>(true)) {
        ps = system;
        if (!system->IsPlaying()) {
            // Systems started here share one seed; one that already plays is left alone but still
            // counts below.
            system->SetSeed(seed);
            system->Play();
        }
        longest = std::max(longest, GetDuration(*system));
    }
    // Started at 10 s with systems of 3 s and 2.5 s, the effect is complete at 13 s; without
    // systems, at once.
    deathTime = platform::Time::Now().Seconds() + longest;
}

bool ParticleEffect::IsComplete() const {
    return platform::Time::Now().Seconds() >= deathTime;
}

void CollectionEffect::Describe(Description& d) {
    NodeEffect::Describe(d);
    d.Link("icon", icon, Optional);
}

void CollectionEffect::SetItem(SimpleBall* /*item*/, ItemColor color) {
    ColoredSprite* const sprite = icon && IsPhysicalColor(color) ? icon->Get<ColoredSprite>() : nullptr;
    if (sprite) sprite->SetColor(color, true);
}

}  // namespace VelmorGames::Marble
