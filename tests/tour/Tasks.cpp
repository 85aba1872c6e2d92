/*
 * Prepares deeds, stages and offers at the local server, then walks through the task screen and
 * the event pages and takes pictures on the way. In both tests the server is set up before the
 * village is entered. The offer is the exception: its stage is won only while the client is
 * already in the village. Each part leaves its popups closed for the next.
 */
#include "features/tasks/UITask.h"
#include "server/Game.h"
#include "tour/Tour.h"
#include "ui/core/GainScreens.h"

namespace VelmorGames {
namespace {

// Adds nothing to Tour but a suite name of its own, so that a filter can pick these tests.
class TaskTour : public Tour {};

TEST_F(TaskTour, Tasks) {
    m_server->Do([](LocalServer::Game& game) {
        using LocalServer::Deed;
        // Entered as if already done, so that there is something to collect below without playing
        // for it.
        game.CountDeed(Deed::BattleWon, 5);
        game.CountDeed(Deed::Call, 2);
        game.CountDeed(Deed::Training, 12);
        game.m_player.m_stages[510101] = {3, 1};
        game.m_player.m_stages[510102] = {3, 1};
    });
    EnterVillage();
    m_platform.Run(1);
    Shot("tasks-village");
    m_platform.Tap("Signs/tasks");
    WaitUntilShown("UITask/taskDailyRoot/btnOp");
    m_platform.Run(0.6f);
    Shot("tasks-daily");
    m_platform.Tap("UITask/taskDailyRoot/btnOp");
    WaitFor("the stamp", [&] { return m_platform.IsShown("UITask/taskDailyRoot/objDisableMask"); });
    // Four pictures a tenth of a second apart follow the stamp as it appears, the first at once
    // and the last after 0.3 seconds.
    for (int i = 0; i < 4; ++i) {
        Shot("tasks-collected-" + std::to_string(i));
        m_platform.Run(0.1f);
    }
    m_platform.Run(1);
    Shot("tasks-collected");
    Try("box", [&] {
        // The third box is tapped first and answers with its tips, which a tap beside them puts
        // away. The first box then gives a reward.
        m_platform.Tap(m_platform.Find("treasureChestDailyRoot")->Child(2));
        m_platform.Run(0.4f);
        Shot("tasks-box");
        m_platform.Tap("UITask/rewardTips/around");
        m_platform.Run(0.4f);
        m_platform.Tap(m_platform.Find("treasureChestDailyRoot")->Child(0));
        WaitFor("reward", [&] { return m_platform.IsShown("UIPopupReward"); });
        m_platform.Run(0.6f);
        Shot("tasks-box-opened");
        CloseRewards();
        Shot("tasks-box-afterwards");
    });
    m_platform.Tap("UITask/tabToggleWeekly");
    m_platform.Run(1.2f);
    Shot("tasks-weekly");
    m_platform.Tap("UITask/tabToggleMain");
    m_platform.Run(1.2f);
    Shot("tasks-main");
    Try("main", [&] {
        m_platform.Tap("UITask/taskMainRoot/btnOp");
        CloseRewards();
        m_platform.Run(0.6f);
        Shot("tasks-main-collected");
    });
}

TEST_F(TaskTour, Events) {
    m_server->Do([](LocalServer::Game& game) {
        using LocalServer::DAY_MS, LocalServer::Deed;
        // The player is two and a half days old.
        game.m_player.m_createTime = game.Now() - 5 * DAY_MS / 2;
        // The stage is taken away so that it can be won later, and old offers are cleared so that
        // they don't mix with the new one.
        game.m_player.m_stages.erase(510105);
        game.m_player.m_offers.clear();
        game.CountDeed(Deed::Call, 6);
        game.m_player.m_activityRewards[100301] = 1;
        game.m_player.m_spent = 30;
    });
    EnterVillage();
    m_platform.Run(1);
    Shot("events-village");
    // Won behind the client's back, after the picture of the plain village. The step below waits
    // for the offer to come up.
    m_server->Do([](LocalServer::Game& game) { game.m_player.m_stages[510105] = {3, 1}; });
    Try("offer", [&] {
        WaitUntilShown("UIPopupActivityBoard/btnBuy");
        m_platform.Run(1);
        Shot("events-offer");
        // Two boards are closed one after the other. Waiting for the button in each round matters,
        // as the second may need a moment to appear.
        for (int i = 0; i < 2; ++i) {
            WaitUntilShown("UIPopupActivityBoard/btnClose");
            m_platform.Tap("UIPopupActivityBoard/btnClose");
            m_platform.Run(1);
        }
        Shot("events-village-offer");
    });
    m_platform.Tap("eventbox/events");
    WaitUntilShown("UIActivity/rows");
    m_platform.Run(1);
    Shot("events-list");
    GoHome();
    OpenScreen("UIActivityRecruitTraining");
    m_platform.Run(1.5f);
    Shot("events-week");
    GoHome();
    for (const UIActivityTypeEnum type :
         {UIActivityTypeEnum::FirstCharge, UIActivityTypeEnum::LoginCheckIn,
          UIActivityTypeEnum::CumulativeRecharge, UIActivityTypeEnum::ShareHero}) {
        // The enum's number goes into the names of step and pictures, so other enum values would
        // rename the files.
        const std::string name = "events-" + std::to_string(int(type));
        Try(name.c_str(), [&] {
            OpenActivityBoard(
                [type](ActivityBoardRequest& board) { board.ActionTypeProperty.SetAndNotify(type); });
            WaitFor("the page", [&] { return m_platform.IsShown("UIPopupActivityBoard/panel"); });
            m_platform.Run(1.5f);
            Shot(name);
            // Only this page is played further: a look at the rewards of one day, then collecting.
            if (type == UIActivityTypeEnum::LoginCheckIn) {
                m_platform.Tap(m_platform.Find("taskColumn1")->Child(1));
                m_platform.Run(0.5f);
                Shot(name + "-rewards");
                m_platform.Tap(m_platform.Find("taskColumn1")->Child(1));
                m_platform.Tap("UIPopupActivityBoard/btnGet");
                CloseRewards();
                m_platform.Run(0.5f);
                Shot(name + "-collected");
            }
            GoHome();
        });
    }
    // Stands apart from the loop because this type also takes a hero and a platform, and its page
    // is awaited by its card instead of the panel.
    Try("picture", [&] {
        OpenActivityBoard([](ActivityBoardRequest& board) {
            board.ActionTypeProperty.SetAndNotify(UIActivityTypeEnum::ShareHeroCapture);
            board.ShareHeroId = 103001;
            board.SharePlatform = "friends";
        });
        WaitFor("the page", [&] { return m_platform.IsShown("UIPopupActivityBoard/card"); });
        m_platform.Run(0.2f);
        Shot("events-picture");
    });
}

}  // namespace
}  // namespace VelmorGames
