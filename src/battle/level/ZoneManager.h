#pragma once

#include <functional>
#include <vector>

#include "battle/BattleTypes.h"
#include "battle/level/LevelDesign.h"
#include "framework/PlatformNames.h"
#include "framework/kernel/SystemContext.h"
#include "framework/util/OrderedMap.h"

namespace VelmorGames {

class Actor;
class PlacementTile;
class ZoneProxy;

enum class FitStatus { Fits = 0, Overlaps = 1, OutOfBounds = 2 };

// Flags: how a cell's tile shows while a card is dragged.
enum class PlacementTileState : int32_t { Empty = 0, Enable = 1, Filled = 2, Blocked = 4, Warning = 8 };

// One cell of the field.
struct PlacementUnit {
    AreaType areaType = AreaType::Terrian;
    Int2 zonePos;
    bool IsBlocked = false;   // nothing can be put here
    bool IsOccupied = false;  // somebody was
    bool IsWall = false;      // nobody walks through

    // Null in a battle without a picture; then what concerns the tile does nothing.
    PlacementTile* Tile() const { return m_tile.Get(); }
    void SetTile(PlacementTile* tile);
    void ShowTile();
    void HideTile();
    void SetState(PlacementTileState state);
    // Of its surface above the ground. The tile rises with it.
    float Height() const { return m_height; }
    void SetHeight(float height);

private:
    Ref<PlacementTile> m_tile;
    float m_height = 0;
};

// Throws std::out_of_range for a footprint that isn't on a field of this size, or larger than the largest.
void CheckFootprint(Int2 gridPos, Int2 size, Int2 field, Int2 largest);

// The grid of one side of a battle: which cells can be built upon, where the lanes run, and who stands where. x runs
// along the world's x axis, y along its z axis; a cell is one unit wide.
class ZoneManager : public SystemBehavior {
    VELMOR_CLASS(ZoneManager);

    int numberOfRows = 10;     // cells along x; set before Init
    int numberOfColumns = 10;  // cells along y
    float cellSize = 1;

    // An empty field. The lanes stay.
    bool Init();

    // --- Cells and places
    Int2 WorldToZone(const Vec3& position) const;
    Vec3 ZoneToWorld(Int2 cell) const;               // its middle, on the ground
    float SampleHeight(const Vec3& position) const;  // of the ground
    bool IsValidZone(Int2 cell) const;
    PlacementUnit& UnitAt(Int2 cell) { return m_units[IndexOf(cell)]; }
    const PlacementUnit& UnitAt(Int2 cell) const { return m_units[IndexOf(cell)]; }

    // --- What can stand where. Rectangles by their lowest corner and size; those that change something throw
    // std::out_of_range for one that isn't on the field, or as large as it.
    FitStatus Fits(Int2 gridPos, Int2 size) const;
    FitStatus Fits(Int2 gridPos, Int2 size, AreaType areaType) const;
    void Occupy(Int2 pos, Int2 size);
    void Clear(Int2 pos) { Clear(pos, {1, 1}); }
    void Clear(Int2 gridPos, Int2 size);
    // Creeps beside a new wall look for another way.
    void Block(Int2 gridPos, Int2 size, bool isWall);
    void Release(Int2 center) { Release(center, {1, 1}); }
    void Release(Int2 gridPos, Int2 size);
    void SetAreaType(bool dontBlockPath, Int2 gridPos, Int2 size, AreaType areaType, float height);
    std::vector<PlacementUnit*> GetPlacementsUnit(Int2 pos, Int2 size);

    // --- How the scene shows it
    // Each lane gets a sign on the ZoneProxy of this object. False without one.
    bool BindObject(SceneObject* gameObj);
    ZoneProxy* Proxy() const { return m_proxy.Get(); }
    // It stays where it is.
    void SetPlacementTile(int x, int y, PlacementTile* tile) {
        if (IsValidZone({x, y})) UnitAt({x, y}).SetTile(tile);
    }
    // Whatever isn't blocked, taken cells too.
    void ShowValidGrid(AreaType areaType);
    void HideGrid();

    // --- Who stands where. Each query gives a list of its own, in the order of cells, then of arrival; nobody in it
    // is on the way out. Without a filter everybody is wanted.
    bool AddToZone(Int2 cell, Actor* actor);
    bool RemoveFromZone(Int2 cell, Actor* actor);
    using ZONE_FIND_FILTER_1 = std::function<bool(const Vec3& center, const Actor& actor)>;
    using ZONE_FIND_FILTER_2 = std::function<bool(Int2 center, const Actor& actor)>;
    std::vector<Actor*> FindInZone(Int2 center, const std::vector<Int2>& slots,
                                   const ZONE_FIND_FILTER_2& filter = nullptr) const;
    std::vector<Actor*> FindInZone(Int2 zoneCenter, Int2 slot,
                                   const ZONE_FIND_FILTER_2& filter = nullptr) const {
        return FindInZone(zoneCenter, std::vector<Int2>{slot}, filter);
    }
    // All in the square of cells, `radius` cells in each direction.
    std::vector<Actor*> FindInZone(const Vec3& center, int radius,
                                   const ZONE_FIND_FILTER_1& filter = nullptr) const;
    // Those within `radius`.
    std::vector<Actor*> FindInZone(const Vec3& worldCenter, float radius, bool ignoreHeight,
                                   const ZONE_FIND_FILTER_1& filter = nullptr) const;

    // --- Ways
    // False for a lane that is there already.
    bool RegisterLane(int id, int startTime, const LaneSetting& setting);
    bool RegTrackDot(int /*id*/, int /*length*/, int /*index*/, Int2 /*pos*/) { return true; }
    // Empty for an unknown one.
    std::vector<Int2> GetTrackPoints(int laneId) const;
    const OrderedMap<int, LaneSetting>& Lanes() const { return m_lanes; }
    // With both ends; empty when there is no way. Walls don't count at the ends.
    std::vector<Int2> FindPath(Int2 start, Int2 end) const;
    std::vector<Int2> FindPath(const Vec3& start, const Vec3& end) const {
        return FindPath(WorldToZone(start), WorldToZone(end));
    }
    // Whether every lane would still have its way with a wall there. Changes nothing.
    bool PathTest(Int2 block);

private:
    size_t IndexOf(Int2 cell) const {
        return static_cast<size_t>(cell.x) * static_cast<size_t>(numberOfColumns) +
               static_cast<size_t>(cell.y);
    }
    template <class F>
    void ForEach(Int2 corner, Int2 size, F visit);
    void CheckFootprint(Int2 gridPos, Int2 size) const;
    std::vector<Int2> WayOf(const LaneSetting& lane) const;
    template <class Wanted>
    FitStatus FitsWhere(Int2 gridPos, Int2 size, Wanted isFree) const;
    template <class F>
    void VisitSquare(const Vec3& center, int radius, F visit) const;

    Ref<ZoneProxy> m_proxy;
    std::vector<PlacementUnit> m_units;
    std::vector<std::vector<Actor*>> m_zones;
    OrderedMap<int, LaneSetting> m_lanes;
};

}  // namespace VelmorGames
