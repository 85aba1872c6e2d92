#pragma once

#include "config/Templates.h"

namespace VelmorGames {

// Where a stage's reward comes from, and how far the player has got there: tiles are marked by it.
//
//     tile->SetBounsData(item, StageBonus::Of(stage));
//     tile->SetBounsData(item, {.m_stars = 2, .m_isPassed = true, .m_isForThirdStar = true});
struct StageBonus {
    int m_stars = 0;
    bool m_isPassed = false;
    bool m_isForThirdStar = false;
    bool m_isOfRaid = false;
    bool m_comesAgain = false;

    static StageBonus Of(const Template::DuplicateTemplateX& stage);
    bool IsCollected() const { return m_isForThirdStar ? m_stars == 3 : m_isPassed && !m_comesAgain; }
};

}  // namespace VelmorGames
