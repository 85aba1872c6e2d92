/*
 * Works out the name and strength to show for a player.
 */
#include "session/model/PlayerSummaryInfo.h"

#include <algorithm>
#include <cstdlib>

#include "framework/services/LanguageManager.h"
#include "session/model/Me.h"

namespace VelmorGames {

std::string PlayerName(const std::string& name, bool isRobot) {
    if (!isRobot) return name;
    std::string joined;
    // "12|7" joins texts 12 and 7. The last part has no bar after it, so its end is the name's
    // size.
    for (size_t begin = 0; begin <= name.size();) {
        const size_t end = std::min(name.find('|', begin), name.size());
        joined += LanguageManager::GetText(std::atoi(name.substr(begin, end - begin).c_str()));
        begin = end + 1;
    }
    return joined.empty() ? name : joined;
}

int32_t StrengthOf(const Protocol::PlayerSummaryInfoProto& player) {
    // Exists comes first because Instance would create a Me.
    const bool isMe = Me::Exists() && player.PlayerId == Me::Instance()->ID;
    return isMe ? Me::Instance()->GetPlayerPower() : player.CombatValue;
}

}  // namespace VelmorGames
