/*
 * Gives actors what the level prescribes when they enter combat: bleeding at each entry, property
 * modifiers only at the first. Settings should be added before that, since a later modifier
 * doesn't reach an actor already strengthened.
 */
#include "battle/flow/BattleApparatus.h"

#include "battle/actors/Actor.h"
#include "battle/actors/StatusCatalogue.h"

namespace VelmorGames {

namespace {
constexpr int BLEED_BUFF = 1;
constexpr int FOR_MONSTERS = 1;
constexpr int FIXED_AMOUNT = 1;
}  // namespace

void BattleApparatus::AddLevelBuff(int profession, int propertyType, int addType, int propertyValue) {
    m_modifierMap[profession].push_back({static_cast<PropertyType>(propertyType), addType, propertyValue});
}

void BattleApparatus::OnRegisterActor(Actor& actor) {
    // The handler holds this object's address, so the subscription is tied to m_disposer and ends
    // with it.
    actor
        .OnRecive<ActorEnterCombatEvent>(
            [this](ActorEnterCombatEvent& event) { OnActorEnterCombat(*event.Sender); })
        .EndWith(m_disposer);
    if (actor.IsInCombat()) BleedAsMeant(actor);  // as monsters come
}

void BattleApparatus::OnActorEnterCombat(Actor& actor) {
    BleedAsMeant(actor);
    // The actor keeps these when it leaves the field.
    if (!m_strengthened.insert(actor.GetActorId()).second) return;
    const int profession = actor.GetActorProfession();
    // The modifiers for everybody come first, then the profession's own: 0 and then 3 for
    // profession 3. For profession 0 both keys are the same, and without the break its modifiers
    // would count twice.
    for (const int wanted : {0, profession}) {
        if (const auto* modifiers = m_modifierMap.Find(wanted)) {
            for (const PropertyModifier& m : *modifiers) {
                actor.ApplyFinalPropertyModifier(m.PropertyType, m.ModifyType, m.Value);
            }
        }
        if (profession == 0) break;  // everybody's are its own
    }
}

void BattleApparatus::BleedAsMeant(Actor& actor) const {
    for (const LevelExtensionBuff& buff : m_list) {
        // A UseTarget other than 1 means the Red side.
        const ActorRace race = buff.UseTarget == FOR_MONSTERS ? ActorRace::Blue : ActorRace::Red;
        if (buff.BuffType == BLEED_BUFF && actor.GetActorRace() == race) Bleed(actor, buff);
    }
}
void BattleApparatus::Bleed(Actor& actor, const LevelExtensionBuff& buff) const {
    ActorStatus* const statuses = actor.GetActorStatus();
    Status* const status =
        statuses ? statuses->AddStatus(STATUS_BLEED_ID, nullptr, buff.PersistTime) : nullptr;
    auto* const bleed = dynamic_cast<StatusBleed*>(status);
    // Null when the actor has no statuses, or when AddStatus gives none or one of another type.
    if (!bleed) return;
    bleed->BleedType = buff.Param1;
    bleed->BleedValue = buff.Param2;
    m_logger.LogFormat("光环-持续流血： Id = {0}, 持续时间 = {1}，流血方式 = {2}，每秒流血 = {3}",
                       STATUS_BLEED_ID, buff.PersistTime, buff.Param1 == FIXED_AMOUNT ? "固定值" : "百分比",
                       buff.Param2);
}

}  // namespace VelmorGames
