#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "battle/BattleTypes.h"
#include "battle/actors/PropertyModifier.h"
#include "config/Templates.h"
#include "framework/kernel/GamePlayer.h"
#include "protocol/battle.h"
#include "protocol/heroes.h"

namespace VelmorGames {

class IBattlePlayer;

// What a stage makes harder.
enum class RestrictType : int32_t {
    Unknow = 0,
    HeroLimit = 1,
    HeroCostIncrease = 2,
    MonsterPropertyChange = 3,
    HeroPropertyChange = 4,
    CostGrowSpeedDown = 5,
    HeroReviveTimeChange = 6,
};
struct BattleRestrict {
    RestrictType Type = RestrictType::Unknow;
    int32_t Param1 = 0, Param2 = 0, Param3 = 0;
};

// Of a stage or a maze debuff.
template <class Record>
std::vector<BattleRestrict> RestrictsOf(const Record& record) {
    std::vector<BattleRestrict> restricts;
    for (const auto& row : record.Restricts)
        restricts.push_back({static_cast<RestrictType>(row.Type), row.Param1, row.Param2, row.Param3});
    return restricts;
}

// What a battle is opened with. The loader fills in what the level says: costs, crystal, trap.
struct BattleSettings : SceneSettings<IBattlePlayer> {
    int32_t DuplicateId = 0;  // the stage; 0 for none
    std::string BattleToken;  // the server's, sent back with the result
    VelmorGames::BattleMode BattleMode = VelmorGames::BattleMode::Unknow;
    std::string LevelDesignPath;
    int32_t CostInitial = 0;
    int32_t CostGrowSpeed = 0;  // ms for one point
    int32_t CostMax = 0;
    int32_t CrystalLevel = 0;  // its health
    int32_t TrapId = 0;
    int32_t TrapCost = 0;
    std::vector<BattleRestrict> Restricts;
    int32_t PlaySpeed = 1;  // as it begins
};

struct PVESettings : BattleSettings {
    const Template::DuplicateTemplateX* Template = nullptr;   // the stage, or null
    std::vector<Protocol::PlayerHeroInfoExtProto> HeroInfos;  // the lineup, as the server tells it
    bool IsAutoFight = false;
    std::vector<uint8_t> ReportData;                         // what the automatic fight repeats
    std::map<int32_t, std::vector<PropertyModifier>> Buffs;  // by profession; 0 is everybody
    int32_t MazeId = 0;
    int32_t MazeMainDuplicateId = 0;
    int32_t MazeLevel = 0;
    int32_t SurvivalRecord = 0;  // the player's best so far
    // In place of the server, for battles that it knows nothing of.
    std::function<Protocol::S2CDuplicateBattleEndAck(bool isWin)> AnswerResult;
};

}  // namespace VelmorGames
