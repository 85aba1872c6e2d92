/*
 * Makes the framework's components known to the platform's class table, so that templates can name
 * them. It holds no state and has no other effect.
 */
#include "framework/RegisterFramework.h"

#include "framework/kernel/GameKernel.h"
#include "framework/kernel/SceneManager.h"
#include "framework/services/AssetManager.h"
#include "framework/services/AudioManager.h"
#include "framework/services/GameSettings.h"
#include "framework/services/GameSoundManager.h"
#include "framework/services/InputManager.h"
#include "framework/services/LanguageManager.h"
#include "framework/services/VibrationManager.h"
#include "framework/util/CameraAdapter.h"
#include "framework/util/CanvasAdapter.h"
#include "framework/util/TweenManager.h"

namespace VelmorGames {

// Each class is added under the text that TypeName gives for it, so renaming a class also changes
// the name its templates must use. A component missing from this list isn't registered by this
// call.
void RegisterFramework() {
    RegisterComponent<GameKernel>();
    RegisterComponent<GameSettings>();
    RegisterComponent<AssetManager>();
    RegisterComponent<InputManager>();
    RegisterComponent<SceneManager>();
    RegisterComponent<LanguageManager>();
    RegisterComponent<AudioManager>();
    RegisterComponent<GameSoundManager>();
    RegisterComponent<VibrationManager>();

    RegisterComponent<DefaultSceneLoader>();
    RegisterComponent<Scene>();
    RegisterComponent<CanvasAdapter>();
    RegisterComponent<CameraAdapter>();
    RegisterComponent<CameraFade>();
    RegisterComponent<TweenManager>();
}

}  // namespace VelmorGames
