#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "platform/math/Colour.h"
#include "platform/math/Vec.h"

// Text in lines and pages, as plain data. Works without a window: measures are those of the real fonts.
namespace platform {

enum class FontFace : uint8_t {
    Title,  // headings, buttons, numbers
    Body,   // running text
};

enum class TextAlign : uint8_t { Left, Centre, Right };
enum class TextAnchor : uint8_t { Top, Middle, Bottom };

struct TextStyle {
    FontFace font = FontFace::Body;
    float size = 32;
    Colour colour{};
    TextAlign align = TextAlign::Left;
    TextAnchor anchor = TextAnchor::Top;
    bool wrap = true;
    bool isEven = false;  // lines of about the same length, and no word left alone
    bool richText = true;
    float lineHeight = 1;  // times the font's own
    float letterSpacing = 0;
    float minSize = 0;  // above 0: a text too big for its box shrinks down to this size
    // Drawn around and below the letters.
    float outline = 0;
    Colour outlineColour{0, 0, 0, 1};
    float shadow = 0;  // how far below
    Colour shadowColour{0, 0, 0, 0.5f};

    bool operator==(const TextStyle&) const = default;
};

// Text set in a box whose upper left corner is (0, 0); y points up, so lines stand at negative heights.
//
// Tags: <color=#RRGGBB[AA]>, <size=40>, <size=+6>, <size=-6>, <size=80%>, <align=left|center|right>,
// <sprite=3>, <b>, <br>, each of the lasting ones closed by its </color> etc. or by the text's end.
// Anything else in angle brackets is shown as written.
class TextLayout {
public:
    struct Glyph {
        Vec2 position;  // of the pen on the baseline; for a sprite its lower left corner
        float size = 0;
        Colour colour;
        uint32_t index = 0;  // in its font, or the sprite's number
        uint8_t face = 0;    // Font::Face, or SPRITE
        int line = 0;
    };
    static constexpr uint8_t SPRITE = 255;
    struct Line {
        float left = 0, width = 0;
        float baseline = 0, ascent = 0, descent = 0;  // the latter two both positive
        int page = 0;
        size_t firstByte = 0, endByte = 0;
    };

    TextLayout() = default;
    // A `box` width of 0 never wraps; a height of 0 makes one endless page.
    TextLayout(std::string_view text, const TextStyle& style, Vec2 box) { Reset(text, style, box); }
    // Another text in the memory of this one.
    void Reset(std::string_view text, const TextStyle& style, Vec2 box);

    // Width and height of what is written, all pages in one column.
    Vec2 Size() const { return m_size; }
    // The size used in the end, smaller than the style's where the text had to shrink.
    float FontSize() const { return m_fontSize; }
    int PageCount() const { return m_pageCount; }
    const TextStyle& Style() const { return m_style; }
    const std::vector<Glyph>& Glyphs() const { return m_glyphs; }
    const std::vector<Line>& Lines() const { return m_lines; }

    // For text fields: the pen position before the character at byte `offset`, and back.
    Vec2 CaretAt(size_t offset) const;
    size_t OffsetAt(Vec2 point) const;

private:
    struct Caret {
        size_t offset;
        Vec2 position;
    };
    struct Draft;
    void Set(std::string_view text, Vec2 box, float size);
    void PlaceLines(Draft& draft, size_t textEnd, Vec2 box);
    void AnchorPages(const std::vector<float>& pageHeights, float boxHeight);

    TextStyle m_style;
    Vec2 m_size;
    float m_fontSize = 0;
    int m_pageCount = 1;
    std::vector<Glyph> m_glyphs;
    std::vector<Line> m_lines;
    std::vector<Caret> m_carets;
};

// What the text would take: the width of its longest line, and its height.
Vec2 MeasureText(std::string_view text, const TextStyle& style, float maxWidth = 0);

// Makes text from outside (player names, chat) safe to put between tags: it is shown as written.
std::string EscapeRichText(std::string_view text);
// The text without its tags, as a reader sees it.
std::string PlainText(std::string_view richText);

}  // namespace platform
