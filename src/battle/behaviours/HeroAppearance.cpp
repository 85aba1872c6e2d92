/*
 * Dresses a hero's model for battle: its meshes get their battle materials once loaded, and a ring
 * is loaded under its feet. In each update it eases the model's Upright value according to whether
 * the cell behind is occupied. Recycling ends the load of the ring and gives the ring back.
 */
#include "battle/behaviours/HeroAppearance.h"

#include <utility>

#include "battle/actors/Actor.h"
#include "battle/actors/ActorProxy.h"
#include "battle/actors/BattleAssets.h"
#include "battle/level/ZoneManager.h"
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
        // Replaces the renderer's whole list of materials by this one; binders that lack either
        // part keep what they have.
        if (binder.MeshRenderer && binder.MatBattle) binder.MeshRenderer->SetMaterials({binder.MatBattle});
    }
}

void HeroAppearance::OnPostLoaded() {
    ActorAppearance::OnPostLoaded();
    AddShadow();
    IBattleAssets* const assets = m_master->GetAssets();
    if (!assets || !GetObject()) return;
    // The callback holds this object and may find no ring, so the load is kept in m_footLoad for
    // OnRecycle to end.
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

void HeroAppearance::OnUpdate(int time, int delta) {
    ActorAppearance::OnUpdate(time, delta);
    constexpr int TURN = 200;  // ms
    const float upright = Approach(m_upright, GetObject() && HasNeighbourBehind(), delta, TURN);
    // Stores the new value and compares the old one with it, so Upright is sent only while it
    // changes.
    if (std::exchange(m_upright, upright) == upright) return;
    SetFloat("Upright", m_upright);
}
// Behind is one cell up in y: from (3,2) it looks at (3,3). Validity is asked before UnitAt, so a
// hero on the edge has no neighbour there.
bool HeroAppearance::HasNeighbourBehind() const {
    const ZoneManager* const zones = m_master->GetZoneManager();
    const Int2 cell = m_master->GetZonePosition(), behind{cell.x, cell.y + 1};
    return zones && m_master->IsInCombat() && zones->IsValidZone(behind) && zones->UnitAt(behind).IsOccupied;
}

void HeroAppearance::SetFootEffectEnable(bool value) {
    ActorAppearance::SetFootEffectEnable(value);
    GameObjectX::SetVisibility(m_transFootEffect.Get(), value);
}

void HeroAppearance::OnRecycle() {
    ActorAppearance::OnRecycle();
    // The load ends before the ring is released, so that it doesn't bring a new ring after that.
    m_footLoad.End();
    IBattleAssets* const assets = m_master->GetAssets();
    if (assets && m_transFootEffect) assets->Release(m_transFootEffect.Get());
    m_transFootEffect = nullptr;
}

}  // namespace VelmorGames
