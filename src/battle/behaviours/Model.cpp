/*
 * Shows a hero on an object borrowed from the ModelPrefabCache and swaps its materials. Loading
 * and freeing pass through the cache, and the appearance sets up materials each time an object
 * arrives. A wish for transparency outlives the object and is applied to the next one.
 */
#include "battle/behaviours/Model.h"

#include "battle/IBattlePlayer.h"
#include "battle/actors/ActorProxy.h"
#include "framework/kernel/GameManager.h"
#include "framework/util/GameObjectX.h"
#include "platform/graphics/Drawable.h"
#include "session/model/Card.h"

namespace VelmorGames {

bool Model::Initialize() {
    return InitProperty() && PutAppearance<ModelAppearance>() && PutBehavior<ModelBehavior>() &&
           InitAbility() && InitItem() && InitFetter();
}
bool Model::LoadObject(ON_MODEL_OBJECT_LOADED callback) {
    return ModelPrefabCache::Instance()->LoadObject(*this, nullptr, std::move(callback));
}
void Model::FreeObject() {
    // The cache goes first, since it finds its entry by the object the model still holds. Find is
    // used so that freeing needn't create a cache.
    if (ModelPrefabCache* const lender = ModelPrefabCache::Find()) lender->FreeObject(*this);
    Actor::FreeObject();
}
void Model::SetVisible(bool isVisible) {
    GameObjectX::SetVisibility(GetActorObject(), isVisible);
}

void ModelAppearance::OnObjectLoaded(SceneObject* object) {
    ActorAppearance::OnObjectLoaded(object);
    // These came from the previous object; kept, they would put its texture on the new one.
    m_defaultMat = m_transparentMat = nullptr;
    if (object && !GameManager::GetActivePlayer<IBattlePlayer>()) {
        for (const ActorProxy::MeshAndMatBinder& binder : object->Get<ActorProxy>()->Binders) {
            if (binder.MeshRenderer && binder.MatShow) binder.MeshRenderer->SetMaterials({binder.MatShow});
        }
        m_master->SyncAppearance();
    }
    if (m_isTransparent) SetTransparent(true);
}
void ModelAppearance::SetTransparent(bool isTransparent) {
    m_isTransparent = isTransparent;
    auto* const renderer = GetObject() ? GetObject()->FirstInChildren<platform::MeshRenderer>(true) : nullptr;
    if (!renderer || renderer->Materials().empty()) return;
    auto materials = renderer->Materials();
    // Taken once per object, before the first swap, while the front material is still the
    // original.
    if (!m_defaultMat) {
        m_defaultMat = materials.front();
        m_transparentMat = std::make_shared<platform::Material>(platform::Shader::Find("Actor/Transparent"));
        m_transparentMat->SetMainTexture(m_defaultMat->MainTexture());
    }
    materials.front() = isTransparent ? m_transparentMat : m_defaultMat;
    renderer->SetMaterials(std::move(materials));
}

}  // namespace VelmorGames
