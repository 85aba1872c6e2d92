/*
 * Builds the meshes of images that aren't plain rectangles and sets children out on a circle. Both
 * BuildMesh methods turn a rectangle and its part of the texture into vertices and triangles,
 * wound clockwise, and add nothing when no area is left. Around gives the points of a circle,
 * anticlockwise from the right, to the disc, the rounded corners and RadialPathway alike.
 */
#include "ui/effects/ShapedImages.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

#include "platform/template/Description.h"

namespace VelmorGames {
namespace {

constexpr float PI = std::numbers::pi_v<float>;

Vec2 Around(float angle) {
    return {std::cos(angle), std::sin(angle)};
}

}  // namespace

// A fan of triangles around the pivot. The first corner of the rim comes again at its end.
bool CircleImage::BuildMesh(UiMesh& mesh, const Rect& rect, const Rect& uv) const {
    constexpr int SEGMENTS = 50;
    if (rect.width <= 0 || rect.height <= 0) return true;
    // With the pivot in the middle, a width of 100 gives a radius of 50.
    const float radius = rect.width * GetRect()->Pivot().x;
    const Vec2 perUnit{uv.width / rect.width, uv.height / rect.height};
    mesh.AddVertex({}, GetColour(), uv.Centre());
    for (int i = 0; i <= SEGMENTS; ++i) {
        const Vec2 at = Around(static_cast<float>(i) * 2 * PI / SEGMENTS) * radius;
        mesh.AddVertex(at, GetColour(), uv.Centre() + at * perUnit);
        // The centre is vertex 0, so rim point i is vertex i + 1 and the one before it is i. These
        // indices count from an empty mesh.
        if (i > 0) mesh.AddTriangle(i, 0, i + 1);
    }
    return true;
}

void RoundedImage::Describe(Description& d) {
    Image::Describe(d);
    d.Field("Radius", m_radius).Field("TriangleNum", m_triangleNum).Field("ClipRight", m_clipRight);
}

void RoundedImage::SetClipRight(int units) {
    m_clipRight = units;
    MarkChanged();
}

// Three upright bands, and a fan in each corner:
//
//      2 ------ 6
//    0 3 ------ 7 10
//    | |        |  |
//    1 4 ------ 8 11
//      5 ------ 9
bool RoundedImage::BuildMesh(UiMesh& mesh, const Rect& rect, const Rect& uv) const {
    const float x0 = rect.x, y0 = rect.y, xr = rect.XMax() - static_cast<float>(m_clipRight),
                y1 = rect.YMax();
    // A clip as wide as the picture or wider leaves nothing to draw.
    if (xr <= x0 || y1 <= y0) return true;
    const float r = std::max(0.0f, std::min({m_radius, (xr - x0) / 2, (y1 - y0) / 2}));
    // The corner's share of the texture. The whole picture is squeezed into the width that is
    // left, not cut off: 200 by 100 units with a clip of 100 and a radius of 20 give rx = 20 / 100
    // = 0.2 of the texture's width.
    const float rx = r / (xr - x0) * uv.width, ry = r / (y1 - y0) * uv.height;
    const float u0 = uv.x, v0 = uv.y, u1 = uv.XMax(), v1 = uv.YMax();
    const Colour colour = GetColour();
    const std::array<std::pair<Vec2, Vec2>, 12> corners{{
        {{x0, y1 - r}, {u0, v1 - ry}},
        {{x0, y0 + r}, {u0, v0 + ry}},
        {{x0 + r, y1}, {u0 + rx, v1}},
        {{x0 + r, y1 - r}, {u0 + rx, v1 - ry}},
        {{x0 + r, y0 + r}, {u0 + rx, v0 + ry}},
        {{x0 + r, y0}, {u0 + rx, v0}},
        {{xr - r, y1}, {u1 - rx, v1}},
        {{xr - r, y1 - r}, {u1 - rx, v1 - ry}},
        {{xr - r, y0 + r}, {u1 - rx, v0 + ry}},
        {{xr - r, y0}, {u1 - rx, v0}},
        {{xr, y1 - r}, {u1, v1 - ry}},
        {{xr, y0 + r}, {u1, v0 + ry}},
    }};
    for (const auto& [position, texel] : corners)
        mesh.AddVertex(position, colour, texel);
    // Two triangles for each band: left, middle, right. The squares between them at the corners
    // stay open for the fans.
    for (const auto& [a, b, c] :
         {std::array{1, 0, 3}, {1, 3, 4}, {5, 2, 6}, {5, 6, 9}, {8, 7, 10}, {8, 10, 11}})
        mesh.AddTriangle(a, b, c);

    // Against the clock from the upper right, a quarter each.
    float quarter = 0;
    // The inner corners in the order of the quarters: upper right, upper left, lower left, lower
    // right. The angles below depend on that order.
    for (const int centre : {7, 3, 4, 8}) {
        const auto [middle, texel] = corners[size_t(centre)];
        const int first = static_cast<int>(mesh.vertices.size());
        for (int j = 0; j <= m_triangleNum; ++j) {
            // With m_triangleNum at 3 the points lie 30 degrees apart, and j = 1 in the second
            // corner is at (1 + 1/3) * 90 = 120 degrees. At 0 the division is avoided and the
            // corner gets no triangle.
            const float share =
                m_triangleNum > 0 ? static_cast<float>(j) / static_cast<float>(m_triangleNum) : 0;
            const Vec2 at = Around((quarter + share) * PI / 2);
            mesh.AddVertex(middle + at * r, colour, texel + at * Vec2{rx, ry});
            if (j > 0) mesh.AddTriangle(centre, first + j, first + j - 1);
        }
        ++quarter;
    }
    return true;
}

void RoundedImage::GenerateSimpleSquareSprite(UiMesh& mesh, const Rect& rect, const Rect& uv) const {
    // The triangles below name vertices 0 to 3, so the mesh must be empty. A rectangle of 100 by
    // 60 gives a square with sides of 60, which shows the whole picture; radius and clip play no
    // part.
    mesh.Clear();
    const float half = std::min(rect.width, rect.height) / 2;
    const Vec2 centre = rect.Centre();
    mesh.AddVertex(centre + Vec2{-half, -half}, GetColour(), {uv.x, uv.y});
    mesh.AddVertex(centre + Vec2{-half, half}, GetColour(), {uv.x, uv.YMax()});
    mesh.AddVertex(centre + Vec2{half, half}, GetColour(), {uv.XMax(), uv.YMax()});
    mesh.AddVertex(centre + Vec2{half, -half}, GetColour(), {uv.XMax(), uv.y});
    mesh.AddTriangle(0, 1, 2);
    mesh.AddTriangle(2, 3, 0);
}

void RadialPathway::Describe(Description& d) {
    d.Field("m_Radius", m_radius).Field("m_StartAngle", m_startAngle);
}

void RadialPathway::CalculateRaial() {
    // Gathered first, since the angle between neighbours depends on how many take part. Four
    // children from a start angle of 90 stand at the top, left, bottom and right.
    std::vector<UiRect*> children;
    for (const SceneObject* const child : Object()->Children()) {
        UiRect* const rect = child->Rect();
        if (rect && child->IsActive() && !rect->IgnoresLayout()) children.push_back(rect);
    }
    for (size_t i = 0; i < children.size(); ++i) {
        const float share = static_cast<float>(i) / static_cast<float>(children.size());
        const Vec2 at = Around(m_startAngle * PI / 180 + share * 2 * PI) * m_radius;
        // The pivot in the middle puts the child's centre, not a corner, on the circle.
        children[i]->SetPivot({0.5f, 0.5f});
        children[i]->SetAnchors({0.5f, 0.5f}, {0.5f, 0.5f});
        children[i]->Object()->SetLocalPosition({at.x, at.y, 0});
    }
}

}  // namespace VelmorGames
