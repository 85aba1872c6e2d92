/*
 * Casts rays and balls at a few colliders and compares the hits with distances worked out by hand.
 * The colliders are placed, turned and scaled through their objects, and the queries follow
 * straight after, with no frame run in between.
 */
#include "platform/physics/Physics.h"

#include <cmath>

#include "Outside.h"

using namespace platform;

class PhysicsTest : public Outside {
protected:
    static BoxCollider* Box(const char* name, const Vec3& position, const Vec3& size) {
        BoxCollider* const box = SceneObject::Create(name)->Add<BoxCollider>();
        box->Object()->SetPosition(position);
        box->m_size = size;
        return box;
    }
    static std::string NameOf(const std::optional<RayHit>& hit) {
        return hit ? hit->m_object->Name() : "none";
    }
};

TEST_F(PhysicsTest, RaysFindTheNearestActiveColliderOfTheirLayers) {
    BoxCollider* const near = Box("near", {0, 0, 5}, {2, 2, 2});
    BoxCollider* const far = Box("far", {0, 0, 10}, {2, 2, 2});
    near->Object()->SetLayer(8);
    far->Object()->SetLayer(17);
    // The direction has length 2, yet the limit counts in world units: the near box begins at z =
    // 5 - 1 = 4, so a ray of 3.9 misses it. The mask 0x20100 is bit 8 plus bit 17, the layers of
    // the two boxes.
    const auto cast = [](uint32_t mask, float length = Physics::NO_LIMIT) {
        return NameOf(Physics::RayCast({0, 0, 0}, {0, 0, 2}, length, mask));
    };
    EXPECT_EQ(cast(0x20100), "near");
    EXPECT_EQ(cast(1u << 17), "far");
    EXPECT_EQ(cast(1), "none");
    EXPECT_EQ(cast(0x20100, 3.9f), "none");
    EXPECT_EQ(NameOf(Physics::RayCast({0, 0, 5}, {0, 0, 1})), "far") << "the one around the start isn't hit";
    EXPECT_EQ(NameOf(Physics::RayCast({0, 0, 0}, {0, 0, -1})), "none");
    near->SetEnabled(false);
    EXPECT_EQ(cast(0x20100), "far");
    far->Object()->Destroy();
    EXPECT_EQ(cast(0x20100), "none") << "gone at once";
}

TEST_F(PhysicsTest, CollidersTurnAndScaleWithTheirObject) {
    BoxCollider* const box = Box("box", {0, 0, 10}, {1, 1, 4});
    // Depth 4 times scale 2 is 8, so the front lies at 10 - 4 = 6. After the quarter turn the long
    // side runs along x: the front is at 10 - 0.5 = 9.5, and the box reaches 4 to each side.
    box->Object()->SetLocalScale({1, 1, 2});
    EXPECT_FLOAT_EQ(Physics::RayCast({0, 0, 0}, {0, 0, 1})->m_distance, 6);
    box->Object()->SetLocalAngles({0, 90, 0});
    EXPECT_FLOAT_EQ(Physics::RayCast({0, 0, 0}, {0, 0, 1})->m_distance, 9.5f);
    EXPECT_EQ(NameOf(Physics::RayCast({3.9f, 0, 0}, {0, 0, 1})), "box");
    EXPECT_EQ(NameOf(Physics::RayCast({4.1f, 0, 0}, {0, 0, 1})), "none");

    CapsuleCollider* const capsule = SceneObject::Create("capsule")->Add<CapsuleCollider>();
    capsule->Object()->SetPosition({0, 50, 0});
    // The scale also moves the centre, to 50 + 2 = 52. The hits put the top at 54 and the side at
    // x = -1, so the cap is a ball of radius 1 around y = 53; a ray 0.9 above that and 0.9 aside
    // passes it at a distance of 1.27.
    capsule->m_centre = {0, 1, 0};
    capsule->Object()->SetLocalScale({2, 2, 2});
    const auto down = Physics::RayCast({0, 60, 0}, {0, -1, 0});
    EXPECT_NEAR(down->m_point.y, 54, 1e-4f);
    EXPECT_NEAR(Physics::RayCast({-9, 52, 0}, {1, 0, 0})->m_distance, 8, 1e-4f);
    EXPECT_EQ(NameOf(Physics::RayCast({-9, 53.9f, 0.9f}, {1, 0, 0})), "none") << "beside the round cap";
}

TEST_F(PhysicsTest, BallsTouchFacesEdgesAndCorners) {
    Box("box", {0, 0, 0}, {2, 2, 2});
    struct Case {
        const char* m_what;
        Vec3 m_from;
        float m_distance;  // negative: passes by
        Vec3 m_point;
    };
    // The ball's centre is 0.5 past the edge, so it stops sqrt(1 - 0.25) = 0.866 before the face
    // at -1, after 8.134. Past the corner, each offset of 0.8 is less than the radius, but
    // together they make 1.13, a miss.
    const float edge = 10 - (1 + std::sqrt(1 - 0.25f));
    const Case cases[] = {
        {"face", {0, 0, -10}, 8, {0, 0, -1}},
        {"edge", {1.5f, 0, -10}, edge, {1, 0, -1}},
        {"corner", {1.5f, 1.5f, -10}, 10 - (1 + std::sqrt(0.5f)), {1, 1, -1}},
        {"past the edge", {2.1f, 0, -10}, -1, {}},
        {"past the corner only", {1.8f, 1.8f, -10}, -1, {}},
        {"starts too near", {0, 0, -1.5f}, -1, {}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_what);
        const std::optional<RayHit> hit = Physics::SphereCast(c.m_from, 1, {0, 0, 1});
        ASSERT_EQ(hit.has_value(), c.m_distance >= 0);
        if (!hit) continue;
        EXPECT_NEAR(hit->m_distance, c.m_distance, 1e-3f);
        EXPECT_LT(Vec3::Distance(hit->m_point, c.m_point), 1e-3f);
    }
}

TEST_F(PhysicsTest, GroundAndFlatColliders) {
    EXPECT_EQ(Physics::GroundHeight(0, 0), std::nullopt);
    Terrain* const terrain = SceneObject::Create("ground")->Add<Terrain>();
    terrain->Object()->SetPosition({10, 5, 10});
    terrain->m_size = {10, 10};
    EXPECT_EQ(Physics::GroundHeight(15, 15), 0.0f);
    terrain->m_columns = 2;
    // The middle of the four heights is their mean, 12 / 4 = 3. The object's own height of 5 isn't
    // added, and beyond 10 + 10 = 20 there is no ground.
    terrain->m_heights = {0, 2, 4, 6};
    EXPECT_EQ(Physics::GroundHeight(15, 15), 3.0f) << "above its own base";
    EXPECT_EQ(Physics::GroundHeight(20, 20), 6.0f);
    EXPECT_EQ(Physics::GroundHeight(20.1f, 15), std::nullopt);

    FlatCollider* const flat = SceneObject::Create("flat")->Add<FlatCollider>();
    flat->Object()->SetPosition({3, 0, 7});
    flat->Object()->SetLocalScale({2, 1, 1});
    EXPECT_EQ(Physics::PickFlat({3.9f, 0.4f}), flat);
    EXPECT_EQ(Physics::PickFlat({3.9f, 0.6f}), nullptr);
}
