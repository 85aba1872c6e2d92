/*
 * Keeps the groups of heroes and works out from the quality of the placed heroes which step each
 * group has reached. CreateFromProto builds List from the config table and the server's entries;
 * once it is filled, the Update methods change single slots and end in CalculateActiveStep, which
 * counts again and sets the step. UpdateHotPoint reads the slots and ActiveStep but writes only
 * the marks, so it belongs after the updates. The lookups hand out the shared groups themselves,
 * so a caller sees later changes.
 */
#include "session/model/MateGroupInfo.h"

#include <algorithm>
#include <limits>

#include "config/ConfigManager.h"
#include "framework/util/Format.h"
#include "platform/log/Log.h"

namespace VelmorGames {
namespace {

using Slot = MateGroupItemHeroSlot;
// Index i holds the quality that step i + 1 needs. The counting below relies on the values rising.
constexpr int32_t STEP_QUALITIES[] = {MateGroupInfo::ActiveStepFirstQuality,
                                      MateGroupInfo::ActiveStepSecondQuality,
                                      MateGroupInfo::ActiveStepThirdQuality};

template <class Rows>
void AddBuffs(MateGroupItemInfo& group, const Rows& rows) {
    // A step without rows gets no entry, so Buffs can hold fewer than three.
    if (rows.empty()) return;
    MateGroupBuffGroup& step = group.Buffs.emplace_back();
    for (const auto& row : rows)
        step.BuffGroup.push_back({row.Id, row.Type, row.Num});
}

// The server's entry for this slot, or null.
const Protocol::MateGroupItemHeroProto* FindEntry(const Protocol::MateGroupItemProto& item, int32_t heroId) {
    const auto it = std::ranges::find_if(item.HeroItems, [=](const Protocol::MateGroupItemHeroProto& entry) {
        return entry.Hero && entry.Hero->HeroId == heroId;
    });
    // The pointer leads into the item's own list and is good only as long as that item lives.
    return it == item.HeroItems.end() ? nullptr : &*it;
}

// An entry can name the hero kind of a slot and still leave it empty: HeroId is set, but HeroIndex
// is 0, nobody has lent a hero and the slot isn't locked. One of these three is enough to count as
// filled.
bool HasHero(const Protocol::MateGroupItemHeroProto& entry) {
    return entry.IsLocked || (entry.Hero && entry.Hero->HeroIndex != 0) || !entry.PlayerId.empty();
}

// Null if the kind has no slot here. The pointer is lost when Heroes grows.
Slot* FindSlot(MateGroupItemInfo& group, int32_t heroId) {
    const auto it = std::ranges::find(group.Heroes, heroId, &Slot::HeroId);
    return it == group.Heroes.end() ? nullptr : &*it;
}

}  // namespace

bool MateGroupItemInfo::ContainsHero(int32_t heroId) const {
    // Asks for the kind that belongs in a slot, whether or not a hero stands there.
    return std::ranges::find(Heroes, heroId, &Slot::HeroId) != Heroes.end();
}

void MateGroupInfo::CreateFromProto(const std::vector<Protocol::MateGroupItemProto>& items) {
    // Groups that exist already are changed in place, so pointers that others hold to them stay
    // good.
    if (!List.empty()) {
        for (const Protocol::MateGroupItemProto& item : items)
            Update(item);
        return;
    }
    for (const Protocol::MateGroupItemProto& item : items) {
        const auto* const record = ConfigManager::Instance().FindMateGroupTemplate(item.Id);
        if (!record) {
            platform::Log::Warning(Format("mate group {0} is unknown", item.Id));
            continue;
        }
        const auto group = std::make_shared<MateGroupItemInfo>();
        group->Id = record->Id;
        group->NameId = record->GroupName;
        // The server's step is the starting point. CalculateActiveStep keeps it if some slots are
        // empty, as the placed heroes alone couldn't prove it then.
        group->ActiveStep = group->LocalActiveStep = item.ActiveStep;
        for (const int32_t heroId : record->GroupHeros) {
            // The slot is made before the server's entry is looked at, so every hero of the table
            // record has one, in the table's order.
            Slot& slot = group->Heroes.emplace_back();
            slot.HeroId = heroId;
            const auto* const entry = FindEntry(item, heroId);
            if (!entry || !HasHero(*entry)) continue;
            slot.PlayerId = entry->PlayerId;
            slot.IsLocked = entry->IsLocked;
            slot.HeroSummaryInfo = entry->Hero;
        }
        AddBuffs(*group, record->GroupBuff1s);
        AddBuffs(*group, record->GroupBuff2s);
        AddBuffs(*group, record->GroupBuff3s);
        // Needs the slots filled in, so it stands after the loop.
        CalculateActiveStep(*group, *record);
        List.push_back(group);
    }
}

void MateGroupInfo::Update(const Protocol::MateGroupItemProto& item) {
    for (const std::shared_ptr<MateGroupItemInfo>& group : List) {
        if (group->Id != item.Id) continue;
        for (Slot& slot : group->Heroes) {
            const auto* const entry = FindEntry(item, slot.HeroId);
            // The server hasn't named this slot, so it stays as it is and the search goes on.
            if (!entry) continue;
            if (HasHero(*entry)) {
                slot.HeroSummaryInfo = entry->Hero;
            } else {
                slot.HeroSummaryInfo.reset();
            }
            // HasHero is false only if PlayerId is empty and IsLocked is false, so for a removed
            // hero these two lines clear the slot as well.
            slot.PlayerId = entry->PlayerId;
            slot.IsLocked = entry->IsLocked;
            slot.IsHotPointLight = false;
            break;  // the server tells of one slot at a time
        }
        Update(*group);
    }
}

void MateGroupInfo::Update(const Codec::Optional<Protocol::MateGroupItemHeroProto>& item) {
    if (!item || !item->Hero) return;
    const std::shared_ptr<MateGroupItemInfo> group = GetMateGroupItemInfo(item->Hero->HeroId);
    if (!group) return;
    // FindSlot can't give null here, because GetMateGroupItemInfo has found the group by the same
    // hero id.
    Slot& slot = *FindSlot(*group, item->Hero->HeroId);
    slot.PlayerId = item->PlayerId;
    slot.IsLocked = item->IsLocked;
    slot.HeroSummaryInfo = item->Hero;
    slot.IsHotPointLight = false;
    Update(*group);
}

void MateGroupInfo::Update(MateGroupItemInfo& group) {
    const auto* const record = ConfigManager::Instance().FindMateGroupTemplate(group.Id);
    // Without a table record the number of slots to fill is unknown, and the steps stay as they
    // were.
    if (record) CalculateActiveStep(group, *record);
}

// Counts the placed heroes for each step and compares with the number of filled slots. With three
// slots and qualities 6, 7 and 8 the counts are 3, 3 and 1, so the loop passes steps 1 and 2,
// stops at the third and leaves LocalActiveStep at 2. Empty slots don't count.
void MateGroupInfo::CalculateActiveStep(MateGroupItemInfo& group, const Template::MateGroupTemplate& record) {
    const auto count = [&](int32_t quality) {
        return static_cast<int32_t>(std::ranges::count_if(group.Heroes, [=](const Slot& slot) {
            return slot.HeroSummaryInfo && slot.HeroSummaryInfo->Quality >= quality;
        }));
    };
    // No quality is below the smallest int32_t, so this counts every filled slot.
    const int32_t filled = count(std::numeric_limits<int32_t>::min());
    group.FirstSectionActiveNum = count(ActiveStepFirstQuality);
    group.SecondSectionActiveNum = count(ActiveStepSecondQuality);
    group.ThirdSectionActiveNum = count(ActiveStepThirdQuality);
    // While a slot is empty LocalActiveStep isn't touched, and the last line copies the old step
    // back to ActiveStep.
    if (filled >= static_cast<int32_t>(record.GroupHeros.size())) {
        const int32_t reached[] = {group.FirstSectionActiveNum, group.SecondSectionActiveNum,
                                   group.ThirdSectionActiveNum};
        for (int32_t step = 0; step < 3 && reached[step] == filled; ++step)
            group.LocalActiveStep = step + 1;
    }
    group.ActiveStep = group.LocalActiveStep;
}

// --- Where a better hero could stand

void MateGroupInfo::UpdateHotPoint(const HeroQualities& heroes, bool isHaveHighQualityAndCanActivate,
                                   bool isAvaliableHighQuality) {
    for (const std::shared_ptr<MateGroupItemInfo>& group : List) {
        for (Slot& slot : group->Heroes) {
            const MateGroupHeroQuality* const best = heroes.Find(slot.HeroId);
            if (!slot.HeroSummaryInfo) {
                // Any hero is better than none, so an empty slot needs no comparison of qualities.
                slot.IsHotPointLight = best != nullptr;
                continue;
            }
            if (!best) continue;
            const int32_t quality = slot.HeroSummaryInfo->Quality;
            // An own hero above quality 7 may take the place of a lent one, even of one just as
            // good. This has to come before the next test, which would put the mark out for a lent
            // hero of quality 8.
            if (!slot.PlayerId.empty() && best->IsHighQualityHero() && best->IsMine) {
                slot.IsHotPointLight = true;
            } else if (quality >= ActiveStepThirdQuality) {
                slot.IsHotPointLight = false;
            } else if (quality >= best->HeroQuality) {
                continue;
            } else if (isHaveHighQualityAndCanActivate) {
                // The two flags choose how strict the mark is: here the whole group must rise by
                // the exchange. Without either flag a visible change of the hero's quality is
                // enough.
                slot.IsHotPointLight = CalculateActiveStep(*group, slot.HeroId, best->HeroQuality);
            } else if (isAvaliableHighQuality) {
                slot.IsHotPointLight = CalculateActiveStepAvailable(*group, best->HeroQuality);
            } else {
                slot.IsHotPointLight = HeroQualityChanged(quality, best->HeroQuality);
            }
        }
    }
}

bool MateGroupInfo::CalculateActiveStep(const MateGroupItemInfo& group, int32_t heroId,
                                        int32_t higherQuality) {
    // The weakest placed hero decides the step. With qualities 1, 6 and 7 at step 1, an 8 in place
    // of the 1 makes the lowest 6; that meets two needs, and 2 is more than 1, so the answer is
    // true.
    int32_t lowest = std::numeric_limits<int32_t>::max();
    for (const Slot& slot : group.Heroes) {
        if (!slot.HeroSummaryInfo) continue;
        lowest = std::min(lowest, slot.HeroId == heroId ? higherQuality : slot.HeroSummaryInfo->Quality);
    }
    const auto possible =
        std::ranges::count_if(STEP_QUALITIES, [=](int32_t needed) { return lowest >= needed; });
    return possible > group.ActiveStep;
}

bool MateGroupInfo::CalculateActiveStepAvailable(const MateGroupItemInfo& group, int32_t higherQuality) {
    // The range test also guards the index: at step 0 it would be -1. At step 2 the hero needs
    // quality 6.
    return group.ActiveStep >= 1 && group.ActiveStep <= 3 &&
           higherQuality >= STEP_QUALITIES[group.ActiveStep - 1];
}

bool MateGroupInfo::HeroQualityChanged(int32_t oldQuality, int32_t newQuality) {
    // An even quality and the odd one after it count as the same, and the bool adds 1 for the even
    // one: from 4 to 5 is no change, from 4 to 6 is, and so is from 5 to 6.
    const bool isAdvanced = oldQuality % 2 == 0;
    return oldQuality < ActiveStepThirdQuality && newQuality > oldQuality + isAdvanced;
}

// --- Lookups

std::shared_ptr<MateGroupItemInfo> MateGroupInfo::GetMateGroupItemInfo(int32_t heroId) const {
    const auto it =
        std::ranges::find_if(List, [=](const auto& group) { return group->ContainsHero(heroId); });
    return it == List.end() ? nullptr : *it;
}

int32_t MateGroupInfo::GetActiveStep(int32_t heroId) const {
    const std::shared_ptr<MateGroupItemInfo> group = GetMateGroupItemInfo(heroId);
    // 0 stands both for a hero without a group and for a group that has reached no step.
    return group ? group->ActiveStep : 0;
}

std::shared_ptr<MateGroupItemInfo> MateGroupInfo::GetGroupInfo(int32_t groupId) const {
    const auto it = std::ranges::find(List, groupId, &MateGroupItemInfo::Id);
    return it == List.end() ? nullptr : *it;
}

}  // namespace VelmorGames
