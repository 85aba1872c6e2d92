/*
 * Paints a surface as a grid of rounded boxes that darken with distance from a lamp. BoardCloth
 * hands its described look to PaintCloth, and NightTable does so with a fixed look, only when the
 * window is wider than its column. PaintCloth does the drawing and keeps no state between calls.
 */
#include "ui/widgets/BoardCloth.h"

#include <algorithm>
#include <cmath>

#include "platform/render/Style.h"
#include "platform/render/UiPainter.h"
#include "platform/template/Description.h"

namespace VelmorGames {

using namespace platform;

void BoardCloth::Describe(Description& d) {
    Graphic::Describe(d);
    d.Field("cell", m_look.m_cell)
        .Field("wall", m_look.m_isWall)
        .Field("lamp", m_look.m_lamp)
        .Field("reach", m_look.m_reach);
}

void BoardCloth::Paint(UiPainter& paint, const Rect& rect) const {
    ClothLook look = m_look;
    // The colour is not among the described fields, so the widget's own one goes into a copy of
    // the look; Paint is const.
    look.m_colour = GetColour();
    PaintCloth(paint, rect, look);
}

void NightTable::Paint(UiPainter& paint, const Rect& rect) const {
    constexpr float COLUMN = 1080, CELL = 180, REACH = 1700;
    paint.PushTint(GetColour());
    paint.Part(rect, Style::Find("night"), LookState::Normal);
    // What is left on each side of the column: a width of 1440 gives 180. At 1080 or less it is 0
    // or negative, and the first picture of the night is enough.
    const float beside = (rect.width - COLUMN) / 2;
    if (beside > 1) {
        const Rect column{rect.x + beside, rect.y, COLUMN, rect.height};
        const ClothLook cloth{.m_colour = Colour::Hex(0x193D47),
                              .m_cell = {CELL, CELL},
                              .m_lamp = {0.5f, 0.5f},
                              .m_reach = REACH};
        // The order matters: the cloth covers the whole rect, the shadow falls on it, and the
        // night painted again on top clears the middle for the column.
        PaintCloth(paint, rect, cloth);
        paint.Shadow(column, 0, {.drop = 0, .blur = 60, .colour = Colour::Hex(0x040A0E, 0.7f)});
        paint.Part(column, Style::Find("night"), LookState::Normal);
    }
    paint.PopTint();
}

void PaintCloth(UiPainter& paint, const Rect& rect, const ClothLook& look) {
    constexpr float GAP = 8, RADIUS = 18, SECOND = 0.9f, DARKEST = 0.22f;
    // Each box is GAP smaller than its cell, so a cell of 8 or less has no box to show. This also
    // keeps zero out of the divisions below.
    if (look.m_cell.x <= GAP || look.m_cell.y <= GAP) return;
    const Vec2 lamp{rect.x + rect.width * look.m_lamp.x, rect.y + rect.height * look.m_lamp.y};
    const int rows = static_cast<int>(std::ceil(rect.height / look.m_cell.y));
    // The wall needs one more column because its odd rows move left by half a stone. With a width
    // of 1000 and cells of 180, seven columns stand out by 130 on each side, so a row shifted by
    // 90 still covers the right edge.
    const int columns = static_cast<int>(std::ceil(rect.width / look.m_cell.x)) + (look.m_isWall ? 1 : 0);
    // What doesn't fit stands out evenly on both sides.
    const float left = rect.Centre().x - static_cast<float>(columns) * look.m_cell.x / 2;
    // Cells are rounded up to whole ones and would otherwise paint beyond the rect.
    paint.PushClip(rect);
    for (int row = 0; row < rows; ++row) {
        const float shift = look.m_isWall && row % 2 ? look.m_cell.x / 2 : 0;
        for (int column = 0; column < columns; ++column) {
            const Rect cell{left + static_cast<float>(column) * look.m_cell.x - shift + GAP / 2,
                            rect.y + static_cast<float>(row) * look.m_cell.y + GAP / 2, look.m_cell.x - GAP,
                            look.m_cell.y - GAP};
            const Vec2 way = cell.Centre() - lamp;
            const float distance = look.m_reach > 0 ? std::hypot(way.x, way.y) / look.m_reach : 0;
            // The light falls with the square of the distance: 0.75 at half the reach, and DARKEST
            // from shortly before its end. SECOND comes after that limit, so every other square
            // stays distinguishable even in the dark.
            const float light =
                std::max(DARKEST, 1 - distance * distance) * ((row + column) % 2 ? SECOND : 1);
            const Colour tone = look.m_colour * Colour{light, light, light, 1};
            paint.Box(cell, {.top = tone, .bottom = tone * Colour{0.95f, 0.95f, 0.95f, 1}, .radius = RADIUS});
        }
    }
    paint.PopClip();
}

}  // namespace VelmorGames
