/*
 * Plays the real session code against a server in the same process, over loopback sockets, and
 * compares the player model with what the server holds. The tables are loaded once for the suite,
 * while each test gets its own server, transport and game, already logged in. Tests act through
 * Ask and Do, which send a request and step the game until the reply is there, and reach into the
 * server's state through m_server.Do. Game time advances by m_frameMs a step while the server
 * lives in real time, so raising it shortens waits for a reconnection.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <set>
#include <thread>

#include "codec/ProtoProvider.h"
#include "config/ConfigManager.h"
#include "framework/KernelFixture.h"
#include "framework/services/GameSettings.h"
#include "framework/services/TimerUtil.h"
#include "protocol/account.h"
#include "protocol/login.h"
#include "server/Server.h"
#include "session/model/Me.h"
#include "session/net/NetManager.h"
#include "session/net/NetNotifyManager.h"
#include "session/net/NewNoticeManager.h"
#include "session/requests/BattleRequests.h"
#include "session/requests/HeroRequests.h"
#include "session/requests/ShopRequests.h"
#include "session/requests/SocialRequests.h"
#include "support/RecordFiller.h"

namespace VelmorGames {
namespace {

using namespace Network;

// A game that plays against the local server over real sockets, with the shipped tables.
class LoopbackTest : public testing::Test {
protected:
    static void SetUpTestSuite() {
        // The configuration is shared by the whole process, so the suite starts from a fresh one
        // and renews it again at the end, lest its tables stay for other suites.
        ConfigManager::Renew();
        ConfigManager::Instance().BeginLoad();
        for (const auto& file : std::filesystem::directory_iterator(VELMOR_SHIPPED "/Tables")) {
            std::ifstream stream(file.path(), std::ios::binary);
            const std::string bytes(std::istreambuf_iterator<char>(stream), {});
            // The file name without its extension becomes the name of the asset.
            ConfigManager::Instance().LoadAsset(file.path().stem().string(), Codec::AsBytes(bytes));
        }
        ASSERT_TRUE(ConfigManager::Instance().EndLoad(true));
    }
    static void TearDownTestSuite() { ConfigManager::Renew(); }

    LoopbackTest() {
        ProtoHelper::SetCipher("0123456789abcdef0123456789abcdef", "0123456789abcdef");
        m_server.Start();
        // NetManager takes its transport by a static call, so it is set before the manager is
        // added and taken back in the destructor, because m_net ends with the fixture.
        NetManager::UseTransport(&m_net);
        m_game.Add<GameSettings>();
        m_session = m_game.Add<NetManager>();
        m_game.Add<NetNotifyManager>();
        m_game.Add<NewNoticeManager>();
        m_game.Boot();
        GameSettings::Instance()->LoginAddress = "127.0.0.1";
        GameSettings::Instance()->LoginPort = m_server.LoginPort();
        m_session->StartLogin({.AuthToken = "guest", .DeviceId = "device"});
        // Existence alone isn't enough: the model counts as there once its ID has been filled in.
        RunUntil([] { return Me::Exists() && !Me::Instance()->ID.empty(); });
        Ask(MailList());  // before an answer comes all that a login tells
    }
    ~LoopbackTest() override {
        // This body runs while all members still live. After it they go in reverse order of
        // declaration: the game first, then the transport it uses, and the server last.
        Me::Destroy();
        TimerUtil::Reset();
        NetManager::UseTransport(nullptr);
    }

    void RunUntil(const std::function<bool()>& condition) {
        const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(20);
        while (!condition()) {
            // A fatal assertion leaves just this function. After twenty seconds the caller
            // therefore goes on, with the failure recorded and the condition still false.
            ASSERT_LT(std::chrono::steady_clock::now(), end) << "it doesn't come true";
            // Each step is followed by at least one real millisecond in which the server can work.
            // With m_frameMs at 50, three seconds of game time take 60 steps.
            m_game.Step(m_frameMs);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    }
    // The reply, once the player model has it.
    template <class R>
    typename R::Reply Ask(const R& request) {
        typename R::Reply reply;
        bool hasCome = false;
        request.SendAsObservable().Subscribe([&](const typename R::Reply& answer) {
            reply = answer;
            hasCome = true;
        });
        // The reply comes while the game is stepped, so the callback runs inside this wait and
        // fills the two locals before they are read.
        RunUntil([&] { return hasCome; });
        return reply;
    }

    // It has to succeed.
    template <class R>
    typename R::Reply Do(const R& request) {
        const typename R::Reply reply = Ask(request);
        // Each request type judges its own reply. The check isn't fatal, so the reply is returned
        // after a refusal too.
        EXPECT_TRUE(R::IsSuccess(reply)) << R::Reply::RECORD_TYPE.m_name;
        return reply;
    }
    // The answer is lost with the connection, and the game asks again by itself.
    template <class R>
    void DoTwice(const R& request) {
        constexpr int ID = R::Request::MESSAGE_ID;
        // Four milliseconds a step let the wait for the reconnection and the repetition pass
        // sooner. The former rate is put back at the end.
        const int frameMs = std::exchange(m_frameMs, 4);
        const int before = m_server.CountRequests(ID);
        // This has to be set before the request goes out, or the first reply could get through.
        m_server.DropReplyTo(ID);
        bool isThere = false;
        request.SendAsObservable().Subscribe([&](const auto&) { isThere = true; });
        // The connection is cut once the server has counted the request. Cut earlier, it might
        // lose the request itself, and the test would show nothing about a lost reply.
        RunUntil([&] { return m_server.CountRequests(ID) == before + 1; });
        m_server.DropConnections();
        RunUntil([&] { return isThere; });
        // Exactly two: the first sending and one repetition. If the server had counted 3 before,
        // it stands at 4 when the connection is dropped and at 5 here.
        EXPECT_EQ(before + 2, m_server.CountRequests(ID));
        m_frameMs = frameMs;
    }
    // Whatever happened, the game knows what a fresh login would tell it.
    void ExpectWhatTheServerHas() {
        // The round trip is a barrier: what the server sent before this answer has reached the
        // model when the comparison begins.
        Do(MailList());
        m_server.Do([](const LocalServer::Game& game) {
            const Me& me = *Me::Instance();
            // The loop follows the server's items, so an item that the model alone knows isn't
            // noticed here. For heroes the equal counts close that gap.
            for (const auto& [item, count] : game.m_player.m_items)
                EXPECT_EQ(count, me.GetItemCount(item)) << "of item " << item;
            EXPECT_EQ(std::ssize(game.m_player.m_heroes), me.CardList().Count());
            for (const LocalServer::Hero& hero : game.m_player.m_heroes) {
                const std::shared_ptr<Card> card = me.GetCardByLocalId(hero.m_index);
                // Fatal, since the next lines dereference the card. It leaves the lambda, so the
                // remaining comparisons are skipped.
                ASSERT_TRUE(card) << "hero " << hero.m_index;
                EXPECT_EQ(hero.m_level, card->Level());
                EXPECT_EQ(hero.m_quality, card->Quality());
            }
            for (const LocalServer::Gear& gear : game.m_player.m_gear) {
                const std::shared_ptr<Equip> equip = me.GetEquipByLocalId(gear.m_index);
                ASSERT_TRUE(equip) << "gear " << gear.m_index;
                EXPECT_EQ(gear.m_id, equip->Id) << gear.m_index;
            }
        });
    }
    static int32_t FirstOpenStage() {
        for (const PVEChapter* chapter : Me::Instance()->PVE.GetPVEChapterList()) {
            for (const auto& level : chapter->GetLevelList()) {
                // The first in chapter order that is open, not yet won and of type 1. Winning it
                // makes the next call return another one, or 0 when none is left.
                if (level->IsOpened() && !level->IsPast() && level->Type() == 1) return level->DuplicateId;
            }
        }
        return 0;
    }
    static constexpr int32_t GEAR_STONES = 602003;
    static constexpr int32_t BADGES = 601008;

    LocalServer::Server m_server{{.m_shippedFolder = VELMOR_SHIPPED, .m_seed = 1}};
    NetSystem m_net;  // outlives the game that uses it
    KernelFixture m_game;
    NetManager* m_session = nullptr;
    int m_frameMs = 1;  // of the game's time for each real one, which is the server's
};

// A server that has lost its mind: names of what the player has, of what there is, and of nothing.
class Babble : public RecordFiller {
public:
    Babble() : RecordFiller(3) {}

private:
    int32_t Number() override {
        // The lists are read anew for each number, because earlier pushes may have changed what
        // the player owns.
        const Me& me = *Me::Instance();
        const auto anyOf = [this](const auto& owned) {
            // An empty list gives 0, so that OneOf isn't asked to choose from nothing.
            return owned.IsEmpty() ? 0 : OneOf(owned.Items())->LocalId;
        };
        // The cases 0 to 5 take an eighth each. The remainders 6 and 7 both fall to the default,
        // so a quarter of the numbers come from Edge.
        switch (m_random() % 8) {
            case 0:
                return anyOf(me.CardList());
            case 1:
                return anyOf(me.EquipList());
            case 2:
                return anyOf(me.ArtifactList());
            case 3:
                return OneOf(m_heroes)->Id;
            case 4:
                return OneOf(m_items);
            case 5:
                // Yields 510101 to 510110.
                return 510101 + int32_t(m_random() % 10);
            default:
                return Edge();
        }
    }
    std::string Text() override { return m_random() % 2 ? "" : "neighbour-3"; }

    const RecordList<Template::HeroTemplateX> m_heroes = ConfigManager::Instance().GetExposeHeroTemplates();
    const std::vector<int32_t> m_items = {601001, 601002, 601005, 602002, 602004, 603002, 606001};
};

// Random pushes may leave the model with wrong values, but its links between cards and what they
// wear have to agree, and a reconnection has to bring it back to the server's state.
TEST_F(LoopbackTest, WhateverTheServerSaysAReconnectionMendsTheModel) {
    // These are left out because they would steer the session instead of the model: a kick ends
    // it, and the others belong to the way in.
    const std::set<int32_t> spared = {S2CKickNtf::MESSAGE_ID, S2CRegNewUserNtf::MESSAGE_ID,
                                      LoginBySessionTokenAck::MESSAGE_ID, LoginByAuthTokenAck::MESSAGE_ID};
    const LibClientProtoProvider provider;
    std::vector<const Codec::RecordType*> pushes;
    // Only messages that have a handler at this moment are sent, as the others would reach nobody.
    for (const auto& [id, type] : provider.IDTypeMap())
        if (m_net.GetHandler(id) && !spared.contains(id)) pushes.push_back(type);
    // Guards against a test that passes because hardly anything was pushed.
    ASSERT_GT(pushes.size(), 20u);
    Babble babble;
    for (int i = 0; i < 3000; ++i) {
        // The types take turns, so each gets its share: with 60 of them, every one would come 50
        // times.
        const Codec::RecordType& type = *pushes[size_t(i) % pushes.size()];
        // The record is made and filled through its descriptor alone, so one loop serves all
        // types.
        const std::shared_ptr<void> push = type.m_make();
        babble.Fill(type, push.get());
        m_server.Do([&](LocalServer::Game& game) { game.m_push(type, push.get()); });
        // Runs after i = 29, 59 and so on up to 2999, so the last batch has been handled as well
        // before the links are checked.
        if (i % 30 == 29) Do(MailList());  // all of them have come
    }
    const Me& me = *Me::Instance();
    for (const std::shared_ptr<Equip>& equip : me.EquipList()) {
        const std::shared_ptr<Card> wearer = equip->Owner.lock();
        // The owner is a weak pointer. A piece without a living owner passes; otherwise the wearer
        // has to list that same object exactly once.
        EXPECT_TRUE(!wearer || std::ranges::count(wearer->Equipments(), equip) == 1);
    }
    for (const std::shared_ptr<Artifact>& artifact : me.ArtifactList()) {
        const std::shared_ptr<Card> wearer = artifact->OwenCard.lock();
        EXPECT_TRUE(!wearer || wearer->GetArtifact() == artifact);
    }

    bool isBack = false;
    // Subscribed before the connection is dropped, so the signal can't be missed.
    m_session->OnRecvReconnectMessage.Subscribe([&] { isBack = true; });
    Me::Instance()->ID = "player";  // without one he would be taken for a new player
    m_server.DropConnections();
    m_frameMs = 50;
    RunUntil([&] { return isBack; });
    ExpectWhatTheServerHas();
}

// One long run in which each step builds on the state that the former ones left, so the order of
// the blocks matters.
TEST_F(LoopbackTest, TheModelFollowsTheServerThroughAnEvening) {
    const Me& me = *Me::Instance();
    const PlayerInfo& numbers = *me.PlayerInfo;
    ASSERT_GE(me.CardList().Count(), 30);
    const int32_t localId = me.CardList()[0]->LocalId;
    // Looks the card up at each use, so a check sees what the model holds now and not an object
    // kept from before a reply.
    const auto card = [&] { return me.GetCardByLocalId(localId); };

    const int32_t level = card()->Level();
    const int64_t gold = numbers.Gold();
    Do(CardIntensify().SetLocalId(localId).SetLevel(level + 1));
    EXPECT_EQ(level + 1, card()->Level());
    EXPECT_LT(numbers.Gold(), gold);

    // Gear and artifacts
    const std::shared_ptr<Equip> sword = me.GetEquips(card()->Profession(), 1, false).front();
    // The id is kept apart from the object, for finding the piece again after the model has
    // changed.
    const int32_t swordId = sword->LocalId;
    Do(NetEquipEquipment().SetCard(*card()).AddEquip(*sword));
    ASSERT_TRUE(card()->GetEquipBySlot(1));
    EXPECT_EQ(swordId, card()->GetEquipBySlot(1)->LocalId);
    EquipIntensify strengthen(localId, 1);
    strengthen.AddMaterial(GEAR_STONES, 5);
    // Read before the request is sent, as the reply raises it.
    const int32_t strength = card()->GetEquipBySlot(1)->TotalExp();
    Do(strengthen);
    EXPECT_GT(card()->GetEquipBySlot(1)->TotalExp(), strength);
    Do(NetUnEquipEquipment().SetEquip(*card()->GetEquipBySlot(1)));
    EXPECT_FALSE(card()->GetEquipBySlot(1));
    // Taken off, the sword still belongs to the player; what has to be gone is its link to the
    // card.
    EXPECT_FALSE(me.GetEquipByLocalId(swordId)->Owner.lock());
    const int32_t ring = me.GetArtifacts()[0]->LocalId;
    Do(NetArtifactEquip(ring, localId));
    EXPECT_EQ(card(), me.GetArtifactByLocalId(ring)->OwenCard.lock());
    Do(NetArtifactUnEquip(ring));
    EXPECT_FALSE(card()->GetArtifact());

    // Mind links
    const int seats = Do(PlayerMindLinkInfo()).Count;
    EXPECT_EQ(seats, me.UnlockMindlinkCount);
    Do(PlayerMindLinkUnlock());
    // The server's first answer gave the number of seats, and the unlocking has to reach the model
    // without asking for it again.
    EXPECT_EQ(seats + 1, me.UnlockMindlinkCount);
    // The list descends by level, so its last card is the weakest one, for which a link makes a
    // difference.
    const int32_t weakest = me.GetDescendCardListByRealLevel().back()->LocalId;
    Do(PlayerMindlinkPutHero(weakest, 1));
    EXPECT_GT(me.GetCardByLocalId(weakest)->MindLinkLevel(), 0);
    Do(PlayerMindlinkOutHero(1));
    EXPECT_LE(me.GetCardByLocalId(weakest)->MindLinkLevel(), 0);

    // Heroes come and go
    Do(HeroReset().SetHeroIndex(localId));
    // The reset undoes the level gained at the start of the test, and this hero goes on to fight
    // below at level 1.
    EXPECT_EQ(1, card()->Level());
    int heroes = me.CardList().Count();
    const int64_t badges = me.GetItemCount(BADGES);
    const auto green = std::ranges::find_if(me.CardList(), [](const auto& c) { return c->Quality() <= 2; });
    Do(HeroDecompose().SetHeroIndexs({(*green)->LocalId}));
    // The variable keeps the expected number: one less after the dismissal here, one more after
    // the draw below.
    EXPECT_EQ(--heroes, me.CardList().Count());
    EXPECT_GT(me.GetItemCount(BADGES), badges);
    const int room = me.BagMaxCount;
    Do(NetHeroBagBuy());
    EXPECT_GT(me.BagMaxCount, room);
    const int32_t gems = numbers.Crystal();
    const S2CHeroLotteryAck draw = Do(CardLottery(C2SHeroLotteryReq::LotteryType::Diamond));
    EXPECT_EQ(++heroes, me.CardList().Count());
    // The reply names the new hero twice, by its index in the player's collection and by its
    // template. The card found by the first must carry the second.
    EXPECT_EQ(draw.DrawHeros[0].HeroId, me.GetCardByLocalId(draw.DrawHeros[0].HeroIndex)->Id);
    EXPECT_LT(numbers.Crystal(), gems);
    EXPECT_EQ(1, Do(GetCardPackageInfo()).LotteryNumber);
    Do(CardLotteryProfessiontRefreshReq(2));
    Do(NetHeroArchiveReward(card()->Id));
    EXPECT_TRUE(me.HandBookList().Get(card()->Id));
    Do(HeroDecomposeAuto().SetOpen(true));
    EXPECT_TRUE(numbers.AutoDecompose);

    // A battle in the campaign, its chapter's chest, and a lineup for the next one
    const int32_t stage = FirstOpenStage();
    // The token from the beginning of the battle is what its end has to present.
    const std::string token = Do(MissionBattleBegin().SetDuplicateId(stage).AddHero(localId)).BattleToken;
    Do(MissionBattleEnd(token).SetDuplicateId(stage).SetResult(true));
    EXPECT_TRUE(Me::Instance()->PVE.GetPVELevel(stage)->IsPast());
    EXPECT_NE(stage, FirstOpenStage());
    Do(NetChapterReward(PVE::FIRST_CHAPTER, 0));
    // The braces make a list with the single element 0, which is the chest just taken.
    EXPECT_EQ(std::vector{0}, me.PVE.ChapterRewardInfo.Get(PVE::FIRST_CHAPTER));
    NetFormationSetReq lineup;
    lineup.AddFormation(1, {localId});
    Do(lineup);
    EXPECT_EQ(localId, me.FormationTeamsInfo.FormationTeams[1]->Formation[0]);

    // Idle rewards
    const int64_t start = me.HangUpStartTime();
    // Looking at the idle rewards must not move their start; picking them up does.
    EXPECT_EQ(start, Do(PlayerHangUpDrop()).StartTime);
    Do(PlayerHangUpDropPick());
    EXPECT_GT(me.HangUpStartTime(), start);
    Do(PlayerHangUpFastGet());
    EXPECT_EQ(1, me.HangUpQuickReceviedCount);

    // Arena and maze
    const S2CPvpGetRivalsAck rivals = Do(PvpGetRivals(PvpType::Normal, false));
    const std::string rival = rivals.Rivals[0].PlayerInfo->PlayerSummary->PlayerId;
    const S2CPvpBattleBeginAck match =
        Do(PvpBattleBegin(PvpType::Normal).SetTargetPlayerId(rival).SetHeroIndexs({localId}));
    const S2CPvpBattleEndAck won =
        Do(PvpBattleEnd(match.BattleToken).SetTargetPlayerId(rival).SetResult(true));
    EXPECT_EQ(won.MyRank->Score, me.PVP.Score);
    Do(PvpDefendFormation().SetFormation({localId}));
    EXPECT_EQ(std::vector{localId}, me.DefendFormation);
    // Opened only when it is shut, so the test works in either state.
    if (!Do(MazeInfo()).IsOpen) Do(MazeOpen());
    // A missing refresh time turns into 0 and fails the comparison.
    EXPECT_GT(me.RefreshInfo.Find(RefreshInfo::RefreshTypeEnum::Maze).value_or(0), me.HangUpStartTime());
    ExpectWhatTheServerHas();
}

TEST_F(LoopbackTest, TheModelFollowsFriendsLettersAndOrders) {
    const Me& me = *Me::Instance();
    const PlayerSummaryInfoProto somebody = Do(NetRecommendedFriend()).SummaryInfos.front();
    Do(NetFriendAdd(somebody));
    EXPECT_EQ(1, std::ranges::count_if(me.FriendsInfo.MyAddNotices, [&](const FriendNoticeProto& notice) {
                  return notice.Summary->PlayerId == somebody.PlayerId;
              }));
    // Requests by others come from the server unasked, so they are waited for and not expected at
    // once.
    RunUntil([&] { return !me.FriendsInfo.AddNotices.empty(); });
    const std::string asker = me.FriendsInfo.AddNotices.front().Summary->PlayerId;
    Do(NetFrinedReplyAdd(asker, true));
    EXPECT_TRUE(me.FriendsInfo.IsFriend(asker));
    Do(NetGiveFriendShipPoint(asker));
    EXPECT_GT(me.FriendsInfo.FindFriend(asker)->LastSendTime, 0);
    Do(NetFrinedRemove(asker));
    EXPECT_FALSE(me.FriendsInfo.IsFriend(asker));

    Do(RoleNameSet("Bea"));
    EXPECT_EQ("Bea", me.RoleName);
    const S2CMailListAck letters = Do(MailList());
    const auto hasGoods = [](const MailItemProto& mail) {
        return !mail.Attachments.empty() && !mail.IsPicked;
    };
    // The letters are the list as it was before the pick, so counting those with goods not yet
    // taken gives the number of ids the pick has to return.
    EXPECT_EQ(std::ranges::count_if(letters.Mails, hasGoods),
              std::ssize(Do(MailPick().SetPickAll(true)).PickIds));
    const S2CTaskListAck tasks = Ask(TaskList(C2STaskListReq::TaskType::Daily));
    EXPECT_FALSE(tasks.Tasks.empty());
}

TEST_F(LoopbackTest, TheModelFollowsTheShopTasksAndBounties) {
    const Me& me = *Me::Instance();
    constexpr int32_t FREE_GIFT = 1101, SMALL_GEMS = 1401, NOTEBOOK = 604003, FRAGMENTS = 604011;
    Do(ShopBuy(FREE_GIFT, {}));
    const int32_t gems = me.PlayerInfo->Crystal();
    Do(ShopBuy(SMALL_GEMS, {}).SetPaid(true));
    // The goods of a paid order aren't taken for granted with the reply, so the game is stepped
    // until the gems have risen.
    RunUntil([&] { return me.PlayerInfo->Crystal() > gems; });
    Do(VipRewardPickReq(1));
    Do(NetActivityRewardPick(100201, OperateTypeEnum::FirstChargePackage));
    Do(NetActivityRewardPick(100301, OperateTypeEnum::SevenLoginEvent));

    const auto shelves = Ask(NetVarietyStoreList(ShopType::Normal)).Items;
    ASSERT_FALSE(shelves.empty());
    // Asks for every shelf without demanding success, so a refused purchase doesn't fail the test;
    // the comparison at the end still covers what was bought.
    for (int i = 0; i < std::ssize(shelves); i++)
        Ask(NetVarietyStorePick(i, ShopType::Normal));
    Do(NetVarietyStoreRefresh(ShopType::Normal));
    Do(NetConsumeItemUse(NOTEBOOK, 2, 0));
    Do(NetConsumeItemUse(FRAGMENTS, 30, 0));

    // The victories are credited on the server directly, which spares the test from fighting for
    // them before it claims a task.
    m_server.Do([](LocalServer::Game& game) { game.CountDeed(LocalServer::Deed::BattleWon, 20); });
    Do(TaskPick(Ask(TaskList(C2STaskListReq::TaskType::Daily)).Tasks.front().Id));
    Do(TaskPointPick(101));
    Do(BountyRefresh());
    Do(BountyClubSpeedUp(ClubType::Hero));
    Do(BountyClubPick(1011101));
    ExpectWhatTheServerHas();
}

TEST_F(LoopbackTest, ABondFollowsEachOfItsHeroes) {
    const Me& me = *Me::Instance();
    // Held by reference across the reconnection below, so the model has to update this very object
    // for the waits to end.
    const MateGroupItemInfo& bond = *me.MateGroupInfo.List.front();
    const auto raise = [this](int32_t hero) {
        m_server.Do([hero](LocalServer::Game& game) {
            game.FindHero(hero)->m_quality = MateGroupInfo::ActiveStepThirdQuality;
        });
    };
    std::vector<int32_t> heroes;
    // The bond names its heroes by template, while the request wants the index in the player's
    // collection.
    for (const MateGroupItemHeroSlot& place : bond.Heroes)
        heroes.push_back(me.GetCardByTemplateId(place.HeroId)->LocalId);
    for (const int32_t hero : heroes)
        Do(MateGroupSet().SetGroupId(bond.Id).SetHeroIndex(hero));
    // First with the connection up: the change of a single hero has to reach the bond while the
    // game is running.
    raise(heroes[1]);
    RunUntil(
        [&] { return bond.Heroes[1].HeroSummaryInfo->Quality == MateGroupInfo::ActiveStepThirdQuality; });

    // Then with the connection down: the rest is raised during the outage, and the bond reaches
    // step 3 after the game has come back.
    m_server.DropConnections();
    m_frameMs = 50;
    std::ranges::for_each(heroes, raise);
    RunUntil([&] { return bond.ActiveStep == 3; });
}

TEST_F(LoopbackTest, WhoeverAskedDuringAnOutageIsHeardAfterIt) {
    const std::vector<Protocol::FriendNoticeProto>& asking = Me::Instance()->FriendsInfo.AddNotices;
    const size_t before = asking.size();
    ASSERT_GT(before, 0u);
    m_server.DropConnections();
    m_frameMs = 50;
    // The entry is written into the server's state without a push, so the model can learn of it
    // only by what the server tells afterwards.
    m_server.Do([](LocalServer::Game& game) {
        auto& requests = game.m_player.m_friends.AddNotices;
        requests.push_back(requests.front());
        requests.back().Summary->PlayerId = "another";
    });
    RunUntil([&] { return asking.size() != before; });
    // Exactly one more: the requests known before must be neither lost nor doubled by the new
    // state.
    EXPECT_EQ(before + 1, asking.size());
}

TEST_F(LoopbackTest, ALostReplyIsFetchedAfterAReconnection) {
    const Me& me = *Me::Instance();
    const int32_t localId = me.CardList()[0]->LocalId;
    const int32_t level = me.CardList()[0]->Level();
    DoTwice(CardIntensify().SetLocalId(localId).SetLevel(level + 1));
    EXPECT_EQ(level + 1, me.GetCardByLocalId(localId)->Level()) << "asked for once, raised once";

    const int32_t stage = FirstOpenStage();
    const std::string battle = Do(MissionBattleBegin().SetDuplicateId(stage).AddHero(localId)).BattleToken;
    // The same for the end of a battle, whose token is presented a second time after its reply was
    // lost.
    DoTwice(MissionBattleEnd(battle).SetDuplicateId(stage).SetResult(true));
    ExpectWhatTheServerHas();

    const S2CPvpGetRivalsAck rivals = Do(PvpGetRivals(PvpType::Normal, false));
    const std::string rival = rivals.Rivals[0].PlayerInfo->PlayerSummary->PlayerId;
    const std::string duel =
        Do(PvpBattleBegin(PvpType::Normal).SetTargetPlayerId(rival).SetHeroIndexs({localId})).BattleToken;
    DoTwice(PvpBattleEnd(duel).SetTargetPlayerId(rival).SetResult(true));
    ExpectWhatTheServerHas();
}

}  // namespace
}  // namespace VelmorGames
