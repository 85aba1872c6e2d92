#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "battle/flow/BattleSettings.h"
#include "protocol/arena.h"

namespace VelmorGames {

class BattleReport;
class Player;

// An arena battle, or the records of one to watch. Player 1 is the one who holds the device, or the lower one of a
// recorded battle.
struct PVPSettings : BattleSettings {
    using TeamBuffs = std::map<int32_t, std::vector<PropertyModifier>>;  // by profession; 0 is everybody

    const Template::DuplicateTemplateX* Template = nullptr;  // the arena's stage, or null
    bool IsChallenge = false;
    std::string WatchPlayerId;  // from whose seat it is seen

    std::shared_ptr<Player> Player1;
    std::string Player1Id;
    std::vector<Protocol::PlayerHeroInfoExtProto> Player1HeroInfos;
    std::vector<uint8_t> Player1ReportData;
    std::shared_ptr<VelmorGames::BattleReport> Player1Report;  // the same, when somebody has unpacked it
    TeamBuffs Player1Buffs;

    std::shared_ptr<Player> Player2;  // null for a battle against the waves alone
    std::string Player2Id;
    std::vector<Protocol::SimpleHeroInfoProto> Player2HeroInfos;
    std::vector<uint8_t> Player2ReportData;
    std::shared_ptr<VelmorGames::BattleReport> Player2Report;
    TeamBuffs Player2Buffs;

    int32_t MyPrevRank = 0;
    bool IsRepeatedChallenges = false;
    int32_t PlaceId = 0;  // the stage of the arena's ladder that a victory counts for; 0 in a duel
    // In place of the server, for battles that it knows nothing of.
    std::function<Protocol::S2CPvpBattleEndAck(bool isWin)> AnswerResult;

    // Nobody fights: what was recorded is shown.
    bool IsReplayMode() const {
        return !Player1ReportData.empty() && (!Player2ReportData.empty() || !Player2);
    }
};

}  // namespace VelmorGames
