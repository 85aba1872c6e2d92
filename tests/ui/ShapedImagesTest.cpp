/*
 * Builds the meshes of shaped images without painting them and compares corners, texture
 * coordinates, bounds and covered area with plain geometry. A thin subclass opens up the building
 * of the mesh, and two helpers reduce the triangles to an area and a rectangle. The last test
 * places children on a ring and reads their positions.
 */
#include <gmock/gmock.h>

#include "platform/object/UiRect.h"
#include "support/Fields.h"
#include "support/TestPlatform.h"
#include "ui/effects/ShapedImages.h"

namespace VelmorGames {
namespace {

// Gives the mesh to the test, as the image would hand it to the painter.
template <class Shape>
class Open : public Shape {
public:
    // The base class depends on the template parameter, so its members are found only through
    // this-> or Shape::. A mesh that is refused fails the test here.
    UiMesh Build(const Rect& uv = {0, 0, 1, 1}) const {
        UiMesh mesh;
        EXPECT_TRUE(this->BuildMesh(mesh, Shape::GetRect()->LocalRect(), uv));
        return mesh;
    }
};

template <class Shape>
Open<Shape>* Make(Vec2 size) {
    SceneObject* const object = SceneObject::CreateUi("image", nullptr);
    object->Rect()->SetSize(size);
    return object->Add<Open<Shape>>();
}

// Everything that the triangles cover.
float AreaOf(const UiMesh& mesh) {
    // Sums half the cross product of two sides of each triangle. The sign is dropped, so the
    // winding does not matter, but triangles that overlap count twice and make the area too large.
    float area = 0;
    for (size_t i = 0; i < mesh.triangles.size(); i += 3) {
        const auto at = [&](size_t k) { return mesh.vertices[size_t(mesh.triangles[i + k])].position; };
        const Vec2 a = at(1) - at(0), b = at(2) - at(0);
        area += std::fabs(a.x * b.y - a.y * b.x) / 2;
    }
    return area;
}

Rect BoundsOf(const UiMesh& mesh) {
    // Starts from the first vertex, so the mesh must have at least one.
    Vec2 low = mesh.vertices[0].position, high = low;
    for (const UiVertex& vertex : mesh.vertices) {
        low = {std::min(low.x, vertex.position.x), std::min(low.y, vertex.position.y)};
        high = {std::max(high.x, vertex.position.x), std::max(high.y, vertex.position.y)};
    }
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

TEST(ShapedImages, ADiscIsAsWideAsItsImage) {
    const test::TestPlatform platform;
    const UiMesh mesh = Make<CircleImage>({100, 60})->Build({0, 0, 0.5f, 1});
    // One vertex in the middle and 51 on the rim make 50 triangles, or 150 indices.
    EXPECT_EQ(mesh.vertices.size(), 52u);
    EXPECT_EQ(mesh.triangles.size(), 150u);
    EXPECT_EQ(mesh.vertices[0].uv, (Vec2{0.25f, 0.5f}));
    // The radius is half the width, 50, even though the image is only 60 high. The texture part
    // ends at 0.5, so the middle gets 0.25 and the right edge 0.5.
    EXPECT_EQ(mesh.vertices[1].position, (Vec2{50, 0}));
    EXPECT_EQ(mesh.vertices[1].uv, (Vec2{0.5f, 0.5f}));
    // Fifty straight sides cover about 7833 instead of 7854, so a tolerance of 30 is enough.
    EXPECT_NEAR(AreaOf(mesh), 3.14159f * 50 * 50, 30);
}

TEST(ShapedImages, RoundedCornersFitTheRectangle) {
    const test::TestPlatform platform;
    struct Case {
        const char* m_what;
        const char* m_radius;
        int m_clipRight;
        float m_drawnRadius, m_width;
    };
    // The radius is at most half the shorter side of what is left after the cut. Cutting 150 from
    // 200 leaves 50 by 80, so 60 becomes 25.
    const Case cases[] = {
        {"as asked", "20", 0, 20, 200},
        {"no more than half the height", "60", 0, 40, 200},
        {"cut at the right", "60", 40, 40, 160},
        {"cut to less than its height", "60", 150, 25, 50},
        {"plain", "0", 0, 0, 200},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_what);
        Open<RoundedImage>* const image = Make<RoundedImage>({200, 80});
        test::SetFields(image, {{"Radius", c.m_radius}, {"TriangleNum", "40"}});
        image->SetClipRight(c.m_clipRight);
        const UiMesh mesh = image->Build();
        EXPECT_EQ(BoundsOf(mesh), (Rect{-100, -40, c.m_width, 80}));
        // Four rounded corners lack a square of side 2r less a circle of radius r. For a radius of
        // 20 that is about 343 of 16000.
        const float missing = (4 - 3.14159f) * c.m_drawnRadius * c.m_drawnRadius;
        EXPECT_NEAR(AreaOf(mesh), c.m_width * 80 - missing, 4);
    }
}

TEST(ShapedImages, RoundedCornersShowTheirOwnPartOfTheTexture) {
    const test::TestPlatform platform;
    Open<RoundedImage>* const image = Make<RoundedImage>({200, 80});
    test::SetFields(image, {{"Radius", "20"}, {"TriangleNum", "4"}});
    // The sprite has a quarter of an atlas: nothing of its neighbours may show.
    for (const UiVertex& vertex : image->Build({0.5f, 0.5f, 0.25f, 0.25f}).vertices) {
        // The vertex as a share of the image, from 0 to 1. The middle is 0.5 and must show 0.5 +
        // 0.5 * 0.25 = 0.625 of the texture.
        const Vec2 share{(vertex.position.x + 100) / 200, (vertex.position.y + 40) / 80};
        EXPECT_NEAR(vertex.uv.x, 0.5f + share.x * 0.25f, 1e-5f);
        EXPECT_NEAR(vertex.uv.y, 0.5f + share.y * 0.25f, 1e-5f);
    }
    // One that was cut away altogether.
    image->SetClipRight(300);
    // Cutting 300 from a width of 200 leaves nothing, yet the mesh still counts as built, only
    // without triangles.
    EXPECT_TRUE(image->Build().triangles.empty());
}

TEST(ShapedImages, ChildrenStandAroundTheMiddle) {
    const test::TestPlatform platform;
    SceneObject* const ring = SceneObject::CreateUi("ring", nullptr);
    RadialPathway* const pathway = ring->Add<RadialPathway>();
    test::SetFields(pathway, {{"m_StartAngle", "90"}});
    SceneObject* const first = SceneObject::CreateUi("first", ring);
    SceneObject* const hidden = SceneObject::CreateUi("hidden", ring);
    SceneObject* const second = SceneObject::CreateUi("second", ring);
    // The hidden child takes no place on the ring. Two children stand 180 degrees apart, at 90 and
    // 270, hence y of 100 and -100; with three, the last would be at -50.
    hidden->SetActive(false);
    hidden->SetLocalPosition({7, 7, 0});
    pathway->CalculateRaial();
    EXPECT_NEAR(first->LocalPosition().y, 100, 1e-3f);
    EXPECT_NEAR(second->LocalPosition().y, -100, 1e-3f);
    EXPECT_EQ(hidden->LocalPosition(), (Vec3{7, 7, 0}));
}

}  // namespace
}  // namespace VelmorGames
