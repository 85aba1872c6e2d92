/*
 * Fills the registry of ability classes, from which AssignAbility later picks one by the skill's
 * Script.
 */
#include "battle/abilities/RegisterAbilities.h"

#include "battle/abilities/AbilityPassive.h"
#include "battle/abilities/AbilitySkill.h"
#include "battle/abilities/units/UnitAbilities.h"

namespace VelmorGames {

// Has to run before the first ability is made: for a class that isn't registered AssignAbility
// logs an error and returns null.
void RegisterAbilities() {
    auto& classes = AbilityClasses();
    classes.Add<Ability>();
    classes.Add<AbilitySkill>();
    classes.Add<AbilityActive>();
    classes.Add<AbilityAttack>();
    classes.Add<AbilityFarAttack>();
    classes.Add<AbilityNearAttack>();
    classes.Add<AbilityHeal>();
    classes.Add<AbilitySummon>();
    classes.Add<AbilityPassive>();
    RegisterPlainAbilities();
    RegisterAttackAbilities();
    RegisterActiveAbilities();
    RegisterPassiveAbilities();
    RegisterBossAbilities();
    RegisterRelicAbilities();
}

}  // namespace VelmorGames
