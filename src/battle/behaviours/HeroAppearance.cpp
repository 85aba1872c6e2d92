#include "battle/behaviours/HeroAppearance.h"

#include "battle/actors/Actor.h"
#include "battle/actors/ActorProxy.h"
#include "battle/actors/BattleAssets.h"
#include "framework/util/GameObjectX.h"
#include "platform/graphics/Drawable.h"

namespace VelmorGames {

void HeroAppearance::OnObjectLoaded(SceneObject* obj) {
    ActorAppearance::OnObjectLoaded(obj);
    if (!obj) return;
    constexpr int WITH_MOUSE = 102200;
    if (m_master->GetConfigId() == WITH_MOUSE) GameObjectX::SetVisibility(obj->FindDeep("Mouse"), false);
    const ActorProxy* const proxy = obj->Get<ActorProxy>();
    if (!proxy) return;
    for (const ActorProxy::MeshAndMatBinder& binder : proxy->Binders) {
        if (binder.MeshRenderer && binder.MatBattle) binder.MeshRenderer->SetMaterials({binder.MatBattle});
    }
}

void HeroAppearance::OnPostLoaded() {
    ActorAppearance::OnPostLoaded();
    AddShadow();
    IBattleAssets* const assets = m_master->GetAssets();
    if (!assets || !GetObject()) return;
    m_footLoad = assets->Instantiate(HERO_FOOT_EFFECT, GetObject(), [this](SceneObject* ring) {
        constexpr float ABOVE_GROUND = 0.02f;
        constexpr int LAYER = 20;
        if (!ring) return;
        m_transFootEffect = ring;
        ring->ResetLocal();
        ring->SetLocalPosition({0, ABOVE_GROUND, 0});
        GameObjectX::SetLayer(ring, LAYER);
    });
}

void HeroAppearance::SetFootEffectEnable(bool value) {
    ActorAppearance::SetFootEffectEnable(value);
    GameObjectX::SetVisibility(m_transFootEffect.Get(), value);
}

void HeroAppearance::OnRecycle() {
    ActorAppearance::OnRecycle();
    m_footLoad.End();
    IBattleAssets* const assets = m_master->GetAssets();
    if (assets && m_transFootEffect) assets->Release(m_transFootEffect.Get());
    m_transFootEffect = nullptr;
}

}  // namespace VelmorGames
