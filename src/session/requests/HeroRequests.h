/*
 * Lets callers fill a protocol message, m_request, through a constructor or through setters, while
 * the shared NetRequest base pairs it with its reply type. Where a reply carries plain changes, a
 * pointer to that field is the fourth template argument; where a reply needs more work, the type
 * declares OnSuccess. Requests that can bring in heroes also derive from NewCardsOfReply, whose
 * list is shared between copies, so a caller can read it from the copy it kept. Fill a request
 * before sending it, and read NewCards after the reply.
 */
#pragma once

#include <memory>
#include <vector>

#include "protocol/draws_tasks.h"
#include "protocol/formation.h"
#include "protocol/heroes.h"
#include "session/net/NetRequest.h"

// Heroes, gear, artifacts, items, draws and mind links. Heroes, pieces and artifacts are named by their local
// ids, which the server calls indexes.
namespace VelmorGames {

// A declaration is enough here, as only references and shared pointers to these are used. Code
// that reads members of a card or a piece has to include the full type.
class Card;
class Equip;

namespace Network {

using namespace Protocol;

// Heroes that a reply has brought into the handbook, in its order. Empty before the reply.
class NewCardsOfReply {
public:
    // Gives a reference into the shared list, so a caller that takes it before the reply sees it
    // fill afterwards. Don't call it on a request that was moved from, since the pointer behind it
    // is then null.
    const std::vector<std::shared_ptr<Card>>& NewCards() const { return *m_newCards; }

protected:
    // Has to change the list that m_newCards points to. Putting a new pointer there would leave
    // the other copy with the old, empty list.
    void SetNewCards(const std::vector<int32_t>& localIds);

private:
    // Shared with the copy that takes the reply.
    std::shared_ptr<std::vector<std::shared_ptr<Card>>> m_newCards =
        std::make_shared<std::vector<std::shared_ptr<Card>>>();
};

// --- Growth and retreat

struct CardIntensify
    : NetRequest<CardIntensify, C2SHeroLevelUpReq, S2CHeroLevelUpAck, &S2CHeroLevelUpAck::Changes> {
    // Set hands back this same type, so calls chain: SetLocalId(7).SetLevel(20) leaves HeroIndex
    // at 7 and LevelTo at 20.
    CardIntensify& SetLocalId(int localId) { return Set(m_request.HeroIndex, localId); }
    CardIntensify& SetLevel(int levelTo) { return Set(m_request.LevelTo, levelTo); }
};

struct NetCardAdvanced : NetRequest<NetCardAdvanced, C2SHeroBreakthroughReq, S2CHeroBreakthroughAck,
                                    &S2CHeroBreakthroughAck::Changes> {
    bool Costs() const { return true; }
    NetCardAdvanced(int cardLocalId, const std::vector<int32_t>& sacrificeIndexs)
        : NetRequest({.HeroIndex = cardLocalId, .SacrificeIndexs = sacrificeIndexs}) {}
};

// Carries several heroes in one message, each with its own sacrifices, so one reply and one set of
// changes covers them together.
struct NetCardsAdvanced : NetRequest<NetCardsAdvanced, C2SHeroesBreakthroughReq, S2CHeroesBreakthroughAck,
                                     &S2CHeroesBreakthroughAck::Changes> {
    bool Costs() const { return true; }
    void AddCard(int cardLocalId, const std::vector<int32_t>& sacrificeIndexs) {
        // Entries keep the order of the calls, and a hero added twice gets two entries, as nothing
        // is merged. AddCard(4, {8, 9}) and then AddCard(5, {}) give two entries, the second
        // without sacrifices.
        m_request.HeroesReq.push_back({.HeroIndex = cardLocalId, .SacrificeIndexs = sacrificeIndexs});
    }
};

struct HeroDecompose
    : NetRequest<HeroDecompose, C2SHeroDecomposeReq, S2CHeroDecomposeAck, &S2CHeroDecomposeAck::Changes> {
    bool Costs() const { return true; }
    // Goes through Append where single values go through Set, so count on a second call adding to
    // the list, not replacing it.
    HeroDecompose& SetHeroIndexs(const std::vector<int32_t>& localIds) {
        return Append(m_request.HeroIndexs, localIds);
    }
};

struct HeroDecomposeAuto : NetRequest<HeroDecomposeAuto, C2SHeroDecomposeAutoReq, S2CHeroDecomposeAutoAck> {
    HeroDecomposeAuto& SetOpen(bool isOpen) { return Set(m_request.Open, isOpen); }
    void OnSuccess(const Reply& reply);
};

struct HeroReset : NetRequest<HeroReset, C2SHeroResetReq, S2CHeroResetAck, &S2CHeroResetAck::Changes> {
    bool Costs() const { return true; }
    HeroReset& SetHeroIndex(int localId) { return Set(m_request.HeroIndex, localId); }
    // A separate choice from the hero: when this isn't called, the message keeps its own default
    // for EquipBack.
    HeroReset& SetEquipBack(bool isEquipBack) { return Set(m_request.EquipBack, isEquipBack); }
};

struct HeroRollback
    : NetRequest<HeroRollback, C2SHeroRollbackReq, S2CHeroRollbackAck, &S2CHeroRollbackAck::Changes> {
    bool Costs() const { return true; }
    HeroRollback& SetHeroIndex(int localId) { return Set(m_request.HeroIndex, localId); }
};

struct NetHeroBagBuy : NetRequest<NetHeroBagBuy, C2SHeroBagBuyReq, S2CHeroBagBuyAck> {
    bool Costs() const { return true; }
    void OnSuccess(const Reply& reply);
};

struct NetHeroArchiveReward
    : NetRequest<NetHeroArchiveReward, C2SPlayerHeroArchiveRewardReq, S2CPlayerHeroArchiveRewardAck> {
    // Takes a HeroId, not the HeroIndex of the requests above, so a local id must not be passed
    // here. Both are plain integers, and the compiler won't tell them apart.
    explicit NetHeroArchiveReward(int heroId) : NetRequest({.HeroId = heroId}) {}
    void OnSuccess(const Reply& reply);
};

// --- Gear and artifacts

struct EquipIntensify : NetRequest<EquipIntensify, C2SEquipmentLevelupReq, S2CEquipmentLevelupAck,
                                   &S2CEquipmentLevelupAck::Changes> {
    bool Costs() const { return true; }
    // The piece to strengthen is named by its wearer and the part, not by an index of its own.
    // What is used up is added afterwards with AddMaterial and AddEquip.
    EquipIntensify(int heroIndex, int part) : NetRequest({.HeroIndex = heroIndex, .Part = part}) {}
    // Materials are named by item id, while AddEquip below takes an index, so the two numbers
    // can't be swapped.
    void AddMaterial(int itemId, int count);
    void AddEquip(int index, int count);
    // Declared here although the base also gets the pointer to Changes: a call made on this type
    // finds this version first.
    void ApplyChanges(const Reply& reply);
};

// Inherits the base constructors, so the caller builds the whole request message and hands it
// over, with no setters to complete it.
struct EquipAdvanced : NetRequest<EquipAdvanced, C2SEquipmentUpgrateReq, S2CEquipmentUpgrateAck,
                                  &S2CEquipmentUpgrateAck::Changes> {
    bool Costs() const { return true; }
    using NetRequest::NetRequest;
};

struct EquipmentBack
    : NetRequest<EquipmentBack, C2SEquipmentBackReq, S2CEquipmentBackAck, &S2CEquipmentBackAck::Changes> {
    bool Costs() const { return true; }
    EquipmentBack& SetHeroIndex(int localId) { return Set(m_request.HeroIndex, localId); }
    // The parts belong to the hero of SetHeroIndex, so both have to be set before the request is
    // sent.
    EquipmentBack& SetEquipParts(const std::vector<int32_t>& parts) { return Append(m_request.Parts, parts); }
};

struct NetEquipEquipment : NetRequest<NetEquipEquipment, C2SEquipEquipmentReq, S2CEquipEquipmentAck,
                                      &S2CEquipEquipmentAck::Changes> {
    NetEquipEquipment& SetCard(const Card& card);
    NetEquipEquipment& AddEquip(const Equip& equip);
    // Only another name for AddEquip: a second call adds a second piece and doesn't replace the
    // first.
    NetEquipEquipment& SetEquip(const Equip& equip) { return AddEquip(equip); }
    // Looks at the list of pieces alone, not at the card. A new request answers false, so ask
    // after the pieces have been added.
    bool IsEquipable() const { return !m_request.EquipIndexs.empty(); }
};

// Can be filled in two ways: with a piece through SetEquip, or with a card through SetCard
// together with SetQuick(true).
struct NetUnEquipEquipment : NetRequest<NetUnEquipEquipment, C2SUnEquipEquipmentReq, S2CUnEquipEquipmentAck,
                                        &S2CUnEquipEquipmentAck::Changes> {
    NetUnEquipEquipment& SetCard(const Card& card);
    // Its wearer becomes the card.
    NetUnEquipEquipment& SetEquip(const Equip& equip);
    // All pieces of the card.
    NetUnEquipEquipment& SetQuick(bool isQuick) { return Set(m_request.IsQuick, isQuick); }
};

struct NetArtifactEquip : NetRequest<NetArtifactEquip, C2SArtifactEquipReq, S2CArtifactEquipAck> {
    // Both arguments are integers, so swapping them still compiles. NetArtifactEquip(12, 3) means
    // artifact 12 for hero 3.
    NetArtifactEquip(int artifactIndex, int heroIndex)
        : NetRequest({.Index = artifactIndex, .HeroIndex = heroIndex}) {}
    void OnSuccess(const Reply& reply);
};

struct NetArtifactUnEquip : NetRequest<NetArtifactUnEquip, C2SArtifactUnEquipReq, S2CArtifactUnEquipAck> {
    // The artifact alone is enough, as the message isn't given the hero who carries it.
    explicit NetArtifactUnEquip(int artifactIndex) : NetRequest({.Index = artifactIndex}) {}
    void OnSuccess(const Reply& reply);
};

struct NetArtifactUpgrate : NetRequest<NetArtifactUpgrate, C2SArtifactUpgrateReq, S2CArtifactUpgrateAck> {
    bool Costs() const { return true; }
    explicit NetArtifactUpgrate(int artifactIndex) : NetRequest({.Index = artifactIndex}) {}
    void OnSuccess(const Reply& reply);
};

// --- Items and draws

struct NetConsumeItemUse : NetRequest<NetConsumeItemUse, C2SConsumeItemUseReq, S2CConsumeItemUseAck>,
                           NewCardsOfReply {
    bool Costs() const { return true; }
    // The values keep this order in the message: (5, 2, 0) gives Index 5, Count 2 and Ext 0.
    NetConsumeItemUse(int index, int count, int ext)
        : NetRequest({.Index = index, .Count = count, .Ext = ext}) {}
    // The heroes in NewCards belong to this reply, so the list is worth reading only after this
    // has run.
    void OnSuccess(const Reply& reply);
};

struct NetConsumeItemUseBatch
    : NetRequest<NetConsumeItemUseBatch, C2SConsumeItemUseBatchReq, S2CConsumeItemUseBatchAck>,
      NewCardsOfReply {
    bool Costs() const { return true; }
    // Reuses the message of the single use as its entry, so each item brings its own Index, Count
    // and Ext. It returns nothing and can't be chained.
    void AddUseItems(const std::vector<C2SConsumeItemUseReq>& items) { Append(m_request.Items, items); }
    void OnSuccess(const Reply& reply);
};

struct CardLottery : NetRequest<CardLottery, C2SHeroLotteryReq, S2CHeroLotteryAck>, NewCardsOfReply {
    bool Costs() const { return true; }
    // The type of draw is the only thing chosen here. Which heroes come out is known from the
    // reply, through NewCards.
    explicit CardLottery(C2SHeroLotteryReq::LotteryType lotteryType) : NetRequest({.Type = lotteryType}) {}
    void OnSuccess(const Reply& reply);
};

// Names only Changes and has no OnSuccess of its own, as no list of new heroes is kept for it.
struct CardLotteryProfessiontRefreshReq
    : NetRequest<CardLotteryProfessiontRefreshReq, C2SHeroLotteryProfessiontRefreshReq,
                 S2CHeroLotteryProfessiontRefreshAck, &S2CHeroLotteryProfessiontRefreshAck::Changes> {
    bool Costs() const { return true; }
    explicit CardLotteryProfessiontRefreshReq(int professionId)
        : NetRequest({.ProfessionId = professionId}) {}
};

struct CardLotteryWishSetReq
    : NetRequest<CardLotteryWishSetReq, C2SHeroLotteryWishSetReq, S2CHeroLotteryWishSetAck> {
    // These go out as HeroIds, so they are ids of the same sort as in NetHeroArchiveReward and not
    // local ids. This type does nothing of its own with the reply.
    explicit CardLotteryWishSetReq(const std::vector<int32_t>& cardIds) : NetRequest({.HeroIds = cardIds}) {}
};

struct GetCardPackageInfo : NetRequest<GetCardPackageInfo, C2SLotteryInfoReq, S2CLotteryInfoAck> {};

// --- Mind links: the spelling with a small l is that of the spiritual-link screen.

// Also notes how many slots are unlocked.
struct PlayerMindLinkInfo
    : NetRequest<PlayerMindLinkInfo, C2SPlayerMindlinkInfoReq, S2CPlayerMindlinkInfoAck> {
    void OnSuccess(const Reply& reply);
};
// Sends the same message as PlayerMindLinkInfo but chooses the order, and has no OnSuccess, so it
// doesn't note the unlocked slots. The two names differ only in the case of one letter, so check
// which one a caller means.
struct PlayerMindlinkInfo
    : NetRequest<PlayerMindlinkInfo, C2SPlayerMindlinkInfoReq, S2CPlayerMindlinkInfoAck> {
    explicit PlayerMindlinkInfo(C2SPlayerMindlinkInfoReq::SortType sortType)
        : NetRequest({.Sort = sortType}) {}
};

// Both also note how many slots are unlocked.
struct PlayerMindLinkUnlock
    : NetRequest<PlayerMindLinkUnlock, C2SPlayerMindlinkUnlockReq, S2CPlayerMindlinkUnlockAck> {
    bool Costs() const { return true; }
    void OnSuccess(const Reply& reply);
};
// Sends Count as given, while PlayerMindLinkUnlock leaves it at the message's default. Use this
// one to unlock a chosen number of slots, such as 3 with PlayerMindlinkUnlock(3).
struct PlayerMindlinkUnlock
    : NetRequest<PlayerMindlinkUnlock, C2SPlayerMindlinkUnlockReq, S2CPlayerMindlinkUnlockAck> {
    bool Costs() const { return true; }
    explicit PlayerMindlinkUnlock(int count) : NetRequest({.Count = count}) {}
    void OnSuccess(const Reply& reply);
};

// The field handed to the base is called Items here, not Changes as in the other replies.
struct PlayerMindlinkCooldown
    : NetRequest<PlayerMindlinkCooldown, C2SPlayerMindlinkCooldownReq, S2CPlayerMindlinkCooldownAck,
                 &S2CPlayerMindlinkCooldownAck::Items> {
    explicit PlayerMindlinkCooldown(int slot) : NetRequest({.MindLinkSlot = slot}) {}
};
using PlayerMindLinkCoolDown = PlayerMindlinkCooldown;

struct PlayerMindlinkOutHero
    : NetRequest<PlayerMindlinkOutHero, C2SPlayerMindlinkOutHeroReq, S2CPlayerMindlinkOutHeroAck> {
    // Only the slot is sent, so the caller needn't know which hero sits in it.
    explicit PlayerMindlinkOutHero(int slot) : NetRequest({.MindLinkSlot = slot}) {}
    void OnSuccess(const Reply& reply);
};
using PlayerMindLinkOutHero = PlayerMindlinkOutHero;

struct PlayerMindlinkPutHero
    : NetRequest<PlayerMindlinkPutHero, C2SPlayerMindlinkPutHeroReq, S2CPlayerMindlinkPutHeroAck> {
    // The hero comes first and the slot second: (7, 2) puts hero 7 into slot 2. Swapped arguments
    // would compile as well.
    PlayerMindlinkPutHero(int index, int slot) : NetRequest({.HeroIndex = index, .MindLinkSlot = slot}) {}
    void OnSuccess(const Reply& reply);
};
using PlayerMindLinkPutHero = PlayerMindlinkPutHero;

struct PlayerSoulMindLink
    : NetRequest<PlayerSoulMindLink, C2SPlayerSoulMindLinkReq, S2CPlayerSoulMindLinkAck> {
    // Both numbers are local ids of heroes, and no slot is involved. The first goes to HeroIndex
    // and the second to TargetHeroIndex, so their order matters.
    PlayerSoulMindLink(int index, int targetHeroIndex)
        : NetRequest({.HeroIndex = index, .TargetHeroIndex = targetHeroIndex}) {}
};

}  // namespace Network
}  // namespace VelmorGames
