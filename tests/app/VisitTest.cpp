#include <gmock/gmock.h>

#include <chrono>
#include <optional>
#include <thread>

#include "app/Game.h"
#include "framework/kernel/GameDefines.h"
#include "framework/kernel/GameKernel.h"
#include "framework/services/GameSettings.h"
#include "server/Server.h"
#include "session/model/Me.h"
#include "support/TestPlatform.h"
#include "ui/core/UIViewManager.h"

namespace VelmorGames {
namespace {

using testing::HasSubstr;
using testing::IsEmpty;

constexpr const char* HOME = "http://home/";

// A player at the real game, against the real server.
class Visit : public testing::Test {
protected:
    Visit() {
        OpenServer();
        m_platform.Sdk.On("login", [this] { m_platform.Sdk.Answer("didLoginCallback", R"({"status":0})"); });
        GameKernel::EventAggregator().Receive<GameReadyEvent>().Subscribe(
            [](const auto&) { GameSettings::Instance()->ReviewURL = HOME; });
        StartGame();
    }

    void OpenServer() {
        const int port = m_server ? m_server->LoginPort() : 0;
        m_server.reset();
        m_server.emplace(
            LocalServer::ServerOptions{.m_shippedFolder = Application::ShippedFolder(), .m_loginPort = port});
        m_server->Start();
        m_platform.Http.On(HOME,
                           Format(R"({{"data":{{"servers":[{{"id":1,"ip":"127.0.0.1","port":{0}}}]}}}})",
                                  m_server->LoginPort()));
    }

    // The server answers in its own time.
    template <class Condition>
    void WaitFor(const char* what, const Condition& condition) {
        const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(20);
        while (!condition()) {
            ASSERT_LT(std::chrono::steady_clock::now(), end) << what;
            m_platform.Step();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    }
    void WaitUntilShown(const char* path) {
        WaitFor(path, [&] { return m_platform.IsShown(path) && !UIViewManager::Instance()->IsBlock(); });
        m_platform.Run(0.4f);  // its motion
    }
    void EnterHall() {
        WaitUntilShown("UIHeroHall/btnTrain");
        EXPECT_EQ(Me::Instance()->RoleName, m_platform.TextOf("UIHeroHall/textPlayerName"));
    }
    int ChosenLevel() const {
        const std::string name = m_platform.TextOf("UIHeroHall/textHeroName");
        for (const std::shared_ptr<Card>& card : Me::Instance()->GetDescendCardListByLevel())
            if (card->Name() == name) return card->Level();
        return 0;
    }

    struct EndAtLast {
        ~EndAtLast() {
            EndGame();
            Me::Destroy();
        }
    } m_end;
    test::TestPlatform m_platform;
    std::optional<LocalServer::Server> m_server;
};

TEST_F(Visit, TrainsAHeroAndCollectsWhatCameIn) {
    EnterHall();
    const int level = ChosenLevel();
    const int64_t gold = Me::Instance()->PlayerInfo->Gold();
    m_platform.Tap("UIHeroHall/btnTrain");
    WaitUntilShown("UIPopupConfirm/btnOK");
    EXPECT_THAT(m_platform.TextOf("UIPopupConfirm/txtTitle"), HasSubstr(std::to_string(level + 1)));
    EXPECT_THAT(m_platform.TextOf("UIPopupConfirm/txtConent"), HasSubstr("Coins"));
    m_platform.Tap("UIPopupConfirm/btnOK");
    WaitFor("the hero's new level", [&] { return ChosenLevel() == level + 1; });
    EXPECT_LT(Me::Instance()->PlayerInfo->Gold(), gold);
    m_platform.Run(0.5f);
    EXPECT_THAT(m_platform.TextOf("UIHeroHall/textHeroLevel"), HasSubstr(std::to_string(level + 1)));

    m_server->Do(
        [](LocalServer::Game& game) { game.m_player.m_idleSince -= 3 * GameDefines::HOUR_OF_MILLISECONDS; });
    m_platform.Tap("UIHeroHall/btnCollect");
    WaitUntilShown("UIPopupReward/textConstClickSpace");
    m_platform.Tap({540, 300});
    m_platform.Run(0.5f);
    EXPECT_FALSE(m_platform.IsShown("UIPopupReward"));
    EXPECT_TRUE(m_platform.IsShown("UIHeroHall/textNoGains"));
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

}  // namespace
}  // namespace VelmorGames
