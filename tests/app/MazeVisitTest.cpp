/*
 * Leads a player through the maze while the tests change its data at the local server. The fixture
 * brings him there, puts rooms behind him, and takes him from the choice of a blessing into a
 * battle and back. Pass and endIn push their changes to the game; the test of refusals also makes
 * changes without a push, so that game and server disagree. Rooms are counted from 0 in the
 * server's data and from 1 in CurrentLevel, and a round has six, so index 6 is the first room of
 * the second round.
 */
#include "app/Visit.h"
#include "features/modes/maze/UIMazeController.h"
#include "platform/ui/Button.h"

namespace VelmorGames {
namespace {

using testing::HasSubstr;
using testing::IsEmpty;

class MazeVisit : public Road {
protected:
    // Resolved at each call, so the tests needn't keep a model across screens.
    static UIMazeViewModel& Maze() { return *GameKernel::Container().Resolve<UIMazeController>()->Model(); }

    void WaitForMaze() {
        WaitUntilShown("UIMaze/btnBack");
        // The screen can be up before its rooms have come.
        WaitFor("the rooms", [] { return Maze().LevelCollection.Count() > 0; });
        m_platform.Run(0.5f);
    }
    void EnterMaze() {
        // Done before the village is entered, so nothing has to be pushed as in Pass.
        m_server->Do([](LocalServer::Game& game) {
            for (int stage = 510101; stage <= 510112; ++stage)
                game.m_player.m_stages[stage] = {3, 1};
            for (int stage = 510201; stage <= 510212; ++stage)
                game.m_player.m_stages[stage] = {3, 1};
            game.m_player.m_level = 30;
        });
        EnterVillage();
        m_platform.Tap("Lobby/bar/challenge");
        WaitUntilShown("UIChallenge/maze/btnItem");
        m_platform.Tap("UIChallenge/maze/btnItem");
        WaitForMaze();
    }
    // As if `passed` rooms lay behind the player; he is told.
    void Pass(size_t passed, bool isFirstPicked = false) {
        // A copy, which stays as it was while the collection is filled anew.
        const auto before = Maze().LevelCollection.Items();
        m_server->Do([=](LocalServer::Game& game) {
            auto& maze = game.m_player.m_maze;
            // Marks rooms as passed but takes none back, and `passed` must not exceed the rooms
            // there are. Each gets blessing 0, so Pass(5) leaves five blessings and the player
            // before room 6.
            for (size_t i = 0; i < passed; ++i) {
                maze.Duplicates[i].IsPassed = true;
                maze.Duplicates[i].SelectBuffIndex = 0;
            }
            // Written each time, so a call without the argument also takes back an earlier
            // picking. The second round needs six passed rooms and this reward picked.
            maze.RoundRewardItems[0].IsPicked = isFirstPicked;
            game.Push(Protocol::S2CMazeInfoChangeNtf{.RefreshTime = maze.EndTime});
        });
        WaitFor("the maze anew", [&] { return Maze().LevelCollection.Items() != before; });
        WaitUntilShown("UIMaze/btnBack");
    }
    void Choose() {
        m_platform.Tap("UIMaze/objBuffRoot/objItemBuff/face");
        m_platform.Run(0.2f);
    }
    // Counts on a chosen blessing. After a lost battle the earlier choice still holds and needn't
    // be made again.
    void GoIn() {
        m_platform.Tap("UIMaze/btnFight");
        WaitUntilShown("UIPopupMazeStageDetails/btnFight");
        m_platform.Tap("UIPopupMazeStageDetails/btnFight");
        WaitUntilShown("UILineup/btnFight");
        m_platform.Tap("UILineup/btnFight");
        WaitFor("the battle", [] { return State() == BattleState::Playing; });
    }
    // Whether the button is the one for a retry or for going back, the way has to end in the maze.
    void Return(const char* button) {
        WaitFor("the result", [&] { return m_platform.IsShown("UIGameFinished/btnBack"); });
        m_platform.Run(2);
        EXPECT_FALSE(m_platform.IsShown("UIGameFinished/objNextButton"))
            << "the way on leads through the maze";
        m_platform.Tap(button);
        WaitForMaze();
    }
};

TEST_F(MazeVisit, LeadsThroughALostAndAWonBattleToTheChestAndTheSecondRound) {
    EnterMaze();
    EXPECT_EQ(1, Maze().CurrentLevel);
    EXPECT_TRUE(m_platform.IsShown("UIMaze/timerCountdown"));
    m_platform.Tap("UIMaze/btnChest");
    m_platform.Run(0.2f);
    EXPECT_TRUE(m_platform.IsShown("UITips")) << "it is too early for the chest, which says so";

    // The round's last room is an easy one.
    m_server->Do([](LocalServer::Game& game) {
        // Not pushed here: Pass tells the game about it together with its own change, so this goes
        // first.
        auto& rooms = game.m_player.m_maze.Duplicates;
        rooms[5].DuplicateId = rooms[0].DuplicateId;
    });
    Pass(5);
    EXPECT_EQ(6, Maze().CurrentLevel);
    EXPECT_THAT(m_platform.TextOf("UIMaze/textHint"), HasSubstr("Choose"));
    Choose();
    m_platform.Tap("UIMaze/btnBag");
    m_platform.Run(0.2f);
    m_platform.Key(Key::Back);
    m_platform.Run(0.2f);
    GoIn();
    // Nobody defends and the heroes aren't trained yet, so this battle is lost.
    WatchBattle(900);
    Return("UIGameFinished/objRetryButton");
    EXPECT_EQ(6, Maze().CurrentLevel);
    // Five come from Pass, and the sixth was chosen before the battle.
    EXPECT_EQ(6u, Maze().MazeBuffs().size()) << "the blessing was kept";

    TrainHeroes();
    GoIn();
    Defend();
    Return("UIGameFinished/btnBack");
    m_platform.Tap("UIMaze/btnChest");
    CloseRewards();
    WaitFor("the second round", [] { return Maze().RoundProperty.Value() == 2; });
    EXPECT_FALSE(m_platform.IsShown("UIMaze/objRoundReward"));
    m_platform.Run(0.5f);
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

TEST_F(MazeVisit, LeadsToTheSecretClubAndBack) {
    EnterMaze();
    m_platform.Tap("UIMaze/btnMysteryTour");
    WaitUntilShown("UIShop/viewPurchase");
    m_platform.Tap("Lobby/bar/challenge");
    WaitUntilShown("UIChallenge/maze/btnItem");
}

// Reset crystals change a room's rule, and can be turned into gems.
TEST_F(MazeVisit, SpendsResetCrystals) {
    const auto crystals = [] { return Me::Instance()->PlayerInfo->ResetCrystal(); };
    EnterMaze();
    Pass(6, true);
    EXPECT_EQ(2, Maze().RoundProperty.Value());
    const int owned = crystals();
    // One is spent on the rule, and at least one more must be left to exchange.
    ASSERT_GT(owned, 1);

    Choose();
    m_platform.Tap("UIMaze/btnFight");
    WaitUntilShown("UIPopupMazeStageDetails/btnRefresh");
    const std::string rule = m_platform.TextOf("UIPopupMazeStageDetails/textDebuffEffect");
    m_platform.Tap("UIPopupMazeStageDetails/btnRefresh");
    WaitUntilShown("UIPopupMazeConfirm/btnConfirm");
    m_platform.Tap("UIPopupMazeConfirm/btnConfirm");
    // Ends when the text differs from the old one, so the crystals are counted after the change
    // has arrived.
    WaitFor("another rule",
            [&] { return m_platform.TextOf("UIPopupMazeStageDetails/textDebuffEffect") != rule; });
    EXPECT_EQ(owned - 1, crystals());
    m_platform.Run(0.5f);
    m_platform.Key(Key::Back);
    m_platform.Run(0.5f);

    const int64_t gems = Me::Instance()->PlayerInfo->Crystal();
    m_platform.Tap("UIMaze/btnExchange");
    WaitUntilShown("UIPopupMazeConfirm/btnConfirm");
    m_platform.Tap("UIPopupMazeConfirm/btnConfirm");
    EXPECT_TRUE(m_platform.IsShown("UIPopupMazeConfirm")) << "nothing was chosen yet";
    // Two taps more than there are crystals left. With 3 at first, 2 remain, 4 taps still show 2,
    // and these bring 2 * 20 = 40 gems.
    for (int i = 0; i < owned + 1; ++i)
        m_platform.Tap("UIPopupMazeConfirm/btnPlus");
    EXPECT_EQ(std::to_string(owned - 1), m_platform.TextOf("UIPopupMazeConfirm/textExchangeCount"));
    m_platform.Tap("UIPopupMazeConfirm/btnConfirm");
    CloseRewards();
    EXPECT_EQ(0, crystals());
    EXPECT_EQ(gems + 20 * (owned - 1), Me::Instance()->PlayerInfo->Crystal());
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

TEST_F(MazeVisit, NothingChangesWhenTheServerRefuses) {
    // Also waits until the tip is gone: the same words come twice below, and the first tip must
    // not pass for the second.
    const auto waitForTip = [&](const char* words) {
        WaitFor(words, [&] {
            return m_platform.IsShown("UITips") &&
                   m_platform.TextOf("UITips").find(words) != std::string::npos;
        });
        WaitFor("the tip's end", [&] { return !m_platform.IsShown("UITips"); });
    };
    EnterMaze();
    Pass(6);
    // He hasn't been there after all.
    m_server->Do([](LocalServer::Game& game) { game.m_player.m_maze.Duplicates[5].IsPassed = false; });
    // The game still believes that all six rooms are passed, so it is the server that refuses.
    m_platform.Tap("UIMaze/objRoundReward");
    waitForTip("finished");
    EXPECT_TRUE(m_platform.IsShown("UIMaze/objRoundReward"));

    // Room 6 counts as passed again, and with the reward picked the second round begins.
    Pass(6, true);
    Choose();
    const int debuff = Maze().SelectedLevel->DebuffProperty.Value();
    // This is the room he stands before. The game isn't told, so it asks for the new rule and for
    // the fight, and both are refused.
    m_server->Do([](LocalServer::Game& game) { game.m_player.m_maze.Duplicates[6].IsPassed = true; });
    m_platform.Tap("UIMaze/btnFight");
    WaitUntilShown("UIPopupMazeStageDetails/btnRefresh");
    m_platform.Tap("UIPopupMazeStageDetails/btnRefresh");
    WaitUntilShown("UIPopupMazeConfirm/btnConfirm");
    m_platform.Tap("UIPopupMazeConfirm/btnConfirm");
    waitForTip("behind you");
    EXPECT_EQ(debuff, Maze().SelectedLevel->DebuffProperty.Value());
    m_platform.Tap("UIPopupMazeStageDetails/btnFight");
    waitForTip("behind you");
    // A refused start must not use up the chosen blessing.
    EXPECT_NE(nullptr, Maze().TempBuff);
    EXPECT_FALSE(m_platform.IsShown("UILineup"));
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

TEST_F(MazeVisit, ClosesInTimeAndOpensAnew) {
    EnterMaze();
    Pass(2);
    Choose();
    // Sets the end by the server's clock and tells the game; a negative time puts it in the past.
    const auto endIn = [this](int64_t ms) {
        m_server->Do([ms](LocalServer::Game& game) {
            game.m_player.m_maze.EndTime = game.Now() + ms;
            game.Push(Protocol::S2CMazeInfoChangeNtf{.RefreshTime = game.m_player.m_maze.EndTime});
        });
    };
    // The button must exist by then, since what Find returns is used at once.
    const auto canGoIn = [this] {
        return m_platform.Find("UIMaze/btnFight")->Get<platform::Button>()->Interactable();
    };
    endIn(60'000);
    WaitFor("another end", [&] { return m_platform.TextOf("UIMaze/timerCountdown").starts_with("00:"); });
    WaitUntilShown("UIMaze/btnFight");
    Choose();
    EXPECT_TRUE(canGoIn());
    // One second more than the whole minute, so the end has passed however long the steps before
    // took.
    m_platform.Run(61);
    EXPECT_THAT(m_platform.TextOf("UIMaze/textHint"), HasSubstr("closed"));
    EXPECT_FALSE(canGoIn());

    endIn(-1);
    // After Pass(2) the player stood before room 3, so being at room 1 again means a new maze.
    WaitFor("a new maze", [] { return Maze().CurrentLevel == 1 && !Maze().IsEnd(); });
    WaitUntilShown("UIMaze/btnFight");
    // Twelve would mean that the second filling was added to the first.
    EXPECT_EQ(6, Maze().LevelCollection.Count()) << "the new maze's push fills it a second time";
    Choose();
    EXPECT_TRUE(canGoIn());
}

}  // namespace
}  // namespace VelmorGames
