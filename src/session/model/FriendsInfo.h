#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "platform/rx/Signal.h"
#include "protocol/friends.h"
#include "session/model/ModelBase.h"

namespace VelmorGames {

struct FriendItemInfo {
    Protocol::PlayerSummaryInfoProto SummaryInfo;
    int64_t LastSendTime = 0;        // the player gave a point
    int64_t LastReceiveTime = 0;     // the player took this friend's points
    int32_t FriendShip = 0;          // points waiting to be taken
    bool FriendIsPicked = false;     // none of the player's points waits with this friend
    int64_t FriendLastPickTime = 0;  // the friend took the player's point
};

// Friends, open requests in both directions, and points given and taken. Players are told apart by their id.
// Belongs to Me.
class FriendsInfo : public ModelBase {
public:
    using FriendPtr = std::shared_ptr<FriendItemInfo>;

    // As many as a player may have.
    bool IsMax() const;
    bool IsFriend(std::string_view playerId) const { return FindFriend(playerId) != nullptr; }
    FriendPtr FindFriend(std::string_view playerId) const;  // null when there is none

    // The server's whole list. Open requests stay, one for each player.
    void CreateFromProto(const Codec::Optional<Protocol::FriendInfoProto>& proto);
    void UpdateFriendInfos(const std::vector<Protocol::PlayerFriendInfoProto>& friends);
    // Null for an absent record. Tells OnAddFriends only if `isNtf`.
    FriendPtr UpdateFriendInfo(const Codec::Optional<Protocol::PlayerFriendInfoProto>& proto, bool isNtf);
    void UpdateFriendInfo(const Codec::Optional<Protocol::PlayerSummaryInfoProto>& summary);
    void RemoveFriend(std::string_view friendId);

    void UpdateNotice(const Codec::Optional<Protocol::FriendNoticeProto>& notice);
    void RemoveAllAddNotice();
    void RemoveAddNotice(std::string_view playerId);
    void RemoveMyAddNotice(std::string_view playerId);

    void UpdateSendInfo(std::string_view friendId, int32_t presentationUsedCount, int64_t sendTime);
    void UpdateRecevieInfo(std::string_view friendId, int32_t presentationUsedCount, int64_t receviveTime);
    void UpdateRecevieInfos(const Protocol::S2CRecevieFriendShipPointAck& ack);

    std::vector<FriendPtr> FriendList;
    int32_t PresentationUsedCount = 0;                      // gifts in this period
    std::vector<Protocol::FriendNoticeProto> AddNotices;    // others ask the player
    std::vector<Protocol::FriendNoticeProto> MyAddNotices;  // the player asked others
    // The friend-notice screen's own.
    std::vector<Protocol::PlayerSummaryInfoProto> RecommendedFriends;
    int64_t LastRefreshRecommendedTime = 0;

    platform::Signal<const std::vector<FriendPtr>&> OnAddFriends;  // new ones, and changed ones
    platform::Signal<const FriendPtr&> OnRemoveFriend;

private:
    // Made when it is missing.
    FriendPtr SetFriend(const Protocol::PlayerSummaryInfoProto& summary);
};

}  // namespace VelmorGames
