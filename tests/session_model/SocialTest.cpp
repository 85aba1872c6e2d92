/*
 * Checks the social side of the player model: friends, borrowed heroes, saved teams and mate
 * groups. Each test feeds server messages into a part of Me and then compares its lists, its
 * events and the red dot counts kept by m_announced. Many steps send the same message twice or
 * name something unknown, because the model has to bear repeats and gaps. The steps within a test
 * build on each other, so moving one changes the numbers expected after it.
 */
#include <gmock/gmock.h>

#include "ModelTest.h"

namespace VelmorGames {
namespace {

using platform::Subscription;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

// --- Friends

class Friends : public ModelTest {
protected:
    using Code = Protocol::FriendNoticeProto::TypeCode;

    // Looks the instance up on each call, because the fixture makes a new Me for each test.
    static FriendsInfo& Info() { return Me::Instance()->FriendsInfo; }
    static void Notice(Code code, const char* player, int64_t time = 0) {
        Info().UpdateNotice({{.Code = code, .Summary = {{.PlayerId = player}}, .Time = time}});
    }
};

// Follows ann from request to friendship to removal, with bob's request left open so that the
// counts show whose entry went.
TEST_F(Friends, ComeAndGoByNotices) {
    std::vector<std::string> heard;
    const Subscription added = Info().OnAddFriends.Subscribe([&](const auto& friends) {
        for (const FriendsInfo::FriendPtr& item : friends)
            heard.push_back("new " + item->SummaryInfo.PlayerId);
    });
    const Subscription removed = Info().OnRemoveFriend.Subscribe(
        [&](const auto& item) { heard.push_back("gone " + item->SummaryInfo.PlayerId); });

    // Three requests from two players give a count of 2. The repeat does not add to it, but its
    // newer time 3 is found at the end of the list.
    Notice(Code::AddFriendReq, "ann", 1);
    Notice(Code::AddFriendReq, "bob", 2);
    Notice(Code::AddFriendReq, "ann", 3);  // asks again
    EXPECT_EQ(m_announced.m_redDots[NewNoticeType::FriendAdd], 2);
    EXPECT_EQ(Info().AddNotices.back().Time, 3);
    Notice(Code::MyAddFriendReq, "ann");
    Notice(Code::MyAddFriendReq, "ann");
    EXPECT_THAT(Info().MyAddNotices, SizeIs(1));

    // Accepting ann clears her from both request lists, so FriendAdd falls from 2 to 1 and only
    // bob is left. The repeated notice raises the event again but leaves the NewFriend dot at 1.
    Notice(Code::NewFriend, "ann");
    Notice(Code::NewFriend, "ann");
    EXPECT_EQ(m_announced.m_redDots[NewNoticeType::NewFriend], 1);
    EXPECT_EQ(m_announced.m_redDots[NewNoticeType::FriendAdd], 1) << "the request is answered";
    EXPECT_THAT(Info().MyAddNotices, IsEmpty());

    // Ann applies to borrow a hero, so that her removal has something to clear besides the friend
    // entry.
    Me::Instance()->BorrowHerosInfo.ApplyNotice(
        {.Notices = {{.HeroSummary = {{.HeroId = 7}}, .NoticePlayers = {{.PlayerId = "ann"}}}}});
    // Removing somebody who is no friend changes no count and raises no event: "gone" is heard
    // once, for ann.
    Notice(Code::BeRemove, "stranger");
    EXPECT_EQ(m_announced.m_redDots[NewNoticeType::BorrowNotice], 1);
    Notice(Code::BeRemove, "ann");
    EXPECT_EQ(m_announced.m_redDots[NewNoticeType::BorrowNotice], 0) << "nor is a hero lent to her any more";
    EXPECT_THAT(heard, ElementsAre("new ann", "new ann", "gone ann"));
    // A login notice from a player who is not yet in the list makes him a friend.
    Notice(Code::Login, "carl");
    EXPECT_TRUE(Info().IsFriend("carl"));
}

TEST_F(Friends, GiveAndTakePoints) {
    // Lowers the limit to 2 friends, so that the two in the list below already reach it.
    Config().LoadAsset("GlobalConfig",
                       Codec::Encode(Template::GlobalConfigTemplate{.FriendLimit = {{.Friend = 2}}}));
    const auto friendOf = [](const char* id, int32_t points) {
        return Protocol::PlayerFriendInfoProto{.FriendSummaryInfo = {{.PlayerId = id}}, .FriendShip = points};
    };
    const Codec::Optional<Protocol::FriendInfoProto> all{
        {.Friends = {friendOf("ann", 1), friendOf("bob", 2)},
         .AddNotices = {{.Summary = {{.PlayerId = "carl"}}}}}};
    Info().CreateFromProto(all);
    EXPECT_TRUE(Info().IsMax());
    // Touches only the friend it names: bob goes from 2 points to 0, while ann keeps her 1.
    Info().UpdateRecevieInfo("bob", 3, 500);
    EXPECT_EQ(std::pair(Info().FindFriend("ann")->FriendShip, Info().FindFriend("bob")->FriendShip),
              std::pair(1, 0));
    // The batch form takes the new points from the message, here 0 for ann, along with the used
    // count.
    Info().UpdateRecevieInfos({.FriendChanges = {friendOf("ann", 0)}, .PresentationUsedCount = 4});
    EXPECT_EQ(Info().FindFriend("ann")->FriendShip, 0);
    EXPECT_EQ(Info().PresentationUsedCount, 4);

    // Sending the whole list again leaves two friends and one request, not four and two.
    Info().CreateFromProto(all);
    EXPECT_THAT(Info().FriendList, SizeIs(2));
    EXPECT_THAT(Info().AddNotices, SizeIs(1)) << "told again after a reconnection";

    // A full list replaces the friends, so whoever is missing from it is dropped.
    Info().CreateFromProto({{.Friends = {friendOf("bob", 2)}}});
    EXPECT_FALSE(Info().IsFriend("ann")) << "she left while nobody listened";
    EXPECT_TRUE(Info().IsFriend("bob"));
}

// --- Borrowed heroes

class Lending : public ModelTest {
protected:
    using Status = Protocol::BorrowHeroItemProto::StatusCode;

    static BorrowHerosInfo& Info() { return Me::Instance()->BorrowHerosInfo; }
    // The default index 5 is positive on purpose: the model then gives the card a local id of its
    // own, while a negative index such as -3 is kept.
    static Protocol::BorrowHeroProto Entry(Status status, int32_t hero, const char* master,
                                           int32_t index = 5) {
        return {.Hero = {{.HeroSummary = {{.HeroIndex = index, .HeroId = hero, .Level = 1, .Quality = 1}},
                          .MasterId = master,
                          .Status = status}}};
    }
    static Protocol::BorrowHeroNoticeProto Notice(int32_t hero, std::initializer_list<const char*> players) {
        Protocol::BorrowHeroNoticeProto notice{.HeroSummary = {{.HeroId = hero}}};
        for (const char* player : players)
            notice.NoticePlayers.push_back({.PlayerId = player});
        return notice;
    }
};

// Each Create replaces the lists with what the message holds, and a new period also resets the
// counters.
TEST_F(Lending, FollowsTheServer) {
    const Codec::Optional<Protocol::BorrowInfoProto> period{{.BeginTime = 100}};
    // Hero 404 has no template and is left out without using up a local id. The application sent
    // twice is kept once.
    Info().Create({.Heros = {Entry(Status::Borrowed, 101, "ann"), Entry(Status::Borrowed, 404, "ann"),
                             Entry(Status::Borrowed, 102, "bob"), Entry(Status::Applying, 101, "bob"),
                             Entry(Status::Applying, 101, "bob")},
                   .Info = period});
    // Joins lender and local id, so "ann-10" is ann's card with local id -10.
    const auto heroes = [] {
        std::vector<std::string> found;
        for (const std::shared_ptr<Card>& card : Info().BorrowHeroList)
            found.push_back(card->Master + std::to_string(card->LocalId));
        return found;
    };
    EXPECT_THAT(heroes(), ElementsAre("ann-10", "bob-11"));
    EXPECT_THAT(Info().ApplyingHeros, SizeIs(1));

    // One hero of a kind, whoever lends it; local ids are counted afresh.
    Info().Create({.Heros = {Entry(Status::Borrowed, 101, "carl", -3), Entry(Status::Borrowed, 102, "bob"),
                             Entry(Status::Refused, 101, "bob")},
                   .Info = period});
    EXPECT_THAT(heroes(), ElementsAre("carl-3", "bob-10"));
    EXPECT_THAT(Info().ApplyingHeros, IsEmpty());

    // BeginTime goes from 100 to 200, which starts a new period: OverFriendShip drops from 50 to
    // 0, and MainUsedCount comes from the message.
    Info().OverFriendShip = 50;
    Info().Create({.Info = {{.MainUsedCount = 2, .BeginTime = 200}}});
    EXPECT_THAT(heroes(), IsEmpty());
    EXPECT_EQ(std::pair(Info().OverFriendShip, Info().MainUsedCount), std::pair(0, 2));
}

// The red dot counts heroes that have applicants, not the applicants themselves.
TEST_F(Lending, CollectsApplications) {
    Info().ApplyNotice({.Notices = {Notice(101, {"ann"}), Notice(102, {"ann", "bob"})}});
    Info().ApplyNotice({.Notices = {Notice(101, {"bob"})}});
    Info().ApplyNotice({.Notices = {Notice(101, {"ann", "bob"})}});  // told again after a reconnection
    EXPECT_EQ(m_announced.m_redDots[NewNoticeType::BorrowNotice], 2);
    // Hero 101 has ann and bob by now, and so does hero 102. Taking ann out leaves one each, which
    // also shows that bob was not entered twice for 101.
    Info().RemoveNotice4Player("ann");
    EXPECT_THAT(Info().Notices[0].NoticePlayers, SizeIs(1));
    EXPECT_THAT(Info().Notices[1].NoticePlayers, SizeIs(1));
    Info().ApplyNotice({.Notices = {Notice(101, {})}});
    EXPECT_EQ(m_announced.m_redDots[NewNoticeType::BorrowNotice], 1) << "without applicants it goes";
    // Takes the hero's id, not a place in the list.
    Info().RemoveNotice(102);
    EXPECT_EQ(m_announced.m_redDots[NewNoticeType::BorrowNotice], 0);
}

// --- Saved teams

using Teams = ModelTest;

TEST_F(Teams, HoldThePlayersCards) {
    Me& me = *Me::Instance();
    FormationTeamsInfo& teams = me.FormationTeamsInfo;
    me.AddCard(Card::CreateFromHeroPropertyInfoProto(Hero(1)));
    me.AddCard(Card::CreateFromHeroPropertyInfoProto(Hero(2)));
    const std::shared_ptr<Card> first = me.GetCardByLocalId(1), second = me.GetCardByLocalId(2);
    // With no team saved yet, nothing can match.
    EXPECT_FALSE(teams.IsSame({first}));
    int32_t changed = -1;
    const Subscription told = teams.OnChanged.Subscribe([&](const auto& team) { changed = team->Slot; });

    teams.UpdateFormation({.HeroIndexs = {1, 2}, .Slot = 0});
    // The order of the cards does not matter here, but the whole team has to be there: one card
    // out of two is not the same team.
    EXPECT_TRUE(teams.IsSame({second, first}));
    EXPECT_FALSE(teams.IsSame({first}));
    // Index 0 and the unknown index 404 become null places, so the card in the middle keeps its
    // position.
    teams.UpdateFormation(8, {0, 2, 404});
    EXPECT_EQ(changed, 8);
    EXPECT_THAT(teams.FormationTeams.back()->Cards(), ElementsAre(nullptr, second, nullptr));

    // Replies replace cards, and heroes leave.
    me.AddCard(Card::CreateFromHeroPropertyInfoProto(Hero(2)));
    // The team follows the new card made for index 2; the old pointer in second no longer counts.
    EXPECT_TRUE(teams.IsSame({me.GetCardByLocalId(2), first}));
    EXPECT_THAT(teams.FormationTeams.back()->Cards(), ElementsAre(nullptr, me.GetCardByLocalId(2), nullptr));
    // Removing the card leaves a null in its place instead of shortening the team.
    me.RemCard(2);
    EXPECT_THAT(teams.FormationTeams.front()->Cards(), ElementsAre(first, nullptr));
    // Adds six teams to those in slots 0 and 8, which makes eight, and a team whose only place is
    // empty counts too. Giving slot 0 an empty list brings it down to seven, so IsFull turns
    // false.
    for (int slot = 1; slot < 7; ++slot)
        teams.UpdateFormation(slot, {0});
    EXPECT_TRUE(teams.IsFull());
    teams.UpdateFormation(0, {});
    EXPECT_FALSE(teams.IsFull());
}

// --- Mate groups

class MateGroups : public ModelTest {
protected:
    // Hero 11 stands in both groups, to show which one an update reaches. Group 1 has no second
    // buff list, to show that the buffs close up.
    MateGroups() {
        Load<Template::MateGroupTemplate>("MateGroupsConfig",
                                          {{.Id = 1,
                                            .GroupHeros = {11, 12, 13},
                                            .GroupBuff1s = {{.Id = 1, .Type = 1, .Num = 10}},
                                            .GroupBuff3s = {{.Id = 3, .Type = 2, .Num = 30}}},
                                           {.Id = 2, .GroupHeros = {11, 14}}});
    }
    static MateGroupInfo& Info() { return Me::Instance()->MateGroupInfo; }
    // Quality 0 means an empty slot and gets index 0. An empty player id means that the hero is
    // the player's own.
    static Protocol::MateGroupItemHeroProto Entry(int32_t hero, int32_t quality, const char* player = "") {
        return {.PlayerId = player,
                .Hero = {{.HeroIndex = quality ? 1 : 0, .HeroId = hero, .Quality = quality}}};
    }
};

TEST_F(MateGroups, RiseWithTheirHeroes) {
    Info().CreateFromProto(
        {{.Id = 1, .HeroItems = {Entry(11, 8), Entry(12, 9), Entry(13, 0)}, .ActiveStep = 2},
         {.Id = 2},
         {.Id = 404}});
    ASSERT_THAT(Info().List, SizeIs(2)) << "an unknown group is passed over";
    const MateGroupItemInfo& group = *Info().GetGroupInfo(1);
    EXPECT_EQ(group.ActiveStep, 2) << "a slot is empty";
    // Only the first and third buff lists are filled, so the third one's 30 is found at index 1.
    ASSERT_THAT(group.Buffs, SizeIs(2));
    EXPECT_EQ(group.Buffs[1].BuffGroup[0].Num, 30);

    // The weakest of the three decides. Heroes 11 and 12 have 8 and 9, so hero 13 at 6 holds the
    // group at step 2, and at 8 lifts it to 3. The rows run on one group, so each begins from the
    // step that the last one left.
    const std::pair<int32_t, int32_t> steps[] = {{6, 2}, {8, 3}, {1, 1}, {0, 1}};
    for (const auto& [quality, step] : steps) {
        Info().Update({Entry(13, quality)});
        EXPECT_EQ(group.ActiveStep, step) << "with a hero of quality " << quality;
    }
    // Leaves qualities 6, 9 and 1. All three count for the first section, 6 and 9 for the second,
    // and only 9 for the third.
    Info().Update({Entry(11, 6)});
    Info().Update({Entry(13, 1)});
    EXPECT_EQ(
        std::tuple(group.FirstSectionActiveNum, group.SecondSectionActiveNum, group.ThirdSectionActiveNum),
        std::tuple(3, 2, 1));
    EXPECT_FALSE(Info().GetGroupInfo(2)->Heroes[0].HeroSummaryInfo) << "only the first group with that hero";

    // A later list changes one slot of each group.
    Info().CreateFromProto({{.Id = 1, .HeroItems = {Entry(13, 9), Entry(12, 0)}}});
    // Hero 12's slot is emptied although hero 13 comes first in the list, and hero 13 keeps
    // quality 1 instead of taking 9.
    EXPECT_FALSE(group.Heroes[1].HeroSummaryInfo);
    EXPECT_EQ(group.Heroes[2].HeroSummaryInfo->Quality, 1);
}

// Each row places hero 11 in a group at step 2 and offers the best hero of that kind. Where the
// light should change, m_wasLit is the opposite of m_isLit; where the two are equal, the update
// has to leave it alone.
TEST_F(MateGroups, ShowWhereBetterHeroesCouldStand) {
    struct Case {
        const char* m_what;
        int32_t m_placed;
        const char* m_lender;
        int32_t m_best;  // 0 for none
        bool m_isMine, m_wasLit, m_isLit;
    };
    const Case cases[] = {
        {"a borrowed hero, and a great one of the player's own", 6, "ann", 8, true, false, true},
        {"nothing is better than a great one", 8, "", 11, true, true, false},
        {"no hero of this kind", 6, "", 0, false, true, true},
        {"no better one", 6, "", 6, true, true, true},
        {"good enough for the present step", 3, "", 7, true, false, true},
        {"not good enough for it", 3, "", 5, true, true, false},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_what);
        // Without this, CreateFromProto would update the group left by the row before instead of
        // building a new one.
        Info().List.clear();
        Info().CreateFromProto(
            {{.Id = 1, .HeroItems = {Entry(11, c.m_placed, c.m_lender)}, .ActiveStep = 2}});
        MateGroupItemHeroSlot& slot = Info().List[0]->Heroes[0];
        slot.IsHotPointLight = c.m_wasLit;
        MateGroupInfo::HeroQualities best;
        // Without an entry the model finds no hero of this kind, which is not the same as one of
        // quality 0.
        if (c.m_best) best.Set(11, {11, c.m_isMine, c.m_best});
        Info().UpdateHotPoint(best, false, true);
        EXPECT_EQ(slot.IsHotPointLight, c.m_isLit);
        EXPECT_FALSE(Info().List[0]->Heroes[1].IsHotPointLight);
    }
    // Asks whether a quality step was crossed, not whether the number differs: 2 to 3 and 8 to 11
    // stay within one, while 1 to 2 and 2 to 4 do not.
    EXPECT_FALSE(MateGroupInfo::HeroQualityChanged(2, 3));
    EXPECT_TRUE(MateGroupInfo::HeroQualityChanged(2, 4));
    EXPECT_TRUE(MateGroupInfo::HeroQualityChanged(1, 2));
    EXPECT_FALSE(MateGroupInfo::HeroQualityChanged(8, 11));
}

}  // namespace
}  // namespace VelmorGames
