/*
 * Runs a real server in the test's own process and talks to it over loopback sockets, checking
 * what the player is told and what remains on disk. The usual path begins at the login port, which
 * hands out a session text, and goes on to the game port, where that text opens the game. From
 * there a test either asks and takes the matching answer, or awaits messages that the server sends
 * by itself. Server options carry the clock, the log and the player's file, so a test can move
 * time, collect complaints or start a second server on what the first one kept.
 */
#include <gtest/gtest.h>
#include <sys/socket.h>

#include <filesystem>
#include <nlohmann/json.hpp>

#include "codec/SessionToken.h"
#include "protocol/battle.h"
#include "protocol/chat_mail.h"
#include "protocol/heroes.h"
#include "protocol/profile.h"
#include "protocol/shop.h"
#include "server/PlayerFile.h"
#include "server/Visitor.h"

namespace VelmorGames::LocalServer {
namespace {

using namespace Protocol;

// Counts this process's open descriptors, including the one the iterator itself holds on the
// directory. That one is in every count, so two counts can be compared, but a single one says
// little. Server and visitors share the process, so a connection counts at both ends.
ptrdiff_t CountDescriptors() {
    return std::distance(std::filesystem::directory_iterator("/proc/self/fd"), {});
}

TEST(Server, LeadsFromTheLoginToThePlayersState) {
    Server server(TestOptions());
    server.Start();
    Visitor visitor;

    // The text is kept as it came, because the game port wants it whole; parsing it serves only to
    // check where it sends the client.
    const std::string text = visitor.FetchSession(server);
    const auto session = SessionToken::GetSessionObject(text);
    ASSERT_TRUE(session);
    EXPECT_EQ("127.0.0.1", session->ServerAddress);
    EXPECT_EQ(server.GamePort(), session->ServerPort);
    EXPECT_FALSE(session->BackupAddresses.empty());

    EXPECT_EQ(0, visitor.EnterGame(server, text).Result);
    const auto state = visitor.Await<S2CEnterGameAllInfoNtf>();
    EXPECT_GE(state.PlayerAllInfo->HerosBagInfo->HerosInfo.size(), 30u);
    EXPECT_GT(state.PlayerAllInfo->PropertyBaseInfo->Gold, 0);

    visitor.Ask<S2CHeartbeatAck>(C2SHeartbeatReq());
    // Equal times are fine, since both answers may fall within the same tick; only going backwards
    // is wrong.
    EXPECT_GE(visitor.Ask<S2CTimeSynchronizationAck>(C2STimeSynchronizationReq()).UnixTimestamp,
              state.UnixTimestamp);
}

TEST(Server, NamesItselfToWhoeverAsksForTheServers) {
    ServerOptions options = TestOptions();
    // Listens on all interfaces. That address is no use to a client, so the answer has to name the
    // one the browser reached, 127.0.0.1.
    options.m_address = "0.0.0.0";
    Server server(options);
    server.Start();
    Network::NetSocket browser(AF_INET, SOCK_STREAM, 0);
    browser.Connect("127.0.0.1", server.LoginPort());
    ASSERT_EQ(1, browser.PollWrite(5000000));
    const std::string request = "GET /?version=1.2.3.4 HTTP/1.1\r\nHost: here\r\n\r\n";
    browser.Send(reinterpret_cast<const uint8_t*>(request.data()), 0, int(request.size()));
    std::string reply;
    uint8_t buffer[4096];
    // The reply may come in several pieces. The count starts at 1 only to let the first round in;
    // a receive of 0 or less, or a poll that finds nothing in time, ends the loop.
    for (int count = 1; count > 0 && browser.PollRead(5000000) == 1;) {
        count = browser.Receive(buffer, 0, sizeof buffer);
        // A failed receive may give a negative count, which would turn the range backwards; it is
        // taken as 0 and appends nothing.
        reply.append(buffer, buffer + std::max(count, 0));
    }
    // The headers end at the first empty line; adding 4 steps over its two line breaks to the JSON
    // body.
    const auto document = nlohmann::json::parse(reply.substr(reply.find("\r\n\r\n") + 4))["data"];
    EXPECT_EQ("1.2.3.4", document["lastVersion"]);
    EXPECT_EQ("127.0.0.1", document["servers"][0]["ip"]);
    EXPECT_EQ(server.LoginPort(), document["servers"][0]["port"]);
}

TEST(Server, LetsNobodyInWithoutASession) {
    Server server(TestOptions());
    server.Start();
    Visitor visitor;
    visitor.Connect(server.LoginPort());
    EXPECT_EQ(-1, visitor.Ask<LoginByAuthTokenAck>(LoginByAuthTokenReq{.AuthToken = "guest"}).Result);
    // This session was made up here, not handed out by the login port. The game port refuses with
    // -2, the login port above with -1.
    EXPECT_EQ(-2, visitor.EnterGame(server, "127.0.0.1|1||secret|2026-1-1-0-0").Result);
    // After a refusal, going on with requests must lead to the end of the connection, not to an
    // answer.
    visitor.Send(C2SHeartbeatReq());
    EXPECT_TRUE(visitor.RunUntil([&] { return !visitor.IsConnected(); }));
}

// Whoever else uses this machine reaches the server, too, and can guess an account's number.
TEST(Server, StrangersNeitherPlayAnothersPlayerNorBeginThemWithoutEnd) {
    Server server(TestOptions());
    server.Start();
    // Gets a session for an account on a given device. For "guest" and "mine" the token is
    // 1|guest|device|10001||{"device_id_sdk":"mine"}, so the two logins below differ in nothing
    // but the device.
    const auto logIn = [&](Visitor& visitor, const std::string& account, const std::string& device) {
        visitor.Connect(server.LoginPort());
        const std::string details = R"({"device_id_sdk":")" + device + R"("})";
        return visitor
            .Ask<LoginByAuthTokenAck>(
                LoginByAuthTokenReq{.AuthToken = "1|" + account + "|device|10001||" + details})
            .SessionToken;
    };
    Visitor player, stranger;
    EXPECT_EQ(0, player.EnterGame(server, logIn(player, "guest", "mine")).Result);
    // The account was first entered from the device "mine", so the same account from another
    // device gets no further than -2.
    EXPECT_EQ(-2, stranger.EnterGame(server, logIn(stranger, "guest", "another")).Result);
    player.Ask<S2CHeartbeatAck>(C2SHeartbeatReq());

    // Accounts 1 to 99 and "guest" make 100 players, and the next new one has to be turned away.
    for (int i = 1; i < 100; ++i)
        stranger.EnterGame(server, logIn(stranger, std::to_string(i), "another"));
    const std::string oneMore = logIn(stranger, "100", "another");
    // Sends the login by hand, because here the end of the connection is expected in place of a
    // result.
    stranger.Connect(server.GamePort());
    stranger.Send(LoginBySessionTokenReq{.SessionToken = oneMore});
    EXPECT_TRUE(stranger.RunUntil([&] { return !stranger.IsConnected(); }));
    // The limit concerns new players only: one who is already known still gets in.
    EXPECT_EQ(0, player.EnterGame(server, logIn(player, "guest", "mine")).Result);
}

TEST(Server, TakesFramesHoweverTheyAreCut) {
    Server server(TestOptions());
    server.Start();
    Visitor visitor;
    const std::string session = visitor.FetchSession(server);
    visitor.Connect(server.GamePort());
    // Login, heartbeat and time request are joined into one stream. The login has to stand first,
    // as the other two are answered only to someone who is in the game.
    Codec::Bytes stream = Frame(LoginBySessionTokenReq{.SessionToken = session});
    for (const Codec::Bytes& frame : {Frame(C2SHeartbeatReq()), Frame(C2STimeSynchronizationReq())})
        stream.insert(stream.end(), frame.begin(), frame.end());
    // The first 50 bytes go one at a time, so a frame can arrive in pieces; the rest goes at once,
    // so a single read can hold several frames.
    const ptrdiff_t cut = 50;
    for (ptrdiff_t i = 0; i < cut; ++i)
        visitor.SendRaw({stream[size_t(i)]});
    visitor.SendRaw({stream.begin() + cut, stream.end()});
    visitor.Await<LoginBySessionTokenAck>();
    visitor.Await<S2CHeartbeatAck>();
    visitor.Await<S2CTimeSynchronizationAck>();
}

TEST(Server, EndsConnectionsThatMakeNoSense) {
    Server server(TestOptions());
    server.Start();
    Visitor patient;
    // Stays logged in throughout, to show that nonsense from others ends their connections and not
    // this one.
    patient.Login(server);
    // The second copy is taken before either is changed, so each of them differs from a good
    // heartbeat in one byte only.
    Codec::Bytes otherKey = Frame(C2SHeartbeatReq()), unknown = otherKey;
    otherKey.back() ^= 1;
    unknown[5] = 0xFF;
    // The round brackets matter: they make eight equal bytes, where braces would make a list of
    // two.
    for (const Codec::Bytes& bytes : {otherKey, unknown, Codec::Bytes(8, 0), Codec::Bytes(8, 0xFF)}) {
        Visitor visitor;
        visitor.Connect(server.GamePort());
        visitor.SendRaw(bytes);
        EXPECT_TRUE(visitor.RunUntil([&] { return !visitor.IsConnected(); }));
    }
    patient.Ask<S2CHeartbeatAck>(C2SHeartbeatReq());
}

TEST(Server, ManyVisitsAndQuestionsLoseNothing) {
    Server server(TestOptions());
    server.Start();
    Visitor visitor;
    visitor.Login(server);
    // Counted after the login, so both ends of the visitor's own connection belong to the number
    // that has to come back.
    const auto before = CountDescriptors();
    for (int i = 0; i < 10'000; ++i) {
        Network::NetSocket passer(AF_INET, SOCK_STREAM, 0);
        // Odd rounds knock at the game port, even ones at the login port, and none of them says a
        // word.
        passer.Connect("127.0.0.1", i % 2 ? server.GamePort() : server.LoginPort());
        ASSERT_EQ(1, passer.PollWrite(5'000'000));
    }
    // The server may notice the last departures a little later, so the count is awaited and not
    // compared at once.
    EXPECT_TRUE(visitor.RunUntil([&] { return CountDescriptors() == before; }));

    constexpr int COUNT = 200'000, IN_FLIGHT = 60;
    // Keeps at most 60 questions unanswered. After the first 60 the inner loop stops; if 10
    // answers come in, it sends 10 more.
    for (int sent = 0, answered = 0; answered < COUNT;) {
        for (; sent < COUNT && sent - answered < IN_FLIGHT; ++sent)
            visitor.Send(C2SHeartbeatReq());
        ASSERT_TRUE(visitor.RunUntil([&] { return !visitor.m_messages.empty(); }));
        // Other messages may arrive in between, so only heartbeat answers are counted.
        answered += int(std::ranges::count(visitor.m_messages, &S2CHeartbeatAck::RECORD_TYPE,
                                           &Network::NetMessage::m_type));
        // Without this the same answers would be counted again in the next round.
        visitor.m_messages.clear();
    }
    EXPECT_EQ(COUNT, server.CountRequests(C2SHeartbeatReq::MESSAGE_ID));
}

// Sends its login again and again and never reads what it is told.
TEST(Server, DoesntWaitForEverForThoseWhoNeverListen) {
    Server server(TestOptions());
    server.Start();
    Visitor visitor;
    const Codec::Bytes login = Frame(LoginBySessionTokenReq{.SessionToken = visitor.FetchSession(server)});
    // A bare socket, since nothing may read from this connection.
    Network::NetSocket deaf(AF_INET, SOCK_STREAM, 0);
    deaf.Connect("127.0.0.1", server.GamePort());
    ASSERT_EQ(1, deaf.PollWrite(5'000'000));
    const auto send = [&] { return deaf.Send(login.data(), 0, int(login.size())) > 0; };
    for (int i = 0; i < 5000 && send(); ++i) {
    }
    // The visitor only lends its waiting here: each check sends one more login, until one is no
    // longer taken.
    EXPECT_TRUE(visitor.RunUntil([&] { return !send(); }));
}

TEST(Server, OutlivesWhatGoesWrongInItsOwnTime) {
    Server server(TestOptions());
    server.Start();
    Visitor visitor;
    visitor.Login(server);
    // The error is thrown from a timer, not within the call that sets it, so no request is there
    // to answer for it. The heartbeat after it shows that the server goes on.
    server.Do([](Game& game) { game.After(0, [] { throw std::runtime_error("nobody is at home"); }); });
    visitor.Ask<S2CHeartbeatAck>(C2SHeartbeatReq());
}

TEST(Server, ASecondLoginEndsTheFirst) {
    Server server(TestOptions());
    server.Start();
    Visitor first, second;
    first.Login(server);
    second.Login(server);
    // The first visitor has to learn the reason before the connection ends.
    EXPECT_EQ(S2CKickNtf::TypeEnum::LoginConflict, first.Await<S2CKickNtf>().Type);
    EXPECT_TRUE(first.RunUntil([&] { return !first.IsConnected(); }));
    second.Ask<S2CHeartbeatAck>(C2SHeartbeatReq());
}

// The client counts down by itself what it fetches, so the new number has to come behind the answer.
TEST(Server, NewsFollowWhatThePlayerDoes) {
    Server server(TestOptions());
    server.Start();
    Visitor visitor;
    visitor.Login(server);
    // Waits for a notice and gives its number of mails, or -1 if it doesn't speak of mail, which
    // keeps that case apart from 0.
    const auto mails = [&visitor] {
        const auto notice = visitor.Await<S2CNewNoticeNtf>().Notice;
        const auto mail = std::ranges::find(notice, NewNoticeProto::TypeEnum::Mail, &NewNoticeProto::Type);
        return mail == notice.end() ? -1 : mail->Count;
    };
    EXPECT_EQ(1, mails());
    visitor.Ask<S2CMailPickAck>(C2SMailPickReq{.IsPickAll = true});
    EXPECT_EQ(0, mails());
    visitor.Ask<S2CMailPickAck>(C2SMailPickReq{.IsPickAll = true});
    EXPECT_EQ(0, mails()) << "told anew, though nothing has changed";
}

TEST(Server, WhatHappensBetweenTwoVisitsIsKept) {
    // Atomic, as the server may read its clock from another thread. It stands before the server,
    // whose options hold a reference to it.
    std::atomic<int64_t> now = 1790000000000;
    ServerOptions options = TestOptions();
    options.m_clock = [&now] { return now.load(); };
    Server server(options);
    server.Start();
    Visitor second;
    // Nobody is connected yet, so coming back to this number means that the first visit is over at
    // the server's end, too.
    const auto before = CountDescriptors();
    {
        Visitor first;
        first.Login(server);
        first.Ask<S2CChatAck>(C2SChatReq{.PlayerId = "neighbour-1", .Message = "Hello!"});
        first.Ask<S2CShopBuyAck>(C2SShopBuyReq{.Id = 1401});
    }
    ASSERT_TRUE(second.RunUntil([&] { return CountDescriptors() == before; }));
    // Time moves only after the first visitor has gone; what falls due now finds nobody connected.
    now += 10'000;
    second.Login(server);
    EXPECT_FALSE(second.Await<S2CChargeSuccessNtf>().Changes.empty())
        << "the shop waits to hear of its goods";
    const auto chats = second.Ask<S2CChatListAck>(C2SChatListReq{.PlayerId = "neighbour-1"}).Items;
    ASSERT_EQ(1u, chats.size());
    // The player's own "Hello!" and the neighbour's answer to it, which came between the visits.
    EXPECT_EQ(2u, chats[0].Messages.size());
}

TEST(Server, AFriendSpeaksTheLanguageOfTheGame) {
    std::atomic<int64_t> now = 1790000000000;
    ServerOptions options = TestOptions();
    options.m_clock = [&now] { return now.load(); };
    Server server(options);
    server.Start();
    Visitor visitor;
    visitor.Connect(server.LoginPort());
    const LoginByAuthTokenReq login{.AuthToken = R"(1|guest|device|10001||{"language":"Chinese"})"};
    visitor.EnterGame(server, visitor.Ask<LoginByAuthTokenAck>(login).SessionToken);
    visitor.Ask<S2CChatAck>(C2SChatReq{.PlayerId = "neighbour-1", .Message = "ok"});
    now += 10'000;
    const auto answer = visitor.Await<S2CChatNtf>().Messages.at(0).Messages.at(0).Content;
    // In UTF-8 a byte above 127 belongs to a character outside ASCII; a Chinese one may begin with
    // 0xE4, 228, while "O" is 79. The cast is needed because char may be signed.
    EXPECT_GT(uint8_t(answer[0]), 127) << answer;
}

TEST(Server, ANewPlayerIsAskedForANameFirst) {
    ServerOptions options = TestOptions();
    options.m_start = ServerOptions::Start::FirstEvening;
    Server server(options);
    server.Start();
    Visitor visitor;
    // Doesn't use Login, which returns the player's whole state: here that state comes only once a
    // name is chosen.
    visitor.EnterGame(server, visitor.FetchSession(server));
    visitor.Await<S2CRegNewUserNtf>();
    using Result = S2CRegNewUserAck::ResultTypeCode;
    const auto choose = [&](const std::string& name) {
        return visitor.Ask<S2CRegNewUserAck>(C2SRegNewUserReq{.NewUserName = name}).Result;
    };
    EXPECT_EQ(Result::Error, choose(""));
    EXPECT_EQ(Result::NameIsTooLong, choose(std::string(100, 'a')));
    EXPECT_EQ(Result::NameAlreadyUsed, choose("Yuki")) << "a neighbour's";
    EXPECT_EQ(Result::Success, choose("Ärla"));
    EXPECT_EQ("Ärla", visitor.Await<S2CEnterGameAllInfoNtf>().PlayerAllInfo->Name);
}

TEST(Server, KeepsThePlayerInOneFile) {
    const std::filesystem::path folder = std::filesystem::path(testing::TempDir()) / "velmor-server-test";
    // A file left by an earlier run would be taken for this player's.
    std::filesystem::remove_all(folder);
    ServerOptions options = TestOptions();
    options.m_playerFile = folder / "player";
    std::vector<std::string> lines;
    options.m_log = [&](const std::string& line) { lines.push_back(line); };

    // One whole life of a server on the same file. It returns level and gold as they were before
    // the level-up, so if the first call gives level 1, the second has to give 2, and less gold.
    const auto login = [&] {
        Server server(options);
        server.Start();
        Visitor visitor;
        const PlayerAllInfoProto all = visitor.Login(server);
        const auto& hero = *all.HerosBagInfo->HerosInfo.front().PropertyBaseInfo;
        EXPECT_EQ(S2CHeroLevelUpAck::ResultCode::Sucess,
                  visitor.Ask<S2CHeroLevelUpAck>(C2SHeroLevelUpReq{.HeroIndex = hero.Index}).Code);
        return std::pair(hero.Level, all.PropertyBaseInfo->Gold);
    };
    const auto [level, gold] = login();
    const auto [nextLevel, lessGold] = login();
    EXPECT_EQ(level + 1, nextLevel);
    EXPECT_LT(lessGold, gold);
    EXPECT_TRUE(lines.empty());

    // Cuts the file short. The next start has to begin a new player, at the first level again, put
    // the 100 bytes aside as player.damaged and log one line.
    std::filesystem::resize_file(options.m_playerFile, 100);
    EXPECT_EQ(level, login().first);
    EXPECT_EQ(1u, lines.size());
    EXPECT_EQ(100u, std::filesystem::file_size(folder / "player.damaged"));

    // A file that is there but can't be opened is no new player.
    std::filesystem::remove(options.m_playerFile);
    // The link points at itself: the name exists, but opening it fails with too many levels of
    // links.
    std::filesystem::create_symlink("player", options.m_playerFile);
    EXPECT_THROW(Server(options).Start(), std::exception);
    EXPECT_TRUE(std::filesystem::is_symlink(options.m_playerFile));
}

// As after a power cut: what stands in its file is all that is left.
TEST(Server, WhatWasToldOutlivesIt) {
    const std::filesystem::path folder = std::filesystem::path(testing::TempDir()) / "velmor-server-cut";
    std::filesystem::remove_all(folder);
    ServerOptions options = TestOptions();
    options.m_start = ServerOptions::Start::Advanced;
    options.m_playerFile = folder / "player";
    Server server(options);
    server.Start();
    Visitor visitor;
    const int32_t hero = visitor.Login(server).HerosBagInfo->HerosInfo.front().PropertyBaseInfo->Index;
    const int32_t stage = 510206;
    // Reads the file anew while the server is still running. Each call follows an answer, so what
    // the answer told must already be on disk by then; value() throws if nothing could be read.
    const auto kept = [&] {
        return PlayerFile(options.m_playerFile).Read([](const std::string&) {}).value();
    };
    const auto begun = visitor.Ask<S2CDuplicateBattleBeginAck>(
        C2SDuplicateBattleBeginReq{.DuplicateId = stage, .HeroIndexs = {hero}});
    EXPECT_NE("", begun.BattleToken);
    EXPECT_EQ(begun.BattleToken, kept().m_battleToken);
    visitor.Ask<S2CDuplicateBattleEndAck>(
        C2SDuplicateBattleEndReq{.DuplicateId = stage, .IsWin = true, .BattleToken = begun.BattleToken});
    EXPECT_EQ(1, kept().m_stages[stage].m_times);
    visitor.Ask<S2CChapterRewardAck>(C2SChapterRewardReq{.ChapterId = 5101, .RewardIndex = 0});
    EXPECT_EQ(1u, kept().m_chapterRewards.size());
    visitor.Ask<S2CShopBuyAck>(C2SShopBuyReq{.Id = 1102});
    EXPECT_EQ(1u, kept().m_orders.size());
}

TEST(Server, AFullDiskCostsNothingThatWasKept) {
    const std::filesystem::path folder = std::filesystem::path(testing::TempDir()) / "velmor-full-disk";
    std::filesystem::remove_all(folder);
    ServerOptions options = TestOptions();
    options.m_playerFile = folder / "player";
    // Starts and ends within this line, leaving a good file whose size is compared at the end.
    Server(options).Start();
    const auto kept = std::filesystem::file_size(options.m_playerFile);

    // Every write to /dev/full fails for want of space. The test relies on the server writing
    // player.new before it replaces player.
    std::filesystem::create_symlink("/dev/full", folder / "player.new");
    std::vector<std::string> lines;
    options.m_log = [&](const std::string& line) { lines.push_back(line); };
    {
        Server server(options);
        server.Start();
        Visitor visitor;
        visitor.Login(server);
        // Changes the player, so that there is something new to keep.
        server.Do([](Game& game) { game.m_player.m_signature = "Where shall I go?"; });
        EXPECT_FALSE(visitor.Await<S2CBulletinNtf>().Infos.empty()) << "the player has to hear of it";
    }
    // Looked at only after the server is gone, so that whatever it logs on its way out is
    // included.
    ASSERT_FALSE(lines.empty());
    EXPECT_NE(std::string::npos, lines.back().find("can't be kept"));
    EXPECT_EQ(kept, std::filesystem::file_size(options.m_playerFile));
}

TEST(Server, FailsInTheWaysThatTestsAskFor) {
    Server server(TestOptions());
    server.Start();
    Visitor visitor;
    visitor.Login(server);

    server.Hold();
    visitor.Send(C2SHeartbeatReq());
    // While held, the server still counts the request; waiting for the count makes sure that it
    // has arrived before the push.
    ASSERT_TRUE(visitor.RunUntil([&] { return server.CountRequests(C2SHeartbeatReq::MESSAGE_ID) == 1; }));
    server.Push(S2CKickNtf{.Type = S2CKickNtf::TypeEnum::Normal});
    // Forgets what came before the release, so both messages awaited below must have come after
    // it.
    visitor.m_messages.clear();
    server.Release();
    visitor.Await<S2CHeartbeatAck>();
    visitor.Await<S2CKickNtf>();

    server.DropReplyTo(C2SHeartbeatReq::MESSAGE_ID);
    visitor.Send(C2SHeartbeatReq());
    // Asked after the heartbeat, so once this answer is here, a heartbeat's answer would have
    // been, too. The empty list then shows that it was dropped.
    visitor.Ask<S2CCheckConnectedAck>(C2SCheckConnectedReq());
    EXPECT_TRUE(visitor.m_messages.empty());

    // Gold given without any request from the player still has to be announced.
    server.Do([](Game& game) {
        Changes changes;
        game.GiveItem(GOLD, 5, changes);
    });
    EXPECT_GT(visitor.Await<S2CPlayerPropertyInfoChangeNtf>().Property->Gold, 0);

    server.DropConnections();
    EXPECT_TRUE(visitor.RunUntil([&] { return !visitor.IsConnected(); }));
}

}  // namespace
}  // namespace VelmorGames::LocalServer
