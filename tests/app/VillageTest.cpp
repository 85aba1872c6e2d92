/*
 * These tests play the lobby as a player would: they tap objects by path or by point, let
 * simulated time run, and then look at what is shown. A test calls EnterVillage before it touches
 * the screen, and the one that needs a prepared account changes the server's game before that
 * call. Changes at the server go through m_server->Do, and the client has to learn of them by its
 * own requests. Time passes just where a test runs, steps or waits, so the pauses between taps are
 * part of the scenario. Many tests end by reading the error log, which also catches faults that
 * leave no trace on the screen.
 */
#include "app/Visit.h"
#include "app/lobby/Lobby.h"
#include "app/lobby/mail/UIMailBox.h"
#include "battle/behaviours/Model.h"
#include "config/Kinds.h"
#include "features/idle/IdlePopups.h"
#include "features/idle/IdleRules.h"
#include "framework/services/TimerUtil.h"
#include "platform/ui/Button.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"
#include "protocol/chat_mail.h"
#include "server/Commands.h"
#include "session/interfaces/RedDots.h"
#include "session/interfaces/SceneFlow.h"
#include "ui/lists/UIWrapList.h"

namespace VelmorGames {
namespace {

using testing::HasSubstr;
using testing::IsEmpty;

// Adds to Visit the paths that are tapped in bulk and the way back to the bare village between two
// taps.
class Village : public Visit {
protected:
    // Paths as Find and Tap take them. The toolbox row's own button stands after the row's other
    // entries, so the first pass has tapped those before it changes the row.
    static constexpr const char* BUTTONS[] = {"Signs/forge",     "Signs/tower",   "Signs/inn",
                                              "Signs/market",    "Signs/post",    "Signs/tasks",
                                              "Signs/lamp",      "Signs/gate",    "Lobby/avatarComponent",
                                              "eventbox/events", "toolbox/pack",  "toolbox/friends",
                                              "toolbox/bounty",  "toolbox/link",  "toolbox/btnExpandCollapse",
                                              "Lobby/lineup",    "Lobby/btnPlay", "Lobby/chest",
                                              "chest/fast",      "bar/heroes",    "bar/map",
                                              "bar/challenge",   "bar/shop",      "bar/lobby"};

    // Message boxes go first, then the screens below them. It returns when no screen is left and
    // input is free again, so the caller can tap at once.
    void GoHome() {
        // A screen may ask something as soon as it is there.
        for (int i = 0; i < 2; ++i) {
            // Held by value and fetched anew in each round: closing a box may change the
            // controller's list during the loop, and the half second after it may bring another
            // box.
            const auto popups =
                GameKernel::Container().Resolve<UIMessageBoxController>()->MessageBoxViewModels();
            for (const auto& popup : popups)
                popup->DialogResultProperty.Set(DialogResult::Close);
            m_platform.Run(0.5f);
        }
        RevokeToBottom();
        // A screen count of zero is not enough. While the manager still blocks, the next tap could
        // be lost and the caller would test nothing.
        WaitFor("the village", [] {
            return UIViewManager::Instance()->GetScreensCount() == 0 && !UIViewManager::Instance()->IsBlock();
        });
        m_platform.Run(0.5f);
    }
};

TEST_F(Village, AnswersToEveryButton) {
    EnterVillage();
    for (const char* const button : BUTTONS) {
        SCOPED_TRACE(button);
        m_platform.Tap(button);
        m_platform.Run(0.3f);
        GoHome();
        // The point is worked out while the button is free. The second tap then lands on the same
        // spot without a frame between, as a hasty double tap does, whatever the first one has
        // begun to open.
        const Vec2 place = test::TestPlatform::CentreOf(m_platform.Find(button));
        m_platform.Tap(place);
        m_platform.Tap(place);
        GoHome();
        EXPECT_TRUE(ToggleOf("lobby")->isOn());
    }
    // Whoever leaves a screen at once wants no more answers.
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), testing::Each(HasSubstr("Abort")));

    // Stopped after the log has been checked, so that errors about the lost server do not count
    // against the first pass.
    m_server->Stop();
    for (const char* const button : BUTTONS) {
        // There is no GoHome here, so what earlier taps opened may lie over the button. Tapping
        // the point lets whatever is on top take it.
        m_platform.Tap(test::TestPlatform::CentreOf(m_platform.Find(button)));
        m_platform.Run(0.1f);
    }
    WaitUntilShown("UIPopupConfirm/btnOK");  // only the player can go on now
}

// Houses reach over the signs of those behind them.
TEST_F(Village, ASignNamesWhatItOpensFromTopToBottom) {
    EnterVillage();
    for (const char* const name : {"forge", "tower", "inn", "market", "post", "tasks", "lamp", "gate"}) {
        const SceneObject* const sign = m_platform.Find(std::string("Signs/") + name);
        const platform::Rect place = sign->Rect()->ScreenRect();
        // Two points on the sign's vertical middle line, near its two ends. With y = 200 and a
        // height of 100 they lie at 210 and 290, so a neighbour that covers just one end is
        // noticed.
        for (const float height : {0.1f, 0.9f}) {
            const Vec2 point{place.Centre().x, place.y + height * place.height};
            const SceneObject* const touched = platform::Input::TopmostAt(point);
            // A null result means that nothing would take the touch. It fails the check instead of
            // being dereferenced.
            EXPECT_TRUE(touched && touched->IsUnder(sign)) << name << " at " << height;
        }
    }
}

TEST_F(Village, AnUnfoldedRowShowsItsRedDots) {
    EnterVillage();
    m_platform.Tap("toolbox/btnExpandCollapse");
    m_platform.Run(1);
    SceneFlow::Current().OpenLobby();
    m_platform.Run(3);
    // The notice comes while the link is hidden, so the dot has to be right when the row unfolds
    // and cannot rely on the change reaching a visible object.
    RedDots::Current().SetNewNotice(NewNoticeType::MindlinkUnlock, 1);
    // The first tap folded the row, and that state is expected to outlast OpenLobby. Without this
    // check the second tap might fold the row instead of unfolding it.
    EXPECT_FALSE(m_platform.IsShown("toolbox/link"));
    m_platform.Tap("toolbox/btnExpandCollapse");
    m_platform.Run(1);
    EXPECT_TRUE(m_platform.IsShown("toolbox/link/notice/objHotPointNumber"));
}

TEST_F(Village, TellsWhatComesInBeforeTheFirstStageIsWon) {
    EnterVillage();
    // Set before the screen opens, so that it finds no won stage and has to fall back on the first
    // one.
    Me::Instance()->PVE.CurrentMainChapterPassDuplicateId = 0;
    OpenScreen("UIRobotized");
    WaitUntilShown("UIRobotized/textAddGold");
    const ConfigManager& config = ConfigManager::Instance();
    // The expected numbers come from the same rule and the loaded config, so a change of balance
    // does not break the test. A gold rate of 12 would have to read "+12/m".
    const IdleRates rates =
        IdleRatesOf(config.FindDuplicateTemplate(PVE::FIRST_STAGE), config.FindVIPLevelTemplate(0));
    EXPECT_EQ(Format("+{0}/m", rates.m_gold.value()), m_platform.TextOf("UIRobotized/textAddGold"));
    EXPECT_EQ(Format("+{0}/m", rates.m_heroExp.value()), m_platform.TextOf("UIRobotized/textAddHeroExp"));
    EXPECT_EQ(Format("+{0}/m", rates.m_playerExp.value()), m_platform.TextOf("UIRobotized/textAddPlayerEXP"));
}

TEST_F(Village, TheBarLeadsBackToWhatIsOpenBelow) {
    EnterVillage();
    constexpr std::pair<const char*, const char*> PANELS[] = {
        {"heroes", "UIPack"}, {"shop", "UIShop"}, {"map", "UIMap"}, {"challenge", "UIChallenge"}};
    for (const auto& first : PANELS) {
        // Four by four pairs with three taps each give 48 taps. Heroes, shop, heroes returns to a
        // panel opened earlier, while heroes three times must leave the open panel as it is.
        for (const auto& second : PANELS) {
            for (const auto& [toggle, screen] : {first, second, first}) {
                SCOPED_TRACE(std::string(first.first) + ", " + second.first);
                m_platform.Tap(ToggleOf(toggle)->Object());
                m_platform.Run(0.6f);
                EXPECT_TRUE(m_platform.IsShown(screen) && ToggleOf(toggle)->isOn()) << screen;
                // Two truth values that differ: exactly one of the lobby's power display and the
                // panel's own first object is on view, never both and never neither.
                EXPECT_NE(m_platform.IsShown("Lobby/power"),
                          m_platform.IsShown(std::string(screen) + "/first"));
            }
        }
    }
    // One Back has to be enough after the 48 taps, so the panels must not pile up as steps to go
    // back through.
    m_platform.Key(Key::Back);
    m_platform.Run(0.6f);
    EXPECT_TRUE(ToggleOf("lobby")->isOn());
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

TEST_F(Village, TheMapMarksTheChapterThatWasChosen) {
    EnterVillage();
    Me::Instance()->SetCurrentChapterId(0);
    m_platform.Tap("Lobby/bar/map");
    WaitUntilShown("UIMap/chapters/item");
    // Without this the last wait could be met by a mark that was there before the chapter was
    // chosen.
    ASSERT_FALSE(m_platform.IsShown("UIMap/chapters/item/objSelected"));
    m_platform.Run(1);
    m_platform.Tap("UIMap/chapters/item");
    WaitUntilShown("UIChapter/btnBack");
    m_platform.Run(1);
    m_platform.Tap("UIChapter/btnBack");
    WaitUntilShown("UIMap/chapters/item/objSelected");
}

// What a task leads to.
TEST_F(Village, OpensAnyScreenFromElsewhere) {
    EnterVillage();
    // Builds the view model from the screen's name and hands it to the active scene's panels, so
    // the request does not come from a tap on the bar.
    const auto jump = [](const std::string& screen) {
        const auto model = UIScreenController::CreateSubScreen(screen + "ViewModel");
        GameManager::GetActiveScene<ILobbyPanels>()->OpenScreen(screen, model, false);
    };
    jump("UIMap");
    WaitUntilShown("UIMap/chapters/item");
    EXPECT_TRUE(ToggleOf("map")->isOn());
    OpenScreen("UIMailBox");
    WaitUntilShown("UIMailBox/btnPickAll");
    jump("UIMap");  // it is open, below the post
    // The map was open already, so its being shown would prove little. That the post has gone
    // shows that the map was brought up from below it.
    WaitFor("the map", [&] { return !m_platform.IsShown("UIMailBox"); });
    EXPECT_TRUE(m_platform.IsShown("UIMap/chapters/item"));

    jump("UIRobotized");  // has no toggle
    WaitFor("the idle rewards", [] { return UIViewManager::Instance()->HasScreen("UIRobotizedController"); });
    m_platform.Run(0.5f);
    m_platform.Key(Key::Back);
    m_platform.Run(0.5f);
    // A screen without a toggle leaves the bar alone, so Back ends at the map with the map's
    // toggle still on.
    EXPECT_TRUE(ToggleOf("map")->isOn());
    GoHome();
    EXPECT_TRUE(ToggleOf("lobby")->isOn());
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

// As other scenes' templates may have them.
TEST_F(Village, IsLeftByTogglesThatStandElsewhere) {
    EnterVillage();
    // Pairs the name of a handler with an object whose appearance proves that the right screen has
    // come.
    constexpr struct {
        const char* m_handler;
        const char* m_shown;
    } TOGGLES[] = {
        {"OnCardToggleValueChanged", "UIPack/btnPackAdd"},
        {"OnFightToggleValueChanged", "UIMap/chapters/item"},
        {"OnChallengeToggleValueChanged", "UIChallenge"},
        {"OnManorToggleValueChanged", "UICardAdvanced"},
        {"OnMailBoxToggleValueChanged", "UIMailBox/btnPickAll"},
    };
    for (const auto& toggle : TOGGLES) {
        SCOPED_TRACE(toggle.m_handler);
        // The handler is addressed by its name on Home, so no such toggle has to stand in this
        // lobby.
        m_platform.Press("Home", toggle.m_handler, true);
        WaitUntilShown(toggle.m_shown);
        m_platform.Run(0.5f);
        m_platform.Press("Home", "OnLobbyToggleValueChanged", true);
        WaitFor("the village", [] { return UIViewManager::Instance()->GetScreensCount() == 0; });
    }
    EXPECT_TRUE(ToggleOf("lobby")->isOn());
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

TEST_F(Village, HasAHubWithShortWays) {
    EnterVillage();
    constexpr struct {
        const char *m_button, *m_opened;
    } WAYS[] = {
        {"btnQuest", "UITask"},
        {"btnMail", "UIMailBox"},
        {"btnPack", "UIItemPack"},
        {"btnFriend", "UIFriends"},
        {"btnShop", "UIShop"},
        {"btnEvents", "UIActivity"},
        {"btnArena", "UIFormation"},
        {"btnSupplies", "UIResourceChapter"},
        {"btnForge", "UICardAdvanced"},
        {"btnInn", "UIMateGroup"},
        {"btnBounty", "UIBounty"},
        {"btnLink", "UISpiritualLink"},
        {"btnGate", "UIHeroRetreat"},
        {"dynamicCanvas", "UIChapter"},
        {"btnFast", "UIPopupFastReward"},
    };
    for (const auto& way : WAYS) {
        // The hub is opened again for each way because GoHome has closed it together with the
        // screen it led to.
        OpenScreen("UILobby");
        WaitUntilShown("UILobby/btnQuest");
        m_platform.Run(0.5f);
        m_platform.Tap(std::string("UILobby/") + way.m_button);
        WaitUntilShown(way.m_opened);
        GoHome();
    }
    // Each also holds for an empty list, so a run without errors passes. One line that lacks
    // "Abort" is enough to fail.
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), testing::Each(HasSubstr("Abort")));
}

TEST_F(Village, LetsHeroesStandInItButNotFight) {
    EnterVillage();
    auto* const lobby = GameManager::GetActivePlayer<LobbyPlayer>();
    ASSERT_TRUE(lobby);
    Model* const hero = lobby->SpawnModel(Me::Instance()->GetDescendCardListByLevel().front());
    ASSERT_TRUE(hero);
    m_platform.Run(0.2f);
    lobby->RecycleActor(hero);
    m_platform.Run(0.2f);
    // This model is not recycled. It still stands when Restart runs below, which has to cope with
    // it.
    EXPECT_TRUE(lobby->SpawnModel(Me::Instance()->GetDescendCardListByLevel().back()))
        << "goes with the village";
    // No hero gives no model and one logged error. ElementsAre below accepts exactly that line, so
    // a second error from the calls around it would fail the test.
    EXPECT_FALSE(lobby->SpawnModel(nullptr));
    EXPECT_THROW(lobby->GetAttachRoot(), std::logic_error);
    EXPECT_THROW(lobby->OnRecvCmd(nullptr), std::logic_error);
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), testing::ElementsAre(HasSubstr("SpawnModel")));
    Restart();
    EnterVillage();
}

// The next one is ordered when the last one is there, also after an answer was lost.
TEST_F(Village, GetsTestLettersForDevelopers) {
    EnterVillage();
    const auto letters = [this] {
        size_t count = 0;
        // The count is filled through a reference and returned right after, so this relies on Do
        // having run the function before it returns.
        m_server->Do([&count](LocalServer::Game& game) { count = game.m_player.m_mails.size(); });
        return count;
    };
    const size_t before = letters();
    auto& post = *GameKernel::Container().Resolve<UIMailBoxController>();
    // The server still handles the first order and stores its letter; just the answer is lost. The
    // count must therefore stop at one more, since the next order waits for that answer.
    m_server->DropReplyTo(Protocol::C2SChatReq::MESSAGE_ID);
    post.GenerateDebugData();
    m_platform.Run(1);
    EXPECT_EQ(before + 1, letters());
    // Two waits in this order: right after the loss the client may not have noticed it yet, and
    // waiting for the session alone would then end at once.
    WaitFor("the end of the wait", [] { return IsServerAwaited(); });
    WaitFor("the session", [] { return !IsServerAwaited(); });
    m_platform.Run(5);
    const size_t sent = letters();
    post.GenerateDebugData();
    WaitFor("four letters", [&] { return letters() == sent + 4; });
    // The wait ends as soon as the fourth letter is there. The extra second shows that no fifth
    // one follows.
    m_platform.Run(1);
    EXPECT_EQ(sent + 4, letters());
}

TEST_F(Village, BringsThePost) {
    EnterVillage();
    // The box is emptied first so that just these two letters count below. The 500 that ends the
    // first command is the gold expected later; the second letter brings nothing.
    m_server->Do([](LocalServer::Game& game) {
        game.m_player.m_mails.clear();
        LocalServer::RunCommand(game, "@addmail Hello Welcome 10 6 601001 500");
        LocalServer::RunCommand(game, "@addmail News Nothing 10");
    });
    m_platform.Tap("Signs/post");
    WaitUntilShown("UIMailBox/btnPickAll");
    WaitFor("the letters", [&] { return m_platform.IsShown("UIMailBox/mails/txtTitle"); });
    // Nothing has been read or taken yet, so there is nothing that may be deleted.
    EXPECT_FALSE(m_platform.Find("UIMailBox/btnDeleteAll")->Get<platform::Button>()->Interactable());

    // Finds a row by its title, since the order of the letters is not relied on. FAIL leaves just
    // this lambda and not the test, so after a miss the next wait will fail as well.
    const auto read = [&](const char* title) {
        for (SceneObject* const letter : m_platform.Find("UIMailBox/mails")->Get<AnyWrapList>()->mChild()) {
            if (letter->FindDeep("txtTitle")->Get<platform::Label>()->Text() == title)
                return m_platform.Tap(letter);
        }
        FAIL() << title;
    };
    // Its gift can be taken although it has been read before.
    const int64_t gold = Me::Instance()->PlayerInfo->Gold();
    for (int i = 0; i < 2; ++i) {
        read("Hello");
        WaitUntilShown("UIPopupMailShow/btnPick");
        // Back closes the letter in the first round alone. In the second it stays open, because
        // the connection is dropped and the gift taken with it on view.
        if (i == 0) m_platform.Key(Key::Back);
        m_platform.Run(0.5f);
    }
    // Nor does it need the connection over which the letter came.
    m_server->DropConnections();
    WaitFor("the loss", [] { return IsServerAwaited(); });
    WaitFor("the session", [] { return !IsServerAwaited(); });
    m_platform.Tap("UIPopupMailShow/btnPick");
    WaitFor("the gift", [&] { return Me::Instance()->PlayerInfo->Gold() == gold + 500; });
    WaitUntilShown("UIPopupReward/textConstClickSpace");
    m_platform.Tap({540, 300});
    m_platform.Run(0.5f);

    // One without a gift is done with when it has been read.
    read("News");
    WaitUntilShown("UIPopupMailShow/txtContent");
    EXPECT_FALSE(m_platform.IsShown("UIPopupMailShow/btnPick"));
    m_platform.Tap({540, 60});
    m_platform.Run(0.5f);
    // By now one letter has been read and its gift taken, and the other has been read, so both may
    // go and the box ends up empty.
    m_platform.Tap("UIMailBox/btnDeleteAll");
    WaitFor("an empty box", [&] { return m_platform.IsShown("UIMailBox/objEmpty"); });
    m_platform.Tap("UIMailBox/btnPickAll");
    m_platform.Run(0.2f);
    EXPECT_THAT(m_platform.TextOf("UITips"), HasSubstr("nothing to collect"));

    // Gone at the server meanwhile.
    m_platform.Key(Key::Back);
    m_platform.Run(0.5f);
    m_server->Do([](LocalServer::Game& game) {
        LocalServer::RunCommand(game, "@addmail Hello Welcome 10 6 601001 500");
    });
    m_platform.Tap("Signs/post");
    WaitUntilShown("UIMailBox/mails/txtTitle");
    // Cleared after the client has listed the letter, so picking asks for something the server no
    // longer has. The client must accept that and show an empty box without logging an error.
    m_server->Do([](LocalServer::Game& game) { game.m_player.m_mails.clear(); });
    m_platform.Tap("UIMailBox/btnPickAll");
    WaitFor("an empty box", [&] { return m_platform.IsShown("UIMailBox/objEmpty"); });

    EXPECT_EQ("Just now", TimeSince(299'999));
    EXPECT_EQ("5 min ago", TimeSince(300'000));
    // The full hour still counts as minutes: 3,600,000 ms reads 60 min, and one more millisecond
    // turns it into 1 h. The five minutes above work the other way, with 300,000 already on the
    // far side.
    EXPECT_EQ("60 min ago", TimeSince(3'600'000));
    EXPECT_EQ("1 h ago", TimeSince(3'600'001));
    EXPECT_EQ("1 d left", TimeUntil(86'400'000));
    EXPECT_EQ("Expires soon", TimeUntil(-1));
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

TEST_F(Village, ShowsThePostWhereItWasRead) {
    EnterVillage();
    m_server->Do([](LocalServer::Game& game) {
        // Enough letters to make the list longer than its view, as otherwise there would be
        // nothing to scroll.
        for (int i = 0; i < 30; ++i)
            LocalServer::RunCommand(game, "@addmail News Nothing 10");
    });
    m_platform.Tap("Signs/post");
    WaitUntilShown("UIMailBox/btnPickAll");
    platform::ScrollView& letters = *m_platform.Find("UIMailBox/mails")->Get<AnyWrapList>()->Scroll();
    letters.SetVerticalPosition(0.5f);
    m_platform.Run(0.5f);
    // Opens whichever letter lies in the middle of the view at half height. Reading it must not
    // send the list back to its top.
    m_platform.Tap(letters.Object());
    WaitUntilShown("UIPopupMailShow/txtContent");
    m_platform.Key(Key::Back);
    m_platform.Run(0.5f);
    EXPECT_FLOAT_EQ(0.5f, letters.VerticalPosition());
}

// Behind it nobody would see it, and the popup's next tap would be paid for.
TEST_F(Village, AnnouncesANewLevelInFrontOfWhatBroughtIt) {
    // Done before EnterVillage, so the client starts with this experience. It is the sum of the
    // table's rows from 2 to the level after the present one: at level 3, rows 2, 3 and 4. The
    // free reward then brings the new level.
    m_server->Do([](LocalServer::Game& game) {
        int64_t& experience = game.m_player.m_items[LocalServer::PLAYER_EXP] = 0;
        for (int level = 1; level <= game.m_player.m_level; ++level)
            experience += int64_t(game.m_tables.m_playerLevels.Find(level + 1)->EXP);
    });
    EnterVillage();
    AskPopup<UIPopupFastRewardViewModel>();
    WaitUntilShown("UIPopupFastReward/btnFree");
    m_platform.Tap("UIPopupFastReward/btnFree");
    WaitUntilShown("UIPlayerLevelUp");
    // Hidden and not closed: once the level and the rewards have been dismissed, the same popup is
    // expected back.
    EXPECT_FALSE(m_platform.IsShown("UIPopupFastReward"));
    CloseRewards();
    EXPECT_TRUE(m_platform.IsShown("UIPopupFastReward"));
}

TEST_F(Village, KeepsItsGainsForItself) {
    EnterVillage();
    // Three in a row, so that more than the one on view has to be dropped when the player leaves
    // for the entry.
    for (int i = 0; i < 3; ++i)
        UIScreenController::ShowPopupBonus({std::make_shared<PackItem>(GameDefines::GOOD_ITEM_ID, 5, -1)});
    WaitUntilShown("UIPopupReward");
    SceneFlow::Current().OpenEntry();
    WaitUntilShown("Entry/btnEnter");
    EXPECT_FALSE(UIViewManager::Instance()->HasPopup());
}

TEST_F(Village, FollowsTheServersClockAfterANightsSleep) {
    EnterVillage();
    // The clock is moved forward and back, since a correction that works one way need not work the
    // other.
    for (const int64_t jump :
         {8 * GameDefines::HOUR_OF_MILLISECONDS, -2 * GameDefines::HOUR_OF_MILLISECONDS}) {
        m_platform.Run(12);
        m_platform.SetLocalTime(DateTime::FromUnixMs(Application::UtcTimeMs() + jump));
        m_platform.Run(12);
        // The slack is 100 ms while the jumps are hours long, so a clock that kept its old offset
        // would miss by far. Milliseconds since 1970 fit into a double without loss.
        EXPECT_NEAR(double(Application::UtcTimeMs()), double(TimerUtil::CurDateTimeUnix()), 100);
    }
}

TEST_F(Village, IsThereAsSoonAsTheNightBeforeItLifts) {
    EnterVillage();
    m_platform.Run(1);
    const SceneObject* const camera = m_platform.Find("Village/Camera");
    const auto* const night = m_platform.Find("Lobby/nightBehindPanels")->Get<platform::Image>();
    ASSERT_TRUE(camera && night);
    m_platform.Tap("bar/heroes");
    m_platform.Run(1);
    // The village is not drawn while a panel covers it. This also makes sure that the check at the
    // end sees the camera switched on again.
    EXPECT_FALSE(camera->IsActive());
    m_platform.Tap("bar/lobby");
    // Stops once the cover begins to let light through. The camera must be on by then, or the
    // player would look through the cover at nothing.
    EXPECT_TRUE(m_platform.RunUntil([night] { return night->Alpha() < 1; }));
    EXPECT_TRUE(camera->IsActive());
}

TEST_F(Village, CanBeTouchedHoweverQuicklyScreensComeAndGo) {
    EnterVillage();
    const SceneObject* const night = m_platform.Find("Lobby/nightBehindScreens");
    ASSERT_TRUE(night);
    for (int frames = 1; frames < 8; ++frames) {
        for (const char* const screen : {"UIPVP", "UITower", "UIFormation"}) {
            OpenScreen(screen);
            for (int i = 0; i < frames; ++i)
                m_platform.Step();
            RevokeToBottom();
            // Gives 1 to 6 frames, and none when frames is 7, so in the last round the next screen
            // opens with no frame after the previous one was revoked.
            for (int i = 0; i < frames % 7; ++i)
                m_platform.Step();
        }
        GoHome();
        m_platform.Run(1);
        // Counts the frames in which the cover is active, after a second in which a fade may end.
        // Twenty looks also catch a cover that flickers, which a single one could miss.
        int dark = 0;
        for (int i = 0; i < 20; ++i, m_platform.Step())
            dark += night->IsActive();
        EXPECT_EQ(0, dark) << frames;
    }
}

}  // namespace
}  // namespace VelmorGames
