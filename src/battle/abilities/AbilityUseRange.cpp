/*
 * Holds the table of cell shapes that skills reach and answers questions about it. Shapes builds
 * the table once; FindShape turns a skill table number into a place in it, and OfId and IsKnown
 * both go through FindShape, so they agree on what is known. GetRange looks up by place instead,
 * and InRange tests a single shape. What they hand out points into the table, which isn't changed
 * once it is built, so it may be kept.
 */
#include "battle/abilities/AbilityUseRange.h"

#include <algorithm>

namespace VelmorGames {

namespace {

// From the corner of the field, not about a centre.
AbilityUseRange MakeWholeField() {
    // Steps run from {0, 0} to {6, 10}, 77 in all, column by column. As none is negative, they
    // cover the whole field only when laid from its cell {0, 0}.
    AbilityUseRange field{7, 11, {}};
    for (int x = 0; x < field.Width; ++x) {
        for (int y = 0; y < field.Height; ++y)
            field.Slots.push_back({x, y});
    }
    return field;
}

// Number n lies at place n - 1. The whole field has to stay last, because FindShape takes the last
// place for WHOLE_FIELD. A new shape goes right before it; further up it would shift the numbers
// of those after it.
const std::vector<AbilityUseRange>& Shapes() {
    // clang-format off
    static const std::vector<AbilityUseRange> s_shapes = {
        // 1
        {1, 1, {{0, 0}}},
        // 2
        {3, 3, {{-1, 0}, {0, -1}, {0, 0}, {0, 1}, {1, 0}}},
        // 3
        {1, 3, {{0, -1}, {0, 0}, {0, 1}}},
        // 4
        {5, 1, {{-2, 0}, {-1, 0}, {0, 0}, {1, 0}, {2, 0}}},
        // 5
        {1, 5, {{0, -2}, {0, -1}, {0, 0}, {0, 1}, {0, 2}}},
        // 6
        {3, 3, {{-1, -1}, {-1, 0}, {-1, 1}, {0, -1}, {0, 0}, {0, 1}, {1, -1}, {1, 0}, {1, 1}}},
        // 7
        {3, 5, {{-1, -1}, {-1, 0}, {-1, 1}, {0, -2}, {0, -1}, {0, 0}, {0, 1}, {0, 2}, {1, -1}, {1, 0}, {1, 1}}},
        // 8
        {5, 3, {{-2, 0}, {-1, -1}, {-1, 0}, {-1, 1}, {0, -1}, {0, 0}, {0, 1}, {1, -1}, {1, 0}, {1, 1}, {2, 0}}},
        // 9
        {5, 3, {{-2, 0}, {-1, 0}, {-1, 1}, {0, -1}, {0, 0}, {0, 1}, {1, -1}, {1, 0}, {2, 0}}},
        // 10
        {3, 5, {{-1, 0}, {-1, 1}, {0, -2}, {0, -1}, {0, 0}, {0, 1}, {0, 2}, {1, -1}, {1, 0}}},
        // 11
        {5, 5, {{-2, 0}, {-1, 0}, {-1, 1}, {-1, -1}, {0, -2}, {0, -1}, {0, 0}, {0, 1}, {0, 2}, {1, -1}, {1, 0}, {1, 1}, {2, 0}}},
        // 12
        {5, 5, {{-2, 0}, {-1, 0}, {0, -2}, {0, -1}, {0, 0}, {0, 1}, {0, 2}, {1, 0}, {2, 0}}},
        // 13
        {5, 5, {{-2, -1}, {-2, 0}, {-2, 1}, {-1, -2}, {-1, -1}, {-1, 0}, {-1, 1}, {-1, 2}, {0, -2}, {0, -1}, {0, 0}, {0, 1}, {0, 2}, {1, -2}, {1, -1}, {1, 0}, {1, 1}, {1, 2}, {2, -1}, {2, 0}, {2, 1}}},
        // 14
        {3, 5, {{-1, -2}, {-1, -1}, {-1, 0}, {-1, 1}, {-1, 2}, {0, -2}, {0, -1}, {0, 0}, {0, 1}, {0, 2}, {1, -2}, {1, -1}, {1, 0}, {1, 1}, {1, 2}}},
        // 15
        {5, 3, {{-2, -1}, {-2, 0}, {-2, 1}, {-1, -1}, {-1, 0}, {-1, 1}, {0, -1}, {0, 0}, {0, 1}, {1, -1}, {1, 0}, {1, 1}, {2, -1}, {2, 0}, {2, 1}}},
        // 16
        {5, 5, {{-2, -2}, {-2, -1}, {-2, 0}, {-2, 1}, {-2, 2}, {-1, -2}, {-1, -1}, {-1, 0}, {-1, 1}, {-1, 2}, {0, -2}, {0, -1}, {0, 0}, {0, 1}, {0, 2}, {1, -2}, {1, -1}, {1, 0}, {1, 1}, {1, 2}, {2, -2}, {2, -1}, {2, 0}, {2, 1}, {2, 2}}},
        // 17
        {7, 7, {{-3, 0}, {-2, -1}, {-2, 0}, {-2, 1}, {-1, -2}, {-1, -1}, {-1, 0}, {-1, 1}, {-1, 2}, {0, -3}, {0, -2}, {0, -1}, {0, 0}, {0, 1}, {0, 2}, {0, 3}, {1, -2}, {1, -1}, {1, 0}, {1, 1}, {1, 2}, {2, -1}, {2, 0}, {2, 1}, {3, 0}}},
        // 18
        {3, 7, {{-1, -2}, {-1, -1}, {-1, 0}, {-1, 1}, {-1, 2}, {0, -3}, {0, -2}, {0, -1}, {0, 0}, {0, 1}, {0, 2}, {0, 3}, {1, -2}, {1, -1}, {1, 0}, {1, 1}, {1, 2}}},
        // 19
        {7, 3, {{-3, 0}, {-2, -1}, {-2, 0}, {-2, 1}, {-1, -1}, {-1, 0}, {-1, 1}, {0, -1}, {0, 0}, {0, 1}, {1, -1}, {1, 0}, {1, 1}, {2, -1}, {2, 0}, {2, 1}, {3, 0}}},
        // 20
        {9, 9, {{-4, 0}, {-3, 0}, {-2, 0}, {-1, 0}, {0, -1}, {0, -2}, {0, -3}, {0, -4}, {0, 0}, {0, 1}, {0, 2}, {0, 3}, {0, 4}, {1, 0}, {2, 0}, {3, 0}, {4, 0}}},
        MakeWholeField(),
    };
    // clang-format on
    return s_shapes;
}

// Null for a number that stands for no shape.
const AbilityUseRange* FindShape(int id) {
    // 0 gives the same shape as 1, so IsKnown accepts it too. Without this line it would become
    // place -1 and be unknown.
    if (id == 0) return AbilityUseRange::GetRange(0);
    const int wholeField = static_cast<int>(Shapes().size()) - 1;
    // With 21 entries WHOLE_FIELD becomes place 20, and 6 becomes place 5. Numbers below 0 give a
    // negative place, which GetRange answers with null.
    return AbilityUseRange::GetRange(id == AbilityUseRange::WHOLE_FIELD ? wholeField : id - 1);
}
}  // namespace

bool AbilityUseRange::InRange(platform::Int2 cast, platform::Int2 target) const {
    // A cast from {3, 4} at {4, 4} makes the step {1, 0}, which shape 2 holds and shape 3 doesn't.
    const platform::Int2 step{target.x - cast.x, target.y - cast.y};
    return std::find(Slots.begin(), Slots.end(), step) != Slots.end();
}

const AbilityUseRange* AbilityUseRange::GetRange(int index) {
    const std::vector<AbilityUseRange>& shapes = Shapes();
    return index >= 0 && index < static_cast<int>(shapes.size()) ? &shapes[static_cast<size_t>(index)]
                                                                 : nullptr;
}
const AbilityUseRange& AbilityUseRange::OfId(int id) {
    const AbilityUseRange* const shape = FindShape(id);
    return shape ? *shape : Shapes().front();
}
bool AbilityUseRange::IsKnown(int id) {
    return FindShape(id) != nullptr;
}

}  // namespace VelmorGames
