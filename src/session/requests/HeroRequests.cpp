/*
 * Carries replies about heroes, equipment, artifacts, draws and mind links into the player model.
 * Where a reply can bring heroes, the order matters: first the new ones are picked out while the
 * model still doesn't know them, then the changes are applied, and then SetNewCards looks up the
 * cards that now exist. The rest mostly copies values from the reply, or from the request where
 * the reply doesn't repeat them.
 */
#include "session/requests/HeroRequests.h"

#include <algorithm>

#include "platform/log/Log.h"
#include "session/model/Me.h"
#include "session/net/NewNoticeManager.h"

namespace VelmorGames::Network {
namespace {

using ItemType = ItemChangeProto::ItemType;

// Notes the index of a hero that the player didn't have, once per reply. IsNewCard alone isn't
// enough: before the changes are applied it answers the same for each copy. If hero 12 comes at
// index 40 and again at 41, only 40 is kept.
void Remember(std::vector<int32_t>& seen, int32_t heroId, std::vector<int32_t>& newIndexes, int32_t index) {
    if (std::find(seen.begin(), seen.end(), heroId) != seen.end() || !Me::Instance()->IsNewCard(heroId))
        return;
    seen.push_back(heroId);
    newIndexes.push_back(index);
}

// The heroes that these changes bring for the first time. To be asked before they are applied.
std::vector<int32_t> FindNewHeroes(const std::vector<ItemChangeProto>& changes) {
    std::vector<int32_t> seen, newIndexes;
    for (const ItemChangeProto& change : changes) {
        // A change with a count of 0 or less brings no hero.
        if (change.Type == ItemType::Hero && change.Count >= 1) {
            Remember(seen, change.Id, newIndexes, change.Index);
        }
    }
    return newIndexes;
}

void UpdateHero(const Codec::Optional<PlayerHeroInfoProto>& hero) {
    // Without the base info there is no index by which to find the card.
    if (!hero || !hero->PropertyBaseInfo) return;
    const std::shared_ptr<Card> card = Me::Instance()->GetCardByLocalId(hero->PropertyBaseInfo->Index);
    if (card) card->UpdateCardData(*hero);
}

// Shared by two request types that get the same reply message. The count is a total and replaces
// the old one.
void ApplyUnlocked(const S2CPlayerMindlinkUnlockAck& reply) {
    Me::Instance()->UnlockMindlinkCount = reply.MindLinkCount;
    Me::Instance()->ApplyChangeItems(reply.Items);
}

}  // namespace

void NewCardsOfReply::SetNewCards(const std::vector<int32_t>& localIds) {
    // Emptied first, so that a reply without new heroes leaves none from an earlier one.
    m_newCards->clear();
    for (const int32_t id : localIds) {
        // The ids are the indexes that Remember gathered. One without a card is passed over, so
        // the list can be shorter than localIds.
        if (std::shared_ptr<Card> card = Me::Instance()->GetCardByLocalId(id)) m_newCards->push_back(card);
    }
}

void HeroDecomposeAuto::OnSuccess(const Reply&) {
    Me::Instance()->PlayerInfo->AutoDecompose = m_request.Open;
}

void NetHeroBagBuy::OnSuccess(const Reply& reply) {
    Me& me = *Me::Instance();
    me.BagMaxCount = reply.MaxCount;
    me.TotalBagBuyCount = reply.TotalBuyCount;
    me.ApplyChangeItems(reply.Changes);
}

void NetHeroArchiveReward::OnSuccess(const Reply& reply) {
    // Has to come before the refresh below, which works out its count from the player model.
    Me::Instance()->SetHandBookRewardTaken(m_request.HeroId);
    Me::Instance()->ApplyChangeItems(reply.Items);
    if (NewNoticeManager* const notices = NewNoticeManager::Instance()) notices->RefreshHandBookNotice();
}

void EquipIntensify::AddMaterial(int itemId, int count) {
    // ItemIndex holds an item's id here but an equip's index in AddEquip; MaterialType tells the
    // two apart.
    m_request.MaterialItems.push_back({.ItemIndex = itemId, .Count = count, .MaterialType = ItemType::Item});
}

void EquipIntensify::AddEquip(int index, int count) {
    m_request.MaterialItems.push_back({.ItemIndex = index, .Count = count, .MaterialType = ItemType::Equip});
}

void EquipIntensify::ApplyChanges(const Reply& reply) {
    if (!IsSuccess(reply)) platform::Log::Plain("Intensify error");
    // This method hides the one of the base, so that has to be called by name. It also runs after
    // the error above, which is only logged.
    NetRequest::ApplyChanges(reply);
}

NetEquipEquipment& NetEquipEquipment::SetCard(const Card& card) {
    return Set(m_request.HeroIndex, card.LocalId);
}

NetEquipEquipment& NetEquipEquipment::AddEquip(const Equip& equip) {
    m_request.EquipIndexs.push_back(equip.LocalId);
    return *this;
}

NetUnEquipEquipment& NetUnEquipEquipment::SetCard(const Card& card) {
    return Set(m_request.HeroIndex, card.LocalId);
}

NetUnEquipEquipment& NetUnEquipEquipment::SetEquip(const Equip& equip) {
    // The wearer takes the place of a card that was set before. If nobody wears the equip,
    // HeroIndex stays as it is, and SetCard has to name the hero.
    if (const std::shared_ptr<Card> wearer = equip.Owner.lock()) SetCard(*wearer);
    return Set(m_request.EquipIndex, equip.LocalId);
}

void NetArtifactEquip::OnSuccess(const Reply& reply) {
    for (const ArtifactInfoProto& artifact : reply.ArtifactInfos)
        Me::Instance()->ApplyArtifact(artifact);
}

void NetArtifactUnEquip::OnSuccess(const Reply& reply) {
    Me::Instance()->ApplyArtifact(*reply.ArtifactInfo);
}

void NetArtifactUpgrate::OnSuccess(const Reply& reply) {
    Me::Instance()->ApplyArtifact(*reply.Info);
    Me::Instance()->ApplyChangeItems(reply.Changes);
}

void NetConsumeItemUse::OnSuccess(const Reply& reply) {
    // Must be asked before the next line, after which these heroes are no longer new.
    const std::vector<int32_t> newHeroes = FindNewHeroes(reply.Changes);
    Me::Instance()->ApplyChangeItems(reply.Changes);
    SetNewCards(newHeroes);
}

void NetConsumeItemUseBatch::OnSuccess(const Reply& reply) {
    const std::vector<int32_t> newHeroes = FindNewHeroes(reply.Changes);
    Me::Instance()->ApplyChangeItems(reply.Changes);
    SetNewCards(newHeroes);
}

void CardLottery::OnSuccess(const Reply& reply) {
    std::vector<int32_t> seen, newHeroes;
    for (const HeroSummaryInfoProto& hero : reply.DrawHeros) {
        // Comes before ApplyHandBook, which makes the hero known and could change the answer of
        // IsNewCard.
        Remember(seen, hero.HeroId, newHeroes, hero.HeroIndex);
        // Known before the changes come: the draw screen shows them, not a popup.
        Me::Instance()->ApplyHandBook(hero.HeroId, false);
    }
    Me::Instance()->ApplyChangeItems(reply.Changes);
    // The cards can be found only now that the changes are applied.
    SetNewCards(newHeroes);
}

void PlayerMindLinkInfo::OnSuccess(const Reply& reply) {
    Me::Instance()->UnlockMindlinkCount = reply.Count;
}

void PlayerMindLinkUnlock::OnSuccess(const Reply& reply) {
    ApplyUnlocked(reply);
}

void PlayerMindlinkUnlock::OnSuccess(const Reply& reply) {
    ApplyUnlocked(reply);
}

void PlayerMindlinkOutHero::OnSuccess(const Reply& reply) {
    // Updates a card that the player has already; if there is none with this index, nothing
    // happens.
    UpdateHero(reply.HeroInfo);
}

void PlayerMindlinkPutHero::OnSuccess(const Reply& reply) {
    UpdateHero(reply.HeroInfo);
}

}  // namespace VelmorGames::Network
