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

struct Node {
    enum class State { Unseen, Open, Closed } m_state = State::Unseen;
    Int2 m_parent;
    int m_cost = 0;   // from the beginning
    int m_guess = 0;  // to the end
    int Total() const { return m_cost + m_guess; }
};

int Guess(Int2 from, Int2 to) {
    const int dx = std::abs(from.x - to.x), dy = std::abs(from.y - to.y);
    return 10 * std::max(dx, dy) + 4 * std::min(dx, dy);
}
}  // namespace

std::vector<Int2> PathGrid::FindPath(Int2 beginPos, Int2 endPos) const {
    if (!IsInside(beginPos) || !IsInside(endPos)) return {};
    std::vector<Node> nodes(m_isWall.size());
    std::map<int, std::deque<Int2>> open;  // by total cost, each in the order of finding

    Int2 current = beginPos;
    while (current != endPos) {
        Node& here = nodes[IndexOf(current)];
        here.m_state = Node::State::Closed;
        for (const Int2& side : SIDES) {
            const Int2 next{current.x + side.x, current.y + side.y};
            if (!IsInside(next) || m_isWall[IndexOf(next)]) continue;
            Node& node = nodes[IndexOf(next)];
            if (node.m_state == Node::State::Closed) continue;
            const int cost = here.m_cost + STEP;
            const int guess = Guess(next, endPos);
            if (node.m_state == Node::State::Open) {
                if (cost + guess >= node.Total()) continue;
                const auto worse = open.find(node.Total());
                worse->second.erase(std::find(worse->second.begin(), worse->second.end(), next));
                if (worse->second.empty()) open.erase(worse);
            }
            node = {Node::State::Open, current, cost, guess};
            open[node.Total()].push_back(next);
        }
        if (open.empty()) return {};
        const auto best = open.begin();
        current = best->second.front();
        best->second.pop_front();
        if (best->second.empty()) open.erase(best);
    }

    std::vector<Int2> path;
    for (Int2 cell = endPos; cell != beginPos; cell = nodes[IndexOf(cell)].m_parent) path.push_back(cell);
    path.push_back(beginPos);
    return path;
}

}  // namespace VelmorGames
