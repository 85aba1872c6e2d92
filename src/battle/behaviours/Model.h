#pragma once

#include <memory>

#include "battle/actors/Actor.h"
#include "battle/actors/ActorAppearance.h"
#include "battle/behaviours/ActorBehavior.h"
#include "battle/behaviours/ModelPrefabCache.h"

namespace VelmorGames {

class Card;

// Only shows a card's hero, beside the fight. Its object is lent by the ModelPrefabCache.
class Model : public Actor {
    VELMOR_CLASS(Model);
    using Actor::Actor;

    bool Initialize() override;
    void FreeObject() override;
    using Actor::LoadObject;
    bool LoadObject(ON_MODEL_OBJECT_LOADED callback);
    void SetSpawnInfo(std::shared_ptr<Card> card) { m_spawnInfo = std::move(card); }
    const std::shared_ptr<Card>& GetSpawnInfo() const { return m_spawnInfo; }
    void SetVisible(bool isVisible);

private:
    std::shared_ptr<Card> m_spawnInfo;
};

// In the clothes of the cards, and see-through on request.
class ModelAppearance : public ActorAppearance {
    VELMOR_CLASS(ModelAppearance);
    using ActorAppearance::ActorAppearance;

    void OnObjectLoaded(SceneObject* object) override;
    void SetTransparent(bool isTransparent);

private:
    bool m_isTransparent = false;
    std::shared_ptr<platform::Material> m_defaultMat, m_transparentMat;
};

// Stands and does nothing.
class ModelBehavior : public ActorBehavior {
    VELMOR_CLASS(ModelBehavior);
    using ActorBehavior::ActorBehavior;
};

}  // namespace VelmorGames
