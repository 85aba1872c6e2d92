#include "server/Friends.h"

#include <algorithm>

#include "server/Game.h"
#include "server/Neighbours.h"
#include "server/Records.h"

namespace VelmorGames::LocalServer {

using namespace Protocol;

namespace {

constexpr int64_t THINKING_MS = 2500;
constexpr size_t KEPT_MESSAGES = 100, ASKING_FRIENDS = 2;
constexpr size_t KEPT_LETTERS = 30'000;  // of one chat, since all of them travel in one message

constexpr const char* CHAT_ANSWERS[] = {
    "Hello! Still holding the line here.",
    "Have you tried a medic behind the second bend?",
    "I lost the last wave by a single badger. A badger!",
    "Good luck with the next stage!",
    "Ask me again after tea.",
    "Three stars at last. My heroes are asleep.",
};

void Tell(Game& game, FriendNoticeProto::TypeCode what, const std::string& id) {
    game.Push(S2CFriendNoticeNtf{.Notice = FriendNoticeProto{.Code = what,
                                                             .Summary = Summary(game, GetNeighbour(game, id)),
                                                             .Time = game.Now()}});
}

void AcceptRequests(Game& game) {
    auto& requests = game.m_player.m_friends.MyAddNotices;
    for (size_t i = 0; i < requests.size();) {
        if (requests[i].Time + THINKING_MS > game.Now()) {
            ++i;
            continue;
        }
        const std::string id = IdOf(requests[i]);
        requests.erase(requests.begin() + ptrdiff_t(i));
        if (!IsNeighbour(game, id)) continue;
        AddFriend(game, id);
        Tell(game, FriendNoticeProto::TypeCode::NewFriend, id);
    }
}

void TakePoints(Game& game) {
    for (PlayerFriendInfoProto& one : game.m_player.m_friends.Friends) {
        if (one.FriendPicked || one.LastSendTime + THINKING_MS > game.Now()) continue;
        one.FriendPicked = true;
        Tell(game, FriendNoticeProto::TypeCode::GetFriendShip, IdOf(one));
    }
}

void LendHeroes(Game& game) {
    bool isNew = false;
    for (BorrowHeroItemProto& hero : game.m_player.m_borrowed) {
        isNew = isNew || hero.Status == BorrowHeroItemProto::StatusCode::Applying;
        hero.Status = BorrowHeroItemProto::StatusCode::Borrowed;
    }
    if (isNew) game.Push(BorrowedHeroes(game));
}

}  // namespace

const std::string& IdOf(const PlayerFriendInfoProto& one) {
    return one.FriendSummaryInfo->PlayerId;
}

const std::string& IdOf(const FriendNoticeProto& notice) {
    return notice.Summary->PlayerId;
}

bool IsFriend(const Game& game, const std::string& id) {
    return std::ranges::any_of(game.m_player.m_friends.Friends,
                               [&id](const auto& one) { return IdOf(one) == id; });
}

PlayerFriendInfoProto AddFriend(Game& game, const std::string& id) {
    for (const PlayerFriendInfoProto& one : game.m_player.m_friends.Friends)
        if (IdOf(one) == id) return one;
    return game.m_player.m_friends.Friends.emplace_back(PlayerFriendInfoProto{
        .FriendSummaryInfo = Summary(game, GetNeighbour(game, id)), .FriendShip = 1, .FriendPicked = true});
}

bool RemoveFriend(Game& game, const std::string& id) {
    return std::erase_if(game.m_player.m_friends.Friends,
                         [&id](const auto& one) { return IdOf(one) == id; }) > 0;
}

FriendInfoProto FriendsRecord(const Game& game) {
    FriendInfoProto record = game.m_player.m_friends;
    for (PlayerFriendInfoProto& one : record.Friends)
        if (IsNeighbour(game, IdOf(one)))
            one.FriendSummaryInfo = Summary(game, GetNeighbour(game, IdOf(one)));
    return record;
}

void LetNeighboursAct(Game& game) {
    AcceptRequests(game);
    TakePoints(game);
    LendHeroes(game);
}

void BeginFriendsDay(Game& game) {
    game.m_player.m_friends.PresentationUsedCount = 0;
    for (PlayerFriendInfoProto& one : game.m_player.m_friends.Friends)
        ++one.FriendShip;
}

void BeginFriendsWeek(Game& game) {
    PlayerState& player = game.m_player;
    player.m_borrowed.clear();
    player.m_lent.clear();
    player.m_lendRequests.clear();
    const std::vector<const Hero*> heroes = game.Ranked();
    for (size_t i = 0; i < std::min({ASKING_FRIENDS, heroes.size(), player.m_friends.Friends.size()}); ++i) {
        BorrowHeroNoticeProto& request = player.m_lendRequests.emplace_back();
        request.HeroSummary = Summary(game, *heroes[i]);
        request.NoticePlayers.push_back({.PlayerId = IdOf(player.m_friends.Friends[i]), .Time = game.Now()});
    }
}

void KeepMessage(Game& game, const std::string& partner, ChatMessageItemProto::MessageItemProto message) {
    auto& chats = game.m_player.m_chats;
    auto chat =
        std::ranges::find_if(chats, [&](const auto& one) { return one.Summary->PlayerId == partner; });
    if (chat == chats.end()) {
        chat = chats.insert(chats.end(), {.Summary = Summary(game, GetNeighbour(game, partner))});
    }
    chat->HasNew = chat->HasNew || !message.IsMe;
    chat->Messages.push_back(std::move(message));
    size_t letters = 0;
    const auto oldest = std::find_if(chat->Messages.rbegin(), chat->Messages.rend(), [&letters](const auto& one) {
        return (letters += one.Content.size()) > KEPT_LETTERS;
    });
    chat->Messages.erase(chat->Messages.begin(), oldest.base());
    if (chat->Messages.size() > KEPT_MESSAGES) chat->Messages.erase(chat->Messages.begin());
}

void AnswerChat(Game& game, const std::string& partner) {
    const std::string text = CHAT_ANSWERS[game.Random(std::size(CHAT_ANSWERS))];
    const ChatMessageItemProto::MessageItemProto message{.Content = text, .SendTime = game.Now()};
    KeepMessage(game, partner, message);
    game.Push(S2CChatNtf{
        .Messages = {
            {.Summary = Summary(game, GetNeighbour(game, partner)), .Messages = {message}, .HasNew = true}}});
}

}  // namespace VelmorGames::LocalServer
