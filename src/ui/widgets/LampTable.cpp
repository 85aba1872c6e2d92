/*
 * Builds a small night scene around a crystal and paints the glow that hangs over it. OnCreated
 * gathers the board and the models once, placed in units of one cell with the crystal at zero.
 * AddTo then scales and moves them to where the owner stands, and sets the world's lamp, fog and
 * dim light to match. The glow is apart from that: OnUpdate counts time in whole steps, and Paint
 * works out each spark from the step alone, so no spark has a state of its own.
 */
#include "ui/widgets/LampTable.h"

#include <cmath>
#include <string_view>
#include <utility>

#include "look/Pieces.h"
#include "platform/render/Palette.h"
#include "platform/render/UiPainter.h"
#include "platform/time/Time.h"

namespace VelmorGames {

using namespace platform;
using look::BoardLook;

namespace {

// --- The table

constexpr int COLUMNS = 7, ROWS = 6;
// The row that is lane from side to side, counted from 0 at the nearest. OnCreated moves the board
// by this much, which brings the row to z = 0, where the crystal stands.
constexpr float LAMP_ROW = 3;
// The nearest row first.
constexpr std::string_view LANES = "...o......o......o...ooooooo...o......o...";

struct PieceOnTable {
    std::string_view m_model;
    float m_x, m_z;  // from the crystal
    float m_size;
};
constexpr PieceOnTable PIECES[] = {
    {"Scenery/crystal", 0, 0, 1.5f},        {"Scenery/tree", -3, 1.9f, 1},
    {"Scenery/tree", 3, 1.9f, 1},           {"Heroes/isolde", -2.3f, -0.75f, 1.1f},
    {"Heroes/bruna", -1.55f, -1.55f, 1.1f}, {"Heroes/leandro", -0.55f, -2.1f, 1.1f},
    {"Heroes/vesper", 0.55f, -2.1f, 1.1f},  {"Heroes/odile", 1.55f, -1.55f, 1.1f},
    {"Heroes/corvin", 2.3f, -0.75f, 1.1f},
};

// One character is one cell, row after row, so LANES has to hold COLUMNS * ROWS = 42 of them.
BoardLook Table() {
    BoardLook table{.columns = COLUMNS, .rows = ROWS, .gap = 0.015f};
    for (const char cell : LANES)
        table.cells.push_back(cell == 'o' ? BoardLook::Cell::Lane : BoardLook::Cell::Field);
    return table;
}

// --- The light

constexpr int STEPS = 15;  // a second: sparks are slow

Rect Around(Vec2 centre, float size) {
    return {centre.x - size / 2, centre.y - size / 2, size, size};
}

}  // namespace

void LampTable::OnCreated() {
    m_pieces.push_back({look::Board(Table()), Matrix4::From({0, 0, -LAMP_ROW})});
    // Pieces in a ModelView look the way their owners do, which is away from the player.
    const Quaternion around = Quaternion::AboutAxis({0, 1, 0}, 180);
    // AddTo dereferences the models found here, so each name in PIECES must have one.
    for (const PieceOnTable& place : PIECES) {
        const Vec3 size{place.m_size, place.m_size, place.m_size};
        m_pieces.push_back(
            {look::FindModel(place.m_model), Matrix4::From({place.m_x, 0, place.m_z}, around, size)});
    }
}

void LampTable::AddTo(World& world) const {
    const Vec3 origin = Object()->Position();
    // The length of the owner's y axis is its scale, and so the size of a cell. Its rotation isn't
    // taken over.
    const float cell = Object()->World().m_y.Length();
    const Matrix4 place = Matrix4::From(origin, {}, {cell, cell, cell});
    const ModelLook standing{.groundHeight = origin.y};
    for (const Piece& piece : m_pieces)
        world.Add(*piece.m_model, place * piece.m_place, standing);

    world.light.lamp = place.Point({0, 1.5f, -0.2f});
    world.light.lampReach = 2.6f * cell;
    world.light.lampPower = 2.3f;
    world.light.keyPower = 0.14f;
    world.light.ambient = 0.27f;
    world.light.fog = palette::NIGHT_LOW;
    // Measured from the eye, so that the fog begins behind the table however far the camera is: at
    // a distance of 10 with cells of 1 it runs from 13 to 19.
    const float distance = (world.camera.eye - origin).Length();
    world.light.fogNear = distance + 3 * cell;
    world.light.fogFar = distance + 9 * cell;
}

void LampLight::OnUpdate() {
    if (std::exchange(m_step, Time::Unscaled().Us() * STEPS / 1'000'000) != m_step) MarkChanged();
}

// Only the sparks move: a glow that flickers is a new picture of half the screen.
void LampLight::Paint(UiPainter& paint, const Rect& rect) const {
    const double time = static_cast<double>(m_step) / STEPS;
    const Vec2 lamp = rect.Centre();
    const float size = rect.width;
    // Tints the glow and the sparks alike, until the PopTint at the end, which has to stay its
    // partner.
    paint.PushTint(GetColour());
    paint.Shadow(Around(lamp, size * 0.1f), size,
                 {.drop = 0, .blur = size * 0.4f, .colour = Colour::Hex(0xFFA63C, 0.42f)});
    constexpr int SPARKS = 16;
    for (int i = 0; i < SPARKS; ++i) {
        const float seed = static_cast<float>(i) * 0.618f;
        // Runs from 0 to 1 and begins again. The seed gives each spark its own start and a speed
        // of 0.11 to 0.16 lives a second, so one lasts about six to nine seconds.
        const auto life =
            static_cast<float>(std::fmod(time * (0.11f + 0.05f * std::fmod(seed, 1.0f)) + seed, 1.0));
        const float sway = static_cast<float>(std::sin(time * 0.8 + seed * 9)) * size * 0.03f;
        // Over a life the height goes from -0.28 to 0.52 of the width, seen from the centre.
        const Vec2 at = lamp + Vec2{std::sin(seed * 11) * size * 0.36f + sway, (life - 0.35f) * size * 0.8f};
        const float spark = size * (0.006f + 0.006f * std::fmod(seed * 3, 1.0f));
        // Half a sine wave: the alpha is 0 at both ends of a life and 0.8 in its middle, which
        // hides the jump back to the start.
        paint.Box(Around(at, spark),
                  BoxLook::Plain(Colour::Hex(0xFFD98A, 0.8f * std::sin(life * 3.14159f)), spark / 2));
    }
    paint.PopTint();
}

}  // namespace VelmorGames
