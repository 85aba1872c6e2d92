/*
 * Draws small pictures with the real renderer and checks single pixels, along with the bitmaps,
 * vector paths and materials that go with it. Painters record into lists, the renderer draws lists
 * and worlds between Begin and End, and the result is read back as a bitmap. Some screen tests put
 * a pass before that, between BeginComparing and EndComparing, which takes the same draws in the
 * same order and tells whether the picture would stay the same. They rely on the one renderer
 * remembering its last picture from call to call.
 */
#include <gtest/gtest.h>

#include <random>

#include "look/Pieces.h"
#include "platform/graphics/Bitmap.h"
#include "platform/graphics/Material.h"
#include "platform/graphics/Texture.h"
#include "platform/render/PictureChange.h"
#include "platform/render/Renderer.h"
#include "platform/render/UiBatches.h"
#include "platform/render/UiPainter.h"
#include "platform/text/Coverage.h"

namespace platform {
namespace {

using namespace look;

constexpr Colour RED = Colour::Hex(0xFF0000), BLUE = Colour::Hex(0x0000FF), CLEAR{0, 0, 0, 0};

// Bitmaps store their top row first while the drawing counts y from below, so the row is turned
// round: in a picture 100 high, y = 20 is row 79. The colour comes back as 0xRRGGBB; an alpha
// channel is left out.
unsigned PixelOf(const Bitmap& image, int x, int yFromBelow) {
    const uint8_t* const p = image.At(x, image.height - 1 - yFromBelow);
    return static_cast<unsigned>(p[0]) << 16 | static_cast<unsigned>(p[1]) << 8 | p[2];
}

Bitmap Draw(Int2 size, const UiDrawList& list, Colour background = Colour::Hex(0)) {
    Renderer& renderer = Renderer::Get();
    renderer.Begin(size, background);
    renderer.Draw(list);
    renderer.End();
    return renderer.ReadScreen({0, 0, 9999, 9999});
}

// Above red, below blue, right half clear.
Bitmap Flag() {
    // Only the left two columns are written; the others count on being zero, alpha included, which
    // makes the hole that later tests look through.
    Bitmap flag(4, 4, 4);
    for (int y = 0; y < 4; ++y) {
        for (int x = 0; x < 2; ++x) {
            flag.At(x, y)[y < 2 ? 0 : 2] = 255;
            flag.At(x, y)[3] = 255;
        }
    }
    return flag;
}

TEST(Bitmap, SurvivesItsFileAndRefusesDamage) {
    const Bitmap flag = Flag();
    const std::vector<uint8_t> png = EncodePng(flag);
    const auto read = DecodeImage(png);
    ASSERT_TRUE(read);
    EXPECT_EQ(read->pixels, flag.pixels);

    // JPEG has no alpha and loses detail, so the check is only for three channels and a strong
    // red. Enlarged 16 times, pixel (5, 5) lies well inside the red quarter, away from smeared
    // borders.
    const std::vector<uint8_t> jpeg = EncodeJpeg(flag.Resized(64, 64), 95);
    const auto photo = DecodeImage(jpeg);
    ASSERT_TRUE(photo);
    EXPECT_EQ(photo->channels, 3);
    EXPECT_GT(photo->At(5, 5)[0], 230);

    EXPECT_FALSE(DecodeImage({}));
    EXPECT_FALSE(DecodeImage(std::span(png).first(png.size() / 2)));
    EXPECT_FALSE(DecodeImage(std::span(jpeg).first(20)));
}

TEST(Bitmap, CutsWhatExists) {
    const Bitmap flag = Flag();
    // The rectangle runs from -5 to 2 across, of which 0 to 2 exists, so the width is 2. Its y
    // counts from below, which is why the cut is blue.
    const Bitmap lower = flag.Cut({-5, 0, 7, 2});
    EXPECT_EQ(lower.width, 2);
    EXPECT_EQ(lower.height, 2);
    EXPECT_EQ(PixelOf(lower, 0, 0), 0x0000FFu);
    EXPECT_TRUE(flag.Cut({10, 10, 5, 5}).IsEmpty());
}

TEST(Painter, DrawsWhereItIsTold) {
    UiDrawList list;
    UiPainter paint(list);
    // The scaling applies first and the shift after it: the corner (10, 10) becomes (20, 20) and
    // then (30, 40).
    paint.SetTransform(Affine2::Translation({10, 20}) * Affine2::Scaling({2, 2}));
    paint.Box({0, 0, 10, 10}, BoxLook::Plain(RED));  // 10..30, 20..40
    paint.PushClip({0, 0, 5, 100});
    paint.PushAlpha(0.5f);
    paint.Box({0, 10, 10, 10}, BoxLook::Plain(RED));  // cut to 10..20
    paint.PopAlpha();
    const size_t before = list.Count();
    paint.Box({6, 0, 3, 3}, BoxLook::Plain(BLUE));
    EXPECT_EQ(list.Count(), before) << "out of sight, not recorded";
    paint.PopClip();
    // The quarter turn takes (x, y) to (-y, x), then 50 is added to both. The second box ends up
    // at 30..50 by 10..30; its radius of 10 is half its side, so it is a disc around (40, 20).
    paint.SetTransform(Affine2::Translation({50, 50}) * Affine2::Rotation(90));
    paint.Box({0, 0, 30, 10}, BoxLook::Plain(BLUE));  // 40..50, 50..80
    paint.Box({-40, 0, 20, 20}, {.top = RED, .bottom = RED, .radius = 10, .border = 3, .borderColour = BLUE});

    const Bitmap image = Draw({100, 100}, list);
    EXPECT_EQ(PixelOf(image, 10, 20), 0xFF0000u);
    EXPECT_EQ(PixelOf(image, 29, 39), 0xFF0000u);
    EXPECT_EQ(PixelOf(image, 30, 30), 0u);
    EXPECT_EQ(PixelOf(image, 9, 30), 0u);
    EXPECT_NEAR(PixelOf(image, 15, 50) >> 16, 128, 2);
    EXPECT_EQ(PixelOf(image, 21, 50), 0u);
    EXPECT_EQ(PixelOf(image, 45, 75), 0x0000FFu);
    EXPECT_EQ(PixelOf(image, 55, 55), 0u);
    EXPECT_EQ(PixelOf(image, 40, 20), 0xFF0000u) << "middle of the disc";
    EXPECT_EQ(PixelOf(image, 40, 11), 0x0000FFu) << "its border";
    EXPECT_EQ(PixelOf(image, 31, 11), 0u) << "its cut corner";
}

TEST(Painter, ListsCanBeKeptAndPutTogether) {
    const auto flag = std::make_shared<Texture>(Flag());
    UiDrawList icons, all;
    UiPainter(icons).Picture({0, 0, 40, 40}, flag);
    const uint64_t revision = icons.Revision();
    UiPainter paint(all);
    paint.Box({0, 0, 100, 100}, BoxLook::Plain(Colour::Hex(0x00FF00)));
    all.Append(icons);
    paint.Box({60, 60, 10, 10}, BoxLook::Plain(RED));
    EXPECT_EQ(icons.Revision(), revision);
    // Drawn twice, as a list must survive its own drawing and give the same picture again.
    for (int i = 0; i < 2; ++i) {
        const Bitmap image = Draw({100, 100}, all);
        EXPECT_EQ(PixelOf(image, 5, 35), 0xFF0000u) << "upper half";
        EXPECT_EQ(PixelOf(image, 5, 5), 0x0000FFu);
        EXPECT_EQ(PixelOf(image, 35, 5), 0x00FF00u) << "shines through the hole";
        EXPECT_EQ(PixelOf(image, 65, 65), 0xFF0000u);
    }
}

// A recorded icon depends on its place in the shared atlas. Once the atlas is full and starts
// anew, that place is no longer its own, so the list must report itself stale and be painted
// again. The limit of 1000 ends the loop even if the atlas doesn't fill.
TEST(Painter, KnowsWhenTheAtlasHasStartedAnew) {
    UiDrawList kept, filler;
    UiPainter(kept).Icon({0, 0, 64, 64}, "lion", IconLook::Plain(RED));
    EXPECT_FALSE(kept.IsStale());
    UiPainter paint(filler);
    // Far more than fits: each size of an icon takes its own room.
    for (float size = 400; size < 1000 && !kept.IsStale(); size += 1) {
        paint.Icon({0, 0, size, size}, "plain-circle", IconLook::Plain(RED));
    }
    EXPECT_TRUE(kept.IsStale());
    kept.Clear();
    UiPainter(kept).Icon({0, 0, 64, 64}, "plain-circle", IconLook::Plain(RED));
    EXPECT_EQ(PixelOf(Draw({64, 64}, kept), 32, 32), 0xFF0000u);
}

TEST(Icons, PathsAreReadInAllTheirForms) {
    // The same square, and the same disc, in many words.
    const auto coverage = [](const char* path) {
        int sum = 0;
        for (const uint8_t pixel : VectorPath(path).Draw(1).pixels)
            sum += pixel;
        return static_cast<float>(sum) / 255;
    };
    for (const char* square : {"M10 10H50V50H10Z", "m10,10h40v40h-40z", "M10 10 50 10 50 50 10 50",
                               "m10 10 40 0 0 40-40 0z", "M10 10C20 10 50 10 50 10S50 40 50 50L10 50z"}) {
        EXPECT_NEAR(coverage(square), 1600, 1) << square;
    }
    // In the second form the two arc flags and the next number run together: 1140 is flag 1, flag
    // 1 and 40. The third is a single arc that ends .01 beside its start, since an arc back to the
    // very same point draws nothing.
    for (const char* disc : {"M10 30A20 20 0 1 1 50 30A20 20 0 1 1 10 30Z",
                             "M10 30a20 20 0 1140 0a20 20 0 11-40 0z", "M30 10a20 20 0 1 0 .01 0z"}) {
        EXPECT_NEAR(coverage(disc), 1256.6f, 10) << disc;
    }
    // A quadratic curve equals a cubic whose controls lie two thirds of the way to its own: 2/3 of
    // (20, 40) is (13.333, 26.667). In the next check T mirrors the control (20, 40) at (40, 0),
    // giving (60, -40).
    EXPECT_NEAR(coverage("M0 0Q20 40 40 0z"), coverage("M0 0C13.333 26.667 26.667 26.667 40 0z"), 1);
    EXPECT_NEAR(coverage("M0 0Q20 40 40 0T80 0z"), coverage("M0 0Q20 40 40 0Q60-40 80 0z"), 1);
    // After z a relative move counts from the start of the closed shape, so the hole begins at
    // (20, 20) and takes away 20 times 20: 1600 - 400 = 1200.
    EXPECT_NEAR(coverage("M10 10h40v40h-40zm10 10v20h20v-20z"), 1200, 1) << "a hole turns the other way";
    EXPECT_EQ(coverage("nonsense"), 0);
    EXPECT_EQ(coverage("M10 10L"), 0);
}

TEST(Screen, KnowsWhetherItsPictureWouldChange) {
    Renderer& renderer = Renderer::Get();
    const auto flag = std::make_shared<Texture>(Flag());
    UiDrawList list;
    UiPainter(list).Picture({0, 0, 8, 8}, flag);
    World world;
    Int2 size{20, 20};
    // Makes the same draws as a real frame, only for comparing. It captures size by reference, so
    // changing it below affects the next comparison.
    const auto isSame = [&] {
        renderer.BeginComparing(size, BLUE);
        renderer.Draw(world);
        renderer.Draw(list);
        return renderer.EndComparing();
    };
    // Draws until a comparison finds nothing new, at most three times, then asks once more; false
    // means that the picture didn't come to rest.
    const auto settle = [&] {
        for (int i = 0; i < 3 && !isSame(); ++i) {
            renderer.Begin(size, BLUE);
            renderer.Draw(world);
            renderer.Draw(list);
            renderer.End();
        }
        return isSame();
    };
    Draw(size, list, BLUE);
    EXPECT_FALSE(isSame()) << "nobody has compared that one";
    EXPECT_TRUE(settle());
    // The new pixels equal the old ones and still count as a change, so setting a texture is what
    // matters, not its contents.
    flag->SetPixels(Flag());
    EXPECT_FALSE(isSame()) << "other pixels";
    EXPECT_TRUE(settle());
    list.Clear();
    UiPainter(list).Box({0, 0, 1, 1}, BoxLook::Plain(RED));
    EXPECT_FALSE(isSame()) << "another list";
    EXPECT_TRUE(settle());
    size = {30, 20};
    EXPECT_FALSE(isSame()) << "another size";
    EXPECT_TRUE(settle());
    world.glows.push_back({.position = {0, 0, 5}, .colour = RED});
    EXPECT_FALSE(isSame()) << "something more stands there";
    EXPECT_TRUE(settle());
    world.camera.eye.x = 1;
    EXPECT_FALSE(isSame()) << "seen from elsewhere";
}

// A table with things on it, lists below and above, all of which change at random.
class RestlessScreen {
public:
    explicit RestlessScreen(Int2 size) : m_size(size) {
        m_world.camera.eye = {0, 6, -6};
        m_world.camera.turn = Quaternion::Look({0, -1, 1.2f});
        for (const auto change : CHANGES)
            (this->*change)();
    }
    // Makes one to four changes; the same part may be hit more than once.
    void ChangeSomething() {
        for (int i = Up(3); i >= 0; --i)
            (this->*CHANGES[static_cast<size_t>(Up(2))])();
    }
    // As a window does it.
    Bitmap DrawWhatChanged() {
        // Feeds the draws to the comparison and, if something differs, makes them again for the
        // picture. When nothing does, the screen still holds the last picture and is simply read.
        Renderer::Get().BeginComparing(m_size, BLUE);
        DrawAll();
        if (Renderer::Get().EndComparing()) return Renderer::Get().ReadScreen({0, 0, 9999, 9999});
        return DrawWhole();
    }
    // Right after a comparison the renderer may limit itself to what changed; called on its own,
    // this draws everything and serves as the standard.
    Bitmap DrawWhole() {
        Renderer::Get().Begin(m_size, BLUE);
        DrawAll();
        Renderer::Get().End();
        return Renderer::Get().ReadScreen({0, 0, 9999, 9999});
    }

private:
    int Up(int most) { return static_cast<int>(m_random() % static_cast<unsigned>(most + 1)); }
    float Part(float whole) { return static_cast<float>(Up(1000)) / 1000 * whole; }
    // May start up to 20 outside the left and lower edges and reach past the others, so shapes cut
    // by the screen's edge occur too.
    Rect Somewhere() {
        const Vec2 size{static_cast<float>(m_size.x), static_cast<float>(m_size.y)};
        return {Part(size.x) - 20, Part(size.y) - 20, 10 + Part(size.x / 2), 10 + Part(size.y / 3)};
    }
    void ChangeWorld() {
        m_world.Clear();
        // The house moves in about one change of ten and otherwise stays where it was, even though
        // the world is built anew each time.
        if (Up(9) == 0) m_house = Part(2) - 1;
        m_world.Add(*FindModel("Scenery/house"), Matrix4::From({m_house, 0, 1}));
        m_world.Add(*FindModel("Heroes/bruna"), Matrix4::From({Part(2) - 1, 0, 0}),
                    {.queue = Up(3) == 0 ? 3100 : USUAL_QUEUE});
        if (Up(1)) m_world.glows.push_back({.position = {Part(2) - 1, 1, 0}, .colour = RED, .queue = 3000});
    }
    void ChangeBelow() {
        m_below.Clear();
        UiPainter paint(m_below);
        paint.SetTransform(Affine2::Rotation(Part(30)));
        const Rect rect = Somewhere();
        paint.Shadow(rect, 9, {});
        paint.Box(rect, {.top = RED, .bottom = BLUE, .radius = 9, .border = 3});
    }
    void ChangeAbove() {
        m_above.Clear();
        UiPainter paint(m_above);
        for (int i = Up(3); i >= 0; --i) {
            paint.Box(Somewhere(), BoxLook::Plain(Colour::Hex(0x00FF00, Up(1) ? 1 : 0.5f), 12));
            paint.Icon(Somewhere(), Up(1) ? "lion" : "owl", IconLook::Plain(RED));
        }
        paint.Picture(Somewhere(), m_flag);
    }
    void DrawAll() {
        Renderer::Get().Draw(m_world);
        Renderer::Get().Draw(m_below);
        Renderer::Get().Draw(m_above);
    }

    static constexpr void (RestlessScreen::* CHANGES[])() = {
        &RestlessScreen::ChangeWorld, &RestlessScreen::ChangeBelow, &RestlessScreen::ChangeAbove};
    // The fixed seed lets a failing step come again in the next run.
    std::mt19937 m_random{7};
    const Int2 m_size;
    const std::shared_ptr<Texture> m_flag = std::make_shared<Texture>(Flag());
    World m_world;
    float m_house = 0;
    UiDrawList m_below, m_above;
};

// Whatever changes under a cover costs nothing, and is there when the cover has gone.
TEST(Screen, IgnoresWhatIsCovered) {
    Renderer& renderer = Renderer::Get();
    constexpr Int2 SIZE{200, 200};
    World world;
    UiDrawList below, above;
    // Returns whether the picture had to be drawn. Pass 0 feeds the comparison, and if that finds
    // nothing new, it ends there. Otherwise Begin follows, and pass 1 repeats the same draws for
    // real and closes with End.
    const auto draw = [&] {
        renderer.BeginComparing(SIZE, BLUE);
        for (int i = 0; i < 2; ++i) {
            renderer.Draw(world);
            renderer.Draw(below);
            renderer.Draw(above);
            if (i == 1) renderer.End();
            if (i == 0 && renderer.EndComparing()) return false;
            if (i == 0) renderer.Begin(SIZE, BLUE);
        }
        return true;
    };
    UiPainter(above).Box({0, 0, 200, 200}, BoxLook::Plain(Colour::Hex(0x00FF00)));
    EXPECT_TRUE(draw());
    // Both land under the opaque cover, so the picture stays as it is. They weren't drawn then,
    // yet have to appear as soon as the cover is only half opaque: red at half strength gives
    // about 127.
    UiPainter(below).Box({50, 50, 20, 20}, BoxLook::Plain(RED));
    world.glows.push_back({.position = {0, 0, 5}, .colour = RED});
    EXPECT_FALSE(draw());
    above.Clear();
    UiPainter(above).Box({0, 0, 200, 200}, BoxLook::Plain(Colour::Hex(0x00FF00, 0.5f)));
    EXPECT_TRUE(draw());
    const Bitmap seen = renderer.ReadScreen({0, 0, 200, 200});
    EXPECT_NEAR(PixelOf(seen, 60, 60) >> 16, 127, 2) << "the box";
    EXPECT_GT(PixelOf(seen, 100, 100) >> 16, 30u) << "the glow";

    // A veil over all, while the world is only drawn where nothing covers it.
    below.Clear();
    above.Clear();
    // Green hides the world in the lower half only. The moved glow then changes the world under a
    // veil that lies over everything, and pixel (20, 20) must carry the veil's red once, 127; laid
    // on twice it would be 191.
    UiPainter(below).Box({0, 0, 200, 100}, BoxLook::Plain(Colour::Hex(0x00FF00)));
    EXPECT_TRUE(draw());
    above.Clear();
    UiPainter(above).Box({0, 0, 200, 200}, BoxLook::Plain(RED.WithAlpha(0.5f)));
    world.glows.front().position.y = 0.5f;
    EXPECT_TRUE(draw());
    EXPECT_NEAR(PixelOf(renderer.ReadScreen({0, 0, 200, 200}), 20, 20) >> 16, 127, 2);
}

TEST(Screen, DrawsOnlyWhatChangedAndGetsTheSamePicture) {
    for (const Int2 size : {Int2{200, 300}, Int2{333, 217}, Int2{64, 480}}) {
        RestlessScreen screen(size);
        // Between two checks several partly drawn pictures build on one another, so an error left
        // by one of them can still be seen when the sixth is compared with a whole one.
        for (int step = 0; step < 60; ++step) {
            screen.ChangeSomething();
            const Bitmap changed = screen.DrawWhatChanged();
            if (step % 6 != 5) continue;  // the next picture after a whole one is whole as well
            const Bitmap whole = screen.DrawWhole();
            int most = 0;
            for (size_t i = 0; i < whole.pixels.size(); ++i)
                most = std::max(most, std::abs(whole.pixels[i] - changed.pixels[i]));
            EXPECT_LE(most, 2) << size.x << " wide, step " << step;
        }
    }
}

TEST(Screen, LeavesAsItIsWhatStandsBetweenTwoChanges) {
    constexpr Int2 size{640, 640};
    constexpr Rect number{20, 20, 20, 20}, panel{0, 0, 600, 600}, clock{520, 520, 20, 20},
        later{520, 520, 24, 20};
    const auto paint = [](const std::vector<Rect>& boxes) {
        UiDrawList list;
        UiPainter painter(list);
        for (const Rect& box : boxes)
            painter.Box(box, BoxLook::Plain(RED));
        return list.Records();
    };
    // The new number comes first and moves the later records by one place. Compared place by
    // place, the panel would count as changed, 600 times 600 = 360,000 pixels; the limit is
    // 10,000, while the number and the wider clock cover 400 + 480.
    const auto before = paint({panel, clock}), now = paint({number, panel, later});
    for (const bool hasCome : {true, false}) {
        PixelTiles change;
        change.Begin(size);
        AddChange(hasCome ? before : now, hasCome ? now : before, PixelArea::Of(size), change);
        int pixels = 0;
        for (const PixelArea& area : change.Areas())
            pixels += area.Count();
        EXPECT_LT(pixels, 100 * 100) << (hasCome ? "come" : "gone");
    }
}

TEST(Screen, IsDrawnOnlyWhereADecalComesOrGoes) {
    constexpr Int2 size{640, 640};
    World world;
    PictureChange change;
    // Uses the change tracking by itself, without a renderer, and counts the pixels of the areas
    // it hands out for drawing.
    const auto countDrawn = [&] {
        change.Begin(size, BLUE, false);
        change.Add(world, true);
        change.End();
        int pixels = 0;
        for (const PixelArea& area : change.Take(size))
            pixels += area.Count();
        return pixels;
    };
    EXPECT_EQ(countDrawn(), size.x * size.y) << "the first picture";
    world.decals.push_back(
        {.texture = std::make_shared<Texture>(Flag()), .place = Matrix4::From({0, 0, 50}), .tint = {}});
    for (const char* const what : {"come", "gone"}) {
        const int drawn = countDrawn();
        EXPECT_GT(drawn, 0) << what;
        EXPECT_LT(drawn, 100 * 100) << what;
        // Cleared after the first pass, so the second measures the decal's disappearance: the
        // place it leaves has to be drawn as well.
        world.decals.clear();
    }
}

TEST(World, IsDrawnInTheOrderOfItsQueues) {
    World world;
    world.camera.halfHeight = 1;
    const auto white = std::make_shared<Texture>([] {
        Bitmap image(1, 1, 3);
        std::fill(image.pixels.begin(), image.pixels.end(), uint8_t{255});
        return image;
    }());
    const auto add = [&](float depth, Colour colour, int queue) {
        world.decals.push_back({.texture = white,
                                .place = Matrix4::From({0, 0, depth}, {}, {1, 1, -1}),
                                .tint = colour,
                                .glow = 1,
                                .queue = queue});
    };
    const auto seen = [&] {
        Renderer& renderer = Renderer::Get();
        renderer.Begin({10, 10}, BLUE);
        renderer.Draw(world);
        renderer.End();
        return PixelOf(renderer.ReadScreen({0, 0, 10, 10}), 5, 5);
    };
    add(5, RED, 3100);
    const unsigned alone = seen();
    EXPECT_GT(alone >> 16, 200u);
    // The black veil stands at 1, nearer than the red decal at 5. With queue 3100 against 3050 red
    // is drawn later and stays visible; moved to the usual queue it comes first, and the veil
    // covers it.
    add(1, Colour{0, 0, 0, 1}, 3050);
    EXPECT_EQ(seen(), alone) << "drawn after the veil, though it stands behind it";
    world.decals[0].queue = USUAL_QUEUE;
    EXPECT_EQ(seen(), 0u);
    world.glows.push_back({.position = {0, 0, 5}, .size = {9, 9}, .colour = RED, .queue = 3100});
    EXPECT_GT(seen() >> 16, 100u) << "sparks, too";
}

// Over scenery, whatever moves is a picture that was made earlier, and a camera that shakes sees the scenery from where
// it was. In a target all is drawn anew.
TEST(World, LooksOnTheScreenAsItIs) {
    constexpr Int2 SIZE{300, 400};
    const auto target = Texture::Target(SIZE.x, SIZE.y);
    Renderer& renderer = Renderer::Get();
    World world;
    world.camera.turn = Quaternion::Look({0, -1, 0.8f});
    // A copy, so that marking it as scenery leaves the model that Board handed out as it was.
    Model board = *Board({});
    board.isScenery = true;
    // Draws the world on the screen, by way of a comparison, and then into a target, and counts
    // the pixels that differ. It takes the second of three channels, green, and ignores
    // differences up to 24. The test accepts fewer than 900 of 120,000 pixels.
    const auto pixelsOff = [&] {
        renderer.BeginComparing(SIZE, BLUE);
        renderer.Draw(world);
        if (!renderer.EndComparing()) {
            renderer.Begin(SIZE, BLUE);
            renderer.Draw(world);
            renderer.End();
        }
        renderer.Begin(*target, BLUE);
        renderer.Draw(world);
        renderer.End();
        const Bitmap seen = renderer.ReadScreen({0, 0, 9999, 9999}), right = target->Read({0, 0, 9999, 9999});
        int off = 0;
        for (size_t i = 0; i < seen.pixels.size(); i += 3)
            off += std::abs(seen.pixels[i + 1] - right.pixels[i + 1]) > 24;
        return off;
    };
    struct {
        const char* what;
        Vec3 eye{0, 9, -7};
        ModelLook look{};
        float spark = 9;  // away
    } const cases[] = {
        {.what = "usual"},
        {.what = "shaking", .eye = {0, 9.05f, -7}},
        {.what = "fading", .look = {.tint = {1, 1, 1, 0.85f}}},
        {.what = "struck", .look = {.mask = {1, 1, 1, 0.3f}}},
        {.what = "sinking", .look = {.groundHeight = 0.4f}},
        {.what = "a light behind", .spark = 0.7f},
        {.what = "a light before", .spark = -0.6f},
        {.what = "from elsewhere", .eye = {2, 8, -6}},
    };
    for (const auto& test : cases) {
        for (int step = 0; step < 12; ++step) {
            const float way = static_cast<float>(step) * 0.07f;
            world.Clear();
            world.camera.eye = test.eye;
            world.Add(board, Matrix4::From({0, 0, -3}));
            for (const float x : {-1.5f, 1.5f})
                world.Add(*FindModel("Scenery/house"), Matrix4::From({x, 0, 0}));
            world.Add(*FindModel("Monsters/imp_laugh"),
                      Matrix4::From({way - 0.4f, -test.look.groundHeight, 1}), test.look);
            world.Add(*FindModel("Heroes/bruna"), Matrix4::From({0.4f - way, 0, -1}));
            // The light shares its x with the piece at z = -1 and is seen from about z = -7: a
            // spark of 0.7 puts it at -0.3, behind the piece, -0.6 at -1.6, before it, and 9 far
            // off at 8.
            world.glows.push_back(
                {.position = {0.4f - way, 0.4f, test.spark - 1}, .size = {0.3f, 0.3f}, .colour = RED});
            EXPECT_LT(pixelsOff(), 900) << test.what << ", step " << step;
        }
    }
}

TEST(Target, KeepsItsHolesAndCanBeRead) {
    const auto target = Texture::Target(20, 20);
    UiDrawList half;
    UiPainter(half).Box({0, 0, 10, 20}, BoxLook::Plain(RED.WithAlpha(0.5f)));
    Renderer& renderer = Renderer::Get();
    renderer.Begin(*target, CLEAR);
    renderer.Draw(half);
    renderer.End();
    // Reading is cut to the target: -3 to 7 leaves 7 columns, and 5 to 105 leaves 15 of the 20
    // rows.
    const Bitmap read = target->Read({-3, 5, 10, 100});
    EXPECT_EQ(read.width, 7);
    EXPECT_EQ(read.height, 15);

    UiDrawList list;
    UiPainter(list).Picture({0, 0, 20, 20}, target);
    // Over white, the half transparent red has to give full red and half green. If its colour were
    // weakened by alpha twice, red would drop to about 191.
    const Bitmap image = Draw({20, 20}, list, Colour::Hex(0xFFFFFF));
    EXPECT_EQ(PixelOf(image, 15, 10), 0xFFFFFFu);
    EXPECT_NEAR(PixelOf(image, 5, 10) >> 8 & 255, 127, 2) << "as bright as painted directly";
    EXPECT_NEAR(PixelOf(image, 5, 10) >> 16, 255, 2);

    // Fills only the upper right quarter. The old half still reads 128 because the target holds
    // colours already multiplied by their alpha, here 255 times 0.5.
    Blit(Texture(Flag()), *target, {10, 10, 10, 10});
    const Bitmap after = target->Read({0, 0, 20, 20});
    EXPECT_EQ(PixelOf(after, 11, 18), 0xFF0000u);
    EXPECT_EQ(PixelOf(after, 11, 11), 0x0000FFu);
    EXPECT_NEAR(PixelOf(after, 5, 5) >> 16, 128, 2) << "the rest stays";
}

TEST(World, NearerPiecesCoverFartherOnes) {
    World world;
    world.camera.eye = {0, 0.5f, -6};
    world.camera.fieldOfView = 30;
    for (const auto& [icon, z] : {std::pair{"Heroes/bruna", 2.0f}, {"Monsters/imp_laugh", 0.0f}}) {
        world.Add(*FindModel(icon), Matrix4::From({0, 0, z}));
    }
    Renderer& renderer = Renderer::Get();
    renderer.Begin({100, 100}, Colour::Hex(0x00FF00));
    renderer.Draw(world);
    renderer.End();
    const Bitmap image = renderer.ReadScreen({0, 0, 100, 100});
    // The point lies at the foot of the second piece, which at z = 0 is nearer to the eye at -6
    // than the first one at 2.
    const Vec2 stone = world.ToScreen({0, 0.05f, 0}, {100, 100});
    const unsigned pixel = PixelOf(image, static_cast<int>(stone.x), static_cast<int>(stone.y));
    EXPECT_LT(pixel >> 16, 0x90u) << "dark stone, no bone";
    EXPECT_EQ(PixelOf(image, 3, 97), 0x00FF00u);
}

TEST(World, OutlinesLeaveNothingForTheNextOne) {
    Renderer& renderer = Renderer::Get();
    World world;
    world.outline.colour = RED;
    world.outline.kernel.assign(9, 1 / 9.0f);
    const auto draw = [&](float distance) {
        World one;
        one.Add(*FindModel("Heroes/bruna"), Matrix4::From(world.camera.eye + Vec3{0, -0.5f, distance}));
        world.outline.solids = one.solids;
        renderer.Begin({100, 100}, BLUE);
        renderer.Draw(world);
        renderer.End();
        return renderer.ReadScreen({0, 0, 100, 100}).pixels;
    };
    // The same view is drawn before and after a nearer one, whose outline is larger. Equality to
    // the last byte shows that nothing of it remains.
    const auto far = draw(9);
    EXPECT_NE(draw(2), far);
    EXPECT_EQ(draw(9), far);
}

TEST(Material, IsSharedUntilCopied) {
    EXPECT_EQ(Shader::Find("No/Such"), nullptr);
    const auto stone = std::make_shared<Material>(Shader::Find("Custom/ActorMask"));
    stone->SetColour("_MaskColor", RED);
    // Changes to the copy must not reach the material it came from: stone keeps its red, and its
    // _Power still reads 0, as a value does that nobody has set.
    const auto own = stone->Copy();
    own->SetColour("_MaskColor", BLUE);
    own->SetFloat("_Power", 2.5f);
    EXPECT_EQ(stone->GetColour("_MaskColor"), RED);
    EXPECT_EQ(own->GetColour("_MaskColor"), BLUE);
    EXPECT_EQ(own->Float("_Power"), 2.5f);
    EXPECT_EQ(stone->Float("_Power"), 0);
    EXPECT_EQ(stone->GetColour("_Never"), Colour());
}

}  // namespace
}  // namespace platform
