/*
 * Turns text, with or without tags, into placed glyphs, lines and carets. Set does one full pass:
 * ReadCharacters resolves the tags, FindLines cuts the characters into spans, PlaceLines gives
 * them positions and pages, and AnchorPages moves each page within the box. Each step reads what
 * the one before left in the Draft, so their order is fixed. Reset runs that pass once and, if the
 * style allows a smaller size, again while it searches for one that fits. Spans index the
 * characters, while lines and carets hold byte offsets into the source text. Positions have y up,
 * so lines go down from 0 into negative values.
 */
#include "platform/text/TextLayout.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <numeric>

#include "base/Utf8.h"
#include "platform/text/Font.h"

namespace platform {

namespace {

constexpr float SPRITE_WIDTH = 1.15f;  // ems
// Put before a "<" that is meant as written. Nobody types it, and it takes no room.
constexpr std::string_view ESCAPE = "\u2060";
constexpr char32_t ESCAPE_LETTER = U'\u2060';
constexpr char32_t WIDE_SPACE = U'\u3000';     // as wide as an ideograph
constexpr char32_t SPRITE_LETTER = U'\uFFFC';  // what a sprite is among the letters

struct Tag {
    enum Kind { None, Colour, Size, Align, Sprite, Break, Bold } kind = None;
    bool closes = false;
    std::string_view value;
    size_t length = 0;  // of the whole tag, brackets included
};

// The tag that starts at `at`, or one of kind None.
Tag ReadTag(std::string_view text, size_t at) {
    const size_t end = text.find('>', at);
    // Without a near ">" the "<" is ordinary text. The limit also keeps a stray "<" from
    // swallowing half a sentence.
    if (end == std::string_view::npos || end - at > 40) return {};
    std::string_view inner = text.substr(at + 1, end - at - 1);
    Tag tag;
    tag.length = end - at + 1;
    if (inner.starts_with('/')) {
        tag.closes = true;
        inner.remove_prefix(1);
    }
    const size_t equals = inner.find('=');
    // Without a "=" this is the whole inner text, as substr takes npos to mean the rest.
    const std::string_view name = inner.substr(0, equals);
    if (equals != std::string_view::npos) {
        tag.value = inner.substr(equals + 1);
        if (tag.value.size() >= 2 && tag.value.front() == '"' && tag.value.back() == '"') {
            tag.value = tag.value.substr(1, tag.value.size() - 2);
        }
    }
    // A tag that doesn't match exactly, such as "<color=>" or "<br=1>", keeps the kind None
    // although its length is set. Callers must look at the kind first and show such text as
    // written.
    const bool hasValue = !tag.value.empty() && !tag.closes, bare = equals == std::string_view::npos;
    if (name == "color" && (hasValue || tag.closes)) tag.kind = Tag::Colour;
    if (name == "size" && (hasValue || tag.closes)) tag.kind = Tag::Size;
    if (name == "align" && (hasValue || tag.closes)) tag.kind = Tag::Align;
    if (name == "sprite" && hasValue) tag.kind = Tag::Sprite;
    if (name == "br" && bare && !tag.closes) tag.kind = Tag::Break;
    if (name == "b" && bare) tag.kind = Tag::Bold;
    return tag;
}

std::optional<float> ReadNumber(std::string_view text) {
    if (text.starts_with('+')) text.remove_prefix(1);
    float value = 0;
    const auto [stop, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    // The whole text has to be a number: "12px" gives nothing, and neither do "inf" and "nan",
    // which from_chars would accept.
    if (error != std::errc() || stop != text.data() + text.size() || !std::isfinite(value))
        return std::nullopt;
    return value;
}

float SizeOf(std::string_view value, float base, float present) {
    const bool isShare = value.ends_with('%');
    const auto number = ReadNumber(isShare ? value.substr(0, value.size() - 1) : value);
    if (!number) return present;
    const bool isChange = value.starts_with('+') || value.starts_with('-');
    // With a base of 20, "150%" gives 30, "+4" gives 24, "-4" gives 16 and "18" gives 18. The sign
    // of "-4" is already in the number, so adding is right for both directions.
    const float size = isShare ? base * *number / 100 : isChange ? base + *number : *number;
    return std::clamp(size, 1.0f, 1000.0f);
}

TextAlign AlignOf(std::string_view value) {
    return value == "center" ? TextAlign::Centre : value == "right" ? TextAlign::Right : TextAlign::Left;
}

struct Character {
    // Until PlaceLines runs, glyph.position.x holds only a shift within the character's own
    // advance.
    TextLayout::Glyph glyph;
    float advance = 0;
    size_t offset = 0;
    TextAlign align = TextAlign::Left;
    bool isSpace = false, isBreak = false;
    bool mayBreakBefore = false;
    bool isWithinPhrase = false;  // between two ideographs that may be one word
};

// Chinese, Japanese and Korean text may go on in the next line at any letter.
bool IsIdeograph(char32_t c) {
    return (c >= 0x2E80 && c < 0xD7B0) || (c >= 0xF900 && c < 0xFB00) || c >= 0x20000;
}
bool IsClosing(char32_t c) {
    constexpr std::u32string_view marks = U"、。，．！？：；）」』】》”’…";
    // The range takes in the full-width marks and digits, all but the opening bracket, which may
    // begin a line.
    return marks.find(c) != std::u32string_view::npos || (c >= 0xFF01 && c <= 0xFF1F && c != 0xFF08);
}

bool IsPause(char32_t c) {
    constexpr std::u32string_view marks = U"，。！？；：…";
    return marks.find(c) != std::u32string_view::npos;
}

bool IsDigit(char32_t c) {
    return c >= U'0' && c <= U'9';
}

// Whether the digit at `at` belongs to the seconds of a clock such as "03:00:27".
bool IsSeconds(std::string_view text, size_t at) {
    const auto isDigit = [&](size_t i) {
        // Works on bytes: those of a longer UTF-8 character are all above 127 and never pass for
        // digits.
        return i < text.size() && IsDigit(static_cast<unsigned char>(text[i]));
    };
    size_t begin = at, end = at;
    while (begin > 0 && isDigit(begin - 1))
        --begin;
    while (isDigit(end))
        ++end;
    // In "03:00:27" only "27" qualifies: "03" has no colon before it, and "00" has one behind it.
    // In "12:30" it is the "30".
    return begin > 0 && text[begin - 1] == ':' && (end == text.size() || text[end] != ':');
}

float WidestDigit(FontFace font) {
    // Measured once for both fonts, at the first clock that is laid out.
    static const auto widest = [] {
        std::array<float, 2> all{};
        for (const FontFace face : {FontFace::Title, FontFace::Body}) {
            for (char32_t digit = U'0'; digit <= U'9'; ++digit)
                all[size_t(face)] = std::max(all[size_t(face)], FindGlyph(face, digit).advance);
        }
        return all;
    }();
    return widest[size_t(font)];
}

// What the tags have opened so far. The last of each list counts; the first comes from the style.
struct OpenTags {
    // Reset puts one entry into each list and Apply never takes out the last, so back() and
    // front() are valid all through the reading.
    std::vector<Colour> colours;
    std::vector<float> sizes;
    std::vector<TextAlign> aligns;
    int bold = 0;

    void Reset(const TextStyle& style) {
        colours.assign(1, style.colour);
        sizes.assign(1, style.size);
        aligns.assign(1, style.align);
        bold = 0;
    }

    void Apply(const Tag& tag) {
        const auto apply = [&tag](auto& open, auto value) {
            if (!tag.closes) {
                // An opening tag always pushes, even if its value can't be read and the present
                // one is repeated. Its closing tag then removes that entry and not an outer one.
                open.push_back(value);
            } else if (open.size() > 1) {
                open.pop_back();
            }
        };
        if (tag.kind == Tag::Colour) apply(colours, Colour::Parse(tag.value).value_or(colours.back()));
        // Shares and changes count from the style's size, not from the tag around them: "50%"
        // within "200%" is half the base size.
        if (tag.kind == Tag::Size) apply(sizes, SizeOf(tag.value, sizes.front(), sizes.back()));
        if (tag.kind == Tag::Align) apply(aligns, AlignOf(tag.value));
        // A closing tag too many is ignored, so it can't cancel a later opening one.
        if (tag.kind == Tag::Bold) bold = std::max(0, bold + (tag.closes ? -1 : 1));
    }
};

void SetSprite(Character& c, std::string_view number) {
    c.glyph.face = TextLayout::SPRITE;
    // An unreadable number becomes sprite 0. The clamp comes before the conversion, which is
    // undefined for a negative or too large float.
    c.glyph.index = static_cast<uint32_t>(std::clamp(ReadNumber(number).value_or(0), 0.0f, 1e6f));
    c.advance = c.glyph.size * SPRITE_WIDTH;
    c.mayBreakBefore = true;
}

void SetLetter(Character& c, char32_t letter, FontFace font, bool isOfClock) {
    const FontGlyph glyph = FindGlyph(font, letter == '\t' ? U' ' : letter);
    c.glyph.face = glyph.face;
    c.glyph.index = glyph.index;
    float advance = glyph.advance;
    // All equally wide, so that a clock stands still while it runs.
    if (isOfClock) {
        advance = WidestDigit(font);
        // Centres a narrow digit in the common width: 0.5 em in 0.6 em at a size of 20 moves it
        // right by 1 pixel.
        c.glyph.position.x = (advance - glyph.advance) / 2 * c.glyph.size;
    }
    c.advance = advance * c.glyph.size;
}

// Whether the next line may begin with this letter.
void SetBreak(Character& c, char32_t before, char32_t letter) {
    const bool isAfterGap = before == ' ' || before == WIDE_SPACE || before == '-' || before == SPRITE_LETTER;
    const bool isAfterPhrase = isAfterGap || IsPause(before);
    // A closing mark may not begin a line even after a space. Otherwise a break is allowed after a
    // gap or a pause, or on either side of an ideograph.
    c.mayBreakBefore =
        !c.isSpace && !IsClosing(letter) && (isAfterPhrase || IsIdeograph(letter) || IsIdeograph(before));
    // Marks the breaks that are allowed only because of an ideograph, which may cut a word in two.
    // BreakLines can be told to avoid them.
    c.isWithinPhrase = c.mayBreakBefore && !isAfterPhrase;
}

// Letters and tags to characters with their looks.
void ReadCharacters(std::string_view text, const TextStyle& style, float shrink,
                    std::vector<Character>& characters) {
    thread_local OpenTags open;
    open.Reset(style);
    characters.clear();
    char32_t before = 0;
    bool isEscaped = false;
    for (size_t at = 0; at < text.size();) {
        Character c;
        c.offset = at;
        c.align = open.aligns.back();
        c.glyph.colour = open.colours.back();
        // `shrink` acts on sizes set by tags too, so the proportions within the text stay the
        // same.
        c.glyph.size = open.sizes.back() * shrink;
        if (text[at] == '<' && style.richText && !isEscaped) {
            const Tag tag = ReadTag(text, at);
            if (tag.kind == Tag::Break) {
                c.isBreak = true;
                characters.push_back(c);
            } else if (tag.kind == Tag::Sprite) {
                SetSprite(c, tag.value);
                characters.push_back(c);
                before = SPRITE_LETTER;
            } else {
                // Does nothing for the kind None; such a "<" falls through and is read as a letter
                // below.
                open.Apply(tag);
            }
            if (tag.kind != Tag::None) {
                at += tag.length;
                continue;
            }
        }

        const char32_t letter = base::NextCharacter(text, at);
        // Holds for the next character only, as reading that one sets it again. `before` isn't
        // changed by the letters left out here, so the pair around them is still kerned.
        isEscaped = letter == ESCAPE_LETTER;
        if (isEscaped || letter == '\r' || letter == 0xFEFF || letter == 0x200B) continue;
        c.isBreak = letter == '\n';
        c.isSpace = letter == ' ' || letter == '\t' || letter == WIDE_SPACE;
        if (!c.isBreak) {
            const FontFace font = open.bold > 0 ? FontFace::Title : style.font;
            // Kerning belongs to the gap, so it goes to the character before. The limits leave out
            // the start of the text, spaces, line breaks, sprites and ideographs.
            if (!characters.empty() && before > ' ' && before < 0x2E80 && letter < 0x2E80)
                characters.back().advance += Kerning(font, before, letter) * c.glyph.size;
            // c.offset is used because `at` has already moved past the letter.
            SetLetter(c, letter, font, IsDigit(letter) && IsSeconds(text, c.offset));
            c.advance += style.letterSpacing * shrink;
            SetBreak(c, before, letter);
        }
        before = letter;
        characters.push_back(c);
    }
}

struct Span {
    // `end` is one past the last character. A line break lies between two spans and belongs to
    // neither, and `width` leaves out spaces at the end.
    size_t begin, end;
    float width;
};

// False when a word had to be torn; or a phrase, when it is to break between these only.
bool BreakLines(const std::vector<Character>& characters, float widest, std::vector<Span>& spans,
                bool atPhrases = false) {
    spans.clear();
    bool isWhole = true;
    // breakAt is the last place in this line where the next could begin; while it isn't past
    // `begin` there is none.
    size_t begin = 0, breakAt = 0;
    float width = 0, inked = 0, inkedAtBreak = 0;  // "inked" leaves out the spaces at the line's end
    for (size_t i = 0; i < characters.size(); ++i) {
        const Character& c = characters[i];
        if (c.isBreak) {
            spans.push_back({begin, i, inked});
            begin = breakAt = i + 1;
            width = inked = 0;
            continue;
        }
        if (c.mayBreakBefore && !(atPhrases && c.isWithinPhrase) && i > begin) {
            breakAt = i;
            inkedAtBreak = inked;
        }
        // Spaces never start a new line but hang over the edge. The first character of a line
        // stays however wide it is, or the line would be empty and the loop would add such lines
        // for ever.
        if (!c.isSpace && width + c.advance > widest && i > begin) {
            const bool midWord = breakAt <= begin;
            if (midWord) isWhole = false;
            const size_t next = midWord ? i : breakAt;
            spans.push_back({begin, next, midWord ? inked : inkedAtBreak});
            begin = breakAt = next;
            width = inked = 0;
            // What stood behind the break moves to the new line and is measured again. If each
            // letter is 1 wide and the limit is 10, "aaaa bbbbbbbb" overflows at its sixth b: the
            // first line ends with width 4, and five b's are counted anew.
            for (size_t k = begin; k < i; ++k) {
                width += characters[k].advance;
                if (!characters[k].isSpace) inked = width;
            }
        }
        width += c.advance;
        if (!c.isSpace) inked = width;
    }
    // There is always a last span, so an empty text has one empty line, and so has a text that
    // ends with a line break.
    spans.push_back({begin, characters.size(), inked});
    return isWhole;
}

// As narrow as it goes without another line, to about `exact`. False, with nothing changed, if it can't be done.
bool EvenLines(const std::vector<Character>& characters, float widest, float exact, bool atPhrases,
               std::vector<Span>& spans) {
    thread_local std::vector<Span> narrower, best;
    const size_t lines = spans.size();
    const auto fits = [&](float width) {
        // A width is enough if nothing is torn and the number of lines stays the same.
        return BreakLines(characters, width, narrower, atPhrases) && narrower.size() == lines;
    };
    if (!fits(widest)) return false;
    best = narrower;
    float tooNarrow = 0, enough = widest;
    // Halves the range, with `enough` always a width that fits. From 300 to an exactness of 5 it
    // takes six steps.
    while (enough - tooNarrow > exact) {
        const float middle = (tooNarrow + enough) / 2;
        const bool isEnough = fits(middle);
        (isEnough ? enough : tooNarrow) = middle;
        // Kept aside because the last width tried may be one that failed.
        if (isEnough) best = narrower;
    }
    // Phrases of very different lengths look worse than a word in two lines.
    const auto [shortest, longest] = std::ranges::minmax_element(best, {}, &Span::width);
    // Lines of 40 and 100 are refused, for instance, and FindLines then tries again with breaks
    // inside phrases.
    if (atPhrases && shortest->width < longest->width / 2) return false;
    spans = best;
    return true;
}

// Characters to lines.
void FindLines(const std::vector<Character>& characters, float widest, bool isEven, float exact,
               std::vector<Span>& spans) {
    const bool isWhole = BreakLines(characters, widest, spans);
    // A single line has nothing to even out, and where a word is torn already no narrower width
    // would help.
    if (!isEven || !isWhole || spans.size() < 2) return;
    const bool hasPhrases = std::ranges::any_of(characters, &Character::isWithinPhrase);
    // Breaks between phrases are tried first. If neither way works, the spans from BreakLines
    // stand as they are.
    if (!hasPhrases || !EvenLines(characters, widest, exact, true, spans))
        EvenLines(characters, widest, exact, false, spans);
}

// Lists of a layout grow in steps, so that the next text of the same label fits in most cases.
template <class T>
void Reserve(std::vector<T>& list, size_t size) {
    constexpr size_t STEP = 16;
    // Rounds up to a multiple of 16, so 20 glyphs get room for 32. A list that is large enough is
    // left alone.
    if (size > list.capacity()) list.reserve((size + STEP - 1) / STEP * STEP);
}

}  // namespace

void TextLayout::Reset(std::string_view text, const TextStyle& style, Vec2 box) {
    m_style = style;
    Set(text, box, style.size);
    const auto fits = [&] {
        // A side of 0 or less sets no limit. With a height the text must also stay on one page,
        // and half a pixel is forgiven for rounding.
        return (box.x <= 0 || m_size.x <= box.x + 0.5f) &&
               (box.y <= 0 || (m_pageCount == 1 && m_size.y <= box.y + 0.5f));
    };
    if (style.minSize <= 0 || style.minSize >= style.size || fits()) return;

    // The smallest size is taken as fitting without a test, so a text too long even for that is
    // laid out at minSize all the same. Between 12 and 20 the search takes four passes.
    float fitting = style.minSize, tooBig = style.size;
    while (tooBig - fitting > 0.5f) {
        const float middle = (fitting + tooBig) / 2;
        Set(text, box, middle);
        (fits() ? fitting : tooBig) = middle;
    }
    // The last pass may have been one that was too big, so the layout is made once more at the
    // size that was found.
    Set(text, box, fitting);
}

// A text on the way to its places. Its memory is kept, for there are many texts.
struct TextLayout::Draft {
    std::vector<Character> characters;
    std::vector<Span> spans;
    std::vector<float> pageHeights;
};

void TextLayout::Set(std::string_view text, Vec2 box, float size) {
    m_fontSize = size;
    thread_local Draft draft;
    // Tag sizes are read against the style's size and then scaled: for 15 out of 20 the factor is
    // 0.75.
    ReadCharacters(text, m_style, m_style.size > 0 ? size / m_style.size : 1, draft.characters);
    // The little extra keeps a text from wrapping in a box of exactly its own width, when the sums
    // round differently.
    const float widest = box.x > 0 && m_style.wrap ? box.x + 0.01f : 1e9f;
    FindLines(draft.characters, widest, m_style.isEven, size / 4, draft.spans);
    PlaceLines(draft, text.size(), box);
    // PlaceLines already starts each page at the top, so only the other anchors need a second
    // step.
    if (box.y > 0 && m_style.anchor != TextAnchor::Top) AnchorPages(draft.pageHeights, box.y);
}

// Lines to their places, page by page.
void TextLayout::PlaceLines(Draft& draft, size_t textEnd, Vec2 box) {
    const std::vector<Character>& characters = draft.characters;
    const std::vector<Span>& spans = draft.spans;
    std::vector<float>& pageHeights = draft.pageHeights;
    // The last span ends one past the last character, which stands for the end of the text.
    const auto offsetOf = [&](size_t i) { return i < characters.size() ? characters[i].offset : textEnd; };
    m_glyphs.clear();
    m_lines.clear();
    m_carets.clear();
    pageHeights.clear();
    Reserve(m_glyphs, characters.size());
    // One caret before each character and one at the end of each line.
    Reserve(m_carets, characters.size() + spans.size());
    const FontMetrics& metrics = MetricsOf(m_style.font);
    float longest = 0;
    for (const Span& span : spans)
        longest = std::max(longest, span.width);
    const float room = box.x > 0 ? box.x : longest;
    float y = 0, pageTop = 0;
    for (const Span& span : spans) {
        // An empty line has no character to take a size from, so it gets the text's own.
        float largest = span.begin == span.end ? m_fontSize : 0;
        for (size_t i = span.begin; i < span.end; ++i)
            largest = std::max(largest, characters[i].glyph.size);
        const float height = metrics.lineHeight * m_style.lineHeight * largest;
        // Tests the height of the page with this line added: in a box of 100, lines of 30 fill a
        // page with three, as the fourth would make 120. The first line of a page stays even if it
        // is too tall, so no page is empty.
        if (box.y > 0 && pageTop - (y - height) > box.y + 0.5f && y != pageTop) {
            pageHeights.push_back(pageTop - y);
            pageTop = y = 0;
        }
        // The first character decides for the whole line; an align tag in mid-line acts from the
        // next line on.
        const TextAlign align = span.begin < span.end ? characters[span.begin].align : m_style.align;
        Line line;
        line.width = span.width;
        line.left = align == TextAlign::Left     ? 0
                    : align == TextAlign::Centre ? (room - span.width) / 2
                                                 : room - span.width;
        line.ascent = metrics.ascent * largest;
        line.descent = metrics.descent * largest;
        // What the line height leaves over goes half above and half below. With a height of 30, an
        // ascent of 19 and a descent of 5, the baseline lies 3 + 19 = 22 below the line's top.
        line.baseline = y - (height - line.ascent - line.descent) / 2 - line.ascent;
        line.page = static_cast<int>(pageHeights.size());
        line.firstByte = offsetOf(span.begin);
        line.endByte = offsetOf(span.end);
        float x = line.left;
        for (size_t i = span.begin; i < span.end; ++i) {
            const Character& c = characters[i];
            m_carets.push_back({c.offset, {x, line.baseline}});
            Glyph glyph = c.glyph;
            glyph.line = static_cast<int>(m_lines.size());
            // Adds the shift that centres a clock's digit.
            glyph.position = {x + glyph.position.x, line.baseline};
            if (glyph.face == SPRITE) glyph.position.y -= glyph.size * 0.18f;
            // Spaces get a caret and move x on, but there is nothing to draw for them.
            if (!c.isSpace) m_glyphs.push_back(glyph);
            x += c.advance;
        }
        m_carets.push_back({line.endByte, {x, line.baseline}});
        m_lines.push_back(line);
        y -= height;
    }
    pageHeights.push_back(pageTop - y);
    m_pageCount = static_cast<int>(pageHeights.size());
    // The height is the sum of all pages, not that of the tallest.
    m_size = {longest, std::accumulate(pageHeights.begin(), pageHeights.end(), 0.0f)};
}

// To the middle or the foot of the box, each page by itself.
void TextLayout::AnchorPages(const std::vector<float>& pageHeights, float boxHeight) {
    const auto drop = [&](int page) {
        // With a page of 60 in a box of 100, the middle anchor lowers it by 20 and the foot by 40.
        const float space = boxHeight - pageHeights[size_t(page)];
        return m_style.anchor == TextAnchor::Middle ? space / 2 : space;
    };
    for (Glyph& glyph : m_glyphs)
        glyph.position.y -= drop(m_lines[size_t(glyph.line)].page);
    for (Caret& caret : m_carets)
        caret.position.y -= drop(m_pageCount - 1);
    for (Line& line : m_lines)
        line.baseline -= drop(line.page);
}

Vec2 TextLayout::CaretAt(size_t offset) const {
    for (const Caret& caret : m_carets) {
        // Carets are in the order of the text, so an offset inside a tag goes to the next
        // character. Where a line was wrapped, its end and the next line's start share an offset,
        // and the end is found first.
        if (caret.offset >= offset) return caret.position;
    }
    return m_carets.empty() ? Vec2{} : m_carets.back().position;
}

size_t TextLayout::OffsetAt(Vec2 point) const {
    // The nearest line first, then the nearest gap between its letters.
    const auto distance = [&](const Caret& caret) {
        // Measures from about the middle of the letters, a little above the baseline.
        const float up = std::fabs(caret.position.y + m_fontSize * 0.35f - point.y);
        // Height counts in steps of 0.6 of the font size, each worth 100000 pixels sideways, so x
        // decides only between carets in the same step. At a size of 20 a step is 12 pixels.
        return std::floor(up / std::max(1.0f, m_fontSize * 0.6f)) * 1e5f +
               std::fabs(caret.position.x - point.x);
    };
    const auto nearest =
        std::min_element(m_carets.begin(), m_carets.end(),
                         [&](const Caret& a, const Caret& b) { return distance(a) < distance(b); });
    return nearest == m_carets.end() ? 0 : nearest->offset;
}

Vec2 MeasureText(std::string_view text, const TextStyle& style, float maxWidth) {
    // Lays out the whole text to measure it. The height of 0 sets no limit, so everything is on
    // one page.
    return TextLayout(text, style, {maxWidth, 0}).Size();
}

std::string EscapeRichText(std::string_view text) {
    std::string out;
    out.reserve(text.size());
    for (const char c : text) {
        // Looking at single bytes is enough, as "<" never occurs inside a longer UTF-8 character.
        // ReadCharacters drops the mark again, with rich text on or off.
        if (c == '<') out += ESCAPE;
        out += c;
    }
    return out;
}

std::string PlainText(std::string_view richText) {
    std::string out;
    out.reserve(richText.size());
    for (size_t at = 0; at < richText.size();) {
        if (richText.substr(at).starts_with(ESCAPE)) {
            at += ESCAPE.size();
            // Copies the "<" at once, so that the next round can't take it for the start of a tag.
            if (at < richText.size() && richText[at] == '<') out += richText[at++];
            continue;
        }
        const Tag tag = richText[at] == '<' ? ReadTag(richText, at) : Tag{};
        // A break is the only tag that leaves something behind; sprites vanish with the rest.
        // Unknown tags are kept as text, just as ReadCharacters shows them.
        if (tag.kind == Tag::Break) out += '\n';
        if (tag.kind == Tag::None) {
            out += richText[at++];
        } else {
            at += tag.length;
        }
    }
    return out;
}

}  // namespace platform
