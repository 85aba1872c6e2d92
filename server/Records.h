#pragma once

#include <functional>
#include <map>

#include "protocol/account.h"
#include "protocol/arena.h"
#include "protocol/records.h"
#include "server/PlayerState.h"

namespace VelmorGames::Template {
struct ActivityChapterTemplate;
}

namespace VelmorGames::LocalServer {

class Game;

// The player's state in the words of the protocol.

Protocol::ItemChangeProto ItemChange(int32_t item, int64_t count);
Protocol::EquipmentItemProto GearRecord(const Gear& gear);
Protocol::ItemChangeProto GearChange(const Gear& gear, int32_t count);
// What heroes of that level wear, and with it everybody who isn't the player's.
std::vector<int32_t> UsualGear(const Game& game, const Hero& hero);
Protocol::PlayerHeroInfoProto HeroRecord(const Game& game, const Hero& hero);
// The hero as it goes into a battle.
Protocol::PlayerHeroInfoExtProto FighterRecord(const Game& game, const Hero& hero);
// Only the last battles can be watched again.
void KeepReport(Game& game, const std::string& token, Protocol::S2CBattleReportAck report);
Protocol::PlayerPropertyInfoProto PropertyRecord(const Game& game);
Protocol::S2CEnterGameAllInfoNtf FullState(const Game& game);

Protocol::S2CBorrowHerosNtf BorrowedHeroes(const Game& game);
// All of them, with the heroes that stand in them.
std::vector<Protocol::MateGroupItemProto> MateGroups(const Game& game);
// The same with a record for each place, empty ones too: a game that knows its groups takes one place out of each.
std::vector<Protocol::MateGroupItemProto> MatePlaces(const Game& game);

// What else the player is told after each login. Somebody who only comes back again knows their bonds.
void SendEntryNotices(const Game& game, bool isAgain,
                      const std::function<void(const Codec::RecordType&, const void*)>& send);

// The numbers of the red dots, by kind. An event's kind is its number and this.
constexpr int32_t FIRST_EVENT_NEWS = 90000;
std::map<int32_t, int32_t> CountNews(const Game& game);

// An event that has no end of its own is told so for years.
int64_t EventEnd(const Game& game, const Template::ActivityChapterTemplate& event);

// What the rules for minors go by; an adult's unless they are in force.
Protocol::S2CPlayerRealNameAuthNtf HolderRecord(const Game& game);
// The guide groups that the player may go through.
std::vector<int32_t> OpenGuides(const Game& game);
// The arena's season, which lasts some weeks.
int64_t SeasonEnd(const Game& game);

// The best heroes, as many as this, lift those in the mind link.
constexpr size_t LINK_SOURCES = 6;
// What heroes in the mind link are lifted to.
int32_t LinkLevel(const Game& game);
int32_t CountLinkSeats(const Game& game);

int32_t PowerOf(const Game& game, const Hero& hero);
// Of the six strongest heroes.
int32_t PowerOf(const Game& game);

// Milliseconds that this machine's clock is ahead of UTC.
int32_t ZoneOffset(int64_t now);

}  // namespace VelmorGames::LocalServer
