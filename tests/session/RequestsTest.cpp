#include <gmock/gmock.h>

#include "session/SessionGame.h"
#include "session/requests/BattleRequests.h"
#include "session/requests/HeroRequests.h"
#include "session/requests/ShopRequests.h"
#include "session/requests/SocialRequests.h"

namespace VelmorGames {
namespace {

using namespace Network;

enum ReplyKind {
    APPLIED,        // its list of changes, if it has one
    DISPLAY_ONLY,   // its list of changes stays with the subscriber
    TAKEN_AS_PUSH,  // has a handler of its own, so that nobody can wait for it
};

// One operation, whatever its types.
struct Operation {
    int m_request, m_reply;
    ReplyKind m_kind;
    const Codec::RecordType* m_replyType;
    std::function<void(int& replies)> m_send;
};

template <class R>
Operation Row(int request, int reply, R operation, ReplyKind kind = APPLIED) {
    return {request, reply, kind, &R::Reply::RECORD_TYPE, [operation](int& replies) {
                operation.SendAsObservable().Subscribe([&replies](const typename R::Reply&) { ++replies; });
            }};
}

std::vector<Operation> AllOperations() {
    const auto lent = std::make_shared<BorrowHeroItemProto>();
    lent->HeroSummary.Make();
    return {
        Row(2656, 2657, CardIntensify()),
        Row(1131, 1132, NetCardAdvanced(1, {2})),
        Row(2876, 2877, NetCardsAdvanced()),
        Row(2750, 2751, HeroDecompose()),
        Row(2855, 2856, HeroDecomposeAuto()),
        Row(2851, 2852, HeroReset()),
        Row(2853, 2854, HeroRollback()),
        Row(2892, 2893, NetHeroBagBuy()),
        Row(2692, 2693, NetHeroArchiveReward(1)),
        Row(1213, 1214, EquipIntensify(1, 2)),
        Row(2714, 2715, EquipAdvanced(C2SEquipmentUpgrateReq())),
        Row(2836, 2837, EquipmentBack()),
        Row(2916, 2918, NetEquipEquipment()),
        Row(2917, 2919, NetUnEquipEquipment()),
        Row(2894, 2897, NetArtifactEquip(1, 2)),
        Row(2895, 2898, NetArtifactUnEquip(1)),
        Row(2896, 2899, NetArtifactUpgrate(1)),
        Row(1148, 1149, NetConsumeItemUse(1, 1, 0)),
        Row(1494, 1495, NetConsumeItemUseBatch()),
        Row(1246, 1247, CardLottery(C2SHeroLotteryReq::LotteryType::Diamond)),
        Row(2731, 2732, CardLotteryProfessiontRefreshReq(1)),
        Row(2729, 2730, CardLotteryWishSetReq({1, 2})),
        Row(2702, 2703, GetCardPackageInfo()),
        Row(2684, 2688, PlayerMindLinkInfo()),
        Row(2687, 2691, PlayerMindLinkUnlock()),
        Row(2724, 2725, PlayerMindLinkCoolDown(1)),
        Row(2685, 2689, PlayerMindLinkOutHero(1)),
        Row(2686, 2690, PlayerMindLinkPutHero(1, 2)),
        Row(2684, 2688, PlayerMindlinkInfo(C2SPlayerMindlinkInfoReq::SortType::Quality)),
        Row(2687, 2691, PlayerMindlinkUnlock(1)),
        Row(2724, 2725, PlayerMindlinkCooldown(1)),
        Row(2685, 2689, PlayerMindlinkOutHero(1)),
        Row(2686, 2690, PlayerMindlinkPutHero(1, 2)),
        Row(2694, 2695, PlayerSoulMindLink(1, 2)),
        Row(1761, 1763, MissionBattleBegin()),
        Row(1762, 1764, MissionBattleEnd(C2SDuplicateBattleEndReq{.DuplicateId = 1})),
        Row(2770, 2771, BattleReport("t")),
        Row(2779, 2780, SetResDuplicateReport()),
        Row(2777, 2778, GetResDuplicateReport()),
        Row(2672, 2673, DuplicateCaptureSuccess()),
        Row(1216, 1217, NetChapterReward(1, 2)),
        Row(1115, 1116, NetFormationSetReq()),
        Row(2857, 2858, NetBuyEnergy()),
        Row(2666, 2669, PlayerHangUpDrop(), DISPLAY_ONLY),
        Row(2720, 2721, PlayerHangUpDropPick()),
        Row(2667, 2670, PlayerHangUpFastGet()),
        Row(2668, 2671, PlayerHangUpFastInfo()),
        Row(2760, 2763, PvpBattleBegin(PvpType::Normal)),
        Row(2761, 2764, PvpBattleEnd("t")),
        Row(2772, 2773, PvpBattleList(PvpType::Normal)),
        Row(2865, 2866, PvpBuyChallengeNum(1)),
        Row(2906, 2907, PvpDefendFormation()),
        Row(2908, 2909, PvpDefendFormationGet()),
        Row(2768, 2769, PvpGetRivals(PvpType::Normal, true)),
        Row(2766, 2767, PvpInfo()),
        Row(2762, 2765, PvpWorldRanking(PvpType::Normal)),
        Row(2880, 2883, MazeInfo()),
        Row(2881, 2884, MazeOpen()),
        Row(2890, 2891, MazeRefreshDebuff()),
        Row(2886, 2887, MazeRoundReward()),
        Row(2888, 2889, MazeSelectBuff()),
        Row(2904, 2905, TowerDulicateRankings()),
        Row(2900, 2902, SurvivalDulicateInfo()),
        Row(2901, 2903, SurvivalDulicateTaskPick()),
        Row(1301, 1302, NetFriendAdd(PlayerSummaryInfoProto())),
        Row(1303, 1304, NetFrinedReplyAdd("p", true)),
        Row(2869, 2870, NetFriendAllAgree()),
        Row(1940, 1941, NetFriendAllRefuse()),
        Row(1306, 1307, NetFrinedRemove("p")),
        Row(1789, 1790, NetRemoveMyAddFriendNotice("p")),
        Row(2859, 2860, NetGiveFriendShipPoint("p")),
        Row(2867, 2868, NetRecevieFriendShipPoint("p", false)),
        Row(2790, 2792, NetRecommendedFriend()),
        Row(2791, 2793, NetSearchPlayerInfo("p")),
        Row(1237, 1238, NetQueryPlayerSummaryInfo("p")),
        Row(2786, 2788, NetGetBlackPlayerList()),
        Row(2787, 2789, NetSetBlackPlayer("p", true)),
        Row(1346, 1347, NetChat("p", "hello")),
        Row(1473, 1474, NetChatListReq("p")),
        Row(2784, 2785, NetChatReadReq("p"), TAKEN_AS_PUSH),
        Row(2795, 2809, NetGetBorrowListReq()),
        Row(2796, 2802, NetGetLendHerosReq()),
        Row(2794, 2798, NetBorrowHeroReq(lent, true)),
        Row(2804, 2805, NetBorrowHeroApplyReq(true)),
        Row(2847, 2849, MateGroupSet()),
        Row(2818, 2821, ForeignAidList(C2SForeignAidListReq::FunctionType::Fetter)),
        Row(2819, 2822, GetMyAidInfo()),
        Row(2820, 2823, SetMyAidInfo(1, false)),
        Row(1525, 1556, HeadIconSet(1)),
        Row(2716, 2717, PlayerGenderSet(GenderEnum::Other)),
        Row(1643, 1645, RoleNameSet("n")),
        Row(1644, 1646, RoleSignatureSet("s")),
        Row(2838, 2839, NetFormationShowSet({1, 2})),
        Row(1447, 1448, ApplyCoupon("c")),
        Row(1120, 1121, NetCreateNewUser("n")),
        Row(1970, 1973, NetBindRealName("n", "i")),
        Row(2921, 2922, NetBindThirdAccountReward()),
        Row(1936, 1938, NetGuide(1), TAKEN_AS_PUSH),
        Row(2722, 2723, NetGuideLog(1, 2)),
        Row(1157, 1158, NetTimeSynchronization(), TAKEN_AS_PUSH),
        Row(1308, 1309, MailList()),
        Row(1315, 1317, MailPick()),
        Row(1316, 1318, MailRead("m")),
        Row(2704, 2705, MailRemove()),
        Row(1252, 1253, ShopList()),
        Row(1254, 1255, ShopBuy(1, {})),
        Row(2708, 2709, ShopBuyCancel(1)),
        Row(2710, 2711, ShopLimitRefresh(C2SShopLimitRefreshReq::ShopLimitType::Daily)),
        Row(2758, 2759, ShopMonthCardPick(1)),
        Row(2743, 2746, NetVarietyStoreList(ShopType::Normal)),
        Row(2744, 2749, NetVarietyStorePick(1, ShopType::Normal)),
        Row(2745, 2747, NetVarietyStoreRefresh(ShopType::Normal)),
        Row(2696, 2698, TaskList(C2STaskListReq::TaskType::Daily)),
        Row(2697, 2699, TaskPick(1)),
        Row(2712, 2713, TaskPointPick(1)),
        Row(2700, 2701, TaskPhasePick(C2STaskPhasePickReq{.Type = C2STaskListReq::TaskType::Daily}),
            DISPLAY_ONLY),
        Row(2812, 2815, BountyInfo()),
        Row(2871, 2873, BountyRefresh()),
        Row(2813, 2816, BountyTaskPick(1, 2)),
        Row(2878, 2879, BountyTaskQuickPick(C2SBountyTaskQuickPickReq::TaskType::Team)),
        Row(2814, 2817, BountyTaskStart({})),
        Row(2752, 2755, BountyClubInfo(ClubType::Hero)),
        Row(2753, 2756, BountyClubPick(1)),
        Row(2754, 2757, BountyClubSpeedUp(ClubType::Hero)),
        Row(2733, 2735, NetActivityInfo(OperateTypeEnum::ShareEvent)),
        Row(2734, 2736, NetActivityRewardPick(1, OperateTypeEnum::ShareEvent)),
        Row(2874, 2875, VipRewardInfoReq()),
        Row(2810, 2811, VipRewardPickReq(1)),
        Row(1976, 1977, ShareEvent(1)),
        Row(1978, 1979, ShareEventPick(C2SShareEventPickReq::ModuleEnum::Daily)),
        Row(2862, 2863, ShareTaskSuccess()),
    };
}

// A reply with this code, whose list of changes brings five magic crystals. False when it has no list.
bool FillReply(const Codec::RecordType& type, void* reply, int code) {
    bool hasChanges = false;
    for (const Codec::FieldType& field : type.Fields()) {
        if (field.m_name == "Code") field.In<int32_t>(reply) = code;
        if (field.m_kind != Codec::FieldKind::Record) continue;
        if (field.m_record == &ItemChangeProto::RECORD_TYPE) {
            auto& change = *static_cast<ItemChangeProto*>(field.m_access->m_add(&field.In<char>(reply), 1));
            change = {.Type = ItemChangeProto::ItemType::Item, .Id = 602002, .Count = 5};
            hasChanges = true;
        } else if (!field.IsList()) {
            field.m_access->m_add(&field.In<char>(reply), 1);
        }
    }
    return hasChanges;
}

TEST(Requests, GoOutUnderTheirIdAndApplyWhatSucceeded) {
    SessionGame game;
    game.Login();
    const std::vector<Operation> operations = AllOperations();
    ASSERT_EQ(131u, operations.size());
    for (const Operation& operation : operations) {
        SCOPED_TRACE(operation.m_replyType->m_name);
        const bool hasCode = operation.m_replyType->FindField("Code") != nullptr;
        for (const int code : {0, 1}) {
            const size_t sent = game.m_net.m_sent.size();
            int replies = 0;
            operation.m_send(replies);
            if (operation.m_kind == TAKEN_AS_PUSH) {
                EXPECT_EQ(sent, game.m_net.m_sent.size());
                continue;
            }
            ASSERT_EQ(sent + 1, game.m_net.m_sent.size());
            EXPECT_EQ(operation.m_request, game.m_net.m_sent.back().m_message.m_type->m_messageId);
            EXPECT_NE(nullptr, game.m_net.GetHandler(operation.m_reply));

            const std::shared_ptr<void> reply = operation.m_replyType->m_make();
            const bool hasChanges = FillReply(*operation.m_replyType, reply.get(), code);
            const int before = Me::Instance()->PlayerInfo->MagicCrystal();
            game.m_net.Receive(*operation.m_replyType, reply.get());
            game.Frame();
            const bool isApplied = hasChanges && operation.m_kind == APPLIED && (code == 1 || !hasCode);
            EXPECT_EQ(before + (isApplied ? 5 : 0), Me::Instance()->PlayerInfo->MagicCrystal()) << code;
            EXPECT_EQ(1, replies) << code;
            EXPECT_EQ(nullptr, game.m_net.GetHandler(operation.m_reply));
        }
    }
    EXPECT_EQ(0, game.m_around.m_waits);
}

}  // namespace
}  // namespace VelmorGames
