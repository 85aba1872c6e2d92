/*
 * Finds a way by A* and keeps the state of the last search for the getters. FindPath closes one
 * cell at a time, opens or improves its free neighbours, and goes on with the cheapest open cell
 * until it stands on the end; then it follows the parents back. Each search clears the nodes and
 * the way of the one before.
 */
#include "battle/level/PathGrid.h"

#include <algorithm>
#include <cstdlib>
#include <deque>
#include <map>

namespace VelmorGames {

using platform::Int2;

namespace {
constexpr Int2 SIDES[] = {{0, 1}, {0, -1}, {-1, 0}, {1, 0}};
constexpr int STEP = 10;

int Guess(Int2 from, Int2 to) {
    const int dx = std::abs(from.x - to.x), dy = std::abs(from.y - to.y);
    // Never more than the real cost, which is 10 for each step to a side: 3 across and 2 up give
    // 38, while the walk costs 50. So a closed cell needn't be opened again.
    return 10 * std::max(dx, dy) + 4 * std::min(dx, dy);
}
}  // namespace

std::vector<Int2> PathGrid::FindPath(Int2 beginPos, Int2 endPos) {
    m_currentPath.clear();
    m_nodes.clear();
    // The beginning may be a wall, since only neighbours are tested; an end in a wall is reached
    // only if it is the beginning too.
    if (!IsInside(beginPos) || !IsInside(endPos)) return {};
    m_nodes.resize(m_isWall.size());
    std::map<int, std::deque<Int2>> open;  // by total cost, each in the order of finding

    Int2 current = beginPos;
    while (current != endPos) {
        PathNode& here = m_nodes[IndexOf(current)];
        here.state = PathNode::State::Closed;
        for (const Int2& side : SIDES) {
            const Int2 next{current.x + side.x, current.y + side.y};
            if (!IsInside(next) || m_isWall[IndexOf(next)]) continue;
            PathNode& node = m_nodes[IndexOf(next)];
            if (node.state == PathNode::State::Closed) continue;
            const int cost = here.gCost + STEP;
            const int guess = Guess(next, endPos);
            if (node.state == PathNode::State::Open) {
                // An equal cost keeps the earlier parent, which makes the choice among equal ways
                // stable.
                if (cost + guess >= node.fCost()) continue;
                // The cell must leave the queue of its old total before the node is overwritten,
                // because that total is the key to find it by. Empty queues go too, so that the
                // first one always has a front.
                const auto worse = open.find(node.fCost());
                worse->second.erase(std::find(worse->second.begin(), worse->second.end(), next));
                if (worse->second.empty()) open.erase(worse);
            }
            node = {PathNode::State::Open, current, cost, guess};
            open[node.fCost()].push_back(next);
        }
        if (open.empty()) return {};
        const auto best = open.begin();
        current = best->second.front();
        best->second.pop_front();
        if (best->second.empty()) open.erase(best);
    }

    for (Int2 cell = endPos; cell != beginPos; cell = m_nodes[IndexOf(cell)].parent)
        m_currentPath.push_back(cell);
    m_currentPath.push_back(beginPos);
    return m_currentPath;
}

std::vector<Int2> PathGrid::CellsIn(PathNode::State state) const {
    std::vector<Int2> cells;
    for (int x = 0; x < m_width; ++x) {
        for (int y = 0; y < m_height; ++y) {
            // The end is taken from the queue but not closed, so after a successful search of at
            // least one step it still counts as open.
            if (!m_nodes.empty() && m_nodes[IndexOf({x, y})].state == state) cells.push_back({x, y});
        }
    }
    return cells;
}

}  // namespace VelmorGames
