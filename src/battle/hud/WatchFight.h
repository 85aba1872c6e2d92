#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "codec/Record.h"

namespace VelmorGames {

class Player;

// A fight of the arena as the server keeps it: one report for each side, whichever comes first. One of them is enough.
struct RecordedFight {
    Codec::Optional<std::vector<uint8_t>> Player1ReportData = {}, Player2ReportData = {};
    std::shared_ptr<Player> Player1 = {}, Player2 = {};  // may be unknown
    std::string WatchPlayerId = {};  // from whose seat it is seen; empty for the lower one
};

// Leaves the lobby, behind the loading screen, and shows the fight again on the arena's table. Afterwards the player
// comes back to the arena's screen. Without any report a tip says that there is nothing to see.
//     WatchFight({.Player1ReportData = reply.BattleReport, .Player2ReportData = reply.DefendBattleReport});
void WatchFight(RecordedFight fight);

}  // namespace VelmorGames
