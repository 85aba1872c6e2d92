/*
 * Checks the rules behind the friends and profile screens: when a friend may get a point again,
 * how chat times and cut texts read, and how offers, friends, suggestions and the lineup are
 * listed. The fixture loads six heroes, creates the shared Me and sets the server's clock, then
 * clears both after the test. Tests about time move that clock first, since the functions they
 * check take no current time as an argument. The list tests fill a view model, act on it and
 * compare what it shows.
 */
#include <gmock/gmock.h>

#include "config/Tables.h"
#include "features/social/ProfileLineup.h"
#include "features/social/ProfilePopups.h"
#include "features/social/UIChatItem.h"
#include "features/social/UIFriends.h"
#include "features/social/UIPopupFriendNotice.h"
#include "framework/services/GameSettings.h"
#include "framework/services/TimerUtil.h"
#include "platform/local/Localisation.h"
#include "session/model/Me.h"
#include "support/TestPlatform.h"

namespace VelmorGames {
namespace {

using testing::ElementsAre;

constexpr int64_t MINUTE = 60'000, HOUR = 60 * MINUTE, DAY = 24 * HOUR;
// Day 0 of the Unix epoch was a Thursday and 20000 mod 7 is 1, hence the Friday. The weekday
// expected of a chat bubble depends on it.
constexpr int64_t MIDNIGHT = 20'000 * DAY;  // a Friday's, by the server's clock

// Heroes 100001 to 100006, of professions 1 to 6.
class SocialTest : public RegistryTest {
protected:
    SocialTest() {
        using namespace Template;
        const auto hero = [](int number) {
            return HeroTemplate{
                .Id = 100000 + number, .Elemental = 1, .DefaultClass = 1, .Profession = number};
        };
        Load<HeroTemplate>("HerosConfig", {hero(1), hero(2), hero(3), hero(4), hero(5), hero(6)});
        Me::Create();
        SetClock(MIDNIGHT);
    }
    ~SocialTest() override {
        Me::Destroy();
        TimerUtil::Reset();
    }
    // The server is two hours ahead of universal time.
    static void SetClock(int64_t serverClock) {
        // The offset is taken off first, so that universal time plus the offset gives serverClock
        // again.
        TimerUtil::SetServerTimeInfo(serverClock - 2 * HOUR, 2 * HOUR);
    }

    test::TestPlatform m_platform;
};

TEST_F(SocialTest, AFriendMayGetAPointADay) {
    // This source outlasts the fixture, so the end of the test takes it away again.
    GameSettings::SetDailyRefreshSource([] { return std::string("05:00:00"); });
    struct Case {
        const char* m_what;
        int64_t m_now, m_sent;  // hours from midnight
        bool m_isPicked, m_isAllowed;
    };
    // The day turns at 05:00. At 6 the last refresh was at 5, so a point sent at -10 is old and
    // one sent at 5 isn't: the moment of the refresh belongs to the new day. At 1 the last refresh
    // was at -19, which puts -3 after it and -20 before it. An old point must also have been
    // picked.
    const Case cases[] = {
        {"yesterday", 6, -10, true, true},
        {"yesterday, and not collected", 6, -10, false, false},
        {"just before the refresh", 5, 4, true, true},
        {"with the refresh", 6, 5, true, false},
        {"last evening, the refresh is still ahead", 1, -3, true, false},
        {"before the last refresh", 1, -20, true, true},
        {"a moment ago, in the night", 2, 2, true, false},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_what);
        SetClock(MIDNIGHT + c.m_now * HOUR);
        const FriendItemInfo who{.SummaryInfo = {},
                                 .LastSendTime = MIDNIGHT - 2 * HOUR + c.m_sent * HOUR,
                                 .FriendIsPicked = c.m_isPicked};
        EXPECT_EQ(c.m_isAllowed, AllowsPoint(who));
    }
    GameSettings::SetDailyRefreshSource(nullptr);
}

TEST_F(SocialTest, BubblesTellTheTimeAfterAPause) {
    platform::Localisation::Parse("Test",
                                  "TEXT_YESTERDAY,Yesterday\nTEXT_DAY_OF_WEEK,Sat|Sun|Mon|Tue|Wed|Thu|Fri\n");
    platform::Localisation::SetCurrent("Test");
    const int64_t now = MIDNIGHT + 12 * HOUR;
    SetClock(now);
    struct Case {
        const char* m_what;
        int64_t m_ago;
        std::optional<int64_t> m_pause;  // since the one before
        const char* m_expected;
    };
    // Now is 12:00 on a Friday. A first message has no time up to and including 30 minutes of age;
    // one millisecond more gives 11:29:59.999, shown as 11:29. After another message the pause
    // decides instead, and there 30 minutes sharp are enough.
    const Case cases[] = {
        {"the first one, fresh", 30 * MINUTE, std::nullopt, ""},
        {"the first one, older", 30 * MINUTE + 1, std::nullopt, "11:29"},
        {"a short pause", HOUR, 30 * MINUTE - 1, ""},
        {"half an hour", HOUR, 30 * MINUTE, "11:00"},
        {"midnight", 12 * HOUR, HOUR, "00:00"},
        {"yesterday", 12 * HOUR + MINUTE, HOUR, "Yesterday 23:59"},
        {"three days ago", 3 * DAY, HOUR, "Tue 12:00"},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_what);
        const int64_t time = now - 2 * HOUR - c.m_ago;
        EXPECT_EQ(c.m_expected, ChatTime(time, c.m_pause ? std::optional(time - *c.m_pause) : std::nullopt));
    }
}

// The limit counts bytes, and these characters take three each in UTF-8. Eight bytes would split
// the last of three characters, so six remain; two bytes can't hold even one.
TEST_F(SocialTest, TextsAreCutBetweenCharacters) {
    EXPECT_EQ("abc", CutToBytes("abc", 3));
    EXPECT_EQ("abc", CutToBytes("abcd", 3));
    EXPECT_EQ("灯火", CutToBytes("灯火灯", 8));
    EXPECT_EQ("a灯", CutToBytes("a灯火", 4));
    EXPECT_EQ("", CutToBytes("灯", 2));
}

// --- Heroes that friends offer

class OffersTest : public SocialTest {
protected:
    using Status = Protocol::BorrowHeroItemProto::StatusCode;
    void Offer(const char* master, int hero, int quality, const char* borrower = "",
               Status status = Status::None) {
        m_reply.Heros.push_back(
            {.HeroSummary =
                 Protocol::HeroSummaryInfoProto{.HeroId = 100000 + hero, .Level = 3, .Quality = quality},
             .MasterId = master,
             .Status = status,
             .BorrowName = borrower});
    }
    std::vector<std::string> Tiles() const {
        std::vector<std::string> tiles;
        for (const auto& tile : m_friends.FriendHeroFilterCollection)
            tiles.push_back(std::to_string(tile->TemplateID % 10) + ":" + std::to_string(tile->Quality) +
                            (tile->IsGray ? " away" : ""));
        return tiles;
    }
    Protocol::S2CGetBorrowHeroListAck m_reply{.MindLinkLevel = 40};
    UIFriendsViewModel m_friends;
};

// A copy at home wins over a better one that is lent, so hero 1 shows bob's 5 and not ann's 7.
// With no copy at home, as for hero 3, the best lent one stands for it. The tiles go by quality,
// which is why the gray 9 still comes first.
TEST_F(OffersTest, EachHeroHasOneTile) {
    Offer("ann", 1, 7, "Bob");
    Offer("bob", 1, 5);
    Offer("ann", 2, 5);
    Offer("bob", 3, 9, "Carl");
    Offer("carl", 3, 8, "Carl");
    Offer("carl", 99, 11);  // nobody knows that one
    m_friends.ShowOffers(m_reply);
    EXPECT_THAT(Tiles(), ElementsAre("3:9 away", "1:5", "2:5"));
    // The offers came with level 3, but the card shows the MindLinkLevel of the reply.
    EXPECT_EQ(40, m_friends.GroupHeros.front()->Card->Level());
    m_friends.Filter(false, 2);
    EXPECT_THAT(Tiles(), ElementsAre("2:5"));
    m_friends.ShowOffers(m_reply);
    EXPECT_THAT(Tiles(), ElementsAre("2:5")) << "asked anew, the choice stays";
    m_friends.Filter(false, 0);
    EXPECT_EQ(3u, Tiles().size());
}

TEST_F(OffersTest, WhoIsAtHomeComesFirst) {
    Offer("ann", 1, 9, "Bob");
    Offer("bob", 1, 3, "", Status::Applying);
    Offer("carl", 1, 5);
    Offer("carl", 2, 5, "", Status::Applying);
    m_friends.ShowOffers(m_reply);
    std::vector<std::string> masters;
    // Among copies at home the better one leads, so carl's 5 precedes bob's 3; ann's 9 is lent and
    // comes last.
    for (const auto& copy : m_friends.CopiesOf(100001)) {
        masters.push_back(copy->Card->Master);
        EXPECT_EQ(copy->Card->Master == "bob", copy->IsApplyedProperty.Value());
    }
    EXPECT_THAT(masters, ElementsAre("carl", "bob", "ann"));
    EXPECT_EQ(2, m_friends.CountApplied()) << "of all heroes";
}

// --- Lists

TEST_F(SocialTest, FriendsKeepTheirRowsAndStandByTheirLastVisit) {
    auto& friends = Me::Instance()->FriendsInfo;
    const auto meet = [&friends](const char* id, int64_t lastLogin) {
        Protocol::PlayerFriendInfoProto who;
        who.FriendSummaryInfo = Protocol::PlayerSummaryInfoProto{.PlayerId = id, .LastLoginTime = lastLogin};
        friends.UpdateFriendInfo(who, true);
    };
    UIFriendsViewModel screen;
    int made = 0;
    const auto ids = [&] {
        // The callback runs when a friend gets a new row. Three listings show 3, 4 and 3 rows, yet
        // it runs four times, once for each friend, because rows already made are used again.
        screen.ShowFriends([&made](auto&) { ++made; });
        std::vector<std::string> shown;
        for (const auto& row : screen.FriendsCollection)
            shown.push_back(row->FriendId());
        return shown;
    };
    meet("ann", 5);
    meet("bob", 9);
    meet("carl", 5);
    EXPECT_THAT(ids(), ElementsAre("bob", "ann", "carl"));
    meet("carl", 10);
    meet("dora", 7);
    EXPECT_THAT(ids(), ElementsAre("carl", "bob", "dora", "ann"));
    friends.RemoveFriend("bob");
    EXPECT_THAT(ids(), ElementsAre("carl", "dora", "ann"));
    EXPECT_EQ(4, made);
}

TEST_F(SocialTest, WhoeverWasAskedIsNotOfferedAgain) {
    const auto rows = [](std::vector<const char*> ids) {
        std::vector<UIPopupFriendNoticeViewModel::Row> made;
        for (const char* const id : ids)
            made.push_back(
                std::make_shared<UIFriendItemViewModel>(Protocol::PlayerSummaryInfoProto{.PlayerId = id}));
        return made;
    };
    UIPopupFriendNoticeViewModel popup;
    popup.RecommendedFriends = rows({"ann", "bob", "carl"});
    popup.SearchFriends = rows({"ann", "dora"});
    popup.IsSearched = true;
    popup.RefreshAddFriendList();
    // Asking takes a player out of both lists, not just the one on view. bob leaves the
    // suggestions while the search results are shown, and ann leaves both. With dora the results
    // run out, IsSearched turns false and the suggestions return with carl alone.
    const auto after = [&popup](const char* asked) {
        popup.RemoveAsked(asked);
        std::string shown = popup.IsSearched ? "found:" : "";
        for (const auto& row : popup.RecommendedFriendList)
            shown += " " + row->FriendId();
        return shown;
    };
    EXPECT_EQ("found: ann dora", after("bob"));
    EXPECT_EQ("found: dora", after("ann"));
    EXPECT_EQ(" carl", after("dora"));
}

TEST_F(SocialTest, AShownHeroSitsOnceAndInTheFirstFreeSeat) {
    Me& me = *Me::Instance();
    UIPopupProfileFormationEditConfirmViewModel editor;
    for (int id = 1; id <= 7; ++id) {  // the seventh is a second 100001
        const std::shared_ptr<Card> card = Card::CreateFromTemplate(100000 + (id - 1) % 6 + 1);
        card->LocalId = id;
        me.AddCard(card);
        editor.CardList.emplace_back(std::make_shared<UICardItemViewModel>(card))->CardLocalId = id;
    }
    const auto& double1 = *editor.CardList.back();
    me.Formation = {-1, 2, 99, 1, -1, 5};  // 99 has left, and there is no sixth seat
    editor.InitLineup(5);
    EXPECT_THAT(editor.Formation, ElementsAre(-1, 2, -1, 1, -1));
    EXPECT_TRUE(double1.IsLockProperty.Value());
    // A tap on a seated card takes it out, which also unlocks card 7 of the same hero. The next
    // four taps fill seats 1, 3, 4 and 5 in that order, around card 2.
    EXPECT_TRUE(editor.OnItemClicked(1));
    EXPECT_FALSE(double1.IsLockProperty.Value());
    for (const int id : {3, 4, 5, 6})
        EXPECT_TRUE(editor.OnItemClicked(id));
    EXPECT_THAT(editor.Formation, ElementsAre(3, 2, 4, 5, 6));
    EXPECT_FALSE(editor.OnItemClicked(1)) << "every seat is taken";
    // Taking 2 out frees the second seat for card 7, and now card 1 is the locked double.
    editor.OnItemClicked(2);
    editor.OnItemClicked(7);
    EXPECT_THAT(editor.Formation, ElementsAre(3, 7, 4, 5, 6));
    EXPECT_TRUE(editor.CardList.front()->IsLockProperty.Value());
    editor.GetFilterCards(false, 1);
    EXPECT_EQ(2, editor.BindList.Count());
}

}  // namespace
}  // namespace VelmorGames
