#pragma once

#include <memory>
#include <vector>

#include "framework/kernel/SystemService.h"
#include "platform/content/Content.h"

namespace VelmorGames {

// A small light wherever the screen is touched, above all that is shown there.
class ClickEffects : public SystemServiceComponent<ClickEffects> {
    VELMOR_CLASS(ClickEffects);

    static constexpr float LIFE = 0.5f;  // seconds

    Routine SetupAsync() override;
    void Shutdown() override;

    void OnClickUI(Vec2 pos) { PlayFX(pos); }
    // Pixels from the bottom left. Nothing before its template is there.
    void PlayFX(Vec2 tapPos);
    int ShownCount() const { return m_shown; }

private:
    void CreateClickEffectRoot();
    SceneObject* CreateFX();
    void RecycleFX(SceneObject* effect);

    Ref<SceneObject> m_clickEffectRoot;
    LoadHandle<SceneObject> m_objClickEffect;
    std::vector<Ref<SceneObject>> m_pool;  // spare ones
    int m_shown = 0;
    platform::Disposer m_taps;
};

}  // namespace VelmorGames
