#include "features/chapter/ChapterTable.h"

namespace VelmorGames {

using namespace platform;

namespace {

constexpr float ROOM_BELOW = 300;
// How deep a cell looks to an eye that is far away: the sine of the view's tilt, which is 58 degrees.
constexpr float DEPTH = 0.848f;

}  // namespace

void ChapterTable::Describe(Description& d) {
    d.Link("land", land);
}

Vec2 ChapterTable::PlaceOf(int stage) {
    const Vec3 cell = look::StagePlace(stage);
    return {cell.x * CELL, ROOM_BELOW + cell.z * CELL * DEPTH};
}

void ChapterTable::Show(const look::ChapterLook& look) {
    if (m_model && look == m_look) return;
    m_look = look;
    m_model = look::ChapterLand(look);
    m_lamp = look::StagePlace(look.current) + Vec3{0, 1.6f, -0.2f};
}

void ChapterTable::AddTo(World& world) const {
    if (!m_model) return;
    // The table lies flat: what is higher on the screen is farther away.
    const Vec3 middle = Object()->Position(), first = land->Object()->ToWorld({0, ROOM_BELOW, 0});
    const Vec3 origin{first.x, middle.y, middle.z + (first.y - middle.y) / DEPTH};
    const float cell = land->Object()->World().m_y.Length() * CELL;
    const Matrix4 place = Matrix4::From(origin, {}, {cell, cell, cell});
    world.Add(*m_model, place, {.groundHeight = origin.y});

    world.light.lamp = place.Point(m_lamp);
    world.light.lampReach = 3.4f * cell;
    world.light.ambient = 0.66f;
    world.light.keyPower = 0.78f;
    const Vec3 ground{m_lamp.x, 0.12f, m_lamp.z};
    world.glows.push_back(
        {place.Point(ground), {1.5f * cell, 1.5f * cell}, Colour::Hex(0xFFB04A, 0.6f), true});
}

}  // namespace VelmorGames
