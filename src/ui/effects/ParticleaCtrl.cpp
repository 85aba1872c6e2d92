/*
 * Steers the particle systems below an object as one effect. Collect stores them in
 * m_particleSystems, and most methods reach them from there through ForEach. After Play(true),
 * OnUpdate watches for the moment when all have stopped, then destroys the object and calls
 * OnFinished.
 */
#include "ui/effects/ParticleaCtrl.h"

#include <algorithm>
#include <utility>

#include "framework/util/DelegateX.h"
#include "platform/graphics/Material.h"
#include "platform/motion/Effects.h"
#include "platform/ui/Canvas.h"
#include "ui/effects/SetSortingLayer.h"

namespace VelmorGames {

void ParticleaCtrl::Collect() {
    m_particleSystems.clear();
    for (ParticleSystem* const system : Object()->InChildren<ParticleSystem>(true))
        m_particleSystems.push_back(system);
}

template <class F>
void ParticleaCtrl::ForEach(F&& visit) const {
    for (const Ref<ParticleSystem>& system : m_particleSystems) {
        // A system may be gone since Collect; its empty reference is passed over.
        if (system) visit(*system);
    }
}

void ParticleaCtrl::Play(bool isAutoDestroy) {
    if (m_particleSystems.empty()) Collect();
    m_isAutoDestroy = isAutoDestroy;
    ForEach([](ParticleSystem& system) { system.Play(); });
}

void ParticleaCtrl::Pause() {
    ForEach([](ParticleSystem& system) { system.Pause(); });
}

void ParticleaCtrl::Stop() {
    ForEach([](ParticleSystem& system) { system.Stop(); });
}

void ParticleaCtrl::RePlay() {
    ForEach([](ParticleSystem& system) { system.Restart(); });
}

void ParticleaCtrl::PlayHint() {
    Object()->SetActive(true);
    // Without auto-destroy the object is still there for StopHint and for the next hint.
    Play(false);
}

void ParticleaCtrl::StopHint() {
    Stop();
    Object()->SetActive(false);
}

void ParticleaCtrl::SetLayer(int addLayer) {
    if (m_particleSystems.empty()) Collect();
    const SortingLayerAndOrder below = SortingOf(Object());
    ForEach([&](const ParticleSystem& system) {
        SceneObject* const object = system.Object();
        // An object without a canvas counts from 0. With 10 below and addLayer 3 it gets max(3,
        // 10) = 10; the canvas added here then keeps that, so a second call with 3 gives 13.
        const int order = object->Get<Canvas>() ? SortingOf(object).order : 0;
        SetSorting(object, {below.layerID, std::max(order + addLayer, below.order)});
    });
}

void ParticleaCtrl::SetMaskAndClip(UiRect* mask) {
    // Null leaves an earlier clip in force.
    if (!mask) return;
    const Rect area = mask->ScreenRect();
    ForEach([&](ParticleSystem& system) {
        Material& material = system.OwnMaterial();
        material.SetFloat("_MinX", area.x);
        material.SetFloat("_MinY", area.y);
        material.SetFloat("_MaxX", area.XMax());
        material.SetFloat("_MaxY", area.YMax());
    });
}

float ParticleaCtrl::ParticleSystemLength() const {
    float longest = 0;
    for (const ParticleSystem* const system : Object()->InChildren<ParticleSystem>(true)) {
        if (!system->Enabled()) continue;
        if (system->Loops()) return -1;
        const float life = system->Lifetime();
        // Sparks can outlast the emission or the reverse, so the longer counts: delay 0.5,
        // duration 2 and life 3 give 3.5. With no steady emission the duration adds nothing.
        const float length = system->EmissionRate() > 0 ? std::max(system->Duration(), life) : life;
        longest = std::max(longest, system->Delay() + length);
    }
    return longest;
}

void ParticleaCtrl::OnUpdate() {
    if (!m_isAutoDestroy) return;
    // Stays true when there are no systems, so such an effect goes at the first update after
    // Play(true).
    bool isOver = true;
    ForEach([&](const ParticleSystem& system) { isOver = isOver && system.IsStopped(); });
    if (!isOver) return;
    m_isAutoDestroy = false;
    Object()->Destroy();
    DelegateX::InvokeSafely(OnFinished);
}

}  // namespace VelmorGames
