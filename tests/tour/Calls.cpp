/*
 * Opens reward popups, hero cards, the calling screen and the mind link one after another and
 * takes a picture at each stop. Calls and MindLink first write the player's state into the local
 * server with m_server->Do and only then enter the village, so the screens are opened on that
 * state. Within a Try block the steps lean on each other: a tap needs the screen that the step
 * before it left open. The waits between them give a window or an animation time to reach the
 * moment the picture is meant for.
 */
#include "Tour.h"
#include "app/lobby/UIManor.h"
#include "features/cards/items/UIPopupItemProfessionDraw.h"
#include "features/draws/DrawPopups.h"
#include "features/draws/UIGetBonus.h"
#include "features/draws/UIPopupSelectCard.h"
#include "session/model/PackItem.h"
#include "ui/core/UIActionManager.h"

// Calling heroes, gains, and the mind link.
namespace VelmorGames {
namespace {

// Builds a list of count gains in which index 2 and then each fourth one is a hero and the others
// are pack items. For 19 that makes five heroes (2, 6, 10, 14, 18) and fourteen items. A count of
// zero gives an empty list.
std::vector<std::shared_ptr<Item>> Gains(int count) {
    constexpr int IDS[] = {601001, 601002, 602001, 602004, 602006, 601006, 603002, 604011, 601008};
    std::vector<std::shared_ptr<Item>> gains;
    for (int i = 0; i < count; ++i) {
        // The inner test alternates the two heroes: 2, 10 and 18 leave 2 when divided by 8 and
        // give 103001, while 6 and 14 leave 6 and give 102001.
        if (i % 4 == 2) {
            gains.push_back(Card::CreateFromTemplate(i % 8 == 2 ? 103001 : 102001));
        } else {
            // Amounts grow with the square of the place, from 120 at index 0 over 1920 at index 3
            // to 38880 at index 17, so numbers of three to five digits get drawn. IDs start over
            // after nine, so 601001 comes back at index 9 as an entry of its own with 12000.
            gains.push_back(std::make_shared<PackItem>(IDS[i % 9], 120 * (i + 1) * (i + 1), -1));
        }
    }
    return gains;
}

}  // namespace

TEST_F(Tour, Gains) {
    EnterVillage();
    // One gain is a lone item, four and five hold one hero each, and nineteen holds five.
    for (const int count : {1, 4, 5, 19})
        Try("gains", [&] {
            ShowBonus(Gains(count));
            // Two pictures of the same popup, 0.5 s and 1.5 s after it was asked for: the first
            // one catches it while it may still be moving.
            m_platform.Run(0.5f);
            Shot("gains-" + std::to_string(count) + "-0.5s");
            m_platform.Run(1);
            Shot("gains-" + std::to_string(count));
            m_platform.Key(Key::Back);
            m_platform.Run(0.3f);
            if (count == 4) Shot("gains-taken");
            // Together with the 0.3 s above, the popup has 1.3 s to go away before the next count
            // opens its own.
            m_platform.Run(1);
        });
    Try("new-hero", [&] {
        // Two heroes go in at once, so that one is still due when Back is pressed on the first.
        UIActionManager::Instance()->PushNewCardList(
            {Card::CreateFromTemplate(103001), Card::CreateFromTemplate(105009)});
        UIActionManager::Instance()->PopAction();
        WaitUntilShown("UIGetNewHero");
        m_platform.Run(0.6f);
        Shot("new-hero");
        m_platform.Key(Key::Back);
        m_platform.Run(1);
        Shot("new-hero-next");
        GoHome();
    });
    Try("hero", [&] {
        ShowCard(Card::CreateFromTemplate(103001));
        m_platform.Run(1.2f);
        Shot("card-show");
        GoHome();
        // A hero lent by somebody else: the card names a Master, and the owner's summary goes
        // along as the third argument of ShowCard. make_shared copies owner, so later changes to
        // the local would not reach the window.
        const auto lent = Card::CreateFromTemplate(104001);
        lent->SetLevelAndRefreshSkills(42);
        lent->Master = "somebody";
        Protocol::PlayerSummaryInfoProto owner{.Name = "Wilhelmina the Third", .HeadIconId = 103001};
        owner.Level = 24;
        ShowCard(lent, nullptr, std::make_shared<Protocol::PlayerSummaryInfoProto>(owner));
        m_platform.Run(1.2f);
        Shot("card-show-lent");
        GoHome();
        // front() needs the player to own at least one hero.
        ShowCard(Me::Instance()->GetDescendCardListByLevel().front());
        m_platform.Run(1.2f);
        Shot("card-show-own");
        GoHome();
    });
    Try("choose", [&] {
        AskPopup<UIPopupSelectCardViewModel>([](UIPopupSelectCardViewModel& popup) {
            // The exposed heroes go in three times over, with a new card each time, so four
            // templates would make twelve entries. The tap on rows/5 needs the list to reach that
            // far.
            for (int i = 0; i < 3; ++i)
                for (const auto* const hero : ConfigManager::Instance().GetExposeHeroTemplates())
                    popup.CardList.Add(
                        std::make_shared<UICardItemViewModel>(Card::CreateFromTemplate(*hero)));
        });
        WaitUntilShown("UIPopupSelectCard/btnOK");
        m_platform.Tap("UIPopupSelectCard/rows/5");
        m_platform.Run(0.4f);
        Shot("choose-hero");
        GoHome();
    });
}

TEST_F(Tour, Calls) {
    // The stock is set before the village is entered. The popups at the end lean on it too: 606001
    // is the item handed to the profession draw.
    m_server->Do([](LocalServer::Game& game) {
        for (const int item : {602004, 602006, 601006, 606001})
            game.m_player.m_items[item] = 100;
        game.m_player.m_callStage = 2;
        game.m_player.m_callNumber = 21;
        // Counting on from 27, the three calls that follow are the 28th, 29th and 30th.
        game.m_player.m_callsWithoutPurple = 27;  // the third one is great
        game.m_player.m_archive.clear();          // and they are all new
    });
    EnterVillage();
    m_platform.Tap("Signs/lamp");
    WaitUntilShown("UIDrawCard/btnTen");
    m_platform.Run(1);
    Shot("calls");
    Try("reveal", [&] {
        m_platform.Tap("UIDrawCard/btnTen");
        // Fourteen pictures 0.4 s apart cover the first 5.6 s of the reveal, named from
        // reveal-0.4s to reveal-5.6s. The time in the name is i * 0.4, so it has to change
        // together with the Run above it.
        for (int i = 1; i <= 14; ++i) {
            m_platform.Run(0.4f);
            char name[40];
            std::snprintf(name, sizeof name, "reveal-%03.1fs", double(i) * 0.4);
            Shot(name);
        }
        WaitUntilShown("UICardDrawShow/btnSummon");
        m_platform.Run(1);
        Shot("reveal-end");
        m_platform.Tap("UICardDrawShow/row2/btnClick");
        m_platform.Run(1.2f);
        Shot("reveal-hero");
        // Two Backs undo two steps: the first leaves the hero opened from row2, the second leaves
        // the reveal itself.
        Back(1);
        Shot("reveal-again");
        Back(1);
        Shot("calls-gains");
    });
    // Going home and in again gives the single call a fresh calling screen, whatever the reveal
    // left open.
    GoHome();
    m_platform.Tap("Signs/lamp");
    WaitUntilShown("UIDrawCard/btnTen");
    Try("one", [&] {
        m_platform.Tap("UIDrawCard/btnOne");
        m_platform.Run(5);
        Shot("reveal-one");
        m_platform.Tap("UICardDrawShow/btnShare");
        m_platform.Run(0.3f);
        Shot("reveal-share");
        m_platform.Tap("UICardDrawShow/btnTwitter");
        m_platform.Run(1.5f);
        Shot("reveal-shared");
        Back(1);
    });
    for (const char* const tab : {"tabProfession", "tabFriends"})
        Try("tab", [&] {
            // The tab's name serves both as the path to tap and as the end of the picture's name,
            // as in calls-tabFriends.
            m_platform.Tap(std::string("UIDrawCard/") + tab);
            m_platform.Run(1);
            Shot(std::string("calls-") + tab);
        });
    Try("popups", [&] {
        // The loop above ends on tabFriends, where btnInfo opens normalHelpView. After the change
        // to tabProfession the same button opens professionHelpView, so each view has to be closed
        // by its own path.
        m_platform.Tap("UIDrawCard/btnInfo");
        m_platform.Run(0.6f);
        Shot("calls-odds");
        // The help views and rewardTips lie inside UIDrawCard and are closed through their own
        // OnHideClick, while the popups further down are closed by Back.
        m_platform.Press("UIDrawCard/normalHelpView", "OnHideClick");
        m_platform.Tap("UIDrawCard/tabProfession");
        m_platform.Run(1);
        m_platform.Tap("UIDrawCard/btnInfo");
        m_platform.Run(0.6f);
        Shot("calls-odds-professions");
        m_platform.Press("UIDrawCard/professionHelpView", "OnHideClick");
        m_platform.Tap("UIDrawCard/btnRefresh");
        m_platform.Run(0.6f);
        Shot("calls-switch");
        Back();
        m_platform.Tap("UIDrawCard/btnWish");
        m_platform.Run(0.6f);
        Shot("calls-wishes");
        Back();
        m_platform.Tap("UIDrawCard/chest2/btnClick");
        m_platform.Run(0.6f);
        Shot("calls-chest");
        m_platform.Press("UIDrawCard/rewardTips", "OnHideClick");
        m_platform.Tap("UIDrawCard/chest4/btnClick");
        m_platform.Run(0.6f);
        Shot("calls-free");
        Back();
        AskPopup<UIPopupItemProfessionDrawViewModel>(
            [](auto& popup) { popup.DrawItem = Me::Instance()->GetItem(606001); });
        m_platform.Run(0.6f);
        m_platform.Tap("UIPopupItemProfessionDraw/row2/btnAdd");
        m_platform.Run(0.2f);
        Shot("calls-bag");
        Back();
        // The same window as in calls-switch, opened again to go one step further and choose
        // normal2. Nothing is closed afterwards, since the test ends here.
        m_platform.Tap("UIDrawCard/btnRefresh");
        m_platform.Run(0.6f);
        m_platform.Tap("UIPopupSwitchProfessionCardPackage/normal2");
        m_platform.Run(0.6f);
        Shot("calls-switch-pay");
    });
}

TEST_F(Tour, MindLink) {
    m_server->Do([](LocalServer::Game& game) {
        game.m_player.m_items[LocalServer::MIND_CRYSTALS] = 250;
        game.m_player.m_items[LocalServer::GEMS] = 1260;
        // AddHero needs somewhere to note its changes; nobody reads them here, as the village is
        // entered only afterwards.
        LocalServer::Changes changes;
        for (const int hero : {101002, 102001, 103001, 104001, 105009, 106009, 103002, 102002})
            game.AddHero(hero, changes);
        // Levels fall by three from 37 and stop at 1: 37, 34, 31 and so on, with the thirteenth
        // hero the first at 1. The start must leave 1 when divided by 3, as 40 does; 39 would come
        // down to 3 and then to 0.
        int level = 40;
        for (LocalServer::Hero& hero : game.m_player.m_heroes)
            hero.m_level = level > 1 ? level -= 3 : 1;
    });
    EnterVillage();
    OpenScreen("UISpiritualLink");
    WaitUntilShown("UIPopupMindlinkUnlock/btnOK");
    Shot("link-offer");
    m_platform.Tap("UIPopupMindlinkUnlock/btnOK");
    m_platform.Run(1.2f);
    Shot("link-seats");
    Try("seats", [&] {
        // The same seat is tapped three times in this block and answers differently: empty, it
        // offers heroes to choose from; taken, it asks whether to put the hero out; resting after
        // that, it asks for payment. The order of the steps is what brings these states about.
        m_platform.Tap("UISpiritualLink/objRoot/objItem");
        WaitUntilShown("UIPopupSelectCard/btnOK");
        Shot("link-choose");
        m_platform.Tap("UIPopupSelectCard/rows/0");
        m_platform.Tap("UIPopupSelectCard/btnOK");
        m_platform.Run(0.7f);
        Shot("link-seated-0.7s");
        m_platform.Run(1.5f);
        Shot("link-seated");
        m_platform.Tap("UISpiritualLink/objRoot/objItem");
        m_platform.Run(0.7f);
        Shot("link-out");
        m_platform.Tap("UIPopupMindlinkPutOut/btnOK");
        m_platform.Run(1);
        Shot("link-rests");
        m_platform.Tap("UISpiritualLink/objRoot/objItem");
        m_platform.Run(0.7f);
        Shot("link-pay");
        Back();
    });
    GoHome();
    Try("manor", [&] {
        // The controller is asked directly instead of through the manor's screen. The call only
        // starts things, so the wait for the first row is what tells that the list is there.
        GameKernel::Container().Resolve<UIManorController>()->GetMindLinkInfo();
        WaitUntilShown("UICardMindLink/rows/0");
        m_platform.Run(1);
        Shot("manor-link");
    });
}

}  // namespace VelmorGames
