/*
 * Checks the helpers that fit canvases and cameras to the screen, the camera fade, tweens played
 * by group, and the functions for scroll positions, layers and transforms. Each test makes its own
 * TestPlatform, builds a few objects by hand and runs the platform's time before it reads the
 * results. Where the screen matters, its size is set on the device before the adapter first runs.
 * Fields that normally come from a template are filled through SetField, which goes by the
 * component's description.
 */
#include <gmock/gmock.h>

#include "framework/util/CameraAdapter.h"
#include "framework/util/CanvasAdapter.h"
#include "framework/util/GameObjectX.h"
#include "framework/util/TransformX.h"
#include "framework/util/TweenManager.h"
#include "platform/graphics/Camera.h"
#include "platform/graphics/Material.h"
#include "platform/template/Description.h"
#include "platform/ui/Canvas.h"
#include "platform/ui/Layout.h"
#include "platform/ui/ScrollView.h"
#include "support/TestPlatform.h"

namespace VelmorGames {
namespace {

using testing::ElementsAre;

// Fills a described field as a template would.
void SetField(Component* component, std::string_view name, std::string_view text) {
    // The description lists the component's fields with their types. m_parse turns the text into
    // the type of the field and writes it in place, so a test can set a field by its template
    // name.
    const Description description(component, Description::Wanted::Fields);
    for (const Description::Entry& entry : description.Entries()) {
        if (entry.m_name == name) return static_cast<void>(entry.m_type->m_parse(entry.m_field, text));
    }
    // FAIL leaves just this helper; the calling test is marked as failed but runs on.
    FAIL() << "no field " << name;
}

TEST(CanvasAdapter, FitsTheScreen) {
    const struct {
        const char* m_what;
        Int2 m_screen;
        const char* m_isFixed;
        Vec2 m_size;       // in the canvas's units
        float m_backdrop;  // height of a background that fills the screen
    } cases[] = {
        {"as designed", {1080, 1920}, "true", {1080, 1920}, 1920},
        {"wider", {1080, 1800}, "true", {1080, 1920}, 1920},
        {"taller, beyond what is safe", {1080, 2400}, "true", {1080, 2160}, 2332.8f},
        {"taller, with a ratio of its own", {1080, 2400}, "false", {1080, 2208}, 2332.8f},
        {"taller, but safe", {1080, 2100}, "true", {1080, 2100}, 2100},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.m_what);
        test::TestPlatform platform;
        // Set before the canvas is made, so that scaler and adapter see this screen from the
        // start.
        Application::Device().m_screenSize = c.m_screen;
        SceneObject* const canvas = SceneObject::CreateUi("Canvas", nullptr);
        canvas->Add<Canvas>();
        canvas->Add<CanvasScaler>();
        SceneObject* const root = SceneObject::CreateUi("root", canvas);
        root->Rect()->Stretch();
        // Filled in before the first frame, which is when the sizes compared below are worked out.
        SetField(root->Add<CanvasAdapter>(), "isFixed", c.m_isFixed);
        SceneObject* const backdrop = SceneObject::CreateUi("backdrop", root);
        backdrop->Rect()->Stretch();
        platform.Step();
        const Vec2 size = root->Rect()->Size();
        EXPECT_NEAR(size.x, c.m_size.x, 0.1);
        EXPECT_NEAR(size.y, c.m_size.y, 0.1);
        // The part beyond the canvas's safe height, above and below.
        GameObjectX::FillRect2Screen(backdrop->Rect());
        // The safe height is asked from the adapter, as it isn't the same for all the cases.
        const float safe = root->Get<CanvasAdapter>()->GetSafeHeight();
        // Filling the screen makes the backdrop higher than the root by whatever lies beyond the
        // safe height. With a height of 2332.8 and a safe height of 2160, for example, that is
        // 172.8; where nothing lies beyond, the maximum keeps it at 0.
        EXPECT_NEAR(backdrop->Rect()->Size().y - size.y, std::max(0.0f, c.m_backdrop - safe), 0.1);
    }
}

TEST(CameraAdapter, KeepsTheWidthInView) {
    test::TestPlatform platform;
    Application::Device().m_screenSize = {1080, 2340};
    SceneObject* const object = SceneObject::Create("camera");
    SceneObject* const below = SceneObject::Create("overlay", object);
    // An offset that has to be gone after the first frame, when the adapter has put the camera
    // below onto its own.
    below->SetLocalPosition({1, 2, 3});
    Camera* const camera = object->Add<Camera>();
    Camera* const second = below->Add<Camera>();
    camera->SetOrthographicSize(10);
    CameraAdapter* const adapter = object->Add<CameraAdapter>();
    platform.Step();
    // 2340 / 1080 is 2.1667, which makes the size 10.725. The camera on the child object gets the
    // same size, whatever its own was.
    const float wide = 10 * (2340.0f / 1080) * 0.88f * 0.5625f;
    EXPECT_NEAR(camera->OrthographicSize(), wide, 1e-4);
    EXPECT_NEAR(second->OrthographicSize(), wide, 1e-4);
    EXPECT_EQ(below->LocalPosition(), Vec3());
    Application::Device().m_screenSize = {1080, 2160};
    adapter->Resize();
    // Reckoned from the 10 set at first, which gives 11.25. Starting from the 10.725 of the last
    // fit would give about 12.07, and the error would grow with every Resize.
    EXPECT_NEAR(camera->OrthographicSize(), 10 * 2 * 0.5625f, 1e-4) << "from the first size again";
}

TEST(CameraFade, RunsOnceAfterItsDelay) {
    test::TestPlatform platform;
    CameraFade* const fade = SceneObject::Create("camera")->Add<CameraFade>();
    for (const auto& [field, text] : {std::pair("from", "#000000FF"), std::pair("to", "#00000000"),
                                      std::pair("delay", "1"), std::pair("duration", "2")})
        SetField(fade, field, text);
    // Reads the alpha from the material, that is, from what the fade hands on for drawing.
    const auto alpha = [&] { return fade->GetMaterial()->GetColour("_MaskColor").a; };
    // The times add up to 0.98, 2.0 and 3.1 seconds. The first is still within the delay of 1, the
    // second is halfway through the fade of 2, and the third is past its end at 3.
    platform.Run(0.98f);
    EXPECT_EQ(alpha(), 1);
    platform.Run(1.02f);
    EXPECT_NEAR(alpha(), 0.5f, 0.02);
    platform.Run(1.1f);
    EXPECT_EQ(alpha(), 0);
    EXPECT_FALSE(fade->IsFading());
}

TEST(TweenManager, PlaysGroupsByTheirId) {
    test::TestPlatform platform;
    SceneObject* const root = SceneObject::Create("root");
    std::vector<TweenPlayer*> tweens;
    for (const char* id : {"Hourglass", "Hourglass", "Other", ""}) {
        SceneObject* const object = SceneObject::Create("", root);
        // The test doesn't switch these objects on again. PlayForwardById has to get the tweens
        // playing all the same.
        object->SetActive(false);  // so that it doesn't begin at once
        tweens.push_back(object->Add<TweenPlayer>());
        SetField(tweens.back(), "id", id);
        SetField(tweens.back(), "plays", "false");
        SetField(tweens.back(), "duration", "0.5");
    }
    const auto playing = [&] {
        std::vector<bool> are;
        for (const TweenPlayer* tween : tweens)
            are.push_back(tween->IsPlaying());
        return are;
    };
    // Added when the tweens are already there, below the object that it sits on.
    TweenManager* const manager = root->Add<TweenManager>();
    // An id that no tween has must change nothing and do no harm.
    manager->PlayForwardById("none");
    manager->PlayForwardById("Hourglass");
    EXPECT_THAT(playing(), ElementsAre(true, true, false, false));
    platform.Run(1);
    EXPECT_THAT(playing(), ElementsAre(false, false, false, false));

    // The first replay comes when the 2 seconds are over, not at once: at 1.9 nothing plays yet,
    // at 2.1 the group does.
    manager->AddTimerAndAutoNextPlay("Hourglass", 2);
    platform.Run(1.9f);
    EXPECT_FALSE(tweens[0]->IsPlaying());
    platform.Run(0.2f);
    EXPECT_THAT(playing(), ElementsAre(true, true, false, false));
    manager->Stop("Hourglass");
    // This ends 6.1 seconds after the timer was set. If replays still came every 2 seconds, the
    // one at 6.0 would be playing now, as a tween takes half a second.
    platform.Run(4);
    EXPECT_FALSE(tweens[0]->IsPlaying()) << "no more replays";
    manager->SetFullPosition(0.25f);
    EXPECT_EQ(manager->FullPosition(), 0.25f);
}

TEST(GameObjectX, FindsTheScrollPositionOfAnItem) {
    test::TestPlatform platform;
    SceneObject* const canvas = SceneObject::CreateUi("Canvas", nullptr);
    canvas->Add<Canvas>();
    SceneObject* const window = SceneObject::CreateUi("window", canvas);
    window->Rect()->SetSize({300, 300});
    ScrollView* const scroll = window->Add<ScrollView>();
    // Without content the answer is the start of the list, which is 1 when the direction is
    // inverse.
    EXPECT_EQ(GameObjectX::GetScrollViewNormalizedPosition(*scroll, 0, true), 1) << "no content";

    SceneObject* const content = SceneObject::CreateUi("content", window);
    scroll->SetContent(content->Rect());
    EXPECT_EQ(GameObjectX::GetScrollViewNormalizedPosition(*scroll, 0, true), 0) << "no item";
    LayoutGroup* const layout = content->Add<LayoutGroup>();
    layout->SetSpacing({10, 10});
    // One item is enough, since its size stands for all. 90 and the spacing of 10 make a step of
    // 100 for each index.
    SceneObject::CreateUi("item", content)->Rect()->SetSize({90, 90});

    // The window is 300 high, so content of 800 can be scrolled by 500, and item 2 begins at 200.
    // A column gives (200 - 50) / 500 = 0.3, or inverse 1 - (200 + 50) / 500 = 0.5. In a row the
    // offset counts the other way: 250 / 500 = 0.5 and 1 - 150 / 500 = 0.7. Item 9 would be at 900
    // and is held at 1. Content no larger than the window gives the start.
    const struct {
        LayoutKind m_kind;
        float m_contentSize;
        int m_index;
        bool m_isInverse;
        float m_offset, m_expected;
    } cases[] = {
        {LayoutKind::Column, 800, 0, false, 0, 0},     {LayoutKind::Column, 800, 0, true, 0, 1},
        {LayoutKind::Column, 800, 2, false, 50, 0.3f}, {LayoutKind::Column, 800, 2, true, 50, 0.5f},
        {LayoutKind::Row, 800, 2, false, 50, 0.5f},    {LayoutKind::Row, 800, 2, true, 50, 0.7f},
        {LayoutKind::Column, 800, 9, false, 0, 1},     {LayoutKind::Column, 300, 2, false, 0, 0},
        {LayoutKind::Column, 300, 2, true, 0, 1},      {LayoutKind::Grid, 800, 2, true, 0, 1},
    };
    for (const auto& c : cases) {
        layout->SetKind(c.m_kind);
        // The scroll direction has to go with the layout; a grid is scrolled vertically here.
        scroll->SetVertical(c.m_kind != LayoutKind::Row);
        scroll->SetHorizontal(c.m_kind == LayoutKind::Row);
        content->Rect()->SetSize({c.m_contentSize, c.m_contentSize});
        EXPECT_FLOAT_EQ(
            GameObjectX::GetScrollViewNormalizedPosition(*scroll, c.m_index, c.m_isInverse, c.m_offset),
            c.m_expected)
            << "case " << &c - cases;
    }
}

TEST(GameObjectX, SetsLayersAndAddsChildren) {
    test::TestPlatform platform;
    SceneObject* const root = SceneObject::Create("root");
    SceneObject* const effect = SceneObject::Create("FX_fire", SceneObject::Create("a", root));
    SceneObject* const spark = SceneObject::Create("spark", effect);
    // The prefix leaves out a matching object together with everything below it, so the spark
    // keeps layer 0 though its own name doesn't match.
    GameObjectX::SetLayer(root, 5, "FX_");
    EXPECT_EQ(effect->Parent()->Layer(), 5);
    EXPECT_EQ(spark->Layer(), 0);
    GameObjectX::SetLayer(root, 6);
    EXPECT_EQ(spark->Layer(), 6);
    // Without a layer of its own a new child takes its parent's, here 6.
    EXPECT_EQ(GameObjectX::AddChild(root)->Layer(), 6);
    // Neither 40 nor the parent's 6 is used: the child ends on layer 0. The same goes for the 3
    // when there is no parent.
    EXPECT_EQ(GameObjectX::AddChild(root, 40)->Layer(), 0);
    EXPECT_EQ(GameObjectX::AddChild(nullptr, 3)->Layer(), 0);

    TransformX::AdjustLocalY(spark, 3);
    // With false the z of 9 isn't taken over, while x and y are, the latter in place of the 3 just
    // set.
    TransformX::SetLocalPosition(spark, {1, 2, 9}, false);
    EXPECT_EQ(spark->LocalPosition(), (Vec3{1, 2, 0}));
    TransformX::Flip(spark, true);
    EXPECT_EQ(spark->LocalScale(), (Vec3{-1, 1, 1}));
}

}  // namespace
}  // namespace VelmorGames
