/*
 * Loads the object of a drop, puts it where it begins and, when the drop is over, hides it and
 * tells whoever listens.
 */
#include "battle/effects/EffectDropBase.h"

#include "battle/actors/BattleAssets.h"
#include "battle/actors/Effect.h"
#include "platform/app/Random.h"

namespace VelmorGames {

EffectDropBase::EffectDropBase(IBattleAssets& assets, std::string address, const Vec3& beginPos)
    : m_BeginPos(beginPos), m_assets(assets), m_address(std::move(address)) {}
EffectDropBase::~EffectDropBase() {
    // First of all, since the callback of a pending load uses this object.
    m_loading.End();
    if (m_GoldObj) m_assets.Release(m_GoldObj.Get());
}

// A second call replaces the object once the new one is there; a failed load changes nothing.
void EffectDropBase::SpawnEffectObj() {
    if (m_address.empty()) return;
    m_loading = m_assets.Instantiate(m_address, nullptr, [this](SceneObject* object) {
        if (!object) return;
        if (m_GoldObj) m_assets.Release(m_GoldObj.Get());
        m_GoldObj = object;
        if (!m_GoldModel) m_GoldModel = object->FindPath("Cylinder06");
        BeginEffect();
    });
}
void EffectDropBase::BeginEffect() {
    constexpr float HIGHEST = 1.35f;
    m_GoldObj->SetPosition(m_BeginPos);
    if (m_GoldModel) m_GoldModel->SetActive(true);
    m_DropCurveFactor = platform::Random::Value() * HIGHEST;
}
void EffectDropBase::OnEffectEnd() {
    if (m_SuckEffect) m_SuckEffect->Stop();
    m_SuckEffect = nullptr;
    if (m_GoldObj) m_GoldObj->SetActive(false);
    m_State = XDROP_STATE::DS_NULL;
    // Comes last: listeners find IsActive() false, and nothing here is touched after them.
    onEffectEnd.Raise(*this);
}

}  // namespace VelmorGames
