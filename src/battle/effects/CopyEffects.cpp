/*
 * Puts copies into the world in two ways: by the clock below the effect's own object, or as fading
 * ghosts left where an object has moved. The spawner collects its models once, and Leave takes a
 * ghost from m_pool or makes one and hands it to Show. A ghost counts its own time and then
 * returns itself to that pool, so both classes change m_pool.
 */
#include "battle/effects/CopyEffects.h"

#include <algorithm>
#include <utility>

#include "framework/RegisterFramework.h"
#include "platform/graphics/Material.h"

namespace VelmorGames {

void XNcAttachPrefab::Describe(Description& d) {
    d.Template("m_AttachPrefab", m_AttachPrefab).Field("m_fDelayTime", m_fDelayTime);
    d.Field("m_fRepeatTime", m_fRepeatTime).Field("m_nRepeatCount", m_nRepeatCount);
}
// Copy n, counted from 0, is due at delay + n * repeat: with 1 and 0.5 that is 1, 1.5 and 2
// seconds. One call makes at most one, so after a long step they catch up call by call.
void XNcAttachPrefab::Move(TimeSpan delta) {
    m_time += delta;
    if (!m_AttachPrefab || (m_nRepeatCount > 0 && m_madeCount >= m_nRepeatCount)) return;
    if (m_time.Seconds() < m_fDelayTime + m_fRepeatTime * static_cast<float>(m_madeCount)) return;
    ++m_madeCount;
    SceneObject* const copy = Clone(m_AttachPrefab.Get(), Object());
    copy->SetActive(true);
    OnCreateAttachObject.Raise(copy);
}

// --- Ghosts

void XNcShadowSpanwer::OnStarted() {
    m_lastPos = Object()->Position();
    for (auto* const model : Object()->InChildren<platform::MeshRenderer>())
        m_models.emplace_back(model);
}
void XNcShadowSpanwer::OnUpdate() {
    const Vec3 position = Object()->Position();
    if (position == m_lastPos) return;
    // Taken over before the interval is checked, so a ghost needs movement in the very update in
    // which the interval is over.
    m_lastPos = position;
    const TimeSpan now = platform::Time::Now();
    if ((now - m_lastTime).Seconds() < interval) return;
    m_lastTime = now;
    for (const auto& model : m_models) {
        if (model && model->IsActiveAndEnabled() && model->GetModel()) Leave(*model);
    }
}
// Reuses the ghost that has waited longest; it leaves the pool before it is shown, so that no
// other model gets it.
void XNcShadowSpanwer::Leave(const platform::MeshRenderer& model) {
    std::erase_if(m_pool, [](const auto& ghost) { return !ghost; });
    SceneObject* ghost = nullptr;
    if (m_pool.empty()) {
        ghost = SceneObject::Create("Ghost");
        ghost->Add<platform::MeshRenderer>()->SetCastsShadow(false);
        ghost->Add<XNCShadowItem>();
    } else {
        ghost = m_pool.front().Get();
        m_pool.erase(m_pool.begin());
    }
    ghost->Get<XNCShadowItem>()->Show(this, model);
}
// Ghosts still out aren't in the pool; they find m_spawner empty when their time is over and
// destroy themselves.
void XNcShadowSpanwer::OnDestroyed() {
    for (const auto& ghost : m_pool) {
        if (ghost) ghost->Destroy();
    }
}

void XNCShadowItem::Show(XNcShadowSpanwer* spawner, const platform::MeshRenderer& model) {
    m_spawner = spawner;
    m_duration = spawner->duration;
    m_timer = 0;
    auto* const renderer = Object()->Get<platform::MeshRenderer>();
    if (!m_material) {
        m_material =
            std::make_shared<platform::Material>(platform::Shader::Find("Quor/GhostShadow"), "ghost");
        m_material->SetColour("_MaskColor", {1, 0, 0, 1});
        renderer->SetMaterials({m_material});
    }
    // Its body alone: pictures on it would shine through whoever stands before.
    auto body = std::make_shared<platform::Model>(*model.GetModel());
    body->decals.clear();
    body->glows.clear();
    renderer->SetModel(std::move(body));
    const platform::Affine& place = model.Object()->World();
    Object()->SetPosition(place.m_origin);
    Object()->SetAngles(place.Angles());
    m_scale = {place.m_x.Length(), place.m_y.Length(), place.m_z.Length()};
    // Before it is active, or it would show up with the alpha and size of its last use.
    Fade();
    Object()->SetActive(true);
}
// Alpha falls from 0.59 by 1.18 a second and is 0 after half a second, however long the duration
// is; the size goes from 0.979 to 0.95 of the model's.
void XNCShadowItem::Fade() {
    constexpr float ALPHA = 150.0f / 255, FADING = 300.0f / 255;  // at first, and a second
    const float alpha = std::max(0.0f, ALPHA - FADING * m_timer);
    m_material->SetFloat("_Alpha", alpha);
    // Older ones are a little smaller, so that no two have their sides in the same place.
    Object()->SetLocalScale(m_scale * (0.95f + 0.05f * alpha));
}
void XNCShadowItem::OnUpdate() {
    m_timer += platform::Time::Delta().Seconds();
    Fade();
    if (m_timer <= m_duration) return;
    if (!m_spawner) return Object()->Destroy();
    Object()->SetActive(false);
    m_spawner->m_pool.emplace_back(Object());
}

void RegisterCopyEffects() {
    RegisterComponent<XNcAttachPrefab>();
    RegisterComponent<XNcShadowSpanwer>();
}

}  // namespace VelmorGames
