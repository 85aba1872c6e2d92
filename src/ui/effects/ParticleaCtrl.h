#pragma once

#include <functional>
#include <vector>

#include "framework/PlatformNames.h"
#include "framework/util/TypeName.h"
#include "ui/core/OneShotEffect.h"
#include "ui/widgets/HintEffect.h"

namespace platform {
class ParticleSystem;
}

namespace VelmorGames {

// Holds all particle systems of an effect on a screen together, those of inactive objects too.
class ParticleaCtrl : public Component, public IOneShotEffect, public IHintEffect {
    VELMOR_CLASS(ParticleaCtrl);

    std::function<void()> OnFinished;  // after the effect has removed itself

    // `isAutoDestroy`: the object goes when every system has stopped.
    void Play(bool isAutoDestroy);
    void Pause();
    void Stop();
    void RePlay();  // from the beginning

    // Raises it among the canvases, but never below the one on which it stands.
    void SetLayer(int addLayer);
    void SetScale(float scale) { Object()->SetLocalScale({scale, scale, 0}); }
    // Nothing of it shows outside of that rectangle, where it lies now.
    void SetMaskAndClip(UiRect* mask);
    // Seconds until the last spark is gone; -1 for an effect that loops.
    float ParticleSystemLength() const;

    void PlayOnce() override { Play(true); }
    void PlayHint() override;
    void StopHint() override;
    void ClipTo(UiRect* mask) override { SetMaskAndClip(mask); }
    void RaiseOrder(int by) override { SetLayer(by); }

    void OnCreated() override { Collect(); }
    void OnUpdate() override;

private:
    void Collect();
    template <class F>
    void ForEach(F&& visit) const;

    std::vector<Ref<platform::ParticleSystem>> m_particleSystems;
    bool m_isAutoDestroy = false;
};

}  // namespace VelmorGames
