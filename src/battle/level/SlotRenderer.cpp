/*
 * Turns a set of grid cells into one flat mesh with a textured outline, and lays such a mesh on
 * the ground at a unit as its range. A rebuild runs in a fixed order: cells with shared corners,
 * corners that only touch split, borders listed, their points moved inwards, then corner pieces
 * and strips built from the moved points. Borders hold copies of their cells, with point indexes
 * into m_mesh, so a corner must be split before they are found. The outline grows in a mesh of its
 * own and is joined on at the end.
 */
#include "battle/level/SlotRenderer.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "battle/abilities/AbilityUseRange.h"
#include "battle/actors/Actor.h"
#include "battle/level/ZoneManager.h"
#include "platform/object/SceneObject.h"
#include "platform/ui/RectField.h"

namespace VelmorGames {

namespace {
constexpr Vec3 RANGE_OFFSET{-0.5f, 0.02f, -0.5f};  // from the unit to the corner of its cell
constexpr Vec3 RANGE_ANGLES{90, 0, 0};

constexpr Side allSides[] = {Side::Right, Side::TopRight,   Side::Top,    Side::TopLeft,
                             Side::Left,  Side::BottomLeft, Side::Bottom, Side::BottomRight};
constexpr Side straightSides[] = {Side::Right, Side::Top, Side::Left, Side::Bottom};
constexpr Side slantedSides[] = {Side::TopRight, Side::TopLeft, Side::BottomLeft, Side::BottomRight};

Int2 Next(Int2 cell, Side side) {
    return {cell.x + X(side), cell.y + Y(side)};
}
}  // namespace

void SlotRenderer::Describe(Description& d) {
    // The cells and the mesh are not among these fields: slots is filled by a Rebuild with a list,
    // and the mesh follows from slots and the sizes read here.
    d.Field("slot_offset", slot_offset);
    d.Field("offsetLeft", offsetLeft).Field("offsetRight", offsetRight);
    d.Field("offsetTop", offsetTop).Field("offsetBottom", offsetBottom);
    d.Field("sizeLeft", sizeLeft)
        .Field("sizeRight", sizeRight)
        .Field("sizeTop", sizeTop)
        .Field("sizeBottom", sizeBottom);
    d.Field("oTL", oTL).Field("oTR", oTR).Field("oBL", oBL).Field("oBR", oBR);
    d.Field("iTL", iTL).Field("iTR", iTR).Field("iBL", iBL).Field("iBR", iBR);
    d.Field("BL", BL).Field("BR", BR).Field("BB", BB).Field("BT", BT);
}

// The choice turns the vertical half of the side round: TopRight takes oBR and BottomRight takes
// oTR.
const Rect& SlotRenderer::OuterCornerRect(Side side) const {
    if (IsStraight(side)) throw std::invalid_argument("The side is straight");
    return Y(side) > 0 ? (X(side) > 0 ? oBR : oBL) : (X(side) > 0 ? oTR : oTL);
}
const Rect& SlotRenderer::InnerCornerRect(Side side) const {
    if (IsStraight(side)) throw std::invalid_argument("The side is straight");
    return Y(side) > 0 ? (X(side) > 0 ? iTL : iTR) : (X(side) > 0 ? iBL : iBR);
}
// AddStrips asks for the mirrored side, so the strip on a right edge is drawn with BL.
const Rect& SlotRenderer::BorderRect(Side side) const {
    if (!IsStraight(side)) throw std::invalid_argument("The side is not straight");
    return X(side) != 0 ? (X(side) > 0 ? BR : BL) : (Y(side) > 0 ? BT : BB);
}
float SlotRenderer::BorderSize(Side side) const {
    switch (side) {
        case Side::Right:
            return sizeRight;
        case Side::Top:
            return sizeTop;
        case Side::Left:
            return sizeLeft;
        case Side::Bottom:
            return sizeBottom;
        default:
            return 0;
    }
}
// Meant for straight sides: a slanted one would be answered by its horizontal half alone.
float SlotRenderer::OffsetOf(Side side) const {
    return X(side) != 0 ? (X(side) > 0 ? offsetRight : offsetLeft) : (Y(side) > 0 ? offsetTop : offsetBottom);
}
bool SlotRenderer::Cell::HasNear(Side side) const {
    return std::ranges::find(near, side) != near.end();
}

void SlotRenderer::Rebuild(std::vector<Int2> cells) {
    slots = std::move(cells);
    Rebuild();
}
void SlotRenderer::LoadLevel() {
    Rebuild(AbilityUseRange::GetRange(1)->Slots);
}
void SlotRenderer::Clear() {
    // The empty braces choose the overload that takes a list, so slots is emptied too; a call
    // without an argument would build the old cells again.
    Rebuild({});
}

void SlotRenderer::Rebuild() {
    ++m_revision;
    // MakeCells matches faces to slots by index, so it has to begin with an empty mesh.
    m_mesh = {};
    std::vector<Cell> cells = MakeCells();
    // Comes before FindBorders, which copies the point indexes and neighbours that a split
    // changes.
    if (std::max({offsetLeft, offsetRight, offsetTop, offsetBottom}) > 0) SplitCorners(cells);
    std::vector<Border> borders = FindBorders(cells);
    // With all offsets at 0 nothing moves, so cells that touch in a corner still meet there and
    // the outline needs inner pieces at that point.
    if (!HasOffsets()) AddPinches(cells, borders);
    MoveIn(borders);
    FlatMesh outline;
    AddCorners(borders, outline);
    AddStrips(borders, outline);

    // Done while m_mesh holds nothing but cells, so the mark does not overwrite the texture places
    // of the outline.
    for (FlatMesh::Point& point : m_mesh.points)
        point.uv2 = {-1, 0};
    // The outline counts its points from 0; in the joined mesh they begin after those of the
    // cells, so each index of its faces moves up by this much.
    const int first = static_cast<int>(m_mesh.points.size());
    m_mesh.points.insert(m_mesh.points.end(), outline.points.begin(), outline.points.end());
    for (const FlatMesh::Face& face : outline.faces) {
        m_mesh.faces.push_back(
            {face.sortID, face.bl + first, face.br + first, face.tl + first, face.tr + first});
    }
    // Taken from the final positions, one unit to a cell: with a slot_offset of 10, the point (20,
    // 10) gets (2, 1). slot_offset must not be 0.
    for (FlatMesh::Point& point : m_mesh.points)
        point.uv1 = point.position.Xy() * (1 / slot_offset);
    // Higher rows first; each piece of the outline goes with its cell.
    std::ranges::stable_sort(m_mesh.faces, {}, &FlatMesh::Face::sortID);
}

// Neighbours share their corners.
std::vector<SlotRenderer::Cell> SlotRenderer::MakeCells() {
    // A step up in y outweighs a step in x as long as the cells of a set lie less than this many
    // columns apart.
    constexpr int ROW = 100;  // cells, for the order
    for (const Int2& slot : slots) {
        const Vec2 low{static_cast<float>(slot.x) * slot_offset, static_cast<float>(slot.y) * slot_offset};
        const Vec2 high{static_cast<float>(slot.x + 1) * slot_offset,
                        static_cast<float>(slot.y + 1) * slot_offset};
        // The cell (2, 1) gets 2 - 100 = -98 and (2, 0) gets 2, so the upper one sorts first.
        // Outline pieces reuse the number of their cell, and the stable sort in Rebuild keeps them
        // behind its face.
        m_mesh.AddFace(low, high, slot.x - ROW * slot.y);
    }
    m_mesh.MergePoints();
    std::vector<Cell> cells;
    // Face i belongs to slot i, as the faces were added in that order.
    for (size_t i = 0; i < slots.size(); ++i) {
        Cell& cell = cells.emplace_back(Cell{slots[i], m_mesh.faces[i], {}});
        for (const Side side : allSides) {
            if (std::ranges::find(slots, Next(cell.coord, side)) != slots.end()) cell.near.push_back(side);
        }
    }
    return cells;
}

// Cells that touch in one corner only go apart there once the outline moves in.
void SlotRenderer::SplitCorners(std::vector<Cell>& cells) {
    for (size_t i = 0; i < cells.size(); ++i) {
        // Looking upwards is enough: a pair that touches across a corner is met once, from its
        // lower cell.
        for (const Side side : {Side::TopRight, Side::TopLeft}) {
            Cell& cell = cells[i];
            // With a cell beside or above this one the corner is part of a connected shape and
            // must stay shared.
            if (!cell.HasNear(side) || cell.HasNear(Horizontal(side)) || cell.HasNear(Side::Top)) continue;
            int FlatMesh::Face::* const corner =
                side == Side::TopRight ? &FlatMesh::Face::tr : &FlatMesh::Face::tl;
            // This cell gets a copy of the point and the upper one keeps the old, so MoveIn can
            // draw them apart.
            m_mesh.points.push_back(m_mesh.points[static_cast<size_t>(cell.face.*corner)]);
            // The index is kept twice, in the mesh and in the cell's copy of its face; the borders
            // read the copy.
            m_mesh.faces[i].*corner = cell.face.*corner = static_cast<int>(m_mesh.points.size()) - 1;
            // Both cells forget each other, so FindBorders sees an ordinary outer corner on either
            // side.
            std::erase(std::ranges::find(cells, Next(cell.coord, side), &Cell::coord)->near,
                       MirrorSide(side));
            std::erase(cell.near, side);
        }
    }
}

std::vector<SlotRenderer::Border> SlotRenderer::FindBorders(const std::vector<Cell>& cells) {
    std::vector<Border> borders;
    for (const Cell& cell : cells) {
        for (const Side side : allSides) {
            if (cell.HasNear(side)) continue;
            // For a slanted side these are the two straight neighbours next to it. With both
            // missing the outline turns outwards, with both present it turns inwards, and with
            // just one it runs straight on and needs no corner piece.
            const bool isNextIn = cell.HasNear(RotateSide(side, 1)),
                       isLastIn = cell.HasNear(RotateSide(side, -1));
            if (!IsStraight(side) && isNextIn != isLastIn) continue;
            borders.push_back({cell, side, !isNextIn});
        }
    }
    return borders;
}
// Where two cells touch in one corner, the outline turns inwards on both sides of it.
void SlotRenderer::AddPinches(const std::vector<Cell>& cells, std::vector<Border>& borders) {
    // Makes a border for an empty cell beside the touching point. Only the one corner index in its
    // face is valid, which is enough because the side is slanted and AddCorners reads no other
    // point.
    const auto add = [&](const Cell& cell, Int2 step, int FlatMesh::Face::* own, int corner, Side side) {
        Cell beside{{cell.coord.x + step.x, cell.coord.y + step.y}, {.sortID = cell.face.sortID}, {}};
        beside.face.*own = corner;
        borders.push_back({beside, side, false});
    };
    using Face = FlatMesh::Face;
    for (const Cell& cell : cells) {
        // A cell above fills one of the two gaps, so neither upper corner is a bare touch.
        if (cell.HasNear(Side::Top)) continue;
        if (cell.HasNear(Side::TopRight) && !cell.HasNear(Side::Right)) {
            // For cells (0, 0) and (1, 1) the gaps are (1, 0) and (0, 1). They meet the shared
            // point with their top left and bottom right corners, and each gets an inner piece
            // there.
            add(cell, {1, 0}, &Face::tl, cell.face.tr, Side::TopLeft);
            add(cell, {0, 1}, &Face::br, cell.face.tr, Side::BottomRight);
        }
        if (cell.HasNear(Side::TopLeft) && !cell.HasNear(Side::Left)) {
            add(cell, {-1, 0}, &Face::tr, cell.face.tl, Side::TopRight);
            add(cell, {0, 1}, &Face::bl, cell.face.tl, Side::BottomLeft);
        }
    }
}

// Moves the points of m_mesh itself, so the cells shrink and the outline built afterwards follows.
// With a slot_offset of 10 and offsetRight 0.1, a right edge at x = 10 goes to 9. A corner point
// is moved once for each side it lies on, and so goes in on both axes.
void SlotRenderer::MoveIn(const std::vector<Border>& borders) {
    for (const Side side : straightSides) {
        std::vector<int> moved;
        for (const Border& border : borders) {
            if (border.side != side) continue;
            const auto [a, b] = *border.cell.face.GetBorder(side);
            for (const int point : {a, b}) {
                // Neighbours along an edge share a point; without this check it would move twice
                // and bend the edge.
                if (std::ranges::find(moved, point) != moved.end()) continue;
                moved.push_back(point);
                Vec3& place = m_mesh.points[static_cast<size_t>(point)].position;
                place.x -= static_cast<float>(X(side)) * slot_offset * OffsetOf(side);
                place.y -= static_cast<float>(Y(side)) * slot_offset * OffsetOf(side);
            }
        }
    }
}

void SlotRenderer::AddPiece(FlatMesh& outline, Vec2 centre, Vec2 size, const Rect& picture,
                            int sortID) const {
    // The outline's points are never merged: each piece has four of its own, so neighbouring
    // pieces can show different parts of the texture at the same place.
    const FlatMesh::Face& face = outline.AddFace(centre - size * 0.5f, centre + size * 0.5f, sortID);
    const auto show = [&](int point, float u, float v) {
        outline.points[static_cast<size_t>(point)].uv2 = {u, v};
    };
    show(face.bl, picture.x, picture.y);
    show(face.br, picture.XMax(), picture.y);
    show(face.tl, picture.x, picture.YMax());
    show(face.tr, picture.XMax(), picture.YMax());
}
void SlotRenderer::AddCorners(const std::vector<Border>& borders, FlatMesh& outline) const {
    for (const Side side : slantedSides) {
        // As wide as the strip on the vertical edge and as high as the one on the horizontal edge;
        // if either has no thickness there is nothing to join.
        const Vec2 size = Vec2{BorderSize(Horizontal(side)), BorderSize(Vertical(side))} * slot_offset;
        if (size.x == 0 || size.y == 0) continue;
        for (const Border& border : borders) {
            if (border.side != side) continue;
            const Vec2 corner =
                m_mesh.points[static_cast<size_t>(*border.cell.face.GetPoint(side))].position.Xy();
            // Half a piece outwards on each axis puts its inner corner on the cell's corner: with
            // a size of (2, 2) at (10, 10), the centre is (11, 11).
            const Vec2 away{static_cast<float>(X(side)) / 2, static_cast<float>(Y(side)) / 2};
            AddPiece(outline, corner + away * size, size,
                     border.outer ? OuterCornerRect(side) : InnerCornerRect(side), border.cell.face.sortID);
        }
    }
}
void SlotRenderer::AddStrips(const std::vector<Border>& borders, FlatMesh& outline) const {
    for (const Side side : straightSides) {
        const float thick = BorderSize(side) * slot_offset;
        if (thick == 0) continue;
        const Vec2 away{static_cast<float>(X(side)) / 2, static_cast<float>(Y(side)) / 2};
        for (const Border& border : borders) {
            if (border.side != side) continue;
            const auto [first, second] = *border.cell.face.GetBorder(side);
            const Vec2 a = m_mesh.points[static_cast<size_t>(first)].position.Xy(),
                       b = m_mesh.points[static_cast<size_t>(second)].position.Xy();
            const Vec2 size =
                X(side) != 0 ? Vec2{thick, std::abs(a.y - b.y)} : Vec2{std::abs(a.x - b.x), thick};
            // The strip lies outside its edge: for a right edge from (10, 0) to (10, 10) and a
            // thickness of 2, the centre is (11, 5) and the size (2, 10).
            AddPiece(outline, (a + b) * 0.5f + away * thick, size, BorderRect(MirrorSide(side)),
                     border.cell.face.sortID);
            // It ends where that of the cell round the corner lies.
            for (const int turn : {-1, 1}) {
                // A cell diagonally ahead means an inner corner piece at that end, which the full
                // strip would overlap.
                if (!border.cell.HasNear(RotateSide(side, turn))) continue;
                const Side end = RotateSide(side, 2 * turn);
                // Take cells (0, 0), (1, 0) and (0, 1), a slot_offset of 10 and sizeRight 0.2. The
                // top strip of (1, 0) begins at x = 10, where the inner piece covers 10 to 12; its
                // left end moves by 2 and it begins at 12.
                const float less = BorderSize(MirrorSide(end)) * slot_offset;
                // The last face is the strip just added, so this must run before another piece
                // joins the outline.
                const auto [c, d] = *outline.faces.back().GetBorder(end);
                for (const int point : {c, d}) {
                    Vec3& place = outline.points[static_cast<size_t>(point)].position;
                    place.x -= static_cast<float>(X(end)) * less;
                    place.y -= static_cast<float>(Y(end)) * less;
                }
            }
        }
    }
}

void ShowRange(SceneObject& range, const Actor& actor, const Vec3& position, const std::vector<Int2>& slots) {
    range.SetAngles(RANGE_ANGLES);
    // The height is sampled at the unit, so the whole range lies level at that height, a little
    // above it.
    range.SetPosition(Vec3{position.x, actor.SampleHeight(position), position.z} + RANGE_OFFSET);
    const ZoneManager* const zones = actor.GetZoneManager();
    auto* const renderer = range.Get<SlotRenderer>();
    if (!zones || !renderer) return;
    const Int2 here = zones->WorldToZone(position);
    std::vector<Int2> cells;
    // Slots count from the unit's own cell. They are shifted only for the test and stored
    // unshifted, because the object itself stands at the unit.
    for (const Int2& slot : slots) {
        if (zones->IsValidZone({here.x + slot.x, here.y + slot.y})) cells.push_back(slot);
    }
    // While a unit moves without the field's edge cutting its range differently, the list stays
    // the same and the mesh is kept; only the object moves.
    if (cells != renderer->Slots()) renderer->Rebuild(std::move(cells));
}

}  // namespace VelmorGames
