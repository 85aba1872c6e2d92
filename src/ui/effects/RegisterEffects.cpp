/*
 * Makes the component types for effects, shaped images, atlas images and card models known under
 * their classes, and sets up how scene objects under "Effect/" are built. RegisterComponent has to
 * run for a type before a template that uses it is read.
 */
#include "ui/effects/RegisterEffects.h"

#include "framework/RegisterFramework.h"
#include "look/StandIns.h"
#include "platform/content/Content.h"
#include "ui/atlas/DynamicImages.h"
#include "ui/atlas/UIAtlasComponent.h"
#include "ui/atlas/UIDynamicAtlasManager.h"
#include "ui/effects/ClickEffects.h"
#include "ui/effects/ColoredSprite.h"
#include "ui/effects/NodeEffect.h"
#include "ui/effects/ParticleaCtrl.h"
#include "ui/effects/SetSortingLayer.h"
#include "ui/effects/ShapedImages.h"
#include "ui/widgets/UICardModelComponent.h"

namespace VelmorGames {

void RegisterEffects() {
    RegisterComponent<UIDynamicAtlasManager>();
    RegisterComponent<ClickEffects>();
    RegisterComponent<UIDynamicImage>();
    RegisterComponent<UIDynamicRawImage>();
    RegisterComponent<UIAtlasComponent>();

    RegisterComponent<CircleImage>();
    RegisterComponent<RoundedImage>();
    RegisterComponent<RadialPathway>();
    RegisterComponent<Marble::ColoredSprite>();
    RegisterComponent<UIColoredSprite>();
    RegisterComponent<Marble::SetSortingLayer>();
    RegisterComponent<ParticleaCtrl>();
    RegisterComponent<Marble::NodeEffect>();

    RegisterComponent<UICardModelComponent>();
    RegisterComponent<UICardModelPoolComponent>();
    RegisterComponent<UICardModelMultiComponent>();
    Content::StandIn<SceneObject>("Effect/", [](const std::string& address) {
        std::shared_ptr<SceneObject> effect = look::MakeScreenEffectTemplate(address);
        // ParticleaCtrl gives the built object the one-shot and hint interfaces through which
        // screens play it. It is added once the template is complete, and its Play looks for the
        // particle systems again if it holds none.
        effect->Add<ParticleaCtrl>();
        return effect;
    });
}

}  // namespace VelmorGames
