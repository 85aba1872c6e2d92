#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "platform/math/Affine2.h"
#include "platform/math/Vec.h"

namespace platform {

struct UiVertex;

// Triangles on the screen with smooth outlines: these move out by half a pixel, and the shader fades them
// over a whole one. Neighbours are found by their places, for they needn't share corners. Can be filled again
// and again, and then asks for no memory.
class SmoothMesh {
public:
    struct Triangle {
        std::array<size_t, 3> corners;
        uint32_t outlines = 0;  // bit k: the edge opposite of corner k
    };

    // Every three indices are a triangle; one with a corner that doesn't exist is left out. The vertices are
    // lent until the next call.
    void Fill(const Affine2& toScreen, std::span<const UiVertex> vertices, std::span<const int> indices);
    const std::vector<Triangle>& Triangles() const { return m_triangles; }
    // Two outlines meet at a corner, and both move with it.
    Vec2 MovedPlace(size_t corner) const;
    Vec2 TexelAt(size_t triangle, Vec2 place) const;

private:
    std::array<float, 3> SharesAt(size_t triangle, Vec2 place) const;
    void FindOutlines();
    bool IsCovered(size_t triangle, Vec2 place) const;
    void SortIntoCells();
    Int2 CellAt(Vec2 place) const;

    std::span<const UiVertex> m_vertices;
    std::vector<Vec2> m_places, m_ways;
    std::vector<int> m_edgeCounts;
    std::vector<Triangle> m_triangles;

    // A grid over all of them, finer the more there are: each cell has a chain of the triangles that touch
    // it.
    struct Link {
        uint32_t triangle;
        int next;  // -1 ends the chain
    };
    int m_side = 1;
    Vec2 m_low, m_cell;
    std::vector<int> m_cells;
    std::vector<Link> m_links;
};

}  // namespace platform
