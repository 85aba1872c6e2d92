/*
 * Checks the shared picture pages: how free space is split and given back, how users of a picture
 * are counted, how loads are answered, and how the images on screen use all that. Pictures come in
 * directly through Place or as files through AddFile, which load only while the platform runs.
 * Answers pass through Remember into m_answers and m_part. The free areas of page 0 show whether
 * everything was returned, as an unused page is one single area again.
 */
#include <gmock/gmock.h>

#include "platform/graphics/Screen.h"
#include "platform/graphics/Sprite.h"
#include "platform/object/Scenes.h"
#include "platform/ui/Canvas.h"
#include "support/TestPlatform.h"
#include "ui/atlas/DynamicImages.h"
#include "ui/atlas/UIDynamicAtlasManager.h"

namespace VelmorGames {

// Named members make the failures readable.
void PrintTo(const IntegerRectangle& r, std::ostream* out) {
    *out << "(" << r.x << ", " << r.y << ", " << r.width << ", " << r.height << ")";
}

namespace {

using testing::ElementsAre;

std::shared_ptr<Texture> Picture(int width, int height, uint8_t red = 200) {
    Bitmap image(width, height);
    // Four bytes a pixel: the first gets the red value and the fourth is set to 255, so that the
    // picture covers what lies under it.
    for (size_t i = 0; i < image.pixels.size(); i += 4) {
        image.pixels[i] = red;
        image.pixels[i + 3] = 255;
    }
    return std::make_shared<Texture>(std::move(image), "picture");
}

class AtlasFixture : public testing::Test {
protected:
    // The platform is a member and so exists before this body runs, which the scene object needs.
    AtlasFixture() { SceneObject::Create("atlas")->Add<UIDynamicAtlasManager>(); }

    std::shared_ptr<UIDynamicAtlas> Atlas(DynamicAtlasGroup group = DynamicAtlasGroup::Size_1024,
                                          bool topFirst = true) {
        return UIDynamicAtlasManager::Instance()->GetDynamicAtlas(group, topFirst);
    }
    void Place(UIDynamicAtlas& atlas, const std::string& path, int width, int height) {
        // The picture is handed over ready, so no file is loaded and no time has to run.
        atlas.SetTexture(path, Picture(width, height), Remember());
    }
    void AddFile(const std::string& address, int width, int height) {
        // An encoded picture, because the atlas has to load and decode it like real content.
        const std::vector<uint8_t> png = EncodePng(Bitmap(width, height));
        m_platform.Content.Add(address, std::string(png.begin(), png.end()));
    }
    // Writes each answer down: "path" or "path missing".
    OnCallBackMetRect Remember() {
        // A missing page marks a failure. Answers pile up in their order, while m_part keeps only
        // the part of the latest one. The callback holds this fixture, so it must not outlive it.
        return [this](const std::shared_ptr<Material>& page, const Rect& part, const std::string& path) {
            m_answers.push_back(page ? path : path + " missing");
            m_part = part;
        };
    }

    test::TestPlatform m_platform;
    std::vector<std::string> m_answers;
    Rect m_part;
};

TEST_F(AtlasFixture, SplitsFreeSpaceAndTakesTheClosestFit) {
    struct Case {
        const char* m_what;
        bool m_topFirst;
        std::vector<Int2> m_sizes;
        std::vector<IntegerRectangle> m_free;
    };
    // A picture takes 3 more pixels each way: 50x50 uses 53x53 and leaves 1024 - 53 = 971. With
    // topFirst the piece beside it is 53 high and the other has the full width; without it the
    // piece beside it has the full height. In the third case 40 + 3 = 43 goes into the low piece
    // at x = 53, which leaves 1024 - 96 = 928 beside it and 53 - 43 = 10 of height.
    const Case cases[] = {
        {"a low piece at the right, a wide one above",
         true,
         {{50, 50}},
         {{53, 0, 971, 53}, {0, 53, 1024, 971}}},
        {"upright pieces", false, {{50, 50}}, {{53, 0, 971, 1024}, {0, 53, 53, 971}}},
        {"the lowest piece that fits",
         true,
         {{50, 50}, {40, 40}},
         {{0, 53, 1024, 971}, {96, 0, 928, 43}, {53, 43, 971, 10}}},
        {"with its padding exactly", true, {{50, 50}, {968, 50}}, {{0, 53, 1024, 971}}},
        {"without padding exactly", true, {{50, 50}, {971, 53}}, {{0, 53, 1024, 971}}},
        {"the whole page", true, {{1024, 1024}}, {}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_what);
        UIDynamicAtlas atlas(DynamicAtlasGroup::Size_1024, c.m_topFirst);
        for (const Int2 size : c.m_sizes)
            Place(atlas, std::to_string(size.x) + "x" + std::to_string(size.y), size.x, size.y);
        // The order of the pieces is compared too, not just their sizes.
        EXPECT_EQ(atlas.GetFreeAreas(0), c.m_free);
        EXPECT_EQ(atlas.PageCount(), 1);
    }
}

TEST_F(AtlasFixture, DrawsAPictureWithoutItsOutermostPixel) {
    Place(*Atlas(), "small", 50, 50);
    // One pixel is left out at each edge, so 50 becomes 50 - 2 = 48, in fractions of the page.
    EXPECT_EQ(m_part, (Rect{1 / 1024.0f, 1 / 1024.0f, 48 / 1024.0f, 48 / 1024.0f}));
    // One that fills the page has no padding that could be taken off.
    Place(*Atlas(DynamicAtlasGroup::Size_256), "whole", 256, 256);
    // The same edge applies to a full page: 256 - 2 = 254.
    EXPECT_EQ(m_part, (Rect{1 / 256.0f, 1 / 256.0f, 254 / 256.0f, 254 / 256.0f}));
}

TEST_F(AtlasFixture, SharesAPictureUntilTheLastUserLetsGo) {
    const auto atlas = Atlas();
    Place(*atlas, "hero", 50, 50);
    // The picture is on the page already, so this is answered at once and only adds a second user.
    atlas->GetImage("hero", Remember());
    EXPECT_THAT(m_answers, ElementsAre("hero", "hero"));
    EXPECT_EQ(atlas->ReferenceCount("hero"), 2);
    atlas->RemoveImage("hero");
    // One user is left, so the space is still taken and the rest stays split in two.
    EXPECT_EQ(atlas->GetFreeAreas(0).size(), 2u);
    atlas->RemoveImage("hero");
    atlas->RemoveImage("hero");  // once too often
    // The last user frees the space, and the pieces join to the whole page again. The additional
    // call changes nothing.
    EXPECT_THAT(atlas->GetFreeAreas(0), ElementsAre(IntegerRectangle{0, 0, 1024, 1024}));
}

TEST_F(AtlasFixture, PagesAreAddedOnlyWhenNoneHasRoom) {
    const auto atlas = Atlas(DynamicAtlasGroup::Size_256);
    Place(*atlas, "whole", 256, 256);
    Place(*atlas, "next", 20, 20);
    // The first picture fills its page completely, so even a small one needs a second.
    EXPECT_EQ(atlas->PageCount(), 2);
    // Almost a page: without room for the padding it still goes onto an empty one, again and again.
    for (int i = 0; i < 3; ++i) {
        // 254 + 3 = 257 is more than 256, and the second page is partly taken, so a third is
        // opened. Once the picture is removed that page is empty and serves the next rounds, which
        // keeps the count at 3.
        Place(*atlas, "almost", 254, 200);
        atlas->RemoveImage("almost");
    }
    EXPECT_EQ(atlas->PageCount(), 3);
}

TEST_F(AtlasFixture, LoadsEachAddressOnceAndAnswersEverybody) {
    AddFile("art/a.png", 30, 30);
    const auto atlas = Atlas();
    atlas->GetImage("art/a", Remember());
    atlas->GetImage("art/a", Remember());
    // Nothing is answered before the platform has run, as the load is still under way.
    EXPECT_TRUE(m_answers.empty());
    m_platform.Run(0.1f);
    EXPECT_THAT(m_answers, ElementsAre("art/a", "art/a"));
    // Both requests hold the picture, though they were made before it was there.
    EXPECT_EQ(atlas->ReferenceCount("art/a"), 2);
}

TEST_F(AtlasFixture, AFailedLoadIsAnsweredOnceAndHoldsNobodyUp) {
    m_platform.Content.Fail("art/missing");
    // 300 is wider than a page of 256, so this file loads but can't be placed. It counts as
    // missing, like the one that fails to load.
    AddFile("art/huge.png", 300, 20);
    AddFile("art/good.png", 30, 30);
    const auto atlas = Atlas(DynamicAtlasGroup::Size_256);
    for (const char* path : {"art/missing", "art/huge", "art/good"})
        atlas->GetImage(path, Remember());
    m_platform.Run(0.2f);
    EXPECT_THAT(m_answers, ElementsAre("art/missing missing", "art/huge missing", "art/good"));
    // Given directly, a picture of 257 in height is refused the same way, and the callback still
    // hears of it.
    atlas->SetTexture("given", Picture(20, 257), Remember());
    EXPECT_EQ(m_answers.back(), "given missing");
}

TEST_F(AtlasFixture, ALateLoadBelongsToItsOwnAddress) {
    AddFile("art/a.png", 30, 30);
    AddFile("art/b.png", 60, 60);
    // Holds this load back until Let, so that the picture can come from elsewhere in the meantime.
    m_platform.Content.Hold("art/a");
    const auto atlas = Atlas();
    atlas->GetImage("art/a", Remember());
    // Somebody else brings that picture first; the next request must not get it.
    atlas->SetTexture("art/a", Picture(30, 30), Remember());
    atlas->GetImage("art/b", Remember());
    m_platform.Content.Let("art/a");
    m_platform.Run(0.2f);
    // The first request is answered once, though its picture arrives twice, and b gets its own
    // answer after that.
    EXPECT_THAT(m_answers, ElementsAre("art/a", "art/a", "art/b"));
    // 60 - 2 = 58 is the width of b; the picture of a would give 28.
    EXPECT_FLOAT_EQ(m_part.width, 58 / 1024.0f);
    EXPECT_EQ(atlas->ReferenceCount("art/a"), 2);
}

TEST_F(AtlasFixture, RawImagesGiveBackWhatTheyHold) {
    AddFile("art/a.png", 30, 30);
    AddFile("art/b.png", 40, 40);
    SceneObject* const canvas = SceneObject::CreateUi("canvas", nullptr);
    const auto make = [&] { return SceneObject::CreateUi("image", canvas)->Add<UIDynamicRawImage>(); };
    UIDynamicRawImage* const first = make();
    UIDynamicRawImage* const second = make();
    int answers = 0;
    first->SetImage("art/a", [&] { ++answers; });
    second->SetImage("art/a", [&] { ++answers; });
    // Hidden while the load runs, and shown again with the answer.
    EXPECT_FALSE(first->Object()->IsActive());
    m_platform.Run(0.1f);
    EXPECT_EQ(answers, 2);
    EXPECT_TRUE(first->Object()->IsActive());
    const auto atlas = Atlas();
    EXPECT_EQ(atlas->ReferenceCount("art/a"), 2);

    first->SetImageNoHide("art/b");
    m_platform.Run(0.1f);
    EXPECT_EQ(atlas->ReferenceCount("art/a"), 1) << "another address lets the first one go";
    // Between these lines and the next run the first image asks for a and then for b again, and
    // the second one is destroyed. Nobody holds a after that, so neither the withdrawn request nor
    // the destroyed image may leave a count behind.
    first->SetImageNoHide("art/a");
    second->Object()->Destroy();
    first->SetImageNoHide("art/b");  // changes its mind before the answer
    m_platform.Run(0.1f);
    EXPECT_EQ(atlas->ReferenceCount("art/a"), 0);
    first->SetImageNoHide("art/a");
    // Destroyed before its answer could arrive. The request must not keep the space, so the page
    // ends as one free area.
    first->Object()->Destroy();
    m_platform.Run(0.1f);
    EXPECT_THAT(atlas->GetFreeAreas(0), ElementsAre(IntegerRectangle{0, 0, 1024, 1024}));
}

// Copied pages for this test alone.
struct CopiedPages {
    // The switch is global and would reach the tests that run later, so the destructor sets it
    // back on each way out of the test.
    CopiedPages() { AtlasConfig::kUsingCopyTexture = true; }
    ~CopiedPages() { AtlasConfig::kUsingCopyTexture = false; }
};

TEST_F(AtlasFixture, ImagesHandTheirOwnPictureOver) {
    const CopiedPages pages;
    SceneObject* const canvas = SceneObject::CreateUi("canvas", nullptr);
    canvas->Add<Canvas>();
    const auto make = [&](const std::shared_ptr<Texture>& texture) {
        auto* const image = SceneObject::CreateUi("image", canvas)->Add<UIDynamicImage>();
        image->SetSprite(Sprite::FromTexture(texture, {0, 0, 40, 40}, "own", {5, 6, 7, 8}));
        image->SetPath("heroes/a");
        return image;
    };
    const std::shared_ptr<Texture> own = Picture(40, 40);
    UIDynamicImage* const image = make(own);
    UIDynamicImage* const large = make(Picture(2000, 40));
    // Changed before the platform runs. Its texture is 2000 wide and doesn't fit on a page of
    // 1024.
    large->SetPath("heroes/large");
    m_platform.Run(0.1f);
    EXPECT_EQ(image->GetSprite()->GetTexture(), Atlas()->PageTexture(0));
    // 40 - 2 = 38, counted in pixels of the page. The border is kept as it was given.
    EXPECT_EQ(image->GetSprite()->TextureRect(), (Rect{1, 1, 38, 38}));
    EXPECT_EQ(image->GetSprite()->Border(), (Rect{5, 6, 7, 8}));
    EXPECT_EQ(large->GetSprite()->Name(), "own") << "what doesn't fit keeps its own picture";
}

TEST_F(AtlasFixture, APageShowsThePictureThatWasPutThere) {
    SceneObject* const canvas = SceneObject::CreateUi("canvas", nullptr);
    canvas->Add<Canvas>();
    // Takes the corner of the page first, so the picture under test lies elsewhere. Its red is
    // 200, so showing the wrong part would not give the 120 expected below.
    Place(*Atlas(), "other", 100, 100);
    auto* const image = SceneObject::CreateUi("image", canvas)->Add<UIDynamicRawImage>();
    image->SetTexture(Picture(50, 50, 120));
    image->SetPath("heroes/a");
    m_platform.Run(0.1f);
    const Bitmap centre = Screen::Read({540, 960, 1, 1});
    // Without a picture to read there is nothing to compare, so the test is skipped instead of
    // failing.
    if (centre.IsEmpty()) GTEST_SKIP() << "nothing can be drawn here";
    EXPECT_EQ(centre.pixels[0], 120);
    m_platform.Content.Fail("art/gone");
    image->SetImageNoHide("art/gone");
    m_platform.Run(0.1f);
    // After a failed load the old picture must not stay on the screen.
    EXPECT_NE(Screen::Read({540, 960, 1, 1}).pixels[0], 120);
}

// A tile that nobody has drawn yet is painted in several layers.
TEST_F(AtlasFixture, OurOwnTilesLookTheSameOnAPage) {
    SceneObject* const canvas = SceneObject::CreateUi("canvas", nullptr);
    canvas->Add<Canvas>();
    const auto add = [&](float x) {
        SceneObject* const object = SceneObject::CreateUi("image", canvas);
        object->SetLocalPosition({x, 0, 0});
        object->Rect()->SetSize({256, 256});
        return object;
    };
    add(-200)->Add<RawImage>()->Show("UI/Thumbs/Item/two-coins");
    add(200)->Add<UIDynamicRawImage>()->SetImage("UI/Thumbs/Item/two-coins");
    m_platform.Run(0.1f);
    // Counts the pixels whose third channel is above 200. What is read from the screen has three
    // bytes a pixel, hence the step of 3.
    const auto countBright = [](const Rect& area) {
        const Bitmap image = Screen::Read(area);
        int count = 0;
        for (size_t i = 0; i < image.pixels.size(); i += 3)
            count += image.pixels[i + 2] > 200;
        return count;
    };
    // The two areas lie 400 apart, like the images at -200 and 200, so each covers the same part
    // of its tile.
    const int own = countBright({200, 800, 280, 320}), shared = countBright({600, 800, 280, 320});
    // Half of the count is allowed as difference: with 1000 bright pixels of its own, 500 to 1500
    // pass.
    EXPECT_NEAR(shared, own, own * 0.5) << "its carved edges";
}

}  // namespace
}  // namespace VelmorGames
