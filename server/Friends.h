#pragma once

#include <functional>
#include <string>
#include <vector>

#include "protocol/chat_mail.h"
#include "protocol/friends.h"
#include "protocol/mate_groups.h"

namespace VelmorGames::LocalServer {

class Game;
struct Neighbour;

// The player's ties to the neighbours.

// The other player's id.
const std::string& IdOf(const Protocol::PlayerFriendInfoProto& one);
const std::string& IdOf(const Protocol::FriendNoticeProto& notice);

bool IsFriend(const Game& game, const std::string& id);
// Throws std::out_of_range for an unknown id. Somebody who is a friend already stays as they are.
Protocol::PlayerFriendInfoProto AddFriend(Game& game, const std::string& id);
// Whatever one of them has lent the other goes home.
void RemoveFriend(Game& game, const std::string& id);
// Nobody asks any more for a hero who has left the player.
void RemoveLendRequests(Game& game, int32_t heroIndex);
// Those lent heroes go home, and who is only asked for is so no longer. False when there is none.
bool ReturnBorrowed(Game& game, const std::function<bool(const Protocol::BorrowHeroItemProto&)>& isMeant);
// The hero of that kind whom a friend has lent to the player, or null.
const Protocol::BorrowHeroItemProto* FindBorrowed(const Game& game, int32_t heroId);
// Borrowed heroes have their numbers from here down, in the order in which the player was told of them.
constexpr int32_t FIRST_BORROWED = -10;
// Heroes that friends have lent to the player, how many he may have at once, and the level at which they come.
int32_t CountBorrowed(const Game& game);
int32_t MostBorrowed(const Game& game);
int32_t LendingLevel(const Game& game);
// With everybody as they are now.
Protocol::FriendInfoProto FriendsRecord(const Game& game);
// Neighbours who are neither friends nor blocked, and haven't asked to be friends.
std::vector<Neighbour> Strangers(const Game& game);
// They rise with the player.
void TellHowFriendsAre(Game& game);

// Neighbours accept what they are asked, take what they are given, lend their heroes and write back.
void LetNeighboursAct(Game& game);
// Each friend gives a point a day, and asks for heroes once a week. Somebody else asks to be one.
void BeginFriendsDay(Game& game);
void BeginFriendsWeek(Game& game);

// The time that it gets, by which the game sorts and knows it: later than the chat's last one, though that may have
// been said by a clock that was ahead.
int64_t KeepMessage(Game& game, const std::string& partner,
                    Protocol::ChatMessageItemProto::MessageItemProto message);

}  // namespace VelmorGames::LocalServer
