/*
 * Takes battles against the waves through missing content, lost connections, a stopped server and
 * logins from elsewhere. Fight leads from the village through the chapter to the next stage, after
 * which a test disturbs the server at a chosen moment: in play, while the result is on its way, or
 * behind the loading view. The tests then check that the player always gets to some screen, with
 * the right music, no pause left over and no notice doubled.
 */
#include "app/Visit.h"
#include "battle/flow/PVEPlayer.h"
#include "battle/hud/OpenBattle.h"
#include "platform/content/Content.h"
#include "protocol/account.h"
#include "session/interfaces/SceneFlow.h"

namespace VelmorGames {
namespace {

using testing::Each;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

constexpr int32_t RESULT = Protocol::C2SDuplicateBattleEndReq::MESSAGE_ID;

class BattleVisit : public Road {
protected:
    // The first stage that isn't won yet, with nobody on its field.
    void Fight() {
        EnterVillage();
        EnterChapter();
        GoToBattle(NextStage());
    }
    // By somebody who looks at the screen: the loading view would lie over it.
    bool IsTold(std::string_view words) {
        return m_platform.IsShown("UITips") && !m_platform.IsShown("Loading_new") &&
               m_platform.TextOf("UITips").find(words) != std::string::npos;
    }
    // Stopped sounds stay in Played, so they are sifted out. What remains shows whether two pieces
    // sound at once or a battle's music has outlived it.
    std::vector<std::string> Music() const {
        std::vector<std::string> playing;
        for (const auto& sound : m_platform.Audio.Played) {
            const bool isMusic = sound.m_name == "Play_Battle" || sound.m_name == GameDefines::LOBBY_BGM;
            if (isMusic && !sound.m_isStopped) playing.push_back(sound.m_name);
        }
        return playing;
    }
};

TEST_F(BattleVisit, ATableThatCantBeLaidLeadsBackToTheVillage) {
    EnterVillage();
    std::string bare = *platform::Content::BuiltIn("Levels/510103");
    // Both names have 11 characters. Should the level no longer hold "Themes/teal", find gives
    // npos and replace throws, rather than leaving a copy that isn't broken.
    bare.replace(bare.find("Themes/teal"), 11, "Themes/none");
    m_platform.Content.Add("Levels/bare.xml", bare);
    struct Case {
        const char *m_scene, *m_level;
    };
    const Case cases[] = {
        {"SC_Chapter01", "Levels/missing"},
        {"SC_Chapter01", "Levels/bare"},
        {"SC_None", "Levels/510103"},
        {"SC_Chapter01", "Levels/510103"},  // whose cards and buttons are missing
    };
    // Holds for all four cases, but the last one has a good scene and level, so this alone can
    // stop it.
    m_platform.Content.Fail("UI/UIGame");
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_level);
        const auto settings = std::make_shared<PVESettings>();
        settings->LevelDesignPath = c.m_level;
        settings->Name = c.m_scene;
        OpenBattle<PVEPlayer>(settings);
        WaitFor("the tip", [&] { return IsTold("table"); });
        WaitUntilShown("Lobby/btnPlay");
        m_platform.Run(1);
        EXPECT_THAT(Music(), ElementsAre(GameDefines::LOBBY_BGM));
        // Otherwise the next case could take this tip for its own.
        WaitFor("the tip's end", [&] { return !m_platform.IsShown("UITips"); });
    }
    // Counts the lines of all four cases together, so adding or removing a case changes the
    // number.
    EXPECT_EQ(9u, m_platform.Log.Lines(LogKind::Error).size())
        << "what is missing, and which battle is called off";
}

TEST_F(BattleVisit, GoesOnWithoutItsConnection) {
    Fight();
    EXPECT_THAT(Music(), ElementsAre("Play_Battle"));
    m_server->DropConnections();
    const int time = Battle()->GameTime();
    m_platform.Run(2);
    // Game time is in milliseconds: two seconds have to bring more than 1500, which leaves some
    // slack but shows that play didn't stop with the connection.
    EXPECT_GT(Battle()->GameTime(), time + 1500);
    // And again when there is a result to tell.
    WaitFor("the loss", [&] { return State() != BattleState::Playing; });
    m_server->DropConnections();
    WaitFor("the result", [&] { return m_platform.IsShown("UIGameFinished/defeatView"); });
    EXPECT_THAT(Music(), IsEmpty());
    m_server->DropConnections();
    m_platform.Run(2);
    // A connection lost after the result has been told must not send the battle back to waiting
    // for it.
    EXPECT_EQ(BattleState::Result, State()) << "it has been told";
    LeaveResult("UIChapter/btnBack");
    EXPECT_THAT(Music(), ElementsAre(GameDefines::LOBBY_BGM));
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), Each(HasSubstr("Send request failed")));
}

TEST_F(BattleVisit, CountsThoughTheServerIsStartedAnewMeanwhile) {
    TrainHeroes();
    Fight();
    // Kept from before the win, since NextStage looks for a stage not yet won and would give
    // another one afterwards.
    const int stage = NextStage();
    WatchBattle(2);
    RestartServer();
    Defend();
    m_server->DropReplyTo(RESULT);
    // By now the server has the result and the client has no answer. Restarting at this point
    // makes the client deliver it to a server that was started anew.
    WaitFor("the result at the server", [&] { return m_server->CountRequests(RESULT) > 0; });
    RestartServer();
    LeaveResult("UIChapter/btnBack");
    EXPECT_GT(ProgressOf(*Map()->FindMission(stage)->GetStage()).star, 0);
}

TEST_F(BattleVisit, WaitsForAServerThatIsAway) {
    Fight();
    m_server->Stop();
    Battle()->QuitBattle();
    WaitFor("a word about it", [&] { return m_platform.IsShown("UITips"); });
    EXPECT_THAT(m_platform.TextOf("UITips"), HasSubstr("lost"));
    // Whoever thinks about leaving without the result has it after all.
    WaitUntilShown("UIPopupConfirm/btnCancel");
    RestartServer();
    WaitUntilShown("UIGameFinished/btnBack");
    // The popup goes without being answered, because the result has arrived after all.
    EXPECT_FALSE(m_platform.IsShown("UIPopupConfirm"));
}

TEST_F(BattleVisit, SaysWhenNobodyTakesItsResult) {
    Fight();
    m_server->Push(Protocol::S2CKickNtf{.Type = Protocol::S2CKickNtf::TypeEnum::Init});
    // Only when the session has really ended is the battle left, so its result finds nobody to
    // take it.
    WaitFor("the end of the session",
            [] { return NetManager::Instance()->State() == NetManager::NetState::Pending; });
    Battle()->QuitBattle();
    WaitUntilShown("UIPopupConfirm/btnOK");
    m_platform.Tap("UIPopupConfirm/btnOK");
    WaitUntilShown("Entry/btnEnter");
}

TEST_F(BattleVisit, CanBeLeftWhileItsResultIsAwaited) {
    Fight();
    // Without its answer the battle is still waiting when the other login is pushed.
    m_server->DropReplyTo(RESULT);
    Battle()->QuitBattle();
    WaitFor("the result at the server", [&] { return m_server->CountRequests(RESULT) > 0; });
    m_server->Push(Protocol::S2CKickNtf{.Type = Protocol::S2CKickNtf::TypeEnum::LoginConflict});
    WaitUntilShown("UIPopupConfirm/btnOK");
    m_platform.Tap("UIPopupConfirm/btnOK");
    WaitUntilShown("Entry/btnEnter");
}

TEST_F(BattleVisit, ALogoutOnTheWayIsToldAtItsEnd) {
    const auto fight = [] {
        const auto settings = std::make_shared<PVESettings>();
        settings->DuplicateId = 510103;
        settings->Template = ConfigManager::Instance().FindDuplicateTemplate(settings->DuplicateId);
        settings->LevelDesignPath = "Levels/510103";
        settings->Name = "SC_Chapter01";
        OpenBattle<PVEPlayer>(settings);
    };
    struct Case {
        const char* m_what;
        std::function<void()> m_go;
        float m_seconds;  // until somebody else logs in
    };
    // The delays place the login at different points of the way: at once, while the old scene is
    // still going, or 0.2 seconds on. The same fight serves for both of the first two.
    const Case cases[] = {
        {"the village goes", fight, 0},
        {"the battle comes", fight, 0.2f},
        {"the village comes", [] { SceneFlow::Current().OpenLobby(); }, 0.2f},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_what);
        EnterVillage();
        m_platform.Run(1);
        c.m_go();
        m_platform.Run(c.m_seconds);
        m_server->Push(Protocol::S2CKickNtf{.Type = Protocol::S2CKickNtf::TypeEnum::LoginConflict});
        m_platform.Run(0.1f);
        // Makes sure that the login has come in the middle of the way, for otherwise the case
        // would test nothing.
        EXPECT_TRUE(m_platform.IsShown("Loading_new"));
        WaitFor("the end of the way", [&] { return !m_platform.IsShown("Loading_new"); });
        // Long enough for a second notice to turn up, or for the first to be swept away by the new
        // scene. Exactly one has to be left.
        m_platform.Run(12);
        EXPECT_EQ(1u, UIMessageBoxController::Current().MessageBoxViewModels().size());
        EXPECT_THAT(m_platform.TextOf("UIPopupConfirm/txtConent"), HasSubstr("another device"));
        m_platform.Tap("UIPopupConfirm/btnOK");
        WaitUntilShown("Entry/btnEnter");
        // Back into the game, so that EnterVillage can begin the next case.
        m_platform.Tap("Entry/btnEnter");
    }
}

// The village's night had not yet fallen.
TEST_F(BattleVisit, LeavesTheMapFreeForWhoeverIsInAHurry) {
    Fight();
    Battle()->QuitBattle();
    WaitUntilShown("UIGameFinished/btnBack");
    m_platform.Tap("UIGameFinished/btnBack");
    // Being shown isn't enough: the button is tapped once input is no longer blocked as well.
    WaitFor("the chapter",
            [&] { return m_platform.IsShown("UIChapter/btnBack") && !UIViewManager::Instance()->IsBlock(); });
    m_platform.Tap("UIChapter/btnBack");
    WaitUntilShown("UIMap/chapters/item");
    m_platform.Run(1);
    m_platform.Tap("UIMap/chapters/item");
    WaitUntilShown("UIChapter/btnBack");
}

TEST_F(BattleVisit, ShowsInTheVillageWhatComesOnTheWayThere) {
    Fight();
    Battle()->QuitBattle();
    WaitUntilShown("UIGameFinished/btnBack");
    m_platform.Tap("UIGameFinished/btnBack");
    // First the old screens have to go and then the village's have to come. Waiting for true alone
    // could succeed at once, with the screens that are about to leave.
    for (const bool isThere : {false, true})
        WaitFor("the village's screens", [&] { return UIViewManager::Instance()->IsActive() == isThere; });
    m_server->Do([](LocalServer::Game& game) {
        LocalServer::Changes changes;
        game.GiveItem(LocalServer::PLAYER_EXP, 10'000, changes);
    });
    WaitUntilShown("UIPlayerLevelUp");
}

// The server never comes back, and its answer was under way.
TEST_F(BattleVisit, CanBeLeftWithoutItsResult) {
    Fight();
    m_server->DropReplyTo(RESULT);
    Battle()->QuitBattle();
    WaitFor("the result at the server", [&] { return m_server->CountRequests(RESULT) > 0; });
    m_server->Stop();
    // The first answer keeps waiting for the result, and so the question comes back; the second
    // gives it up. Until then the battle stays in Resettlement, and neither answer may leave the
    // game paused.
    for (const char* const answer : {"UIPopupConfirm/btnCancel", "UIPopupConfirm/btnOK"}) {
        m_platform.Run(25);
        WaitUntilShown(answer);
        EXPECT_EQ(BattleState::Resettlement, State());
        m_platform.Tap(answer);
        m_platform.Run(1);
        EXPECT_FALSE(GameKernel::IsPaused());
    }
    WaitUntilShown("Lobby/btnPlay");
}

TEST_F(BattleVisit, CanBeLeftWhileItStandsStill) {
    Fight();
    m_platform.Tap("UIGame/btnPause");
    WaitUntilShown("UIPopupConfirm/btnOK");
    // Another device has logged in: its notice lies above the question.
    m_server->Push(Protocol::S2CKickNtf{.Type = Protocol::S2CKickNtf::TypeEnum::LoginConflict});
    const auto& popups = GameKernel::Container().Resolve<UIMessageBoxController>()->MessageBoxViewModels();
    WaitFor("the notice", [&] { return popups.size() == 2; });
    m_platform.Run(1);
    // Both popups carry the same name, so a path could find the wrong button. The notice came last
    // and is answered through its own view model.
    popups.back()->DialogResultProperty.Set(DialogResult::OK);
    WaitUntilShown("Entry/btnEnter");
    // The question below had stopped the game, and leaving by way of the notice has to release
    // that too.
    EXPECT_FALSE(GameKernel::IsPaused());
    EXPECT_FALSE(m_platform.IsShown("UIPopupConfirm"));
}

}  // namespace
}  // namespace VelmorGames
