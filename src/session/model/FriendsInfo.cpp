/*
 * Keeps the friend list and the open requests in step with what the server sends. Full lists,
 * partial lists and single notices find a friend by player id and change that record in place or
 * append a new one, so pointers held elsewhere go on showing the current state. Requests hold one
 * entry for each player, newest last, and the number of those from others is passed on to the red
 * dot. Signals tell of friends that came, changed or left, though several of the updates are
 * silent.
 */
#include "session/model/FriendsInfo.h"

#include <algorithm>

#include "config/ConfigManager.h"
#include "session/interfaces/RedDots.h"

namespace VelmorGames {
namespace {

auto FindRequest(std::vector<Protocol::FriendNoticeProto>& notices, std::string_view playerId) {
    return std::ranges::find_if(notices, [=](const Protocol::FriendNoticeProto& notice) {
        // A notice without a Summary names nobody and matches no id; the test has to come before
        // the access.
        return notice.Summary && notice.Summary->PlayerId == playerId;
    });
}

void ShowRequests(const std::vector<Protocol::FriendNoticeProto>& notices) {
    // Passes the size of the list as it is now, so it has to be called after AddNotices has
    // changed.
    RedDots::Current().SetNewNotice(NewNoticeType::FriendAdd, static_cast<int>(notices.size()));
}

// As the last one, and in place of an older one of the same player.
void PutRequest(std::vector<Protocol::FriendNoticeProto>& notices,
                const Protocol::FriendNoticeProto& notice) {
    if (!notice.Summary) return;
    const auto old = FindRequest(notices, notice.Summary->PlayerId);
    // With requests of A, B and C, a new one of A makes the list B, C, A.
    if (old != notices.end()) notices.erase(old);
    notices.push_back(notice);
}

}  // namespace

bool FriendsInfo::IsMax() const {
    const auto* const global = ConfigManager::Global();
    // Without the table row the limit is 0, and then even an empty list counts as full.
    const int32_t limit = global && global->FriendLimit ? global->FriendLimit->Friend : 0;
    return static_cast<int32_t>(FriendList.size()) >= limit;
}

FriendsInfo::FriendPtr FriendsInfo::FindFriend(std::string_view playerId) const {
    const auto it = std::ranges::find_if(
        FriendList, [=](const FriendPtr& item) { return item->SummaryInfo.PlayerId == playerId; });
    return it == FriendList.end() ? nullptr : *it;
}

FriendsInfo::FriendPtr FriendsInfo::SetFriend(const Protocol::PlayerSummaryInfoProto& summary) {
    FriendPtr item = FindFriend(summary.PlayerId);
    if (!item) item = FriendList.emplace_back(std::make_shared<FriendItemInfo>());
    // Only the summary is overwritten. Points, times and the picked flag of a known friend stay as
    // they were.
    item->SummaryInfo = summary;
    return item;
}

void FriendsInfo::CreateFromProto(const Codec::Optional<Protocol::FriendInfoProto>& proto) {
    if (!proto) return;
    PresentationUsedCount = proto->PresentationUsedCount;
    for (const Protocol::FriendNoticeProto& notice : proto->AddNotices)
        PutRequest(AddNotices, notice);
    for (const Protocol::FriendNoticeProto& notice : proto->MyAddNotices)
        PutRequest(MyAddNotices, notice);
    for (const Protocol::PlayerFriendInfoProto& item : proto->Friends)
        UpdateFriendInfo(item, false);
    // The list is complete: whoever isn't in it has left.
    for (const FriendPtr& item : std::vector(FriendList)) {
        const std::string id = item->SummaryInfo.PlayerId;
        const bool isThere = std::ranges::any_of(proto->Friends, [&](const auto& entry) {
            return entry.FriendSummaryInfo && entry.FriendSummaryInfo->PlayerId == id;
        });
        if (!isThere) RemoveFriend(id);
    }
    // Who has become a friend meanwhile has nothing more to ask.
    const auto isFriend = [this](const auto& notice) { return IsFriend(notice.Summary->PlayerId); };
    std::erase_if(AddNotices, isFriend);
    std::erase_if(MyAddNotices, isFriend);
    ShowRequests(AddNotices);
}

void FriendsInfo::UpdateFriendInfos(const std::vector<Protocol::PlayerFriendInfoProto>& friends) {
    std::vector<FriendPtr> changed;
    for (const Protocol::PlayerFriendInfoProto& item : friends) {
        // Each update is silent, so listeners get one signal for the whole batch. Entries without
        // a summary give null and are left out.
        if (const FriendPtr friendItem = UpdateFriendInfo(item, false)) changed.push_back(friendItem);
    }
    OnAddFriends.Raise(changed);
}

FriendsInfo::FriendPtr FriendsInfo::UpdateFriendInfo(
    const Codec::Optional<Protocol::PlayerFriendInfoProto>& proto, bool isNtf) {
    if (!proto || !proto->FriendSummaryInfo) return nullptr;
    const FriendPtr item = SetFriend(*proto->FriendSummaryInfo);
    item->LastReceiveTime = proto->LastReceiveTime;
    item->LastSendTime = proto->LastSendTime;
    item->FriendShip = proto->FriendShip;
    item->FriendIsPicked = proto->FriendPicked;
    if (isNtf) OnAddFriends.Raise({item});
    return item;
}

void FriendsInfo::UpdateFriendInfo(const Codec::Optional<Protocol::PlayerSummaryInfoProto>& summary) {
    if (summary) SetFriend(*summary);
}

void FriendsInfo::RemoveFriend(std::string_view friendId) {
    // This pointer keeps the record alive for the signal, after the list has dropped its own.
    const FriendPtr item = FindFriend(friendId);
    if (!item) return;
    // Erased before the signal, so that a listener asking IsFriend already gets false.
    std::erase(FriendList, item);
    OnRemoveFriend.Raise(item);
}

void FriendsInfo::UpdateNotice(const Codec::Optional<Protocol::FriendNoticeProto>& notice) {
    using Code = Protocol::FriendNoticeProto::TypeCode;
    if (!notice || !notice->Summary) return;
    const Protocol::PlayerSummaryInfoProto& player = *notice->Summary;
    switch (notice->Code) {
        case Code::AddFriendReq:
            PutRequest(AddNotices, *notice);
            ShowRequests(AddNotices);
            break;
        case Code::NewFriend: {
            // A friend known already keeps its state and adds nothing to the red dot, but the
            // signal below is raised either way.
            FriendPtr item = FindFriend(player.PlayerId);
            if (!item) {
                item = SetFriend(player);
                // A fresh record has false here, which would mean that a point of the player waits
                // with this friend; there can't be one yet.
                item->FriendIsPicked = true;
                RedDots::Current().AddNewNotice(NewNoticeType::NewFriend, 1);
            }
            // The friendship settles requests in both directions, whoever asked first.
            RemoveMyAddNotice(player.PlayerId);
            RemoveAddNotice(player.PlayerId);
            // RemoveAddNotice shows the number only when it has found a request; this shows it in
            // any case.
            ShowRequests(AddNotices);
            OnAddFriends.Raise({item});
            break;
        }
        case Code::RemoveAddFriendReq:
            RemoveAddNotice(player.PlayerId);
            ShowRequests(AddNotices);
            break;
        case Code::MyAddFriendReq:
            // The player's own requests don't count for the red dot, so only the list changes.
            PutRequest(MyAddNotices, *notice);
            break;
        case Code::RemoveMyAddFriendReq:
            RemoveMyAddNotice(player.PlayerId);
            break;
        case Code::Login:
            // Takes the overload for a bare summary, which leaves points and times alone.
            UpdateFriendInfo(player);
            break;
        case Code::GetFriendShip:
            if (const FriendPtr item = FindFriend(player.PlayerId)) {
                item->FriendIsPicked = true;
                // The time comes from the notice, not from a clock read here.
                item->FriendLastPickTime = notice->Time;
            }
            break;
        case Code::BeRemove:
            RemoveFriend(player.PlayerId);
            break;
        default:
            break;
    }
}

void FriendsInfo::RemoveAllAddNotice() {
    AddNotices.clear();
    ShowRequests(AddNotices);
}

void FriendsInfo::RemoveAddNotice(std::string_view playerId) {
    const auto it = FindRequest(AddNotices, playerId);
    if (it == AddNotices.end()) return;
    // From here on playerId must not be read, as the caller's view may point into the erased
    // notice.
    AddNotices.erase(it);
    ShowRequests(AddNotices);
}

void FriendsInfo::RemoveMyAddNotice(std::string_view playerId) {
    const auto it = FindRequest(MyAddNotices, playerId);
    if (it != MyAddNotices.end()) MyAddNotices.erase(it);
}

void FriendsInfo::UpdateSendInfo(std::string_view friendId, int32_t presentationUsedCount, int64_t sendTime) {
    // The count is the player's own, not the friend's, so it is taken over even when the friend is
    // no longer in the list.
    PresentationUsedCount = presentationUsedCount;
    if (const FriendPtr item = FindFriend(friendId)) item->LastSendTime = sendTime;
}

void FriendsInfo::UpdateRecevieInfo(std::string_view friendId, int32_t presentationUsedCount,
                                    int64_t receviveTime) {
    PresentationUsedCount = presentationUsedCount;
    if (const FriendPtr item = FindFriend(friendId)) {
        // Taking empties what was waiting. The call brings no new number of points, so it is set
        // to 0 here.
        item->FriendShip = 0;
        item->LastReceiveTime = receviveTime;
    }
}

void FriendsInfo::UpdateRecevieInfos(const Protocol::S2CRecevieFriendShipPointAck& ack) {
    PresentationUsedCount = ack.PresentationUsedCount;
    // These records bring their own FriendShip and LastReceiveTime, so nothing is reset by hand as
    // for a single friend. No signal is raised.
    for (const Protocol::PlayerFriendInfoProto& item : ack.FriendChanges)
        UpdateFriendInfo(item, false);
}

}  // namespace VelmorGames
