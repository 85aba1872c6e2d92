#pragma once

#include "battle/BattleTypes.h"

namespace platform {
class SceneObject;
}

namespace VelmorGames {

// What a battle player may ask of the scene that shows it.
class IBattleScene {
public:
    virtual ~IBattleScene() = default;

    // Where slots' contents and large objects stand.
    virtual platform::SceneObject* GetPropRoot() = 0;
    // Where health bars hang, below its children "Red" and "Blue".
    virtual platform::SceneObject* GetAttachRoot() = 0;
    virtual bool BindMainCamera(platform::SceneObject* object) = 0;
    // The scene's own object; its components are found below it.
    virtual platform::SceneObject* GetSceneObject() = 0;
    virtual void OnBattleStateChanged(BattleState prevState, BattleState nextState) = 0;
    // Sets the program's time scale to the speed that was chosen.
    virtual void RefreshPlaySpeed() = 0;
};

}  // namespace VelmorGames
