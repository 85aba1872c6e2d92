#pragma once

#include "framework/kernel/Singleton.h"
#include "session/model/BorrowHerosInfo.h"
#include "session/model/ChatsInfo.h"
#include "session/model/EventInfo.h"
#include "session/model/FormationTeamsInfo.h"
#include "session/model/FriendsInfo.h"
#include "session/model/Player.h"

namespace VelmorGames {

// The player who plays, and all that is known of their account.
//
//     Me::Instance()->PlayerInfo->Gold()
//
// A login makes a new one, so nobody keeps a reference to it or to anything in it. It is filled from the
// server's full state and then changed by the change lists of replies and pushes.
class Me : public Player, public Singleton<Me> {
public:
    Me();
    ~Me() override;

    // --- Login: Create, Initialize, FromProto. Reconnection: Reset, FromProto.
    bool Initialize() { return PVE.Initialize(); }
    void Reset() { PlayerInfo->Reset(); }
    using Player::FromProto;
    // The message as a whole. It sets the server's clock first, which the state's times go by.
    void FromProto(const Protocol::S2CEnterGameAllInfoNtf& state);
    // Cards, equipment, artifacts and items that the server no longer lists go. What comes by pushes stays.
    // Numbers that a reset has emptied and nothing filled again are told, too.
    void FromProto(const Protocol::PlayerAllInfoProto& proto) override;

    // --- Changes.
    void ApplyChangeItems(const std::vector<Protocol::ItemChangeProto>& changes);
    // The first time `count` is all there are, later what is added.
    void ModifyItemCount(int32_t templateId, int32_t count, int32_t localId, bool isFrist);
    void ApplyArtifact(const Protocol::ArtifactInfoProto& proto) {
        ApplyArtifact(proto.Id, proto.Index, proto.EquipHeroIndex);
    }
    // Worn by that card afterwards, or by none.
    void ApplyArtifact(int32_t id, int32_t index, int32_t equipCardIndex);
    void RemCard(int32_t localId);
    void ApplyHandBook(int32_t heroId, bool hasReceiveReward);
    // Tells nobody, not even when the hero is new there.
    void SetHandBookRewardTaken(int32_t heroId) { m_handBookDict.Set(heroId, true); }
    // Supply chapters and single pieces reach the model by pushes and change lists: nothing is left to do here.
    void ApplyPlayerRes(const Protocol::PlayerResDuplicateProto& /*proto*/) {}
    void ApplyEquipment(const Protocol::EquipmentItemProto& /*proto*/) {}
    void UpdatePlayerPropertyInfo(const Protocol::PlayerPropertyInfoProto& proto);
    void ApplyEvents(const Codec::Optional<Protocol::EventProto>& events);
    void UpdateEventsOpenInfo(const Codec::Optional<Protocol::EventProto::OpenInfoProto>& info);
    void RemoveEventsOpenInfo(Protocol::OperateTypeEnum type);
    void UpdateEventsTimeLimitPackage(
        const std::vector<Protocol::S2CTimeLimitPackageNtf::TimeLimitPackagItem>& items);

    // --- Lookups. Null, 0 or empty when there is nothing.
    std::shared_ptr<Card> GetCardByLocalId(int32_t localId) const { return m_cardList.Find(localId); }
    std::shared_ptr<Card> GetCardByTemplateId(int32_t templateId) const;
    std::vector<std::shared_ptr<Equip>> GetEquips(int32_t profession, int32_t slot,
                                                  bool includeEquiped = true) const;
    const OwnedList<Artifact>& GetArtifacts() const { return m_ArtifactList; }
    // Those that nobody wears.
    std::vector<std::shared_ptr<Artifact>> GetEquipableArtifacts() const;
    std::shared_ptr<PackItem> GetItem(int32_t id) const { return m_itemDict.Get(id); }
    // Currencies too.
    int64_t GetItemCount(int32_t id) const;
    bool ItemIsEnough(int32_t id, int32_t count) const { return GetItemCount(id) >= count; }
    bool ItemBagIsFull() const;
    bool CardBagIsFull() const { return m_cardList.Count() >= BagMaxCount; }
    // The player never had this hero.
    bool IsNewCard(int32_t cardTemplateId) const { return !m_handBookDict.Contains(cardTemplateId); }
    bool IsNewCard(const Card& card) const { return IsNewCard(card.Id); }

    // Best first; the mind link counts in the first one only.
    std::vector<std::shared_ptr<Card>> GetDescendCardListByLevel() const;
    std::vector<std::shared_ptr<Card>> GetDescendCardListByRealLevel() const;
    // --- Places in the order by level.
    int GetCardIndex(const Card* card) const;  // -1 when it isn't there
    std::shared_ptr<Card> TryGetNextCard(const Card* card, int& index) const;
    std::shared_ptr<Card> TryGetPrevCard(const Card* card, int& index) const;

    // Of the six best cards.
    int32_t GetPlayerPower() const;
    // `openTime` is the server time from which it will be open; 0 when it depends on something else.
    bool FunctionIsOpen(Template::UnlockFunctionType fun, int64_t& openTime) const;
    bool FunctionIsOpen(Template::UnlockFunctionType fun) const;

    int32_t GetCurrentChapterId() const { return PVE.CurrentChapterId; }
    void SetCurrentChapterId(int32_t id) { PVE.CurrentChapterId = id; }
    int32_t GetCurrentDuplicateId() const { return PVE.CurrentDuplicateId; }
    void SetCurrentDuplicateId(int32_t id) { PVE.CurrentDuplicateId = id; }

    // Start of the present idle-reward period. Raised with the new value while the old one stands.
    int64_t HangUpStartTime() const { return m_hangUpStartTime; }
    void SetHangUpStartTime(int64_t time);
    platform::Signal<int64_t> OnHangUpStartTimeChanged;

    platform::Signal<int32_t> OnNewHandBook;  // hero id
    // 0: opened, 1: gone.
    platform::Signal<int32_t, const EventInfo::OpenInfo&> OnOpenInfoChanged;
    platform::Signal<const std::vector<EventInfo::PackagePtr>&> OnTimeLimitPackageItemChanged;

    VelmorGames::PVE PVE{Progress};
    VelmorGames::FriendsInfo FriendsInfo;
    VelmorGames::BorrowHerosInfo BorrowHerosInfo;
    VelmorGames::ChatsInfo ChatsInfo;
    VelmorGames::RefreshInfo RefreshInfo;
    VelmorGames::FormationTeamsInfo FormationTeamsInfo;
    EventInfo Events;

    std::string PayGssToken;  // for payments in this session; never to be logged
    int32_t MaxCountConsumeItemBagCapacity = 0;
    int32_t MaxCountEquipmentBagCapacity = 0;
    // Idle rewards taken ahead of time since the last refresh, and when that was.
    int32_t HangUpQuickReceviedCount = 0;
    int64_t HangUpQuickLastRefreshTime = 0;
    int32_t UnlockMindlinkCount = 0;
    // The lobby's own.
    bool IsLobbyToolbarLeftOpened = true;
    bool IsLobbyToolbarRightOpened = true;

private:
    void DropMissing(const Protocol::PlayerAllInfoProto& proto);
    std::shared_ptr<Card> GetNeighbour(const Card* card, int step, int& index) const;

    int64_t m_hangUpStartTime = 0;
};

// How far the player who plays has come in that stage or chapter.
template <class Template>
auto& ProgressOf(const Template& stageOrChapter) {
    return Me::Instance()->Progress.Of(stageOrChapter);
}

}  // namespace VelmorGames
