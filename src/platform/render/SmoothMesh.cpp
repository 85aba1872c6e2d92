/*
 * Brings triangles to their places on the screen, finds the edges on their outline and adds up for
 * each corner the ways out. The steps of Fill build on each other: places, then triangles with
 * valid corners, then the grid, and last the outlines, which look up neighbours in that grid.
 * MovedPlace and TexelAt afterwards read the results; TexelAt also needs the lent vertices.
 */
#include "platform/render/SmoothMesh.h"

#include <algorithm>
#include <cmath>

#include "platform/render/UiPainter.h"

namespace platform {

namespace {
constexpr int MOST_CELLS = 64;  // along each side

Vec2 Lower(Vec2 a, Vec2 b) {
    return {std::min(a.x, b.x), std::min(a.y, b.y)};
}
Vec2 Higher(Vec2 a, Vec2 b) {
    return {std::max(a.x, b.x), std::max(a.y, b.y)};
}
}  // namespace

void SmoothMesh::Fill(const Affine2& toScreen, std::span<const UiVertex> vertices,
                      std::span<const int> indices) {
    m_vertices = vertices;
    m_places.clear();
    m_triangles.clear();
    for (const UiVertex& vertex : vertices)
        m_places.push_back(toScreen.Apply(vertex.position));
    // One or two indices left over at the end are ignored: 8 of them make two triangles.
    for (size_t i = 0; i + 2 < indices.size(); i += 3) {
        Triangle triangle;
        // A negative index becomes a huge size_t here and fails the check below.
        for (size_t k = 0; k < 3; ++k)
            triangle.corners[k] = static_cast<size_t>(indices[i + k]);
        const auto isThere = [&](size_t corner) { return corner < vertices.size(); };
        if (std::all_of(triangle.corners.begin(), triangle.corners.end(), isThere))
            m_triangles.push_back(triangle);
    }
    SortIntoCells();
    FindOutlines();
}

Vec2 SmoothMesh::MovedPlace(size_t corner) const {
    const Vec2 way = m_ways[corner];
    const float length = way.SquareLength();
    // Without an outline, or where two nearly opposite ways cancel out, the corner stays: dividing
    // by so little would throw it far off. Two edges thus move it by 2 pixels at most.
    if (length < 0.25f) return m_places[corner];
    // Puts both edges of a corner half a pixel out: ways (1, 0) and (0, 1) add up to (1, 1) with a
    // square length of 2, which moves it by (0.5, 0.5).
    return m_places[corner] + way * (m_edgeCounts[corner] == 1 ? 0.5f : 1 / length);
}

// Outside the triangle some shares are negative, which carries the texture on evenly beyond the
// edge.
Vec2 SmoothMesh::TexelAt(size_t triangle, Vec2 place) const {
    const auto& [a, b, c] = m_triangles[triangle].corners;
    const std::array<float, 3> shares = SharesAt(triangle, place);
    return m_vertices[a].uv * shares[0] + m_vertices[b].uv * shares[1] + m_vertices[c].uv * shares[2];
}

// How much of each corner there is at that place; none is below 0 inside.
std::array<float, 3> SmoothMesh::SharesAt(size_t triangle, Vec2 place) const {
    const auto& [a, b, c] = m_triangles[triangle].corners;
    const Vec2 x = m_places[b] - m_places[a], y = m_places[c] - m_places[a], to = place - m_places[a];
    const float whole = x.x * y.y - x.y * y.x;
    // A triangle without area would divide by almost 0. The negative share makes it cover nothing,
    // and the sum is still 1.
    if (std::fabs(whole) < 1e-6f) return {-1, 1, 1};
    // The sign of the whole cancels out, so corners may run either way round.
    const float second = (to.x * y.y - to.y * y.x) / whole, third = (x.x * to.y - x.y * to.x) / whole;
    return {1 - second - third, second, third};
}

// Edges that no other triangle adjoins.
void SmoothMesh::FindOutlines() {
    m_ways.assign(m_places.size(), {});
    m_edgeCounts.assign(m_places.size(), 0);
    for (size_t i = 0; i < m_triangles.size(); ++i) {
        for (size_t k = 0; k < 3; ++k) {
            const size_t a = m_triangles[i].corners[(k + 1) % 3], b = m_triangles[i].corners[(k + 2) % 3];
            // An edge that is invisible at both ends needs no smoothing.
            if (m_vertices[a].colour.a <= 0 && m_vertices[b].colour.a <= 0) continue;
            const Vec2 along = (m_places[b] - m_places[a]).Normalised();
            Vec2 away{along.y, -along.x};
            // Points away from the third corner, whichever way round the triangle runs.
            if (Vec2::Dot(m_places[m_triangles[i].corners[k]] - m_places[a], away) > 0) away = away * -1;
            // Looks a quarter of a pixel beyond the middle of the edge, so smaller gaps between
            // neighbours there don't count as outlines.
            if (IsCovered(i, (m_places[a] + m_places[b]) * 0.5f + away * 0.25f)) continue;
            m_triangles[i].outlines |= 1u << k;
            for (const size_t corner : {a, b}) {
                m_ways[corner] += away;
                ++m_edgeCounts[corner];
            }
        }
    }
}

// By another triangle than the given one.
bool SmoothMesh::IsCovered(size_t triangle, Vec2 place) const {
    // A place outside the grid falls into the nearest cell at its border.
    const Int2 cell = CellAt(place);
    for (int i = m_cells[static_cast<size_t>(cell.y * m_side + cell.x)]; i >= 0;) {
        const Link& link = m_links[static_cast<size_t>(i)];
        // Moves on before the triangle itself is skipped, or the loop would never end.
        i = link.next;
        if (link.triangle == triangle) continue;
        const std::array<float, 3> shares = SharesAt(link.triangle, place);
        if (shares[0] >= 0 && shares[1] >= 0 && shares[2] >= 0) return true;
    }
    return false;
}

Int2 SmoothMesh::CellAt(Vec2 place) const {
    const auto bounded = [&](float cells) {
        return static_cast<int>(std::clamp(cells, 0.0f, static_cast<float>(m_side - 1)));
    };
    return {bounded((place.x - m_low.x) / m_cell.x), bounded((place.y - m_low.y) / m_cell.y)};
}

void SmoothMesh::SortIntoCells() {
    // About as many cells as triangles: 100 of them give 10 by 10, and from 4096 on it stays at 64
    // by 64.
    m_side = std::clamp(static_cast<int>(std::sqrt(static_cast<float>(m_triangles.size()))), 1, MOST_CELLS);
    m_cells.assign(static_cast<size_t>(m_side * m_side), -1);
    m_links.clear();
    if (m_places.empty()) return;
    Vec2 high = m_low = m_places[0];
    for (const Vec2 place : m_places) {
        m_low = Lower(m_low, place);
        high = Higher(high, place);
    }
    const auto cells = static_cast<float>(m_side);
    // Places all on one upright or level line would otherwise give cells of size 0, by which
    // CellAt divides.
    m_cell = {std::max((high.x - m_low.x) / cells, 1e-3f), std::max((high.y - m_low.y) / cells, 1e-3f)};
    for (uint32_t i = 0; i < m_triangles.size(); ++i) {
        const auto& [a, b, c] = m_triangles[i].corners;
        // Enters every cell of the rectangle around the triangle, so a search in a single cell
        // misses none.
        const Int2 from = CellAt(Lower(Lower(m_places[a], m_places[b]), m_places[c])),
                   to = CellAt(Higher(Higher(m_places[a], m_places[b]), m_places[c]));
        for (int y = from.y; y <= to.y; ++y) {
            for (int x = from.x; x <= to.x; ++x) {
                int& first = m_cells[static_cast<size_t>(y * m_side + x)];
                // Goes to the front of the cell's chain and points to what was first until now.
                m_links.push_back({i, first});
                first = static_cast<int>(m_links.size()) - 1;
            }
        }
    }
}

}  // namespace platform
