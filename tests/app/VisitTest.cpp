/*
 * Plays the game with taps, keys and finger paths, and compares what is shown with the game's
 * model and the server's state. Each test gets a new server and a newly opened game from its
 * fixture. Trouble is made at the server: lost connections, a withheld reply, or no server at all.
 * Time passes only while frames are stepped, so a value that must be compared later is read before
 * the action that changes it. Where the error log is checked, it comes last and covers the whole
 * test.
 */
#include "app/Visit.h"
#include "features/lineup/UILineupViewModel.h"
#include "platform/ui/Label.h"
#include "protocol/battle.h"
#include "protocol/profile.h"
#include "session/interfaces/Tutorial.h"

namespace VelmorGames {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// The first card's name serves as a mark: another hero must open after scrolling, and the old name
// must be first again after the way back.
TEST_F(Visit, ShowsHeroesAndThings) {
    EnterHeroes();
    const auto first = [&] { return m_platform.TextOf("UIPack/cards/card/icon/textName"); };
    const std::string best = first();
    const Vec2 middle = test::TestPlatform::CentreOf(m_platform.Find("UIPack/list"));
    m_platform.Touch().Down(middle).MoveTo(middle + Vec2{0, 300}).MoveTo(middle + Vec2{0, 800}).Up();
    // The list gets a second to come to rest, so that the tap meets a card and doesn't just stop
    // the motion.
    m_platform.Run(1);
    m_platform.Tap(middle + Vec2{60, 0});
    WaitUntilShown("UICardDetails/objBtnInterfity");
    EXPECT_NE(best, m_platform.TextOf("UICardDetails/sign/textName"));
    m_platform.Key(Key::Back);
    WaitUntilShown("UIPack/cards/card");
    EXPECT_EQ(best, first());

    test::TestFinger finger = m_platform.Touch();
    // The tip belongs to the press: it must be there with the finger down and gone when it lifts,
    // with no frames stepped by the test in between.
    finger.Down(test::TestPlatform::CentreOf(m_platform.Find("Lobby/gold")));
    EXPECT_EQ("Coins", m_platform.TextOf("UIItemTips/txtTitle"));
    finger.Up();
    EXPECT_FALSE(m_platform.IsShown("UIItemTips"));

    m_platform.Tap("UIPack/btnPackAdd");
    WaitUntilShown("UIPopupPackAdd/btnSure");
    m_platform.Key(Key::Back);
    m_platform.Run(0.5f);
    EXPECT_FALSE(m_platform.IsShown("UIPopupPackAdd"));
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

// The hero's page stays open through the loss, and its button must work on the new session.
TEST_F(Visit, GoesOnAfterALostConnection) {
    EnterHero();
    const int level = ShownLevel();
    m_server->DropConnections();
    // The loss has to be seen first. Until then the state may still be that of the old connection,
    // and the wait for the session would end at once.
    WaitFor("the loss", [&] { return m_platform.IsShown("UITips"); });
    EXPECT_THAT(m_platform.TextOf("UITips"), HasSubstr("lost"));
    WaitFor("the session",
            [&] { return NetManager::Instance()->State() == NetManager::NetState::GameServerEstablished; });
    m_platform.Run(0.5f);
    m_platform.Tap("UICardDetails/objBtnInterfity");
    // The model is awaited before the label is read. EnterHero() opened the best hero, and one
    // level more keeps him at the front of the descending list.
    WaitFor("the hero's new level",
            [&] { return Me::Instance()->GetDescendCardListByLevel().front()->Level() == level + 1; });
    EXPECT_EQ(level + 1, ShownLevel());
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

TEST_F(Visit, SaysWhatStandsInTheWay) {
    // This replaces the constructor's answer before the test steps its first frame, so the first
    // login is already refused.
    m_platform.Sdk.On("login", [this] { m_platform.Sdk.Answer("didLoginCallback", R"({"status":3})"); });
    WaitUntilShown("Entry/btnStart");
    EXPECT_THAT(m_platform.TextOf("UITips"), HasSubstr("account"));

    m_platform.Sdk.On("login", [this] { m_platform.Sdk.Answer("didLoginCallback", R"({"status":0})"); });
    // The start button asks for the login again, and now gets the good answer.
    m_platform.Tap("Entry/btnStart");
    EnterVillage();
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

TEST_F(Visit, ShowsBulletinsWhereverThePlayerIs) {
    // Returns only when the line is gone. The next wait therefore can't be met by the news before
    // it, which matters most for the long one below, where only the line is awaited and not its
    // text.
    const auto tell = [&](const char* news) {
        m_server->Push(Protocol::S2CBulletinNtf{.Infos = {{.Content = news}}});
        WaitFor(news, [&] {
            return m_platform.IsShown("Bulletins/line") && m_platform.TextOf("Bulletins/line/text") == news;
        });
        WaitFor("its end", [&] { return !m_platform.IsShown("Bulletins/line"); });
    };
    EnterVillage();
    tell("The forge is open.");
    // The server goes on running, so the second piece of news shows that a reopened game receives
    // them too, this time over another screen.
    Restart();
    EnterHeroes();
    tell("The inn is full.");
    constexpr const char* LONG_NEWS =
        "The gates stay closed while the lamps are cleaned. Whoever is still outside should bring a "
        "lantern, warm socks and a good story.";
    m_server->Push(Protocol::S2CBulletinNtf{.Infos = {{.Content = LONG_NEWS}}});
    WaitFor("long news", [&] { return m_platform.IsShown("Bulletins/line"); });
    // Seven seconds after the line appears the label must be on page 1, which shows that a text of
    // this length is given in pages.
    m_platform.Run(7);
    EXPECT_EQ(1, m_platform.Find("Bulletins/line/text")->Get<platform::Label>()->Page());
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

TEST_F(Visit, OffersToTryAgainWhenTheServerIsGone) {
    EnterHero();
    const int level = ShownLevel();
    // Unlike DropConnections(), this leaves nothing to connect to until OpenServer() is called.
    m_server->Stop();
    WaitFor("the loss", [&] { return m_platform.IsShown("UITips"); });
    // The first tip must be gone, or the check after the tap could be met by the old one.
    WaitFor("the tip's end", [&] { return !m_platform.IsShown("UITips"); });
    m_platform.Tap("UICardDetails/objBtnInterfity");
    m_platform.Run(0.3f);
    EXPECT_THAT(m_platform.TextOf("UITips"), HasSubstr("lost"));
    EXPECT_EQ(level, ShownLevel()) << "nothing is promised that nobody has heard of";
    WaitUntilShown("UIPopupConfirm/btnOK");
    m_platform.Tap("UIPopupConfirm/btnOK");
    WaitUntilShown("Entry/btnStart");
    EXPECT_FALSE(m_platform.IsShown("UICardDetails"));
    // The new server takes the ports of the stopped one, so the game finds it without being told.
    // Its player is a new one.
    OpenServer();
    m_platform.Tap("Entry/btnStart");
    EnterVillage();

    // Where the server is back already, one press is enough.
    m_server->Stop();
    // No tap is needed to bring up the question this time. With the server back before the answer,
    // the way leads to the village without the start button.
    WaitUntilShown("UIPopupConfirm/btnOK");
    OpenServer();
    m_platform.Tap("UIPopupConfirm/btnOK");
    EnterVillage();
}

TEST_F(Road, LeadsFromTheMapThroughABattleToTheNextStage) {
    // Before the player enters, so that the game gets the heroes at their new level from the
    // server.
    TrainHeroes();
    EnterVillage();
    // Read before the battle: once this stage is won, NextStage() may name a later one.
    const int stage = NextStage();
    EnterChapter();
    GoToBattle(stage);
    Defend();
    LeaveResult("UIChapter/btnBack");
    EXPECT_TRUE(m_platform.IsShown("UIChapter/UnlockMissionEffect"))
        << "it's over before the map can be seen";
    EXPECT_GT(ProgressOf(*Map()->FindMission(stage)->GetStage()).star, 0);
    // The stage after it is taken to be the next number. It must be on the same map, as
    // FindMission() is used on the result unchecked.
    EXPECT_NE(Template::DuplicateTemplateX::State::kLock,
              ProgressOf(*Map()->FindMission(stage + 1)->GetStage()).state);

    m_platform.Run(2);  // the piece hops on
    EXPECT_NEAR(0,
                (m_platform.Find("UIChapter/piece")->Rect()->AnchoredPosition() -
                 Map()->FindMission(stage + 1)->Object()->Rect()->AnchoredPosition())
                    .y,
                1);

    // What came in meanwhile.
    m_server->Do(
        [](LocalServer::Game& game) { game.m_player.m_idleSince -= 7 * GameDefines::HOUR_OF_MILLISECONDS; });
    // The idle time now began seven hours earlier, so receiving must bring more than this amount.
    const int64_t gold = Me::Instance()->PlayerInfo->Gold();
    // A page that was closed before no longer listens.
    for (int visit = 0; visit < 2; ++visit) {
        // The first page is closed with Back, the second stays open for the receipt. If the closed
        // one still listened, one press could be answered twice.
        OpenScreen("UIRobotized");
        WaitUntilShown("UIRobotized/btnReceive");
        if (visit == 0) m_platform.Key(Key::Back);
        m_platform.Run(0.5f);
    }
    EXPECT_THAT(m_platform.TextOf("UIRobotized/textAddGold"), HasSubstr("/m"));
    m_platform.Tap("UIRobotized/btnReceive");
    CloseRewards();
    EXPECT_GT(Me::Instance()->PlayerInfo->Gold(), gold);
    EXPECT_FALSE(m_platform.IsShown("UIRobotized"));

    // The first chest's stars are there already.
    const int chapter = Me::Instance()->GetCurrentChapterId();
    // The lambda asks Me::Instance() at each call and returns a copy, so it also works after
    // Restart() has destroyed the old Me. A chapter from which nothing was picked gives an empty
    // list.
    const auto opened = [chapter] {
        const auto* const picked = Me::Instance()->PVE.ChapterRewardInfo.Find(chapter);
        return picked ? *picked : std::vector<int32_t>{};
    };
    EXPECT_THAT(opened(), IsEmpty());
    m_platform.Tap("UIChapter/itemBonus");
    CloseRewards();
    // The list holds the places of the opened chests, counted from 0.
    EXPECT_THAT(opened(), ElementsAre(0));

    // What lay below is there again, and the bar knows it.
    m_platform.Tap("UIChapter/btnBack");
    WaitUntilShown("UIMap/chapters/item");
    EXPECT_TRUE(ToggleOf("map")->isOn());

    Restart();
    EnterVillage();
    // The reopened game has nothing but the server's word for this, so the chest and the stars
    // below must have been kept there.
    EXPECT_THAT(opened(), ElementsAre(0));
    EnterChapter();
    EXPECT_GT(ProgressOf(*Map()->FindMission(stage)->GetStage()).star, 0);
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

// With a mouse and no patience: whoever can be paid for goes anywhere along the lane.
TEST_F(Road, TheLineupThatIsProposedWinsTheFirstBattle) {
    EnterVillage();
    m_platform.Tap("Lobby/btnPlay");
    WaitUntilShown("UIPopupMissionInfos/btnFight");
    m_platform.Tap("UIPopupMissionInfos/btnFight");
    WaitUntilShown("UILineup/btnFight");
    // Pressed without a connection, it begins as soon as that is back.
    m_server->DropConnections();
    // If the button were pressed before the game knows of the loss, this would not test a press
    // without a connection.
    WaitFor("the loss", [] { return !NetManager::IsConnected(); });
    m_platform.Tap("UILineup/btnFight");
    WaitFor("the battle", [] { return State() == BattleState::Playing; });
    Defend();
    WaitUntilShown("UIGameFinished/victoryView");
    m_platform.Tap({540, 150});  // it was meant for a card
    m_platform.Run(1);
    // A late tap beside the button must not close the result.
    EXPECT_TRUE(m_platform.IsShown("UIGameFinished/btnBack"));
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

// Both buttons of a defeat are tried in one visit. The second round starts from the heroes' screen
// where the first ended, as OpenScreen() needs no way through the bar.
TEST_F(Road, ADefeatLeadsToStrongerHeroes) {
    EnterVillage();
    struct Way {
        const char *m_button, *m_screen;
    };
    for (const Way& way : {Way{"UIGameFinished/btnTrain", "UIPack/cards/card"},
                           {"UIGameFinished/btnAdvance", "UICardAdvanced/btnBack"}}) {
        OpenScreen<UILineupViewModel>([](UILineupViewModel& lineup) {
            lineup.DuplicateId = 510206;
            lineup.BattleMode = BattleMode::PVENormal;
        });
        WaitUntilShown("UILineup/btnFight");
        m_platform.Tap("UILineup/btnFight");
        WaitFor("the battle", [] { return State() == BattleState::Playing; });
        // Quitting brings the defeat at once, without waiting for the lives to run out.
        Battle()->QuitBattle();
        WaitUntilShown(way.m_button);
        m_platform.Tap(way.m_button);
        WaitUntilShown(way.m_screen);
    }
}

TEST_F(Road, ALostBattleEndsThoughItsFirstReplyNeverComes) {
    EnterVillage();
    const int stage = NextStage();
    EnterChapter();
    GoToBattle(stage);
    const auto results = [&] {
        return m_server->CountRequests(Protocol::C2SDuplicateBattleEndReq::MESSAGE_ID);
    };
    // Set before the battle can end, so that it is the first reply that gets lost. Nobody is
    // deployed, so the battle is lost by itself.
    m_server->DropReplyTo(Protocol::C2SDuplicateBattleEndReq::MESSAGE_ID);
    WaitFor("the loss", [&] { return State() != BattleState::Playing; });
    WaitFor("the battle's result at the server", [&] { return results() > 0; });
    WaitFor("the result", [&] { return m_platform.IsShown("UIGameFinished/defeatView"); });
    // Two or more: the request whose reply was dropped, and at least one repetition that was
    // answered.
    EXPECT_LE(2, results());
    EXPECT_FALSE(m_platform.IsShown("UIGameFinished/objNextButton"));
    LeaveResult("UIChapter/btnBack");
    EXPECT_EQ(0, ProgressOf(*Map()->FindMission(stage)->GetStage()).star);
    EXPECT_EQ(Template::DuplicateTemplateX::State::kLock,
              ProgressOf(*Map()->FindMission(stage + 1)->GetStage()).state);
    // Errors are allowed here as long as each of them speaks of "Abort"; an empty log passes as
    // well.
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), testing::Each(testing::HasSubstr("Abort")));
}

TEST_F(Road, ALessonIsFoughtWithTheHeroesItGives) {
    EnterVillage();
    OpenScreen<UILineupViewModel>([](UILineupViewModel& lineup) {
        lineup.DuplicateId = 510000;
        lineup.BattleMode = BattleMode::PVENormal;
    });
    WaitUntilShown("UILineup/btnFight");
    const std::string given = m_platform.TextOf("UILineup/textSelectedNum");
    EXPECT_THAT(given, testing::StartsWith("3/"));
    // A tap on a taken seat must not send the hero away, so the number stays as it was.
    m_platform.Tap("UILineup/seat0");
    EXPECT_EQ(given, m_platform.TextOf("UILineup/textSelectedNum"));
    m_platform.Tap("UILineup/btnFight");
    WaitFor("the battle", [] { return State() == BattleState::Playing; });
    // Whoever knows all that says so.
    WaitUntilShown("UIStory/btnSkip");
    m_platform.Tap("UIStory/btnSkip");
    WaitUntilShown("UIPopupConfirm/btnOK");
    m_platform.Tap("UIPopupConfirm/btnOK");
    m_platform.Run(0.5f);
    EXPECT_FALSE(m_platform.IsShown("UIStory"));
    // One round only: enough to place a hero if one can be paid for, before the story breaks in
    // again.
    Defend(1);
    WaitUntilShown("UIStory/btnSkip");
    m_platform.Tap("UIStory");  // the rest of the text
    m_platform.Run(1);
    m_platform.Tap("UIStory/rectImage");
    // Ends with the battle, at the latest after 600 seconds. The lobby follows without a press on
    // the result.
    WatchBattle(600);
    WaitUntilShown("Lobby/btnPlay");
    EXPECT_EQ(3, ProgressOf(*ConfigManager::Instance().FindDuplicateTemplate(510000)).star);
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

// What templates may offer beside the usual buttons.
TEST_F(Road, HasOtherWaysIntoAStage) {
    EnterVillage();
    const int stage = NextStage();
    EnterChapter();
    m_platform.Press("UIChapter/btnBack", "OpenFarmationView", false);  // nobody has chosen a stage yet
    // Opens the stage's popup and leaves it open; the stage counts as chosen even after Back has
    // closed it, which the second press of OpenFarmationView relies on.
    const auto choose = [&] {
        m_platform.Tap(test::TestPlatform::CentreOf(Map()->FindMission(stage)->Object()));
        WaitUntilShown("UIPopupMissionInfos/btnFight");
    };
    choose();
    m_platform.Key(Key::Back);
    m_platform.Run(0.5f);
    m_platform.Press("UIChapter/btnBack", "OpenFarmationView", false);
    WaitUntilShown("UIFormation/btnFight");
    m_platform.Key(Key::Back);
    WaitUntilShown("UIChapter/btnBack");

    choose();
    // No battle has been started yet, so an end is refused with a tip.
    m_platform.Press("UIPopupMissionInfos/btnFight", "CtoSEnd");
    WaitFor("the refusal", [&] { return m_platform.IsShown("UITips"); });
    m_platform.Press("UIPopupMissionInfos/btnFight", "CtoSStart");
    WaitFor("the battle", [] { return State() == BattleState::Playing; });
    StoryBattles& battles = StoryBattles::Current();
    // The end is reported with the running battle's own token, without fighting it out. The stars
    // are read from the template, so no map has to be open.
    battles.BattleEnd({.DuplicateId = stage, .BattleToken = battles.BattleToken()});
    WaitFor("the stage's stars",
            [&] { return ProgressOf(*ConfigManager::Instance().FindDuplicateTemplate(stage)).star > 0; });
}

}  // namespace
}  // namespace VelmorGames
