/*
 * Walks through the arena as a player would, from its hub to ranks, rivals, lineups, fights and
 * recordings, and up the ladder whose places are stages numbered from 540101. One way leads from
 * the hub over the list of rivals to UILineup, the other over UIPVPPositionBattle and the mission
 * popup to UIFormation. Results written to the server before EnterVillage are what the game starts
 * from, and ProgressOf then tells the state it gives to a place. Some tests also fight, restart
 * the game, drop the connection or make an answer or a view fail on the way.
 */
#include "app/Visit.h"
#include "battle/arena/PVPPlayer.h"
#include "features/lineup/UILineupViewModel.h"
#include "features/pvp/UIArenaChallengeList.h"
#include "features/pvp/UIPVP.h"
#include "features/pvp/UIPVPPositionBattle.h"
#include "session/interfaces/SceneFlow.h"
#include "ui/core/Screens.h"

namespace VelmorGames {
namespace {

using testing::IsEmpty;

class ArenaMenus : public Road {};

TEST_F(ArenaMenus, ShowsRanksAndRivals) {
    EnterVillage();
    // Raised on the server after the game has entered, so the two sides differ. The hub has to
    // show the same strength as the lobby, which was read from the game.
    m_server->Do([](LocalServer::Game& game) { game.m_player.m_heroes.front().m_level = 60; });
    const std::string strength = m_platform.TextOf("Lobby/power/textPower");
    OpenScreen<UIPVPViewModel>();
    WaitUntilShown("UIPVP/btnFight");
    EXPECT_EQ(strength, m_platform.TextOf("UIPVP/objMyInfo/textForce")) << "whatever the server makes of it";
    m_platform.Tap("UIPVP/btnHelp");
    WaitUntilShown("UIPopupHelp/btnClose");
    m_platform.Tap("UIPopupHelp/btnClose");
    // The closing popup gets half a second to disappear before the button below it is tapped.
    m_platform.Run(0.5f);
    m_platform.Tap("UIPVP/btnRewards");
    WaitUntilShown("UIPopupArenaRewards/btnOK");
    m_platform.Tap("UIPopupArenaRewards/btnOK");
    m_platform.Run(0.5f);
    m_platform.Tap("UIPVP/btnRecord");
    WaitUntilShown("UIPopupArenaRecord/btnClose");
    m_platform.Tap("UIPopupArenaRecord/btnClose");
    m_platform.Run(0.5f);
    m_platform.Tap("UIPVP/btnPosition");
    WaitUntilShown("UIPVPPositionBattle/btnBack");
    m_platform.Tap("UIPVPPositionBattle/btnFight");
    WaitUntilShown("UIPopupMissionInfos/btnFight");
    m_platform.Tap("UIPopupMissionInfos/btnFight");
    WaitUntilShown("UIFormation/btnFight");
    m_platform.Tap("UIFormation/btnBack");
    m_platform.Run(0.5f);
    m_platform.Tap("UIPVPPositionBattle/btnBack");
    m_platform.Run(0.5f);
    m_platform.Tap("UIPVP/btnFight");
    WaitUntilShown("UIArenaChallengeList/btnChallenge");
    m_platform.Tap("UIArenaChallengeList/btnChallenge");
    WaitUntilShown("UILineup/btnFight");
    m_platform.Tap("UILineup/btnBack");
    WaitFor("the rivals again", [&] { return !m_platform.IsShown("UILineup"); });
    m_platform.Run(0.5f);
    // Another way to the same lineup, this time from a popup, which has to make room for it.
    AskPopup<UIPopupArenaChallengeViewModel>();
    WaitUntilShown("UIPopupArenaChallenge/btnChallenge");
    m_platform.Tap("UIPopupArenaChallenge/btnChallenge");
    WaitUntilShown("UILineup/btnFight");
    EXPECT_FALSE(m_platform.IsShown("UIPopupArenaChallenge")) << "it would cover the lineup";
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

TEST_F(ArenaMenus, ALadderPlaceIsWonAndTheNextOneIsOpenAfterARestart) {
    TrainHeroes();
    // Looks the state up again at each call, so it serves before the fight, after it and after the
    // restart.
    const auto stateOf = [](int stage) {
        return ProgressOf(*ConfigManager::Instance().FindDuplicateTemplateXById(stage)).state;
    };
    using StageState = Template::DuplicateTemplateX::State;
    constexpr int FIRST = 540101, SECOND = 540102;
    EnterVillage();
    EXPECT_EQ(StageState::kLock, stateOf(SECOND));
    OpenScreen("UIPVPPositionBattle");
    WaitUntilShown("UIPVPPositionBattle/btnFight");
    m_platform.Tap("UIPVPPositionBattle/btnFight");
    WaitUntilShown("UIPopupMissionInfos/btnFight");
    m_platform.Tap("UIPopupMissionInfos/btnFight");
    WaitUntilShown("UIFormation/btnFight");
    m_platform.Tap("UIFormation/btnAutoFilling");
    m_platform.Tap("UIFormation/btnFight");
    WaitFor("the battle", [] { return State() == BattleState::Playing; });
    m_platform.Tap("UIGame/toggleAuto");
    WatchBattle(400);
    LeaveResult("UIPVPPositionBattle/btnBack");
    // kOpen is the state of a place that has been won, and kUnLock that of one that can be fought
    // for now. Winning the first therefore moves the second from kLock to kUnLock.
    EXPECT_EQ(StageState::kOpen, stateOf(FIRST));
    EXPECT_EQ(StageState::kUnLock, stateOf(SECOND));

    // The same states have to come back after a restart, when the game has to get its progress
    // from the server.
    Restart();
    EnterVillage();
    EXPECT_EQ(StageState::kOpen, stateOf(FIRST));
    EXPECT_EQ(StageState::kUnLock, stateOf(SECOND));
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

TEST_F(ArenaMenus, APlaceIsFoughtForWhicheverLineupItIsOpenedWith) {
    EnterVillage();
    // Only the place is given, and no battle mode. The fight still has to be one for place 540101,
    // which the check of PlaceId shows.
    OpenScreen<UILineupViewModel>([](UILineupViewModel& lineup) { lineup.DuplicateId = 540101; });
    WaitUntilShown("UILineup/btnFight");
    m_platform.Tap("UILineup/btnFight");
    WaitFor("the battle", [] { return State() == BattleState::Playing; });
    EXPECT_EQ(540101, GameManager::GetActivePlayer<PVPPlayer>()->GetPVPSettings()->PlaceId);
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

TEST_F(ArenaMenus, TheLadderStaysOpenWhenTheConnectionIsBack) {
    m_server->Do([](LocalServer::Game& game) {
        // All five places of the first group have results, so those of the second are expected to
        // be unlocked, both before and after the connection is lost.
        for (int place = 540101; place <= 540105; ++place)
            game.m_player.m_stages[place] = {3, 1};
    });
    EnterVillage();
    OpenScreen("UIPVPPositionBattle");
    WaitUntilShown("UIPVPPositionBattle/btnFight");
    m_server->DropConnections();
    // The loss is awaited first. Right after the drop the game may not have noticed it, and the
    // second wait would end at once.
    WaitFor("the loss", [] { return IsServerAwaited(); });
    WaitFor("the way back", [] { return !IsServerAwaited(); });
    m_platform.Run(0.5f);
    for (const int place : {540201, 540202, 540203}) {
        const auto& progress = ProgressOf(*ConfigManager::Instance().FindDuplicateTemplateXById(place));
        EXPECT_EQ(Template::DuplicateTemplateX::State::kUnLock, progress.state) << place;
    }
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

TEST_F(ArenaMenus, PlacesOfTheLadderOpenOneAfterAnother) {
    m_server->Do([](LocalServer::Game& game) {
        for (int place = 540101; place <= 540105; ++place)
            game.m_player.m_stages[place] = {3, 1};
        // Adds the first place of the second group, so that the next one to win lies inside a
        // group and not at its start.
        game.m_player.m_stages[540201] = {3, 1};
    });
    EnterVillage();
    OpenScreen("UIPVPPositionBattle");
    WaitUntilShown("UIPVPPositionBattle/btnFight");
    std::vector<int> toWin;
    for (const auto* const place :
         m_platform.Find("UIPVPPositionBattle")->InChildren<UIArenaPositionMonsterItemView>(false)) {
        // Collects the places that the screen offers and that aren't won yet. This is narrower
        // than kUnLock: the test before finds three places unlocked at the same time, while here
        // 540202 alone may be offered.
        if (place->Model()->IsOpen() && !place->Model()->IsPassed())
            toWin.push_back(place->Model()->DuplicateTemplate.ID);
    }
    EXPECT_THAT(toWin, testing::ElementsAre(540202));
}

TEST_F(ArenaMenus, AFightBegunFromTheHubChangesRankAndIsRecorded) {
    TrainHeroes();
    EnterVillage();
    OpenScreen("UIPVP");
    WaitUntilShown("UIPVP/btnFight");
    m_platform.Tap("UIPVP/btnFight");
    WaitUntilShown("UIArenaChallengeList/btnChallenge");
    m_platform.Tap("UIArenaChallengeList/btnChallenge");
    WaitUntilShown("UILineup/btnFight");
    m_platform.Tap("UILineup/btnAutoFilling");
    m_platform.Tap("UILineup/btnFight");
    WaitFor("the battle", [] { return State() == BattleState::Playing; });
    m_platform.Tap("UIGame/toggleAuto");
    WatchBattle(400);
    LeaveResult("UIPVP/btnRecord");
    // Asks only for a change away from 1000, whichever way the fight has gone.
    EXPECT_NE("1000", m_platform.TextOf("UIPVP/objMyInfo/textScore"));
    m_platform.Tap("UIPVP/btnRecord");
    WaitUntilShown("UIPopupArenaRecord/objRoot/textScore");

    // Whatever others sent, the player stays where he is and hears of it.
    Protocol::S2CBattleReportAck damaged{.Code = Protocol::S2CBattleReportAck::ResultCode::Success};
    // The code says success, but both recordings are a hundred times the letter x, so the trouble
    // can show only when the game reads them.
    damaged.BattleReport = damaged.DefendBattleReport = Codec::Bytes(100, 'x');
    m_server->AnswerNext<Protocol::C2SBattleReportReq>(damaged);
    m_platform.Tap("UIPopupArenaRecord/btnReplay");
    WaitFor("the tip", [&] { return m_platform.IsShown("UITips"); });
    // Playing a recording would leave the lobby, so a damaged one has to be turned down before
    // that.
    EXPECT_TRUE(SceneFlow::Current().IsLobbyActive());
    WaitUntilShown("UIPVP/btnRecord");
    m_platform.Tap("UIPVP/btnRecord");
    WaitUntilShown("UIPopupArenaRecord/objRoot/textScore");
    // The damaged answer was planted for one request. This one gets the server's own recording,
    // which has to play.
    m_platform.Tap("UIPopupArenaRecord/btnReplay");
    WaitFor("the recording", [] { return State() == BattleState::Playing; });
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

TEST_F(ArenaMenus, AFightThatCantBeLaidOutLeadsToTheHub) {
    EnterVillage();
    OpenScreen("UIPVP");
    WaitUntilShown("UIPVP/btnFight");
    m_platform.Tap("UIPVP/btnFight");
    WaitUntilShown("UIArenaChallengeList/btnChallenge");
    m_platform.Tap("UIArenaChallengeList/btnChallenge");
    WaitUntilShown("UILineup/btnFight");
    m_platform.Tap("UILineup/btnAutoFilling");
    // Makes the view of the battle screen fail to load. It is set before the tap, because the tap
    // starts the fight.
    m_platform.Content.Fail("UI/UIGame");
    m_platform.Tap("UILineup/btnFight");
    WaitFor("the tip", [&] { return m_platform.IsShown("UITips"); });
    WaitUntilShown("UIPVP/btnFight");
    EXPECT_FALSE(m_platform.IsShown("UILineup")) << "it has forgotten whom to fight";
}

TEST_F(ArenaMenus, RefusalsLeaveEverythingAsItWas) {
    m_server->Do([](LocalServer::Game& game) {
        // Without gems, and with ten refreshes already counted, the server itself refuses both new
        // rivals and a ticket, so no answer has to be planted.
        game.m_player.m_items[LocalServer::GEMS] = 0;
        for (int i = 0; i < 10; ++i)
            game.CountDeed(LocalServer::Deed::ArenaRefresh);
    });
    EnterVillage();
    OpenScreen("UIArenaChallengeList");
    WaitUntilShown("UIArenaChallengeList/btnChallenge");
    const std::string rival = m_platform.TextOf("UIArenaChallengeList/objRoot/textName");
    const int64_t tickets = ArenaTickets::Owned();
    const auto isRefused = [&] { return m_platform.IsShown("UITips"); };
    m_platform.Tap("UIArenaChallengeList/btnRefresh");
    WaitFor("the first refusal", isRefused);
    // The first tip has to go before the second refusal is awaited, or the old one would be taken
    // for it.
    WaitFor("its end", [&] { return !isRefused(); });
    GameKernel::Container().Resolve<UIArenaChallengeListController>()->Model()->Rivals->BuyChallengeTicket(1);
    WaitFor("the second refusal", isRefused);
    EXPECT_EQ(rival, m_platform.TextOf("UIArenaChallengeList/objRoot/textName"));
    EXPECT_EQ(tickets, ArenaTickets::Owned());
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

}  // namespace
}  // namespace VelmorGames
