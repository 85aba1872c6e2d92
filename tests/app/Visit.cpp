/*
 * Runs the game and a local server in step with the test: the hook in BeforeFrame carries requests
 * to the server, lets it work and carries its answers back, so to wait means to step frames until
 * a condition holds. The constructor joins sockets, config and server before the game starts.
 * Restart() and RestartServer() each renew one side while the other stays. The methods that enter
 * screens build on one another: tap, then wait until the next screen is shown. Road goes on from
 * there into battles.
 */
#include "app/Visit.h"

#include <algorithm>
#include <set>
#include <stdexcept>

#include "config/Kinds.h"
#include "framework/services/TimerUtil.h"
#include "platform/app/Application.h"

namespace VelmorGames {
namespace {

// The set has sorted the lines, so two texts with the same lines are equal in whatever order they
// were collected. An empty set gives an empty text.
std::string Join(const std::set<std::string>& lines) {
    std::string text;
    for (const std::string& line : lines)
        text += line + "\n";
    return text;
}

}  // namespace

Visit::Visit(Start start) : m_start(start) {
    NetManager::UseTransport(&m_sockets);
    // The test is set before m_server exists, which is why the hook asks for it. Both passes over
    // the sockets use the same time, so a whole round trip fits between two frames.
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
    // The hook uses m_server, which is destroyed before m_platform because it is declared after
    // it. So the hook has to go first.
    m_platform.BeforeFrame = nullptr;
}

// Members die in reverse order of declaration: this runs when m_server and m_platform are gone,
// but while m_sockets still lives. The game ends with its transport in place, and only then does
// NetManager let go of it. Moving m_end in the class would change that order.
Visit::EndAtLast::~EndAtLast() {
    EndGame();
    Me::Destroy();
    NetManager::UseTransport(nullptr);
}

void Visit::Open() {
    // Subscribed before StartGame(), so the event can't be missed. HOME is the address for which
    // OpenServer() has registered the list of servers; that is how the game learns the login port.
    GameKernel::EventAggregator().Receive<GameReadyEvent>().Subscribe(
        [](const auto&) { GameSettings::Instance()->ReviewURL = HOME; });
    StartGame();
}

// m_server isn't touched, so what the player has reached there is found again by the reopened
// game. Config is renewed between the two games, when the old one no longer uses it.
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
    // A game that is still running knows the old ports, so a new server takes them over. They must
    // be read before reset(). The first time there is none, and the options keep their defaults.
    if (m_server) {
        options.m_loginPort = m_server->LoginPort();
        options.m_gamePort = m_server->GamePort();
    }
    m_server.reset();
    m_server.emplace(options);
    m_server->Start();
    // Format() turns doubled braces into single ones, and {0} into the port: with 5000 the text
    // ends in "port":5000}]}}.
    m_platform.Http.On(
        HOME,
        Format(R"({{"data":{{"servers":[{{"id":1,"realmAlias":"Home","ip":"127.0.0.1","port":{0}}}]}}}})",
               m_server->LoginPort()));
}

// OpenServer() begins with a new player from m_start, so the old one is copied out before and put
// back after. No frame is stepped in between, so the game never meets the new player.
void Visit::RestartServer() {
    LocalServer::PlayerState kept;
    m_server->Do([&kept](LocalServer::Game& game) { kept = game.m_player; });
    OpenServer();
    m_server->Do([&kept](LocalServer::Game& game) { game.m_player = kept; });
}

// The server reads Application::UtcTimeMs as its clock and needs no call of its own. TimerUtil
// keeps its time zone, as its present offset is handed back to it.
void Visit::SetTime(int64_t unixMs) {
    m_platform.SetLocalTime(DateTime::FromUnixMs(unixMs));
    TimerUtil::SetServerTimeInfo(unixMs, TimerUtil::TimeZoneRawOffset());
}

// The wording of each line must stay the same as in OwnedInGame(), or the two texts differ
// although the things are the same.
std::string Visit::OwnedAtServer() {
    std::set<std::string> owned;
    m_server->Do([&owned](LocalServer::Game& game) {
        const LocalServer::PlayerState& player = game.m_player;
        for (const auto& [id, count] : player.m_items)
            owned.insert(Format("item {0}: {1}", id, count));
        for (const auto& hero : player.m_heroes)
            owned.insert(Format("hero {0}: {1}, level {2}, quality {3}", hero.m_index, hero.m_id,
                                hero.m_level, hero.m_quality));
        for (const auto& gear : player.m_gear)
            owned.insert(Format("gear {0}: {1}, exp {2}, of {3}", gear.m_index, gear.m_id, gear.m_exp,
                                gear.m_heroIndex));
        for (const auto& artifact : player.m_artifacts)
            owned.insert(
                Format("artifact {0}: {1}, of {2}", artifact.m_index, artifact.m_id, artifact.m_heroIndex));
        for (const auto& [id, result] : player.m_stages) {
            // Stages without stars are left out here because OwnedInGame() leaves them out too.
            if (result.m_stars > 0) owned.insert(Format("stage {0}: {1}", id, result.m_stars));
        }
    });
    return Join(owned);
}

std::string Visit::OwnedInGame() {
    std::set<std::string> owned;
    const Me& me = *Me::Instance();
    // These four are asked for whether or not the pack lists them; the set keeps an id that is in
    // both from being counted twice.
    std::set<int> items{GameDefines::GOOD_ITEM_ID, GameDefines::CRYSTAL_ITEM_ID,
                        GameDefines::PLAYER_EXP_ITEM_ID, GameDefines::HERO_EXP_ITEM_ID};
    for (const auto& [id, item] : me.PackList())
        items.insert(id);
    for (const int id : items) {
        if (const int64_t count = me.GetItemCount(id)) owned.insert(Format("item {0}: {1}", id, count));
    }
    for (const auto& gear : me.EquipList()) {
        // Owner may be empty or gone; the line then ends in "of 0", for nobody.
        const std::shared_ptr<Card> wearer = gear->Owner.lock();
        owned.insert(Format("gear {0}: {1}, exp {2}, of {3}", gear->LocalId, gear->Id, gear->EXP(),
                            wearer ? wearer->LocalId : 0));
    }
    for (const auto& card : me.CardList())
        owned.insert(Format("hero {0}: {1}, level {2}, quality {3}", card->LocalId, card->Id, card->Level(),
                            card->Quality()));
    for (const auto& artifact : me.GetArtifacts()) {
        const std::shared_ptr<Card> wearer = artifact->OwenCard.lock();
        owned.insert(Format("artifact {0}: {1}, of {2}", artifact->LocalId, artifact->Id,
                            wearer ? wearer->LocalId : 0));
    }
    // The stages come from the config's chapters, not from Me, and ProgressOf() gives the stars
    // for each.
    for (const auto& [id, chapter] : ConfigManager::Instance().GetChapterTemplates()) {
        for (const auto& [stage, record] : chapter->dictMission) {
            if (const int stars = ProgressOf(*record).star)
                owned.insert(Format("stage {0}: {1}", stage, stars));
        }
    }
    return Join(owned);
}

// The condition is asked before each frame, so one that holds already costs no time. After 60,000
// frames in vain it throws, which ends the test at this point, with "no " and the given words as
// message.
void Visit::WaitFor(const char* what, const std::function<bool()>& condition) {
    constexpr int MOST_FRAMES = 60'000;  // twenty minutes, the longest battle
    for (int frame = 0; !condition(); ++frame) {
        if (frame == MOST_FRAMES) throw std::runtime_error(std::string("no ") + what);
        m_platform.Step();
    }
}

bool Visit::IsServerAwaited() {
    const NetManager* const net = NetManager::Instance();
    // The block counts even while connected. The null check must stand before State().
    return UIViewManager::Instance()->IsBlock() || !net ||
           net->State() != NetManager::NetState::GameServerEstablished;
}

void Visit::WaitUntilShown(const char* path) {
    // A screen can be there while input is still blocked; a tap would then come too early.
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
    // Without the wait before, one tap would be enough to end this one, even if no reward had come
    // yet. Each round leaves half a second for the next announcement to appear.
    WaitFor("the rewards' end", [&] {
        m_platform.Tap(m_platform.At({540, 300}));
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
    // Null while no such view is bound. Callers use the result unchecked, so the chapter's screen
    // has to be open.
    return dynamic_cast<UIChapterView*>(
        GameKernel::Container().Resolve<UIChapterController>()->GetBindView());
}

BattleState Road::State() {
    const BattleScene* const scene = GameManager::GetActiveScene<BattleScene>();
    // Without a scene it is Pending, so waiting for Playing goes on, and waiting for anything but
    // Playing ends.
    return scene ? scene->GetBattleState() : BattleState::Pending;
}

int Road::NextStage() {
    Me& me = *Me::Instance();
    return me.PVE.GetPVEChapter(me.GetCurrentChapterId())->GetLastOpenLevel()->DuplicateId;
}

void Road::TrainHeroes() {
    // This changes the server's heroes only and tells the game nothing, so call it before the
    // player enters.
    m_server->Do([](LocalServer::Game& game) {
        for (LocalServer::Hero& hero : game.m_player.m_heroes)
            hero.m_level = 60;
    });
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
    constexpr int FRAMES = 50;  // of a second
    // Two seconds are at most 100 steps of 0.02. The state is asked before each, so nothing runs
    // on after the end.
    for (int left = seconds * FRAMES; left > 0 && State() == BattleState::Playing; --left)
        m_platform.Run(1.0f / FRAMES);
}

void Road::Drag(const UIGameActorHeadView& card, Int2 cell) {
    const Vec2 from = test::TestPlatform::CentreOf(card.Object());
    const Vec3 to = platform::Camera::Main()->WorldToScreen(Battle()->GetZoneManager()->ZoneToWorld(cell));
    const Vec2 finger{to.x, to.y};
    // The finger first leaves the card, then reaches the cell and stays there for one more move
    // before it lifts.
    m_platform.Touch().Down(from).MoveTo(from + Vec2{0, 60}).MoveTo(finger).MoveTo(finger).Up();
    m_platform.Run(0.1f);
}

void Road::Defend(int seconds) {
    using Status = UIGameActorHeadView::ActorStatus;
    std::vector<Int2> cells =
        Battle()->GetZoneManager()->GetTrackPoints((*Battle()->GetZoneManager()->Lanes().begin()).first);
    // From the lane (1,5), (2,5) this makes (2,5), (1,5), and the loop below adds (1,5), (3,5),
    // (0,5), (2,5): the lane itself is tried before its sides.
    std::ranges::reverse(cells);
    // A copy, because inserting into cells while walking over it would invalidate the iterators.
    const std::vector<Int2> lane = cells;
    for (const Int2 cell : lane)
        cells.insert(cells.end(), {{cell.x - 1, cell.y}, {cell.x + 1, cell.y}});
    for (; seconds > 0 && State() == BattleState::Playing; --seconds) {
        for (const auto& card : GameManager::GetActiveScene<BattleScene>()->GameView()->Cards()) {
            if (!card || !card->GetActor() || card->Status() != Status::Deployable) continue;
            for (size_t i = 0; i < cells.size() && State() == BattleState::Playing; ++i) {
                // Once the card is placed its status changes and the search ends; if a drag had no
                // effect, the next cell is tried.
                if (card->Status() != Status::Deployable) break;
                if (Battle()->GetZoneManager()->Fits(cells[i], {1, 1}) == FitStatus::Fits)
                    Drag(*card, cells[i]);
            }
            // One card a round, even if it found no cell. A round lasts longer than its second
            // when cards are dragged, so the parameter counts rounds.
            break;
        }
        WatchBattle(1);
    }
}

void Road::LeaveResult(const char* screen) {
    WaitUntilShown("UIGameFinished/btnBack");
    // Whatever still comes up over the result gets two seconds to do so; the button is then
    // awaited once more before it is tapped.
    m_platform.Run(2);
    WaitUntilShown("UIGameFinished/btnBack");
    m_platform.Tap("UIGameFinished/btnBack");
    WaitUntilShown(screen);
}

}  // namespace VelmorGames
