#include <gmock/gmock.h>

#include <cmath>

#include "look/Art.h"
#include "look/ArtTable.h"
#include "look/RegisterLook.h"
#include "look/Sounds.h"
#include "platform/graphics/Sprite.h"
#include "platform/log/Log.h"

namespace look {
namespace {

TEST(Art, EveryAddressShowsSomething) {
    struct Case {
        const char* m_address;
        Art::Kind m_kind;
        const char* m_icon;
    };
    const Case cases[] = {
        {"UI/Thumbs/Hero/lion.png", Art::Kind::Carved, "lion"},
        {"UI/Thumbs/Item/two-coins", Art::Kind::Carved, "two-coins"},
        {"CommonAtlas/icon_jingbi", Art::Kind::Icon, "two-coins"},
        {"Nowhere/btnMailBox_new", Art::Kind::Item, "mailbox"},
        {"Nowhere/xqzw", Art::Kind::Caption, ""},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_address);
        const auto art = Art::For(c.m_address);
        EXPECT_EQ(art->kind, c.m_kind);
        // An empty icon in the table means that the icon isn't checked at all, not that there must
        // be none.
        if (*c.m_icon) {
            ASSERT_TRUE(art->icon);
            EXPECT_EQ(IconName(*art->icon), c.m_icon);
        }
    }
    EXPECT_EQ(Art::For("CardAtlas/dise_7")->quality, Quality::Gold);
    EXPECT_EQ(Art::For("small_profession/zhiye_41")->profession, Profession::Sniper);
    EXPECT_TRUE(Art::For("small_profession/zhiye_41")->isSecondForm);
    EXPECT_EQ(Art::For("small_faction/zhenying_5")->element, Element::OldGods);

    RegisterLook();
    const auto atlas = SpriteAtlas::StandIn("CardAtlas");
    EXPECT_TRUE(atlas->Find("star"));
    // Asking twice must give the same sprite, not a second copy.
    EXPECT_EQ(atlas->Find("star"), atlas->Find("star"));
    EXPECT_FALSE(SpriteAtlas("real").Find("star"));
}

void ExpectNoCrack(const AudioClip& clip) {
    // A clip with m_compose gets its samples from that call; otherwise they lie ready in
    // m_samples.
    const std::vector<float> samples = clip.m_compose ? clip.m_compose() : clip.m_samples;
    ASSERT_GT(samples.size(), 2000u);
    // Music goes on at its beginning, all else comes from silence and goes there.
    float peak = 0, step = 0, before = clip.m_loops ? samples.back() : 0;
    for (const float sample : samples) {
        ASSERT_TRUE(std::isfinite(sample));
        peak = std::max(peak, std::abs(sample));
        // The exchange returns the previous sample and stores this one. A loop starts from its
        // last sample, so the seam counts as a step too.
        step = std::max(step, std::abs(sample - std::exchange(before, sample)));
    }
    EXPECT_GT(peak, 0.02f);
    EXPECT_LE(peak, 0.86f);
    EXPECT_LT(step, 0.45f);
    EXPECT_TRUE(clip.m_loops || std::abs(samples.back()) < 0.001f);
}

// Whoever changes sounds.txt or a piece of music hears of a mistake here.
TEST(Synthesis, EveryLineOfTheTableGivesSoundsThatNeverCrack) {
    std::vector<std::string> warnings;
    const int sink =
        platform::Log::AddSink([&](const platform::LogEntry& entry) { warnings.push_back(entry.m_text); });
    for (const ArtLine& line : ArtTable("sounds.txt")) {
        SCOPED_TRACE(line.address);
        const std::shared_ptr<const AudioClip> first = SynthesiseSound(line.address);
        EXPECT_EQ(first->m_loops, IsMusic(line.address));
        EXPECT_EQ(first->Seconds() > 0, line.words.size() > 2) << "silent are those without strokes";
        std::shared_ptr<const AudioClip> clip = first;
        // Repeated calls go through the variants until the first clip comes round again. A line
        // with a single clip ends after one pass.
        do {
            if (clip->Seconds() > 0) ExpectNoCrack(*clip);
            clip = SynthesiseSound(line.address);
        } while (clip != first);
    }
    // The sink writes into the local warnings, so it has to go before they do.
    platform::Log::RemoveSink(sink);
    EXPECT_THAT(warnings, testing::IsEmpty());
    EXPECT_EQ(SynthesiseSound("nobody has named this")->Seconds(), 0);
}

}  // namespace
}  // namespace look
