#pragma once

#include <array>
#include <memory>
#include <optional>
#include <utility>
#include <vector>

#include "framework/util/Side.h"
#include "platform/math/Vec.h"

namespace platform {
struct Model;
}

namespace VelmorGames {

// A flat shape of rectangles that may share corners, as a mesh for whoever draws it.
struct FlatMesh {
    struct Point {
        platform::Vec3 position;
        platform::Vec2 uv1, uv2;
    };
    // Three points by their places in the list.
    using Triangle = std::array<int, 3>;
    struct Face {
        int sortID = 0;
        int bl = 0, br = 0, tl = 0, tr = 0;

        Triangle TriangleA() const { return {br, bl, tl}; }
        Triangle TriangleB() const { return {tl, tr, br}; }
        // None for a slanted side.
        std::optional<std::pair<int, int>> GetBorder(Side side) const;
        // None for a straight one.
        std::optional<int> GetPoint(Side side) const;
    };

    std::vector<Point> points;
    std::vector<Face> faces;

    int AddPoint(float x, float y) {
        points.push_back({{x, y, 0}, {}, {}});
        return static_cast<int>(points.size()) - 1;
    }
    // With four points of its own.
    Face& AddFace(platform::Vec2 low, platform::Vec2 high, int sortID = 0);
    // One point for each place, in the order of their first appearance.
    void MergePoints();
    std::vector<int> Triangles() const;  // three points each
    // Lying on the ground: its y is the world's z.
    std::shared_ptr<const platform::Model> ToModel() const;
};

}  // namespace VelmorGames
