#pragma once

#include <vector>

#include "config/Templates.h"

namespace VelmorGames {

// The part of the tower that is on show: the floor to be climbed next, and of each tower chapter the first five
// locked and the last five passed ones.
struct TowerFloors {
    using Floor = Template::DuplicateTemplateX;

    std::vector<const Floor*> Shown;  // from the ground up
    int CurrentDuplicateId = 0;       // 0 when there is none left

    // Marks the other ones as invisible.
    static TowerFloors Look();
};

}  // namespace VelmorGames
