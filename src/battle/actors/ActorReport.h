/*
 * An actor component that holds nothing but a pointer to the report and turns each event into one
 * call on it.
 */
#pragma once

#include "battle/actors/ActorCommands.h"
#include "battle/actors/ActorComponent.h"

namespace VelmorGames {

class BattleReport;

// Writes into its side's report what happens to the actor.
class ActorReport : public ActorComponent {
    VELMOR_CLASS(ActorReport);
    using ActorComponent::ActorComponent;

    bool Init() override;
    void OnMasterHurted(Actor* source, Damage& damage) override;
    void OnMasterHealed(Actor* source, Heal& heal) override;
    void OnMasterAttack(uint64_t targetId);
    void OnMasterAbility(AbilityIndex index, uint64_t targetId);
    void OnPositionChanged(float x, float y, float z);
    void OnRotationChanged(float x, float y, float z);
    void OnPropertyChanged(PropertyType type, float value);
    void OnPropertyCombatStatusChanged(bool value);
    void OnRecvCmd(const ActorCommandPtr& cmd);

private:
    // Borrowed from the actor manager and not deleted here, so the report must outlive the
    // handlers' last call.
    BattleReport* m_report = nullptr;
};

}  // namespace VelmorGames
