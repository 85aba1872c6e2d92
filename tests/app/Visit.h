#pragma once

#include <gmock/gmock.h>

#include <chrono>
#include <optional>
#include <stdexcept>
#include <thread>

#include "app/Game.h"
#include "app/lobby/map/UIMap.h"
#include "battle/IBattlePlayer.h"
#include "battle/hud/BattleScene.h"
#include "battle/hud/UIGame.h"
#include "battle/hud/UIGameCardViews.h"
#include "battle/level/ZoneManager.h"
#include "config/ConfigManager.h"
#include "features/chapter/UIChapter.h"
#include "framework/kernel/GameDefines.h"
#include "framework/kernel/GameKernel.h"
#include "framework/kernel/GameManager.h"
#include "framework/services/GameSettings.h"
#include "platform/graphics/Camera.h"
#include "server/Server.h"
#include "session/model/Me.h"
#include "session/net/NetManager.h"
#include "support/TestPlatform.h"
#include "ui/core/Screens.h"
#include "ui/core/UIViewManager.h"
#include "ui/lists/UISlidingButton.h"

namespace VelmorGames {

inline constexpr const char* HOME = "http://home/";

// A player at the real game, against the real server.
class Visit : public testing::Test {
protected:
    Visit() {
        ConfigManager::Renew();
        OpenServer();
        m_platform.Sdk.On("login", [this] { m_platform.Sdk.Answer("didLoginCallback", R"({"status":0})"); });
        Open();
    }
    void Open() {
        GameKernel::EventAggregator().Receive<GameReadyEvent>().Subscribe(
            [](const auto&) { GameSettings::Instance()->ReviewURL = HOME; });
        StartGame();
    }
    // The program is closed and opened again.
    void Restart() {
        m_platform.Restart([] {
            EndGame();
            Me::Destroy();
        });
        ConfigManager::Renew();
        Open();
    }

    void OpenServer() {
        // Where it was before, if it was there.
        LocalServer::ServerOptions options{.m_shippedFolder = Application::ShippedFolder()};
        if (m_server) {
            options.m_loginPort = m_server->LoginPort();
            options.m_gamePort = m_server->GamePort();
        }
        m_server.reset();
        m_server.emplace(options);
        m_server->Start();
        m_platform.Http.On(HOME,
                           Format(R"({{"data":{{"servers":[{{"id":1,"ip":"127.0.0.1","port":{0}}}]}}}})",
                                  m_server->LoginPort()));
    }

    // The server answers in its own time.
    template <class Condition>
    void WaitFor(const char* what, const Condition& condition) {
        const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(60);  // machines can be busy
        while (!condition()) {
            if (std::chrono::steady_clock::now() > end) throw std::runtime_error(std::string("no ") + what);
            m_platform.Step();
            // The clock of the test runs faster than the server's machine: whoever waits for an answer gets one in time.
            std::this_thread::sleep_for(std::chrono::milliseconds(IsServerAwaited() ? 8 : 1));
        }
    }
    static bool IsServerAwaited() {
        const NetManager* const net = NetManager::Instance();
        return UIViewManager::Instance()->IsBlock() || !net || net->State() != NetManager::NetState::GameServerEstablished;
    }
    void WaitUntilShown(const char* path) {
        WaitFor(path, [&] { return m_platform.IsShown(path) && !UIViewManager::Instance()->IsBlock(); });
        m_platform.Run(0.4f);  // its motion
    }
    void EnterVillage() {
        WaitUntilShown("Lobby/btnPlay");
        EXPECT_EQ(Me::Instance()->RoleName, m_platform.TextOf("Lobby/textName"));
    }
    void EnterHall() {
        EnterVillage();
        m_platform.Tap("Lobby/bar/heroes");
        WaitUntilShown("UIHeroHall/btnTrain");
        EXPECT_EQ(Me::Instance()->RoleName, m_platform.TextOf("UIHeroHall/textPlayerName"));
    }
    // Gains are announced one after another, and then perhaps a new level.
    void CloseRewards() {
        const auto isShown = [&] { return m_platform.IsShown("UIPopupReward") || m_platform.IsShown("UIPlayerLevelUp"); };
        WaitFor("rewards", isShown);
        WaitFor("the rewards' end", [&] {
            m_platform.Tap({540, 300});
            m_platform.Run(0.5f);
            return !isShown();
        });
    }
    // From the bar to the map of the player's chapter.
    void EnterChapter() {
        m_platform.Tap("Lobby/bar/map");
        WaitUntilShown("UIMap/chapters/item");
        const Vec3 chapter = GameKernel::Container().Resolve<UIMapController>()->GetChapterWorldPostion(
            Me::Instance()->GetCurrentChapterId());
        m_platform.Tap({chapter.x, chapter.y});
        WaitUntilShown("UIChapter/btnBack");
    }
    UISlidingButton* ToggleOf(const char* name) const {
        return m_platform.Find(std::string("Lobby/bar/") + name)->Get<UISlidingButton>();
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

// --- The main road: map, stage, lineup, battle, result, and the map again.
class Road : public Visit {
protected:
    static UIChapterView* Map() {
        return dynamic_cast<UIChapterView*>(GameKernel::Container().Resolve<UIChapterController>()->GetBindView());
    }
    static IBattlePlayer* Battle() { return GameManager::GetActivePlayer<IBattlePlayer>(); }
    static BattleState State() {
        const BattleScene* const scene = GameManager::GetActiveScene<BattleScene>();
        return scene ? scene->GetBattleState() : BattleState::Pending;
    }

    void GoToBattle(int stage) {
        WaitUntilShown("UIChapter/btnBack");
        m_platform.Tap(test::TestPlatform::CentreOf(Map()->FindMission(stage)->Object()));
        WaitUntilShown("UIPopupMissionInfos/btnFight");
        m_platform.Tap("UIPopupMissionInfos/btnFight");
        WaitUntilShown("UILineup/btnFight");
        m_platform.Tap("UILineup/btnFight");
        WaitFor("the battle", [] { return State() == BattleState::Playing; });
    }
    // No further than its end, and with some time for the server, which answers heartbeats and the result.
    void WatchBattle(int seconds) {
        for (; seconds > 0 && State() == BattleState::Playing; --seconds) {
            m_platform.Run(1);
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        }
    }
    void Drag(const UIGameActorHeadView& card, Int2 cell) {
        const Vec2 from = test::TestPlatform::CentreOf(card.Object());
        const Vec3 to = platform::Camera::Main()->WorldToScreen(Battle()->GetZoneManager()->ZoneToWorld(cell));
        const Vec2 finger{to.x, to.y - 110};  // below what it drags
        m_platform.Touch().Down(from).MoveTo(from + Vec2{0, 60}).MoveTo(finger).MoveTo(finger).Up();
        m_platform.Run(0.1f);
    }
    // Whoever can be paid for goes onto the lane or beside it, from its end up; full energy is used at once.
    void Defend() {
        using Status = UIGameActorHeadView::ActorStatus;
        std::vector<Int2> cells = Battle()->GetZoneManager()->GetTrackPoints((*Battle()->GetZoneManager()->Lanes().begin()).first);
        std::ranges::reverse(cells);
        const std::vector<Int2> lane = cells;
        for (const Int2 cell : lane) cells.insert(cells.end(), {{cell.x - 1, cell.y}, {cell.x + 1, cell.y}});
        for (int seconds = 0; seconds < 600 && State() == BattleState::Playing; ++seconds) {
            for (const auto& card : GameManager::GetActiveScene<BattleScene>()->GameView()->Cards()) {
                if (!card || !card->GetActor() || card->Status() != Status::Deployable) continue;
                for (size_t i = 0; i < cells.size() && card->Status() == Status::Deployable; ++i) {
                    if (Battle()->GetZoneManager()->Fits(cells[i], {1, 1}) == FitStatus::Fits) Drag(*card, cells[i]);
                }
                break;
            }
            WatchBattle(1);
        }
    }
};

}  // namespace VelmorGames
