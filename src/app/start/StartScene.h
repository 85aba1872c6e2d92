#pragma once

#include "framework/kernel/GameComponent.h"
#include "framework/services/DebugLogger.h"

namespace VelmorGames {

// The first picture: the logo, while the kernel under it gets ready. Then the entry opens, and this scene goes.
class StartScene : public GameComponent {
    VELMOR_CLASS(StartScene);

    // The logo's animation has ended.
    void OnTweenCompleted();
    // Of all pictures and texts below `object`; their colours stay.
    static void SetAlpha(const SceneObject& object, float alpha);

    void OnCreated() override;
    void KernelLoading() override;
    void KernelLoaded() override;
    void Describe(Description& d) override;

private:
    Routine TweenLogo();
    void LogStep(std::string_view label) const;

    DebugLogger m_logger{"StartScene"};
    bool m_gameReady = false;
};

}  // namespace VelmorGames
