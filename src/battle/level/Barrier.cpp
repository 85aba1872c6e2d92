/*
 * An actor that blocks one cell of the field while it stands there. PutOn takes the cell and sets
 * a creep already in it to attack the barrier; PutOff gives the cell back, moves the barrier out
 * of sight and recycles it. Death goes through PutOff too.
 */
#include "battle/level/Barrier.h"

#include "battle/BattleNumbers.h"
#include "battle/actors/ActorManager.h"
#include "battle/actors/SpatialComponents.h"
#include "battle/behaviours/Creep.h"
#include "battle/level/ZoneManager.h"

namespace VelmorGames {

bool Barrier::InitBehavior() {
    return Put(m_actorBehavior, std::make_unique<BarrierBehavior>(this), Listed::IfInitialised);
}
bool Barrier::Initialize() {
    if (!Actor::Initialize() || !InitZone() || !InitReport()) return false;
    RestoreAvatar();
    return true;
}

void Barrier::PutOn(int vpos) {
    Actor::PutOn(vpos);
    SetPosition(GetPosition());
    SyncPosition();
    // The zone has to follow the new position before GetZonePosition is read, or the wrong cell
    // would be blocked.
    m_actorZone->RefreshZone(GetPosition());
    ZoneManager* const zones = GetZoneManager();
    const Int2 cell = GetZonePosition();
    // Outside the valid zones the barrier still stands, but blocks nothing and orders no attack.
    if (!zones || !zones->IsValidZone(cell)) return;
    zones->Block(cell, ONE_CELL, true);

    // Whoever stands in it tears it down.
    for (Actor* actor : zones->FindInZone(cell, Int2{0, 0})) {
        if (!dynamic_cast<const Creep*>(actor)) continue;
        auto command = std::make_shared<ActorUseAbilityCommand>();
        command->ActorId = actor->GetActorId();
        command->Index = AbilityIndex::Attack;
        command->UseFlag = AbilityUseFlag::ToUnit;
        command->TargetId = GetActorId();
        actor->OnRecvCmd(command);
        // One creep is enough; others in the cell get no command.
        break;
    }
}

void Barrier::PutOff(bool isDied) {
    Actor::PutOff(isDied);
    ZoneManager* const zones = GetZoneManager();
    // Released before the barrier is moved under the field, with the same checks as in PutOn.
    if (const Int2 cell = GetZonePosition(); zones && zones->IsValidZone(cell)) zones->Release(cell);
    SetPosition(UNDER_THE_FIELD);
    SetRotation(0, 0, 0);
    SyncAppearance();
    ActorPutDownEvent event;
    event.IsActorDied = isDied;
    FireEvent(event);
    // Comes last, since the steps above still use this actor.
    Recycle();
}
void Barrier::OnActorDied(Actor* killer) {
    Actor::OnActorDied(killer);
    PutOff(true);
}

}  // namespace VelmorGames
