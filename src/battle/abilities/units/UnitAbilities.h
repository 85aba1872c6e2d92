#pragma once

#include <array>
#include <vector>

#include "battle/abilities/AbilityPassive.h"
#include "battle/abilities/AbilitySkill.h"

// The classes that the skill table names for single units. Each file registers its own.
namespace VelmorGames {

void RegisterPlainAbilities();
void RegisterAttackAbilities();
void RegisterActiveAbilities();
void RegisterPassiveAbilities();
void RegisterBossAbilities();
void RegisterRelicAbilities();

// --- What several of them do

// By their sides alone. False when one of them has no numbers.
bool IsEnemyByRace(const Actor* master, const Actor& target);
// The same for blows, which no hero in the player's hand gets.
bool IsStruckByRace(const Actor* master, const Actor& target);
// The level's actions that no event fires, only the ability's own code; null when there is none.
const Ability::Action* FindTriggered(const Ability& ability);
inline std::array<int, 4> ArgsOf(const Ability::Action& action) {
    return {action.Param1, action.Param2, action.Param3, action.Param4};
}
// A list may change while it is walked: everybody in it can die.
std::vector<Ref<Actor>> RefsOf(const std::vector<Actor*>& actors);
// Null for none.
Actor* PickOne(const std::vector<Actor*>& actors, URandom* random);
// Of a hit's event; null for every other.
const Damage* DamageOf(const ActorEventBase& event);

// With data of its own, which it may change from use to use.
template <class Base>
class WithOwnData : public Base {
public:
    using Base::Base;
    void BindData(const AbilityData* data) override {
        if (data) m_own = *data;
        Base::BindData(data ? &m_own : nullptr);
    }

protected:
    AbilityData m_own;
};

}  // namespace VelmorGames
