/*
 * Checks effects that unfold over time or on input: clip sequences, delayed tasks, clips chosen by
 * keys, and numbers put together from glyphs. Most tests describe their objects in markup, which
 * the fixture parses and clones, then move the test platform's clock and look at the components.
 * Nothing happens between those moves, so the times in the markup and the times in the tests have
 * to be read together.
 */
#include "battle/effects/ClipEffects.h"

#include <gmock/gmock.h>

#include "battle/effects/NumberEffects.h"
#include "platform/graphics/Texture.h"
#include "platform/template/Templates.h"
#include "platform/ui/Canvas.h"
#include "support/TestPlatform.h"

namespace VelmorGames {
namespace {

class ClipEffects : public testing::Test {
protected:
    // Registration comes before any Show, because the markup there names components from both
    // sets.
    ClipEffects() {
        RegisterClipEffects();
        RegisterNumberEffects();
    }
    // Wraps the parts in one root object and returns its clone, so components without an Object of
    // their own sit on the root. Another call replaces the template held here.
    SceneObject* Show(const std::string& parts, SceneObject* parent = nullptr) {
        m_template = platform::Templates::Parse("Test", "<Object name='effect'>" + parts + "</Object>");
        return Clone(m_template.get(), parent);
    }

    // Declared first and so destroyed last, after the template.
    test::TestPlatform m_platform;
    std::shared_ptr<SceneObject> m_template;
};

TEST_F(ClipEffects, ClipsBeginOneAfterAnother) {
    // Both clips last 9 s while the second has a delay of 0.5 s. The change therefore comes from
    // the delay and not from the first clip's end: at 0.2 s the first plays, at 0.7 s the second.
    SceneObject* const effect = Show(R"(<XAnimationPlayer m_Animation='.'><m_AnimClip m_Clip='first'/>
        <m_AnimClip m_Clip='second' m_Delay='0.5'/></XAnimationPlayer>
        <ClipPlayer><clips name='first' length='9'/><clips name='second' length='9'/></ClipPlayer>)");
    auto& clips = *effect->Get<platform::ClipPlayer>();
    for (int round = 0; round < 2; ++round) {
        m_platform.Run(0.2f);
        EXPECT_TRUE(clips.IsPlaying("first"));
        m_platform.Run(0.5f);
        EXPECT_TRUE(clips.IsPlaying("second"));
        // The sequence counts as complete once its last clip has begun, though that clip still has
        // most of its length to go.
        EXPECT_TRUE(effect->Get<XAnimationPlayer>()->IsComplete());
        // Starts the sequence over, so the second round must find the same clips at the same
        // times.
        effect->Get<XAnimationPlayer>()->Reset();
    }
}

TEST_F(ClipEffects, TasksWaitForTheirTime) {
    using enum XTaskAction::ETaskActionType;
    // How often each was done after so many tenths of a second.
    std::string once, again;
    int onceCount = 0, loopCount = 0;
    XTaskAction first(Once, 0.25f, [&] { ++onceCount; }), second(Loop, 0.15f, [&] { ++loopCount; });
    first.Start();
    second.Start();
    for (int i = 0; i < 9; ++i) {
        // A task notices the time only in its Update, so a delay is rounded up to the next step:
        // 0.25 s falls due at 0.3 s and 0.15 s at 0.2 s.
        m_platform.Step(100);
        first.Update();
        second.Update();
        once += std::to_string(onceCount);
        again += std::to_string(loopCount);
    }
    // One digit per step, so the third place stands for 0.3 s. A task that runs once stays at 1
    // and disables itself.
    EXPECT_EQ("001111111", once);
    EXPECT_FALSE(first.IsEnabled());
    EXPECT_EQ("011112222", again.substr(0, 9));
}

TEST_F(ClipEffects, KeysChooseAClipAndWhatGoesWithIt) {
    // Keys count the clips from 1, so with two clips '3' chooses nothing. The sparks are inactive
    // because they serve as the pattern for copies.
    SceneObject* const model = Show(R"(<Animator/><XAnimationController>
        <m_AnimClip m_Clip='Attack' m_Speed='2'><m_Actions fDelay='0.4' playPosition='hand' particleObject='sparks'/></m_AnimClip>
        <m_AnimClip m_Clip='Skill'/></XAnimationController>
        <Object name='hand'/><Object name='sparks' active='false'/>)");
    const auto press = [&](char key, bool isDown = true) {
        model->Get<XAnimationController>()->OnKey(
            {.key = Key::Character, .character = key, .isDown = isDown});
    };
    m_platform.Run(0.1f);
    press('3');  // there is none
    EXPECT_FALSE(model->Get<XAnimationController>()->CurrentState());
    press('1');
    EXPECT_EQ("Attack", model->Get<platform::Animator>()->State());
    // The clip runs at double speed, which brings its action's delay of 0.4 s down to 0.2 s.
    // Without that, 0.3 s would be too short.
    m_platform.Run(0.3f);
    EXPECT_EQ(1u, model->FindPath("hand")->Children().size());
    press('2');
    EXPECT_EQ("Skill", model->Get<platform::Animator>()->State());
    // Changing the clip also takes away the sparks that the earlier one had made.
    EXPECT_TRUE(model->FindPath("hand")->Children().empty());
    press('d');
    m_platform.Run(0.5f);
    press('d', false);
    // Holding the key moves the model by one unit a second towards negative x, so half a second
    // gives -0.5. The tolerance leaves room for the length of a step.
    EXPECT_NEAR(-0.5f, model->Position().x, 0.05f);

    press('1');
    model->FindPath("hand")->Destroy();  // where its sparks were to fly
    // The action falls due during this run and finds no place for its sparks. Getting through it
    // is the whole check.
    m_platform.Run(0.5f);
}

TEST_F(ClipEffects, NumbersAreMadeOfTheirFontsPictures) {
    SceneObject* const canvas = SceneObject::CreateUi("canvas", nullptr);
    canvas->Add<platform::Canvas>();
    SceneObject* const effect = Show(R"(<Object name='font'><NcNumberFont m_TexWidth='100' m_TexHeight='50'>
            <m_NumberFont m_Char='1' m_Width='10' m_Height='50'/><m_NumberFont m_Char='2' m_OffsetX='10' m_Width='20' m_Height='40'/>
            <m_NumberFont m_Char='1'/><m_NumberFont m_Char='3' m_Width='10' m_Height='50'/></NcNumberFont></Object>
        <Object name='number' size='10,10'><RawImage/><NcNumberPrompt m_FontTemplete='font' m_FontSizeScale='100'/></Object>)",
                                     canvas);
    auto& number = *effect->FindPath("number")->Get<NcNumberPrompt>();
    const struct {
        const char* text;
        Vec2 size;
    } cases[] = {
        {"-12", {30, 50}},  // without a sign there is no gap for it
        {"2", {20, 40}},
        {"", {20, 40}},
        {"13", {10, 50}},  // a second '1' ends the table
    };
    // One object takes the texts in turn, so their order matters: the empty text keeps the 20 by
    // 40 of the "2" before it. Widths add up and the greatest height counts, so "-12" gives 10 +
    // 20 by 50.
    for (const auto& [text, size] : cases) {
        number.SetShowPrompt(text);
        EXPECT_NEAR(size.x, number.Size().x, 0.01f) << text;
        EXPECT_NEAR(size.y, number.Size().y, 0.01f) << text;
    }
    // The game's own digits have all that a number needs.
    const auto* const digits = Show("<NcNumberFont/>")->Get<NcNumberFont>();
    // The markup lists no glyphs here, so these come from the component itself.
    for (const char character : std::string_view("0123456789-+"))
        EXPECT_TRUE(digits->GetNumberGlyph(character));
}

}  // namespace
}  // namespace VelmorGames
