/*
 * Checks how text is broken into lines, styled by its tags, aligned, split into pages and shrunk,
 * and how bytes become characters. Widths are mostly taken from MeasureText and multiplied by a
 * factor, so a case says how much of the text fits and does not depend on the font's exact
 * measures. Lines and glyphs are then read back from a TextLayout. Offsets are bytes of the UTF-8
 * text, and y grows upwards from the top of the box, so baselines are negative.
 */
#include "base/Utf8.h"
#include "platform/text/TextLayout.h"

#include <gtest/gtest.h>

namespace platform {
namespace {

std::vector<std::string> LinesOf(const std::string& text, const TextStyle& style, Vec2 box) {
    std::vector<std::string> lines;
    const TextLayout layout(text, style, box);
    for (const TextLayout::Line& line : layout.Lines()) {
        lines.push_back(text.substr(line.firstByte, line.endByte - line.firstByte));
    }
    return lines;
}

TEST(TextLayout, WrapsAtWordsAndBetweenIdeographs) {
    const TextStyle style{.size = 30};
    const float word = MeasureText("tower", style).x;
    using Lines = std::vector<std::string>;
    struct Case {
        const char* m_what;
        const char* m_text;
        float m_width;
        Lines m_expected;
    };
    // At size 30 a width of 61 holds two ideographs but not three. In the case of the full stop
    // the first two would fit, but the stop would then begin a line, so the second ideograph goes
    // down with it. A line end belongs to neither of the lines it parts.
    const Case cases[] = {
        {"between words, the gap stays behind", "tower tower", word * 1.5f, {"tower ", "tower"}},
        {"a gap at the end takes no room", "tower ", word, {"tower "}},
        {"a word too long for any line", "towertower", word * 1.1f, {"tower", "tower"}},
        {"line ends of the text itself", "a\n\nb", word, {"a", "", "b"}},
        {"Chinese has no gaps", "守护水晶", 61, {"守护", "水晶"}},
        {"no line starts with a full stop", "守护。水", 61, {"守", "护。", "水"}},
        {"no width, no wrapping", "tower tower tower", 0, {"tower tower tower"}},
        {"nothing at all", "", 100, {""}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_what);
        EXPECT_EQ(LinesOf(c.m_text, style, {c.m_width, 0}), c.m_expected);
    }
}

TEST(TextLayout, ReadsItsTagsAndShowsAllOthers) {
    const TextStyle style{.size = 40, .colour = {1, 1, 1, 1}};
    // The sizes run 40, 40, 30, 40, 20: -10 is taken from the size around it, the closing tag
    // brings 40 back, and 50% halves that. The last tag is left open and holds to the end.
    const TextLayout red("a<color=#FF0000>b<size=-10>c</size></color>d<size=50%>e", style, {});
    ASSERT_EQ(red.Glyphs().size(), 5u);
    EXPECT_EQ(red.Glyphs()[1].colour, Colour::Hex(0xFF0000));
    EXPECT_EQ(red.Glyphs()[2].size, 30);
    EXPECT_EQ(red.Glyphs()[3].colour, style.colour);
    EXPECT_EQ(red.Glyphs()[3].size, 40);
    EXPECT_EQ(red.Glyphs()[4].size, 20);

    const TextLayout sprite("<sprite=3>x", style, {});
    EXPECT_EQ(sprite.Glyphs()[0].face, TextLayout::SPRITE);
    EXPECT_EQ(sprite.Glyphs()[0].index, 3u);

    // What is no complete, known tag stays in the text letter by letter. These are plain ASCII, so
    // bytes and glyphs can be counted against each other.
    for (const char* shown : {"1<2", "<bold>", "a<", "<color>", "<size=x", "</color"}) {
        EXPECT_EQ(PlainText(shown), shown);
        EXPECT_EQ(TextLayout(shown, style, {}).Glyphs().size(), std::string(shown).size()) << shown;
    }
    // A player may call himself whatever he likes.
    const std::string name = "<color=#000000><size=900>Bob";
    EXPECT_EQ(PlainText("<b>" + EscapeRichText(name) + "</b>"), name);
    EXPECT_EQ(TextLayout(EscapeRichText(name), style, {}).Glyphs().size(), name.size());
}

TEST(TextLayout, AlignsPagesAndShrinks) {
    TextStyle style{.size = 40, .align = TextAlign::Right, .anchor = TextAnchor::Middle};
    // The tag stands behind the letters of the first line, which keeps its right alignment; the
    // second line is the one that moves left.
    const TextLayout right("ab<align=left>\nab", style, {500, 200});
    EXPECT_NEAR(right.Lines()[0].left + right.Lines()[0].width, 500, 0.01f);
    EXPECT_EQ(right.Lines()[1].left, 0);
    // Baselines count down from the box's top: one at -80 with an ascent of 35 leaves 45 above.
    // Equal gaps above and below mean the block is in the middle.
    const float above = -right.Lines()[0].baseline - right.Lines()[0].ascent;
    const float below = 200 + right.Lines()[1].baseline - right.Lines()[1].descent;
    EXPECT_NEAR(above, below, 1);

    const float line = MeasureText("a", style).y;
    const TextLayout pages("a\nb\nc\nd\ne", style, {500, line * 2.1f});
    EXPECT_EQ(pages.PageCount(), 3);
    EXPECT_EQ(pages.Lines()[2].page, 1);
    EXPECT_NEAR(pages.Lines()[0].baseline, pages.Lines()[2].baseline, 0.01f) << "each page starts at the top";

    style.minSize = 10;
    // Without wrapping, a smaller font is the way left to fit. Half the width needs a size of
    // about 20, well above the permitted 10.
    style.wrap = false;
    const float full = MeasureText("Old Grumble", {.size = 40}).x;
    const TextLayout small("Old Grumble", style, {full / 2, 60});
    EXPECT_LE(small.Size().x, full / 2 + 0.5f);
    EXPECT_GT(small.FontSize(), 18) << "no smaller than it has to be";
}

TEST(TextLayout, EvenLinesLeaveNoWordAlone) {
    struct Case {
        const char* m_text;
        float m_width;
        size_t m_lines;
    };
    // The width falls just short of the widest line, so filling the first line to the brim would
    // leave a scrap on the last. In the third case the text's own line end adds the third line.
    const Case cases[] = {
        {"Refresh Daily for 100 gems? 2 refreshes left today.", 0.97f, 2},
        {"是否花费100宝石刷新每日？今日还可刷新2次。", 0.97f, 2},
        {"Short\nand one that goes on for a while", 0.9f, 3},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_text);
        TextStyle style{.size = 30, .align = TextAlign::Centre};
        const float width = MeasureText(c.m_text, style).x * c.m_width;
        style.isEven = true;
        const TextLayout layout(c.m_text, style, {width, 0});
        ASSERT_EQ(layout.Lines().size(), c.m_lines) << "no more lines than without";
        const float last = layout.Lines()[c.m_lines - 1].width, before = layout.Lines()[c.m_lines - 2].width;
        EXPECT_GT(last, before * 0.6f);
        // What it measures is room enough for it.
        EXPECT_EQ(TextLayout(c.m_text, style, {layout.Size().x, 0}).Lines().size(), c.m_lines);
    }
}

TEST(TextLayout, EvenLinesOfIdeographsEndWithAPhrase) {
    struct Case {
        const char* m_what;
        const char* m_text;
        size_t m_second;  // where the second line begins
    };
    // Ideographs and their punctuation take three bytes, so the first case breaks at byte 27,
    // after nine characters. In the last case a break at the comma would leave two characters
    // alone, so the 17 are parted nine to eight.
    const Case cases[] = {
        {"after the comma", "普通英雄可以退役，并留下礼物。", std::string_view("普通英雄可以退役，").size()},
        {"a number begins the next phrase", "距归还：3天16小时", std::string_view("距归还：").size()},
        {"the first phrase would stand alone", "好，把英雄放在最窄的地方就可以了。",
         std::string_view("好，把英雄放在最窄").size()},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_what);
        const TextStyle style{.size = 30, .align = TextAlign::Centre, .isEven = true};
        const TextLayout layout(c.m_text, style, {MeasureText(c.m_text, style).x * 0.9f, 0});
        ASSERT_EQ(layout.Lines().size(), 2u);
        EXPECT_EQ(layout.Lines()[1].firstByte, c.m_second);
    }
}

TEST(TextLayout, AClockStandsStillWhileItRuns) {
    const TextStyle style{.font = FontFace::Title, .size = 40};
    // Digits between colons share one width, or the text would shift with every second. Numbers by
    // themselves keep their natural widths.
    EXPECT_EQ(MeasureText("03:00:11", style), MeasureText("03:00:27", style));
    EXPECT_LT(MeasureText("11", style).x, MeasureText("00", style).x) << "other numbers look better so";
}

TEST(TextLayout, FindsThePlaceOfTheCaret) {
    const std::string text = "añ塔\nb";
    const TextLayout layout(text, {.size = 30}, {});
    // These are the starts of characters: the second takes two bytes, the third takes three, and
    // the line end at 6 puts the last letter at 7.
    for (const size_t offset : {size_t{0}, size_t{1}, size_t{3}, size_t{7}}) {
        EXPECT_EQ(layout.OffsetAt(layout.CaretAt(offset)), offset);
    }
    EXPECT_EQ(layout.OffsetAt({-50, 10}), 0u);
    EXPECT_EQ(layout.OffsetAt({900, -900}), text.size());
}

TEST(Utf8, GoesOnBehindDamage) {
    const std::string_view text = "a\xFF\xE5\xA1z\xED";
    std::vector<char32_t> read;
    // NextCharacter moves the offset on, also over a damaged byte; otherwise this loop would not
    // end. The cut sequence E5 A1 gives one replacement for each of its bytes, and the z behind it
    // survives.
    for (size_t at = 0; at < text.size();)
        read.push_back(base::NextCharacter(text, at));
    EXPECT_EQ(read, (std::vector<char32_t>{'a', 0xFFFD, 0xFFFD, 0xFFFD, 'z', 0xFFFD}));
}

}  // namespace
}  // namespace platform
