#include "app/Visit.h"

#include <algorithm>
#include <stdexcept>

#include "framework/services/TimerUtil.h"
#include "platform/app/Application.h"

namespace VelmorGames {

Visit::Visit(Start start) : m_start(start) {
    NetManager::UseTransport(&m_sockets);
    m_platform.BeforeFrame = [this] {
        const int time = int(Application::TickCount());
        m_sockets.DrivingConnector(time, 0);  // to the server
        if (m_server) m_server->Work();
        m_sockets.DrivingConnector(time, 0);  // and back
    };
    ConfigManager::Renew();
    OpenServer();
    m_platform.Sdk.On("login", [this] { m_platform.Sdk.Answer("didLoginCallback", R"({"status":0})"); });
    Open();
}

Visit::~Visit() {
    m_platform.BeforeFrame = nullptr;
}

Visit::EndAtLast::~EndAtLast() {
    EndGame();
    Me::Destroy();
    NetManager::UseTransport(nullptr);
}

void Visit::Open() {
    GameKernel::EventAggregator().Receive<GameReadyEvent>().Subscribe(
        [](const auto&) { GameSettings::Instance()->ReviewURL = HOME; });
    StartGame();
}

void Visit::Restart() {
    m_platform.Restart([] {
        EndGame();
        Me::Destroy();
    });
    ConfigManager::Renew();
    Open();
}

void Visit::OpenServer() {
    LocalServer::ServerOptions options{.m_shippedFolder = Application::ShippedFolder(),
                                       .m_start = m_start,
                                       .m_clock = Application::UtcTimeMs,
                                       .m_seed = 20240314,
                                       .m_hasThread = false};
    if (m_server) {
        options.m_loginPort = m_server->LoginPort();
        options.m_gamePort = m_server->GamePort();
    }
    m_server.reset();
    m_server.emplace(options);
    m_server->Start();
    m_platform.Http.On(HOME, Format(R"({{"data":{{"servers":[{{"id":1,"realmAlias":"Home","ip":"127.0.0.1","port":{0}}}]}}}})",
                                    m_server->LoginPort()));
}

void Visit::RestartServer() {
    LocalServer::PlayerState kept;
    m_server->Do([&kept](LocalServer::Game& game) { kept = game.m_player; });
    OpenServer();
    m_server->Do([&kept](LocalServer::Game& game) { game.m_player = kept; });
}

void Visit::SetTime(int64_t unixMs) {
    m_platform.SetLocalTime(DateTime::FromUnixMs(unixMs));
    TimerUtil::SetServerTimeInfo(unixMs, TimerUtil::TimeZoneRawOffset());
}

void Visit::WaitFor(const char* what, const std::function<bool()>& condition) {
    constexpr int MOST_FRAMES = 60'000;  // twenty minutes, the longest battle
    for (int frame = 0; !condition(); ++frame) {
        if (frame == MOST_FRAMES) throw std::runtime_error(std::string("no ") + what);
        m_platform.Step();
    }
}

bool Visit::IsServerAwaited() {
    const NetManager* const net = NetManager::Instance();
    return UIViewManager::Instance()->IsBlock() || !net ||
           net->State() != NetManager::NetState::GameServerEstablished;
}

void Visit::WaitUntilShown(const char* path) {
    WaitFor(path, [&] { return m_platform.IsShown(path) && !UIViewManager::Instance()->IsBlock(); });
    m_platform.Run(0.4f);  // its motion
}

void Visit::EnterVillage() {
    WaitUntilShown("Lobby/btnPlay");
    EXPECT_EQ(Me::Instance()->RoleName, m_platform.TextOf("Lobby/textName"));
}

void Visit::EnterHeroes() {
    EnterVillage();
    m_platform.Tap("Lobby/bar/heroes");
    WaitUntilShown("UIPack/cards/card");
}
void Visit::EnterHero() {
    EnterHeroes();
    m_platform.Tap("UIPack/cards/card/icon");
    WaitUntilShown("UICardDetails/objBtnInterfity");
}

void Visit::CloseRewards() {
    constexpr const char* SCREENS[] = {"UIPopupReward", "UIGetBonus", "UIGetNewHero", "UIPlayerLevelUp"};
    const auto isShown = [&] {
        return std::ranges::any_of(SCREENS, [&](const char* screen) { return m_platform.IsShown(screen); });
    };
    WaitFor("rewards", isShown);
    WaitFor("the rewards' end", [&] {
        m_platform.Tap({540, 300});
        m_platform.Run(0.5f);
        return !isShown();
    });
}

void Visit::EnterChapter() {
    m_platform.Tap("Lobby/bar/map");
    WaitUntilShown("UIMap/chapters/item");
    const Vec3 chapter = GameKernel::Container().Resolve<UIMapController>()->GetChapterWorldPostion(
        Me::Instance()->GetCurrentChapterId());
    m_platform.Tap({chapter.x, chapter.y});
    WaitUntilShown("UIChapter/btnBack");
}

UISlidingButton* Visit::ToggleOf(const char* name) const {
    return m_platform.Find(std::string("Lobby/bar/") + name)->Get<UISlidingButton>();
}

int Visit::ShownLevel() const {
    return std::stoi(m_platform.TextOf("UICardDetails/textLevel"));
}

// --- The main road

UIChapterView* Road::Map() {
    return dynamic_cast<UIChapterView*>(
        GameKernel::Container().Resolve<UIChapterController>()->GetBindView());
}

BattleState Road::State() {
    const BattleScene* const scene = GameManager::GetActiveScene<BattleScene>();
    return scene ? scene->GetBattleState() : BattleState::Pending;
}

void Road::GoToBattle(int stage) {
    WaitUntilShown("UIChapter/btnBack");
    m_platform.Tap(test::TestPlatform::CentreOf(Map()->FindMission(stage)->Object()));
    WaitUntilShown("UIPopupMissionInfos/btnFight");
    m_platform.Tap("UIPopupMissionInfos/btnFight");
    WaitUntilShown("UILineup/btnFight");
    m_platform.Tap("UILineup/btnFight");
    WaitFor("the battle", [] { return State() == BattleState::Playing; });
}

void Road::WatchBattle(int seconds) {
    for (; seconds > 0 && State() == BattleState::Playing; --seconds)
        m_platform.Run(1);
}

void Road::Drag(const UIGameActorHeadView& card, Int2 cell) {
    const Vec2 from = test::TestPlatform::CentreOf(card.Object());
    const Vec3 to = platform::Camera::Main()->WorldToScreen(Battle()->GetZoneManager()->ZoneToWorld(cell));
    const Vec2 finger{to.x, to.y};
    m_platform.Touch().Down(from).MoveTo(from + Vec2{0, 60}).MoveTo(finger).MoveTo(finger).Up();
    m_platform.Run(0.1f);
}

void Road::Defend(int seconds) {
    using Status = UIGameActorHeadView::ActorStatus;
    std::vector<Int2> cells =
        Battle()->GetZoneManager()->GetTrackPoints((*Battle()->GetZoneManager()->Lanes().begin()).first);
    std::ranges::reverse(cells);
    const std::vector<Int2> lane = cells;
    for (const Int2 cell : lane)
        cells.insert(cells.end(), {{cell.x - 1, cell.y}, {cell.x + 1, cell.y}});
    for (; seconds > 0 && State() == BattleState::Playing; --seconds) {
        for (const auto& card : GameManager::GetActiveScene<BattleScene>()->GameView()->Cards()) {
            if (!card || !card->GetActor() || card->Status() != Status::Deployable) continue;
            for (size_t i = 0; i < cells.size() && card->Status() == Status::Deployable; ++i) {
                if (Battle()->GetZoneManager()->Fits(cells[i], {1, 1}) == FitStatus::Fits)
                    Drag(*card, cells[i]);
            }
            break;
        }
        WatchBattle(1);
    }
}

}  // namespace VelmorGames
