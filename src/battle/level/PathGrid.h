#pragma once

#include <vector>

#include "platform/math/Vec.h"

namespace VelmorGames {

// Searches one way on a grid of walls and free cells, with steps to the four sides. Of equally short ways it always
// finds the same one: cells are looked at top, bottom, left, right, and the one that was seen first goes on.
class PathGrid {
public:
    // `isWall` by column of cells: x * height + y.
    PathGrid(int width, int height, std::vector<bool> isWall)
        : m_width(width), m_height(height), m_isWall(std::move(isWall)) {}

    // From the end back to the beginning, both included; empty when there is none.
    std::vector<platform::Int2> FindPath(platform::Int2 beginPos, platform::Int2 endPos) const;

private:
    bool IsInside(platform::Int2 cell) const {
        return cell.x >= 0 && cell.y >= 0 && cell.x < m_width && cell.y < m_height;
    }
    size_t IndexOf(platform::Int2 cell) const {
        return static_cast<size_t>(cell.x) * static_cast<size_t>(m_height) + static_cast<size_t>(cell.y);
    }

    int m_width, m_height;
    std::vector<bool> m_isWall;
};

}  // namespace VelmorGames
