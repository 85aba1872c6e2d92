#pragma once

#include <vector>

#include "platform/math/Vec.h"

namespace VelmorGames {

// A cell in a search.
struct PathNode {
    enum class State { Unseen, Open, Closed } state = State::Unseen;
    platform::Int2 parent;
    int gCost = 0;  // from the beginning
    int hCost = 0;  // to the end, as it seems
    int fCost() const { return gCost + hCost; }
};

// Searches one way on a grid of walls and free cells, with steps to the four sides. Of equally short ways it always
// finds the same one: cells are looked at top, bottom, left, right, and the one that was seen first goes on.
class PathGrid {
public:
    // `isWall` by column of cells: x * height + y.
    PathGrid(int width, int height, std::vector<bool> isWall)
        : m_width(width), m_height(height), m_isWall(std::move(isWall)) {}

    // From the end back to the beginning, both included; empty when there is none.
    std::vector<platform::Int2> FindPath(platform::Int2 beginPos, platform::Int2 endPos);

    // How the last search went: the cells that waited to be looked at, those that were, and the way.
    std::vector<platform::Int2> GetOpenList() const { return CellsIn(PathNode::State::Open); }
    std::vector<platform::Int2> GetCloseList() const { return CellsIn(PathNode::State::Closed); }
    const std::vector<platform::Int2>& GetCurrentPath() const { return m_currentPath; }

private:
    std::vector<platform::Int2> CellsIn(PathNode::State state) const;
    bool IsInside(platform::Int2 cell) const {
        return cell.x >= 0 && cell.y >= 0 && cell.x < m_width && cell.y < m_height;
    }
    size_t IndexOf(platform::Int2 cell) const {
        return static_cast<size_t>(cell.x) * static_cast<size_t>(m_height) + static_cast<size_t>(cell.y);
    }

    int m_width, m_height;
    std::vector<bool> m_isWall;
    std::vector<PathNode> m_nodes;
    std::vector<platform::Int2> m_currentPath;
};

}  // namespace VelmorGames
