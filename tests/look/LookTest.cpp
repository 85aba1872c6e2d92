#include <gtest/gtest.h>

#include <cmath>

#include "look/Art.h"
#include "look/RegisterLook.h"
#include "look/Sounds.h"
#include "platform/graphics/Sprite.h"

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
    EXPECT_EQ(atlas->Find("star"), atlas->Find("star"));
    EXPECT_FALSE(SpriteAtlas("real").Find("star"));
}

TEST(Synthesis, GivesPleasantSoundsOfEveryName) {
    for (const char* const name :
         {"Play_Lobby", "Play_Battle", "Play_audio_ui_winbattle", "Play_special_audio_203272", "x"}) {
        SCOPED_TRACE(name);
        const std::shared_ptr<const AudioClip> clip = SynthesiseSound(name);
        EXPECT_EQ(clip, SynthesiseSound(name));
        EXPECT_EQ(clip->m_loops, std::string(name) == "Play_Lobby" || std::string(name) == "Play_Battle");
        ASSERT_GT(clip->Seconds(), 0.05f);
        float peak = 0, step = 0;
        for (size_t i = 1; i < clip->m_samples.size(); ++i) {
            ASSERT_TRUE(std::isfinite(clip->m_samples[i]));
            peak = std::max(peak, std::abs(clip->m_samples[i]));
            step = std::max(step, std::abs(clip->m_samples[i] - clip->m_samples[i - 1]));
        }
        EXPECT_NEAR(peak, 0.4f, 0.01f);
        EXPECT_LT(step, 0.3f) << "it cracks";
    }
}

}  // namespace
}  // namespace look
