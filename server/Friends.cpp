/*
 * Neighbours act as the player's friends here: they accept requests, take points, lend heroes and
 * chat. No timer runs for this: LetNeighboursAct compares the times kept in game.m_player with the
 * game's clock and does what has come due. The functions for a new day and a new week reset counts
 * and lists and let neighbours ask for something themselves. Whoever changes these lists also has
 * to push the matching message, as the client keeps lists of its own.
 */
#include "server/Friends.h"

#include <algorithm>

#include "base/Utf8.h"
#include "config/Templates.h"
#include "server/Game.h"
#include "server/Neighbours.h"
#include "server/Records.h"
#include "server/answers/MindLink.h"

namespace VelmorGames::LocalServer {

using namespace Protocol;

namespace {

// The wait before requests, points and loans are dealt with; chats have a delay of their own.
constexpr int64_t THINKING_MS = 2500;
constexpr size_t KEPT_MESSAGES = 100, ASKING_FRIENDS = 2;
constexpr size_t KEPT_LETTERS = 30'000;  // of one chat, since all of them travel in one message

struct ChatAnswer {
    std::string_view m_english, m_chinese;
};
constexpr ChatAnswer CHAT_ANSWERS[] = {
    {"Hello! Still holding the line here.", "你好！我这边还守着呢。"},
    {"Have you tried a medic behind the second bend?", "第二个弯后面放个支援，试过没有？"},
    {"I lost the last wave by a single badger. A badger!", "最后一波就漏了一只獾。一只獾啊！"},
    {"Good luck with the next stage!", "下一关加油！"},
    {"Ask me again after tea.", "等我喝完茶再问吧。"},
    {"Three stars at last. My heroes are asleep.", "终于三星了。我的英雄都睡着了。"},
};

// One character of the main block of Chinese ideographs is enough; Chinese punctuation lies
// outside it. NextCharacter moves the position on, so the loop has no step.
bool IsChinese(std::string_view text) {
    for (size_t at = 0; at < text.size();) {
        const char32_t character = base::NextCharacter(text, at);
        if (character >= 0x4E00 && character <= 0x9FFF) return true;
    }
    return false;
}

// A friend says one after the other, each beginning elsewhere, in the language of the player's game, or Chinese to
// whoever writes it.
std::string NextAnswer(const ChatMessageItemProto& chat, const std::string& language) {
    // The last character of the id, which must not be empty, picks the first answer: '3' has the
    // code 51, and 51 % 6 is 3, the fourth row. After that, the row behind the latest answer found
    // in the chat is next, and 6 wraps to 0.
    auto next = size_t(chat.Summary->PlayerId.back());
    bool isChinese = language == "Chinese";
    for (const auto& message : chat.Messages) {
        for (size_t i = 0; i < std::size(CHAT_ANSWERS); ++i) {
            const ChatAnswer& answer = CHAT_ANSWERS[i];
            // Both languages are compared, so the series goes on where it was when the language
            // changes.
            if (message.Content == answer.m_english || message.Content == answer.m_chinese) next = i + 1;
        }
        isChinese |= message.IsMe && IsChinese(message.Content);
    }
    const ChatAnswer& answer = CHAT_ANSWERS[next % std::size(CHAT_ANSWERS)];
    return std::string(isChinese ? answer.m_chinese : answer.m_english);
}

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
        // A copy, since the entry that holds the id is erased next. The index stays where it is
        // after that, because the following request has moved into its place.
        const std::string id = IdOf(requests[i]);
        requests.erase(requests.begin() + ptrdiff_t(i));
        // A request to somebody who is no longer a neighbour just disappears.
        if (!IsNeighbour(game, id)) continue;
        // If both had asked each other, the neighbour's own request is settled by this, too.
        std::erase_if(game.m_player.m_friends.AddNotices,
                      [&id](const auto& notice) { return IdOf(notice) == id; });
        AddFriend(game, id);
        Tell(game, FriendNoticeProto::TypeCode::NewFriend, id);
    }
}

void AcceptPoints(Game& game) {
    for (PlayerFriendInfoProto& one : game.m_player.m_friends.Friends) {
        // FriendPicked is false while something sent still waits; setting it makes sure that the
        // notice goes out once.
        if (one.FriendPicked || one.LastSendTime + THINKING_MS > game.Now()) continue;
        one.FriendPicked = true;
        Tell(game, FriendNoticeProto::TypeCode::GetFriendShip, IdOf(one));
    }
}

using Status = BorrowHeroItemProto::StatusCode;

// As long as the player has a place for them, and none of their kind.
void LendHeroes(Game& game) {
    auto& borrowed = game.m_player.m_borrowed;
    // There is one time for all applications, so they are decided together, counted from the last
    // time that was noted.
    const bool isAsked = std::ranges::count(borrowed, Status::Applying, &BorrowHeroItemProto::Status) > 0;
    if (!isAsked || game.m_player.m_heroAskedTime + THINKING_MS > game.Now()) return;
    for (BorrowHeroItemProto& hero : borrowed) {
        if (hero.Status != Status::Applying) continue;
        // Heroes granted earlier in this loop count already: with a limit of 3 and two borrowed,
        // the first of two applications is granted and the second refused.
        if (CountBorrowed(game) >= MostBorrowed(game) || FindBorrowed(game, hero.HeroSummary->HeroId)) {
            hero.Status = Status::Refused;
            continue;
        }
        hero.Status = Status::Borrowed;
        hero.HeroSummary->Level = LendingLevel(game);
        hero.BorrowName = game.m_player.m_name;
        hero.BorrowGender = GenderEnum(game.m_player.m_gender);
    }
    // The message is built while refused applications are still in the list; only then are they
    // removed.
    game.Push(BorrowedHeroes(game));
    std::erase_if(borrowed, [](const auto& hero) { return hero.Status == Status::Refused; });
}

void AnswerChat(Game& game, const std::string& partner, std::string text) {
    ChatMessageItemProto::MessageItemProto message{.Content = std::move(text), .SendTime = game.Now()};
    // KeepMessage may move the time on, and the client must get the same time that is kept.
    message.SendTime = KeepMessage(game, partner, message);
    game.Push(S2CChatNtf{
        .Messages = {
            {.Summary = Summary(game, GetNeighbour(game, partner)), .Messages = {message}, .HasNew = true}}});
}

// Some seconds after the player's last word.
void AnswerChats(Game& game) {
    // Answers are collected first, because AnswerChat changes the chats that this loop walks
    // through.
    std::vector<std::pair<std::string, std::string>> answers;
    for (const ChatMessageItemProto& chat : game.m_player.m_chats) {
        const std::string& id = chat.Summary->PlayerId;
        if (chat.Messages.empty() || !chat.Messages.back().IsMe || !IsNeighbour(game, id)) continue;
        // The time of the message also sets the delay, between 1500 and 3499 ms, so it is the same
        // at each call: for 10'700 it is 1500 + 700 = 2200 ms.
        const int64_t said = chat.Messages.back().SendTime;
        // What was said by a clock that was ahead keeps its time, and is answered, too.
        const bool isDue = std::abs(game.Now() - said) >= 1500 + said % 2000;
        if (isDue && !std::ranges::count(game.m_player.m_blocked, id))
            answers.emplace_back(id, NextAnswer(chat, game.m_language));
    }
    for (const auto& [id, text] : answers)
        AnswerChat(game, id, text);
}

// The client adds applicants to those that it knows: it forgets the hero's first.
void TellLendRequests(Game& game, const std::vector<BorrowHeroNoticeProto>& changed) {
    S2CBorrowHeroNoticeNtf notice;
    for (const BorrowHeroNoticeProto& request : changed) {
        // The notice without players empties the hero's list at the client, and the full one fills
        // it again. If nobody is left asking, the first stands alone.
        notice.Notices.push_back({.HeroSummary = request.HeroSummary});
        if (!request.NoticePlayers.empty()) notice.Notices.push_back(request);
    }
    if (!notice.Notices.empty()) game.Push(notice);
}

// Removes the applicants that isMeant picks, and then the requests that have none left. The
// changed ones are copied before that, including those now empty, since the client has to hear of
// them as well.
template <class IsMeant>
void RemoveLendRequests(Game& game, IsMeant isMeant) {
    auto& requests = game.m_player.m_lendRequests;
    std::vector<BorrowHeroNoticeProto> changed;
    for (BorrowHeroNoticeProto& request : requests) {
        if (std::erase_if(request.NoticePlayers,
                          [&](const auto& asking) { return isMeant(request, asking); }))
            changed.push_back(request);
    }
    std::erase_if(requests, [](const auto& request) { return request.NoticePlayers.empty(); });
    TellLendRequests(game, changed);
}

// The maze notes borrowed heroes by their numbers: those behind one who goes move up.
void ForgetInMaze(Game& game, const std::function<bool(const BorrowHeroItemProto&)>& isMeant) {
    int32_t number = FIRST_BORROWED;
    for (const BorrowHeroItemProto& hero : game.m_player.m_borrowed) {
        if (hero.Status != Status::Borrowed) continue;
        if (!isMeant(hero)) {
            --number;
            continue;
        }
        auto& used = game.m_player.m_maze.UsedBottowHeroIndexs;
        std::erase(used, number);
        for (int32_t& other : used)
            other += other < number;
    }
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

// Does nothing for somebody who is a friend already. A new friend begins with FriendPicked set, so
// that AcceptPoints does not report points that were never sent. The result is a copy; changing it
// does not change the list.
PlayerFriendInfoProto AddFriend(Game& game, const std::string& id) {
    for (const PlayerFriendInfoProto& one : game.m_player.m_friends.Friends)
        if (IdOf(one) == id) return one;
    return game.m_player.m_friends.Friends.emplace_back(PlayerFriendInfoProto{
        .FriendSummaryInfo = Summary(game, GetNeighbour(game, id)), .FriendPicked = true});
}

// Ends all dealings with the friend in both directions. The lend requests go first because
// ReturnBorrowed sends the remaining ones again.
void RemoveFriend(Game& game, const std::string& id) {
    RemoveLendRequests(game, [&id](const auto&, const auto& asking) { return asking.PlayerId == id; });
    std::erase_if(game.m_player.m_friends.Friends, [&id](const auto& one) { return IdOf(one) == id; });
    std::erase_if(game.m_player.m_lent, [&id](const auto& hero) { return hero.User == id; });
    ReturnBorrowed(game, [&id](const auto& hero) { return hero.MasterId == id; });
}

// Whoever asks, all requests for this hero go, for instance when it can no longer be lent.
void RemoveLendRequests(Game& game, int32_t heroIndex) {
    RemoveLendRequests(game, [heroIndex](const auto& request, const auto&) {
        return request.HeroSummary->HeroIndex == heroIndex;
    });
}

// Takes out whatever isMeant picks, applications included. However many go, they count as one
// deed; if none goes, nothing is counted or sent.
bool ReturnBorrowed(Game& game, const std::function<bool(const BorrowHeroItemProto&)>& isMeant) {
    ForgetInMaze(game, isMeant);
    if (!std::erase_if(game.m_player.m_borrowed, isMeant)) return false;
    game.CountDeed(Deed::BorrowedReturned);
    game.Push(BorrowedHeroes(game));
    if (!game.m_player.m_lendRequests.empty())
        game.Push(S2CBorrowHeroNoticeNtf{.Notices = game.m_player.m_lendRequests});
    return true;
}

// Applications do not count. The pointer leads into m_borrowed and holds only until that list
// changes.
const BorrowHeroItemProto* FindBorrowed(const Game& game, int32_t heroId) {
    const auto& borrowed = game.m_player.m_borrowed;
    const auto hero = std::ranges::find_if(borrowed, [heroId](const auto& one) {
        return one.Status == Status::Borrowed && one.HeroSummary->HeroId == heroId;
    });
    return hero == borrowed.end() ? nullptr : &*hero;
}
int32_t CountBorrowed(const Game& game) {
    return int32_t(
        std::ranges::count(game.m_player.m_borrowed, Status::Borrowed, &BorrowHeroItemProto::Status));
}
// Without a rule in the tables, the limit is 3.
int32_t MostBorrowed(const Game& game) {
    const auto& rules = game.m_tables.m_global.BorrowHero;
    return rules ? rules->Count : 3;
}
int32_t LendingLevel(const Game& game) {
    return std::max(1, LinkLevel(game));
}

// Works on a copy, in which Renew goes over the summaries of friends and of both lists of notices.
// Take a record for the client from here, not straight from m_player.
FriendInfoProto FriendsRecord(const Game& game) {
    FriendInfoProto record = game.m_player.m_friends;
    for (PlayerFriendInfoProto& one : record.Friends)
        Renew(game, one.FriendSummaryInfo);
    for (auto* const notices : {&record.AddNotices, &record.MyAddNotices}) {
        for (FriendNoticeProto& notice : *notices)
            Renew(game, notice.Summary);
    }
    return record;
}

// Neighbours who are friends, blocked or already asking are left out. Those whom the player has
// asked stay in, which is how two requests can cross.
std::vector<Neighbour> Strangers(const Game& game) {
    const auto& asking = game.m_player.m_friends.AddNotices;
    std::vector<Neighbour> strangers = Neighbours(game);
    std::erase_if(strangers, [&](const Neighbour& neighbour) {
        const std::string& id = neighbour.m_id;
        return IsFriend(game, id) || std::ranges::count(game.m_player.m_blocked, id) > 0 ||
               std::ranges::any_of(asking, [&id](const auto& notice) { return IdOf(notice) == id; });
    });
    return strangers;
}

void TellHowFriendsAre(Game& game) {
    const FriendInfoProto now = FriendsRecord(game);
    for (const PlayerFriendInfoProto& one : now.Friends)
        game.Push(S2CFriendSummaryInfoChangeNtf{.SummaryInfo = one.FriendSummaryInfo});
}

// Can be called as often as one likes: each step passes over what is not due and marks or removes
// what it has dealt with, so a second call at the same moment does nothing more.
void LetNeighboursAct(Game& game) {
    AcceptRequests(game);
    AcceptPoints(game);
    LendHeroes(game);
    AnswerChats(game);
}

void BeginFriendsDay(Game& game) {
    game.m_player.m_friends.PresentationUsedCount = 0;
    for (PlayerFriendInfoProto& one : game.m_player.m_friends.Friends)
        ++one.FriendShip;
    // Somebody would like to be a friend, another one each day, unless the last one still waits.
    auto& asking = game.m_player.m_friends.AddNotices;
    // The check for strangers also keeps the remainder below from dividing by zero. On day 7 with
    // five strangers, the one at index 2 asks.
    if (const std::vector<Neighbour> strangers = Strangers(game); asking.empty() && !strangers.empty()) {
        const Neighbour& one = strangers[size_t(game.m_player.m_day.m_number) % strangers.size()];
        asking.push_back({.Code = FriendNoticeProto::TypeCode::AddFriendReq,
                          .Summary = Summary(game, one),
                          .Time = game.Now()});
    }
    game.Push(S2CFriendsInfoNtf{.FriendInfo = FriendsRecord(game)});
}

void BeginFriendsWeek(Game& game) {
    PlayerState& player = game.m_player;
    player.m_borrowed.clear();
    player.m_maze.UsedBottowHeroIndexs.clear();  // the next ones have their numbers
    player.m_lent.clear();
    player.m_lendRequests.clear();
    // Nobody asks before the player can answer.
    const bool canLend = game.IsOpen(int32_t(Template::UnlockFunctionType::BorrowTab));
    const size_t asking = canLend ? std::min(ASKING_FRIENDS, player.m_friends.Friends.size()) : 0;
    const std::vector<const Hero*> heroes = game.Ranked();
    // The first friend asks for the first hero in the order of Ranked, the second for the next;
    // with a single hero only one friend asks.
    for (size_t i = 0; i < std::min(asking, heroes.size()); ++i) {
        BorrowHeroNoticeProto& request = player.m_lendRequests.emplace_back();
        request.HeroSummary = Summary(game, *heroes[i]);
        request.NoticePlayers.push_back({.PlayerId = IdOf(player.m_friends.Friends[i]), .Time = game.Now()});
    }
    // Both messages go out even when empty, since last week's entries are gone.
    game.Push(BorrowedHeroes(game));
    game.Push(S2CBorrowHeroNoticeNtf{.Notices = player.m_lendRequests});
}

// Adds a message to the partner's chat, which is begun if there is none, and returns the time
// under which it was kept.
int64_t KeepMessage(Game& game, const std::string& partner, ChatMessageItemProto::MessageItemProto message) {
    auto& chats = game.m_player.m_chats;
    auto chat =
        std::ranges::find_if(chats, [&](const auto& one) { return one.Summary->PlayerId == partner; });
    if (chat == chats.end()) {
        chat = chats.insert(chats.end(), {.Summary = Summary(game, GetNeighbour(game, partner))});
    }
    chat->HasNew = chat->HasNew || !message.IsMe;
    // Times within a chat always rise, even if the clock was set back: after a message at 5000,
    // one sent at 4000 is kept as 5001.
    if (!chat->Messages.empty())
        message.SendTime = std::max(message.SendTime, chat->Messages.back().SendTime + 1);
    const int64_t time = message.SendTime;
    chat->Messages.push_back(std::move(message));
    // Sizes are added up from the newest message backwards, in bytes, so a Chinese character
    // counts as three. The message that passes the limit goes with all older ones: of 10'000,
    // 15'000 and 12'000, oldest first, the last two stay with 27'000. If the limit is not passed,
    // base() is the beginning and nothing is erased. A single message above the limit leaves the
    // chat empty, which AnswerChats allows for.
    size_t letters = 0;
    const auto oldest =
        std::find_if(chat->Messages.rbegin(), chat->Messages.rend(),
                     [&letters](const auto& one) { return (letters += one.Content.size()) > KEPT_LETTERS; });
    chat->Messages.erase(chat->Messages.begin(), oldest.base());
    // Each call adds one message, so there is at most one too many.
    if (chat->Messages.size() > KEPT_MESSAGES) chat->Messages.erase(chat->Messages.begin());
    return time;
}

}  // namespace VelmorGames::LocalServer
