/*
 * Judges a stage by its template and the player's progress: which ways in are open, what it costs
 * and whether the energy is enough.
 */
#include "features/chapter/StageRules.h"

#include "config/Kinds.h"
#include "session/model/Me.h"

namespace VelmorGames {

StageWays StageRules::WaysInto(const Template::DuplicateTemplateX& stage) {
    const auto* const raid = stage.TuxiDuplicateTemplate;
    const bool isRaidOpen = raid && Me::Instance()->FunctionIsOpen(Template::UnlockFunctionType::Raid);
    const bool isSupplies = stage.Type == MissionTypeEnum::Resource,
               hasAllStars = ProgressOf(stage).star >= ALL_STARS;
    // At 3 stars a supplies stage can be repeated but not raided; another needs its raid unlocked.
    // One star in the raid itself sets m_isRaidWon.
    return {.m_canRaid = isRaidOpen && !isSupplies && hasAllStars,
            .m_isRaidWon = isRaidOpen && ProgressOf(*raid).star > 0,
            .m_canRepeat = isSupplies && hasAllStars};
}

int StageRules::EnergyFor(const Template::DuplicateTemplateX& stage) {
    return stage.Energy ? stage.Energy->Count : 0;
}

bool StageRules::HasEnergyFor(const Template::DuplicateTemplateX& stage) {
    return stage.Type != MissionTypeEnum::Resource ||
           Me::Instance()->PlayerInfo->Energy() >= EnergyFor(stage);
}

}  // namespace VelmorGames
