#include "ui/effects/RegisterEffects.h"

#include "framework/RegisterFramework.h"
#include "ui/atlas/DynamicImages.h"
#include "ui/atlas/UIAtlasComponent.h"
#include "ui/atlas/UIDynamicAtlasManager.h"

namespace VelmorGames {

void RegisterEffects() {
    RegisterComponent<UIDynamicAtlasManager>();
    RegisterComponent<UIDynamicImage>();
    RegisterComponent<UIDynamicRawImage>();
    RegisterComponent<UIAtlasComponent>();
}

}  // namespace VelmorGames
