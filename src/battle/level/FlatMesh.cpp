/*
 * Builds a flat shape out of upright rectangles and turns it into a ground model to be drawn.
 * Faces hold places in the points list, not the points themselves, so whatever reorders the points
 * must renumber the faces too. AddFace brings four new points each time, MergePoints can then join
 * the equal ones, and ToModel spreads the triangles out into plain vertices.
 */
#include "battle/level/FlatMesh.h"

#include <algorithm>

#include "platform/render/World.h"

namespace VelmorGames {

// Right and left run upwards, top runs leftwards and bottom rightwards, so the four pairs do not
// make one walk round the face.
std::optional<std::pair<int, int>> FlatMesh::Face::GetBorder(Side side) const {
    switch (side) {
        case Side::Right:
            return std::pair(br, tr);
        case Side::Top:
            return std::pair(tr, tl);
        case Side::Left:
            return std::pair(bl, tl);
        case Side::Bottom:
            return std::pair(bl, br);
        default:
            return std::nullopt;
    }
}
std::optional<int> FlatMesh::Face::GetPoint(Side side) const {
    switch (side) {
        case Side::TopRight:
            return tr;
        case Side::TopLeft:
            return tl;
        case Side::BottomLeft:
            return bl;
        case Side::BottomRight:
            return br;
        default:
            return std::nullopt;
    }
}

// The reference holds until the next face is added, which may move the whole list.
FlatMesh::Face& FlatMesh::AddFace(platform::Vec2 low, platform::Vec2 high, int sortID) {
    const int bl = AddPoint(low.x, low.y), br = AddPoint(high.x, low.y);
    const int tl = AddPoint(low.x, high.y), tr = AddPoint(high.x, high.y);
    return faces.emplace_back(Face{sortID, bl, br, tl, tr});
}

void FlatMesh::MergePoints() {
    std::vector<Point> kept;
    std::vector<int> places;
    for (const Point& point : points) {
        const auto known = std::ranges::find(kept, point.position, &Point::position);
        // For a new place this is kept.size(), the index it takes on the next line. Two unit
        // squares side by side give 0 1 2 3 for the first and 1 4 3 5 for the second: eight points
        // become six.
        places.push_back(static_cast<int>(known - kept.begin()));
        if (known == kept.end()) kept.push_back(point);
    }
    points = std::move(kept);
    for (Face& face : faces) {
        for (int* corner : {&face.bl, &face.br, &face.tl, &face.tr})
            *corner = places[static_cast<size_t>(*corner)];
    }
}

std::vector<int> FlatMesh::Triangles() const {
    std::vector<int> triangles;
    for (const Face& face : faces) {
        for (const Triangle& triangle : {face.TriangleA(), face.TriangleB()}) {
            triangles.insert(triangles.end(), triangle.begin(), triangle.end());
        }
    }
    return triangles;
}
std::shared_ptr<const platform::Model> FlatMesh::ToModel() const {
    std::vector<platform::MeshVertex> corners;
    for (const int point : Triangles()) {
        const platform::Vec3& place = points[static_cast<size_t>(point)].position;
        // The corners of both triangles run so that their right-handed normal points up, in line
        // with the normal given here.
        corners.push_back({.position = {place.x, 0, place.y}, .normal = {0, 1, 0}});
    }
    const auto model = std::make_shared<platform::Model>();
    platform::Solid& solid = model->solids.emplace_back();
    solid.mesh = std::make_shared<platform::Mesh>(std::move(corners));
    solid.isGround = true;
    return model;
}

}  // namespace VelmorGames
