#pragma once

#include <string>
#include <vector>

#include "framework/util/TypeName.h"
#include "minigame/ContentParts.h"
#include "platform/motion/Effects.h"
#include "ui/effects/Effect.h"
#include "ui/effects/NodeEffect.h"

namespace VelmorGames::Marble {

class ColoredSprite;
class SimpleBall;

// Sparks of all systems at and below its object, until the last one is gone.
class ParticleEffect : public Effect {
    VELMOR_CLASS(ParticleEffect);

    bool IsComplete() const override;
    static float GetDuration(const platform::ParticleSystem& system) {
        return system.Duration() + system.Lifetime();
    }
    static std::vector<std::string> GetSoundNames() { return {"Destroying"}; }

protected:
    void Launch() override;

private:
    Ref<platform::ParticleSystem> ps;  // the last one that was started
    float deathTime = 0;               // seconds of the game
};

// A collected marble on its way to its counter.
class CollectionEffect : public NodeEffect {
    VELMOR_CLASS(CollectionEffect);

    // Tints the icon, in a colour that a marble can have.
    void SetItem(SimpleBall* item, ItemColor color);

    void Describe(Description& d) override;

private:
    Link<SceneObject> icon;
};

}  // namespace VelmorGames::Marble
