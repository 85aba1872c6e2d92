#pragma once

#include <cstdint>
#include <set>
#include <vector>

#include "battle/actors/PropertyModifier.h"
#include "battle/level/LevelExtension.h"
#include "framework/services/DebugLogger.h"
#include "framework/util/OrderedMap.h"
#include "platform/rx/Subscription.h"

namespace VelmorGames {

class Actor;

// What a level or mode does to everybody who enters combat on one side of a battle.
class BattleApparatus {
public:
    static constexpr int STATUS_BLEED_ID = 422027;

    void AddLevelBuff(const LevelExtensionBuff& setting) { m_list.push_back(setting); }
    // For one profession; 0 is everybody.
    void AddLevelBuff(int profession, int propertyType, int addType, int propertyValue);
    void OnRegisterActor(Actor& actor);

private:
    void OnActorEnterCombat(Actor& actor);
    void BleedAsMeant(Actor& actor) const;
    void Bleed(Actor& actor, const LevelExtensionBuff& buff) const;

    const DebugLogger m_logger{"BattleApparatus"};
    std::vector<LevelExtensionBuff> m_list;
    OrderedMap<int, std::vector<PropertyModifier>> m_modifierMap;
    std::set<uint64_t> m_strengthened;  // who has had the modifiers
    platform::Disposer m_disposer;
};

}  // namespace VelmorGames
