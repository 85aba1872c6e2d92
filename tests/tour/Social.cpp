/*
 * Walks through friends, chat and profile and takes a picture at each stop. Server data is
 * prepared before the village is entered, so that the client comes in with it. Within a test the
 * steps hang together: one step opens the popup in which the next one taps, and Back stands where
 * a popup is done with. Changing the order of steps therefore means checking what is open at each
 * of them.
 */
#include "features/social/UIPopupChat.h"
#include "features/social/UIPopupPlayerSummary.h"
#include "server/Friends.h"
#include "tour/Tour.h"

namespace VelmorGames {
namespace {

// Everybody is a friend, and some have written.
void MakeFriends(LocalServer::Game& game) {
    for (int i = 1; i <= 12; ++i)
        LocalServer::AddFriend(game, "neighbour-" + std::to_string(i));
    // Times are given in minutes before now and kept in milliseconds: 90 minutes become 5,400,000.
    const auto say = [&game](int who, bool isMe, const char* text, int64_t minutesAgo) {
        LocalServer::KeepMessage(
            game, "neighbour-" + std::to_string(who),
            {.IsMe = isMe, .Content = text, .SendTime = game.Now() - minutesAgo * 60000});
    };
    // The talk with the third neighbour is written from old to new: 50, 49, 26 and 25 hours ago,
    // then the last ninety minutes.
    say(3, false, "Hello!", 60 * 50);
    say(3, true,
        "Hello Sanna. Did you see the tower tonight? All of its lamps were lit, even the one that never "
        "burns.",
        60 * 49);
    say(3, false, "Three stars or it didn't happen.", 60 * 26);
    say(3, true, "Two and a half. \U0001F609\U0001F44D\U0001F3FD", 60 * 25);
    // Thirty messages, from 90 to 61 minutes ago, and ten of them are the player's own, at every i
    // that 3 divides. They give the drags in Talks something to move through.
    for (int i = 0; i < 30; ++i)
        say(3, i % 3 == 0, "And another thing about badgers, which nobody asked for.", 90 - i);
    say(4, false, "Good night \U0001F319 \u2764\uFE0F", 60 * 24 * 5);
}

TEST_F(Tour, Friends) {
    Strong();
    m_server->Do(MakeFriends);
    EnterVillage();
    m_platform.Run(1);
    Shot("friends-village");
    // Taps, waits until the awaited object shows, and leaves 0.4 seconds more before the picture.
    // What is shown is often the button of the next step, as with btnApply.
    const auto at = [this](const char* what, const char* button, const char* shown) {
        Try(what, [&] {
            m_platform.Tap(button);
            WaitUntilShown(shown);
            m_platform.Run(0.4f);
            Shot(std::string("friends-") + what);
        });
    };
    OpenScreen("UIFriends");
    WaitUntilShown("UIFriends/btnQuickSend");
    m_platform.Run(0.5f);
    Shot("friends");
    Try("point", [&] {
        // The first two pictures come a quarter of a second after their taps, while things may
        // still move, and the third when a further second has passed.
        m_platform.Tap("UIFriends/friendList/btnGet");
        m_platform.Run(0.25f);
        Shot("friends-point");
        m_platform.Tap("UIFriends/btnQuickSend");
        m_platform.Run(0.25f);
        Shot("friends-points");
        m_platform.Run(1);
        Shot("friends-given");
    });
    at("find", "UIFriends/btnAddFriend", "UIPopupFriendNotice/btnRefresh");
    // This and the next step tap inside the popup that "find" has opened, so Back comes only after
    // both.
    at("requests", "UIPopupFriendNotice/tglRequestion", "UIPopupFriendNotice/btnAgreeAll");
    at("blocked", "UIPopupFriendNotice/tglBlacklist", "UIPopupFriendNotice/objBlacklist");
    Back();
    at("heroes", "UIFriends/objTabMerc", "UIFriends/borrowNoticeList/icon");
    at("whose", "UIFriends/borrowNoticeList/icon", "UIPopupSelectCardBorrow/btnApply");
    at("asked", "UIPopupSelectCardBorrow/btnApply", "UIPopupSelectCardBorrow/btnCancel");
    Back();
    m_platform.Run(5);
    Shot("friends-borrowed");
    at("own-heroes", "UIFriends/btnBorrowNotices", "UIPopupCardBorrowNotice/btnAgree");
    at("lent", "UIPopupCardBorrowNotice/tglLend", "UIPopupCardBorrowNotice/objLend");
    GoHome();
}

TEST_F(Tour, Talks) {
    Strong();
    m_server->Do(MakeFriends);
    EnterVillage();
    // A reference to the list itself, not a copy. The steps below read its third entry, so it
    // needs at least three friends.
    const auto& friends = Me::Instance()->FriendsInfo.FriendList;
    Try("summary", [&] {
        AskPopup<UIPopupPlayerSummaryViewModel>(
            [&](auto& summary) { summary.Player = friends[2]->SummaryInfo; });
        WaitUntilShown("UIPopupPlayerSummary/btnChat");
        Shot("friends-summary");
        m_platform.Tap("UIPopupPlayerSummary/objSv3/heroes/objLineupItem");
        m_platform.Run(1);
        Shot("friends-summary-hero");
        Back(1);
        Shot("friends-summary-again");
        Back();
        AskPopup<UIPopupPlayerSummaryViewModel>([&](auto& summary) {
            // Player is set first, because name and signature are written through it.
            summary.Player = friends[2]->SummaryInfo;
            summary.Player->Name = "Juniper of the Long Lamp";
            summary.Player->Signature =
                "Lights lamps by day, plays cards by night. If you find a blue kite near the old mill, it is "
                "mine.";
            summary.IsRobot = true;
        });
        m_platform.Run(1);
        Shot("friends-summary-robot");
        Back();
        // The same friend a third time, now with the PVP flag. This popup stays open below the
        // settings, and its chat button is used after Back.
        AskPopup<UIPopupPlayerSummaryViewModel>([&](auto& summary) {
            summary.Player = friends[2]->SummaryInfo;
            summary.IsPVP = true;
        });
        WaitUntilShown("UIPopupPlayerSummary/btnChat");
        Shot("friends-summary-defence");
        m_platform.Tap("UIPopupPlayerSummary/btnSetting");
        WaitUntilShown("UIPopupPlayerSetting/btnBlackList");
        Shot("friends-block");
        Back();
        m_platform.Tap("UIPopupPlayerSummary/btnChat");
        WaitUntilShown("UIPopupChat/btnSend");
        m_platform.Run(0.5f);
        Shot("friends-chat");
        // Six drags of 900 in y, each in two moves, with half a second between them for the list
        // to run on.
        for (int i = 0; i < 6; ++i) {
            m_platform.Touch()
                .Down(m_platform.At({540, 1400}))
                .MoveTo(m_platform.At({540, 1000}))
                .MoveTo(m_platform.At({540, 500}))
                .Up();
            m_platform.Run(0.5f);
        }
        Shot("friends-chat-old");
        m_platform.Tap("UIPopupChat/btnPlayers");
        m_platform.Run(0.5f);
        Shot("friends-chat-partners");
        // The chat is opened once more from home, this time without naming a partner.
        GoHome();
        AskPopup<UIPopupChatViewModel>();
        WaitUntilShown("UIPopupChat/btnSend");
        Shot("friends-chat-nobody");
        GoHome();
    });
}

TEST_F(Tour, Profile) {
    Strong();
    m_server->Do([](LocalServer::Game& game) {
        game.m_player.m_signature =
            "Lights every lamp once and counts them twice. Looking for the third one.";
    });
    EnterVillage();
    m_platform.Tap("Lobby/avatarComponent");
    WaitUntilShown("UIProfile/btnClose");
    m_platform.Run(0.5f);
    Shot("profile");
    // The same pattern as in Friends, with names of its own for the pictures.
    const auto popup = [this](const char* what, const char* button, const char* shown) {
        Try(what, [&] {
            m_platform.Tap(button);
            WaitUntilShown(shown);
            m_platform.Run(0.4f);
            Shot(std::string("profile-") + what);
        });
    };
    popup("head", "UIProfile/head", "UIPopupProfileHeadEditConfirm/btnConfirm");
    Back();
    popup("name", "UIProfile/who", "UIPopupProfileInfoEditConfirm/btnConfirm");
    // Motto and gender are toggles in the popup that "name" opened, so there is no Back until both
    // are done.
    popup("motto", "UIPopupProfileInfoEditConfirm/tglSignature",
          "UIPopupProfileInfoEditConfirm/inputSignature");
    popup("gender", "UIPopupProfileInfoEditConfirm/tglGender", "UIPopupProfileInfoEditConfirm/tglMale");
    Back();
    popup("lineup", "UIProfile/best", "UIPopupProfileFormationEditConfirm/btnConfirm");
    Back();
    // Opens a tab, not a popup, so no Back follows. The buttons for credits, language and code are
    // tapped after this.
    popup("settings", "UIProfile/tabToggleSetting", "UIProfile/btnLanguage");
    popup("credits", "UIProfile/btnCredits", "UIPopupHelp/textTitle");
    Back();
    popup("language", "UIProfile/btnLanguage", "UIPopupProfileSetting/btnConfirm");
    Back();
    popup("code", "UIProfile/btnCode", "UIPopupProfileSetting/btnConfirm");
    Back();
}

}  // namespace
}  // namespace VelmorGames
