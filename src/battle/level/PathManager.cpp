/*
 * Answers questions about walking on the ground and stores the points of lanes. The checks read
 * the cells of the terrain given to SetManagerComponent and have a fixed answer while there is
 * none. GetValidGoalPos and CanDirectMoveTo both follow a straight line in whole cells along its
 * longer ground axis. Lane points don't depend on the terrain.
 */
#include "battle/level/PathManager.h"

#include <algorithm>
#include <cmath>

namespace VelmorGames {

using platform::Int2;
using platform::Vec3;

namespace {
// The longer of the two ways on the ground, and the other one.
struct Axes {
    float Vec3::* m_main;
    float Vec3::* m_other;
};
// The slope stays within -1 and 1, so one cell along the main axis moves the other by at most one.
// A tie goes to z.
Axes AxesOf(const Vec3& way) {
    return std::abs(way.x) > std::abs(way.z) ? Axes{&Vec3::x, &Vec3::z} : Axes{&Vec3::z, &Vec3::x};
}
float SignOf(float value) {
    return value < 0 ? -1.0f : 1.0f;
}
}  // namespace

void PathManager::SetManagerComponent(IPathTerrain* terrain) {
    // Request numbers are dropped on a change, or StopWalk would hand old ones to the new terrain.
    m_terrain = terrain;
    m_requestQueryDict.clear();
}
void PathManager::Reset() {
    m_laneMap.Clear();
    SetManagerComponent(nullptr);
}
void PathManager::StopWalk(uint64_t pathAgent) {
    const auto request = m_requestQueryDict.extract(pathAgent);
    if (request && m_terrain) m_terrain->RemoveRequest(request.mapped());
}
Vec3 PathManager::GetValidPathFloorPos(const Vec3& position, bool bIgnoreBlock) const {
    return m_terrain ? m_terrain->ValidFloorPosition(position, bIgnoreBlock) : position;
}

bool PathManager::RegTrackDot(int laneId, int index, Int2 pos) {
    std::vector<Int2>& lane = m_laneMap[laneId];
    // Points may come in any order: index 3 on an empty lane makes four entries, the first three
    // still default.
    if (static_cast<int>(lane.size()) <= index) lane.resize(static_cast<size_t>(index) + 1);
    lane[static_cast<size_t>(index)] = pos;
    return true;
}
std::vector<Int2> PathManager::GetTrackPoints(int laneId) const {
    const std::vector<Int2>* const lane = m_laneMap.Find(laneId);
    return lane ? *lane : std::vector<Int2>();
}

bool PathManager::GetValidGoalPos(const Vec3& startPos, Vec3& goalPos) const {
    if (!m_terrain) return false;
    const float cell = m_terrain->CellSize();
    const Vec3 way = startPos - goalPos;
    const auto [main, other] = AxesOf(way);
    // Equal start and goal give 0, so the division below never meets a zero distance.
    const int count = static_cast<int>(std::ceil(std::abs(way.*main) / cell));
    // Starts at 1, so the goal itself isn't tried. From (0,0,0) to a goal at (4,0,2) with cells of
    // 1, the first candidate is (3,0,1.5).
    for (int i = 1; i < count; ++i) {
        Vec3 candidate = goalPos;
        candidate.*main += SignOf(way.*main) * cell * static_cast<float>(i);
        candidate.*other += way.*other / way.*main * (candidate.*main - goalPos.*main);
        const int node = m_terrain->NodeAt(candidate);
        if (node < 0 || m_terrain->IsBlocked(node)) continue;
        goalPos = candidate;
        return true;
    }
    return false;
}

bool PathManager::CanDirectMoveTo(const Vec3& startPos, const Vec3& endPos, float step, float width) const {
    if (!m_terrain) return true;
    const auto isFree = [this](const Vec3& place) {
        const int node = m_terrain->NodeAt(place);
        return node >= 0 && !m_terrain->IsBlocked(node);
    };
    if (!isFree(endPos)) return false;
    const float cell = m_terrain->CellSize();
    // Cells to each side of the line: a width of 3 cells gives 1, a width of 1 or 2 gives 0.
    const int half = (static_cast<int>(std::nearbyint(width / cell)) - 1) / 2;
    // At least 1, since a stride of 0 would never end the loop.
    const int stride = std::max(1, static_cast<int>(std::nearbyint(step / cell)));
    const Vec3 way = endPos - startPos;
    const auto [main, other] = AxesOf(way);
    const int count = static_cast<int>(std::ceil(std::abs(way.*main) / cell));
    for (int i = 1; i < count; i += stride) {
        Vec3 sample = startPos;
        sample.*main += SignOf(way.*main) * cell * static_cast<float>(i);
        sample.*other += way.*other / way.*main * (sample.*main - startPos.*main);
        for (int side = -half; side <= half; ++side) {
            Vec3 beside = sample;
            beside.*other += cell * static_cast<float>(side);
            if (!isFree(beside)) return false;
        }
    }
    return true;
}

}  // namespace VelmorGames
