/*
 * Plays the part of the game's client against the local server, in one process and without a
 * network. A fixture owns a game whose clock stands still until a test moves it; requests go in as
 * typed records, and what comes out is compared in three places: the reply, the player's state and
 * the names of the messages pushed meanwhile. Sending a request first ticks the game, so whatever
 * has fallen due by the new time happens before the answer is made. Tests also write straight into
 * the player's state to reach a situation quickly, as the fixture's reference names the game's own
 * copy of it. Two wider runs send every kind of request, or many thousand guessed ones, and the
 * last tests look at how the state is stored and restored.
 */
#include "server/Answers.h"

#include <gtest/gtest.h>

#include <set>

#include "codec/ProtoProvider.h"
#include "codec/StoredObject.h"
#include "protocol/arena.h"
#include "protocol/battle.h"
#include "protocol/bounty.h"
#include "protocol/chat_mail.h"
#include "protocol/draws_tasks.h"
#include "protocol/formation.h"
#include "protocol/friends.h"
#include "protocol/heroes.h"
#include "protocol/mate_groups.h"
#include "protocol/modes.h"
#include "protocol/shop.h"
#include "server/Friends.h"
#include "server/Neighbours.h"
#include "server/NewPlayer.h"
#include "server/Records.h"
#include "server/answers/Guides.h"
#include "server/answers/Maze.h"
#include "support/RecordFiller.h"

namespace VelmorGames::LocalServer {
namespace {

using namespace Protocol;

// The stage that the advanced start may fight next: the one numbered one higher is refused as
// NotOpen until this one has been won.
constexpr int32_t NEXT_STAGE = 510206;

// The order of the members matters. The clock stands before the game, which is handed a function
// reading it, and the reference to the player comes after the game it points into. The list of
// pushed names is built after the game too, so the push hook that writes to it is set only in the
// constructor's body, when all of them exist.
class Answers : public testing::Test {
protected:
    Answers() {
        // Just the name of the pushed record's type is kept, so tests can tell which messages were
        // sent and in what order, but not what they said. For their content they ask the functions
        // or the state behind them.
        m_game.m_push = [this](const Codec::RecordType& type, const void*) {
            m_pushed.push_back(type.m_name);
        };
        BeginPlayer(m_game, ServerOptions::Start::Advanced);
    }

    // Sends one request and hands back a copy of its reply. The copy stays as it was while later
    // requests change the game, unlike the references into m_player that many tests hold. The
    // caller must name the reply type that belongs to the request, as As is told to read the
    // record as exactly that.
    template <Codec::IsRecord Reply, Codec::IsRecord Request>
    Reply Ask(const Request& request) {
        // Without this a test that moves m_now would get an answer from a game still living in the
        // old time: orders not delivered, days not turned, answers of friends not come.
        m_game.Tick();
        return *AnswerTo(m_game, {&Request::RECORD_TYPE, std::make_shared<Request>(request)})
                    .template As<Reply>();
    }
    // The player's state as it would be stored. Comparing two of these finds a change anywhere in
    // the stored members, without naming them; a member left out of storage escapes the
    // comparison.
    Codec::Bytes State() { return Codec::WriteStored(m_game.m_player); }

    static const Tables& SharedTables() {
        // Read once, at first use, and shared by the fixture's tests, as reading the tables again
        // for each would be slow. They are const: a test that wants other tables has to load its
        // own.
        static const Tables tables(VELMOR_SHIPPED "/Tables");
        return tables;
    }

    // Milliseconds. Tests add DAY_MS or HOUR_MS to it, or take them away to play a clock that is
    // set back; nothing else moves it.
    int64_t m_now = 1790000000000;
    Game m_game{SharedTables(), [this] { return m_now; }, 7};
    // A reference to the member inside the game, not a copy. Assigning to it, as when a stored
    // state is put back, replaces what the game works with.
    PlayerState& m_player = m_game.m_player;
    std::vector<std::string_view> m_pushed;
};

// Sends one empty request of each kind and takes the reply through the codec and back. A field
// that is written but not read, or the other way round, makes the two records differ, even if the
// answer itself was right.
TEST_F(Answers, EveryRequestGetsAReplyThatTheGameCanRead) {
    const LibClientProtoProvider provider;
    int count = 0;
    for (const auto& [id, type] : provider.IDTypeMap()) {
        // The map holds replies and notices too. Requests are told apart by their names alone: C2S
        // in front and Req at the end.
        if (!type->m_name.starts_with("C2S") || !type->m_name.ends_with("Req")) continue;
        // The request is as its type makes it, with nothing filled in, so each answer has to cope
        // with indexes and ids that name nothing. The reply must exist before the next lines,
        // which reach through its type.
        const Network::NetMessage reply = AnswerTo(m_game, {type, type->m_make()});
        ASSERT_TRUE(reply) << type->m_name;
        const Codec::Bytes bytes = Codec::Encode(*reply.m_type, reply.m_record.get());
        const std::shared_ptr<void> read = reply.m_type->m_make();
        Codec::DecodeInto(*reply.m_type, read.get(), bytes);
        EXPECT_TRUE(Codec::AreEqual(*reply.m_type, reply.m_record.get(), read.get())) << type->m_name;
        ++count;
    }
    // Guards the loop itself: if the names changed and the filter let nothing through, there would
    // be nothing to fail.
    EXPECT_GT(count, 130);
}

// Nobody could own any, nor be a neighbour.
TEST(AnswersWithoutHeroes, AreGivenAllTheSame) {
    // Its own tables, because they are about to be changed and the shared ones must stay whole for
    // the other tests. They are declared before the game so that they outlive it.
    Tables tables(VELMOR_SHIPPED "/Tables");
    // Just the heroes go. Other tables may still name their ids, so a lookup that finds nothing
    // has to be survived while a player is begun as well as in the answers.
    tables.m_heroes = {};
    Game game(tables, [] { return int64_t{1790000000000}; }, 7);
    BeginPlayer(game, ServerOptions::Start::Advanced);
    const LibClientProtoProvider provider;
    for (const auto& [id, type] : provider.IDTypeMap()) {
        if (!type->m_name.starts_with("C2S") || !type->m_name.ends_with("Req")) continue;
        EXPECT_TRUE(AnswerTo(game, {type, type->m_make()})) << type->m_name;
    }
}

// Whatever a request names may be made up.
TEST_F(Answers, RequestsThatMakeNoSenseChangeNothing) {
    const int32_t own = m_player.m_heroes.front().m_index;
    // Taken once, before the first request. As the clock stands still, the ticks that come with
    // the requests may not change anything either, or the comparison at the end would fail.
    const Codec::Bytes before = State();
    // A negative count would turn paying into gaining: taking away -5 of an item adds five.
    Ask<S2CConsumeItemUseAck>(C2SConsumeItemUseReq{.Index = 603002, .Count = -5});
    Ask<S2CPvpBuyChllengeNumAck>(C2SPvpBuyChllengeNumReq{.Number = -1});
    // Close to the largest int32_t, 2147483647, so a sum of costs up to that level must neither
    // run over nor keep the server busy for long.
    Ask<S2CHeroLevelUpAck>(C2SHeroLevelUpReq{.HeroIndex = own, .LevelTo = 2000000000});
    // The hero is named as his own sacrifice, and twice. Counting the list's entries alone would
    // take him for two heroes, and using him up would remove the one who is to advance.
    Ask<S2CHeroBreakthroughAck>(C2SHeroBreakthroughReq{.HeroIndex = own, .SacrificeIndexs = {own, own}});
    Ask<S2CHeroDecomposeAck>(C2SHeroDecomposeReq{.HeroIndexs = {-1}});
    Ask<S2CShopBuyAck>(C2SShopBuyReq{.Id = 1203, .OpContentIds = {1401001, 1401001}});
    Ask<S2CExchangeStorePickAck>(C2SExchangeStorePickReq{.Index = -1});
    Ask<S2CChapterRewardAck>(C2SChapterRewardReq{.ChapterId = 5101, .RewardIndex = -1});
    // A win is claimed for the stage that is open, but with no battle begun and so no token to
    // show for it.
    Ask<S2CDuplicateBattleEndAck>(C2SDuplicateBattleEndReq{.DuplicateId = NEXT_STAGE, .IsWin = true});
    EXPECT_EQ(before, State());
}

// Fills requests with what the player has and what the tables hold, now and then with anything else.
class Guesser : public RecordFiller {
public:
    // Gives the filler a fixed 5 to start from and keeps a reference to the game. The guesses
    // therefore follow the player as he changes: a hero who has just been used up is no longer
    // picked from the list.
    explicit Guesser(const Game& game) : RecordFiller(5), m_game(game) {}

private:
    int32_t Number() override {
        const PlayerState& player = m_game.m_player;
        const Tables& tables = m_game.m_tables;
        // Of twelve equal chances three go to the player's heroes, one each to gear, items,
        // stages, shops, tasks, kinds of heroes and activities, and the last two to the filler's
        // own edge values. Mostly plausible numbers get a request past the first checks and into
        // the code behind them.
        switch (m_random() % 12) {
            case 0:
            case 1:
            case 2:
                // The player's own lists may run empty during a long run, and there is nothing to
                // pick from an empty one, so 0 stands in. The tables are picked from without such
                // a check and must have rows.
                return player.m_heroes.empty() ? 0 : OneOf(player.m_heroes).m_index;
            case 3:
                return player.m_gear.empty() ? 0 : OneOf(player.m_gear).m_index;
            case 4:
                return player.m_items.empty() ? 0 : OneOf(player.m_items).first;
            case 5:
                return OneOf(tables.m_stages).ID;
            case 6:
                return OneOf(tables.m_shops).Id;
            case 7:
                return OneOf(tables.m_tasks).ID;
            case 8:
                return OneOf(tables.m_heroes).Id;
            case 9:
                return OneOf(tables.m_activities).Id;
            default:
                return Edge();
        }
    }
    std::string Text() override {
        const PlayerState& player = m_game.m_player;
        // The token of the running battle stands here twice, so two guesses of six carry it and
        // reports of battles have a fair chance of being believed. The array is local, but the
        // choice leaves as a copy, before the array is gone.
        const std::string texts[] = {"",
                                     player.m_id,
                                     player.m_battleToken,
                                     player.m_battleToken,
                                     "neighbour-" + std::to_string(m_random() % 14),
                                     player.m_mails.empty() ? "mail-1" : player.m_mails.front().MailId};
        return OneOf(texts);
    }

    const Game& m_game;
};

// The requests take turns in a fixed order while their contents are guessed, and after each one
// the rules that no answer may break are looked at. Checking every time, rather than at the end,
// names the request that broke one.
TEST_F(Answers, WhateverIsAskedThePlayerStaysWhole) {
    const LibClientProtoProvider provider;
    std::vector<const Codec::RecordType*> requests;
    // Just those with an answer of their own. The others were sent once in the test of every
    // request and would take turns from these.
    for (const auto& [id, type] : provider.IDTypeMap())
        if (FindAnswer(id)) requests.push_back(type);
    Guesser guesser(m_game);
    for (int i = 0; i < 60'000; ++i) {
        // Going round the list gives each kind an equal share: with 150 of them, each would be
        // asked 400 times in 60,000 rounds.
        const Codec::RecordType& type = *requests[size_t(i) % requests.size()];
        const std::shared_ptr<void> request = type.m_make();
        guesser.Fill(type, request.get());
        m_game.Tick();
        Network::NetMessage reply;
        ASSERT_NO_THROW(reply = AnswerTo(m_game, {&type, request})) << type.m_name;
        // An answer that cannot be written for the client is as bad as none, so encoding must not
        // throw either.
        ASSERT_NO_THROW(Codec::Encode(*reply.m_type, reply.m_record.get())) << type.m_name;
        for (const auto& [item, count] : m_player.m_items)
            ASSERT_GE(count, 0) << "of item " << item << " after " << type.m_name;
        // Gear names its wearer by index, with 0 for nobody. Whenever a hero leaves, by whatever
        // request, his gear has to be freed, or it would be bound to somebody who no longer
        // exists.
        for (const Gear& gear : m_player.m_gear)
            ASSERT_TRUE(!gear.m_heroIndex || m_game.FindHero(gear.m_heroIndex)) << type.m_name;
        // One minute a round: 60,000 of them make 1,000 hours or nearly 42 days, so the turn of
        // days and weeks and the end of a 30-day season fall into the run.
        m_now += 60'000;
    }
    EXPECT_TRUE(Codec::ReadStored<PlayerState>(State()));
}

TEST_F(Answers, AHeroRisesForWhatTheTableAsks) {
    // A live reference into the player's heroes. The level is copied further down before the
    // request, as after it hero.m_level is already the new one.
    const Hero& hero = m_player.m_heroes.front();
    const int64_t gold = m_game.Count(GOLD);
    // A level's row holds the price of reaching it, so the step from level 10 to 11 is paid by the
    // row of 11.
    const auto& step = *SharedTables().m_heroLevels.Find(hero.m_level + 1);
    const int32_t level = hero.m_level;
    // LevelTo is left out, which asks for a single step.
    const auto reply = Ask<S2CHeroLevelUpAck>(C2SHeroLevelUpReq{.HeroIndex = hero.m_index});
    ASSERT_EQ(S2CHeroLevelUpAck::ResultCode::Sucess, reply.Code);
    EXPECT_EQ(level + 1, reply.Changes.back().HeroInfo->PropertyBaseInfo->Level);
    EXPECT_EQ(gold - int64_t(step.GoldCost), m_game.Count(GOLD));

    // With no gold left the refusal must come before anything is taken. The state is compared as a
    // whole, because other costs might already have been paid when the gold turns out to be
    // missing.
    m_player.m_items[GOLD] = 0;
    const Codec::Bytes before = State();
    EXPECT_EQ(S2CHeroLevelUpAck::ResultCode::NotEnough,
              Ask<S2CHeroLevelUpAck>(C2SHeroLevelUpReq{.HeroIndex = hero.m_index}).Code);
    EXPECT_EQ(before, State());
}

TEST_F(Answers, ABattleIsWonOnceAndOpensTheNextStage) {
    const int32_t own = m_player.m_heroes.front().m_index;
    const C2SDuplicateBattleBeginReq begin{.DuplicateId = NEXT_STAGE, .HeroIndexs = {own}};
    const C2SDuplicateBattleBeginReq beyond{.DuplicateId = NEXT_STAGE + 1, .HeroIndexs = {own}};
    EXPECT_EQ(S2CDuplicateBattleBeginAck::ResultCode::NotOpen, Ask<S2CDuplicateBattleBeginAck>(beyond).Code);

    // One intercepted chance is enough to lose a star: with NotIntercepted at 1 the win brings two
    // stars, and with 0, further down, three.
    C2SDuplicateBattleEndReq end{.DuplicateId = NEXT_STAGE, .IsWin = true, .NotIntercepted = 1};
    // The token ties the report to the battle that was begun. The end request has to carry it, and
    // each Begin after a finished battle gives another.
    end.BattleToken = Ask<S2CDuplicateBattleBeginAck>(begin).BattleToken;
    const auto first = Ask<S2CDuplicateBattleEndAck>(end);
    EXPECT_EQ(2, first.Star);
    EXPECT_FALSE(first.Changes.empty());
    // Told again because its answer was lost, it gets the same one and nothing more.
    const auto after = State();
    // Both replies are packed and compared as bytes, so the repeated one must agree in every field
    // and not just in its stars. The state taken before shows that nothing was paid out again.
    EXPECT_EQ(Pack(first), Pack(Ask<S2CDuplicateBattleEndAck>(end)));
    EXPECT_EQ(after, State());
    C2SDuplicateBattleEndReq other = end;
    // A token that belongs to no battle of this player is answered as a timeout, although the
    // stage and the claimed win are the same as before.
    other.BattleToken = "battle-0";
    EXPECT_EQ(S2CDuplicateBattleBeginAck::ResultCode::BattleTimeout,
              Ask<S2CDuplicateBattleEndAck>(other).Code);

    // The second time only the stars are new.
    end.NotIntercepted = 0;
    end.BattleToken = Ask<S2CDuplicateBattleBeginAck>(begin).BattleToken;
    // Read just before the second win and compared after it: the experience of a stage comes with
    // the first win and not with a better one.
    const int64_t experience = m_game.Count(PLAYER_EXP);
    // A kind of treasure counts once, however often it is named.
    constexpr int32_t CHEST = 2, FOUND_IN_CHEST = 604001;
    // A thousand entries of the same chest, as a made-up request might hold. What is found in it
    // must grow by one and not by a thousand.
    end.TreasureBoxs.assign(1000, {.Id = CHEST, .Count = 1});
    const int64_t found = m_game.Count(FOUND_IN_CHEST);
    EXPECT_EQ(3, Ask<S2CDuplicateBattleEndAck>(end).Star);
    EXPECT_EQ(found + 1, m_game.Count(FOUND_IN_CHEST));
    EXPECT_EQ(experience, m_game.Count(PLAYER_EXP));
    // The very request that was refused as NotOpen at the start is granted now that the stage
    // before it has been won.
    EXPECT_EQ(S2CDuplicateBattleBeginAck::ResultCode::Success, Ask<S2CDuplicateBattleBeginAck>(beyond).Code);
}

// What a level brings is kept apart from what was asked for: the caller's list of gains names the
// experience alone, while the gems of the new level are told by a push of their own.
TEST_F(Answers, ANewLevelBringsItsOwnGifts) {
    const int32_t level = m_player.m_level;
    const int64_t gems = m_game.Count(GEMS);
    Changes gains;
    m_pushed.clear();
    // The loop stops with the first change of level, so the gifts of a level are given here with
    // the last call. A single items notice is expected for the whole loop, which means that plain
    // experience does not send one.
    while (m_player.m_level == level)
        m_game.GiveItem(PLAYER_EXP, 1000, gains);
    EXPECT_TRUE(std::ranges::all_of(gains, [](const auto& gain) { return gain.Id == PLAYER_EXP; }));
    EXPECT_LT(gems, m_game.Count(GEMS));
    EXPECT_EQ(1, std::ranges::count(m_pushed, S2CItemsChangeNtf::RECORD_TYPE.m_name));
    // One notice for each friend: they grow along with the player, and the client has to hear of
    // their new levels.
    EXPECT_EQ(std::ssize(m_player.m_friends.Friends),
              std::ranges::count(m_pushed, S2CFriendSummaryInfoChangeNtf::RECORD_TYPE.m_name))
        << "friends keep pace";
}

TEST_F(Answers, ASurvivalRecordCountsHoweverTheBattleEnds) {
    constexpr int32_t STAGE = 550101;
    const int32_t own = m_player.m_heroes.front().m_index;
    const C2SDuplicateBattleBeginReq begin{.DuplicateId = STAGE, .HeroIndexs = {own}};
    // The battle is given up rather than won, and still the 45 waves that were survived go into
    // the record.
    C2SDuplicateBattleEndReq end{.DuplicateId = STAGE, .IsQuit = true, .WipeNumber = 45};
    end.BattleToken = Ask<S2CDuplicateBattleBeginAck>(begin).BattleToken;
    Ask<S2CDuplicateBattleEndAck>(end);
    ASSERT_EQ(1u, m_player.m_survival.size());
    EXPECT_EQ(45, m_player.m_survival.front().WipeNumber);
}

TEST_F(Answers, ARoomOfTheMazeIsWonByWhoeverEnteredItInTime) {
    Ask<S2CMazeOpenReqAck>(C2SMazeOpenReq{});
    // Refers into the player's maze, so IsPassed can be read from it after the win. That holds as
    // long as no new maze replaces the list of rooms.
    const auto& room = m_player.m_maze.Duplicates.front();
    const C2SDuplicateBattleBeginReq begin{.DuplicateId = room.DuplicateId,
                                           .HeroIndexs = {m_player.m_heroes.front().m_index}};
    const std::string token = Ask<S2CDuplicateBattleBeginAck>(begin).BattleToken;
    // The maze ends between the beginning of the battle and its report. What counts is when the
    // room was entered: this battle is still won and paid, while beginning it anew at the same
    // moment is refused.
    m_player.m_maze.EndTime = m_now;
    const auto end = Ask<S2CDuplicateBattleEndAck>(
        C2SDuplicateBattleEndReq{.DuplicateId = room.DuplicateId, .IsWin = true, .BattleToken = token});
    EXPECT_TRUE(end.IsWin);
    EXPECT_FALSE(end.Changes.empty());
    EXPECT_TRUE(room.IsPassed);
    EXPECT_EQ(S2CDuplicateBattleBeginAck::ResultCode::BattleTimeout,
              Ask<S2CDuplicateBattleBeginAck>(begin).Code);
}

TEST_F(Answers, ARoomOfTheMazeBringsWhatARankPromises) {
    // Opens a fresh maze for a player with so many rank points and returns how much gold its first
    // room brought. The maze is emptied first, or the request to open one would meet the old one,
    // and the gold is counted after opening, so that the win alone is measured.
    const auto gains = [this](int64_t vipPoints) {
        m_player.m_items[VIP_POINTS] = vipPoints;
        m_player.m_maze = {};
        Ask<S2CMazeOpenReqAck>(C2SMazeOpenReq());
        const int64_t before = m_game.Count(GOLD);
        Changes changes;
        WinMazeRoom(m_game, m_player.m_maze.Duplicates.at(0).DuplicateId, 3, changes);
        return m_game.Count(GOLD) - before;
    };
    const int64_t common = gains(0);
    // Sixty points make the rank that promises three percent more. The division drops the
    // fraction: from 1,050 gold the extra would be 31 and not 31.5.
    EXPECT_EQ(common + common * 3 / 100, gains(60));
}

// Of two for the same property one would be just the smaller.
TEST_F(Answers, ARoomOfTheMazeOffersABlessingForEachProperty) {
    Ask<S2CMazeOpenReqAck>(C2SMazeOpenReq());
    ASSERT_FALSE(m_player.m_maze.Duplicates.empty());
    for (const MazeDuplicateProto& room : m_player.m_maze.Duplicates) {
        // A set, so that the order of the blessings does not matter. It has to come out as 1, 2
        // and 3: a missing property leaves a gap, and one beyond them shows as an extra.
        std::set<int32_t> properties;
        for (const auto& blessing : room.Buffs)
            properties.insert(blessing.PropertyType);
        EXPECT_EQ((std::set<int32_t>{1, 2, 3}), properties) << room.Id;
    }
}

TEST_F(Answers, AChestThatWasLeftInTheMazeComesByPost) {
    Ask<S2CMazeOpenReqAck>(C2SMazeOpenReq());
    S2CMazeInfoAck& maze = m_player.m_maze;
    // Marks the rooms of the first round as passed and the others as not, without fighting. Just
    // one chest is then earned, and it has not been collected.
    for (auto& room : maze.Duplicates)
        room.IsPassed = SharedTables().m_mazeRooms.Find(room.Id)->Round == 1;
    // A copy, since the maze is about to end and its chest would by then be marked or gone.
    const auto chest = maze.RoundRewardItems.front().Rewards;
    const size_t letters = m_player.m_mails.size();
    maze.EndTime = m_now;
    m_game.Tick();
    // The letter arrives with the tick at the end time itself, and the newest letter stands in
    // front. The chest must also count as collected from then on, or it could be had once by post
    // and once more by asking.
    ASSERT_EQ(letters + 1, m_player.m_mails.size());
    EXPECT_EQ(chest, m_player.m_mails.front().Attachments);
    EXPECT_EQ(S2CMazeRoundRewardAck::ResultCode::IsAlreadyPick,
              Ask<S2CMazeRoundRewardAck>(C2SMazeRoundRewardReq{.Round = 1}).Code);

    // The counterpart: a second maze in which no room is passed ends without a letter. The
    // reference maze still holds, because opening fills the same member anew.
    Ask<S2CMazeOpenReqAck>(C2SMazeOpenReq());
    ASSERT_FALSE(maze.Duplicates.front().IsPassed);
    maze.EndTime = m_now;
    m_game.Tick();
    EXPECT_EQ(letters + 1, m_player.m_mails.size()) << "nothing was won";
}

TEST_F(Answers, ABorrowedHeroEntersEachMazeOnce) {
    using Code = S2CDuplicateBattleBeginAck::ResultCode;
    // Puts a borrowed hero straight into the state, without a friend to ask. As the first of the
    // list he is called -10 in requests, where the player's own heroes go by their m_index.
    BorrowHeroItemProto& lent = m_player.m_borrowed.emplace_back();
    lent.HeroSummary = HeroSummaryInfoProto{.HeroId = 101001, .Level = 1};
    lent.Status = BorrowHeroItemProto::StatusCode::Borrowed;
    // Looks the stage up anew each time, since a later maze has other rooms. The result code alone
    // tells whether the borrowed hero was let in.
    const auto enter = [&] {
        const int32_t stage = m_player.m_maze.Duplicates.front().DuplicateId;
        return Ask<S2CDuplicateBattleBeginAck>(
                   C2SDuplicateBattleBeginReq{.DuplicateId = stage,
                                              .HeroIndexs = {m_player.m_heroes.front().m_index},
                                              .BorrowHeroIndex = -10})
            .Code;
    };
    Ask<S2CMazeOpenReqAck>(C2SMazeOpenReq{});
    EXPECT_EQ(Code::Success, enter());
    EXPECT_EQ(Code::Success, enter()) << "the same battle, whose answer may have been lost";
    // Clearing the token ends the battle without a report. Until then a second Begin counts as a
    // repetition of the first, and from now on it would be another use of the same hero.
    m_player.m_battleToken.clear();  // it has ended
    EXPECT_EQ(Code::HasChallenged, enter());
    EXPECT_EQ(std::vector<int32_t>{-10}, Ask<S2CMazeInfoAck>(C2SMazeInfoReq{}).UsedBottowHeroIndexs);
    EXPECT_EQ(0, BorrowedHeroes(m_game).Info->MainUsedCount) << "he may still help on the map";
    m_player.m_maze.EndTime = m_now;
    // The ban belongs to one maze: with the old one over and a new one opened, the same hero may
    // enter again.
    Ask<S2CMazeOpenReqAck>(C2SMazeOpenReq{});
    EXPECT_EQ(Code::Success, enter());
    // Moves on a day at a time until a tick notices the new week. The body changes the clock
    // before the tick in the loop's head reads it, so at least one day passes. Numbers such as -10
    // are given out anew each week, so an old list of used ones would ban the wrong heroes.
    for (const int64_t week = m_player.m_week.m_number; m_player.m_week.m_number == week; m_game.Tick())
        m_now += DAY_MS;
    EXPECT_TRUE(Ask<S2CMazeInfoAck>(C2SMazeInfoReq{}).UsedBottowHeroIndexs.empty())
        << "others have his number now";
}

TEST_F(Answers, AGreatHeroAnswersInTime) {
    m_player.m_items[CALL_CRYSTALS] = 1000;
    m_player.m_heroBagPurchases = 1000;
    const int32_t certain = SharedTables().m_global.DrawInsureDefaultNum;
    // Counts the heroes below quality 5 since the last great one, and the longest such row. The
    // count runs on from one call to the next, as the promise does not start anew with every ten.
    int32_t without = 0, most = 0;
    for (int i = 0; i < 20; ++i) {
        const auto reply =
            Ask<S2CHeroLotteryAck>(C2SHeroLotteryReq{.Type = C2SHeroLotteryReq::LotteryType::SummonBookTen});
        ASSERT_EQ(10u, reply.DrawHeros.size());
        for (const HeroSummaryInfoProto& hero : reply.DrawHeros) {
            without = hero.Quality >= 5 ? 0 : without + 1;
            most = std::max(most, without);
        }
    }
    // Strictly less: if the table promised a great hero within 30, at most 29 others could come in
    // a row.
    EXPECT_LT(most, certain);
    EXPECT_LT(m_game.Count(CALL_CRYSTALS), 1000 - 150);  // some come back with the boxes
}

// Ten calls may lead beyond the last one.
TEST_F(Answers, TheBoxesOfTheCallsStayOpenUntilTheNextCall) {
    using Type = C2SHeroLotteryReq::LotteryType;
    m_player.m_callStage = 3;
    // Ten calls from 95 lead to 105, past the end of a round of a hundred. The reply still shows
    // the fourth stage, so the last box can be opened. The next call starts the new round: stage
    // 0, and number 6 for the five left over and itself.
    m_player.m_callNumber = 95;
    EXPECT_EQ(4, Ask<S2CHeroLotteryAck>(C2SHeroLotteryReq{.Type = Type::SummonBookTen}).LotteryRewardStage);
    const auto next = Ask<S2CHeroLotteryAck>(C2SHeroLotteryReq{.Type = Type::SummonBook});
    EXPECT_EQ(0, next.LotteryRewardStage);
    EXPECT_EQ(6, next.LotteryNumber);
}

TEST_F(Answers, TheFirstCallIsAlwaysTheSame) {
    constexpr int32_t ISOLDE = 105001;
    const C2SHeroLotteryReq one{.Type = C2SHeroLotteryReq::LotteryType::SummonBook};
    // Each start brings the same hero with its first call. The game goes on with its chances from
    // one start to the next, so five equal results in a row come from the rule and not from luck.
    for (int i = 0; i < 5; ++i) {
        BeginPlayer(m_game, ServerOptions::Start::FirstEvening);
        EXPECT_EQ(ISOLDE, Ask<S2CHeroLotteryAck>(one).DrawHeros.at(0).HeroId);
    }
    int others = 0;
    // After the first call chance decides. More than half of ten have to be others, which leaves
    // room for the same hero to turn up again by chance.
    for (int i = 0; i < 10; ++i)
        others += Ask<S2CHeroLotteryAck>(one).DrawHeros.at(0).HeroId != ISOLDE;
    EXPECT_GT(others, 5);
}

TEST_F(Answers, GuidesOpenAndEndWithWhatThePlayerHasDone) {
    using Groups = std::vector<int32_t>;
    EXPECT_EQ(Groups(), OpenGuides(m_game)) << "whoever has come far needs none";
    BeginPlayer(m_game, ServerOptions::Start::FirstEvening);
    // Writes a result with one star straight into the state and returns the guides that are open
    // then. No battle is fought, so nothing else that a win would bring can open a guide here.
    const auto win = [this](int32_t stage) {
        m_player.m_stages[stage] = {.m_stars = 1, .m_times = 1};
        return OpenGuides(m_game);
    };
    const auto finish = [this](int32_t guide) {
        return Ask<S2CGuideComplateAck>(C2SGuideComplateReq{.GuideId = guide}).GuideIds;
    };
    // The order is part of the answer: these lists are compared as they stand, and 900, which is
    // open from the start, stays at the end until it is finished.
    EXPECT_EQ(Groups({800, 900}), OpenGuides(m_game));
    EXPECT_EQ(Groups({1000, 1001, 900}), win(510001));
    // Finishing 1000 opens 1101 to 1103 before the call that 1001 stands for has been made. The
    // call itself, a few lines on, ends 1001 and brings 1100.
    EXPECT_EQ(Groups({1001, 1101, 1102, 1103, 900}), finish(1000)) << "skipped";
    Ask<S2CHeroLotteryAck>(C2SHeroLotteryReq{.Type = C2SHeroLotteryReq::LotteryType::SummonBook});
    EXPECT_EQ(Groups({1100, 1101, 1102, 1103, 900}), OpenGuides(m_game));

    const C2SDuplicateBattleBeginReq begin{.DuplicateId = 510101,
                                           .HeroIndexs = {m_player.m_heroes[0].m_index}};
    const std::string token = Ask<S2CDuplicateBattleBeginAck>(begin).BattleToken;
    EXPECT_EQ(Groups({1100, 1101, 1102, 1103, 900}), OpenGuides(m_game)) << "that may be broken off";
    // No win is claimed. The end of the battle is what moves the guides on, while its beginning
    // left them as they were.
    Ask<S2CDuplicateBattleEndAck>(C2SDuplicateBattleEndReq{.DuplicateId = 510101, .BattleToken = token});
    EXPECT_EQ(Groups({1200, 1201, 1202, 900}), OpenGuides(m_game)) << "after a defeat, too";
    EXPECT_EQ(Groups({1200, 1201, 1202, 1300, 900}), win(510102));
    // The training and the win that follows are judged together: 1200 to 1202 are over and 1400
    // has come, while 1300 stays open.
    m_game.CountDeed(Deed::Training);
    EXPECT_EQ(Groups({1300, 1400, 900}), win(510103));
    EXPECT_EQ(Groups({1300, 1400}), finish(900));
}

TEST_F(Answers, EachDayCallsTheNextProfessions) {
    const auto pair = [this] { return Ask<S2CLotteryInfoAck>(C2SLotteryInfoReq{}).ProfessionId; };
    EXPECT_EQ(1, pair()) << "the first evening";
    m_now += DAY_MS;
    EXPECT_EQ(2, pair());
    // A leap of five days without a tick between them. Six days after the start the first pair is
    // back, so the calendar has to count the days that passed and not the visits.
    m_now += 5 * DAY_MS;
    EXPECT_EQ(1, pair()) << "days go on while the player is away";
}

TEST_F(Answers, SeatedHeroesChangePlacesAmongThemselves) {
    Changes changes;
    std::vector<int32_t> heroes;
    for (const int32_t id : {104002, 103001, 101009})
        heroes.push_back(m_game.AddHero(id, changes).m_index);
    // The seats are listed out of order, and the second is empty and still cooling down. Sorting
    // may use just the three that are taken, 1, 3 and 4, and must leave the cooldown where it is.
    m_player.m_links = {{.Slot = 4, .HeroIndex = heroes[0]},
                        {.Slot = 1, .HeroIndex = heroes[1]},
                        {.Slot = 2, .CooldownTime = m_now + HOUR_MS},
                        {.Slot = 3, .HeroIndex = heroes[2]}};
    using SortType = C2SPlayerMindlinkInfoReq::SortType;
    // Asks for the seats in the given order and maps each taken one to the kind of its hero. Kinds
    // can be written down in advance, unlike the indexes that heroes get when they are added.
    const auto seated = [&](SortType sort) {
        std::map<int32_t, int32_t> seats;
        for (const auto& link : Ask<S2CPlayerMindlinkInfoAck>(C2SPlayerMindlinkInfoReq{.Sort = sort}).Infos)
            if (link.HeroIndex) seats[link.Slot] = m_game.FindHero(link.HeroIndex)->m_id;
        return seats;
    };
    EXPECT_EQ((std::map<int32_t, int32_t>{{1, 103001}, {3, 101009}, {4, 104002}}), seated(SortType::None));
    // By quality the order is 103001, 104002, 101009, filled into the seats from the lowest number
    // up. By profession it is 101009, 103001, 104002.
    EXPECT_EQ((std::map<int32_t, int32_t>{{1, 103001}, {3, 104002}, {4, 101009}}), seated(SortType::Quality));
    EXPECT_EQ((std::map<int32_t, int32_t>{{1, 101009}, {3, 103001}, {4, 104002}}),
              seated(SortType::Profession));
}

TEST_F(Answers, WhatWentIntoGearComesBack) {
    Hero& hero = m_player.m_heroes.front();
    const int32_t profession = m_game.RecordOf(hero).Profession;
    const auto fits = [&](const Gear& gear) { return m_game.ValueOf(gear).Professional == profession; };
    // A live reference to a piece made for the hero's profession. Its id changes as it is
    // levelled, which is why the first id is copied, while the reference and the piece's index
    // stay the same.
    const Gear& gear = *std::ranges::find_if(m_player.m_gear, fits);
    const int32_t slot = m_game.ValueOf(gear).Position, first = gear.m_id;
    ASSERT_EQ(S2CEquipEquipmentAck::ResultCode::Sucess,
              Ask<S2CEquipEquipmentAck>(
                  C2SEquipEquipmentReq{.HeroIndex = hero.m_index, .EquipIndexs = {gear.m_index}})
                  .Code);

    const int64_t gold = m_game.Count(GOLD);
    // The piece is named by the hero who wears it and its place on him, so it has to be put on
    // first.
    C2SEquipmentLevelupReq request{.HeroIndex = hero.m_index, .Part = slot};
    request.MaterialItems.push_back(
        {.ItemIndex = SMALL_GEAR_STONE, .Count = 30, .MaterialType = ItemType::Item});
    const int64_t stones = m_game.Count(SMALL_GEAR_STONE);
    ASSERT_EQ(S2CEquipmentLevelupAck::ResultCode::Sucess, Ask<S2CEquipmentLevelupAck>(request).Code);
    EXPECT_NE(first, gear.m_id);
    EXPECT_LT(m_game.Count(GOLD), gold);
    EXPECT_EQ(stones - 30, m_game.Count(SMALL_GEAR_STONE));

    const C2SEquipmentBackReq back{.HeroIndex = hero.m_index, .Parts = {slot}};
    ASSERT_EQ(S2CEquipmentBackAck::ResultCode::Sucess, Ask<S2CEquipmentBackAck>(back).Code);
    // Everything is undone at once: the piece has its first id again, and the gold is back to what
    // it was before levelling, with nothing kept for the trouble.
    EXPECT_EQ(first, gear.m_id);
    EXPECT_EQ(gold, m_game.Count(GOLD));
}

TEST_F(Answers, GoodsComeWhenTheyArePaidFor) {
    using Code = S2CShopBuyAck::ResultCode;
    const C2SShopBuyReq gems{.Id = 1401}, gift{.Id = 1101};
    const int64_t before = m_game.Count(GEMS);
    // Goods for money do not come with the reply, which lists nothing. The request just places an
    // order, and while that is open, a second one for the same goods is refused.
    EXPECT_TRUE(Ask<S2CShopBuyAck>(gems).Itmes.empty());
    EXPECT_EQ(Code::HasOldOrder, Ask<S2CShopBuyAck>(gems).Code);
    EXPECT_EQ(before, m_game.Count(GEMS));
    // Three seconds are enough for the payment to come through. The tick delivers the goods and
    // tells the client with a push.
    m_now += 3000;
    m_game.Tick();
    EXPECT_EQ("S2CChargeSuccessNtf", m_pushed.back());
    EXPECT_EQ(before + 120, m_game.Count(GEMS));  // twice as much the first time
    EXPECT_EQ(60, m_game.Count(VIP_POINTS));

    Ask<S2CShopBuyAck>(gems);
    // A cancelled order must be gone for good: the same three seconds pass again, and the gems
    // stay at what the first order brought.
    EXPECT_EQ(S2CShopBuyCancelAck::ResultCode::Success,
              Ask<S2CShopBuyCancelAck>(C2SShopBuyCancelReq{.Id = 1401}).Code);
    m_now += 3000;
    m_game.Tick();
    EXPECT_EQ(before + 120, m_game.Count(GEMS));

    // One gift a day.
    EXPECT_FALSE(Ask<S2CShopBuyAck>(gift).Itmes.empty());
    EXPECT_EQ(Code::BuyLimit, Ask<S2CShopBuyAck>(gift).Code);
    m_now += 24 * HOUR_MS;
    EXPECT_EQ(Code::Success, Ask<S2CShopBuyAck>(gift).Code);
}

// So it was for sale: with all that the player had reached.
TEST_F(Answers, APassIsForTheSeasonThatItsPaymentMeetsAndTheOneBefore) {
    const C2SBountyClubInfoReq club;
    m_player.m_level = 30;
    // One second before the season ends. The order is placed in the old season, and its payment
    // comes three seconds later, when the new one is two seconds old.
    m_now = Ask<S2CBountyClubInfoAck>(club).ResetTime - 1000;
    m_player.m_clubs[1011].m_score = 100;
    // This step's gift has been collected without the pass. When the pass arrives, a single thing
    // is left to send for the old season: the gems in the letter.
    m_player.m_clubs[1011].m_fetched = {1011201};
    Ask<S2CShopBuyAck>(C2SShopBuyReq{.Id = 5101});
    m_now += 3000;
    EXPECT_TRUE(Ask<S2CBountyClubInfoAck>(club).IsOpenAdvanced);
    const auto letter =
        std::ranges::find(m_player.m_mails, MailItemProto::TypeEnum::ActivityAward, &MailItemProto::Type);
    ASSERT_NE(m_player.m_mails.end(), letter);
    ASSERT_EQ(1u, letter->Attachments.size());
    EXPECT_EQ(GEMS, letter->Attachments[0].Id);
}

TEST_F(Answers, ADealThatWasOrderedYesterdayLeavesTodaysForSale) {
    using Code = S2CShopBuyAck::ResultCode;
    const C2SShopBuyReq deal{.Id = 1102};
    const int32_t limit = m_game.Vip().DailyDealLimit;
    // The remainder is the time since local midnight. At 14:00 that is 50,400,000 ms, so
    // 36,000,000 less one second are added and the clock stands at 23:59:59. The zone's offset has
    // to go in first, since a day ends at local midnight and not at that of UTC.
    m_now += DAY_MS - (m_now + ZoneOffset(m_now)) % DAY_MS - 1000;  // before midnight
    for (int32_t i = 0; i < limit; ++i) {
        // Writes down how many deals were bought today instead of paying for them one after the
        // other, up to the last one that the rank allows.
        m_player.m_shopDay.m_counts[1102] = i;
        EXPECT_EQ(Code::Success, Ask<S2CShopBuyAck>(deal).Code);
        // An open order would refuse the next one for the same deal. The last is left in place: it
        // is the one that crosses midnight.
        if (i + 1 < limit) m_player.m_orders.clear();
    }
    const int64_t points = m_game.Count(VIP_POINTS);
    m_now += 3000;
    m_game.Tick();
    EXPECT_GT(m_game.Count(VIP_POINTS), points) << "it came";
    // The deal paid for after midnight was yesterday's. Its points have come, but today's count
    // stays at nothing, so the whole number is for sale again.
    EXPECT_EQ(0, m_player.m_shopDay.m_counts[1102]);
}

TEST_F(Answers, WhatWasEarnedAndNotCollectedComesByLetterWhenItsEventEnds) {
    // Goes to a moment in time and counts the letters of two kinds that it brings. The box is
    // emptied first, so each result stands for that step alone, and other letters are dropped, as
    // the passing days may bring some of their own.
    const auto letters = [this](int64_t now) {
        m_now = now;
        m_player.m_mails.clear();
        m_game.Tick();
        // A second tick at the same moment: what has been sent must be marked as sent, or the
        // letters would come twice.
        m_game.Tick();
        std::erase_if(m_player.m_mails, [](const MailItemProto& mail) {
            return mail.Type != MailItemProto::TypeEnum::ActivityAward &&
                   mail.Type != MailItemProto::TypeEnum::GuideTaskReturn;
        });
        return m_player.m_mails.size();
    };
    m_player.m_level = 30;
    const int64_t begin = m_player.m_createTime, weekEnd = begin + 7 * DAY_MS, eventEnd = begin + 30 * DAY_MS;
    const int64_t seasonEnd = Ask<S2CBountyClubInfoAck>(C2SBountyClubInfoReq()).ResetTime;
    EXPECT_EQ(S2CTaskPickAck::ResultCode::NoComplete,
              Ask<S2CTaskPickAck>(C2STaskPickReq{.TaskId = 1022}).Code)
        << "done, but of the second evening";
    EXPECT_EQ(0u, letters(weekEnd));
    // The first week still includes its last moment, so the letter comes a millisecond later. The
    // season below is counted otherwise: its end already belongs to the next one.
    EXPECT_EQ(1u, letters(weekEnd + 1));
    EXPECT_EQ(S2CTaskPickAck::ResultCode::IsAlreadyPick,
              Ask<S2CTaskPickAck>(C2STaskPickReq{.TaskId = 1012}).Code);

    Club& club = m_player.m_clubs[1011];
    // A score of 250 reaches two steps. The first is collected by hand, so the letter holds the
    // two gifts of the second, 8,000 of one and 10 of the other.
    club.m_score = 250;
    club.m_hasPass = m_player.m_clubs[1001].m_hasPass = true;
    EXPECT_EQ(S2CBountyClubPickAck::ResultCode::Success,
              Ask<S2CBountyClubPickAck>(C2SBountyClubPickReq{.Id = 1011201}).Code);
    EXPECT_EQ(0u, letters(seasonEnd - 1000));
    ASSERT_EQ(1u, letters(seasonEnd));
    const auto& gifts = m_player.m_mails.front().Attachments;
    ASSERT_EQ(2u, gifts.size());  // the second step's two
    EXPECT_EQ(8000, gifts[0].Count);
    EXPECT_EQ(10, gifts[1].Count);

    m_player.m_spent = 4.99;  // the first thank-you asks for five
    EXPECT_EQ(1u, letters(eventEnd));
    // Spent after the end: 100 is far beyond the five that the first gift asks for, and still no
    // letter comes a second later.
    m_player.m_spent = 100;
    EXPECT_EQ(0u, letters(m_now + 1000));
    EXPECT_TRUE(m_player.m_clubs[1001].m_hasPass) << "the growth fund's is for good";
}

TEST_F(Answers, WhatTasksHadEarnedComesByLetterWhenTheirTimeIsOver) {
    // Unlike its namesake in the test before, this one moves the clock on by a span and empties
    // nothing. Its results are running totals: 1 and 1 again means that the second day brought no
    // letter.
    const auto letters = [this](int64_t later) {
        m_now += later;
        m_game.Tick();
        return std::ranges::count(m_player.m_mails, MailItemProto::TypeEnum::TaskAward, &MailItemProto::Type);
    };
    // The number of the day counts from a Thursday, so a multiple of seven is one. The two days
    // that follow stay within the same week, and the letter for the week cannot mix with those for
    // the days.
    while (m_player.m_day.m_number % 7 != 0)  // a Thursday
        letters(DAY_MS);
    m_game.CountDeed(Deed::Call, 10);
    m_game.CountDeed(Deed::IdleRewards);
    // This task is collected by hand and must not come again by letter, but its points still count
    // towards the boxes.
    ASSERT_EQ(S2CTaskPickAck::ResultCode::Success, Ask<S2CTaskPickAck>(C2STaskPickReq{.TaskId = 2002}).Code);
    EXPECT_EQ(0, letters(0));
    ASSERT_EQ(1, letters(DAY_MS));
    // Two tasks open two boxes.
    const std::vector<ThingProto> day = {{.Type = ItemType::Resource, .Id = GOLD, .Count = 2000 + 3000},
                                         {.Type = ItemType::Resource, .Id = HERO_EXP, .Count = 1000 + 2000}};
    EXPECT_EQ(day, m_player.m_mails.front().Attachments);
    EXPECT_EQ(1, letters(DAY_MS));
    EXPECT_EQ(2, letters(7 * DAY_MS)) << "the week's ten calls";
    EXPECT_EQ(2, letters(7 * DAY_MS));
}

// Its points are the mazes' core sparks.
TEST_F(Answers, TheSecretClubsWayEndsWithinItsSeason) {
    const C2SBountyClubInfoReq club{.Type = C2SBountyClubInfoReq::ClubType::Stone};
    int32_t last = 0;
    // Finds the points that the last step of this club asks for, so the test follows the table if
    // its steps change.
    for (const auto& step : SharedTables().m_clubs)
        if (step.ChapterId == 1012) last = std::max(last, step.Condition);
    Changes changes;
    // Somebody enters a new maze every third evening.
    for (const int64_t end = Ask<S2CBountyClubInfoAck>(club).ResetTime; m_now < end; m_now += 3 * DAY_MS) {
        Ask<S2CMazeOpenReqAck>(C2SMazeOpenReq());
        for (const MazeDuplicateProto& room : m_player.m_maze.Duplicates)
            WinMazeRoom(m_game, room.DuplicateId, 1, changes);
        for (const auto& chest : m_player.m_maze.RoundRewardItems)
            Ask<S2CMazeRoundRewardAck>(C2SMazeRoundRewardReq{.Round = chest.RoundId});
    }
    // The loop's last step may carry the clock beyond the season, but no tick follows it, so the
    // score is still that of the season just played.
    EXPECT_GE(m_player.m_clubs[1012].m_score, last);
}

TEST_F(Answers, OffersComeOnceAndEndWithTheDay) {
    BeginPlayer(m_game, ServerOptions::Start::FirstEvening);
    const C2SShopBuyReq offer{.Id = 4101};
    EXPECT_EQ(S2CShopBuyAck::ResultCode::ItemNotFound, Ask<S2CShopBuyAck>(offer).Code);
    // The offer depends on this stage. The result is written into the state directly, and the next
    // tick notices it and tells the client.
    m_player.m_stages[510105].m_stars = 1;
    m_pushed.clear();
    m_game.Tick();
    EXPECT_EQ(1, std::ranges::count(m_pushed, "S2CTimeLimitPackageNtf"));
    EXPECT_EQ(S2CShopBuyAck::ResultCode::Success, Ask<S2CShopBuyAck>(offer).Code);
    // Two days on the offer is gone and has not been announced again, although the stage that
    // called for it is still won.
    m_now += 2 * DAY_MS;
    m_game.Tick();
    EXPECT_EQ(1, std::ranges::count(m_pushed, "S2CTimeLimitPackageNtf"));
    EXPECT_EQ(S2CShopBuyAck::ResultCode::ItemNotFound, Ask<S2CShopBuyAck>(offer).Code);
}

TEST_F(Answers, WhatMinorsSpendIsCountedByTheMonth) {
    m_game.m_holder = Holder{.m_age = 12, .m_spent = 150};
    m_game.Tick();
    // 150 from the holder and 49.99 from this player make 199.99, which is told as 200.
    m_player.m_spent += 49.99;
    EXPECT_EQ(200, HolderRecord(m_game).MonthCharge) << "a little too much rather than too little";
    // No month has more than 31 days, so this surely reaches the next one. What this player spent
    // then drops out, while the holder's own 150 stay as they were given.
    m_now += 31 * DAY_MS;
    m_game.Tick();
    EXPECT_EQ(150, HolderRecord(m_game).MonthCharge);
}

TEST_F(Answers, TheArenaRewardsThoseWhoFightEveryDay) {
    // Moves on by so many days and counts the arena's letters that came with them. The span may be
    // 0, to see that nothing comes twice, or negative, for a clock that is set back.
    const auto letters = [this](int64_t days) {
        m_now += days * DAY_MS;
        m_player.m_mails.clear();
        m_game.Tick();
        return std::ranges::count_if(m_player.m_mails, [](const MailItemProto& mail) {
            return mail.Type == MailItemProto::TypeEnum::PvpDaily ||
                   mail.Type == MailItemProto::TypeEnum::PvpSeason;
        });
    };
    EXPECT_EQ(0u, letters(1));
    C2SPvpBattleBeginReq begin{.TragetPlayerId = "neighbour-3"};
    begin.HeroIndexs = {m_player.m_heroes.front().m_index};
    const std::string token = Ask<S2CPvpBattleBeginAck>(begin).BattleToken;
    const C2SPvpBattleEndReq end{.TragetPlayerId = "neighbour-3", .IsWin = true, .BattleToken = token};
    EXPECT_GT(Ask<S2CPvpBattleEndAck>(end).MyScoreChange, 0);
    EXPECT_EQ(1u, letters(1));
    EXPECT_EQ(0u, letters(0));
    // Thirty days at once bring a single letter for the day and one for the season, not one for
    // each day that was missed.
    EXPECT_EQ(2u, letters(30)) << "one for the season, too";
    EXPECT_EQ(1, std::ranges::count(m_pushed, "S2CPvpInfoChangeNtf")) << "open screens hear of the next one";
    m_player.m_arenaBattles.emplace_back();
    EXPECT_EQ(0u, letters(-20)) << "the clock had been ahead";
}

TEST_F(Answers, NeighboursFightTheDefenceOfThoseWhoFight) {
    const auto& battles = m_player.m_arenaBattles;
    const auto nextDay = [this] {
        m_now += DAY_MS;
        m_game.Tick();
        return m_player.m_arenaScore;
    };
    const int32_t first = nextDay();
    EXPECT_TRUE(battles.empty()) << "that would bring a rank to somebody who has never fought";
    // One entry makes the player somebody who has fought. With no defenders set, the next day's
    // attack is lost, and the score falls by just what the newest battle, the one in front, says.
    m_player.m_arenaBattles.emplace_back();
    m_player.m_defenders.clear();
    EXPECT_LT(nextDay(), first);
    ASSERT_EQ(2u, battles.size());
    EXPECT_FALSE(battles.front().IsAttack || battles.front().IsWin);
    EXPECT_EQ(battles.front().AddScore, m_player.m_arenaScore - first);

    // A lineup like the strongest of those who may come holds.
    std::vector<Neighbour> rivals = Neighbours(m_game);
    // Only neighbours within 60 points of the player's score are kept as possible attackers.
    // Matching the strongest of them should hold against the others, too.
    std::erase_if(rivals, [this](const Neighbour& one) {
        return std::abs(one.m_arenaScore - m_player.m_arenaScore) > 60;
    });
    const auto powerOf = [this](const Neighbour& one) { return PowerOf(m_game, one); };
    Changes changes;
    // Builds the same lineup out of own heroes, with equal kinds, levels and qualities. The
    // reference to a new hero is used up before the next is added, as adding may move the others;
    // the defenders are kept by index.
    for (const HeroSummaryInfoProto& hero : std::ranges::max_element(rivals, {}, powerOf)->m_heroes) {
        Hero& own = m_game.AddHero(hero.HeroId, changes);
        own.m_level = hero.Level;
        own.m_quality = hero.Quality;
        m_player.m_defenders.push_back(own.m_index);
    }
    // The mind link lifts one of them.
    const Hero last = *m_game.FindHero(m_player.m_defenders.back());
    Hero& seated = m_game.AddHero(last.m_id, changes);
    seated.m_quality = last.m_quality;
    m_player.m_defenders.back() = seated.m_index;
    m_player.m_links = {{.Slot = 1, .HeroIndex = seated.m_index}};
    nextDay();
    EXPECT_TRUE(battles.front().IsWin);
}

TEST_F(Answers, TheArenaCountsEachFightOnceAndOnlyThoseAgainstSomebody) {
    C2SPvpBattleBeginReq begin{.TragetPlayerId = "neighbour-3"};
    begin.HeroIndexs = {m_player.m_heroes.front().m_index};
    C2SPvpBattleEndReq end{.TragetPlayerId = "neighbour-3", .IsWin = true};
    end.BattleToken = Ask<S2CPvpBattleBeginAck>(begin).BattleToken;
    const int32_t before = m_player.m_arenaScore;
    // The same report twice, one after the other. The replies have to be equal, but the score
    // moves and the battle is listed just once.
    const auto first = Ask<S2CPvpBattleEndAck>(end), second = Ask<S2CPvpBattleEndAck>(end);
    EXPECT_EQ(first, second);
    EXPECT_EQ(m_player.m_arenaScore, before + first.MyScoreChange);
    EXPECT_EQ(1u, m_player.m_arenaBattles.size());
    // A token says what kind of battle it was given for. One from the arena cannot win a stage,
    // and one from a stage, further down, cannot win a place in the arena.
    const C2SDuplicateBattleEndReq elsewhere{
        .DuplicateId = NEXT_STAGE, .IsWin = true, .BattleToken = end.BattleToken};
    EXPECT_FALSE(Ask<S2CDuplicateBattleEndAck>(elsewhere).IsWin) << "no stage was fought on";

    // Remembered here, since none of the battles that follow has an opponent from the arena:
    // neither the score nor the day's fights may move any more.
    const int32_t score = m_player.m_arenaScore, fights = m_game.DeedsToday(Deed::ArenaChallenge);
    begin.TragetPlayerId = end.TragetPlayerId = "";
    const auto alone = Ask<S2CPvpBattleBeginAck>(begin);
    EXPECT_TRUE(alone.Changes.empty());
    EXPECT_TRUE(alone.TargetHeroInfos.empty());
    end.BattleToken = alone.BattleToken;
    // The battle was begun against nobody, and its end names a neighbour. The opponent noted at
    // the beginning counts, so this claim fails, while the honest report after it is accepted.
    end.TragetPlayerId = "neighbour-3";
    EXPECT_FALSE(Ask<S2CPvpBattleEndAck>(end).IsWin) << "nobody was challenged";
    end.TragetPlayerId = "";
    EXPECT_TRUE(Ask<S2CPvpBattleEndAck>(end).IsWin);
    end.BattleToken =
        Ask<S2CDuplicateBattleBeginAck>(
            C2SDuplicateBattleBeginReq{.DuplicateId = NEXT_STAGE, .HeroIndexs = begin.HeroIndexs})
            .BattleToken;
    EXPECT_FALSE(Ask<S2CPvpBattleEndAck>(end).IsWin) << "a stage's battle wins no place of the arena";
    EXPECT_EQ(score, m_player.m_arenaScore);
    EXPECT_EQ(fights, m_game.DeedsToday(Deed::ArenaChallenge));
}

TEST_F(Answers, NobodyBringsMoreHeroesThanThereAreSeats) {
    std::vector<int32_t> all;
    for (const Hero& hero : m_player.m_heroes)
        all.push_back(hero.m_index);
    using Code = S2CDuplicateBattleBeginAck::ResultCode;
    // The whole collection of the advanced start is more than there are seats. Stages and the
    // arena check this apart from each other, so both are asked.
    EXPECT_EQ(Code::HeroLimit, Ask<S2CDuplicateBattleBeginAck>(
                                   C2SDuplicateBattleBeginReq{.DuplicateId = NEXT_STAGE, .HeroIndexs = all})
                                   .Code);
    C2SPvpBattleBeginReq duel{.TragetPlayerId = "neighbour-3"};
    duel.HeroIndexs = all;
    EXPECT_EQ(S2CPvpBattleBeginAck::ResultCode::HeroLimit, Ask<S2CPvpBattleBeginAck>(duel).Code);
}

// Its answer may be lost on the way.
TEST_F(Answers, ABattleThatIsBegunAgainIsPaidOnce) {
    C2SPvpBattleBeginReq begin{.TragetPlayerId = "neighbour-3"};
    begin.HeroIndexs = {m_player.m_heroes.front().m_index};
    // Uses up the free fights of the day, so that from here on each one costs tickets.
    m_game.CountDeed(Deed::ArenaChallenge, 100);
    const auto tickets = [this] { return m_game.Count(m_game.m_tables.m_global.PvpChallenge->CostId); };
    const int64_t before = tickets();
    ASSERT_GT(before, 2);
    Ask<S2CPvpBattleBeginAck>(begin);
    const int64_t paid = tickets();
    EXPECT_LT(paid, before);
    // Until the battle has ended, the same Begin is taken for a repetition. It costs nothing more,
    // but still names the opponent's heroes, as the client may not have got them the first time.
    const auto again = Ask<S2CPvpBattleBeginAck>(begin);
    EXPECT_EQ(paid, tickets());
    EXPECT_FALSE(again.TargetHeroInfos.empty());
    Ask<S2CPvpBattleEndAck>(
        C2SPvpBattleEndReq{.TragetPlayerId = "neighbour-3", .BattleToken = again.BattleToken});
    Ask<S2CPvpBattleBeginAck>(begin);
    EXPECT_GT(paid, tickets()) << "another one";
}

TEST_F(Answers, TheNeighboursFightsCanBeWatched) {
    int watched = 0;
    // The tokens are taken from the list as the client would do it. Each has to lead to the
    // reports of both sides, and the count afterwards shows that there were fights in the list at
    // all.
    for (const auto& fight : Ask<S2CPvpBattleListAck>(C2SPvpBattleListReq()).Items) {
        const auto reply = Ask<S2CBattleReportAck>(C2SBattleReportReq{.ReportToken = fight.ReportToken});
        EXPECT_TRUE(reply.BattleReport && reply.DefendBattleReport);
        ++watched;
    }
    EXPECT_GT(watched, 2);
    EXPECT_EQ(S2CBattleReportAck::ResultCode::NotExists,
              Ask<S2CBattleReportAck>(C2SBattleReportReq{.ReportToken = "duel-9-9-won"}).Code);
}

TEST_F(Answers, TasksAreFetchedOnceTheyAreDone) {
    using Code = S2CTaskPickAck::ResultCode;
    const C2STaskPickReq battles{.TaskId = 2001};  // three battles a day
    EXPECT_EQ(Code::NoComplete, Ask<S2CTaskPickAck>(battles).Code);
    m_game.CountDeed(Deed::BattleWon, 5);
    const auto list = Ask<S2CTaskListAck>(C2STaskListReq{.Type = C2STaskListReq::TaskType::Daily});
    // Five wins for a task that asks for three: the count shown stops at what is asked.
    EXPECT_EQ(3, list.Tasks.front().CurrentValue);
    const C2STaskPointPickReq box{.Id = 101};
    // The box is opened by points, and those come with collecting the task and not with doing it.
    // That is why it is refused here and granted two lines later.
    EXPECT_EQ(S2CTaskPointPickAck::ResultCode::NoComplete, Ask<S2CTaskPointPickAck>(box).Code);
    EXPECT_EQ(Code::Success, Ask<S2CTaskPickAck>(battles).Code);
    EXPECT_EQ(Code::IsAlreadyPick, Ask<S2CTaskPickAck>(battles).Code);
    EXPECT_EQ(S2CTaskPointPickAck::ResultCode::Success, Ask<S2CTaskPointPickAck>(box).Code);
    EXPECT_EQ(S2CTaskPointPickAck::ResultCode::IsAlreadyPick, Ask<S2CTaskPointPickAck>(box).Code);
    m_now += 24 * HOUR_MS;
    EXPECT_EQ(Code::NoComplete, Ask<S2CTaskPickAck>(battles).Code);

    Changes changes;
    // Everybody leaves. Two tasks that had been reached before can still be collected, whereas one
    // that is not done yet counts those who are there now and falls to 0.
    while (!m_player.m_heroes.empty())
        m_game.RemoveHero(m_player.m_heroes.back().m_index, changes);
    for (const int32_t task : {1012, 4204})  // a hero of level 8, 30 heroes
        EXPECT_EQ(Code::Success, Ask<S2CTaskPickAck>(C2STaskPickReq{.TaskId = task}).Code) << task;
    const auto week = Ask<S2CTaskListAck>(C2STaskListReq{.Type = C2STaskListReq::TaskType::Guide});
    const auto level14 = std::ranges::find(week.Tasks, 1042, &TaskItemProto::Id);
    ASSERT_NE(week.Tasks.end(), level14);
    EXPECT_EQ(0, level14->CurrentValue) << "there is nobody of level 12 any more";
}

TEST_F(Answers, ARanksGiftComesOnceAndInTime) {
    using Code = S2CVipRewardPickAck::ResultCode;
    m_player.m_items[VIP_POINTS] = 60;
    const auto collect = [this](int32_t level) {
        return Ask<S2CVipRewardPickAck>(C2SVipRewardPickReq{.Level = level}).Code;
    };
    EXPECT_EQ(Code::Success, collect(1));
    EXPECT_EQ(Code::IsPicked, collect(1));
    EXPECT_EQ(Code::NotExists, collect(2));
}

TEST_F(Answers, BountiesAreATaskAsSoonAsTheyAreOpen) {
    const auto isTask = [this] {
        const auto list = Ask<S2CTaskListAck>(C2STaskListReq{.Type = C2STaskListReq::TaskType::Daily});
        return std::ranges::count(list.Tasks, 2006, &TaskItemProto::Id) > 0;
    };
    EXPECT_TRUE(isTask());
    // Takes away the stage that opens the bounties. The list of tasks is made from the present
    // state, so the task goes at once.
    m_player.m_stages.erase(510106);
    EXPECT_FALSE(isTask());
}

TEST_F(Answers, BountiesKeepTheirHeroesAway) {
    // A copy of the board. Changes to the player's bounties further down do not show in it, and
    // its task indexes stay as they were.
    const std::vector<BountyTaskInfoProto> board = Ask<S2CBountyInfoAck>(C2SBountyInfoReq()).Tasks;
    ASSERT_GE(board.size(), 4u);
    const auto& quest = *SharedTables().m_bounties.Find(board[0].TaskId);
    C2SBountyTaskStartReq::BountyTaskItem group{.TaskId = quest.Id, .TaskIndex = board[0].TaskIndex};
    // Adds up to count heroes of quality 3 or more who are not in the group yet. A profession of 0
    // takes anybody, which serves to fill the seats that the quest's conditions leave open.
    const auto add = [&](int32_t profession, int32_t count) {
        for (const Hero& hero : m_player.m_heroes) {
            const bool fits =
                hero.m_quality >= 3 && (!profession || m_game.RecordOf(hero).Profession == profession);
            if (count > 0 && fits && !std::ranges::count(group.HeroIndexs, hero.m_index)) {
                group.HeroIndexs.push_back(hero.m_index);
                --count;
            }
        }
    };
    for (const auto& condition : quest.HeroConditions)
        if (condition.Type == 2) add(condition.Param, condition.Num);
    add(0, quest.HeroNum - int32_t(group.HeroIndexs.size()));
    const auto start = Ask<S2CBountyTaskStartAck>(C2SBountyTaskStartReq{.Tasks = {group}});
    ASSERT_EQ(S2CBountyTaskStartAck::ResultCode::Success, start.Code);
    // The same task once more: nothing but its heroes is missing.
    group.TaskIndex = board[1].TaskIndex;
    // Turns another place on the board into the same quest. The group then meets all its
    // conditions, so a refusal can come only from the heroes being away.
    std::ranges::find(m_player.m_bounties, group.TaskIndex, &BountyTaskInfoProto::TaskIndex)->TaskId =
        quest.Id;
    EXPECT_EQ(S2CBountyTaskStartAck::ResultCode::HeroLimit,
              Ask<S2CBountyTaskStartAck>(C2SBountyTaskStartReq{.Tasks = {group}}).Code);

    const C2SBountyTaskPickReq pick{.TaskId = quest.Id, .TaskIndex = board[0].TaskIndex};
    EXPECT_EQ(S2CBountyTaskPickAck::ResultCode::NotFinish, Ask<S2CBountyTaskPickAck>(pick).Code);
    // One millisecond more than the quest's hours, so the end has surely passed.
    m_now += quest.Time * HOUR_MS + 1;
    EXPECT_FALSE(Ask<S2CBountyTaskPickAck>(pick).Changes.empty());
    EXPECT_EQ(S2CBountyTaskPickAck::ResultCode::PickAlready, Ask<S2CBountyTaskPickAck>(pick).Code);
}

TEST_F(Answers, EachDayBringsItsBountiesWhileHeroesAreAway) {
    const auto waiting = [this] {
        const std::vector<BountyTaskInfoProto> board = Ask<S2CBountyInfoAck>(C2SBountyInfoReq()).Tasks;
        return std::ranges::count_if(board, [](const BountyTaskInfoProto& task) {
            return task.StartTime == 0 && SharedTables().m_bounties.Find(task.TaskId)->Type == 1;
        });
    };
    for (int day = 0; day < 3; ++day, m_now += DAY_MS) {
        // Heroes who are away hold no place on the board: the day's new tasks come in full,
        // although the loop has sent off every one of the days before.
        EXPECT_EQ(m_game.Vip().SingleBountyLimit, waiting());
        for (BountyTaskInfoProto& task : m_player.m_bounties)
            task.StartTime = m_now;
    }
}

TEST_F(Answers, BountiesForTeamsWaitForSomeDays) {
    // Their countdown runs from the refresh with which their day began.
    const int64_t begin = m_game.NextRefresh() - DAY_MS;
    const int64_t end = begin + SharedTables().m_global.BountyTeam->SafeDay * DAY_MS;
    const auto areUp = [&](int64_t time) {
        m_now = time;
        return std::ranges::any_of(
            Ask<S2CBountyInfoAck>(C2SBountyInfoReq()).Tasks, [begin](const auto& task) {
                return task.RefreshTime == begin && SharedTables().m_bounties.Find(task.TaskId)->Type == 2;
            });
    };
    for (int64_t day = m_now; day < end; day += DAY_MS)
        EXPECT_TRUE(areUp(day));
    // The last millisecond still counts and the next does not, so the tasks go exactly with the
    // refresh.
    EXPECT_TRUE(areUp(end - 1));
    EXPECT_FALSE(areUp(end));
}

TEST_F(Answers, FriendsTakeOfferedHeroesAlongNowAndThen) {
    Ask<S2CSetMyAidInfoAck>(C2SSetMyAidInfoReq{.HeroIndex = m_player.m_heroes[0].m_index});
    int32_t away = 0;
    // Looks once an hour for a whole day. The hero has to be with somebody in at least one of
    // these hours and at home in at least one.
    for (int32_t hour = 0; hour < 24; ++hour, m_now += HOUR_MS)
        away += !Ask<S2CGetMyAidInfoAck>(C2SGetMyAidInfoReq()).Infos.at(0).UserdIds.empty();
    EXPECT_GT(away, 0);
    EXPECT_LT(away, 24);
}

TEST_F(Answers, NeighboursAnswer) {
    const std::string stranger = "neighbour-12";
    Ask<S2CFriendAddReqAck>(C2SFriendAddReq{.FriendId = stranger});
    Ask<S2CChatAck>(C2SChatReq{.PlayerId = stranger, .Message = "Hello!"});
    // Neighbours take some seconds to answer. After five both have: first to the friendship, then
    // to the message, in the order in which they were asked.
    m_now += 5000;
    m_game.Tick();
    EXPECT_EQ((std::vector<std::string_view>{"S2CFriendNoticeNtf", "S2CChatNtf"}),
              std::vector(m_pushed.end() - 2, m_pushed.end()));
    EXPECT_EQ(stranger, m_player.m_friends.Friends.back().FriendSummaryInfo->PlayerId);
    const auto& talk = m_player.m_chats.back().Messages;
    ASSERT_EQ(2u, talk.size());

    // A copy, as the list it comes from goes on growing. The next answer has to be another one, so
    // that a talk does not repeat itself at once.
    const std::string first = talk.back().Content;
    Ask<S2CChatAck>(C2SChatReq{.PlayerId = stranger, .Message = "Hello?"});
    m_now += 5000;
    m_game.Tick();
    EXPECT_NE(first, talk.back().Content);
    Ask<S2CChatAck>(C2SChatReq{.PlayerId = stranger, .Message = "你好！"});
    m_now += 5000;
    m_game.Tick();
    // The first byte of a character beyond ASCII is above 127 in UTF-8. The cast is needed where
    // char is signed, as such a byte would be negative there.
    EXPECT_GT(uint8_t(talk.back().Content[0]), 127) << "Chinese, too";
}

TEST_F(Answers, WhoeverHasAskedIsNotOffered) {
    auto& friends = m_player.m_friends;
    ASSERT_FALSE(friends.AddNotices.empty());
    const std::string asking = IdOf(friends.AddNotices.front());
    const auto isOffered = [&] {
        bool isThere = false;
        // One look would prove little, as the list holds others every time. Twenty make it likely
        // that everybody who may be offered is seen.
        for (int i = 0; i < 20; ++i) {  // others each time
            for (const auto& one : Ask<S2CRecommendedFriendAck>(C2SRecommendedFriendReq()).SummaryInfos)
                isThere |= one.PlayerId == asking;
        }
        return isThere;
    };
    EXPECT_FALSE(isOffered());
    friends.AddNotices.clear();
    EXPECT_TRUE(isOffered());
    m_now += DAY_MS;
    m_game.Tick();
    EXPECT_EQ(1u, friends.AddNotices.size()) << "another one asks the next day";
}

TEST_F(Answers, NeighboursHaveGearAndLevelsOfTheirOwn) {
    const std::string rival = "neighbour-1";
    ASSERT_TRUE(std::ranges::count(m_player.m_gear, 0, &Gear::m_heroIndex)) << "the player has some to spare";
    // A free seat in the mind link must not count as a level for the heroes of others, whose link
    // level has to stay 0.
    m_player.m_links.push_back({.Slot = 1});  // an empty seat lifts nobody
    const auto fighters = Ask<S2CPvpPvpDefendFormationGetAck>(C2SPvpDefendFormationGetReq{.PlayerId = rival});
    for (const SimpleHeroInfoProto& hero : fighters.Formtion) {
        EXPECT_EQ(size_t(GEAR_SLOTS), hero.Equips.size());
        const auto shown =
            Ask<S2CPlayerHeroInfoAck>(C2SPlayerHeroInfoReq{.PlayerId = rival, .HeroId = hero.HeroId});
        EXPECT_EQ(0, shown.HeroInfoExt->PropertyBaseInfo->MindlinkLevel);
        std::vector<int32_t> worn;
        for (const EquipmentItemProto& piece : shown.HeroInfoExt->Equips)
            worn.push_back(piece.Id);
        // The lineup and the hero's own page must show the same pieces in the same order, so a
        // neighbour's gear may not be rolled anew for each request.
        EXPECT_EQ(hero.Equips, worn);
    }
}

TEST_F(Answers, NeighboursComeNoFurtherThanPlayersCan) {
    const int32_t last = (SharedTables().m_playerLevels.end() - 1)->Level;
    // Neighbours grow with the player, so each level is set in turn and the whole neighbourhood
    // looked at, up to the last row of the table.
    for (m_player.m_level = 1; m_player.m_level <= last; ++m_player.m_level) {
        for (const Neighbour& neighbour : Neighbours(m_game)) {
            EXPECT_LE(neighbour.m_level, last);
            ASSERT_EQ(6u, neighbour.m_heroes.size());
            for (const HeroSummaryInfoProto& hero : neighbour.m_heroes) {
                // The class in which a hero of this kind starts. Those who start at 1 or below
                // have to stay there, while the others may have advanced; the level is bound by
                // whatever class they have reached.
                const int32_t first = m_game.RecordOf(HeroOf(hero)).DefaultClass;
                EXPECT_LE(hero.Level, SharedTables().m_heroClasses.Find(hero.Quality)->LevelLimit);
                EXPECT_TRUE(first > 1 || hero.Quality == first) << "plain ones never advance";
            }
        }
    }
}

// Words to the server itself, which developers use.
TEST_F(Answers, CommandsAreObeyed) {
    const auto say = [this](const std::string& text) {
        // An obeyed command is answered with the code GM. Any other code means that the text was
        // not carried out.
        return Ask<S2CChatAck>(C2SChatReq{.Message = text}).Code == S2CChatAck::ResultCode::GM;
    };
    const int64_t gold = m_game.Count(GOLD);
    EXPECT_TRUE(say("@additem 601001 10"));
    EXPECT_EQ(gold + 10, m_game.Count(GOLD));
    EXPECT_TRUE(say("@addhero " + std::to_string(m_player.m_heroes.front().m_id) + " 20"));
    EXPECT_EQ(20, m_player.m_heroes.back().m_level);
    // What follows the words and the first number comes in threes, the last two being an item's id
    // and its count. Two such groups make two attachments.
    EXPECT_TRUE(say("@addmail test test 10 6 601001 200 6 601002 300"));
    EXPECT_EQ(2u, m_player.m_mails.back().Attachments.size());
    EXPECT_TRUE(say("@kick"));
    m_game.Tick();
    EXPECT_EQ("S2CKickNtf", m_pushed.back());

    const Codec::Bytes before = State();
    // An unknown item, a negative count, an unknown hero, a letter with an unknown item and a bare
    // sign. None may be half done: the letter must not arrive without its attachment either.
    for (const char* const text :
         {"@additem 5 1", "@additem 601001 -1", "@addhero 5 1", "@addmail a b 10 6 5 1", "@"})
        EXPECT_FALSE(say(text)) << text;
    EXPECT_EQ(before, State());
}

TEST_F(Answers, LineupsHoldWhatThePlayerHas) {
    const int32_t own = m_player.m_heroes.front().m_index;
    const auto keep = [this](std::vector<int32_t> heroes) {
        C2SFormationSetReq request;
        request.Infos.push_back({.HeroIndexs = std::move(heroes), .Slot = 1});
        return Ask<S2CFormationSetAck>(request).Code == S2CFormationSetAck::ResultCode::Success;
    };
    // Zeros are empty seats and may repeat, while the same hero may not. The other lineups below
    // follow the same rule, though one of them marks an empty seat with -1.
    EXPECT_TRUE(keep({own, 0, 0}));
    EXPECT_FALSE(keep({own, own}));
    EXPECT_FALSE(keep({999999}));
    EXPECT_FALSE(keep(std::vector<int32_t>(100'000, 0))) << "too long to be told at the next login";
    using Shown = S2CFormationShowSetAck;
    EXPECT_EQ(Shown::ResultCode::Success,
              Ask<Shown>(C2SFormationShowSetReq{.HeroIndexs = {own, -1, -1}}).Code);
    using Defenders = S2CPvpPvpDefendFormationAck;
    EXPECT_EQ(Defenders::ResultCode::Success,
              Ask<Defenders>(C2SPvpDefendFormationReq{.HeroIndexs = {own, 0}}).Code);
    EXPECT_EQ(Defenders::ResultCode::NotExists,
              Ask<Defenders>(C2SPvpDefendFormationReq{.HeroIndexs = {own, own}}).Code);
}

// The game takes no message of more than a megabyte: what is kept must never grow beyond it.
TEST_F(Answers, WhatIsKeptCanBeToldAgain) {
    // The clock stands still, so no answers mix with the player's own lines. The message of
    // 900,000 letters pushes out itself and all before it; those numbered 21 to 39 remain, which
    // are 19, or some 17,000 bytes of text.
    for (int i = 0; i < 40; ++i)
        Ask<S2CChatAck>(
            C2SChatReq{.PlayerId = "neighbour-3", .Message = std::string(i == 20 ? 900'000 : 900, 'a')});
    const auto chats = Ask<S2CChatListAck>(C2SChatListReq());
    EXPECT_LT(Codec::Encode(chats).size(), 40'000u);
    EXPECT_EQ(19u, chats.Items.back().Messages.size()) << "those since the endless one";

    // The first hero of the draws who may be wished for. Naming him twice must fail, which also
    // keeps a long list of the same name from being stored.
    const auto draw =
        std::ranges::find(SharedTables().m_draws, true, [](const auto& row) { return bool(row.WishList); });
    const auto wish = [&](size_t times) {
        return Ask<S2CHeroLotteryWishSetAck>(
                   C2SHeroLotteryWishSetReq{.HeroIds = std::vector<int32_t>(times, draw->HeroId)})
            .Code;
    };
    EXPECT_EQ(S2CHeroLotteryWishSetAck::ResultCode::Success, wish(1));
    EXPECT_EQ(S2CHeroLotteryWishSetAck::ResultCode::Error, wish(2));
}

TEST_F(Answers, BorrowedHeroesFightAndGoBack) {
    const auto offered = Ask<S2CGetBorrowHeroListAck>(C2SGetBorrowHeroListReq()).Heros;
    ASSERT_FALSE(offered.empty());
    const int32_t hero = offered.front().HeroSummary->HeroId;
    Ask<S2CBorrowHeroAck>(
        C2SBorrowHeroReq{.PlayerId = offered.front().MasterId, .HeroId = hero, .IsLend = true});
    // The request that follows ticks the game first, and with that the friend's consent takes
    // effect before the battle begins.
    m_now += 5000;  // the friend agrees
    C2SDuplicateBattleBeginReq begin{.DuplicateId = NEXT_STAGE,
                                     .HeroIndexs = {m_player.m_heroes.front().m_index}};
    begin.BorrowHeroIndex = -10;
    const auto battle = Ask<S2CDuplicateBattleBeginAck>(begin);
    ASSERT_EQ(2u, battle.HeroInfos.size());
    EXPECT_TRUE(battle.HeroInfos.back().IsHire);
    EXPECT_EQ("S2CBorrowHerosNtf", m_pushed.back());
    const S2CBorrowHerosNtf told = BorrowedHeroes(m_game);
    EXPECT_EQ(1, told.Info->MainUsedCount);
    // Ended without a win, and still he counts as used. As the battle is over, the same Begin is
    // no longer a repetition but a second use, and that is refused.
    Ask<S2CDuplicateBattleEndAck>(
        C2SDuplicateBattleEndReq{.DuplicateId = NEXT_STAGE, .BattleToken = battle.BattleToken});
    EXPECT_EQ(S2CDuplicateBattleBeginAck::ResultCode::HasChallenged,
              Ask<S2CDuplicateBattleBeginAck>(begin).Code)
        << "once a week";
    // The number after the first borrowed hero's. Nobody else has been borrowed, so there is no
    // such hero to bring.
    begin.BorrowHeroIndex = -11;
    EXPECT_EQ(S2CDuplicateBattleBeginAck::ResultCode::HerosOut, Ask<S2CDuplicateBattleBeginAck>(begin).Code);

    Ask<S2CGiveBackBorrowHeroAck>(C2SGiveBackBorrowHeroReq{.HeroId = hero});
    EXPECT_NE(told.Info->BeginTime, BorrowedHeroes(m_game).Info->BeginTime) << "the client forgets its list";
}

TEST_F(Answers, FriendsThinkBeforeTheyLend) {
    using Code = S2CBorrowHeroAck::ResultCode;
    const auto offered = [this] { return Ask<S2CGetBorrowHeroListAck>(C2SGetBorrowHeroListReq()); };
    const auto ask = [this](const BorrowHeroItemProto& hero, bool isWanted = true) {
        return Ask<S2CBorrowHeroAck>(C2SBorrowHeroReq{.PlayerId = hero.MasterId,
                                                      .HeroId = hero.HeroSummary->HeroId,
                                                      .IsLend = isWanted})
            .Code;
    };
    // With all the neighbours as friends there are more offers, and surely some of the same kind
    // of hero, which the second half needs.
    for (const Neighbour& neighbour : Neighbours(m_game))
        AddFriend(m_game, neighbour.m_id);
    const std::vector<BorrowHeroItemProto> heroes = offered().Heros;
    const auto kindOf = [](const BorrowHeroItemProto& offer) { return offer.HeroSummary->HeroId; };
    ASSERT_EQ(Code::Success, ask(heroes[0]));
    EXPECT_EQ("", offered().Heros[0].BorrowName) << "he is at home yet";
    // The wish can be taken back as long as the friend has not answered. The clock has not moved
    // since it was made.
    EXPECT_EQ(Code::Success, ask(heroes[0], false));
    EXPECT_EQ(Code::NotFind, ask(heroes[0], false)) << "taken back already";

    // Two friends have him: whoever is asked first lends him, and nobody offers a second one.
    const auto first = std::ranges::find_if(
        heroes, [&](const auto& offer) { return std::ranges::count(heroes, kindOf(offer), kindOf) > 1; });
    ASSERT_NE(heroes.end(), first);
    const auto second = std::ranges::find(first + 1, heroes.end(), kindOf(*first), kindOf);
    ASSERT_EQ(Code::Success, ask(*first));
    ASSERT_EQ(Code::Success, ask(*second));
    m_now += 5000;
    const auto after = offered();
    ASSERT_EQ(1u, m_player.m_borrowed.size());
    EXPECT_EQ(first->MasterId, m_player.m_borrowed[0].MasterId);
    // A borrowed hero fights at the player's own link level and not at the one he has at home.
    EXPECT_EQ(after.MindLinkLevel, m_player.m_borrowed[0].HeroSummary->Level);
    ASSERT_EQ(1, std::ranges::count(after.Heros, kindOf(*first), kindOf));
    EXPECT_EQ(m_player.m_name, std::ranges::find(after.Heros, kindOf(*first), kindOf)->BorrowName);
}

TEST_F(Answers, OwnHeroesGoToWhomThePlayerChooses) {
    auto& requests = m_player.m_lendRequests;
    ASSERT_LE(2u, requests.size());
    const int32_t first = requests[0].HeroSummary->HeroId, second = requests[1].HeroSummary->HeroId;
    const std::string one = m_player.m_friends.Friends[0].FriendSummaryInfo->PlayerId;
    const std::string other = m_player.m_friends.Friends[1].FriendSummaryInfo->PlayerId;
    // Both heroes are asked for by the same two friends, so that it shows which entries an answer
    // removes: one friend's, or the whole request.
    requests[0].NoticePlayers = requests[1].NoticePlayers = {{.PlayerId = one}, {.PlayerId = other}};
    const auto answer = [&](const std::string& who, int32_t hero, bool isAgreed) {
        C2SBorrowHeroApplyReq request;
        request.Items = {{.PlayerId = who, .HeroId = hero, .IsAgree = isAgreed}};
        Ask<S2CBorrowHeroApplyAck>(request);
    };
    answer(one, first, false);
    ASSERT_EQ(1u, requests[0].NoticePlayers.size());
    EXPECT_EQ(other, requests[0].NoticePlayers[0].PlayerId);
    answer(other, first, true);
    // Agreeing removes the request for that hero altogether, so the second one moves up to the
    // front. From here on requests[0] means him.
    EXPECT_EQ(second, requests[0].HeroSummary->HeroId) << "nobody else gets the first one";
    Ask<S2CFrinedRemoveAck>(C2SFrinedRemoveReq{.FriendId = one});
    EXPECT_EQ(1u, requests[0].NoticePlayers.size()) << "who is no friend any more doesn't ask";
    EXPECT_EQ("S2CBorrowHeroNoticeNtf", m_pushed.back());
    Changes changes;
    m_game.RemoveHero(requests[0].HeroSummary->HeroIndex, changes);
    EXPECT_TRUE(requests.empty()) << "nor does anybody for a hero who has left";
    m_player.m_level = 3;
    m_now += 7 * DAY_MS;
    m_game.Tick();
    EXPECT_TRUE(requests.empty()) << "nor before the player can answer";
}

TEST_F(Answers, WhatFriendsLentGoesHomeWithTheFriendship) {
    const BorrowHeroItemProto offer = Ask<S2CGetBorrowHeroListAck>(C2SGetBorrowHeroListReq()).Heros.front();
    const std::string& one = offer.MasterId;
    Ask<S2CBorrowHeroAck>(
        C2SBorrowHeroReq{.PlayerId = one, .HeroId = offer.HeroSummary->HeroId, .IsLend = true});
    m_now += 5000;  // the friend agrees
    m_game.Tick();
    ASSERT_EQ(1u, m_player.m_borrowed.size());
    // Two own heroes are away, one with the friend who is about to go and one with somebody else.
    // Just the first may come back.
    m_player.m_lent = {{.User = one}, {.User = "neighbour-7"}};
    const int64_t told = BorrowedHeroes(m_game).Info->BeginTime;
    Ask<S2CFrinedRemoveAck>(C2SFrinedRemoveReq{.FriendId = one});
    EXPECT_TRUE(m_player.m_borrowed.empty());
    EXPECT_EQ(1u, m_player.m_lent.size());
    EXPECT_NE(told, BorrowedHeroes(m_game).Info->BeginTime) << "the client forgets its list";
}

TEST_F(Answers, PointsGoToAndFroOnceADay) {
    auto& friends = m_player.m_friends.Friends;
    const auto exchange = [this] {
        return Ask<S2CRecevieFriendShipPointAck>(C2SRecevieFriendShipPointReq{.IsQuick = true});
    };
    // Exchanging points also brings the friends' levels up to date, so this old one must have
    // risen in the reply.
    friends[0].FriendSummaryInfo->Level = 1;  // as he was when they met
    const auto first = exchange();
    EXPECT_EQ(friends.size(), first.FriendChanges.size());
    EXPECT_LT(1, first.FriendChanges[0].FriendSummaryInfo->Level);
    EXPECT_EQ(int32_t(friends.size()), first.PresentationUsedCount);
    EXPECT_EQ(S2CRecevieFriendShipPointAck::ResultCode::Error, exchange().Code);
    m_now += 24 * HOUR_MS;
    m_pushed.clear();
    m_game.Tick();
    EXPECT_EQ(1, std::ranges::count(m_pushed, "S2CFriendsInfoNtf"));
    // This friend has been given points today and has none waiting, so there is nothing to
    // exchange with him and he is left out of the changes.
    friends[0].LastSendTime = m_now;
    friends[0].FriendShip = 0;
    EXPECT_EQ(friends.size() - 1, exchange().FriendChanges.size());
}

// The first answer may have been lost.
TEST_F(Answers, DeedsAmongFriendsCanBeAskedForTwice) {
    // A copy, so that both rounds name the same people. In the second the friend has already been
    // removed and the one who asked already taken in, and still the answer has to be a success.
    const FriendInfoProto before = m_player.m_friends;
    const int32_t hero = m_player.m_heroes[0].m_index;
    const auto code = [](const auto& reply) { return int(reply.Code); };
    for (int time = 1; time <= 2; ++time) {
        SCOPED_TRACE(time);
        EXPECT_EQ(1, code(Ask<S2CGiveFriendShipPointAck>(
                         C2SGiveFriendShipPointReq{.FriendId = IdOf(before.Friends[0])})));
        EXPECT_EQ(1, code(Ask<S2CFrinedRemoveAck>(C2SFrinedRemoveReq{.FriendId = IdOf(before.Friends[1])})));
        EXPECT_EQ(1, code(Ask<S2CFrinedReplyAddAck>(
                         C2SFrinedReplyAddReq{.AsckerId = IdOf(before.AddNotices[0]), .IsAgree = true})));
        EXPECT_EQ(1, code(Ask<S2CFriendAllAgreeAck>(C2SFriendAllAgreeReq())));
        EXPECT_EQ(1, code(Ask<S2CSetMyAidInfoAck>(C2SSetMyAidInfoReq{.HeroIndex = hero})));
    }
    // One friend left and the total is one higher, so two have joined: the one answered by name
    // and one more by agreeing to all. The second round added nobody.
    EXPECT_EQ(before.Friends.size() + 1, m_player.m_friends.Friends.size());
    EXPECT_EQ(1u, m_player.m_aidHeroes.size());
}

TEST_F(Answers, AGiftCodeWorksOnce) {
    using Code = S2CApplyCouponAck::ResultCode;
    const auto apply = [this](const char* code) {
        return Ask<S2CApplyCouponAck>(C2SApplyCouponReq{.Coupon = code}).Code;
    };
    const size_t mails = m_player.m_mails.size();
    EXPECT_EQ(Code::CouponNotExists, apply("lamp"));
    // Capitals and a space at the end make no other code, so the third attempt is taken for the
    // same one and refused.
    EXPECT_EQ(Code::Success, apply("Lantern "));
    EXPECT_EQ(Code::CouponCanNotApply, apply("LANTERN"));
    EXPECT_EQ(mails + 1, m_player.m_mails.size());

    // So does the first link to another account.
    Ask<S2CBindFacebookAck>(C2SBindFacebookReq());
    Ask<S2CBindFacebookAck>(C2SBindFacebookReq());
    EXPECT_EQ(mails + 2, m_player.m_mails.size());
}

TEST_F(Answers, IdleRewardsGrowForSomeHours) {
    // Sets the clock to so many hours after the last collection and returns the gold waiting then.
    // Looking does not collect, so the calls do not disturb each other and may come in any order.
    const auto waiting = [this](int64_t hours) {
        m_now = m_player.m_idleSince + hours * HOUR_MS;
        const auto items = Ask<S2CPlayerHangUpDropAck>(C2SPlayerHangUpDropReq()).Items;
        return std::ranges::find(items, GOLD, &std::decay_t<decltype(items[0])>::Id)->Count;
    };
    const int32_t limit = m_game.Vip().HangupLimitTime;
    EXPECT_GT(waiting(1), 0);
    // The rewards grow evenly up to the rank's limit and then stand still: a thousand hours bring
    // no more than the limit does.
    EXPECT_EQ(waiting(1) * limit, waiting(limit));
    EXPECT_EQ(waiting(limit), waiting(1000));
    Ask<S2CPlayerHangUpDropPickAck>(C2SPlayerHangUpDropPickReq());
    EXPECT_TRUE(Ask<S2CPlayerHangUpDropAck>(C2SPlayerHangUpDropReq()).Items.empty());
}

TEST_F(Answers, WhoeverCollectsOftenLosesNothing) {
    const int64_t start = m_now;
    // Spreads eight hours over so many collections and adds up what came. Both runs start from the
    // same time, and 32 divides the span evenly into quarters of an hour.
    const auto collect = [&](int times) {
        m_now = m_player.m_idleSince = start;
        std::map<int32_t, int64_t> collected;
        for (int i = 0; i < times; ++i) {
            m_now += 8 * HOUR_MS / times;
            for (const auto& item : Ask<S2CPlayerHangUpDropAck>(C2SPlayerHangUpDropReq()).Items)
                collected[item.Type == ItemType::Equip ? 0 : item.Id] += item.Count;
            Ask<S2CPlayerHangUpDropPickAck>(C2SPlayerHangUpDropPickReq());
        }
        return collected;
    };
    const auto once = collect(1);
    EXPECT_GT(once.at(0), 0);  // gear
    // A quarter of an hour may earn less than one whole thing. Such fractions have to be carried
    // over to the next collection, or they would be lost 32 times.
    EXPECT_EQ(once, collect(32));
}

TEST_F(Answers, AClockThatWasAheadStopsNothing) {
    m_player.m_items[ENERGY] = 0;
    // Both times lie five hours ahead, as if noted by a wrong clock. The tick has to bring them
    // back to now, or nothing would grow until then. An hour later there are 12 energy, one for
    // every five minutes.
    m_player.m_energyTime = m_player.m_idleSince = m_now + 5 * HOUR_MS;
    m_game.Tick();
    m_now += HOUR_MS;
    EXPECT_FALSE(Ask<S2CPlayerHangUpDropAck>(C2SPlayerHangUpDropReq()).Items.empty());
    EXPECT_EQ(12, m_game.Count(ENERGY));

    m_now += 400 * DAY_MS;
    // The maze is opened 400 days ahead. Once the clock is right again, it may last no longer than
    // a maze opened now, so it is over after one full cycle.
    Ask<S2CMazeOpenReqAck>(C2SMazeOpenReq());
    m_now -= 400 * DAY_MS;
    m_game.Tick();
    m_now += SharedTables().m_global.MazeCycleTime * HOUR_MS;
    EXPECT_FALSE(Ask<S2CMazeInfoAck>(C2SMazeInfoReq()).IsOpen);

    const C2SExchangeStoreListReq store{.Type = C2SExchangeStoreListReq::ShopType::Normal};
    // The first card outlasts the 400 days and the second does not. Ahead of time the second shows
    // 0, and back in the present its five days again: the wrong clock must not use them up.
    m_player.m_monthCards = {{.ShopId = 2101, .RemainDays = 500}, {.ShopId = 2102, .RemainDays = 5}};
    m_now += 400 * DAY_MS;
    Ask<S2CExchangeStoreListAck>(store);
    Ask<S2CBountyClubInfoAck>(C2SBountyClubInfoReq());
    ASSERT_EQ(S2CMonthCardPickAck::ResultCode::Success,
              Ask<S2CMonthCardPickAck>(C2SMonthCardPickReq{.ShopId = 2101}).Code);
    EXPECT_EQ(0, Ask<S2CShopListAck>(C2SShopListReq()).MonthCards.back().RemainDays);
    // From here to the leap back, times from the far future get into the state: a bounty, an
    // order, a request for friendship, points for a friend and a seat's cooldown. Each is looked
    // at again below.
    m_player.m_bounties.front().StartTime = m_now;
    Ask<S2CShopBuyAck>(C2SShopBuyReq{.Id = 1402});
    Ask<S2CFriendAddReqAck>(C2SFriendAddReq{.FriendId = "neighbour-9"});
    const auto& friends = m_player.m_friends.Friends;
    Ask<S2CGiveFriendShipPointAck>(C2SGiveFriendShipPointReq{.FriendId = IdOf(friends.front())});
    m_player.m_links = {{.Slot = 1, .CooldownTime = m_now + HOUR_MS}};
    m_now -= 400 * DAY_MS;
    EXPECT_EQ(m_game.NextRefresh(), Ask<S2CExchangeStoreListAck>(store).NextRefreshTime);
    EXPECT_LE(Ask<S2CBountyClubInfoAck>(C2SBountyClubInfoReq()).ResetTime, m_now + 30 * DAY_MS);
    EXPECT_EQ(S2CMonthCardPickAck::ResultCode::Success,
              Ask<S2CMonthCardPickAck>(C2SMonthCardPickReq{.ShopId = 2101}).Code);
    EXPECT_EQ(5, Ask<S2CShopListAck>(C2SShopListReq()).MonthCards.back().RemainDays) << "as before";
    EXPECT_LE(m_player.m_bounties.front().StartTime, m_now);
    EXPECT_LE(Ask<S2CPlayerMindlinkInfoAck>(C2SPlayerMindlinkInfoReq()).Infos.at(0).CooldownTime,
              m_now + DAY_MS);
    // What was on its way when the clock was corrected has to arrive within the usual seconds, and
    // not after 400 days.
    m_now += 5000;
    m_game.Tick();
    EXPECT_TRUE(m_player.m_orders.empty());
    EXPECT_TRUE(friends.front().FriendPicked);
    EXPECT_TRUE(IsFriend(m_game, "neighbour-9"));

    // Nor one that is set back within a day.
    Ask<S2CShopBuyAck>(C2SShopBuyReq{.Id = 1402});
    m_player.m_bounties.front().StartTime = m_now;
    Ask<S2CChatAck>(C2SChatReq{.PlayerId = "neighbour-9", .Message = "Hello"});
    // An hour back is less than a day, so nothing that looks for a change of day would notice it.
    // Times that now lie ahead still have to be pulled back to the present.
    m_now -= HOUR_MS;
    m_game.Tick();
    EXPECT_EQ(m_now, m_player.m_bounties.front().StartTime);
    m_now += 5000;
    m_game.Tick();
    EXPECT_TRUE(m_player.m_orders.empty());
    const auto& messages = m_player.m_chats.back().Messages;
    EXPECT_FALSE(messages.back().IsMe) << "an answer";
    EXPECT_TRUE(
        std::ranges::is_sorted(messages, std::less(), &ChatMessageItemProto::MessageItemProto::SendTime))
        << "the game sorts them by time";

    // Nor does it take one purchase for another's echo.
    m_game.m_enteredAt = m_now + HOUR_MS;
    const int64_t gems = m_game.Count(GEMS);
    for (int i = 0; i < 2; ++i) {
        Ask<S2CShopBuyAck>(C2SShopBuyReq{.Id = 1402});
        m_now += 5000;
        m_game.Tick();
    }
    EXPECT_EQ(gems + 2 * 300, m_game.Count(GEMS));
}

// For a moment the clock was some years behind.
TEST_F(Answers, AnEventWithoutAnEndOutlivesAWrongClock) {
    m_player.m_spent = 5;
    // Some eleven years back, to a time in which the event had not begun. Seeing it closed there
    // must not mark it as over for good.
    m_now -= 4000 * DAY_MS;
    m_game.Tick();
    m_now += 4000 * DAY_MS;
    const C2SActivityRewardPickReq gift{.Type = OperateTypeEnum::FirstChargePackage, .Id = 100201};
    EXPECT_EQ(S2CActivityRewardPickAck::ResultCode::Success, Ask<S2CActivityRewardPickAck>(gift).Code);
}

// Last light's steps bring more of them than they did.
TEST_F(Answers, WhoeverMissedAnArtifactGetsItWithTheNewTables) {
    // Gives the player a record with these rewards collected but no artifacts, adopts the state
    // twice and counts the artifacts. The second time must add nothing, as a state is adopted
    // again and again.
    const auto kinds = [this](const std::vector<int32_t>& collected) {
        m_player.m_artifacts.clear();
        m_player.m_survival = {{.DulicateId = 550101, .RewardPickedIds = collected}};
        for (int i = 0; i < 2; ++i)  // once
            m_game.Adopt(PlayerState(m_player));
        return m_player.m_artifacts.size();
    };
    EXPECT_EQ(0u, kinds({55010101, 55010102}));
    // Of these three rewards the third and the sixth step bring an artifact. The first brings
    // none, as the line before shows.
    EXPECT_EQ(2u, kinds({55010101, 55010103, 55010106}));
    // An artifact's id changes with its stars. It still has to be known as the same one, or the
    // player would get a second.
    m_player.m_artifacts.front().m_id += 2;  // has more stars by now
    m_game.Adopt(PlayerState(m_player));
    EXPECT_EQ(2u, m_player.m_artifacts.size());
}

TEST_F(Answers, EverythingIsKept) {
    Ask<S2CMazeOpenReqAck>(C2SMazeOpenReq());
    Ask<S2CExchangeStoreListAck>(C2SExchangeStoreListReq{.Type = C2SExchangeStoreListReq::ShopType::Normal});
    Ask<S2CShopBuyAck>(C2SShopBuyReq{.Id = 1402});
    // Zeros at the start and the end and bytes above 127: whatever treats the report as text would
    // cut or change it.
    const Codec::Bytes report = {0, 255, 128, 'x', 0};
    Ask<S2CSetResDuplicateReportAck>(C2SSetResDuplicateReportReq{.ChapterId = 5101, .Report = report});
    const Codec::Bytes kept = State();
    const std::optional<PlayerState> read = Codec::ReadStored<PlayerState>(kept);
    ASSERT_TRUE(read);
    // Writing what was read must give the same bytes. A member that is written but not read back
    // would show its default here.
    EXPECT_EQ(kept, Codec::WriteStored(*read));
    EXPECT_FALSE(read->m_maze.Duplicates.empty());
    EXPECT_EQ(1u, read->m_orders.size());
    // Puts the restored state in place of the live one, so that the report comes from what was
    // read and not from what was never lost.
    m_player = *read;
    EXPECT_EQ(report,
              *Ask<S2CGetResDuplicateReportAck>(C2SGetResDuplicateReportReq{.ChapterId = 5101}).Report);
}

// A plain struct has as many members as it can be made of.
struct Anything {
    template <class T>
    operator T() const;
};
template <class T, class... Members>
constexpr size_t CountMembers() {
    if constexpr (requires { T{Members{}..., Anything{}}; }) {
        return CountMembers<T, Members..., Anything>();
    } else {
        return sizeof...(Members);
    }
}
template <class T>
size_t CountKept() {
    // Stores an empty T and counts the members that its description names. The first layout in the
    // file is that of T itself.
    return Codec::StoredGraph::Read(Codec::WriteStored(T())).m_layouts.front().m_members.size();
}

// Whoever adds a member and forgets its line in DescribeStored would have it lost with the next start.
TEST(PlayerStates, LoseNoMemberInTheFile) {
    EXPECT_EQ(CountMembers<Hero>(), CountKept<Hero>());
    EXPECT_EQ(CountMembers<Gear>(), CountKept<Gear>());
    EXPECT_EQ(CountMembers<StageResult>(), CountKept<StageResult>());
    EXPECT_EQ(CountMembers<Period>(), CountKept<Period>());
    EXPECT_EQ(CountMembers<Order>(), CountKept<Order>());
    EXPECT_EQ(CountMembers<Club>(), CountKept<Club>());
    // The one member more is left out on purpose. Another one that is not to be stored would have
    // to raise this number.
    EXPECT_EQ(CountMembers<PlayerState>(), CountKept<PlayerState>() + 1) << "m_delivered is for a moment";
}

TEST_F(Answers, DamagedNumbersLeadOutOfNoTable) {
    using Type = C2SHeroLotteryReq::LotteryType;
    // Far below the first row of any table, as a damaged file might have it. Adopting the state
    // has to bring such numbers back into range before they are used to look something up.
    m_player.m_level = m_player.m_callStage = m_player.m_callProfession = -10'000'000;
    m_game.Adopt(PlayerState(m_player));
    Changes changes;
    m_game.GiveItem(PLAYER_EXP, 1, changes);
    // One point of experience is enough to set the level right, as it is worked out from the
    // experience that the player still has.
    EXPECT_GT(m_player.m_level, 1);
    for (const Type type : {Type::SummonBook, Type::ProfessionSummonBook})
        EXPECT_FALSE(Ask<S2CHeroLotteryAck>(C2SHeroLotteryReq{.Type = type}).DrawHeros.empty());
}

}  // namespace
}  // namespace VelmorGames::LocalServer
