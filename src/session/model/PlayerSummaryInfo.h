#pragma once

#include <string>
#include <vector>

#include "protocol/records.h"
#include "protocol/shop.h"

// Records that one screen fills for another.
namespace VelmorGames {

// Another player, as arena and tower show them.
struct PlayerSummaryInfo {
    Protocol::PlayerSummaryInfoProto Info;
    bool IsRobot = false;
    bool IsMe = false;
    bool IsPVP = false;
    std::string Name = {};  // as others read it
    std::vector<Protocol::SimpleHeroInfoProto> DefendFormation = {};
};

// As others read it: robots are called by ids of texts, between "|".
std::string PlayerName(const std::string& name, bool isRobot);

// The player's own is the present one, as the village shows it: the server's is a little older.
int32_t StrengthOf(const Protocol::PlayerSummaryInfoProto& player);

// What a stage asks of a lineup.
struct ConditionInfo {
    int32_t Type = 0;
    int32_t Id = 0;
    int32_t Num = 0;
};

struct ExchangeStoreItemExt {
    int32_t Index = 0;  // in the store's list
    Protocol::S2CExchangeStoreListAck::ExchangeStoreItem Item;
};

}  // namespace VelmorGames
