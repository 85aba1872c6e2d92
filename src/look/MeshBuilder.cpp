/*
 * Turns simple shapes into the triangles of a mesh. Box, Prism, Lathe and Ground work out corners
 * in the shape's own axes and hand them to Quad or Triangle, where the place is applied, the z
 * axis is mirrored and the order of the corners is set. That order follows the normals, so a shape
 * may list its corners either way round, but its normals must point outwards. RoundedOutline and
 * CircleOutline make outlines fit for Prism. Triangles pile up until Take hands them over and
 * leaves the builder empty.
 */
#include "look/MeshBuilder.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <utility>

namespace look {

namespace {

constexpr float PI = 3.14159265f;

// Colours are brought to linear light here, where light can be added up: 0.5 becomes 0.22. A part
// below 0 would give no number.
MeshVertex Vertex(const Vec3& position, const Vec3& normal, const Colour& c, const Finish& finish) {
    return {position,    normal,      std::pow(c.r, 2.2f), std::pow(c.g, 2.2f), std::pow(c.b, 2.2f),
            finish.glow, finish.gloss};
}

float Part(const Vec3& v, int axis) {
    return axis == 0 ? v.x : axis == 1 ? v.y : v.z;
}
void SetPart(Vec3& v, int axis, float value) {
    (axis == 0 ? v.x : axis == 1 ? v.y : v.z) = value;
}

}  // namespace

Vec3 ToWorldAxes(const Vec3& v) {
    return {v.x, v.y, -v.z};
}

Matrix4 ToWorldAxes(const Matrix4& place) {
    Matrix4 turned = place;
    // With the columns stored one after the other, these four make up the z of every result, the
    // shift included, so the mirroring comes after the place itself.
    for (const int z : {2, 6, 10, 14})
        turned.m[z] = -turned.m[z];
    return turned;
}

Outline RoundedOutline(const std::vector<Vec2>& corners, const std::vector<float>& radii, int steps) {
    Outline outline;
    const size_t count = corners.size();
    for (size_t i = 0; i < count; ++i) {
        const Vec2 corner = corners[i], before = corners[(i + count - 1) % count],
                   behind = corners[(i + 1) % count];
        const Vec2 back = (before - corner).Normalised(), on = (behind - corner).Normalised();
        const float angle = std::acos(std::clamp(Vec2::Dot(back, on), -1.0f, 1.0f));
        // How far from the corner the arc begins: at a right angle, just the radius. Fewer radii
        // than corners are used in turn, so one can serve for all.
        float cut = radii[i % radii.size()] / std::tan(angle / 2);
        // Just under half of either side, so that neighbouring arcs don't overlap: on sides of 1,
        // a right angle's radius of 0.8 becomes 0.499.
        cut = std::min({cut, (before - corner).Length() * 0.499f, (behind - corner).Length() * 0.499f});
        const float radius = cut * std::tan(angle / 2);
        const Vec2 centre = corner + (back + on).Normalised() * (radius / std::sin(angle / 2));
        const Vec2 start = corner + back * cut - centre, end = corner + on * cut - centre;
        const float from = std::atan2(start.y, start.x);
        float turn = std::atan2(end.y, end.x) - from;
        // atan2 jumps at half a turn: from 170 to -100 degrees is -270, which becomes the 90 of
        // the arc.
        if (turn < -PI) turn += 2 * PI;
        if (turn > PI) turn -= 2 * PI;
        for (int k = 0; k <= steps; ++k) {
            const float a = from + turn * static_cast<float>(k) / static_cast<float>(steps);
            const Vec2 normal{std::cos(a), std::sin(a)};
            outline.push_back({centre + normal * radius, normal});
        }
    }
    return outline;
}

Outline CircleOutline(float radius, int points, Vec2 stretch) {
    Outline outline;
    for (int i = 0; i < points; ++i) {
        const float a = static_cast<float>(i) / static_cast<float>(points) * 2 * PI;
        const Vec2 normal{std::cos(a), std::sin(a)};
        outline.push_back({normal * radius * stretch, normal});
    }
    return outline;
}

void MeshBuilder::Triangle(const Matrix4& place, const MeshVertex& a, const MeshVertex& b,
                           const MeshVertex& c) {
    MeshVertex corners[] = {a, b, c};
    for (MeshVertex& v : corners) {
        v.position = ToWorldAxes(place.Point(v.position));
        v.normal = ToWorldAxes(place.Vector(v.normal).Normalised());
    }
    // All turn the same way round, so that the back of things need not be drawn.
    const Vec3 facing =
        Vec3::Cross(corners[1].position - corners[0].position, corners[2].position - corners[0].position);
    // Triangles without area are dropped, which the shapes rely on: two rings at one height in
    // Prism and a tip in Lathe collapse to nothing.
    if (facing.SquareLength() < 1e-16f) return;
    // This has to come after the mirroring, which turns the order round.
    if (Vec3::Dot(facing, corners[0].normal + corners[1].normal + corners[2].normal) < 0)
        std::swap(corners[1], corners[2]);
    m_triangles.insert(m_triangles.end(), std::begin(corners), std::end(corners));
}

void MeshBuilder::Quad(const Matrix4& place, const MeshVertex& a, const MeshVertex& b, const MeshVertex& c,
                       const MeshVertex& d) {
    Triangle(place, a, b, c);
    Triangle(place, a, c, d);
}

void MeshBuilder::Box(const Matrix4& place, const Vec3& half, float radius, Colour colour, Finish finish,
                      std::optional<Colour> top) {
    // The radius can't exceed the smallest half side. It must be above 0, for the corners below
    // get their normals from it.
    radius = std::min({radius, half.x, half.y, half.z}) * 0.999f;
    const Vec3 core = half - Vec3{radius, radius, radius};
    // Cuts one side: close together in the rounded ends, with one long strip between. A half side
    // of 1 and a radius of 0.05 give about -1, -0.98, -0.95, 0.95, 0.98 and 1.
    const auto steps = [&](float size) {
        std::vector<float> at;
        // As many steps as one can see: every triangle costs.
        const std::vector<float> fine{0, 0.12f, 0.35f, 0.65f, 1}, medium{0, 0.35f, 1}, coarse{0, 1};
        for (const float k : radius > 0.1f ? fine : radius > 0.03f ? medium : coarse)
            at.push_back(-size + radius * k);
        for (size_t i = at.size(); i > 0; --i)
            at.push_back(-at[i - 1]);
        return at;
    };
    for (int axis = 0; axis < 3; ++axis) {
        const int across = (axis + 1) % 3, along = (axis + 2) % 3;
        const std::vector<float> us = steps(Part(half, across)), vs = steps(Part(half, along));
        for (const float side : {-1.0f, 1.0f}) {
            // Nobody looks at the table from below.
            Vec3 facing;
            SetPart(facing, axis, side);
            if (place.Vector(facing).Normalised().y < -0.8f) continue;
            const auto corner = [&](float u, float v) {
                Vec3 p;
                SetPart(p, axis, side * Part(half, axis));
                SetPart(p, across, u);
                SetPart(p, along, v);
                // The point on the sharp box is drawn back to the core and pushed out again by the
                // radius. With half sides of 1 and a radius of 0.1, the corner (1, 1, 1) goes to
                // 0.9 and ends at 0.958 on each axis, while the flat middle stays at 1.
                const Vec3 inner{std::clamp(p.x, -core.x, core.x), std::clamp(p.y, -core.y, core.y),
                                 std::clamp(p.z, -core.z, core.z)};
                const Vec3 normal = (p - inner).Normalised();
                // The normal is still in the box's own axes, so the top colour turns with the box.
                return Vertex(inner + normal * radius, normal, top && normal.y > 0.5f ? *top : colour,
                              finish);
            };
            for (size_t i = 0; i + 1 < us.size(); ++i) {
                for (size_t j = 0; j + 1 < vs.size(); ++j) {
                    if (us[i + 1] - us[i] < 1e-6f || vs[j + 1] - vs[j] < 1e-6f) continue;
                    Quad(place, corner(us[i], vs[j]), corner(us[i + 1], vs[j]), corner(us[i + 1], vs[j + 1]),
                         corner(us[i], vs[j + 1]));
                }
            }
        }
    }
}

void MeshBuilder::Prism(const Matrix4& place, const Outline& outline, float depth, float bevel,
                        const std::vector<Band>& bands, Finish finish, float dome,
                        std::optional<std::array<Colour, 2>> front) {
    struct Ring {
        float inset, z, normalZ;
        Colour colour;
    };
    const float half = depth / 2;
    const Colour first = bands.front().colour, last = bands.back().colour;
    const int round = bevel > 0.06f ? 5 : 3;
    std::vector<Ring> rings;
    for (int k = 0; k <= round; ++k) {
        const float a = static_cast<float>(k) / static_cast<float>(round) * PI / 2;
        rings.push_back({bevel * (1 - std::sin(a)), half - bevel + bevel * std::cos(a), std::cos(a), first});
    }
    float share = 0;
    for (size_t i = 0; i + 1 < bands.size(); ++i) {
        share += bands[i].share;
        // Two rings at one height, one of each colour, keep the border sharp. Shares are of the
        // whole depth, from the front: 0.25 of a depth of 0.4 puts the border at z = 0.1. The last
        // band's share isn't read, as that band takes what is left.
        rings.push_back({0, half - depth * share, 0, bands[i].colour});
        rings.push_back({0, half - depth * share, 0, bands[i + 1].colour});
    }
    for (int k = 0; k <= round; ++k) {
        const float a = static_cast<float>(k) / static_cast<float>(round) * PI / 2;
        rings.push_back(
            {bevel * (1 - std::cos(a)), -(half - bevel) - bevel * std::sin(a), -std::sin(a), last});
    }
    const size_t count = outline.size();
    const auto corner = [&](const Ring& ring, size_t i) {
        const OutlinePoint& o = outline[i % count];
        const float side = std::sqrt(std::max(0.0f, 1 - ring.normalZ * ring.normalZ));
        const Vec2 at = o.at - o.normal * ring.inset;
        return Vertex({at.x, at.y, ring.z}, {o.normal.x * side, o.normal.y * side, ring.normalZ}, ring.colour,
                      finish);
    };
    for (size_t j = 0; j + 1 < rings.size(); ++j) {
        for (size_t i = 0; i < count; ++i) {
            Quad(place, corner(rings[j], i), corner(rings[j], i + 1), corner(rings[j + 1], i + 1),
                 corner(rings[j + 1], i));
        }
    }

    // The front and back are fans from this middle, so each edge of the outline must be in plain
    // view from it.
    Vec2 centre;
    float low = outline[0].at.y, high = low;
    for (const OutlinePoint& o : outline) {
        centre += o.at / static_cast<float>(count);
        low = std::min(low, o.at.y);
        high = std::max(high, o.at.y);
    }
    // The front, in rings towards its middle where it bulges.
    const int parts = dome > 0 ? 4 : 1;
    const auto inside = [&](size_t i, float t) {
        const MeshVertex edge = corner(rings.front(), i);
        const Vec2 reach = edge.position.Xy() - centre, at = centre + reach * t;
        const Vec2 normal = outline[i % count].normal;
        // The slope of the dome's curve, dome * (1 - t * t), which halfway out still has three
        // quarters of its height. The 0.2 keeps narrow shapes from tilting too far.
        const float slope = dome > 0 ? 2 * dome * t / std::max(0.2f, reach.Length()) : 0;
        const Colour colour =
            front ? Colour::Lerp((*front)[1], (*front)[0], (at.y - low) / (high - low)) : first;
        return Vertex({at.x, at.y, half + dome * (1 - t * t)},
                      Vec3{normal.x * slope, normal.y * slope, 1}.Normalised(), colour, finish);
    };
    for (int k = 0; k < parts; ++k) {
        const float t0 = static_cast<float>(k) / static_cast<float>(parts);
        const float t1 = static_cast<float>(k + 1) / static_cast<float>(parts);
        for (size_t i = 0; i < count; ++i) {
            if (k == 0) {
                Triangle(place, inside(i, 0), inside(i, t1), inside(i + 1, t1));
            } else {
                Quad(place, inside(i, t0), inside(i, t1), inside(i + 1, t1), inside(i + 1, t0));
            }
        }
    }
    const MeshVertex back = Vertex({centre.x, centre.y, -half}, {0, 0, -1}, last, finish);
    for (size_t i = 0; i < count; ++i)
        Triangle(place, back, corner(rings.back(), i + 1), corner(rings.back(), i));
}

void MeshBuilder::Lathe(const Matrix4& place, const std::vector<Turned>& profile, int sides, Colour colour,
                        Finish finish, Smooth smooth, const std::vector<Colour>& facets) {
    const auto across = [&](size_t j) {  // what the piece of the profile from j to j + 1 faces
        const Vec2 way{profile[j + 1].radius - profile[j].radius, profile[j + 1].height - profile[j].height};
        // A quarter turn of the way. Straight up, (0, 1), gives (1, 0), which is outwards, so the
        // profile has to run from bottom to top along its outside.
        return Vec2{way.y, -way.x}.Normalised();
    };
    const auto facing = [&](size_t piece, size_t point) {
        if (smooth != Smooth::Everywhere) return across(piece);
        const Vec2 sum =
            (point > 0 ? across(point - 1) : Vec2{}) + (point + 1 < profile.size() ? across(point) : Vec2{});
        return sum.Normalised();
    };
    const float step = 2 * PI / static_cast<float>(sides);
    for (size_t j = 0; j + 1 < profile.size(); ++j) {
        for (int i = 0; i < sides; ++i) {
            const float a0 = static_cast<float>(i) * step, a1 = a0 + step;
            const auto corner = [&](float a, size_t point) {
                const Turned& p = profile[point];
                // Both edges of a side face the way of its middle, so that it looks flat.
                const float towards = smooth == Smooth::Nowhere ? a0 + step / 2 : a;
                const Vec2 normal = facing(j, point);
                const Colour own =
                    facets.empty() ? p.colour.value_or(colour) : facets[size_t(i) % facets.size()];
                return Vertex({std::cos(a) * p.radius, p.height, std::sin(a) * p.radius},
                              {std::cos(towards) * normal.x, normal.y, std::sin(towards) * normal.x}, own,
                              finish);
            };
            Quad(place, corner(a0, j), corner(a0, j + 1), corner(a1, j + 1), corner(a1, j));
        }
    }
}

void MeshBuilder::Ground(const Vec2& from, const Vec2& to, float height, Colour colour) {
    // The y of `from` and `to` serves as z. The normal sets the order of the corners, so the two
    // may be swapped.
    const auto corner = [&](float x, float z) { return Vertex({x, height, z}, {0, 1, 0}, colour, {0, 0}); };
    Quad({}, corner(from.x, from.y), corner(to.x, from.y), corner(to.x, to.y), corner(from.x, to.y));
}

std::shared_ptr<const Mesh> MeshBuilder::Take() {
    auto mesh = std::make_shared<const Mesh>(std::move(m_triangles));
    // A vector that was moved from may hold anything, so it is emptied for the next mesh.
    m_triangles.clear();
    return mesh;
}

}  // namespace look
