#pragma once

#include "framework/util/TypeName.h"
#include "platform/ui/Image.h"

namespace VelmorGames {

// The table's cloth in squares, or a wall of stones, which grows dark with the distance from the lamp.
struct ClothLook {
    platform::Colour m_colour;
    platform::Vec2 m_cell{180, 180};
    bool m_isWall = false;              // every other row is shifted by half a stone
    platform::Vec2 m_lamp{0.5f, 0.4f};  // of width and height, from the lower left
    float m_reach = 0;                  // of its light; 0 lights all alike
};
void PaintCloth(platform::UiPainter& paint, const platform::Rect& rect, const ClothLook& look);

// The ground of a screen. Its colour tells the land.
class BoardCloth : public platform::Graphic {
    VELMOR_CLASS(BoardCloth);
    BoardCloth() { SetTakesTouches(false); }

    void Paint(platform::UiPainter& paint, const platform::Rect& rect) const override;
    void Describe(platform::Description& d) override;

private:
    ClothLook m_look;
};

// The night behind the screens. They stand in a column as wide as a phone: in a wider window the table shows
// beside them, far from its lamp.
class NightTable : public platform::Image {
    VELMOR_CLASS(NightTable);

    void Paint(platform::UiPainter& paint, const platform::Rect& rect) const override;
};

}  // namespace VelmorGames
