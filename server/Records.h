#pragma once

#include <functional>
#include <vector>

#include "protocol/account.h"
#include "protocol/records.h"
#include "server/PlayerState.h"

namespace VelmorGames::LocalServer {

class Game;

// The player's state in the words of the protocol.

Protocol::ItemChangeProto ItemChange(int32_t item, int64_t count);
// A reward as the tables write it.
template <class Reward>
Protocol::ThingProto ThingRecord(const Reward& reward) {
    return {.Type = Protocol::ItemChangeProto::ItemType(reward.Type), .Id = reward.Id, .Count = reward.Num};
}
Protocol::EquipmentItemProto GearRecord(const Gear& gear);
Protocol::ItemChangeProto GearChange(const Gear& gear, int32_t count);
Protocol::PlayerHeroInfoProto HeroRecord(const Game& game, const Hero& hero);
// The hero as it goes into a battle.
Protocol::PlayerHeroInfoExtProto FighterRecord(const Game& game, const Hero& hero);
Protocol::PlayerPropertyInfoProto PropertyRecord(const Game& game);
Protocol::S2CEnterGameAllInfoNtf FullState(const Game& game);

Protocol::S2CBorrowHerosNtf BorrowedHeroes(const Game& game);
// All of them, with the heroes that stand in them.
std::vector<Protocol::MateGroupItemProto> MateGroups(const Game& game);
// The same with a record for each place, empty ones too: a game that knows its groups takes one place out of each.
std::vector<Protocol::MateGroupItemProto> MatePlaces(const Game& game);
// Notes how far their heroes have brought them: a bond stays there when one of them goes.
void KeepMateSteps(Game& game);

// What else the player is told after each login. Somebody who only comes back again knows their bonds.
void SendEntryNotices(const Game& game, bool isAgain,
                      const std::function<void(const Codec::RecordType&, const void*)>& send);

// What the rules for minors go by; an adult's unless they are in force.
Protocol::S2CPlayerRealNameAuthNtf HolderRecord(const Game& game);

}  // namespace VelmorGames::LocalServer
