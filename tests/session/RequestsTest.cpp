/*
 * Runs the session's requests one after another against a scripted server and holds them to one
 * contract: subscribing sends one message with the right id, the reply reaches the subscriber
 * once, and its item changes are applied or left alone as the reply's code and the row's kind
 * demand. AllOperations lists the requests as rows with a type-erased sender, so that a single
 * loop can drive unrelated classes. FillReply builds a reply whose type is known only at run time
 * from the codec's field descriptions. The rows share one logged-in game, so a row must leave
 * neither handler nor waiting overlay behind.
 */
#include <gmock/gmock.h>

#include "session/SessionGame.h"
#include "session/requests/BattleRequests.h"
#include "session/requests/HeroRequests.h"
#include "session/requests/ShopRequests.h"
#include "session/requests/SocialRequests.h"

namespace VelmorGames {
namespace {

using namespace Network;

// Decides what the test expects of a row: changes must arrive on success, must stay away whatever
// the code, or nothing may be sent at all.
enum ReplyKind {
    APPLIED,        // its list of changes, if it has one
    DISPLAY_ONLY,   // its list of changes stays with the subscriber
    TAKEN_AS_PUSH,  // has a handler of its own, so that nobody can wait for it
};

// One operation, whatever its types.
struct Operation {
    // Written as plain numbers, so that a wrong id in a message type shows up instead of being
    // compared with itself.
    int m_request, m_reply;
    ReplyKind m_kind;
    const Codec::RecordType* m_replyType;
    // Subscribes anew at each call and adds one to the counter when a reply comes. The counter is
    // held by reference, so it must live until then.
    std::function<void(int& replies)> m_send;
};

// Each row is a statement of its own: as one long list they take far longer to compile.
struct Operations : std::vector<Operation> {
    // The reply type comes from R itself, so a row can't name the wrong one. SendAsObservable is
    // called once, here, but sending is expected only on subscription: the test counts the
    // messages later and wants one more after each m_send.
    template <class R>
    void Row(int request, int reply, const R& operation, ReplyKind kind = APPLIED) {
        push_back({request, reply, kind, &R::Reply::RECORD_TYPE,
                   [answer = operation.SendAsObservable()](int& replies) {
                       answer.Subscribe([&replies](const typename R::Reply&) { ++replies; });
                   }});
    }
};

Operations AllOperations() {
    // The borrow request below gets an item whose summary exists, instead of one where it is
    // absent.
    const auto lent = std::make_shared<BorrowHeroItemProto>();
    lent->HeroSummary.Make();
    Operations all;
    all.Row(2656, 2657, CardIntensify());
    all.Row(1131, 1132, NetCardAdvanced(1, {2}));
    all.Row(2876, 2877, NetCardsAdvanced());
    all.Row(2750, 2751, HeroDecompose());
    all.Row(2855, 2856, HeroDecomposeAuto());
    all.Row(2851, 2852, HeroReset());
    all.Row(2853, 2854, HeroRollback());
    all.Row(2892, 2893, NetHeroBagBuy());
    all.Row(2692, 2693, NetHeroArchiveReward(1));
    all.Row(1213, 1214, EquipIntensify(1, 2));
    all.Row(2714, 2715, EquipAdvanced(C2SEquipmentUpgrateReq()));
    all.Row(2836, 2837, EquipmentBack());
    // Reply ids don't follow from request ids by a rule: 2916 is answered by 2918 and 2917 by
    // 2919, further down 1525 by 1556. That is why a row spells out both.
    all.Row(2916, 2918, NetEquipEquipment());
    all.Row(2917, 2919, NetUnEquipEquipment());
    all.Row(2894, 2897, NetArtifactEquip(1, 2));
    all.Row(2895, 2898, NetArtifactUnEquip(1));
    all.Row(2896, 2899, NetArtifactUpgrate(1));
    all.Row(1148, 1149, NetConsumeItemUse(1, 1, 0));
    all.Row(1494, 1495, NetConsumeItemUseBatch());
    all.Row(1246, 1247, CardLottery(C2SHeroLotteryReq::LotteryType::Diamond));
    all.Row(2731, 2732, CardLotteryProfessiontRefreshReq(1));
    all.Row(2729, 2730, CardLotteryWishSetReq({1, 2}));
    all.Row(2702, 2703, GetCardPackageInfo());
    all.Row(2684, 2688, PlayerMindLinkInfo());
    all.Row(2687, 2691, PlayerMindLinkUnlock());
    all.Row(2724, 2725, PlayerMindLinkCoolDown(1));
    all.Row(2685, 2689, PlayerMindLinkOutHero(1));
    all.Row(2686, 2690, PlayerMindLinkPutHero(1, 2));
    // These five use the same ids as the five rows above, though their classes differ. That works
    // because the rows run one at a time and a reply's handler is gone before the next row
    // subscribes.
    all.Row(2684, 2688, PlayerMindlinkInfo(C2SPlayerMindlinkInfoReq::SortType::Quality));
    all.Row(2687, 2691, PlayerMindlinkUnlock(1));
    all.Row(2724, 2725, PlayerMindlinkCooldown(1));
    all.Row(2685, 2689, PlayerMindlinkOutHero(1));
    all.Row(2686, 2690, PlayerMindlinkPutHero(1, 2));
    all.Row(2694, 2695, PlayerSoulMindLink(1, 2));
    all.Row(1761, 1763, MissionBattleBegin());
    all.Row(1762, 1764, MissionBattleEnd(C2SDuplicateBattleEndReq{.DuplicateId = 1}));
    all.Row(2770, 2771, BattleReport("t"));
    all.Row(2779, 2780, SetResDuplicateReport());
    all.Row(2777, 2778, GetResDuplicateReport());
    all.Row(2672, 2673, DuplicateCaptureSuccess());
    all.Row(1216, 1217, NetChapterReward(1, 2));
    all.Row(1115, 1116, NetFormationSetReq());
    all.Row(2857, 2858, NetBuyEnergy());
    all.Row(2666, 2669, PlayerHangUpDrop(), DISPLAY_ONLY);
    all.Row(2720, 2721, PlayerHangUpDropPick());
    all.Row(2667, 2670, PlayerHangUpFastGet());
    all.Row(2668, 2671, PlayerHangUpFastInfo());
    all.Row(2760, 2763, PvpBattleBegin(PvpType::Normal));
    all.Row(2761, 2764, PvpBattleEnd("t"));
    all.Row(2772, 2773, PvpBattleList(PvpType::Normal));
    all.Row(2865, 2866, PvpBuyChallengeNum(1));
    all.Row(2906, 2907, PvpDefendFormation());
    all.Row(2908, 2909, PvpDefendFormationGet());
    all.Row(2768, 2769, PvpGetRivals(PvpType::Normal, true));
    all.Row(2766, 2767, PvpInfo());
    all.Row(2762, 2765, PvpWorldRanking(PvpType::Normal));
    all.Row(2880, 2883, MazeInfo());
    all.Row(2881, 2884, MazeOpen());
    all.Row(2890, 2891, MazeRefreshDebuff());
    all.Row(2886, 2887, MazeRoundReward());
    all.Row(2888, 2889, MazeSelectBuff());
    all.Row(2904, 2905, TowerDulicateRankings());
    all.Row(2900, 2902, SurvivalDulicateInfo());
    all.Row(2901, 2903, SurvivalDulicateTaskPick());
    all.Row(1301, 1302, NetFriendAdd(PlayerSummaryInfoProto()));
    all.Row(1303, 1304, NetFrinedReplyAdd("p", true));
    all.Row(2869, 2870, NetFriendAllAgree());
    all.Row(1940, 1941, NetFriendAllRefuse());
    all.Row(1306, 1307, NetFrinedRemove("p"));
    all.Row(1789, 1790, NetRemoveMyAddFriendNotice("p"));
    all.Row(2859, 2860, NetGiveFriendShipPoint("p"));
    all.Row(2867, 2868, NetRecevieFriendShipPoint("p", false));
    all.Row(2790, 2792, NetRecommendedFriend());
    all.Row(2791, 2793, NetSearchPlayerInfo("p"));
    all.Row(1237, 1238, NetQueryPlayerSummaryInfo("p"));
    all.Row(2786, 2788, NetGetBlackPlayerList());
    all.Row(2787, 2789, NetSetBlackPlayer("p", true));
    all.Row(1346, 1347, NetChat("p", "hello"));
    all.Row(1473, 1474, NetChatListReq("p"));
    // For rows of this kind the test stops after seeing that nothing was sent, so their two ids
    // are not compared with anything.
    all.Row(2784, 2785, NetChatReadReq("p"), TAKEN_AS_PUSH);
    all.Row(2795, 2809, NetGetBorrowListReq());
    all.Row(2796, 2802, NetGetLendHerosReq());
    all.Row(2794, 2798, NetBorrowHeroReq(lent, true));
    all.Row(2804, 2805, NetBorrowHeroApplyReq(true));
    all.Row(2847, 2849, MateGroupSet());
    all.Row(2818, 2821, ForeignAidList(C2SForeignAidListReq::FunctionType::Fetter));
    all.Row(2819, 2822, GetMyAidInfo());
    all.Row(2820, 2823, SetMyAidInfo(1, false));
    all.Row(1525, 1556, HeadIconSet(1));
    all.Row(2716, 2717, PlayerGenderSet(GenderEnum::Other));
    all.Row(1643, 1645, RoleNameSet("n"));
    all.Row(1644, 1646, RoleSignatureSet("s"));
    all.Row(2838, 2839, NetFormationShowSet({1, 2}));
    all.Row(1447, 1448, ApplyCoupon("c"));
    all.Row(1120, 1121, NetCreateNewUser("n"));
    all.Row(1970, 1973, NetBindRealName("n", "i"));
    all.Row(2921, 2922, NetBindThirdAccountReward());
    all.Row(1936, 1938, NetGuide(1), TAKEN_AS_PUSH);
    all.Row(2722, 2723, NetGuideLog(1, 2));
    all.Row(1157, 1158, NetTimeSynchronization(), TAKEN_AS_PUSH);
    all.Row(1308, 1309, MailList());
    all.Row(1315, 1317, MailPick());
    all.Row(1316, 1318, MailRead("m"));
    all.Row(2704, 2705, MailRemove());
    all.Row(1252, 1253, ShopList(), TAKEN_AS_PUSH);
    all.Row(1254, 1255, ShopBuy(1, {}));
    all.Row(2708, 2709, ShopBuyCancel(1));
    all.Row(2710, 2711, ShopLimitRefresh(C2SShopLimitRefreshReq::ShopLimitType::Daily));
    all.Row(2758, 2759, ShopMonthCardPick(1));
    all.Row(2743, 2746, NetVarietyStoreList(ShopType::Normal));
    all.Row(2744, 2749, NetVarietyStorePick(1, ShopType::Normal));
    all.Row(2745, 2747, NetVarietyStoreRefresh(ShopType::Normal));
    all.Row(2696, 2698, TaskList(C2STaskListReq::TaskType::Daily));
    all.Row(2697, 2699, TaskPick(1));
    all.Row(2712, 2713, TaskPointPick(1));
    all.Row(2700, 2701, TaskPhasePick(C2STaskPhasePickReq{.Type = C2STaskListReq::TaskType::Daily}),
            DISPLAY_ONLY);
    all.Row(2812, 2815, BountyInfo());
    all.Row(2871, 2873, BountyRefresh());
    all.Row(2813, 2816, BountyTaskPick(1, 2));
    all.Row(2878, 2879, BountyTaskQuickPick(C2SBountyTaskQuickPickReq::TaskType::Team));
    all.Row(2814, 2817, BountyTaskStart({}));
    all.Row(2752, 2755, BountyClubInfo(ClubType::Hero));
    all.Row(2753, 2756, BountyClubPick(1));
    all.Row(2754, 2757, BountyClubSpeedUp(ClubType::Hero));
    all.Row(2733, 2735, NetActivityInfo(OperateTypeEnum::ShareEvent));
    all.Row(2734, 2736, NetActivityRewardPick(1, OperateTypeEnum::ShareEvent));
    all.Row(2874, 2875, VipRewardInfoReq());
    all.Row(2810, 2811, VipRewardPickReq(1));
    all.Row(1976, 1977, ShareEvent(1));
    all.Row(1978, 1979, ShareEventPick(C2SShareEventPickReq::ModuleEnum::Daily));
    all.Row(2862, 2863, ShareTaskSuccess());
    return all;
}

// A reply with this code, whose list of changes brings five magic crystals. False when it has no list.
bool FillReply(const Codec::RecordType& type, void* reply, int code) {
    bool hasChanges = false;
    // Only the top level is searched: changes inside a nested record get no crystals and don't
    // count for the result.
    for (const Codec::FieldType& field : type.Fields()) {
        if (field.m_name == "Code") field.In<int32_t>(reply) = code;
        if (field.m_kind != Codec::FieldKind::Record) continue;
        if (field.m_record == &ItemChangeProto::RECORD_TYPE) {
            // m_add works on the untyped field and returns the new element. The cast holds only
            // because the record type was compared just before.
            auto& change = *static_cast<ItemChangeProto*>(field.m_access->m_add(&field.In<char>(reply), 1));
            change = {.Type = ItemChangeProto::ItemType::Item, .Id = 602002, .Count = 5};
            hasChanges = true;
        } else if (!field.IsList()) {
            // A single nested record is created with its defaults instead of staying absent, so
            // that code reading it finds one. Other lists stay empty.
            field.m_access->m_add(&field.In<char>(reply), 1);
        }
    }
    // The caller reckons with five crystals in all, which fits one field of changes per reply; two
    // such fields would bring ten.
    return hasChanges;
}

TEST(Requests, GoOutUnderTheirIdAndApplyWhatSucceeded) {
    SessionGame game;
    game.Login();
    const Operations operations = AllOperations();
    // Has to be raised with each new row, so that a row dropped by mistake is noticed.
    ASSERT_EQ(131u, operations.size());
    for (const Operation& operation : operations) {
        // All rows fail at the same few lines below, so the reply's name is what tells them apart.
        SCOPED_TRACE(operation.m_replyType->m_name);
        const bool hasCode = operation.m_replyType->FindField("Code") != nullptr;
        // 1 stands for success, 0 for a refusal. Running both on the same row also shows that an
        // operation can be subscribed to a second time.
        for (const int code : {0, 1}) {
            const size_t sent = game.m_net.m_sent.size();
            int replies = 0;
            operation.m_send(replies);
            if (operation.m_kind == TAKEN_AS_PUSH) {
                EXPECT_EQ(sent, game.m_net.m_sent.size());
                continue;
            }
            // Must be an ASSERT, because the next line reads the newest message and would
            // otherwise judge one from an earlier step. It ends the whole test, so the rows after
            // a failure go unchecked.
            ASSERT_EQ(sent + 1, game.m_net.m_sent.size());
            EXPECT_EQ(operation.m_request, game.m_net.m_sent.back().m_message.m_type->m_messageId);
            // The handler exists only while the answer is awaited. The check after the reply wants
            // it gone, or a later row with the same reply id would meet it.
            EXPECT_NE(nullptr, game.m_net.GetHandler(operation.m_reply));

            const std::shared_ptr<void> reply = operation.m_replyType->m_make();
            const bool hasChanges = FillReply(*operation.m_replyType, reply.get(), code);
            // Read anew in each round, since crystals from earlier rows stay with the player:
            // after two applied rows the count stands ten higher.
            const int before = Me::Instance()->PlayerInfo->MagicCrystal();
            game.m_net.Receive(*operation.m_replyType, reply.get());
            // Receive just puts bytes into the receive cache; it takes a step of the kernel for
            // the session to handle them.
            game.Frame();
            // With a Code field, the round with 0 leaves the crystals alone and the round with 1
            // adds five. Without one there is nothing to refuse by, so both rounds add five.
            const bool isApplied = hasChanges && operation.m_kind == APPLIED && (code == 1 || !hasCode);
            EXPECT_EQ(before + (isApplied ? 5 : 0), Me::Instance()->PlayerInfo->MagicCrystal()) << code;
            // A refusal is delivered to the subscriber as well, so one reply is right for either
            // code.
            EXPECT_EQ(1, replies) << code;
            EXPECT_EQ(nullptr, game.m_net.GetHandler(operation.m_reply));
        }
    }
    // The overlay's count goes up on showing and down on hiding, so zero means that the two were
    // balanced over all the rows, refusals included.
    EXPECT_EQ(0, game.m_around.m_waits);
}

}  // namespace
}  // namespace VelmorGames
