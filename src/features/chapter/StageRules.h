#pragma once

#include "config/Templates.h"

namespace VelmorGames {

// The ways into a stage, beside its fight.
struct StageWays {
    bool m_canRaid = false;
    bool m_isRaidWon = false;
    bool m_canRepeat = false;  // the last fight again, by itself
};

struct StageRules {
    static constexpr int ALL_STARS = 3;

    static StageWays WaysInto(const Template::DuplicateTemplateX& stage);
    // Only supplies cost any.
    static int EnergyFor(const Template::DuplicateTemplateX& stage);
    static bool HasEnergyFor(const Template::DuplicateTemplateX& stage);
};

}  // namespace VelmorGames
