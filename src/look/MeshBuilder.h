#pragma once

#include <array>
#include <memory>
#include <optional>
#include <vector>

#include "platform/render/World.h"

namespace look {

using namespace platform;

// An outline in the plane, anticlockwise, with the direction that each of its points faces.
struct OutlinePoint {
    Vec2 at, normal;
};
using Outline = std::vector<OutlinePoint>;

// Corners rounded off; one radius for all, or one for each.
Outline RoundedOutline(const std::vector<Vec2>& corners, const std::vector<float>& radii, int steps = 6);
Outline CircleOutline(float radius, int points = 40, Vec2 stretch = {1, 1});

struct Finish {
    float glow = 0;       // 1 shines by itself
    float gloss = 0.25f;  // strength of highlights
};

// Makes the pieces out of rounded boxes, prisms and turned shapes.
//
// Here z points to the viewer, as a carpenter sees his work. The finished mesh is turned round into the
// world, where z leads away from him.
class MeshBuilder {
public:
    struct Band {
        float share;  // of the depth, from the front
        Colour colour;
    };
    struct Turned {
        float radius, height;
        std::optional<Colour> colour;
    };
    enum class Smooth : uint8_t { Around, Everywhere, Nowhere };

    void Box(const Matrix4& place, const Vec3& half, float radius, Colour colour, Finish finish = {},
             std::optional<Colour> top = {});
    // An outline with thickness along z. A dome makes the front bulge by so much.
    void Prism(const Matrix4& place, const Outline& outline, float depth, float bevel,
               const std::vector<Band>& bands, Finish finish = {0, 0.4f}, float dome = 0,
               std::optional<std::array<Colour, 2>> front = std::nullopt);
    // A profile turned about the y axis. `facets`: colours that the sides take in turns.
    void Lathe(const Matrix4& place, const std::vector<Turned>& profile, int sides, Colour colour,
               Finish finish = {0, 0.4f}, Smooth smooth = Smooth::Around,
               const std::vector<Colour>& facets = {});
    // A flat piece of ground.
    void Ground(const Vec2& from, const Vec2& to, float height, Colour colour);

    bool IsEmpty() const { return m_triangles.empty(); }
    std::shared_ptr<const Mesh> Take();

private:
    void Triangle(const Matrix4& place, const MeshVertex& a, const MeshVertex& b, const MeshVertex& c);
    void Quad(const Matrix4& place, const MeshVertex& a, const MeshVertex& b, const MeshVertex& c,
              const MeshVertex& d);

    std::vector<MeshVertex> m_triangles;
};

// The same turn for places: from the carpenter's view into the world.
Vec3 ToWorldAxes(const Vec3& v);
Matrix4 ToWorldAxes(const Matrix4& place);

}  // namespace look
