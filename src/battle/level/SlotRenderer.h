#pragma once

#include <vector>

#include "battle/level/FlatMesh.h"
#include "framework/PlatformNames.h"
#include "framework/util/TypeName.h"
#include "platform/template/Description.h"

namespace VelmorGames {

// A set of cells as one flat mesh, with an outline around them all: strips along the edges, and pieces where it turns
// outwards and inwards. It lies in its own plane, x to the right and y up. The outline's pieces take their rectangles
// of the texture from the second place of each point; it is (-1, 0) for the cells.
class SlotRenderer : public Component {
    VELMOR_CLASS(SlotRenderer);

    void Rebuild(std::vector<Int2> cells);
    void Rebuild();
    void LoadLevel();  // the cross of five cells
    void Clear();

    const std::vector<Int2>& Slots() const { return slots; }
    const FlatMesh& Mesh() const { return m_mesh; }
    // Another one after each change.
    int Revision() const { return m_revision; }
    float SlotSize() const { return slot_offset; }

    // The pieces of the texture. Throw std::invalid_argument for a side that has none of them.
    const Rect& OuterCornerRect(Side side) const;
    const Rect& InnerCornerRect(Side side) const;
    const Rect& BorderRect(Side side) const;
    float BorderSize(Side side) const;  // 0 for a slanted one

    void Describe(Description& d) override;

private:
    struct Cell {
        Int2 coord;
        FlatMesh::Face face;
        std::vector<Side> near;  // where there is another cell of the set
        bool HasNear(Side side) const;
    };
    struct Border {
        Cell cell;
        Side side;
        bool outer;
    };
    std::vector<Cell> MakeCells();
    void SplitCorners(std::vector<Cell>& cells);
    static std::vector<Border> FindBorders(const std::vector<Cell>& cells);
    static void AddPinches(const std::vector<Cell>& cells, std::vector<Border>& borders);
    void MoveIn(const std::vector<Border>& borders);
    void AddCorners(const std::vector<Border>& borders, FlatMesh& outline) const;
    void AddStrips(const std::vector<Border>& borders, FlatMesh& outline) const;
    void AddPiece(FlatMesh& outline, Vec2 centre, Vec2 size, const Rect& picture, int sortID) const;
    float OffsetOf(Side side) const;
    bool HasOffsets() const {
        return offsetLeft != 0 || offsetRight != 0 || offsetTop != 0 || offsetBottom != 0;
    }

    std::vector<Int2> slots;
    float slot_offset = 10;
    // In cells: how far the outline moves into the shape, and how thick it is.
    float offsetLeft = 0, offsetRight = 0, offsetTop = 0, offsetBottom = 0;
    float sizeLeft = 0, sizeRight = 0, sizeTop = 0, sizeBottom = 0;
    Rect oTL, oTR, oBL, oBR, iTL, iTR, iBL, iBR, BL, BR, BB, BT;
    FlatMesh m_mesh;
    int m_revision = 0;
};

// The range of a unit, placed on the ground about it: only cells of the field, seen from its own.
void ShowRange(SceneObject& range, const class Actor& actor, const Vec3& position,
               const std::vector<Int2>& slots);

}  // namespace VelmorGames
