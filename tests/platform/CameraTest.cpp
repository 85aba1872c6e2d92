/*
 * Tests how a camera maps between screen and world, what it gathers to draw, and which camera
 * counts as the main one. Most checks read the lists that See returns and need no drawing; one
 * renders into a small texture and looks at its pixels. Every test starts the platform anew with a
 * clock that moves only when it is advanced, and with one camera in the scene.
 */
#include "platform/graphics/Camera.h"

#include <gtest/gtest.h>

#include "look/StandIns.h"
#include "platform/app/Application.h"
#include "platform/app/Platform.h"
#include "platform/graphics/Drawable.h"
#include "platform/graphics/Texture.h"
#include "platform/object/Scenes.h"

namespace platform {
namespace {

class CameraTest : public testing::Test {
protected:
    void SetUp() override {
        // The device outlives a test, and one of them changes the screen size, so it is set again
        // each time.
        Application::Device().m_screenSize = {540, 960};
        Services services;
        services.m_clock = m_clock = std::make_shared<ManualClock>();
        Platform::Start(services);
        m_object = SceneObject::Create("camera");
        m_camera = m_object->Add<Camera>();
    }
    void TearDown() override { Platform::Stop(); }

    std::shared_ptr<ManualClock> m_clock;
    SceneObject* m_object = nullptr;
    Camera* m_camera = nullptr;
};

TEST_F(CameraTest, RaysLeadToWhatIsSeen) {
    struct Case {
        const char* m_what;
        bool m_isOrthographic;
        float m_lift;
        Vec3 m_angles;
    };
    const Case cases[] = {
        {"level", false, 0, {0, 0, 0}},
        {"down at the field, picture raised", false, 0.155f, {47, 0, 0}},
        {"tilted", false, 0, {20, 130, 15}},
        {"without perspective", true, 0.2f, {90, 0, 0}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_what);
        m_object->SetPosition({1, 18, -12});
        m_object->SetAngles(c.m_angles);
        m_camera->SetOrthographic(c.m_isOrthographic);
        m_camera->SetLift(c.m_lift);
        for (const Vec2 point : {Vec2{270, 480}, Vec2{10, 900}, Vec2{500, 33}}) {
            // There and back: a screen point is placed 7.5 deep in the world, and projecting it
            // must give the same point and depth. Besides the middle, points near two corners are
            // tried, where a wrong angle or lift shows most.
            const Vec3 world = m_camera->ScreenToWorld(point, 7.5f);
            const Vec3 back = m_camera->WorldToScreen(world);
            EXPECT_NEAR(back.x, point.x, 0.05f);
            EXPECT_NEAR(back.y, point.y, 0.05f);
            EXPECT_NEAR(back.z, 7.5f, 1e-3f);
        }
    }
    m_object->SetAngles({0, 90, 0});
    m_camera->SetOrthographic(false);
    m_camera->SetLift(0);
    // Turned by 90 degrees about the upright axis, the camera looks along x, and so does the ray
    // through the middle of the screen.
    EXPECT_GT(m_camera->ScreenRay({270, 480}).m_direction.x, 0.999f);
    // The camera stands at (1, 18, -12), so this point is 8 ahead and 1 higher. It comes out above
    // 480 because screen y grows upwards.
    EXPECT_GT(m_camera->WorldToScreen({9, 19, -12}).y, 480) << "up is up";
    EXPECT_LT(m_camera->WorldToScreen({-9, 18, -12}).z, 0) << "behind it";

    // The limit is 0.5625, while 540 by 1200 is only 0.45. The view must then keep its width, so a
    // point on the left edge stays at x 0.
    m_camera->SetNarrowest(540.0f / 960);
    const Vec3 atTheSide = m_camera->ScreenToWorld({0, 480}, 5);
    Application::Device().m_screenSize = {540, 1200};
    EXPECT_NEAR(m_camera->WorldToScreen(atTheSide).x, 0, 0.05f) << "still seen";
}

TEST_F(CameraTest, SeesActiveModelsOnItsLayers) {
    SceneObject* const hero = SceneObject::Create("hero");
    hero->SetPosition({0, 0, 5});
    hero->Add<MeshRenderer>()->SetModel("Heroes/bruna");
    EXPECT_EQ(m_camera->See().solids.size(), 1u);
    hero->SetActive(false);
    EXPECT_TRUE(m_camera->See().solids.empty());
    hero->SetActive(true);
    hero->SetLayer(9);
    // Each layer is one bit: first all but layer 9 are seen, then layer 9 alone.
    m_camera->SetLayerMask(~(1u << 9));
    EXPECT_TRUE(m_camera->See().solids.empty());
    m_camera->SetLayerMask(1u << 9);

    const auto target = Texture::Target(60, 60);
    m_camera->SetBackground(Colour::Hex(0x00FF00));
    m_camera->RenderOnce(target);
    const Bitmap image = target->Read({0, 0, 60, 60});
    // The first channel of pure green is 0, so in the middle only the model can raise it.
    EXPECT_EQ(image.At(1, 1)[0], 0);
    EXPECT_GT(image.At(30, 26)[0], 100) << "bone in the middle";

    // Out of sight right after Destroy, with no frame run in between.
    hero->Destroy();
    EXPECT_TRUE(m_camera->See().solids.empty());
}

TEST_F(CameraTest, EffectsAreBoundToModelsAndSeen) {
    SceneObject* const hero = Clone(look::MakeModelTemplate("Heroes/bruna").get(), nullptr);
    // Taken before the effects are added, since the model may bring decals of its own.
    const size_t pictures = m_camera->See().decals.size();
    SceneObject* const head = hero->FindDeep("Head");
    ASSERT_NE(head, nullptr);
    EXPECT_GT(head->Position().y, 0.6f);
    EXPECT_GT(look::MakeModelTemplate("Monsters/evil_bat")->FindDeep("Signs")->LocalPosition().y, 0.45f)
        << "they fly with it";
    Clone(look::MakeEffectTemplate("Effects/stun").get(), head);
    SceneObject* const fire =
        Clone(look::MakeEffectTemplate("Effects/burning").get(), hero->FindDeep("Body"));
    // 400 ms in all, time for the fire to give off its glows.
    for (int i = 0; i < 20; ++i) {
        m_clock->Advance(TimeSpan::FromMs(20));
        Platform::RunFrame();
    }
    EXPECT_EQ(m_camera->See().decals.size(), pictures + 1) << "the sign of the status";
    EXPECT_GT(m_camera->See().glows.size(), 3u);
    fire->Destroy();
    EXPECT_TRUE(m_camera->See().glows.empty());
}

TEST_F(CameraTest, TheMainOneIsMarkedOrFirst) {
    EXPECT_EQ(Camera::Main(), m_camera);
    Camera* const behind = SceneObject::Create("other")->Add<Camera>();
    // The lowest order comes first. A camera that draws into a texture is passed over, and so is
    // one whose object is inactive.
    behind->SetOrder(-1);
    EXPECT_EQ(Camera::Main(), behind);
    behind->SetTarget(Texture::Target(8, 8));
    EXPECT_EQ(Camera::Main(), m_camera);
    m_object->SetActive(false);
    EXPECT_EQ(Camera::Main(), nullptr);
}

}  // namespace
}  // namespace platform
