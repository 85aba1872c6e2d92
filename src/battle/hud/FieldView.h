#pragma once

#include <initializer_list>
#include <memory>
#include <optional>

#include "battle/level/ZoneManager.h"
#include "platform/graphics/Camera.h"
#include "platform/graphics/Drawable.h"

namespace look {
struct BoardLook;
}

namespace VelmorGames {

class SlotRenderer;
struct LevelDesign;
struct LevelTheme;

// A level as one side of a battle has it.
struct FieldPart {
    const LevelDesign& m_design;
    ZoneManager& m_zones;
};

// The board of a battle: its cells, and what stands on them.
class FieldView : public platform::Drawable {
    VELMOR_CLASS(FieldView);

    // Puts the level's pieces below `props`. Cards are dragged over the first part, which outlives the view's target.
    void Build(std::initializer_list<FieldPart> parts, const LevelTheme& theme, SceneObject* props);
    // Gone before the battle's grid is.
    void Clear();

    // Where a ray meets the board's plane, or none.
    static std::optional<Vec3> PointUnder(const platform::Ray& ray);
    // What a slot's content or a large object is called there.
    static std::string PieceName(const SlotContentSetting& content, Int2 cell);
    // Marks the cell that a dragged piece would take.
    void SetTarget(std::optional<Int2> cell);

    void AddTo(platform::World& world) const override;

private:
    void PutPieces(const FieldPart& part, const LevelTheme& theme, SceneObject* props) const;
    void PutScenery(const look::BoardLook& board, const LevelTheme& theme, SceneObject* props) const;
    void PutGates(std::initializer_list<FieldPart> parts, SceneObject* props) const;

    std::shared_ptr<const platform::Model> m_board;
    const ZoneManager* m_zones = nullptr;
    Ref<PlacementTile> m_target;
};

// Draws the SlotRenderer beside it: all its pieces in one picture, painted when the cells change.
class RangeView : public platform::Drawable {
    VELMOR_CLASS(RangeView);
    void AddTo(platform::World& world) const override;

private:
    void Paint(const SlotRenderer& range) const;

    mutable std::shared_ptr<platform::Texture> m_picture;
    mutable Rect m_place;  // in the plane of the cells
    mutable int m_revision = 0;
};

}  // namespace VelmorGames
