#pragma once

#include <memory>
#include <span>
#include <vector>

#include "battle/effects/MaterialLook.h"
#include "battle/level/ObjectProxy.h"
#include "battle/level/SlotContents.h"
#include "battle/level/ZoneManager.h"
#include "framework/util/TypeName.h"
#include "platform/graphics/Drawable.h"
#include "platform/physics/Physics.h"

namespace VelmorGames {

class Hero;
class IGamePlayer;
class PathIndicator;

std::span<const platform::EnumName<AreaType>> EnumNames(AreaType);

// Where something can be put. Footprints by their lowest cell and their size.
class IPlacementArea {
public:
    virtual ~IPlacementArea() = default;
    virtual SceneObject* transform() = 0;
    // The lowest cell of a footprint whose middle is nearest to this place.
    virtual Int2 WorldToZone(const Vec3& worldPosition, Int2 sizeOffset) const = 0;
    virtual Vec3 GridToWorld(Int2 gridPosition, Int2 sizeOffset) const = 0;  // the footprint's middle
    virtual FitStatus Fits(Int2 gridPos, Int2 size) const = 0;
    virtual FitStatus Fits(Int2 gridPos, Int2 size, AreaType areaType) const = 0;
    virtual void Occupy(Int2 gridPos, Int2 size) = 0;
    virtual void Clear(Int2 gridPos, Int2 size) = 0;
};

// How a cell shows while something is put on the field.
class PlacementTile : public Component {
    VELMOR_CLASS(PlacementTile);

    PlacementTileState TileState() const { return m_tileState; }
    void SetTileState(PlacementTileState state);
    // Its look alone, and that for an empty one only.
    void SetState(PlacementTileState newState);
    void SetWarning(bool visible);

    void Describe(Description& d) override;
    void OnCreated() override;

private:
    void Put(const std::shared_ptr<platform::Material>& material);

    MaterialLook emptyMaterial, enableMaterial;  // without a name: as it is
    std::shared_ptr<platform::Material> m_empty, m_enable;
    Link<platform::MeshRenderer> tileRenderer;
    Link<SceneObject> warnningRenderer;
    PlacementTileState m_tileState = PlacementTileState::Empty;
};

// The field of a battle's scene: gives the grid its tiles and the lanes their signs, and hands on what it is asked.
class FieldProxy : public ObjectProxy, public IPlacementArea {
public:
    // The second time with new tiles.
    bool BindToGame(IGamePlayer* player) override;
    Vec3 ZoneToWorld(Int2 point) const;
    // A copy of its template; null without one.
    PathIndicator* MakePathIndicator();

    SceneObject* transform() override { return Object(); }
    Int2 WorldToZone(const Vec3& worldPosition, Int2 sizeOffset) const override;
    Vec3 GridToWorld(Int2 gridPosition, Int2 sizeOffset) const override;
    FitStatus Fits(Int2 gridPos, Int2 size) const override;
    FitStatus Fits(Int2 gridPos, Int2 size, AreaType areaType) const override;
    void Occupy(Int2 gridPos, Int2 size) override;
    void Clear(Int2 gridPos, Int2 size) override;

    void Describe(Description& d) override;

private:
    void SetUpGrid();
    // Null outside a battle.
    ZoneManager* Zones() const;

    float cellSize = 1;
    Link<PlacementTile> placementTilePrefabMobile;
    Link<PathIndicator> pathIndicatorPrefab;
    std::weak_ptr<SystemContext> m_side;
    Ref<SceneObject> m_tilesContainer;
};
// Its cells lie where the world's do.
class ZoneProxy : public FieldProxy {
    VELMOR_CLASS(ZoneProxy);
    void OnCreated() override { Object()->ResetLocal(); }
};
// One that lies where its scene has it. The lanes have no signs on it.
class ZoneProxy2 : public FieldProxy {
    VELMOR_CLASS(ZoneProxy2);
};

// An area that is one cell, whatever it is asked for. `Base` is the kind of component that it is.
template <class Base>
class SingleArea : public Base, public IPlacementArea {
public:
    SceneObject* transform() override { return this->Object(); }
    Int2 WorldToZone(const Vec3& /*worldPosition*/, Int2 /*sizeOffset*/) const override { return {}; }
    Vec3 GridToWorld(Int2 gridPosition, Int2 sizeOffset) const override;
    FitStatus Fits(Int2 /*gridPos*/, Int2 /*size*/) const override {
        return m_IsOccupied ? FitStatus::Overlaps : FitStatus::Fits;
    }
    FitStatus Fits(Int2 gridPos, Int2 size, AreaType areaType) const override {
        return HasFlag(areaType, allowedType) ? Fits(gridPos, size) : FitStatus::Overlaps;
    }
    void Occupy(Int2 /*gridPos*/, Int2 /*size*/) override { m_IsOccupied = true; }
    void Clear(Int2 gridPos, Int2 size) override;

    void Describe(Description& d) override;
    void OnCreated() override;

protected:
    AreaType allowedType = AreaType::Placement;

private:
    Link<PlacementTile> placementTilePrefabMobile;
    Ref<PlacementTile> m_SpawnedTile;
    bool m_IsOccupied = false;
};

// A cell of a level that heroes of some kinds can be put on.
class PlacementArea : public SingleArea<LevelContents::SlotModifier> {
    VELMOR_CLASS(PlacementArea);

    // Platforms, unless it says something else.
    AreaType AllowedType() const { return allowedType == AreaType::None ? AreaType::Placement : allowedType; }
    bool DontBlockPath() const { return dontBlockPath; }
    float Height() const;  // of its surface above the ground

    // In the running battle's grid as well.
    void Occupy(Int2 gridPos, Int2 size) override;
    void Clear(Int2 gridPos, Int2 size) override;
    void Describe(Description& d) override;

private:
    bool dontBlockPath = false;  // monsters walk over it
};

// For scenes without a battle's field.
namespace Placement {

class PlacementArea : public SingleArea<Component> {
    VELMOR_CLASS(PlacementArea);
};

// Cells of its own. Occupy and Clear throw std::out_of_range for those that it doesn't have.
class PlacementGrid : public Component, public IPlacementArea {
    VELMOR_CLASS(PlacementGrid);

    SceneObject* transform() override { return Object(); }
    Int2 WorldToZone(const Vec3& worldPosition, Int2 sizeOffset) const override;
    Vec3 GridToWorld(Int2 gridPosition, Int2 sizeOffset) const override;
    FitStatus Fits(Int2 gridPos, Int2 size) const override;
    FitStatus Fits(Int2 gridPos, Int2 size, AreaType /*areaType*/) const override {
        return Fits(gridPos, size);
    }
    void Occupy(Int2 gridPos, Int2 size) override;
    void Clear(Int2 gridPos, Int2 size) override;

    void Describe(Description& d) override;
    void OnCreated() override;

private:
    struct Cell {
        bool m_isTaken = false;
        Ref<PlacementTile> m_tile;
    };
    size_t IndexOf(Int2 cell) const;
    template <class F>
    void ForEach(Int2 gridPos, Int2 size, F visit);

    Link<PlacementTile> placementTilePrefabMobile;
    Int2 dimensions;
    float gridSize = 1;
    std::vector<Cell> m_cells;
};

// The picture of a hero on his way to a cell.
class PlacementActor : public Component {
    VELMOR_CLASS(PlacementActor);

    void Initialize(Hero* hero);
    void Hide(bool recycle);
    void Show();
    // Nothing when the battle refuses him.
    void PutOn(IPlacementArea* placementArea, Int2 position, AreaType areaType);
    void PutOff();
    void Move(const Vec3& worldPosition, const Vec3& rotation, bool validLocation);

    const Vec3& Target() const { return m_targetPosition; }
    platform::Collider* GhostCollider() const { return ghostCollider.Get(); }

private:
    Ref<Hero> m_hero;
    Ref<IPlacementArea> m_placementArea;
    Int2 m_position;
    Vec3 m_targetPosition;
    Ref<platform::Collider> ghostCollider;
};

// Marks what is in the way.
class PlacementObstacle : public Component {
    VELMOR_CLASS(PlacementObstacle);
};

}  // namespace Placement
}  // namespace VelmorGames
