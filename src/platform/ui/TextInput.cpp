#include "platform/ui/TextInput.h"

#include <algorithm>

#include "base/Utf8.h"
#include "platform/object/UiRect.h"
#include "platform/render/Style.h"
#include "platform/render/UiPainter.h"
#include "platform/template/Description.h"
#include "platform/time/Time.h"
#include "platform/ui/Layout.h"
#include "platform/ui/WidgetEvent.h"

namespace platform {
namespace {

constexpr float CARET_WIDTH = 4, PADDING = 24;
constexpr int64_t BLINK_MS = 500;

size_t Before(std::string_view text, size_t at) {
    if (at > 0) --at;
    while (at > 0 && base::IsInsideCharacter(text, at))
        --at;
    return at;
}

size_t After(std::string_view text, size_t at) {
    if (at < text.size()) ++at;
    while (base::IsInsideCharacter(text, at))
        ++at;
    return at;
}

}  // namespace

void TextInput::Describe(Description& d) {
    Selectable::Describe(d);
    d.Field("text", m_text).Field("placeholder", m_placeholder).Field("limit", m_characterLimit);
    d.Field("change", m_change).Field("submit", m_submit).Field("wrap", m_wraps).Field("room", m_room);
}

// --- Text

// What of `text` may be written beside `already` characters: one line, up to the limit.
std::string TextInput::Fit(std::string_view text, size_t already) const {
    const size_t limit = m_characterLimit > 0 ? static_cast<size_t>(m_characterLimit) : SIZE_MAX;
    std::string fitting;
    for (size_t at = 0; at < text.size() && already < limit;) {
        const size_t from = at;
        const char32_t character = base::NextCharacter(text, at);
        if (character < 0x20 || character == 0x7F || character == 0xFFFD) continue;
        fitting += text.substr(from, at - from);
        ++already;
    }
    return fitting;
}

void TextInput::SetSilently(std::string text) {
    m_text = std::move(text);
    m_caret = m_text.size();
    MarkChanged();
}

void TextInput::SetText(std::string text) {
    if (text == m_text) return;
    SetSilently(std::move(text));
    CallTemplateHandler(Object(), m_change, m_text);
    Changed.Raise(m_text);
}

void TextInput::SetPlaceholder(std::string text) {
    m_placeholder = std::move(text);
    MarkChanged();
}

void TextInput::Replace(size_t from, size_t to, std::string_view by) {
    std::string text = m_text;
    text.replace(from, to - from, by);
    if (text == m_text) return;
    const size_t caret = from + by.size();
    m_text = std::move(text);
    m_caret = caret;
    MarkChanged();
    CallTemplateHandler(Object(), m_change, m_text);
    Changed.Raise(m_text);
}

// --- Keys

bool TextInput::IsFocused() const {
    return Input::Focus() == this;
}

void TextInput::Focus() {
    if (!CanInteract() || IsFocused()) return;
    Input::SetFocus(this);
    m_caret = m_text.size();
    RefreshState();
    MarkChanged();
}

void TextInput::Leave() {
    if (IsFocused()) Input::SetFocus(nullptr);
}

bool TextInput::CanBeTapped() const {
    const SceneObject* const top = Input::TopmostAt(GetRect()->ScreenRect().Centre());
    return top && top->IsUnder(Object());
}

void TextInput::OnPointerClick(const PointerEvent& event) {
    if (event.button != 0) return;
    Focus();
    const std::optional<Vec2> point = ScreenToLocal(GetRect(), event.position);
    if (!point || !IsFocused() || m_text.empty()) return;
    m_caret = Layout().OffsetAt(*point - TextStart(TextPlace(GetRect()->LocalRect())));
    MarkChanged();
}

void TextInput::OnText(std::string_view text) {
    Replace(m_caret, m_caret, Fit(text, base::CountCharacters(m_text)));
}

void TextInput::OnKeyTaken(const KeyEvent& event) {
    if (!event.isDown) return;
    switch (event.key) {
        case Key::Backspace:
            return Replace(Before(m_text, m_caret), m_caret, "");
        case Key::Delete:
            return Replace(m_caret, After(m_text, m_caret), "");
        case Key::Left:
            m_caret = Before(m_text, m_caret);
            break;
        case Key::Right:
            m_caret = After(m_text, m_caret);
            break;
        case Key::Home:
            m_caret = 0;
            break;
        case Key::End:
            m_caret = m_text.size();
            break;
        case Key::Enter:
            if (!Entered.HasListeners()) return Leave();
            if (CanBeTapped()) Entered.Raise();
            return;
        case Key::Back:
            return Leave();
        default:
            return;
    }
    MarkChanged();
}

void TextInput::OnFocusLost() {
    RefreshState();
    MarkChanged();
    CallTemplateHandler(Object(), m_submit, m_text);
    Submitted.Raise(m_text);
}

void TextInput::OnDisabled() {
    Selectable::OnDisabled();
    Leave();
}

// --- Looks

LookState TextInput::WantedState() const {
    const LookState state = Selectable::WantedState();
    return state != LookState::Disabled && IsFocused() ? LookState::Selected : state;
}

void TextInput::OnUpdate() {
    if (m_caret != m_stillCaret) m_restedAt = Time::Unscaled();
    m_stillCaret = m_caret;
    const bool isShown = IsFocused() && (Time::Unscaled() - m_restedAt).MsDown() / BLINK_MS % 2 == 0;
    if (isShown == m_isCaretShown) return;
    m_isCaretShown = isShown;
    MarkChanged();
}

Rect TextInput::TextPlace(const Rect& rect) const {
    const Style& style = GetStyle() ? *GetStyle() : Style::Find("input");
    const Rect inside = style.In(State()).content.Shrink(rect);
    return {inside.x + PADDING, inside.y, std::max(inside.width - 2 * PADDING - m_room, 1.0f), inside.height};
}

const TextLayout& TextInput::Layout() const {
    const Style& style = GetStyle() ? *GetStyle() : Style::Find("input");
    const float width = m_wraps ? TextPlace(GetRect()->LocalRect()).width : 0;
    if (m_layoutStyle != &style || m_layoutText != m_text || m_layoutWidth != width) {
        TextStyle look = style.In(LookState::Normal).text;
        look.wrap = m_wraps;
        look.richText = false;
        look.align = TextAlign::Left;
        m_layout = TextLayout(m_text, look, {width, 0});
        m_layoutText = m_text;
        m_layoutStyle = &style;
        m_layoutWidth = width;
    }
    return m_layout;
}

// Its upper left corner. The caret stays in sight.
Vec2 TextInput::TextStart(const Rect& place) const {
    const TextLayout& text = Layout();
    const float line = text.Style().size * 1.2f;
    const Vec2 size = m_text.empty() ? Vec2{0, line} : text.Size();
    const Vec2 caret = m_text.empty() ? Vec2{} : text.CaretAt(m_caret);
    const float top = place.Centre().y + std::min(size.y, m_wraps ? place.height : size.y) / 2;
    if (m_wraps) {
        const float foot = line * 0.25f - caret.y;  // below the caret's line
        m_scrolled = std::clamp(m_scrolled, foot - place.height, std::max(foot - line, foot - place.height));
        m_scrolled = std::clamp(m_scrolled, 0.0f, std::max(size.y - place.height, 0.0f));
        return {place.x, top + m_scrolled};
    }
    m_scrolled = std::clamp(m_scrolled, caret.x + CARET_WIDTH - place.width, caret.x);
    m_scrolled = std::clamp(m_scrolled, 0.0f, std::max(size.x + CARET_WIDTH - place.width, 0.0f));
    return {place.x - m_scrolled, top};
}

void TextInput::Paint(UiPainter& paint, const Rect& rect) const {
    Selectable::Paint(paint, rect);
    const Rect place = TextPlace(rect);
    paint.PushTint(GetColour());
    paint.PushClip(place);
    const bool isEmpty = m_text.empty();
    if (isEmpty && !IsFocused()) {
        TextStyle quiet = Style::Find("text.quiet").In(LookState::Normal).text;
        quiet.size = Layout().Style().size;
        quiet.wrap = false;
        const TextLayout hint(m_placeholder, quiet, {});
        paint.Text(hint, {place.x, place.Centre().y + hint.Size().y / 2});
    }
    const TextLayout& text = Layout();
    const Vec2 start = TextStart(place);
    if (!isEmpty) paint.Text(text, start);
    if (IsFocused() && m_isCaretShown) {
        const float line = text.Style().size * 1.2f;
        const Vec2 caret = isEmpty ? Vec2{0, -line * 0.8f} : text.CaretAt(m_caret);
        paint.Box({start.x + caret.x, start.y + caret.y - line * 0.2f, CARET_WIDTH, line},
                  BoxLook::Plain(text.Style().colour, CARET_WIDTH / 2));
    }
    paint.PopClip();
    paint.PopTint();
}

Rect TextInput::WritingPlace() const {
    return GetRect() ? GetRect()->ScreenRect() : Rect{};
}

}  // namespace platform
