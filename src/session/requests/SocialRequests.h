/*
 * Turns what the player does with friends, chat, lent heroes and the profile into messages for the
 * server. NetRequest binds each message to its reply, and constructors or setters fill m_request
 * before it is sent. Types with OnSuccess later bring the outcome into the local state, often from
 * the values still held in the request, since a reply may only confirm. Two types also keep data
 * outside the message for that moment: the asked player's summary and the entry of a lent hero.
 * The other types only carry their message, and the sender deals with the reply.
 */
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "protocol/account.h"
#include "protocol/chat_mail.h"
#include "protocol/formation.h"
#include "protocol/friends.h"
#include "protocol/mate_groups.h"
#include "protocol/profile.h"
#include "protocol/shop.h"
#include "session/net/NetRequest.h"

// Friends, chat, lending, mate groups; the player's profile and account; what the tutorial reports.
namespace VelmorGames::Network {

using namespace Protocol;

// --- Friends

struct NetFriendAdd : NetRequest<NetFriendAdd, C2SFriendAddReq, S2CFriendAddReqAck> {
    // Only the id goes to the server. The whole summary is copied as well, because the local
    // notice shown after success needs more than the id.
    explicit NetFriendAdd(const PlayerSummaryInfoProto& player)
        : NetRequest({.FriendId = player.PlayerId}), summaryInfo(player) {}
    void OnSuccess(const Reply& reply);
    PlayerSummaryInfoProto summaryInfo;  // whose friendship is asked for
};

struct NetFrinedReplyAdd : NetRequest<NetFrinedReplyAdd, C2SFrinedReplyAddReq, S2CFrinedReplyAddAck> {
    // The id is that of the player who asked, sent as AsckerId. The same id finds the notice to
    // remove after success.
    NetFrinedReplyAdd(const std::string& friendId, bool isAgree)
        : NetRequest({.AsckerId = friendId, .IsAgree = isAgree}) {}
    void OnSuccess(const Reply& reply);
};

struct NetFriendAllAgree : NetRequest<NetFriendAllAgree, C2SFriendAllAgreeReq, S2CFriendAllAgreeAck> {
    // Needs the reply, which lists the new friends, while refusing all below only clears the
    // notices.
    void OnSuccess(const Reply& reply);
};

struct NetFriendAllRefuse : NetRequest<NetFriendAllRefuse, C2SFriendAllRefuseReq, S2CFriendAllRefuseAck> {
    void OnSuccess(const Reply& reply);
};

struct NetFrinedRemove : NetRequest<NetFrinedRemove, C2SFrinedRemoveReq, S2CFrinedRemoveAck> {
    explicit NetFrinedRemove(const std::string& friendId) : NetRequest({.FriendId = friendId}) {}
    // The reply isn't needed for the removal, as the friend's id is still in the request.
    void OnSuccess(const Reply& reply);
};

struct NetRemoveMyAddFriendNotice
    : NetRequest<NetRemoveMyAddFriendNotice, C2SRemoveMyAddFriendNoticeReq, S2CRemoveMyAddFriendNoticeAck> {
    // Withdraws nothing but the notice of the player's own request; friends and requests from
    // others are left alone.
    explicit NetRemoveMyAddFriendNotice(const std::string& friendId) : NetRequest({.FriendId = friendId}) {}
    void OnSuccess(const Reply& reply);
};

struct NetGiveFriendShipPoint
    : NetRequest<NetGiveFriendShipPoint, C2SGiveFriendShipPointReq, S2CGiveFriendShipPointAck> {
    explicit NetGiveFriendShipPoint(const std::string& friendId) : NetRequest({.FriendId = friendId}) {}
    // Takes the used count and the time from the reply, so the limit shown follows the server's
    // count.
    void OnSuccess(const Reply& reply);
};

struct NetRecevieFriendShipPoint
    : NetRequest<NetRecevieFriendShipPoint, C2SRecevieFriendShipPointReq, S2CRecevieFriendShipPointAck> {
    // `isQuick`: from all friends at once.
    NetRecevieFriendShipPoint(const std::string& friendId, bool isQuick)
        : NetRequest({.FriendId = friendId, .IsQuick = isQuick}) {}
    // The flag decides how the reply is read: with isQuick the friend's id plays no part in the
    // update, without it the id says whose entry changes.
    void OnSuccess(const Reply& reply);
};

struct NetRecommendedFriend
    : NetRequest<NetRecommendedFriend, C2SRecommendedFriendReq, S2CRecommendedFriendAck> {};

struct NetSearchPlayerInfo : NetRequest<NetSearchPlayerInfo, C2SSearchPlayerInfoReq, S2CSearchPlayerInfoAck> {
    // One text serves for both a name and a serial number, and it is sent without telling which it
    // is.
    explicit NetSearchPlayerInfo(const std::string& nameOrSerialNumber)
        : NetRequest({.NameOrSerialNumber = nameOrSerialNumber}) {}
};

struct NetQueryPlayerSummaryInfo
    : NetRequest<NetQueryPlayerSummaryInfo, C2SQueryPlayerSummaryInfoReq, S2CQueryPlayerSummaryInfoAck> {
    // Needs the exact player id, unlike the search above, which takes what a person types.
    explicit NetQueryPlayerSummaryInfo(const std::string& playerId) : NetRequest({.PlayerId = playerId}) {}
};

struct NetGetBlackPlayerList
    : NetRequest<NetGetBlackPlayerList, C2SGetBlackPlayerListReq, S2CGetBlackPlayerListAck> {};

struct NetSetBlackPlayer : NetRequest<NetSetBlackPlayer, C2SSetBlackPlayerReq, S2CSetBlackPlayerAck> {
    // One request does both: true puts the player on the list, false takes them off. Only true
    // changes the friends and their notices afterwards.
    NetSetBlackPlayer(const std::string& playerId, bool isAdd)
        : NetRequest({.PlayerId = playerId, .IsAdd = isAdd}) {}
    void OnSuccess(const Reply& reply);
};

// --- Chat

struct NetChat : NetRequest<NetChat, C2SChatReq, S2CChatAck> {
    // An empty playerID is allowed, and such a message isn't added to a private chat on success.
    NetChat(const std::string& playerID, const std::string& message)
        : NetRequest({.PlayerId = playerID, .Message = message}) {}
    void OnSuccess(const Reply& reply);
};

struct NetChatListReq : NetRequest<NetChatListReq, C2SChatListReq, S2CChatListAck> {
    // With a player's id, that chat also counts as read once the messages have come. With an empty
    // id nothing is marked.
    explicit NetChatListReq(const std::string& playerID) : NetRequest({.PlayerId = playerID}) {}
    void OnSuccess(const Reply& reply);
};

// Only to be sent: the reply is taken among the pushes.
struct NetChatReadReq : NetRequest<NetChatReadReq, C2SChatReadReq, S2CChatReadAck> {
    // Tells the server alone. There is no OnSuccess here to change the local state.
    explicit NetChatReadReq(const std::string& playerID) : NetRequest({.PlayerId = playerID}) {}
};

// --- Lending heroes

struct NetGetBorrowListReq
    : NetRequest<NetGetBorrowListReq, C2SGetBorrowHeroListReq, S2CGetBorrowHeroListAck> {
    // Sets the running total of points that NetBorrowHeroApplyReq later adds to.
    void OnSuccess(const Reply& reply);
};

struct NetGetLendHerosReq : NetRequest<NetGetLendHerosReq, C2SGetLendHerosReq, S2CGetLendHerosAck> {};

// Asks for a hero, or takes that back. The entry of the screen's list changes with the reply.
struct NetBorrowHeroReq : NetRequest<NetBorrowHeroReq, C2SBorrowHeroReq, S2CBorrowHeroAck> {
    // True asks for the hero and false takes the request back. The player and hero ids are read
    // from the entry, so it must be complete and not null.
    NetBorrowHeroReq(std::shared_ptr<BorrowHeroItemProto> proto, bool isLend);
    void OnSuccess(const Reply& reply);
    // Points to the same entry the screen shows, so changing its status and count here shows there
    // too. A copy of the entry would leave the screen with old values.
    std::shared_ptr<BorrowHeroItemProto> proto_;
};

// Answers others who ask for the player's heroes.
struct NetBorrowHeroApplyReq
    : NetRequest<NetBorrowHeroApplyReq, C2SBorrowHeroApplyReq, S2CBorrowHeroApplyAck> {
    // With true no items need to be added, as the handler clears all notices and doesn't look at
    // them. With false the answers come from AddItem.
    explicit NetBorrowHeroApplyReq(bool allAgree) : NetRequest({.AllAgree = allAgree}) {}
    // Each call is one answer to one player about one hero, so a batch may mix consent and
    // refusal. They are handled in the order they were added.
    void AddItem(const std::string& playerId, int heroId, bool isAgree) {
        m_request.Items.push_back({.PlayerId = playerId, .HeroId = heroId, .IsAgree = isAgree});
    }
    // Adds the points gained and then removes the notices that have been dealt with. A refusal
    // keeps the notice while other players wait for that hero.
    void OnSuccess(const Reply& reply);
};

// --- Mate groups, and heroes lent for them

struct MateGroupSet : NetRequest<MateGroupSet, C2SMateGroupSetReq, S2CMateGroupSetAck> {
    MateGroupSet& SetGroupId(int groupId) { return Set(m_request.Id, groupId); }
    // This is one of the player's own heroes, named by local id. A lent one is given by
    // SetAidPlayerId and SetAidHeroId together, since a HeroId alone doesn't tell whose it is.
    MateGroupSet& SetHeroIndex(int localId) { return Set(m_request.HeroIndex, localId); }
    MateGroupSet& SetAidPlayerId(const std::string& playerId) { return Set(m_request.AidPlayerId, playerId); }
    MateGroupSet& SetAidHeroId(int heroId) { return Set(m_request.AidHeroId, heroId); }
    // Takes the group from the reply and not from the setters, so the server's version of it is
    // what is kept.
    void OnSuccess(const Reply& reply);
};

struct ForeignAidList : NetRequest<ForeignAidList, C2SForeignAidListReq, S2CForeignAidListAck> {
    // The function the lent heroes are wanted for decides the list, so ask again when it changes.
    explicit ForeignAidList(C2SForeignAidListReq::FunctionType type) : NetRequest({.Type = type}) {}
};

struct GetMyAidInfo : NetRequest<GetMyAidInfo, C2SGetMyAidInfoReq, S2CGetMyAidInfoAck> {};

struct SetMyAidInfo : NetRequest<SetMyAidInfo, C2SSetMyAidInfoReq, S2CSetMyAidInfoAck> {
    // The local id is needed for both directions: false offers the hero and true takes the offer
    // back.
    SetMyAidInfo(int heroIndex, bool isRemove) : NetRequest({.HeroIndex = heroIndex, .IsRemove = isRemove}) {}
};

// --- Profile and account

struct HeadIconSet : NetRequest<HeadIconSet, C2SHeadIconSetReq, S2CHeadIconSetAck> {
    // Takes a HeroId and not a local id, and the same number becomes HeadIconId on success.
    explicit HeadIconSet(int heroId) : NetRequest({.HeroId = heroId}) {}
    void OnSuccess(const Reply& reply);
};

struct PlayerGenderSet : NetRequest<PlayerGenderSet, C2SPlayerGenderSetReq, S2CPlayerGenderSetAck> {
    explicit PlayerGenderSet(GenderEnum gender) : NetRequest({.Gender = gender}) {}
    void OnSuccess(const Reply& reply);
};

struct RoleNameSet : NetRequest<RoleNameSet, C2SRoleNameSetReq, S2CRoleNameSetAck> {
    explicit RoleNameSet(const std::string& name) : NetRequest({.Name = name}) {}
    // May run for a name the player already has, and then changes nothing. Otherwise it uses up a
    // free rename if one is left.
    void OnSuccess(const Reply& reply);
};

struct RoleSignatureSet : NetRequest<RoleSignatureSet, C2SRoleSignatureSetReq, S2CRoleSignatureSetAck> {
    explicit RoleSignatureSet(const std::string& signature) : NetRequest({.Content = signature}) {}
    void OnSuccess(const Reply& reply);
};

struct NetFormationShowSet : NetRequest<NetFormationShowSet, C2SFormationShowSetReq, S2CFormationShowSetAck> {
    // The local ids are sent in the given order, and on success the list replaces the old
    // formation as a whole.
    explicit NetFormationShowSet(const std::vector<int32_t>& heroIndexs)
        : NetRequest({.HeroIndexs = heroIndexs}) {}
    void OnSuccess(const Reply& reply);
};

struct ApplyCoupon : NetRequest<ApplyCoupon, C2SApplyCouponReq, S2CApplyCouponAck> {
    // The text goes out just as it was typed, since nothing is trimmed or checked here.
    explicit ApplyCoupon(const std::string& coupon) : NetRequest({.Coupon = coupon}) {}
};

struct NetCreateNewUser : NetRequest<NetCreateNewUser, C2SRegNewUserReq, S2CRegNewUserAck> {
    // Sends a name only and keeps nothing, unlike RoleNameSet, which also changes the local name.
    explicit NetCreateNewUser(const std::string& userName) : NetRequest({.NewUserName = userName}) {}
};

// Neither may reach a log.
struct NetBindRealName : NetRequest<NetBindRealName, C2SRealNameEventBindReq, S2CRealNameEventBindAck> {
    // Both are plain strings, so swapping them compiles: the real name comes first and the card
    // number second.
    NetBindRealName(const std::string& realName, const std::string& idCard)
        : NetRequest({.RealName = realName, .IdCard = idCard}) {}
};

// Needs no values, although the message is the one for binding an account.
struct NetBindThirdAccountReward
    : NetRequest<NetBindThirdAccountReward, C2SBindFacebookReq, S2CBindFacebookAck> {};

// Asks without values and has no handler here, so the sender has to use the time in the reply.
struct NetTimeSynchronization
    : NetRequest<NetTimeSynchronization, C2STimeSynchronizationReq, S2CTimeSynchronizationAck> {};

// --- Tutorial. Only to be sent: the reply of NetGuide is taken among the pushes.

struct NetGuide : NetRequest<NetGuide, C2SGuideComplateReq, S2CGuideComplateAck> {
    explicit NetGuide(int guideId) : NetRequest({.GuideId = guideId}) {}
};

struct NetGuideLog : NetRequest<NetGuideLog, C2SGuideLogReq, S2CGuideLogAck> {
    // Story first, action second: (3, 14) sends StoryId 3 and ActionId 14.
    NetGuideLog(int storyId, int actionId) : NetRequest({.StoryId = storyId, .ActionId = actionId}) {}
};

}  // namespace VelmorGames::Network
