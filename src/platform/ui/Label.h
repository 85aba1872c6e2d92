#pragma once

#include <span>
#include <string>
#include <string_view>

#include "platform/template/FieldType.h"
#include "platform/text/TextLayout.h"
#include "platform/ui/Graphic.h"

namespace platform {

std::span<const EnumName<TextAlign>> EnumNames(TextAlign);
std::span<const EnumName<TextAnchor>> EnumNames(TextAnchor);

// What becomes of a text that is larger than its rectangle.
enum class TextOverflow {
    Visible,  // stands out
    Shrink,   // gets smaller letters, down to half of their size
    Cut,      // ends with the rectangle
    Pages,    // goes on with the next page
};
std::span<const EnumName<TextOverflow>> EnumNames(TextOverflow);

// A value that goes before the style's once it is set.
template <class T>
struct OwnValue {
    T m_value{};
    bool m_isSet = false;
    bool operator==(const OwnValue&) const = default;
};
template <class T>
bool ParseField(std::string_view text, OwnValue<T>& own) {
    if (!FieldTypeOf<T>().m_parse(&own.m_value, text)) return false;
    return own.m_isSet = true;
}
template <class T>
std::string PrintField(const OwnValue<T>& own) {
    return own.m_isSet ? FieldTypeOf<T>().m_print(&own.m_value) : std::string();
}

// A text in UTF-8 with tags; TextLayout.h lists them. Touches go through it unless told otherwise.
class Label : public Graphic {
public:
    Label();

    const std::string& Text() const { return m_text; }
    void SetText(std::string text);
    // Keeps a player's name from being read as tags.
    static std::string Escape(std::string_view text) { return EscapeRichText(text); }

    // A name from Style.h, "text.body" at first. Size, colour and alignment set here go before it.
    const std::string& StyleName() const { return m_style; }
    void SetStyle(std::string name);
    float FontSize() const;
    void SetFontSize(float size);
    TextAlign Align() const;
    void SetAlign(TextAlign align);
    TextAnchor Anchor() const;
    void SetAnchor(TextAnchor anchor);
    bool Wraps() const { return m_wraps && !m_isFitted; }
    void SetWraps(bool wraps);
    TextOverflow Overflow() const { return m_isFitted ? TextOverflow::Shrink : m_overflow; }
    void SetOverflow(TextOverflow overflow);
    // One line in the middle of the height, in smaller letters when it is too long. Goes before the two
    // above.
    void SetFitted(bool isFitted);

    // For the present rectangle and text.
    int PageCount() const { return Layout().PageCount(); }
    int LineCount() const { return static_cast<int>(Layout().Lines().size()); }
    int Page() const { return m_page; }  // from 0
    void SetPage(int page);
    const TextLayout& Layout() const;

    Vec2 PreferredSize(float width) const override;
    void Paint(UiPainter& paint, const Rect& rect) const override;
    void Describe(Description& d) override;

protected:
    Colour StyleColour() const override;

private:
    const TextStyle& Look() const;
    TextStyle MakeStyle() const;
    void Change();
    template <class T>
    void Put(T& field, T value);

    std::string m_text, m_style = "text.body";
    float m_size = 0, m_lineSpacing = 1, m_letterSpacing = 0;  // a size of 0 is the style's
    OwnValue<TextAlign> m_align;
    OwnValue<TextAnchor> m_anchor;
    TextOverflow m_overflow = TextOverflow::Visible;
    bool m_wraps = true, m_isFitted = false;
    bool m_isRichText = true;  // else tags show as they are written
    int m_page = 0;

    mutable const TextStyle* m_look = nullptr;
    mutable TextLayout m_layout;
    mutable float m_drop = 0;  // from the rectangle's upper edge to the layout's
    mutable Vec2 m_layoutBox{-1, -1};
    mutable Vec2 m_preferred;
    mutable float m_preferredFor = -1;
};

}  // namespace platform
