#include "battle/behaviours/Model.h"

#include "framework/util/GameObjectX.h"
#include "session/model/Card.h"

namespace VelmorGames {

bool Model::Initialize() {
    return Actor::Initialize() && InitAbility() && InitItem() && InitFetter();
}
void Model::SetVisible(bool isVisible) {
    GameObjectX::SetVisibility(GetActorObject(), isVisible);
}

}  // namespace VelmorGames
