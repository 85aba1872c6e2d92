/*
 * Answers requests about friends, friendship points, other players, blocked players and chats.
 * Nearly all of it works on the player's own state: the friends with the notices sent and
 * received, the blocked ids and the chats. Other players are looked up as neighbours, and requests
 * that name somebody unknown are mostly refused before anything changes. Points go round by day:
 * GivePoint gives one to a friend, TakePoints collects what friends have sent and can give in the
 * same go. A request repeated after a lost answer should find its work done and not do it twice,
 * for which some handlers use m_hasReturned.
 */
#include "protocol/friends.h"

#include <algorithm>
#include <utility>

#include "server/Answers.h"
#include "server/Commands.h"
#include "server/Friends.h"
#include "server/Neighbours.h"
#include "server/Records.h"

namespace VelmorGames::LocalServer {

using namespace Protocol;

namespace {

// 50 when the tables set no limit.
int32_t FriendLimit(const Game& game) {
    const auto& limit = game.m_tables.m_global.FriendLimit;
    return limit ? limit->Friend : 50;
}

bool IsBlocked(const Game& game, const std::string& id) {
    return std::ranges::count(game.m_player.m_blocked, id) > 0;
}

// Points into the player's list, so it holds only until a friend is added or removed. Null when
// there is no such friend.
PlayerFriendInfoProto* FindFriend(Game& game, const std::string& id) {
    auto& friends = game.m_player.m_friends.Friends;
    const auto place = std::ranges::find_if(friends, [&id](const auto& one) { return IdOf(one) == id; });
    return place == friends.end() ? nullptr : &*place;
}

// Whether there was a notice of that player.
bool RemoveNotice(std::vector<FriendNoticeProto>& notices, const std::string& id) {
    return std::erase_if(notices, [&id](const auto& notice) { return IdOf(notice) == id; }) > 0;
}

S2CFriendsInfoAck TellFriends(Game& game, const C2SFriendsInfoReq&) {
    return {.Code = S2CFriendsInfoAck::ResultCode::Success, .FriendInfo = FriendsRecord(game)};
}

// --- Asking and being asked. What is asked again after a lost answer has worked.

S2CFriendAddReqAck Ask(Game& game, const C2SFriendAddReq& request) {
    using Code = S2CFriendAddReqAck::ResultCode;
    FriendInfoProto& friends = game.m_player.m_friends;
    if (request.FriendId == game.m_player.m_id) return {.Code = Code::IsSelf};
    if (!IsNeighbour(game, request.FriendId)) return {.Code = Code::HasNoPlayer};
    if (FindFriend(game, request.FriendId)) return {.Code = Code::AlreayFriend};
    if (IsBlocked(game, request.FriendId)) return {.Code = Code::InBlack};
    if (int32_t(friends.Friends.size()) >= FriendLimit(game)) return {.Code = Code::FriendCountIsMax};
    // An older request to the same player goes first, so there is one notice for each player, with
    // the latest time.
    RemoveNotice(friends.MyAddNotices, request.FriendId);
    friends.MyAddNotices.push_back({.Code = FriendNoticeProto::TypeCode::MyAddFriendReq,
                                    .Summary = Summary(game, GetNeighbour(game, request.FriendId)),
                                    .Time = game.Now()});
    return {.Code = Code::Success};
}

S2CRemoveMyAddFriendNoticeAck TakeBackRequest(Game& game, const C2SRemoveMyAddFriendNoticeReq& request) {
    using Code = S2CRemoveMyAddFriendNoticeAck::ResultCode;
    return {.Code = RemoveNotice(game.m_player.m_friends.MyAddNotices, request.FriendId) ? Code::Success
                                                                                         : Code::NoFriend};
}

S2CFrinedReplyAddAck Reply(Game& game, const C2SFrinedReplyAddReq& request) {
    using Code = S2CFrinedReplyAddAck::ResultCode;
    FriendInfoProto& friends = game.m_player.m_friends;
    const bool isFriend = FindFriend(game, request.AsckerId) != nullptr;
    // Somebody who is a friend already needs no more room, so a full list doesn't matter for him.
    const bool isFull = !isFriend && int32_t(friends.Friends.size()) >= FriendLimit(game);
    // Before the notice is removed, so that the player can make room and agree later.
    if (request.IsAgree && isFull) return {.Code = Code::FriendCountIsMax};
    const bool hasAsked = RemoveNotice(friends.AddNotices, request.AsckerId);
    if (!request.IsAgree) return {.Code = Code::Success};
    // Without a notice, agreeing works only for one who is a friend already. That is the case when
    // the first answer was lost.
    if (!hasAsked && !isFriend) return {.Code = Code::NoNotice};
    return {.Code = Code::Success, .Friend = AddFriend(game, request.AsckerId)};
}

// As many as there is room for; the others are refused with it.
S2CFriendAllAgreeAck AgreeToAll(Game& game, const C2SFriendAllAgreeReq&) {
    using Code = S2CFriendAllAgreeAck::ResultCode;
    FriendInfoProto& friends = game.m_player.m_friends;
    S2CFriendAllAgreeAck reply{.Code = Code::Success};
    for (const FriendNoticeProto& notice : friends.AddNotices) {
        // The size is read anew in each round, as the list grows here. With a limit of 50 and 48
        // friends, two of five askers get in; the others lose their notices below.
        if (int32_t(friends.Friends.size()) < FriendLimit(game)) {
            reply.FriendInfos.push_back(AddFriend(game, IdOf(notice)));
        }
    }
    friends.AddNotices.clear();
    return reply;
}

S2CFriendAllRefuseAck RefuseAll(Game& game, const C2SFriendAllRefuseReq&) {
    game.m_player.m_friends.AddNotices.clear();
    return {.Code = S2CFriendAllRefuseAck::ResultCode::Success};
}

// The answer doesn't depend on whether there was such a friend, so asking twice does no harm.
S2CFrinedRemoveAck Unfriend(Game& game, const C2SFrinedRemoveReq& request) {
    RemoveFriend(game, request.FriendId);
    return {.Code = S2CFrinedRemoveAck::ResultCode::Success};
}

// --- Friendship points: one for each friend a day, and one from each

// False when that friend has got one today.
bool GivePoint(Game& game, PlayerFriendInfoProto& one) {
    // The day begins with the refresh, not at midnight. If the next one is tomorrow at 05:00, a
    // point given today at 04:59 belongs to yesterday, and another may follow.
    if (one.LastSendTime >= game.NextRefresh() - DAY_MS) return false;
    one.LastSendTime = game.Now();
    // Keeps a quick round in TakePoints from giving to this friend again until the flag is set
    // anew.
    one.FriendPicked = false;
    ++game.m_player.m_friends.PresentationUsedCount;
    game.CountDeed(Deed::FriendshipGiven);
    return true;
}

S2CGiveFriendShipPointAck GivePoint(Game& game, const C2SGiveFriendShipPointReq& request) {
    using Code = S2CGiveFriendShipPointAck::ResultCode;
    PlayerFriendInfoProto* const one = FindFriend(game, request.FriendId);
    if (one) GivePoint(game, *one);
    // A second point on the same day isn't given, but the answer is still Success, with the time
    // of the first one. Error means that there is no such friend.
    return {.Code = one ? Code::Success : Code::Error,
            .PresentationUsedCount = game.m_player.m_friends.PresentationUsedCount,
            .GiveTime = one ? one->LastSendTime : 0};
}

// A quick one gives, too: to each friend who may get one, as the client sees it.
S2CRecevieFriendShipPointAck TakePoints(Game& game, const C2SRecevieFriendShipPointReq& request) {
    FriendInfoProto& friends = game.m_player.m_friends;
    S2CRecevieFriendShipPointAck reply{.GiveTime = game.Now()};
    // Gathered over all friends and handed out in one go at the end.
    int32_t points = 0;
    for (PlayerFriendInfoProto& one : friends.Friends) {
        // A quick request goes through all friends, any other only to the one it names.
        if (!request.IsQuick && IdOf(one) != request.FriendId) continue;
        // GivePoint must come last in this chain, since it does the giving: it may run only when
        // the two tests before it hold.
        const bool isGiven = request.IsQuick && one.FriendPicked && GivePoint(game, one);
        // A friend whose points are taken is set to 0 at once, so they can't be counted twice. One
        // who has neither sent anything nor got anything now is left out of the reply.
        if (one.FriendShip > 0) {
            points += one.FriendShip;
            one.FriendShip = 0;
            one.LastReceiveTime = game.Now();
        } else if (!isGiven) {
            continue;
        }
        // The reply gets a copy, made after the changes above so that it shows them. The summary
        // is renewed in that copy, not in the stored friend.
        Renew(game, reply.FriendChanges.emplace_back(one).FriendSummaryInfo);
        reply.Code = S2CRecevieFriendShipPointAck::ResultCode::Success;
    }
    // Asked again: they have arrived.
    if (std::exchange(game.m_hasReturned, false))
        reply.Code = S2CRecevieFriendShipPointAck::ResultCode::Success;
    game.GiveItem(FRIENDSHIP, points, reply.Changes);
    reply.PresentationUsedCount = friends.PresentationUsedCount;
    // Counted after the points have been added.
    reply.TotalFriendShip = int32_t(game.Count(FRIENDSHIP));
    return reply;
}

// --- Finding players

S2CRecommendedFriendAck Recommend(Game& game, const C2SRecommendedFriendReq&) {
    S2CRecommendedFriendAck reply{.Code = S2CRecommendedFriendAck::ResultCode::Success};
    for (const Neighbour& neighbour : Strangers(game))
        reply.SummaryInfos.push_back(Summary(game, neighbour));
    // Others each time.
    const auto& push = game.m_tables.m_global.FriendPush;
    const size_t count = size_t(std::max(1, push ? push->Count : 6));
    // Strangers are struck out at random until count remain: of 20 with a Count of 6, 14 go. The
    // tables can't bring the count below 1.
    while (reply.SummaryInfos.size() > count)
        reply.SummaryInfos.erase(reply.SummaryInfos.begin() +
                                 game.Random(int32_t(reply.SummaryInfos.size())));
    return reply;
}

// Changes only A to Z and leaves all other bytes alone, so names in UTF-8 stay whole and the
// player's locale plays no part.
std::string InSmallLetters(std::string text) {
    std::ranges::transform(text, text.begin(), [](char letter) {
        return letter >= 'A' && letter <= 'Z' ? char(letter - 'A' + 'a') : letter;
    });
    return text;
}

S2CSearchPlayerInfoAck Search(Game& game, const C2SSearchPlayerInfoReq& request) {
    S2CSearchPlayerInfoAck reply;
    const std::string wanted = InSmallLetters(request.NameOrSerialNumber);
    for (const Neighbour& neighbour : Neighbours(game)) {
        PlayerSummaryInfoProto summary = Summary(game, neighbour);
        const bool fits = InSmallLetters(neighbour.m_name).find(wanted) != std::string::npos;
        // A part of the name is enough, but the serial number must match as a whole: 12 finds the
        // name Max12 and the number 12, but not the number 123. An empty text would be part of
        // every name, so it is kept from finding anybody.
        if (!wanted.empty() && (fits || std::to_string(summary.SerialNumber) == wanted)) {
            reply.SummaryInfos.push_back(std::move(summary));
        }
    }
    return reply;
}

S2CQueryPlayerSummaryInfoAck TellPlayer(Game& game, const C2SQueryPlayerSummaryInfoReq& request) {
    using Code = S2CQueryPlayerSummaryInfoAck::ResultCode;
    // The player's own id is answered first, from his own state and not from the neighbours.
    if (request.PlayerId == game.m_player.m_id) return {.Code = Code::Success, .SummaryInfo = Summary(game)};
    if (!IsNeighbour(game, request.PlayerId)) return {.Code = Code::Error};
    return {.Code = Code::Success, .SummaryInfo = Summary(game, GetNeighbour(game, request.PlayerId))};
}

S2CQueryPlayerHeroInfoAck TellHeroes(Game& game, const C2SQueryPlayerHeroInfoReq& request) {
    if (!IsNeighbour(game, request.PlayerId)) return {};
    const Neighbour neighbour = GetNeighbour(game, request.PlayerId);
    S2CQueryPlayerHeroInfoAck reply{.Code = S2CQueryPlayerHeroInfoAck::ResultCode::Success};
    PlayerInfoExtProto& info = reply.PlayerInfoExt.Make();
    info.SummaryInfo = Summary(game, neighbour);
    for (const HeroSummaryInfoProto& hero : neighbour.m_heroes) {
        // An index of 0 asks for all heroes. If no hero has the wanted index, the answer is still
        // Success, with an empty list.
        if (request.HeroIndex == 0 || request.HeroIndex == hero.HeroIndex) {
            info.HeroInfoExt.push_back(FighterRecord(game, HeroOf(hero)));
        }
    }
    return reply;
}

S2CPlayerHeroInfoAck TellHero(Game& game, const C2SPlayerHeroInfoReq& request) {
    using Code = S2CPlayerHeroInfoAck::ResultCode;
    if (!IsNeighbour(game, request.PlayerId)) return {.Code = Code::NotExists};
    const Neighbour neighbour = GetNeighbour(game, request.PlayerId);
    // Found by HeroId here, not by index as in TellHeroes; if several share it, the first one is
    // taken.
    const auto hero = std::ranges::find(neighbour.m_heroes, request.HeroId, &HeroSummaryInfoProto::HeroId);
    if (hero == neighbour.m_heroes.end()) return {.Code = Code::NotExists};
    return {.Code = Code::Success, .HeroInfoExt = FighterRecord(game, HeroOf(*hero))};
}

// --- Whom the player doesn't want to hear

S2CGetBlackPlayerListAck TellBlocked(Game& game, const C2SGetBlackPlayerListReq&) {
    S2CGetBlackPlayerListAck reply;
    // Blocked ids that are no neighbours are left out of the answer but stay blocked.
    for (const std::string& id : game.m_player.m_blocked)
        if (IsNeighbour(game, id)) reply.Items.push_back(Summary(game, GetNeighbour(game, id)));
    return reply;
}

S2CSetBlackPlayerAck Block(Game& game, const C2SSetBlackPlayerReq& request) {
    using Code = S2CSetBlackPlayerAck::ResultCode;
    if (!IsNeighbour(game, request.PlayerId)) return {.Code = Code::Error};
    // Removed in either case: for unblocking this is all there is to do, and for blocking it keeps
    // the id from standing there twice.
    std::erase(game.m_player.m_blocked, request.PlayerId);
    // Blocking also ends the friendship and drops the notices in both directions. Unblocking
    // doesn't bring them back.
    if (request.IsAdd) {
        game.m_player.m_blocked.push_back(request.PlayerId);
        RemoveFriend(game, request.PlayerId);
        RemoveNotice(game.m_player.m_friends.AddNotices, request.PlayerId);
        RemoveNotice(game.m_player.m_friends.MyAddNotices, request.PlayerId);
    }
    return {.Code = Code::Success};
}

// --- Chats

// When the player said just that the last time that he said anything; 0 if he didn't.
int64_t LastSaid(const Game& game, const C2SChatReq& request) {
    for (const ChatMessageItemProto& chat : game.m_player.m_chats) {
        if (chat.Summary->PlayerId != request.PlayerId) continue;
        // Searched from the end for the player's own latest message, passing over the partner's.
        // After "hello" and then "bye", asking for "hello" gives 0, because only the latest one
        // counts.
        const auto last = std::find_if(chat.Messages.rbegin(), chat.Messages.rend(),
                                       [](const auto& one) { return one.IsMe; });
        if (last != chat.Messages.rend() && last->Content == request.Message) return last->SendTime;
    }
    return 0;
}

S2CChatAck Say(Game& game, const C2SChatReq& request) {
    using Code = S2CChatAck::ResultCode;
    // Commands come first, so they work whoever the partner is, and they aren't kept as messages.
    if (RunCommand(game, request.Message)) return {.Code = Code::GM, .Time = game.Now()};
    if (!IsNeighbour(game, request.PlayerId) || request.Message.empty()) return {.Code = Code::NoExists};
    if (IsBlocked(game, request.PlayerId)) return {.Code = Code::InBlack};
    // The flag is cleared as it is read, so just one message is compared with the last one. If the
    // player later says the same again on purpose, it is kept as a new message.
    const int64_t said = std::exchange(game.m_hasReturned, false) ? LastSaid(game, request) : 0;
    if (said) return {.Code = Code::Success, .Time = said};
    const int64_t time = KeepMessage(game, request.PlayerId,
                                     {.IsMe = true, .Content = request.Message, .SendTime = game.Now()});
    return {.Code = Code::Success, .Time = time};
}

// One partner's messages, or everybody's.
S2CChatListAck TellChats(Game& game, const C2SChatListReq& request) {
    // Filled with copies whose summaries are renewed; the stored chats keep theirs.
    S2CChatListAck reply;
    for (const ChatMessageItemProto& chat : game.m_player.m_chats)
        if (request.PlayerId.empty() || request.PlayerId == chat.Summary->PlayerId)
            Renew(game, reply.Items.emplace_back(chat).Summary);
    return reply;
}

S2CChatReadAck MarkRead(Game& game, const C2SChatReadReq& request) {
    // Succeeds also when there is no chat with that player, as then nothing is unread.
    for (ChatMessageItemProto& chat : game.m_player.m_chats)
        if (chat.Summary->PlayerId == request.PlayerId) chat.HasNew = false;
    return {.Code = S2CChatReadAck::ResultCode::Success, .PlayerId = request.PlayerId};
}

}  // namespace

std::vector<Answer> FriendAnswers() {
    return {TellFriends, Ask,        TakeBackRequest, Reply,      AgreeToAll,
            RefuseAll,   Unfriend,   GivePoint,       TakePoints, Recommend,
            Search,      TellPlayer, TellHeroes,      TellHero,   TellBlocked,
            Block,       Say,        TellChats,       MarkRead};
}

}  // namespace VelmorGames::LocalServer
