/*
 * Checks flying, tinting, sorting, particle and touch effects against a test platform on which
 * each test runs stated stretches of time. Where a life span matters, the checks stand just before
 * and just after the moment something should happen, so the sums of the Run calls are part of what
 * is tested. Objects that may remove themselves are watched through Ref, which turns false once
 * they are gone.
 */
#include <gmock/gmock.h>

#include "framework/services/InputManager.h"
#include "platform/graphics/Drawable.h"
#include "platform/graphics/Sprite.h"
#include "platform/motion/Effects.h"
#include "platform/template/Templates.h"
#include "platform/ui/Canvas.h"
#include "platform/ui/Image.h"
#include "platform/ui/TrailRenderer.h"
#include "support/Fields.h"
#include "support/TestPlatform.h"
#include "ui/effects/ClickEffects.h"
#include "ui/effects/ColoredSprite.h"
#include "ui/effects/NodeEffect.h"
#include "ui/effects/ParticleaCtrl.h"
#include "ui/effects/RegisterEffects.h"
#include "ui/effects/SetSortingLayer.h"

namespace VelmorGames {
namespace {

using Marble::ILiveContent;
using Marble::NodeEffect;

class EffectsFixture : public testing::Test {
protected:
    // The registry of live contents is static and would carry leftovers into the next test. This
    // body runs before the members are destroyed, so the contents die while m_platform still
    // stands.
    ~EffectsFixture() override { ILiveContent::KillEverything(); }

    // Equal bounds leave the speed no room for chance, so the tests can rely on exact times.
    // Callers still have to set a target and call ILiveContent::Add.
    NodeEffect* AddFlight(const Vec3& from, std::string_view speed) {
        SceneObject* const object = SceneObject::Create("flight");
        object->SetPosition(from);
        NodeEffect* const flight = object->Add<NodeEffect>();
        test::SetFields(flight, {{"speedMin", speed}, {"speedMax", speed}});
        return flight;
    }

    test::TestPlatform m_platform;
};

TEST_F(EffectsFixture, AFlightTakesItsTimeHoweverFarItIs) {
    // Speed 2 means half a second for 3 units and for 900 alike. The checks fall at 0.26, 0.48,
    // 0.54 and 0.60 s, on both sides of the arrival.
    for (const float distance : {3.0f, 900.0f}) {
        SceneObject* const target = SceneObject::Create("target");
        target->SetPosition({0, distance, 0});
        NodeEffect* const flight = AddFlight({}, "2");
        // The target lies straight along y, so any x is the bend alone; an offset of 2 shows as
        // 0.5 half way.
        test::SetFields(flight, {{"offsetDistanceMin", "2"}, {"offsetDistanceMax", "2"}});
        const Ref<SceneObject> object = flight->Object();
        SceneObject* reached = nullptr;
        flight->OnReach.Subscribe([&](SceneObject* at) { reached = at; });
        flight->SetTarget(target);
        ILiveContent::Add(flight);
        m_platform.Run(0.26f);
        EXPECT_NEAR(object->Position().x, 0.5f, 0.02f) << "half way it bends to the side";
        m_platform.Run(0.22f);
        EXPECT_EQ(reached, nullptr);
        m_platform.Run(0.06f);
        EXPECT_EQ(reached, target);
        m_platform.Run(0.06f);
        EXPECT_FALSE(object) << "it goes by itself";
        EXPECT_EQ(ILiveContent::Count<NodeEffect>(), 0);
    }
}

TEST_F(EffectsFixture, AFlightWhoseTargetGoesEndsWhereThatWas) {
    SceneObject* const target = SceneObject::Create("target");
    target->SetPosition({0, 50, 0});
    NodeEffect* const flight = AddFlight({}, "2");
    flight->SetKillAfterLifetime(false);
    flight->Object()->Add<TrailRenderer>()->SetSeconds(0.3f);
    flight->SetTarget(target);
    ILiveContent::Add(flight);
    m_platform.Run(0.2f);
    target->Destroy();
    m_platform.Run(0.4f);
    EXPECT_EQ(flight->Object()->Position(), (Vec3{0, 50, 0}));
    EXPECT_FALSE(flight->IsComplete()) << "the trail still fades";
    m_platform.Run(0.3f);
    EXPECT_TRUE(flight->IsComplete());
    EXPECT_FALSE(flight->IsDestroyed()) << "its owner removes it";
}

TEST_F(EffectsFixture, LiveContentsAreFoundByClassAndTemplateAndSweptAway) {
    class Ball : public ILiveContent {};
    class Goal : public ILiveContent {};
    // The original is never passed to ILiveContent::Add, so it acts as a template and stays out of
    // the lists and counts.
    Ball* const original = SceneObject::Create("ball")->Add<Ball>();
    const auto copy = [&] {
        Ball* const ball = Clone(original, nullptr);
        // This link to the template is what Count with an original and EqualContent go by; the
        // goal has none and matches neither.
        ball->SetOriginal(original->Object());
        ILiveContent::Add(ball);
        return ball;
    };
    Ball* const first = copy();
    Ball* const second = copy();
    Goal* const goal = SceneObject::Create("goal")->Add<Goal>();
    ILiveContent::Add(goal);
    EXPECT_THAT(ILiveContent::GetAll<Ball>(), testing::ElementsAre(first, second));
    EXPECT_EQ(ILiveContent::Count<ILiveContent>(nullptr, original), 2);
    EXPECT_FALSE(ILiveContent::Contains<Ball>([&](const Ball& ball) { return &ball == original; }));
    EXPECT_TRUE(first->EqualContent(second));
    EXPECT_TRUE(original->EqualContent(second));
    EXPECT_FALSE(first->EqualContent(goal));

    second->Object()->Destroy();  // without Kill
    EXPECT_FALSE(first->EqualContent(second));
    const Ref<SceneObject> object = goal->Object();
    ILiveContent::KillEverything();
    EXPECT_FALSE(object);
    EXPECT_EQ(ILiveContent::Count<ILiveContent>(), 0);
}

TEST_F(EffectsFixture, ColoursTintAndHide) {
    RegisterEffects();
    const auto load = [](const char* component) {
        const std::string text =
            "<Object size=\"50,50\"><Image colour=\"#FFFFFF80\"/>" + std::string(component) + "</Object>";
        return Clone(Templates::Parse("ball", text).get(), nullptr);
    };
    SceneObject* const tinted = load(R"(<ColoredSprite target="image"/>)");
    // The tint replaces red, green and blue but keeps the image's own alpha: hex 80 is 128, hence
    // 128 / 255.
    tinted->Get<Marble::ColoredSprite>()->SetColor(ItemColor::Red, false);
    EXPECT_EQ(tinted->Get<Image>()->GetColour(), (Colour{0.85f, 0.11f, 0, 128 / 255.0f}));
    tinted->Get<Marble::ColoredSprite>()->SetColor(ItemColor::Universal, true);
    EXPECT_EQ(tinted->Get<Image>()->GetColour(), (Colour{}));

    SceneObject* const other = load(R"(<ColoredSprite target="image" action="changeSprite">
        <sprites color="red" sprite="balls/red"/></ColoredSprite>)");
    other->Get<Marble::ColoredSprite>()->SetColor(ItemColor::Red, false);
    m_platform.Run(0.1f);
    EXPECT_EQ(other->Get<Image>()->GetSprite()->Name(), "balls/red");
    other->Get<Marble::ColoredSprite>()->SetColor(ItemColor::Blue, false);
    EXPECT_FALSE(other->IsActive()) << "there is no sprite for blue";

    // The list decides whether a quality changes the colour, the flag which colour it becomes.
    // Iris is not listed and changes nothing either way; Golden gives 0x112233 with the flag and
    // the built-in colour without it.
    for (const char* const custom : {"false", "true"}) {
        SceneObject* const quality = load(R"(<UIColoredSprite target="image">
            <colors quality="golden" color="#112233"/></UIColoredSprite>)");
        UIColoredSprite* const sprite = quality->Get<UIColoredSprite>();
        test::SetFields(sprite, {{"enableCustomColor", custom}});
        const Colour before = quality->Get<Image>()->GetColour();
        sprite->SetQuality(CardQuality::Iris);
        EXPECT_EQ(quality->Get<Image>()->GetColour(), before) << "not listed";
        sprite->SetQuality(CardQuality::Golden);
        EXPECT_EQ(quality->Get<Image>()->GetColour(),
                  *custom == 't' ? Colour::Hex(0x112233) : UIColoredSprite::Get(CardQuality::Golden));
    }
}

TEST_F(EffectsFixture, EffectsKeepTheirPlaceAmongTheCanvases) {
    SceneObject* const screen = SceneObject::CreateUi("screen", nullptr);
    Canvas* const below = screen->Add<Canvas>();
    below->SetSortingLayer(static_cast<int>(SortingLayer::UI));
    below->SetOrder(5);
    SceneObject* const sparks = SceneObject::CreateUi("sparks", screen);
    sparks->Add<ParticleSystem>();
    ParticleaCtrl* const effect = sparks->Add<ParticleaCtrl>();
    // The screen has order 5. Layer 1 leaves the effect at 5, layer 7 puts it at 5 + 7 = 12.
    effect->SetLayer(1);
    EXPECT_EQ(SortingOf(sparks).order, 5) << "never behind the screen on which it stands";
    effect->SetLayer(7);
    EXPECT_EQ(SortingOf(sparks), (SortingLayerAndOrder{static_cast<int>(SortingLayer::UI), 12}));

    SceneObject* const ball = SceneObject::Create("ball");
    SpriteRenderer* const sprite = ball->Add<SpriteRenderer>();
    const TrailRenderer* const trail = ball->Add<TrailRenderer>();
    auto* const inWorld = ball->Add<Marble::SetSortingLayer>();
    test::SetFields(inWorld, {{"type", "sprite"}});
    inWorld->SetSortingOrder(3);
    EXPECT_EQ(sprite->Order(), 3);
    EXPECT_EQ(trail->Order(), 0);

    auto* const sorted = SceneObject::CreateUi("sorted", screen)->Add<Marble::SetSortingLayer>();
    sorted->AddSortingOrder(10);
    EXPECT_EQ(SortingOf(sorted->Object()).order, 10);
    // The test gave neither object a Canvas, so setting an order must have added one. Drawing
    // follows the orders 5, 10 and 12.
    EXPECT_EQ(Canvas::InDrawingOrder(),
              (std::vector{below, sorted->Object()->Get<Canvas>(), sparks->Get<Canvas>()}));
}

TEST_F(EffectsFixture, ParticlesEndTogether) {
    SceneObject* const object = SceneObject::CreateUi("effect", nullptr);
    const auto add = [&](float delay, float duration, float lifetime, float rate) {
        ParticleSystem* const system = SceneObject::CreateUi("sparks", object)->Add<ParticleSystem>();
        system->SetDelay(delay);
        system->SetDuration(duration);
        system->SetLifetime(lifetime);
        system->SetEmissionRate(rate);
        return system;
    };
    // The length is that of the longest system. This one takes 0.1 delay + 0.5 duration = 0.6 s.
    // The next emits at rate 0, so its duration of 9 does not count: 0.4 delay + 0.1 lifetime =
    // 0.5 s.
    ParticleSystem* const slow = add(0.1f, 0.5f, 0.2f, 10);
    ParticleSystem* const still = add(0.4f, 9, 0.1f, 0);
    ParticleaCtrl* const effect = object->Add<ParticleaCtrl>();
    EXPECT_FLOAT_EQ(effect->ParticleSystemLength(), 0.6f);
    // One looping system makes the whole length -1; once disabled it is left out, and the 0.5 s of
    // the other remain.
    slow->SetLoops(true);
    EXPECT_EQ(effect->ParticleSystemLength(), -1);
    slow->SetEnabled(false);
    EXPECT_FLOAT_EQ(effect->ParticleSystemLength(), 0.5f);
    slow->SetEnabled(true);
    slow->SetLoops(false);
    still->Object()->Destroy();

    int finished = 0;
    // The listener throws on purpose: the object must still be removed afterwards, and the
    // exception must reach the log once.
    effect->OnFinished = [&] {
        ++finished;
        throw std::runtime_error("a listener that fails");
    };
    const Ref<SceneObject> alive = object;
    // With false the object outlives its end and OnFinished stays silent: the count is still 0
    // after this full second, though the effect lasts 0.6 s.
    effect->Play(false);
    m_platform.Run(1);
    EXPECT_TRUE(alive) << "it may be played again";
    effect->RePlay();
    EXPECT_TRUE(slow->IsPlaying());
    effect->Play(true);
    m_platform.Run(0.5f);
    EXPECT_EQ(finished, 0);
    m_platform.Run(0.6f);
    EXPECT_EQ(finished, 1);
    EXPECT_FALSE(alive);
    EXPECT_EQ(m_platform.Log.Lines(platform::LogKind::Exception).size(), 1u);
}

TEST_F(EffectsFixture, EveryTouchLeavesALightForAMoment) {
    auto* const lights = SceneObject::Create("lights")->Add<ClickEffects>();
    lights->Start(lights->SetupAsync());
    m_platform.Run(0.1f);
    // Touches come at 0 and 0.3 s, and a light lasts more than 0.3 but no more than 0.6 s. So the
    // counts at 0.3, 0.6 and 0.9 s are 2, 1 and 0.
    InputManager::onClickUI.Raise({300, 400});
    m_platform.Run(0.3f);
    InputManager::onLButtonDown.Raise({500, 600, 0});
    EXPECT_EQ(2, lights->ShownCount());
    m_platform.Run(0.3f);
    EXPECT_EQ(1, lights->ShownCount());
    m_platform.Run(0.3f);
    EXPECT_EQ(0, lights->ShownCount());
    // The input events are static and outlive the lights, so Shutdown has to end the listening; a
    // later click adds nothing.
    lights->Shutdown();
    InputManager::onClickUI.Raise({300, 400});
    EXPECT_EQ(0, lights->ShownCount());
}

}  // namespace
}  // namespace VelmorGames
