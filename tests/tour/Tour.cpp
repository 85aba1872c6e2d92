/*
 * Taps its way through the game by object paths, lets game time run and takes a named shot of what
 * stands on the screen. Each test makes its own way in, with helpers of the fixture, and leaves
 * through GoHome or Back where another step follows. Steps inside Try are side trips: an exception
 * there is printed and photographed, and the walk goes on. Steps outside Try carry the rest of
 * their test, so an exception there ends it. A tap needs a wait or some run time after it, because
 * a shot takes the screen as it is at that moment.
 */
#include "tour/Tour.h"

#include "app/start/UIServerListView.h"
#include "battle/actors/Actor.h"
#include "battle/actors/ActorManager.h"
#include "battle/behaviours/Hero.h"
#include "battle/flow/PVEPlayer.h"
#include "battle/hud/OpenBattle.h"
#include "config/ConfigManager.h"
#include "features/idle/IdlePopups.h"
#include "features/lineup/UIFormationSet.h"
#include "features/lineup/UILineupViewModel.h"
#include "features/modes/maze/UIMazeController.h"
#include "features/pvp/UIArenaChallengeList.h"
#include "features/pvp/UIPVP.h"
#include "platform/app/Application.h"
#include "protocol/battle.h"
#include "server/Commands.h"
#include "session/interfaces/SceneFlow.h"
#include "ui/core/Tips.h"

namespace VelmorGames {
namespace {

TEST_F(Tour, Title) {
    for (int i = 0; i < 12; ++i) {
        m_platform.Run(0.25f);
        // Even steps only, so twelve steps of 0.25 s give six shots: start-0 after 0.25 s, start-1
        // after 0.75 s, and start-5 after 2.75 s.
        if (i % 2 == 0) Shot("start-" + std::to_string(i / 2));
    }
    Try("village", [&] {
        EnterVillage();
        Shot("start-village");
    });
}

TEST_F(Tour, Entry) {
    // Registered before any time runs, so that a login call made while the entry comes up already
    // finds its answer.
    m_platform.Sdk.On("login", [this] { m_platform.Sdk.Answer("didLoginCallback", R"({"status":3})"); });
    Try("btnStart", [&] {
        WaitUntilShown("Entry/btnStart");
        Shot("entry-tip");
        // The same screen is taken twice, as soon as the button is shown and again four seconds
        // later, to catch what is there only at the beginning.
        m_platform.Run(4);
        Shot("entry-start");
        AskPopup<UIServerListViewModel>();
        m_platform.Run(0.6f);
        Shot("entry-servers");
        Back();
    });
    Try("news", [&] {
        // The two panels are switched on by hand instead of being reached by taps. Each is
        // switched off again, or it would still be there in the shots that follow.
        m_platform.Find("pnlBulletin")->SetActive(true);
        m_platform.Run(0.5f);
        Shot("entry-news-empty");
        m_platform.Find("pnlBulletin")->SetActive(false);
        m_platform.Find("pnlCreateRole")->SetActive(true);
        m_platform.Run(0.5f);
        Shot("entry-name");
        m_platform.Find("pnlCreateRole")->SetActive(false);
    });
    Try("accounts", [&] {
        // The loop stands inside one Try, so an exception at one of these popups also skips those
        // after it.
        for (const char* p : {"UIPopupAccountSwitch", "UIPopupAccountLink", "UIPopupAccountNew"}) {
            OpenPopup(p);
            m_platform.Run(0.6f);
            Shot(std::string("account-") + p);
            Back();
        }
    });
}

TEST_F(Tour, Village) {
    EnterVillage();
    m_platform.Run(1);
    Shot("village");
    constexpr const char* BUTTONS[] = {"Signs/forge",     "Signs/tower",   "Signs/inn",
                                       "Signs/market",    "Signs/post",    "Signs/tasks",
                                       "Signs/lamp",      "Signs/gate",    "Lobby/avatarComponent",
                                       "eventbox/events", "toolbox/pack",  "Lobby/lineup",
                                       "Lobby/chest",     "chest/fast",    "bar/heroes",
                                       "bar/map",         "bar/challenge", "bar/shop",
                                       "bar/lobby"};
    // Here Try stands inside the loop: a button that throws costs only its own shots, and the next
    // one still gets its turn.
    for (const char* const button : BUTTONS)
        Try("button", [&] {
            m_platform.Tap(button);
            m_platform.Run(0.06f);
            std::string name = button;
            // The path becomes part of a shot's name, so its slashes have to go: "Lobby/chest" is
            // taken as "village-Lobby-chest".
            std::ranges::replace(name, '/', '-');
            // Compared after the replacement, hence the dash in the name. This one button gets an
            // additional shot 0.06 s after the tap, in the middle of the change of screens; the
            // usual shot follows at 0.06 + 0.9 + 0.5 = 1.46 s.
            if (name == "bar-heroes") Shot("village-change-0.06s");
            m_platform.Run(0.9f);
            m_platform.Run(0.5f);
            Shot("village-" + name);
            // The next path in the list is tapped from the village, so whatever this button opened
            // must be closed first.
            GoHome();
        });
}

TEST_F(Tour, Idle) {
    EnterVillage();
    Try("chest", [&] {
        m_platform.Tap("Lobby/chest");
        m_platform.Run(1.2f);
        Shot("idle-chest");
        // Each of the three shots starts from the village, otherwise the next tap would meet the
        // popup that is still open.
        GoHome();
        m_platform.Tap("chest/fast");
        m_platform.Run(1.2f);
        Shot("idle-fast");
        GoHome();
        AskPopup<UIPopupHangingUpBonusViewModel>();
        m_platform.Run(0.8f);
        Shot("idle-popup");
        GoHome();
    });
    Try("hero", [&] {
        // Takes the card at the head of the list; front() needs at least one card there.
        ShowCard(Me::Instance()->GetDescendCardListByLevel().front());
        m_platform.Run(1.0f);
        Shot("hero-screen");
        GoHome();
    });
    Try("mail", [&] {
        // The letters are put on the server before the mailbox is opened, so that there is
        // something to list. One carries more arguments than the other, which gives two kinds of
        // row.
        m_server->Do([](LocalServer::Game& game) {
            LocalServer::RunCommand(game,
                                    "@addmail Hello Welcome_to_the_long_evening_by_the_lamp 10 6 601001 500");
            LocalServer::RunCommand(game, "@addmail News Nothing 10");
        });
        m_platform.Tap("Signs/post");
        WaitUntilShown("UIMailBox/btnPickAll");
        // The button can be there before the rows are, so the title of a letter is awaited
        // separately. Without that the shot could show an empty box.
        WaitFor("the letters", [&] { return m_platform.IsShown("UIMailBox/mails/txtTitle"); });
        m_platform.Run(0.5f);
        Shot("mail");
        m_platform.Tap("UIMailBox/mails/item_0");
        m_platform.Run(1);
        Shot("mail-letter");
        GoHome();
    });
    Try("errors", [&] {
        ShowTip("This is a hint of usual length.");
        m_platform.Run(0.4f);
        Shot("tip");
        // Gives the hint time to leave. The wait below asks only whether UITips is shown and would
        // take an old hint for the news of the loss.
        m_platform.Run(3);
        // Nothing starts the server again, so this step has to remain the last one of the test.
        m_server->Stop();
        WaitFor("the loss", [&] { return m_platform.IsShown("UITips"); });
        m_platform.Run(0.3f);
        Shot("lost-tip");
        // The tip must be gone before the tap, so that the next shots show only how the game
        // behaves when something is asked without a connection.
        WaitFor("the tip's end", [&] { return !m_platform.IsShown("UITips"); });
        m_platform.Tap("Lobby/bar/map");
        m_platform.Run(0.5f);
        Shot("lost-wait");
        WaitUntilShown("UIPopupConfirm/btnOK");
        Shot("lost-popup");
    });
}

// One long way from the village to a lost battle. The steps that lead on stand outside Try,
// because the later ones can't be reached without them; the chest and the teams are side trips.
TEST_F(Tour, Map) {
    EnterVillage();
    m_platform.Tap("Lobby/bar/map");
    WaitUntilShown("UIMap/chapters/item");
    m_platform.Run(1);
    Shot("map");
    // The chapter is tapped by position and not by path: the controller tells where the player's
    // current chapter lies, and x and y of that point are used.
    const Vec3 chapter = GameKernel::Container().Resolve<UIMapController>()->GetChapterWorldPostion(
        Me::Instance()->GetCurrentChapterId());
    m_platform.Tap({chapter.x, chapter.y});
    WaitUntilShown("UIChapter/btnBack");
    m_platform.Run(1);
    Shot("chapter");
    Try("chest", [&] {
        // Tries the paths in this order and takes the first that exists. The break keeps it to one
        // chest and one shot; a chapter with none of them just gets no shot.
        for (const char* p : {"UIChapter/chest0", "UIChapter/box0", "UIChapter/chest"}) {
            if (!m_platform.Find(p)) continue;
            m_platform.Tap(p);
            m_platform.Run(0.6f);
            Shot("chapter-chest");
            break;
        }
    });
    const int stage = NextStage();
    // Each mission has its own object on the map, so the next stage is looked up by its number and
    // tapped at the centre of that object.
    m_platform.Tap(test::TestPlatform::CentreOf(Map()->FindMission(stage)->Object()));
    WaitUntilShown("UIPopupMissionInfos/btnFight");
    m_platform.Run(0.5f);
    Shot("stage");
    m_platform.Tap("UIPopupMissionInfos/btnFight");
    WaitUntilShown("UILineup/btnFight");
    m_platform.Run(0.5f);
    Shot("lineup");
    Try("teams", [&] {
        m_platform.Tap("UILineup/btnAutoFilling");
        m_platform.Run(0.6f);
        Shot("lineup-filled");
        m_platform.Tap("UILineup/btnFormation");
        m_platform.Run(0.6f);
        Shot("lineup-teams");
        m_platform.Tap("UILineup/btnCloseTeams");
        m_platform.Run(0.6f);
        OpenScreen<UIFormationSetViewModel>([](UIFormationSetViewModel& editor) {
            // Fills the editor with the first four cards of the list. With fewer cards the team
            // stays smaller, and cards after the fourth are passed over.
            for (const auto& c : Me::Instance()->GetDescendCardListByLevel())
                if (editor.Team.size() < 4) editor.Team.push_back(c);
        });
        WaitUntilShown("UIFormationSet/btnSave");
        m_platform.Run(0.6f);
        Shot("team-editor");
        Back(1);
    });
    m_platform.Tap("UILineup/btnFight");
    // Short on purpose: the loading screen has to be caught before the battle reaches Playing,
    // which is awaited only after this shot.
    m_platform.Run(0.3f);
    Shot("battle-loading");
    WaitFor("the battle", [] { return State() == BattleState::Playing; });
    m_platform.Run(0.5f);
    Shot("battle-begin");
    Defend(8);
    Shot("battle-early");
    Defend(25);
    Shot("battle-middle");
    m_platform.Tap("UIGame/btnPause");
    m_platform.Run(0.6f);
    Shot("battle-pause");
    m_platform.Tap("UIPopupConfirm/btnOK");
    // Polls for at most 60 * 0.25 = 15 s and stops early once the result is shown. Running out is
    // no error here, so the shots below are taken either way.
    for (int i = 0; i < 60 && !m_platform.IsShown("UIGameFinished"); ++i)
        m_platform.Run(0.25f);
    m_platform.Run(0.3f);
    // Named after the time since the result was seen. The poll looks every 0.25 s, so the screen
    // may have been up a little longer than the 0.3 s.
    Shot("result-lost-0.3s");
    m_platform.Run(2);
    Shot("result-lost");
}

TEST_F(Tour, Won) {
    // Strong changes only the server's records, so it comes before the game enters and gets to
    // know its player.
    Strong();
    EnterVillage();
    EnterChapter();
    m_platform.Run(1);
    Shot("chapter-strong");
    // Strong has written the stages 510201 to 510212 into the player's record, so this is one that
    // counts as played already.
    GoToBattle(510201);
    Defend();
    WatchBattle(600);
    // Up to 100 * 0.2 = 20 s for the result to come up. The shots after it lie at 0.3, 0.3 + 0.5 =
    // 0.8 and 2.8 s, to follow the result as it builds up.
    for (int i = 0; i < 100 && !m_platform.IsShown("UIGameFinished"); ++i)
        m_platform.Run(0.2f);
    m_platform.Run(0.3f);
    Shot("result-won-0.3s");
    m_platform.Run(0.5f);
    Shot("result-won-0.8s");
    m_platform.Run(2);
    Shot("result-won");
    // The poll above may end without a result, while the tap needs the button, so it is awaited
    // here once more.
    WaitUntilShown("UIGameFinished/btnBack");
    m_platform.Tap("UIGameFinished/btnBack");
    m_platform.Run(1);
    Shot("after-won");
}

// Any screen or popup, before somebody who has come far: LOOK_SCREEN=UIShop
TEST_F(Tour, Screen) {
    const char* const name = std::getenv("LOOK_SCREEN");
    // Without the variable there is nothing to show. The skip leaves the test before the game is
    // entered, so a run of all tours loses no time here.
    if (!name) GTEST_SKIP();
    Strong();
    EnterVillage();
    // The name decides the way: UIShop goes to OpenScreen, a name that starts with UIPopup goes to
    // OpenPopup. Both arms of the conditional must be void, hence the cast around OpenScreen.
    std::string_view(name).starts_with("UIPopup") ? OpenPopup(name).ForGood() : void(OpenScreen(name));
    m_platform.Run(1.5f);
    Shot(name);
}

// Everybody on the field, against monsters that live for a while.
TEST_F(Tour, Crowds) {
    // Levels are raised on the server before the village is entered, as the battles below use the
    // player's own heroes.
    m_server->Do([](LocalServer::Game& game) {
        for (LocalServer::Hero& hero : game.m_player.m_heroes)
            hero.m_level = 14;
    });
    EnterVillage();
    // LOOK_LEVEL narrows the run to a single level; unset, the three levels of the list are played
    // one after another.
    const char* const wanted = std::getenv("LOOK_LEVEL");
    for (const int level :
         wanted ? std::vector<int>{std::atoi(wanted)} : std::vector<int>{510209, 570012, 550101})
        Try("crowd", [&] {
            // The battle is opened directly, without map and lineup, so the settings are filled by
            // hand. Path, id and template must all belong to the same level: 510209 reads
            // "Levels/510209" and the template of 510209.
            const auto settings = std::make_shared<PVESettings>();
            settings->LevelDesignPath = "Levels/" + std::to_string(level);
            settings->Name = "SC_Chapter01";
            settings->DuplicateId = level;
            settings->Template = ConfigManager::Instance().FindDuplicateTemplate(level);
            settings->BattleMode = BattleMode::PVENormal;
            settings->SetNeedLoadSceneObject(true);
            OpenBattle<PVEPlayer>(settings);
            WaitFor("the battle", [] { return State() == BattleState::Playing; });
            const std::string name = "crowd-" + std::to_string(level);
            PVEPlayer& player = *GameManager::GetActivePlayer<PVEPlayer>();
            ZoneManager& zones = *player.GetZoneManager();
            int put = 0;
            // Cost is handed out ahead and again before each card, so that the placing doesn't
            // have to wait for the battle to earn it.
            player.AddCost(1000);
            m_platform.Run(0.3f);
            using Status = UIGameActorHeadView::ActorStatus;
            // The track points of all lanes, joined into one list in the order of the lanes.
            std::vector<Int2> lane;
            for (const auto& [id, l] : zones.Lanes())
                for (const Int2 c : zones.GetTrackPoints(id))
                    lane.push_back(c);
            // Free placement cells come first and points on the lanes after them. Cards try the
            // list from its start, so heroes go onto the lanes only where no placement cell takes
            // them. Here y runs below numberOfColumns and x below numberOfRows; y = 0 is left out.
            std::vector<Int2> cells;
            for (int y = 1; y < zones.numberOfColumns; ++y)
                for (int x = 0; x < zones.numberOfRows; ++x)
                    if (zones.Fits({x, y}, {1, 1}, AreaType::Placement) == FitStatus::Fits)
                        cells.push_back({x, y});
            // Every third lane point from index 3, without the last of the list: ten points give 3
            // and 6, while 9 is dropped. Written as i + 1 < size because size() - 1 would wrap
            // around on an empty list.
            for (size_t i = 3; i + 1 < lane.size(); i += 3)
                cells.push_back(lane[i]);
            for (const auto& card : GameManager::GetActiveScene<BattleScene>()->GameView()->Cards()) {
                // A place in the hand can be empty or have no actor yet; neither can be dragged.
                if (!card || !card->GetActor()) continue;
                player.AddCost(100);
                m_platform.Run(0.05f);
                // Goes through the cells until the card stops being Deployable. A drag that the
                // battle refuses leaves the status as it was, and then the next cell is tried.
                for (size_t i = 0; i < cells.size() && card->Status() == Status::Deployable; ++i) {
                    // The cells were gathered before anybody was put, so each is asked again. It
                    // is passed over only if it fits neither plainly nor as a placement cell.
                    if (zones.Fits(cells[i], {1, 1}) != FitStatus::Fits &&
                        zones.Fits(cells[i], {1, 1}, AreaType::Placement) != FitStatus::Fits)
                        continue;
                    Drag(*card, cells[i]);
                }
                put += card->Status() != Status::Deployable;
            }
            std::printf("%d heroes put\n", put);
            // Eight rounds of WatchBattle(8) with a shot after each second one, named 16s, 32s,
            // 48s and 64s. The pauses of the fourth round are not counted in these names.
            for (int i = 1; i <= 8; ++i) {
                player.OnCrystalHurt(-20);
                WatchBattle(8);
                if (i % 2 == 0) Shot(name + "-" + std::to_string(i * 8) + "s");
                // Halfway, after the 32s shot has been taken, so the warning and the picked hero
                // don't get into it.
                if (i == 4) {
                    GameManager::GetActiveScene<BattleScene>()->AddBossWarning(0, 203021);
                    m_platform.Run(1.2f);
                    Shot(name + "-warning");
                    // Taps the warning away. The count ends the loop after 20 * 0.4 = 8 s if it
                    // stays.
                    for (int k = 0; k < 20 && m_platform.IsShown("UIGameBossWarning"); ++k) {
                        m_platform.Tap(m_platform.At({200, 200}));
                        m_platform.Run(0.4f);
                    }
                    // Somebody picked: his range and his card.
                    for (const auto& card : GameManager::GetActiveScene<BattleScene>()->GameView()->Cards()) {
                        if (!card || !card->GetActor()) continue;
                        GameManager::GetActiveScene<BattleScene>()->GameView()->Pick(card->GetActor());
                        m_platform.Run(0.6f);
                        Shot(name + "-picked");
                        // Undoes the pick, so that the shots of the remaining rounds show the
                        // plain battle again.
                        GameManager::GetActiveScene<BattleScene>()->GameView()->Pick(nullptr);
                        m_platform.Run(0.6f);
                        break;
                    }
                }
            }
            Battle()->QuitBattle();
            for (int i = 0; i < 100 && !m_platform.IsShown("UIGameFinished/btnBack"); ++i)
                m_platform.Run(0.2f);
            // The button is tapped only if it came within the 20 s above; the wait for the lobby
            // then tells whether the battle was really left.
            if (m_platform.IsShown("UIGameFinished/btnBack")) m_platform.Tap("UIGameFinished/btnBack");
            // The next level is opened from here, so the lobby has to be back before this round
            // ends.
            WaitFor("lobby", [] { return SceneFlow::Current().IsLobbyActive(); });
            m_platform.Run(2);
            GoHome();
        });
}

TEST_F(Tour, Arena) {
    Strong();
    EnterVillage();
    m_platform.Tap("Lobby/bar/challenge");
    WaitUntilShown("UIChallenge/tower");
    m_platform.Run(1);
    Shot("trials");
    OpenScreen("UIPVP");
    WaitUntilShown("UIPVP/btnFight");
    m_platform.Run(1);
    Shot("arena");
    // Each popup is closed by its own button before the next one is asked for, because all of
    // these buttons belong to the arena screen underneath.
    Try("popups", [&] {
        m_platform.Tap("UIPVP/btnHelp");
        WaitUntilShown("UIPopupHelp/btnClose");
        m_platform.Run(0.4f);
        Shot("arena-help");
        m_platform.Tap("UIPopupHelp/btnClose");
        m_platform.Run(0.5f);
        m_platform.Tap("UIPVP/btnRewards");
        WaitUntilShown("UIPopupArenaRewards/btnOK");
        Shot("arena-rewards");
        m_platform.Tap("UIPopupArenaRewards/btnOK");
        m_platform.Run(0.5f);
        m_platform.Tap("UIPVP/btnRecord");
        WaitUntilShown("UIPopupArenaRecord/btnClose");
        Shot("arena-record");
        m_platform.Tap("UIPopupArenaRecord/btnClose");
        m_platform.Run(0.5f);
        m_platform.Tap("UIPVP/btnPosition");
        WaitUntilShown("UIPVPPositionBattle/btnBack");
        m_platform.Run(0.7f);
        Shot("arena-ladder");
        // Follows the ladder as far as the formation and turns round there without a fight. Two
        // taps on btnBack, the formation's and then the ladder's, lead back to the arena for the
        // steps below.
        m_platform.Tap("UIPVPPositionBattle/btnFight");
        WaitUntilShown("UIPopupMissionInfos/btnFight");
        Shot("arena-ladder-stage");
        m_platform.Tap("UIPopupMissionInfos/btnFight");
        WaitUntilShown("UIFormation/btnFight");
        m_platform.Run(0.5f);
        Shot("arena-formation");
        m_platform.Tap("UIFormation/btnBack");
        m_platform.Run(0.5f);
        m_platform.Tap("UIPVPPositionBattle/btnBack");
        m_platform.Run(0.5f);
    });
    m_platform.Tap("UIPVP/btnFight");
    WaitUntilShown("UIArenaChallengeList/btnChallenge");
    m_platform.Run(0.6f);
    Shot("arena-rivals");
    // Opened by its view model and not by a tap, and closed again before a rival is challenged.
    AskPopup<UIPopupArenaChallengeViewModel>();
    m_platform.Run(0.6f);
    Shot("arena-rivals-popup");
    Back();
    m_platform.Tap("UIArenaChallengeList/btnChallenge");
    WaitUntilShown("UILineup/btnFight");
    m_platform.Tap("UILineup/btnAutoFilling");
    m_platform.Run(0.6f);
    Shot("arena-lineup");
    // Stands between the filling and the fight: both popups are left by Back, so the lineup is on
    // top again when btnFight is tapped.
    Try("lineup-popups", [&] {
        m_platform.Tap("UILineup/btnEnemy");
        WaitUntilShown("UIPopupPlayerSummaryLite/btnClose");
        m_platform.Run(0.6f);
        Shot("arena-rival");
        Back();
        m_platform.Tap("UILineup/ours");
        WaitUntilShown("UIPopupArenaTeamBuff/btnClose");
        m_platform.Run(0.6f);
        Shot("arena-gains");
        Back();
    });
    m_platform.Tap("UILineup/btnFight");
    WaitFor("the battle", [] { return State() == BattleState::Playing; });
    // Defend isn't called in this test; the toggle is tapped once at the beginning and after that
    // the battle is just watched.
    m_platform.Tap("UIGame/toggleAuto");
    // The calls add up, 15 and then 30 more, which is why the second shot is named 45s. The third
    // call gives the battle up to 400 to end.
    WatchBattle(15);
    Shot("arena-battle-15s");
    WatchBattle(30);
    Shot("arena-battle-45s");
    WatchBattle(400);
    for (int i = 0; i < 100 && !m_platform.IsShown("UIGameFinished/btnBack"); ++i)
        m_platform.Run(0.2f);
    m_platform.Run(2);
    Shot("arena-result");
}

TEST_F(Tour, Trials) {
    Strong();
    EnterVillage();
    // Opens one of the trials from the lobby and returns when the object named by wait is shown.
    // It begins with a tap on the lobby's bar, so whoever calls it must be in the village.
    const auto open = [&](const char* button, const char* wait) {
        m_platform.Tap("Lobby/bar/challenge");
        WaitUntilShown("UIChallenge/tower");
        // The button's path only selects the handler that is pressed on UIChallenge:
        // "UIChallenge/maze/btnItem" contains "maze" and gives OnMazeClick. What matches none of
        // the words goes to the tower. If the button doesn't exist nothing is pressed, and the
        // wait below has to tell.
        if (m_platform.Find(button))
            m_platform.Press(
                "UIChallenge",
                std::string(button).find("supplies") != std::string::npos   ? "OnResourceChapterClick"
                : std::string(button).find("maze") != std::string::npos     ? "OnMazeClick"
                : std::string(button).find("survival") != std::string::npos ? "OnSurvivalChallengeClick"
                                                                            : "OnInfiniteTowerClick");
        WaitUntilShown(wait);
        m_platform.Run(1);
    };
    Try("tower", [&] {
        open("UIChallenge/tower/btnItem", "UITower/objButtonFight");
        Shot("tower");
        m_platform.Tap("UITower/btnRank");
        WaitUntilShown("UIPopupTowerRankList/objMyInfo/textFloor");
        Shot("tower-rank");
        Back();
        m_platform.Tap("UITower/objButtonFight");
        WaitUntilShown("UIPopupTowerLevelDetails/btnFight");
        Shot("tower-stage");
        // Also closes the popup of the stage, which is still open here.
        GoHome();
    });
    Try("maze", [&] {
        open("UIChallenge/maze/btnItem", "UIMaze/btnBack");
        Shot("maze");
        // A Try of its own, so that trouble with choosing or with the stage still reaches the
        // GoHome below and the next trial starts from the village.
        Try("maze2", [&] {
            m_platform.Tap("UIMaze/objBuffRoot/objItemBuff/face");
            m_platform.Run(0.4f);
            Shot("maze-chosen");
            m_platform.Tap("UIMaze/btnFight");
            WaitUntilShown("UIPopupMazeStageDetails/btnFight");
            Shot("maze-stage");
        });
        GoHome();
    });
    Try("survival", [&] {
        open("UIChallenge/survival/btnItem", "UISurvivalChallenge/btnFight");
        Shot("survival");
        m_platform.Tap("UISurvivalChallenge/btnRewards");
        WaitUntilShown("UIPopupSurvivalRewards/btnCollected");
        Shot("survival-rewards");
        Back();
        m_platform.Tap("UISurvivalChallenge/btnFight");
        WaitUntilShown("UIPopupSurvivalLevelDetails/btnFight");
        Shot("survival-stage");
        GoHome();
    });
    Try("supplies", [&] {
        open("UIChallenge/supplies/btnItem", "UIResourceChapter/btnEnter");
        Shot("supplies");
        m_platform.Tap("UIResourceChapter/btnEnter");
        // The supplies end in the same chapter screen as the map does, hence the object that is
        // awaited.
        WaitUntilShown("UIChapter/btnBack");
        m_platform.Run(1);
        Shot("supplies-chapter");
        GoHome();
    });
}

}  // namespace
}  // namespace VelmorGames
