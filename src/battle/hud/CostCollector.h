#pragma once

#include "platform/input/Pointer.h"
#include "platform/template/Description.h"
#include "ui/effects/NodeEffect.h"

namespace VelmorGames {

// What was won on the field, on its way to the counter.
class CollectionEffect : public Marble::NodeEffect {
    VELMOR_CLASS(CollectionEffect);
};

// Where it arrives, with a flash.
class CostCollector : public Component, public platform::IPointerClick {
    VELMOR_CLASS(CostCollector);

    // `pos` in pixels of the screen.
    CollectionEffect* Emit(const Vec3& pos);
    // A tap calls one from some hero, which counts nothing.
    void OnPointerClick(const platform::PointerEvent& event) override;
    void Describe(Description& d) override;

private:
    Link<SceneObject> flashEffect;
    Link<CollectionEffect> nodeEffect;
};

}  // namespace VelmorGames
