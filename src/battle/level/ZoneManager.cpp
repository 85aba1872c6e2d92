/*
 * Keeps the grid of a battlefield in two lists of equal length, one for the state of the cells and
 * one for the actors on them, both indexed by x * numberOfColumns + y. Init has to size them
 * before cells are touched; lanes are kept apart and survive it. Building changes the flags of the
 * cells, and the path search reads just the wall flag, so a new wall changes the ways found from
 * then on. Actor queries walk the cell lists and leave out those being recycled.
 */
#include "battle/level/ZoneManager.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "battle/actors/ActorManager.h"
#include "battle/behaviours/Creep.h"
#include "battle/level/LevelDesign.h"
#include "battle/level/PathGrid.h"
#include "battle/level/PathIndicator.h"
#include "battle/level/Placement.h"

namespace VelmorGames {

namespace {
constexpr Int2 NEIGHBOURS[] = {{0, 1}, {-1, 0}, {1, 0}, {0, -1}};  // top, left, right, bottom
}

void PlacementUnit::SetTile(PlacementTile* tile) {
    m_tile = tile;
}
void PlacementUnit::ShowTile() {
    if (!m_tile) return;
    // Adds Enable to what the tile shows already: Filled (2) becomes 3, so a taken cell still
    // looks taken.
    const auto flags =
        static_cast<int32_t>(m_tile->TileState()) | static_cast<int32_t>(PlacementTileState::Enable);
    m_tile->SetTileState(static_cast<PlacementTileState>(flags));
    m_tile->Object()->SetActive(true);
}
void PlacementUnit::HideTile() {
    if (!m_tile) return;
    // Drops all flags of the tile, Filled too. IsOccupied and IsBlocked belong to the cell and
    // stay as they are.
    m_tile->SetTileState(PlacementTileState::Empty);
    m_tile->Object()->SetActive(false);
}
void PlacementUnit::SetState(PlacementTileState state) {
    if (m_tile) m_tile->SetTileState(state);
}
void PlacementUnit::SetHeight(float height) {
    // The tile moves by the difference, so setting the same height twice moves it once: from 0.5
    // to 2 it rises by 1.5. The height is kept even without a tile, but a tile set later isn't
    // moved by it.
    const float rise = height - std::exchange(m_height, height);
    if (m_tile) m_tile->Object()->SetPosition(m_tile->Object()->Position() + Vec3{0, rise, 0});
}

void CheckFootprint(Int2 gridPos, Int2 size, Int2 field, Int2 largest) {
    if (size.x > largest.x || size.y > largest.y) {
        throw std::out_of_range("size: Given dimensions do not fit in our grid");
    }
    if (gridPos.x < 0 || gridPos.y < 0 || gridPos.x + size.x > field.x || gridPos.y + size.y > field.y) {
        throw std::out_of_range("gridPos: Given footprint is out of range of our grid");
    }
}

bool ZoneManager::Init() {
    const auto count = static_cast<size_t>(numberOfRows) * static_cast<size_t>(numberOfColumns);
    // Replaces every cell, so tiles, heights, blocks and the actors' places are forgotten. Blocks
    // that RegisterLane made earlier go too, while its lanes remain.
    m_zones.assign(count, {});
    m_units.assign(count, {});
    for (int x = 0; x < numberOfRows; ++x) {
        for (int y = 0; y < numberOfColumns; ++y)
            UnitAt({x, y}).zonePos = {x, y};
    }
    return true;
}

// --- Cells and places

Int2 ZoneManager::WorldToZone(const Vec3& position) const {
    return {static_cast<int>(position.x / cellSize), static_cast<int>(position.z / cellSize)};
}
Vec3 ZoneManager::ZoneToWorld(Int2 cell) const {
    // The half cell leads to the middle: with a cell size of 1, cell 2 gives 2.5. The height is
    // sampled last because it needs x and z.
    Vec3 middle{cellSize * (static_cast<float>(cell.x) + 0.5f), 0,
                cellSize * (static_cast<float>(cell.y) + 0.5f)};
    middle.y = SampleHeight(middle);
    return middle;
}
float ZoneManager::SampleHeight(const Vec3& position) const {
    // Without a context or an ActorManager the ground counts as flat, at height 0.
    const ActorManager* const actors = GetContext() ? GetContext()->Get<ActorManager>() : nullptr;
    return actors ? actors->SampleHeight(position) : 0;
}
bool ZoneManager::IsValidZone(Int2 cell) const {
    return cell.x >= 0 && cell.y >= 0 && cell.x < numberOfRows && cell.y < numberOfColumns;
}

// --- What can stand where

template <class F>
void ZoneManager::ForEach(Int2 corner, Int2 size, F visit) {
    // Doesn't check the rectangle itself; callers run CheckFootprint first, or UnitAt would index
    // past the list. x runs fastest, which is also the order of GetPlacementsUnit.
    for (int y = corner.y; y < corner.y + size.y; ++y) {
        for (int x = corner.x; x < corner.x + size.x; ++x)
            visit(UnitAt({x, y}));
    }
}
void ZoneManager::CheckFootprint(Int2 gridPos, Int2 size) const {
    const Int2 field{numberOfRows, numberOfColumns};
    // The largest size is one less than the field in each direction: on 10 by 10 cells, 9 by 9
    // passes, but 10 by 1 throws although it would lie on the field.
    VelmorGames::CheckFootprint(gridPos, size, field, {field.x - 1, field.y - 1});
}
template <class Wanted>
FitStatus ZoneManager::FitsWhere(Int2 gridPos, Int2 size, Wanted isFree) const {
    // Answers with a status where the changing methods throw. The bounds come first because the
    // loop below reads cells unchecked.
    if (!IsValidZone(gridPos) || gridPos.x + size.x > numberOfRows || gridPos.y + size.y > numberOfColumns) {
        return FitStatus::OutOfBounds;
    }
    for (int y = gridPos.y; y < gridPos.y + size.y; ++y) {
        for (int x = gridPos.x; x < gridPos.x + size.x; ++x) {
            const PlacementUnit& unit = UnitAt({x, y});
            if (unit.IsBlocked || unit.IsOccupied || !isFree(unit)) return FitStatus::Overlaps;
        }
    }
    return FitStatus::Fits;
}
FitStatus ZoneManager::Fits(Int2 gridPos, Int2 size) const {
    return FitsWhere(gridPos, size, [](const PlacementUnit&) { return true; });
}
FitStatus ZoneManager::Fits(Int2 gridPos, Int2 size, AreaType areaType) const {
    return FitsWhere(gridPos, size,
                     [=](const PlacementUnit& unit) { return HasFlag(unit.areaType, areaType); });
}
// The pointers lead into m_units, so they must not be kept across another Init.
std::vector<PlacementUnit*> ZoneManager::GetPlacementsUnit(Int2 pos, Int2 size) {
    CheckFootprint(pos, size);
    std::vector<PlacementUnit*> units;
    ForEach(pos, size, [&](PlacementUnit& unit) { units.push_back(&unit); });
    return units;
}

void ZoneManager::Occupy(Int2 pos, Int2 size) {
    CheckFootprint(pos, size);
    ForEach(pos, size, [](PlacementUnit& unit) {
        unit.IsOccupied = true;
        unit.SetState(PlacementTileState::Filled);
    });
}
// Undoes Occupy's flag alone; blocks and walls are lifted by Release.
void ZoneManager::Clear(Int2 gridPos, Int2 size) {
    CheckFootprint(gridPos, size);
    ForEach(gridPos, size, [](PlacementUnit& unit) { unit.IsOccupied = false; });
}
void ZoneManager::Block(Int2 gridPos, Int2 size, bool isWall) {
    CheckFootprint(gridPos, size);
    ForEach(gridPos, size, [=](PlacementUnit& unit) {
        unit.IsBlocked = true;
        // Written as given, so a call with false also takes away an earlier wall.
        unit.IsWall = isWall;
        unit.HideTile();
    });
    if (!isWall) return;
    const std::vector<Int2> beside(std::begin(NEIGHBOURS), std::end(NEIGHBOURS));
    // Held as Refs and checked again below, since one creep's command may have effects on the
    // others. The walls are already set by now, so a new search takes them into account.
    std::vector<Ref<Actor>> creeps;
    for (Actor* actor : FindInZone(gridPos, beside)) {
        if (dynamic_cast<const Creep*>(actor)) creeps.push_back(actor);
    }
    for (const Ref<Actor>& creep : creeps) {
        if (!creep) continue;
        auto command = std::make_shared<ActorRepatrolCommand>();
        command->ActorId = creep->GetActorId();
        creep->OnRecvCmd(command);
    }
}
void ZoneManager::Release(Int2 gridPos, Int2 size) {
    CheckFootprint(gridPos, size);
    ForEach(gridPos, size, [](PlacementUnit& unit) {
        unit.IsBlocked = unit.IsWall = false;
        unit.HideTile();
    });
}
void ZoneManager::SetAreaType(bool dontBlockPath, Int2 gridPos, Int2 size, AreaType areaType, float height) {
    CheckFootprint(gridPos, size);
    ForEach(gridPos, size, [=](PlacementUnit& unit) {
        // Lifts earlier blocks, including those that RegisterLane put on these cells, so the order
        // of the two calls matters.
        unit.IsBlocked = false;
        unit.areaType = areaType;
        unit.SetHeight(height);
        // Sets a wall but never removes one: with dontBlockPath, or for another area type, an
        // existing wall stays.
        if (HasFlag(areaType, AreaType::Placement) && !dontBlockPath) unit.IsWall = true;
    });
}

// --- How the scene shows it

void ZoneManager::ShowValidGrid(AreaType areaType) {
    for (PlacementUnit& unit : m_units) {
        if (!unit.IsBlocked && HasFlag(unit.areaType, areaType)) unit.ShowTile();
    }
}
void ZoneManager::HideGrid() {
    for (PlacementUnit& unit : m_units)
        unit.HideTile();
}

// A lane's points, or the cells between them where its monsters look for their own way.
std::vector<Int2> ZoneManager::WayOf(const LaneSetting& lane) const {
    // Looked up by LaneId, which therefore has to be the id that the lane was registered under;
    // otherwise the way is empty.
    const std::vector<Int2> points = GetTrackPoints(lane.LaneId);
    if (!lane.EnablePathfinding || points.empty()) return points;
    std::vector<Int2> way{points.front()};
    for (size_t i = 1; i < points.size(); ++i) {
        const std::vector<Int2> leg = FindPath(points[i - 1], points[i]);
        if (leg.empty()) {
            way.push_back(points[i]);
        } else {
            // The first cell of a leg is the last one already in the way, so it is skipped: a leg
            // of (0,0), (0,1), (0,2) adds two cells. A leg without a path adds just its end point.
            way.insert(way.end(), leg.begin() + 1, leg.end());
        }
    }
    return way;
}
bool ZoneManager::BindObject(SceneObject* gameObj) {
    m_proxy = gameObj ? gameObj->Get<ZoneProxy>() : nullptr;
    if (!m_proxy) return false;
    // Signs are made for the lanes known at this moment, along the walls as they stand now. A sign
    // that can't be made or initialised is skipped without failing the rest.
    for (const auto& [id, lane] : m_lanes) {
        PathIndicator* const sign = m_proxy->MakePathIndicator();
        if (!sign || !sign->Init(id, lane.StartTime, static_cast<int>(lane.Points.size()))) continue;
        for (const Int2 cell : WayOf(lane))
            sign->AddPoint(cell, ZoneToWorld(cell), *this);
    }
    return true;
}

// --- Who stands where

bool ZoneManager::AddToZone(Int2 cell, Actor* actor) {
    if (!actor || !IsValidZone(cell)) return false;
    std::vector<Actor*>& zone = m_zones[IndexOf(cell)];
    // Refuses a second entry in the same cell only; an actor that moves has to be removed from its
    // old cell. The lists hold plain pointers that the queries follow, so an actor must be taken
    // out before it is destroyed.
    if (std::find(zone.begin(), zone.end(), actor) != zone.end()) return false;
    zone.push_back(actor);
    return true;
}
bool ZoneManager::RemoveFromZone(Int2 cell, Actor* actor) {
    if (!actor || !IsValidZone(cell)) return false;
    std::vector<Actor*>& zone = m_zones[IndexOf(cell)];
    zone.erase(std::remove(zone.begin(), zone.end(), actor), zone.end());
    // True for any valid cell and actor, even if the actor wasn't there.
    return true;
}

std::vector<Actor*> ZoneManager::FindInZone(Int2 center, const std::vector<Int2>& slots,
                                            const ZONE_FIND_FILTER_2& filter) const {
    std::vector<Actor*> found;
    for (const Int2& slot : slots) {
        // Slots are offsets from the center, and those that fall off the field are skipped: from
        // (0,3), slot (-1,0) finds nothing. A slot given twice lists its actors twice.
        const Int2 cell{center.x + slot.x, center.y + slot.y};
        if (!IsValidZone(cell)) continue;
        for (Actor* actor : m_zones[IndexOf(cell)]) {
            if (!actor->IsRecycling() && (!filter || filter(center, *actor))) found.push_back(actor);
        }
    }
    return found;
}
template <class F>
void ZoneManager::VisitSquare(const Vec3& center, int radius, F visit) const {
    const Int2 middle = WorldToZone(center);
    // Clamped to the field: around cell 1 a radius of 2 covers 0 to 3. A square wholly outside
    // leaves min above max, so nothing is visited. The visitor, and thus a filter, must not add or
    // remove actors, as the lists are being walked.
    const Int2 min{std::max(middle.x - radius, 0), std::max(middle.y - radius, 0)};
    const Int2 max{std::min(middle.x + radius, numberOfRows - 1),
                   std::min(middle.y + radius, numberOfColumns - 1)};
    for (int x = min.x; x <= max.x; ++x) {
        for (int y = min.y; y <= max.y; ++y) {
            for (Actor* actor : m_zones[IndexOf({x, y})]) {
                if (!actor->IsRecycling()) visit(actor);
            }
        }
    }
}
std::vector<Actor*> ZoneManager::FindInZone(const Vec3& center, int radius,
                                            const ZONE_FIND_FILTER_1& filter) const {
    std::vector<Actor*> found;
    VisitSquare(center, radius, [&](Actor* actor) {
        if (!filter || filter(center, *actor)) found.push_back(actor);
    });
    return found;
}
std::vector<Actor*> ZoneManager::FindInZone(const Vec3& worldCenter, float radius, bool ignoreHeight,
                                            const ZONE_FIND_FILTER_1& filter) const {
    std::vector<Actor*> found;
    // Rounded up so that the square holds the whole circle: from x 2.9 a radius of 1.5 reaches
    // 4.4, two cells on, where rounding down would stop at one. The square counts cells and the
    // distance world units, which agrees for cells one unit wide.
    VisitSquare(worldCenter, static_cast<int>(std::ceil(radius)), [&](Actor* actor) {
        Vec3 there = actor->GetPosition();
        if (ignoreHeight) there.y = worldCenter.y;
        if (Vec3::Distance(there, worldCenter) <= radius && (!filter || filter(worldCenter, *actor))) {
            found.push_back(actor);
        }
    });
    return found;
}

// --- Ways

bool ZoneManager::RegisterLane(int id, int startTime, const LaneSetting& setting) {
    if (m_lanes.Contains(id)) return false;
    LaneSetting lane = setting;
    lane.StartTime = startTime;
    if (lane.EnablePathfinding) {
        for (const LanePointParameter& point : lane.Points) {
            // Points off the field are skipped because Block would throw. They are blocked against
            // building but not made walls, so the path search can still cross them.
            if (IsValidZone(point.Position)) Block(point.Position, {1, 1}, false);
        }
    }
    m_lanes.Set(id, std::move(lane));
    return true;
}
std::vector<Int2> ZoneManager::GetTrackPoints(int laneId) const {
    std::vector<Int2> points;
    if (const LaneSetting* const lane = m_lanes.Find(laneId)) {
        for (const LanePointParameter& point : lane->Points)
            points.push_back(point.Position);
    }
    return points;
}

std::vector<Int2> ZoneManager::FindPath(Int2 start, Int2 end) const {
    std::vector<bool> walls(m_units.size());
    for (const PlacementUnit& unit : m_units) {
        // Only walls bar the way; blocked or occupied cells don't. The two ends are always open,
        // so a way can start or finish on a wall.
        walls[IndexOf(unit.zonePos)] = unit.IsWall && unit.zonePos != start && unit.zonePos != end;
    }
    std::vector<Int2> path = PathGrid(numberOfRows, numberOfColumns, std::move(walls)).FindPath(start, end);
    // Turns the grid's result round; WayOf relies on the start coming first.
    std::reverse(path.begin(), path.end());
    return path;
}
bool ZoneManager::PathTest(Int2 block) {
    CheckFootprint(block, {1, 1});
    PlacementUnit& unit = UnitAt(block);
    // The wall is set just for the searches and put back below.
    const bool wasWall = std::exchange(unit.IsWall, true);
    bool isOpen = true;
    for (const auto& [id, lane] : m_lanes) {
        if (lane.Points.size() < 2) continue;
        const Int2 begin = lane.Points.front().Position, end = lane.Points.back().Position;
        // The ends are compared separately because FindPath ignores walls there and would still
        // find a way. Each lane is tested from its first to its last point, whether or not it has
        // pathfinding enabled; after one failure no more searches are run. Without lanes of two
        // points or more the answer is true.
        isOpen = isOpen && block != begin && block != end && !FindPath(begin, end).empty();
    }
    unit.IsWall = wasWall;
    return isOpen;
}

}  // namespace VelmorGames
