#pragma once

#include <string>
#include <vector>

#include "battle/abilities/ActorAbility.h"

namespace VelmorGames {

// A skill made up for a test: an attack on one enemy in the nine cells about its actor, unless it says other.
// Times are in seconds.
struct TestSkill {
    AbilityIndex m_slot = AbilityIndex::Attack;
    std::string m_script = "AbilityNearAttack";
    AbilityUseFlag m_useFlag = static_cast<AbilityUseFlag>(17);  // on enemies
    AbilityUseTarget m_useTarget = AbilityUseTarget::Enemy;
    int m_range = 6;
    int m_damageRate = 10000;  // all of the attack
    float m_prepare = 0.3f;
    float m_recover = 0.5f;
    int m_hits = 1;
    float m_between = 0, m_using = 0;  // two hits; all of them at the most
    MissileMotionMode m_motion = MissileMotionMode::Track;
    float m_bulletSpeed = 0;
    int m_damageType = 1;  // 3 heals
    AbilityType m_way = AbilityType::Melee;
    std::string m_options = {};
    std::vector<Ability::Action> m_actions = {};
};

// Puts it into its slot, in place of what the actor had there.
Ability& Teach(Actor& actor, const TestSkill& skill = {});

}  // namespace VelmorGames
