/*
 * Answers ray, ball, ground height and flat point queries straight from the shapes' geometry.
 * Enabled colliders and terrains stand in lists kept by their OnEnabled and OnDisabled hooks, and
 * queries walk those lists. RayCast and SphereCast share one Cast, which gives each suitable
 * collider a unit direction and keeps the nearest hit. A ball against a shape is reckoned as a ray
 * against that shape grown by the ball's radius.
 */
#include "platform/physics/Physics.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "platform/template/Description.h"

namespace platform {
namespace {

// Bare pointers that own nothing: OnDisabled must have run before a component is freed. The order
// is that of enabling, and it settles which one wins a tie or an overlap.
std::vector<Collider*> s_colliders;
std::vector<FlatCollider*> s_flatColliders;
std::vector<Terrain*> s_terrains;

float Part(const Vec3& v, int axis) {
    return axis == 0 ? v.x : axis == 1 ? v.y : v.z;
}

// Where the ray enters the box of these half sizes about the origin; none when it starts inside.
std::optional<float> EnterBox(const Vec3& origin, const Vec3& direction, const Vec3& half) {
    // -1 stands for no entry ahead; a start inside or past the box leaves `enter` negative.
    float enter = -1, leave = std::numeric_limits<float>::max();
    for (int axis = 0; axis < 3; ++axis) {
        const float from = Part(origin, axis), along = Part(direction, axis), size = Part(half, axis);
        // Parallel to this pair of faces: dividing would give infinities or NaN. The ray is either
        // outside them for good or not limited by them.
        if (std::abs(along) < 1e-12f) {
            if (std::abs(from) > size) return std::nullopt;
            continue;
        }
        // Distances to the two faces: from -5 along +1 with half size 1 they are 4 and 6. The ray
        // is in the box between the latest entry and the earliest exit of the three axes.
        const float a = (-size - from) / along, b = (size - from) / along;
        enter = std::max(enter, std::min(a, b));
        leave = std::min(leave, std::max(a, b));
    }
    return enter >= 0 && enter <= leave ? std::optional(enter) : std::nullopt;
}

Vec3 NearestOnSegment(const Vec3& a, const Vec3& b, const Vec3& point) {
    const Vec3 along = b - a;
    const float square = along.SquareLength();
    // Ends that coincide would divide by zero; the segment is then the point `a`.
    return square > 0 ? a + along * Clamp01(Vec3::Dot(point - a, along) / square) : a;
}

// The same for all points within `radius` of the segment.
std::optional<float> EnterCapsule(const Vec3& origin, const Vec3& direction, const Vec3& a, const Vec3& b,
                                  float radius) {
    // A start inside gives no hit, as with EnterBox.
    if ((origin - NearestOnSegment(a, b, origin)).SquareLength() < radius * radius) return std::nullopt;
    // Doubles: far away cameras and small shapes meet here.
    const Vec3 axis = b - a, fromA = origin - a;
    const double axisAxis = Vec3::Dot(axis, axis), axisDir = Vec3::Dot(axis, direction),
                 axisFrom = Vec3::Dot(axis, fromA);
    const double dirFrom = Vec3::Dot(direction, fromA), fromFrom = Vec3::Dot(fromA, fromA),
                 square = double{radius} * radius;
    // The quadratic for the endless cylinder about the axis, multiplied by axisAxis to avoid
    // dividing by it. It relies on a unit direction. Near zero means a ray along the axis or an
    // axis without length, where only the caps can be entered.
    const double qa = axisAxis - axisDir * axisDir;
    if (qa > 1e-9) {
        const double qb = axisAxis * dirFrom - axisFrom * axisDir;
        const double qc = axisAxis * fromFrom - axisFrom * axisFrom - square * axisAxis;
        const double root = qb * qb - qa * qc;
        // The capsule lies within the endless cylinder, so missing that misses the caps too.
        if (root < 0) return std::nullopt;
        const double t = (-qb - std::sqrt(root)) / qa, height = axisFrom + t * axisDir;
        // `height` is the place along the axis times its length squared, hence the limit axisAxis.
        // In between, the ray enters through the side; a negative t then means that the whole
        // capsule lies behind.
        if (height > 0 && height < axisAxis)
            return t >= 0 ? std::optional(static_cast<float>(t)) : std::nullopt;
    }
    // Else one of the caps.
    std::optional<float> nearest;
    for (const Vec3& centre : {a, b}) {
        const Vec3 from = origin - centre;
        // `half` is half the usual middle term, so no 4 appears. A centre 5 ahead with radius 1
        // gives half -5, root 1 and t 4.
        const double half = Vec3::Dot(direction, from), root = half * half - (Vec3::Dot(from, from) - square);
        if (root < 0) continue;
        const float t = static_cast<float>(-half - std::sqrt(root));
        if (t >= 0 && (!nearest || t < *nearest)) nearest = t;
    }
    return nearest;
}

// A ball meets a box where a ray meets the box rounded by the ball's radius: that shape is the box
// grown along one axis at a time, and a capsule about each edge.
std::optional<float> EnterRoundedBox(const Vec3& origin, const Vec3& direction, const Vec3& half,
                                     float radius) {
    const Vec3 nearest{std::clamp(origin.x, -half.x, half.x), std::clamp(origin.y, -half.y, half.y),
                       std::clamp(origin.z, -half.z, half.z)};
    // Tested for the whole shape first: a start inside one of the pieces below may be outside
    // another, whose buried surface would then count as a hit.
    if ((origin - nearest).SquareLength() < radius * radius) return std::nullopt;
    std::optional<float> first;
    const auto consider = [&](std::optional<float> t) {
        if (t && (!first || *t < *first)) first = t;
    };
    // These give the flat faces: half size 1 and radius 0.5 put the x faces at 1.5, while y and z
    // stay at 1.
    consider(EnterBox(origin, direction, half + Vec3{radius, 0, 0}));
    consider(EnterBox(origin, direction, half + Vec3{0, radius, 0}));
    consider(EnterBox(origin, direction, half + Vec3{0, 0, radius}));
    // The signs pick the four edges along each axis, twelve capsules in all. Their round ends
    // cover the corners.
    for (const float u : {-1.0f, 1.0f}) {
        for (const float v : {-1.0f, 1.0f}) {
            consider(EnterCapsule(origin, direction, half * Vec3{-1, u, v}, half * Vec3{1, u, v}, radius));
            consider(EnterCapsule(origin, direction, half * Vec3{u, -1, v}, half * Vec3{u, 1, v}, radius));
            consider(EnterCapsule(origin, direction, half * Vec3{u, v, -1}, half * Vec3{u, v, 1}, radius));
        }
    }
    return first;
}

std::optional<RayHit> Cast(const Vec3& origin, float radius, const Vec3& direction, float length,
                           uint32_t mask) {
    const Vec3 unit = direction.Normalised();
    // A direction without length hits nothing. The shapes' results are distances only because
    // `unit` has length 1.
    if (unit == Vec3{}) return std::nullopt;
    std::optional<RayHit> nearest;
    for (const Collider* collider : s_colliders) {
        // Layer 3 needs bit 3, a mask of 8. Layers must stay below 32, the width of the mask.
        if (!collider->IsActiveAndEnabled() || !((mask >> collider->Object()->Layer()) & 1)) continue;
        const std::optional<Collider::Hit> hit = collider->Cast(origin, unit, length, radius);
        if (hit && (!nearest || hit->m_distance < nearest->m_distance)) {
            // For a ball the distance is how far its centre travels, while the point lies on the
            // collider.
            nearest = RayHit{hit->m_point, hit->m_distance, collider->Object()};
        }
    }
    return nearest;
}

}  // namespace

void Collider::OnEnabled() {
    s_colliders.push_back(this);
}
void Collider::OnDisabled() {
    std::erase(s_colliders, this);
}
void FlatCollider::OnEnabled() {
    s_flatColliders.push_back(this);
}
void FlatCollider::OnDisabled() {
    std::erase(s_flatColliders, this);
}
void Terrain::OnEnabled() {
    s_terrains.push_back(this);
}
void Terrain::OnDisabled() {
    std::erase(s_terrains, this);
}

void BoxCollider::Describe(Description& d) {
    d.Field("size", m_size).Field("centre", m_centre);
}

std::optional<Collider::Hit> BoxCollider::Cast(const Vec3& origin, const Vec3& direction, float length,
                                               float radius) const {
    const Affine& world = Object()->World();
    const Vec3 x = world.m_x.Normalised(), y = world.m_y.Normalised(), z = world.m_z.Normalised();
    const Vec3 centre = world.Point(m_centre), from = origin - centre;
    // Scale goes into the half sizes and not into the ray, so distances stay in world units and
    // the ball stays round. Size 2 at scale 3 gives a half size of 3.
    const Vec3 half = Vec3{std::abs(m_size.x) * world.m_x.Length(), std::abs(m_size.y) * world.m_y.Length(),
                           std::abs(m_size.z) * world.m_z.Length()} *
                      0.5f;
    // Coordinates along the box's own axes, which must be at right angles for this to hold.
    const Vec3 localFrom{Vec3::Dot(from, x), Vec3::Dot(from, y), Vec3::Dot(from, z)};
    const Vec3 localDirection{Vec3::Dot(direction, x), Vec3::Dot(direction, y), Vec3::Dot(direction, z)};
    const std::optional<float> distance = radius > 0
                                              ? EnterRoundedBox(localFrom, localDirection, half, radius)
                                              : EnterBox(localFrom, localDirection, half);
    if (!distance || *distance > length) return std::nullopt;
    const Vec3 at = localFrom + localDirection * *distance;
    // A ball's centre stops outside the box; the nearest point of the box is where they touch.
    const Vec3 touch{std::clamp(at.x, -half.x, half.x), std::clamp(at.y, -half.y, half.y),
                     std::clamp(at.z, -half.z, half.z)};
    return Hit{centre + x * touch.x + y * touch.y + z * touch.z, *distance};
}

void CapsuleCollider::Describe(Description& d) {
    d.Field("radius", m_radius).Field("height", m_height).Field("centre", m_centre);
}

std::optional<Collider::Hit> CapsuleCollider::Cast(const Vec3& origin, const Vec3& direction, float length,
                                                   float radius) const {
    const Affine& world = Object()->World();
    const float own = std::abs(m_radius) * std::max(world.m_x.Length(), world.m_z.Length());
    // The height includes both caps: height 2 and radius 0.5 leave 0.5 each way from the centre. A
    // capsule too short for its caps becomes a ball.
    const float reach = std::max(0.0f, std::abs(m_height) * world.m_y.Length() * 0.5f - own);
    const Vec3 centre = world.Point(m_centre), up = world.m_y.Normalised() * reach;
    const std::optional<float> distance =
        EnterCapsule(origin, direction, centre - up, centre + up, own + radius);
    if (!distance || *distance > length) return std::nullopt;
    const Vec3 at = origin + direction * *distance, inside = NearestOnSegment(centre - up, centre + up, at);
    // From the axis towards the ball's centre by the capsule's own radius, which gives its surface
    // and not the ball's centre.
    return Hit{inside + (at - inside).Normalised() * own, *distance};
}

void FlatCollider::Describe(Description& d) {
    d.Field("size", m_size).Field("centre", m_centre);
}

bool FlatCollider::Contains(Vec2 point) const {
    // Takes the object's own z, as a flat point has none. In local units size and centre follow
    // the object's turn and scale; the edges count as inside.
    const Vec3 local = Object()->ToLocal({point.x, point.y, Object()->Position().z});
    return std::abs(local.x - m_centre.x) <= m_size.x / 2 && std::abs(local.y - m_centre.y) <= m_size.y / 2;
}

void Terrain::Describe(Description& d) {
    d.Field("size", m_size).Field("columns", m_columns).Field("heights", m_heights);
}

std::optional<float> Terrain::HeightAt(float x, float z) const {
    const Vec3 corner = Object()->Position();
    const float u = (x - corner.x) / m_size.x, v = (z - corner.z) / m_size.y;
    // Put as a negation so that NaN, such as 0 / 0 with a size of zero, also ends here.
    if (!(u >= 0 && u <= 1 && v >= 0 && v <= 1)) return std::nullopt;
    const int columns = std::max(m_columns, 1), rows = static_cast<int>(m_heights.size()) / columns;
    // Too few heights for one full row count as flat ground.
    if (rows == 0) return 0.0f;
    // With 5 columns, u = 0.6 gives 2.4: column 2 and 0.4 of the way to column 3.
    const float column = u * static_cast<float>(columns - 1), row = v * static_cast<float>(rows - 1);
    const int c = static_cast<int>(column), r = static_cast<int>(row);
    const auto height = [&](int atRow, int atColumn) {
        // Heights lie row by row: with 5 columns, row 2 and column 3 are entry 13. At the far
        // edges r + 1 and c + 1 pass the end, so the last entry stands in.
        return m_heights[static_cast<size_t>(std::min(atRow, rows - 1) * columns +
                                             std::min(atColumn, columns - 1))];
    };
    const float across = column - static_cast<float>(c), down = row - static_cast<float>(r);
    return Lerp(Lerp(height(r, c), height(r, c + 1), across),
                Lerp(height(r + 1, c), height(r + 1, c + 1), across), down);
}

std::optional<RayHit> Physics::RayCast(const Vec3& origin, const Vec3& direction, float length,
                                       uint32_t mask) {
    // With radius 0 boxes take the plain ray test and capsules keep their own radius.
    return Cast(origin, 0, direction, length, mask);
}

std::optional<RayHit> Physics::SphereCast(const Vec3& origin, float radius, const Vec3& direction,
                                          float length, uint32_t mask) {
    return Cast(origin, radius, direction, length, mask);
}

std::optional<float> Physics::GroundHeight(float x, float z) {
    for (const Terrain* terrain : s_terrains) {
        if (!terrain->IsActiveAndEnabled()) continue;
        // The first terrain that covers the place answers, even if another there is higher.
        if (const std::optional<float> height = terrain->HeightAt(x, z)) return height;
    }
    return std::nullopt;
}

FlatCollider* Physics::PickFlat(Vec2 point) {
    for (FlatCollider* collider : s_flatColliders) {
        if (collider->IsActiveAndEnabled() && collider->Contains(point)) return collider;
    }
    return nullptr;
}

}  // namespace platform
