/*
 * Turns places in the world into cells and back, and keeps or passes on which cells are taken.
 * FieldProxy holds no occupancy itself and asks the ZoneManager of the battle it was bound to,
 * while SingleArea keeps one flag and PlacementGrid a vector of cells. WorldToZone yields the cell
 * that Fits, Occupy and Clear take. PlacementActor uses an area for one hero: PutOn lets the
 * battle decide before it occupies the cell, and PutOff clears that same cell.
 */
#include "battle/level/Placement.h"

#include <algorithm>

#include "battle/BattleNumbers.h"
#include "battle/BattleUtility.h"
#include "battle/IBattlePlayer.h"
#include "battle/behaviours/Hero.h"
#include "battle/level/PathIndicator.h"
#include "framework/kernel/GameManager.h"

namespace VelmorGames {

namespace {
constexpr platform::EnumName<AreaType> AREA_TYPES[] = {
    {AreaType::None, "None"},
    {AreaType::Placement, "Placement"},
    {AreaType::Terrian, "Terrian"},
    {AreaType::Water, "Water"},
};
constexpr float TILE_LIFT = 0.01f, AREA_TILE_LIFT = 0.05f;  // above the ground

// In the area's own coordinates, with y left at 0 for the caller. Cell (2,3) of size (1,1) with
// cells of 2 gives (5,0,7).
Vec3 MiddleOf(Int2 gridPosition, Int2 size, float cellSize) {
    const Vec2 middle{static_cast<float>(gridPosition.x) + static_cast<float>(size.x) * 0.5f,
                      static_cast<float>(gridPosition.y) + static_cast<float>(size.y) * 0.5f};
    return {middle.x * cellSize, 0, middle.y * cellSize};
}
// The reverse of MiddleOf: a local place (5,0,7) with cells of 2 becomes (2.5,3.5), less half a
// cell (2,3). The result isn't limited to the area, so it can be negative or beyond the last cell;
// Fits is what tells.
Int2 LowestCell(const SceneObject& area, const Vec3& world, Int2 size, float cellSize) {
    const Vec3 place = area.ToLocal(world) * (1 / cellSize);
    return {platform::RoundEven(place.x - static_cast<float>(size.x) * 0.5f),
            platform::RoundEven(place.z - static_cast<float>(size.y) * 0.5f)};
}
// What lies on the layer of the area itself.
float HeightOf(const SceneObject& area, const Vec3& place) {
    return Utility::SampleHeight(place, 1u << area.Layer());
}
PlacementTile* PutTile(PlacementTile* original, SceneObject* parent, const Vec3& place) {
    PlacementTile* const tile = Clone(original, parent);
    // Before SetPosition, because a reset afterwards would undo the place.
    tile->Object()->ResetLocal();
    tile->Object()->SetPosition(place);
    return tile;
}
}  // namespace

std::span<const platform::EnumName<AreaType>> EnumNames(AreaType) {
    return AREA_TYPES;
}

// --- Tiles

void PlacementTile::Describe(Description& d) {
    d.Field("emptyMaterial", emptyMaterial).Field("enableMaterial", enableMaterial);
    d.Link("tileRenderer", tileRenderer, platform::Optional);
    d.Link("warnningRenderer", warnningRenderer, platform::Optional);
}
void PlacementTile::OnCreated() {
    // Made once and used again at each change of state. A look without a name leaves its pointer
    // null, and Put then keeps the material that the renderer has.
    if (!emptyMaterial.name.empty()) m_empty = emptyMaterial.Make();
    if (!enableMaterial.name.empty()) m_enable = enableMaterial.Make();
    SetTileState(PlacementTileState::Empty);
}
void PlacementTile::Put(const std::shared_ptr<platform::Material>& material) {
    if (tileRenderer && material) tileRenderer->SetMaterials({material});
}
void PlacementTile::SetTileState(PlacementTileState state) {
    SetWarning(HasFlag(state, PlacementTileState::Warning));
    // Empty is compared as a whole, Enable as a flag. A state that is neither Empty nor carries
    // Enable changes the warning but leaves the material as it was.
    if (state == PlacementTileState::Empty) Put(m_empty);
    if (HasFlag(state, PlacementTileState::Enable)) Put(m_enable);
    m_tileState = state;
}
void PlacementTile::SetState(PlacementTileState newState) {
    // Neither m_tileState nor the warning changes here, so TileState still reports what
    // SetTileState was last given.
    if (newState == PlacementTileState::Empty) Put(m_empty);
}
void PlacementTile::SetWarning(bool visible) {
    if (warnningRenderer) warnningRenderer->SetActive(visible);
}

// --- The field

void FieldProxy::Describe(Description& d) {
    d.Field("cellSize", cellSize);
    d.Template("placementTilePrefabMobile", placementTilePrefabMobile, platform::Optional);
    d.Template("pathIndicatorPrefab", pathIndicatorPrefab, platform::Optional);
}
ZoneManager* FieldProxy::Zones() const {
    // Only a weak hold on the battle's side: null before BindToGame and once the context is gone.
    // The lock ends with this method, so ask again for each use instead of keeping the pointer.
    const std::shared_ptr<SystemContext> side = m_side.lock();
    return side ? side->Get<ZoneManager>() : nullptr;
}
bool FieldProxy::BindToGame(IGamePlayer* player) {
    auto* const battle = dynamic_cast<IBattlePlayer*>(player);
    ZoneManager* const zones = battle ? battle->GetZoneManager() : nullptr;
    if (!zones) return true;
    // Has to come before SetUpGrid, which finds the grid through m_side.
    m_side = zones->GetContext();
    zones->BindObject(Object());
    SetUpGrid();
    return true;
}
void FieldProxy::SetUpGrid() {
    ZoneManager* const zones = Zones();
    if (!placementTilePrefabMobile || !zones) return;
    // A second binding builds the tiles anew, so the container with the earlier ones goes first.
    if (m_tilesContainer) m_tilesContainer->Destroy();
    m_tilesContainer = SceneObject::Create("Container", Object());
    // Here numberOfColumns is the extent in y and numberOfRows the one in x. Swapping them would
    // leave cells without tiles on a grid that isn't square.
    for (int y = 0; y < zones->numberOfColumns; ++y) {
        for (int x = 0; x < zones->numberOfRows; ++x) {
            const Vec3 place = GridToWorld({x, y}, ONE_CELL) + Vec3{0, TILE_LIFT, 0};
            PlacementTile* const tile = PutTile(placementTilePrefabMobile, m_tilesContainer.Get(), place);
            tile->Object()->SetLocalScale({cellSize, cellSize, cellSize});
            zones->SetPlacementTile(x, y, tile);
        }
    }
}
PathIndicator* FieldProxy::MakePathIndicator() {
    if (!pathIndicatorPrefab) return nullptr;
    PathIndicator* const way = Clone(pathIndicatorPrefab.Get(), Object());
    way->Object()->ResetLocal();
    way->Object()->SetActive(true);
    return way;
}

// Stays in the field's own coordinates, where GridToWorld goes on to apply ToWorld. Without a
// battle the height is 0.
Vec3 FieldProxy::ZoneToWorld(Int2 point) const {
    Vec3 place = MiddleOf(point, ONE_CELL, cellSize);
    if (const ZoneManager* const zones = Zones()) place.y = zones->SampleHeight(place);
    return place;
}
Int2 FieldProxy::WorldToZone(const Vec3& worldPosition, Int2 sizeOffset) const {
    return LowestCell(*Object(), worldPosition, sizeOffset, cellSize);
}
Vec3 FieldProxy::GridToWorld(Int2 gridPosition, Int2 sizeOffset) const {
    Vec3 place = MiddleOf(gridPosition, sizeOffset, cellSize);
    // The height is sampled at the field's own coordinates, before ToWorld moves the place.
    if (const ZoneManager* const zones = Zones()) place.y = zones->SampleHeight(place);
    return Object()->ToWorld(place);
}
FitStatus FieldProxy::Fits(Int2 gridPos, Int2 size) const {
    const ZoneManager* const zones = Zones();
    // Without a battle no footprint fits, so nothing can be put on the field.
    return zones ? zones->Fits(gridPos, size) : FitStatus::OutOfBounds;
}
FitStatus FieldProxy::Fits(Int2 gridPos, Int2 size, AreaType areaType) const {
    const ZoneManager* const zones = Zones();
    return zones ? zones->Fits(gridPos, size, areaType) : FitStatus::OutOfBounds;
}
void FieldProxy::Occupy(Int2 gridPos, Int2 size) {
    if (ZoneManager* const zones = Zones()) zones->Occupy(gridPos, size);
}
void FieldProxy::Clear(Int2 gridPos, Int2 size) {
    if (ZoneManager* const zones = Zones()) zones->Clear(gridPos, size);
}

// --- Areas of one cell

template <class Base>
void SingleArea<Base>::Describe(Description& d) {
    Base::Describe(d);
    d.Template("placementTilePrefabMobile", placementTilePrefabMobile, platform::Optional);
}
template <class Base>
void SingleArea<Base>::OnCreated() {
    // The template is optional; without it m_SpawnedTile stays null, which Clear allows for.
    if (!placementTilePrefabMobile) return;
    SceneObject& area = *this->Object();
    m_SpawnedTile = PutTile(placementTilePrefabMobile, &area, area.Position());
    SceneObject& tile = *m_SpawnedTile->Object();
    tile.SetActive(true);
    // The tile takes the size of the collider, so it covers the area whatever its dimensions.
    if (const auto* const box = area.Get<platform::BoxCollider>()) tile.SetLocalScale(box->m_size);
    const Vec3 place = tile.Position();
    // Only the height changes: the ground under the tile's middle plus the lift, so that the tile
    // doesn't lie in the surface.
    tile.SetPosition({place.x, HeightOf(area, place) + AREA_TILE_LIFT, place.z});
}
template <class Base>
Vec3 SingleArea<Base>::GridToWorld(Int2 /*gridPosition*/, Int2 /*sizeOffset*/) const {
    // The area is its own single cell, so its position is the answer for any cell and size.
    const Vec3 place = this->Object()->Position();
    return {place.x, HeightOf(*this->Object(), place), place.z};
}
template <class Base>
void SingleArea<Base>::Clear(Int2 /*gridPos*/, Int2 /*size*/) {
    m_IsOccupied = false;
    if (m_SpawnedTile) m_SpawnedTile->SetState(PlacementTileState::Empty);
}
// The template's bodies are in this source file, so other files can link only against the bases
// named here. A new base needs its own line.
template class SingleArea<LevelContents::SlotModifier>;
template class SingleArea<Component>;

namespace {
ZoneManager* RunningGrid() {
    IBattlePlayer* const player = GameManager::GetActivePlayer<IBattlePlayer>();
    return player ? player->GetZoneManager() : nullptr;
}
}  // namespace

void PlacementArea::Describe(Description& d) {
    SingleArea::Describe(d);
    // The base holds allowedType but doesn't describe it. An area that doesn't add the field, such
    // as Placement::PlacementArea, keeps the default.
    d.Field("allowedType", allowedType).Field("dontBlockPath", dontBlockPath);
}
float PlacementArea::Height() const {
    const auto* const box = Object()->Get<platform::BoxCollider>();
    return box ? box->m_size.y : 0;
}
// The grid first: it may refuse the footprint.
void PlacementArea::Occupy(Int2 gridPos, Int2 size) {
    // The cell and size matter to the grid alone; the area below just sets its flag.
    if (ZoneManager* const zones = RunningGrid()) zones->Occupy(gridPos, size);
    SingleArea::Occupy(gridPos, size);
}
void PlacementArea::Clear(Int2 gridPos, Int2 size) {
    if (ZoneManager* const zones = RunningGrid()) zones->Clear(gridPos, size);
    SingleArea::Clear(gridPos, size);
}

namespace Placement {

// --- A grid of its own

void PlacementGrid::Describe(Description& d) {
    d.Field("dimensions", dimensions).Field("gridSize", gridSize);
    d.Template("placementTilePrefabMobile", placementTilePrefabMobile, platform::Optional);
}
void PlacementGrid::OnCreated() {
    // A negative dimension would become a huge number in the size_t product below.
    dimensions = {std::max(dimensions.x, 0), std::max(dimensions.y, 0)};
    if (auto* const box = Object()->Get<platform::BoxCollider>()) {
        box->m_size = Vec3{static_cast<float>(dimensions.x), 0, static_cast<float>(dimensions.y)} * gridSize;
        // Half the size puts the box's lowest corner at the object's origin, where cell (0,0)
        // begins. With 4 by 3 cells of 2, the size is (8,0,6) and the centre (4,0,3).
        box->m_centre = box->m_size * 0.5f;
    }
    // Before the return below, because occupancy is needed even without tiles to show it.
    m_cells.resize(static_cast<size_t>(dimensions.x) * static_cast<size_t>(dimensions.y));
    if (!placementTilePrefabMobile) return;
    for (int y = 0; y < dimensions.y; ++y) {
        for (int x = 0; x < dimensions.x; ++x) {
            const Vec3 place = GridToWorld({x, y}, ONE_CELL) + Vec3{0, TILE_LIFT, 0};
            PlacementTile* const tile = PutTile(placementTilePrefabMobile, Object(), place);
            tile->Object()->SetActive(true);
            m_cells[IndexOf({x, y})].m_tile = tile;
        }
    }
}
Int2 PlacementGrid::WorldToZone(const Vec3& worldPosition, Int2 sizeOffset) const {
    return LowestCell(*Object(), worldPosition, sizeOffset, gridSize);
}
Vec3 PlacementGrid::GridToWorld(Int2 gridPosition, Int2 sizeOffset) const {
    return Object()->ToWorld(MiddleOf(gridPosition, sizeOffset, gridSize));
}
size_t PlacementGrid::IndexOf(Int2 cell) const {
    // Cells with the same x lie together. With dimensions (4,3), cell (2,1) has index 2 * 3 + 1 =
    // 7 and the last cell, (3,2), has 11. The cell must be inside, since nothing is checked here.
    return static_cast<size_t>(cell.x) * static_cast<size_t>(dimensions.y) + static_cast<size_t>(cell.y);
}
template <class F>
void PlacementGrid::ForEach(Int2 gridPos, Int2 size, F visit) {
    // The whole footprint is checked before the first visit, so a refused one leaves no cell half
    // changed.
    CheckFootprint(gridPos, size, dimensions, dimensions);
    for (const Int2 cell : LevelArea{gridPos, size}.GetPoints())
        visit(m_cells[IndexOf(cell)]);
}
FitStatus PlacementGrid::Fits(Int2 gridPos, Int2 size) const {
    const LevelArea footprint{gridPos, size};
    // Bounds come first, because IndexOf would lead outside m_cells for a cell that isn't there.
    if (!LevelArea{{}, dimensions}.IsItInclude(footprint)) return FitStatus::OutOfBounds;
    const bool isTaken = std::ranges::any_of(footprint.GetPoints(),
                                             [this](Int2 cell) { return m_cells[IndexOf(cell)].m_isTaken; });
    return isTaken ? FitStatus::Overlaps : FitStatus::Fits;
}
void PlacementGrid::Occupy(Int2 gridPos, Int2 size) {
    ForEach(gridPos, size, [](Cell& cell) { cell.m_isTaken = true; });
}
void PlacementGrid::Clear(Int2 gridPos, Int2 size) {
    ForEach(gridPos, size, [](Cell& cell) {
        cell.m_isTaken = false;
        if (cell.m_tile) cell.m_tile->SetState(PlacementTileState::Empty);
    });
}

// --- A hero on his way

void PlacementActor::Initialize(Hero* hero) {
    ghostCollider = Object()->Get<platform::Collider>();
    m_hero = hero;
}
void PlacementActor::Hide(bool /*recycle*/) {
    Object()->SetActive(false);
}
void PlacementActor::Show() {
    Object()->SetActive(true);
}
void PlacementActor::PutOn(IPlacementArea* placementArea, Int2 position, AreaType areaType) {
    IBattlePlayer* const player = GameManager::GetActivePlayer<IBattlePlayer>();
    // The battle is asked last, once everything else is present, and a refusal leaves the area and
    // this actor as they were. Call PutOff before putting the hero elsewhere: the area noted here
    // is overwritten, not cleared.
    if (!player || !placementArea || !m_hero || !player->PutOn(m_hero.Get(), position, areaType)) return;
    placementArea->Occupy(position, ONE_CELL);
    m_placementArea = placementArea;
    m_position = position;
}
void PlacementActor::PutOff() {
    // Makes a second call harmless, as the area is forgotten below.
    if (!m_placementArea) return;
    m_placementArea->Clear(m_position, ONE_CELL);
    m_placementArea = nullptr;
    m_position = {};
    // The target returns to where the hero stands, so a place from an earlier Move doesn't linger.
    if (m_hero) m_targetPosition = m_hero->GetPosition();
}
void PlacementActor::Move(const Vec3& worldPosition, const Vec3& rotation, bool /*validLocation*/) {
    // Kept even without a hero. The place goes to the hero alone, while this object takes only the
    // rotation.
    m_targetPosition = worldPosition;
    if (m_hero) {
        m_hero->SetPosition(worldPosition);
        m_hero->SyncPosition();
    }
    Object()->SetAngles(rotation);
}

}  // namespace Placement
}  // namespace VelmorGames
