/*
 * Tests the session and its requests on a fake transport, without a server and without real time.
 * A test brings a SessionGame to some stage with StartLogin, ReachGameServer or Login, then feeds
 * it replies by Receive, losses by Event and game time in milliseconds by Run. The outcome is read
 * from the messages sent, the events told, the session's state and the number of open waits.
 * Run(3100), Establish and ReceiveFullState form the usual way back after a loss: some three
 * seconds pass before the next attempt, and the player's state completes it.
 */
#include <gmock/gmock.h>

#include "protocol/connection.h"
#include "session/SessionGame.h"
#include "session/requests/BattleRequests.h"
#include "session/requests/HeroRequests.h"
#include "session/requests/ShopRequests.h"
#include "session/requests/SocialRequests.h"

namespace VelmorGames {
namespace {

using namespace Protocol;
using Network::NetEvent;
using testing::ElementsAre;
using testing::IsEmpty;
using NetState = NetManager::NetState;

TEST(Session, LeadsFromTheAccountToAFilledPlayerModel) {
    SessionGame game;
    game.StartLogin();
    EXPECT_EQ("login:7001", game.m_net.m_connectors.back().m_address);
    game.Connect();
    const auto auth = game.m_net.LastSent<LoginByAuthTokenReq>();
    EXPECT_THAT(auth.AuthToken,
                testing::StartsWith("1|sdk|device|10001||{\"serverid\":\"10001\",\"aid\":\"0001\""));
    EXPECT_EQ("1.2.3.4", auth.ClientVersion);

    game.Receive(LoginByAuthTokenAck{.SessionToken = SessionGame::TOKEN});
    // The token names the game servers. Once it has been read, the connection to the login server
    // is closed and the first of those addresses is tried.
    EXPECT_FALSE(game.m_net.m_connectors.front().m_isOpen);
    EXPECT_EQ("game1:7002", game.m_net.m_connectors.back().m_address);
    game.Connect();
    EXPECT_EQ(SessionGame::TOKEN, game.m_net.LastSent<LoginBySessionTokenReq>().SessionToken);
    game.Receive(LoginBySessionTokenAck{.SessionToken = SessionGame::TOKEN});
    EXPECT_EQ(NetState::GameServerEstablished, game.m_session->State());

    game.ReceiveFullState();
    EXPECT_EQ("Ada", Me::Instance()->RoleName);
    EXPECT_EQ(100, Me::Instance()->PlayerInfo->Gold());
    EXPECT_EQ("pay", Me::Instance()->PayGssToken);
    EXPECT_GE(TimerUtil::CurDateTimeUnix(), 1'800'000'000'000);
    EXPECT_EQ("lobby", game.m_around.m_scene);
    // A login that goes well tells of nothing; the events are for losses.
    EXPECT_THAT(game.m_events, IsEmpty());
}

// What goes wrong on the way in and afterwards, what is told of it, and where that leaves the session.
TEST(Session, TellsOfEveryLoss) {
    // Each case drives a fresh session and then compares the exact order of events and the state
    // it ends in.
    struct Case {
        const char* m_what;
        std::function<void(SessionGame&)> m_happens;
        std::vector<std::string> m_events;
        NetState m_state;
    };
    const auto lose = [](int error) {
        return [error](SessionGame& g) { g.m_net.Event(NetEvent::Lost, error); };
    };
    // Joins a stage of the login with what happens there. Both are captured by value, since the
    // result is called later from the table.
    const auto at = [](auto step, auto happens) {
        return [=](SessionGame& g) {
            (g.*step)();
            happens(g);
        };
    };
    const auto answer = [](int result) {
        return [result](SessionGame& g) {
            g.Connect();
            // The token is unreadable in both uses: with -2 the result alone decides, and with 0
            // it is the token that fails.
            g.m_net.Receive(LoginByAuthTokenAck{.Result = result, .SessionToken = "no token"});
        };
    };
    const Case cases[] = {
        {"login server lost, the only one",
         at(&SessionGame::StartLogin, lose(18)),
         {"Login Lost"},
         NetState::Pending},
        {"login server refuses",
         at(&SessionGame::StartLogin, answer(-2)),
         {"Login Blocked"},
         NetState::Pending},
        {"its token can't be read",
         at(&SessionGame::StartLogin, answer(0)),
         {"Login Blocked"},
         NetState::Pending},
        {"it never answers",
         [](SessionGame& g) {
             g.StartLogin();
             g.Connect();
             // Brackets the limit of ten seconds: silence after 9900 ms, the event at 10000.
             g.Run(9900);
             EXPECT_THAT(g.m_events, IsEmpty());
             g.Run(100);
         },
         {"Login Timeout"},
         NetState::Pending},
        {"no connector for the game server",
         [](SessionGame& g) {
             g.StartLogin();
             g.Connect();
             g.m_net.m_failsToCreate = true;
             g.m_net.Receive(LoginByAuthTokenAck{.SessionToken = SessionGame::TOKEN});
             g.Run(300);
         },
         {"Game Blocked 15"},
         NetState::Pending},
        {"a token with more addresses than anybody can try",
         [](SessionGame& g) {
             g.StartLogin();
             g.Connect();
             g.m_net.m_failsToCreate = true;
             std::string token = SessionGame::TOKEN;
             for (int i = 0; i < 1000; ++i)
                 token += ",game";
             // The addresses aren't used up within the call that brings the token: no event is
             // there right after it, and the verdict falls within the next second.
             g.Receive(LoginByAuthTokenAck{.SessionToken = token});
             EXPECT_THAT(g.m_events, IsEmpty());
             g.Run(1000);
         },
         {"Game Blocked 15"},
         NetState::Pending},
        {"game server blocked",
         at(&SessionGame::ReachGameServer, [](SessionGame& g) { g.m_net.Event(NetEvent::Blocked, -6); }),
         {"Game Blocked 13"},
         NetState::Pending},
        {"game server can't be reached, but has other addresses",
         at(&SessionGame::ReachGameServer, lose(20)),
         {},
         NetState::GameServerWaitCleaning},
        {"game server never connects",
         at(&SessionGame::ReachGameServer, [](SessionGame& g) { g.Run(3000); }),
         {"Game Timeout"},
         NetState::GameServerWaitCleaning},
        {"the connection breaks in the game",
         at(&SessionGame::Login, lose(10054)),
         {"Game Lost"},
         NetState::GameServerWaitCleaning},
        {"session no longer valid",
         [](SessionGame& g) {
             g.ReachGameServer();
             // A session that is no longer valid isn't the end: the session goes back to the login
             // server by itself.
             g.Establish(-5);
         },
         {"Login Error"},
         NetState::LoginServerConnecting},
        {"nor is the new one that it asks for by itself",
         [](SessionGame& g) {
             g.ReachGameServer();
             g.Establish(-2);
             g.Connect();
             g.Receive(LoginByAuthTokenAck{.SessionToken = SessionGame::TOKEN});
             // The second refusal in a row ends the attempts. Otherwise a server that refuses each
             // new token would keep the game going in circles.
             g.Establish(-2);
         },
         {"Login Error", "Login Blocked"},
         NetState::Pending},
        {"game server never tells the player's state",
         [](SessionGame& g) {
             g.ReachGameServer();
             g.Establish();
             // Being let in doesn't stop the clock: the ten seconds last until the player's state
             // has come.
             g.Run(9900);
             EXPECT_THAT(g.m_events, IsEmpty());
             g.Run(100);
         },
         {"Game Timeout"},
         NetState::GameServerWaitCleaning},
        {"or tells none that can be read",
         [](SessionGame& g) {
             g.ReachGameServer();
             g.Establish();
             // A message without any content has the same outcome as none at all, but without the
             // wait.
             g.m_net.Receive(S2CEnterGameAllInfoNtf());
         },
         {"Game Timeout"},
         NetState::GameServerWaitCleaning},
        {"game server is full, which counts as in",
         [](SessionGame& g) {
             g.ReachGameServer();
             g.Establish(-8);
         },
         {},
         NetState::GameServerEstablished},
        {"kicked",
         at(&SessionGame::Login, [](SessionGame& g) { g.m_net.Receive(S2CKickNtf()); }),
         {},
         NetState::Pending},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_what);
        SessionGame game;
        c.m_happens(game);
        // One more frame, so that what the session leaves for the next frame is counted too.
        game.Frame();
        EXPECT_EQ(c.m_events, game.m_events);
        EXPECT_EQ(c.m_state, game.m_session->State());
    }
}

TEST(Session, TriesEveryAddressOfTheGameServerInTurn) {
    SessionGame game;
    game.ReachGameServer();
    std::vector<std::string> addresses;
    // Four rounds for three addresses, so the last one shows that the list starts over.
    for (int i = 0; i < 4; ++i) {
        addresses.push_back(game.m_net.m_connectors.back().m_address);
        game.m_net.Event(NetEvent::Lost, 20, "10061|refused ");
        // Longer than the pause of about three seconds before the next address is tried.
        game.Run(3100);
    }
    EXPECT_THAT(addresses, ElementsAre("game1:7002", "game2:7002", "game3:7002", "game1:7002"));
    EXPECT_THAT(game.m_events, ElementsAre("Game Lost"));  // after the last one
    // Such failures are reported to the operator, one a second.
    EXPECT_EQ(4, game.m_game.m_platform.Sdk.CountOf("uploadLog"));
    EXPECT_EQ("http://login:18080/test.txt", game.m_game.m_platform.Http.Requests.front().m_url);
}

TEST(Session, PassesOverAddressesWhoseNameIsUnknown) {
    SessionGame game;
    game.m_net.m_unknownName = "game1";
    game.ReachGameServer();
    game.Frame();  // one look-up each, since they may take long
    game.Establish();
    game.ReceiveFullState();
    EXPECT_EQ("game2:7002", game.m_net.m_connectors.back().m_address);
    game.m_net.m_unknownName = "game2";
    game.m_net.Event(NetEvent::Lost, 10054);
    // Leaves time for two attempts of 3100 ms each, because game2 now has to be passed over as
    // well.
    game.Run(6200);
    EXPECT_EQ("game3:7002", game.m_net.m_connectors.back().m_address);
}

TEST(Session, LeadsToTheLobbyByTheSecondAddressToo) {
    SessionGame game;
    game.ReachGameServer();
    game.m_net.Event(NetEvent::Lost, 20);
    game.Run(3100);
    game.Establish();
    game.Receive(S2CTimeLimitPackageNtf());  // before the player is known
    game.ReceiveFullState();
    EXPECT_EQ("lobby", game.m_around.m_scene);
}

TEST(Session, AKickEndsTheSessionAndThePlayerHearsWhy) {
    struct Case {
        S2CKickNtf::TypeEnum m_type;
        int m_popups;
    };
    for (const Case& c : {Case{S2CKickNtf::TypeEnum::LoginConflict, 1}, {S2CKickNtf::TypeEnum::Init, 0}}) {
        SessionGame game;
        game.Login();
        game.Receive(S2CKickNtf{.Type = c.m_type});
        EXPECT_FALSE(game.m_net.m_connectors.back().m_isOpen);
        EXPECT_EQ(c.m_popups, game.m_around.m_popups);
        // A kick leaves the account's token in place, unlike Logout(true), which empties it.
        EXPECT_EQ("sdk", game.m_session->AuthToken());
        // The result is fed in for both kinds. Where no popup was opened it must lead nowhere, and
        // the scene remains the lobby.
        game.m_around.m_popupResult.Next(DialogResult::Close);
        EXPECT_EQ(c.m_popups ? "entry" : "lobby", game.m_around.m_scene);
    }
}

TEST(Session, TheEntrySceneTakesItsMessagesItself) {
    SessionGame game;
    std::vector<int> taken;
    // While somebody subscribes to these messages, the session leaves them to him and doesn't act
    // itself, which is why no player model exists afterwards.
    const auto take = [&](const Network::NetPacket& packet) { taken.push_back(packet.GetLogicMsgId()); };
    Subscription newUser = game.m_session->OnRecvNewUserMessage.Subscribe(take);
    Subscription allInfo = game.m_session->OnRecvAllInfoMessage.Subscribe(take);
    game.ReachGameServer();
    game.Establish();
    game.Receive(S2CRegNewUserNtf());
    game.ReceiveFullState();
    EXPECT_THAT(taken, ElementsAre(1122, 1175));
    EXPECT_FALSE(Me::Exists());

    // Without it a new player gets a name that tells nothing of the account.
    newUser.End();
    game.Receive(S2CRegNewUserNtf());
    const std::string name = game.m_net.LastSent<C2SRegNewUserReq>().NewUserName;
    EXPECT_THAT(name, testing::MatchesRegex("Player[0-9]+"));

    // What was under way when the session ended concerns nobody.
    game.m_session->Logout(false);
    game.ReceiveFullState();
    // The second subscription is still alive, so a state that got through after the logout would
    // make this 3.
    EXPECT_EQ(2u, taken.size());
}

TEST(Session, UnansweredHeartbeatsAreALoss) {
    SessionGame game;
    game.Login();
    game.Run(30000);
    // Thirty seconds give three heartbeats, one in ten seconds.
    EXPECT_EQ(3, game.m_net.CountSent<C2SHeartbeatReq>());
    game.Receive(S2CHeartbeatAck());
    // The time runs from the last answer. It stays quiet for 119.9 seconds, and 200 ms more cross
    // the limit of two minutes.
    game.Run(119900);
    EXPECT_THAT(game.m_events, IsEmpty());
    game.Run(200);
    EXPECT_THAT(game.m_events, ElementsAre("Game Lost"));
}

// --- Requests

struct Watched {
    // The callbacks hold the address of this object, so it must stay where it is while the
    // subscription lasts. A temporary is fine when its subscription ends in the same expression.
    explicit Watched(const Network::TaskPick& request) {
        m_subscription =
            request.SendAsObservable().Subscribe([this](const S2CTaskPickAck&) { ++m_replies; },
                                                 [this](const std::exception_ptr&) { ++m_errors; });
    }
    Subscription m_subscription;
    int m_replies = 0;
    int m_errors = 0;
};

// A successful reply whose change the player model books as crystals. An acknowledgement left at
// its defaults, by contrast, counts as a refusal.
S2CTaskPickAck Crystals(int count) {
    S2CTaskPickAck reply{.Code = S2CTaskPickAck::ResultCode::Success};
    reply.Changes.push_back({.Type = ItemChangeProto::ItemType::Item, .Id = 602002, .Count = count});
    return reply;
}

// The first two are answered. The others lose the connection: LostReply after ten silent seconds,
// Reconnection at once.
enum class Fate { Reply, Refusal, LostReply, Reconnection };

// A request that is alone, or in line behind another of its kind, whose subscriber stays or leaves: what he
// hears in the end, and how many crystals the player has then. A reply brings five, the other request's one.
TEST(Requests, HaveOneFateEach) {
    struct Case {
        Fate m_fate;
        bool m_stays, m_isSecond;
        std::string m_hears;
        int m_crystals;
    };
    // Two rows traced: for a reply, staying and second, request 1 brings one crystal and request 2
    // five, which makes 6. For a lost reply, leaving and second, nobody waits for request 2 any
    // more, so request 1 is repeated and brings 1.
    const Case cases[] = {
        {Fate::Reply, true, false, "reply", 5},
        {Fate::Reply, true, true, "reply", 6},
        {Fate::Reply, false, false, "", 5},
        {Fate::Reply, false, true, "", 6},
        {Fate::Refusal, true, false, "refusal", 0},
        {Fate::Refusal, true, true, "refusal", 1},
        {Fate::Refusal, false, false, "", 0},
        {Fate::Refusal, false, true, "", 1},
        // Asked again by itself, as the latest one; what else was on its way has failed.
        {Fate::LostReply, true, false, "reply", 5},
        {Fate::LostReply, true, true, "reply", 5},
        {Fate::Reconnection, true, false, "reply", 5},
        {Fate::Reconnection, true, true, "reply", 5},
        // Never asked again, but whoever still waits before it is.
        {Fate::LostReply, false, false, "", 0},
        {Fate::LostReply, false, true, "", 1},
        {Fate::Reconnection, false, false, "", 0},
        {Fate::Reconnection, false, true, "", 1},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(testing::Message() << "fate " << int(c.m_fate) << (c.m_stays ? ", stays" : ", leaves")
                                        << (c.m_isSecond ? ", second" : ", alone"));
        SessionGame game;
        game.Login();
        std::string first, hears;
        const auto ask = [](int id, std::string& heard) {
            return Network::TaskPick(id).SendAsObservable().Subscribe(
                [&heard](const S2CTaskPickAck& reply) {
                    heard += Network::TaskPick::IsSuccess(reply) ? "reply" : "refusal";
                },
                [&heard](const std::exception_ptr&) { heard += "error"; });
        };
        const auto lastAsked = [&] { return game.m_net.LastSent<C2STaskPickReq>().TaskId; };
        // The handle is dropped here, which doesn't end the subscription: the first asker still
        // hears his outcome.
        if (c.m_isSecond) ask(1, first);
        Subscription request = ask(2, hears);
        // One wait covers both requests of a kind, so the count is 1 with or without the first.
        EXPECT_EQ(1, game.m_around.m_waits);
        if (!c.m_stays) request.End();
        // The wait stays open as long as any subscriber is left, whichever of the two requests he
        // belongs to.
        const bool isAwaited = c.m_stays || c.m_isSecond;
        EXPECT_EQ(isAwaited, game.m_around.m_waits == 1);

        const bool isAnswered = c.m_fate == Fate::Reply || c.m_fate == Fate::Refusal;
        if (isAnswered) {
            if (c.m_isSecond) {
                // The second request is held back until the first is answered, so the latest
                // message sent is still the first one.
                EXPECT_EQ(1, lastAsked());
                game.Receive(Crystals(1));
            }
            // It goes out even when its subscriber has left, and its reply is booked all the same;
            // leaving ends the listening, not the request.
            EXPECT_EQ(2, lastAsked());
            game.Receive(c.m_fate == Fate::Reply ? Crystals(5) : S2CTaskPickAck{});
        } else {
            if (c.m_fate == Fate::LostReply) {
                game.Run(10000);
                EXPECT_EQ(isAwaited, !game.m_events.empty()) << "a loss is noticed when somebody waits";
            }
            // With nobody waiting, the ten seconds passed unnoticed, so the connection has to be
            // broken by hand for the rest of the case.
            if (game.m_events.empty()) game.m_net.Event(NetEvent::Lost, 10054);
            game.Run(3100);
            game.Establish();
            game.ReceiveFullState();
            // Counted after the player's state has come, since the repetition follows it by some
            // three seconds and not at once.
            const int before = game.m_net.CountSent<C2STaskPickReq>();
            game.Run(3100);
            EXPECT_EQ(before + (isAwaited ? 1 : 0), game.m_net.CountSent<C2STaskPickReq>());
            if (isAwaited) {
                // A single request is repeated: the latest one that somebody still waits for.
                EXPECT_EQ(c.m_stays ? 2 : 1, lastAsked());
                game.Receive(Crystals(c.m_stays ? 5 : 1));
            }
        }
        EXPECT_EQ(c.m_hears, hears);
        // The first asker gets his reply when the connection held or when the second one left.
        // Otherwise the second request is repeated in his place, and he hears an error.
        EXPECT_EQ(!c.m_isSecond ? "" : isAnswered || !c.m_stays ? "reply" : "error", first);
        EXPECT_EQ(c.m_crystals, Me::Instance()->PlayerInfo->MagicCrystal());
        EXPECT_EQ(0, game.m_around.m_waits);
        // The handler for the reply is taken away once no request of the kind is pending.
        EXPECT_EQ(nullptr, game.m_net.GetHandler(S2CTaskPickAck::MESSAGE_ID));
    }
}

// One lost reply doesn't silence its kind, even when nobody waited for it.
TEST(Requests, WaitInLineForTenSecondsAtMost) {
    SessionGame game;
    game.Login();
    // Leaving at once doesn't take the request back, so the next one still has to stand behind it.
    Watched(Network::TaskPick(1)).m_subscription.End();
    const Watched next(Network::TaskPick(2));
    game.Run(9000);
    // This answers request 1 and thereby sends request 2. Counted from its asking, its ten seconds
    // would be over one second later; counted from its sending, 9900 ms pass quietly.
    game.Receive(S2CTaskPickAck());
    game.Run(9900);
    EXPECT_THAT(game.m_events, IsEmpty()) << "its time begins anew with its sending";
    game.Run(100);
    EXPECT_THAT(game.m_events, ElementsAre("Game Lost", "Game Timeout"));

    game.Run(3000);
    game.Establish();
    game.ReceiveFullState();
    game.Run(3100);
    Watched(Network::TaskPick(3)).m_subscription.End();
    const Watched last(Network::TaskPick(4));
    game.Run(10000);
    // Request 3 is never answered and nobody waits for it, yet request 4 behind it still meets the
    // limit after ten seconds. That adds a second pair of events to the first.
    EXPECT_EQ(4u, game.m_events.size());
}

// The connection was lost half-way through the time for the reply.
TEST(Requests, AreNotTimedWhileTheNewConnectionBringsThePlayersState) {
    SessionGame game;
    game.Login();
    const Watched request(Network::TaskPick(1));
    game.Run(5000);
    game.m_net.Event(NetEvent::Lost, 10054);
    game.Run(3100);
    game.Establish();
    game.Run(5000);
    // By now 13.1 seconds have passed since the request was asked, more than its ten, and still no
    // timeout is told.
    EXPECT_THAT(game.m_events, ElementsAre("Game Lost"));
    game.ReceiveFullState();
    game.Run(3100);
    game.Receive(S2CTaskPickAck());
    EXPECT_EQ(1, request.m_replies);
}

TEST(Requests, GoOutWhenWhoStoodBeforeThemWontBeRepeated) {
    SessionGame game;
    game.Login();
    Watched(Network::TaskPick(1)).m_subscription.End();
    Watched second(Network::TaskPick(2));
    game.m_net.Event(NetEvent::Lost, 10054);
    game.Run(3100);
    game.Establish();
    game.ReceiveFullState();
    const Watched third(Network::TaskPick(3));
    // The third stands behind the second, which is due to be repeated. When its subscriber leaves
    // there is nothing left to repeat, and the third goes out at once, without any time passing.
    second.m_subscription.End();
    EXPECT_EQ(3, game.m_net.LastSent<C2STaskPickReq>().TaskId);
    game.Receive(S2CTaskPickAck());
    EXPECT_EQ(1, third.m_replies);
}

TEST(Requests, OfTwoKindsBlockInputForAsLongAsTheLaterOneTakes) {
    SessionGame game;
    game.Login();
    WaitingOverlay::Current().OpenPurchaseOverTimer = true;
    const Watched task(Network::TaskPick(9));
    const Subscription mail = Network::MailRead("m").SendAsObservable().Subscribe([](const auto&) {});
    EXPECT_EQ(1, game.m_around.m_waits);
    game.Receive(S2CTaskPickAck());
    // The answer to one kind must not free the input while the other kind is still waiting.
    EXPECT_EQ(1, game.m_around.m_waits);
    game.Receive(S2CMailReadAck());
    EXPECT_EQ(0, game.m_around.m_waits);
    EXPECT_TRUE(WaitingOverlay::Current().OpenPurchaseOverTimer) << "a payment has a time of its own";
}

// Whatever happens first: the goods come, they take too long, or the session ends.
TEST(Session, AWaitOfOthersEndsOnceAndTakesNobodyElsesWithIt) {
    SessionGame game;
    game.Login();
    const Watched request(Network::TaskPick(9));
    game.m_session->ShowNetWaiting(true, true);
    EXPECT_EQ(2, game.m_around.m_waits);
    game.m_around.WaitPurchaseOverTime = 0;  // as the view manager does when it has taken too long
    game.m_around.HideWaiting(true);
    // The wait was already closed by its time limit, so this call must find nothing of its own
    // left and must not close the one that belongs to the request.
    game.m_session->ShowNetWaiting(false);
    EXPECT_EQ(1, game.m_around.m_waits) << "the request's own";

    game.m_session->ShowNetWaiting(true);
    game.m_session->Logout(false);
    // The logout has closed both waits. The late call must not close another and bring the count
    // below zero.
    game.m_session->ShowNetWaiting(false);
    EXPECT_EQ(0, game.m_around.m_waits);
}

TEST(Requests, FailAtOnceWithoutASession) {
    SessionGame game;
    const Watched request(Network::TaskPick(7));
    // The error comes during the subscription itself, with no frame in between.
    EXPECT_EQ(1, request.m_errors);
    EXPECT_FALSE(Network::TaskPick(7).Send());
    EXPECT_EQ(nullptr, game.m_net.GetHandler(S2CTaskPickAck::MESSAGE_ID));
    game.Login();
    // A failed request isn't kept for later either: twenty seconds into a session, nothing of it
    // has been sent.
    game.Run(20000);
    EXPECT_EQ(0, game.m_net.CountSent<C2STaskPickReq>());
    EXPECT_EQ(0, game.m_around.m_waits);
}

TEST(Requests, AreSentOnceMoreAfterAReconnection) {
    SessionGame game;
    game.Login();
    int reconnections = 0;
    game.m_session->OnRecvReconnectMessage.Subscribe([&] { ++reconnections; });
    // Asks for the letter again from within the error callback, so a new request arrives while the
    // old ones are being failed.
    const auto askAgain = [&](const std::exception_ptr&) {
        ++reconnections;
        Network::MailRead("m").SendAsObservable().Subscribe([](const auto&) {});
    };
    const Subscription mail =
        Network::MailRead("m").SendAsObservable().Subscribe([](const auto&) {}, askAgain);
    // Asked after the letter, so this is the latest request and the one to be repeated; the letter
    // fails instead.
    const Watched request(Network::TaskPick(7));
    game.Run(10000);
    EXPECT_THAT(game.m_events, ElementsAre("Game Lost", "Game Timeout"));
    EXPECT_EQ(1, game.m_around.m_waits) << "the player still waits";

    game.Run(3000);
    game.Establish();
    game.ReceiveFullState("Bea");
    EXPECT_EQ("Bea", Me::Instance()->RoleName);
    // The counter adds up two sources: the session's message of the reconnection and the error of
    // the older request.
    EXPECT_EQ(2, reconnections) << "one, and the older request that can't be answered any more";

    // What is asked before the repetition goes out once.
    const Subscription list = Network::MailList().SendAsObservable().Subscribe([](const auto&) {});
    // Up to 2900 ms after the state only the first sending counts; the 200 ms that follow reach
    // the repetition.
    game.Run(2900);
    EXPECT_EQ(1, game.m_net.CountSent<C2STaskPickReq>());
    game.Run(200);
    EXPECT_EQ(2, game.m_net.CountSent<C2STaskPickReq>());
    EXPECT_EQ(1, game.m_net.CountSent<C2SMailListReq>());

    game.Receive(S2CTaskPickAck{.Code = S2CTaskPickAck::ResultCode::Success});
    EXPECT_EQ(1, request.m_replies);
    EXPECT_EQ(1, game.m_around.m_waits) << "for the letters, old and new";
    game.Receive(S2CMailListAck());
    game.Receive(S2CMailReadAck());
    EXPECT_EQ(0, game.m_around.m_waits);
    // Once answered, the request isn't repeated again, however long the game runs on.
    game.Run(5000);
    EXPECT_EQ(2, game.m_net.CountSent<C2STaskPickReq>());
}

// The server lives, but never says what was asked for.
TEST(Requests, WithoutAnAnswerFreeThePlayerInTheEnd) {
    SessionGame game;
    game.Login();
    const Watched request(Network::TaskPick(7));
    // Each round covers the ten seconds without a reply and three more before the next connection.
    // The wait survives the first round and is gone from the second on, while the request itself
    // goes on being repeated.
    for (const int waits : {1, 0, 0}) {
        game.Run(13000);
        game.Establish();
        game.ReceiveFullState();
        game.Run(3100);
        EXPECT_EQ(waits, game.m_around.m_waits);
    }
    // The first sending and one repetition in each of three rounds. The reply is still welcome
    // after all of them.
    EXPECT_EQ(4, game.m_net.CountSent<C2STaskPickReq>());
    game.Receive(S2CTaskPickAck());
    EXPECT_EQ(1, request.m_replies);
}

// The server may have taken the price already: the new state tells.
TEST(Requests, ThatCostAreNeverSentAgain) {
    for (const bool costs : {true, false}) {
        SCOPED_TRACE(costs ? "other rivals" : "the same rivals");
        SessionGame game;
        game.Login();
        int errors = 0;
        // The flag decides whether the request has a price. With one, the subscriber gets an error
        // after the loss; without one, the request is sent a second time and he keeps waiting.
        const Subscription rivals = Network::PvpGetRivals(Network::PvpType::Normal, costs)
                                        .SendAsObservable()
                                        .Subscribe([](const auto&) {}, [&](const auto&) { ++errors; });
        game.m_net.Event(NetEvent::Lost, 10054);
        game.Run(3100);
        game.Establish();
        game.ReceiveFullState();
        game.Run(3100);
        EXPECT_EQ(costs ? 1 : 0, errors);
        EXPECT_EQ(costs ? 1 : 2, game.m_net.CountSent<C2SPvpGetRivalsReq>());
        EXPECT_EQ(costs ? 0 : 1, game.m_around.m_waits);
    }
}

TEST(Requests, ThatWaitAreForgottenAtLogout) {
    SessionGame game;
    game.Login();
    const Watched request(Network::TaskPick(7));
    game.m_session->Logout(true);
    EXPECT_EQ("", game.m_session->AuthToken());
    EXPECT_EQ(0, game.m_around.m_waits);
    EXPECT_EQ(nullptr, game.m_net.GetHandler(S2CTaskPickAck::MESSAGE_ID));
    // Longer than the pause before a reconnection, so an attempt left over from the session would
    // show.
    game.Run(5000);
    EXPECT_EQ(NetState::Pending, game.m_session->State()) << "and nothing connects again";
}

TEST(Requests, FailWhenTheSessionHasRunOut) {
    SessionGame game;
    game.Login();
    const Watched request(Network::TaskPick(7));
    game.m_net.Event(NetEvent::Lost, 10054);
    game.Run(3100);
    // The same loss would normally lead to a repetition, but here the server no longer knows the
    // session, so the request fails instead of waiting for the next one.
    game.Establish(-5);
    EXPECT_EQ(NetState::LoginServerConnecting, game.m_session->State());
    EXPECT_EQ(1, request.m_errors) << "the game goes on with a new session";
    EXPECT_EQ(0, game.m_around.m_waits);
}

TEST(Session, LogsInByItselfOnlyWhereNobodyLogsOut) {
    SessionGame game;
    game.Login();
    const Subscription battle = GameKernel::EventAggregator().Receive<NetStateChangedEvent>().Subscribe(
        [&](const NetStateChangedEvent& event) {
            // This logs out while the session is still telling its event. The session has to
            // notice that afterwards and drop the login that it would otherwise start by itself
            // after -5.
            if (event.ServerState == ServerState::Error) game.m_session->Logout(false);
        });
    game.m_net.Event(NetEvent::Lost, 10054);
    game.Run(3100);
    game.Establish(-5);
    game.Run(5000);
    EXPECT_EQ(NetState::Pending, game.m_session->State());
}

// While it connects again, only a reset by the server ends the attempts.
TEST(Session, KeepsConnectingAfterABlockDuringReconnection) {
    SessionGame game;
    game.Login();
    game.m_net.Event(NetEvent::Lost, 10054);
    game.Run(3100);
    for (const int error : {-1, 13}) {
        const int before = game.m_net.Newest();
        // Unlike a block during the first login, this one doesn't end the session. A newer
        // connector after some three seconds shows that the next attempt was made.
        game.m_net.Event(NetEvent::Blocked, error);
        game.Run(3100);
        EXPECT_GT(game.m_net.Newest(), before) << error;
    }
    // The blocks in between aren't told; the player has heard of the loss once.
    EXPECT_THAT(game.m_events, ElementsAre("Game Lost"));
}

}  // namespace
}  // namespace VelmorGames
