#pragma once

#include "framework/util/TypeName.h"
#include "platform/ui/Graphic.h"

namespace VelmorGames {

// The ground of a screen: the table's cloth in squares, or a wall of stones. Its colour tells the land, and it
// grows dark with the distance from the lamp.
class BoardCloth : public platform::Graphic {
    VELMOR_CLASS(BoardCloth);
    BoardCloth() { SetTakesTouches(false); }

    void Paint(platform::UiPainter& paint, const platform::Rect& rect) const override;
    void Describe(platform::Description& d) override;

private:
    platform::Vec2 m_cell{180, 180};
    bool m_isWall = false;               // every other row is shifted by half a stone
    platform::Vec2 m_lamp{0.5f, 0.4f};   // of width and height, from the lower left
    float m_reach = 0;                   // of its light; 0 lights all alike
};

}  // namespace VelmorGames
