/*
 * Fights arena battles from the lineup to the result and watches a recorded one. Fight opens the
 * lineup with a rival or with none, fills it and waits until the battle is playing; from there the
 * tests reach the battle through Arena(), where GetBattleField(true) is the player's own side and
 * false the rival's. What the local server has stored at the end decides whether a battle counted.
 */
#include "app/Visit.h"
#include "battle/arena/PVPPlayer.h"
#include "battle/behaviours/Hero.h"
#include "battle/hud/WatchFight.h"
#include "features/lineup/UILineupViewModel.h"
#include "protocol/arena.h"
#include "session/interfaces/SceneFlow.h"
#include "session/requests/BattleRequests.h"

namespace VelmorGames {
namespace {

using testing::IsEmpty;

class ArenaVisit : public Road {
protected:
    static PVPPlayer* Arena() { return GameManager::GetActivePlayer<PVPPlayer>(); }
    // A new object at each call, with just an id and a name.
    static std::shared_ptr<Player> Sanna() {
        const auto sanna = std::make_shared<Player>();
        sanna->ID = "neighbour-3";
        sanna->RoleName = "Sanna";
        return sanna;
    }
    // Null for a fight against the waves alone.
    void Fight(const std::shared_ptr<Player>& rival) {
        // Mode and rival are set while the screen is being opened, before a button of the lineup
        // is tapped.
        OpenScreen<UILineupViewModel>([&](UILineupViewModel& lineup) {
            lineup.BattleMode = BattleMode::PVPNormal;
            lineup.TargetPlayer = rival;
        });
        WaitUntilShown("UILineup/btnFight");
        m_platform.Tap("UILineup/btnAutoFilling");
        m_platform.Tap("UILineup/btnFight");
        // The taps only start the way there, and Arena() is of use once the battle is playing.
        WaitFor("the battle", [] { return State() == BattleState::Playing; });
    }
};

TEST_F(ArenaVisit, FightsANeighbourForRank) {
    TrainHeroes();
    EnterVillage();
    Fight(Sanna());
    EXPECT_TRUE(Arena()->GetBattleField(false)->IsAuto());
    m_platform.Tap("UIGame/toggleAuto");
    m_platform.Run(40);
    m_platform.Tap("UIGame/btnTakeOver");
    EXPECT_FALSE(Arena()->GetBattleField(true)->IsAuto());
    int fighting = 0;
    // Compares each card with the hero it belongs to, so the two can't disagree about who is on
    // the field, and counts the fighters on the way.
    for (const auto& card : GameManager::GetActiveScene<BattleScene>()->GameView()->Cards()) {
        const bool isFighting = dynamic_cast<const Hero*>(card->GetActor())->IsInCombat();
        EXPECT_EQ(card->Status() == UIGameActorHeadView::ActorStatus::InCombat, isFighting);
        fighting += isFighting;
    }
    EXPECT_GE(fighting, 3);
    // The player took over above, so automatic play is switched on again before the battle is left
    // to run to its end.
    m_platform.Tap("UIGame/toggleAuto");
    // The first answer to the result gets lost; it counts once all the same.
    m_server->DropReplyTo(Protocol::C2SPvpBattleEndReq::MESSAGE_ID);
    WatchBattle(400);
    EXPECT_TRUE(Arena()->BattleResult() == BattleResult::Win);
    const auto results = [&] { return m_server->CountRequests(Protocol::C2SPvpBattleEndReq::MESSAGE_ID); };
    WaitFor("the result at the server", [&] { return results() > 0; });
    WaitFor("the result", [&] { return m_platform.IsShown("UIGameFinished/btnBack"); });
    m_platform.Run(2);
    EXPECT_EQ(m_platform.TextOf("UIGameFinished/player2/textPlayerName"), "Sanna");
    EXPECT_FALSE(m_platform.IsShown("UIGameFinished/objRetryButton"));
    // The lost reply makes the client send its result again, hence two requests or more, while the
    // server's list below holds a single battle.
    EXPECT_LE(2, results());
    m_server->Do([](LocalServer::Game& game) {
        ASSERT_EQ(1u, game.m_player.m_arenaBattles.size());
        EXPECT_GT(game.m_player.m_arenaBattles[0].AddScore, 0);
    });
    WaitUntilShown("UIGameFinished/btnBack");
    m_platform.Tap("UIGameFinished/btnBack");
    WaitFor("the lobby", [] { return SceneFlow::Current().IsLobbyActive(); });
    // The dropped reply may leave errors about an abort in the log, and no others are accepted. An
    // empty log passes too.
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), testing::Each(testing::HasSubstr("Abort")));
}

TEST_F(ArenaVisit, LeavesAFightWithoutAnOpponent) {
    EnterVillage();
    Fight(nullptr);
    // Without a rival there is no second field, so whoever asks for it has to expect null.
    EXPECT_FALSE(Arena()->GetBattleField(false));
    m_platform.Tap("UIGame/btnPause");
    WaitUntilShown("UIPopupConfirm/btnOK");
    m_platform.Tap("UIPopupConfirm/btnOK");
    WaitFor("the result", [&] { return m_platform.IsShown("UIGameFinished/btnBack"); });
    EXPECT_TRUE(Arena()->BattleResult() == BattleResult::Lose);
    // The battle ends as a loss, yet no arena battle is stored for a fight that had no opponent.
    m_server->Do([](LocalServer::Game& game) { EXPECT_THAT(game.m_player.m_arenaBattles, IsEmpty()); });
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

// The lineup has forgotten its rival by then.
TEST_F(ArenaVisit, LeadsBackToTheArenaWithoutItsResult) {
    EnterVillage();
    Fight(Sanna());
    // Stopped before the battle is left, so that its result can't be delivered and the question
    // about leaving comes up.
    m_server->Stop();
    Arena()->QuitBattle();
    m_platform.Run(25);
    WaitUntilShown("UIPopupConfirm/btnOK");
    m_platform.Tap("UIPopupConfirm/btnOK");
    WaitUntilShown("UIPVP");
}

TEST_F(ArenaVisit, WatchesARecordedFightToItsEnd) {
    EnterVillage();
    std::vector<Protocol::S2CPvpBattleListAck::BattleItem> fights;
    Network::PvpBattleList(Network::PvpType::Normal).SendAsObservable().Subscribe([&](const auto& reply) {
        fights = reply.Items;
    });
    // The list arrives later, and fights[0] may not be touched before it does.
    WaitFor("the fights", [&] { return !fights.empty(); });
    Network::BattleReport(fights[0].ReportToken).SendAsObservable().Subscribe([](const auto& reply) {
        WatchFight({.Player1ReportData = reply.BattleReport,
                    .Player2ReportData = reply.DefendBattleReport,
                    .Player2 = Sanna(),
                    .WatchPlayerId = Sanna()->ID});
    });
    WaitFor("the fight", [] { return State() == BattleState::Playing; });
    EXPECT_TRUE(m_platform.IsShown("UIGame/objReplayMask"));
    // From the upper seat, and upright.
    const auto heightOf = [](const Vec3& point) { return platform::Camera::Main()->WorldToScreen(point).y; };
    // Screen heights grow upwards, as the next check shows with a point one unit higher. The far
    // end at z = 10 therefore lies lower on the screen than z = 1, as seen from the upper seat.
    EXPECT_LT(heightOf({3, 0, 10}), heightOf({3, 0, 1}));
    EXPECT_LT(heightOf({3, 0, 5}), heightOf({3, 1, 5}));
    size_t most = 0;
    bool hasBars = false;
    // At most 400 seconds, and fewer once the battle is no longer playing, so a replay that never
    // ends can't hang the test.
    for (int seconds = 0; seconds < 400 && State() == BattleState::Playing; ++seconds) {
        m_platform.Run(1);
        size_t fighters = 0;
        for (const bool isLower : {true, false}) {
            for (Hero* hero : Arena()->GetHalf(isLower)->GetHeroList())
                fighters += hero->IsInCombat();
        }
        // Fighters come and go, and so may the bars. The highest number of both halves together is
        // kept, and one sight of a bar is enough.
        most = std::max(most, fighters);
        hasBars = hasBars || !m_platform.Find("UIGame/Red")->Children().empty();
    }
    EXPECT_GE(most, 8u);
    EXPECT_TRUE(hasBars) << "of those who were hurt";
    WaitFor("the lobby", [] { return SceneFlow::Current().IsLobbyActive(); });
    // Watching is not fighting: the player's own list stays empty.
    m_server->Do([](LocalServer::Game& game) { EXPECT_THAT(game.m_player.m_arenaBattles, IsEmpty()); });
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

}  // namespace
}  // namespace VelmorGames
