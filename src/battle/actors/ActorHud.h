#pragma once

#include "battle/actors/ActorComponent.h"

namespace platform {
class SceneObject;
}

namespace VelmorGames {

// What floats above an actor: its health, how many it blocks, whether its skill is ready. The screens implement
// it; without a picture an actor has none.
class ActorHud : public ActorComponent {
public:
    using ActorComponent::ActorComponent;
    bool Init() override { return true; }
    virtual void OnObjectLoaded(platform::SceneObject* /*object*/) {}
    virtual void OnActorHurted(Actor* /*source*/, Damage& /*damage*/) {}
    virtual void SetBlockCount(int /*count*/) {}
};

}  // namespace VelmorGames
