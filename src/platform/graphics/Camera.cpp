/*
 * Keeps the enabled cameras in order, and turns a camera's place and settings into the lens used
 * for drawing and for converting between screen and world. WorldToScreen, ScreenRay and See start
 * from Lens, so what is picked on the screen agrees with what is drawn. See gathers the visible
 * things into a World, which RenderOnce passes to the renderer.
 */
#include "platform/graphics/Camera.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "platform/app/Application.h"
#include "platform/graphics/Drawable.h"
#include "platform/graphics/Particles.h"
#include "platform/graphics/Texture.h"
#include "platform/render/Renderer.h"
#include "platform/template/Description.h"

namespace platform {

namespace {
// Sorted by m_order and not owning: OnEnabled enters a camera through SetOrder, OnDisabled takes
// it out.
std::vector<Camera*> s_cameras;
}  // namespace

const std::vector<Camera*>& Camera::All() {
    return s_cameras;
}

// An active camera marked as main wins, even one with a target. Otherwise it is the first active
// one without a target, and null if there is none.
Camera* Camera::Main() {
    Camera* first = nullptr;
    for (Camera* camera : s_cameras) {
        if (!camera->IsActiveAndEnabled()) continue;
        if (camera->m_isMain) return camera;
        if (!first && !camera->m_target) first = camera;
    }
    return first;
}

void Camera::OnEnabled() {
    SetOrder(m_order);
}
void Camera::OnDisabled() {
    std::erase(s_cameras, this);
}

void Camera::SetOrder(int order) {
    m_order = order;
    // Taken out first, so the camera is not listed twice and its new order does not upset the
    // search in a sorted list. A disabled camera just remembers the order until OnEnabled.
    std::erase(s_cameras, this);
    if (!IsActiveAndEnabled()) return;
    // Places it after those of equal order: with 0, 1, 2 listed, another 1 goes before the 2.
    const auto place =
        std::upper_bound(s_cameras.begin(), s_cameras.end(), order,
                         [](int value, const Camera* camera) { return value < camera->m_order; });
    s_cameras.insert(place, this);
}

void Camera::Describe(Description& d) {
    d.Field("main", m_isMain).Field("orthographic", m_isOrthographic).Field("fieldOfView", m_fieldOfView);
    d.Field("orthographicSize", m_orthographicSize).Field("lift", m_lift).Field("narrowest", m_narrowest);
    d.Field("nearest", m_nearest)
        .Field("farthest", m_farthest)
        .Field("order", m_order)
        .Field("background", m_background);
    d.Field("ambient", m_light.ambient)
        .Field("keyPower", m_light.keyPower)
        .Field("keyColour", m_light.keyColour);
    d.Field("fog", m_light.fog).Field("fogNear", m_light.fogNear).Field("fogFar", m_light.fogFar);
}

Vec2 Camera::Size() const {
    if (m_target) return {static_cast<float>(m_target->Width()), static_cast<float>(m_target->Height())};
    const Int2 screen = Application::ScreenSize();
    // At least 1, because the callers divide by both sides.
    return {static_cast<float>(std::max(screen.x, 1)), static_cast<float>(std::max(screen.y, 1))};
}

WorldCamera Camera::Lens() const {
    const Affine& place = Object()->World();
    WorldCamera lens;
    lens.eye = place.m_origin;
    lens.turn = Quaternion::Look(place.m_z, place.m_y);
    // Kept below 180 degrees, where the tangent of half the angle has no bound.
    lens.fieldOfView = std::clamp(m_fieldOfView, 1.0f, 175.0f);
    lens.halfHeight = m_isOrthographic ? std::max(m_orthographicSize, 1e-3f) : 0;
    const Vec2 size = Size();
    // On a view narrower than m_narrowest, the height seen grows so that the width seen stays.
    // With 1.5 on a square view, `missing` is 1.5: a half height of 5 becomes 7.5, and 60 degrees
    // become about 82.
    if (const float missing = m_narrowest * size.y / size.x; missing > 1) {
        constexpr float HALF = 3.14159265f / 360;  // of an angle in degrees
        lens.fieldOfView = std::atan(std::tan(lens.fieldOfView * HALF) * missing) / HALF;
        lens.halfHeight *= missing;
    }
    lens.nearest = m_nearest;
    lens.farthest = m_farthest;
    lens.lift = m_lift;
    return lens;
}

Vec3 Camera::WorldToScreen(const Vec3& point) const {
    const WorldCamera lens = Lens();
    const Vec2 size = Size();
    const Vec3 seen = lens.ToClip(size.x / size.y).Project(point);
    // Measured along the viewing direction, not straight to the point; negative behind the camera.
    const float depth = Vec3::Dot(point - lens.eye, lens.turn.Rotate({0, 0, 1}));
    return {(seen.x + 1) / 2 * size.x, (seen.y + 1) / 2 * size.y, depth};
}

Ray Camera::ScreenRay(Vec2 point) const {
    const WorldCamera lens = Lens();
    const Vec2 size = Size();
    // Both are in half heights of the view: at 800 by 400, the right edge gives 1 * 800 / 400 = 2.
    const float across = (point.x / size.x * 2 - 1) * size.x / size.y, up = point.y / size.y * 2 - 1 - m_lift;
    const Vec3 forward = lens.turn.Rotate({0, 0, 1});
    if (m_isOrthographic) {
        // Orthographic rays are parallel, so the point moves the origin and not the direction.
        return {lens.eye + lens.turn.Rotate(Vec3{across, up, 0} * lens.halfHeight), forward};
    }
    const float reach = std::tan(lens.fieldOfView * 3.14159265f / 360);
    return {lens.eye, lens.turn.Rotate(Vec3{across * reach, up * reach, 1}).Normalised()};
}

Vec3 Camera::ScreenToWorld(Vec2 point, float depth) const {
    const Ray ray = ScreenRay(point);
    // A slanted ray must run further to reach the same depth: where this cosine is 0.5, depth 10
    // lies 20 along the ray.
    const float along = Vec3::Dot(ray.m_direction, Lens().turn.Rotate({0, 0, 1}));
    return ray.m_origin + ray.m_direction * (depth / along);
}

World Camera::See() const {
    World world;
    world.camera = Lens();
    world.light = m_light;
    std::vector<const Drawable*> seen;
    for (const Drawable* drawable : Drawable::All()) {
        // Destroyed ones stay listed until the frame's end.
        if (!drawable->IsActiveAndEnabled() || drawable->Object()->IsInUi()) continue;
        // The shift comes before the &, so layer 3 tests bit 3 of the mask.
        if (m_layerMask >> drawable->Object()->Layer() & 1) seen.push_back(drawable);
    }
    const auto isBelow = [](const Drawable* a, const Drawable* b) {
        return std::pair(a->SortingLayer(), a->Order()) < std::pair(b->SortingLayer(), b->Order());
    };
    if (!std::is_sorted(seen.begin(), seen.end(), isBelow)) {
        // Stable, so that drawables of equal layer and order keep their places in the list and do
        // not swap between frames.
        std::stable_sort(seen.begin(), seen.end(), isBelow);
    }
    for (const Drawable* drawable : seen)
        drawable->AddTo(world);
    AddParticles(world, m_layerMask);
    return world;
}

// Draws at once, whether or not the camera is enabled, and does nothing without a texture that can
// be drawn to.
void Camera::RenderOnce(const std::shared_ptr<Texture>& target) const {
    if (!target || !target->IsTarget()) return;
    // The target's shape counts, not the screen's.
    Renderer& renderer = Renderer::Get();
    renderer.Begin(*target, m_background);
    renderer.Draw(See());
    renderer.End();
}

}  // namespace platform
