#pragma once

#include <vector>

#include "framework/PlatformNames.h"

namespace VelmorGames {

// Shows a set of cells on the ground, with an outline around them all.
class SlotRenderer : public Component {
public:
    void Rebuild(const std::vector<Int2>& cells);
    const std::vector<Int2>& Cells() const { return m_cells; }
    platform::Signal<> OnRebuilt;

private:
    std::vector<Int2> m_cells;
};

// The range of a unit, placed on the ground about it: only cells of the field, seen from its own.
void ShowRange(SceneObject& range, const class Actor& actor, const Vec3& position, const std::vector<Int2>& slots);

}  // namespace VelmorGames
