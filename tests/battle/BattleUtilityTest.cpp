/*
 * Checks the geometry, ground and logging helpers of Utility, the areas with pairs of values just
 * inside and just outside. The area tests need only a Unit at a chosen position, while the ground
 * test puts one box into a scene and the log test catches the published line.
 */
#include "battle/BattleUtility.h"

#include <gtest/gtest.h>

#include "support/TestPlatform.h"

namespace VelmorGames {
namespace {

struct Unit : IUtilityActor {
    explicit Unit(platform::Vec3 position) : m_position(position) {}
    platform::Vec3 GetPosition() const override { return m_position; }
    float GetCapsuleRadius() const override { return 0.5f; }
    uint64_t GetActorId() const override { return 12; }
    // The braces belong to the name: the expected log line keeps them, while {0} in the message
    // becomes 5.
    std::string_view GetAka() const override { return "wolf {0}"; }
    platform::Vec3 m_position;
};

TEST(Utility, TestsAreas) {
    EXPECT_FALSE(Utility::IsPointIsInLine({0, 0, 0}, {0, 0, 0}, {10, 0, 0}, 1))
        << "the ends don't belong to it";
    // The edge counts: 1 off the line is in with 1 and out with 0.99.
    EXPECT_TRUE(Utility::IsPointIsInLine({5, 0, 1}, {0, 0, 0}, {10, 0, 0}, 1));
    EXPECT_FALSE(Utility::IsPointIsInLine({5, 0, 1}, {0, 0, 0}, {10, 0, 0}, 0.99));

    const Unit high({1, 5, 0});
    // With true only the flat distance of 1 counts; with false the height of 5 makes it about 5.1.
    EXPECT_TRUE(Utility::IsPointInSphere(&high, {}, 1, true));
    EXPECT_FALSE(Utility::IsPointInSphere(&high, {}, 1, false));
    EXPECT_FALSE(Utility::IsPointInSphere(nullptr, {}, 1, true));

    const platform::Vec3 ahead{0, 0, 1};
    // The fan opens 45 degrees to each side: (1, 1.01) is at 44.7 degrees, (1, 0.99) at 45.3. Its
    // length of 5 grows by the capsule's 0.5, so 5.5 is in and 5.6 out.
    const auto isInFan = [&](platform::Vec3 position) {
        const Unit unit(position);
        return Utility::IsPointInFunShape(&unit, {}, ahead, 5, 45, 2);
    };
    EXPECT_TRUE(isInFan({1, 0, 1.01f}));
    EXPECT_FALSE(isInFan({1, 0, 0.99f}));
    EXPECT_TRUE(isInFan({0, 0, 5.5f}));
    EXPECT_FALSE(isInFan({0, 0, 5.6f}));
    EXPECT_FALSE(isInFan({0, 2.1f, 1}));
    EXPECT_TRUE(isInFan({0, 0, 0})) << "at the centre";
}

TEST(Utility, FindsTheGround) {
    test::TestPlatform platform;
    EXPECT_EQ(Utility::SampleHeight({0, 0, 0}), 0);
    platform::SceneObject* const rock = platform::SceneObject::Create("rock");
    rock->SetLayer(17);
    // Centred on the origin, it reaches from -1 to 1 across and up to y = 2.
    rock->Add<platform::BoxCollider>()->m_size = {2, 4, 2};
    EXPECT_NEAR(Utility::SampleHeight({0.5f, 0, 0.5f}), 2, 1e-4);
    EXPECT_EQ(Utility::SampleHeight({0.5f, 0, 0.5f}, Utility::MASK_WALL), 0) << "no terrain";

    EXPECT_TRUE(Utility::CheckCollision({-3, 0, 0}, {-2.9f, 0, 0}, {1, 0, 0}));
    EXPECT_FALSE(Utility::CheckCollision({-1.05f, 0, 0}, {-1.04f, 0, 0}, {1, 0, 0}))
        << "the rock is in the way";
    EXPECT_FALSE(Utility::CheckCollision({-3, 0, 0}, {-2.9f, 0.2f, 0}, {1, 0, 0})) << "too steep";
}

TEST(Utility, TracesAbilities) {
    test::TestPlatform platform;
    std::string line;
    const Subscription listener =
        DebugPublisher::Listener().Subscribe([&](const LoggerEntry& entry) { line = entry.Message; });
    const Unit unit({});
    Utility::Log(DebugLogger("x"), &unit, &unit, nullptr, "damage", "{0} points", 5);
    Subscription(listener).End();
    EXPECT_EQ(line,
              "【主动技能触发】 【damage】：【来源名称=wolf {0}, 来源ID=12, 】【目标名称=wolf {0}; "
              "目标ID=12】5 points");
}

}  // namespace
}  // namespace VelmorGames
