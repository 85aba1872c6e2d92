#pragma once

#include <span>

#include "platform/template/FieldType.h"

namespace VelmorGames {

// The player's currencies and counters that widgets show. The numbers stand in templates and tables.
enum class ResourceKind {
    None = 0,
    Gold = 1,
    Crystal = 2,
    Energy = 3,
    Contribution = 4,
    Wing = 5,
    Reputation = 6,
    HeroExp = 7,
    MagicCrystal = 8,
    MindCrystal = 9,
    FriendShip = 10,
    SummonCrystal = 11,
    SummonProfessionCrystal = 12,
    Trial = 13,
    ChallengeCount = 14,
    SkinChip = 15,
    TechPoint = 16,
    Token = 17,
    SkipTime = 18,
    PeakWing = 19,
    PeakReputation = 20,
    WashingPoint = 21,
    WashingLock = 22,
    WorldHeart = 23,
    ResourseStageEnergy = 24,
    CommemorativeBadges = 25,
    CorePower = 26,
    ResetCrystal = 27,
};
std::span<const platform::EnumName<ResourceKind>> EnumNames(ResourceKind);

}  // namespace VelmorGames
