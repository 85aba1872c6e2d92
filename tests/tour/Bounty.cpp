/*
 * Walks through the bounty board, the mate groups and the club popups by tapping, and takes a
 * picture at each stop. Where a walk needs a certain player, the test first writes it into the
 * local server through m_server->Do, before EnterVillage, and then runs the walk inside Try.
 * Within a walk each tap relies on the screen the one before has opened, so steps can't be moved
 * or dropped singly. The waits between taps give popups and animations time to reach the state
 * that is to be photographed.
 */
#include "features/bounty/UIBounty.h"
#include "features/bounty/UIMateGroup.h"
#include "features/shop/ClubPopups.h"
#include "tour/Tour.h"

namespace VelmorGames {
namespace {

class BountyTour : public Tour {
protected:
    void Rich() {
        m_server->Do([](LocalServer::Game& game) {
            game.m_player.m_items[LocalServer::VIP_POINTS] = 1000;
            game.m_player.m_bountyLevel = 4;
            game.m_player.m_personalBounties = 12;
            game.m_player.m_teamBounties = 3;
            // Together with the empty day this leaves no bounties of an earlier state on the
            // server.
            game.m_player.m_bounties.clear();
            game.m_player.m_day = {};
        });
    }
    void Later(float hours) {
        // Frames of 5 s make 720 an hour, so half an hour takes 360. With the usual 20 ms a single
        // hour would take 180000.
        for (int i = 0; i < int(hours * 720); ++i)
            m_platform.Step(5000);
    }
};

TEST_F(BountyTour, Board) {
    Rich();
    EnterVillage();
    Try("board", [&] {
        OpenScreen("UIBounty");
        WaitUntilShown("UIBounty/btnDispatch");
        Shot("bounty-board");
        // The list is named in the path because another btnDispatch stands under objButtons, which
        // is tapped further down to send all.
        m_platform.Tap("UIBounty/listTaskPersonal/btnDispatch");
        WaitUntilShown("UIPopupBountyTask/btnFill");
        // The button can count as shown while the popup is still opening, so the picture waits a
        // little longer.
        m_platform.Run(0.5f);
        Shot("bounty-task-empty");
        m_platform.Tap("UIPopupBountyTask/btnFill");
        m_platform.Run(0.5f);
        Shot("bounty-task-filled");
        m_platform.Tap("UIPopupBountyTask/btnDispatch");
        m_platform.Run(1);
        Shot("bounty-one-away");
        m_platform.Tap("UIBounty/objButtons/btnDispatch");
        m_platform.Run(1);
        Shot("bounty-all");
        m_platform.Tap("UIPopupBountyTaskDispatch/btnConfirm");
        m_platform.Run(1);
        Shot("bounty-all-away");
        m_platform.Tap("UIBounty/btnLevel");
        m_platform.Run(1);
        Shot("bounty-level");
        Back();
        // Moves the wall clock on as well, since Step advances it with each frame. The bounty sent
        // before has to be over for the receive button tapped next.
        Later(5.1f);
        Shot("bounty-done");
        m_platform.Tap("UIBounty/listTaskPersonal/btnReceive");
        // The pictures come about 0.2, 0.4 and 0.8 s after the tap, to catch the reward on its way
        // and then arrived.
        m_platform.Run(0.2f);
        Shot("bounty-flight-1");
        m_platform.Run(0.2f);
        Shot("bounty-flight-2");
        m_platform.Run(0.4f);
        Shot("bounty-reward");
        CloseRewards();
        m_platform.Tap("UIBounty/tglTeam");
        m_platform.Run(0.6f);
        Shot("bounty-team");
        m_platform.Tap("UIBounty/listTaskTeam/btnDispatch");
        WaitUntilShown("UIPopupBountyTask/btnFill");
        m_platform.Tap("UIPopupBountyTask/btnFill");
        m_platform.Run(0.5f);
        Shot("bounty-team-task");
        // The last slot is chosen by its position. The popup has to be open with at least one
        // slot, as neither is checked here.
        m_platform.Tap(m_platform.Find("UIPopupBountyTask/objSlotRoot")->Children().back());
        m_platform.Run(0.5f);
        Shot("bounty-team-friends");
        Back();
        m_platform.Tap("UIBounty/objButtons/btnDispatch");
        m_platform.Run(1);
        Shot("bounty-team-all");
        Back();
        m_platform.Tap("UIBounty/btnForeign");
        m_platform.Run(1);
        m_platform.Tap("UIPopupBountyForeignHero/btnAdd");
        WaitUntilShown("UIPopupSelectCard/btnOK");
        // The last part of a path is a name, so this is the nearest object called "5" and not the
        // fifth child.
        m_platform.Tap("UIPopupSelectCard/rows/5");
        m_platform.Run(0.3f);
        Shot("bounty-helpers-choose");
        m_platform.Tap("UIPopupSelectCard/btnOK");
        m_platform.Run(1);
        Shot("bounty-helpers");
    });
}

TEST_F(BountyTour, Edges) {
    Rich();
    // Comes after Rich, whose level 4 and 1000 points it replaces with 7 and 0. The friends are
    // emptied to get the popup that has none to offer.
    m_server->Do([](LocalServer::Game& game) {
        game.m_player.m_bountyLevel = 7;
        game.m_player.m_friends.Friends.clear();
        game.m_player.m_items[LocalServer::VIP_POINTS] = 0;
    });
    EnterVillage();
    Try("edges", [&] {
        OpenScreen("UIBounty");
        WaitUntilShown("UIBounty/btnLevel");
        m_platform.Run(1);
        Shot("bounty-novice");
        m_platform.Tap("UIBounty/btnLevel");
        m_platform.Run(1);
        Shot("bounty-level-last");
        Back();
        // No Run is needed between these taps, as each takes two frames of its own.
        m_platform.Tap("UIBounty/tglTeam");
        m_platform.Tap("UIBounty/listTaskTeam/btnDispatch");
        WaitUntilShown("UIPopupBountyTask/btnDispatch");
        m_platform.Tap(m_platform.Find("UIPopupBountyTask/objSlotRoot")->Children().back());
        m_platform.Run(0.5f);
        Shot("bounty-no-friends");
        m_platform.Tap("UIPopupBountyTask/objConditionRoot/objCondition");
        m_platform.Run(0.5f);
        Shot("bounty-condition");
        Back();
        // Empties the bounties behind the back of the open screen. The refresh command is then run
        // by hand to bring the change into view.
        m_server->Do([](LocalServer::Game& game) { game.m_player.m_bounties.clear(); });
        GameKernel::Container().Resolve<UIBountyController>()->Model()->RefreshDayCmd.Execute();
        m_platform.Run(1);
        Shot("bounty-none");
    });
}

TEST_F(BountyTour, Bonds) {
    m_server->Do([](LocalServer::Game& game) {
        // Raises the hero if the player owns it; otherwise nothing changes. The first seat needs
        // this for its high-order popup, which is confirmed below.
        for (LocalServer::Hero& hero : game.m_player.m_heroes)
            if (hero.m_id == 101001) hero.m_quality = 8;
    });
    EnterVillage();
    Try("bonds", [&] {
        OpenScreen("UIMateGroup");
        WaitUntilShown("UIMateGroup/btnForeign");
        m_platform.Run(1);
        Shot("mates");
        m_platform.Tap("UIMateGroup/seat1");
        m_platform.Run(1);
        Shot("mates-high");
        m_platform.Tap("UIPopupMateGroupHighOrderActivate/btnConfirm");
        m_platform.Run(1);
        // These seats open the ordinary popup, where a card has to be chosen before confirming,
        // unlike the first seat.
        for (const char* const seat : {"UIMateGroup/seat2", "UIMateGroup/seat3"}) {
            m_platform.Tap(seat);
            WaitUntilShown("UIPopupMateGroupActivate/btnConfirm");
            // The cards share this name, so Find takes the first active one.
            m_platform.Tap("UIPopupMateGroupActivate/rows/iconCardComponent");
            m_platform.Run(0.5f);
            Shot("mates-choose");
            m_platform.Tap("UIPopupMateGroupActivate/btnConfirm");
            m_platform.Run(0.4f);
        }
        // Taken 0.4 s after the last confirm, and the next one 3 s later, so that the two show the
        // effect early and late.
        Shot("mates-reached");
        m_platform.Run(3);
        Shot("mates-after");
    });
}

TEST_F(BountyTour, Clubs) {
    EnterVillage();
    Try("clubs", [&] {
        for (const int club : {1011, 1012}) {
            // The popup is asked for directly with its values filled in, so it needs no progress
            // of the player in the club.
            AskPopup<UIPopupAccelerateRewardsViewModel>([&](auto& popup) {
                popup.ActivityChapterId = club;
                popup.NeedMileage = 660;
            });
            m_platform.Run(1);
            // The id in the name keeps the second club from overwriting the pictures of the first.
            Shot("club-speed-" + std::to_string(club));
            Back();
            AskPopup<UIPopupAdvancedRewardsViewModel>([&](auto& popup) {
                // Chapter and shop template are both used without a check, so each club in the
                // list must have them in the configuration.
                const int shop = ConfigManager::Instance().GetActivityChapter(club)->ShopId;
                popup.ShopItem =
                    std::make_shared<UIShopItemViewModel>(*ConfigManager::Instance().FindShopTemplate(shop));
                popup.ShopItem->ActivityId = club;
                popup.ShopItem->ActivityVar0 = 1;
                popup.ShopItem->ActivityVar1 = 350;
            });
            m_platform.Run(1);
            Shot("club-pass-" + std::to_string(club));
            Back();
        }
    });
}

}  // namespace
}  // namespace VelmorGames
