#pragma once

#include <memory>
#include <string>
#include <vector>

#include "framework/util/OrderedMap.h"
#include "protocol/mate_groups.h"
#include "session/model/ModelBase.h"
#include "tables/heroes.h"

namespace VelmorGames {

struct MateGroupBuff {
    int32_t Id = 0;    // a PropertyType
    int32_t Type = 0;  // 1: Num is added; 2: so many hundredths of a percent of the base value
    int32_t Num = 0;
};

// What one step of a group gives.
struct MateGroupBuffGroup {
    std::vector<MateGroupBuff> BuffGroup;
};

// The best hero of a kind that the player could place.
struct MateGroupHeroQuality {
    int32_t HeroId = 0;
    bool IsMine = false;  // not a borrowed one
    int32_t HeroQuality = 0;

    bool IsHighQualityHero() const { return HeroQuality > 7; }
};

struct MateGroupItemHeroSlot {
    int32_t HeroId = 0;                                                 // the kind that belongs here
    std::string PlayerId{};                                             // who lent it; empty for an own hero
    Codec::Optional<Protocol::HeroSummaryInfoProto> HeroSummaryInfo{};  // absent while the slot is empty
    bool IsLocked = false;
    bool IsHotPointLight = false;  // a better hero could be placed
};

struct MateGroupItemInfo {
    bool ContainsHero(int32_t heroId) const;

    int32_t Id = 0;
    int32_t NameId = 0;  // a text's number
    std::vector<MateGroupItemHeroSlot> Heroes;
    int32_t ActiveStep = 0;       // 0 to 3
    int32_t LocalActiveStep = 0;  // the same, kept while slots are empty
    // How many placed heroes are good enough for each step.
    int32_t FirstSectionActiveNum = 0;
    int32_t SecondSectionActiveNum = 0;
    int32_t ThirdSectionActiveNum = 0;
    std::vector<MateGroupBuffGroup> Buffs;  // in force are the first ActiveStep of them
};

// Groups of heroes that strengthen each other: who stands in them, and how far each group has come. The steps
// need heroes of quality 1, 6 and 8 in all slots; a step once reached stays. Belongs to Me.
class MateGroupInfo : public ModelBase {
public:
    static constexpr int32_t ActiveStepFirstQuality = 1;
    static constexpr int32_t ActiveStepSecondQuality = 6;
    static constexpr int32_t ActiveStepThirdQuality = 8;
    using HeroQualities = OrderedMap<int32_t, MateGroupHeroQuality>;  // by hero id

    // The server's groups. After the first time only those that are known change.
    void CreateFromProto(const std::vector<Protocol::MateGroupItemProto>& items);
    void Update(const Protocol::MateGroupItemProto& item);
    // A hero has been placed.
    void Update(const Codec::Optional<Protocol::MateGroupItemHeroProto>& item);
    // Works the group's steps out again.
    void Update(MateGroupItemInfo& group);
    static void CalculateActiveStep(MateGroupItemInfo& group, const Template::MateGroupTemplate& record);

    // Marks the slots where the player could place a better hero.
    void UpdateHotPoint(const HeroQualities& heroes, bool isHaveHighQualityAndCanActivate,
                        bool isAvaliableHighQuality);
    // Whether the group would rise with a hero of that quality in this slot.
    static bool CalculateActiveStep(const MateGroupItemInfo& group, int32_t heroId, int32_t higherQuality);
    static bool CalculateActiveStepAvailable(const MateGroupItemInfo& group, int32_t higherQuality);
    // Whether the new quality shows another colour.
    static bool HeroQualityChanged(int32_t oldQuality, int32_t newQuality);

    // The first group with that hero, or null.
    std::shared_ptr<MateGroupItemInfo> GetMateGroupItemInfo(int32_t heroId) const;
    int32_t GetActiveStep(int32_t heroId) const;
    std::shared_ptr<MateGroupItemInfo> GetGroupInfo(int32_t groupId) const;

    std::vector<std::shared_ptr<MateGroupItemInfo>> List;
};

}  // namespace VelmorGames
