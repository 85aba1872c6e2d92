#include "features/tasks/UITask.h"
#include "server/Game.h"
#include "tour/Tour.h"

namespace VelmorGames {
namespace {

class TaskTour : public Tour {};

TEST_F(TaskTour, Tasks) {
    m_server->Do([](LocalServer::Game& game) {
        using LocalServer::Deed;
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
    for (int i = 0; i < 4; ++i) {
        Shot("tasks-collected-" + std::to_string(i));
        m_platform.Run(0.1f);
    }
    m_platform.Run(1);
    Shot("tasks-collected");
    Try("box", [&] {
        m_platform.Tap("UITask/treasureChestDailyRoot/iconNormal");
        m_platform.Run(0.4f);
        Shot("tasks-box");
        m_platform.Tap({540, 1500});
        m_platform.Run(0.4f);
        m_platform.Tap("UITask/treasureChestDailyRoot/iconNormalReach");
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

}  // namespace
}  // namespace VelmorGames
