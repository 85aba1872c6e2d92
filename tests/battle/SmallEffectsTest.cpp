/*
 * Runs small visual components on a simulated platform and checks what they leave on their
 * objects, particles and drawing lists. Each test adds a component to the fixture's object, sets
 * fields by name through platform::Description where it needs them, and then either lets
 * m_platform run for a while or calls the component directly. Results are compared as exact
 * sequences, counts or positions, so the lengths of the time steps are part of the expectations.
 */
#include "battle/effects/SmallEffects.h"

#include <gmock/gmock.h>

#include "support/TestPlatform.h"

namespace VelmorGames {
namespace {

class SmallEffects : public testing::Test {
protected:
    test::TestPlatform m_platform;
    SceneObject* m_object = SceneObject::Create("Effect");
};

TEST_F(SmallEffects, APartComesAndGoesInTurns) {
    SceneObject* const part = SceneObject::Create("part", m_object);
    // The object sleeps while the timer is added and its fields are set, so that it wakes with all
    // five values in place.
    m_object->SetActive(false);
    auto* const timer = m_object->Add<XNcDelayActive>();
    const std::pair<const char*, const char*> fields[] = {{"m_fDelayTime", "1"},
                                                          {"m_fAliveTime", "2"},
                                                          {"m_bLoop", "true"},
                                                          {"m_LoopCount", "3"},
                                                          {"m_bDelayTargetChilden", "true"}};
    platform::Description d(timer);
    for (const auto& [name, value] : fields) {
        const auto entry = std::ranges::find(d.Entries(), name, &platform::Description::Entry::m_name);
        ASSERT_TRUE(entry->m_type->m_parse(entry->m_field, value));
    }
    int ends = 0;
    timer->Ended.Subscribe([&] { ++ends; }).EndWith(timer->Disposer());
    m_object->SetActive(true);
    std::string seen;
    for (int half = 0; half < 20; ++half) {
        m_platform.Run(0.5f);
        seen += part->IsActive() ? '#' : '.';
    }
    // Each character is half a second: one second of delay gives two dots, two seconds alive give
    // four marks. Three loops fill 18 characters, and the last two show that the part stays away
    // afterwards.
    EXPECT_EQ("..####..####..####..", seen);
    EXPECT_EQ(1, ends);
}

TEST_F(SmallEffects, TrailsGrowWithTheWayAndAgeOut) {
    auto* const trail = m_object->Add<XWeaponTrail>();
    for (int i = 0; i < 5; ++i) {
        m_object->SetPosition({static_cast<float>(i), 0, 0});
        trail->Itterate(static_cast<float>(i) * 0.1f);
        trail->Itterate(static_cast<float>(i) * 0.1f);  // hasn't moved
    }
    EXPECT_EQ(5u, trail->Sections().size());
    platform::World world;
    trail->AddTo(world);
    // A ribbon spans two neighbouring sections, so five sections give four.
    EXPECT_EQ(4u, world.ribbons.size());

    // Six steps of 0.1 seconds outlast the fade of 0.5, which takes the trail time down to almost
    // nothing. The newest section dates from 0.4, so at 0.5 it is older than that and has to go as
    // well.
    trail->FadeOut(0.5f);
    for (int i = 0; i < 6; ++i)
        trail->UpdateTrail(0.4f, 0.1f);
    EXPECT_LE(trail->TrailTime(), 0.01f);
    trail->UpdateTrail(0.5f, 0.1f);
    EXPECT_TRUE(trail->Sections().empty());
}

TEST_F(SmallEffects, StayAsTheyAreWhereThereIsNothingToGoBy) {
    SceneObject* const target = SceneObject::Create("target");
    auto* const mover = m_object->Add<XGameObjectDirMove>();
    platform::Description d(mover);
    for (const auto& entry : d.Entries()) {
        if (entry.m_name == "m_SourceObjList")
            static_cast<std::vector<Link<SceneObject>>*>(entry.m_field)->emplace_back() = m_object;
        if (entry.m_name == "m_TargetObj") *static_cast<Link<SceneObject>*>(entry.m_field) = target;
    }
    auto* const sparks = m_object->Add<platform::ParticleSystem>();
    const float size = sparks->Look().m_startSize;
    auto* const scale = m_object->Add<ParticleScale>();
    // Source and target both stand at the origin here, so there is no direction to move in and no
    // distance to scale by.
    m_platform.Run(0.1f);
    EXPECT_EQ(Vec3{}, m_object->Position());
    EXPECT_EQ((Vec3{1, 1, 1}), m_object->LocalScale());
    target->SetPosition({0, 0, 4});
    m_platform.Run(0.1f);
    // One of the four units is covered in this step, and the scale of 0.75 matches the three that
    // are left.
    EXPECT_EQ((Vec3{0, 0, 1}), m_object->Position());
    EXPECT_EQ((Vec3{0.75f, 0.75f, 0.75f}), m_object->LocalScale());

    // A zero must not lose the original size. The product of the four changes would be 0, yet
    // after the last one, 1, the size noted at the start has to be back.
    for (const float change : {0.0f, 2.0f, 0.0f, 1.0f})
        scale->DoScale(change);
    EXPECT_FLOAT_EQ(size, sparks->Look().m_startSize);
}

TEST_F(SmallEffects, SparksKeepTheirPaceWhateverTheGameDoes) {
    auto* const sparks = m_object->Add<platform::ParticleSystem>();
    sparks->SetSpeed(3);
    m_object->Add<SimulateSpeed>();
    std::vector<float> speeds;
    // The speed has to be 3 divided by the time scale: 1.5 at 2 and 6 at 0.5. At 0 there is no
    // such quotient, so the former 1.5 stays.
    for (const float scale : {1.0f, 2.0f, 0.0f, 0.5f, 1.0f}) {
        platform::Time::SetScale(scale);
        m_platform.Run(0.1f);
        speeds.push_back(sparks->Speed());
    }
    EXPECT_THAT(speeds, testing::ElementsAre(3, 1.5f, 1.5f, 6, 3));
}

TEST_F(SmallEffects, OnlyTheChosenLayersGetAnOutline) {
    // Two cameras may see each other.
    OutlineEffect* outline = nullptr;
    for (SceneObject* const camera : {SceneObject::Create("another"), m_object}) {
        camera->SetLayer(3);
        outline = camera->Add<OutlineEffect>();
        platform::Description d(outline);
        const auto mask =
            std::ranges::find(d.Entries(), "cullingMask", &platform::Description::Entry::m_name);
        // The mask has one bit per layer, and 8 is 1 << 3.
        ASSERT_TRUE(mask->m_type->m_parse(mask->m_field, "8"));
    }
    for (const int layer : {0, 3}) {
        SceneObject* const piece = SceneObject::Create("piece");
        piece->SetLayer(layer);
        auto model = std::make_shared<platform::Model>();
        // One solid in layer 0 and four in layer 3: the count found below tells which piece was
        // taken.
        model->solids.resize(layer + 1);
        piece->Add<platform::MeshRenderer>()->SetModel(model);
    }
    platform::World world;
    outline->AddTo(world);
    EXPECT_EQ(4u, world.outline.solids.size());
    EXPECT_TRUE(world.solids.empty());
    // Even on both sides, and most of it in the middle.
    EXPECT_EQ(9u, world.outline.kernel.size());
    // These are plain heights of the bell curve with deviation 1 at -1, 0 and 1. They add up to
    // 0.883, as they aren't scaled to a sum of 1.
    EXPECT_THAT(GaussianKernel::Calculate(1, 3),
                testing::ElementsAre(testing::FloatNear(0.242f, 1e-3f), testing::FloatNear(0.399f, 1e-3f),
                                     testing::FloatNear(0.242f, 1e-3f)));
}

TEST_F(SmallEffects, StreaksTurnWithTheirObject) {
    auto* const sparks = m_object->Add<platform::ParticleSystem>();
    m_object->Add<XParticleRotation>();
    m_object->SetAngles({0, 70, 0});
    m_platform.Run(0.3f);
    std::vector<platform::Particle> particles;
    sparks->Collect(particles);
    ASSERT_FALSE(particles.empty());
    EXPECT_NEAR(70, particles.front().m_angle, 0.1f);
}

}  // namespace
}  // namespace VelmorGames
