/*
 * Fills a World with the pieces, light and camera for two scenes, a village and a battle. Each
 * builder aims the camera, lists the board's cells row by row with the nearest row first, adds the
 * board and then sets models on it by address. One unit is one cell, x = 0 is the middle column
 * and z grows away from the viewer. The painted screens project points of these worlds, so what is
 * moved here has to be moved there as well.
 */
#include <array>
#include <cmath>
#include <set>
#include <string>
#include <tuple>
#include <utility>
#include <vector>

#include "gallery/Scenes.h"
#include "look/Pieces.h"

namespace gallery {

using namespace platform;
using namespace look;

namespace {

// Turns the camera from eye towards target. The two must differ, since the direction is their
// difference.
void Look(World& world, Vec3 eye, Vec3 target, float fieldOfView, float lift) {
    world.camera.eye = eye;
    world.camera.turn = Quaternion::Look(target - eye);
    world.camera.fieldOfView = fieldOfView;
    world.camera.lift = lift;
}

// The height comes last because most pieces stand on the ground. The address has to name a model
// that exists, as the result of FindModel is used without a test.
void Put(World& world, std::string_view address, float x, float z, float size = 1, float yaw = 0,
         float y = 0) {
    world.Add(*FindModel(address),
              Matrix4::From({x, y, z}, Quaternion::FromAngles({0, yaw, 0}), {size, size, size}));
}

void Sparks(World& world, float z, float low, float step, int count, float spread) {
    for (int i = 0; i < count; ++i) {
        // 2.4 radians is close to the golden angle, so neighbours in the count land on far sides
        // of the ring and don't form spokes. Radius, height and size repeat after 5, 7 and 3
        // sparks and so come together again only after 105. In the village spark 6 has radius 0.35
        // + 0.25 = 0.6 and height 1.4 + 3 = 4.4.
        const float a = static_cast<float>(i) * 2.4f, radius = 0.35f + static_cast<float>(i % 5) * spread;
        const float size = 0.045f + 0.02f * static_cast<float>(i % 3);
        world.glows.push_back(
            {{std::cos(a) * radius, low + static_cast<float>(i % 7) * step, z - std::sin(a) * radius},
             {size, size},
             Colour::Hex(0xFFC86A, 0.9f)});
    }
}

}  // namespace

void BuildVillage(World& world) {
    Look(world, {0, 15.2f, -14.6f}, {0, 0, 4.1f}, 31.4f, 0.13f);
    // The lamp hangs at the crystal, which stands at z = 4.1, so the light seems to come from it.
    world.light.lamp = {0, 2, 4.2f};
    world.light.lampPower = 1.7f;
    world.light.lampReach = 3.3f;
    world.light.ambient = 0.74f;
    world.light.fog = Colour::Hex(0x0F1F28);
    // The eye is about 24.1 from the point it looks at, so the fog begins around the middle of the
    // village and thickens behind it.
    world.light.fogNear = 24;
    world.light.fogFar = 44;

    // Pairs of column and row, for the short paths to the doors; the long column and the cross
    // street are found by the rule below.
    const std::set<std::pair<int, int>> lanes = {{2, 4}, {4, 4}, {2, 6}, {4, 6}, {1, 8}, {2, 8},
                                                 {4, 8}, {5, 8}, {1, 2}, {2, 2}, {4, 2}, {5, 2}};
    BoardLook board{.rows = 10};
    // Ten rows of seven have to match .rows, as the cells are a plain list without positions. Row
    // 9 goes in first.
    for (int row = 9; row >= 0; --row) {
        for (int column = 0; column < 7; ++column) {
            const bool isLane =
                column == 3 || (row == 5 && column > 0 && column < 6) || lanes.contains({column, row});
            board.cells.push_back(isLane ? BoardLook::Cell::Lane : BoardLook::Cell::Field);
        }
    }
    // Made on the first call and kept until the program ends, so later calls share it. That works
    // because the cells are the same each time.
    static const auto ground = Board(board);
    world.Add(*ground, {});
    Put(world, "Scenery/crystal", 0, 4.1f, 1.35f);
    Put(world, "Scenery/house", -2.2f, 7.25f, 1.08f, -4.6f);
    Put(world, "Scenery/tower", 2.3f, 8);
    Put(world, "Scenery/inn", -2.3f, 4.2f, 1.05f, -5.7f);
    Put(world, "Scenery/stall", 2.35f, 4.1f, 1.08f, 6.9f);
    Put(world, "Scenery/post", -2.25f, 1.15f, 0.92f, -6.9f);
    Put(world, "Scenery/noticeboard", 2.3f, 1.2f, 1.25f, 8);
    Put(world, "Scenery/gate", 0, 9.74f, 1.05f, 0, 0.1f);
    // Each entry is x, z and size. Only the first one names its type, which the others take over.
    for (const auto& [x, z, size] : {std::array{-3.1f, 8.9f, 0.9f},
                                     {3.1f, 6.1f, 0.8f},
                                     {-1.1f, 8.7f, 0.7f},
                                     {3.15f, 2.7f, 0.85f},
                                     {-3.2f, -0.1f, 0.75f}})
        Put(world, "Scenery/tree", x, z, size);
    for (const auto& [x, z, size] :
         {std::array{-3.2f, 5.9f, 0.8f}, {1.15f, 9.0f, 0.7f}, {3.2f, -0.1f, 0.7f}, {1.2f, 6.3f, 0.5f}})
        Put(world, "Scenery/bush", x, z, size);
    Put(world, "Scenery/rock", -3.2f, 2.7f, 0.7f);
    const char* const lineup[] = {"Heroes/isolde", "Heroes/bruna", "Heroes/leandro", "Heroes/odile",
                                  "Heroes/corvin"};
    // One place for each name above, in a wedge whose middle hero stands nearest to the viewer.
    constexpr float places[][2] = {{-1.22f, 2.6f}, {-0.7f, 2.0f}, {0, 1.55f}, {0.7f, 2.0f}, {1.22f, 2.6f}};
    for (int i = 0; i < 5; ++i)
        Put(world, lineup[i], places[i][0], places[i][1], 0.76f);
    Sparks(world, 4.1f, 1.4f, 0.5f, 18, 0.25f);
}

void BuildBattle(World& world) {
    Look(world, {0, 18.6f, -12.6f}, {0, 0, 4.6f}, 32.6f, 0.155f);
    world.light.lamp = {0, 1.7f, -0.1f};

    // The farthest row first, as one sees it; small letters tell where a lane leads.
    const char* const map[] = {".d...d.", ".d...d.", ".rrd.d.", "...d.d.", "...d.d.", ".dll.d.",
                               ".d...d.", ".d..dl.", ".d..d..", ".rrdll.", "...C..."};
    BoardLook board;
    std::vector<Vec3> free;
    // Cells that look free on the map but are occupied: by the scenery at the end of this function
    // and by the heroes. Whoever moves one of them has to change its pair here, or a marker
    // appears under it.
    const std::set<std::pair<int, int>> taken = {{0, 0}, {6, 2}, {6, 9}, {0, 7}, {3, 0}, {0, 10},
                                                 {2, 3}, {5, 8}, {4, 2}, {2, 8}, {6, 4}, {0, 3}};
    // Column 3 is x = 0 and row 10, the nearest, is z = 0, so at(1, 2) is (-2, 0, 8). PaintBattle
    // repeats this rule for its bars and numbers.
    const auto at = [](int column, int row) {
        return Vec3{static_cast<float>(column - 3), 0, static_cast<float>(10 - row)};
    };
    for (int row = 10; row >= 0; --row) {
        for (int column = 0; column < 7; ++column) {
            const char c = map[row][column];
            // Whatever is not a dot counts as a lane, so the C under the crystal becomes a lane
            // without an arrow.
            board.cells.push_back(c == '.' ? BoardLook::Cell::Field : BoardLook::Cell::Lane);
            board.arrows.push_back(c == 'd'   ? BoardLook::Arrow::Near
                                   : c == 'l' ? BoardLook::Arrow::Left
                                   : c == 'r' ? BoardLook::Arrow::Right
                                              : BoardLook::Arrow::None);
            if (c == '.' && !taken.contains({column, row})) free.push_back(at(column, row));
        }
    }
    static const auto ground = Board(board);
    world.Add(*ground, {});
    const Vec3 target = at(3, 6);
    for (const Vec3& cell : free)
        Put(world, cell == target ? "Marks/target" : "Marks/free", cell.x, cell.z);
    Put(world, "Scenery/crystal", 0, 0.05f, 0.98f);
    // The two lanes that begin in row 0 are in these columns. That row lies at z = 10, so the
    // gates stand just behind it.
    for (const int column : {1, 5})
        Put(world, "Scenery/gate", at(column, 0).x, 10.72f, 0.8f, 0, 0.1f);
    const std::tuple<const char*, int, int> heroes[] = {{"bruna", 2, 3}, {"odile", 5, 8}, {"leandro", 4, 2},
                                                        {"pip", 2, 8},   {"brock", 6, 4}, {"corvin", 0, 3}};
    for (const auto& [name, column, row] : heroes)
        Put(world, std::string("Heroes/") + name, at(column, row).x, at(column, row).z, 0.98f);
    // Monsters take x from their lane but z freely, since they walk between cells. The bars in
    // PaintBattle repeat these places: z = 3.2 is row 6.8 there.
    Put(world, "Monsters/imp_laugh", at(1, 0).x, 9.9f);
    Put(world, "Monsters/imp_laugh", at(1, 2).x + 0.5f, 8.1f);
    Put(world, "Monsters/pumpkin_mask", 0, 6.6f);
    Put(world, "Monsters/evil_bat", at(5, 1).x, 9.1f);
    Put(world, "Monsters/evil_bat", at(5, 2).x, 8);
    Put(world, "Monsters/one_eyed", at(1, 7).x, 3.2f);
    world.Add(*MonsterStone({"golem-head", StoneShape::Boss, 0, true}), Matrix4::From({2, 0, 4.8f}));
    Sparks(world, 0, 1.1f, 0.42f, 22, 0.22f);
    // The hero under the player's finger.
    world.shadows.push_back({{0.15f, 0.03f, 3.9f}, {0.6f, 0.42f}, 0.6f});
    world.Add(*FindModel("Heroes/vesper"), Matrix4::From({0, 0.5f, 4}, {}, {1.12f, 1.12f, 1.12f}),
              {.casts = false});
    for (const auto& [name, column, row, size] : {std::tuple{"tree", 0, 0, 1.0f},
                                                  {"tree", 6, 2, 0.9f},
                                                  {"bush", 6, 9, 1.0f},
                                                  {"rock", 0, 7, 1.0f},
                                                  {"rock", 3, 0, 0.8f},
                                                  {"tree", 0, 10, 0.8f}}) {
        // These cells are also listed in taken, which keeps the markers away from them.
        Put(world, std::string("Scenery/") + name, at(column, row).x, at(column, row).z, size);
    }
}

}  // namespace gallery
