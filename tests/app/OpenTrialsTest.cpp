/*
 * Checks what the survival rewards, the maze, the arena and the tower show, and what the player
 * owns, after lost answers, refusals and a change of day. Lose lets the local server carry out a
 * request and cuts the connection before the answer arrives, while Refuse plants a reply code and
 * waits for the text of its reason. The tests change the server's data through m_server->Do, act
 * through screens or models, and compare what the game holds afterwards. Each of them ends by
 * asking for an empty error log.
 */
#include "app/Visit.h"
#include "features/modes/maze/UIMazeController.h"
#include "features/pvp/UIArenaChallengeList.h"
#include "framework/services/LanguageManager.h"
#include "framework/services/TimerUtil.h"
#include "session/model/DailyRefresh.h"
#include "session/requests/BattleRequests.h"

namespace VelmorGames {
namespace {

using testing::IsEmpty;

// What happens to trials that stay open: answers get lost, and days pass.
class OpenTrials : public Road {
protected:
    // The hundred counted challenges use up the free ones, so the rivals' screen shows a cost,
    // which OpenRivals waits for. All of it is set before the village is entered, so the game
    // starts from this data.
    void Enter() {
        m_server->Do([](LocalServer::Game& game) {
            game.m_player.m_level = 20;
            game.m_player.m_survival = {{.DulicateId = 550101, .WipeNumber = 10'000}};
            game.CountDeed(LocalServer::Deed::ArenaChallenge, 100);
        });
        EnterVillage();
    }
    void OpenRivals() {
        OpenScreen("UIPVP");
        WaitUntilShown("UIPVP/btnFight");
        m_platform.Tap("UIPVP/btnFight");
        WaitUntilShown("UIArenaChallengeList/objCost");
    }
    // The server does what the button asks for, but the game has to ask again.
    template <class Request>
    void Lose(const char* button) {
        constexpr int32_t REQUEST = Request::Request::MESSAGE_ID;
        SCOPED_TRACE(button);
        WaitUntilShown(button);
        const int before = m_server->CountRequests(REQUEST);
        // Counted from what was there before the tap, so earlier requests of the same kind don't
        // matter: with 2 before, the first wait ends at 3 and the second at 4.
        const auto isAsked = [&](int times) { return m_server->CountRequests(REQUEST) >= before + times; };
        // The order matters. The server is held before the tap, so the request is counted but not
        // answered, and it is released only after the connection is gone. Released earlier, its
        // answer could still arrive, and the game would have no reason to ask again.
        m_server->Hold();
        m_platform.Tap(button);
        WaitFor("the request", [&] { return isAsked(1); });
        m_server->DropConnections();
        m_server->Release();
        // The second request may be counted while its answer is still awaited, so both have to
        // hold.
        WaitFor("it again", [&] { return isAsked(2) && !IsServerAwaited(); });
        m_platform.Run(1);
    }
    struct No {
        int m_code;
        const char* m_text;  // its key, or its number
    };
    // The player hears why. `press` leads to the request.
    template <class Request>
    void Refuse(const std::function<void()>& press, std::initializer_list<No> reasons) {
        for (const No& no : reasons) {
            SCOPED_TRACE(Format("{0}: {1}", Request::Request::MESSAGE_ID, no.m_code));
            typename Request::Reply reply;
            // Replies have their own enums for the code; decltype picks the matching one, so that
            // the reasons can be written as plain numbers.
            reply.Code = static_cast<decltype(reply.Code)>(no.m_code);
            // The answer has to be in place before press sends the request, or the server would
            // give its own.
            m_server->AnswerNext<typename Request::Request>(reply);
            press();
            // atoi turns "101000129" into that number, but gives 0 for a key such as
            // "UI_MSG_NO_COMPLETE", which is then looked up by name.
            const int number = std::atoi(no.m_text);
            const std::string text =
                number ? LanguageManager::GetText(number) : LanguageManager::GetText(no.m_text);
            WaitFor(no.m_text, [&] {
                return m_platform.IsShown("UITips") &&
                       m_platform.TextOf("UITips").find(text) != std::string::npos;
            });
            // The tip has to be gone before the next reason is tried; otherwise the old text could
            // pass for the new one.
            WaitFor("its end", [&] { return !m_platform.IsShown("UITips"); });
        }
    }
    void Leave(const char* screen) {
        m_platform.Key(Key::Back);
        WaitFor("the way back", [&] { return !m_platform.IsShown(screen); });
        m_platform.Run(0.5f);
    }
};

TEST_F(OpenTrials, ALostAnswerClosesNoWayAndIsPaidOnce) {
    Enter();
    OpenScreen("UISurvivalChallenge");
    WaitUntilShown("UISurvivalChallenge/btnRewards");
    m_platform.Tap("UISurvivalChallenge/btnRewards");
    Lose<Network::SurvivalDulicateTaskPick>("UIPopupSurvivalRewards/btnCollected");
    EXPECT_TRUE(m_platform.IsShown("UIPopupSurvivalRewards/objCollected"));
    Leave("UIPopupSurvivalRewards");
    Leave("UISurvivalChallenge");

    OpenScreen("UIMaze");
    const auto maze = [] { return GameKernel::Container().Resolve<UIMazeController>()->Model(); };
    WaitFor("the maze", [&] { return maze() && maze()->LevelCollection.Count() > 0; });
    // The rooms are changed on the server alone, so the notice has to tell the game that the
    // round's six rooms are passed.
    m_server->Do([](LocalServer::Game& game) {
        for (size_t room = 0; room < 6; ++room)
            game.m_player.m_maze.Duplicates[room].IsPassed = true;
        game.Push(Protocol::S2CMazeInfoChangeNtf{.RefreshTime = game.m_player.m_maze.EndTime});
    });
    Lose<Network::MazeRoundReward>("UIMaze/objRoundReward");
    // The reward was asked for twice, yet the round may move on by only one, to 2.
    WaitFor("the second round", [&] { return maze()->RoundProperty.Value() == 2; });
    WaitUntilShown("UIMaze/btnFight");
    m_platform.Tap("UIMaze/objBuffRoot/objItemBuff/face");
    m_platform.Tap("UIMaze/btnFight");
    Lose<Network::MazeSelectBuff>("UIPopupMazeStageDetails/btnFight");
    WaitUntilShown("UILineup/btnFight");
    Leave("UILineup");
    Leave("UIMaze");

    OpenRivals();
    m_platform.Tap("UIArenaChallengeList/btnChallenge");
    WaitUntilShown("UILineup/btnAutoFilling");
    m_platform.Tap("UILineup/btnAutoFilling");
    // Two requests go out for one fight, so just one price may be missing afterwards: tickets
    // minus Price(), not minus twice that.
    const int64_t tickets = ArenaTickets::Owned();
    Lose<Network::PvpBattleBegin>("UILineup/btnFight");
    WaitFor("the battle", [] { return State() == BattleState::Playing; });
    EXPECT_EQ(tickets - ArenaTickets::Price(), ArenaTickets::Owned());
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

TEST_F(OpenTrials, TheMazeAndTheTicketsStayAsTheyWereWhenRefused) {
    constexpr const char* FAILED = "101000129";
    const auto maze = [] { return GameKernel::Container().Resolve<UIMazeController>()->Model(); };
    const auto tap = [this](const char* button) {
        WaitUntilShown(button);
        m_platform.Tap(button);
    };
    Enter();
    const int64_t gems = Me::Instance()->PlayerInfo->Crystal();
    const int crystals = Me::Instance()->PlayerInfo->ResetCrystal();
    // The first refusal meets the opening of the screen. The second goes through the model's
    // reload command, as the screen is already there by then.
    Refuse<Network::MazeOpen>([] { OpenScreen("UIMaze"); }, {{0, FAILED}});
    Refuse<Network::MazeOpen>([&] { maze()->ReloadCmd.Execute(); }, {{2, "UI_MAZE_MSG_OPEN_LIMIT"}});
    EXPECT_TRUE(maze()->LevelCollection.IsEmpty());
    // No answer is planted this time, so the server's own one fills the maze.
    maze()->ReloadCmd.Execute();
    WaitFor("the maze", [&] { return maze()->LevelCollection.Count() > 0; });

    // With false, the round's reward is still to be collected, which the refusals need. With true,
    // it counts as taken on the server, and the second round begins.
    const auto pass = [this](bool isPicked) {
        m_server->Do([isPicked](LocalServer::Game& game) {
            for (size_t room = 0; room < 6; ++room)
                game.m_player.m_maze.Duplicates[room].IsPassed = true;
            game.m_player.m_maze.RoundRewardItems[0].IsPicked = isPicked;
            game.Push(Protocol::S2CMazeInfoChangeNtf{.RefreshTime = game.m_player.m_maze.EndTime});
        });
    };
    pass(false);
    Refuse<Network::MazeRoundReward>([&] { tap("UIMaze/objRoundReward"); },
                                     {{0, FAILED}, {2, "UI_MSG_NO_COMPLETE"}, {3, "UI_MSG_ALREADY_PICKED"}});
    EXPECT_TRUE(m_platform.IsShown("UIMaze/objRoundReward"));

    pass(true);
    WaitFor("the second round", [&] { return maze()->RoundProperty.Value() == 2; });
    tap("UIMaze/objBuffRoot/objItemBuff/face");
    tap("UIMaze/btnFight");
    const int rule = maze()->SelectedLevel->DebuffProperty.Value();
    const auto change = [&] {
        tap("UIPopupMazeStageDetails/btnRefresh");
        tap("UIPopupMazeConfirm/btnConfirm");
    };
    Refuse<Network::MazeRefreshDebuff>(change, {{0, FAILED},
                                                {2, "UI_MSG_NOT_ENOUGH"},
                                                {3, "UI_MAZE_MSG_REFRESH_BUFF_LIMIT"},
                                                {4, "UI_MAZE_MSG_BUFF_ALREADY_PASSED"}});
    EXPECT_EQ(rule, maze()->SelectedLevel->DebuffProperty.Value());
    const auto goIn = [&] {
        // The popup may or may not be open after a refusal, so it is opened from the maze only
        // when it isn't shown.
        if (!m_platform.IsShown("UIPopupMazeStageDetails")) tap("UIMaze/btnFight");
        tap("UIPopupMazeStageDetails/btnFight");
    };
    Refuse<Network::MazeSelectBuff>(goIn, {{0, FAILED}, {2, "UI_MAZE_MSG_BUFF_ALREADY_PASSED"}});
    // Checked between two calls because the chosen buff has to outlast codes 0 and 2; nothing is
    // asked of it after code 3.
    EXPECT_NE(nullptr, maze()->TempBuff);
    Refuse<Network::MazeSelectBuff>(goIn, {{3, "UI_MAZE_MSG_BUFF_ALREADY_SELECTED"}});
    EXPECT_FALSE(m_platform.IsShown("UILineup"));
    Leave("UIMaze");

    OpenRivals();
    const auto buy = [] {
        GameKernel::Container()
            .Resolve<UIArenaChallengeListController>()
            ->Model()
            ->Rivals->BuyChallengeTicket(1);
    };
    // Buying goes through the model, without a button. Tickets and both kinds of crystals are
    // compared afterwards, so a refused purchase that still took payment would show.
    const int64_t tickets = ArenaTickets::Owned();
    Refuse<Network::PvpBuyChallengeNum>(buy, {{0, FAILED}, {2, "UI_MSG_NOT_ENOUGH"}});
    EXPECT_EQ(tickets, ArenaTickets::Owned());
    EXPECT_EQ(gems, Me::Instance()->PlayerInfo->Crystal());
    EXPECT_EQ(crystals, Me::Instance()->PlayerInfo->ResetCrystal());
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

TEST_F(OpenTrials, FriendsStandOnTheFloorsOfTheTower) {
    // The floors get their results before the player enters. The friends come from the server's
    // own data, as none are set here.
    m_server->Do([](LocalServer::Game& game) {
        for (int floor = 570001; floor <= 570007; ++floor)
            game.m_player.m_stages[floor] = {3, 1};
    });
    Enter();
    OpenScreen("UITower");
    WaitUntilShown("UITower/objFriend");
    m_platform.Tap("UITower/objFriend");
    WaitUntilShown("UIPopupTowerFriendsProgress/textName");
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

TEST_F(OpenTrials, ChallengesAreFreeAgainOnTheNextDay) {
    Enter();
    OpenRivals();
    // Both sides have to reach the new day: the server forgets the counted challenges first, then
    // the game's clock jumps to just after the next daily refresh. In the other order, the game
    // could ask while the old counts still stand.
    m_server->Do([](LocalServer::Game& game) { game.m_player.m_day.m_counts.clear(); });
    TimerUtil::SetServerTimeInfo(NextDailyRefresh() + 3000, TimerUtil::TimeZoneRawOffset());
    WaitUntilShown("UIArenaChallengeList/objFree");
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

}  // namespace
}  // namespace VelmorGames
