/*
 * Binds message ids of the server to what each one changes in the player model or in a service.
 * One table drives it all: SetupAsync registers this manager with NetManager for each id in it,
 * OnRecvPacket looks the id up there and runs its function, and Shutdown unregisters the same ids.
 * A new kind of message therefore needs just a new entry. NetManager has to exist before
 * SetupAsync, and the player model before the first packet is handled. Charges and refresh times
 * go back through the manager, because they also raise its signals.
 */
#include "session/net/NetNotifyManager.h"

#include <functional>
#include <vector>

#include "codec/ProtoHelper.h"
#include "framework/services/DebugLogger.h"
#include "framework/services/LanguageManager.h"
#include "framework/services/TimerUtil.h"
#include "protocol/arena.h"
#include "protocol/heroes.h"
#include "protocol/modes.h"
#include "protocol/shop.h"
#include "session/interfaces/PlayTimeRules.h"
#include "session/interfaces/Popups.h"
#include "session/interfaces/RewardQueue.h"
#include "session/interfaces/ShopPayments.h"
#include "session/interfaces/Tutorial.h"
#include "session/model/Me.h"
#include "session/net/NetManager.h"
#include "session/net/NewNoticeManager.h"

namespace VelmorGames {

using namespace Protocol;

namespace {

constexpr float LATE_CHARGE = 10;  // seconds

// One entry of the table. The record comes as an untyped pointer, so entries for different
// messages fit in one list; the function made by On knows the real type.
struct Push {
    int m_id;
    std::function<void(const void*)> m_take;
};

// Takes the id from T itself, so id and cast can't disagree within an entry. The cast is
// unchecked: it relies on the packet with this id carrying a T. `take` is a plain function
// pointer, hence lambdas given here can't capture anything and reach the manager through
// Instance().
template <Codec::IsRecord T>
Push On(void (*take)(Me& me, const T& push)) {
    return {T::MESSAGE_ID,
            [take](const void* message) { take(*Me::Instance(), *static_cast<const T*>(message)); }};
}

// A hero that the player already has is updated in place, so whoever holds the Card keeps a
// current one. An unknown index means a new hero; when no card can be made of the data, nothing is
// added.
void TakeHero(Me& me, const S2CHeroInfoChangeNtf& push) {
    DebugLogger("NetNotifyManager").Log("OnRecvHeroInfoChangeNtf");
    const PlayerHeroInfoProto& hero = *push.HeroInfo;
    if (const std::shared_ptr<Card> card = me.GetCardByLocalId(hero.PropertyBaseInfo->Index)) {
        card->UpdateCardData(hero);
    } else if (const std::shared_ptr<Card> added = Card::CreateFromHeroPropertyInfoProto(hero)) {
        me.AddCard(added);
    }
}

void TakeHandBook(Me& me, const S2CPlayerHeroArchiveNtf& push) {
    for (const HeroArchiveProto& hero : push.HeroArchiveInfo)
        me.ApplyHandBook(hero.HeroId, hero.HasReceiveReward);
    // Once, after the whole list is applied: the notice is counted over the complete hand book,
    // not over the entries of this push.
    if (NewNoticeManager* const notices = NewNoticeManager::Instance()) notices->RefreshHandBookNotice();
}

// The data goes in first, so that the check of the play time follows the update.
void TakeRealName(Me&, const S2CPlayerRealNameAuthNtf& push) {
    PlayTimeRules::Current().UpdateAuthData(push);
    PlayTimeRules::Current().CheckGameTime();
}

void TakeEnergy(Me& me, const S2CResDuplicateChangeNtf& push) {
    me.PlayerInfo->SetEnergy(push.Energy);
    me.PlayerInfo->LastRefreshEnergyTime = push.LastUpdateTime;
}

// The last word on what arrives by itself. Four are replies to requests that nobody waits for: guide steps,
// read chats, saved lineups, the shop's list.
const std::vector<Push>& Pushes() {
    // Built at the first call and kept. Setup, dispatch and shutdown all read this one list, so
    // what is registered is also what is handled and unregistered.
    static const std::vector<Push> s_pushes = {
        On<S2CPlayerPropertyInfoChangeNtf>(
            [](Me& me, const auto& push) { me.UpdatePlayerPropertyInfo(*push.Property); }),
        On(TakeHero),
        On<S2CItemsChangeNtf>([](Me& me, const auto& push) { me.ApplyChangeItems(push.Changes); }),
        On<S2CChargeSuccessNtf>(
            [](Me&, const auto& push) { NetNotifyManager::Instance()->TakeCharge(push); }),
        On<S2CNewNoticeNtf>([](Me&, const auto& push) {
            if (auto* const notices = NewNoticeManager::Instance()) notices->UpdateNewNotice(push.Notice);
        }),
        On<S2CGuideComplateNtf>(
            [](Me&, const auto& push) { Guides::Current().RefreshGuideList(push.GuideIds, true); }),
        On(TakeHandBook),
        On<S2CEventOpenNtf>([](Me& me, const auto& push) { me.UpdateEventsOpenInfo(push.Info); }),
        On(TakeRealName),
        On<S2CGuideComplateAck>(
            [](Me&, const auto& push) { Guides::Current().RefreshGuideList(push.GuideIds, true); }),
        On(TakeEnergy),
        On<S2CFriendsInfoNtf>(
            [](Me& me, const auto& push) { me.FriendsInfo.CreateFromProto(push.FriendInfo); }),
        On<S2CFriendSummaryInfoChangeNtf>(
            [](Me& me, const auto& push) { me.FriendsInfo.UpdateFriendInfo(push.SummaryInfo); }),
        On<S2CFriendNoticeNtf>([](Me& me, const auto& push) { me.FriendsInfo.UpdateNotice(push.Notice); }),
        On<S2CBorrowHerosNtf>([](Me& me, const auto& push) { me.BorrowHerosInfo.Create(push); }),
        On<S2CBorrowHeroNoticeNtf>([](Me& me, const auto& push) { me.BorrowHerosInfo.ApplyNotice(push); }),
        On<S2CChatNtf>([](Me& me, const auto& push) { me.ChatsInfo.OnChatMessages(push.Messages, false); }),
        On<S2CTimeLimitPackageNtf>(
            [](Me& me, const auto& push) { me.UpdateEventsTimeLimitPackage(push.Items); }),
        On<S2CChatReadAck>([](Me& me, const auto& push) { me.ChatsInfo.SetRead(push.PlayerId); }),
        On<S2CShopListAck>([](Me&, const auto& push) { ShopPayments::Current().Take(push); }),
        On<S2CMateGroupInfoNtf>(
            [](Me& me, const auto& push) { me.MateGroupInfo.CreateFromProto(push.Items); }),
        On<S2CFormationInfosAck>([](Me& me, const auto& push) {
            // Just the lineups in the reply are touched; an empty list changes nothing.
            for (const FormationInfoProto& info : push.Infos)
                me.FormationTeamsInfo.UpdateFormation(info);
        }),
        On<S2CMazeInfoChangeNtf>([](Me&, const auto& push) {
            NetNotifyManager::Instance()->TakeRefreshTime(RefreshInfo::RefreshTypeEnum::Maze,
                                                          push.RefreshTime);
        }),
        On<S2CPvpInfoChangeNtf>([](Me&, const auto& push) {
            // For the arena, the end of the normal season serves as the refresh time.
            NetNotifyManager::Instance()->TakeRefreshTime(RefreshInfo::RefreshTypeEnum::Arena,
                                                          push.NormalSeasonEndTime);
        }),
    };
    return s_pushes;
}

}  // namespace

// Nothing is awaited here, so all ids are registered in one go.
Routine NetNotifyManager::SetupAsync() {
    for (const Push& push : Pushes())
        NetManager::Instance()->RegisterHandler(push.m_id, this);
    co_return;
}

// The session may be gone before this service, and then there is nothing to unregister from. An id
// that meanwhile has another handler is left to it.
void NetNotifyManager::Shutdown() {
    if (!NetManager::Instance()) return;
    for (const Push& push : Pushes())
        NetManager::Instance()->UnregisterHandler(push.m_id, this);
}

// Looks through the table from the start and stops at the first entry with this id. An id that
// isn't in it is ignored.
void NetNotifyManager::OnRecvPacket(const Network::NetPacket& packet) {
    const int id = packet.GetLogicMsgId();
    for (const Push& push : Pushes()) {
        if (push.m_id == id) return push.m_take(packet.GetLogicContext().m_record.get());
    }
}

// The model is updated before the signal, so listeners that read the model find the new time.
void NetNotifyManager::TakeRefreshTime(RefreshInfo::RefreshTypeEnum type, int64_t time) {
    Me::Instance()->RefreshInfo.CreateFromProto(type, time);
    OnRefreshTime.Raise(type, time);
}

// The shop hears of the payment first, whether or not the push brings goods. Goods follow, and
// OnCharge comes last, also when the list of changes is empty.
void NetNotifyManager::TakeCharge(const S2CChargeSuccessNtf& push) {
    ShopPayments::Current().OnPaymentSuccess(push.PayId);

    // Times are in milliseconds. The difference is taken in double because a float can't tell
    // neighbouring milliseconds of a Unix time apart; afterwards the number is small enough for
    // one. Paid at 1,000,000 and now 1,010,000 gives 10 s, which is late already; 9,000 ms is not.
    // Without a pay time (0) a charge never counts as late.
    const double waited =
        static_cast<double>(TimerUtil::CurDateTimeUnix()) - static_cast<double>(push.PayTime);
    const bool isLate = push.PayTime > 0 && static_cast<float>(waited) * 0.001f >= LATE_CHARGE;
    if (isLate) {
        Popups::Current().ShowConfirm(LanguageManager::GetText(LanguageManager::TITLE_REMINDER),
                                      LanguageManager::GetText("UI_PURCHASE_MSG_OVERTIME_RECEIVE_CHARGE"),
                                      false);
    }
    if (!push.Changes.empty()) {
        Me::Instance()->ApplyChangeItems(push.Changes);
        RewardQueue::Current().PushRewardList(Item::CreateAll(push.Changes), false);
        RewardQueue::Current().PopAction();
    }
    // Raised one fixed step later, when this call has returned. The pay id is therefore copied
    // into the lambda, not referred to in the push.
    AfterFixedSteps(this, 1,
                    [this, payId = std::string(push.PayId), isLate] { OnCharge.Raise(payId, isLate); });
}

}  // namespace VelmorGames
