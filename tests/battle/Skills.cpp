/*
 * Makes up a skill from a config record, one level record and the ability data, which share a new
 * id, then puts it into the actor's slot. The three are registered before AddSkill, which gets
 * nothing but the id and the level.
 */
#include "battle/Skills.h"

#include "config/Tables.h"

namespace VelmorGames {

Ability& Teach(Actor& actor, const TestSkill& skill) {
    static int s_lastId = 20'000'000;
    const int id = ++s_lastId;
    Template::SkillTemplate record;
    record.Id = id;
    record.Script = skill.m_script;
    record.AbilityIndex = static_cast<int>(skill.m_slot);
    record.DamageType = skill.m_damageType;
    record.UseFlag = static_cast<int>(skill.m_useFlag);
    record.UseTarget = static_cast<int>(skill.m_useTarget);
    record.UseRange = skill.m_range;
    record.BulletNum = 1;
    record.Options = skill.m_options;
    Template::SkillLevelTemplate level;
    // The product is an int: the first id, 20,000,001, gives 2,000,000,101, below the limit of
    // 2,147,483,647. Ids from 21,474,837 on would overflow, so the counter can't start much
    // higher.
    level.Id = id * 100 + 1;
    level.Level = 1;
    level.UseCount = 1;
    level.DamageRate = skill.m_damageRate;
    level.Actions = skill.m_actions;
    ConfigManager::Instance().LoadAsset("SkillsConfig", TableOf({record}));
    ConfigManager::Instance().LoadAsset("SkillLevelsConfig", TableOf({level}));

    const auto data = std::make_shared<AbilityData>();
    data->skillId = id;
    data->prepareTime = skill.m_prepare;
    data->postTime = skill.m_recover;
    data->hitTimes = skill.m_hits;
    data->continueTime = skill.m_between;
    data->usingTime = skill.m_using;
    data->abilityType = skill.m_way;
    data->motionMode = skill.m_motion;
    data->impactMode = MissileImpactMode::Track;
    data->bulletSpeed = skill.m_bulletSpeed;
    AddAbilityData(data);
    return *actor.GetActorAbility()->AddSkill(static_cast<int>(skill.m_slot), id, 1);
}

}  // namespace VelmorGames
