/*
 * Checks rotations, matrices and 2D transforms against each other and against values that can be
 * worked out by hand. Most checks send a point through a transform and compare the result, or send
 * it back through the inverse, with a tolerance for float rounding.
 */
#include <gtest/gtest.h>

#include "platform/math/Affine.h"
#include "platform/math/Affine2.h"
#include "platform/math/Matrix4.h"

namespace platform {
namespace {

void ExpectNear(const Vec3& is, const Vec3& expected, float tolerance = 1e-4f) {
    EXPECT_NEAR(is.x, expected.x, tolerance);
    EXPECT_NEAR(is.y, expected.y, tolerance);
    EXPECT_NEAR(is.z, expected.z, tolerance);
}

TEST(Quaternion, TurnsLikeTheAnglesOfObjects) {
    const Vec3 cases[] = {{0, 90, 0}, {90, 0, 0}, {0, 0, 90}, {30, 200, 340}, {270, 45, 0}, {10, 20, 30}};
    for (const Vec3& angles : cases) {
        SCOPED_TRACE(testing::Message() << angles.x << " " << angles.y << " " << angles.z);
        const Quaternion turn = Quaternion::FromAngles(angles);
        const Affine object = Affine::FromParts({}, angles, {1, 1, 1});
        const Vec3 v{0.3f, -2, 1.5f};
        ExpectNear(turn.Rotate(v), object.Direction(v));
        // The angles read back may differ, the turn may not.
        ExpectNear(Quaternion::FromAngles(turn.Angles()).Rotate(v), object.Direction(v), 2e-3f);
        ExpectNear(turn.Inverse().Rotate(turn.Rotate(v)), v);
    }
    ExpectNear(Quaternion::Look({5, 0, 0}).Rotate({0, 0, 1}), {1, 0, 0});
    ExpectNear(Quaternion::Look({0, -3, 0}).Rotate({0, 0, 1}), {0, -1, 0});
    // No direction gives no turn, rather than a division by a length of zero.
    EXPECT_EQ(Quaternion::Look({}), Quaternion());
}

TEST(Quaternion, TakesTheShortWayRound) {
    const Quaternion from = Quaternion::FromAngles({0, 350, 0}), to = Quaternion::FromAngles({0, 30, 0});
    // From 350 to 30 the short way is 40 degrees across zero, so halfway is 10; plain averaging of
    // the angles would give 190.
    ExpectNear(Quaternion::Lerp(from, to, 0.5f).Rotate({0, 0, 1}),
               Quaternion::FromAngles({0, 10, 0}).Rotate({0, 0, 1}));
}

TEST(Matrix, UndoesItself) {
    const Matrix4 place = Matrix4::From({3, -2, 7}, Quaternion::FromAngles({20, 130, 5}), {2, 0.5f, -1});
    ExpectNear((place.Inverse() * place).Point({1, 2, 3}), {1, 2, 3});
    const Matrix4 lens = Matrix4::Perspective(40, 0.5f, 0.5f, 100);
    // Dividing by depth and undoing it magnifies rounding, so this round trip gets a looser
    // tolerance.
    ExpectNear((lens.Inverse()).Project(lens.Project({0.2f, 1, 9})), {0.2f, 1, 9}, 1e-2f);
    EXPECT_EQ(Matrix4::From({}, {}, {0, 1, 1}).Inverse(), Matrix4()) << "a flat one has no inverse";
}

TEST(Affine2, CombinesFromTheInside) {
    // The rightmost factor acts first: (1, 0) is scaled to (2, 0), turned to (0, 2) and moved to
    // (10, 2). In the opposite order it would end at (0, 22).
    const Affine2 t = Affine2::Translation({10, 0}) * Affine2::Rotation(90) * Affine2::Scaling({2, 2});
    const Vec2 p = t.Apply({1, 0});
    EXPECT_NEAR(p.x, 10, 1e-5f);
    EXPECT_NEAR(p.y, 2, 1e-5f);
    const Vec2 back = t.Inverse().Apply(p);
    EXPECT_NEAR(back.x, 1, 1e-5f);
    EXPECT_NEAR(back.y, 0, 1e-5f);
}

}  // namespace
}  // namespace platform
