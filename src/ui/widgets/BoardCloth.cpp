#include "ui/widgets/BoardCloth.h"

#include <algorithm>
#include <cmath>

#include "platform/render/UiPainter.h"
#include "platform/template/Description.h"

namespace VelmorGames {

using namespace platform;

void BoardCloth::Describe(Description& d) {
    Graphic::Describe(d);
    d.Field("cell", m_cell).Field("wall", m_isWall).Field("lamp", m_lamp).Field("reach", m_reach);
}

void BoardCloth::Paint(UiPainter& paint, const Rect& rect) const {
    constexpr float GAP = 8, RADIUS = 18, SECOND = 0.9f, DARKEST = 0.22f;
    if (m_cell.x <= GAP || m_cell.y <= GAP) return;
    const Vec2 lamp{rect.x + rect.width * m_lamp.x, rect.y + rect.height * m_lamp.y};
    const int rows = static_cast<int>(std::ceil(rect.height / m_cell.y));
    const int columns = static_cast<int>(std::ceil(rect.width / m_cell.x)) + (m_isWall ? 1 : 0);
    // What doesn't fit stands out evenly on both sides.
    const float left = rect.Centre().x - static_cast<float>(columns) * m_cell.x / 2;
    paint.PushClip(rect);
    for (int row = 0; row < rows; ++row) {
        const float shift = m_isWall && row % 2 ? m_cell.x / 2 : 0;
        for (int column = 0; column < columns; ++column) {
            const Rect cell{left + static_cast<float>(column) * m_cell.x - shift + GAP / 2,
                            rect.y + static_cast<float>(row) * m_cell.y + GAP / 2, m_cell.x - GAP, m_cell.y - GAP};
            const Vec2 way = cell.Centre() - lamp;
            const float distance = m_reach > 0 ? std::hypot(way.x, way.y) / m_reach : 0;
            const float light = std::max(DARKEST, 1 - distance * distance) * ((row + column) % 2 ? SECOND : 1);
            const Colour tone = GetColour() * Colour{light, light, light, 1};
            paint.Box(cell, {.top = tone, .bottom = tone * Colour{0.95f, 0.95f, 0.95f, 1}, .radius = RADIUS});
        }
    }
    paint.PopClip();
}

}  // namespace VelmorGames
