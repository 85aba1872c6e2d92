/*
 * Renders the models below an object into a texture that the UI paints as a picture, and renders
 * again only when needed. DrawAll goes through the enabled views; Draw builds the world with See,
 * takes a fingerprint with LookOf and stops if the picture still fits. After a small change Follow
 * merely notes where the figure stands now, and Paint shifts and stretches the old picture to
 * match. Otherwise the world is drawn anew, with Fit making another texture when the present one
 * doesn't suit.
 */
#include "platform/ui/ModelView.h"

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

#include "platform/graphics/Drawable.h"
#include "platform/graphics/Texture.h"
#include "platform/render/Renderer.h"
#include "platform/render/UiPainter.h"
#include "platform/template/Description.h"

namespace platform {

namespace {

std::vector<ModelView*> s_modelViews;

}  // namespace

void ModelView::Describe(Description& d) {
    Graphic::Describe(d);
    d.Field("fieldOfView", m_fieldOfView).Field("tilt", m_tilt);
}

void ModelView::OnEnabled() {
    Graphic::OnEnabled();
    s_modelViews.push_back(this);
}

void ModelView::OnDisabled() {
    std::erase(s_modelViews, this);
    Graphic::OnDisabled();
}

World ModelView::See() const {
    World world;
    world.showsAllSides = true;
    // One pixel of the screen is one unit at the depth of the object.
    constexpr float RADIANS = 3.14159265f / 180;
    const Rect area = GetRect()->ScreenRect();
    const Vec3 centre{area.Centre().x, area.Centre().y, Object()->Position().z};
    // Half the window's height over the tangent of half the angle: 600 pixels at 24 degrees give
    // 300 / 0.2126, about 1411. Fog starts at eight times this, beyond the farthest plane at four
    // times.
    const float distance = area.height / 2 / std::tan(m_fieldOfView * RADIANS / 2);
    const Vec3 forward{0, -std::sin(m_tilt * RADIANS), std::cos(m_tilt * RADIANS)};
    world.camera.eye = centre - forward * distance;
    world.camera.turn = Quaternion::Look(forward);
    world.camera.fieldOfView = m_fieldOfView;
    world.camera.nearest = distance / 10;
    world.camera.farthest = distance * 4;
    world.light.lamp = centre + Vec3{0.3f, 0.35f, -0.7f} * area.height;
    world.light.lampReach = area.height * 0.8f;
    world.light.fogNear = world.light.fogFar = distance * 8;
    world.light.fogFar += 1;
    // Who stands there may bring a light of their own.
    for (const Drawable* drawable : Object()->InChildren<Drawable>()) {
        if (drawable->IsActiveAndEnabled()) drawable->AddTo(world);
    }
    return world;
}

// The same for a window that moves or grows with all that stands in it, whose light becomes its own on the
// way. 0 when nothing stands there.
uint64_t ModelView::LookOf(World& world) const {
    if (world.solids.empty() && world.decals.empty()) return 0;
    constexpr float UNITS = 32;  // of the window's height. In its steps a fingerprint sees less than a pixel
    const Rect area = GetRect()->ScreenRect();
    const float unit = std::max(area.height, 1.0f) / UNITS;
    // Rounds to 1/256 of a unit: lampReach comes to about 0.8 * 32 = 25.6 at a height of 300 as at
    // 600. Adding 0 turns negative zero, which has other bits, into plain zero.
    const auto own = [&](float length) { return std::round(length / unit * 256) / 256 + 0.0f; };
    const Vec3 centre{area.Centre().x, area.Centre().y, Object()->Position().z};
    WorldLight& light = world.light;
    const Vec3 lamp = light.lamp - centre;
    light.lamp = {own(lamp.x), own(lamp.y), own(lamp.z)};
    for (float* const length : {&light.lampReach, &light.fogNear, &light.fogFar})
        *length = own(*length);
    const uint64_t look = world.FingerprintFrom(Matrix4::From(centre, {}, {unit, unit, unit}));
    // 0 is kept for an empty window, so a fingerprint of 0 gives way to another.
    return look ? look : world.Fingerprint();
}

void ModelView::Draw() {
    const Rect area = GetRect()->ScreenRect();
    constexpr float LARGEST = 2048;
    const float scale = std::min(1.0f, LARGEST / std::max({area.width, area.height, 1.0f}));
    const auto side = [&](float length) { return std::max(static_cast<int>(std::ceil(length * scale)), 1); };
    const Int2 size{side(area.width), side(area.height)};
    // LookOf rewrites the light of the world it gets, so it works on a copy and the renderer gets
    // the other.
    World world = See(), compared = world;
    const uint64_t look = LookOf(compared);
    const bool isDrawn = look == m_look && (size == m_size || !look);
    if (!isDrawn && look && Follow(compared, look, size)) return;
    // Paint must stop shifting the picture: either the look it was made for is back, or a new one
    // is drawn below.
    if (std::exchange(m_followed, 0) != 0) MarkChanged();
    if (isDrawn) return;
    m_look = look;
    m_thing = m_thingNow = OnlyThing(compared, size);
    const PixelArea content = look ? world.Extent(size) : PixelArea();
    if (size != m_size || !m_picture || content != content.Within(m_part)) Fit(size, content);
    if (!m_picture) return;
    // The camera draws just m_part, as shares of the window: pixels 200 to 700 of 1000 become 0.2
    // and a width of 0.5.
    const Vec2 whole{static_cast<float>(size.x), static_cast<float>(size.y)};
    world.camera.part = {static_cast<float>(m_part.x0) / whole.x, static_cast<float>(m_part.y0) / whole.y,
                         static_cast<float>(m_part.x1 - m_part.x0) / whole.x,
                         static_cast<float>(m_part.y1 - m_part.y0) / whole.y};
    Renderer& renderer = Renderer::Get();
    renderer.Begin(*m_picture, {0, 0, 0, 0});
    renderer.Draw(world);
    renderer.End();
}

// Gives an empty Thing, with look 0, unless a single figure owns all solids, decals and glows and
// there are no ribbons. Otherwise the look is taken from the figure's own place; foot and size are
// its origin and the lengths of its x and y units in pixels.
ModelView::Thing ModelView::OnlyThing(const World& world, Int2 window) {
    if (world.figures.size() != 1 || !world.ribbons.empty()) return {};
    const Figure& figure = world.figures.front();
    const auto isAll = [](const auto& things, Figure::Range range) {
        return range.from == 0 && range.end == things.size();
    };
    if (!isAll(world.solids, figure.solids) || !isAll(world.decals, figure.decals) ||
        !isAll(world.glows, figure.glows))
        return {};
    const Vec2 screen{static_cast<float>(window.x), static_cast<float>(window.y)};
    const auto seen = [&](const Vec3& own) { return world.ToScreen(figure.place.Point(own), screen); };
    const Vec2 foot = seen({});
    return {world.FingerprintFrom(figure.place),
            figure.place,
            foot,
            {(seen({1, 0, 0}) - foot).Length(), (seen({0, 1, 0}) - foot).Length()}};
}

// False when it has to be drawn: it looks another way, is too far from where it was, or has come to rest.
bool ModelView::Follow(const World& world, uint64_t look, Int2 size) {
    constexpr int MOST_STILL = 20, MOST_STILL_IN_OTHER_SIZE = 3;
    constexpr float REACH = 0.08f, TURN = 0.01f;
    const uint64_t present = look * 31 + (uint64_t(size.x) << 32 | uint64_t(size.y));
    // Nothing new since the last call: the shifted picture serves until the 20th such call, or the
    // 3rd if the window's size differs from the picture's.
    if (present == m_followed)
        return ++m_stillCount < (size == m_size ? MOST_STILL : MOST_STILL_IN_OTHER_SIZE);
    const bool isSame = look == m_look;  // and only the window has grown
    if (!isSame && m_thing.look == 0) return false;
    // Measured in the picture's size and not the window's, so that both Things count the same
    // pixels. If only the window changed size, they are equal and Paint scales the picture to its
    // rectangle.
    const Thing now = isSame ? m_thing : OnlyThing(world, m_size);
    if (now.look != m_thing.look) return false;
    // All limits are taken from the picture as drawn, not from the last step, so small steps can't
    // add up unnoticed. Directions may differ by 0.01, about 0.6 degrees; with a y unit of 300
    // pixels the foot may move 24.
    for (const Vec3& axis : {Vec3{1, 0, 0}, Vec3{0, 1, 0}, Vec3{0, 0, 1}}) {
        const Vec3 before = m_thing.place.Vector(axis).Normalised();
        if (Vec3::Distance(now.place.Vector(axis).Normalised(), before) > TURN) return false;
    }
    const Vec2 change = now.size - m_thing.size;
    if (std::fabs(change.x) > m_thing.size.x * REACH || std::fabs(change.y) > m_thing.size.y * REACH ||
        (now.foot - m_thing.foot).Length() > m_thing.size.y * REACH)
        return false;
    m_thingNow = now;
    m_followed = present;
    m_stillCount = 0;
    MarkChanged();
    return true;
}

// With room for what moves a little.
void ModelView::Fit(Int2 size, const PixelArea& content) {
    // Content from 10 to 200 gets a picture from 0 to 240, cut at the window's edge. Without
    // content there is no texture and Paint draws nothing.
    constexpr int ROOM = 40;
    m_size = size;
    m_part =
        content.Count() == 0
            ? PixelArea()
            : PixelArea{content.x0 - ROOM, content.y0 - ROOM, content.x1 + ROOM, content.y1 + ROOM}.Within(
                  PixelArea::Of(size));
    m_picture = m_part.Count() == 0
                    ? nullptr
                    : Texture::FullSizeTarget(m_part.x1 - m_part.x0, m_part.y1 - m_part.y0, "models");
    MarkChanged();
}

void ModelView::DrawAll() {
    for (ModelView* view : std::vector<ModelView*>(s_modelViews)) {
        if (view->IsActiveAndEnabled()) view->Draw();
    }
}

void ModelView::Paint(UiPainter& paint, const Rect& rect) const {
    if (!m_picture) return;
    Vec2 corner{static_cast<float>(m_part.x0), static_cast<float>(m_part.y0)},
        size{static_cast<float>(m_part.x1 - m_part.x0), static_cast<float>(m_part.y1 - m_part.y0)};
    if (m_followed) {
        // Scales about the foot: if it went from 500 to 510 and the size from 300 to 315, a corner
        // at 350 lands at 510 - 150 * 1.05 = 352.5.
        const Vec2 stretch{m_thingNow.size.x / m_thing.size.x, m_thingNow.size.y / m_thing.size.y};
        corner = m_thingNow.foot + (corner - m_thing.foot) * stretch;
        size = size * stretch;
    }
    const float x = rect.width / static_cast<float>(m_size.x), y = rect.height / static_cast<float>(m_size.y);
    paint.Picture({rect.x + corner.x * x, rect.y + corner.y * y, size.x * x, size.y * y}, m_picture,
                  {0, 0, 1, 1}, GetColour());
}

}  // namespace platform
