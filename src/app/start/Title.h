#pragma once

#include "framework/PlatformNames.h"
#include "framework/util/TypeName.h"

namespace VelmorGames {

// Shows the first picture for as long as the player is on the way into the game.
class TitleView : public Component {
    VELMOR_CLASS(TitleView);

    void OnUpdate() override;
    void Describe(Description& d) override;

private:
    Link<SceneObject> picture;
};

}  // namespace VelmorGames
