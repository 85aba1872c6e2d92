/*
 * Opens popups and screens directly, with their values set in a callback instead of a walk that
 * leads there, and takes a picture of each. The second test takes the marbles at three moments.
 * Both go through the fixture's server, platform and camera.
 */
#include "features/lineup/TeamBuffs.h"
#include "features/modes/maze/UIPopupMaze.h"
#include "features/modes/survival/SurvivalPopups.h"
#include "features/modes/tower/TowerPopups.h"
#include "features/social/UIPopupPlayerSummary.h"
#include "server/Friends.h"
#include "session/model/PackItem.h"
#include "tour/Tour.h"
#include "ui/core/GainScreens.h"
#include "ui/core/Tips.h"
#include "ui/popups/UIPopupItemDetail.h"

// What no other walk comes across.
namespace VelmorGames {
namespace {

TEST_F(Tour, Rest) {
    Strong();
    // Friends are added before the village is entered, so that they are there when the client
    // comes in.
    m_server->Do([](LocalServer::Game& game) {
        for (int i = 1; i <= 12; ++i)
            LocalServer::AddFriend(game, "neighbour-" + std::to_string(i));
    });
    EnterVillage();
    // Every entry runs alike: open, one second to settle, picture, home. GoHome at the end lets
    // the next one start from the same place. The name serves both the step and the picture.
    const auto popup = [this](const char* name, const auto& open) {
        Try(name, [&] {
            open();
            m_platform.Run(1);
            Shot(Format("rest-{0}", name));
            GoHome();
        });
    };
    popup("level", [] {
        OpenScreen<UIPlayerLevelUpViewModel>([](auto& rise) { rise.oldLevel = 16, rise.newLevel = 17; });
    });
    popup("team-level", [] {
        AskPopup<UIPopupLevelupViewModel>([](auto& rise) { rise.OldLevel = 16, rise.NewLevel = 17; });
    });
    popup("item", [] {
        AskPopup<UIPopupItemDetailViewModel>(
            [](auto& popup) { popup.Item = Me::Instance()->GetItem(604011); });
    });
    popup("gear", [] {
        // Needs at least one such piece of gear, as front() of an empty list is undefined.
        AskPopup<UIPopupItemDetailViewModel>(
            [](auto& popup) { popup.Equip = Me::Instance()->GetEquips(1, 1).front(); });
    });
    popup("reset", [] {
        AskPopup<UIPopupMazeConfirmViewModel>(
            [](auto& popup) { popup.Type = UIPopupMazeConfirmViewModel::TypeEnum::Refresh; });
    });
    popup("reset-crystals", [] {
        AskPopup<UIPopupMazeConfirmViewModel>(
            [](auto& popup) { popup.Type = UIPopupMazeConfirmViewModel::TypeEnum::Exchange; });
    });
    popup("floor",
          [] { AskPopup<UIPopupTowerRecordViewModel>([](auto& popup) { popup.DuplicateId = 570001; }); });
    popup("floor-friends", [] { AskPopup<UIPopupTowerFriendsProgressViewModel>(); });
    popup("times", [] {
        AskPopup<UIPopupCombatTimeRecordViewModel>([](auto& times) {
            times.DuplicateName = "Quarry";
            times.RecentlyBattleTimes = 83'000;
            times.CurrentBattleTimes = 71'000;
        });
    });
    popup("manor", [] { OpenScreen("UIManor"); });
    popup("picture", [] { OpenPopup("UIPopupDisplayMode").ForGood(); });
    popup("press", [this] { ShowItemTips(601002, m_platform.Find("top/crystal")); });
}

TEST_F(Tour, Marbles) {
    OpenMarbles();
    // The waits add up, so the pictures show 3, 15 and 30 seconds of play, while each name gives
    // the wait since the one before.
    for (const int seconds : {3, 12, 15}) {
        m_platform.Run(float(seconds));
        Shot("marbles-" + std::to_string(seconds) + "s");
    }
}

}  // namespace
}  // namespace VelmorGames
