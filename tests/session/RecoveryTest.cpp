/*
 * Plays random sessions over a scripted network and checks that each one recovers. An Adventure
 * logs in and takes 60 random steps, such as asking, losing the connection, waiting or answering;
 * then Settle lets the servers answer until all is calm. In the end the session must be
 * established, input free, and each request answered exactly once unless the player left it. The
 * choices all come from the seed, so a failing session can be played again.
 */
#include <gtest/gtest.h>

#include <random>

#include "session/SessionGame.h"
#include "session/requests/ShopRequests.h"

namespace VelmorGames {
namespace {

using namespace Protocol;
using Network::NetEvent;
using NetState = NetManager::NetState;

// A player who asks for things while the network does what it likes.
class Adventure {
public:
    explicit Adventure(unsigned seed) : m_random(seed) {
        m_game.Login();
        for (int step = 0; step < 60; ++step)
            Step();
    }

    // From now on all servers answer.
    void Settle() {
        // A round with nothing to serve lets 100 ms pass, which leaves waits of many seconds time
        // to run out.
        for (int step = 0; step < 300; ++step) {
            Serve(0);
            Answer();
        }
        EXPECT_EQ(NetState::GameServerEstablished, m_game.m_session->State());
        EXPECT_EQ(0, m_game.m_around.m_waits) << "input is blocked for good";
        // A request that was left may have had its answer or not. For the others both a lost and a
        // doubled answer are failures.
        for (const auto& request : m_requests)
            EXPECT_TRUE(request->m_isEnded || request->m_answers == 1) << request->m_answers << " answers";
    }

private:
    struct Asked {
        int m_answers = 0;  // errors too
        bool m_isEnded = false;
        Subscription m_subscription;
    };

    // count must be above 0. A remainder gives the same journey for a seed with every standard
    // library, which the library's distributions don't promise.
    int Any(int count) { return static_cast<int>(m_random() % static_cast<unsigned>(count)); }

    void Step() {
        constexpr int LOSSES[] = {20, 18, 10054, -1};
        const bool isConnecting = m_game.m_session->State() == NetState::GameServerConnecting;
        switch (Any(8)) {
            case 0:
                return Ask(Network::TaskPick(1));
            case 1:
                return Ask(Network::MailList());
            case 2:
                m_game.m_net.Event(NetEvent::Lost, LOSSES[Any(4)]);
                return m_game.Frame();
            case 3:
                // Sent only while connecting to the game server; in other states this step is just
                // a frame.
                if (isConnecting) m_game.m_net.Event(NetEvent::Blocked, -1);
                return m_game.Frame();
            case 4:
                return m_game.Run(100 * Any(60));
            case 5:
                return Answer();
            case 6:
                // Requests stay in the list, so this one may have been answered or left before.
                if (!m_requests.empty()) Leave(*m_requests[size_t(Any(static_cast<int>(m_requests.size())))]);
                return;
            default:
                return Serve(Any(6) == 0 ? -5 : 0);  // the session has run out
        }
    }

    template <class Request>
    void Ask(const Request& request) {
        const auto asked = m_requests.emplace_back(std::make_shared<Asked>());
        const auto hear = [asked](const auto&) { ++asked->m_answers; };
        asked->m_subscription = request.SendAsObservable().Subscribe(hear, hear);
    }
    static void Leave(Asked& request) {
        request.m_isEnded = true;
        request.m_subscription.End();
    }

    void Answer() {
        for (; m_seen < m_game.m_net.m_sent.size(); ++m_seen) {
            // A copy, since handling a reply may send more and so move the elements of m_sent.
            const ScriptedTransport::Sent sent = m_game.m_net.m_sent[m_seen];
            // What went out on an earlier connection is passed over for good: m_seen moves on, and
            // no answer comes.
            if (sent.m_connector != m_game.m_net.Newest()) continue;
            if (sent.m_message.As<C2STaskPickReq>()) m_game.m_net.Receive(S2CTaskPickAck());
            if (sent.m_message.As<C2SMailListReq>()) m_game.m_net.Receive(S2CMailListAck());
        }
        m_game.Frame();
    }

    void Serve(int result) {
        switch (m_game.m_session->State()) {
            case NetState::LoginServerConnecting:
            case NetState::GameServerConnecting:
                return m_game.Connect();
            case NetState::LoginServerVerifying:
                return m_game.Receive(LoginByAuthTokenAck{.SessionToken = SessionGame::TOKEN});
            case NetState::GameServerClasping:
                m_game.Receive(LoginBySessionTokenAck{.Result = result, .SessionToken = SessionGame::TOKEN});
                // The full state is owed to this connection alone. If it is lost first, Newest()
                // no longer matches and the debt is dropped; the next login makes a new one.
                if (result == 0) m_owesState = m_game.m_net.Newest();
                return;
            case NetState::Pending:  // a new login was lost as well: the player tries again
                m_game.m_session->InternalLogin();
                return;
            case NetState::GameServerEstablished:
                if (std::exchange(m_owesState, 0) == m_game.m_net.Newest()) m_game.ReceiveFullState();
                return m_game.Run(100);
            default:
                return m_game.Run(100);
        }
    }

    SessionGame m_game;
    std::mt19937 m_random;
    std::vector<std::shared_ptr<Asked>> m_requests;
    int m_owesState = 0;  // that connection
    size_t m_seen = 0;    // of what was sent
};

TEST(Session, RecoversFromWhateverTheNetworkDoes) {
    // Stops at the first seed that fails, and the trace names it.
    for (unsigned seed = 0; seed < 1000 && !testing::Test::HasFailure(); ++seed) {
        SCOPED_TRACE(seed);
        Adventure(seed).Settle();
    }
}

}  // namespace
}  // namespace VelmorGames
