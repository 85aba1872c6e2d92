#pragma once

#include <vector>

#include "platform/math/Vec.h"

namespace VelmorGames {

// The cells that an ability reaches, as steps from its caster's. Their order decides between equal targets. Never
// turned or mirrored.
struct AbilityUseRange {
    static constexpr int WHOLE_FIELD = 99;

    int Width = 0, Height = 0;  // of the whole shape
    std::vector<platform::Int2> Slots;

    bool InRange(platform::Int2 cast, platform::Int2 target) const;

    // By the number in the skill table: 1 to 20 or WHOLE_FIELD. Any other is the first, a single cell.
    static const AbilityUseRange& OfId(int id);
    static bool IsKnown(int id);
    // By its place among all shapes, from 0 on; the whole field is the last. Null beyond them.
    static const AbilityUseRange* GetRange(int index);
};

}  // namespace VelmorGames
