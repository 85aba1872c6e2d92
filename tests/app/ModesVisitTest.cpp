/*
 * Plays the modes beside the campaign and checks what a battle leaves behind. The longer tests
 * fight once with Defend and once without, and compare floor, gold, energy or record with what was
 * there before. The shorter ones open the result screen with a result made up for them, so they
 * need no battle. Enter prepares the server's data and stops at the list of challenges; from the
 * lineup on, SetOut, WaitForTheEnd and GoBack lead through the battle and out again.
 */
#include <gmock/gmock.h>

#include "app/Visit.h"
#include "battle/actors/Actor.h"
#include "battle/hud/UIGameFinished.h"
#include "features/modes/challenge/UIChallenge.h"
#include "features/modes/survival/UISurvivalChallenge.h"
#include "features/modes/tower/UITower.h"
#include "ui/widgets/UIItemIconComponent.h"

namespace VelmorGames {
namespace {

using testing::HasSubstr;
using testing::IsEmpty;

// Beside the campaign: supplies, tower and survival, each from the list of challenges into a battle and back.
class Challenges : public Road {
protected:
    // Somebody who has come far enough for all of them.
    void Enter(int heroLevel) {
        // Level 60 is for the tests that fight, level 1 for those that just look at a result. The
        // loops write stages 510101 to 510112 and 510201 to 510212 and leave others as they are.
        m_server->Do([heroLevel](LocalServer::Game& game) {
            game.m_player.m_level = 20;
            for (LocalServer::Hero& hero : game.m_player.m_heroes)
                hero.m_level = heroLevel;
            for (const int chapter : {510100, 510200}) {
                for (int stage = 1; stage <= 12; ++stage)
                    game.m_player.m_stages[chapter + stage] = {3, 1};
            }
        });
        EnterVillage();
        m_platform.Tap("Lobby/bar/challenge");
        WaitUntilShown("UIChallenge/tower");
    }
    // Each mode has its own way to the lineup; from there on the way is the same.
    void SetOut() {
        WaitUntilShown("UILineup/btnFight");
        m_platform.Tap("UILineup/btnFight");
        WaitFor("the battle", [] { return State() == BattleState::Playing; });
    }
    void WaitForTheEnd() {
        // Just watches. A battle that is to be won needs Defend before this.
        WatchBattle(1300);
        WaitUntilShown("UIGameFinished/btnBack");
    }
    void GoBack(const char* screen) {
        m_platform.Tap("UIGameFinished/btnBack");
        WaitUntilShown(screen);
    }
};

TEST_F(Challenges, TheTowerIsClimbedFloorByFloor) {
    Enter(60);
    m_platform.Tap("UIChallenge/tower/btnItem");
    WaitUntilShown("UITower/objButtonFight");
    // Asks the model each time, so that a floor climbed in between is seen.
    const auto current = [] {
        return GameKernel::Container().Resolve<UITowerController>()->Model()->CurrentDuplicateId;
    };
    const int floor = current();
    const auto fight = [&] {
        m_platform.Tap("UITower/objButtonFight");
        WaitUntilShown("UIPopupTowerLevelDetails/btnFight");
        m_platform.Tap("UIPopupTowerLevelDetails/btnFight");
        SetOut();
    };

    // Nobody defends, so this one is lost.
    fight();
    WaitForTheEnd();
    GoBack("UITower/objButtonFight");
    EXPECT_EQ(floor, current()) << "a lost floor is still to be climbed";

    const int64_t gems = Me::Instance()->PlayerInfo->Crystal();
    fight();
    Defend();
    WaitForTheEnd();
    GoBack("UITower/objButtonFight");
    EXPECT_EQ(floor + 1, current());
    // A floor may bring no gems, but it must not cost any.
    EXPECT_LE(gems, Me::Instance()->PlayerInfo->Crystal());
    EXPECT_TRUE(m_platform.IsShown("UITower/objClear"));

    m_platform.Tap("UITower/btnRank");
    WaitUntilShown("UIPopupTowerRankList/objMyInfo/textFloor");
    // Just one floor has been won, in the second fight.
    EXPECT_EQ("1", m_platform.TextOf("UIPopupTowerRankList/objMyInfo/textFloor"));
    EXPECT_EQ(Me::Instance()->RoleName, m_platform.TextOf("UIPopupTowerRankList/objMyInfo/textName"));
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

TEST_F(Challenges, SuppliesTakeEnergyAndBringGold) {
    Enter(60);
    m_platform.Tap("UIChallenge/supplies/btnItem");
    WaitUntilShown("UIResourceChapter/btnEnter");
    m_platform.Tap("UIResourceChapter/btnEnter");
    WaitUntilShown("UIChapter/btnBack");
    constexpr int FIRST = 530101;
    // Both are read once for two fights: the lost one must leave them as they are, the won one
    // must raise the gold and lower the energy.
    const int64_t gold = Me::Instance()->PlayerInfo->Gold();
    const int energy = Me::Instance()->PlayerInfo->Energy();

    GoToBattle(FIRST);
    WaitForTheEnd();
    GoBack("UIChapter/btnBack");
    EXPECT_EQ(gold, Me::Instance()->PlayerInfo->Gold());
    EXPECT_EQ(energy, Me::Instance()->PlayerInfo->Energy());

    GoToBattle(FIRST);
    Defend();
    WaitForTheEnd();
    GoBack("UIChapter/btnBack");
    // Ends the test on a wrong map, because the missions found below are used without a check.
    ASSERT_NE(nullptr, Map()->FindMission(FIRST)) << "back on another map";
    EXPECT_LT(gold, Me::Instance()->PlayerInfo->Gold());
    EXPECT_GT(energy, Me::Instance()->PlayerInfo->Energy());
    // The victory in 530101 must have opened 530102.
    EXPECT_NE(Template::DuplicateTemplateX::State::kLock,
              ProgressOf(*Map()->FindMission(FIRST + 1)->GetStage()).state);

    // The same fight again, by itself until the player takes over.
    m_platform.Tap(test::TestPlatform::CentreOf(Map()->FindMission(FIRST)->Object()));
    WaitUntilShown("UIPopupMissionInfos/objAutoFight");
    m_platform.Tap("UIPopupMissionInfos/objAutoFight");
    SetOut();
    const auto cards = [] { return GameManager::GetActiveScene<BattleScene>()->GameView()->Cards(); };
    // Goes by what the card shows; whether the actor agrees is checked further down.
    const auto isFighting = [](const auto& card) {
        return card->Status() == UIGameActorHeadView::ActorStatus::InCombat;
    };
    const auto countFighters = [&] { return std::ranges::count_if(cards(), isFighting); };
    EXPECT_TRUE(m_platform.IsShown("UIGame/btnTakeOver"));
    // Watches second by second until two are in combat, and gives up after 60 seconds.
    for (int seconds = 0; seconds < 60 && countFighters() < 2; ++seconds)
        WatchBattle(1);
    // Until then nobody else gives orders.
    UIGameView& hud = *GameManager::GetActiveScene<BattleScene>()->GameView();
    // Picking somebody in combat must not bring up btnPutOff as long as the battle plays by
    // itself.
    for (const auto& card : cards()) {
        if (isFighting(card)) hud.Pick(card->GetActor());
    }
    EXPECT_FALSE(m_platform.IsShown("UIGame/btnPutOff"));
    // Clears the choice, so that nobody is still picked when the player takes over.
    hud.Pick(nullptr);
    m_platform.Tap("UIGame/btnTakeOver");
    EXPECT_FALSE(m_platform.IsShown("UIGame/btnTakeOver"));
    // From now on only the player sends anybody in. He gives no order for five seconds, so the
    // number must stay the same.
    const auto fighters = countFighters();
    WatchBattle(5);
    EXPECT_EQ(fighters, countFighters());
    // Checked for those out of combat too, so a card that lags behind its actor shows up either
    // way.
    for (const auto& card : cards())
        EXPECT_EQ(isFighting(card), card->GetActor()->IsInCombat());
    Defend();
    WaitForTheEnd();
    WaitUntilShown("UIPopupConfirm/btnOK");  // whether to keep this one
    m_platform.Tap("UIPopupConfirm/btnOK");
    WaitUntilShown("UIGameFinished/btnBack");
    GoBack("UIChapter/btnBack");
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

TEST_F(Challenges, SurvivalKeepsTheBestRecordAndItsRewards) {
    Enter(60);
    m_platform.Tap("UIChallenge/survival/btnItem");
    WaitUntilShown("UISurvivalChallenge/btnFight");
    const auto fight = [&] {
        m_platform.Tap("UISurvivalChallenge/btnFight");
        WaitUntilShown("UIPopupSurvivalLevelDetails/btnFight");
        m_platform.Tap("UIPopupSurvivalLevelDetails/btnFight");
        SetOut();
    };
    // Works on the survival screen alone, and the text there must begin with a number.
    const auto record = [&] { return std::stoi(m_platform.TextOf("UISurvivalChallenge/textRecord")); };

    fight();
    Defend();
    WaitForTheEnd();
    GoBack("UISurvivalChallenge/btnFight");
    const int best = record();
    EXPECT_GE(best, 20);

    // Left undefended, so that it falls short of the first one.
    fight();
    WaitForTheEnd();
    GoBack("UISurvivalChallenge/btnFight");
    EXPECT_EQ(best, record()) << "a worse one counts for nothing";

    // What can't be collected stays to be collected.
    const auto refuse = [this](bool isRefusing) {
        // Takes 10,000 off the record at the server or gives it back: 20 becomes -9,980 and then
        // 20 again. The game isn't told and still offers the reward. Each call with true needs one
        // with false after it, or the record stays wrong.
        m_server->Do([isRefusing](LocalServer::Game& game) {
            game.m_player.m_survival[0].WipeNumber += isRefusing ? -10'000 : 10'000;
        });
    };
    m_platform.Tap("UISurvivalChallenge/btnRewards");
    WaitUntilShown("UIPopupSurvivalRewards/btnCollected");
    refuse(true);
    m_platform.Tap("UIPopupSurvivalRewards/btnCollected");
    WaitFor("the refusal", [&] { return m_platform.IsShown("UITips"); });
    // The refusal must neither mark the reward as collected nor remove the sign that something is
    // waiting.
    EXPECT_FALSE(m_platform.IsShown("UIPopupSurvivalRewards/objCollected"));
    EXPECT_TRUE(m_platform.IsShown("UISurvivalChallenge/objHotPoint"));

    refuse(false);
    m_platform.Tap("UIPopupSurvivalRewards/btnCollected");
    CloseRewards();
    EXPECT_TRUE(m_platform.IsShown("UIPopupSurvivalRewards/objCollected"));
    m_platform.Key(Key::Back);
    m_platform.Run(0.5f);
    EXPECT_THAT(m_platform.TextOf("UISurvivalChallenge/textRewards"), HasSubstr("1/"));
    // Opened a second time, to see that the mark belongs to the reward and not just to the popup
    // that collected it.
    m_platform.Tap("UISurvivalChallenge/btnRewards");
    WaitUntilShown("UIPopupSurvivalRewards/btnConfirm");
    EXPECT_TRUE(m_platform.IsShown("UIPopupSurvivalRewards/objCollected"));
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

TEST_F(Challenges, ASurvivalThatEndedEarlyIsNoVictory) {
    Enter(1);
    // No BattleResult and no SurvivalWipeMonster are set, so the screen has nothing that speaks of
    // a victory.
    OpenScreen<UIGameFinishedViewModel>([](UIGameFinishedViewModel& result) {
        result.BattleMode = BattleMode::PVESurvival;
        result.DuplicateId = 550101;
    });
    m_platform.Run(1);
    EXPECT_EQ(m_platform.TextOf("UIGameFinished/textVictory"), "Battle over");
}

TEST_F(Challenges, TheLastStepOfASurvivalBringsAnArtifact) {
    Enter(1);
    OpenScreen<UIGameFinishedViewModel>([](UIGameFinishedViewModel& result) {
        result.BattleMode = BattleMode::PVESurvival;
        result.DuplicateId = 550101;
        result.SurvivalWipeMonster = 150;
        // Added once, but expected in both rows below, each time with its data.
        result.AwardCollection.Add(Artifact::Create(700401));
    });
    m_platform.Run(1);
    for (const char* const row : {"objRewardsRoot", "rewardRoot"}) {
        // The row itself has to exist; just the icon inside it is checked for null.
        const auto* const artifact = m_platform.Find(Format("UIGameFinished/{0}", row))
                                         ->FirstInChildren<UIArtifactIconComponent>(true);
        EXPECT_TRUE(artifact && artifact->Data()) << row;
    }
}

TEST_F(Challenges, WhatARaidBringsBearsItsSign) {
    // Static, so that the lambdas can use it without a capture.
    static constexpr int RAID = 510155;
    // Goes before Enter, because Enter already leads into the village. 510155 isn't among the
    // stages written there, so it keeps its value.
    m_server->Do([](LocalServer::Game& game) { game.m_player.m_stages[RAID] = {1, 1}; });
    Enter(1);
    OpenScreen<UIGameFinishedViewModel>([](UIGameFinishedViewModel& result) {
        result.DuplicateId = RAID;
        result.BattleResult = BattleResult::Win;
        result.AwardCollection.Add(std::make_shared<PackItem>(LocalServer::GEMS, 3, -1));
    });
    m_platform.Run(1);
    EXPECT_TRUE(m_platform.IsShown("UIGameFinished/rewardRoot/imgTagRaid"));
}

}  // namespace
}  // namespace VelmorGames
