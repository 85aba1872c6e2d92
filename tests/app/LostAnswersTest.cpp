/*
 * Sends requests to a local server, takes their answers away, and compares what the player owns at
 * the server with what the game shows. Readings around the break tell that the server did act;
 * another one, after the game has recovered, tells that nothing was done twice. For each break the
 * answers are held first, the test waits until one more request is counted, and then the
 * connection is dropped.
 */
#include "app/Visit.h"
#include "features/idle/IdlePopups.h"
#include "features/lineup/UILineupViewModel.h"
#include "framework/kernel/GameDefines.h"
#include "platform/store/Store.h"
#include "session/requests/BattleRequests.h"
#include "session/requests/HeroRequests.h"
#include "session/requests/ShopRequests.h"
#include "session/requests/SocialRequests.h"

namespace VelmorGames {
namespace {

using testing::IsEmpty;

// The server has done what was asked, and its answer never arrives: the player neither pays nor gains twice, and
// sees in the end what is really there.
class LostAnswers : public Road {
protected:
    // The connection ends when the server has answered this request, and takes the answer along.
    void BreakAt(int32_t request) {
        // Counted here, so the request may be on its way but must not have been counted yet. With
        // 2 so far, the wait ends at 3.
        const int count = m_server->CountRequests(request);
        // Holding comes before the wait, and releasing after the drop; in any other order the
        // answer could still reach the game.
        m_server->Hold();
        WaitFor("the request", [&] { return m_server->CountRequests(request) > count; });
        m_server->DropConnections();
        m_server->Release();
    }
    // To its end: for supplies, which are there each time, or against a neighbour in the arena.
    void Fight(bool isArena) {
        OpenScreen<UILineupViewModel>([&](UILineupViewModel& lineup) {
            if (isArena) {
                lineup.BattleMode = BattleMode::PVPNormal;
                lineup.TargetPlayer = std::make_shared<Player>();
                lineup.TargetPlayer->ID = "neighbour-3";
            } else {
                lineup.BattleMode = BattleMode::PVEResource;
                lineup.DuplicateId = 530101;
            }
        });
        WaitUntilShown("UILineup/btnFight");
        if (isArena) m_platform.Tap("UILineup/btnAutoFilling");
        m_platform.Tap("UILineup/btnFight");
        WaitFor("the battle", [] { return State() == BattleState::Playing; });
        // Callers start to count results after this returns, so it has to return before the result
        // is at the server.
        isArena ? WatchBattle(400) : Defend();
    }
    // The next candle light takes its five minutes from here.
    void NothingComesMeanwhile() {
        // Energy that came by itself between two readings would look like a gain of the request.
        m_server->Do([](LocalServer::Game& game) { game.m_player.m_energyTime = game.Now(); });
    }
    // Takes three readings: before the request, after the server has acted, and once the game has
    // settled. The second must differ from the first, so a request that changes nothing owned
    // fails here. The last must equal the second on both sides: a double price would show at the
    // server, an unnoticed one in the game.
    template <class Request>
    void Lose(const char* what, const Request& request) {
        constexpr int32_t ID = Request::Request::MESSAGE_ID;
        SCOPED_TRACE(what);
        NothingComesMeanwhile();
        const std::string before = OwnedAtServer();
        // Shared with the callbacks, because the subscription is kept for good and may outlive
        // this call.
        const auto isOver = std::make_shared<bool>(false);
        request.SendAsObservable()
            .Subscribe([isOver](const auto&) { *isOver = true; },
                       [isOver](const std::exception_ptr&) { *isOver = true; })
            .ForGood();
        BreakAt(ID);
        const std::string after = OwnedAtServer();
        EXPECT_NE(before, after);
        WaitFor("an answer or none", [&] { return *isOver && !IsServerAwaited(); });
        // Time for a repeated request to arrive, if the game sends one.
        m_platform.Run(4);
        EXPECT_EQ(after, OwnedAtServer());
        EXPECT_EQ(after, OwnedInGame());
    }
};

// The requests run one after another on the same player, so each starts from what the last one
// left, and the stock given here has to last to the end.
TEST_F(LostAnswers, CostNothingTwice) {
    using namespace Network;
    int wearer = 0, artifact = 0;
    m_server->Do([&](LocalServer::Game& game) {
        LocalServer::PlayerState& player = game.m_player;
        LocalServer::Changes changes;
        for (const int32_t item :
             std::initializer_list<int32_t>{LocalServer::GEMS, LocalServer::GOLD, LocalServer::CALL_CRYSTALS,
                                            LocalServer::CORE_POWER, LocalServer::RESET_CRYSTALS})
            game.GiveItem(item, 50'000, changes);
        // With no free renames and 100 arena refreshes already counted, these requests have a
        // price that Lose can see.
        player.m_freeRenames = 0;
        player.m_items[LocalServer::ENERGY] = 10;
        game.CountDeed(LocalServer::Deed::ArenaRefresh, 100);
        game.CountDeed(LocalServer::Deed::QuickIdleRewards, 1);
        wearer = player.m_heroes.front().m_index;
        // The first hero puts on the fitting gear of class 3, to have something to forge and then
        // to melt.
        for (LocalServer::Gear& gear : player.m_gear) {
            if (game.ValueOf(gear).Professional == game.RecordOf(player.m_heroes.front()).Profession &&
                game.ValueOf(gear).Class == 3)
                gear.m_heroIndex = wearer;
        }
        artifact = player.m_artifacts.front().m_index;
    });
    EnterVillage();
    // Both sides must agree at the start, or the comparisons in Lose would mean nothing.
    EXPECT_EQ(OwnedAtServer(), OwnedInGame());

    Lose("a call", CardLottery(C2SHeroLotteryReq::LotteryType::DiamondTen));
    Lose("another profession", CardLotteryProfessiontRefreshReq(2));
    Lose("tickets", PvpBuyChallengeNum(3));
    Lose("other rivals", PvpGetRivals(PvpType::Normal, true));
    Lose("other bounties", BountyRefresh());
    NetVarietyStoreRefresh(ShopType::Normal).Send();  // the first one is free
    // The free refresh has to be counted before Lose counts the same kind of request, or its wait
    // could end at the wrong one.
    m_platform.Run(0.1f);
    Lose("other goods", NetVarietyStoreRefresh(ShopType::Normal));
    Lose("goods", NetVarietyStorePick(0, ShopType::Normal));
    Lose("energy", NetBuyEnergy());
    Lose("room for heroes", NetHeroBagBuy());
    Lose("two hours at once", PlayerHangUpFastGet());
    Lose("an opened chest", NetConsumeItemUse(604001, 1, 0));
    EquipIntensify forge(wearer, 1);
    forge.AddMaterial(LocalServer::SMALL_GEAR_STONE, 1);
    Lose("forged gear", forge);
    Lose("melted gear", EquipmentBack().SetHeroIndex(wearer).SetEquipParts({1}));
    Lose("a better artifact", NetArtifactUpgrate(artifact));
    // The same hero begins anew in the next request, so the training goes first.
    Lose("a trained hero",
         CardIntensify().SetLocalId(wearer).SetLevel(Me::Instance()->GetCardByLocalId(wearer)->Level() + 1));
    Lose("a hero who begins anew", HeroReset().SetHeroIndex(wearer));
    // Index 30 is the thirty-first card, so the player must have at least that many heroes by now.
    Lose("a retired hero", HeroDecompose().SetHeroIndexs({Me::Instance()->CardList()[30]->LocalId}));
    Lose("a seat", PlayerMindlinkUnlock(1));
    Lose("a name", RoleNameSet("Ada"));
    Lose("letters", MailPick().SetPickAll(true));
}

// What was free costs something by then, and the buttons say so.
TEST_F(LostAnswers, ShowWhatTheNextOneCosts) {
    // Leaves one free refresh: if 3 were free, 2 are counted here, the lost one is the third, and
    // the next has its price.
    m_server->Do([](LocalServer::Game& game) {
        game.CountDeed(LocalServer::Deed::ArenaRefresh, game.m_tables.m_global.PvpSetting->FreeRefresh - 1);
    });
    EnterVillage();
    // Unlike BreakAt, this counts and holds before the request is made, because the tap may send
    // it at once.
    const auto lose = [&](const char* button, int32_t request) {
        WaitUntilShown(button);
        const int before = m_server->CountRequests(request);
        m_server->Hold();
        m_platform.Tap(button);
        WaitFor("the request", [&] { return m_server->CountRequests(request) > before; });
        m_server->DropConnections();
        m_server->Release();
        m_platform.Run(1);
        WaitFor("the way back", [] { return !IsServerAwaited(); });
        m_platform.Run(1);
    };
    AskPopup<UIPopupFastRewardViewModel>();
    lose("UIPopupFastReward/btnFree", Protocol::C2SPlayerHangUpFastGetReq::MESSAGE_ID);
    EXPECT_FALSE(m_platform.IsShown("UIPopupFastReward/btnFree"));
    m_platform.Tap("UIPopupConfirm/btnOK");
    m_platform.Run(0.5f);
    m_platform.Key(Key::Back);
    m_platform.Run(0.5f);
    OpenScreen("UIArenaChallengeList");
    lose("UIArenaChallengeList/btnRefresh", Protocol::C2SPvpGetRivalsReq::MESSAGE_ID);
    EXPECT_THAT(m_platform.TextOf("UIArenaChallengeList/btnRefresh"), testing::EndsWith("20"));
}

// Each result is told again, and answered as it was before.
TEST_F(LostAnswers, BringTheGainsOfABattleOnce) {
    TrainHeroes();
    platform::Store::SetInt(GameDefines::PREFS_PLAYER_AUTO_MODE, 1);
    EnterVillage();
    // Set for each mode in the loop below; the lambdas hold it by reference and so wait for the
    // kind of result that is due.
    int32_t result = 0;
    const auto waitForResult = [&] {
        const int before = m_server->CountRequests(result);
        WaitFor("the result at the server", [&] { return m_server->CountRequests(result) > before; });
    };
    struct Trouble {
        const char* m_what;
        std::function<void()> m_begin;
    };
    const Trouble troubles[] = {
        {"the connection ends", [&] { BreakAt(result); }},
        {"the answer is late",
         [&] {
             m_server->Hold();
             waitForResult();
             m_platform.Run(12);  // nobody waits for it that long
             m_server->Release();
         }},
        {"the server is started anew",
         [&] {
             m_server->Hold();
             waitForResult();
             // The held answer is lost with the old server. What is owned is read after the
             // restart, so the gain must have outlasted it.
             RestartServer();
         }},
    };
    // Two modes with three troubles make six battles, and each result screen is left before the
    // next one begins.
    for (const bool isArena : {false, true}) {
        result = isArena ? Protocol::C2SPvpBattleEndReq::MESSAGE_ID
                         : Protocol::C2SDuplicateBattleEndReq::MESSAGE_ID;
        for (const Trouble& trouble : troubles) {
            SCOPED_TRACE(Format("{0}{1}", isArena ? "arena: " : "", trouble.m_what));
            Fight(isArena);
            NothingComesMeanwhile();
            const std::string before = OwnedAtServer();
            trouble.m_begin();
            const std::string after = OwnedAtServer();
            EXPECT_NE(before, after);
            WaitUntilShown("UIGameFinished/btnBack");
            m_platform.Run(2);
            EXPECT_EQ(after, OwnedAtServer());
            EXPECT_EQ(after, OwnedInGame());
            LeaveResult(isArena ? "UIPVP/btnFight" : "UIChapter/btnBack");
        }
    }
}

// Whoever leaves keeps what was reached until then, though nobody has told so.
TEST_F(LostAnswers, KeepTheRecordOfASurvivalThatWasLeft) {
    m_server->Do([](LocalServer::Game& game) {
        game.m_player.m_level = 20;
        for (LocalServer::Hero& hero : game.m_player.m_heroes)
            hero.m_level = 60;
        for (const int chapter : {510100, 510200}) {
            for (int stage = 1; stage <= 12; ++stage)
                game.m_player.m_stages[chapter + stage] = {3, 1};
        }
    });
    EnterVillage();
    OpenScreen("UISurvivalChallenge");
    for (const char* const button :
         {"UISurvivalChallenge/btnFight", "UIPopupSurvivalLevelDetails/btnFight", "UILineup/btnFight"}) {
        WaitUntilShown(button);
        m_platform.Tap(button);
    }
    WaitFor("the battle", [] { return State() == BattleState::Playing; });
    Defend(90);
    Battle()->QuitBattle();
    BreakAt(Protocol::C2SDuplicateBattleEndReq::MESSAGE_ID);
    WaitUntilShown("UIGameFinished/btnBack");
    const std::string reached = m_platform.TextOf("UIGameFinished/textWipe");
    // Otherwise a record of 0 on both screens would pass as one that was kept.
    EXPECT_GT(std::stoi(reached), 0);
    m_platform.Tap("UIGameFinished/btnBack");
    WaitUntilShown("UISurvivalChallenge/btnFight");
    EXPECT_EQ(reached, m_platform.TextOf("UISurvivalChallenge/textRecord"));
}

}  // namespace
}  // namespace VelmorGames
