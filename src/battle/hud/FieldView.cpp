/*
 * Turns the design of a level into what is seen of it: a board of cells, the pieces on it, gates
 * and scenery, and the picture of a range. Build() first makes a plain table of cells from the
 * zones, which both the board and the scenery are made from. The pieces and gates go below `props`
 * before the scenery, which keeps clear of whatever it finds there. Afterwards AddTo() hands the
 * board to the world, and SetTarget() marks one tile. The range is painted into a texture of its
 * own, again only when its revision has changed.
 */
#include "battle/hud/FieldView.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <random>

#include "battle/level/LevelTheme.h"
#include "battle/level/Placement.h"
#include "battle/level/SlotRenderer.h"
#include "framework/util/Format.h"
#include "look/Pieces.h"
#include "look/Sheets.h"
#include "platform/graphics/Texture.h"

namespace VelmorGames {

using look::BoardLook;

namespace {
// A step sideways counts before one in depth, so (1, 1) points right. No step at all points near.
BoardLook::Arrow ArrowOf(Int2 step) {
    if (step.x != 0) return step.x > 0 ? BoardLook::Arrow::Right : BoardLook::Arrow::Left;
    return step.y > 0 ? BoardLook::Arrow::Far : BoardLook::Arrow::Near;
}

// Lanes with their arrows, platforms, and plain ground.
BoardLook LookOf(std::initializer_list<FieldPart> parts, const LevelTheme& theme) {
    // The first part sets the size for all, so there has to be one, and the others have to fit
    // into its width and height.
    const LevelDesign& design = parts.begin()->m_design;
    BoardLook look{.columns = design.Width(), .rows = design.Height(), .cloth = theme.Cloth};
    // Row after row from the nearest: with 9 columns, cell (2, 3) is number 29.
    const auto at = [&](Int2 cell) { return static_cast<size_t>(cell.y * design.Width() + cell.x); };
    look.cells.assign(static_cast<size_t>(design.Width() * design.Height()), BoardLook::Cell::Ground);
    look.arrows.assign(look.cells.size(), BoardLook::Arrow::None);
    for (const FieldPart& part : parts) {
        const ZoneManager& zones = part.m_zones;
        for (int y = 0; y < design.Height(); ++y) {
            for (int x = 0; x < design.Width(); ++x) {
                if (zones.UnitAt({x, y}).areaType == AreaType::Placement)
                    look.cells[at({x, y})] = BoardLook::Cell::Field;
            }
        }
        // Lanes come after the platforms of their part and replace them where both claim a cell.
        for (const auto& [id, lane] : zones.Lanes()) {
            const std::vector<Int2> points = zones.GetTrackPoints(id);
            for (size_t i = 0; i < points.size(); ++i) {
                // A track may have points outside the table, for which there is no entry in the
                // look.
                if (!zones.IsValidZone(points[i])) continue;
                look.cells[at(points[i])] = BoardLook::Cell::Lane;
                // Every second point has an arrow towards the next one, and the last has none, as
                // it leads nowhere. A track of five points gets them at 1 and 3, one of four at 1.
                if (i + 1 < points.size() && i % 2 == 1) {
                    look.arrows[at(points[i])] =
                        ArrowOf({points[i + 1].x - points[i].x, points[i + 1].y - points[i].y});
                }
            }
        }
    }
    return look;
}
}  // namespace

void FieldView::Build(std::initializer_list<FieldPart> parts, const LevelTheme& theme, SceneObject* props) {
    // Only the address is kept, so these zones must live until Clear() or the next Build().
    m_zones = &parts.begin()->m_zones;
    const BoardLook board = LookOf(parts, theme);
    m_board = look::Board(board);
    // The board's own origin is the middle of its nearest row.
    Object()->SetPosition({static_cast<float>(m_zones->numberOfRows) / 2, 0, 0.5f});
    for (const FieldPart& part : parts)
        PutPieces(part, theme, props);
    PutGates(parts, props);
    PutScenery(board, theme, props);
}
std::string FieldView::PieceName(const SlotContentSetting& content, Int2 cell) {
    return Format("{0}_({1}, {2})", content.Name, cell.x, cell.y);
}
// Places what the level names, both in single slots and as big objects. A name the theme doesn't
// know is left out, and so is a slot without content.
void FieldView::PutPieces(const FieldPart& part, const LevelTheme& theme, SceneObject* props) const {
    const auto put = [&](const SlotContentSetting& content, Int2 cell) {
        SceneObject* const original = theme.Find(content.Name);
        if (!original) return;
        const LevelArea room = LevelTheme::RoomOf(*original, cell);
        // Halfway between two opposite corner cells, so a piece that takes several cells stands in
        // the middle of them.
        Vec3 middle =
            (part.m_zones.ZoneToWorld(room.Position) + part.m_zones.ZoneToWorld({room.Right(), room.Up()})) *
            0.5f;
        // What a lane leads to stands in its line, whatever cells it takes.
        for (const auto& [id, lane] : part.m_zones.Lanes()) {
            const std::vector<Int2> points = part.m_zones.GetTrackPoints(id);
            // A piece one cell wide is in line already.
            if (points.empty() || room.Width() < 2) continue;
            const Int2 end = points.back();
            // The room is stretched by one row at either end, so a track that stops right before
            // or behind the piece counts too: a room of two rows from row 2 is tested as four rows
            // from row 1. Only x is moved, and if several tracks end there, the last one decides.
            if (LevelArea{{room.Left(), room.Down() - 1}, {room.Width(), room.Height() + 2}}.IsItInclude(
                    end)) {
                middle.x = part.m_zones.ZoneToWorld(end).x;
            }
        }
        SceneObject* const piece = Clone(original, props);
        piece->SetName(PieceName(content, cell));
        piece->SetPosition(middle);
    };
    for (const SlotSetting& slot : part.m_design.SlotSettings) {
        if (const SlotContentSetting* const content = slot.Current()) put(*content, slot.Position);
    }
    for (const BigObjectSetting& object : part.m_design.BigObjectSettings)
        put(object.Content, object.Position);
}
// On the bare ground, the same at each visit.
void FieldView::PutScenery(const BoardLook& board, const LevelTheme& theme, SceneObject* props) const {
    using Cell = BoardLook::Cell;
    constexpr float ROOM = 0.9f;  // around what the level has put there
    const auto cellAt = [&](int x, int y) {
        // Beyond the farthest row there is nothing to hide, so it counts as ground.
        return y < board.rows ? board.cells[static_cast<size_t>(y * board.columns + x)] : Cell::Ground;
    };
    // Gathered once before the loop, so scenery doesn't keep other scenery away.
    std::vector<Vec3> taken;
    for (const SceneObject* const piece : props->Children())
        taken.push_back(piece->Position());
    unsigned seed = 7;  // each field has its own
    // The order of the cells counts as well as their kinds. The sum may overflow, which for
    // unsigned numbers just wraps around.
    for (const Cell cell : board.cells)
        seed = seed * 31 + static_cast<unsigned>(cell);
    // The standard fixes the sequence of this generator, so the same seed gives the same scenery
    // everywhere.
    std::minstd_rand chance(seed);
    const auto roll = [&chance](int sides) {
        return static_cast<int>(chance() % static_cast<unsigned>(sides));
    };
    for (int y = 0; y < board.rows; ++y) {
        for (int x = 0; x < board.columns; ++x) {
            // Rolled for each cell, so that one lane more doesn't move all the trees.
            int kind = roll(100);
            // From 0.62 to 0.91 in size, and from 0.2 to the left to 0.19 to the right.
            const float scale = 0.62f + static_cast<float>(roll(30)) / 100;
            const float aside = static_cast<float>(roll(40)) / 100 - 0.2f;
            const Vec3 middle = m_zones->ZoneToWorld({x, y});
            // Both distances have to be short: a piece 0.8 away in x and 0.3 in z takes the cell,
            // one 0.95 away in x doesn't.
            const bool isTaken = std::ranges::any_of(taken, [&](const Vec3& place) {
                return std::abs(place.x - middle.x) < ROOM && std::abs(place.z - middle.z) < ROOM;
            });
            if (cellAt(x, y) != Cell::Ground || isTaken) continue;
            const bool isSide = x == 0 || x + 1 == board.columns,
                       isBeforeOthers = cellAt(x, y + 1) != Cell::Ground;
            for (const LevelTheme::Growth& growth : theme.Scenery) {
                const int share = isSide ? growth.AtSides : growth.Inside;
                // The shares are slices of the 100 sides of the roll. With shares of 20 and 30, a
                // roll of 35 passes the first, becomes 15 and takes the second; a roll of 60
                // passes both and leaves the cell bare.
                if (kind >= share) {
                    kind -= share;
                    continue;
                }
                if (growth.IsTall && isBeforeOthers) {
                    // At 0 the next growth with a share above 0 is taken, unless it is tall too.
                    // If none follows, the cell stays bare.
                    kind = 0;  // something low instead
                    continue;
                }
                SceneObject* const piece = SceneObject::Create("Scenery", props);
                piece->SetPosition(middle + Vec3{aside, 0, 0});
                piece->SetLocalScale({scale, scale, scale});
                piece->Add<platform::MeshRenderer>()->SetModel(growth.Prefab);
                break;
            }
        }
    }
}
// Behind the first cell of each lane; beside it where the monsters of both halves come out.
void FieldView::PutGates(std::initializer_list<FieldPart> parts, SceneObject* props) const {
    // Counts the lanes that start in a cell, so that several of them get one gate together.
    std::map<std::pair<int, int>, int> starts;
    for (const FieldPart& part : parts) {
        for (const auto& [id, lane] : part.m_zones.Lanes()) {
            const std::vector<Int2> points = part.m_zones.GetTrackPoints(id);
            if (!points.empty()) ++starts[{points.front().x, points.front().y}];
        }
    }
    for (const auto& [cell, lanes] : starts) {
        SceneObject* const gate = SceneObject::Create("Gate", props);
        // Needs two parts as well as two lanes: in a field of one part the gate stays behind the
        // cell, however many lanes start there.
        const bool isShared = parts.size() > 1 && lanes > 1;
        const Vec3 beyond = isShared ? Vec3{1, 0.1f, 0.1f} : Vec3{0, 0.1f, 0.72f};
        gate->SetPosition(m_zones->ZoneToWorld({cell.first, cell.second}) + beyond);
        gate->SetLocalScale({0.8f, 0.8f, 0.8f});
        gate->Add<platform::MeshRenderer>()->SetModel("Scenery/gate");
    }
}
// Without a board AddTo() adds nothing, and without zones SetTarget() finds no tile.
void FieldView::Clear() {
    m_zones = nullptr;
    m_board = nullptr;
}

std::optional<Vec3> FieldView::PointUnder(const platform::Ray& ray) {
    // A level or rising ray doesn't come down to the ground. This also keeps a direction of 0 out
    // of the division, such as that of the ray given while there is no camera.
    if (ray.m_direction.y >= 0) return std::nullopt;
    // The ground is the plane where y is 0: from a height of 10 with a direction of -0.5 in y, it
    // is reached after 20 directions.
    return ray.m_origin + ray.m_direction * (-ray.m_origin.y / ray.m_direction.y);
}

void FieldView::AddTo(platform::World& world) const {
    if (!m_board) return;
    world.Add(*m_board, platform::Matrix4::From(Object()->Position()));
}
// At most one tile warns at a time. No cell, or one without a tile, just ends the last warning.
void FieldView::SetTarget(std::optional<Int2> cell) {
    PlacementTile* const tile = cell && m_zones ? m_zones->UnitAt(*cell).Tile() : nullptr;
    if (m_target == tile) return;
    if (m_target) m_target->SetWarning(false);
    m_target = tile;
    if (tile) tile->SetWarning(true);
}

// Draws the mesh into a bitmap in two passes, first the filled faces and then the line over them.
// The sign of uv2.x at a face's bottom left corner tells which pass it belongs to: below 0 it is
// filled, otherwise it shows a part of the line's picture.
void RangeView::Paint(const SlotRenderer& range) const {
    constexpr float PIXELS = 64;  // for each cell
    constexpr Colour FILL = Colour::Hex(0xFFE8B4, 0.13f);
    const FlatMesh& mesh = range.Mesh();
    // Dropped first, so that an empty range leaves no old picture for AddTo().
    m_picture = nullptr;
    if (mesh.points.empty()) return;
    // The bounds take in every point, so the loops below stay within the bitmap.
    Vec2 low = mesh.points[0].position.Xy(), high = low;
    for (const FlatMesh::Point& point : mesh.points) {
        low = {std::min(low.x, point.position.x), std::min(low.y, point.position.y)};
        high = {std::max(high.x, point.position.x), std::max(high.y, point.position.y)};
    }
    m_place = {low.x, low.y, high.x - low.x, high.y - low.y};
    const float scale = PIXELS / range.SlotSize();
    // Faces that share an edge round it to the same pixel, so they meet without a gap or an
    // overlap. A range three slots wide becomes 192 pixels.
    const auto pixels = [&](float length) { return static_cast<int>(std::lround(length * scale)); };
    platform::Bitmap image(pixels(m_place.width), pixels(m_place.height));
    const platform::Bitmap& line = look::RangeLine();
    const auto cornerOf = [&](int point) { return mesh.points[static_cast<size_t>(point)].position.Xy(); };
    for (const FlatMesh::Face& face : mesh.faces) {
        if (mesh.points[static_cast<size_t>(face.bl)].uv2.x >= 0) continue;
        // Where the line turns inwards it has drawn one corner into the cell.
        const Vec2 bl = cornerOf(face.bl), br = cornerOf(face.br), tl = cornerOf(face.tl),
                   tr = cornerOf(face.tr);
        // The outermost corners count, so the fill stays a whole rectangle even if one corner has
        // been drawn in.
        const int right = pixels(std::max(br.x, tr.x) - low.x), top = pixels(std::max(tl.y, tr.y) - low.y);
        for (int y = pixels(std::min(bl.y, br.y) - low.y); y < top; ++y) {
            for (int x = pixels(std::min(bl.x, tl.x) - low.x); x < right; ++x) {
                const float fill[] = {FILL.r, FILL.g, FILL.b, FILL.a};
                // The mesh counts upwards and the bitmap downwards: in a height of 192, y 0 is row
                // 191.
                uint8_t* const pixel = image.At(x, image.height - 1 - y);
                // Fractions are cut off, so the opacity of 0.13 becomes 33.
                for (int i = 0; i < 4; ++i)
                    pixel[i] = static_cast<uint8_t>(fill[i] * 255);
            }
        }
    }
    for (const FlatMesh::Face& face : mesh.faces) {
        const FlatMesh::Point &from = mesh.points[static_cast<size_t>(face.bl)],
                              &to = mesh.points[static_cast<size_t>(face.tr)];
        if (from.uv2.x < 0) continue;
        const int x0 = pixels(from.position.x - low.x), x1 = pixels(to.position.x - low.x);
        const int y0 = pixels(from.position.y - low.y), y1 = pixels(to.position.y - low.y);
        for (int y = y0; y < y1; ++y) {
            for (int x = x0; x < x1; ++x) {
                // Taken at the middle of the pixel. Over 64 pixels u runs from 0.5/64 to 63.5/64
                // of the way and so doesn't reach the far edge, where a u of 1 would lie outside
                // the line's picture. A face without width never gets here, so nothing is divided
                // by 0.
                const float u = from.uv2.x + (to.uv2.x - from.uv2.x) * (static_cast<float>(x - x0) + 0.5f) /
                                                 static_cast<float>(x1 - x0);
                const float v = from.uv2.y + (to.uv2.y - from.uv2.y) * (static_cast<float>(y - y0) + 0.5f) /
                                                 static_cast<float>(y1 - y0);
                // Replaces all four channels instead of blending, which is why the fill has to
                // come first.
                std::copy_n(line.At(static_cast<int>(u * static_cast<float>(line.width)),
                                    static_cast<int>((1 - v) * static_cast<float>(line.height))),
                            4, image.At(x, image.height - 1 - y));
            }
        }
    }
    m_picture = std::make_shared<platform::Texture>(std::move(image), "range");
}
void RangeView::AddTo(platform::World& world) const {
    const auto* const range = Object()->Get<SlotRenderer>();
    if (!range) return;
    // The new revision is stored in the same step as it is compared, so an unchanged range isn't
    // painted again in the next frame.
    if (std::exchange(m_revision, range->Revision()) != range->Revision()) Paint(*range);
    if (!m_picture) return;
    // The bounds belong to the range's own space, so their centre is taken to the world through
    // the object, which needn't stand in the middle of its range.
    const Vec3 centre = Object()->ToWorld({m_place.Centre().x, m_place.Centre().y, 0});
    // Pictures face against their z.
    const Matrix4 place = Matrix4::From(centre, platform::Quaternion::FromAngles(Object()->Angles()),
                                        {m_place.width / 2, m_place.height / 2, -1});
    world.decals.push_back({.texture = m_picture,
                            .place = place,
                            .tint = {},
                            .glow = 1,
                            .isGround = true,
                            .queue = RenderQueue()});
}

}  // namespace VelmorGames
