/*
 * Applies replies straight to their requests, with no session or network between, and checks what
 * they do to the player model and what gets announced. Most tests go through Succeed, which marks
 * a reply as accepted; a reply left as it is built counts as refused and must change nothing. The
 * tests look above all at the exceptions: changes that are held back, counted once or left to
 * someone else.
 */
#include <gmock/gmock.h>

#include "session/requests/BattleRequests.h"
#include "session/requests/HeroRequests.h"
#include "session/requests/ShopRequests.h"
#include "session/requests/SocialRequests.h"
#include "session_model/ModelTest.h"

namespace VelmorGames {
namespace {

using namespace Network;
using testing::ElementsAre;
using testing::IsEmpty;

// What replies do beyond their lists of changes.
class RequestEffects : public ModelTest {
protected:
    Me& m_me = *Me::Instance();

    // Sets Code to 1 where the reply has one, cast because its type differs between replies;
    // replies without a Code go in unchanged. The reply's type follows from the request alone, so
    // callers can pass a plain braced list. The request may be a temporary or a variable that is
    // read afterwards.
    template <class R>
    static void Succeed(R&& request, typename std::decay_t<R>::Reply reply = {}) {
        if constexpr (requires { reply.Code; }) reply.Code = static_cast<decltype(reply.Code)>(1);
        request.ApplyChanges(reply);
    }
    // The change and the hero inside it have to carry the same ids, so both are set from the
    // arguments.
    static ItemChangeProto NewHero(int heroId, int localId) {
        PlayerHeroInfoProto hero = Hero(localId);
        hero.PropertyBaseInfo->Id = heroId;
        return {.Type = ItemType::Hero, .Id = heroId, .Index = localId, .Count = 1, .HeroInfo = hero};
    }
    using ItemType = ItemChangeProto::ItemType;
    static std::vector<int32_t> LocalIds(const std::vector<std::shared_ptr<Card>>& cards) {
        std::vector<int32_t> ids;
        for (const auto& card : cards)
            ids.push_back(card->LocalId);
        return ids;
    }
};

TEST_F(RequestEffects, ADrawShowsNewHeroesItself) {
    m_me.ApplyHandBook(102, true);
    CardLottery draw(C2SHeroLotteryReq::LotteryType::Diamond);
    S2CHeroLotteryAck reply;
    // Hero 102 is in the handbook already and 101 comes twice, so only the first 101, local id 2,
    // is new.
    for (const auto& [hero, localId] : {std::pair(102, 1), {101, 2}, {101, 3}}) {
        reply.DrawHeros.push_back({.HeroIndex = localId, .HeroId = hero});
        reply.Changes.push_back(NewHero(hero, localId));
    }
    // Without a Code of 1 the reply is refused. The same request then succeeds, so the refusal
    // must leave nothing behind in it.
    draw.ApplyChanges(reply);
    EXPECT_EQ(0, m_me.CardList().Count()) << "refused";
    Succeed(draw, reply);
    EXPECT_EQ(3, m_me.CardList().Count());
    EXPECT_THAT(LocalIds(draw.NewCards()), ElementsAre(2)) << "each hero once";
    EXPECT_THAT(m_announced.TakeGains(), IsEmpty());
    EXPECT_TRUE(m_me.HandBookList().Get(102)) << "the reward stays taken";
}

TEST_F(RequestEffects, AnItemThatBringsHeroesLeavesThemToThePopups) {
    NetConsumeItemUse use(1, 1, 0);
    ItemChangeProto none = NewHero(102, 2);
    // A change with a count of 0 brings no card, so 102 must not show up among the new ones.
    none.Count = 0;
    Succeed(use, {.Changes = {NewHero(101, 1), none}});
    EXPECT_THAT(LocalIds(use.NewCards()), ElementsAre(1));
    EXPECT_THAT(m_announced.TakeGains(), testing::Contains("new card 101"));
}

TEST_F(RequestEffects, SettingsOfThePlayerTakeEffectOnSuccess) {
    // One free change for two new names: the first uses it up, the second must leave it at 0 and
    // not at -1.
    m_me.PlayerInfo->FreeChangeNameCount = 1;
    Succeed(RoleNameSet("Ada"));
    Succeed(RoleNameSet("Bea"));
    EXPECT_EQ("Bea", m_me.RoleName);
    EXPECT_EQ(0, m_me.PlayerInfo->FreeChangeNameCount);
    Succeed(HeadIconSet(101));
    EXPECT_EQ(101, m_me.HeadIconId);
    Succeed(PlayerGenderSet(GenderEnum::Female));
    EXPECT_EQ(GenderEnum::Female, m_me.Gender);
    Succeed(RoleSignatureSet("hello"));
    EXPECT_EQ("hello", m_me.Signature);
    Succeed(NetFormationShowSet({3, 1}));
    EXPECT_THAT(m_me.Formation, ElementsAre(3, 1));
    Succeed(PvpDefendFormation().SetFormation({4, 5}));
    EXPECT_THAT(m_me.DefendFormation, ElementsAre(4, 5));
    Succeed(HeroDecomposeAuto().SetOpen(true));
    EXPECT_TRUE(m_me.PlayerInfo->AutoDecompose);
    Succeed(NetHeroBagBuy(), {.MaxCount = 120, .TotalBuyCount = 2});
    EXPECT_EQ(120, m_me.BagMaxCount);
    Succeed(PlayerMindLinkInfo(), {.Count = 4});
    // The two requests differ only in the case of one letter, but this one's 9 must not replace
    // the 4.
    Succeed(PlayerMindlinkInfo(C2SPlayerMindlinkInfoReq::SortType::None), {.Count = 9});
    EXPECT_EQ(4, m_me.UnlockMindlinkCount) << "only the first one notes it";
    Succeed(PlayerHangUpFastGet(), {.ReceivedCount = 2, .LastRefreshTime = 77});
    EXPECT_EQ(2, m_me.HangUpQuickReceviedCount);
    int told = 0;
    m_me.OnNewHandBook.Subscribe([&](int32_t) { ++told; });
    // Taking the reward marks the hero in the handbook, but isn't a new entry, so OnNewHandBook
    // stays quiet.
    Succeed(NetHeroArchiveReward(102));
    EXPECT_TRUE(m_me.HandBookList().Get(102));
    EXPECT_EQ(0, told);
}

TEST_F(RequestEffects, BattlesSendWhatWasFoughtAndCountOnlyVictories) {
    MissionBattleEnd end("token");
    // The treasures are merged by id, and a later count replaces the earlier one: id 1 ends with
    // 5, not 7, and id 3 makes the second entry.
    end.AddTreasure(1, 2).AddTreasures(std::map<int, int>{{1, 5}, {3, 1}});
    ASSERT_EQ(2u, end.Message().TreasureBoxs.size());
    EXPECT_EQ(5, end.Message().TreasureBoxs[0].Count);
    // Only the battle's id and token are taken over. Times and WipeNumber are dropped, and the
    // battle counts as won unless SetResult says otherwise.
    const C2SDuplicateBattleEndReq prepared{
        .DuplicateId = 7, .Times = 99, .BattleToken = "t", .WipeNumber = 3};
    EXPECT_EQ((C2SDuplicateBattleEndReq{.DuplicateId = 7, .IsWin = true, .BattleToken = "t"}),
              MissionBattleEnd(prepared).Message());
    // A borrowed hero who isn't among the fighters isn't sent: 3 is not in {1, 2}, so 0 goes out.
    EXPECT_EQ(0, MissionBattleBegin({.HeroIndexs = {1, 2}, .BorrowHeroIndex = 3}).Message().BorrowHeroIndex);

    const S2CDuplicateBattleEndAck reply{.Changes = {{.Type = ItemType::Item, .Id = 602002, .Count = 5}}};
    // Rewards need both a victory and a battle id. This one has the id but is lost, the next is
    // won without an id, and only the third brings the 5.
    Succeed(MissionBattleEnd("t").SetDuplicateId(7).SetResult(false), reply);
    Succeed(MissionBattleEnd("t").SetResult(true), reply);
    EXPECT_EQ(0, m_me.PlayerInfo->MagicCrystal());
    Succeed(MissionBattleEnd("t").SetDuplicateId(7).SetResult(true), reply);
    EXPECT_EQ(5, m_me.PlayerInfo->MagicCrystal());
}

TEST_F(RequestEffects, PaidGoodsComeWithThePaymentNotWithTheOrder) {
    const S2CShopBuyAck reply{.Itmes = {{.Type = ItemType::Item, .Id = 602002, .Count = 5}}};
    // The goods of a paid order come with the push for the payment; applying them here too would
    // give them twice.
    Succeed(ShopBuy(1, {}).SetPaid(true), reply);
    EXPECT_EQ(0, m_me.PlayerInfo->MagicCrystal());
    Succeed(ShopBuy(1, {}), reply);
    EXPECT_EQ(5, m_me.PlayerInfo->MagicCrystal());
}

TEST_F(RequestEffects, RedDotsGoOutWithTheRewardsTaken) {
    m_announced.m_redDots = {{NewNoticeType::BountyTeamReward, 3},
                             {NewNoticeType::BountyPersonReward, 3},
                             {NewNoticeType::VipReward, 3},
                             {NewNoticeType::BorrowNotice, 3}};
    // Picking for the team clears the team's dot and leaves the personal one at 3.
    Succeed(BountyTaskQuickPick(C2SBountyTaskQuickPickReq::TaskType::Team));
    // One reward taken lowers the dot from 3 to 2; the refused one after it must not make it 1.
    Succeed(VipRewardPickReq(1));
    VipRewardPickReq(1).ApplyChanges({});  // refused
    Succeed(NetBorrowHeroApplyReq(true));
    EXPECT_THAT(m_announced.m_redDots, ElementsAre(testing::Pair(NewNoticeType::BountyPersonReward, 3),
                                                   testing::Pair(NewNoticeType::BountyTeamReward, 0),
                                                   testing::Pair(NewNoticeType::VipReward, 2),
                                                   testing::Pair(NewNoticeType::BorrowNotice, 0)));
}

TEST_F(RequestEffects, FriendsAndBorrowedHeroesFollowTheAnswers) {
    const PlayerSummaryInfoProto ada{.PlayerId = "ada"};
    Succeed(NetFriendAdd(ada));
    EXPECT_EQ(1u, m_me.FriendsInfo.MyAddNotices.size());
    m_me.FriendsInfo.UpdateNotice(FriendNoticeProto{.Summary = ada});
    // Either answer removes the notice, but only agreeing makes a friend, from the data in the
    // reply.
    Succeed(NetFrinedReplyAdd("ada", false));
    EXPECT_THAT(m_me.FriendsInfo.AddNotices, IsEmpty());
    EXPECT_FALSE(m_me.FriendsInfo.IsFriend("ada"));
    Succeed(NetFrinedReplyAdd("ada", true), {.Friend = PlayerFriendInfoProto{.FriendSummaryInfo = ada}});
    EXPECT_TRUE(m_me.FriendsInfo.IsFriend("ada"));
    // Taking someone off the black list leaves the friendship alone; putting them on it ends it.
    Succeed(NetSetBlackPlayer("ada", false));
    EXPECT_TRUE(m_me.FriendsInfo.IsFriend("ada"));
    Succeed(NetSetBlackPlayer("ada", true));
    EXPECT_FALSE(m_me.FriendsInfo.IsFriend("ada"));

    const auto lent = std::make_shared<BorrowHeroItemProto>();
    lent->HeroSummary = HeroSummaryInfoProto{.HeroId = 101};
    // The request changes the shared item itself, so whoever else holds it sees the new status.
    // Withdrawing undoes the application and empties the list.
    Succeed(NetBorrowHeroReq(lent, true));
    EXPECT_EQ(BorrowHeroItemProto::StatusCode::Applying, lent->Status);
    EXPECT_EQ(1u, m_me.BorrowHerosInfo.ApplyingHeros.size());
    Succeed(NetBorrowHeroReq(lent, false));
    EXPECT_EQ(0, lent->ApplyCount);
    EXPECT_THAT(m_me.BorrowHerosInfo.ApplyingHeros, IsEmpty());

    // Only the friendship item counts towards OverFriendShip, so the 5 of the other item leave it
    // at 20.
    NetBorrowHeroApplyReq apply(false);
    Succeed(apply, {.Changes = {{.Type = ItemType::Item, .Id = 601006, .Count = 20},
                                {.Type = ItemType::Item, .Id = 602002, .Count = 5}}});
    EXPECT_EQ(20, m_me.BorrowHerosInfo.OverFriendShip);

    // Who is refused goes alone; with the last one, or when the hero is lent, its notice goes.
    const auto answer = [&](const char* who, int heroId, bool isAgreed) {
        NetBorrowHeroApplyReq request(false);
        request.AddItem(who, heroId, isAgreed);
        Succeed(request);
        return m_me.BorrowHerosInfo.Notices.size();
    };
    for (const int heroId : {101, 102}) {
        // The reference holds only until the next emplace_back, which may move the notices, so
        // each one is filled before the next is added.
        BorrowHeroNoticeProto& notice = m_me.BorrowHerosInfo.Notices.emplace_back();
        notice.HeroSummary = HeroSummaryInfoProto{.HeroId = heroId};
        notice.NoticePlayers = {{.PlayerId = "ada"}, {.PlayerId = "bob"}};
    }
    // Ada's refusal leaves Bob waiting, so both notices stay. Refusing him too removes the one for
    // 101, and lending 102 to him removes the other although Ada is still on it: 2, 1, 0.
    EXPECT_EQ(2u, answer("ada", 101, false));
    EXPECT_EQ("bob", m_me.BorrowHerosInfo.Notices[0].NoticePlayers.at(0).PlayerId);
    EXPECT_EQ(1u, answer("bob", 101, false));
    EXPECT_EQ(0u, answer("bob", 102, true));
}

}  // namespace
}  // namespace VelmorGames
