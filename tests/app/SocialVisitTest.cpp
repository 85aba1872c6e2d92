/*
 * Drives the social side of the game through its screens, against a local server: friends, lent
 * heroes, chat, blocking, the player's own card and the summaries of others. The tests share one
 * fixture that taps and types on a test platform, reads the client's state through Me, and
 * prepares or inspects the server's state inside Do. Server data that has to be there at login is
 * changed before EnterVillage, and answers or losses are arranged before the tap that causes the
 * request. Replies take time, so a test waits for a visible result before it goes on, and several
 * tests restart to see what was really kept.
 */
#include <set>
#include <tuple>

#include "app/Visit.h"
#include "features/lineup/UILineupController.h"
#include "features/social/HeroLending.h"
#include "features/social/ProfilePopups.h"
#include "features/social/UIFriends.h"
#include "features/social/UIPopupChat.h"
#include "features/social/UIPopupFriendNotice.h"
#include "features/social/UIPopupPlayerSummary.h"
#include "framework/services/TimerUtil.h"
#include "platform/ui/Button.h"
#include "platform/ui/Label.h"
#include "platform/ui/TextInput.h"
#include "server/Friends.h"
#include "session/net/NewNoticeManager.h"
#include "session/requests/SocialRequests.h"
#include "ui/lists/VerticalAdaptiveScrollRect.h"

namespace VelmorGames {
namespace {

using testing::Each;
using testing::HasSubstr;
using testing::IsEmpty;

// Helpers for the tests below. The accessors go through Me::Instance() on every call, so they can
// be used again after a Restart, while a reference or pointer kept from before it may not.
class Social : public Visit {
protected:
    static int Dot(NewNoticeType type) { return RedDots::Current().GetNewNoticeCount(type); }
    static FriendsInfo& Friends() { return Me::Instance()->FriendsInfo; }
    static BorrowHerosInfo& Lending() { return Me::Instance()->BorrowHerosInfo; }
    // Looks a conversation up by player id and gives nullptr if there is none yet. The tests
    // dereference the result or hand it to the chat, so somebody must have written first, for
    // instance through Hear.
    static ChatsInfo::ChatPlayerPtr Talk(const char* id) {
        for (const auto& partner : Me::Instance()->ChatsInfo.ChatPlayers)
            if (partner->Player.PlayerId == id) return partner;
        return nullptr;
    }
    // A running total for one message type. Tests that care about a single step read it before and
    // after and compare the difference.
    int Requests(int32_t id) const { return m_server->CountRequests(id); }
    void Write(const char* input, const char* text) {
        // The tap moves the focus, because the platform types into whatever has it. The old text
        // is then removed, or the new one would be added to it.
        m_platform.Tap(input);
        m_platform.Find(input)->Get<platform::TextInput>()->SetText("");
        m_platform.Write(text);
    }
    void Back() {
        m_platform.Key(Key::Back);
        // Leaves time for the closing screen to go, so that the next tap meets what lies beneath.
        m_platform.Run(0.6f);
    }
    // A notice with one button.
    std::string TakeNotice() {
        WaitUntilShown("UIPopupConfirm/btnOK");
        // The text has to be read before the tap, which closes the popup.
        const std::string text = m_platform.TextOf("UIPopupConfirm/txtConent");
        m_platform.Tap("UIPopupConfirm/btnOK");
        m_platform.Run(0.6f);
        return text;
    }
    // What another player writes.
    void Hear(const char* id, std::vector<const char*> texts) {
        // Keeps each message on the server and also pushes it, so that the open client hears it
        // now and a later login finds it again. The player's id serves as the name too.
        m_server->Do([&](LocalServer::Game& game) {
            Protocol::ChatMessageItemProto chat{
                .Summary = Protocol::PlayerSummaryInfoProto{.PlayerId = id, .Name = id}, .HasNew = true};
            for (const char* const text : texts) {
                // The size grows with each message pushed back, so the texts lie 1000, 999, 998 ms
                // before now and so on. That keeps them in the order given, and in the past.
                const int64_t time = game.Now() - 1000 + std::ssize(chat.Messages);
                LocalServer::KeepMessage(game, id, {.Content = text, .SendTime = time});
                chat.Messages.push_back({.Content = text, .SendTime = time});
            }
            // All texts travel in one notification, which lets a test see that a client handles
            // more than the first of them.
            game.Push(Protocol::S2CChatNtf{.Messages = {chat}});
        });
        m_platform.Run(0.3f);
    }
    // Reads the texts from the labels on screen, not from the model. Items without a RectTrans
    // have no label to read and are left out, so the size can be smaller than the number of
    // messages.
    std::vector<std::string> Bubbles() const {
        std::vector<std::string> texts;
        for (const auto& item :
             m_platform.Find("UIPopupChat/scrollTalks")->Get<VerticalAdaptiveScrollRect>()->Items())
            if (item->RectTrans)
                texts.push_back(item->RectTrans->FindPath("box/rectChat/imgContent/txtContent")
                                    ->Get<platform::Label>()
                                    ->Text());
        return texts;
    }
    void ExpectNoErrors() { EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty()); }
};

// From the first request to a hero who fights along, and back again after a restart.
TEST_F(Social, AStrangerBecomesAFriendWhoLendsAHero) {
    EnterVillage();
    // Taken before anything is agreed to; the later checks count from here, one friend for the
    // request and one for Wren.
    const size_t friends = Friends().FriendList.size();
    // Without a waiting request there would be no btnAgree to tap further down.
    ASSERT_LT(0, Dot(NewNoticeType::FriendAdd));
    m_platform.Tap("Lobby/toolbox/friends");
    WaitUntilShown("UIFriends/btnAddFriend");
    m_platform.Tap("UIFriends/btnAddFriend");
    WaitUntilShown("UIPopupFriendNotice/recommendedList/btnAdd");
    m_platform.Tap("UIPopupFriendNotice/tglRequestion");
    WaitUntilShown("UIPopupFriendNotice/btnAgree");
    m_platform.Tap("UIPopupFriendNotice/btnAgree");
    WaitFor("a friend", [&] { return Friends().FriendList.size() == friends + 1; });
    m_platform.Run(0.5f);  // a double tap would be over

    m_platform.Tap("UIPopupFriendNotice/tglAddFriend");
    // Written in lower case on purpose: the search has to find Wren all the same.
    Write("UIPopupFriendNotice/inputName", "wren");
    m_platform.Key(Key::Enter);
    // The list shows recommended players before the search is answered. Tapping Add too early
    // would ask one of them instead.
    WaitFor("Wren",
            [&] { return m_platform.TextOf("UIPopupFriendNotice/recommendedList/txtPlayerName") == "Wren"; });
    m_platform.Tap("UIPopupFriendNotice/recommendedList/btnAdd");
    EXPECT_EQ("Request sent", TakeNotice());
    // Nobody taps anything for this: the other side accepts by itself, and the news reaches the
    // client while the popup is open.
    WaitFor("another one", [&] { return Friends().IsFriend("neighbour-12"); });
    Back();
    EXPECT_EQ(0, Dot(NewNoticeType::NewFriend)) << "seen";
    EXPECT_EQ(Format("Friends {0}/50", friends + 2), m_platform.TextOf("UIFriends/textFriendNumber"));

    // Sending points to friends also raises one's own, so the value before the tap is needed to
    // see the reply arrive.
    const int points = Me::Instance()->PlayerInfo->FriendShipValue();
    m_platform.Tap("UIFriends/btnQuickSend");
    WaitFor("the points", [&] { return Me::Instance()->PlayerInfo->FriendShipValue() > points; });
    m_platform.Run(0.5f);
    // Once everybody has been served, neither a single row nor the button for all may offer to
    // send again.
    EXPECT_FALSE(m_platform.IsShown("UIFriends/friendList/btnSend"));
    EXPECT_FALSE(m_platform.Find("UIFriends/btnQuickSend")->Get<platform::Button>()->Interactable());

    m_platform.Tap("UIFriends/friendList/head");
    WaitUntilShown("UIPopupPlayerSummary/btnChat");
    m_platform.Tap("UIPopupPlayerSummary/btnChat");
    WaitUntilShown("UIPopupChat/btnSend");
    // The spaces around the word have to be gone from the bubble, which is compared with the bare
    // Hello! below.
    Write("UIPopupChat/inputContent", "  Hello!  ");
    m_platform.Tap("UIPopupChat/btnSend");
    // One bubble is the player's own, the second is the friend's reply.
    WaitFor("an answer", [&] { return Bubbles().size() == 2; });
    EXPECT_EQ("Hello!", Bubbles()[0]);
    EXPECT_TRUE(m_platform.Find("UIPopupChat/inputContent")->Get<platform::TextInput>()->IsFocused())
        << "ready for more";
    m_platform.Key(Key::Back);  // out of the input
    Back();
    // The first key only left the input, the second closed the chat, and this one closes the
    // player's card, so that the friends screen is free again.
    Back();

    m_platform.Tap("UIFriends/objTabMerc");
    WaitUntilShown("UIFriends/borrowNoticeList/icon");
    m_platform.Tap("UIFriends/borrowNoticeList/icon");
    WaitUntilShown("UIPopupSelectCardBorrow/btnApply");
    // The place is kept, not the button, because the screen changes after the first tap. The
    // second tap then lands on the same spot, whatever is there by now, and must not undo the
    // request.
    const Vec2 ask = test::TestPlatform::CentreOf(m_platform.Find("UIPopupSelectCardBorrow/btnApply"));
    for (int i = 0; i < 2; ++i) {  // a double tap is one
        m_platform.Tap(ask);
        m_platform.Run(0.2f);
    }
    EXPECT_TRUE(m_platform.IsShown("UIPopupSelectCardBorrow/btnCancel"));
    // An open request takes one of five places. Two counted taps would show 2/5, and a second tap
    // taken as a cancellation 0/5.
    EXPECT_EQ("1/5", m_platform.TextOf("UIPopupSelectCardBorrow/textNumber"));
    WaitFor("the hero", [] { return !Lending().BorrowHeroList.empty(); });
    WaitFor("the news", [&] { return !m_platform.IsShown("UIPopupSelectCardBorrow/btnCancel"); });
    // The hero has arrived, so the request is no longer open and its place is free again.
    EXPECT_EQ("0/5", m_platform.TextOf("UIPopupSelectCardBorrow/textNumber"));
    Back();
    // A copy of the shared pointer keeps this card alive past the restart, where its Id is
    // compared with that of the newly loaded one.
    const std::shared_ptr<Card> hero = Lending().BorrowHeroList.front();
    WaitUntilShown("UIFriends/slot1/objCard");
    EXPECT_TRUE(m_platform.IsShown("UIFriends/mercenaryTimer"));

    m_platform.Tap("UIFriends/btnBorrowNotices");
    WaitUntilShown("UIPopupCardBorrowNotice/btnAgree");
    // Counted before the answer; agreeing has to take exactly one notice off the list.
    const size_t asked = Lending().Notices.size();
    m_platform.Tap("UIPopupCardBorrowNotice/btnAgree");
    WaitFor("a hero on his way", [&] { return Lending().Notices.size() == asked - 1; });
    m_platform.Tap("UIPopupCardBorrowNotice/tglLend");
    WaitFor("him with his friend",
            [&] { return m_platform.IsShown("UIPopupCardBorrowNotice/objLend/textTaskDesc"); });
    EXPECT_NE("0/100", m_platform.TextOf("UIPopupCardBorrowNotice/txtNumber"));
    Back();

    OpenScreen<UILineupViewModel>([](UILineupViewModel& lineup) {
        lineup.BattleMode = BattleMode::PVENormal;
        lineup.DuplicateId = 510206;
    });
    WaitUntilShown("UILineup/btnFight");
    const auto& cards = GameKernel::Container().Resolve<UILineupController>()->Model()->Cards;
    // Counts the cards that have the lender as their master. Exactly one means that the borrowed
    // hero is offered for this lineup, and is not listed twice.
    EXPECT_EQ(1, std::ranges::count(cards, hero->Master, &Card::Master)) << "he can go along";
    ExpectNoErrors();

    // From here on everything has to come from what was kept: the friendship, the loan with the
    // same hero, and the one conversation.
    Restart();
    EnterVillage();
    EXPECT_TRUE(Friends().IsFriend("neighbour-12"));
    ASSERT_EQ(1u, Lending().BorrowHeroList.size());
    EXPECT_EQ(hero->Id, Lending().BorrowHeroList.front()->Id);
    EXPECT_EQ(1u, Me::Instance()->ChatsInfo.ChatPlayers.size());
}

// By touch alone: what a friend gets, and how a friendship ends and begins.
TEST_F(Social, FriendsAreThankedDismissedBlockedAndForgiven) {
    // Counts the friends who may still be sent a point. One tap on btnSend has to lower it by
    // exactly one.
    const auto countDue = [] {
        return std::ranges::count_if(Friends().FriendList, [](const auto& who) { return AllowsPoint(*who); });
    };
    // A set makes the comparison independent of the order in the list, which may differ after a
    // restart. Two friends of the same name would count as one.
    const auto names = [] {
        std::set<std::string> friends;
        for (const auto& who : Friends().FriendList)
            friends.insert(who->SummaryInfo.Name);
        return friends;
    };
    // Opens the card of the first friend in the list and returns the name on it, since the list's
    // order decides who that is. The friends screen must be on top.
    const auto openFirst = [this] {
        m_platform.Tap("UIFriends/friendList/head");
        WaitUntilShown("UIPopupPlayerSummary/btnDeleteFriend");
        return m_platform.TextOf("UIPopupPlayerSummary/textName");
    };
    EnterVillage();
    OpenScreen("UIFriends");
    WaitUntilShown("UIFriends/friendList/btnSend");
    const int points = Me::Instance()->PlayerInfo->FriendShipValue();
    m_platform.Tap("UIFriends/friendList/btnGet");
    WaitFor("a point", [&] { return Me::Instance()->PlayerInfo->FriendShipValue() > points; });
    // Read after the point was collected and before one is sent, so that only the sending can
    // change it.
    const auto due = countDue();
    m_platform.Tap("UIFriends/friendList/btnSend");
    WaitFor("one in return", [&] { return countDue() == due - 1; });

    const std::string dismissed = openFirst();
    m_platform.Tap("UIPopupPlayerSummary/btnDeleteFriend");
    WaitUntilShown("UIPopupConfirm/btnOK");
    m_platform.Tap("UIPopupConfirm/btnOK");
    // The card closes by itself once the friendship has ended; no Back is needed, unlike after
    // blocking.
    WaitFor("the card's end", [&] { return !m_platform.IsShown("UIPopupPlayerSummary"); });
    EXPECT_FALSE(names().contains(dismissed));
    m_platform.Run(0.5f);

    // The dismissed friend has left the list, so the first row is now somebody else.
    const std::string blocked = openFirst();
    m_platform.Tap("UIPopupPlayerSummary/btnSetting");
    WaitUntilShown("UIPopupPlayerSetting/btnBlackList");
    m_platform.Tap("UIPopupPlayerSetting/btnBlackList");
    // Only the closing matters here; what the notice says is not checked.
    TakeNotice();
    EXPECT_FALSE(names().contains(blocked));
    // Once for the settings and once for the card beneath them.
    Back();
    Back();
    m_platform.Tap("UIFriends/btnAddFriend");
    WaitUntilShown("UIPopupFriendNotice/tglBlacklist");
    m_platform.Tap("UIPopupFriendNotice/tglBlacklist");
    WaitUntilShown("UIPopupFriendNotice/blacklist/btnRemove");
    EXPECT_EQ(blocked, m_platform.TextOf("UIPopupFriendNotice/blacklist/txtPlayerName"));
    m_platform.Tap("UIPopupFriendNotice/blacklist/btnRemove");
    WaitUntilShown("UIPopupFriendNotice/noBlocked");

    // Counted after the block was lifted, so that the two new friends can come only from the two
    // waiting requests.
    const size_t friends = names().size();
    m_platform.Tap("UIPopupFriendNotice/tglRequestion");
    WaitUntilShown("UIPopupFriendNotice/btnAgreeAll");
    m_platform.Tap("UIPopupFriendNotice/btnAgreeAll");
    WaitFor("new friends", [&] { return names().size() == friends + 2; });
    const std::set<std::string> all = names();
    Restart();
    EnterVillage();
    EXPECT_EQ(all, names());
    // The client's empty list could be a matter of display, so the server's own record is looked
    // at as well.
    m_server->Do([](const LocalServer::Game& game) { EXPECT_THAT(game.m_player.m_blocked, IsEmpty()); });
    ExpectNoErrors();
}

TEST_F(Social, TheCardIsShapedAndKept) {
    EnterVillage();
    m_platform.Tap("Lobby/avatarComponent");
    WaitUntilShown("UIProfile/btnClose");
    m_platform.Tap("UIProfile/who");
    WaitUntilShown("UIPopupProfileInfoEditConfirm/btnConfirm");
    // The input keeps 24 characters of these 29, so the name ends in the middle of Bridge, at the
    // B.
    Write("UIPopupProfileInfoEditConfirm/inputName", "Hazel of the Very Long Bridge");
    // The request gets through but its reply is lost, and then the connection is cut. The client
    // has to come back and still end up with the new name and a closed popup. The reply must be
    // marked before the tap.
    m_server->DropReplyTo(Protocol::C2SRoleNameSetReq::MESSAGE_ID);
    m_platform.Tap("UIPopupProfileInfoEditConfirm/btnConfirm");
    m_server->DropConnections();
    WaitFor("the name", [&] { return m_platform.TextOf("UIProfile/txtName") == "Hazel of the Very Long B"; });
    // The name can be there before the popup has gone, and tapping the card again too early would
    // miss it.
    WaitFor("the popup's end",
            [&] { return !IsServerAwaited() && !m_platform.IsShown("UIPopupProfileInfoEditConfirm"); });
    m_platform.Tap("UIProfile/who");
    WaitUntilShown("UIPopupProfileInfoEditConfirm/btnConfirm");
    // The price appears only after the free change was used up, which shows that the lost reply
    // did not undo the change. The text has two spaces.
    EXPECT_EQ("Costs  500", m_platform.TextOf("UIPopupProfileInfoEditConfirm/textNeed2Spend"))
        << "one was free";
    Write("UIPopupProfileInfoEditConfirm/inputName", "Rook");
    m_platform.Key(Key::Enter);
    WaitUntilShown("UIPopupCrystalCost/btnCancel");
    m_platform.Write("y");  // which isn't what the question is about
    // The key must not reach the input behind the question, which would then read Rooky while the
    // question still says Rook.
    EXPECT_EQ("Rook",
              m_platform.Find("UIPopupProfileInfoEditConfirm/inputName")->Get<platform::TextInput>()->Text());
    EXPECT_EQ("Call yourself Rook for 500 gems?", m_platform.TextOf("UIPopupCrystalCost/txtConent"));
    // Declining leaves the old name in place, as the check after the restart shows.
    m_platform.Tap("UIPopupCrystalCost/btnCancel");
    m_platform.Run(0.6f);
    m_platform.Tap("UIPopupProfileInfoEditConfirm/tglSignature");
    // Tags in a motto are ordinary characters: they have to be shown and kept as typed, not turned
    // into bold text.
    Write("UIPopupProfileInfoEditConfirm/inputSignature", "<b>Owls</b>");
    m_platform.Tap("UIPopupProfileInfoEditConfirm/btnConfirm");
    WaitFor("the motto", [&] { return m_platform.TextOf("UIProfile/txtSignature") == "<b>Owls</b>"; });
    m_platform.Run(0.6f);
    m_platform.Tap("UIProfile/words");
    // Tapping the motto opens the popup with its input already shown, without a tap on
    // tglSignature.
    WaitUntilShown("UIPopupProfileInfoEditConfirm/inputSignature");
    m_platform.Tap("UIPopupProfileInfoEditConfirm/btnCancel");
    m_platform.Run(0.6f);

    m_platform.Tap("UIProfile/head");
    WaitUntilShown("UIPopupProfileHeadEditConfirm/btnConfirm");
    // Index 1 is the second icon, and the second row tapped below stands for the same one.
    const int head = GetHeadIcons()[1]->Id();
    m_platform.Tap(m_platform.Find("UIPopupProfileHeadEditConfirm/list/rows")->Child(1));
    m_platform.Tap("UIPopupProfileHeadEditConfirm/btnConfirm");
    WaitFor("the head", [&] { return Me::Instance()->HeadIconId == head; });
    m_platform.Run(0.6f);

    m_platform.Tap("UIProfile/best");
    WaitUntilShown("UIPopupProfileFormationEditConfirm/btnConfirm");
    // Seats are named from 1 and Formation is indexed from 0, so seat2 is Formation[1]. An empty
    // seat holds -1 and gets no hero in the profile, which leaves four.
    m_platform.Tap("UIPopupProfileFormationEditConfirm/seat2");
    m_platform.Tap("UIPopupProfileFormationEditConfirm/btnConfirm");
    WaitFor("an empty seat", [] { return Me::Instance()->Formation[1] == -1; });
    m_platform.Run(0.6f);
    EXPECT_EQ(4, m_platform.Find("UIProfile/formation/heroes")->ChildCount());

    m_platform.Tap("UIProfile/tabToggleSetting");
    m_platform.Tap("UIProfile/tglImageQualityMiddle");
    // The setting holds at once; there is nothing to confirm.
    EXPECT_EQ(Quality::Middle, GameSettings::Instance()->Quality());
    m_platform.Tap("UIProfile/btnCode");
    WaitUntilShown("UIPopupProfileSetting/btnConfirm");
    Write("UIPopupProfileSetting/inputCouponCode", "LANTERN");
    // Read before the code is sent, because its gift arrives as a new mail and raises this number.
    const int mails = Dot(NewNoticeType::Mail);
    m_platform.Tap("UIPopupProfileSetting/btnConfirm");
    WaitFor("the gift", [&] { return Dot(NewNoticeType::Mail) > mails; });
    // The popup has stayed open with the code still in it, so the second tap sends the same code
    // again and has to be refused.
    m_platform.Tap("UIPopupProfileSetting/btnConfirm");
    EXPECT_EQ("This code has been used. Its gift came by post.", TakeNotice());
    m_platform.Tap("UIPopupProfileSetting/btnCancel");
    m_platform.Run(0.6f);
    ExpectNoErrors();

    // The name is both the toggle's name in the popup and the expected language. Confirming leads
    // back to the entry screen, so the caller has to enter the village again.
    const auto chooseLanguage = [this](const char* name) {
        m_platform.Tap("UIProfile/btnLanguage");
        WaitUntilShown("UIPopupProfileSetting/btnConfirm");
        m_platform.Tap(std::string("UIPopupProfileSetting/objLanguageRoot/") + name);
        m_platform.Tap("UIPopupProfileSetting/btnConfirm");
        WaitUntilShown("Entry/btnEnter");
        EXPECT_EQ(name, LanguageManager::GetLanguage());
    };
    chooseLanguage("Chinese");
    Restart();
    EnterVillage();
    // Taken only now, after the restart, so that it refers to the player who was loaded anew.
    const Me& me = *Me::Instance();
    EXPECT_EQ("Chinese", LanguageManager::GetLanguage());
    EXPECT_EQ("Hazel of the Very Long B", me.RoleName);
    EXPECT_EQ("<b>Owls</b>", me.Signature);
    EXPECT_EQ(head, me.HeadIconId);
    EXPECT_EQ(-1, me.Formation[1]);
    m_platform.Tap("Lobby/avatarComponent");
    WaitUntilShown("UIProfile/btnClose");
    m_platform.Tap("UIProfile/tabToggleSetting");
    chooseLanguage("English");

    // Another account, and back.
    m_platform.Tap("Entry/btnEnter");
    EnterVillage();
    m_platform.Tap("Lobby/avatarComponent");
    WaitUntilShown("UIProfile/btnClose");
    m_platform.Tap("UIProfile/tabToggleSetting");
    // The answer has to be in place before the login view is asked for. It reports user 8, another
    // account than the one in use.
    m_platform.Sdk.On("pullUpSwitchLoginView", [this] {
        m_platform.Sdk.Answer("didLoginCallback", R"({"status":0,"gss_uid":8,"signature":"s","data":[]})");
    });
    m_platform.Tap("UIProfile/btnAccountSwitch");
    WaitUntilShown("UIPopupAccountNew/btnConfirm");
    m_platform.Run(5);  // to think it over
    m_platform.Tap("UIPopupAccountNew/btnConfirm");
    WaitUntilShown("UIPopupAccountSwitch/btnSwitch");
    m_platform.Tap("UIPopupAccountSwitch/btnSwitch");
    WaitUntilShown("Entry");
    Restart();
    EnterVillage();
    // After the restart the first account is there again, with its name unharmed by the visit to
    // the other one.
    EXPECT_EQ("Hazel of the Very Long B", Me::Instance()->RoleName);
}

// --- Refusals

TEST_F(Social, EditPopupsStayOpenUntilTheServerAgrees) {
    using namespace Protocol;
    EnterVillage();
    Me& me = *Me::Instance();
    // The tuple holds copies. References would change along with the player, and the comparison
    // after each refusal could not fail.
    const std::tuple before{std::string(me.RoleName), me.Signature, me.Gender, me.HeadIconId, me.Formation};
    const auto now = [&me] {
        return std::tuple{std::string(me.RoleName), me.Signature, me.Gender, me.HeadIconId, me.Formation};
    };
    using Edit = UIPopupProfileInfoEditViewModel::EditType;
    // Each of these three prepares the server's next answer to one type of request, so it has to
    // be called before btnConfirm is tapped.
    const auto name = [this](int code) {
        m_server->AnswerNext<C2SRoleNameSetReq>(
            S2CRoleNameSetAck{.Code = S2CRoleNameSetAck::ResultCode(code)});
    };
    const auto motto = [this](int code) {
        m_server->AnswerNext<C2SRoleSignatureSetReq>(
            S2CRoleSignatureSetAck{.Code = S2CRoleSignatureSetAck::ResultCode(code)});
    };
    const auto gender = [this](int code) {
        m_server->AnswerNext<C2SPlayerGenderSetReq>(
            S2CPlayerGenderSetAck{.Code = S2CPlayerGenderSetAck::ResultCode(code)});
    };
    // One refusal: the tab to open, how to prepare the answer, the server's code and the notice
    // expected for it.
    struct Case {
        Edit m_tab;
        std::function<void(int)> m_answer;
        int m_code;
        const char* m_notice;
    };
    const char* const FAILED = "That didn't work. Please try again.";
    // Codes with a reason of their own have their own text, the others fall back to the general
    // one. For a name, 2 says that it is taken, 3 and 4 share one text, and 0, 5 and 7 end in
    // FAILED.
    const Case cases[] = {
        {Edit::Name, name, 0, FAILED},
        {Edit::Name, name, 2, "Somebody already has this name."},
        {Edit::Name, name, 3, "This name can't be used."},
        {Edit::Name, name, 4, "This name can't be used."},
        {Edit::Name, name, 5, FAILED},
        {Edit::Name, name, 6, "You don't have enough gems."},
        {Edit::Name, name, 7, FAILED},
        {Edit::Signature, motto, 0, FAILED},
        {Edit::Signature, motto, 2, "This motto can't be used."},
        {Edit::Signature, motto, 4, FAILED},
        {Edit::Gender, gender, 0, FAILED},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(std::to_string(int(c.m_tab)) + ": " + std::to_string(c.m_code));
        // The popup's callback writes here by reference, so the popup has to be closed before this
        // turn of the loop ends. The cancel at the end sees to that.
        DialogResult result = DialogResult::None;
        AskPopup<UIPopupProfileInfoEditViewModel>([&c](auto& popup) { popup.Type = c.m_tab; },
                                                  [&result](DialogResult answer) { result = answer; });
        WaitUntilShown("UIPopupProfileInfoEditConfirm/btnConfirm");
        c.m_answer(c.m_code);
        m_platform.Tap("UIPopupProfileInfoEditConfirm/btnConfirm");
        EXPECT_EQ(c.m_notice, TakeNotice());
        // A refused change is no answer yet: the popup stays open, its callback has not run, and
        // the player is unchanged. Only btnCancel ends it.
        EXPECT_EQ(DialogResult::None, result);
        EXPECT_EQ(before, now());
        m_platform.Tap("UIPopupProfileInfoEditConfirm/btnCancel");
        m_platform.Run(0.6f);
        EXPECT_EQ(DialogResult::Cancel, result);
    }
    ExpectNoErrors();
}

TEST_F(Social, RequestsLeaveTheListOnceTheyAreAnswered) {
    using namespace Protocol;
    EnterVillage();
    AskPopup<UIPopupFriendNoticeViewModel>();
    WaitUntilShown("UIPopupFriendNotice/btnIgnoreAll");
    // True as long as at least one request with its own button is shown.
    const auto rows = [this] { return m_platform.IsShown("UIPopupFriendNotice/requestionList/btnAgree"); };
    // After an error the requests may still be waiting on the server, so the list has to stay.
    // NoNotice below means that there are none, and then the list is emptied although the answer
    // is a refusal too.
    m_server->AnswerNext<C2SFriendAllRefuseReq>(
        S2CFriendAllRefuseAck{.Code = S2CFriendAllRefuseAck::ResultCode::Error});
    m_platform.Tap("UIPopupFriendNotice/btnIgnoreAll");
    m_platform.Run(0.5f);
    EXPECT_TRUE(rows());
    m_server->AnswerNext<C2SFriendAllRefuseReq>(
        S2CFriendAllRefuseAck{.Code = S2CFriendAllRefuseAck::ResultCode::NoNotice});
    m_platform.Tap("UIPopupFriendNotice/btnIgnoreAll");
    m_platform.Run(0.5f);
    EXPECT_FALSE(rows());
    EXPECT_EQ(0, Dot(NewNoticeType::FriendAdd));
    EXPECT_TRUE(m_platform.IsShown("UIPopupFriendNotice/noRequests"));
    // This pointer is used again after the list has changed, which works as long as the popup
    // stays open.
    const auto* const agreeAll = m_platform.Find("UIPopupFriendNotice/btnAgreeAll")->Get<platform::Button>();
    EXPECT_FALSE(agreeAll->Interactable());
    // Somebody asks while the list is open, and thinks better of it.
    const auto tell = [this](FriendNoticeProto::TypeCode what) {
        // Only pushed, not entered into the server's list. That is why agreeing to it later meets
        // a server that has no such request.
        m_server->Push(S2CFriendNoticeNtf{
            .Notice = FriendNoticeProto{
                .Code = what, .Summary = PlayerSummaryInfoProto{.PlayerId = "neighbour-11"}, .Time = 1}});
        m_platform.Run(0.2f);
    };
    tell(FriendNoticeProto::TypeCode::AddFriendReq);
    EXPECT_TRUE(rows() && agreeAll->Interactable());
    tell(FriendNoticeProto::TypeCode::RemoveAddFriendReq);
    EXPECT_FALSE(rows());
    // The server knows nothing of it any more.
    tell(FriendNoticeProto::TypeCode::AddFriendReq);
    m_platform.Tap("UIPopupFriendNotice/btnAgree");
    m_platform.Run(0.2f);
    // The row goes even though the agreement finds nothing; otherwise a stale request could not be
    // got rid of.
    EXPECT_FALSE(rows());
    ExpectNoErrors();
}

TEST_F(Social, ADoubleTapAnswersOneRequest) {
    EnterVillage();
    // Two are needed: with a single request, the second tap would have nothing to hit and the test
    // would prove nothing.
    ASSERT_EQ(2, Dot(NewNoticeType::FriendAdd));
    AskPopup<UIPopupFriendNoticeViewModel>();
    WaitUntilShown("UIPopupFriendNotice/btnRefuse");
    // After the first refusal the next row takes this place, so the second tap falls on another
    // player's button.
    const Vec2 place = test::TestPlatform::CentreOf(m_platform.Find("UIPopupFriendNotice/btnRefuse"));
    for (int i = 0; i < 2; ++i) {
        m_platform.Touch(1).Down(place).Up();
        m_platform.Run(0.15f);
    }
    m_platform.Run(1);
    // From 2 to 1 and not to 0: the second tap, 0.15 s later, must not count for the row that
    // moved up.
    EXPECT_EQ(1, Dot(NewNoticeType::FriendAdd)) << "the next one had moved up";
    ExpectNoErrors();
}

TEST_F(Social, FriendsAndBlockedPlayersAskNoMore) {
    EnterVillage();
    ASSERT_EQ(2, Dot(NewNoticeType::FriendAdd));
    // The reply itself is ignored; the tests wait for the change in the player's data instead.
    const auto send = [](const auto& request) {
        request.SendAsObservable().Subscribe([](const auto&) {}).ForGood();
    };
    // Copies, since both calls below shorten AddNotices and a reference into it would not survive
    // that.
    const Protocol::PlayerSummaryInfoProto first = *Friends().AddNotices[0].Summary,
                                           second = *Friends().AddNotices[1].Summary;
    send(Network::NetFriendAdd(first));
    WaitFor("a friend", [&] { return Friends().IsFriend(first.PlayerId); });
    Restart();
    EnterVillage();
    // The first request went with the friendship, on the server too, or it would be back after the
    // restart.
    EXPECT_EQ(1, Dot(NewNoticeType::FriendAdd));
    send(Network::NetSetBlackPlayer(second.PlayerId, true));
    // Blocking somebody also withdraws what he asked for.
    WaitFor("the end of all requests", [] { return Dot(NewNoticeType::FriendAdd) == 0; });
    EXPECT_THAT(Friends().AddNotices, IsEmpty());
}

TEST_F(Social, OwnHeroesAreLentByAnswer) {
    using Notice = Protocol::BorrowHeroNoticeProto;
    // Done before the login, so that the client gets these requests with its first data.
    m_server->Do([](LocalServer::Game& game) {
        // Two friends ask for two heroes, of whom the second has left.
        std::vector<Notice>& requests = game.m_player.m_lendRequests;
        const auto& friends = game.m_player.m_friends.Friends;
        // Two heroes with two askers each make four rows in two notices.
        for (Notice& request : requests)
            request.NoticePlayers = {{.PlayerId = LocalServer::IdOf(friends[0])},
                                     {.PlayerId = LocalServer::IdOf(friends[1])}};
        requests[1].HeroSummary->HeroIndex = 9999;
    });
    EnterVillage();
    struct Case {
        const char* m_button;
        int m_rows, m_notices;
    };
    // Each tap answers one row. Refusing takes 4 rows to 3 and leaves both notices. Agreeing gives
    // the hero away, so his notice ends and 2 rows remain in 1. The last two refusals take that to
    // 1 row, then to none.
    const Case cases[] = {{"btnRefuse", 3, 2}, {"btnAgree", 2, 1}, {"btnRefuse", 1, 1}, {"btnRefuse", 0, 0}};
    AskPopup<UIPopupCardBorrowNoticeViewModel>();
    WaitUntilShown("UIPopupCardBorrowNotice/btnAgree");
    for (const Case& c : cases) {
        m_platform.Tap(std::string("UIPopupCardBorrowNotice/objApply/") + c.m_button);
        m_platform.Run(0.4f);
        int rows = 0;
        for (const auto* const row :
             m_platform.Find("UIPopupCardBorrowNotice")->InChildren<UICardBorrowNoticeItemView>()) {
            // Rows for the hero who has left need a card as well, or there would be nothing to
            // show while they wait for an answer.
            EXPECT_TRUE(row->Model()->Card);
            ++rows;
        }
        EXPECT_EQ(c.m_rows, rows);
        EXPECT_EQ(c.m_notices, std::ssize(Lending().Notices));
        // The dot counts heroes asked for, not askers: after the first refusal it shows 2 while
        // there are 3 rows.
        EXPECT_EQ(c.m_notices, Dot(NewNoticeType::BorrowNotice));
    }
    EXPECT_TRUE(m_platform.IsShown("UIPopupCardBorrowNotice/objEmptyApply"));
    ExpectNoErrors();
}

TEST_F(Social, WhoeverHasNoFriendsIsToldSo) {
    // Emptied before the login. Both tabs have their own text for this case, and both are looked
    // at.
    m_server->Do([](LocalServer::Game& game) { game.m_player.m_friends = {}; });
    EnterVillage();
    OpenScreen("UIFriends");
    WaitUntilShown("UIFriends/objBuddy/objEmpty");
    m_platform.Tap("UIFriends/objTabMerc");
    WaitUntilShown("UIFriends/objMercenary/objEmpty");
}

TEST_F(Social, ANewDayBringsPointsToAnOpenScreen) {
    EnterVillage();
    OpenScreen("UIFriends");
    WaitUntilShown("UIFriends/btnQuickSend");
    m_platform.Tap("UIFriends/btnQuickSend");
    WaitFor("the end of all gifts", [&] { return !m_platform.IsShown("UIFriends/friendList/btnSend"); });
    m_platform.Run(4);  // friends collect what they got
    // Moves every gift back by a day before the new day begins; otherwise they would still count
    // as sent today. The screen stays open throughout and has to show the buttons again by itself.
    m_server->Do([](LocalServer::Game& game) {
        for (auto& one : game.m_player.m_friends.Friends)
            one.LastSendTime -= LocalServer::DAY_MS;
        LocalServer::BeginFriendsDay(game);
    });
    WaitUntilShown("UIFriends/friendList/btnSend");
    EXPECT_TRUE(m_platform.Find("UIFriends/btnQuickSend")->Get<platform::Button>()->Interactable());
    ExpectNoErrors();
}

TEST_F(Social, MessagesToBlockedPlayersComeBackWithTheReason) {
    EnterVillage();
    // A copy of the id, because blocking takes this friend off the list it is read from.
    const std::string id = Friends().FriendList.front()->SummaryInfo.PlayerId;
    // Starts the conversation that Talk looks up below; without it there would be no partner to
    // open the chat with.
    Hear(id.c_str(), {"Hello!"});
    Network::NetSetBlackPlayer(id, true).SendAsObservable().Subscribe([](const auto&) {}).ForGood();
    WaitFor("the end of a friendship", [&] { return !Friends().IsFriend(id); });
    AskPopup<UIPopupChatViewModel>(
        [&](UIPopupChatViewModel& chat) { chat.CurrentTalkPlayer.Set(Talk(id.c_str())); });
    WaitUntilShown("UIPopupChat/btnSend");
    Write("UIPopupChat/inputContent", "Sorry!");
    m_platform.Tap("UIPopupChat/btnSend");
    // The first line is the same as for a lost connection; the second is added because the reason
    // is known.
    EXPECT_EQ("The message didn't go out.\nYou have blocked this player.", TakeNotice());
    ExpectNoErrors();
}

TEST_F(Social, BorrowedHeroesGoHomeInTime) {
    // The loan is entered on the server directly, with a friend as the master, to skip asking and
    // waiting.
    m_server->Do([](LocalServer::Game& game) {
        Protocol::BorrowHeroItemProto& hero = game.m_player.m_borrowed.emplace_back();
        hero.HeroSummary = Protocol::HeroSummaryInfoProto{.HeroId = 101001, .Level = 20, .Quality = 5};
        hero.MasterId = LocalServer::IdOf(game.m_player.m_friends.Friends.front());
        hero.Status = Protocol::BorrowHeroItemProto::StatusCode::Borrowed;
    });
    EnterVillage();
    OpenScreen<UIFriendsViewModel>(
        [](UIFriendsViewModel& friends) { friends.TabProperty.Set(UIFriendsViewModel::Mercenaries); });
    WaitUntilShown("UIFriends/slot1/objCard");
    EXPECT_THAT(m_platform.TextOf("UIFriends/mercenaryTimer"), HasSubstr("Goes home in"));
    // Borrowed heroes leave at the daily refresh hour on Monday, whatever day the test runs on.
    const int64_t end =
        TimerUtil::GetWeekendRefreshTime(Weekday::Monday, GameSettings::GetDaliyRefreshTimeSpan()).ToUnixMs();
    // Sets the clock to 3 s before the end. After 2 s the timer has to show 1 s, and after 5 more
    // the hero and the timer are gone, with the screen still open.
    TimerUtil::SetServerTimeInfo(end - 3000, TimerUtil::TimeZoneRawOffset());
    m_platform.Run(2);
    EXPECT_EQ("Goes home in 0 min 1 s", m_platform.TextOf("UIFriends/mercenaryTimer"));
    m_platform.Run(5);
    EXPECT_FALSE(m_platform.IsShown("UIFriends/slot1/objCard"));
    EXPECT_FALSE(m_platform.IsShown("UIFriends/mercenaryTimer"));
    ExpectNoErrors();
}

// --- Whose lineup a summary shows, and from where

TEST_F(Social, ASummaryKnowsWhereItsLineupComesFrom) {
    using namespace Protocol;
    EnterVillage();
    // A copy, used to fill several popups and as the base for the one without a lineup.
    const PlayerSummaryInfoProto friendly = Friends().FriendList.front()->SummaryInfo;
    PlayerSummaryInfoProto silent = friendly;
    silent.FormationShow.clear();
    // How to fill the popup and what has to follow: how many requests of each kind it sends, and
    // how many heroes stand in the ordinary lineup and in the defence.
    struct Case {
        const char* m_what;
        std::function<void(UIPopupPlayerSummaryViewModel&)> m_fill;
        int m_summaries, m_defences;  // asked for
        size_t m_shown, m_defending;
    };
    // The first two heroes of the lineup, so this friend must have at least that many.
    const std::vector<SimpleHeroInfoProto> two(friendly.FormationShow.begin(),
                                               friendly.FormationShow.begin() + 2);
    // The popup asks only for what it lacks. A missing lineup costs one summary request and still
    // ends with 5 heroes; in the arena a missing defence costs one request and brings 6. A defence
    // that was handed over is shown as it is, with no request.
    const Case cases[] = {
        {"a friend", [&](auto& s) { s.Player = friendly; }, 0, 0, 5, 0},
        {"without a lineup", [&](auto& s) { s.Player = silent; }, 1, 0, 5, 0},
        {"in the arena", [&](auto& s) { s.Player = friendly, s.IsPVP = true; }, 0, 1, 0, 6},
        {"a known defence", [&](auto& s) { s.Player = friendly, s.IsPVP = true, s.DefendFormation = two; }, 0,
         0, 0, 2},
        {"before a fight",
         [&](auto& s) {
             s.Player = friendly;
             // An empty seat is a null card and gets no hero, so these two entries show one.
             s.PvpEnemyDefendCards = {Card::CreateFromPlayerHeroInfoExtProto(two[0], ""), nullptr};
         },
         0, 0, 0, 1},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_what);
        // Earlier cases have already sent some, so only the growth is compared.
        const int summaries = Requests(C2SQueryPlayerSummaryInfoReq::MESSAGE_ID);
        const int defences = Requests(C2SPvpDefendFormationGetReq::MESSAGE_ID);
        AskPopup<UIPopupPlayerSummaryViewModel>([&c](UIPopupPlayerSummaryViewModel& s) { c.m_fill(s); });
        WaitUntilShown("UIPopupPlayerSummary/btnChat");
        EXPECT_EQ(summaries + c.m_summaries, Requests(C2SQueryPlayerSummaryInfoReq::MESSAGE_ID));
        EXPECT_EQ(defences + c.m_defences, Requests(C2SPvpDefendFormationGetReq::MESSAGE_ID));
        // A hidden shelf counts as 0, whatever it may still contain; IsShown is asked first for
        // that reason.
        const auto count = [this](const char* shelf) {
            return m_platform.IsShown(shelf)
                       ? size_t(m_platform.Find(std::string(shelf) + "/heroes")->ChildCount())
                       : 0;
        };
        EXPECT_EQ(c.m_shown, count("UIPopupPlayerSummary/objSv3"));
        EXPECT_EQ(c.m_defending, count("UIPopupPlayerSummary/objSv4"));
        Back();
    }
    ExpectNoErrors();
}

TEST_F(Social, RivalsShowTheirCardsWhenTheyAreTapped) {
    EnterVillage();
    OpenScreen("UIArenaChallengeList");
    WaitUntilShown("UIArenaChallengeList/btnChallenge");
    // Read before the tap, to make sure that the card belongs to the rival who was tapped.
    const std::string name = m_platform.TextOf("UIArenaChallengeList/objRoot/textName");
    m_platform.Tap("UIArenaChallengeList/objRoot/avatarComponent");
    WaitUntilShown("UIPopupPlayerSummary/objSv4");
    EXPECT_EQ(name, m_platform.TextOf("UIPopupPlayerSummary/textName"));
    Back();
    m_platform.Tap("UIArenaChallengeList/btnChallenge");
    WaitUntilShown("UILineup/btnEnemy");
    m_platform.Tap("UILineup/btnEnemy");
    // From the lineup screen it is another, smaller popup that opens, with the defence under its
    // own title.
    WaitUntilShown("UIPopupPlayerSummaryLite/objSv4");
    EXPECT_EQ("Defence", m_platform.TextOf("UIPopupPlayerSummaryLite/textTitle"));
    EXPECT_LT(0, m_platform.Find("UIPopupPlayerSummaryLite/objSv4/heroes")->ChildCount());
    ExpectNoErrors();
}

// --- What is read, and which dot is lit

TEST_F(Social, MessagesAreReadWhereTheyAreSeen) {
    constexpr const char *SANNA = "neighbour-3", *RUBEN = "neighbour-4";
    EnterVillage();
    EXPECT_EQ(0, Dot(NewNoticeType::NewChat));
    Hear(SANNA, {"Hello!", "Are you there?"});
    // Two messages from one player light one dot: it counts conversations, not messages.
    EXPECT_EQ(1, Dot(NewNoticeType::NewChat)) << "the chat is closed";

    // The two bubbles below show that loading neither loses nor doubles what was just heard.
    Me::Instance()->ChatsInfo.LoadLocalDatas();
    AskPopup<UIPopupChatViewModel>(
        [&](UIPopupChatViewModel& chat) { chat.CurrentTalkPlayer.Set(Talk(SANNA)); });
    WaitUntilShown("UIPopupChat/btnSend");
    EXPECT_EQ(2u, Bubbles().size());
    EXPECT_EQ(0, Dot(NewNoticeType::NewChat));
    Hear(SANNA, {"One", "Two"});
    EXPECT_EQ(4u, Bubbles().size()) << "both of them";
    EXPECT_EQ(0, Dot(NewNoticeType::NewChat)) << "it is being read";
    Hear(RUBEN, {"Psst"});
    // Ruben's message must not appear among Sanna's, though her chat is the open one, and it
    // counts as unread.
    EXPECT_EQ(4u, Bubbles().size());
    EXPECT_EQ(1, Dot(NewNoticeType::NewChat));
    EXPECT_TRUE(Talk(RUBEN)->IsNew);
    m_platform.Tap("UIPopupChat/btnPlayers");
    m_platform.Run(0.3f);
    EXPECT_TRUE(m_platform.IsShown("UIPopupChat/loopScrollPlayers/objNewNotice"));
    m_platform.Tap("UIPopupChat/btnClosePlayers");
    Back();

    // While the program is off.
    m_server->Do([&](LocalServer::Game& game) {
        // Kept without a push, so that the client learns of it only at the next login.
        LocalServer::KeepMessage(game, SANNA, {.Content = "Good night", .SendTime = game.Now()});
    });
    Restart();
    EnterVillage();
    // One for Sanna's new message and one for Ruben's, which was never opened and has to stay
    // unread over the restart.
    EXPECT_EQ(2, Dot(NewNoticeType::NewChat));
    EXPECT_EQ("Good night", Talk(SANNA)->Messages.back().Content);
    ExpectNoErrors();
}

TEST_F(Social, WhoeverReadsOldMessagesStaysThere) {
    constexpr const char* SANNA = "neighbour-3";
    m_server->Do([&](LocalServer::Game& game) {
        // Sixty messages, numbered 0 to 59 like their places in the list and 1 ms apart, are
        // enough to scroll through.
        for (int i = 0; i < 60; ++i)
            LocalServer::KeepMessage(game, SANNA,
                                     {.Content = std::to_string(i), .SendTime = game.Now() - 100 + i});
    });
    EnterVillage();
    AskPopup<UIPopupChatViewModel>(
        [&](UIPopupChatViewModel& chat) { chat.CurrentTalkPlayer.Set(Talk(SANNA)); });
    WaitUntilShown("UIPopupChat/btnSend");
    // A reference and not a copy, so that it grows with the list; the chat has to stay open as
    // long as it is used.
    const auto& items =
        m_platform.Find("UIPopupChat/scrollTalks")->Get<VerticalAdaptiveScrollRect>()->Items();
    const auto heightOf = [&items](size_t i) {
        return test::TestPlatform::CentreOf(items[i]->RectTrans.Get()).y;
    };
    // Where the last message stands while the list is at its end. Later checks compare with this
    // height.
    const float newest = heightOf(59);
    Hear(SANNA, {"60"});
    EXPECT_NEAR(newest, heightOf(60), 1) << "followed";
    // Drags the list by 500 in steps, away from its end, and then lets it come to rest before
    // anything is measured.
    m_platform.Touch().Down({540, 1400}).MoveTo({540, 1200}).MoveTo({540, 900}).Up();
    m_platform.Run(2);
    const float read = heightOf(55);
    EXPECT_NE(newest, heightOf(60));
    Hear(SANNA, {"61"});
    // Whoever has scrolled up keeps his place: message 61 is added below and number 55 does not
    // move.
    EXPECT_NEAR(read, heightOf(55), 1);
    Write("UIPopupChat/inputContent", "What?");
    m_platform.Key(Key::Enter);
    // Sixty at first, two heard and one written make 63, so the player's own has index 62.
    WaitFor("the own word", [&] { return items.size() == 63; });
    m_platform.Run(0.5f);
    EXPECT_NEAR(newest, heightOf(62), 30) << "one's own is always seen";
}

TEST_F(Social, AnImpatientReturnSendsOnce) {
    EnterVillage();
    AskPopup<UIPopupChatViewModel>([](UIPopupChatViewModel& chat) {
        // Nobody has written yet, so the partner comes from the friend's summary; Talk would find
        // nothing here.
        chat.CurrentTalkPlayer.Set(
            Me::Instance()->ChatsInfo.GetChatPlayer(Friends().FriendList.front()->SummaryInfo));
    });
    WaitUntilShown("UIPopupChat/btnSend");
    Write("UIPopupChat/inputContent", "Hello!");
    // No reply can arrive until Release, so all three returns fall into the time when the first
    // message is still on its way.
    m_server->Hold();
    for (int i = 0; i < 3; ++i)
        m_platform.Key(Key::Enter);
    m_platform.Write("And");
    m_server->Release();
    m_platform.Run(0.5f);
    EXPECT_EQ(1, Requests(Protocol::C2SChatReq::MESSAGE_ID));
    // What was typed while waiting has to survive: the reply clears away the sent text and nothing
    // else.
    EXPECT_EQ("And", m_platform.Find("UIPopupChat/inputContent")->Get<platform::TextInput>()->Text());
}

TEST_F(Social, NothingIsLostWithTheConnection) {
    EnterVillage();
    AskPopup<UIPopupChatViewModel>([](UIPopupChatViewModel& chat) {
        chat.CurrentTalkPlayer.Set(
            Me::Instance()->ChatsInfo.GetChatPlayer(Friends().FriendList.front()->SummaryInfo));
    });
    WaitUntilShown("UIPopupChat/btnSend");
    Write("UIPopupChat/inputContent", "Still there?");
    // The server gets the message, but the client cannot know that, because the reply is lost and
    // the connection cut right after.
    m_server->DropReplyTo(Protocol::C2SChatReq::MESSAGE_ID);
    m_platform.Tap("UIPopupChat/btnSend");
    m_server->DropConnections();
    const auto* const input = m_platform.Find("UIPopupChat/inputContent")->Get<platform::TextInput>();
    WaitFor("the message", [&] { return input->Text().empty(); });
    // Time for the friend's answer, and for a second copy of the message to show up if there were
    // one. Two bubbles mean that it was delivered once.
    m_platform.Run(5);
    ASSERT_EQ(2u, Bubbles().size());
    EXPECT_EQ("Still there?", Bubbles().front());

    m_server->Stop();
    // Sending starts only when the client has noticed the loss, so that the failure comes from the
    // missing connection.
    WaitFor("the loss", [] { return IsServerAwaited(); });
    Write("UIPopupChat/inputContent", "And now?");
    m_platform.Tap("UIPopupChat/btnSend");
    EXPECT_EQ("The message didn't go out.", TakeNotice());
    // The text stays in the input after the failure, so that one more tap is enough to send it
    // once the server is back.
    EXPECT_EQ("And now?", input->Text());
    OpenServer();
    WaitFor("the way back", [] { return !IsServerAwaited(); });
    m_platform.Tap("UIPopupChat/btnSend");
    WaitFor("the message", [&] { return input->Text().empty(); });
}

}  // namespace
}  // namespace VelmorGames
