/*
 * Forwards each lookup to the owning actor, so a component keeps no pointer of its own to these
 * services.
 */
#include "battle/actors/ActorComponent.h"

#include "battle/actors/Actor.h"

namespace VelmorGames {

ActorManager* ActorComponent::GetActorManager() const {
    return m_master->GetActorManager();
}
ZoneManager* ActorComponent::GetZoneManager() const {
    return m_master->GetZoneManager();
}
URandom* ActorComponent::GetRandom() const {
    return m_master->GetRandom();
}

}  // namespace VelmorGames
