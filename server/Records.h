#pragma once

#include <functional>

#include "protocol/account.h"
#include "protocol/records.h"
#include "server/PlayerState.h"

namespace VelmorGames::LocalServer {

class Game;

// The player's state in the words of the protocol.

Protocol::ItemChangeProto ItemChange(int32_t item, int64_t count);
Protocol::EquipmentItemProto GearRecord(const Gear& gear);
Protocol::ItemChangeProto GearChange(const Gear& gear, int32_t count);
Protocol::PlayerHeroInfoProto HeroRecord(const Game& game, const Hero& hero);
Protocol::PlayerPropertyInfoProto PropertyRecord(const Game& game);
Protocol::S2CEnterGameAllInfoNtf FullState(const Game& game);

// What else the player is told after each login.
void SendEntryNotices(const Game& game,
                      const std::function<void(const Codec::RecordType&, const void*)>& send);

int32_t PowerOf(const Game& game, const Hero& hero);
// Of the six strongest heroes.
int32_t PowerOf(const Game& game);

// Milliseconds that this machine's clock is ahead of UTC.
int32_t ZoneOffset(int64_t now);

}  // namespace VelmorGames::LocalServer
