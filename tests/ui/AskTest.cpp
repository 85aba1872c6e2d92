/*
 * Checks how requests of the interface treat refusals and a lost connection, against a session
 * whose server side is played by the test. Requests go out through Ask, Look or Poll, the test
 * hands in replies or network events, and then the tips, the handlers and the number of sent
 * requests are compared. Time passes only when the session is run.
 */
#include "ui/core/Ask.h"

#include <gtest/gtest.h>

#include "platform/local/Localisation.h"
#include "platform/ui/Label.h"
#include "session/SessionGame.h"
#include "session/requests/BattleRequests.h"
#include "session/requests/HeroRequests.h"
#include "ui/RegisterScreens.h"
#include "ui/core/UITips.h"
#include "ui/core/UIViewManager.h"

namespace VelmorGames {
namespace {

using Network::NetEvent;
using Protocol::C2SPlayerHangUpDropReq;
using LevelUp = Protocol::S2CHeroLevelUpAck;

// StartTime is 2 so that a sum shows how often the answer was heard: 2 is once, 4 would be twice.
const Protocol::S2CPlayerHangUpDropAck GAINS{.Code = Protocol::S2CPlayerHangUpDropAck::ResultCode::Success,
                                             .StartTime = 2};

class AskTest : public testing::Test {
protected:
    AskTest() {
        RegisterScreenFramework();
        m_session.m_game.Add<AssetManager>();
        m_session.m_game.Add<UIViewManager>();
        Localisation::Clear();  // these words are all that is said here
        // Each key is its own text, so the tips can be compared with the keys.
        for (const char* const key : {"NETWORK_LOST", "POOR", "FAILED"})
            Localisation::Add("English", key, key);
        m_session.Login();
    }

    // Those that have floated up since the last call.
    std::string Tips() {
        std::string texts;
        m_session.Run(200);
        // Reads and removes one tip after another. DestroyNow is needed, because a tip that
        // lingered would be found again and the loop wouldn't end. Each text gets a space behind
        // it, so "POOR" is read as "POOR ".
        while (SceneObject* const tip = m_session.m_game.m_platform.Find("UITips")) {
            texts += tip->FirstInChildren<Label>()->Text() + " ";
            tip->DestroyNow();
        }
        return texts;
    }
    void LoseConnection() {
        m_session.m_net.Event(NetEvent::Lost);
        m_session.Frame();
    }
    void Reconnect() {
        // Lets the wait before a new attempt pass, then plays the server's part: the connection
        // stands, and the full state arrives.
        m_session.Run(3200);
        m_session.Establish();
        m_session.ReceiveFullState();
    }
    template <Codec::IsRecord T>
    int Sent() const {
        return m_session.m_net.CountSent<T>();
    }

    SessionGame m_session;
};

TEST_F(AskTest, RefusalsAreToldAndHandlersGetSuccesses) {
    struct Case {
        int m_code;
        std::string m_tips, m_heard;
    };
    for (const Case& c : {Case{1, "", "done"}, Case{2, "POOR ", "refused"}, Case{0, "FAILED ", "refused"},
                          Case{4, " ", "refused"} /* a text of the tables, which are not there */}) {
        SCOPED_TRACE(c.m_code);
        std::string heard;
        {
            // Lives only in this block and is gone before the reply comes, so Ask has to keep what
            // it needs of it.
            const ReplyTip gone[] = {{2, "POOR"}, {0, "FAILED"}};
            Ask(
                Network::CardIntensify(), gone, [&](const auto&) { heard += "done"; },
                [&](const auto&) { heard += "refused"; });
        }
        m_session.Receive(LevelUp{.Code = static_cast<LevelUp::ResultCode>(c.m_code)});
        EXPECT_EQ(Tips(), c.m_tips);
        EXPECT_EQ(heard, c.m_heard);
    }
    LoseConnection();
    // Without a connection the handler must not be called; the player gets a tip instead.
    Ask(Network::CardIntensify(), [](const auto&) { ADD_FAILURE(); });
    EXPECT_EQ(Tips(), "NETWORK_LOST ");
}

TEST_F(AskTest, WhatIsLookedAtIsAskedAgainAfterALostConnection) {
    const auto model = std::make_shared<ViewModel>(), closed = std::make_shared<ViewModel>();
    int64_t seen = 0;
    LoseConnection();
    Look(*model, Network::PlayerHangUpDrop(), [&](const auto& reply) { seen += reply.StartTime; });
    Look(*closed, Network::PlayerHangUpFastInfo(), [](const auto&) { ADD_FAILURE(); });
    EXPECT_EQ(Tips(), "NETWORK_LOST ") << "said once";
    // Its request is still waiting, but nobody looks any more, so the new connection must not send
    // it.
    closed->Dispose();
    Reconnect();
    EXPECT_EQ(Sent<C2SPlayerHangUpDropReq>(), 1);
    EXPECT_EQ(Sent<Protocol::C2SPlayerHangUpFastInfoReq>(), 0);
    m_session.Receive(GAINS);
    EXPECT_EQ(seen, 2);
    // A second loss after the answer: the count stays at 1, since only unanswered requests are
    // repeated.
    LoseConnection();
    Reconnect();
    EXPECT_EQ(Sent<C2SPlayerHangUpDropReq>(), 1) << "it has its answer";
    EXPECT_EQ(Tips(), "");
}

TEST_F(AskTest, PollsGoOnQuietlyWhileTheirModelLives) {
    const auto model = std::make_shared<ViewModel>();
    int seen = 0;
    Poll(*model, 2, Network::PlayerHangUpDrop(), [&](const auto&) { ++seen; });
    m_session.Receive(GAINS);
    LoseConnection();
    // Longer than the interval of 2 s, yet the count stays at 1, because a poll neither sends nor
    // complains while the connection is lost.
    m_session.Run(2100);
    EXPECT_EQ(Sent<C2SPlayerHangUpDropReq>(), 1);
    EXPECT_EQ(Tips(), "");
    Reconnect();
    m_session.Run(2100);
    EXPECT_EQ(Sent<C2SPlayerHangUpDropReq>(), 2);
    m_session.Receive(GAINS);
    EXPECT_EQ(seen, 2);
    // Ends the poll. The 4 s after it would have room for another request, and none may be sent.
    model->Dispose();
    m_session.Run(4000);
    EXPECT_EQ(Sent<C2SPlayerHangUpDropReq>(), 2);
}

}  // namespace
}  // namespace VelmorGames
