/*
 * Plays authored sheet effects on a test platform, moves time on by hand and reads back which part
 * of the texture is shown. Show wraps the given components in an object with a RawImage, clones it
 * onto the canvas and remembers the image. The animation tests turn the image's Uv into letters or
 * compare it with a rectangle, and the last test goes without a canvas and looks at the pixels.
 * Each Show replaces m_content and m_image, so only the latest effect can be examined.
 */
#include "battle/effects/SheetEffects.h"

#include <gmock/gmock.h>

#include <cmath>

#include "platform/graphics/Texture.h"
#include "platform/render/Renderer.h"
#include "platform/template/Templates.h"
#include "platform/ui/Canvas.h"
#include "support/TestPlatform.h"

namespace VelmorGames {
namespace {

class SheetEffects : public testing::Test {
protected:
    SheetEffects() {
        // Has to come before the first template is parsed, as the templates name these components.
        RegisterSheetEffects();
        m_canvas->Add<platform::Canvas>();
    }
    // An authored effect, shown on a canvas.
    SceneObject* Show(const std::string& parts) {
        m_content = platform::Templates::Parse("Effect/Test",
                                               "<Object name='effect'><RawImage/>" + parts + "</Object>");
        SceneObject* const effect = Clone(m_content.get(), m_canvas);
        m_image = effect->Get<platform::RawImage>();
        // The bitmap's contents don't matter here: the tests that use Show look only at the Uv and
        // at whether the image is enabled.
        m_image->SetTexture(std::make_shared<platform::Texture>(platform::Bitmap(4, 4)));
        return effect;
    }

    // Declared first, so the platform exists before the canvas is created and is the last member
    // to go.
    test::TestPlatform m_platform;
    SceneObject* m_canvas = SceneObject::CreateUi("canvas", nullptr);
    std::shared_ptr<SceneObject> m_content;
    // Belongs to the effect shown last and must not be used once that is destroyed.
    platform::RawImage* m_image = nullptr;
};

TEST_F(SheetEffects, PlayTheirPicturesInOrder) {
    // Of a sheet of 4 x 4, one letter for each tenth of a second: its picture, a dot for none, ? for the
    // whole sheet.
    const struct {
        // At the usual speed each letter is a new picture; with m_fFps at 5 each is seen twice.
        // With ten pictures and a loop of three from picture 2, played twice, it goes 0 1, 2 3 4,
        // 2 3 4, 5 to 9 and stays at 9. ends is how often Ended must have fired by then.
        const char *fields, *pictures;
        int ends = 0;
    } cases[] = {
        {"", "0123456789abcdef012"},
        {"m_nStartFrame='4' m_nFrameCount='3'", "4564564"},
        {"m_nFrameCount='3' m_bLoop='false'", "012222", 1},
        {"m_nFrameCount='4' m_fFps='5'", "0011223300"},
        {"m_nFrameCount='4' m_PlayMode='INVERSE'", "321032"},
        {"m_nFrameCount='4' m_PlayMode='PINGPONG'", "0123210123"},
        {"m_nFrameCount='3' m_PlayMode='PINGPONG' m_bLoop='false'", "0121000", 1},
        {"m_nFrameCount='1' m_PlayMode='PINGPONG'", "0000"},
        {"m_nFrameCount='1' m_PlayMode='RANDOM'", "0000"},
        {"m_nFrameCount='2' m_PlayMode='RANDOM'", "0000"},
        {"m_nSelectFrame='9' m_PlayMode='SELECT'", "9999"},
        {"m_nFrameCount='3' m_fDelayTime='0.2'", "..01201"},
        {"m_nFrameCount='10' m_nLoopStartFrame='2' m_nLoopFrameCount='3' m_nLoopingCount='2'",
         "012342345678999", 1},
        {"m_nFrameCount='5' m_nLoopStartFrame='3'", "012343434"},
        {"m_nFrameCount='5' m_nLoopStartFrame='5'", "000"},
        {"m_TextureType='SpriteFactory' m_nSpriteFactoryIndex='1'", "?0505"},
        {"m_TextureType='SpriteFactory' m_nSpriteFactoryIndex='2'", "???"},
    };
    for (const auto& [fields, pictures, ends] : cases) {
        // The factory's sequence 0 is empty, sequence 1 has the parts of pictures 5 and 0, and
        // there is no sequence 2. So index 1 alternates between the two after a first look at the
        // whole sheet, and index 2 never leaves the whole sheet.
        SceneObject* const effect = Show(R"(<NcSpriteFactory><sequences/><sequences>
            <frames part='0.25,0.5,0.25,0.25'/><frames part='0,0.75,0.25,0.25'/></sequences></NcSpriteFactory>
            <NcMeshUvAnimation m_nTilingX='4' m_nTilingY='4' )" +
                                         std::string(fields) + "/>");
        int ended = 0;
        auto* const animation = effect->Get<NcMeshUvAnimation>();
        // The subscription ends together with the animation, so it can't reach the local counter
        // after this round.
        animation->Ended.Subscribe([&] { ++ended; }).EndWith(animation->Disposer());
        std::string seen;
        // Looks first and steps afterwards, so the first letter is what is shown before any time
        // has passed.
        while (seen.size() < std::string_view(pictures).size()) {
            const Rect& part = m_image->Uv();
            // Pictures are counted from the top left, while Uv has its origin at the bottom: the
            // top row lies at y 0.75. For x 0.5 and y 0.25 it is 2 + 8 = 10, the letter a.
            // Rounding takes care of small errors in the floats.
            const auto place = static_cast<size_t>(std::lround(part.x * 4 + (0.75f - part.y) * 16));
            seen += !m_image->Enabled() ? '.' : part.width == 0.25f ? "0123456789abcdef"[place] : '?';
            m_platform.Step(100);
        }
        EXPECT_EQ(pictures, seen) << fields;
        EXPECT_EQ(ends, ended) << fields;
        effect->Destroy();
    }
}

TEST_F(SheetEffects, LeaveTheirLoopWhenTold) {
    SceneObject* const effect = Show(
        "<NcMeshUvAnimation m_nTilingX='4' m_nTilingY='4' m_nLoopStartFrame='1' m_nLoopFrameCount='2' "
        "m_bAutoDestruct='true'/>");
    auto* const animation = effect->Get<NcMeshUvAnimation>();
    for (int i = 0; i < 5; ++i)
        m_platform.Step(100);
    // After five steps the pictures were 0, 1, 2, 1, 2 and 1, so it is in the loop's third round.
    EXPECT_TRUE(animation->IsInPartLoop());
    EXPECT_EQ(1, animation->GetShowIndex());
    // The raw pointer can't tell whether the object still lives. The reference turns false when it
    // is destroyed, which m_bAutoDestruct has to bring about.
    const Ref<SceneObject> shown(effect);
    // Picture 3 is the first one behind the loop of 1 and 2. The index is checked inside the
    // callback because the animation is gone after the step.
    animation->Ended.Subscribe([&] { EXPECT_EQ(3, animation->GetShowIndex()); })
        .EndWith(animation->Disposer());
    animation->SetBreakLoop();
    m_platform.Step(100);
    EXPECT_FALSE(shown);
}

TEST_F(SheetEffects, TexturesFlowWithoutEndOrOnceAcross) {
    const struct {
        const char* fields;
        float seconds;
        // Repeating offsets wrap into 0 to 1: speed -0.5 for 0.25 seconds is -0.125, seen as
        // 0.875, and 0.5 for 3 seconds is 1.5, seen as 0.5. Without repeating, the offset stops at
        // 1 instead, and the component switches itself off.
        Rect part;
        bool isFlowing;
    } cases[] = {
        {"", 0.5f, {0.5f, 0, 1, 1}, true},
        {"m_fScrollSpeedX='-0.5' m_fScrollSpeedY='2' m_fTilingY='3'", 0.25f, {0.875f, 0.5f, 1, 3}, true},
        {"m_fScrollSpeedX='0.5'", 3, {0.5f, 0, 1, 1}, true},
        {"m_bRepeat='false'", 0.5f, {0.5f, 0, 1, 1}, true},
        {"m_bRepeat='false'", 1.5f, {1, 0, 1, 1}, false},
        {"m_bRepeat='false' m_fScrollSpeedX='-1'", 0.1f, {1, 0, 1, 1}, false},
        {"m_bFixedTileSize='true' m_OriginalScale='0.5,1,1' m_OriginalTiling='2,2'",
         0.5f,
         {0.5f, 0, 4, 1},
         true},
        {"m_TexturepropertyName='_Other'", 0.5f, {0, 0, 1, 1}, false},
    };
    for (const auto& [fields, seconds, part, isFlowing] : cases) {
        SceneObject* const effect = Show("<NcUv2Animation " + std::string(fields) + "/>");
        m_platform.Run(seconds);
        const Rect& seen = m_image->Uv();
        EXPECT_NEAR(part.x, seen.x, 1e-4f) << fields;
        EXPECT_NEAR(part.y, seen.y, 1e-4f) << fields;
        EXPECT_NEAR(part.width, seen.width, 1e-4f) << fields;
        EXPECT_NEAR(part.height, seen.height, 1e-4f) << fields;
        EXPECT_EQ(isFlowing, effect->Get<NcUv2Animation>()->Enabled()) << fields;
        effect->Destroy();
    }
}

TEST_F(SheetEffects, StandInTheWorldToo) {
    // Red on the left, green on the right, twice as wide as high.
    platform::Bitmap sheet(16, 8, 3);
    for (int y = 0; y < 8; ++y) {
        for (int x = 0; x < 16; ++x)
            sheet.At(x, y)[x < 8 ? 0 : 1] = 255;
    }
    // SheetSprite sits on the outer object and the picture on its child, which is why the texture
    // below goes to Child(0). Without a canvas as parent the effect counts as standing in the
    // world.
    m_content = platform::Templates::Parse("Effects/Test", R"(<Object name="effect"><SheetSprite/>
        <Object name="image"><RawImage/><NcMeshUvAnimation m_nTilingX="2" m_nTilingY="1"/></Object></Object>)");
    SceneObject* const effect = Clone(m_content.get(), nullptr);
    effect->Child(0)->Get<platform::RawImage>()->SetTexture(
        std::make_shared<platform::Texture>(std::move(sheet)));
    EXPECT_FALSE(effect->IsInUi());
    // Time moves before each look, so the first picture seen is the second one, green in channel
    // 1; then come red and green again.
    for (const size_t channel : {1u, 0u, 1u}) {
        m_platform.Step(100);
        // A new world for each round, so that exactly one decal means one added in this round.
        platform::World world;
        effect->Get<SheetSprite>()->AddTo(world);
        ASSERT_EQ(1u, world.decals.size());
        const platform::Bitmap seen = world.decals[0].texture->Read({0, 0, 8, 8});
        ASSERT_EQ(8, seen.width);
        // What was checked so far needs no drawing. Without a usable renderer the pixels say
        // nothing, so the test is skipped from here on.
        if (!platform::Renderer::Get().IsUsable()) GTEST_SKIP() << "nothing can be drawn here";
        // The middle of the 8 x 8 picture, away from its edges. The other colour must be wholly
        // absent, or parts of both pictures would be showing.
        EXPECT_EQ(255, seen.At(4, 4)[channel]);
        EXPECT_EQ(0, seen.At(4, 4)[1 - channel]);
    }
}

}  // namespace
}  // namespace VelmorGames
