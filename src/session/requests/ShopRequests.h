/*
 * Defines one small type for each message the client sends about these features, binding a request
 * to its reply through NetRequest. Constructors and setters fill m_request, and the fourth
 * template argument, where present, points at the reply field with the changed items. Types that
 * must look at their own request or update notices as well leave that argument out and declare
 * OnSuccess instead. Types with neither have no handling of their own, so whoever sends them has
 * to take what they need from the reply. Costs is a fixed answer of the type and doesn't depend on
 * what a request contains.
 */
#pragma once

#include <string>
#include <vector>

#include "protocol/bounty.h"
#include "protocol/chat_mail.h"
#include "protocol/draws_tasks.h"
#include "protocol/profile.h"
#include "protocol/shop.h"
#include "session/net/NetRequest.h"

// Mail, shops, tasks, bounty tasks, activities and sharing.
namespace VelmorGames::Network {

using namespace Protocol;

// --- Mail

struct MailList : NetRequest<MailList, C2SMailListReq, S2CMailListAck> {};

struct MailPick : NetRequest<MailPick, C2SMailPickReq, S2CMailPickAck, &S2CMailPickAck::Changes> {
    // Sets the id only and leaves IsPickAll as it is, so one mail is picked with this call alone.
    MailPick& SetMailId(const std::string& mailId) { return Set(m_request.MailId, mailId); }
    // Doesn't clear a MailId set before. To pick everything, call this with true and leave the id
    // alone.
    MailPick& SetPickAll(bool isPickAll) { return Set(m_request.IsPickAll, isPickAll); }
};

struct MailRead : NetRequest<MailRead, C2SMailReadReq, S2CMailReadAck> {
    explicit MailRead(const std::string& mailId) : NetRequest({.MailId = mailId}) {}
};

// Follows the same pattern as MailPick: either one mail by its id, or all of them by the flag.
struct MailRemove : NetRequest<MailRemove, C2SMailRemoveReq, S2CMailRemoveAck> {
    MailRemove& SetMailId(const std::string& mailId) { return Set(m_request.MailId, mailId); }
    MailRemove& SetAll(bool isAll) { return Set(m_request.IsAll, isAll); }
};

// --- Shops

// Only to be sent: the reply goes to ShopPayments.
struct ShopList : NetRequest<ShopList, C2SShopListReq, S2CShopListAck> {};

// Names no changes field, because whether the items may be applied depends on m_isPaid. OnSuccess
// makes that choice.
struct ShopBuy : NetRequest<ShopBuy, C2SShopBuyReq, S2CShopBuyAck> {
    ShopBuy(int id, const std::vector<int32_t>& contentIds)
        : NetRequest({.Id = id, .OpContentIds = contentIds}) {}
    // What is paid with money comes when the payment does. The reply then only tells what that will be.
    ShopBuy& SetPaid(bool isPaid) { return Set(m_isPaid, isPaid); }
    // With SetPaid(true) the items in the reply are left alone; without it they are applied at
    // once.
    void OnSuccess(const Reply& reply);

private:
    // Kept beside the message and not in it, so the server isn't told. It has to be set before
    // sending for OnSuccess to see it.
    bool m_isPaid = false;
};

struct ShopBuyCancel : NetRequest<ShopBuyCancel, C2SShopBuyCancelReq, S2CShopBuyCancelAck> {
    explicit ShopBuyCancel(int id) : NetRequest({.Id = id}) {}
};

struct ShopLimitRefresh : NetRequest<ShopLimitRefresh, C2SShopLimitRefreshReq, S2CShopLimitRefreshAck,
                                     &S2CShopLimitRefreshAck::Changes> {
    bool Costs() const { return true; }
    // Refreshes one kind of limit at a time, so another kind needs a request of its own.
    explicit ShopLimitRefresh(C2SShopLimitRefreshReq::ShopLimitType limitType)
        : NetRequest({.LimitType = limitType}) {}
};

struct ShopMonthCardPick
    : NetRequest<ShopMonthCardPick, C2SMonthCardPickReq, S2CMonthCardPickAck, &S2CMonthCardPickAck::Changes> {
    // The id is sent as ShopId, so it has to be the id of the card's shop entry.
    explicit ShopMonthCardPick(int id) : NetRequest({.ShopId = id}) {}
};

using ShopType = C2SExchangeStoreListReq::ShopType;

struct NetVarietyStoreList
    : NetRequest<NetVarietyStoreList, C2SExchangeStoreListReq, S2CExchangeStoreListAck> {
    // The three requests of this store share ShopType. Use the same value for the list, the pick
    // and the refresh, or they concern different stores.
    explicit NetVarietyStoreList(ShopType shopType) : NetRequest({.Type = shopType}) {}
};

struct NetVarietyStorePick : NetRequest<NetVarietyStorePick, C2SExchangeStorePickReq, S2CExchangeStorePickAck,
                                        &S2CExchangeStorePickAck::Changes> {
    // An index says nothing without its store: (2, type) means entry 2 of that type's store, so
    // the type always goes along.
    NetVarietyStorePick(int index, ShopType shopType) : NetRequest({.Index = index, .Type = shopType}) {}
};

struct NetVarietyStoreRefresh : NetRequest<NetVarietyStoreRefresh, C2SExchangeStoreRefreshReq,
                                           S2CExchangeStoreRefreshAck, &S2CExchangeStoreRefreshAck::Changes> {
    // Stands here but not on the list request, which only reads the store.
    bool Costs() const { return true; }
    explicit NetVarietyStoreRefresh(ShopType shopType) : NetRequest({.Type = shopType}) {}
};

// --- Tasks

struct TaskList : NetRequest<TaskList, C2STaskListReq, S2CTaskListAck> {
    // Asks for one type of task, so a screen that shows several types sends several requests.
    explicit TaskList(C2STaskListReq::TaskType type) : NetRequest({.Type = type}) {}
};

struct TaskPick : NetRequest<TaskPick, C2STaskPickReq, S2CTaskPickAck, &S2CTaskPickAck::Changes> {
    // Takes the id of a task, while TaskPointPick below takes an Id of its own message. Both are
    // integers and easily confused.
    explicit TaskPick(int taskId) : NetRequest({.TaskId = taskId}) {}
};

struct TaskPointPick
    : NetRequest<TaskPointPick, C2STaskPointPickReq, S2CTaskPointPickAck, &S2CTaskPointPickAck::Changes> {
    explicit TaskPointPick(int id) : NetRequest({.Id = id}) {}
};

// Its changes aren't applied.
struct TaskPhasePick : NetRequest<TaskPhasePick, C2STaskPhasePickReq, S2CTaskPhasePickAck> {
    using NetRequest::NetRequest;
};

// --- Bounty tasks and the bounty club

struct BountyInfo : NetRequest<BountyInfo, C2SBountyInfoReq, S2CBountyInfoAck> {};

// Sends the message with its defaults, as there is nothing to choose, and hands the changes to the
// base.
struct BountyRefresh
    : NetRequest<BountyRefresh, C2SBountyRefreshReq, S2CBountyRefreshAck, &S2CBountyRefreshAck::Changes> {
    bool Costs() const { return true; }
};

struct BountyTaskPick
    : NetRequest<BountyTaskPick, C2SBountyTaskPickReq, S2CBountyTaskPickAck, &S2CBountyTaskPickAck::Changes> {
    // The parameters come in the opposite order to the fields: BountyTaskPick(2, 501) sends TaskId
    // 501 and TaskIndex 2. Passing the task id first would compile and name the wrong task.
    BountyTaskPick(int index, int taskId) : NetRequest({.TaskId = taskId, .TaskIndex = index}) {}
};

struct BountyTaskQuickPick
    : NetRequest<BountyTaskQuickPick, C2SBountyTaskQuickPickReq, S2CBountyTaskQuickPickAck> {
    explicit BountyTaskQuickPick(C2SBountyTaskQuickPickReq::TaskType type) : NetRequest({.Type = type}) {}
    // Needed because the notice to clear depends on the type that was asked for, Team or not, and
    // the reply isn't asked about it.
    void OnSuccess(const Reply& reply);
};

struct BountyTaskStart : NetRequest<BountyTaskStart, C2SBountyTaskStartReq, S2CBountyTaskStartAck> {
    // The entries are the message's own items, complete when they arrive here. An empty list is
    // passed on as it is.
    explicit BountyTaskStart(const std::vector<C2SBountyTaskStartReq::BountyTaskItem>& tasks)
        : NetRequest({.Tasks = tasks}) {}
};

using ClubType = C2SBountyClubInfoReq::ClubType;

struct BountyClubInfo : NetRequest<BountyClubInfo, C2SBountyClubInfoReq, S2CBountyClubInfoAck> {
    // ClubType is shared with BountyClubSpeedUp, so both name the same club in the same way.
    explicit BountyClubInfo(ClubType type) : NetRequest({.Type = type}) {}
};

struct BountyClubPick
    : NetRequest<BountyClubPick, C2SBountyClubPickReq, S2CBountyClubPickAck, &S2CBountyClubPickAck::Changes> {
    // Names its target by Id alone, without a club type.
    explicit BountyClubPick(int id) : NetRequest({.Id = id}) {}
};

struct BountyClubSpeedUp : NetRequest<BountyClubSpeedUp, C2SBountyClubSpeedUpReq, S2CBountyClubSpeedUpAck,
                                      &S2CBountyClubSpeedUpAck::Changes> {
    // Speeds up a whole club type, as no single task or id can be given.
    explicit BountyClubSpeedUp(ClubType type) : NetRequest({.Type = type}) {}
    bool Costs() const { return true; }
};

// --- Activities, VIP rewards, sharing

struct NetActivityInfo : NetRequest<NetActivityInfo, C2SActivityInfoReq, S2CActivityInfoAck> {
    explicit NetActivityInfo(OperateTypeEnum type) : NetRequest({.Type = type}) {}
};

struct NetActivityRewardPick
    : NetRequest<NetActivityRewardPick, C2SActivityRewardPickReq, S2CActivityRewardPickAck> {
    // The fields are set in the order of the message, type first, though the id is the first
    // parameter. The type also decides in OnSuccess whether an open event is removed.
    NetActivityRewardPick(int id, OperateTypeEnum type) : NetRequest({.Type = type, .Id = id}) {}
    void OnSuccess(const Reply& reply);
};

struct VipRewardInfoReq : NetRequest<VipRewardInfoReq, C2SVipRewardInfoReq, S2CVipRewardInfoAck> {};

struct VipRewardPickReq : NetRequest<VipRewardPickReq, C2SVipRewardPickReq, S2CVipRewardPickAck> {
    // The level is whose reward to take, so each level needs its own request. Each success takes
    // one off the VIP notice.
    explicit VipRewardPickReq(int level) : NetRequest({.Level = level}) {}
    void OnSuccess(const Reply& reply);
};

struct ShareEvent : NetRequest<ShareEvent, C2SShareEventReq, S2CShareEventAck> {
    // The field is spelled ChaterId in the message and has to be written that way here.
    explicit ShareEvent(int chapterId) : NetRequest({.ChaterId = chapterId}) {}
};

struct ShareEventPick
    : NetRequest<ShareEventPick, C2SShareEventPickReq, S2CShareEventPickAck, &S2CShareEventPickAck::Changes> {
    // The pick is named by module, not by the chapter that ShareEvent was sent with.
    explicit ShareEventPick(C2SShareEventPickReq::ModuleEnum moduleInfo)
        : NetRequest({.ModuleInfo = moduleInfo}) {}
};

// Carries no values of its own, so it can be sent as soon as it is made.
struct ShareTaskSuccess : NetRequest<ShareTaskSuccess, C2SShareTaskSuccessReq, S2CShareTaskSuccessAck> {};

}  // namespace VelmorGames::Network
