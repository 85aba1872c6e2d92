/*
 * Keeps a region of a picture as a grid with one byte for each square, 0 or 1. Begin sets the
 * grid's size and empties it, and has to come before the rest. Add rounds outwards and AddInside
 * inwards, so that a change is never noted too small, nor a cover too large. Areas turns the
 * squares back into rectangles of pixels.
 */
#include "platform/render/PixelArea.h"

namespace platform {

namespace {
constexpr int SIDE = 32;  // of a square, in pixels
}  // namespace

void PixelTiles::Begin(Int2 size) {
    m_size = size;
    // Rounded up: a width of 100 takes 4 squares, of which the last is cut.
    m_count = {(size.x + SIDE - 1) / SIDE, (size.y + SIDE - 1) / SIDE};
    m_isIn.assign(static_cast<size_t>(m_count.x * m_count.y), 0);
}

void PixelTiles::Add(const PixelArea& area) {
    const PixelArea seen = area.Within(PixelArea::Of(m_size));
    if (seen.Count() == 0) return;
    // x1 lies just outside, hence the -1: an area from 30 to 64 touches squares 0 and 1, not 2.
    const int x0 = seen.x0 / SIDE, x1 = (seen.x1 - 1) / SIDE;
    for (int y = seen.y0 / SIDE; y <= (seen.y1 - 1) / SIDE; ++y)
        std::fill_n(m_isIn.begin() + y * m_count.x + x0, x1 - x0 + 1, uint8_t{1});
}

void PixelTiles::AddInside(const PixelArea& area) {
    // The last ones may be cut by the picture's edge.
    const auto last = [](int to, int size) { return to >= size ? (size + SIDE - 1) / SIDE : to / SIDE; };
    // From 30 to 100 in a width of 200 gives squares 1 and 2. In a width of 100 square 3 counts
    // too, as the edge cuts it.
    const int x0 = (std::max(area.x0, 0) + SIDE - 1) / SIDE, x1 = last(area.x1, m_size.x);
    const int y0 = (std::max(area.y0, 0) + SIDE - 1) / SIDE, y1 = last(area.y1, m_size.y);
    for (int y = y0; y < y1 && x0 < x1; ++y)
        std::fill_n(m_isIn.begin() + y * m_count.x + x0, x1 - x0, uint8_t{1});
}

// Squares are matched by index, which means the same place only if both were begun with the same
// size.
void PixelTiles::Add(const PixelTiles& other) {
    for (size_t i = 0; i < std::min(m_isIn.size(), other.m_isIn.size()); ++i)
        m_isIn[i] |= other.m_isIn[i];
}

void PixelTiles::Remove(const PixelTiles& other) {
    for (size_t i = 0; i < std::min(m_isIn.size(), other.m_isIn.size()); ++i)
        m_isIn[i] &= static_cast<uint8_t>(~other.m_isIn[i]);
}

// Each run of a row is put to the same one of the row below.
std::vector<PixelArea> PixelTiles::Areas() const {
    std::vector<PixelArea> areas;
    for (int y = 0; y < m_count.y; ++y) {
        const auto row = m_isIn.begin() + y * m_count.x, end = row + m_count.x;
        for (auto from = std::find(row, end, 1); from != end;) {
            const auto to = std::find(from, end, 0);
            const PixelArea run = PixelArea{static_cast<int>(from - row) * SIDE, y * SIDE,
                                            static_cast<int>(to - row) * SIDE, (y + 1) * SIDE}
                                      .Within(PixelArea::Of(m_size));
            // A rectangle grows only if it ends where this run begins and has the same sides:
            // squares 1 and 2 in rows 0 and 1 become one from 32 to 96 and 0 to 64.
            const auto below = std::find_if(areas.begin(), areas.end(), [&](const PixelArea& a) {
                return a.y1 == run.y0 && a.x0 == run.x0 && a.x1 == run.x1;
            });
            below != areas.end() ? static_cast<void>(below->y1 = run.y1) : areas.push_back(run);
            from = std::find(to, end, 1);
        }
    }
    return areas;
}

}  // namespace platform
