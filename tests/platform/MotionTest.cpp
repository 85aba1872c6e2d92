/*
 * Plays tweens, clips, particles and timed effects frame by frame and checks what they have
 * changed and whom they have told. Run(n) advances n frames, and the expected values rest on a
 * frame of 0.02 seconds, so 0.1 seconds are five frames. Handlers count or note their calls,
 * because when and how often something finishes matters as much as the values reached. Some tests
 * also change the time scale, which slows or stops whatever does not ignore it.
 */
#include "Outside.h"
#include "platform/motion/Clips.h"
#include "platform/motion/Effects.h"
#include "platform/motion/Tween.h"
#include "platform/object/UiRect.h"
#include "platform/time/Time.h"
#include "support/Fields.h"

using namespace platform;

namespace {

// Gives the alpha tween something to tint, with the stored colour open to the test.
class Picture : public Component, public ITinted {
public:
    Colour m_tint;
    Colour Tint() const override { return m_tint; }
    void SetTint(const Colour& tint) override { m_tint = tint; }
};

}  // namespace

using MotionTest = Outside;
using test::SetFields;

TEST_F(MotionTest, ATweenTakesItsTimeAndEndsExactly) {
    SceneObject* const object = SceneObject::CreateUi("object", nullptr);
    Picture* const picture = object->Add<Picture>();
    int finished = 0;
    Tween::To(object, TweenProperty::Position, Vec2{100, 50}, 0.3f).SetEase(Ease::Linear).OnFinished([&] {
        ++finished;
    });
    Tween::To(picture, TweenProperty::Alpha, 0, 0.1f).SetDelay(0.1f);
    object->SetActive(false);  // tweens go on
    Run(3);
    // Three frames are 0.06 of 0.3 seconds, a fifth of the way to 100. The picture still waits out
    // its delay of 0.1, so its alpha is untouched.
    EXPECT_NEAR(object->Rect()->AnchoredPosition().x, 20, 0.01f);
    EXPECT_EQ(picture->m_tint.a, 1);
    // Fourteen frames in total make 0.28 seconds, one short of the end; the fifteenth must land
    // exactly on the target, hence the exact comparison below.
    Run(11);
    EXPECT_EQ(finished, 0);
    Run(1);
    EXPECT_EQ(finished, 1);
    EXPECT_EQ(object->Rect()->AnchoredPosition(), (Vec2{100, 50}));
    EXPECT_EQ(picture->m_tint.a, 0);
}

TEST_F(MotionTest, ATweenHeedsTimeScaleTargetAndItsHandle) {
    SceneObject* const object = SceneObject::Create("object");
    SceneObject* const leaving = SceneObject::Create("leaving");
    std::string finished;
    // The inner handler copies the pointer to the text but refers to the shared string, so the
    // string shows who finished and in what order.
    const auto note = [&](const char* what) { return [&finished, what] { finished += what; }; };
    Time::SetScale(0);
    Run(1);
    Tween::To(object, TweenProperty::Scale, Vec3{2, 2, 2}, 0.02f).OnFinished(note("scaled "));
    Tween::To(object, TweenProperty::Angles, Vec3{0, 90, 0}, 0.02f)
        .IgnoreTimeScale()
        .OnFinished(note("unscaled "));
    // Its target is destroyed before the tween can end, so its handler must stay silent.
    Tween::To(leaving, TweenProperty::Position, Vec3{}, 0.02f).IgnoreTimeScale().OnFinished(note("gone "));
    const Tween endless =
        Tween::To(object, TweenProperty::Position, Vec3{}, 1).SetLoops(-1).OnFinished(note("endless "));
    const Tween completed =
        Tween::To(object, TweenProperty::Position, Vec3{7, 0, 0}, 9).OnFinished(note("completed "));
    leaving->Destroy();
    // A tween that loops for ever has no end to jump to, so completing it does not report a
    // finish.
    endless.Complete();
    completed.Complete();
    // The second call must do nothing, or the note would appear twice.
    completed.Complete();
    const Tween failing = Tween::To(object, TweenProperty::Scale, Vec3{}, 9).OnFinished([] {
        throw std::runtime_error("a handler's own affair");
    });
    // An exception from a handler is caught and logged, so it does not reach whoever completed the
    // tween.
    EXPECT_NO_THROW(failing.Complete());
    EXPECT_EQ(m_log.Lines(LogKind::Exception).size(), 1u);
    EXPECT_EQ(finished, "completed ");
    EXPECT_EQ(object->LocalPosition().x, 7);
    Run(5);
    // With the time scale at 0 the scaled tween stands still however many frames pass, while the
    // one that ignores the scale ends.
    EXPECT_EQ(finished, "completed unscaled ");
}

TEST_F(MotionTest, ATweenPlayerGoesBothWaysAndLoops) {
    TweenPlayer* const player = SceneObject::Create("object")->Add<TweenPlayer>();
    SceneObject* const object = player->Object();
    SetFields(player, {{"to", "10,0,0"},
                       {"duration", "0.1"},
                       {"ease", "linear"},
                       {"loops", "2"},
                       {"loopKind", "back-and-forth"}});
    int finished = 0;
    player->Finished.Subscribe([&] { ++finished; });
    player->Restart();
    Run(5);
    EXPECT_FLOAT_EQ(object->LocalPosition().x, 10);
    Run(5);
    EXPECT_FLOAT_EQ(object->LocalPosition().x, 0);
    EXPECT_EQ(finished, 1);
    // The full position counts across loops: two of 0.1 seconds make 0.2, although the object is
    // back at 0. Playing backward for 0.1 from there leads to the turning point at 10.
    EXPECT_FLOAT_EQ(player->FullPosition(), 0.2f);
    player->PlayBackward();
    Run(5);
    EXPECT_FLOAT_EQ(object->LocalPosition().x, 10);
    player->SetFullPosition(0.05f);
    // 0.05 is halfway through the first loop, hence 5.
    EXPECT_FLOAT_EQ(object->LocalPosition().x, 5);
    player->PlayForward();
    player->Complete();
    // Playing backward stopped short of the start and reported nothing; the second finish comes
    // from Complete.
    EXPECT_EQ(finished, 2);
    player->Rewind();
    // Rewinding also stops the player, so these frames must not move the object.
    Run(5);
    EXPECT_FLOAT_EQ(object->LocalPosition().x, 0);
    EXPECT_FALSE(player->IsPlaying());
}

TEST_F(MotionTest, ClipsEndLoopAndRefuseUnknownNames) {
    ClipPlayer* const player = SceneObject::Create("object")->Add<ClipPlayer>();
    const auto wave = std::make_shared<AnimationClip>(AnimationClip{"wave", 0.1f, false, {}});
    wave->m_tracks.push_back({"", TweenProperty::Position, Vec3{}, Vec3{0, 4, 0}, {}});
    player->AddClip(wave);
    player->AddClip(std::make_shared<AnimationClip>(AnimationClip{"idle", 0.1f, true, {}}));
    EXPECT_FALSE(player->Play("missing"));
    EXPECT_FALSE(player->IsPlaying());
    EXPECT_TRUE(player->Play("wave"));
    Run(4);
    EXPECT_TRUE(player->IsPlaying("wave"));
    Run(1);
    EXPECT_FALSE(player->IsPlaying());
    // A clip that does not loop leaves its last value in place when it ends.
    EXPECT_FLOAT_EQ(player->Object()->LocalPosition().y, 4);
    player->Play("idle");
    Run(12);
    EXPECT_TRUE(player->IsPlaying("idle"));
    // Twelve frames are 0.24 seconds; two whole rounds of 0.1 are taken off and 0.04 remains.
    EXPECT_NEAR(player->ClipTime(), 0.04f, 1e-4f);
}

TEST_F(MotionTest, ParticlesStopAfterTheLastSpark) {
    ParticleSystem* const particles = SceneObject::Create("object")->Add<ParticleSystem>();
    EXPECT_TRUE(particles->IsPlaying()) << "by itself";
    particles->SetDuration(0.2f);
    particles->SetLifetime(0.1f);
    particles->SetEmissionRate(100);
    Run(5);
    std::vector<Particle> now, again;
    particles->Collect(now);
    particles->Collect(again);
    // 100 sparks a second that live 0.1 seconds leave about 10 in the air; the margin of one
    // allows for births and deaths on the frame itself.
    EXPECT_NEAR(static_cast<double>(now.size()), 10, 1);
    // Collecting twice in one frame must give the same sparks, so it may neither advance time nor
    // draw new random values.
    EXPECT_EQ(now[3].m_position, again[3].m_position);
    // Emission ends at 0.2 and the last spark dies at 0.3 seconds, so frame 14, at 0.28, is still
    // playing and frame 15 is not.
    Run(9);
    EXPECT_FALSE(particles->IsStopped());
    Run(1);
    EXPECT_TRUE(particles->IsStopped());

    particles->SetLoops(true);
    particles->Play();
    Run(50);
    EXPECT_FALSE(particles->IsStopped());
    particles->Stop();
    // Stop ends the emission alone. Sparks already out live up to 0.1 seconds more: some remain
    // after three frames, none after six.
    Run(3);
    EXPECT_FALSE(particles->IsStopped()) << "the last ones still fly";
    Run(3);
    EXPECT_TRUE(particles->IsStopped());
}

TEST_F(MotionTest, EndlessSparksMoveAsOftenInSlowMotion) {
    ParticleSystem* const particles = SceneObject::Create("object")->Add<ParticleSystem>();
    particles->SetLoops(true);
    // Lets the system run for a while first, so that there are sparks to compare.
    Run(100);
    const auto countPictures = [&](float scale) {
        Time::SetScale(scale);
        int pictures = 0;
        std::vector<Particle> before, now;
        for (int frame = 0; frame < 100; ++frame) {
            Run(1);
            now.clear();
            particles->Collect(now);
            // Counts a frame as a new picture when the first spark has moved; the first frame
            // counts too, having nothing before it.
            if (before.empty() || now.front().m_position != before.front().m_position) ++pictures;
            std::swap(before, now);
        }
        return pictures;
    };
    const int usual = countPictures(1);
    EXPECT_LT(usual, 50) << "a screen at rest is cheap";
    // At a tenth of the speed the pictures must change about as often, so their rhythm follows
    // real time and not scaled time.
    EXPECT_NEAR(countPictures(0.1f), usual, 1);
    Time::SetScale(1);
}

TEST_F(MotionTest, AFireThatHasBurnedForAMonthThrowsItsSparksOneByOne) {
    ParticleSystem* const particles = SceneObject::Create("object")->Add<ParticleSystem>();
    particles->SetLoops(true);
    particles->SetLook({.m_startSize = 1, .m_endSize = 0});  // their size tells their age
    particles->SetSpeed(1e6f);
    // 130 frames are 2.6 seconds, and a million times that is 2.6 million seconds, about 30 days.
    // A float that large moves in steps of 0.25 seconds, too coarse to tell neighbouring sparks
    // apart.
    Run(130);
    particles->SetSpeed(1);
    Run(10);
    std::vector<Particle> sparks;
    particles->Collect(sparks);
    ASSERT_GE(sparks.size(), 9u);
    // Size falls from 1 to 0 over a life, so an even difference of 0.1 means births a tenth of a
    // lifetime apart. It is positive because older sparks come first.
    for (size_t i = 1; i < sparks.size(); ++i)
        EXPECT_NEAR(sparks[i].m_size - sparks[i - 1].m_size, 0.1f, 1e-4f);
}

TEST_F(MotionTest, AnEffectMayDestroyItselfAndOthers) {
    // A Ref turns empty once its object is destroyed, so the checks below can ask after effects
    // that are gone.
    std::vector<Ref<EffectComponent>> effects;
    for (int i = 0; i < 3; ++i) {
        EffectComponent* const effect = SceneObject::Create("effect")->Add<EffectComponent>();
        effect->SetLength(0.1f);
        effect->SetDestroysObject(true);
        effects.push_back(effect);
    }
    // The second effect is due to end in the same frame, so it is destroyed while the effects are
    // being worked through. The third runs at half speed and needs ten frames instead of five.
    effects[0]->Ended.Subscribe([&] { effects[1]->Object()->Destroy(); });
    effects[2]->SetSpeed(0.5f);
    Run(5);
    EXPECT_TRUE(!effects[0] && !effects[1] && effects[2]);
    Run(5);
    EXPECT_FALSE(effects[2]);
}
