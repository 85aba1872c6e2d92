/*
 * Passes what an actor's other parts announce on to the battle report, adding the actor itself as
 * the subject. Init must run first, since it looks up the report; until then, or when there is
 * none, every handler does nothing.
 */
#include "battle/actors/ActorReport.h"

#include "battle/actors/Actor.h"
#include "battle/actors/ActorManager.h"
#include "battle/report/BattleReport.h"

namespace VelmorGames {

bool ActorReport::Init() {
    // Fetched once, so a report that the manager gets later isn't noticed. A missing one is no
    // failure: the actor fights on unrecorded.
    m_report = GetActorManager() ? GetActorManager()->GetReport() : nullptr;
    return true;
}
void ActorReport::OnMasterHurted(Actor* source, Damage& damage) {
    if (m_report) m_report->SampleActorHurt(*m_master, source, damage);
}
void ActorReport::OnMasterHealed(Actor* source, Heal& heal) {
    if (m_report) m_report->SampleActorHeal(*m_master, source, heal);
}
void ActorReport::OnMasterAttack(uint64_t targetId) {
    if (m_report) m_report->SampleAttack(*m_master, targetId);
}
void ActorReport::OnMasterAbility(AbilityIndex index, uint64_t targetId) {
    if (m_report) m_report->SampleAbility(*m_master, index, targetId);
}
void ActorReport::OnPositionChanged(float x, float y, float z) {
    if (m_report) m_report->SamplePosition(*m_master, x, y, z);
}
void ActorReport::OnRotationChanged(float x, float y, float z) {
    if (m_report) m_report->SampleRotation(*m_master, x, y, z);
}
void ActorReport::OnPropertyChanged(PropertyType type, float value) {
    if (m_report) m_report->SampleProperty(*m_master, type, value);
}
void ActorReport::OnPropertyCombatStatusChanged(bool value) {
    if (m_report) m_report->SampleCombatStatus(*m_master, value);
}
void ActorReport::OnRecvCmd(const ActorCommandPtr& cmd) {
    // Unlike the samples, a command is handed over as it came, without m_master.
    if (m_report) m_report->Enquene(cmd);
}

}  // namespace VelmorGames
