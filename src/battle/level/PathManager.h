#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <vector>

#include "framework/util/OrderedMap.h"
#include "framework/util/TypeName.h"
#include "platform/math/Vec.h"

namespace VelmorGames {

// A finer ground than the grid's cells, where a level has one.
class IPathTerrain {
public:
    virtual ~IPathTerrain() = default;
    virtual float CellSize() const = 0;
    virtual int NodeAt(const platform::Vec3& position) const = 0;  // below 0: outside
    virtual bool IsBlocked(int node) const = 0;
    virtual platform::Vec3 ValidFloorPosition(const platform::Vec3& position, bool ignoreBlock) const = 0;
    virtual bool CheckDest(const platform::Vec3& position) const = 0;
    // It needn't look for this way any longer.
    virtual void RemoveRequest(int /*request*/) {}
};

// Answers whether somebody may walk to a place. Without a terrain of its own, as in all levels there are, everywhere.
class PathManager {
    VELMOR_CLASS(PathManager);
    virtual ~PathManager() = default;

    // The one of the program.
    static PathManager* Instance() {
        static PathManager s_instance;
        return &s_instance;
    }

    void SetManagerComponent(IPathTerrain* terrain);
    const IPathTerrain* GetPathComponent() const { return m_terrain; }
    void Reset();

    bool CheckDest(const platform::Vec3& position) const {
        return !m_terrain || m_terrain->CheckDest(position);
    }
    std::array<platform::Vec3, 2> FindPath(const platform::Vec3& source, const platform::Vec3& target) const {
        return {source, target};
    }
    // Takes back what the terrain still does for this walker.
    void StopWalk(uint64_t pathAgent);
    platform::Vec3 GetValidPathFloorPos(const platform::Vec3& position, bool bIgnoreBlock) const;

    bool RegTrackDot(int laneId, int index, platform::Int2 pos);
    // Empty for an unknown lane.
    std::vector<platform::Int2> GetTrackPoints(int laneId) const;

    // The free place nearest to the goal on the straight way back to the start.
    bool GetValidGoalPos(const platform::Vec3& startPos, platform::Vec3& goalPos) const;
    // Whether somebody of this width walks straight to the end, looked at every `step`.
    bool CanDirectMoveTo(const platform::Vec3& startPos, const platform::Vec3& endPos, float step,
                         float width) const;

protected:
    std::map<uint64_t, int> m_requestQueryDict;  // by walker; FindPath answers at once and asks for none

private:
    IPathTerrain* m_terrain = nullptr;
    OrderedMap<int, std::vector<platform::Int2>> m_laneMap;
};

}  // namespace VelmorGames
