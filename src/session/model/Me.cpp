/*
 * Holds the player's own state and keeps it in step with the server. A full state goes through
 * FromProto, which first drops what is gone and then loads the rest; after that ApplyChangeItems
 * and the Update methods work in single changes. New cards, level-ups and packages are put in the
 * RewardQueue and shown through ShowGainsInLobby, while listeners learn of changes through events
 * such as OnItemChanged. The lookups read the same lists, and one order of cards by level serves
 * the index, the neighbours and the player's power.
 */
#include "session/model/Me.h"

#include <algorithm>
#include <set>

#include "base/Sum.h"
#include "config/ConfigManager.h"
#include "config/Kinds.h"
#include "framework/services/GameSettings.h"
#include "framework/services/TimerUtil.h"
#include "platform/log/Log.h"
#include "session/interfaces/RewardQueue.h"
#include "session/interfaces/SceneFlow.h"

namespace VelmorGames {
namespace {

using platform::Log;

constexpr size_t POWER_CARDS = 6;  // that count for the player's power

// What was queued is shown at once in the lobby, elsewhere when the player comes back to it.
void ShowGainsInLobby() {
    if (SceneFlow::Current().IsLobbyActive()) RewardQueue::Current().PopAction();
}

template <class... Numbers>
std::vector<std::shared_ptr<Card>> SortDescending(const OwnedList<Card>& cards, Numbers... numbers) {
    // Sorts a copy, so the owned list keeps its order.
    std::vector<std::shared_ptr<Card>> sorted = cards.Items();
    std::ranges::stable_sort(sorted, [=](const auto& a, const auto& b) {
        // The numbers sort downwards but the profession upwards, which is why a and b change
        // places for it. Two cards of level 10 with professions 1 and 2 compare as (10, 2) > (10,
        // 1), so profession 1 comes first. Full ties keep their order in the list.
        return std::tuple((a.get()->*numbers)()..., b->Profession()) >
               std::tuple((b.get()->*numbers)()..., a->Profession());
    });
    return sorted;
}

// -1 when it isn't there. Replies replace cards, and the local id stays.
int PlaceOf(const Card* card, const std::vector<std::shared_ptr<Card>>& cards) {
    // A null card matches nothing and so gives -1.
    const auto it = std::ranges::find_if(
        cards, [=](const auto& other) { return card && other->LocalId == card->LocalId; });
    return it == cards.end() ? -1 : static_cast<int>(it - cards.begin());
}

}  // namespace

Me::Me() {
    // The member has the same name as its type and hides it in here, hence the namespace.
    PlayerInfo = std::make_unique<VelmorGames::PlayerInfo>();
    // Who leaves takes along what he has asked for.
    FriendsInfo.OnRemoveFriend
        .Subscribe(
            [this](const auto& who) { BorrowHerosInfo.RemoveNotice4Player(who->SummaryInfo.PlayerId); })
        .ForGood();
}

Me::~Me() = default;

void Me::FromProto(const Protocol::S2CEnterGameAllInfoNtf& state) {
    // The clock is set before anything is loaded, so that times are compared with the server's
    // from the start.
    TimerUtil::SetServerTimeInfo(state.UnixTimestamp, state.TimeZoneRawOffset);
    PayGssToken = state.PayGssToken;
    FromProto(*state.PlayerAllInfo);
}

void Me::FromProto(const Protocol::PlayerAllInfoProto& proto) {
    // Removal comes before loading: it compares what is held from before with the new lists.
    DropMissing(proto);
    Player::FromProto(proto);
    for (const Protocol::ArtifactInfoProto& artifact : proto.ArtifactInfos)
        ApplyArtifact(artifact);
    UnlockMindlinkCount = proto.UnlockMindlinkCount;
    if (proto.BagInfo) {
        // A full state gives totals, hence the true: 30 replaces the count held, where
        // ApplyChangeItems would add 30 to it.
        for (const Protocol::ItemInfoProto& item : proto.BagInfo->Items)
            ModifyItemCount(item.Id, item.Number, item.Index, true);
    }
    if (proto.PropertyBaseInfo) PlayerInfo->ReloadFromProto(*proto.PropertyBaseInfo);
    PlayerInfo->SerialNumber = proto.SerialNumber;
    ApplyEvents(proto.EventInfo);
    Log::Plain("Me::FromProto PlayerInfo.ReloadFromProto End.");
    // The power is a sum over the cards, so it waits until the cards and artifacts are up to date.
    PlayerInfo->SetPower(GetPlayerPower());
    Log::Plain("Me::FromProto GetPlayerPower End.");
    if (proto.BagInfo) MaxCountConsumeItemBagCapacity = proto.BagInfo->MaxCount;
    if (proto.HangUpInfo) {
        SetHangUpStartTime(proto.HangUpInfo->HangUpStartTime);
        HangUpQuickReceviedCount = proto.HangUpInfo->QuickReceivedCount;
        HangUpQuickLastRefreshTime = proto.HangUpInfo->QuickLastRefreshTime;
    }
    if (proto.QuestInfo) PVE.ReloadFromProto(*proto.QuestInfo);
    PlayerInfo->TellEmptied();
}

namespace {

// The local ids of those that the server doesn't list.
template <class Owned, class Records, class IdOf>
std::vector<int32_t> Missing(const Owned& owned, const Records& records, IdOf idOf) {
    std::set<int32_t> listed;
    for (const auto& record : records)
        listed.insert(idOf(record));
    // The ids are collected first, because the callers remove entries from the very list that is
    // walked here.
    std::vector<int32_t> missing;
    for (const auto& item : owned) {
        if (!listed.contains(item->LocalId)) missing.push_back(item->LocalId);
    }
    return missing;
}

// An empty list and a missing one look alike. It is empty when the state has its other lists, and none of its
// heroes wears an artifact.
bool IsWholeArtifactList(const Protocol::PlayerAllInfoProto& proto) {
    if (!proto.ArtifactInfos.empty()) return true;
    // A worn artifact proves that the player has at least one, so an empty list can't be complete
    // then and nothing may be removed because of it.
    return proto.BagInfo && proto.HerosBagInfo &&
           std::ranges::none_of(proto.HerosBagInfo->HerosInfo,
                                [](const Protocol::PlayerHeroInfoProto& hero) { return hero.Artifact > 0; });
}

}  // namespace

// After a reconnection: what went while the player was away. A record that isn't there says nothing.
void Me::DropMissing(const Protocol::PlayerAllInfoProto& proto) {
    if (proto.HerosBagInfo) {
        const auto indexOf = [](const Protocol::PlayerHeroInfoProto& hero) {
            // A hero without this record counts as local id 0 and so protects no other card.
            return hero.PropertyBaseInfo ? hero.PropertyBaseInfo->Index : 0;
        };
        for (const int32_t localId : Missing(m_cardList, proto.HerosBagInfo->HerosInfo, indexOf))
            RemCard(localId);
    }
    const auto indexOf = [](const auto& record) { return record.Index; };
    if (IsWholeArtifactList(proto)) {
        for (const int32_t localId : Missing(m_ArtifactList, proto.ArtifactInfos, indexOf)) {
            const std::shared_ptr<Artifact> artifact = m_ArtifactList.Remove(localId);
            // The link to the wearer is weak: it keeps no card alive, and it is null if nobody
            // wears the artifact.
            if (const std::shared_ptr<Card> wearer = artifact->OwenCard.lock()) wearer->UnEquipArtifact();
        }
    }
    // Without a bag record nothing is known of equipment or items, so both stay.
    if (!proto.BagInfo) return;
    for (const int32_t localId : Missing(m_equipList, proto.BagInfo->EquipmentItems, indexOf)) {
        const std::shared_ptr<Equip> equip = m_equipList.Remove(localId);
        if (const std::shared_ptr<Card> wearer = equip->Owner.lock()) wearer->UnEquipEquipment(equip);
    }
    // Items are kept by their table id, not by a local id, so Missing doesn't fit. All held ids go
    // in and the listed ones are struck out: of 3, 5 and 9, with 3 and 9 listed, 5 remains. The
    // set is also a copy, which matters because the last loop removes from m_itemDict.
    std::set<int32_t> items;
    for (const auto& [id, item] : m_itemDict)
        items.insert(id);
    for (const Protocol::ItemInfoProto& item : proto.BagInfo->Items)
        items.erase(item.Id);
    // A total of 0 removes the entry and still tells the listeners of OnItemChanged.
    for (const int32_t id : items)
        ModifyItemCount(id, 0, id, true);
}

// --- Changes

void Me::ApplyChangeItems(const std::vector<Protocol::ItemChangeProto>& changes) {
    using ItemType = Protocol::ItemChangeProto::ItemType;
    bool hasNewCard = false;
    for (const Protocol::ItemChangeProto& change : changes) {
        switch (change.Type) {
            case ItemType::Hero:
                if (change.HeroInfo) {
                    const std::shared_ptr<Card> card =
                        Card::CreateFromHeroPropertyInfoProto(*change.HeroInfo);
                    // Asked before ApplyHandBook enters the hero in the handbook and before the
                    // card is added, while the state is still the one without this hero.
                    if (card && IsNewCard(change.Id)) {
                        RewardQueue::Current().PushNewCard(card);
                        hasNewCard = true;
                    }
                    AddCard(card);
                    ApplyHandBook(change.Id, false);
                } else if (change.Count < 0) {
                    // Without HeroInfo a negative count means that a hero has gone. Index is his
                    // local id; the table id wouldn't tell two cards of the same kind apart.
                    RemCard(change.Index);
                }
                break;
            case ItemType::Equip:
                if (change.EquipInfo) AddEquip(*change.EquipInfo);
                break;
            case ItemType::Item:
            case ItemType::Resource:
                // The counts are differences here, so what was spent comes as a negative number.
                ModifyItemCount(change.Id, change.Count, change.Index, false);
                break;
            case ItemType::Artifact:
                // With -1 for the card nobody is given the artifact, and a card that wears it
                // already takes it off.
                ApplyArtifact(change.Id, change.Index, -1);
                break;
            default:
                break;
        }
    }
    // Waits for the end of the loop, so that the whole batch is applied and queued before anything
    // is shown.
    if (hasNewCard) ShowGainsInLobby();
}

// With isFrist, count is the new total, otherwise a difference. If 5 are held and -5 comes, Count
// becomes 0 and the entry goes, but listeners still get the item with its Count of 0, along with
// the -5. They are handed count as it came, so after a full load it is a total for them too.
void Me::ModifyItemCount(int32_t templateId, int32_t count, int32_t localId, bool isFrist) {
    PlayerInfo->ModifyBagCurrency(templateId, count, isFrist);
    std::shared_ptr<PackItem> item = GetItem(templateId);
    if (item) {
        item->Count = isFrist ? count : base::Sum(item->Count, count);
        if (item->Count < 1) m_itemDict.Remove(templateId);
    } else {
        item = std::make_shared<PackItem>(templateId, count, localId);
        m_itemDict.Add(templateId, item);
    }
    OnItemChanged.Raise(item, count);
}

// Adds an artifact or changes the one with this index, then gives it to the card whose local id is
// equipCardIndex. Values below 1 mean no wearer.
void Me::ApplyArtifact(int32_t id, int32_t index, int32_t equipCardIndex) {
    std::shared_ptr<Artifact> artifact = m_ArtifactList.Find(index);
    if (artifact) {
        // The old wearer lets go first, even if the same card is to get it back below; otherwise
        // two cards could hold one artifact.
        if (const std::shared_ptr<Card> wearer = artifact->OwenCard.lock()) wearer->UnEquipArtifact();
        // Changed in place, so whoever holds the pointer sees the new kind.
        if (artifact->Id != id) artifact->Update(id);
    } else {
        artifact = std::make_shared<Artifact>(id, index);
        m_ArtifactList.Put(artifact);
    }
    if (equipCardIndex < 1) return;
    // A card that isn't in the list yet is skipped and the artifact stays unworn, so in a full
    // load the cards have to come before the artifacts.
    if (const std::shared_ptr<Card> card = GetCardByLocalId(equipCardIndex)) card->EquipArtifact(artifact);
}

void Me::RemCard(int32_t localId) {
    // The card leaves the list before its things are taken off and the event goes out, so
    // listeners who look it up no longer find it. An unknown id is only logged.
    if (const std::shared_ptr<Card> card = m_cardList.Remove(localId)) {
        card->UnEquipAll();
        OnCardChanged.Raise(card, nullptr);
    }
    Log::Plain("remCardLocalId: " + std::to_string(localId));
}

// A hero is entered once, and only then OnNewHandBook is raised. For a known hero true marks the
// reward as received, while false changes nothing, so winning the same hero again doesn't make the
// reward open once more.
void Me::ApplyHandBook(int32_t heroId, bool hasReceiveReward) {
    if (m_handBookDict.Add(heroId, hasReceiveReward)) {
        OnNewHandBook.Raise(heroId);
    } else if (hasReceiveReward) {
        m_handBookDict.Set(heroId, true);
    }
}

void Me::UpdatePlayerPropertyInfo(const Protocol::PlayerPropertyInfoProto& proto) {
    // Both old levels have to be read before the reload overwrites them.
    const int32_t oldLevel = PlayerInfo->Level();
    const int32_t oldVipLevel = PlayerInfo->VIPLevel;
    PlayerInfo->ReloadFromProto(proto);
    // The server names the places only at the login and when some are bought.
    const auto placesOf = [](int32_t vipLevel) {
        const auto* const row = ConfigManager::Instance().FindVIPLevelTemplate(vipLevel);
        return row ? row->HeroLimitIncrease : 0;
    };
    // Only the difference between the two VIP rows is added, which leaves bought places alone:
    // from a row with 10 to one with 15, a limit of 100 becomes 105. A level without a row counts
    // as 0, and an unchanged level adds nothing.
    BagMaxCount = base::Sum(BagMaxCount, int64_t{placesOf(PlayerInfo->VIPLevel)} - placesOf(oldVipLevel));
    const bool isLevelUp = PlayerInfo->Level() > oldLevel;
    const bool isVipLevelUp = PlayerInfo->VIPLevel > oldVipLevel;
    // Both gains are queued before the queue is started once for the two, the player's level
    // first.
    if (isLevelUp) RewardQueue::Current().PushPlayerLevelUp(oldLevel, PlayerInfo->Level());
    if (isVipLevelUp) RewardQueue::Current().PushVipLevelUp(oldVipLevel, PlayerInfo->VIPLevel);
    if (isLevelUp || isVipLevelUp) ShowGainsInLobby();
}

void Me::SetHangUpStartTime(int64_t time) {
    if (m_hangUpStartTime == time) return;
    // The event goes out before the field is written, so listeners have to take the new time from
    // the argument.
    OnHangUpStartTimeChanged.Raise(time);
    m_hangUpStartTime = time;
}

// --- Events

void Me::ApplyEvents(const Codec::Optional<Protocol::EventProto>& events) {
    if (!events) return;
    for (const Protocol::EventProto::OpenInfoProto& info : events->OpenInfos)
        UpdateEventsOpenInfo(info);
}

void Me::UpdateEventsOpenInfo(const Codec::Optional<Protocol::EventProto::OpenInfoProto>& info) {
    if (!info) return;
    std::vector<EventInfo::OpenInfo>& events = Events.OpenInfos;
    const auto it = std::ranges::find(events, info->Type, &EventInfo::OpenInfo::Type);
    const EventInfo::OpenInfo event{info->Type, info->BeginTime, info->OverTime, info->CloseTime};
    // An OverTime of 0 or less closes an event. A known one is overwritten first, so the notice of
    // its removal carries the new times; an unknown one is ignored. If a known event stays open,
    // its times change without a notice.
    if (it != events.end()) {
        *it = event;
        if (info->OverTime <= 0) RemoveEventsOpenInfo(info->Type);
    } else if (info->OverTime > 0) {
        events.push_back(event);
        OnOpenInfoChanged.Raise(0, event);
    }
}

void Me::RemoveEventsOpenInfo(Protocol::OperateTypeEnum type) {
    const auto it = std::ranges::find(Events.OpenInfos, type, &EventInfo::OpenInfo::Type);
    if (it == Events.OpenInfos.end()) return;
    // Copied, because erase destroys the entry that the listeners are told of.
    const EventInfo::OpenInfo removed = *it;
    Events.OpenInfos.erase(it);
    OnOpenInfoChanged.Raise(1, removed);
}

void Me::UpdateEventsTimeLimitPackage(
    const std::vector<Protocol::S2CTimeLimitPackageNtf::TimeLimitPackagItem>& items) {
    auto& packages = Events.TimeLimitPackageItems;
    std::vector<EventInfo::PackagePtr> touched;
    for (const auto& item : items) {
        // The end time is the key, so items with the same one share a package and the later item
        // replaces the earlier. An existing package object is kept, and HasBeenShown with it.
        EventInfo::PackagePtr& package = packages[item.EndTime];
        if (!package) package = std::make_shared<EventInfo::TimeLimitPackageInfo>();
        package->Item = item;
        touched.push_back(package);
    }

    // Expired packages are only noted during the walk, as removing them there would disturb it.
    std::vector<int64_t> expired;
    for (const auto& [endTime, package] : packages) {
        if (endTime < TimerUtil::CurDateTimeUnix()) {
            expired.push_back(endTime);
        } else if (!package->HasBeenShown) {
            RewardQueue::Current().PushTimeLimitPackage(endTime);
        }
    }
    ShowGainsInLobby();
    for (const int64_t endTime : expired)
        packages.Remove(endTime);
    // The list shares ownership, so a package that came already expired is still reported here,
    // though it is no longer in packages.
    if (!touched.empty()) OnTimeLimitPackageItemChanged.Raise(touched);
}

// --- Lookups

std::shared_ptr<Card> Me::GetCardByTemplateId(int32_t templateId) const {
    // Gives the first card of that kind in list order. Cards without a template are passed over.
    const auto it = std::ranges::find_if(m_cardList, [=](const std::shared_ptr<Card>& card) {
        return card->Template() && card->Template()->Id == templateId;
    });
    return it == m_cardList.end() ? nullptr : *it;
}

std::vector<std::shared_ptr<Equip>> Me::GetEquips(int32_t profession, int32_t slot,
                                                  bool includeEquiped) const {
    std::vector<std::shared_ptr<Equip>> equips;
    // Equipment without a living owner counts as free; with includeEquiped the owner doesn't
    // matter.
    std::ranges::copy_if(m_equipList, std::back_inserter(equips), [=](const std::shared_ptr<Equip>& equip) {
        return equip->Profession() == profession && equip->Slot() == slot &&
               (includeEquiped || equip->Owner.expired());
    });
    return equips;
}

std::vector<std::shared_ptr<Artifact>> Me::GetEquipableArtifacts() const {
    std::vector<std::shared_ptr<Artifact>> artifacts;
    std::ranges::copy_if(
        m_ArtifactList, std::back_inserter(artifacts),
        [](const std::shared_ptr<Artifact>& artifact) { return artifact->OwenCard.expired(); });
    return artifacts;
}

int64_t Me::GetItemCount(int32_t id) const {
    // These four are kept as numbers in PlayerInfo, so they are answered from there and not from
    // the bag. Any other id that isn't held gives 0.
    switch (id) {
        case GameDefines::GOOD_ITEM_ID:
            return PlayerInfo->Gold();
        case GameDefines::CRYSTAL_ITEM_ID:
            return PlayerInfo->Crystal();
        case GameDefines::PLAYER_EXP_ITEM_ID:
            return PlayerInfo->ExpTotal();
        case GameDefines::HERO_EXP_ITEM_ID:
            return PlayerInfo->HeroExp();
        default:
            const std::shared_ptr<PackItem> item = GetItem(id);
            return item ? item->Count : 0;
    }
}

bool Me::ItemBagIsFull() const {
    // Counts kinds, not pieces: 99 of one item take a single place. Currencies are in the same
    // dictionary but take none.
    const auto count = std::ranges::count_if(m_itemDict, [](const auto& entry) {
        const PackItem& item = *entry.second;
        return item.type == Item::Type::kItem && item.Template()->Type != BagItemType::Currency;
    });
    return count >= MaxCountConsumeItemBagCapacity;
}

std::vector<std::shared_ptr<Card>> Me::GetDescendCardListByLevel() const {
    // ELevel decides first; Level and then Quality settle ties.
    return SortDescending(m_cardList, &Card::ELevel, &Card::Level, &Card::Quality);
}

std::vector<std::shared_ptr<Card>> Me::GetDescendCardListByRealLevel() const {
    // Leaves ELevel out, so a card may stand elsewhere here than in the list that GetCardIndex and
    // the neighbours use.
    return SortDescending(m_cardList, &Card::Level, &Card::Quality);
}

int Me::GetCardIndex(const Card* card) const {
    return PlaceOf(card, GetDescendCardListByLevel());
}

std::shared_ptr<Card> Me::TryGetNextCard(const Card* card, int& index) const {
    return GetNeighbour(card, 1, index);
}

std::shared_ptr<Card> Me::TryGetPrevCard(const Card* card, int& index) const {
    return GetNeighbour(card, -1, index);
}

std::shared_ptr<Card> Me::GetNeighbour(const Card* card, int step, int& index) const {
    const std::vector<std::shared_ptr<Card>> cards = GetDescendCardListByLevel();
    // A card that isn't found is treated as the first one, so the next is at index 1. The index is
    // written even when null is returned: in a list of three it becomes 3 after the last card and
    // -1 before the first.
    index = std::max(PlaceOf(card, cards), 0) + step;
    if (index < 0 || index >= m_cardList.Count()) return nullptr;
    return cards[static_cast<size_t>(index)];
}

int32_t Me::GetPlayerPower() const {
    const std::vector<std::shared_ptr<Card>> cards = GetDescendCardListByLevel();
    int32_t power = 0;
    // With fewer than six cards all of them count, and with none the power is 0.
    for (size_t i = 0; i < std::min(POWER_CARDS, cards.size()); ++i)
        power += cards[i]->GetPowerValue();
    return power;
}

// One fulfilled condition is enough, tried in the order of level or VIP level, stage, time; a
// condition whose number is 0 is left out. A function without a rule is open. openTime stays 0
// unless the time condition is reached, so a caller can tell from it whether waiting helps.
bool Me::FunctionIsOpen(Template::UnlockFunctionType fun, int64_t& openTime) const {
    openTime = 0;
    const auto* const rule = ConfigManager::Instance().FindFunctionTemplate(fun);
    if (!rule) return true;
    if (rule->UnlockLevel > 0) {
        // The VIP level is an alternative to the player's level and is looked at only if the rule
        // names an unlock level.
        if (Level() >= rule->UnlockLevel || PlayerInfo->VIPLevel >= rule->UnlockVipLevel) return true;
    }
    if (rule->UnlockStage > 0) {
        const auto* const stage = ConfigManager::Instance().FindDuplicateTemplate(rule->UnlockStage);
        if (stage && Progress.Of(*stage).state == StageProgress::State::kOpen) return true;
    }
    if (rule->UnlockTime > 0) {
        const int64_t refresh = TimerUtil::GetDayRefreshDateTime(
            PlayerInfo->RoleBuildTime, GameSettings::GetDaliyRefreshTimeSpan(), rule->UnlockTime);
        // The time zone's offset is taken off so that the result can be compared with
        // CurDateTimeUnix. It is handed out whether or not the time has come.
        openTime = refresh - TimerUtil::TimeZoneRawOffset();
        return TimerUtil::CurDateTimeUnix() >= openTime;
    }
    // Reached if the level and stage conditions failed and there is no time to wait for, and also
    // if a rule names no condition.
    return false;
}

bool Me::FunctionIsOpen(Template::UnlockFunctionType fun) const {
    int64_t openTime = 0;
    return FunctionIsOpen(fun, openTime);
}

}  // namespace VelmorGames
