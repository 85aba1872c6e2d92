#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <thread>

#include "config/ConfigManager.h"
#include "framework/KernelFixture.h"
#include "framework/services/GameSettings.h"
#include "framework/services/TimerUtil.h"
#include "server/Server.h"
#include "session/model/Me.h"
#include "session/net/NetManager.h"
#include "session/net/NetNotifyManager.h"
#include "session/net/NewNoticeManager.h"
#include "session/requests/HeroRequests.h"

namespace VelmorGames {
namespace {

using namespace Network;

// A game that plays against the local server over real sockets, with the shipped tables.
class LoopbackTest : public testing::Test {
protected:
    static void SetUpTestSuite() {
        ConfigManager::Renew();
        ConfigManager::Instance().BeginLoad();
        for (const auto& file : std::filesystem::directory_iterator(SHIPPED_FOLDER "/Tables")) {
            std::ifstream stream(file.path(), std::ios::binary);
            const std::string bytes(std::istreambuf_iterator<char>(stream), {});
            ConfigManager::Instance().LoadAsset(file.path().stem().string(), Codec::AsBytes(bytes));
        }
        ASSERT_TRUE(ConfigManager::Instance().EndLoad(true));
    }
    static void TearDownTestSuite() { ConfigManager::Renew(); }

    LoopbackTest() {
        ProtoHelper::SetCipher("0123456789abcdef0123456789abcdef", "0123456789abcdef");
        m_server.Start();
        NetManager::UseTransport(&m_net);
        m_game.Add<GameSettings>();
        m_session = m_game.Add<NetManager>();
        m_game.Add<NetNotifyManager>();
        m_game.Add<NewNoticeManager>();
        m_game.Boot();
        GameSettings::Instance()->LoginAddress = "127.0.0.1";
        GameSettings::Instance()->LoginPort = m_server.LoginPort();
        m_session->StartLogin({.AuthToken = "guest", .DeviceId = "device"});
        RunUntil([] { return Me::Exists() && !Me::Instance()->ID.empty(); });
    }
    ~LoopbackTest() override {
        Me::Destroy();
        TimerUtil::Reset();
        NetManager::UseTransport(nullptr);
    }

    void RunUntil(const std::function<bool()>& condition) {
        const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(20);
        while (!condition()) {
            ASSERT_LT(std::chrono::steady_clock::now(), end) << "it doesn't come true";
            m_game.Step(m_frameMs);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    }
    // The reply, once the player model has it.
    template <class R>
    typename R::Reply Ask(const R& request) {
        typename R::Reply reply;
        bool hasCome = false;
        request.SendAsObservable().Subscribe([&](const typename R::Reply& answer) {
            reply = answer;
            hasCome = true;
        });
        RunUntil([&] { return hasCome; });
        return reply;
    }

    LocalServer::Server m_server{{.m_shippedFolder = SHIPPED_FOLDER, .m_seed = 1}};
    KernelFixture m_game;
    NetSystem m_net;
    NetManager* m_session = nullptr;
    int m_frameMs = 1;  // of the game's time for each real one, which is the server's
};

TEST_F(LoopbackTest, TheModelFollowsTheServer) {
    const Me& me = *Me::Instance();
    EXPECT_GE(me.CardList().Count(), 30);
    const std::shared_ptr<Card> card = me.CardList()[0];
    const int32_t localId = card->LocalId;
    const int32_t level = card->Level();
    const int64_t gold = me.PlayerInfo->Gold();
    const auto reply = Ask(CardIntensify().SetLocalId(localId).SetLevel(level + 1));
    EXPECT_TRUE(CardIntensify::IsSuccess(reply));
    EXPECT_EQ(level + 1, me.GetCardByLocalId(localId)->Level());
    EXPECT_LT(me.PlayerInfo->Gold(), gold);
}

TEST_F(LoopbackTest, ALostReplyIsFetchedAfterAReconnection) {
    const Me& me = *Me::Instance();
    const int32_t localId = me.CardList()[0]->LocalId;
    const int32_t level = me.CardList()[0]->Level();
    m_frameMs = 4;
    m_server.DropReplies(1);
    bool isThere = false;
    CardIntensify().SetLocalId(localId).SetLevel(level + 1).SendAsObservable().Subscribe(
        [&](const auto&) { isThere = true; });
    RunUntil([&] { return m_server.CountRequests(C2SHeroLevelUpReq::MESSAGE_ID) == 1; });
    m_server.DropConnections();
    RunUntil([&] { return isThere; });
    EXPECT_EQ(2, m_server.CountRequests(C2SHeroLevelUpReq::MESSAGE_ID));
    EXPECT_EQ(level + 1, me.GetCardByLocalId(localId)->Level()) << "asked for once, raised once";
}

}  // namespace
}  // namespace VelmorGames
