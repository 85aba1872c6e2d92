/*
 * Lays out a text in the look of its named style and draws it in the widget's rectangle. MakeStyle
 * lays the label's own values over the style, and both Layout and PreferredSize start from its
 * result. They keep what they worked out until a setter, by way of Put and Change, marks it as
 * stale. Layout also leaves behind m_drop, which Paint needs to place the text, so Paint has to
 * call Layout before it reads that.
 */
#include "platform/ui/Label.h"

#include <algorithm>

#include "platform/render/Style.h"
#include "platform/render/UiPainter.h"
#include "platform/template/Description.h"

namespace platform {

std::span<const EnumName<TextAlign>> EnumNames(TextAlign) {
    // Static because the span only points at the table, which has to outlive the call.
    static constexpr EnumName<TextAlign> NAMES[] = {
        {TextAlign::Left, "left"}, {TextAlign::Centre, "centre"}, {TextAlign::Right, "right"}};
    return NAMES;
}

std::span<const EnumName<TextAnchor>> EnumNames(TextAnchor) {
    static constexpr EnumName<TextAnchor> NAMES[] = {
        {TextAnchor::Top, "top"}, {TextAnchor::Middle, "middle"}, {TextAnchor::Bottom, "bottom"}};
    return NAMES;
}

std::span<const EnumName<TextOverflow>> EnumNames(TextOverflow) {
    static constexpr EnumName<TextOverflow> NAMES[] = {{TextOverflow::Visible, "visible"},
                                                       {TextOverflow::Shrink, "shrink"},
                                                       {TextOverflow::Cut, "cut"},
                                                       {TextOverflow::Pages, "pages"}};
    return NAMES;
}

Label::Label() {
    SetTakesTouches(false);
}

// Searches once and keeps the address, so what Style::Find returns has to stay where it is. Null
// means search again.
const TextStyle& Label::Look() const {
    if (!m_look) m_look = &Style::Find(m_style).In(LookState::Normal).text;
    return *m_look;
}

void Label::Change() {
    // Minus one stands for nothing kept, so the next Layout and PreferredSize start afresh.
    m_layoutBox = {-1, -1};
    m_preferredFor = -1;
    MarkResized();
}

template <class T>
void Label::Put(T& field, T value) {
    // An equal value keeps the finished layout.
    if (field == value) return;
    field = std::move(value);
    Change();
}

void Label::SetText(std::string text) {
    Put(m_text, std::move(text));
}
void Label::SetStyle(std::string name) {
    // Cleared before Put, which returns early when the name is the same.
    m_look = nullptr;
    Put(m_style, std::move(name));
}
float Label::FontSize() const {
    return m_size > 0 ? m_size : Look().size;
}
void Label::SetFontSize(float size) {
    Put(m_size, size);
}
TextAlign Label::Align() const {
    return m_align.m_isSet ? m_align.m_value : Look().align;
}
void Label::SetAlign(TextAlign align) {
    Put(m_align, {align, true});
}
// The label's own anchor comes first, then the middle for a fitted label, then the style's. A
// fitted label with its own Top therefore stays at the top.
TextAnchor Label::Anchor() const {
    return m_anchor.m_isSet ? m_anchor.m_value : m_isFitted ? TextAnchor::Middle : Look().anchor;
}
void Label::SetAnchor(TextAnchor anchor) {
    Put(m_anchor, {anchor, true});
}
void Label::SetWraps(bool wraps) {
    Put(m_wraps, wraps);
}
void Label::SetOverflow(TextOverflow overflow) {
    Put(m_overflow, overflow);
}
void Label::SetFitted(bool isFitted) {
    Put(m_isFitted, isFitted);
}

void Label::SetPage(int page) {
    if (page == m_page) return;
    // There is no upper limit here, as the number of pages follows from rectangle and text; Paint
    // caps it.
    m_page = std::max(page, 0);
    MarkChanged();
}

Colour Label::StyleColour() const {
    return Look().colour;
}

TextStyle Label::MakeStyle() const {
    TextStyle style = Look();
    style.size = FontSize();
    // Opaque, because Paint adds the alpha as a tint. A label can so fade without being laid out
    // again.
    style.colour = GetColour().WithAlpha(1);
    style.align = Align();
    style.anchor = Anchor();
    style.lineHeight = m_lineSpacing;
    style.letterSpacing = m_letterSpacing;
    style.wrap = Wraps();
    style.isEven = style.align == TextAlign::Centre;
    style.richText = m_isRichText;
    style.minSize = 0;
    return style;
}

const TextLayout& Label::Layout() const {
    const Vec2 box = GetRect() ? GetRect()->Size() : Vec2{};
    // The layout holds its colour, so another colour needs a new one even in the same box.
    if (box == m_layoutBox && m_layout.Style().colour == GetColour().WithAlpha(1)) return m_layout;
    m_layoutBox = box;
    TextStyle style = MakeStyle();
    // Without width there is nothing to wrap at, but a middle to stand around.
    const float width = std::max(box.x, 0.01f);
    if (box.x <= 0) style.wrap = false;
    const bool isPaged = Overflow() == TextOverflow::Pages && box.y > 0;
    bool isFitted = isPaged;
    if (Overflow() == TextOverflow::Shrink && box.x > 0 && box.y > 0) {
        // A size of 30 may go down to 15. If the text still takes more than one page, the size
        // reached is kept and the text is laid out once more below, by width alone.
        style.minSize = style.size / 2;
        m_layout.Reset(m_text, style, box);
        isFitted = m_layout.PageCount() == 1;
        style.size = m_layout.FontSize();
        style.minSize = 0;
    }
    if (isPaged) m_layout.Reset(m_text, style, box);
    if (!isFitted) m_layout.Reset(m_text, style, {width, 0});
    const float space = isFitted ? 0 : box.y - m_layout.Size().y;
    // With a box 100 high and a text of 40, the drop is 0, 30 or 60 for top, middle and bottom. A
    // text taller than its box gets a negative drop and stands out above.
    m_drop = style.anchor == TextAnchor::Top ? 0 : style.anchor == TextAnchor::Middle ? space / 2 : space;
    return m_layout;
}

Vec2 Label::PreferredSize(float width) const {
    if (width != m_preferredFor) {
        // Measured at the full font size, even for a label that shrinks its text. Without wrapping
        // the width passed on is 0.
        m_preferred = MeasureText(m_text, MakeStyle(), Wraps() ? width : 0);
        m_preferredFor = width;
    }
    return m_preferred;
}

void Label::Paint(UiPainter& paint, const Rect& rect) const {
    if (m_text.empty()) return;
    const TextLayout& layout = Layout();
    const bool isCut = Overflow() == TextOverflow::Cut;
    if (isCut) paint.PushClip(rect);
    // Page 5 of three pages shows the last, 2. The other modes pass -1 in place of a page.
    const int page = Overflow() == TextOverflow::Pages ? std::min(m_page, layout.PageCount() - 1) : -1;
    paint.Text(layout, {rect.x, rect.YMax() - m_drop}, {1, 1, 1, GetColour().a}, page);
    if (isCut) paint.PopClip();
}

void Label::Describe(Description& d) {
    Graphic::Describe(d);
    d.Field("text", m_text).Field("style", m_style).Field("size", m_size);
    d.Field("align", m_align).Field("anchor", m_anchor).Field("line", m_lineSpacing);
    d.Field("letters", m_letterSpacing).Field("wrap", m_wraps).Field("overflow", m_overflow);
    d.Field("rich", m_isRichText).Field("fit", m_isFitted);
}

}  // namespace platform
