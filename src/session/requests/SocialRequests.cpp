/*
 * Writes the outcome of successful social and profile requests into Me, the client's own copy of
 * that state. Where the reply merely confirms, the handlers take the new value from m_request;
 * where the server decides counts, times or items, they take those from the reply. Friends, chats
 * and lent heroes have their own parts of Me, and requests and notices there are kept in step.
 * Lending is the most involved: asking changes an entry shared with the screen, while answering
 * removes notices hero by hero.
 */
#include "session/requests/SocialRequests.h"

#include <algorithm>

#include "config/Kinds.h"
#include "framework/services/TimerUtil.h"
#include "session/interfaces/RedDots.h"
#include "session/model/Me.h"

namespace VelmorGames::Network {
namespace {

// Takes the refused one away: the others still wait for that hero.
bool HasOtherApplicants(BorrowHerosInfo& borrowed,
                        const C2SBorrowHeroApplyReq::BorrowHeroApplyItem& refused) {
    // Passes over notices without a HeroSummary, as there is no hero id to compare. Only the first
    // notice of the hero is used.
    const auto notice = std::ranges::find_if(borrowed.Notices, [&refused](const auto& one) {
        return one.HeroSummary && one.HeroSummary->HeroId == refused.HeroId;
    });
    // Without a notice nobody else is waiting, which the caller treats like an emptied one.
    if (notice == borrowed.Notices.end()) return false;
    // With players A and B waiting, refusing A leaves B and gives true, so the notice stays.
    // Refusing B as well gives false, and it can go.
    std::erase_if(notice->NoticePlayers,
                  [&refused](const auto& one) { return one.PlayerId == refused.PlayerId; });
    return !notice->NoticePlayers.empty();
}

}  // namespace

void NetFriendAdd::OnSuccess(const Reply&) {
    // Builds the notice itself, with the summary kept from the constructor and the client's clock,
    // as the reply isn't used.
    Me::Instance()->FriendsInfo.UpdateNotice(
        FriendNoticeProto{.Code = FriendNoticeProto::TypeCode::MyAddFriendReq,
                          .Summary = summaryInfo,
                          .Time = TimerUtil::CurDateTimeUnix()});
}

void NetFrinedReplyAdd::OnSuccess(const Reply& reply) {
    FriendsInfo& friends = Me::Instance()->FriendsInfo;
    // A refusal adds no friend, but the request is answered either way, so its notice goes in both
    // cases.
    if (m_request.IsAgree) friends.UpdateFriendInfo(reply.Friend, true);
    friends.RemoveAddNotice(m_request.AsckerId);
}

void NetFriendAllAgree::OnSuccess(const Reply& reply) {
    Me::Instance()->FriendsInfo.RemoveAllAddNotice();
    Me::Instance()->FriendsInfo.UpdateFriendInfos(reply.FriendInfos);
}

void NetFriendAllRefuse::OnSuccess(const Reply&) {
    Me::Instance()->FriendsInfo.RemoveAllAddNotice();
}

void NetFrinedRemove::OnSuccess(const Reply&) {
    Me::Instance()->FriendsInfo.RemoveFriend(m_request.FriendId);
}

void NetRemoveMyAddFriendNotice::OnSuccess(const Reply&) {
    Me::Instance()->FriendsInfo.RemoveMyAddNotice(m_request.FriendId);
}

void NetGiveFriendShipPoint::OnSuccess(const Reply& reply) {
    Me::Instance()->FriendsInfo.UpdateSendInfo(m_request.FriendId, reply.PresentationUsedCount,
                                               reply.GiveTime);
}

void NetRecevieFriendShipPoint::OnSuccess(const Reply& reply) {
    FriendsInfo& friends = Me::Instance()->FriendsInfo;
    // A quick pick concerns many friends, so the whole reply is passed on. A single one needs only
    // the friend who was asked.
    if (m_request.IsQuick) {
        friends.UpdateRecevieInfos(reply);
    } else {
        friends.UpdateRecevieInfo(m_request.FriendId, reply.PresentationUsedCount, reply.GiveTime);
    }
    Me::Instance()->ApplyChangeItems(reply.Changes);
}

void NetSetBlackPlayer::OnSuccess(const Reply&) {
    // Taking a player off the list brings back neither the friendship nor old requests.
    if (!m_request.IsAdd) return;
    FriendsInfo& friends = Me::Instance()->FriendsInfo;
    friends.RemoveFriend(m_request.PlayerId);
    friends.RemoveAddNotice(m_request.PlayerId);
    friends.RemoveMyAddNotice(m_request.PlayerId);
}

void NetChat::OnSuccess(const Reply& reply) {
    // A message without a receiver isn't recorded in a private chat here.
    if (m_request.PlayerId.empty()) return;
    Me::Instance()->ChatsInfo.AddMyMessage(m_request.PlayerId, m_request.Message, true, reply.Time);
}

void NetChatListReq::OnSuccess(const Reply& reply) {
    // The messages go in before the chat is marked as read. Without a player there is no single
    // chat to mark.
    Me::Instance()->ChatsInfo.OnChatMessages(reply.Items, true);
    if (!m_request.PlayerId.empty()) Me::Instance()->ChatsInfo.SetRead(m_request.PlayerId);
}

void NetGetBorrowListReq::OnSuccess(const Reply& reply) {
    Me::Instance()->BorrowHerosInfo.OverFriendShip = reply.OverFriendShip;
}

// The base is built before proto_, so proto is read before it is moved from. It and its
// HeroSummary must not be null.
NetBorrowHeroReq::NetBorrowHeroReq(std::shared_ptr<BorrowHeroItemProto> proto, bool isLend)
    : NetRequest({.PlayerId = proto->MasterId, .HeroId = proto->HeroSummary->HeroId, .IsLend = isLend}),
      proto_(std::move(proto)) {}

void NetBorrowHeroReq::OnSuccess(const Reply&) {
    using Status = BorrowHeroItemProto::StatusCode;
    BorrowHerosInfo& borrowed = Me::Instance()->BorrowHerosInfo;
    if (m_request.IsLend) {
        // Status and count change before the entry is handed on, so the notice call sees the new
        // values. A count of 2 becomes 3, and taking it back makes it 2 again.
        proto_->Status = Status::Applying;
        proto_->ApplyCount += 1;
        borrowed.AddApplyNotice(*proto_);
    } else {
        proto_->Status = Status::None;
        proto_->ApplyCount -= 1;
        borrowed.RemoveApplyNotice(*proto_);
    }
}

void NetBorrowHeroApplyReq::OnSuccess(const Reply& reply) {
    BorrowHerosInfo& borrowed = Me::Instance()->BorrowHerosInfo;
    Me::Instance()->ApplyChangeItems(reply.Changes);
    for (const ItemChangeProto& change : reply.Changes) {
        const bool isPoints = change.Id == GameDefines::FRIEND_SHIP_ITEM_ID;
        // Both id and type must match. Counts of 10 and 5 raise OverFriendShip by 15.
        if (isPoints && change.Type == ItemChangeProto::ItemType::Item)
            borrowed.OverFriendShip += change.Count;
    }
    // Agreeing to all empties the list at once, so single answers aren't looked at.
    if (m_request.AllAgree) {
        borrowed.Notices.clear();
        RedDots::Current().SetNewNotice(NewNoticeType::BorrowNotice, 0);
        return;
    }
    for (const auto& answer : m_request.Items) {
        // An agreed hero is gone for everyone, so the other applicants aren't checked. The check
        // also removes the refused player, so it must run for refusals.
        if (answer.IsAgree || !HasOtherApplicants(borrowed, answer)) borrowed.RemoveNotice(answer.HeroId);
        if (reply.TargetIsFull) borrowed.RemoveNotice4Player(answer.PlayerId);
    }
}

void MateGroupSet::OnSuccess(const Reply& reply) {
    Me::Instance()->MateGroupInfo.Update(reply.Item);
}

void HeadIconSet::OnSuccess(const Reply&) {
    Me::Instance()->HeadIconId = m_request.HeroId;
}

void PlayerGenderSet::OnSuccess(const Reply&) {
    Me::Instance()->Gender = m_request.Gender;
}

void RoleNameSet::OnSuccess(const Reply&) {
    if (Me::Instance()->RoleName == m_request.Name) return;  // it had been given already, and paid
    // Stops at 0, so a paid rename doesn't make it negative. PlayerInfo must be there by now.
    int32_t& freeRenames = Me::Instance()->PlayerInfo->FreeChangeNameCount;
    if (freeRenames > 0) --freeRenames;
    // Set last, because the comparison above needs the old name.
    Me::Instance()->RoleName = m_request.Name;
}

void RoleSignatureSet::OnSuccess(const Reply&) {
    Me::Instance()->Signature = m_request.Content;
}

void NetFormationShowSet::OnSuccess(const Reply&) {
    Me::Instance()->Formation = m_request.HeroIndexs;
}

}  // namespace VelmorGames::Network
